/*
 * Checks the path helpers with pairs of given and expected text, covering both separators, drive
 * letters, file addresses and addresses that are not files. Two further tests cover a round trip
 * and the joining of names.
 */
import { expect, it } from 'vitest';
import { baseName, folderName, joinPath, toFileUrl, toNativePath, toPageUrl, toPosixPath } from './paths';

// In the row with "%ff", that escape is well formed but not valid UTF-8, so it stays as written,
// as does the lone "%" after 100.
it.each<[(path: string) => string, string, string]>([
  [toPosixPath, 'C:\\Data\\x.png', '/C:/Data/x.png'],
  [toPosixPath, 'D:/x', '/D:/x'],
  [toPosixPath, 'a\\b', 'a/b'],
  [toNativePath, 'file:///C:/My%20Files/a.pdf', 'C:/My Files/a.pdf'],
  [toNativePath, '/C:/x', 'C:/x'],
  [toNativePath, '/Users/me/a%20b.txt', '/Users/me/a%20b.txt'],
  [toNativePath, 'file:///a/100% %ff.txt', '/a/100% %ff.txt'],
  [toFileUrl, 'C:\\My Files\\a.png', 'file:///C:/My%20Files/a.png'],
  [toFileUrl, 'file:///C:/a%20b.png', 'file:///C:/a%20b.png'],
  [toFileUrl, '/a/#1?.png', 'file:///a/%231%3F.png'],
  [toFileUrl, 'BLOB:x y', 'BLOB:x y'],
  [toFileUrl, '', ''],
  [toPageUrl, 'file:///C:/a%26b.png', '/app/local-file?path=C%3A%2Fa%26b.png'],
  [toPageUrl, '/app/assets/bell.mp3', '/app/assets/bell.mp3'],
  [baseName, 'C:\\a\\b\\', 'b'],
  [folderName, 'C:\\a', 'C:\\'],
  [folderName, '/a/b', '/a'],
  [folderName, 'a', '.'],
])('%o makes of %s: %s', (convert, given, expected) => {
  expect(convert(given)).toBe(expected);
});

it('gets every name back from its address', () => {
  const path = '/a/#1? 50%25 + 菜单&;=.png';
  // The "%25" within the name is encoded as "%2525", so decoding once gives back the name and not
  // "50%".
  expect(toNativePath(toFileUrl(path))).toBe(path);
});

it("joins with the folder's own separator", () => {
  expect([joinPath('C:\\a\\', 'b', 'c'), joinPath('/C:/a', '/b')]).toEqual(['C:\\a\\b\\c', '/C:/a/b']);
});
