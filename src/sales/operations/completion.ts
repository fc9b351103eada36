import type { DatabaseReader, PaymentV2, TransactionV2, TransItemV2 } from '@/core/database';
import { shareOut } from '@/core/money';
import { RESET_PAID_RECORDS } from '@/core/store';
import { applyMembershipOnComplete } from '@/members/operations/membershipOnComplete';
import { devPaymentMethodTitle } from '@/payments/operations/devPaymentMethods';
import { MEMBER_CREDIT_PAYMENT_METHOD_ID } from '@/payments/rules/paymentMethods';
import { recordTillSale } from '@/till/operations/tillEntries';
import { recordRedemptions } from '@/vouchers/operations/redemptions';
import type { DiscountTerms } from '../rules/billPricing';
import { partLineIdOf } from '../rules/derivedIds';
import { NO_BILL_DISCOUNT } from '../rules/linePricing';
import type { Settlement } from '../rules/payments';
import { announce } from './announcements';
import { createBillFrom } from './billCreation';
import { changeBill, type Seller, sellingCurrency, updateBill } from './bills';
import { type CheckedCompletion, type PricedCompletion, priceCompletion } from './checkout';
import { dropMemberChoices, openBillId } from './openBill';
import { copyLine, updateLine } from './orderLines';
import { completeSplitTransaction, isPaidUpInParts } from './paidParts';

const CREDIT = 'Credit';

function paymentName(db: DatabaseReader, methodId: number): string {
  if (methodId === MEMBER_CREDIT_PAYMENT_METHOD_ID) return CREDIT;
  return db.get('PaymentMethodV2', methodId)?.titleName ?? devPaymentMethodTitle(methodId) ?? '';
}

/** Points and cashback follow the entered payments, so that a bill's payments add up. */
function paymentsOf(db: DatabaseReader, { records, paidByPoints, paidByCashback }: Settlement): PaymentV2[] {
  const entered = records.map(({ quarnSubFuncId, paidAmountInputted }) => ({
    payMethodName: paymentName(db, quarnSubFuncId),
    payAmt: paidAmountInputted,
  }));
  const fromMember = [
    { payMethodName: 'Points', payAmt: paidByPoints },
    { payMethodName: CREDIT, payAmt: paidByCashback },
  ];
  return [...entered, ...fromMember.filter(({ payAmt }) => payAmt > 0)];
}

/** The parameter is stored as a whole number; the amounts were worked out from the exact one. */
function billDiscountFields({ billDiscFeat, billDiscParam }: DiscountTerms) {
  return billDiscFeat > 0 && billDiscParam > 0
    ? { billDiscFeat, billDiscParam: Math.round(billDiscParam) }
    : NO_BILL_DISCOUNT;
}

function voucherFields({ vouchers }: CheckedCompletion, { figures }: PricedCompletion) {
  const { voucherDiscBeforeTax, voucherDiscAfterTax } = figures;
  if (voucherDiscBeforeTax + voucherDiscAfterTax === 0) return undefined;
  const details = vouchers
    .filter(({ discount }) => discount > 0)
    .map(({ voucherId, title, discount, taxOrder }) => ({ voucherId, title, amount: discount, taxOrder }));
  return { voucherDiscBeforeTax, voucherDiscAfterTax, voucherDetails: JSON.stringify(details) };
}

/** For each line, in their order, its final taxes and its shares of the bill's discounts. */
function lineShares(checked: CheckedCompletion, priced: PricedCompletion): Partial<TransItemV2>[] {
  const { lines, figures } = priced;
  const vouchers = voucherFields(checked, priced);
  const weights = figures.lines.map(({ net }, index) => (lines[index]?.isDiscountable ? Math.max(0, net) : 0));
  const voucherShares = vouchers && shareOut(vouchers.voucherDiscBeforeTax, weights);
  return figures.lines.map(({ itemDiscAmount, billDiscAmount, taxDtls }, index) => ({
    ...(lines[index]?.isDiscountable ? billDiscountFields(checked.terms) : NO_BILL_DISCOUNT),
    itemDiscAmount,
    billDiscAmount,
    voucherDiscAmount: voucherShares?.[index],
    taxDtls,
  }));
}

function settleBill(terminal: Seller, checked: CheckedCompletion, priced: PricedCompletion): TransactionV2 {
  const { bill: before, figures, settlement } = priced;
  const state = terminal.store.getState();
  const paid = { status: 'Paid', endDatetime: terminal.now() } as const;
  return terminal.db.write((tx) => {
    const shares = lineShares(checked, priced);
    const lines = priced.lines.map(({ id }, index) => updateLine(tx, id, { ...paid, ...shares[index] }));
    const bill = updateBill(tx, before.id, {
      ...paid,
      subtotal: figures.subtotal,
      grandTotal: figures.grandTotal,
      roundOff: figures.roundOff,
      taxDtls: figures.taxDtls,
      ...billDiscountFields(checked.terms),
      billDiscAmount: figures.billDiscAmount,
      ...voucherFields(checked, priced),
      payments: paymentsOf(tx, settlement),
      quarnSubFuncId: settlement.records.map((record) => record.quarnSubFuncId),
      totalPayAmt: settlement.paid,
      changeAmt: settlement.change,
      currency: sellingCurrency(state),
      paymentUserName: state.userAuth.userName,
      posId: state.generalSetting.isSelected_POSID || (before.posId ?? ''),
      wasSoldHere: true,
    });
    recordTillSale(terminal, bill);
    recordRedemptions(terminal, bill, checked.vouchers, checked.memberTransactionId);
    applyMembershipOnComplete(terminal, bill, checked);
    announce(terminal, { type: 'billSettled', origin: 'pos', before, bill, lines });
    return bill;
  });
}

/** Makes the chosen units a paid bill of their own. The last part closes the main bill in the same write. */
function openSplitTrans(terminal: Seller, checked: CheckedCompletion, priced: PricedCompletion): TransactionV2 {
  const { bill: main } = priced;
  return terminal.db.write((tx) => {
    const bill = createBillFrom(terminal, main, checked.paidBillId);
    const lines = priced.lines.map((line) =>
      copyLine(tx, line, { id: partLineIdOf(line.id, bill.id), transactionId: bill.id, splitFromId: line.id }),
    );
    for (const line of lines) announce(terminal, { type: 'lineCreated', origin: 'pos', bill, line });
    const part = settleBill(terminal, checked, { ...priced, bill, lines });

    const listed = changeBill(terminal, main, 'paidParts', {
      paidSplitTransIds: [...main.paidSplitTransIds, part.id],
      // Tells an upload that the bill has changed.
      endDatetime: terminal.now(),
    });
    if (isPaidUpInParts(tx, listed)) completeSplitTransaction(terminal, main.id);
    return part;
  });
}

/**
 * The one road to a paid bill: settles what `checkCompletion` checked, a whole bill or a split part, and gives the paid
 * bill. Bill, lines, till entry, redemptions and the member's balance are one write, which joins one that is open: when
 * this returns, the sale is stored. When it throws, nothing has changed.
 */
export function completeTransaction(terminal: Seller, checked: CheckedCompletion): TransactionV2 {
  return terminal.db.write((tx) => {
    const priced = priceCompletion(tx, checked);
    const bill = (checked.terms.isSplit ? openSplitTrans : settleBill)(terminal, checked, priced);
    tx.afterCommit(() => {
      // A gateway's late money may find staff at another bill.
      if (openBillId(terminal) !== checked.billId) return;
      dropMemberChoices(terminal);
      terminal.store.dispatch(RESET_PAID_RECORDS());
    });
    return bill;
  });
}
