import { type TransactionV2, type TransItemV2, transactionOf } from '@/core/database';
import { groupBy } from '@/core/lists';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { stopAll } from '@/core/stopAll';
import type { CartLine } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { offeredModifiers } from '@/ordering/rules/modifierChoices';
import { i18n } from '@/resources/texts';
import { announce } from '@/sales/operations/announcements';
import { billTakingOver } from '@/sales/operations/bills';
import { type MenuItem, newCartLine } from '@/sales/operations/cart';
import { updateLine } from '@/sales/operations/orderLines';
import { resolveScheduledPrice } from '@/sales/rules/scheduledPrice';
import { wordBillPlace } from '@/tables/operations/billPlace';
import { changesBetween } from '../../rules/billMerge';
import {
  costOf,
  isOrderable,
  isSoldHere,
  type OfferedItem,
  onMenuTerms,
  REFUSED,
  withShortTexts,
} from '../../rules/guestLines';
import { normaliseItemRow } from '../../rules/itemRows';
import { remindStaff } from '../activity/staffWarnings';
import { openCompanyScope } from '../foundations/companyScope';
import { chunksOf } from '../foundations/idChunks';
import { logFailure } from '../foundations/syncFailures';
import { readBesidePictures } from '../masterData/itemPull';

type SoldItem = MenuItem & OfferedItem;
type Menu = ReadonlyMap<string, SoldItem>;

/** What became of a line. */
interface Settled {
  bill: TransactionV2;
  before: TransItemV2;
  line: TransItemV2;
}

/** Staff may have voided a dish before this terminal has heard of it. */
export const NOT_TO_COOK = ['Voided', 'Refunded'];
/** A guest may take that long from seeing a price to sending the order. */
const ORDERING_MS = 15 * 60_000;

/**
 * The cheapest that the menu allows: of modifiers with one name, and of the prices that the guest can have seen. One for
 * each order type that the line can be of.
 */
function menuLinesFor(terminal: Terminal, item: SoldItem, line: TransItemV2): [CartLine, ...CartLine[]] {
  const { db } = terminal;
  const links = db.query('RelItemModifierV2').where('itemId == $0', item.id).all();
  const modifiers = offeredModifiers(
    db.query('ModifierV2').sort('modifierPrice').all(),
    links.map(({ modifierId }) => modifierId),
  );
  const ordered = line.startDatetime;
  const prices = [ordered, new Date(ordered.getTime() - ORDERING_MS)].map((time) => resolveScheduledPrice(item, time));
  const choice = {
    itemId: item.id,
    qty: line.qty,
    price: Math.min(...prices),
    modifiers: line.modifiers.map((name) => ({
      name,
      modifierNo: modifiers.find(({ modifierName }) => modifierName === name)?.modifierNo,
    })),
  };
  const menuLine = (salesCategoryId: number) => newCartLine(terminal, item, { ...choice, salesCategoryId });
  const isOfKnownType = db.get('SalesCategoryV2', line.salesCategoryId) !== undefined;
  const [first = line.salesCategoryId, ...others] = isOfKnownType
    ? []
    : db.query('SalesCategoryV2').sort('categoryID').keys();
  return [menuLine(first), ...others.map(menuLine)];
}

/** What staff must settle with the guests, and what is good to know. */
function wordFindings(settled: readonly Settled[]) {
  const charged = settled.filter(({ line }) => line.status === 'Unpaid');
  const refused = settled.filter(({ line }) => line.status !== 'Unpaid').map(({ line }) => line.titleName);
  const discounted = charged
    .filter(({ line }) => line.itemDiscAmount > 0)
    .map(({ line }) => `${line.titleName} (${formatMoney(line.itemDiscAmount, line.currency)})`);
  const raised = charged.filter(({ before, line }) => costOf(before) !== costOf(line));
  const toSettle = raised.map(({ before, line }) =>
    i18n.t('qrOrdering.priceRaised', {
      item: line.titleName,
      shown: formatMoney(costOf(before), line.currency),
      price: formatMoney(costOf(line), line.currency),
    }),
  );
  if (refused.length > 0) toSettle.unshift(i18n.t('qrOrdering.refused', { items: refused.join(', ') }));
  const news = discounted.length > 0 ? i18n.t('qrOrdering.discounted', { items: discounted.join(', ') }) : '';
  return { toSettle: toSettle.join(' '), news };
}

