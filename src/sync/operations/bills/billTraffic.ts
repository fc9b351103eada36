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

const wantedBills = perTerminal((_terminal: Pick<Terminal, 'db'>) => new Set<string>());

/** As `inBillTurn`, for a pull of one bill. All that are asked for until the turn comes are pulled together. */
export function inJointBillTurn(
  terminal: Pick<Terminal, 'db'>,
  billId: string,
  pull: (billIds: string[]) => Promise<void>,
): Promise<void> {
  const wanted = wantedBills(terminal).add(billId);
  return runnerOf(terminal).runFull(() => {
    const billIds = [...wanted];
    wanted.clear();
    return pull(billIds);
  });
}

export const recentWindowStart = (now: Date) => dayjs(now).subtract(3, 'day');

/** So many rows of a long read are written in one idle slot. */
export const ROWS_A_SLOT = 200;
