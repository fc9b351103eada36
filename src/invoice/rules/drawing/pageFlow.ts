import { sumBy } from '@/core/numbers';
import { INVOICE_MARGIN, INVOICE_PAGE_BREAK_Y, INVOICE_TAIL_BREAK_Y } from '../page';
import { type ElementKind, INVOICE_LAYER_ORDER, type InvoiceElement } from '../template/elements';

/** Something measured, which can be drawn at any height of a page. */
export interface Piece {
  height: number;
  draw(y: number): void;
}

/** The rows of a block that grows with the sale. The header is repeated on every page that they reach. */
export interface FlowRows {
  header?: Piece;
  rows: Piece[];
}

interface Position {
  page: number;
  y: number;
}

interface PlacedBlock {
  designedBottom: number;
  bottom: Position;
}

/** A block begins on a page where this much of it fits. */
const LEAST_START_HEIGHT = 60;

const TAIL_GAP = 12;
const FLOWING: readonly ElementKind[] = ['items', 'totals', 'payments'];

export const heightOfRows = ({ rows }: FlowRows) => sumBy(rows, ({ height }) => height);

const isBelow = (a: Position, b: Position) => (a.page === b.page ? a.y > b.y : a.page > b.page);

/** Takes a template's elements from the top down and says on which page, and where, each piece is drawn. */
export class PageFlow {
  private readonly blocks: PlacedBlock[] = [];
  private readonly placed: (Position & { kind: ElementKind; piece: Piece })[] = [];

  addPiece(element: InvoiceElement, piece: Piece): void {
    this.record(element.type, this.placeElement(element, piece.height), piece);
  }

  /** `together` is the height that must not be torn over two pages. */
  addFlowBlock(block: InvoiceElement<'items' | 'totals' | 'payments'>, rows: FlowRows, together = 0): void {
    const start = this.placeElement(block, Math.max(together, Math.min(block.height, LEAST_START_HEIGHT)));
    const end = this.layoutFlowRows(start, rows, block.type);
    const bottom = end.page > start.page ? end : { page: start.page, y: Math.max(end.y, start.y + block.height) };
    this.blocks.push({ designedBottom: block.y + block.height, bottom });
  }

  /** In the order of drawing. */
  pieces(): (Position & { piece: Piece })[] {
    const layerOf = ({ kind }: { kind: ElementKind }) => INVOICE_LAYER_ORDER.indexOf(kind);
    return this.withoutLoneTail().toSorted((a, b) => layerOf(a) - layerOf(b));
  }

  /** A last page that would hold nothing of the sale, only a "Thank you", closes up to the page before. */
  private withoutLoneTail() {
    const last = Math.max(...this.placed.map(({ page }) => page));
    const tail = this.placed.filter(({ page }) => page === last);
    const before = this.placed.filter(({ page }) => page === last - 1);
    if (before.length === 0 || tail.some(({ kind }) => FLOWING.includes(kind))) return this.placed;
    const bottomOf = (pieces: typeof tail) => Math.max(...pieces.map(({ y, piece }) => y + piece.height));
    const top = Math.min(...tail.map(({ y }) => y));
    const spare = INVOICE_TAIL_BREAK_Y - bottomOf(before) - (bottomOf(tail) - top);
    if (spare < 0) return this.placed;
    const shift = bottomOf(before) + Math.min(spare, TAIL_GAP) - top;
    return this.placed.map((each) => (each.page === last ? { ...each, page: last - 1, y: each.y + shift } : each));
  }

  /** An element keeps its designed distance below the real end of every block that was designed above it. */
  private placeElement(element: InvoiceElement, neededHeight: number): Position {
    let lowest: { position: Position; anchor: PlacedBlock; gap: number } | undefined;
    for (const anchor of this.blocks) {
      const gap = element.y - anchor.designedBottom;
      const position = { page: anchor.bottom.page, y: anchor.bottom.y + gap };
      if (gap >= -0.5 && !(lowest && isBelow(lowest.position, position))) lowest = { position, anchor, gap };
    }
    if (!lowest) return { page: 1, y: element.y };

    const { position, anchor, gap } = lowest;
    if (position.y + neededHeight <= INVOICE_PAGE_BREAK_Y || position.y <= INVOICE_MARGIN) return position;
    // The anchor moves along, so that what follows it keeps its spacing on the new page.
    anchor.bottom = { page: position.page + 1, y: INVOICE_MARGIN - gap };
    return { page: position.page + 1, y: INVOICE_MARGIN };
  }

  private layoutFlowRows(start: Position, { header, rows }: FlowRows, kind: ElementKind): Position {
    let cursor = start;
    const append = (piece: Piece | undefined) => {
      if (!piece) return;
      this.record(kind, cursor, piece);
      cursor = { page: cursor.page, y: cursor.y + piece.height };
    };
    append(header);
    for (const row of rows) {
      const isAtTop = cursor.y <= INVOICE_MARGIN + (header?.height ?? 0);
      if (cursor.y + row.height > INVOICE_PAGE_BREAK_Y && !isAtTop) {
        cursor = { page: cursor.page + 1, y: INVOICE_MARGIN };
        append(header);
      }
      append(row);
    }
    return cursor;
  }

  private record(kind: ElementKind, position: Position, piece: Piece): void {
    this.placed.push({ ...position, kind, piece });
  }
}
