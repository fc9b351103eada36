/*
 * Turns a screen's stored settings and its live diagnostics into one block of text, a fact per
 * line. Paired tills come from the store and current connections from the diagnostics, so the two
 * lists can differ. The caller passes the time in.
 */
import type { RootState } from '@/core/store';
import type { KdsDiagnostics } from '../operations/station/engine';
import { KDS_PROTOCOL_VERSION } from './protocol';

/** The state of a kitchen screen for support, always in English. It holds neither the code nor a token. */
export function stationReport(kds: RootState['kds'], state: KdsDiagnostics, appVersion: string, now: Date): string {
  const { ip, port, listening, serverError, cloud, cloudRefusal, openTickets, lastTicket } = state;
  const peers = kds.peers.map(
    ({ name, posDeviceId, lastSeen, lastIp }) =>
      `${name || posDeviceId} (last seen ${lastSeen || '—'}, ${lastIp || '?'})`,
  );
  // A connection without a device id is marked as not paired, and one that also has no name starts
  // with "?".
  const connections = state.connections.map(
    ({ name, posDeviceId, ip }) => `${name || posDeviceId || '?'} ${ip}${posDeviceId ? '' : ' (not paired)'}`,
  );
  // An empty cloudRefusal adds nothing to its line, whereas an undefined one would be printed as a
  // word.
  return [
    `Kelvora KDS report ${now.toISOString()}`,
    `Screen: ${kds.station.name} (${kds.deviceId})`,
    `App ${appVersion} · protocol ${KDS_PROTOCOL_VERSION}`,
    `LAN: ${ip || 'no IP'}:${port} · server ${listening ? 'listening' : `not listening ${serverError}`}`,
    `Cloud: ${cloud}${cloudRefusal && ` (${cloudRefusal})`}`,
    `Shows: ${kds.station.logicalNames.join(', ') || '—'}`,
    `Open tickets: ${openTickets} · last ticket ${lastTicket?.at.toISOString() ?? 'never'} via ${lastTicket?.path ?? '—'}`,
    `Paired POS: ${peers.join('; ') || 'none'}`,
    `Connected now: ${connections.join('; ') || 'none'}`,
  ].join('\n');
}
