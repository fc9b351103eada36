/*
 * Parses the query of a table request and applies it to rows. The select text is read first and
 * creates a nested Selection for each embedded table; filters and orders follow, since one such as
 * "transactions.outlet_id" must find its embedding already there. Picking then filters by
 * conditions, rights and inner links and sorts, and shaping turns each picked row into its answer,
 * going down through the embeddings in the same way.
 */
import type { JsonObject } from '../http';
import { compareValues } from './columns';
import { type Condition, parseFilter } from './filters';
import { restError } from './refusals';
import type { Caller } from './rights';
import type { Table } from './store';
import { splitList, unquote, unreadable } from './syntax';

interface Embedding {
  selection: Selection;
  /** Rows without a partner are left out. */
  inner: boolean;
  /**
   * True when the other table holds the link column: partners are then shown as a list, otherwise
   * as one object or null.
   */
  many: boolean;
  /**
   * Gives the linked rows before the embedded selection's own conditions and rights are applied.
   */
  partnersOf(row: JsonObject): JsonObject[];
}

type Order = (a: JsonObject, b: JsonObject) => number;

/**
 * Splits "alias:table!mark(inside)". The inside runs to the last parenthesis, so nested embeddings
 * stay whole for the next Selection to parse.
 */
const EMBEDDING = /^(?:(\w+):)?(\w+)((?:!\w+)*)\((.*)\)$/s;
const NOT_FILTERS = ['select', 'columns', 'on_conflict', 'limit', 'offset'];

function parseOrder(table: Table, term: string): Order {
  const [, column, direction, nulls] = /^(\w+)(?:\.(asc|desc))?(?:\.nulls(first|last))?$/.exec(term) ?? [];
  if (!column) throw unreadable(term);
  table.typeOf(column);
  const sign = direction === 'desc' ? -1 : 1;
  // Nulls count as larger than any value, so they come last ascending and first descending, unless
  // the term says otherwise.
  const nullSign = nulls ? (nulls === 'last' ? 1 : -1) : sign;
  return (a, b) => {
    const [left = null, right = null] = [a[column], b[column]];
    if (left === null || right === null) return nullSign * (Number(left === null) - Number(right === null));
    return sign * compareValues(left, right);
  };
}

/**
 * A hint may be the column or the constraint name, such as "items_category_id_fkey". Without one,
 * the first link to that table is taken.
 */
function linkColumn(from: Table, to: string, hint: string | undefined): string | undefined {
  return Object.entries(from.declaration.links ?? {}).find(
    ([column, target]) => target === to && (!hint || hint === column || hint === `${from.name}_${column}_fkey`),
  )?.[0];
}

function grouped(rows: JsonObject[], column: string): Map<unknown, JsonObject[]> {
  const groups = new Map<unknown, JsonObject[]>();
  for (const row of rows) {
    const group = groups.get(row[column]);
    if (group) group.push(row);
    else groups.set(row[column], [row]);
  }
  return groups;
}

function shuffled<Entry>(entries: Entry[]): Entry[] {
  // Each entry draws its place once; drawing within the comparison would give the sort
  // contradictory answers.
  return entries
    .map((entry) => ({ entry, place: Math.random() }))
    .sort((a, b) => a.place - b.place)
    .map(({ entry }) => entry);
}

/** What a query asks of one table: columns, conditions, order, and the same again for each embedded table. */
export class Selection {
  readonly conditions: Condition[] = [];
  private readonly orders: Order[] = [];
  /**
   * Kept as text besides the parsed orders, to tell which columns are sorted by and to identify
   * the order to `sortedRows`.
   */
  private readonly orderTerms: string[] = [];
  /**
   * Maps the name shown in the answer to the column it is read from.
   */
  private readonly columns = new Map<string, string>();
  private readonly embeddings = new Map<string, Embedding>();

  constructor(
    private readonly caller: Caller,
    readonly table: Table,
    select: string,
  ) {
    for (const entry of splitList(select.replace(/\s/g, ''))) {
      const [, alias, embedded, marks = '', inside = ''] = EMBEDDING.exec(entry) ?? [];
      // Stored under the alias if there is one, so filters on the embedded table must use the
      // alias too.
      if (embedded) this.embeddings.set(alias ?? embedded, this.embed(embedded, marks.split('!').slice(1), inside));
      else if (entry === '*') for (const column of table.columns.keys()) this.columns.set(column, column);
      else this.addColumn(entry);
    }
  }

  static of(caller: Caller, table: Table, query: URLSearchParams): Selection {
    const selection = new Selection(caller, table, query.get('select') ?? '*');
    for (const [name, value] of query) if (!NOT_FILTERS.includes(name)) selection.narrow(name, value);
    return selection;
  }