/** A row does not prove who gave its discount: the ordering site's promotion, a waiter, or a page that forged it. */
function tellStaff(terminal: Terminal, settled: readonly Settled[]): void {
  for (const [billId, ofBill] of groupBy(settled, ({ bill }) => bill.id)) {
    const bill = terminal.db.get('TransactionV2', billId);
    if (!bill) continue;
    const { toSettle, news } = wordFindings(ofBill);
    const { receiptNo } = bill;
    const table = wordBillPlace(terminal, bill);
    if (toSettle) {
      const title = i18n.t('qrOrdering.checkOrder', { receiptNo, table });
      const latest = () => terminal.db.get('TransactionV2', billId) ?? bill;
      const isDone = () => billTakingOver(terminal.db, latest()).status !== 'Unpaid';
      remindStaff(terminal, { title, description: toSettle, isDone });
    }
    if (news) showNotice({ title: `${receiptNo} · ${table}`, description: news, alertType: 'info' });
  }
}

async function readMenu(terminal: Terminal, lines: readonly TransItemV2[]): Promise<Menu> {
  const scope = await openCompanyScope(terminal);
  const rows = [];
  for (const ids of chunksOf(lines.flatMap(({ itemId }) => itemId || [])))
    rows.push(...(await readBesidePictures(scope, ids)));
  scope.generation.assertCurrent();
  return new Map(rows.flatMap((row) => normaliseItemRow(row).item ?? []).map((item) => [item.id, item]));
}

function store(terminal: Terminal, bill: TransactionV2, before: TransItemV2, checked: TransItemV2): Settled {
  return terminal.db.write((tx) => {
    const asItCame = tx.update('TransItemV2', before.id, { isUnchecked: false });
    const changes = changesBetween(asItCame, { ...withShortTexts(checked), isUnchecked: false });
    if (Object.keys(changes).length === 0) return { bill, before, line: asItCame };
    const line = updateLine(tx, before.id, { ...changes, endDatetime: terminal.now() });
    announce(terminal, { type: 'lineChanged', origin: 'qr', bill, before, line });
    return { bill, before, line };
  });
}

/** Stores what the menu makes of an open line. Without the back end's `menu`, one in doubt stays as it is. */
function settleOpenLine(terminal: Terminal, bill: TransactionV2, line: TransItemV2, menu?: Menu): Settled | undefined {
  const item = menu?.get(line.itemId) ?? terminal.db.get('ItemV2', line.itemId);
  const canBe = isOrderable(line);
  const isSold = canBe && item && isSoldHere(item, line.qty, bill.outletId);
  const onMenu = isSold ? onMenuTerms(line, menuLinesFor(terminal, item, line)) : undefined;
  if (canBe && !menu && (!onMenu || onMenu.isRaised)) return undefined;
  return store(terminal, bill, line, onMenu?.line ?? { ...line, ...REFUSED });
}

/** A payment that is on record is never undone. So what only its own row calls closed stays, and is not cooked. */
function settleClosedLine(terminal: Terminal, bill: TransactionV2, line: TransItemV2): Settled | undefined {
  const isClosed = bill.status !== 'Unpaid';
  if (isClosed) store(terminal, bill, line, line);
  else terminal.db.write((tx) => tx.update('TransItemV2', line.id, { isUnchecked: true }));
  return isClosed || NOT_TO_COOK.includes(line.status) ? undefined : { bill, before: line, line: withShortTexts(line) };
}

/**
 * Holds the lines of a phone order against the menu, whatever their rows say of who made them, unless this terminal has
 * done so or has made them itself. Throws when the back end cannot be asked about one in doubt, which stays unchecked.
 */
export async function checkGuestLines(terminal: Terminal, lineIds: readonly string[]): Promise<void> {
  const settled: Settled[] = [];

  /** Gives the lines that are still in doubt. */
  function settle(ids: readonly string[], menu?: Menu): TransItemV2[] {
    const lines = ids.flatMap((id) => terminal.db.get('TransItemV2', id) ?? []);
    return lines.filter((line) => {
      const bill = transactionOf(terminal.db, line);
      if (!bill || !(line.isUnchecked ?? !line.kitchenSentAt)) return false;
      const isOpen = line.status === 'Unpaid';
      const found = isOpen ? settleOpenLine(terminal, bill, line, menu) : settleClosedLine(terminal, bill, line);
      if (found) settled.push(found);
      return isOpen && !found;
    });
  }

  try {
    const doubtful = settle(lineIds);
    if (doubtful.length === 0) return;
    // The menu here may be older than the guest's, and lacks what is only sold online.
    const menu = await readMenu(terminal, doubtful);
    settle(
      doubtful.map(({ id }) => id),
      menu,
    );
  } finally {
    tellStaff(terminal, settled);
  }
}

/** A line can arrive with any pull, also without the notice of its order. */
export function startGuestLineChecks(terminal: Terminal): () => void {
  const unchecked = terminal.db
    .query('TransItemV2')
    .where("isUnchecked == true AND status == 'Unpaid' AND transaction.status == 'Unpaid'");
  const checkAll = () => {
    checkGuestLines(terminal, unchecked.keys()).catch((error) => logFailure('QR orders were not checked:', error));
  };
  checkAll();
  return stopAll(unchecked.watch(checkAll), terminal.backend.onOnlineChange(checkAll));
}
