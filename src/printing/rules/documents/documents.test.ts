/*
 * Prints one sample sale on wide, narrow and SDK paper and compares the results with stored
 * papers. The function sale writes the records to a fresh database, and documents turns them into
 * each kind of document. Both take a function through which the record texts pass, so a test can
 * lengthen or replace them without building a sale of its own. Money settings and database are
 * shared by the whole module and set anew before each test. The later tests look at single rules:
 * languages, empty bills, wrapping, and texts that must not act as commands.
 */
import { drawLogo } from '@standins/demo/pictures/logo';
import { readPaper } from '@standins/printers/reader';
import { openTestDatabase } from '@tests/support/database';
import { sampleBill, sampleLine, samplePos } from '@tests/support/sampleRecords';
import { seededRandom } from '@tests/support/seededRandom';
import { beforeEach, expect, test } from 'vitest';
import type { Database } from '@/core/database';
import { moneySettingsFor, setMoneySettings } from '@/core/money';
import { i18n } from '@/resources/texts';
import { parseTableWording } from '@/tables/rules/parseTableWording';
import { labelsDocument, sampleLabelDocument } from './labels';
import { NARROW_PAPERS, sampleReceipt_escCommand_sunmi } from './narrowPapers';
import type { PrintContext } from './parts';
import type { Papers } from './printJob';
import { type Receipt, receiptDocument } from './receipt';
import { sampleReceiptDocument } from './sampleReceipt';
import { SDK_PAPERS, type SdkDocument, sdkSampleReceipt } from './sdkPapers';
import { topUpDocument } from './topUpSlip';
import { WIDE_PAPERS } from './widePapers';

/**
 * Months count from zero, so 7 is August. The time is local, which keeps the printed hour the same
 * in any time zone.
 */
const NOON = new Date(2026, 7, 21, 12, 45);
const LOGO = drawLogo();
/**
 * The translator is bound to its language, so it does not follow the language that the app is set
 * to.
 */
const speech = (language: string) => ({ language, t: i18n.getFixedT(language) });

let db: Database;
// The money settings come first because amounts are formatted by them, and they are global: a test
// that changed them would otherwise affect the next.
beforeEach(async () => {
  setMoneySettings(moneySettingsFor('MYR', 'en'));
  db = await openTestDatabase();
});

