/*
 * Times the way from a tap on the user button in the navigation to a painted Logout button.
 */
import { find, openTab, painted, type Timing, tap } from '../timing';

export const TIMINGS: Timing[] = [
  {
    name: 'ground: tap to painted tab',
    limitMs: 50,
    prepare: () => openTab('Settings'),
    async run() {
      tap(find('nav[data-animated] button', 'User'));
      await painted(() => find('button', 'Logout'));
    },
  },
];
