/*
 * Shows the two kinds of header inside a small working navigator, so that moving between them
 * behaves as in the app. The item screen carries the app header and a button that navigates to the
 * checkout screen, which carries the screen header with its confirmation texts. The switches that
 * alter the headers follow underneath.
 */
import { BaseNavigationContainer, NavigationIndependentTree, useNavigation } from '@react-navigation/core';
import { Button } from '@/components/buttons';
import { AppHeader, ScreenHeader } from '@/components/header';
import { EmptyState } from '@/components/surfaces';
import { type RouteDefinition, Stack } from '@/core/navigation';
import styles from '../gallery.module.css';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';
import { HeaderStates } from './FrameStates';

/**
 * Passed to AppHeader as a component, not as an element, so the header decides when to render it.
 */
function OpenOrders() {
  const sample = useSampleText();
  return <EmptyState icon="Receipt" title={sample('quickService.openOrdersEmpty')} />;
}

function ItemScreen() {
  const sample = useSampleText();
  // Resolves to the navigation of the Stack below, because this screen is rendered inside it.
  const navigation = useNavigation();
  return (
    <>
      <AppHeader OpenOrders={OpenOrders} />
      <Button className={styles.centre} onClick={() => navigation.navigate('CheckoutScreen')}>
        {sample('checkout.title')}
      </Button>
    </>
  );
}

function CheckoutScreen() {
  const sample = useSampleText();
  return (
    <ScreenHeader
      screenTitle={sample('checkout.title')}
      hasConfirmation
      confirmationHeader={sample('checkout.cancelConfirmation')}
      confirmationDesc={sample('checkout.cancelDiscountConfirmationDesc')}
    />
  );
}

/**
 * The names are what navigate looks up, so renaming CheckoutScreen here means changing the button
 * in ItemScreen too.
 */
const ROUTES: RouteDefinition<string>[] = [
  { name: 'ItemScreen', component: ItemScreen },
  { name: 'CheckoutScreen', component: CheckoutScreen },
];

/**
 * React Navigation refuses a container nested in another one unless NavigationIndependentTree cuts
 * the link. The cut also keeps the sample routes apart from those of the app.
 */
export function Headers() {
  return (
    <>
      <Specimen title="AppHeader, and ScreenHeader on the screen behind the button" onScreen>
        <div className={styles.window}>
          <NavigationIndependentTree>
            <BaseNavigationContainer>
              <Stack routes={ROUTES} />
            </BaseNavigationContainer>
          </NavigationIndependentTree>
        </div>
      </Specimen>
      <HeaderStates />
    </>
  );
}
