import type { DatabaseReader } from '@/core/database';
import { SET_NEW_LOGIN, SET_OUTLET, SET_POSID } from '@/core/store';
import type { Terminal } from '@/core/terminal';

// Which outlet and which of the company's terminals this desk is.

type Desk = Pick<Terminal, 'db' | 'store'>;

export const outletChoices = (db: DatabaseReader) =>
  db.query('OutletV2').sort('outlet_intId').select(['name', 'isEnableOperator', 'isEnableAttendance']);

export const posChoices = (db: DatabaseReader) => db.query('PosDetailsV2').sort('POSID').select(['POSID', 'POSTitle']);

const selectOutlet = ({ id, name }: { id: string; name: string }) =>
  SET_OUTLET({ selectedOutlet_id: id, selectedOutlet_name: name });

const selectPos = ({ POSID, POSTitle }: { POSID: string; POSTitle: string }) =>
  SET_POSID({ isSelected_POSID: POSID, isSelected_POSTitle: POSTitle });

/** Another outlet needs a first sync of its own, so offline it is refused with a banner. */
export function chooseOutlet({ db, store, backend }: Desk & Pick<Terminal, 'backend'>, outletId: string): void {
  const outlet = db.get('OutletV2', outletId);
  if (!outlet) return;
  if (outletId !== store.getState().generalSetting.selectedOutlet_id) {
    if (!backend.requireOnline()) return;
    // First, so that the background sync leaves the new outlet's pull to the first sync.
    store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
  }
  store.dispatch(selectOutlet(outlet));
}

export function choosePos({ db, store }: Desk, posId: string): void {
  const pos = posChoices(db).where('POSID == $0', posId).first();
  if (pos) store.dispatch(selectPos(pos));
}

/** Falls back on the first outlet and the first terminal where the selected one is not in its list. */
export function chooseMissing({ db, store }: Desk): void {
  const { selectedOutlet_id, isSelected_POSID } = store.getState().generalSetting;
  const [outlets, terminals] = [outletChoices(db).all(), posChoices(db).all()];
  if (outlets[0] && !outlets.some(({ id }) => id === selectedOutlet_id)) store.dispatch(selectOutlet(outlets[0]));
  if (terminals[0] && !terminals.some(({ POSID }) => POSID === isSelected_POSID)) {
    store.dispatch(selectPos(terminals[0]));
  }
}
