/*
 * Shows the searchable history of sales or of the members' journal, grouped by day.
 * TransactionsList holds the tab and the day, takes the search text from the store and checks the
 * operator's right; Rows then loads the matching entries and opens the one that is pressed. The
 * highlighted row isn't stored but derived from the navigation state, so it follows whatever the
 * detail column shows.
 */
import { useNavigation, useNavigationState } from '@react-navigation/core';
import { useCallback, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useHistory } from '@/afterSale/hooks/useHistory';
import { useToday } from '@/afterSale/hooks/useToday';
import type { HistoryFilter, HistoryRow } from '@/afterSale/operations/history';
import { dayLabelOf } from '@/afterSale/rules/days';
import { SectionList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { useAppSelector } from '@/core/store';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import styles from './list.module.css';
import { TransactionListItem } from './TransactionListItem';
import { TAB_TITLES, TransactionsHeader } from './TransactionsHeader';

/**
 * Handed to SectionList as the row height, so it has to match the height that the row's styles
 * produce.
 */
const ROW_HEIGHT = 64;

/** Of the record that the detail column shows. */
function useShownId(): string | undefined {
  return useNavigationState(({ routes }) => {
    // Takes the last route nested under Transactions, which is the one on top. Each step may be
    // missing, for instance before the nested navigator has state, and then no row is highlighted.
    const params = routes.find(({ name }) => name === 'Transactions')?.state?.routes.at(-1)?.params;
    // Made a string because it is compared with row.id by strict equality.
    return params && 'id' in params ? String(params.id) : undefined;
  });
}

function Rows({ kind, day, search }: Pick<HistoryFilter, 'kind' | 'day' | 'search'>) {
  const { t } = useTranslation();
  const navigation = useNavigation();
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const timeDisplay = useAppSelector((state) => state.generalSetting.transactionTimeDisplay);
  const { rows, sections, readMore } = useHistory({ kind, day, search, outletId, isByStart: timeDisplay === 'start' });
  const today = useToday();
  const shownId = useShownId();
  // Kept stable with useCallback so that the memoised rows don't all render again. A row without
  // an _id opens the member screen, and one with it opens the bill.
  const open = useCallback(
    ({ id, _id }: HistoryRow) =>
      _id === undefined
        ? navigation.navigate('MemberTransactionScreen', { id })
        : navigation.navigate('SelectedTransactionScreen', { _id, id }),
    [navigation],
  );

  return (
    <SectionList
      label={t(TAB_TITLES[kind])}
      sections={sections}
      rowHeight={ROW_HEIGHT}
      className={styles.rows}
      onEndReached={readMore}
      renderSectionHeader={(section) => <h2 className={styles.day}>{dayLabelOf(section.day, today, t)}</h2>}
      renderItem={({ start }, index) => {
        // Sections hold no rows themselves, just an offset into the flat list: in a section that
        // starts at 12, index 3 is rows[15]. The guard below covers an index without a row.
        const row = rows[start + index];
        return (
          row && <TransactionListItem row={row} timeDisplay={timeDisplay} isShown={row.id === shownId} onPress={open} />
        );
      }}
      empty={
        <EmptyState
          icon={search ? 'Search' : 'ReceiptText'}
          title={t(search ? 'transaction.noResult' : 'transaction.noTransaction')}
        />
      }
    />
  );
}

export function TransactionsList() {
  const { t } = useTranslation();
  // Tab and day share one state. Changing the tab sets only the kind and so drops the day, whereas
  // changing the day keeps the tab.
  const [{ kind, day }, setView] = useState<Pick<HistoryFilter, 'kind' | 'day'>>({ kind: 'transactions' });
  // Trimmed, so that typing only spaces counts as no search and doesn't restart the list.
  const search = useAppSelector((state) => state.searchFilter.searchTransactionFilterInput).trim();
  // Rows is mounted only with this right, so without it no history is loaded here, though the
  // header stays usable.
  const canView = useActiveOperator().effectiveOperator?.ableViewTrans;
  return (
    <>
      <TransactionsHeader
        activeTab={kind}
        filterDate={day}
        onTabChange={(chosen) => setView({ kind: chosen })}
        onDateChange={(chosen) => setView({ kind, day: chosen })}
      />
      {canView ? (
        // Another selection starts at its top.
        <Rows key={`${kind} ${day} ${search}`} kind={kind} day={day} search={search} />
      ) : (
        <EmptyState icon="Lock" title={t('transaction.noPermission')} />
      )}
    </>
  );
}
