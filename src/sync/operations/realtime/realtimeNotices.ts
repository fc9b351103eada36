import type { Backend, RealtimeSocket } from '@/core/backend';

/**
 * The socket when a notice can go out now. Otherwise the notice is dropped rather than queued, and the other terminals
 * catch up at their next pull.
 */
export function connectedSocket({ isAppOnline, realtimeSocket }: Backend): RealtimeSocket | undefined {
  if (!isAppOnline()) return undefined;
  if (realtimeSocket.connected) return realtimeSocket;
  realtimeSocket.connect();
  return undefined;
}

/** Tells the outlet's other terminals that these back-end tables, or one record of them, changed. */
export function broadcastDataUpdate(backend: Backend, change: { schema: string; dbTable: string[]; id?: string }) {
  const { schema, dbTable, id } = change;
  if (!schema || schema === 'public') return;
  connectedSocket(backend)?.emit('update_data', { schema, outlet_ids: '', type: 'update', dbTable, ...(id && { id }) });
}
