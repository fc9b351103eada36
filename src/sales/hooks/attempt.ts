import { showNotice } from '@/core/notices';
import { i18n, type TextKey } from '@/resources/texts';
import { wordRefusal } from '../rules/wordRefusal';

/** `fallback` words what is no refusal of the sales engine. */
export function showSalesRefusal(error: unknown, fallback?: TextKey): void {
  showNotice({ title: wordRefusal(error, i18n.t, fallback), alertType: 'error' });
}

/** Runs what a press asks for. A refusal ends it and becomes a banner. */
export function attempt(work: () => void): void {
  try {
    work();
  } catch (error) {
    showSalesRefusal(error);
  }
}
