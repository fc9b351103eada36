/*
 * Keeps this screen's settings and its row in the back end in step, in both directions. A fetch at
 * the start and then every two minutes takes over a row dated later than the time held in the
 * store, while a local change is sent 1.5 seconds after the last edit. Both directions share one
 * record per terminal: `agreed` tells a person's edit from settings just fetched, and
 * `unpushedChanges` stops a fetch from overwriting edits that are still to go up. Nothing is
 * fetched until startRemoteSettings has set `isOn`.
 */
import { stopAll } from '@/core/stopAll';
import { APPLY_REMOTE_KDS_STATION, type KdsStationSettings, watchStore } from '@/core/store';
import { perTerminal, type Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { usableSettings } from '../../rules/stationSettings';
import { kdsPlaceOf } from '../place';

const TABLE = 'kds_station_settings';
const FETCH_EVERY_MS = 120_000;
const PUSH_AFTER_MS = 1500;

const exchangeOf = perTerminal(() => ({
  isOn: false,
  /** The settings at the start, or as the back end has them. Whatever differs is a person's change, to be pushed. */
  agreed: '',
  unpushedChanges: 0,
}));

const stationOf = ({ store }: Terminal) => store.getState().kds.station;

/** Takes over what the back office has changed for this screen. Does nothing on a selling terminal, and never fails. */
export async function fetchRemoteSettings(terminal: Terminal): Promise<void> {
  const { store, backend } = terminal;
  const exchange = exchangeOf(terminal);
  const { companyId, deviceId } = kdsPlaceOf(store.getState());
  if (!exchange.isOn || !companyId) return;
  const { data } = await backend.supabaseClient
    .from(TABLE)
    .select('settings, updated_at')
    .eq('company_id', companyId)
    .eq('device_id', deviceId)
    .maybeSingle();
  // Looked at again after the wait, as the exchange may have been stopped or a person may have
  // changed something while the answer was on its way.
  if (!exchange.isOn || exchange.unpushedChanges > 0 || !data?.settings || typeof data.settings !== 'object') return;

  const updatedAt = String(data.updated_at);
  // With no readable time in the store, any dated row is newer than 0. A row whose own date is
  // unreadable gives NaN and is passed over.
  const isNewer = Date.parse(updatedAt) > (Date.parse(store.getState().kds.remoteSettingsAt) || 0);
  if (!isNewer) return;
  const settings = usableSettings(data.settings, stationOf(terminal));
  // Set before the dispatch, so that onChange meets a text it knows and does not push the fetched
  // settings back. Spreading the station first keeps its key order, on which the JSON text
  // depends.
  exchange.agreed = JSON.stringify({ ...stationOf(terminal), ...settings });
  store.dispatch(APPLY_REMOTE_KDS_STATION({ settings, updatedAt }));
}

async function pushSettings(terminal: Terminal, settings: KdsStationSettings): Promise<void> {
  const { store, backend } = terminal;
  const { companyId, outletId, deviceId } = kdsPlaceOf(store.getState());
  if (!companyId) return;
  const updatedAt = terminal.now().toISOString();
  const screen = { company_id: companyId, outlet_id: outletId, device_id: deviceId };
  const { error } = await backend.supabaseClient
    .from(TABLE)
    .upsert(
      { ...screen, name: settings.name, role: settings.role, settings, updated_at: updatedAt },
      { onConflict: 'company_id,device_id' },
    );
  // Hands over no settings, just the time of the row written, so that the next fetch does not take
  // this screen's own row for a newer one.
  if (!error && exchangeOf(terminal).isOn) store.dispatch(APPLY_REMOTE_KDS_STATION({ settings: {}, updatedAt }));
}

/** Keeps the screen's settings in step with the back end, until the returned function is called. */
export function startRemoteSettings(terminal: Terminal): () => void {
  const exchange = exchangeOf(terminal);
  const currentText = () => JSON.stringify(stationOf(terminal));
  Object.assign(exchange, { isOn: true, agreed: currentText(), unpushedChanges: 0 });
  let pushTimer: ReturnType<typeof setTimeout> | undefined;

  async function push(change: number) {
    await pushSettings(terminal, stationOf(terminal));
    // An edit made during the push has raised the count, say to 2 while push(1) was running. It
    // then stays, and fetches are held off until the later push is through.
    if (exchange.unpushedChanges === change) exchange.unpushedChanges = 0;
  }

  function onChange(text: string) {
    if (text === exchange.agreed) return;
    exchange.agreed = text;
    clearTimeout(pushTimer);
    // Three quick edits count 1, 2, 3, but the first two timers are cleared and only push(3) runs.
    pushTimer = setTimeout(push, PUSH_AFTER_MS, ++exchange.unpushedChanges);
  }

  void fetchRemoteSettings(terminal);
  const stopFetching = every(FETCH_EVERY_MS, () => fetchRemoteSettings(terminal));
  return stopAll(watchStore(terminal.store, currentText, onChange), stopFetching, () => {
    // Makes a fetch that is still waiting drop its answer.
    exchange.isOn = false;
    clearTimeout(pushTimer);
  });
}
