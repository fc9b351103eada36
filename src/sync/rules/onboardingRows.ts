/*
 * Renames the fields of an onboarding record to the back end's column names and writes the
 * creation time as ISO text. Fields are listed one by one, so a new one is not sent until added
 * here.
 */
import type { OnboardingInfo } from '@/core/database';

export function toOnboardingRow(info: OnboardingInfo) {
  return {
    id: info.id,
    owned_user_id: info.userId,
    store_name: info.storeName,
    business_name: info.businessName,
    business_phone: info.businessPhone,
    country_currency: info.countryCurrency,
    country_code: info.countryCode,
    business_address: info.businessAddress,
    operating_hours: info.operatingHours,
    store_type: info.storeType,
    needs: info.needs,
    company_type: info.companyType,
    outlets_count: info.outletsCount,
    hear_about_us: info.hearAboutUs,
    referral_code: info.referralCode,
    created_at: info.createdAt.toISOString(),
  };
}
