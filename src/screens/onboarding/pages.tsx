/*
 * The four question pages of the onboarding, each a form over the shared answers. Pages hold no
 * answers themselves: they read from `answers`, and a change calls `answer` with an object of just
 * the field that changed. The new value then comes back down through the props. Option values go
 * in and out untranslated, while labels are looked up at render.
 */
import { useTranslation } from 'react-i18next';
import { TextField } from '@/components/fields';
import { toggled } from '@/core/lists';
import type { Onboarding } from '@/session/hooks/useOnboarding';
import { CardGroup, MultiSelectRow, OptionCard } from './controls/cards';
import { OnboardingSelectField, SegmentedControl } from './controls/choiceFields';
import { CountryCurrencyField, PhoneNumberField } from './controls/countryFields';
import {
  BUSINESS_NEEDS,
  COMPANY_TYPES,
  HEAR_ABOUT_US_OPTIONS,
  OPERATING_HOURS_OPTIONS,
  OUTLET_COUNT_OPTIONS,
  STORE_TYPES,
} from './options';

/**
 * Taken from the hook's own type, so a renamed or retyped answer shows up here as a type error.
 */
type PageProps = Pick<Onboarding, 'answers' | 'answer'>;

/**
 * The phone's country and the store's country are two separate answers. Picking one doesn't change
 * the other, so a store can have a phone number from abroad.
 */
function BusinessPage({ answers, answer }: PageProps) {
  const { t } = useTranslation();
  return (
    <>
      <TextField
        label={t('onboarding.fields.businessName')}
        placeholder={t('onboarding.fields.businessNamePlaceholder')}
        value={answers.businessName}
        onChangeText={(businessName) => answer({ businessName })}
      />
      <PhoneNumberField
        label={t('onboarding.fields.businessPhone')}
        placeholder={t('onboarding.fields.businessPhonePlaceholder')}
        countryCode={answers.phoneCountry}
        onCountryChange={(phoneCountry) => answer({ phoneCountry })}
        number={answers.phoneNumber}
        onNumberChange={(phoneNumber) => answer({ phoneNumber })}
      />
      <CountryCurrencyField
        label={t('onboarding.fields.countryCurrency')}
        value={answers.countryCode}
        onChange={(countryCode) => answer({ countryCode })}
      />
      <TextField
        label={t('onboarding.fields.businessAddress')}
        placeholder={t('onboarding.fields.businessAddressPlaceholder')}
        value={answers.businessAddress}
        onChangeText={(businessAddress) => answer({ businessAddress })}
      />
      <SegmentedControl
        label={t('onboarding.fields.operatingHours')}
        options={OPERATING_HOURS_OPTIONS}
        value={answers.operatingHours}
        onChange={(operatingHours) => answer({ operatingHours })}
      />
    </>
  );
}

/**
 * One value is stored, so pressing a card replaces the earlier choice. The question itself is
 * shown outside this page; here its title just names the group for screen readers.
 */
function StoreTypePage({ answers, answer }: PageProps) {
  const { t } = useTranslation();
  return (
    <CardGroup label={t('onboarding.steps.storeTypeTitle')} columns={2}>
      {STORE_TYPES.map((item) => (
        <OptionCard
          key={item.value}
          group="storeType"
          item={item}
          selected={item.value === answers.storeType}
          onPress={() => answer({ storeType: item.value })}
        />
      ))}
    </CardGroup>
  );
}

/**
 * `needs` is a list, and a card is ticked when its value is in it: with `staff` and `gift` stored,
 * two of the eight cards are ticked. A press passes on a whole new list made from the one of this
 * render, not just the value pressed.
 */
function NeedsPage({ answers: { needs }, answer }: PageProps) {
  const { t } = useTranslation();
  return (
    <CardGroup label={t('onboarding.steps.needsTitle')} columns={2}>
      {BUSINESS_NEEDS.map((item) => (
        <MultiSelectRow
          key={item.value}
          item={item}
          selected={needs.includes(item.value)}
          onPress={() => answer({ needs: toggled(needs, item.value) })}
        />
      ))}
    </CardGroup>
  );
}

/**
 * Several questions share this page, so the card group shows its label, which the pages with a
 * single question leave out. Its group name differs from the one for store types, so the radio
 * buttons of the two can't affect one another. The referral code is marked as optional in its
 * label alone; the text is passed on as typed.
 */
function CompanyPage({ answers, answer }: PageProps) {
  const { t } = useTranslation();
  return (
    <>
      <CardGroup label={t('onboarding.fields.companyType')} showsLabel columns={3}>
        {COMPANY_TYPES.map((item) => (
          <OptionCard
            key={item.value}
            group="companyType"
            item={item}
            selected={item.value === answers.companyType}
            onPress={() => answer({ companyType: item.value })}
          />
        ))}
      </CardGroup>
      <SegmentedControl
        label={t('onboarding.fields.outlets')}
        options={OUTLET_COUNT_OPTIONS}
        value={answers.outletsCount}
        onChange={(outletsCount) => answer({ outletsCount })}
      />
      <OnboardingSelectField
        label={t('onboarding.fields.hearAboutUs')}
        options={HEAR_ABOUT_US_OPTIONS}
        value={answers.hearAboutUs}
        onChange={(hearAboutUs) => answer({ hearAboutUs })}
      />
      <TextField
        label={`${t('onboarding.fields.referralCode')} ${t('onboarding.fields.optional')}`}
        placeholder={t('onboarding.fields.referralPlaceholder')}
        value={answers.referralCode}
        onChangeText={(referralCode) => answer({ referralCode })}
      />
    </>
  );
}

/**
 * All four take the same two props, so a caller can choose a page by its key and render it without
 * knowing which one it is. The keys are the names by which the pages are found and must match
 * those that the caller uses.
 */
export const PAGES = { business: BusinessPage, storeType: StoreTypePage, needs: NeedsPage, company: CompanyPage };
