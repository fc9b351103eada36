/*
 * Ties a voucher session to a React component: the session's changes become the hook's view, its
 * refusals become error notices, and its actions are returned beside the view.
 */
import { useEffect, useMemo, useState } from 'react';
import { createVoucherSession } from '@/checkout/operations/voucherSession';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import type { VoucherRefusal } from '../rules/evaluation';
import { wordVoucherRefusal } from '../rules/wordVoucherRefusal';

const announce = ({ reason }: VoucherRefusal) =>
  showNotice({ title: wordVoucherRefusal(reason, i18n.t), alertType: 'error' });

/** The vouchers of one visit to the checkout. It keeps the store's voucher summary and announces refusals. */
export function useVoucherCampaigns() {
  const terminal = useTerminal();
  const session = useMemo(() => createVoucherSession(terminal), [terminal]);
  const [view, setView] = useState(session.view);
  // What start returns becomes the effect's cleanup, so the session ends on unmount or when the
  // terminal changes.
  useEffect(() => session.start({ onChange: setView, onRefusal: announce }), [session]);
  // Memoised so that callers get the same object until the view or session changes.
  return useMemo(() => ({ ...view, ...session.actions }), [view, session]);
}

export type VoucherHook = ReturnType<typeof useVoucherCampaigns>;
