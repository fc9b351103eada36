/*
 * Checks `meaningOf` against a table of key presses on Windows, where `undefined` means that the
 * press is left alone.
 */
import { expect, it } from 'vitest';
import { meaningOf } from './keys';

it.each([
  ['F5', 'reload'],
  ['ctrl+r', 'reload'],
  ['meta+R', 'reload'],
  ['ctrl+к', 'reload'],
  ['F12', 'developerTools'],
  ['ctrl+shift+I', 'developerTools'],
  ['ctrl+shift+R', 'browser'],
  ['ctrl+p', 'browser'],
  ['ctrl+n', 'browser'],
  ['ctrl+=', 'browser'],
  ['alt+ArrowLeft', 'browser'],
  ['shift+Escape', 'browser'],
  ['ctrl+shift+Delete', 'browser'],
  ['alt+shift+P', 'browser'],
  ['ctrl+shift+ArrowLeft', undefined],
  ['ctrl+alt+shift+P', undefined],
  ['ctrl+v', undefined],
  ['ctrl+Backspace', undefined],
  ['ctrl+alt+r', undefined],
  ['alt+F4', undefined],
  ['r', undefined],
])('takes %s as %s', (keys, meaning) => {
  // Reversed, `ctrl+shift+R` gives the key first and the held keys after it.
  const [key = '', ...held] = keys.split('+').reverse();
  const [ctrlKey, metaKey, shiftKey, altKey] = [
    held.includes('ctrl'),
    held.includes('meta'),
    held.includes('shift'),
    held.includes('alt'),
  ];
  // The fixed `code` matters only for `к`, which is read by its place as `r`.
  expect(meaningOf({ key, code: 'KeyR', ctrlKey, metaKey, shiftKey, altKey }, 'win32')).toBe(meaning);
});