/** Every text that comes from a record passes through `text`. */
function sale(text: (usual: string) => string, language: string, screenLanguage: string) {
  const context: PrintContext = {
    ...speech(language),
    screen: speech(screenLanguage),
    wording: parseTableWording(null),
    posId: text('POS1'),
    userName: text('Ben'),
    now: new Date(2026, 7, 21, 14, 5, 9),
    drawRows: () => undefined,
  };
  // Shared by both taxes below, each of which adds its name and amounts. The levy alone overrides
  // isInclusive.
  const tax = { taxCode: 1, taxRate: 6, isInclusive: false, isAppliedToNett: false, isDiscInclusive: true };
  // The minute decides the order on the receipt. What is in rest comes last and so wins over the
  // defaults.
  const line = (minute: number, titleName: string, salesCategoryName: string, rest: object) =>
    sampleLine({
      titleName: text(titleName),
      salesCategoryName: text(salesCategoryName),
      startDatetime: new Date(2026, 7, 21, 12, minute),
      ...rest,
    });
  // The numbers agree with each other, in cents: the items less their discounts make 9100, less
  // 910 and 500 that is the taxable 7690. The tax of 461 is added, the voucher's 165 and the
  // rounding of 1 are taken off, which leaves 7985. The levy is already included and adds nothing.
  // 8000 paid gives 15 change. Keep them in step when you change one, as the papers print them as
  // stored. The lines are stored out of the order of sale, so sorting shows.
  const records = db.write((tx) => ({
    shop: tx.upsert(
      'PosDetailsV2',
      samplePos({
        rcpt_image_base64: LOGO,
        CustDisp1: text('Lantern & Lime'),
        CustDisp2: text('Kitchen & Bar'),
        Rcpt_Header2: text('12 Jalan Tanglung\nKuala Lumpur'),
        Rcpt_Footer12: text('Thank you!'),
      }),
    ),
    bill: tx.upsert(
      'TransactionV2',
      sampleBill({
        ...{ tableName: text('5'), tableUserName: text('Aida'), receiptNo: text('#A1-0000050'), headCount: 4 },
        ...{ status: 'Paid', endDatetime: NOON, subtotal: 9100, grandTotal: 7985, roundOff: -1, changeAmt: 15 },
        ...{ billDiscFeat: 2, billDiscParam: 10, billDiscAmount: 910, voucherDiscBeforeTax: 500 },
        voucherDiscAfterTax: 165,
        taxDtls: [
          { ...tax, titleName: text('SST 6%'), taxableAmt: 7690, amount: 461 },
          { ...tax, titleName: text('Levy 1%'), taxableAmt: 7690, amount: 76, isInclusive: true },
        ],
        payments: [
          { payMethodName: text('Credit Card'), payAmt: 5000 },
          { payMethodName: text('Cash'), payAmt: 3000 },
        ],
      }),
    ),
    lines: [
      line(9, 'Teh Tarik', 'Take Away', {
        qty: 1,
        subtotal: 350,
        itemDiscFeat: 1,
        itemDiscParam: 150,
        itemDiscAmount: 150,
      }),
      line(5, '三文鱼 Salmon Belly', 'Dine In', {
        qty: 1.25,
        subtotal: 6250,
        itemDiscFeat: 2,
        itemDiscParam: 8,
        itemDiscAmount: 500,
      }),
      line(1, 'Nasi Lemak Special Ayam Berempah', 'Dine In', {
        ...{
          qty: 2,
          subtotal: 3150,
          noteRemarks: text('No peanuts, allergy'),
          modifiers: [text('Egg'), text('Spicy'), text('Egg')],
        },
        modifierDetails: ['{"name":"Egg","price":150}', '{"name":"Egg","price":50}'],
      }),
      line(2, 'Sent back', 'Dine In', { qty: 1, status: 'Voided' }),
    ].map((values) => tx.upsert('TransItemV2', values)),
  }));
  const member = { name: text('Mei Ling'), email: text('mei@example.com'), memberPoints: 320, memberCredit: 11_000 };
  const movement = { pointsSpent: 0, pointsEarned: 79, creditSpent: null, creditEarned: 1000 };
  // Has each optional part switched on, so that the golden receipt covers them. The presettlement
  // below goes without.
  const receipt: Receipt = {
    ...records,
    printType: 'Close',
    membership: { member, movement },
    einvoice: { url: 'https://invoice.example/1', lines: [text('Need an e-invoice?')] },
    withCategoryHeadings: true,
    withTaxSummary: true,
  };
  return { context, receipt, member, movement };
}

/**
 * By default texts stay as they are. A test that passes its own function changes the records and
 * the texts handed over directly, in all documents at once.
 */
