/*
 * Replays scripts of events through `reduceSchedule` and checks which commands come out. A word
 * names an event, the words behind its arrows are the commands it must give, and a bare number
 * lets that many seconds pass on a simulated clock. `play` cuts off the expected commands, feeds
 * the events in turn to one schedule and writes the script anew with the real commands, so a
 * single string is both input and expectation.
 */
import { expect, it } from 'vitest';
import { initialSchedule, reduceSchedule, type SyncEvent } from './syncSchedule';

const account = (key: string, outletId: string, newLogin = false): SyncEvent => ({
  type: 'account',
  account: { key, outletId, newLogin },
});

const EVENTS: Record<string, (at: number) => SyncEvent> = {
  signedIn: () => account('owner', 'A'),
  signedOut: () => account('', '', true),
  newLogin: () => account('owner', 'A', true),
  outletB: () => account('owner', 'B'),
  outletBByHand: () => account('owner', 'B', true),
  online: (at) => ({ type: 'network', isOnline: true, at }),
  offline: (at) => ({ type: 'network', isOnline: false, at }),
  shown: (at) => ({ type: 'foreground', isActive: true, at }),
  hidden: (at) => ({ type: 'foreground', isActive: false, at }),
  socketBack: () => ({ type: 'realtimeConnected' }),
  restored: () => ({ type: 'sessionRestored' }),
  minute: () => ({ type: 'minutePassed' }),
  end: () => ({ type: 'runEnded' }),
};

/** Plays the events, where a number lets that many seconds pass, and puts each command behind its event. */
function play(script: string): string {
  // The network is still unknown at the start, so no command can come before the first `online`.
  let [schedule, now] = [initialSchedule(true), 0];
  const words = script.split(' ').map((word) => word.split('→')[0]!);
  return words
    .map((word) => {
      // A word that is no number gives NaN and adds nothing. In `offline minute 299 online` the
      // outage therefore lasts 299 seconds, as `minute` is an event and doesn't move the clock.
      now += 1000 * (Number(word) || 0);
      if (Number(word)) return word;
      // A misspelled event is not in the table, so the call throws instead of passing as a step
      // without commands.
      const step = reduceSchedule(schedule, EVENTS[word]!(now));
      schedule = step.schedule;
      return [word, ...step.commands].join('→');
    })
    .join(' ');
}

/**
 * The `end` matters: no run starts while another is under way, so the scripts that build on this
 * begin idle.
 */
const STARTED = 'signedIn online→initial end';

// The limits differ by a hair. An outage is long from 300 seconds on, an absence only beyond 300,
// hence `offline 300` but `hidden 301`.
it.each([
  ['nothing before the network is known', 'signedIn minute socketBack online→initial'],
  ['a start offline runs once the network comes, however soon', 'signedIn offline 5 online→initial'],
  ['nothing while signed out', 'online minute offline 600 online hidden 600 shown socketBack'],
  ['a new sign-in waits for its first sync', 'online newLogin minute offline 600 online restored signedIn→initial end'],
  ['each sign-in has its first run', `${STARTED} signedOut newLogin signedIn→initial`],
  ['a short outage', `${STARTED} offline minute 299 online→push→pullBackOffice`],
  ['a long outage', `${STARTED} offline 300 online→reconnect end`],
  ['an outage that only the socket noticed', `${STARTED} socketBack→push→pullBackOffice`],
  ['a run that an outage cut is repeated', 'signedIn online→initial offline end 5 online→initial end'],
  ['also when it outlasts the outage', 'signedIn online→initial offline online end→initial end'],
  ['a short absence', `${STARTED} hidden 300 shown`],
  ['a long absence', `${STARTED} hidden 301 shown→resume end`],
  ['a return while offline', `${STARTED} hidden 400 offline shown online→push→pullBackOffice`],
  ['a return during a run', 'signedIn hidden online→initial 400 shown end'],
  ['a push every minute, also during a run', 'signedIn online→initial minute→push end minute→push'],
  ['an outlet switch', `${STARTED} outletB→outletSwitch end`],
  ['a switch ends the run under way, so it is pulled afterwards', 'signedIn online→initial outletB end→outletSwitch'],
  ['a switch while offline', `${STARTED} offline outletB 600 online→push→outletSwitch end`],
  ['the first sync counts as the pull of a switch', `${STARTED} outletBByHand outletB minute→push`],
  ['a restored session', `${STARTED} restored→reconnect restored end→reconnect end`],
])('%s', (_, script) => {
  expect(play(script)).toBe(script);
});
