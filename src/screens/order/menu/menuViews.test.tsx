// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react';
import { createTestTerminal } from '@tests/support/terminal';
import { expect, test } from 'vitest';
import { TerminalProvider } from '@/core/TerminalProvider';
import { startCategoryChoice } from '@/ordering/operations/categoryChoice';
import { i18n } from '@/resources/texts';
import { MenuHeading } from './menuViews';

// The heading stays mounted throughout, so the new text has to come from rendering again and not
// from a fresh start.
test('the heading "All" follows a change of language', async () => {
  const terminal = await createTestTerminal();
  startCategoryChoice(terminal, true)();
  render(
    <TerminalProvider terminal={terminal}>
      <MenuHeading />
    </TerminalProvider>,
  );
  // act waits for the language change and the rendering it causes, so the expectation below sees
  // the settled text.
  await act(() => i18n.changeLanguage('ms'));
  expect(screen.getByRole('heading').textContent).toBe('Semua');
});
