/*
 * Pins how a failed call is turned into a text and a reason, how an expired token is recognised,
 * and how often a request runs.
 */
import { describe, expect, it } from 'vitest';
import { describeRequestError, isJwtExpiredError, retryOnLostBlob, SupabaseRequestError } from './requestError';

describe('error texts', () => {
  // Status 418 has no entry in the status texts, so only its number appears; status 0 and a blank
  // code add nothing.
  it.each([
    ['', 404, 'HTTP 404 Not Found (empty response)'],
    [null, undefined, 'Request failed with no message'],
    [' Short and stout ', 418, 'Short and stout (HTTP 418)'],
    [{ message: 'JWT expired', code: 'PGRST303' }, 401, 'JWT expired (HTTP 401 Unauthorized, PGRST303)'],
    [{ message: 'No route', code: '' }, 0, 'No route'],
  ])('%j with status %s', (failure, status, text) => {
    expect(describeRequestError(failure, status)).toBe(text);
  });

  // A non-zero status outranks the code: 42501 gives 'http-403' with 403, but '42501' with 0.
  // Without a code, status 0 is split by whether the message contains "AbortError". A thrown Error
  // discards the 404 beside it.
  it.each([
    [{ message: 'No', code: '42501' }, 403, 'http-403', 403],
    [{ message: 'No', code: '42501' }, 0, '42501', undefined],
    [{ message: 'AbortError: Request timed out after 30s' }, 0, 'timeout', undefined],
    [{ message: 'TypeError: fetch failed' }, 0, 'network', undefined],
    [new Error('thrown here'), 404, 'error', undefined],
  ])('gives %j with status %s the reason %s', (failure, given, reason, status) => {
    expect(new SupabaseRequestError('items', failure, given)).toMatchObject({ table: 'items', reason, status });
  });

  it('knows an expired token by its code or its words', () => {
    const errors = [{ code: 'PGRST303' }, new Error('items: JWT Expired'), new Error('other'), null];
    expect(errors.map(isJwtExpiredError)).toEqual([true, true, false, false]);
  });
});

// The count includes the first run, so 2 means one retry, whose own failure reaches the caller.
it.each([
  ['Unable to resolve data for blob: 7', 2],
  ['Anything else', 1],
])('runs a request that fails with "%s" %i times', async (message, times) => {
  let runs = 0;
  const request = async () => {
    runs++;
    throw new Error(message);
  };
  await expect(retryOnLostBlob(request)).rejects.toThrow(message);
  expect(runs).toBe(times);
});
