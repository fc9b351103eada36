import { reusedBytes } from './reusedBytes';

/** Shared memory through which the worker hands the waiting page the answer to its blocking call. */
interface Mailbox {
  /** Puts an answer in; without one, tells the page that none will ever come. */
  deliver(answer?: Uint8Array): void;
  /** Spins until there is an answer: a page's own thread may not sleep. Null once the link is closed. */
  take(): Uint8Array | null;
}

const HEAD_BYTES = 8;
/** Memory that is never written costs nothing. */
const CAPACITY = 64 << 20;
/** Places in the head. */
const LENGTH = 0;
const IS_CLOSED = 1;
const TOO_LONG = -1;

export const createMailboxMemory = () => new SharedArrayBuffer(HEAD_BYTES + CAPACITY);

export function openMailbox(memory: SharedArrayBuffer): Mailbox {
  const head = new Int32Array(memory, 0, 2);
  const content = new Uint8Array(memory, HEAD_BYTES);
  const allocate = reusedBytes();
  return {
    deliver(answer) {
      if (!answer) return void Atomics.store(head, IS_CLOSED, 1);
      const fits = answer.length <= content.length;
      if (fits) content.set(answer);
      Atomics.store(head, LENGTH, fits ? answer.length : TOO_LONG);
    },
    take() {
      while (Atomics.load(head, LENGTH) === 0 && Atomics.load(head, IS_CLOSED) === 0);
      const length = Atomics.exchange(head, LENGTH, 0);
      if (length === TOO_LONG) throw new Error('The answer is too long for a blocking call');
      if (length === 0) return null;
      const answer = allocate(length);
      answer.set(content.subarray(0, length));
      return answer;
    },
  };
}
