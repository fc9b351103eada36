/*
 * Times the making of a long receipt's printer commands, and the way from submitting a bill to the
 * first data of its kitchen docket. For the second, the page listens on a local port as the
 * kitchen printer and is saved in the store under that name. fillCart leaves the new bill in
 * billId, and each run reads it from there.
 */
import { table } from '@tests/support/cafe';
import { newRecordId } from '@/core/database';
import { TcpSocketModule } from '@/core/desktop';
import { SET_SAVED_PRINTERS } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { receipt_escCommand } from '@/printing/operations/documents';
import { addToCart, submitCart } from '@/sales/operations/cart';
import { openTrans } from '@/sales/operations/openBill';
import type { Timing } from '../timing';

let billId = '';
/**
 * Called for each piece of data taken as a docket; every round puts its own resolve here.
 */
let onDocket = () => {};

/** Longer than the questions that come before a docket. */
const QUESTIONS_BYTES = 12;
/** Between two dockets, other terminals are let in. */
const BETWEEN_DOCKETS_MS = 400;

function fillCart(terminal: Terminal, lines: number): void {
  billId = openTrans(terminal, { ...table(0), tableId: newRecordId() }).billId;
  // Each line has a remark of its own, so no two of them are alike.
  for (let guest = 0; guest < lines; guest++)
    addToCart(terminal, { itemId: 'rice', qty: 1, noteRemarks: `Guest ${guest}` });
}

/** The page plays the printer itself, so the figure also holds the byte's way back through the shell. */
async function setUpKitchenPrinter({ db, store }: Terminal): Promise<void> {
  const server = TcpSocketModule.createServer((socket) =>
    socket.on('data', ({ length }) => {
      // A piece of 12 bytes or fewer counts as a question and one of 13 as part of a docket. Both
      // are answered with a zero byte.
      if (length > QUESTIONS_BYTES) onDocket();
      socket.write(Uint8Array.of(0));
    }),
  );
  // Port 0 lets the system choose a free port, so the number can be read only once the server
  // listens.
  await new Promise<void>((resolve) => server.listen({ host: '127.0.0.1', port: 0 }, resolve));
  const port = String(server.address()?.port);
  store.dispatch(
    SET_SAVED_PRINTERS([{ address: '127.0.0.1', port, logicalName: '["Kitchen"]', modelName: 'Local IP' }]),
  );
  db.write((tx) => {
    // Sends the rice to number 1, which the assignment below ties to the 'Kitchen' printer saved
    // above.
    tx.update('ItemV2', 'rice', { kpList: [1] });
    tx.upsert('KpAssignV2', { slNo: 1, posId: 'POS1', kpNo: 1, kpId: 'Kitchen', area: '' });
  });
}

export const TIMINGS: Timing[] = [
  {
    name: 'printing: a receipt of 100 lines',
    limitMs: 5,
    setUp(terminal) {
      fillCart(terminal, 100);
      submitCart(terminal, billId);
    },
    run: (terminal) => receipt_escCommand(terminal, billId, 'Presettlement'),
  },
  {
    name: 'printing: submit to first docket byte',
    limitMs: 50,
    setUp: setUpKitchenPrinter,
    prepare(terminal) {
      fillCart(terminal, 10);
      return sleep(BETWEEN_DOCKETS_MS);
    },
    run: (terminal) =>
      new Promise<void>((resolve) => {
        // Set before the submit, so that the first data cannot arrive unnoticed. Further pieces of
        // the same docket call a resolve that has already done its work.
        onDocket = resolve;
        submitCart(terminal, billId);
      }),
  },
];