function documents(text = (usual: string) => usual, language = 'en', screenLanguage = 'en') {
  const { context, receipt, member, movement } = sale(text, language, screenLanguage);
  const { bill, shop, lines } = receipt;
  const kitchen = { kpIds: [text('Kitchen'), text('Grill')], covers: 4 };
  // The two Dine In lines that are not voided.
  const section = { categoryName: text('Dine In'), lines: lines.slice(1, 3) };
  const labelOrder = { receiptNo: bill.receiptNo, operatorName: text('Ben'), sections: [section] };
  // Spread over the full receipt, this takes the optional parts away again.
  const plain = { membership: undefined, einvoice: null, withCategoryHeadings: false, withTaxSummary: false };
  const entry = { ...movement, receiptNo: text('CR-0007'), startDatetime: NOON, transactionId: null };
  const to = { tableName: text('12'), isAutoTable: true };
  // Gives the same data to each kind of paper. The calls with a question mark yield undefined
  // where a paper has no such slip, and present drops those later.
  const on = <Document>(papers: Papers<Document>) => ({
    receipt: papers.receipt(context, receipt),
    presettlement: papers.receipt(context, { ...receipt, ...plain, printType: 'Presettlement' }),
    docket: papers.docket(context, { ...kitchen, ...section, status: 'Voided Table', table: bill }),
    tableSlip: papers.tableSlip(context, { ...kitchen, status: 'Merge Table', from: bill, to }),
    report: papers.report(context, 'Till Closure Report', [
      { subject: text('Session'), title: text('Closed by'), info: text('Nur Aisha binti Rahman'), isWords: true },
      {},
      { subject: text('Sales') },
      { title: text('Total sales'), qty: text('12'), info: text('MYR 1,234,567.89') },
      { title: text('Refunds'), qty: 0, info: text('MYR 0.00') },
    ]),
    qrSlip: papers.qrSlip?.(context, { shop, bill, title: text(''), lines: [], url: 'https://order.example/5' }),
    invoiceSlip: papers.qrSlip?.(context, {
      title: text('E-invoice'),
      lines: [text('Scan')],
      url: 'https://i.example',
    }),
    topUp: papers.topUp?.(context, { shop, entry, member, printType: 'Reprint' }),
  });
  return {
    wide: {
      ...on(WIDE_PAPERS),
      labels: Buffer.from(labelsDocument(context, { ...labelOrder, status: 'Reprint' })),
      sampleReceipt: sampleReceiptDocument(context),
      sampleLabel: Buffer.from(sampleLabelDocument(context)),
    },
    narrow: { ...on(NARROW_PAPERS), sampleReceipt: sampleReceipt_escCommand_sunmi(context) },
    sdk: { ...on(SDK_PAPERS), sampleReceipt: [sdkSampleReceipt(context).text] },
  };
}

/** Without the papers that this kind of printer does not have. */
const present = <Document>(all: Record<string, Document | undefined>) =>
  Object.entries(all).flatMap(([name, document]) => (document ? [[name, document] as const] : []));

/**
 * A QR code is a piece of its own among the strings. It is written out in brackets so that a
 * change of its content shows in the comparison.
 */
const sdkText = (pieces: SdkDocument) =>
  pieces.map((piece) => (typeof piece === 'string' ? piece : `[QR ${piece.qrCode}]`)).join('');

/**
 * Compares with a file of its own for each name. The promise must be awaited, or a difference
 * could go unnoticed by the test.
 */
const expectPaper = (name: string, bytes: Uint8Array) =>
  expect(`${readPaper(bytes).styledText}\n`).toMatchFileSnapshot(`papers/${name}.txt`);

test('every document is its golden paper', async () => {
  const { wide, narrow, sdk } = documents();
  for (const [name, bytes] of present(wide)) await expectPaper(name, bytes);
  // Puts all documents of a printer into one file, each under its name, where the wide papers have
  // a file apiece.
  const roll = <Document>(all: Record<string, Document | undefined>, read: (document: Document) => string) =>
    present(all)
      .map(([name, document]) => `# ${name}\n${read(document)}\n`)
      .join('\n');
  await expect(roll(narrow, (bytes) => readPaper(bytes).styledText)).toMatchFileSnapshot('papers/narrow.txt');
  // Removes only the escape character itself. The codes after it stay readable, so a change of
  // style still shows, while line endings and blanks before them do not count.
  const visible = (pieces: SdkDocument) =>
    sdkText(pieces)
      .replaceAll('\x1b', '')
      .replace(/ *\r?\n/g, '\n');
  await expect(roll(sdk, visible)).toMatchFileSnapshot('papers/sdk.txt');
});

test('paper and screen each keep their language', async () => {
  // Passing undefined keeps the usual texts. Paper and screen languages differ and are then
  // swapped, so that a mix-up of the two would show.
  await expectPaper('receipt-cn-on-ms-screen', documents(undefined, 'cn', 'ms').wide.receipt);
  await expectPaper('receipt-ms-on-cn-screen', documents(undefined, 'ms', 'cn').wide.receipt);
});

test('a bill without lines says so, and one whose lines are all voided shows nothing between its rules', () => {
  const { context, receipt } = sale((usual) => usual, 'en', 'en');
  const textWith = (lines: Receipt['lines']) => readPaper(receiptDocument(context, { ...receipt, lines })).text;
  expect(textWith([])).toMatch(/-{40}\nNo Items\n-{40}/);
  // From the fourth line on there is only the voided one, so the two rules follow each other
  // directly.
  expect(textWith(receipt.lines.slice(3))).toMatch(/-{40}\n-{40}/);
});

