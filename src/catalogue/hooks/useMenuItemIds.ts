/*
 * Takes the ranking of the whole catalogue once there is one, and until then ranks a smaller set
 * during render. Either result goes through the same filter.
 */
import { useMemo, useSyncExternalStore } from 'react';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { menuRankingOf, rankOnTheSpot } from '../operations/menuRanking';
import { listedIds } from '../rules/menuOrder';

/** What the menu lists for the selected category and the search text, in its order. Undefined while it is worked out. */
export function useMenuItemIds(): readonly string[] | undefined {
  const { db } = useTerminal();
  const arrangement = useAppSelector((state) => state.generalSetting.itemsArrangementType);
  const outletId = useAppSelector((state) => state.generalSetting.selectedOutlet_id);
  const categoryNo = useAppSelector((state) => state.categoryFilter.selectedCategoryNo);
  const search = useAppSelector((state) => state.searchFilter.searchItemFilterInput);
  const { subscribe, read } = menuRankingOf({ db });
  const ranked = useSyncExternalStore(subscribe, read);

  return useMemo(() => {
    const filter = { outletId, categoryNo, search };
    // With category 0, a search that matches more than 1000 names gives undefined, and the list
    // waits for the full ranking.
    const entries = ranked ?? rankOnTheSpot(db, arrangement, filter);
    // `rankOnTheSpot` ignores the outlet, and with a category also the search, so its entries need
    // this filter too.
    return entries && listedIds(entries, filter);
  }, [db, ranked, arrangement, outletId, categoryNo, search]);
}
