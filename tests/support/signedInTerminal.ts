import type { Standins } from '@standins/index';
import { createTestTerminal, signIn, type TestTerminal, type TestTerminalOptions } from './terminal';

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
