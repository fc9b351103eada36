// @vitest-environment happy-dom
import {
  BaseNavigationContainer,
  CommonActions,
  createNavigationContainerRef,
  type NavigationAction,
  type NavigationProp,
  type ParamListBase,
  StackActions,
  useIsFocused,
  useNavigation,
  useRoute,
} from '@react-navigation/core';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { useEffect, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type RouteDefinition, Stack, Tabs } from '.';

/**
 * What a screen did, kept outside React so that a test can still read it while the screen is
 * frozen. `renders` stands still during a freeze, `ticks` goes on.
 */
interface Seen {
  renders: number;
  ticks: number;
  isFocused: boolean;
  navigation: NavigationProp<ParamListBase>;
}

let seen: Record<string, Seen>;

function Page() {
  const { name } = useRoute();
  const [shownTicks, setShownTicks] = useState(0);
  const navigation = useNavigation<NavigationProp<ParamListBase>>();
  const { renders = 0, ticks = 0 } = seen[name] ?? {};
  // Each render stores a new record and carries the ticks over. The interval below must therefore
  // look the record up at every tick; one held from an earlier render would be out of date.
  seen[name] = { renders: renders + 1, ticks, isFocused: useIsFocused(), navigation };
  useEffect(() => {
    const timer = setInterval(() => setShownTicks(++seen[name]!.ticks), 1000);
    return () => clearInterval(timer);
  }, [name]);
  return <p data-testid={name}>{shownTicks}</p>;
}

const page = (name: string): RouteDefinition<string> => ({ name, component: Page });
const settingsRoutes = ['Menu', 'Printers', 'About'].map(page);
const Settings = () => <Stack routes={settingsRoutes} />;
/**
 * The inner stack and its tab share one array, so the names that can be searched for from outside
 * are the ones the stack really has.
 */
const tabRoutes = [page('Order'), page('Reports'), { name: 'Settings', component: Settings, routes: settingsRoutes }];
const MainTabs = () => (
  <Tabs
    routes={tabRoutes}
    isAnimated={false}
    tabBar={(tabs) =>
      tabs.map(({ route, press }) => (
        <button key={route.name} type="button" onClick={press}>
          {route.name}
        </button>
      ))
    }
  />
);
const signedIn = [{ name: 'Main', component: MainTabs, routes: tabRoutes }, page('Checkout'), page('Split')];

const container = createNavigationContainerRef<ParamListBase>();
const app = (routes: RouteDefinition<string>[]) => (
  <BaseNavigationContainer ref={container}>
    <Stack routes={routes} />
  </BaseNavigationContainer>
);
const current = () => container.getCurrentRoute()?.name;
/**
 * Advances the fake clock inside `act`, so that state set by timers, such as the start of a
 * freeze, is rendered before the test goes on.
 */
const wait = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
const dispatch = (action: NavigationAction) => act(async () => container.dispatch(action));
const navigate = (name: string, params?: object) => dispatch(CommonActions.navigate(name, params));
const goBack = () => dispatch(CommonActions.goBack());
/**
 * Pages show only numbers, so a tab's name matches its button alone.
 */
const pressTab = (name: string) => act(async () => fireEvent.click(screen.getByText(name)));

beforeEach(() => {
  seen = {};
  vi.useFakeTimers();
});

// Unmounting comes first: the effects then clear their timers on the same fake clock that made
// them.
afterEach(() => {
  cleanup();
  vi.useRealTimers();
});

// The 500 ms outlast both the tab shift (150) and the stack slide (400), so the render count is
// taken once the screen is frozen. After 3500 ms in all, the interval has fired three times, and
// the last value appears as soon as the screen thaws.
test.each([
  ['another tab', () => pressTab('Reports')],
  ['a pushed screen', () => navigate('Checkout')],
])('under %s a screen learns of its blur and stops rendering, while its timers go on', async (_, cover) => {
  render(app(signedIn));
  expect(Object.keys(seen)).toEqual(['Order']);
  await cover();
  await wait(500);
  const { renders, isFocused } = seen.Order!;
  expect(isFocused).toBe(false);

  await wait(3000);
  expect(seen.Order).toMatchObject({ renders, ticks: 3 });

  await goBack();
  expect(seen.Order!.isFocused).toBe(true);
  expect(screen.getByTestId('Order').textContent).toBe('3');
});

// The visits run Order, Settings, Reports, Order. Two steps back lead to Reports and then to
// Settings, which still shows About rather than its first screen.
test('tabs keep their inner screen and go back through the visits', async () => {
  render(app(signedIn));
  await navigate('About');
  await pressTab('Reports');
  await wait(500);
  await pressTab('Order');
  await goBack();
  expect(current()).toBe('Reports');
  await goBack();
  expect(current()).toBe('About');
});