  /** The rows that the caller may see and asked for. Where the order leaves a choice, it differs every time. */
  pick(rows = this.table.rows()): JsonObject[] {
    const admitted = rows.filter((row) => this.admits(row));
    // The sort is stable, so rows that compare equal keep their shuffled order.
    return (this.leavesChoice() ? shuffled(admitted) : admitted).sort(this.compare);
  }

  /** The beginning of `pick`, without sorting a large table anew for each of its pages. */
  pickFirst(count: number): JsonObject[] {
    // Shuffling needs all admitted rows, so only a fully settled order can stop early.
    if (this.leavesChoice()) return this.pick().slice(0, count);
    const picked: JsonObject[] = [];
    for (const row of this.table.sortedRows(this.orderTerms.join(), this.compare)) {
      if (picked.length >= count) break;
      if (this.admits(row)) picked.push(row);
    }
    return picked;
  }

  /** The row as the answer shows it. */
  shape(row: JsonObject): JsonObject {
    const shaped: JsonObject = {};
    for (const [name, column] of this.columns) shaped[name] = row[column] ?? null;
    for (const [name, { selection, many, partnersOf }] of this.embeddings) {
      // The embedded conditions and rights apply here as well, so a partner that fails them is
      // hidden while the row itself stays.
      const partners = selection.pick(partnersOf(row)).map((partner) => selection.shape(partner));
      shaped[name] = many ? partners : (partners[0] ?? null);
    }
    return shaped;
  }

  /**
   * The first order that tells the rows apart decides; later ones only break ties.
   */
  private readonly compare: Order = (a, b) => this.orders.reduce((decided, order) => decided || order(a, b), 0);

  private leavesChoice(): boolean {
    // Keys are unique, so the order is settled once every key column is sorted by. The term
    // "created_at.desc" counts as its column "created_at".
    return !this.table.key.every((column) => this.orderTerms.some((term) => term.split('.')[0] === column));
  }

  private admits(row: JsonObject): boolean {
    // Only inner embeddings can rule a row out. The check recurses, so inner links further down
    // count too.
    return (
      this.conditions.every((condition) => condition(row)) &&
      this.caller.mayTouch(this.table, row) &&
      [...this.embeddings.values()].every(
        ({ inner, selection, partnersOf }) => !inner || partnersOf(row).some((partner) => selection.admits(partner)),
      )
    );
  }

  private addColumn(entry: string): void {
    // "total:pax" shows the column pax as total; without a colon the column's own name is shown.
    const [name = '', column = name] = entry.split(':').map(unquote);
    this.table.typeOf(column);
    this.columns.set(name, column);
  }

  private embed(name: string, marks: string[], select: string): Embedding {
    const hint = marks.find((mark) => mark !== 'inner' && mark !== 'left');
    const other = this.caller.table(name);
    const common = { selection: new Selection(this.caller, other, select), inner: marks.includes('inner') };

    // A link from this table goes before one towards it, so if both exist the result is a single
    // partner.
    const outward = linkColumn(this.table, name, hint);
    if (outward) return { ...common, many: false, partnersOf: (row) => [other.get(row[outward]) ?? []].flat() };
    const inward = linkColumn(other, this.table.name, hint);
    if (!inward) {
      throw restError(
        'PGRST200',
        `Could not find a relationship between '${this.table.name}' and '${name}' in the schema cache`,
      );
    }
    // Grouped once while the query is parsed, so finding partners does not scan the other table
    // again for each row.
    const groups = grouped(other.rows(), inward);
    return { ...common, many: true, partnersOf: (row) => groups.get(this.table.keyOf(row)) ?? [] };
  }

  private narrow(name: string, value: string): void {
    // For "transactions.outlet_id" the rest, "outlet_id", goes to the embedded selection, which
    // may pass it on further down. A name beginning with "not." is left whole for the filter
    // parser.
    const [, embedded, rest = ''] = /^(?!not\.)(\w+)\.(.+)$/.exec(name) ?? [];
    if (embedded) {
      const embedding = this.embeddings.get(embedded);
      if (!embedding) throw restError('PGRST108', `'${embedded}' is not an embedded resource in this request`);
      embedding.selection.narrow(rest, value);
    } else if (name === 'order') {
      for (const term of value.split(',')) {
        this.orders.push(parseOrder(this.table, term));
        this.orderTerms.push(term);
      }
    } else {
      this.conditions.push(parseFilter(this.table, name, value));
    }
  }
}
