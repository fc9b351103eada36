import type { DatabaseReader } from '@/core/database';
import { type KdsDestination, UPDATE_KDS_DESTINATION, UPSERT_KDS_DESTINATION } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n } from '@/resources/texts';
import type { KdsAddress } from '../rules/protocol';
import { FALLBACK_SECONDS, formatAddress, kitchenIdsOf, preselectedStations } from '../rules/screenSetup';
import { kdsCloudRelay } from './link/cloudRelay';
import { pairWithKds, scanForKdsScreens } from './link/requests';
import { posIdentityOf } from './place';

export interface ListedScreen extends KdsAddress {
  kdsId: string;
  name: string;
  stations: string[];
}

export const kitchenAssignments = (db: DatabaseReader) => db.query('KpAssignV2');

/**
 * Reports the screens that the relay knows and those that answer on the local network, and ends when all are asked.
 * One that answers replaces the relay's word, which may name an address that this terminal cannot reach.
 */
export async function findScreens(
  terminal: Terminal,
  signal: AbortSignal,
  onChange: (screens: ListedScreen[]) => void,
): Promise<void> {
  const found = new Map<string, ListedScreen>();
  function add(screen: ListedScreen) {
    found.set(screen.kdsId, screen);
    if (!signal.aborted) onChange([...found.values()]);
  }
  async function askRelay() {
    for (const { deviceId: kdsId, kind, name, stations, lan } of await kdsCloudRelay(terminal).refreshDevices()) {
      if (kind === 'kds' && lan && !found.has(kdsId)) add({ kdsId, name, stations, ...lan });
    }
  }
  await Promise.all([askRelay(), scanForKdsScreens(terminal, signal, add)]);
}

/** Trades the code for a token, and proposes the destination. Fails with what `kdsErrorText` words. */
export async function pairScreen(terminal: Terminal, address: KdsAddress, pairCode: string): Promise<KdsDestination> {
  const state = terminal.store.getState();
  const { kdsId, name, token, role, stations } = await pairWithKds(address, posIdentityOf(state), pairCode);
  // A screen that was paired already has just forgotten its old token, whether or not the proposal is saved.
  terminal.store.dispatch(UPDATE_KDS_DESTINATION({ kdsId, changes: { token } }));
  const kitchenIds = kitchenIdsOf(kitchenAssignments(terminal.db).all(), state.generalSetting.isSelected_POSID);
  return {
    kdsId,
    name: name || i18n.t('kds.common.kitchen'),
    ip: address.ip,
    port: address.port,
    token,
    role,
    logicalNames: preselectedStations(stations, kitchenIds),
    orderTypes: [],
    alsoPrint: false,
    fallbackSeconds: FALLBACK_SECONDS,
    pairedAt: terminal.now().toISOString(),
    trustedAt: formatAddress(address),
  };
}

export function saveScreen({ store }: Pick<Terminal, 'store'>, destination: KdsDestination): void {
  store.dispatch(UPSERT_KDS_DESTINATION(destination));
}
