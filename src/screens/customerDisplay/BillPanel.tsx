/*
 * Draws the guest's side of the bill: a heading of facts, the lines still to pay, and the totals
 * under them. The lines have two sources. The cart comes in as a prop, while the lines to pay are
 * read from the terminal during render, and `displayLines` joins the two. `sent` is never read for
 * its contents here, but a new `sent` or new `totals` makes the panel read the terminal again. The
 * totals ticket is left out when it has no lines.
 */
import { memo, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TotalsState } from '@/checkout/rules/totals';
import { CartListHeader, CartListItem, LineTextTicket } from '@/components/bill';
import { type ListHandle, VirtualList } from '@/components/lists';
import { type TransactionV2, type TransItemV2, useRecord } from '@/core/database';
import type { CartLine } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import type { CartListRow } from '@/ordering/rules/cartRows';
import { AppIcon, type IconName } from '@/resources/icons';
import { currentLinesToPay } from '@/sales/operations/priceSummaryUpdater';
import { displayLines } from '@/settings/rules/displayLines';
import { customerTotalsLines } from '../checkout/ticketLines';
import styles from './customerDisplay.module.css';

const ROW_HEIGHT = 56;

/**
 * `join` turns null and undefined into empty text, and `trim` drops the space that this leaves at
 * either end. A bill without a table gives "Table " and then "Table", and a missing head count
 * gives " pax" and then "pax".
 */
function Fact({ icon, words }: { icon: IconName; words: (string | number | null | undefined)[] }) {
  return (
    <span className={styles.fact}>
      <AppIcon icon={icon} size={16} />
      <span>{words.join(' ').trim()}</span>
    </span>
  );
}

const CustomerDisplayItemRow = memo(function CustomerDisplayItemRow({ line }: { line: CartListRow }) {
  return <CartListItem cartItemData={line} marksUnsent={false} className={styles.line} />;
});

function Lines({ lines }: { lines: readonly CartListRow[] }) {
  const { t } = useTranslation();
  const list = useRef<ListHandle>(null);
  const count = lines.length;
  // Nobody scrolls this screen, and the newest line is the last.
  useEffect(() => {
    // The effect runs on the number of lines alone, so a changed quantity on an existing line does
    // not move the list. An empty list has no end to go to.
    if (count > 0) list.current?.scrollToEnd();
  }, [count]);

  return (
    <div className={styles.lines}>
      <CartListHeader className={styles.columns} />
      <VirtualList
        ref={list}
        label={t('displaySettings.customerDisplay')}
        className={styles.list}
        count={count}
        rowHeight={ROW_HEIGHT}
        renderItem={(index) => lines[index] && <CustomerDisplayItemRow line={lines[index]} />}
      />
    </div>
  );
}

interface BillPanelProps {
  bill: TransactionV2 | undefined;
  cart: readonly CartLine[];
  /** Those not paid yet. */
  sent: readonly TransItemV2[];
  totals: TotalsState;
}

/**
 * The memo compares each prop by identity. The screen passes on the same objects until the sale
 * changes, so a payment update redraws the screen but not this panel.
 */
export const BillPanel = memo(function BillPanel({ bill, cart, sent, totals }: BillPanelProps) {
  const { t } = useTranslation();
  const terminal = useTerminal();
  // Read again with the totals, which are of the same lines.
  const lines = useMemo(() => displayLines(cart, currentLinesToPay(terminal)), [terminal, cart, sent, totals]);
  // With no member record, or no credit on it, the ticket is worked out with a credit of 0.
  const credit = useRecord('Membership', totals.membership.loggedInMemberId, ['memberCredit'])?.memberCredit ?? 0;
  const ticket = useMemo(() => customerTotalsLines(totals, credit, t), [totals, credit, t]);
  return (
    <div className={styles.bill}>
      <header className={styles.heading}>
        <Fact icon="Receipt" words={[t('transaction.order'), bill?.receiptNo]} />
        <Fact icon="Armchair" words={[t('transaction.table'), bill?.tableName]} />
        <Fact icon="Users" words={[bill?.headCount, t('transaction.pax')]} />
      </header>
      <Lines lines={lines} />
      {ticket.length > 0 && <LineTextTicket customerView lineTexts={ticket} />}
    </div>
  );
});
