/*
 * Offers the further actions on the open bill as a grid of tiles. A tile either acts at once or
 * sets `subDialog`, and the next render then returns that dialog instead of the grid. The
 * operator's rights, the table layout and quick service mode decide which tiles are disabled. Each
 * dialog receives the menu's own `onClose`, so closing it does not lead back to the tiles.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useMemberChoices } from '@/checkout/hooks/useMemberChoices';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { TABLE_LAYOUT_AUTO_TABLE } from '@/core/database';
import { showNotice } from '@/core/notices';
import { useAppSelector } from '@/core/store';
import { useIsUntouched, useOpenBill } from '@/ordering/hooks/useOpenBill';
import { useOrderActions } from '@/ordering/hooks/useOrderActions';
import { useOrderingLinks } from '@/ordering/hooks/useOrderingLinks';
import { useKitchenPrinting } from '@/printing/hooks/useKitchenPrinting';
import { AppIcon, type IconName } from '@/resources/icons';
import type { TextKey } from '@/resources/texts';
import { attempt } from '@/sales/hooks/attempt';
import { useTransaction } from '@/sales/hooks/useTransaction';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { useTableLayout } from '@/tables/hooks/useOutletTables';
import { LoginMemberModal } from '../../membership/dialogs/LoginMemberModal';
import { ChangeTableModal } from '../../tables/ChangeTableModal';
import { OnlineQrOrderingModal } from './OnlineQrOrderingModal';
import styles from './options.module.css';
import { TransactionRemarkModal } from './TransactionRemarkModal';

/**
 * The keys do double duty: they are members of `SubDialog` and the names of the methods that
 * `VoidQuestion` calls on `useOrderActions`. A new kind of void needs a method there under the
 * same name.
 */
const VOIDS = {
  voidTable: { question: 'transaction.confirmVoid', done: 'notifier.voidedTableTransaction' },
  voidAllItems: { question: 'transaction.confirmVoidAllItems', done: 'notifier.voidedAllItems' },
} as const;

type SubDialog = keyof typeof VOIDS | 'change' | 'merge' | 'qrCodes' | 'remark' | 'memberLogin';

interface Option {
  title: TextKey;
  icon: IconName;
  disabled?: boolean;
  onPress: () => void;
}

/**
 * Asks before either kind of void. The kind picks the question, the action and the closing notice,
 * so the three cannot get out of step.
 */
function VoidQuestion({ kind, onClose }: { kind: keyof typeof VOIDS; onClose: () => void }) {
  const { t } = useTranslation();
  const actions = useOrderActions();

  function confirm() {
    // The dialog is closed before the action runs, so it does not stay open if the action throws.
    // The notice comes last for the same reason: a throw skips it and reaches `attempt`, and no
    // success is announced.
    onClose();
    actions[kind]();
    showNotice({ title: t(VOIDS[kind].done), alertType: 'warn' });
  }

  const answers = (
    <>
      <Button variant="tinted" onClick={onClose}>
        {t('actions.cancel')}
      </Button>
      <Button variant="danger" onClick={() => attempt(confirm)}>
        {t('actions.confirm')}
      </Button>
    </>
  );
  return <Dialog isOpen onClose={onClose} size="small" title={t(VOIDS[kind].question)} actions={answers} />;
}

interface OrderFunctionMenuProps {
  /** None without the right. The print's own dialog belongs to the cart, since it outlives the menu. */
  onPrintBill: (() => void) | undefined;
  onClose: () => void;
}

