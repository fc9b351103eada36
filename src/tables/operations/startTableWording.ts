/*
 * Follows the outlet selected in the store. Whenever that selection or the outlet's stored wording
 * changes, the wording is parsed, saved to the store (as null if it is the default) and worked
 * into the texts. The watch on the store lasts until the returned function is called, while the
 * watch on the outlet's record is replaced at each switch.
 */
import { SET_ACTIVE_TABLE_WORDING } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { rewordTexts } from '@/resources/texts';
import { isDefaultTableWording, parseTableWording } from '../rules/parseTableWording';
import { tableRewordings } from '../rules/tableRewordings';

/** Keeps the store's active wording and the texts that name the table in line with the selected outlet. */
export function startTableWording({ db, store }: Pick<Terminal, 'db' | 'store'>): () => void {
  let outletId: string | undefined;
  let stopWatchingOutlet: (() => void) | undefined;

  function apply() {
    const wording = parseTableWording(db.get('OutletV2', outletId)?.tableWording);
    const active = isDefaultTableWording(wording) ? null : wording;
    // Parsing builds a new object on each run, so the two are compared by content; an unchanged
    // wording causes no dispatch.
    if (JSON.stringify(active) !== JSON.stringify(store.getState().displaySettings.activeTableWording)) {
      store.dispatch(SET_ACTIVE_TABLE_WORDING(active));
    }
    rewordTexts(tableRewordings(wording));
  }

  function followSelectedOutlet() {
    const selectedId = store.getState().generalSetting.selectedOutlet_id;
    if (selectedId === outletId) return;
    outletId = selectedId;
    stopWatchingOutlet?.();
    stopWatchingOutlet = db.liveRecord('OutletV2', selectedId, ['tableWording']).subscribe(apply);
    apply();
  }

  const stopWatchingStore = store.subscribe(followSelectedOutlet);
  followSelectedOutlet();
  return () => {
    stopWatchingStore();
    stopWatchingOutlet?.();
  };
}
