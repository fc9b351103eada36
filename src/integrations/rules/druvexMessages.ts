import type { TransactionV2, TransItemV2 } from '@/core/database';
import { sumQuantities } from '@/sales/rules/quantities';

// The bodies that a Druvex kitchen display takes. It shows a line's modifiers and note as children of the line.

const NEW = 0;
const VOIDED = 2;
const [DISH, CHILD] = [0, 1];
/** The `Category` of every line that a guest ordered, by QR code or through a platform. */
const ORDERED_BY_GUEST = 1;

export const receiptRefOf = ({ receiptNo }: TransactionV2) => receiptNo.replace(/[^\w-]/g, '');

function childrenOf(...lines: readonly TransItemV2[]): string[] {
  const texts = [...lines.flatMap(({ modifiers }) => modifiers), ...lines.map(({ noteRemarks }) => noteRemarks)];
  return [...new Set(texts)].filter((text) => text !== '');
}

function childFields(line: TransItemV2, text: string) {
  return {
    SalesRef: `${line._id}-${text}`,
    ItemIdRef: text,
    ItemName: text,
    ItemNameSecondary: text,
    ItemQty: 1,
    ItemType: CHILD,
    Department: line.categoryNo,
    Category: line.salesCategoryId,
  };
}

const namesOf = (line: TransItemV2) => ({
  ItemIdRef: line.pluNo,
  ItemName: line.titleName,
  ItemNameSecondary: line.desc,
});

function tableFields(bill: TransactionV2, TableNo = bill.tableName) {
  return { ReceiptNo: receiptRefOf(bill), TableNo, Cover: bill.headCount, OperatorName: bill.tableUserName };
}

export function newOrderBody(bill: TransactionV2, lines: readonly TransItemV2[], isGuestOrder: boolean) {
  const Item = lines.map((line) => ({
    SalesRef: line._id,
    ...namesOf(line),
    ItemQty: line.qty,
    ItemType: DISH,
    Department: line.categoryNo,
    Category: isGuestOrder ? ORDERED_BY_GUEST : line.salesCategoryId,
    ItemStatus: NEW,
    Modifier: childrenOf(line).map((text) => ({ ...childFields(line, text), ItemStatus: NEW })),
  }));
  return { ...tableFields(bill), TableStatus: NEW, Item };
}

/** `order` is the bill that the display knows; its dishes now stand on `holder`, which may be the same. */
export function orderUpdateBody(order: TransactionV2, holder: TransactionV2) {
  return { ...tableFields(order, holder.tableName), ...(holder.status === 'Voided' && { TableStatus: VOIDED }) };
}

export interface LineChange {
  /** The line as which the display knows the dish. */
  sent: TransItemV2;
  /** What is left of it: itself and its copies, as far as they are still to be cooked. */
  live: readonly TransItemV2[];
  before: TransItemV2;
  after: TransItemV2;
}

/** The patch of the line, then those of its children: first the ones that went, then the ones it has. */
export function lineUpdateBodies({ sent, live, before, after }: LineChange) {
  const isVoided = live.length === 0;
  const status = isVoided ? { ItemStatus: VOIDED } : {};
  const shown = isVoided ? [after] : live;
  const children = childrenOf(...shown);
  return {
    line: {
      ...namesOf(sent),
      ItemQty: sumQuantities(...shown.map(({ qty }) => qty)),
      Department: sent.categoryNo,
      Category: sent.salesCategoryId,
      ...status,
    },
    removed: childrenOf(before)
      .filter((text) => !children.includes(text))
      .map((text) => ({ ...childFields(sent, text), ItemStatus: VOIDED })),
    current: children.map((text) => ({ ...childFields(sent, text), ...status })),
  };
}

/** For a child that the display does not know yet. `results` is its answer to the line's patch. */
export function childAdditionBody(child: object, results: { KDSTableId?: unknown; KDSItemId?: unknown }) {
  return { KDSTableId: results.KDSTableId, KDSParentId: results.KDSItemId, ItemStatus: NEW, ...child, SalesRef: 0 };
}
