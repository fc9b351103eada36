/*
 * Times the Transactions tab: opening it, showing a bill's detail and searching, each until the
 * result is painted. The first entry has to stay first, since the others open the tab and it can
 * be opened for the first time only once.
 */
import { RESET_SEARCH_TRANSACTION_FILTER, SET_SEARCH_TRANSACTION_FILTER } from '@/core/store';
import { find, openTab, painted, type Timing, tap } from '../timing';

const ROWS = 'ul[aria-label=Transactions] button';
const rowsInSight = () => find(ROWS);

export const TIMINGS: Timing[] = [
  {
    name: 'after-sale: the tab opened for the first time',
    limitMs: 50,
    rounds: 1,
    prepare: () => openTab('Settings'),
    async run() {
      tap(find('nav[data-animated] button', 'Transactions'));
      await painted(rowsInSight);
    },
  },
  {
    name: 'after-sale: the tab opened again',
    limitMs: 50,
    prepare: () => openTab('Settings'),
    async run() {
      tap(find('nav[data-animated] button', 'Transactions'));
      await painted(rowsInSight);
    },
  },
  {
    name: "after-sale: tap to a bill's detail",
    limitMs: 50,
    setUp: () => openTab('Transactions'),
    async run(_, round) {
      // Goes through the first eight rows in turn, so that each round asks for another bill than
      // the one before.
      const row = document.querySelectorAll<HTMLElement>(ROWS)[round % 8];
      const receiptNo = row?.querySelector('span span')?.textContent;
      tap(row);
      await painted(() => find('article', receiptNo));
    },
  },
  {
    name: 'after-sale: a search without a hit',
    limitMs: 100,
    setUp: () => openTab('Transactions'),
    async prepare({ store }) {
      store.dispatch(RESET_SEARCH_TRANSACTION_FILTER());
      await painted(rowsInSight);
    },
    async run({ store }, round) {
      // A new word each round, so that no search repeats the last.
      store.dispatch(SET_SEARCH_TRANSACTION_FILTER({ searchTransactionFilterInput: `z9-${round}` }));
      await painted(() => find('p', 'No Search Result'));
    },
  },
];