/** What else can be done with the open bill. An option's dialog takes the menu's place, and ends it. */
export function OrderFunctionMenu({ onPrintBill, onClose }: OrderFunctionMenuProps) {
  const { t } = useTranslation();
  const bill = useOpenBill();
  const isUntouched = useIsUntouched();
  const { effectiveOperator: operator } = useActiveOperator();
  const { reprintKitchenDocket } = useKitchenPrinting();
  const { startLinkedOrder } = useTransaction();
  const { byBill } = useOrderingLinks(bill);
  const isAutoTable = useTableLayout().layoutType === TABLE_LAYOUT_AUTO_TABLE;
  const isQuickService = useAppSelector((state) => state.generalSetting.isEnabled_quickServiceMode);
  const hasMember = useAppSelector((state) => state.membership.loggedInMemberId !== null);
  const { logoutMember } = useMemberChoices();
  const [subDialog, setSubDialog] = useState<SubDialog>();

  // These returns must stay below all the hooks, since React needs the same hooks in the same
  // order on every render, whichever dialog is showing.
  if (subDialog === 'change' || subDialog === 'merge') return <ChangeTableModal mode={subDialog} onClose={onClose} />;
  if (subDialog === 'qrCodes') return <OnlineQrOrderingModal bill={bill} onClose={onClose} />;
  if (subDialog === 'remark') return <TransactionRemarkModal bill={bill} onClose={onClose} />;
  if (subDialog === 'memberLogin') return <LoginMemberModal onClose={onClose} />;
  // By now only the keys of `VOIDS` are left in the type. A new member of `SubDialog` needs its
  // own return above this line, or it will not compile as a `kind`.
  if (subDialog) return <VoidQuestion kind={subDialog} onClose={onClose} />;

  // Gives back a handler, so that `open('merge')` in the list below sets nothing until its tile is
  // pressed.
  const open = (dialog: SubDialog) => () => setSubDialog(dialog);
  const printBill = () => {
    onClose();
    onPrintBill?.();
  };
  const showQrCodes = () =>
    attempt(() => {
      // The linked order is started before the codes appear, and only if there is a link for this
      // bill. If starting it throws, the next line is not reached and the menu stays as it was.
      // Without a link the dialog still opens and shows its excuse.
      if (bill && byBill) startLinkedOrder(bill.id);
      setSubDialog('qrCodes');
    });
  // The menu stays open after this one. Without a bill the press does nothing, and `void` marks
  // the result as deliberately not awaited.
  const reprint = () => bill && void reprintKitchenDocket(bill.id);
  const logout = () => {
    logoutMember();
    onClose();
    showNotice({ title: t('menuFuncOptions.memberLoggedOut'), alertType: 'success' });
  };
  // No operator counts as an operator without the right. This alone disables voiding all items,
  // while voiding the table also needs the bill to have been touched.
  const cannotVoid = !operator?.ableAllVoid;
  // One ground is enough. An operator with `ableTransferTable` still cannot change or merge tables
  // in quick service mode or with the automatic table layout.
  const cannotMove = isAutoTable || isQuickService || !operator?.ableTransferTable;
  // Built anew on each render, so the disabled states follow the store and the operator. The title
  // is also the React key of its tile, so no two options may share one.
  const options: Option[] = [
    {
      title: 'menuFuncOptions.changeTableTitle',
      icon: 'ArrowLeftRight',
      disabled: cannotMove,
      onPress: open('change'),
    },
    { title: 'menuFuncOptions.mergeTableTitle', icon: 'Merge', disabled: cannotMove, onPress: open('merge') },
    {
      title: 'menuFuncOptions.preSettlementBillTitle',
      icon: 'Printer',
      disabled: !onPrintBill,
      onPress: printBill,
    },
    {
      title: 'menuFuncOptions.voidTableTitle',
      icon: 'Ban',
      // A table that was opened by mistake is nobody's loss.
      disabled: cannotVoid && !isUntouched,
      onPress: open('voidTable'),
    },
    { title: 'menuFuncOptions.voidAllItemsTitle', icon: 'Trash2', disabled: cannotVoid, onPress: open('voidAllItems') },
    { title: 'menuFuncOptions.reprintKpTitle', icon: 'Printer', onPress: reprint },
    { title: 'menuFuncOptions.qrCodePrintingTitle', icon: 'QrCode', onPress: showQrCodes },
    { title: 'menuFuncOptions.transactionRemarkTitle', icon: 'StickyNote', onPress: open('remark') },
    { title: 'menuFuncOptions.membershipLoginTitle', icon: 'UserCheck', onPress: open('memberLogin') },
  ];
  // Added last, so the other tiles keep their places when a member logs in or out.
  if (hasMember) options.push({ title: 'menuFuncOptions.logoutMemberTitle', icon: 'UserMinus', onPress: logout });

  return (
    <Dialog isOpen onClose={onClose} title={t('menuFuncOptions.mainTitle')}>
      <div className={styles.tiles}>
        {options.map(({ title, icon, disabled, onPress }) => (
          <button key={title} type="button" disabled={disabled} className={styles.tile} onClick={onPress}>
            <AppIcon icon={icon} size={24} />
            {t(title)}
          </button>
        ))}
      </div>
    </Dialog>
  );
}
