/*
 * Shows a pill over the screens while there are missed dockets, and behind it a dialog that lists
 * them by bill. The dockets come from one hook and are grouped by transaction; each group offers
 * to reprint or to dismiss, and both act on the whole bill, not on a single docket. Once no
 * dockets are left, pill and dialog go together.
 */
import dayjs from 'dayjs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useRecord, type WaitingDocket } from '@/core/database';
import { groupBy } from '@/core/lists';
import { useKitchenPrinting } from '@/printing/hooks/useKitchenPrinting';
import { useMissedDockets, useMissedLines } from '@/printing/hooks/useMissedDockets';
import { wordRole } from '@/printing/rules/printerRoles';
import { printedStatusWord } from '@/resources/texts';
import { wordLines } from '@/sales/rules/wordLines';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { Button } from '../buttons';
import buttons from '../buttons/buttons.module.css';
import { classNames } from '../classNames';
import { Dialog } from '../dialogs';
import { swallowSecondTap } from '../gestures';
import { KitchenPill, Overlay } from '../overlay';
import styles from './MissedDockets.module.css';

/** With its stations and its dishes, for those who go and tell the kitchen themselves. */
function MissedDocket({ docket }: { docket: WaitingDocket }) {
  const { createdAt, status, state, roles, fromTable, toTable } = docket;
  const { t, i18n } = useTranslation();
  const lines = useMissedLines(docket);
  // Only 'failed' is worded as certainly not printed. Any other state, such as 'unknown', gets the
  // cautious wording, because the paper may have come out after all.
  const fate = t(state === 'failed' ? 'printingText.notPrinted' : 'printingText.maybeNotPrinted');
  const stations = roles.map((role) => wordRole(role, t)).join(', ');
  // A missing status or an empty list of roles gives a falsy entry, which is filtered out below so
  // that no stray separator shows.
  const facts = [dayjs(createdAt).format('LT'), status && printedStatusWord(status, i18n.language), stations, fate];
  return (
    <div>
      <p className={styles.facts}>{facts.filter(Boolean).join(' · ')}</p>
      <p>{fromTable ? `${fromTable} → ${toTable}` : wordLines(lines)}</p>
    </div>
  );
}

function MissedBill({ billId, dockets }: { billId: string; dockets: readonly WaitingDocket[] }) {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  const { reprintMissedDockets, dismissDockets } = useKitchenPrinting();
  // The record can be absent; the heading is then a dash, and both answers still work because they
  // need only `billId`.
  const bill = useRecord('TransactionV2', billId, ['tableName', 'isAutoTable', 'receiptNo']);

  return (
    <li className={styles.bill}>
      <b>{bill ? `${tableLabel(!bill.isAutoTable, bill.tableName)} · ${bill.receiptNo}` : '—'}</b>
      {dockets.map((docket) => (
        <MissedDocket key={docket.id} docket={docket} />
      ))}
      <div className={classNames(buttons.answers, styles.answers)}>
        <Button variant="tinted" onClick={() => dismissDockets(billId)}>
          {t('printingText.kitchenKnows')}
        </Button>
        <Button icon="Printer" onClick={() => reprintMissedDockets(billId)}>
          {t('menuFuncOptions.reprintKpTitle')}
        </Button>
      </div>
    </li>
  );
}

/** Over every screen, while the kitchen may lack a paper: what it is, and the two ways to deal with it. */
export function MissedDockets() {
  const { t } = useTranslation();
  const dockets = useMissedDockets();
  const [isOpen, setOpen] = useState(false);
  if (dockets.length === 0) {
    // Without this, `isOpen` would stay true while nothing is drawn, and the next missed docket
    // would open the dialog unasked. Setting state during render is allowed here because the check
    // on `isOpen` stops it from repeating.
    if (isOpen) setOpen(false);
    return null;
  }
  // Counts dockets, not bills: two for one bill and one for another give 3 here, but two entries
  // in the dialog.
  const title = t('printingText.kitchenNotSent', { count: dockets.length });
  return (
    <>
      <Overlay isOfKitchen>
        <KitchenPill isGrave onClick={() => setOpen(true)}>
          {title}
        </KitchenPill>
      </Overlay>
      <Dialog isOpen={isOpen} onClose={() => setOpen(false)} title={title}>
        <ul onClickCapture={swallowSecondTap}>
          {[...groupBy(dockets, ({ transactionId }) => transactionId)].map(([billId, own]) => (
            <MissedBill key={billId} billId={billId} dockets={own} />
          ))}
        </ul>
        {dockets.some(({ state }) => state === 'unknown') && (
          <p className={styles.facts}>{t('printingText.neverConfirms')}</p>
        )}
      </Dialog>
    </>
  );
}
