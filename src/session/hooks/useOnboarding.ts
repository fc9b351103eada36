/*
 * Holds the state of the onboarding wizard and gives its screens the current page and the moves
 * between pages. The answers of all pages gather in one object, which goes to the save operation
 * as a whole when the last page is confirmed.
 */
import { useState } from 'react';
import { showNotice } from '@/core/notices';
import { useTerminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { saveOnboardingInfo } from '../operations/onboarding';
import { detectDefaultCountry } from '../rules/countries';
import {
  isPageAnswered,
  type NewOwner,
  ONBOARDING_PAGES,
  type OnboardingAnswers,
  startingAnswers,
} from '../rules/onboardingAnswers';

/**
 * Detected once, when the module loads, so each visit starts from the same country.
 */
const DETECTED_COUNTRY_CODE = detectDefaultCountry();

/** One visit of the wizard: the answers, the page, and the save after the last one. */
export function useOnboarding(owner: NewOwner) {
  const terminal = useTerminal();
  const [answers, setAnswers] = useState(() => startingAnswers(owner.storeName, DETECTED_COUNTRY_CODE));
  const [step, setStep] = useState(0);
  const [progress, setProgress] = useState<'asking' | 'saving' | 'done'>('asking');
  const page = ONBOARDING_PAGES[step] ?? 'business';
  // Steps count from 0: in a list of four pages the last one is step 3.
  const isLastPage = step === ONBOARDING_PAGES.length - 1;

  async function save() {
    setProgress('saving');
    try {
      await saveOnboardingInfo(terminal, owner, answers);
      setProgress('done');
    } catch (error) {
      console.error('[Onboarding] save failed:', error);
      showNotice({ title: i18n.t('onboarding.saveError'), alertType: 'error' });
      // The step and the answers are left untouched, so after a failure the owner is still on the
      // last page and can save again.
      setProgress('asking');
    }
  }

  return {
    answers,
    step,
    page,
    isLastPage,
    isAnswered: isPageAnswered(page, answers),
    isSaving: progress === 'saving',
    isDone: progress === 'done',
    // Merging through the updater starts from the latest answers, so two changes in one event both
    // survive, and keys that are not named keep their values.
    answer: (changes: Partial<OnboardingAnswers>) => setAnswers((given) => ({ ...given, ...changes })),
    goBack: () => setStep(step - 1),
    goOn: () => (isLastPage ? void save() : setStep(step + 1)),
  };
}

export type Onboarding = ReturnType<typeof useOnboarding>;
