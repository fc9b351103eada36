/*
 * Lists the voucher copies of a member and lets a manager give or revoke them. The same dialog
 * switches between the copies and the campaigns to give, depending on isPicking. Both actions pass
 * their request to run, which locks the rows, waits, returns to the copies and reports the
 * outcome. Everyone else sees the copies without any buttons to change them.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { SettingLinkRow, SettingRow } from '@/components/rows';
import { EmptyState } from '@/components/surfaces';
import { type Membership, type MemberVoucher, useQuery, useRecord } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { useMemberOperations, useMemberVouchers } from '@/members/hooks/useMembers';
import { memberVoucherDisplayStatus } from '@/members/rules/memberVouchers';
import { dateText } from '@/resources/texts';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import styles from './dialogs.module.css';

function CopyRow({ copy, onRevoke }: { copy: MemberVoucher; onRevoke?: () => void }) {
  const { t } = useTranslation();
  const campaign = useRecord('Voucher', copy.voucherId, ['title']);
  // The status depends on the terminal's clock as well as on the copy, and is worked out at each
  // render.
  const status = memberVoucherDisplayStatus(copy, useTerminal().now());
  // A copy without an expiry date leaves a falsy entry, which the filter removes, so only the
  // status and the uses are joined.
  const facts = [
    t(`memberVouchersPos.status_${status}`),
    t('memberVouchersPos.usesLeft', { left: copy.usesLeft, total: copy.usesTotal }),
    copy.expiresAt && t('memberVouchersPos.until', { date: dateText(copy.expiresAt, 'DD MMM YYYY') }),
  ];
  // Revoking needs both an active copy and a handler, and the handler is passed only for a
  // manager.
  return (
    <SettingRow faIcon="Tag" title={campaign?.title || '-'} description={facts.filter(Boolean).join(' · ')}>
      {onRevoke && status === 'active' && (
        <Button variant="dangerTinted" onClick={() => onRevoke()}>
          {t('memberVouchersPos.revoke')}
        </Button>
      )}
    </SettingRow>
  );
}

interface MemberVouchersModalProps {
  member: Membership;
  /** Opens on the campaigns that can be given, for a manager. */
  startPicking?: boolean;
  onClose(): void;
}

/** Mount it while it is open. */
export function MemberVouchersModal({ member, startPicking = false, onClose }: MemberVouchersModalProps) {
  const { t } = useTranslation();
  const { giveMemberVoucher, revokeMemberVoucher } = useMemberOperations();
  // The strict comparison turns a missing operator into false.
  const isManager = useActiveOperator().effectiveOperator?.isManager === true;
  // This names the user logged in to the store, which is read separately from the operator whose
  // rights are checked above.
  const by = `POS: ${useAppSelector((state) => state.userAuth.userName)}`;
  const copies = useMemberVouchers(member.id);
  // Only active campaigns meant for assigning can be given; the others reach members without a
  // copy.
  const giveable = useQuery((db) => db.query('Voucher').where("audience == 'assigned' AND isActive == true"));
  // The initial value counts only at mount. Someone who is not a manager starts on the copies even
  // with startPicking.
  const [isPicking, setPicking] = useState(startPicking && isManager);
  const [isBusy, setBusy] = useState(false);

  // The request is already running when it arrives here. It resolves to null on success or to the
  // reason for a failure, which is appended to the notice. Either way the dialog goes back to the
  // copies.
  async function run(
    request: Promise<string | null>,
    done: 'given' | 'revoked',
    failed: 'giveFailed' | 'revokeFailed',
  ) {
    setBusy(true);
    const failure = await request;
    setBusy(false);
    setPicking(false);
    if (failure) showNotice({ title: `${t(`memberVouchersPos.${failed}`)}: ${failure}`, alertType: 'error' });
    else showNotice({ title: t(`memberVouchersPos.${done}`), alertType: 'success' });
  }

  // The promise can be dropped because run shows the outcome itself.
  const give = (id: string) => void run(giveMemberVoucher(id, member.id, by), 'given', 'giveFailed');
  const revoke = (id: string) => void run(revokeMemberVoucher(id, by), 'revoked', 'revokeFailed');
  // Both views fill the same list, so the check for an empty one below serves both and only its
  // text differs.
  const rows = isPicking
    ? giveable.map(({ id, title }) => <SettingLinkRow key={id} faIcon="Gift" title={title} onPress={() => give(id)} />)
    : copies.map((copy) => (
        <CopyRow key={copy.id} copy={copy} onRevoke={isManager ? () => revoke(copy.id) : undefined} />
      ));

  const actions = (
    <>
      <Button variant="tinted" onClick={() => onClose()}>
        {t('memberVouchersPos.close')}
      </Button>
      {isManager && (
        <Button variant={isPicking ? 'tinted' : 'accent'} busy={isBusy} onClick={() => setPicking(!isPicking)}>
          {t(isPicking ? 'memberVouchersPos.back' : 'memberVouchersPos.give')}
        </Button>
      )}
    </>
  );
  // A disabled fieldset turns off the native controls inside it, so a second press cannot give or
  // revoke twice while a request runs. The actions lie outside it: the switch button shows busy by
  // its own prop, and the close button stays usable.
  return (
    <Dialog
      isOpen
      ignoresBackdrop
      title={t('memberVouchersPos.title', { name: member.name })}
      actions={actions}
      onClose={onClose}
    >
      <fieldset disabled={isBusy} className={styles.rows}>
        {rows}
        {rows.length === 0 && (
          <EmptyState icon="Tag" title={t(isPicking ? 'memberVouchersPos.noGiveable' : 'memberVouchersPos.none')} />
        )}
      </fieldset>
    </Dialog>
  );
}
