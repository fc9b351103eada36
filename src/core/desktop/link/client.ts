/*
 * Turns shell calls into numbered frames and matches the answers to them. An ordinary call leaves
 * a resolver under its number and waits until `receive` finds it; a blocking call takes its answer
 * straight from `exchange`. Events carry a topic instead of a number and go to the one listener
 * kept under that topic and id. After `close`, a new call fails before anything is sent.
 */
import type { CallName, CallResult, Shell, StartFacts } from '../shellInterface';
import {
  type AnswerMessage,
  decodeFrame,
  type EventMessage,
  encodeFrame,
  type Frame,
  FrameKind,
  toError,
} from './frames';

interface Transport {
  send(frame: Frame): void;
  /** Sends the frame behind all earlier ones and blocks until its answer is there. */
  exchange(frame: Frame): Uint8Array;
}

interface LinkClient {
  shell: Shell;
  receive(frame: Uint8Array): void;
  /** Fails the calls that are under way and all later ones. */
  close(): void;
}

export const LINK_CLOSED = 'The link to the shell is closed';

/** The page's end of the link. Here, and only here, untyped messages become the typed `Shell`. */
export function createLinkClient(facts: StartFacts, transport: Transport): LinkClient {
  const waiting = new Map<number, (answer: AnswerMessage) => void>();
  const listeners = new Map<string, (event: never) => void>();
  let lastCallId = 0;
  let isClosed = false;

  const frameOf = (kind: FrameKind, name: string, args: unknown[]) => {
    // In `call`, which is async, this becomes a rejected promise; `callSync` throws it directly.
    if (isClosed) throw new Error(LINK_CLOSED);
    return encodeFrame(kind, { callId: ++lastCallId, name, args });
  };
  const resultOf = <Result>({ result, failure }: AnswerMessage) => {
    if (failure) throw toError(failure);
    return result as Result;
  };

  return {
    shell: {
      facts,
      async call<Name extends CallName>(name: Name, ...args: unknown[]): Promise<CallResult<Name>> {
        const frame = frameOf(FrameKind.ordinary, name, args);
        // Nothing is awaited after `frameOf`, so `lastCallId` is still this call's number. The
        // resolver is in place before the frame goes out.
        const answer = new Promise<AnswerMessage>((resolve) => waiting.set(lastCallId, resolve));
        transport.send(frame);
        return resultOf<CallResult<Name>>(await answer);
      },
      callSync: (name, ...args) => resultOf(decodeFrame(transport.exchange(frameOf(FrameKind.blocking, name, args)))),
      listen(topic, id, listener) {
        listeners.set(`${topic}/${id}`, listener);
        return () => void listeners.delete(`${topic}/${id}`);
      },
    },
    receive(frame) {
      const message = decodeFrame<AnswerMessage | EventMessage>(frame);
      if ('topic' in message) return listeners.get(`${message.topic}/${message.id}`)?.(message.event as never);
      waiting.get(message.callId)?.(message);
      waiting.delete(message.callId);
    },
    close() {
      isClosed = true;
      // Each waiting call receives a failure as its answer, which `resultOf` then throws inside
      // that call.
      for (const [callId, settle] of waiting) settle({ callId, failure: { message: LINK_CLOSED } });
      waiting.clear();
    },
  };
}
