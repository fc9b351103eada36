import type { Account, Standins } from '@standins/index';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { io, type Socket } from 'socket.io-client';
import { expect, onTestFinished } from 'vitest';

/** The bare client library, without anything that the terminal puts around it. */
export function anonymousClient({ backend, anonKey }: Standins): SupabaseClient {
  return createClient(backend, anonKey, { auth: { persistSession: false, autoRefreshToken: false } });
}

export async function signedInClient(standins: Standins, account: Account = standins.demo): Promise<SupabaseClient> {
  const client = anonymousClient(standins);
  const { error } = await client.auth.signInWithPassword(account);
  if (error) throw error;
  return client;
}

export function realtimeClient(standins: Standins, secretKey = standins.realtimeSecret): Socket {
  const socket = io(standins.realtime, { transports: ['websocket'], auth: { secretKey }, reconnectionDelay: 20 });
  onTestFinished(() => void socket.close());
  return socket;
}

/** A connection in an outlet's room, and every event that it has heard. */
export async function outletListener(standins: Standins, outletId = standins.demo.outletId) {
  const before = standins.joined(outletId);
  const socket = realtimeClient(standins);
  const heard: [event: string, payload: unknown][] = [];
  socket.onAny((event, payload) => heard.push([event, payload]));
  socket.on('connect', () => socket.emit('join_outlet', { schema: standins.demo.schema, outletId }));
  await expect.poll(() => standins.joined(outletId), { interval: 5 }).toBe(before + 1);
  return { socket, heard };
}
