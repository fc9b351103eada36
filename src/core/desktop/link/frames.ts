import type { Failure } from '../shellInterface';
import type { Allocate } from './reusedBytes';

/** A frame's first byte. The answer to a blocking call is marked too, so that the worker can route it unread. */
export const FrameKind = { ordinary: 0, blocking: 1 } as const;
export type FrameKind = (typeof FrameKind)[keyof typeof FrameKind];

export type Frame = Uint8Array<ArrayBuffer>;

export interface CallMessage {
  callId: number;
  name: string;
  args: unknown[];
}
export interface AnswerMessage {
  callId: number;
  result?: unknown;
  failure?: Failure;
}
export interface EventMessage {
  topic: string;
  id: string;
  event: unknown;
}

const HEAD_LENGTH = 5;
const encoder = new TextEncoder();
const decoder = new TextDecoder();

/** The kind, the length of the JSON text, that text, and then, as they are, all the bytes that the message holds. */
export function encodeFrame(
  kind: FrameKind,
  message: CallMessage | AnswerMessage | EventMessage,
  allocate: Allocate = (length) => new Uint8Array(length),
): Frame {
  const attachments: Uint8Array[] = [];
  let attached = 0;
  const detachBytes = (value: unknown): unknown => {
    if (typeof value !== 'object' || value === null) return value;
    if (Array.isArray(value)) return value.map(detachBytes);
    if (!ArrayBuffer.isView(value)) {
      return Object.fromEntries(Object.entries(value).map(([key, member]) => [key, detachBytes(member)]));
    }
    attachments.push(new Uint8Array(value.buffer, value.byteOffset, value.byteLength));
    attached += value.byteLength;
    return { $bytes: [attached - value.byteLength, attached] };
  };

  const json = encoder.encode(JSON.stringify(detachBytes(message)));
  const frame = allocate(HEAD_LENGTH + json.length + attached);
  frame[0] = kind;
  new DataView(frame.buffer).setUint32(1, json.length);
  let offset = HEAD_LENGTH;
  for (const part of [json, ...attachments]) {
    frame.set(part, offset);
    offset += part.length;
  }
  return frame;
}

export function decodeFrame<Message>(frame: Uint8Array): Message {
  const jsonEnd = HEAD_LENGTH + new DataView(frame.buffer, frame.byteOffset).getUint32(1);
  return JSON.parse(decoder.decode(frame.subarray(HEAD_LENGTH, jsonEnd)), (_key, value) =>
    value?.$bytes ? frame.subarray(jsonEnd + value.$bytes[0], jsonEnd + value.$bytes[1]) : value,
  );
}

export function toFailure(error: unknown): Failure {
  if (!(error instanceof Error)) return { message: String(error) };
  const code = 'code' in error && typeof error.code === 'string' ? error.code : undefined;
  // A name with several addresses fails with an AggregateError, which has a code but no message.
  return { message: error.message || (code ?? error.name), code };
}

export function toError({ message, code }: Failure): Error & { code?: string } {
  return Object.assign(new Error(message), code === undefined ? {} : { code });
}
