// @vitest-environment happy-dom
import { BaseNavigationContainer } from '@react-navigation/core';
import { render } from '@testing-library/react';
import { openTestTill, setUpCafe } from '@tests/support/cafe';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, onTestFinished, test } from 'vitest';
import { type RouteDefinition, Stack } from '@/core/navigation';
import { SET_PRINTING_LANGUAGE } from '@/core/store';
import { TerminalProvider } from '@/core/TerminalProvider';
import { i18n } from '@/resources/texts';
import { useTillReport } from './useTillReport';

// Only the printing language is changed, so a report that used one format for both screen and
// paper would fail one of the two expectations.
test('the paper of a report speaks the language of receipts, whatever the screen speaks', async () => {
  const terminal = await createTestTerminal();
  setUpCafe(terminal);
  terminal.store.dispatch(SET_PRINTING_LANGUAGE({ printingLanguage: 'ms' }));
  const session = terminal.db.get('TillSessionV2', openTestTill(terminal))!;
  // The titles and subjects are rendered as plain strings with a prefix, which tells in the joined
  // text which side each came from.
  function Report() {
    const { sections, printData } = useTillReport(session, { blind: false });
    return [...sections.map(({ title }) => `screen ${title}`), ...printData.map(({ subject }) => `paper ${subject}`)];
  }
  // The report has to be a screen inside a navigator, because useTillEntries asks whether its
  // screen is focused.
  const routes: RouteDefinition[] = [{ name: 'EmptyTillScreen', component: Report }];
  const { container, unmount } = render(
    <TerminalProvider terminal={terminal}>
      <BaseNavigationContainer>
        <Stack routes={routes} />
      </BaseNavigationContainer>
    </TerminalProvider>,
  );
  // Registered before the expectations, so the tree is unmounted even if one of them fails.
  onTestFinished(unmount);
  // getFixedT reads a text in a given language without switching the current one.
  const heading = (language: string) => i18n.getFixedT(language)('till.sales');
  expect(container.textContent).toContain(`screen ${heading('en')}`);
  expect(container.textContent).toContain(`paper ${heading('ms')}`);
});
