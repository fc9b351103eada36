import type { DatabaseReader } from '@/core/database';
import { ALL_CATEGORY_ITEM_THRESHOLD } from '@/core/memory';
import { UPDATE_CATEGORY_FILTER, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import { type CategoryEntry, categoryEntries } from '../rules/categoryBar';

type Menu = Pick<Terminal, 'db' | 'store'>;

export function visibleCategories(db: DatabaseReader) {
  return db.query('CategoryV2').where('isVisible == true').sort('categorySortingNo');
}

/** The outlet's items, up to one more than "All" may list: a large menu need not be counted. */
export function firstOutletItems(db: DatabaseReader, outletId: string) {
  const items = db.query('ItemV2');
  const own = outletId ? items.where('assignedOutletId.@count == 0 || ANY assignedOutletId == $0', outletId) : items;
  return own.slice(0, ALL_CATEGORY_ITEM_THRESHOLD + 1);
}

export const isSmallMenu = (itemCount: number) => itemCount > 0 && itemCount <= ALL_CATEGORY_ITEM_THRESHOLD;

export function selectCategory({ store }: Menu, { id, categoryNo, titleName }: CategoryEntry): void {
  const selection = { selectedCategoryId: id, selectedCategoryNo: categoryNo, selectedCategoryTitleName: titleName };
  store.dispatch(UPDATE_CATEGORY_FILTER(selection));
}

/**
 * Selects the bar's first entry now and whenever the search text changes: before the menu renders, which would else
 * draw the search within the old category first. Returns the stop.
 */
export function startCategoryChoice(terminal: Menu, showAllCategory: boolean): () => void {
  const { db, store } = terminal;
  function choose(search: string) {
    const [first] = categoryEntries(
      visibleCategories(db).all(),
      showAllCategory || search !== '',
      i18n.t('category.all'),
    );
    if (first) selectCategory(terminal, first);
  }
  choose(store.getState().searchFilter.searchItemFilterInput);
  return watchStore(store, (state) => state.searchFilter.searchItemFilterInput, choose);
}
