// Holds the one web socket. Blocking and ordinary calls share it, so the shell gets them in the order they were made.
import { type Frame, FrameKind } from './frames';
import { openMailbox } from './mailbox';

export interface WorkerStart {
  address: string;
  memory: SharedArrayBuffer;
}
export type WorkerMessage = 'open' | 'closed' | ArrayBuffer;

const nowhere = new MessageChannel();
nowhere.port2.close();

/**
 * Sent to a closed port, bytes are freed at once and their memory serves the next frame. Left to the collector they
 * pile up, which doubles the time of a long scan and stops it for 40 ms at every 64 MB.
 */
const release = (bytes: ArrayBuffer) => nowhere.port1.postMessage(null, [bytes]);

const tellPage = (message: WorkerMessage) =>
  self.postMessage(message, { transfer: typeof message === 'string' ? [] : [message] });

self.onmessage = ({ data: { address, memory } }: MessageEvent<WorkerStart>) => {
  const mailbox = openMailbox(memory);
  const socket = new WebSocket(address);
  const early: Frame[] = [];
  socket.binaryType = 'arraybuffer';

  self.onmessage = ({ data }: MessageEvent<Frame>) => {
    if (socket.readyState === WebSocket.CONNECTING) return void early.push(data);
    if (socket.readyState === WebSocket.OPEN) socket.send(data);
    release(data.buffer);
  };
  socket.onopen = () => {
    for (const frame of early.splice(0)) socket.send(frame);
    tellPage('open');
  };
  socket.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
    const frame = new Uint8Array(data);
    if (frame[0] !== FrameKind.blocking) return tellPage(data);
    mailbox.deliver(frame);
    release(data);
  };
  socket.onclose = () => {
    mailbox.deliver();
    tellPage('closed');
  };
};
