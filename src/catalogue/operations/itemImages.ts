import { picturePiecesOf } from '@/core/database';
import { createSerialRunner } from '@/core/serialRunner';
import { perTerminal, type Terminal } from '@/core/terminal';
import { sleep } from '@/core/timers';
import { parseItemImageData, toImageDataUri } from '../rules/pictureData';
import { deleteItemImageFiles, findItemImageFile, type PictureKey, writeItemImageFile } from './itemImageFiles';
import { shrinkPicture } from './shrinkPicture';

type Owner = Pick<Terminal, 'db'>;

/** A file's address or a data URI; null when the item's data is no picture. */
export type PictureSource = string | null;

const cacheOf = perTerminal(() => ({
  /** With the fingerprint that each was made from, so that an outdated one is never shown. */
  itemImageSources: new Map<string, { fingerprint: string; source: PictureSource }>(),
  itemImageResolveQueue: createSerialRunner(),
}));

/** Undefined until it has been resolved. */
export function knownItemImage(terminal: Owner, { itemId, fingerprint }: PictureKey): PictureSource | undefined {
  const entry = cacheOf(terminal).itemImageSources.get(itemId);
  return entry?.fingerprint === fingerprint ? entry.source : undefined;
}

export function invalidateItemImages(terminal: Owner, itemIds: readonly string[]): void {
  for (const id of itemIds) cacheOf(terminal).itemImageSources.delete(id);
}

/** A piece a turn. Undefined once it is no longer wanted, or no longer the item's picture. */
async function readPicture({ db }: Owner, { itemId, fingerprint }: PictureKey, signal: AbortSignal) {
  const isWanted = () => !signal.aborted && db.isOpen && db.get('ItemV2', itemId)?.imageFingerprint === fingerprint;
  const pieces = picturePiecesOf(db, itemId);
  let text = '';
  while (isWanted()) {
    const piece = pieces.next();
    if (piece.done) return text;
    text += piece.value;
    await sleep();
  }
  return undefined;
}

/** Finds or writes the picture's file, one item at a time. Undefined when the asker gave up or the picture changed. */
export function resolveItemImage(
  terminal: Owner,
  key: PictureKey,
  signal: AbortSignal,
): Promise<PictureSource | undefined> {
  function remember(source: PictureSource): PictureSource {
    cacheOf(terminal).itemImageSources.set(key.itemId, { fingerprint: key.fingerprint, source });
    return source;
  }

  return cacheOf(terminal).itemImageResolveQueue.run(async () => {
    if (signal.aborted) return undefined;
    const file = await findItemImageFile(terminal, key);
    if (file) return remember(file);
    const text = await readPicture(terminal, key, signal);
    if (text === undefined) return undefined;
    const picture = parseItemImageData(text);
    if (!picture) return remember(null);
    const small = await shrinkPicture(picture);
    try {
      return remember(await writeItemImageFile(terminal, key, small));
    } catch (error) {
      console.warn('Item image: file write failed, using data URI', error);
      return toImageDataUri(small === picture ? text : small.data);
    }
  });
}

/** For a file that does not load: the next resolve writes it anew. */
export function forgetItemImageFile(terminal: Owner, itemId: string): Promise<void> {
  invalidateItemImages(terminal, [itemId]);
  return cacheOf(terminal).itemImageResolveQueue.run(() => deleteItemImageFiles(terminal, itemId));
}
