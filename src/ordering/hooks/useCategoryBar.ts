/*
 * Feeds the category bar from the database and the store. One hook keeps a selection in the store
 * through an effect, the other reads it back and builds the entries to show. Both offer "All" for
 * a small menu or during a search, so the entry selected first is also the first one shown.
 */
import { useCallback, useEffect, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useCount, useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import {
  firstOutletItems,
  isSmallMenu,
  selectCategory,
  startCategoryChoice,
  visibleCategories,
} from '../operations/categoryChoice';
import { type CategoryEntry, categoryEntries } from '../rules/categoryBar';

function useShowAllCategory(): boolean {
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  return isSmallMenu(useCount((db) => firstOutletItems(db, outletId)));
}

export function useAutomaticCategory(): void {
  const terminal = useTerminal();
  const showAllCategory = useShowAllCategory();
  // The effect returns the stop, so a changed terminal or menu size ends the old watcher before a
  // new one starts.
  useEffect(() => startCategoryChoice(terminal, showAllCategory), [terminal, showAllCategory]);
}

export function useCategoryBar() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  const categories = useQuery(visibleCategories);
  const isSearching = useAppSelector((state) => state.searchFilter.searchItemFilterInput !== '');
  const offersAll = useShowAllCategory() || isSearching;
  const entries = useMemo(() => categoryEntries(categories, offersAll, t('category.all')), [categories, offersAll, t]);
  // Without a selection the first entry counts as selected, and without entries the id is ''.
  const selectedId = useAppSelector((state) => state.categoryFilter.selectedCategoryId) || (entries[0]?.id ?? '');
  const select = useCallback((entry: CategoryEntry) => selectCategory(terminal, entry), [terminal]);
  return { categories, entries, selectedId, isSearching, select };
}
