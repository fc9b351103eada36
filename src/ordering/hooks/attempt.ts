import { showNotice } from '@/core/notices';
import { i18n } from '@/resources/texts';
import { wordRefusal } from '@/sales/rules/wordRefusal';

/** Runs what a press asks for. A refusal ends it and becomes a banner. */
export function attempt(work: () => void): void {
  try {
    work();
  } catch (error) {
    showNotice({ title: wordRefusal(error, i18n.t), alertType: 'error' });
  }
}
