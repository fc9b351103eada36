/*
 * Holds the answers of the onboarding pages, decides whether a page may count as answered, and
 * turns the finished answers into the record to be stored. `startingAnswers` fills in the
 * defaults, and `toOnboardingInfo` trims and combines what was typed.
 */
import type { OnboardingInfo } from '@/core/database';
import { countryOrDefault, findCountry } from './countries';

/**
 * `OnboardingPage` is derived from this list, so a page added here is known to `isPageAnswered`
 * and counts as answered until it gets a condition there.
 */
export const ONBOARDING_PAGES = ['business', 'storeType', 'needs', 'company'] as const;
type OnboardingPage = (typeof ONBOARDING_PAGES)[number];

export interface OnboardingAnswers {
  businessName: string;
  phoneCountry: string;
  phoneNumber: string;
  countryCode: string;
  businessAddress: string;
  operatingHours: string;
  /** "" until one is chosen, as is `companyType`. */
  storeType: string;
  /** In the order in which they were ticked. */
  needs: readonly string[];
  companyType: string;
  outletsCount: string;
  hearAboutUs: string;
  referralCode: string;
}

export interface NewOwner {
  userId: string;
  storeName: string;
}

export function startingAnswers(storeName: string, countryCode: string): OnboardingAnswers {
  return {
    businessName: storeName,
    phoneCountry: countryCode,
    phoneNumber: '',
    countryCode,
    businessAddress: '',
    operatingHours: 'Day',
    storeType: '',
    needs: ['payments'],
    companyType: '',
    outletsCount: '1',
    hearAboutUs: 'search',
    referralCode: '',
  };
}

export function isPageAnswered(page: OnboardingPage, { storeType, companyType }: OnboardingAnswers): boolean {
  if (page === 'storeType') return storeType !== '';
  // "business" and "needs" pass even when left blank.
  return page !== 'company' || companyType !== '';
}

export function toOnboardingInfo(owner: NewOwner, answers: OnboardingAnswers, createdAt: Date): OnboardingInfo {
  // The two phone fields are taken out because the record holds them joined as `businessPhone`;
  // the rest is spread first so that the trimmed values below replace it.
  const { phoneCountry, phoneNumber, ...asGiven } = answers;
  // A blank number becomes "", which also keeps the dial code from being stored alone.
  const number = phoneNumber.trim();
  return {
    ...asGiven,
    id: owner.userId,
    userId: owner.userId,
    storeName: owner.storeName,
    businessName: answers.businessName.trim(),
    businessPhone: number && `${countryOrDefault(phoneCountry).dial} ${number}`,
    countryCurrency: findCountry(answers.countryCode)?.currency ?? answers.countryCode,
    businessAddress: answers.businessAddress.trim(),
    needs: [...answers.needs],
    referralCode: answers.referralCode.trim(),
    createdAt,
    synced: false,
  };
}
