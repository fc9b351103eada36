/*
 * Lets staff deposit items for a member or hand out stored ones. Both modes share one list, search
 * and quantity, because depositable items are put into the shape of stored ones. The mode picks
 * the list, the search narrows it, and the choice is kept as an item id that is looked up again on
 * each render. Confirming calls the operation for the mode, then shows a notice and closes.
 */
import dayjs from 'dayjs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { PrimaryButton } from '@/components/buttons';
import { Segmented } from '@/components/choices';
import { Dialog } from '@/components/dialogs';
import { QtyStepper, TextField } from '@/components/fields';
import { swallowSecondTap } from '@/components/gestures';
import { Badge } from '@/components/indicators';
import { VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { useQuery } from '@/core/database';
import { showNotice } from '@/core/notices';
import { type MemberStoredItem, useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { useMemberOperations } from '@/members/hooks/useMembers';
import { dayText } from '@/members/rules/dates';
import { expiryOfDeposit, hasExpired } from '@/members/rules/storedItems';
import type { Translate } from '@/resources/texts';
import { attempt } from '@/sales/hooks/attempt';
import styles from '../members.module.css';

/**
 * The values double as the last part of text keys, so a new mode needs its texts as well.
 */
export type InventoryMode = 'deposit' | 'redeem';

const MODES = ['deposit', 'redeem'] as const;
/**
 * Deposits have no stock to limit them, so this is the stepper's maximum, and it fits its three
 * digits.
 */
const MOST_DEPOSITED = 999;
const ROW_HEIGHT = 72;
/**
 * The id is empty until an item is tapped. The quantity starts at 1, the stepper's minimum.
 */
const NO_CHOICE = { search: '', itemId: '', qty: 1 };

/**
 * A missing date is handled first and an expired item second, so days are counted only for the
 * rest. Whole days are counted: an expiry 2 days and 20 hours away reads as 2.
 */
function expiryText(item: MemberStoredItem, now: Date, t: Translate): string {
  if (!item.expiryDate) return t('membershipSettings.noExpiry');
  if (hasExpired(item, now)) return t('membershipSettings.expiredStatus');
  const days = dayjs(item.expiryDate).diff(now, 'day');
  return t('membershipSettings.expiresIn', { days, date: dayText(item.expiryDate) });
}

/** What can be deposited, in the shape of what is stored: `qty` is the most that can be chosen. */
function useDepositable(): MemberStoredItem[] {
  // Depositable items carry no date of their own, so `expiryDate` is null and the expiry line is
  // left to redeeming.
  const items = useQuery((db) => db.query('ItemV2').where('isItemDepositable == true').select(['titleName']));
  return items.map(({ id, titleName }) => ({ itemId: id, itemName: titleName, qty: MOST_DEPOSITED, expiryDate: null }));
}

interface MemberInventoryModalProps {
  memberId: string;
  stored: readonly MemberStoredItem[];
  firstMode: InventoryMode;
  onClose(): void;
}

/** Mount it while it is open. */
export function MemberInventoryModal({ memberId, stored, firstMode, onClose }: MemberInventoryModalProps) {
  const { t } = useTranslation();
  // Taken once per render, so every row and the choice are judged against the same moment.
  const now = useTerminal().now();
  const { depositItem, redeemItem } = useMemberOperations();
  const days = useAppSelector((state) => state.membership.defaultItemExpiryDays);
  const depositable = useDepositable();
  const [mode, setMode] = useState(firstMode);
  const [choice, setChoice] = useState(NO_CHOICE);

  const isDeposit = mode === 'deposit';
  const offered = isDeposit ? depositable : stored;
  // Ignores case, and an empty search matches everything.
  const matches = offered.filter(({ itemName }) => itemName.toLowerCase().includes(choice.search.toLowerCase()));
  // Looked up in the whole list rather than in the matches, so a choice survives a search that
  // hides its row. It becomes undefined if the item leaves the list or expires, which disables the
  // button and hides the quantity.
  const chosen = offered.find((item) => item.itemId === choice.itemId && !hasExpired(item, now));
  // Limits the quantity on each render. If 5 was chosen and only 3 are stored by now, 3 is shown
  // and redeemed.
  const qty = Math.min(choice.qty, chosen?.qty ?? 1);
  // For the text above the search field; `depositItem` isn't handed it.
  const expiry = expiryOfDeposit(days, now);

  // Gets the item from the caller, which has already ruled out an undefined choice. The notice and
  // the closing come after the move, so if that throws, the dialog stays open with the choice
  // intact.
  function confirm({ itemId, itemName }: MemberStoredItem) {
    swallowSecondTap();
    // Both operations take the same arguments, so the mode has only to pick the function.
    const move = isDeposit ? depositItem : redeemItem;
    move(memberId, { itemId, itemName, qty });
    showNotice({ title: t(`membershipSettings.${mode}Success`, { qty, itemName }), alertType: 'success' });
    onClose();
  }

  // Draws a row by its place among the matches. Comparing with `chosen` by identity works because
  // the filter keeps the same objects. Tapping a row starts its quantity at 1 again but keeps the
  // search.
  function renderItem(index: number) {
    const item = matches[index];
    if (!item) return null;
    // An expired item stays visible with its status but can't be tapped.
    const isExpired = hasExpired(item, now);
    return (
      <div className={styles.spaced}>
        <button
          type="button"
          className={styles.card}
          aria-pressed={item === chosen}
          disabled={isExpired}
          onClick={() => setChoice({ ...choice, itemId: item.itemId, qty: 1 })}
        >
          <span className={styles.texts}>
            <strong>{item.itemName}</strong>
            {!isDeposit && <span data-expired={isExpired}>{expiryText(item, now, t)}</span>}
          </span>
          {!isDeposit && <Badge tone="info">{`${item.qty} ${t('membershipSettings.stored')}`}</Badge>}
        </button>
      </div>
    );
  }

  // Without an expiry for deposits, the text says that none is set.
  const term = expiry
    ? t('membershipSettings.expiryBanner', { days, date: dayText(expiry) })
    : t('membershipSettings.noExpirySet');
  return (
    <Dialog
      isOpen
      title={t('membershipSettings.itemInventory')}
      className={styles.inventory}
      onClose={onClose}
      actions={
        <PrimaryButton
          buttonText={t(`membershipSettings.${mode}`)}
          disabled={!chosen}
          buttonAction={() => chosen && attempt(() => confirm(chosen))}
        />
      }
    >
      <Segmented
        label={t('membershipSettings.itemInventory')}
        options={MODES.map((value) => ({ value, label: t(`membershipSettings.${value}`) }))}
        value={mode}
        onChange={(next) => {
          setMode(next);
          // An id and a quantity belong to the list they were chosen from, so switching modes
          // clears them along with the search.
          setChoice(NO_CHOICE);
        }}
      />
      <TextField
        icon="Search"
        inputMode="search"
        label={isDeposit ? term : t('membershipSettings.redeemItemDesc')}
        placeholder={t(isDeposit ? 'membershipSettings.searchItems' : 'membershipSettings.searchStoredItems')}
        value={choice.search}
        onChangeText={(search) => setChoice({ ...choice, search })}
      />
      <VirtualList
        label={t('itemDetails.items')}
        count={matches.length}
        rowHeight={ROW_HEIGHT}
        renderItem={renderItem}
        empty={
          <EmptyState
            icon="Package"
            title={t(isDeposit ? 'membershipSettings.noItemsFound' : 'membershipSettings.noStoredItems')}
          />
        }
      />
      {chosen && (
        <div className={styles.quantity}>
          <span>{t('membershipSettings.quantity')}</span>
          {!isDeposit && <small>{t('membershipSettings.maxQty', { count: chosen.qty })}</small>}
          <QtyStepper
            label={t('membershipSettings.quantity')}
            value={qty}
            minimum={1}
            maximum={chosen.qty}
            digits={3}
            onChange={(next) => setChoice({ ...choice, qty: next })}
          />
        </div>
      )}
    </Dialog>
  );
}
