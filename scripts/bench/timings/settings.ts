/*
 * Times the tap to a painted bill line without and with the customer display drawn, and then the
 * opening of settings pages. The first two share one run, so their difference shows what the
 * display costs. The second goes on with the long bill that the first one opened.
 */
import { startRoot } from '@/root/secondRoots';
import { find, openTab, painted, type Timing, tap } from '../timing';
import { openLongBill, TAP_TO_PAINTED_LINE } from './ordering';

const PAGES = ['General', 'Display', 'Connectivity', 'About'];

export const TIMINGS: Timing[] = [
  {
    ...TAP_TO_PAINTED_LINE,
    name: 'settings: tap to painted line, without the display',
    async setUp(terminal) {
      await openLongBill(terminal);
      await painted(() => find('[aria-label=Menu] button'));
    },
  },
  {
    ...TAP_TO_PAINTED_LINE,
    name: 'settings: tap to painted line, with the customer display',
    async setUp(terminal) {
      // The display is a second root in the same page, fixed to the bottom left corner, so both
      // are drawn by one thread.
      const host = document.body.appendChild(document.createElement('div'));
      host.style.cssText = 'position: fixed; inset: auto auto 0 0; width: 768px; height: 480px';
      startRoot('ExternalDisplayApp', host, terminal);
      // Waits until the display lists the bill's lines; before that the taps would be timed
      // without its work.
      await painted(() => find('[aria-label="Customer Display"] > li'));
    },
  },
  {
    name: 'settings: a page opened',
    limitMs: 100,
    async setUp() {
      await openTab('Settings');
      await painted(() => find('button', 'General'));
    },
    async run(_terminal, round) {
      // Round 4 returns to the first page. Two rounds in a row never ask for the same one, so the
      // heading has to change.
      const title = PAGES[round % PAGES.length];
      tap(find('button', title));
      await painted(() => find('h1', title));
    },
  },
];
