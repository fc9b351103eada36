/*
 * Builds the first revision of a kitchen ticket from a bill's routed lines and later brings it in
 * line with the order. The first step fixes the ticket's id and items; a revision walks those same
 * items, looks up each line and raises rev only when something differs. Both return new objects
 * and leave the ticket given to them alone.
 */
import type { ItemV2, TransactionV2, TransItemV2 } from '@/core/database';
import { type KdsTicket, type KdsTicketItem, makeTicketId } from './ticket';

export type KdsLine = Pick<
  TransItemV2,
  'id' | 'itemId' | 'qty' | 'noteRemarks' | 'modifiers' | 'titleName' | 'desc' | 'status' | 'salesCategoryId'
>;

export interface RoutedLine {
  line: KdsLine;
  kpNo: number;
}

type BillFacts = Pick<
  TransactionV2,
  'id' | 'receiptNo' | 'tableName' | 'headCount' | 'tableUserName' | 'transactionRemark' | 'startDatetime'
>;

interface TicketInput {
  bill: BillFacts;
  type: string;
  lines: readonly RoutedLine[];
  stations: readonly string[];
  /**
   * When it finds nothing, the line's own names are used and the preparation time is null.
   */
  itemOf(itemId: string): Pick<ItemV2, 'titleName' | 'desc' | 'prepTimeMinutes'> | undefined;
  source: KdsTicket['source'];
  isAddOn: boolean;
}

/**
 * Building and revising both go through this, so stray blanks in a modifier don't count as a
 * change.
 */
function normaliseModifiers(names: readonly string[]): KdsTicketItem['modifiers'] {
  return names.map((name) => ({ name: name.trim() })).filter(({ name }) => name);
}

export function buildKdsTicket({ bill, type, lines, stations, itemOf, source, isAddOn }: TicketInput): KdsTicket {
  const items = lines.map(({ line, kpNo }): KdsTicketItem => {
    const item = itemOf(line.itemId);
    // A preparation time of 5 minutes becomes 300 seconds; a missing, zero or negative one ends as
    // null.
    return {
      lineId: line.id,
      itemId: line.itemId,
      name: item?.titleName || line.titleName,
      secondaryName: item?.desc || line.desc,
      qty: line.qty,
      modifiers: normaliseModifiers(line.modifiers),
      note: line.noteRemarks.trim(),
      kpNo,
      voided: line.status === 'Voided',
      changed: [],
      course: null,
      prepTimeSec: 60 * Math.max(0, item?.prepTimeMinutes ?? 0) || null,
    };
  });
  const lineIds = items.map(({ lineId }) => lineId);
  return {
    ticketId: makeTicketId(bill.id, lineIds, stations),
    rev: 1,
    source,
    stations: stations.toSorted(),
    order: {
      transactionId: bill.id,
      receiptNo: bill.receiptNo,
      label: bill.tableName,
      type,
      tableName: bill.tableName,
      headCount: bill.headCount,
      operator: bill.tableUserName,
      remark: bill.transactionRemark,
      createdAt: bill.startDatetime.toISOString(),
    },
    items,
    flags: { isTest: false, isAddOn, rush: false },
    ext: {},
  };
}

/** A sent line as it stands now; no units means that it is taken back. */
export type LineNow = Pick<KdsLine, 'qty' | 'noteRemarks' | 'modifiers'>;

/** A sent order as it stands now. Empty texts leave the ticket's. */
export interface OrderNow {
  /**
   * False doesn't take back an earlier void, as reviseTicket only sets the mark.
   */
  isVoided: boolean;
  label: string;
  receiptNo: string;
}

/**
 * Compares JSON texts, so the order of keys matters. Revisions spread the old object first, which
 * keeps that order.
 */
const isSame = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

function reviseItem(item: KdsTicketItem, line: LineNow | undefined): KdsTicketItem {
  if (!line || item.voided) return item;
  // The quantity stays as it was, so the ticket still tells how many were taken back.
  if (line.qty <= 0) return { ...item, voided: true };
  const now = { qty: line.qty, note: line.noteRemarks.trim(), modifiers: normaliseModifiers(line.modifiers) };
  const differing = (['qty', 'note', 'modifiers'] as const).filter((name) => !isSame(item[name], now[name]));
  // Marks add up over revisions: an item marked "qty" whose note differs next ends with both, and
  // a mark stays even if its value goes back.
  return { ...item, ...now, changed: [...new Set([...item.changed, ...differing])] };
}

/** The next revision, or nothing when the ticket is up to date. What is voided stays so. */
export function reviseTicket(
  ticket: KdsTicket,
  lookupLine: (lineId: string) => LineNow | undefined,
  { isVoided, label, receiptNo }: OrderNow,
): KdsTicket | undefined {
  const revised = {
    ...ticket,
    order: { ...ticket.order, ...(label && { label, tableName: label }), ...(receiptNo && { receiptNo }) },
    items: ticket.items.map((item) => reviseItem(item, lookupLine(item.lineId))),
    ext: { ...ticket.ext, ...(isVoided && { orderVoided: true }) },
  };
  // The comparison comes before rev is raised, so a second call with the same order returns
  // nothing.
  return isSame(revised, ticket) ? undefined : { ...revised, rev: ticket.rev + 1 };
}
