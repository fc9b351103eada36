import { createInProcessShell, type InProcessShell } from '@app/inProcessShell';
import {
  type Company,
  gatewaySettings,
  integrationSettings,
  type StandinOptions,
  type Standins,
  startStandins,
} from '@standins/index';
import { onTestFinished } from 'vitest';
import type { BuildConfig } from '@/core/desktop';
import { EMPTY_BUILD_CONFIG } from '@/core/desktop/shellInterface';
import { type OpenTerminal, openTerminal } from '@/core/openTerminal';
import {
  LOGIN_OUTLET,
  LOGIN_USER,
  SET_COMPANY_ID,
  SET_COMPANY_SCHEMA,
  SET_NEW_LOGIN,
  SET_OUTLET,
  SET_POSID,
  SET_USER_ID,
} from '@/core/store';
import type { Terminal } from '@/core/terminal';

// All of these are for use in a test or in `beforeEach`: what they start ends with the test, the last one first.

export async function startTestStandins(options?: StandinOptions): Promise<Standins> {
  const world = await startStandins(options);
  onTestFinished(() => world.stop());
  return world;
}

/** The settings that point a terminal at the stand-ins. */
export function settingsFor(world: Standins): Partial<BuildConfig> {
  return {
    PUBLIC_SUPABASE_URL: world.backend,
    PUBLIC_SUPABASE_ANON_KEY: world.anonKey,
    REALTIME_URL: world.realtime,
    REALTIME_SECRET: world.realtimeSecret,
    ...gatewaySettings(world.gateways),
    ...integrationSettings(world.integrations),
    DASHBOARD_WEB_URL: world.dashboard,
    ORDERING_WEB_URL: world.backend,
  };
}

export interface TestTerminalOptions {
  /** Without it the terminal has no back end to talk to. */
  world?: Standins;
  /** The `shell.folder` of a closed terminal, to play a restart. */
  folder?: string;
  now?: () => Date;
  /** Wraps the terminal's requests, to cut the network for this terminal alone. */
  fetch?: (fetchThroughShell: typeof fetch) => typeof fetch;
}

export interface TestTerminal extends OpenTerminal {
  shell: InProcessShell;
}

/** A terminal opened as the page opens its own, on a data folder of its own. No worker runs, nobody is signed in. */
export async function createTestTerminal(options: TestTerminalOptions = {}): Promise<TestTerminal> {
  const { world, folder, now } = options;
  const shell = createInProcessShell({ folder });
  const config = { ...EMPTY_BUILD_CONFIG, ...(world && settingsFor(world)) };
  const terminal = await openTerminal({ ...shell, config, now, fetch: options.fetch?.(shell.fetch) ?? shell.fetch });
  onTestFinished(async () => {
    if (terminal.db.isOpen) await terminal.close();
    await shell.dispose();
  });
  return { ...terminal, shell };
}

/** Session and store as they are after the sign-in screens and the first sync. The database stays as it is. */
export async function signIn({ backend, store }: Terminal, company: Company, posId = company.posId): Promise<void> {
  const { error } = await backend.supabaseClient.auth.signInWithPassword(company);
  if (error) throw error;
  for (const action of [
    SET_USER_ID({ userId: company.userId }),
    SET_COMPANY_SCHEMA({ companySchema: company.schema, companyName: 'Test Company' }),
    SET_COMPANY_ID({ companyId: company.companyId, companyShortId: '' }),
    SET_OUTLET({ selectedOutlet_id: company.outletId, selectedOutlet_name: 'Test Outlet' }),
    SET_POSID({ isSelected_POSID: posId, isSelected_POSTitle: posId }),
    SET_NEW_LOGIN({ newLogin: false }),
    LOGIN_OUTLET({ outletName: company.email, outletToken: company.userId }),
    LOGIN_USER({ userName: 'Cashier', userToken: '0' }),
  ]) {
    store.dispatch(action);
  }
}

/** A terminal that is signed in to the company, the demo restaurant by default, and has pulled nothing yet. */
export async function openSignedInTerminal(
  world: Standins,
  company = world.demo,
  options: TestTerminalOptions = {},
): Promise<TestTerminal> {
  const terminal = await createTestTerminal({ world, ...options });
  await signIn(terminal, company);
  return terminal;
}
