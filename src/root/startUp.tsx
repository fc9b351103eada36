import { flushSync } from 'react-dom';
import { createRoot, type Root } from 'react-dom/client';
import { companyOf, DatabaseOpenError, setDatabaseAside } from '@/core/database';
import {
  BUILD_CONFIG,
  databaseFiles,
  keyValueStorage,
  onBeforeExit,
  reloadPage,
  secretBox,
  shellFetch,
} from '@/core/desktop';
import { HOUR_MS } from '@/core/durations';
import { isDiskFull, isHeld } from '@/core/errors';
import { flushIdleWork } from '@/core/idle';
import { type AlertType, showNotice } from '@/core/notices';
import { type OpenTerminal, openTerminal, type TerminalServices } from '@/core/openTerminal';
import { openAppStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n, type TextKey } from '@/resources/texts';
import { cleanStart } from '@/sales/operations/cleanStart';
import { expectEmptyDatabase } from '@/session/operations/emptyDatabase';
import { matchAccountToRecords } from '@/session/operations/outletLogout';
import { takeOverSetAside } from '@/session/operations/setAsideRecords';
import { wordLosses } from '@/session/rules/wordLosses';
import { AppRoot } from './AppRoot';
import { DatabaseFailure, Failure } from './Failure';
import { WORKERS } from './workers';

const SERVICES: TerminalServices = {
  config: BUILD_CONFIG,
  fetch: shellFetch,
  storage: keyValueStorage,
  secretBox,
  databaseFiles,
};

/** Whoever stands at the terminal may be busy with a guest, and is not told again. */
const DISK_NOTICE_MS = 20_000;

/** Errors still reach the log file: the prelude sends them there before it prints them. */
function silenceConsole(): void {
  const nothing = () => {};
  Object.assign(console, { log: nothing, error: nothing, debug: nothing });
}

function tellOfDisk(title: TextKey, description: TextKey, alertType: AlertType = 'warn'): void {
  const texts = { title: i18n.t(title), description: i18n.t(description) };
  showNotice({ ...texts, alertType, duration: DISK_NOTICE_MS, isForKitchens: true });
}

const showSaveFailure = (error: unknown) =>
  tellOfDisk('failure.notSaved', isDiskFull(error) ? 'failure.diskFull' : 'failure.notSavedDesc', 'error');

function warnOfDamage({ persistence }: OpenTerminal): void {
  if (persistence.hasDamagedSlices) tellOfDisk('failure.stateDamaged', 'failure.stateDamagedDesc');
}

function showTakenOver({ sales, isUnreadable, ...losses }: Awaited<ReturnType<typeof takeOverSetAside>>): void {
  const description = isUnreadable ? i18n.t('failure.dataLostDesc') : wordLosses(losses, i18n.t);
  if (sales === 0 && !description) return;
  const title = sales > 0 ? i18n.t('failure.salesTakenOver', { count: sales }) : i18n.t('failure.noneTakenOver');
  showNotice(
    description
      ? { title, description, alertType: 'warn', duration: HOUR_MS }
      : { title, alertType: 'success', duration: DISK_NOTICE_MS },
  );
}

/** Every terminal has the kitchen's file, but one whose company has no kitchen screens misses nothing. */
function warnOfShutSlices({ db, persistence }: OpenTerminal): void {
  const isMissed = (key: string) => key !== 'kds' || companyOf(db).first()?.is_enabled_kds;
  if (persistence.shutSlices.some(isMissed)) tellOfDisk('failure.keysLocked', 'failure.keysLockedDesc');
}

/** What can be mended without new data. */
function causeOf(error: unknown): string | undefined {
  if (isDiskFull(error)) return i18n.t('failure.diskFull');
  return isHeld(error) ? i18n.t('failure.held') : undefined;
}

function showFailure(root: Root, error: unknown): void {
  console.error(error);
  const message = causeOf(error);
  // React is still taking the broken tree down when it reports an error.
  queueMicrotask(() => root.render(<Failure message={message} />));
}

