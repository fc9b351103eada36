import { useEffect, useMemo } from 'react';
import { SET_RESORT_ITEMS_LIST, SET_UPDATE_RESORT_ITEMS_LIST, useAppDispatch, useAppSelector } from '@/core/store';
import { afterDrop, inCustomOrder } from '../rules/customOrder';

const entriesOf = (ids: readonly string[]) => ids.map((id) => ({ id }));

/**
 * The selected category in the operator's own order. Once shown, its items keep their places, and new ones come last.
 * What a search finds is never stored, and has no `drop`.
 */
export function useCustomOrder(listedIds: readonly string[] | undefined) {
  const dispatch = useAppDispatch();
  const categoryNo = useAppSelector((state) => state.categoryFilter.selectedCategoryNo);
  const stored = useAppSelector((state) => state.resortItem.items[categoryNo]);
  const isWholeCategory = useAppSelector(
    ({ categoryFilter, searchFilter }) =>
      categoryFilter.selectedCategoryId !== '' && !searchFilter.searchItemFilterInput,
  );
  const itemIds = useMemo(() => listedIds && inCustomOrder(listedIds, stored), [listedIds, stored]);

  useEffect(() => {
    if (listedIds && isWholeCategory)
      dispatch(SET_UPDATE_RESORT_ITEMS_LIST({ categoryNo, items: entriesOf(listedIds) }));
  }, [dispatch, listedIds, isWholeCategory, categoryNo]);

  function drop(movedId: string, targetId: string) {
    const moved = afterDrop(itemIds ?? [], movedId, targetId);
    if (moved) dispatch(SET_RESORT_ITEMS_LIST({ categoryNo, items: entriesOf(moved) }));
  }

  return { itemIds, drop: isWholeCategory ? drop : undefined };
}
