/*
 * Makes and shares invoices from end to end: a signed-in terminal sells in a small café, and the
 * words of the resulting PDF are read back from disk. Each test opens its own café, whose first
 * bill is paid but not uploaded. Pushing it is what brings the dashboard into play, so the order
 * of selling, pushing and opening matters. File names and the dashboard's request log tell which
 * way an invoice came.
 */
import fs from 'node:fs';
import path from 'node:path';
import { connectInProcessShell } from '@app/inProcessShell';
import type { Desktop } from '@app/session';
import { CASH, order, pay, setUpCafe, TAXED, table } from '@tests/support/cafe';
import { pdfWords } from '@tests/support/pdfTexts';
import { sampleMember, samplePos } from '@tests/support/sampleRecords';
import { openSignedInTerminal, startTestStandins } from '@tests/support/terminal';
import { push } from '@tests/support/twoTerminals';
import { encode } from 'fast-png';
import { expect, onTestFinished, test } from 'vitest';
import { transItemsOf } from '@/core/database';
import { toNativePath } from '@/core/desktop/paths';
import { updateTransactionStatus } from '@/sales/operations/billReversal';
import { deleteTransItem } from '@/sales/operations/orderLines';
import { mergeTransactionTable } from '@/sales/operations/tableMoves';
import { prepareInvoiceFonts } from '../../../scripts/invoiceFonts';
import { collectInvoiceInput } from './invoiceInput';
import { makeInvoice, shareInvoice } from './invoices';

// Drawing loads its fonts as asset files, so they have to be in place before the first test.
await prepareInvoiceFonts();

/** A café with one paid bill that is not uploaded yet. */
async function openCafe(desktop?: Partial<Desktop>) {
  const world = await startTestStandins();
  const terminal = await openSignedInTerminal(world, world.addCompany());
  const shell = connectInProcessShell({ desktop });
  onTestFinished(shell.dispose);
  setUpCafe(terminal);
  // The rice is taxed and the tea is not; 5000 is RM50.00 or S$50.00 in cash, more than the bill,
  // so that change is due.
  function sell(table: number) {
    order(terminal, table, { itemId: 'rice', qty: 2, salesCategoryId: TAXED }, { itemId: 'tea', qty: 1 });
    return pay(terminal, CASH, 5000);
  }
  const bill = sell(1);
  const folder = path.join(shell.paths.caches, 'invoices');
  // Opens the café's first bill unless given another. A failed result throws its reason, so a test
  // that expects failure calls makeInvoice itself.
  async function open({ id } = bill) {
    const result = await makeInvoice(terminal, { id }, new AbortController().signal);
    if (!result.ok) throw new Error(result.reason);
    const bytes = fs.readFileSync(toNativePath(result.path));
    return { path: result.path, name: path.basename(result.path), bytes, words: pdfWords(bytes) };
  }
  return { world, terminal, shell, bill, sell, open, files: () => fs.readdirSync(folder) };
}

/**
 * The date is matched by its shape, as it depends on when the bill was paid.
 */
const OWN_NAME = /^Invoice-A1-0000001-\d{4}-\d\d-\d\d\.pdf$/;