/** New data are no way out of a full disk or from under another program. */
async function showDatabaseFailure(root: Root, error: unknown): Promise<void> {
  const persistence = await openAppStore(SERVICES);
  await i18n.changeLanguage(persistence.store.getState().generalSetting.language);
  if (causeOf(error)) return showFailure(root, error);
  console.error(error);

  // The file moves last: stopped halfway, the terminal asks again.
  async function startAnew() {
    await expectEmptyDatabase({ ...SERVICES, persistence });
    console.warn(`The database was set aside as ${setDatabaseAside(databaseFiles)}`);
    await reloadPage();
  }

  root.render(<DatabaseFailure onStartAnew={() => startAnew().catch((error) => showFailure(root, error))} />);
}

async function openTerminalInItsLanguage(): Promise<OpenTerminal> {
  let hasLostData = false;
  const terminal = await openTerminal({
    ...SERVICES,
    onSaveFailure: showSaveFailure,
    async beforeNewDatabase(persistence) {
      hasLostData = await expectEmptyDatabase({ ...SERVICES, persistence });
      if (hasLostData) console.error('The database file was empty or gone. A first sync will fill a new one.');
    },
  });
  await i18n.changeLanguage(terminal.store.getState().generalSetting.language);
  if (hasLostData) tellOfDisk('failure.dataLost', 'failure.dataLostDesc');
  return terminal;
}

async function tryOrLog(step: () => unknown): Promise<void> {
  try {
    await step();
  } catch (error) {
    console.error(error);
  }
}

/** One that cannot start keeps back no other: the sync may bring the very row that it stumbled over, corrected. */
function startWorkers(terminal: Terminal, stops: (() => void)[]): void {
  const failures: unknown[] = [];
  for (const start of WORKERS) {
    try {
      stops.push(start(terminal));
    } catch (error) {
      failures.push(error);
    }
  }
  if (failures.length > 0) throw failures[0];
}

/** Runs workers and screens for as long as the database is sound. */
async function run(root: Root, terminal: OpenTerminal): Promise<void> {
  const stops = [onBeforeExit(flushIdleWork), onBeforeExit(terminal.persistence.flushSync)];
  try {
    await matchAccountToRecords(terminal);
    showTakenOver(await takeOverSetAside(terminal, SERVICES));
    cleanStart(terminal);
    warnOfShutSlices(terminal);
    warnOfDamage(terminal);
    startWorkers(terminal, stops);
    root.render(<AppRoot terminal={terminal} />);
  } catch (error) {
    if (!terminal.db.isDamaged) throw error;
  }

  async function giveUp(damage: Error) {
    // Screens and workers go first: their last steps still read the database.
    flushSync(() => root.render(null));
    for (const step of [...stops, flushIdleWork, terminal.close]) await tryOrLog(step);
    await showDatabaseFailure(root, new DatabaseOpenError(damage));
  }
  terminal.db.whenDamaged.then(giveUp).catch((error) => showFailure(root, error));
}

/** Brings the page up, once for each page process. No screen and no worker sees the terminal before its clean start. */
export async function startUp(container: HTMLElement): Promise<Terminal | undefined> {
  if (BUILD_CONFIG.APP_CONFIG === 'production') silenceConsole();

  let terminal: OpenTerminal | undefined;
  // No StrictMode: it runs the effects of a thawing screen twice, and the navigators in it lose their state.
  const root = createRoot(container, {
    // What fails in the wake of damage must not take the place of the screen that has the way out.
    onUncaughtError: (error) => (terminal?.db.isDamaged ? console.error(error) : showFailure(root, error)),
  });
  root.render(<AppRoot />);

  try {
    terminal = await openTerminalInItsLanguage();
    await run(root, terminal);
    return terminal;
  } catch (error) {
    if (error instanceof DatabaseOpenError) {
      await showDatabaseFailure(root, error).catch((error) => showFailure(root, error));
    } else {
      showFailure(root, error);
    }
  }
}
