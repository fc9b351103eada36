import { perTerminal, type Terminal } from '@/core/terminal';

type GenerationTerminal = Pick<Terminal, 'db' | 'store'>;

/** Work was begun for an account or outlet that the terminal has left since. It is no failure to report. */
export class StaleRunError extends Error {
  override readonly name = 'StaleRunError';

  constructor() {
    super('The account or the outlet changed meanwhile.');
  }
}

/** The time from one change of account or outlet to the next. */
export interface Generation {
  isCurrent(): boolean;
  /** Throws `StaleRunError`. Call it after every wait, right before writing or sending. */
  assertCurrent(): void;
}

const counterOf = perTerminal(({ store }: GenerationTerminal) => {
  const whose = () => {
    const { outletAuth, generalSetting } = store.getState();
    return [outletAuth.outletToken, outletAuth.companySchema, generalSetting.selectedOutlet_id].join('\n');
  };
  let [last, count] = [whose(), 0];

  // Also asked directly, since a run may begin in a store listener that was told before this one.
  function read(): number {
    if (last !== whose()) [last, count] = [whose(), count + 1];
    return count;
  }
  store.subscribe(read);
  return { read, advance: () => void count++ };
});

/** Take it when a run begins. It ends by itself when the store's account, schema or selected outlet changes. */
export function currentGeneration(terminal: GenerationTerminal): Generation {
  const counter = counterOf(terminal);
  const mine = counter.read();
  const isCurrent = () => counter.read() === mine && terminal.db.isOpen;
  return {
    isCurrent,
    assertCurrent() {
      if (!isCurrent()) throw new StaleRunError();
    },
  };
}

/** Ends all running work ahead of the store's change: call it before emptying the database. */
export function endGeneration(terminal: GenerationTerminal): void {
  counterOf(terminal).advance();
}
