/*
 * Speaks to the browser over two streams. A command goes out with a number, and the answer with
 * the same number settles its promise. A message without a number is an event and goes to the
 * listeners of its session. All sessions share one counter, one map of waiting commands and one
 * emitter.
 */
import { EventEmitter } from 'node:events';
import type { Readable, Writable } from 'node:stream';
import type { Debuggee } from './protocol';

interface Message {
  id?: number;
  result?: never;
  error?: { message: string };
  method?: string;
  params?: unknown;
  sessionId?: string;
}

/** JSON messages, each ended by a zero byte. Gives the debuggee of a session; without one, the browser itself. */
export function connectPipe(output: Writable, input: Readable): (sessionId?: string) => Debuggee {
  const waiting = new Map<number, (answer: Message) => void>();
  const events = new EventEmitter();
  const ended: Message = { error: { message: 'the browser has ended' } };
  let lastId = 0;
  let unfinished = '';

  const receive = (message: Message) => {
    // The browser's own events carry no session, so their key starts with the word "undefined",
    // just as the key built in `on` does.
    if (message.id === undefined) return events.emit(`${message.sessionId}/${message.method}`, message.params);
    waiting.get(message.id)?.(message);
    return waiting.delete(message.id);
  };
  input.setEncoding('utf8').on('data', (text: string) => {
    // A chunk may end within a message. With 'ab' left over, the chunk 'c\0d' completes 'abc' and
    // leaves 'd' for the next one.
    const [first = '', ...others] = text.split('\0');
    const texts = [unfinished + first, ...others];
    unfinished = texts.pop() ?? '';
    for (const whole of texts) receive(JSON.parse(whole));
  });
  input.on('close', () => {
    for (const settle of waiting.values()) settle(ended);
  });
  // A broken pipe shows as its closing.
  for (const stream of [input, output]) stream.on('error', () => {});

  return (sessionId) => {
    const send = (method: string, params = {}) =>
      new Promise<never>((resolve, reject) => {
        const settle = ({ result, error }: Message) =>
          error ? reject(new Error(`${method}: ${error.message}`)) : resolve(result as never);
        // The closing settles only the commands that wait at that moment; a later one would stay
        // pending for ever.
        if (input.destroyed) return settle(ended);
        waiting.set(++lastId, settle);
        output.write(`${JSON.stringify({ id: lastId, method, params, sessionId })}\0`);
      });
    return {
      ask: send,
      send,
      tell: (method, params) => void send(method, params).catch(() => {}),
      on: (name, listener) => void events.on(`${sessionId}/${name}`, listener),
    };
  };
}
