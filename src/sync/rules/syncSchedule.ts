/** When the background sync does what: events in, commands out. */

export type Trigger = 'initial' | 'resume' | 'reconnect' | 'outletSwitch';

export interface Account {
  /** Tells accounts apart; "" while none is signed in. */
  key: string;
  outletId: string;
  /** The first sync's screen has the say until it is left. */
  newLogin: boolean;
}

export type SyncEvent =
  | { type: 'account'; account: Account }
  | { type: 'network'; isOnline: boolean; at: number }
  | { type: 'foreground'; isActive: boolean; at: number }
  | { type: 'realtimeConnected' | 'sessionRestored' | 'minutePassed' | 'runEnded' };

/** A trigger stands for its run. */
export type SyncCommand = Trigger | 'push' | 'pullBackOffice';

interface Schedule {
  account: Account;
  /** Null until it is known. */
  isOnline: boolean | null;
  offlineSince: number | null;
  isActive: boolean;
  backgroundSince: number | null;
  running: Trigger | null;
  /** The run that starts as soon as one can. */
  due: Trigger | null;
}

interface Step {
  schedule: Schedule;
  commands: SyncCommand[];
}

const LONG_ABSENCE_MS = 300_000;
const CATCH_UP: SyncCommand[] = ['push', 'pullBackOffice'];

export function initialSchedule(isActive: boolean): Schedule {
  const account = { key: '', outletId: '', newLogin: false };
  return { account, isOnline: null, offlineSince: null, isActive, backgroundSince: null, running: null, due: null };
}

const mayWork = ({ account, isOnline }: Schedule) => isOnline === true && account.key !== '' && !account.newLogin;

/** A run that is already owed covers a later reason for one. */
const owe = (schedule: Schedule, trigger: Trigger): Schedule => ({ ...schedule, due: schedule.due ?? trigger });

function afterAccount(schedule: Schedule, account: Account): Schedule {
  const next = { ...schedule, account };
  if (account.key !== schedule.account.key) return { ...next, due: 'initial' };
  // The first sync pushes and pulls everything for the outlet then selected.
  if (account.newLogin) return { ...next, due: next.due === 'initial' ? 'initial' : null };
  return account.outletId === schedule.account.outletId ? next : owe(next, 'outletSwitch');
}

function afterNetwork(schedule: Schedule, isOnline: boolean, at: number): Step {
  const { offlineSince, running } = schedule;
  const next = { ...schedule, isOnline, offlineSince: isOnline ? null : (offlineSince ?? at) };
  // What a run still had to do fails now, so it is owed again.
  if (!isOnline) return { schedule: running ? owe(next, running) : next, commands: [] };
  if (offlineSince === null || !mayWork(next)) return { schedule: next, commands: [] };
  const back = at - offlineSince >= LONG_ABSENCE_MS ? owe(next, 'reconnect') : next;
  // Every outage ends with a push, and of all runs only that of an outlet switch has none.
  if (back.due) return { schedule: back, commands: back.due === 'outletSwitch' ? ['push'] : [] };
  return { schedule: back, commands: CATCH_UP };
}

function afterForeground(schedule: Schedule, isActive: boolean, at: number): Schedule {
  if (isActive === schedule.isActive) return schedule;
  const next = { ...schedule, isActive, backgroundSince: isActive ? null : at };
  const wasAwayLong = schedule.backgroundSince === null || at - schedule.backgroundSince > LONG_ABSENCE_MS;
  return isActive && wasAwayLong && mayWork(next) && !next.running ? owe(next, 'resume') : next;
}

function apply(schedule: Schedule, event: SyncEvent): Step {
  const quietly = (next: Schedule): Step => ({ schedule: next, commands: [] });
  switch (event.type) {
    case 'account':
      return quietly(afterAccount(schedule, event.account));
    case 'network':
      return afterNetwork(schedule, event.isOnline, event.at);
    case 'foreground':
      return quietly(afterForeground(schedule, event.isActive, event.at));
    case 'sessionRestored':
      return quietly(schedule.account.newLogin ? schedule : owe(schedule, 'reconnect'));
    case 'realtimeConnected':
      return { schedule, commands: mayWork(schedule) && schedule.running !== 'initial' ? CATCH_UP : [] };
    case 'minutePassed':
      return { schedule, commands: mayWork(schedule) ? ['push'] : [] };
    case 'runEnded':
      return quietly({ ...schedule, running: null });
  }
}

/** Whoever starts a run reports its end with "runEnded"; no other starts before that. */
export function reduceSchedule(before: Schedule, event: SyncEvent): Step {
  const { schedule, commands } = apply(before, event);
  if (!schedule.due || schedule.running || !mayWork(schedule)) return { schedule, commands };
  return { schedule: { ...schedule, running: schedule.due, due: null }, commands: [...commands, schedule.due] };
}
