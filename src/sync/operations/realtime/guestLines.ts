import { type DatabaseReader, type TransactionV2, type TransItemV2, transactionOf } from '@/core/database';
import { groupBy } from '@/core/lists';
import { formatMoney } from '@/core/money';
import { showNotice } from '@/core/notices';
import { createSerialRunner } from '@/core/serialRunner';
import { stopAll } from '@/core/stopAll';
import { perTerminal, type Terminal } from '@/core/terminal';
import { offeredModifiers } from '@/ordering/rules/modifierChoices';
import { i18n } from '@/resources/texts';
import { announce } from '@/sales/operations/announcements';
import { type MenuItem, newCartLine } from '@/sales/operations/cart';
import { updateLine } from '@/sales/operations/orderLines';
import { resolveScheduledPrice } from '@/sales/rules/scheduledPrice';
import { wordBillPlace } from '@/tables/operations/billPlace';
import { changesBetween } from '../../rules/billMerge';
import { askedFor, isOrderable, isSoldHere, type OfferedItem, onMenuTerms, REFUSED } from '../../rules/guestLines';
import { normaliseItemRow } from '../../rules/itemRows';
import { openCompanyScope } from '../foundations/companyScope';
import { rowsOf } from '../foundations/fetchPaged';
import { chunksOf } from '../foundations/idChunks';
import { logFailure } from '../foundations/syncFailures';

type SoldItem = MenuItem & OfferedItem;

/** What became of a line that was not taken as it came. */
interface Finding {
  bill: TransactionV2;
  before: TransItemV2;
  line: TransItemV2;
}

/** A guest may take that long from seeing a price to sending the order. */
const ORDERING_MS = 15 * 60_000;
/** Staff must act on it, and may be away from the screen. */
const BANNER_MS = 60_000;
const MENU_COLUMNS = `id, plu_no, title_name, description, price, category_id_int, isOpenItem, isOpenQuantity, isDiscountable,
  excludedTaxId, isActive_scheduledPrice, scheduled_price_settings, assigned_outlet_id`;

/** Those whose bill has arrived. */
const uncheckedLines = (db: DatabaseReader) =>
  db.query('TransItemV2').where("isUnchecked == true AND status == 'Unpaid' AND transaction.outletId != nil");

/** The cheapest that the menu allows: of modifiers with one name, and of the prices that the guest can have seen. */
function menuLineFor(terminal: Terminal, item: SoldItem, line: TransItemV2) {
  const { db } = terminal;
  const links = db.query('RelItemModifierV2').where('itemId == $0', item.id).all();
  const modifiers = offeredModifiers(
    db.query('ModifierV2').sort('modifierPrice').all(),
    links.map(({ modifierId }) => modifierId),
  );
  const ordered = line.startDatetime;
  const prices = [ordered, new Date(ordered.getTime() - ORDERING_MS)].map((time) => resolveScheduledPrice(item, time));
  return newCartLine(terminal, item, {
    itemId: item.id,
    qty: line.qty,
    price: Math.min(...prices),
    modifiers: line.modifiers.map((name) => ({
      name,
      modifierNo: modifiers.find(({ modifierName }) => modifierName === name)?.modifierNo,
    })),
    salesCategoryId: db.get('SalesCategoryV2', line.salesCategoryId) ? line.salesCategoryId : undefined,
  });
}

/** One banner a bill. */
function tellStaff(terminal: Terminal, findings: readonly Finding[]): void {
  for (const [bill, found] of groupBy(findings, ({ bill }) => bill)) {
    const refused = found.filter(({ line }) => line.status !== 'Unpaid');
    const raised = found.filter(({ line }) => line.status === 'Unpaid');
    const sentences = [
      refused.length > 0 &&
        i18n.t('qrOrdering.refused', { items: refused.map(({ before }) => before.titleName).join(', ') }),
      ...raised.map(({ before, line }) =>
        i18n.t('qrOrdering.priceRaised', {
          item: line.titleName,
          shown: formatMoney(askedFor(before), line.currency),
          price: formatMoney(line.subtotal, line.currency),
        }),
      ),
    ];
    showNotice({
      title: i18n.t('qrOrdering.checkOrder', { receiptNo: bill.receiptNo, table: wordBillPlace(terminal, bill) }),
      description: sentences.filter(Boolean).join(' '),
      alertType: 'warn',
      duration: BANNER_MS,
    });
  }
}

