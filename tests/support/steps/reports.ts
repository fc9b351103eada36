import type { Locator, Page } from 'playwright-core';
import { tap } from './anyScreen';
import { tapCard } from './till';

/** Taps a card of the Reports tab and gives its report, once that is worked out. */
export async function openReport(page: Page, card: string, title = card): Promise<Locator> {
  await tapCard(page, card);
  const report = page.getByRole('region', { name: title, exact: true });
  await report.and(page.locator('[aria-busy=false]')).waitFor();
  return report;
}

/** Its tiles and rows, each as one text: "Rice | 4 | MYR 48.00". */
export function figuresOf(report: Locator): Promise<string[]> {
  return report
    .locator('dl > div, li')
    .evaluateAll((rows) =>
      rows.map((row) =>
        [...row.children].flatMap(({ textContent }) => textContent.replace(/\s/g, ' ') || []).join(' | '),
      ),
    );
}

export async function printReport(report: Locator): Promise<void> {
  await tap(report, 'Print');
  await tap(report.page().getByRole('dialog'), 'Back');
}
