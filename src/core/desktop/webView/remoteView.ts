/*
 * Shows a page that the shell runs elsewhere: its JPEG frames are painted on a canvas, and input
 * and size changes travel back as commands. One random id ties the listener, the commands and the
 * closing to the same view. Frames stay in here; the other events go to `onEvent`.
 */
import { send, shell } from '../connection';
import { forwardInput } from './input';
import type { ViewSize, WebViewCommand, WebViewEvent } from './protocol';

interface RemoteViewOptions {
  canvas: HTMLCanvasElement;
  field: HTMLTextAreaElement;
  url: string;
  userAgent?: string;
  onEvent(event: Exclude<WebViewEvent, { type: 'frame' }>): void;
}

export interface RemoteView {
  command(command: WebViewCommand): void;
  /** Does nothing when that is the address it was given last. */
  show(url: string): void;
  close(): void;
}

function sizeOf({ clientWidth, clientHeight }: HTMLElement): ViewSize {
  // A hidden canvas measures 0, which becomes 1.
  return { width: Math.max(clientWidth, 1), height: Math.max(clientHeight, 1), scale: devicePixelRatio };
}

/** Paints the newest frame, and skips those that came while it was busy. */
function createPainter(canvas: HTMLCanvasElement): (jpeg: Uint8Array<ArrayBuffer>) => Promise<void> {
  // Room for one waiting frame. If B and C arrive while A is decoded, C replaces B and is painted
  // next.
  let newest: Blob | undefined;
  let isBusy = false;
  return async (jpeg) => {
    newest = new Blob([jpeg], { type: 'image/jpeg' });
    if (isBusy) return;
    isBusy = true;
    while (newest) {
      const decoding = createImageBitmap(newest);
      // Emptied before the wait; done afterwards, it would throw away a frame that came in
      // meanwhile.
      newest = undefined;
      const picture = await decoding.catch(() => undefined);
      // A frame that cannot be decoded is skipped, and the loop still gets to reset `isBusy`.
      if (!picture) continue;
      Object.assign(canvas, { width: picture.width, height: picture.height });
      canvas.getContext('2d')?.drawImage(picture, 0, 0);
      // Frees the pixels at once instead of leaving them to garbage collection.
      picture.close();
    }
    isBusy = false;
  };
}

/** Has the shell open a foreign page, shows it on the canvas and sends the input back. */
export function openRemoteView({ canvas, field, url, userAgent, onEvent }: RemoteViewOptions): RemoteView {
  const id = crypto.randomUUID();
  const command = (next: WebViewCommand) => send('web-view:command', id, next);
  const paint = createPainter(canvas);
  const lifetime = new AbortController();
  // Follows the addresses given to `show`, not where the page navigates by itself.
  let shownUrl = url;

  // Listens before the view is opened, so that no early event is missed.
  const stopListening = shell.listen('web-view', id, (event) =>
    event.type === 'frame' ? paint(event.jpeg) : onEvent(event),
  );
  shell.call('web-view:open', id, { url, userAgent, size: sizeOf(canvas) }).catch(({ message }: Error) => {
    if (!lifetime.signal.aborted) onEvent({ type: 'loadFailed', error: { url, code: -2, description: message } });
  });
  // An observer also reports once when it starts, so a first resize follows without any change.
  const observer = new ResizeObserver(() => command({ type: 'resize', size: sizeOf(canvas) }));
  observer.observe(canvas);
  forwardInput(canvas, field, (input) => command({ type: 'input', input }), lifetime.signal);

  return {
    command,
    show(next) {
      if (next !== shownUrl) command({ type: 'load', url: next });
      shownUrl = next;
    },
    close() {
      // Comes first: it removes the input listeners and silences a failure of the open call that
      // is still under way.
      lifetime.abort();
      observer.disconnect();
      stopListening();
      send('web-view:close', id);
    },
  };
}
