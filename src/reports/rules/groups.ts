export interface Group {
  title: string;
  qty: number;
  amount: number;
}

/** Without the noise of floats, which would decide ties: 0.1 + 0.2 is 0.3. Exact fractions are too slow for a year. */
export const addQty = (a: number, b: number) => Math.round((a + b) * 1e6) / 1e6;

export function entryOf<Key, Entry>(entries: Map<Key, Entry>, key: Key, create: () => Entry): Entry {
  const known = entries.get(key);
  if (known !== undefined) return known;
  const entry = create();
  entries.set(key, entry);
  return entry;
}

/** Quantities and amounts by title, in the order in which the titles were first met. */
export class Groups {
  private readonly byTitle = new Map<string, Group>();
  /** The first to reach the highest quantity, once that is above 0. */
  leader: Pick<Group, 'title' | 'qty'> | undefined;

  add(title: string, qty: number, amount: number): void {
    const group = entryOf(this.byTitle, title, () => ({ title, qty: 0, amount: 0 }));
    group.qty = addQty(group.qty, qty);
    group.amount += amount;
    if (group.qty > (this.leader?.qty ?? 0)) this.leader = { title, qty: group.qty };
  }

  of(title: string): Group {
    return this.byTitle.get(title) ?? { title, qty: 0, amount: 0 };
  }

  get all(): Group[] {
    return [...this.byTitle.values()];
  }

  get byQty(): Group[] {
    return this.all.sort((a, b) => b.qty - a.qty);
  }

  /** Of equal ones, the first met. None while nothing is above 0. */
  highest(figure: 'qty' | 'amount'): Group | undefined {
    let best: Group | undefined;
    for (const group of this.byTitle.values()) if (group[figure] > (best?.[figure] ?? 0)) best = group;
    return best;
  }
}

export function totalOf(groups: readonly Group[]): Pick<Group, 'qty' | 'amount'> {
  return groups.reduce((total, { qty, amount }) => ({ qty: addQty(total.qty, qty), amount: total.amount + amount }), {
    qty: 0,
    amount: 0,
  });
}
