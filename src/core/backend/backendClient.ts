import type { SupabaseClient } from '@supabase/supabase-js';

/**
 * The back end's client. Read its members at each call and keep none: the client behind it is replaced when the address
 * changes and at sign-out. Signing out and sign-in events are on `Backend`, where they outlast that.
 */
export interface BackendClient extends Pick<SupabaseClient, 'from' | 'schema' | 'rpc' | 'functions' | 'storage'> {
  readonly auth: Omit<SupabaseClient['auth'], 'signOut' | 'onAuthStateChange'>;
}

export function forwardingClient(current: () => SupabaseClient): BackendClient {
  return {
    get auth() {
      return current().auth;
    },
    get functions() {
      return current().functions;
    },
    get storage() {
      return current().storage;
    },
    get from() {
      return current().from.bind(current());
    },
    get schema() {
      return current().schema.bind(current());
    },
    get rpc() {
      return current().rpc.bind(current());
    },
  };
}
