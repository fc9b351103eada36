import { createRoot, type Root } from 'react-dom/client';
import { DatabaseOpenError, setDatabaseAside } from '@/core/database';
import {
  BUILD_CONFIG,
  databaseFiles,
  keyValueStorage,
  onBeforeExit,
  reloadPage,
  secretBox,
  shellFetch,
} from '@/core/desktop';
import { flushIdleWork } from '@/core/idle';
import { openTerminal, type TerminalServices } from '@/core/openTerminal';
import { openAppStore, SET_NEW_LOGIN } from '@/core/store';
import { i18n } from '@/resources/texts';
import { cleanStart } from '@/sales/operations/cleanStart';
import { finishInterruptedLogout } from '@/session/operations/outletLogout';
import { forgetSyncCursors } from '@/sync';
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

/** Errors still reach the log file: the prelude sends them there before it prints them. */
function silenceConsole(): void {
  const nothing = () => {};
  Object.assign(console, { log: nothing, error: nothing, debug: nothing });
}

async function offerNewDatabase(root: Root): Promise<void> {
  const { store, close } = await openAppStore(SERVICES);
  await i18n.changeLanguage(store.getState().generalSetting.language);

  // The file moves last: stopped halfway, the terminal asks again, and never stands empty without a first sync due.
  async function startAnew() {
    await forgetSyncCursors(SERVICES);
    store.dispatch(SET_NEW_LOGIN({ newLogin: true }));
    await close();
    console.warn(`The database was set aside as ${setDatabaseAside(databaseFiles)}`);
    await reloadPage();
  }

  root.render(<DatabaseFailure onStartAnew={() => startAnew().catch((error) => showFailure(root, error))} />);
}

function showFailure(root: Root, error: unknown): void {
  console.error(error);
  // React is still taking the broken tree down when it reports an error.
  queueMicrotask(() => root.render(<Failure />));
}

/** Brings the page up, once for each page process. No screen and no worker sees the terminal before its clean start. */
export async function startUp(container: HTMLElement): Promise<void> {
  if (BUILD_CONFIG.APP_CONFIG === 'production') silenceConsole();

  // No StrictMode: it runs the effects of a thawing screen twice, and the navigators in it lose their state.
  const root = createRoot(container, { onUncaughtError: (error) => showFailure(root, error) });
  root.render(<AppRoot />);

  try {
    const terminal = await openTerminal(SERVICES);
    onBeforeExit(flushIdleWork);
    onBeforeExit(terminal.persistence.flushSync);

    await i18n.changeLanguage(terminal.store.getState().generalSetting.language);
    await finishInterruptedLogout(terminal);
    cleanStart(terminal);
    for (const start of WORKERS) start(terminal);

    root.render(<AppRoot terminal={terminal} />);
  } catch (error) {
    if (!(error instanceof DatabaseOpenError)) return showFailure(root, error);
    console.error(error);
    await offerNewDatabase(root).catch((error) => showFailure(root, error));
  }
}
