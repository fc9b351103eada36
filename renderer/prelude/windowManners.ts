/*
 * Replaces the browser's own reactions to links, menus, zooming and dropped files. Links to other
 * origins that would open a new tab or window go through `openOutside`, which passes the address
 * to the shell.
 */
import { APP_NAME } from '@/core/desktop/appInfo';
import { send } from '@/core/desktop/connection';

const preventDefault = (event: Event) => event.preventDefault();

function openOutside(address: string | URL = ''): null {
  send('desktop:open-external', String(address));
  return null;
}

function openLinkOutside(event: MouseEvent): void {
  const link = event.target instanceof Element ? event.target.closest('a[href]') : null;
  if (!(link instanceof HTMLAnchorElement) || event.defaultPrevented || event.button === 2) return;
  // A plain left click on a link without `_blank` goes on as usual.
  if (link.target !== '_blank' && event.button === 0 && !event.ctrlKey && !event.metaKey && !event.shiftKey) return;
  event.preventDefault();
  // A link within the page's own origin is stopped too, but opens nowhere.
  if (link.origin !== location.origin) openOutside(link.href);
}

/** Makes a browser's window behave like a program's own. */
export function suppressBrowserHabits(): void {
  Object.defineProperty(document, 'title', { get: () => APP_NAME, set() {} });
  window.print = () => {};
  window.open = openOutside;
  window.addEventListener('click', openLinkOutside);
  window.addEventListener('auxclick', openLinkOutside);
  window.addEventListener('contextmenu', preventDefault);
  // Listeners for `wheel` on the window are passive by default and could not stop the zoom.
  window.addEventListener('wheel', (event) => event.ctrlKey && event.preventDefault(), { passive: false });
  // A file that is dropped on the window would be opened.
  for (const name of ['dragover', 'drop'] as const) {
    window.addEventListener(name, (event) => event.dataTransfer?.types.includes('Files') && event.preventDefault());
  }
}
