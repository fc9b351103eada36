import { type Company, DEMO_STAFF, type Standins } from '@standins/index';
import type { Page } from 'playwright-core';
import { onTestFinished, vi } from 'vitest';
import { flushIdleWork } from '@/core/idle';
import { SET_NEW_LOGIN } from '@/core/store';
import type { Language } from '@/resources/texts';
import { submitOperatorLogin } from '@/session/operations/operatorLogin';
import { loginOutlet } from '@/session/operations/outletLogin';
import { chooseOutlet, choosePos } from '@/session/operations/workplace';
import { handleBootstrapAuthSyncSupabase, handleSyncDataSupabase } from '@/sync/operations/runs/fullPull';
import { type StoredValues, storeValues } from '../../scripts/storedValues';
import { type Program, type ProgramOptions, startProgram } from './program';
import { noDialog } from './steps/anyScreen';
import { createTestTerminal, settingsFor, startTestStandins, type TestTerminal } from './terminal';

export interface RunningTerminalOptions extends Omit<ProgramOptions, 'folder'> {
  /** Shared with other terminals. Default: stand-ins of its own. */
  world?: Standins;
  /** The account, its outlet and the POS. Default: `world.demo`. */
  company?: Company;
  posId?: string;
  /** Of the operator. Default: the demo's manager. */
  pin?: string;
  language?: Language;
  state?: StoredValues;
  /** Runs on the synced terminal before the program gets its data: for bills, printers and the like, not faults. */
  prepare?(terminal: TestTerminal): unknown;
}

interface RunningTerminal extends Program {
  world: Standins;
  /** Starts the program again on the same data, after a kill or after its window was closed. */
  restart(): Promise<RunningTerminal>;
}

const LAST_PULLED = '/rest/v1/voucher_redemption';

const countPulls = (world: Standins) => world.requests(LAST_PULLED).filter(({ status }) => status).length;

/** On a loaded machine the start's own sync would still be pulling in the middle of a test. */
export async function startSyncEnded(world: Standins, page: Page, pullsBefore = 0): Promise<void> {
  await vi.waitUntil(() => countPulls(world) > pullsBefore, 60_000);
  await noDialog(page);
}

/** Goes the way in through the operations that its screens call. */
async function enter(terminal: TestTerminal, company: Company, posId: string, pin: string): Promise<void> {
  await loginOutlet(terminal, { username: company.email, password: company.password });
  await handleBootstrapAuthSyncSupabase(terminal);
  chooseOutlet(terminal, company.outletId);
  choosePos(terminal, posId);
  const login = submitOperatorLogin(terminal, pin);
  if (!login.ok) throw new Error(`The operator was refused: ${login.reason}`);
  if (!(await handleSyncDataSupabase(terminal, { forceFullReconcile: true }))) throw new Error('The first sync failed');
  await flushIdleWork();
  terminal.store.dispatch(SET_NEW_LOGIN({ newLogin: false }));
}

async function launch(world: Standins, options: ProgramOptions): Promise<RunningTerminal> {
  const program = await startProgram(options);
  onTestFinished(program.dispose);
  // The tab bar, or the kitchen board that takes its place.
  await program.page.locator('nav[data-animated], main').first().waitFor();
  return Object.assign(program, { world, restart: () => launch(world, options) });
}

/** The real program at the tabs, signed in and synced, without the splash. It ends with the test. */
export async function runTerminal(options: RunningTerminalOptions = {}): Promise<RunningTerminal> {
  const { state, language, prepare, pin = DEMO_STAFF.manager.pin } = options;
  const world = options.world ?? (await startTestStandins());
  const company = options.company ?? world.demo;
  const terminal = await createTestTerminal({ world });
  await enter(terminal, company, options.posId ?? company.posId, pin);
  await prepare?.(terminal);
  await terminal.close();

  const { folder } = terminal.shell;
  await storeValues(folder, { ...state, generalSetting: { ...(language && { language }), ...state?.generalSetting } });
  const pullsBefore = countPulls(world);
  const env = { ...settingsFor(world), KELVORA_SPLASH: '0', ...options.env };
  const running = await launch(world, { ...options, folder, env });
  await startSyncEnded(world, running.page, pullsBefore);
  return running;
}