test('a listener can cancel a tab press', async () => {
  render(app(signedIn));
  // Order must lose the focus first, because pressing the focused tab dispatches nothing, with or
  // without a listener.
  await pressTab('Reports');
  const order = seen.Order!.navigation as NavigationProp<
    ParamListBase,
    string,
    undefined,
    never,
    object,
    { tabPress: { data: undefined; canPreventDefault: true } }
  >;
  order.addListener('tabPress', (event) => event.preventDefault());
  await pressTab('Order');
  expect(current()).toBe('Reports');
});

test('a screen is found by name from above the tabs, in a tab never shown, with a way back', async () => {
  render(app(signedIn));
  await navigate('Checkout');
  await wait(500);
  await navigate('Printers', { address: '10.0.0.7' });
  expect(container.getCurrentRoute()).toMatchObject({ name: 'Printers', params: { address: '10.0.0.7' } });
  // A single root route means that Checkout was taken off and the existing Main reused, not a
  // second Main pushed on top.
  expect(container.getRootState()?.routes).toHaveLength(1);
  await goBack();
  // Menu was never visited, yet it lies under Printers as the first screen of its stack.
  expect(current()).toBe('Menu');
});

// The second visit to Printers drops About from above the existing one. Had it pushed another,
// going back would show About instead of Menu.
test('navigating returns to a screen that is on the stack, also in a frozen tab', async () => {
  render(app(signedIn));
  for (const name of ['Printers', 'About', 'Order', 'Printers']) {
    await navigate(name);
    await wait(500);
    expect(current()).toBe(name);
  }
  await goBack();
  expect(current()).toBe('Menu');
});

test('a replaced screen stays under its successor while that slides in, a popped one on top while it slides out', async () => {
  // Lists the pages in document order, which decides what covers what. Frozen pages count too, as
  // this query ignores visibility.
  const drawn = () => screen.getAllByTestId(/./).map((page) => page.dataset.testid);
  render(app(signedIn));
  await navigate('Checkout');
  await dispatch(StackActions.replace('Split'));
  // The replaced card is inserted just before the last one. A popped card is appended at the end
  // instead, so further down Split still follows Order until its 400 ms are over.
  expect(drawn()).toEqual(['Order', 'Checkout', 'Split']);
  await wait(500);
  expect(drawn()).toEqual(['Order', 'Split']);
  await goBack();
  expect(drawn()).toEqual(['Order', 'Split']);
  await wait(500);
  expect(drawn()).toEqual(['Order']);
});

test('when the routes change, screens that lost theirs go at once and the stack starts anew', async () => {
  const { rerender } = render(app(signedIn));
  await navigate('Checkout');
  await act(async () => rerender(app([page('SignIn'), page('Onboarding')])));
  expect(current()).toBe('SignIn');
  // No time passes before this check: a card whose route name is gone gets no slide out, since it
  // must not render again.
  expect(screen.queryByTestId('Checkout')).toBeNull();
});

// Fails if the search by name keeps to the list of the first render, which held only SignIn.
test('a screen that came with a change of routes is found', async () => {
  const { rerender } = render(app([page('SignIn')]));
  await act(async () => rerender(app(signedIn)));
  await navigate('Checkout');
  expect(current()).toBe('Checkout');
});

test('a preloaded tab mounts unvisited and unfocused, and keeps its state for the first visit', async () => {
  const Preloading = () => (
    <Tabs routes={tabRoutes} preloadedRouteName="Reports" isAnimated={false} tabBar={() => null} />
  );
  render(app([{ name: 'Main', component: Preloading, routes: tabRoutes }]));
  expect(Object.keys(seen)).toEqual(['Order']);
  await wait(300);
  expect(Object.keys(seen)).toEqual(['Order', 'Reports']);
  expect(seen.Reports!.isFocused).toBe(false);

  // Reports mounted at some point in the first 300 ms, so by now it is between 2000 and 2300 ms
  // old and has ticked exactly twice.
  await wait(2000);
  await navigate('Reports');
  expect(screen.getByTestId('Reports').textContent).toBe('2');
});

test('a tab that keeps its layout is frozen all the same', async () => {
  const Keeping = () => <Tabs routes={tabRoutes} keepsLayout isAnimated={false} tabBar={() => null} />;
  render(app([{ name: 'Main', component: Keeping, routes: tabRoutes }]));
  await navigate('Reports');
  await wait(500);
  await wait(2000);
  const hidden = screen.getByTestId('Order');
  // The text stays at 0 although two ticks have passed, which proves the freeze; the missing
  // `display: none` proves that the layout was kept.
  expect([hidden.textContent, hidden.closest('[style*="display: none"]')]).toEqual(['0', null]);

  await navigate('Order');
  // The element found earlier shows the new count, so the page came back in the same DOM node and
  // was not mounted again.
  expect(hidden.textContent).toBe('2');
});
