import type { Database } from '@/core/database';
import { onAppActiveChange } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import { REMOVE_PUNCHES, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { syncStaffPunches } from '@/sync/operations/punches/punchUpload';
import type { PinRefusal } from '../rules/loginRefusals';
import type { PunchType, StaffPunchRecord } from '../rules/staffPunches';
import { findOperatorByPin } from './operatorByPin';

type TimeClock = Pick<Terminal, 'db' | 'store' | 'backend' | 'now'>;

type PunchResult = { ok: true; punch: StaffPunchRecord } | { ok: false; reason: PinRefusal };

const RETRY_INTERVAL_MS = 60_000;

/** A punch whose id is stored already is ignored. */
export function storeStaffPunch(db: Database, punch: StaffPunchRecord): void {
  if (db.get('StaffTimePunchV2', punch.id)) return;
  const { companySchema = '', ownedUserId = '', operatorId = '', operatorName = '', outletId = '', posId = '' } = punch;
  const texts = { companySchema, ownedUserId, operatorId, operatorName, outletId, posId };
  const { id, punchType, punchedAt } = punch;
  db.write((tx) => tx.create('StaffTimePunchV2', { ...texts, id, punchType, punchedAt: new Date(punchedAt) }));
}

/** Records a punch for the owner of the PIN at the selected outlet and terminal, and starts its upload. */
export function clockPunch(terminal: TimeClock, pin: string, punchType: PunchType): PunchResult {
  const { outletAuth, generalSetting } = terminal.store.getState();
  const found = findOperatorByPin(terminal.db.query('OperatorV2').all(), pin, generalSetting.selectedOutlet_id);
  if (!found.ok) return found;
  const punch: StaffPunchRecord = {
    id: crypto.randomUUID(),
    companySchema: outletAuth.companySchema,
    ownedUserId: outletAuth.userId.trim(),
    operatorId: found.operator.id,
    operatorName: found.operator.operatorName,
    outletId: generalSetting.selectedOutlet_id,
    punchType,
    punchedAt: terminal.now().toISOString(),
    posId: generalSetting.isSelected_POSID,
  };
  storeStaffPunch(terminal.db, punch);
  void syncStaffPunches(terminal);
  return { ok: true, punch };
}

/** Punches that the store still holds move into the database. One that cannot be stored stays where it is. */
function adoptPendingPunches({ db, store }: TimeClock): void {
  for (const punch of store.getState().attendance.pending) {
    try {
      storeStaffPunch(db, punch);
      store.dispatch(REMOVE_PUNCHES([punch.id]));
    } catch (error) {
      console.error('[attendance] a queued punch could not be stored:', error);
    }
  }
}

/** Uploads punches whenever there is a new chance that it works, and every minute while any are waiting. */
export function startPunchUpload(terminal: TimeClock): () => void {
  const { db, store, backend } = terminal;
  const upload = () => void syncStaffPunches(terminal);
  const waiting = db.query('StaffTimePunchV2').liveCount();
  let retry: ReturnType<typeof setInterval> | undefined;

  function restartRetries() {
    clearInterval(retry);
    if (waiting.current() > 0) retry = setInterval(upload, RETRY_INTERVAL_MS);
  }

  adoptPendingPunches(terminal);
  restartRetries();
  upload();
  return stopAll(
    waiting.subscribe(restartRetries),
    watchStore(store, (state) => state.outletAuth.userId, upload),
    backend.onOnlineChange(upload),
    backend.onAuthEvent((event) => (event === 'SIGNED_IN' || event === 'TOKEN_REFRESHED') && upload()),
    onAppActiveChange((isActive) => isActive && upload()),
    () => clearInterval(retry),
  );
}
