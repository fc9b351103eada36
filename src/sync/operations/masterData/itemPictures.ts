import { bytesToHex } from '@noble/hashes/utils.js';
import type { Database } from '@/core/database';
import { inIdleSlot } from '@/core/idle';
import type { IncomingItem } from '../../rules/itemRows';
import type { Generation } from '../foundations/generation';

/** So much is hashed, written or deleted without a tap on the menu having to wait. */
export const PICTURE_CHARACTERS_PER_WRITE = 250_000;

function piecesOf(picture: string): string[] {
  const size = PICTURE_CHARACTERS_PER_WRITE;
  return Array.from({ length: Math.ceil(picture.length / size) }, (_, at) => picture.slice(at * size, (at + 1) * size));
}

async function fingerprintOf(picture: string): Promise<string> {
  let hash = '';
  for (const piece of piecesOf(picture)) {
    hash = bytesToHex(new Uint8Array(await crypto.subtle.digest('SHA-256', new TextEncoder().encode(hash + piece))));
  }
  return picture && `${picture.length}:${hash}`;
}

/**
 * The item as it is to be written. A picture that it already has is left out, since loading megabytes to compare them
 * would freeze the menu. A large new one is stored here, piece by piece, and shows once the item names it.
 */
export async function withPictureAhead(
  db: Database,
  generation: Generation,
  item: IncomingItem,
): Promise<IncomingItem> {
  const picture = item.imageBase64;
  if (picture === undefined) return item;
  const imageFingerprint = await fingerprintOf(picture);
  generation.assertCurrent();
  if (db.get('ItemV2', item.id)?.imageFingerprint === imageFingerprint) return { ...item, imageBase64: undefined };
  if (picture.length <= PICTURE_CHARACTERS_PER_WRITE) return { ...item, imageFingerprint };

  for (const [position, base64] of piecesOf(picture).entries()) {
    await inIdleSlot(() => {
      generation.assertCurrent();
      const piece = { id: `${imageFingerprint}:${position}`, imageFingerprint, position, base64 };
      if (!db.get('ItemPicturePiece', piece.id)) db.write((tx) => tx.create('ItemPicturePiece', piece));
    });
  }
  return { ...item, imageFingerprint, imageBase64: '' };
}

/** Only in turn with the item pulls: a picture that is just being stored has no item yet. */
export async function deleteUnusedPictures(db: Database, generation: Generation): Promise<void> {
  generation.assertCurrent();
  const pieces = db.query('ItemPicturePiece').all();
  if (pieces.length === 0) return;
  const items = db.query('ItemV2').select(['imageFingerprint']).all();
  const used = new Set(items.map(({ imageFingerprint }) => imageFingerprint));
  for (const { id } of pieces.filter(({ imageFingerprint }) => !used.has(imageFingerprint))) {
    await inIdleSlot(() => {
      generation.assertCurrent();
      db.write((tx) => tx.delete('ItemPicturePiece', id));
    });
  }
}
