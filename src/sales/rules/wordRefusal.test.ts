/*
 * Checks the words that staff get for refusals, for other errors and for a thrown value that is no
 * error.
 */
import { expect, test } from 'vitest';
import { i18n, type Language } from '@/resources/texts';
import { SalesError } from './salesError';
import { wordRefusal } from './wordRefusal';

// The same fallback goes to every case, but only the thrown `undefined` uses it, as the plain
// error has a message.
test.each<[Language, unknown, string]>([
  ['en', new SalesError('billNotFound'), 'Transaction not found!'],
  ['ms', new SalesError('billClosed'), 'Bil ini sudah ditutup.'],
  ['en', new SalesError('outOfStock'), 'Item is out of stock'],
  ['en', new SalesError('soldOut', 'Kopi is sold out.'), 'Kopi is sold out.'],
  ['en', new SalesError('quantityRaised'), 'A sent item cannot be raised. Add the item again for more.'],
  ['en', new Error('disk I/O error'), 'disk I/O error'],
  ['en', undefined, 'Failed adding to cart'],
])('%s: %s reads "%s"', (language, error, words) => {
  expect(wordRefusal(error, i18n.getFixedT(language), 'notifier.failedAddingToCart')).toBe(words);
});
