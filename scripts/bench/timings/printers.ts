/*
 * Times opening the printer settings page, and then the tap to a painted bill line while a subnet
 * scan is running. The second borrows its run from the ordering timings and adds a scan to each
 * preparation, so it shows what scanning costs the cashier.
 */
import { scanSubnetForPrinters } from '@/printing/operations/scanning';
import { find, openTab, painted, type Timing, tap } from '../timing';
import { openLongBill, TAP_TO_PAINTED_LINE } from './ordering';

/** Loopback refuses at once, so a scan there keeps the page far busier than one of silent hosts. */
const EMPTY_RANGE = '127.255.254';

/**
 * The scan begun for the latest round; undefined before the first, where awaiting it does nothing.
 */
let scan: Promise<unknown> | undefined;

export const TIMINGS: Timing[] = [
  {
    name: 'printers: tap to painted settings page',
    limitMs: 100,
    rounds: 1,
    async setUp() {
      await openTab('Settings');
      await painted(() => find('button', 'Printing'));
    },
    async run() {
      tap(find('button', 'Printing'));
      await painted(() => find('h3', 'Found Printer IP'));
    },
  },
  {
    ...TAP_TO_PAINTED_LINE,
    name: 'printers: tap to painted line during a scan',
    async setUp(terminal) {
      await openLongBill(terminal);
      await painted(() => find('[aria-label=Menu] button'));
    },
    async prepare(terminal, round) {
      // The last round's scan has to end first, or two would run at once and the rounds would not
      // compare.
      await scan;
      await TAP_TO_PAINTED_LINE.prepare?.(terminal, round);
      // Waits for the first sign of progress, not for the end, so the tap falls within the scan.
      // Later progress calls resolve a settled promise and change nothing.
      await new Promise((underWay) => {
        scan = scanSubnetForPrinters({ prefix: EMPTY_RANGE, onProgress: underWay });
      });
    },
  },
];
