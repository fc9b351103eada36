/*
 * Checks that a document's status wins over the request's, and that "cancelling" is pending for a
 * document but gives nothing for a request, as does an unlisted status.
 */
import { expect, test } from 'vitest';
import { summariseEinvoiceStatus } from './einvoiceStatus';

test.each([
  ['submitted', undefined, 'pending'],
  ['cancelling', undefined, 'pending'],
  ['valid', 'invalid', 'valid'],
  [undefined, 'invalid', 'invalid'],
  [undefined, 'waiting_for_sale', 'pending'],
  [undefined, 'cancelling', null],
  [undefined, 'done', null],
  [undefined, undefined, null],
])('document %s and request %s are %s', (ofDocument, ofRequest, summary) => {
  expect(summariseEinvoiceStatus({ document: { status: ofDocument }, request: { status: ofRequest } })).toBe(summary);
});
