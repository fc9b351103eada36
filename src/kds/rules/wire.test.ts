/*
 * Checks the parts of the kitchen link that need no network: framing, sealing, waiting times,
 * ticket ids, order types and the wording of errors. The frame tests feed bytes to a decoder and
 * drain it through messagesIn, so a refused frame throws there. Each read of sealed frames gets a
 * new decoder and a new seal, and so starts a sequence of its own.
 */
import { expect, test } from 'vitest';
import { i18n } from '@/resources/texts';
import { kdsErrorText } from './errorText';
import { encodeKdsFrame, KDS_MAX_FRAME_BYTES, KdsFrameDecoder } from './frames';
import { classifyOrderType, type OrderTypeFacts } from './orderType';
import { KdsSeal } from './proof';
import { type KdsIncoming, kdsBackoffMs, makeKdsMessage, queuedDelayMs } from './protocol';
import { makeTicketId } from './ticket';

/**
 * A part that ends inside a frame yields just the complete messages; the rest waits in the decoder
 * for the next call.
 */
function messagesIn(decoder: KdsFrameDecoder, bytes: Uint8Array) {
  decoder.add(bytes);
  const messages: KdsIncoming[] = [];
  for (let message = decoder.next(); message; message = decoder.next()) messages.push(message);
  return messages;
}
/**
 * Only the last of the four length bytes is filled, and it counts characters, so this holds for
 * ASCII texts of up to 255.
 */
const frameOf = (json: string) => Uint8Array.of(0, 0, 0, json.length, ...new TextEncoder().encode(json));

test('messages come out in order however the stream is cut, and frames without one are skipped', () => {
  const [first, second] = [{ name: '炒饭' }, { pingId: '1' }].map((body) => encodeKdsFrame(makeKdsMessage('x', body)));
  const rubbish = ['', '[]', '{"type":1}', '{no'].flatMap((json) => [...frameOf(json)]);
  const stream = Uint8Array.of(...first!, ...rubbish, ...second!);
  // Both ends are included, so the stream is also given whole, before or after an empty part.
  for (let cut = 0; cut <= stream.length; cut++) {
    const decoder = new KdsFrameDecoder();
    const messages = [stream.subarray(0, cut), stream.subarray(cut)].flatMap((part) => messagesIn(decoder, part));
    expect(messages.map(({ body }) => body)).toEqual([{ name: '炒饭' }, { pingId: '1' }]);
  }
});

test('a frame may be as large as the limit and no larger', () => {
  const padded = (length: number) => encodeKdsFrame(makeKdsMessage('x', { text: 'a'.repeat(length) }));
  // The 4 is the length in front, which doesn't count towards the limit. What remains is the
  // number of one-byte letters that fill a frame exactly.
  const room = KDS_MAX_FRAME_BYTES - (padded(0).length - 4);
  expect(messagesIn(new KdsFrameDecoder(), padded(room))).toHaveLength(1);
  expect(() => padded(room + 1)).toThrow('KDS frame too large (524289 bytes)');
  // These bytes read as 8 * 65536 + 1 = 524289, one over the limit, and are refused before any
  // body arrives.
  expect(() => messagesIn(new KdsFrameDecoder(), Uint8Array.of(0, 8, 0, 1))).toThrow('KDS stream out of sync');
});

