/*
 * Fixed lists of answers that the onboarding pages offer, in the order in which they are shown. An
 * option joins a stored value to the key of its text, and a pictured one adds an icon for the
 * cards. Most keys are built from the value, so renaming a value also means renaming its texts.
 */
import type { IconName } from '@/resources/icons';
import type { TextKey } from '@/resources/texts';

/** `value` is what the back end stores. */
export interface Option {
  value: string;
  label: TextKey;
}

export interface PicturedOption extends Option {
  icon: IconName;
  description?: TextKey;
}

/**
 * `as const` keeps the values literal, so the built keys can be checked against `TextKey`. A new
 * type needs two texts: `fnb` uses `onboarding.storeTypes.fnb` and
 * `onboarding.storeTypes.fnbDesc`.
 */
export const STORE_TYPES: readonly PicturedOption[] = (
  [
    ['fnb', 'UtensilsCrossed'],
    ['retail', 'ShoppingBag'],
    ['grocery', 'ShoppingCart'],
    ['beauty', 'Scissors'],
    ['services', 'Wrench'],
    ['other', 'Ellipsis'],
  ] as const
).map(([value, icon]) => ({
  value,
  icon,
  label: `onboarding.storeTypes.${value}`,
  description: `onboarding.storeTypes.${value}Desc`,
}));

/**
 * Without a description the cards take the lower style.
 */
export const BUSINESS_NEEDS: readonly PicturedOption[] = (
  [
    ['payments', 'CreditCard'],
    ['inventory', 'Package'],
    ['staff', 'Users'],
    ['loyalty', 'Award'],
    ['online', 'Globe'],
    ['reports', 'ChartColumn'],
    ['gift', 'Gift'],
    ['appts', 'Calendar'],
  ] as const
).map(([value, icon]) => ({ value, icon, label: `onboarding.needsOptions.${value}` }));

export const COMPANY_TYPES: readonly PicturedOption[] = (
  [
    ['startup', 'Rocket'],
    ['agency', 'Building2'],
    ['single', 'Store'],
    ['multi', 'Building'],
    ['franchise', 'Network'],
    ['enterprise', 'Landmark'],
  ] as const
).map(([value, icon]) => ({ value, icon, label: `onboarding.companyTypes.${value}` }));

/**
 * Written out in full because the stored values differ from the last part of their keys, as with
 * `24/7` and `allDay`.
 */
export const OPERATING_HOURS_OPTIONS: readonly Option[] = [
  { value: 'Day', label: 'onboarding.hours.day' },
  { value: 'Night', label: 'onboarding.hours.night' },
  { value: '24/7', label: 'onboarding.hours.allDay' },
];

/**
 * Strings and not numbers, since some of them stand for a range.
 */
export const OUTLET_COUNT_OPTIONS: readonly Option[] = [
  { value: '1', label: 'onboarding.outletOptions.one' },
  { value: '2-5', label: 'onboarding.outletOptions.few' },
  { value: '6-20', label: 'onboarding.outletOptions.many' },
  { value: '20+', label: 'onboarding.outletOptions.lots' },
];

export const HEAR_ABOUT_US_OPTIONS: readonly Option[] = (
  ['search', 'ai', 'social', 'friend', 'ad', 'appstore', 'event', 'other'] as const
).map((value) => ({ value, label: `onboarding.hearOptions.${value}` }));
