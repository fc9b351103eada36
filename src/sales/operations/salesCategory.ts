import { MINUTE_MS } from '@/core/durations';
import { showNotice } from '@/core/notices';
import { SET_SALES_CATEGORY } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';

/**
 * Selects the first sales category while none was chosen, or the chosen one is gone, which staff are told. A line's taxes
 * come from its category, so one that the company does not have would sell everything untaxed.
 */
export function startSalesCategoryChoice({ db, store }: Pick<Terminal, 'db' | 'store'>): () => void {
  const categories = db.query('SalesCategoryV2').sort('categoryID').select(['categoryName']);
  function choose() {
    const { salesCategoryId, salesCategoryName } = store.getState().generalState;
    const first = categories.first();
    if (!first || (salesCategoryName && db.get('SalesCategoryV2', salesCategoryId))) return;
    store.dispatch(SET_SALES_CATEGORY({ salesCategoryId: first.categoryID, salesCategoryName: first.categoryName }));
    if (!salesCategoryName) return;
    const title = i18n.t('notifier.salesCategoryGone', { gone: salesCategoryName, chosen: first.categoryName });
    showNotice({ title, alertType: 'warn', duration: MINUTE_MS });
  }
  choose();
  return categories.watch(choose);
}
