import { parseJson } from '@/core/json';
import { objectOrNull } from './storedValues';

export const PAYMENT_CHECK_MODES = ['count', 'declare', 'none'] as const;

/** At close a method is counted with the cash, declared from its own slip, or not checked. */
export type PaymentCheckMode = (typeof PAYMENT_CHECK_MODES)[number];

export type CashMovementType = 'cash_in' | 'cash_out' | 'cash_drop' | 'no_sale';

export interface CashMovement {
  /** Whether its amount comes into the drawer or leaves it. */
  direction: 1 | -1 | 0;
  /** Whether it is among those that wait for a manager's PIN where `manager_pin_cash_out` is on. */
  needsManager: boolean;
  /** Its figure in a summary: the sum or, without a direction, the count. Closed shifts are stored with these names. */
  figure: 'cashIn' | 'cashOut' | 'cashDrops' | 'noSales';
}

export const CASH_MOVEMENTS: Record<CashMovementType, CashMovement> = {
  cash_in: { direction: 1, needsManager: false, figure: 'cashIn' },
  cash_out: { direction: -1, needsManager: true, figure: 'cashOut' },
  cash_drop: { direction: -1, needsManager: true, figure: 'cashDrops' },
  no_sale: { direction: 0, needsManager: false, figure: 'noSales' },
};

export const CASH_MOVEMENT_TYPES = Object.keys(CASH_MOVEMENTS) as CashMovementType[];

export interface TillSettings {
  enabled: boolean;
  default_float: number;
  blind_close: boolean;
  tolerance: number;
  manager_pin_over_tolerance: boolean;
  manager_pin_cash_out: boolean;
  print_on_close: boolean;
  reasons: Record<CashMovementType, string[]>;
  /** By payment method id. */
  payment_checks: Record<string, PaymentCheckMode>;
}

export function asCheckMode(value: unknown): PaymentCheckMode | undefined {
  return PAYMENT_CHECK_MODES.find((mode) => mode === value);
}

const flag = (value: unknown, fallback: boolean) => (typeof value === 'boolean' ? value : fallback);

function amount(value: unknown): number {
  const number = Number(value);
  return Number.isFinite(number) && number >= 0 ? Math.round(number) : 0;
}

const nestedObject = (value: unknown) => objectOrNull(typeof value === 'string' ? parseJson(value) : value) ?? {};

function texts(list: unknown): string[] {
  if (!Array.isArray(list)) return [];
  return list.flatMap((entry) => (typeof entry === 'string' && entry.trim()) || []);
}

export function parseTillSettings(raw: unknown): TillSettings {
  const settings = objectOrNull(raw) ?? {};
  const reasons = nestedObject(settings.reasons);
  const checks = Object.entries(nestedObject(settings.payment_checks)).flatMap(([id, value]) => {
    const mode = asCheckMode(value);
    return mode ? [[id, mode] as const] : [];
  });
  return {
    enabled: flag(settings.enabled, false),
    default_float: amount(settings.default_float),
    blind_close: flag(settings.blind_close, true),
    tolerance: amount(settings.tolerance),
    manager_pin_over_tolerance: flag(settings.manager_pin_over_tolerance, true),
    manager_pin_cash_out: flag(settings.manager_pin_cash_out, false),
    print_on_close: flag(settings.print_on_close, false),
    reasons: {
      cash_in: texts(reasons.cash_in),
      cash_out: texts(reasons.cash_out),
      cash_drop: texts(reasons.cash_drop),
      no_sale: texts(reasons.no_sale),
    },
    payment_checks: Object.fromEntries(checks),
  };
}

/** @public */
export const DEFAULT_TILL_SETTINGS: TillSettings = parseTillSettings({});
