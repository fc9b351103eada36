/*
 * Sets up the page's side of the link: it reads the start facts from the document, starts the
 * worker with the socket's address and the shared memory, and gives the client its transport.
 * Ordinary answers and events come back as worker messages, answers to blocking calls through the
 * mailbox.
 */
import { LINK_PATH } from '../paths';
import { type Shell, START_FACTS_ID, type StartFacts } from '../shellInterface';
import { createLinkClient, LINK_CLOSED } from './client';
import type { Frame } from './frames';
import type { WorkerMessage, WorkerStart } from './linkWorker';
import { createMailboxMemory, openMailbox } from './mailbox';

/** Ordinary calls can be made at once, blocking ones when `opened` has resolved. */
export function openLink(): { shell: Shell; opened: Promise<void> } {
  const facts: StartFacts = JSON.parse(document.getElementById(START_FACTS_ID)?.textContent ?? '');
  const start: WorkerStart = { address: `ws://${location.host}${LINK_PATH}`, memory: createMailboxMemory() };
  const mailbox = openMailbox(start.memory);
  const worker = new Worker(new URL('./linkWorker.ts', import.meta.url), { type: 'module' });
  worker.postMessage(start);
  let isOpen = false;

  // The buffer is transferred, not copied, so the page can no longer read the frame after this.
  const send = (frame: Frame) => worker.postMessage(frame, [frame.buffer]);
  const client = createLinkClient(facts, {
    send,
    exchange(frame) {
      // A worker does not start while its page waits for it.
      if (!isOpen) throw new Error('The link to the shell is not open yet');
      send(frame);
      // The page handles no worker messages while it spins here, which is why this answer must
      // come through shared memory.
      const answer = mailbox.take();
      if (!answer) throw new Error(LINK_CLOSED);
      return answer;
    },
  });

  const opened = new Promise<void>((resolve) => {
    worker.onmessage = ({ data }: MessageEvent<WorkerMessage>) => {
      if (data === 'closed') return client.close();
      if (data !== 'open') return client.receive(new Uint8Array(data));
      isOpen = true;
      resolve();
    };
  });
  return { shell: client.shell, opened };
}
