const MESSAGES = {
  billNotFound: 'Transaction not found!',
  itemNotFound: 'Item not found!',
  terminalNotSetUp: 'The outlet or the terminal is not known here yet.',
  soldOut: 'SOLD_OUT',
  outOfStock: 'OUT_OF_STOCK',
  badQuantity: 'That quantity is not possible.',
  quantityRaised: 'SUBMITTED_TRANS_ITEM_QTY_CANNOT_INCREASE',
  tillClosed: 'The till is not open.',
  billClosed: 'The bill is closed already.',
  totalChanged: 'The total of the bill has changed.',
  notCovered: 'The payments do not cover the bill.',
  hasPaidParts: 'Parts of the bill are paid already.',
  partMissing: 'A part that was paid on another terminal has not arrived yet.',
  splitUnfinished: 'Parts of the bill are still to pay.',
  splitBillNotFound: 'Transaction details not found in original bill!',
  memberNotFound: 'Member not found',
  notEnoughCredit: 'Not enough credit',
  mixesTestAndReal: "A testing-mode bill can't be merged with a real bill.",
} as const;

type SalesRefusal = keyof typeof MESSAGES;

/** An operation was refused and changed nothing. The message is for the log; screens use `wordRefusal`. */
export class SalesError extends Error {
  constructor(
    readonly reason: SalesRefusal,
    message: string = MESSAGES[reason],
    /** What it is about, where staff could not tell: one dish of a whole cart. */
    readonly subject?: string,
  ) {
    super(message);
  }
}
