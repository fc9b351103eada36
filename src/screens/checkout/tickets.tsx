import type { CSSProperties } from 'react';
import { useTranslation } from 'react-i18next';
import { shallowEqual } from 'react-redux';
import { checkoutFigures, totalsStateOf } from '@/checkout/rules/totals';
import { Amount } from '@/components/amounts';
import { LineTextTicket } from '@/components/bill';
import { formatMoney } from '@/core/money';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import styles from './checkout.module.css';
import { billSummaryLines, checkoutTotalsLines } from './ticketLines';

const useTotalsState = () => useAppSelector(totalsStateOf, shallowEqual);

/** Under the lines of a bill, or of a split part. */
export function BillSummary() {
  const { t } = useTranslation();
  return <LineTextTicket isExpandable lineTexts={billSummaryLines(useTotalsState(), t)} />;
}

/** The ticket, and beside it the one figure that staff say aloud: what is still to pay, or the change. */
export function CheckoutTotals() {
  const { t } = useTranslation();
  const { now } = useTerminal();
  const state = useTotalsState();
  const figures = checkoutFigures(state);
  // Change is what staff must hand over, so it comes before what nobody gives back.
  const settled = figures.overpaid > 0 && figures.change === 0 ? 'overpaid' : 'change';
  const shown = state.priceSummary.isPaid ? settled : 'outstanding';
  const figure = formatMoney(figures[shown]);
  return (
    <div className={styles.totals}>
      <LineTextTicket isExpandable lineTexts={checkoutTotalsLines(state, t, now())} />
      <output className={styles.figure} data-shown={shown} style={{ '--length': figure.length } as CSSProperties}>
        {t(`payment.${shown}`)}
        <Amount className={styles.figureAmount}>{figure}</Amount>
      </output>
    </div>
  );
}
