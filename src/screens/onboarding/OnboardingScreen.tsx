/*
 * Leads the owner of a new account through the onboarding questions and ends on a success page.
 * useOnboarding holds the step, the answers and the saving state; OnboardingScreen creates it once
 * and shares it with Rail, which shows progress and goes back, and Questions, which collects
 * answers and goes on. When the wizard reports that it is done, the success page replaces both.
 */
import { type RouteProp, useRoute } from '@react-navigation/core';
import { useTranslation } from 'react-i18next';
import { Button, IconButton } from '@/components/buttons';
import { swallowSecondTap } from '@/components/gestures';
import type { RouteParams } from '@/core/navigation';
import { AppIcon } from '@/resources/icons';
import { type Onboarding, useOnboarding } from '@/session/hooks/useOnboarding';
import { ONBOARDING_PAGES } from '@/session/rules/onboardingAnswers';
import { BrandLogo } from '../auth/shell/AuthBrandPanel';
import { StepProgressBar } from './controls/StepProgressBar';
import { PAGES } from './pages';
import { SuccessPage } from './SuccessPage';
import styles from './wizard.module.css';

function Rail({ wizard: { step, page, isSaving, goBack }, store }: { wizard: Onboarding; store: string }) {
  const { t } = useTranslation();
  // The step counts from zero, so step 0 is shown as 1 of the total, and there is no way back from
  // it. Going back is also blocked during a save.
  const total = ONBOARDING_PAGES.length;
  return (
    <header className={styles.rail}>
      <BrandLogo />
      <div className={styles.where}>
        <p className={styles.stepLabel}>{t('onboarding.stepLabel', { current: step + 1, total })}</p>
        <StepProgressBar step={step} total={total} />
        <div key={page} className={styles.words}>
          <h1>{t(`onboarding.steps.${page}Title`)}</h1>
          <p>{t(`onboarding.steps.${page}Subtitle`, { store })}</p>
        </div>
      </div>
      <IconButton
        icon="ChevronLeft"
        size={24}
        label={t('actions.back')}
        disabled={step === 0 || isSaving}
        className={styles.back}
        onClick={goBack}
      />
    </header>
  );
}

/** The keyboard goes on where the questions begin, also when the button that led here is now disabled. */
function focusFirstAnswer(page: HTMLElement | null) {
  // Runs as the ref of the main element. That element is keyed by page, so each page mounts a new
  // one and focus moves again; on unmount the ref gets null and nothing happens.
  const first = page?.querySelector('input');
  // In a radio group the checked option takes the focus, so coming back to an answered page lands
  // on the answer. With none checked, the first radio gets it.
  const chosen = first?.type === 'radio' ? first.closest('fieldset')?.querySelector<HTMLElement>(':checked') : null;
  (chosen ?? first)?.focus({ preventScroll: true });
}

function Questions({ wizard }: { wizard: Onboarding }) {
  const { t } = useTranslation();
  const { page, answers, answer, isAnswered, isLastPage, isSaving, goOn } = wizard;
  const Page = PAGES[page];
  // Enter in a field submits the form just like the button does, and a disabled submit button
  // stops both. While saving, the questions are inert so that the answers can't change under the
  // save.
  return (
    <form
      className={styles.pane}
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and reload the application.
        event.preventDefault();
        swallowSecondTap();
        goOn();
      }}
    >
      <main key={page} ref={focusFirstAnswer} className={styles.scroller} inert={isSaving}>
        <div className={styles.page}>
          <Page answers={answers} answer={answer} />
        </div>
      </main>
      <footer className={styles.footer}>
        <Button type="submit" large disabled={!isAnswered} busy={isSaving} className={styles.onward}>
          {t(isLastPage ? 'onboarding.finish' : 'onboarding.continue')}
          <AppIcon icon="ArrowRight" size={20} />
        </Button>
      </footer>
    </form>
  );
}

/** Four pages of questions for the owner of a new account, then the way into the application. */
export default function OnboardingScreen() {
  const { t } = useTranslation();
  const { userId, storeName, email, password } = useRoute<RouteProp<Pick<RouteParams, 'OnboardingScreen'>>>().params;
  const wizard = useOnboarding({ userId, storeName });
  // A name of nothing but spaces counts as missing and is replaced by a general wording for
  // display; the wizard itself gets the name untrimmed.
  const store = storeName.trim() || t('onboarding.yourStore');
  // The success page receives the email as the username, along with the password from the route.
  if (wizard.isDone) return <SuccessPage store={store} credentials={{ username: email, password }} />;
  return (
    <div className={styles.wizard}>
      <Rail wizard={wizard} store={store} />
      <Questions wizard={wizard} />
    </div>
  );
}
