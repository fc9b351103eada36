// The page's only script. The application is imported at its end, not at its top, so that none of it runs earlier.
import { DATABASE_FILE_NAME } from '@/core/desktop/appInfo';
import { connectShell, PATHS } from '@/core/desktop/connection';
import { flushBeforeExit } from '@/core/desktop/lifecycle';
import { openLink } from '@/core/desktop/link/openLink';
import { logToDesktop } from '@/core/desktop/log';
import { joinPath } from '@/core/desktop/paths';
import { forwardErrors } from './errorForwarding';
import { handleKeys } from './keys';
import { suppressBrowserHabits } from './windowManners';
import './leastSize.css';

const { shell, opened } = openLink();
connectShell(shell);
Object.assign(globalThis, { __KELVORA_DESKTOP__: PATHS, __KELVORA_LOG__: logToDesktop });
forwardErrors(logToDesktop);
logToDesktop('info', `renderer start, realm at ${joinPath(PATHS.realm, DATABASE_FILE_NAME)}`);

handleKeys();
suppressBrowserHabits();

void opened.then(() => {
  window.addEventListener('pagehide', () => {
    void flushBeforeExit();
    // Calls arrive in order: once this one is answered, the shell has all that was sent before.
    shell.callSync('desktop:paths');
  });
  return import('page-entry');
});
