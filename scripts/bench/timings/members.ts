/*
 * Times the member list in two ways: typing a name until a matching row is painted, and tapping a
 * row until the profile is painted. Both start from openList, which the second repeats before each
 * round to leave the profile again.
 */
import { find, openTab, painted, type Timing, tap } from '../timing';

const ROWS = '[aria-label="Member List"] button';

const searchField = () => find('input[placeholder^="Search by name"]');

function search(text: string): void {
  // React watches the field's own setter, and would take the text for its own.
  Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(searchField(), text);
  searchField()?.dispatchEvent(new Event('input', { bubbles: true }));
}

async function openList(): Promise<void> {
  await openTab('Reports');
  tap(await painted(() => find('button', 'Member List')));
  // Rows alone are not enough, since the profile of the round before may still be showing.
  await painted(() => find(ROWS) && !find('h3', 'Member Information'));
}

export const TIMINGS: Timing[] = [
  {
    name: 'members: search among 5,000, to painted rows',
    limitMs: 50,
    setUp: openList,
    async run(_terminal, round) {
      // Another name each round, from Member 10 on, so the rows of the last search do not end the
      // wait.
      const name = `Member ${10 + round}`;
      search(name);
      await painted(() => find(ROWS, name));
    },
  },
  {
    name: 'members: tap to painted profile',
    limitMs: 50,
    prepare: openList,
    async run() {
      tap(find(ROWS));
      await painted(() => find('h3', 'Member Information'));
    },
  },
];
