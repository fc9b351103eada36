/*
 * Keeps item pictures as files in the caches folder, named after the item and the fingerprint of
 * its picture. Look-ups go by a listing held in memory for each terminal, so writing and deleting
 * must update it along with the disk. A write also clears out the item's other files.
 */
import { appFileSystem, joinPath, toFileUrl } from '@/core/desktop';
import { perTerminal, type Terminal } from '@/core/terminal';
import { type ItemImageData, itemImageFileSuffix, itemPartOf, toSafeItemImageId } from '../rules/pictureData';

export interface PictureKey {
  itemId: string;
  fingerprint: string;
}

type Owner = Pick<Terminal, 'db'>;

const itemImageDir = () => joinPath(appFileSystem.CachesDirectoryPath, 'item-images');
const pathOf = (name: string) => joinPath(itemImageDir(), name);
/**
 * The closing dot keeps a fingerprint from matching a longer one that starts alike, as 8b would
 * match 8bb.
 */
const stemOf = ({ itemId, fingerprint }: PictureKey) =>
  `${toSafeItemImageId(itemId)}-${itemImageFileSuffix(fingerprint)}.`;

/** Read once; from then on it follows what is written and deleted here. */
const itemImageDirListing = perTerminal(() =>
  appFileSystem.listNames(itemImageDir()).then(
    (names) => new Set(names),
    () => new Set<string>(),
  ),
);

export async function findItemImageFile(terminal: Owner, key: PictureKey): Promise<string | undefined> {
  const stem = stemOf(key);
  const names = [...(await itemImageDirListing(terminal))];
  const name = names.find((name) => name.startsWith(stem) && !name.endsWith('.tmp'));
  return name && toFileUrl(pathOf(name));
}

export async function deleteItemImageFiles(terminal: Owner, itemId: string, { but = '' } = {}): Promise<void> {
  const listing = await itemImageDirListing(terminal);
  const safeId = toSafeItemImageId(itemId);
  const names = [...listing].filter((name) => name !== but && itemPartOf(name) === safeId);
  // Names leave the listing before the files go, so no look-up in between finds them. A file that
  // can't be deleted is passed over.
  for (const name of names) listing.delete(name);
  await Promise.allSettled(names.map((name) => appFileSystem.unlink(pathOf(name))));
}

/** Gives the file's address. The item's older files go. */
export async function writeItemImageFile(terminal: Owner, key: PictureKey, picture: ItemImageData): Promise<string> {
  const listing = await itemImageDirListing(terminal);
  const name = stemOf(key) + picture.extension;
  const path = pathOf(name);
  // Written under a temporary name and then moved, so a write that breaks off leaves no half
  // picture under the final name.
  await appFileSystem.writeFile(`${path}.tmp`, picture.data, 'base64');
  await appFileSystem.moveFile(`${path}.tmp`, path);
  listing.add(name);
  // Only now that the new file is in place and listed do the older ones go.
  await deleteItemImageFiles(terminal, key.itemId, { but: name });
  return toFileUrl(path);
}
