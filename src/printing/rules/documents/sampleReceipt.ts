/*
 * Prints a made-up sale to try out a printer, with fixed wording except for the "powered by" line,
 * which is translated. The shop, link, thanks and sale rows are exported because the SDK's sample
 * receipt is built from them too, so a change here shows on both papers.
 */
import { BOLD_OFF, buildQrCommand, DRAWER_PULSE, escPosDocument, FEED_AND_CUT, INITIALISE } from '../escPos';
import { builtInLogoRaster } from '../logoRaster';
import { formatEscColumns8x18x12, type PaperFormat, WIDE_PAPER } from '../paperFormat';
import { BLANK_LINE, OPENING, type PrintContext, rule } from './parts';

/**
 * `sdkSampleReceipt` prints the first two entries in a larger style and the rest as normal rows,
 * so the name must keep exactly these two places.
 */
export const SAMPLE_SHOP = ['Kelvora Cafe', 'POS', '', '1 Sample Street', '50000 Kuala Lumpur', 'Tel: 03-5550 0100'];
export const SAMPLE_LINK = 'https://kelvora.example/test-print';
export const SAMPLE_THANKS = ['Thank you for dining with us!', 'Please Come Again!'];
export const STARS = '*'.repeat(10);

/**
 * The figures agree: 180.00 + 10.00 = 190.00, and with 19.00 and 11.40 the total is 220.40.
 */
export function sampleSaleRows(paper: PaperFormat): string[] {
  return [
    rule(paper),
    paper.item('10', 'Grilled Chicken Chop with Black Pepper Sauce', '180.00'),
    paper.item('2', 'Iced Lemon Tea', '10.00'),
    rule(paper),
    paper.sum('Subtotal:', '190.00'),
    paper.sum('Service Charge:', '19.00'),
    paper.sum('Tax:', '11.40'),
    rule(paper),
    paper.total('Total:', '220.40'),
    paper.total('CASH:', '220.40'),
    rule(paper, '='),
  ];
}

/** Tries all that a receipt printer is asked for: logo, columns, Chinese, QR code, cutter and drawer. */
export function sampleReceiptDocument({ screen }: PrintContext): Uint8Array {
  return escPosDocument(
    INITIALISE,
    builtInLogoRaster(),
    OPENING,
    [...SAMPLE_SHOP, BLANK_LINE, 'Table: T005'],
    BOLD_OFF,
    [
      formatEscColumns8x18x12('Pax: 2', 'OP: Test Cashier', 'POS: POS002'),
      WIDE_PAPER.pair('Receipt: #A1-0000050', '21/08/2026 12:45'),
      ...sampleSaleRows(WIDE_PAPER),
      STARS,
      ...SAMPLE_THANKS,
      '# Test Print Receipt #',
      '欢迎光临 下次再来',
      '测试打印',
      STARS,
      screen.t('printingText.poweredBy'),
      BLANK_LINE,
    ],
    buildQrCommand(SAMPLE_LINK),
    `\n\n\n${FEED_AND_CUT}`,
    DRAWER_PULSE,
  );
}
