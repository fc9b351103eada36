// Goes the way in for the demo's kitchen screen, so that the board is the first thing seen at its first start.

import { createInProcessShell } from '@app/inProcessShell';
import { readSettings } from '@app/settings';
import { DEMO } from '@standins/demo/restaurant';
import { openTerminal } from '@/core/openTerminal';
import { isOutletSignedIn, SET_KDS_DEVICE_MODE, SET_KDS_STATION, SET_NEW_LOGIN } from '@/core/store';
import { loginOutlet } from '@/session/operations/outletLogin';
import { chooseOutlet, choosePos } from '@/session/operations/workplace';
import { handleBootstrapAuthSyncSupabase, handleSyncDataSupabase } from '@/sync/operations/runs/fullPull';

const [number] = process.argv.slice(2);
const { dataFolder, config } = readSettings(process.env);
const shell = createInProcessShell({ folder: dataFolder });
const terminal = await openTerminal({ ...shell, config });
// A folder that is signed in already keeps its outlet, mode and station; a second run only opens
// and closes it.
if (!isOutletSignedIn(terminal.store.getState().outletAuth)) {
  await loginOutlet(terminal, { username: DEMO.email, password: DEMO.password });
  await handleBootstrapAuthSyncSupabase(terminal);
  chooseOutlet(terminal, DEMO.outletId);
  choosePos(terminal, DEMO.posId);
  terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: false }));
  terminal.store.dispatch(SET_KDS_DEVICE_MODE('kds'));
  // Arguments are strings, hence the '1' in quotes. Screen 1 keeps the station it has, and screen
  // 2 becomes "Kitchen 2".
  if (number !== '1') terminal.store.dispatch(SET_KDS_STATION({ name: `Kitchen ${number}` }));
  // The full pull comes after the outlet and the terminal are chosen, and is awaited so that the
  // data is there before the close.
  await handleSyncDataSupabase(terminal);
}
// The terminal was opened on the shell's parts, so it closes first.
await terminal.close();
await shell.dispose();
process.exit();