test('a sealed message passes once, whole and in its turn', () => {
  const handshake = { kdsId: 'screen', posDeviceId: 'till', posNonce: '1', kdsNonce: '2' };
  const sealOf = (side: 'pos' | 'kds') => new KdsSeal(side, 'token', handshake);
  const till = sealOf('pos');
  const [first, second] = ['炒饭', '茶'].map((name) => encodeKdsFrame(makeKdsMessage('x', { name }), till));
  function read(side: 'pos' | 'kds', ...frames: (Uint8Array | undefined)[]) {
    const decoder = Object.assign(new KdsFrameDecoder(), { seal: sealOf(side) });
    return frames.flatMap((frame) => messagesIn(decoder, frame!)).map(({ body }) => body);
  }
  expect(read('kds', first, second)).toEqual([{ name: '炒饭' }, { name: '茶' }]);
  // with() makes a copy, so the first frame stays whole for the other cases.
  const changed = first!.with(20, first![20]! ^ 1);
  // In order: a repeat, a frame ahead of its turn, a flipped bit, a reader on the sender's own
  // side, and two frames without a seal.
  const forgeries: Parameters<typeof read>[] = [
    ['kds', first, first],
    ['kds', second],
    ['kds', changed],
    ['pos', first],
    ['kds', encodeKdsFrame(makeKdsMessage('x', {}))],
    ['kds', frameOf('{}')],
  ];
  for (const forgery of forgeries) expect(() => read(...forgery)).toThrow('not from the paired device');
});

test('waits have their limits', () => {
  // The wait doubles from 1000: 4 gives 16 000, and 5 would give 32 000 but stops at 30 000.
  expect([-1, 1, 4, 5, 100].map(kdsBackoffMs)).toEqual([1000, 2000, 16_000, 30_000, 30_000]);
  expect([9e6, 250, -1, 'soon'].map((queuedMs) => queuedDelayMs({ queuedMs }))).toEqual([7.2e6, 250, 0, 0]);
});

// The first row is out of order and comes back with its stations sorted. The second hash keeps its
// leading zero, so the length is fixed at eight digits.
test.each([
  [['L2', 'L1'], ['K2', 'K1'], 'T1:9a6e9254:K1+K2'],
  [['L9'], [], 'T1:0fe1bfd6:'],
  [['桌1'], [], 'T1:f1f5e46e:'],
])('the lines %j for %j are ticket %s', (lineIds, stations, ticketId) => {
  expect(makeTicketId('T1', lineIds, stations)).toBe(ticketId);
});

// The first rows settle what wins: grabOutletId over the category's type, that type over the
// category's name, and the qr origin over the name too. With the type "bar", isAutoTable decides
// between takeaway and dine_in.
test.each<[OrderTypeFacts, 'pos' | 'qr', string]>([
  [{ grabOutletId: '9', salesCategoryOrderType: 'dine_in' }, 'pos', 'grab'],
  [{ salesCategoryOrderType: 'pickup', salesCategoryName: 'Dine In' }, 'qr', 'pickup'],
  [{ salesCategoryName: 'Dine In' }, 'qr', 'qr'],
  [{ salesCategoryName: 'Take-Away' }, 'pos', 'takeaway'],
  [{ salesCategoryName: 'Take - out' }, 'pos', 'other'],
  [{ salesCategoryName: 'Delivery or pick - up' }, 'pos', 'pickup'],
  [{ salesCategoryName: '外賣' }, 'pos', 'delivery'],
  [{ salesCategoryName: 'MakanSini' }, 'pos', 'dine_in'],
  [{ isAutoTable: true }, 'pos', 'other'],
  [{ salesCategoryOrderType: 'bar', isAutoTable: true }, 'pos', 'takeaway'],
  [{ salesCategoryOrderType: 'bar' }, 'pos', 'dine_in'],
])('%j from %s is %s', (facts, origin, type) => {
  expect(classifyOrderType(facts, origin)).toBe(type);
});

// A code without words of its own is shown in brackets, while an empty one gets the general
// sentence.
test.each([
  ['connect ECONNREFUSED 127.0.0.2:9310', "isn't accepting connections"],
  ['timeout', 'No answer in time'],
  ['cloud_offline', "This POS isn't connected"],
  ['cloud_auth_required', 'Sign in again'],
  ['no_Token', 'Failed (no_Token).'],
  ['', 'Something went wrong'],
])('"%s" is worded', (code, words) => {
  expect(kdsErrorText(code, i18n.t)).toContain(words);
});
