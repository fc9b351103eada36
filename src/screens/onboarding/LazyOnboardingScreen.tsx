import { lazy, Suspense } from 'react';
import { Spinner } from '@/components/indicators';
import { EmptyState } from '@/components/surfaces';

const OnboardingScreen = lazy(() => import('./OnboardingScreen'));

/** A terminal sees the wizard once in its life, so no start pays for it. */
export function LazyOnboardingScreen() {
  return (
    <Suspense fallback={<EmptyState icon={<Spinner size={40} />} title="" />}>
      <OnboardingScreen />
    </Suspense>
  );
}
