/*
 * Runs an after-sale operation and turns its outcome into true or false, with an error banner for
 * both ways of failing: a returned refusal and a thrown error.
 */
import { showNotice } from '@/core/notices';
import { i18n, type TextKey } from '@/resources/texts';
import { wordRefusal } from '@/sales/rules/wordRefusal';
import type { AfterSaleRefusal } from '../rules/billActions';

/**
 * Being a Record over the refusals, this does not compile until a new one has its text.
 */
const REFUSAL_TEXTS: Record<AfterSaleRefusal, TextKey> = {
  noRight: 'transaction.noRight',
  otherOutlet: 'transaction.otherOutlet',
  otherTill: 'transaction.notCorrectable',
  tillLocked: 'till.openTillFirst',
  notPaid: 'transaction.notPaid',
  partMissing: 'refusal.partMissing',
  notCorrectable: 'transaction.notCorrectable',
};

/** Says whether it was done. If not, a banner has said why. */
export function carryOut(work: () => AfterSaleRefusal | undefined): boolean {
  try {
    const refusal = work();
    if (refusal) showNotice({ title: i18n.t(REFUSAL_TEXTS[refusal]), alertType: 'error' });
    return !refusal;
  } catch (error) {
    console.error('The bill was not changed:', error);
    showNotice({
      title: i18n.t('transaction.notChanged'),
      description: wordRefusal(error, i18n.t),
      alertType: 'error',
    });
    return false;
  }
}
