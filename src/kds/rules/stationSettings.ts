/*
 * Sifts settings that come from outside, one by one, against a schema each. What fails its check
 * or is absent is left out, so merging the result over the current settings is enough. The two
 * time limits are then compared with each other, since either may arrive alone.
 */
import * as v from 'valibot';
import type { KdsStationSettings } from '@/core/store';
import { KDS_ROLES } from './bodies';

export const MAX_LATE_MINUTES = 120;
export const MAX_AUTO_CLEAR_MINUTES = 30;
/** 0 is automatic. */
export const COLUMN_CHOICES = [0, 2, 3, 4, 5, 6];

const between = (least: number, most: number) => v.pipe(v.number(), v.integer(), v.minValue(least), v.maxValue(most));

/**
 * The -? makes a setting without a check a compile error.
 */
const CHECKS: { [Name in keyof KdsStationSettings]-?: v.GenericSchema<KdsStationSettings[Name]> } = {
  name: v.pipe(v.string(), v.regex(/\S/)),
  logicalNames: v.array(v.string()),
  role: v.picklist(KDS_ROLES),
  bumpMode: v.picklist(['one_step', 'two_step']),
  warnMinutes: between(1, MAX_LATE_MINUTES - 1),
  lateMinutes: between(2, MAX_LATE_MINUTES),
  columns: between(0, Math.max(...COLUMN_CHOICES)),
  autoClearMinutes: between(0, MAX_AUTO_CLEAR_MINUTES),
  sound: v.boolean(),
  showReceiptNo: v.boolean(),
  bumpBar: v.boolean(),
};

/** Those of the back office's settings that the board can work with; the others keep their values. */
export function usableSettings(remote: object, current: KdsStationSettings): Partial<KdsStationSettings> {
  const usable: Partial<KdsStationSettings> = Object.fromEntries(
    Object.entries(CHECKS).flatMap(([name, check]) => {
      const value: unknown = Reflect.get(remote, name);
      return v.is(check, value) ? [[name, value]] : [];
    }),
  );
  const { warnMinutes, lateMinutes } = { ...current, ...usable };
  // With a current warnMinutes of 10, a remote lateMinutes of 8 alone gives a warnMinutes of 7.
  return warnMinutes < lateMinutes ? usable : { ...usable, warnMinutes: lateMinutes - 1 };
}
