import { appFileSystem, desktopBridge, joinPath, MEDIA_TYPES, toFileUrl } from '@/core/desktop';
import { SET_EXTERNAL_DISPLAY_MEDIA } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { MEDIA_PICKER_TYPES, type MediaAsset, mediaSuffix } from '../rules/mediaFiles';

/** In the caches folder. */
const EXTERNAL_DISPLAY_MEDIA_DIR = 'external-display-media';

const mediaFolder = () => joinPath(appFileSystem.CachesDirectoryPath, EXTERNAL_DISPLAY_MEDIA_DIR);

/** The system's file chooser; nothing when it was closed. Only the path reaches the page, however long the video. */
export async function pickMediaFile(mediaType: keyof typeof MEDIA_PICKER_TYPES): Promise<MediaAsset | undefined> {
  // A new input each time: a used one is silent when the same file is chosen again.
  const input = document.createElement('input');
  Object.assign(input, { type: 'file', accept: MEDIA_PICKER_TYPES[mediaType], hidden: true });
  document.body.append(input);
  await new Promise((resolve) => {
    for (const event of ['change', 'cancel']) input.addEventListener(event, resolve);
    input.click();
  });
  input.remove();
  const file = input.files?.[0];
  return file && { uri: toFileUrl(await desktopBridge.pathOfChosenFile(file)), fileName: file.name, type: file.type };
}

async function removeAllBut(keptName: string): Promise<void> {
  const others = (await appFileSystem.listNames(mediaFolder())).filter((name) => name !== keptName);
  await Promise.allSettled(others.map((name) => appFileSystem.unlink(joinPath(mediaFolder(), name))));
}

/** Makes a copy of the file the customer display's. When it throws, the display keeps what it had. */
export async function prepareExternalDisplayMedia(
  { store, persistence, now }: Pick<Terminal, 'store' | 'persistence' | 'now'>,
  asset: MediaAsset,
): Promise<void> {
  const suffix = mediaSuffix(asset);
  const mediaType = (['image', 'video'] as const).find((kind) => MEDIA_TYPES[suffix]?.startsWith(kind));
  if (!mediaType) throw new Error(`A "${suffix}" file cannot be shown`);
  if (!asset.uri) throw new Error('Selected media is missing a usable file path');

  const name = `external-display-${now().getTime()}${suffix}`;
  const copy = joinPath(mediaFolder(), name);
  try {
    await appFileSystem.copyFile(asset.uri, copy);
  } catch (error) {
    await appFileSystem.unlink(copy).catch(() => {});
    throw error;
  }
  store.dispatch(
    SET_EXTERNAL_DISPLAY_MEDIA({ externalDisplayMediaUri: toFileUrl(copy), externalDisplayMediaType: mediaType }),
  );
  // The old file goes only once the disk names the new one.
  await persistence
    .flush()
    .then(() => removeAllBut(name))
    .catch((error) => console.warn('Earlier customer display media were not removed:', error));
}
