import { useEffect, useMemo, useState } from 'react';
import { useDatabase } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { listedItems, watchMenuRanking } from '../operations/menuRanking';
import { listedIds, type MenuEntry, rankItems } from '../rules/menuOrder';

/**
 * What the menu lists for the selected category and the search text, in its order. Until a large catalogue has been
 * ranked, one category is sorted on the spot and a list across all of them is undefined.
 */
export function useMenuItemIds(): readonly string[] | undefined {
  const db = useDatabase();
  const arrangement = useAppSelector((state) => state.generalSetting.itemsArrangementType);
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const categoryNo = useAppSelector((state) => state.categoryFilter.selectedCategoryNo);
  const search = useAppSelector((state) => state.searchFilter.searchItemFilterInput);
  const [ranked, setRanked] = useState<readonly MenuEntry[]>();
  useEffect(() => watchMenuRanking(db, arrangement, setRanked), [db, arrangement]);

  return useMemo(() => {
    if (!ranked && categoryNo === 0) return undefined;
    const entries = ranked ?? rankItems(listedItems(db).where('categoryNo == $0', categoryNo).all(), arrangement);
    return listedIds(entries, { outletId, categoryNo, search });
  }, [db, ranked, arrangement, outletId, categoryNo, search]);
}
