import dayjs from 'dayjs';
import { createSerialRunner } from '@/core/serialRunner';
import { perTerminal, type Terminal } from '@/core/terminal';

const runnerOf = perTerminal((_terminal: Pick<Terminal, 'db'>) => createSerialRunner());

/**
 * Uploads and pulls of bills and lines take turns, each from its request to its local write. Otherwise an older upload
 * could land on a newer one, and a pull read before a payment could be written after that payment was uploaded.
 */
export function inBillTurn<Result>(terminal: Pick<Terminal, 'db'>, work: () => Promise<Result>): Promise<Result> {
  return runnerOf(terminal).run(work);
}

export const recentWindowStart = (now: Date) => dayjs(now).subtract(3, 'day');

/** So many rows of a long read are written in one idle slot. */
export const ROWS_A_SLOT = 200;
