/*
 * Turns the e-invoice service's untyped replies into the config and state that the rest of the
 * invoice code reads. Each field is checked by itself, so a wrong one falls back alone and the
 * others survive.
 */
import * as v from 'valibot';
import type { EinvoiceConfig } from '@/core/store';
import type { EinvoiceState } from './einvoiceStatus';

// A field of the wrong kind counts as absent.

const text = v.fallback(v.string(), '');

export function readEinvoiceConfig(
  reply: Record<string, unknown>,
  outletId: string,
  companyKey: string,
): EinvoiceConfig {
  const { excludedPayments, requestRequiredOver } = reply;
  // An empty `companyKey` also gives way to the argument. Trailing slashes go because the receipt
  // link adds its own. A limit of 0 stays a limit; only null means none.
  return {
    outletId,
    enabled: Boolean(reply.enabled),
    printQr: Boolean(reply.printQr),
    companyKey: v.parse(text, reply.companyKey) || companyKey,
    pageBaseUrl: v.parse(text, reply.pageBaseUrl).replace(/\/+$/, ''),
    excludedPayments: Array.isArray(excludedPayments)
      ? excludedPayments.filter((name) => typeof name === 'string')
      : [],
    excludePlatformOrders: reply.excludePlatformOrders !== false,
    requestRequiredOver: typeof requestRequiredOver === 'number' ? requestRequiredOver : null,
    currency: v.parse(text, reply.currency),
    mode: v.parse(text, reply.mode) || 'on_request',
  };
}

const stateShape = v.object({
  document: v.fallback(v.nullable(v.object({ status: text, type: text })), null),
  request: v.fallback(v.nullable(v.object({ status: text })), null),
});

export const readEinvoiceState = (reply: Record<string, unknown>): EinvoiceState => v.parse(stateShape, reply);
