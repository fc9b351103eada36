// Holds the one web socket. Blocking and ordinary calls share it, so the shell gets them in the order they were made.
import { type Frame, FrameKind } from './frames';
import { openMailbox } from './mailbox';

export interface WorkerStart {
  address: string;
  memory: SharedArrayBuffer;
}
export type WorkerMessage = 'open' | 'closed' | ArrayBuffer;

const tellPage = (message: WorkerMessage) =>
  self.postMessage(message, { transfer: typeof message === 'string' ? [] : [message] });

self.onmessage = ({ data: { address, memory } }: MessageEvent<WorkerStart>) => {
  const mailbox = openMailbox(memory);
  const socket = new WebSocket(address);
  const early: Frame[] = [];
  socket.binaryType = 'arraybuffer';

  self.onmessage = ({ data }: MessageEvent<Frame>) => {
    if (socket.readyState === WebSocket.CONNECTING) early.push(data);
    else if (socket.readyState === WebSocket.OPEN) socket.send(data);
  };
  socket.onopen = () => {
    for (const frame of early.splice(0)) socket.send(frame);
    tellPage('open');
  };
  socket.onmessage = ({ data }: MessageEvent<ArrayBuffer>) => {
    const frame = new Uint8Array(data);
    if (frame[0] !== FrameKind.blocking) return tellPage(data);
    mailbox.deliver(frame);
    // Freed now instead of by the collector, its memory serves the next answer.
    data.transfer(0);
  };
  socket.onclose = () => {
    mailbox.deliver();
    tellPage('closed');
  };
};
