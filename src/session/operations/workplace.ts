import type { DatabaseReader } from '@/core/database';
import { SET_NEW_LOGIN, SET_OUTLET, SET_POSID } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { storeOutletSettings } from '@/sync/operations/masterData/masterTables';

// Which outlet and which of the company's terminals this desk is.

type Desk = Pick<Terminal, 'db' | 'store'>;

export const outletChoices = (db: DatabaseReader) =>
  db.query('OutletV2').sort('outlet_intId').select(['name', 'isEnableOperator', 'isEnableAttendance']);

export const posChoices = (db: DatabaseReader) => db.query('PosDetailsV2').sort('POSID').select(['POSID', 'POSTitle']);

const selectOutlet = ({ id, name }: { id: string; name: string }) =>
  SET_OUTLET({ selectedOutlet_id: id, selectedOutlet_name: name });

const selectPos = ({ POSID, POSTitle }: { POSID: string; POSTitle: string }) =>
  SET_POSID({ isSelected_POSID: POSID, isSelected_POSTitle: POSTitle });

/** The database knows which outlets are complete; the store's file may be outdated. */
export function updateFirstSyncDue(
  { db, store }: Desk,
  outletId = store.getState().generalSetting.selectedOutlet_id,
): void {
  const newLogin = !db.get('SyncedOutlet', outletId);
  if (newLogin !== store.getState().outletAuth.newLogin) store.dispatch(SET_NEW_LOGIN({ newLogin }));
}

/** An outlet that was never here needs a first sync, so offline it is refused with a banner. */
export function chooseOutlet({ db, store, backend }: Desk & Pick<Terminal, 'backend'>, outletId: string): void {
  const outlet = db.get('OutletV2', outletId);
  if (!outlet) return;
  if (outletId !== store.getState().generalSetting.selectedOutlet_id) {
    if (!db.get('SyncedOutlet', outletId) && !backend.requireOnline()) return;
    // First, so that the background sync leaves a new outlet's pull to the first sync.
    updateFirstSyncDue({ db, store }, outletId);
    storeOutletSettings(store, outlet);
  }
  store.dispatch(selectOutlet(outlet));
}

export function choosePos({ db, store }: Desk, posId: string): void {
  const pos = posChoices(db).where('POSID == $0', posId).first();
  if (pos) store.dispatch(selectPos(pos));
}

/** Where the selected outlet or terminal is not in its list: those of the last sale here, else the first ones. */
export function chooseMissing({ db, store }: Desk): void {
  const { selectedOutlet_id, isSelected_POSID } = store.getState().generalSetting;
  const [outlets, terminals] = [outletChoices(db).all(), posChoices(db).all()];
  const [last] = db.query('TransactionV2').where('wasSoldHere == true').sort('endDatetime', 'desc').slice(0, 1).all();
  const outlet =
    outlets.find(({ id }) => id === last?.outletId) ??
    outlets.find(({ id }) => db.get('SyncedOutlet', id)) ??
    outlets[0];
  if (outlet && !outlets.some(({ id }) => id === selectedOutlet_id)) {
    updateFirstSyncDue({ db, store }, outlet.id);
    store.dispatch(selectOutlet(outlet));
  }
  const pos = terminals.find(({ POSID }) => POSID === last?.posId) ?? terminals[0];
  if (pos && !terminals.some(({ POSID }) => POSID === isSelected_POSID)) store.dispatch(selectPos(pos));
}