test('a bill is drawn here until the dashboard can know all of it, and both say the same', async () => {
  const { world, terminal, bill, open, files } = await openCafe();
  const own = await open();
  // Cuts from the table's header to the amount after "Change", hence the 2. What stands above and
  // below the sale is not compared.
  const sale = (words: string[]) => words.slice(words.indexOf('Qty'), words.indexOf('Change') + 2);
  expect(own.name).toMatch(OWN_NAME);
  // The signs are stripped so that the text holds in either currency. The sums: 20.00 + 3.33 =
  // 23.33, with 2.00 and 1.20 it is 26.53, rounded to 26.55, and 50.00 leaves 23.45.
  expect(
    sale(own.words)
      .join(' ')
      .replace(/S?\$|RM/g, ''),
  ).toBe(
    'Qty Item Unit Price Amount 2 Fried Rice 10.00 20.00 Dine In 1 Tea 3.33 3.33 Takeaway ' +
      'Subtotal 23.33 Service 2.00 SST 1.20 Rounding 0.02 Grand Total 26.55 Payment Cash 50.00 Change 23.45',
  );

  await push(terminal);
  const setLineSynced = (synced: boolean) =>
    terminal.db.write((tx) => tx.update('TransItemV2', transItemsOf(tx, bill.id).first()!.id, { synced }));
  // The bill is uploaded but one of its lines counts as changed since, so the dashboard must not
  // even be asked.
  setLineSynced(false);
  await open();
  expect(world.dashboardRequests()).toEqual([]);

  setLineSynced(true);
  // Decodes to "../../Invoice A:1". The slashes and the colon have to become hyphens, or the name
  // would lead out of the folder.
  world.setInvoiceDisposition(`attachment; filename*=UTF-8''..%2F..%2FInvoice%20A%3A1`);
  expect(sale((await open()).words)).toEqual(sale(own.words));
  // The list has one entry: the file drawn before is gone once the next is stored.
  expect(files()).toEqual(['..-..-Invoice A-1.pdf']);

  // A name of dots alone is refused, so the invoice gets the name built from its bill.
  world.setInvoiceDisposition('attachment; filename=".."');
  expect((await open()).name).toBe(own.name);
});

test('an open bill adds up to what its lines cost now', async () => {
  const { terminal, open } = await openCafe();
  const id = order(terminal, 2, { itemId: 'rice', qty: 1, salesCategoryId: TAXED }, { itemId: 'tea', qty: 1 });
  // Writes the line's status directly, without the sales code that would work out the bill again.
  // A subtotal that still counted the tea would read 13.33 instead of 10.00.
  terminal.db.write((tx) => tx.update('TransItemV2', transItemsOf(tx, id).all()[1]!.id, { status: 'Voided' }));
  await push(terminal);
  const { words } = await open(terminal.db.get('TransactionV2', id));
  expect(words.join(' ')).toMatch(/Fried Rice \S+ \S+ Dine In Subtotal \D+10\.00 .* Grand Total \D+11\.60 .*UNPAID$/);
});

test('a voided or merged bill adds up, without what was taken off it before', async () => {
  const { terminal, open } = await openCafe();
  // A clock one minute ahead, so that voiding a bill is dated after the deletion of its tea.
  const later = { ...terminal, now: () => new Date(terminal.now().getTime() + 60_000) };
  function orderRice(tableNo: number) {
    const id = order(terminal, tableNo, { itemId: 'rice', qty: 1, salesCategoryId: TAXED }, { itemId: 'tea', qty: 1 });
    deleteTransItem(terminal, transItemsOf(terminal.db, id).where("itemId == 'tea'").first()!);
    return id;
  }
  // The bill to be paid is ordered last, because pay names no bill and takes the current one.
  const [unpaid, merged, paid] = [orderRice(2), orderRice(3), orderRice(4)];
  pay(terminal, CASH);
  updateTransactionStatus(later, unpaid, 'Voided');
  updateTransactionStatus(later, paid, 'Voided');
  // Gives table 5 a bill of its own for the merge to go into.
  orderRice(5);
  mergeTransactionTable(terminal, [merged], table(5).tableId);
  await push(terminal);

  for (const id of [unpaid, merged, paid]) {
    const { words } = await open(terminal.db.get('TransactionV2', id));
    // "Amount" right before the rice and "Subtotal" right after it leave no room for the deleted
    // tea.
    expect(words.join(' ')).toMatch(/Amount 1 Fried Rice \S+ \S+ Dine In Subtotal \D+10\.00 .* Grand Total \D+11\.60 /);
  }
});

test('whatever else the dashboard answers, the invoice is drawn here', async () => {
  const { world, terminal, open, files } = await openCafe();
  await push(terminal);
  // A download that got through would carry this name, so a file matching OWN_NAME shows that the
  // invoice was drawn here.
  world.setInvoiceDisposition('attachment; filename="theirs.pdf"');
  // Kept as functions so that each trouble starts in its own turn, after the one before has been
  // cleared.
  const troubles = [
    () => world.setDashboardFault('text'),
    () => world.setDashboardFault('redirect'),
    () => world.setNetwork('down'),
    () => world.expireTokens(),
  ];
  for (const cause of troubles) {
    cause();
    expect((await open()).words).toContain('Fried Rice');
    expect(files()).toEqual([expect.stringMatching(OWN_NAME)]);
    world.clearFaults();
    world.setNetwork('up');
  }
});