test("a top-up's slip has its whole number", () => {
  const { context, receipt, movement } = sale((usual) => usual, 'en', 'en');
  const entry = { ...movement, receiptNo: 'CR-1798305909225', startDatetime: NOON, transactionId: null };
  const slip = topUpDocument(context, { shop: receipt.shop, entry, printType: 'Reprint' });
  // The label and number take 24 columns and the time 16. With the gap that is 41, one more than a
  // line holds, so the time goes below instead of the number being cut.
  expect(readPaper(slip).text).toContain('Receipt:CR-1798305909225\n21/08/26 12:45PM');
});

test('long names of shop, station and table go on below at a blank', () => {
  // The pattern matches whole texts only. "Kitchen" grows longer, while "Kitchen & Bar" stays.
  const { wide } = documents((usual) =>
    usual.replace(/^(Lantern & Lime|Kitchen|5|Dine In)$/, '$1 of the Rooftop Garden Terrace'),
  );
  const receipt = readPaper(wide.receipt).text;
  expect(receipt).toContain('\nLantern & Lime of the Rooftop Garden\nTerrace\n');
  expect(receipt).toContain('\nTABLE 5 of the\nRooftop Garden\nTerrace\n');
  expect(receipt).toContain('-\nDINE IN OF THE ROOFTOP GARDEN TERRACE\n');
  const docket = readPaper(wide.docket).text;
  expect(docket).toContain('\nKPID: Kitchen of the\nRooftop Garden\nTerrace,Grill\n');
  expect(docket).toContain('\nTBL: 5 of the Rooftop\nGarden Terrace\n');
  expect(readPaper(wide.qrSlip!).text).toContain('\nReceipt: #A1-0000050\nTABLE: 5 of the Rooftop Garden Terrace\n');
});

/**
 * Pieces that a printer could take for commands if they reached it unchanged.
 */
const HOSTILE = [
  '\x1bp\x00\x19\xfa',
  '\x1dVA\x10',
  '\x10\x04\x01',
  '\x1b@',
  '\x1b|fP',
  '\x1c.',
  '^XZ',
  '~JR',
  '\n',
  '\x7f',
  '\x9b',
];
/**
 * Mixed in between to vary length and width, so that line breaks fall in different places. Among
 * them are half of a surrogate pair, a mark that turns the writing direction, and a word that
 * cannot wrap at a blank.
 */
const HARMLESS = ['a', ' ', 'Zz9', '鸡', 'é', '€', '🍜', '\ud83c', '\u202e', ':', 'a-very-long-word-without-any-blank'];

// A fixed seed repeats the same texts on each run, so a failure can be reproduced.
test.each([1, 2, 3])('no text from a record becomes a command (seed %i)', (seed) => {
  const random = seededRandom(seed);
  // About four pieces in ten come from the first list. Each call draws anew.
  const piece = () => random.pick(random.chance(0.4) ? HOSTILE : HARMLESS);
  // The SDK's lines each repeat their escapes, so their number goes with the length of a text.
  const escapesOf = (pieces: SdkDocument) => new Set(sdkText(pieces).match(/[^\P{Cc}\r\n](\|!?\w+?[ACT])?/gu));
  // For byte papers these are the commands that the reader finds. For the SDK they are the
  // distinct escapes, gathered in a set so that extra lines do not count.
  const commandsOf = ({ wide, narrow, sdk }: ReturnType<typeof documents>) => [
    ...[...present(wide), ...present(narrow)].map(([, bytes]) => readPaper(bytes).commands),
    ...present(sdk).map(([, pieces]) => escapesOf(pieces)),
  ];
  // The papers with the usual texts set the measure: whatever the records hold, the commands must
  // stay equal to these.
  const own = commandsOf(documents());
  for (let round = 0; round < 20; round++) {
    // Ignores the usual text and joins a fresh random one for each field, so the documents of one
    // round differ in all their record texts.
    const hostile = documents(() => Array.from({ length: random.between(1, 12) }, piece).join(''));
    expect(commandsOf(hostile)).toEqual(own);
  }
});
