/*
 * Turns an error code or a socket's message into a translated sentence by trying a list of
 * patterns from the top. Codes are put in lower case first, so the patterns must be written that
 * way.
 */
import type { TFunction } from 'i18next';

/** The first that fits. */
const SENTENCES = [
  [/refused/, 'refused'],
  [/ehostunreach|enetunreach|no route/, 'unreachable'],
  [/^(timeout|no answer)$|timed out|etimedout/, 'timeout'],
  [/^(not_connected|closed)$/, 'notConnected'],
  [/^revoked$/, 'revoked'],
  [/^wrong_code$/, 'wrongCode'],
  [/^too_many_attempts$/, 'tooManyAttempts'],
  [/^update_required$/, 'updateRequired'],
  [/^not_paired$/, 'notPaired'],
  [/^another screen$/, 'anotherScreen'],
  [/^unproven$/, 'unproven'],
  [/^not_delivered$/, 'notDelivered'],
  [/^screen_not_in_cloud$/, 'screenNotInCloud'],
  [/^(cloud_)?offline$/, 'cloudOffline'],
  [/kds_not_enabled/, 'notEnabled'],
  [/auth_required/, 'signIn'],
  [/kds_unavailable/, 'cloudUnavailable'],
  [/^$/, 'unknown'],
] as const;

/** The sentence for a screen's refusal, the relay's, or a socket's error. */
export function kdsErrorText(code: string, t: TFunction): string {
  // "ECONNREFUSED" is caught by /refused/, and an empty code by the last pattern. Where none fits,
  // `name` is undefined and the sentence quotes the code as it came.
  const [, name] = SENTENCES.find(([pattern]) => pattern.test(code.toLowerCase())) ?? [];
  return name ? t(`kds.error.${name}`) : t('kds.error.withCode', { code });
}