test('a cancelled request and a missing bill leave the folder as it was', async () => {
  const { world, terminal, sell, open, files } = await openCafe();
  // Drawn before the push; this is the file that both failures below must leave alone.
  const { name } = await open();
  const other = sell(2);
  await push(terminal);
  world.setDashboardFault('silent');
  const request = new AbortController();
  const result = makeInvoice(terminal, other, request.signal);
  // Aborting waits until the request has arrived, so that it is a running download that gets
  // cancelled.
  await expect.poll(() => world.dashboardRequests()).toHaveLength(1);
  request.abort();

  expect(await result).toEqual({ ok: false, reason: 'cancelled' });
  // Nothing is aborted here: the bill is not found, drawing throws, and the reason is "failed".
  expect(await makeInvoice(terminal, { id: 'none' }, new AbortController().signal)).toEqual({
    ok: false,
    reason: 'failed',
  });
  expect(files()).toEqual([name]);
});

test('a Chinese name brings the full font, a bare logo is drawn, and the member is named', async () => {
  const { terminal, bill, open } = await openCafe();
  // 4 × 4 pixels of 4 bytes make the 64. The Base64 has no data URI prefix, which is what makes
  // the logo bare.
  const logo = Buffer.from(encode({ width: 4, height: 4, data: new Uint8Array(64) })).toString('base64');
  terminal.db.write((tx) => {
    tx.update('ItemV2', 'rice', { titleName: '椰浆饭 🔥' });
    // Stored first but given no date here, so the dated logo of POS3 has to win over it.
    tx.create('PosDetailsV2', samplePos({ POSID: 'POS2', rcpt_image_base64: 'AAAA' }));
    tx.create('PosDetailsV2', samplePos({ POSID: 'POS3', rcpt_image_base64: logo, created_at: '2026-01-01' }));
    const member = tx.create('Membership', sampleMember());
    tx.create('MembershipTransaction', {
      id: crypto.randomUUID(),
      transactionId: bill.id,
      memberId: member.id,
      receiptNo: 'M1',
      startDatetime: bill.endDatetime,
      grandTotal: 0,
      status: 'Paid',
      currency: 'SGD',
      paymentUserName: '',
      isSynced: true,
    });
  });
  const { words, bytes } = await open();
  expect(words).toEqual(expect.arrayContaining(['椰浆饭 ', 'Member: Mei Ling', 'Table 1']));
  expect(bytes.includes('/Subtype /Image')).toBe(true);
  // The PDF shows that there is a picture; the collected input shows whose.
  expect((await collectInvoiceInput(terminal, bill.id))?.receiptLogo).toContain(logo);
});

test('the file outlasts its save dialog; a cancelled dialog is no failure, a place that cannot be written is', async () => {
  const dialogs: ((place: string | null) => void)[] = [];
  const chooseSavePath = () => new Promise<string | null>((answer) => dialogs.push(answer));
  const { terminal, shell, sell, open } = await openCafe({ chooseSavePath, reveal: async () => {} });
  // Starts the share, waits for its dialog, runs what should happen meanwhile, and then answers:
  // null cancels, a place is taken within the shell's folder. Popping the answer leaves the list
  // empty for the next call.
  async function save(file: string, place: string | null, meanwhile?: () => unknown) {
    const saving = shareInvoice(terminal, file);
    await expect.poll(() => dialogs).toHaveLength(1);
    await meanwhile?.();
    dialogs.pop()!(place && path.join(shell.folder, place));
    return saving;
  }
  const first = await open();
  expect(await save(first.path, null)).toBe(true);
  expect(await save(first.path, 'no/such/folder.pdf')).toBe(false);
  // Another invoice is stored while the dialog is open. Without the hold that shareInvoice takes,
  // the first file could be gone before it is copied.
  expect(await save(first.path, 'saved.pdf', () => open(sell(2)))).toBe(true);
  expect(fs.readFileSync(path.join(shell.folder, 'saved.pdf'))).toEqual(first.bytes);
});
