/*
 * Offers the choice of list and an optional filter by day. The active tab and the day belong to
 * the parent and are reported back through callbacks; the only state kept here is whether the date
 * picker is open. The chosen day is spelled out beside the controls while a filter is set.
 */
import dayjs from 'dayjs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { HistoryFilter } from '@/afterSale/operations/history';
import { IconButton } from '@/components/buttons';
import { DateTimePickerModal } from '@/components/dialogs';
import { DropdownSelect } from '@/components/fields';
import { useTerminal } from '@/core/terminal';
import styles from './list.module.css';

type Tab = HistoryFilter['kind'];

/**
 * The list also uses these as its accessible label, so both name a tab alike. A new kind needs a
 * title here and a place in TABS.
 */
export const TAB_TITLES = {
  transactions: 'transaction.title',
  memberTransactions: 'transaction.memberTransactions',
} as const;
const TABS: Tab[] = ['transactions', 'memberTransactions'];

interface DateFilterProps {
  /**
   * Undefined means no filter, and clearing reports undefined as well.
   */
  filterDate: Date | undefined;
  onDateChange(day: Date | undefined): void;
}

/**
 * One button serves both ways: with a day set it clears the filter at once, without one it opens
 * the picker.
 */
function TransactionDateFilter({ filterDate, onDateChange }: DateFilterProps) {
  const { t } = useTranslation();
  // The picker starts from the terminal's clock, not from a date made here.
  const { now } = useTerminal();
  const [isPicking, setPicking] = useState(false);

  function confirm(day: Date) {
    setPicking(false);
    onDateChange(day);
  }

  return (
    <>
      <IconButton
        icon={filterDate ? 'FilterX' : 'Filter'}
        size={22}
        label={t(filterDate ? 'actions.clear' : 'time.filter')}
        onClick={() => (filterDate ? onDateChange(undefined) : setPicking(true))}
      />
      {isPicking && <DateTimePickerModal date={now()} onConfirm={confirm} onClose={() => setPicking(false)} />}
    </>
  );
}

interface TransactionsHeaderProps extends DateFilterProps {
  activeTab: Tab;
  onTabChange(tab: Tab): void;
}

/**
 * The rest object holds filterDate and onDateChange, which pass unchanged to the date filter.
 */
export function TransactionsHeader({ activeTab, onTabChange, ...filter }: TransactionsHeaderProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.header}>
      <DropdownSelect
        placeholder={t('transaction.title')}
        options={TABS.map((value) => ({ value, label: t(TAB_TITLES[value]) }))}
        value={activeTab}
        className={styles.tabs}
        onValueChange={onTabChange}
      />
      <TransactionDateFilter {...filter} />
      {filter.filterDate && (
        <p className={styles.filter}>{`${t('time.filter')}: ${dayjs(filter.filterDate).format('L')}`}</p>
      )}
    </div>
  );
}
