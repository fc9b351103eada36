import { fetchUserCompany } from '@/core/backend';
import { isAppActive, onAppActiveChange } from '@/core/desktop';
import { showNotice } from '@/core/notices';
import { createSerialRunner } from '@/core/serialRunner';
import { stopAll } from '@/core/stopAll';
import { type RootState, SET_COMPANY_ID, SET_IS_SYNCING, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { i18n } from '@/resources/texts';
import { giveUpLinkedOrders } from '@/sales/operations/linkedOrders';
import {
  type Account,
  initialSchedule,
  reduceSchedule,
  type SyncCommand,
  type SyncEvent,
  type Trigger,
} from '../../rules/syncSchedule';
import { currentGeneration, type Generation } from '../foundations/generation';
import { logFailure, showSyncFailedNotice } from '../foundations/syncFailures';
import { syncItemsSupa } from '../masterData/itemPull';
import { handleSyncDataSupabase, handleSyncItemListSupabase, reconcileIfDue } from './fullPull';
import { hasUnsentData, tryPush } from './fullPush';
import { askIfSessionLost, onSessionRestored } from './sessionExpiry';
import { syncPromptsOf } from './syncPrompts';

const PUSH_INTERVAL_MS = 60_000;
/** However long a run takes, selling waits no longer than this. */
const BLOCKING_LIMIT_MS = 10_000;
/** So that the dialog of a short run does not just flash. */
const DIALOG_LINGER_MS = 1000;

function accountOf({ outletAuth, generalSetting }: RootState): Account {
  const { outletToken, companySchema, newLogin } = outletAuth;
  const key = outletToken && companySchema && `${outletToken}:${companySchema}`;
  return { key, outletId: generalSetting.selectedOutlet_id, newLogin };
}

/** The syncing flag and the loading dialog, which both keep people from selling. */
function createCurtain(terminal: Terminal) {
  let timers: ReturnType<typeof setTimeout>[] = [];
  const setLoading = (isLoading: boolean) => syncPromptsOf(terminal).set({ isLoading });

  function lift() {
    for (const timer of timers) clearTimeout(timer);
    terminal.store.dispatch(SET_IS_SYNCING(false));
    setLoading(false);
  }

  return {
    lift,
    lower(trigger: Trigger) {
      lift();
      terminal.store.dispatch(SET_IS_SYNCING(true));
      setLoading(trigger !== 'outletSwitch');
      timers = [setTimeout(lift, BLOCKING_LIMIT_MS)];
    },
    liftGently() {
      terminal.store.dispatch(SET_IS_SYNCING(false));
      timers.push(setTimeout(lift, DIALOG_LINGER_MS));
    },
  };
}

/** For a sign-in that stored no short id of the company. */
async function completeCompanyIds({ store, backend }: Terminal, generation: Generation): Promise<void> {
  const { companyShortId, userId } = store.getState().outletAuth;
  if (companyShortId || !userId) return;
  const company = (await fetchUserCompany(backend.supabaseClient, userId)).data?.companies;
  generation.assertCurrent();
  if (company) store.dispatch(SET_COMPANY_ID({ companyId: company.id, companyShortId: company.short_id ?? '' }));
}

/** Whether everything was pulled. Throws `StaleRunError`. */
async function syncData(terminal: Terminal, trigger: Trigger): Promise<boolean> {
  console.log(`[syncData] Triggered by: ${trigger}`);
  const generation = currentGeneration(terminal);
  const isSwitch = trigger === 'outletSwitch';
  if (await askIfSessionLost(terminal)) return false;
  if (!isSwitch) await tryPush(terminal);
  generation.assertCurrent();
  console.log('loading full data');
  let failures = '';
  const isComplete = await handleSyncDataSupabase(terminal, {
    recentTransactionsOnly: !isSwitch,
    newPicturesOnly: true,
    onState({ errorMsgSync = failures }) {
      failures = errorMsgSync;
    },
  });
  generation.assertCurrent();
  if (isComplete && trigger === 'initial') giveUpLinkedOrders(terminal);
  // The banner blames the connection, which would mislead beside the password prompt.
  if (!isComplete && !syncPromptsOf(terminal).get().isSessionExpired) showSyncFailedNotice(failures);
  if (isComplete && failures) showNotice({ title: i18n.t('notifier.rowsLeftOut'), alertType: 'warn' });
  await completeCompanyIds(terminal, generation);
  return isComplete;
}

/** Keeps a signed-in terminal current without being asked. `reduceSchedule` decides what happens when. */
export function startSyncManager(terminal: Terminal): () => void {
  const { store, backend } = terminal;
  const curtain = createCurtain(terminal);
  const [pushes, followUps, catchUps] = [createSerialRunner(), createSerialRunner(), createSerialRunner()];
  let schedule = initialSchedule(isAppActive());
  let isStopped = false;

  /** What a good run leaves for later, since nobody waits for it. */
  async function followUp(trigger: Trigger) {
    // Some pictures may have been replaced while the terminal was off. A failure is in the log.
    if (trigger === 'initial') await syncItemsSupa(terminal).catch(() => undefined);
    await reconcileIfDue(terminal);
  }

  async function run(trigger: Trigger) {
    // The start's run passes under the splash. What is left of it then, as on a slow line, keeps nobody from selling.
    if (trigger !== 'initial') curtain.lower(trigger);
    try {
      if (await syncData(terminal, trigger)) void followUps.runFull(() => followUp(trigger));
    } catch (error) {
      logFailure(trigger === 'outletSwitch' ? 'Outlet switch sync error:' : 'Sync error:', error);
    }
    if (isStopped) return;
    console.log('done loading');
    curtain.liftGently();
    send({ type: 'runEnded' });
  }

  async function execute(command: SyncCommand) {
    if (command === 'pullBackOffice') await catchUps.runFull(() => handleSyncItemListSupabase(terminal));
    else if (command !== 'push') await run(command);
    else if (hasUnsentData(terminal)) await pushes.runFull(() => tryPush(terminal));
  }

  function send(event: SyncEvent) {
    if (isStopped) return;
    const step = reduceSchedule(schedule, event);
    schedule = step.schedule;
    for (const command of step.commands) void execute(command);
  }

  const now = () => terminal.now().getTime();
  const sendAccount = () => send({ type: 'account', account: accountOf(store.getState()) });
  const sendNetwork = () => send({ type: 'network', isOnline: backend.isAppOnline(), at: now() });
  const sendConnected = () => send({ type: 'realtimeConnected' });
  // Not the library's "reconnect", which is silent after the server itself has ended the connection.
  backend.realtimeSocket.on('connect', sendConnected);
  sendAccount();
  // "Not yet known" counts as online, and a start without a network would begin with a failed run.
  void backend.checkNetwork().then(sendNetwork);

  return stopAll(
    every(PUSH_INTERVAL_MS, () => send({ type: 'minutePassed' })),
    // Choosing an outlet by hand takes two actions, and only the second says that a first sync will follow.
    watchStore(store, accountOf, () => queueMicrotask(sendAccount)),
    backend.onOnlineChange(sendNetwork),
    onAppActiveChange((isActive) => send({ type: 'foreground', isActive, at: now() })),
    onSessionRestored(terminal, () => send({ type: 'sessionRestored' })),
    () => {
      isStopped = true;
      backend.realtimeSocket.off('connect', sendConnected);
      curtain.lift();
    },
  );
}
