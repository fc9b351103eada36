import { sha256 } from '@noble/hashes/sha2.js';
import { bytesToHex, utf8ToBytes } from '@noble/hashes/utils.js';

// Ids that follow from other ids: two terminals that do the same thing then write the same rows.

const UUID = /^([\da-f]{8}(?:-[\da-f]{4}){3}-)([\da-f]{12})$/;
const TAIL_RANGE = 2 ** 48;
/** Odd and large, so that a chain of copies meets neither itself nor ids that were counted up. */
const COPY_STEP = 0x9e37_79b9_7f4b;
const DIVISION_STEP = 0x6a09_e667_f3bd;
const TAIL_DIGITS = 12;

export function uuidOf(text: string): string {
  const hex = bytesToHex(sha256(utf8ToBytes(text)));
  return hex.replace(/^(.{8})(.{4}).(.{3}).(.{3})(.{12}).*/, '$1-$2-4$3-8$4-$5');
}

function shifted(id: string, step: number): string | undefined {
  const [, head, tail] = UUID.exec(id) ?? [];
  if (!tail) return undefined;
  return head + ((Number.parseInt(tail, 16) + step + TAIL_RANGE) % TAIL_RANGE).toString(16).padStart(12, '0');
}

/** The id of the copy that a merge makes of a line. No column names a copy's original, so this can be reversed. */
export function mergedCopyIdOf(lineId: string): string {
  return shifted(lineId, COPY_STEP) ?? uuidOf(`copy of ${lineId}`);
}

/** The id that the line's original has, if the line is a merge's copy. */
export function mergedFromIdOf(lineId: string): string | undefined {
  return shifted(lineId, -COPY_STEP);
}

const tailOfPieces = (lineId: string) => shifted(lineId, DIVISION_STEP)?.slice(-TAIL_DIGITS);

/** The id of the units that a discount takes off a line: new, but with an end that tells other terminals whose they are. */
export function dividedIdOf(lineId: string, newId: string): string {
  const tail = tailOfPieces(lineId);
  return tail ? newId.slice(0, -TAIL_DIGITS) + tail : newId;
}

/** The test for ids that `dividedIdOf` made of this line's. */
export function isDividedFrom(lineId: string): (otherId: string) => boolean {
  const tail = tailOfPieces(lineId);
  return (otherId) => tail !== undefined && otherId.endsWith(tail);
}

const digitsOf = (id: string) => BigInt(`0x${id.replaceAll('-', '')}`);
/** By the highest of these bits, ids are told from those of a time before the standard. */
const VARIANT_BIT = 1n << 63n;
const VERSION_AT = 14;
const RANDOM = '4';
/** For ids whose makers give their digits a meaning. */
const CUSTOM = '8';

/** Lays one id over another. Laid over the result, either gives the other again. */
function overlay(one: string, other: string, version: string): string {
  const hex = ((digitsOf(one) ^ digitsOf(other)) | VARIANT_BIT).toString(16).padStart(32, '0');
  return hex.replace(/^(.{8})(.{4}).(.{3})(.{4})(.{12})$/, `$1-$2-${version}$3-$4-$5`);
}

const isOfVersion = (id: string, version: string) => UUID.test(id) && id[VERSION_AT] === version;

/** The id of the line with which a part pays for another one. No column names that, so this can be reversed. */
export function partLineIdOf(lineId: string, partId: string): string {
  const isReversible = isOfVersion(lineId, RANDOM) && UUID.test(partId);
  return isReversible ? overlay(lineId, partId, CUSTOM) : uuidOf(`${lineId} in ${partId}`);
}

/** The id of the line that this one of a part pays. Nothing for any other line, and for those of earlier releases. */
export function paidLineIdOf(partLineId: string, partId: string): string | undefined {
  return isOfVersion(partLineId, CUSTOM) && UUID.test(partId) ? overlay(partLineId, partId, RANDOM) : undefined;
}

/** The id of the line that tells whoever has voided or refunded this one that it was paid for all the same. */
export const undoneIdOf = (lineId: string) => uuidOf(`undone on ${lineId}`);

/** The id of the line for units that were voided or refunded while they were on their way to a line of their own. */
export const claimedIdOf = (lineId: string) => uuidOf(`claimed of ${lineId}`);

/** The id of the bill that keeps what only this terminal's second payment has paid for. */
export const besideIdOf = ({ id, posId }: { id: string; posId: string | null }) =>
  uuidOf(`paid beside ${id} on ${posId}`);

/** The id of the till entry for a second payment's return, which any terminal of that drawer may confirm. */
export const returnIdOf = (billId: string, posId: string) => uuidOf(`second payment of ${billId} on ${posId} returned`);

/** The id of the till entry for money that was given back for dishes beyond the order, after which so many notes are settled. */
export const surplusReturnIdOf = (billId: string, settled: number) =>
  uuidOf(`surplus ${settled} of ${billId} returned`);

/** The id of the till entry for a delivery platform's order, which several terminals may take at the same moment. */
export const platformSaleIdOf = (billId: string) => uuidOf(`sale of ${billId}`);

/** A line's `_id`. No column carries it, and an outside kitchen display knows the line by it, whoever reports. */
export function lineObjectIdOf(lineId: string): string {
  return (UUID.test(lineId) ? lineId : uuidOf(lineId)).replaceAll('-', '').slice(-24);
}
