/*
 * Signs the demo restaurant in on a terminal opened over the given data folder, picks its outlet
 * and till, syncs, and switches to kitchen mode. The terminal is closed again at the end.
 */
import type { Settings } from '@app/settings';
import { DEMO } from '@standins/demo/restaurant';
import { createInProcessShell } from '@tests/support/inProcessShell';
import { openTerminal } from '@/core/openTerminal';
import { isOutletSignedIn, SET_KDS_DEVICE_MODE, SET_NEW_LOGIN } from '@/core/store';
import { loginOutlet } from '@/session/operations/outletLogin';
import { chooseOutlet, choosePos } from '@/session/operations/workplace';
import { handleBootstrapAuthSyncSupabase, handleSyncDataSupabase } from '@/sync';

/** The first start goes the way in by itself, so that the board is the first thing seen. */
export async function signInAsKitchen({ dataFolder, config }: Settings): Promise<void> {
  const shell = createInProcessShell({ folder: dataFolder });
  const terminal = await openTerminal({ ...shell, config });
  try {
    // A folder that is already signed in keeps its outlet and mode. The `finally` below still
    // closes everything.
    if (isOutletSignedIn(terminal.store.getState().outletAuth)) return;
    await loginOutlet(terminal, { username: DEMO.email, password: DEMO.password });
    await handleBootstrapAuthSyncSupabase(terminal);
    chooseOutlet(terminal, DEMO.outletId);
    choosePos(terminal, DEMO.posId);
    await handleSyncDataSupabase(terminal);
    terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: false }));
    terminal.store.dispatch(SET_KDS_DEVICE_MODE('kds'));
  } finally {
    // The terminal was opened on the shell, so it is closed while the shell still exists.
    await terminal.close();
    await shell.dispose();
  }
}