async function readMenu(terminal: Terminal, lines: readonly TransItemV2[]): Promise<SoldItem[]> {
  const scope = await openCompanyScope(terminal);
  const rows = [];
  for (const ids of chunksOf(lines.map(({ itemId }) => itemId)))
    rows.push(...rowsOf('items', await scope.selectOwned('items', MENU_COLUMNS).in('id', ids)));
  scope.generation.assertCurrent();
  return rows.flatMap((row) => normaliseItemRow(row).item ?? []);
}

/** Stores what the menu makes of a line. Unless that is certain, a line that it speaks against stays unchecked. */
function settleLine(terminal: Terminal, before: TransItemV2, menu: ReadonlyMap<string, SoldItem>, isCertain: boolean) {
  const { db } = terminal;
  const bill = transactionOf(db, before);
  if (!bill) return [];
  const item = menu.get(before.itemId) ?? db.get('ItemV2', before.itemId);
  const canBe = isOrderable(before);
  const isSold = canBe && item && isSoldHere(item, before.qty, bill.outletId);
  const onMenu = isSold ? onMenuTerms(before, menuLineFor(terminal, item, before)) : undefined;
  if (canBe && !isCertain && (!onMenu || onMenu.isRaised)) return [];

  return db.write((tx): Finding[] => {
    const asItCame = tx.update('TransItemV2', before.id, { isUnchecked: null });
    const changes = changesBetween(asItCame, { ...asItCame, ...(onMenu?.line ?? REFUSED), isUnchecked: null });
    if (Object.keys(changes).length === 0) return [];
    const line = updateLine(tx, before.id, { ...changes, endDatetime: terminal.now() });
    announce(terminal, { type: 'lineChanged', origin: 'qr', bill, before, line });
    return onMenu && !onMenu.isRaised ? [] : [{ bill, before, line }];
  });
}

/** A payment that is on record is never undone. So what only its own row calls paid stays, and is not cooked. */
function settlePaidLine({ db }: Terminal, line: TransItemV2): Finding[] {
  const bill = transactionOf(db, line);
  if (bill?.status === 'Unpaid') return [{ bill, before: line, line }];
  if (bill) db.write((tx) => tx.update('TransItemV2', line.id, { isUnchecked: null }));
  return [];
}

async function check(terminal: Terminal, lineIds: readonly string[]): Promise<void> {
  const uncheckedWith = (status: TransItemV2['status']) =>
    lineIds.flatMap((id) => {
      const line = terminal.db.get('TransItemV2', id);
      return line?.isUnchecked && line.status === status ? line : [];
    });
  const settle = (menu: readonly SoldItem[], isCertain: boolean) => {
    const byId = new Map(menu.map((item) => [item.id, item]));
    return uncheckedWith('Unpaid').flatMap((line) => settleLine(terminal, line, byId, isCertain));
  };
  const paid = uncheckedWith('Paid').flatMap((line) => settlePaidLine(terminal, line));
  tellStaff(terminal, [...paid, ...settle([], false)]);
  const doubtful = uncheckedWith('Unpaid');
  if (doubtful.length === 0) return;
  // The menu here may be older than the guest's, and lacks what is only sold online.
  tellStaff(terminal, settle(await readMenu(terminal, doubtful), true));
}

const runnerOf = perTerminal(() => createSerialRunner());

/**
 * Holds these lines against the menu, as far as guests ordered them and nobody has done so yet. Throws when the back
 * end cannot be asked about one in doubt, which then stays unchecked.
 */
export function checkGuestLines(terminal: Terminal, lineIds: readonly string[]): Promise<void> {
  return runnerOf(terminal).run(() => check(terminal, lineIds));
}

/** A line can arrive with any pull, also without the notice of its order. */
export function startGuestLineChecks(terminal: Terminal): () => void {
  const unchecked = uncheckedLines(terminal.db);
  const checkAll = () => {
    const lineIds = unchecked.keys();
    if (lineIds.length > 0)
      checkGuestLines(terminal, lineIds).catch((error) => logFailure('QR orders were not checked:', error));
  };
  checkAll();
  return stopAll(unchecked.watch(checkAll), terminal.backend.onOnlineChange(checkAll));
}
