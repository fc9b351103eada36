/*
 * Checks the small rules behind the settings screens with plain values: file suffixes, connection
 * types, tap counting, hash shortening and display scale.
 */
import { expect, test } from 'vitest';
import { createTapCounter, shortHash } from './about';
import { connectionOf } from './connection';
import { displayScale } from './displayScale';
import { mediaSuffix } from './mediaFiles';

test.each([
  ['Menu Photo.JPG', 'image/jpeg', '.jpg'],
  ['clip', 'video/mp4', '.mp4'],
  ['photo', 'image/jpeg', '.jpg'],
  ['logo.', 'image/svg+xml', '.svg'],
  ['a.b. P/NG ', '', '.png'],
  ['nothing', '', ''],
])('"%s" of type "%s" gets the suffix "%s"', (fileName, type, suffix) => {
  // Only what follows the last dot counts, stripped to letters and digits: "a.b. P/NG " gives
  // "png". "logo." leaves nothing, so the MIME type decides, cut at its "+".
  expect(mediaSuffix({ fileName, type })).toBe(suffix);
});

const link = (name: string, address: string) =>
  ({ name, address, netmask: '255.255.255.0', family: 'IPv4', mac: '', internal: name === 'lo' }) as const;

test.each([
  ['wlp3s0', 'wifi'],
  ['Wi-Fi 2', 'wifi'],
  ['enp0s31f6', 'ethernet'],
  ['Ethernet', 'ethernet'],
  ['wwan0', 'cellular'],
  ['en0', 'unknown'],
])('the interface "%s" is %s', (name, type) => {
  // The wired "eth9" stands before the wanted interface, so a choice by order instead of by
  // address would fail.
  const interfaces = [link('lo', '127.0.0.1'), link('eth9', '127.0.9.9'), link(name, '127.0.0.7')];
  expect(connectionOf(interfaces, '127.0.0.7')).toEqual({ type, address: '127.0.0.7 : 255.255.255.0' });
});

test('a machine with only its loopback has no connection, and one that does not tell an unknown one', () => {
  expect(connectionOf([link('lo', '127.0.0.1')], '')).toEqual({ type: 'none', address: '' });
  expect(connectionOf([], '').type).toBe('unknown');
});

test('every tenth tap counts, unless a pause reached five seconds', () => {
  // Each call gets a new counter, so no taps carry over from one expectation to the next.
  const hits = (times: number[]) => times.filter(createTapCounter());
  const taps = (count: number, from: number, pause: number) =>
    Array.from({ length: count }, (_, n) => from + n * pause);
  expect(hits(taps(20, 0, 4999))).toEqual([9 * 4999, 19 * 4999]);
  // The ninth tap is at 8, and 5008 is exactly 5000 later, so counting starts again at 1 and the
  // tenth tap falls at 5017.
  expect(hits([...taps(9, 0, 1), ...taps(10, 5008, 1)])).toEqual([5017]);
});

test('a long hash is shortened, and the scale has limits', () => {
  expect(['0123456789ab', '0123456789abcdef'].map(shortHash)).toEqual(['0123456789ab', '01234567...cdef']);
  // 1920 by 1080 gives the smaller of 1.5 and 1.35; the others give 2.7 and 0.375, which the
  // limits turn into 1.6 and 0.6.
  expect([displayScale(1920, 1080), displayScale(3840, 2160), displayScale(480, 800)]).toEqual([1.35, 1.6, 0.6]);
});
