import type { RootState } from './rootReducer';
import { fileOf, fileText, type StoreServices } from './sliceFiles';
import type { Webhook } from './slices/webHookData';

// Webhooks that a locked key store keeps shut wait in a file of their own, so that new ones can be saved meanwhile.

type WebHookData = RootState['webHookData'];

const SLICE = 'webHookData';
const WAITING_FILE = `${fileOf(SLICE)}:shut`;

const callOf = ({ triggerType, urlType, urlLink }: Webhook) => [triggerType, urlType, urlLink].join(' ');

/** One that was entered again because it was missing is not called twice. */
function joined(current: WebHookData, waiting: WebHookData): WebHookData {
  const calls = current.items.map(callOf);
  return {
    items: [...current.items, ...waiting.items.filter((webhook) => !calls.includes(callOf(webhook)))],
    druvexKDSSettings: (current.druvexKDSSettings.endpoint ? current : waiting).druvexKDSSettings,
  };
}

async function setAside({ storage }: StoreServices): Promise<void> {
  const sealed = await storage.getItem(fileOf(SLICE));
  if (sealed !== null) await storage.setItem(WAITING_FILE, sealed);
}

async function takeBack({ storage, secretBox }: StoreServices, current: WebHookData): Promise<WebHookData> {
  const json = secretBox.open((await storage.getItem(WAITING_FILE)) ?? '');
  if (json === null) return current;
  const all = joined(current, JSON.parse(json));
  await storage.setItem(fileOf(SLICE), fileText(secretBox, SLICE, JSON.stringify(all)));
  await storage.removeItem(WAITING_FILE);
  return all;
}

/** At start: the slice as it was read, joined by the waiting webhooks if they open now. Never fails. */
export async function withShutWebhooks(services: StoreServices, read: WebHookData, isLocked: boolean) {
  try {
    if (!isLocked) return await takeBack(services, read);
    await setAside(services);
  } catch (error) {
    console.error('The webhooks of a locked key store could not be moved:', error);
  }
  return read;
}

/** For a logout: the next account must not inherit them. */
export function forgetShutWebhooks({ storage }: StoreServices): void {
  storage.removeItem(WAITING_FILE).catch((error) => console.error('The shut webhooks could not be removed:', error));
}
