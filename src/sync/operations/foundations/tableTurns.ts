import { createSerialRunner, type SerialRunner } from '@/core/serialRunner';
import { perTerminal, type Terminal } from '@/core/terminal';
import { type CompanyScope, openCompanyScope } from './companyScope';
import type { Generation } from './generation';

export type SyncTerminal = Pick<Terminal, 'db' | 'store' | 'backend'>;

const runnersOf = perTerminal(() => new Map<string, { generation: Generation; runner: SerialRunner }>());

/**
 * A scope, and the runner in which all work on one table takes turns, so that an older answer is never stored over a
 * newer one. Each generation has runners of its own and does not wait behind requests that no longer count.
 */
export async function openTable(
  terminal: SyncTerminal,
  table: string,
): Promise<{ scope: CompanyScope; runner: SerialRunner }> {
  const scope = await openCompanyScope(terminal);
  scope.generation.assertCurrent();
  const runners = runnersOf(terminal);
  const known = runners.get(table);
  if (known?.generation.isCurrent()) return { scope, runner: known.runner };
  const runner = createSerialRunner();
  runners.set(table, { generation: scope.generation, runner });
  return { scope, runner };
}
