import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { appendFileSync, readFileSync } from 'node:fs';
import path from 'node:path';
import { createInterface } from 'node:readline';
import { anonymousClient, signedInClient } from '@tests/support/standinClients';
import { temporaryFolder } from '@tests/support/temporaryFolder';
import { startTestStandins } from '@tests/support/terminal';
import { expect, it, onTestFinished } from 'vitest';

// Three starts are needed: the first writes, the second writes after the broken line, and the
// third shows that both are read back.
it('keeps rows, sessions and keys in a folder, also past a change that a kill cut short', async () => {
  const folder = temporaryFolder();
  const file = path.join(folder, 'backend.jsonl');
  const first = await startTestStandins({ folder });
  const { demo } = first;
  const client = await signedInClient(first);
  const { session } = (await client.auth.getSession()).data;
  await client.schema(demo.schema).from('transactions').insert({ transaction_id: 'a' });
  first.remove(demo, 'operators', { operatorName: 'Farid' });
  await first.stop();
  // Imitates a write that stopped midway: the record breaks off inside a word and has no closing
  // newline.
  appendFileSync(file, '\n{"schema":"lantern_and_lime","table":"transac');

  const second = await startTestStandins({ folder });
  second.seed(demo, 'operators', [{ operatorName: 'Zul' }]);
  await second.stop();

  const third = await startTestStandins({ folder });
  // Clients keep the key and tokens they were given, so a restart must not make new ones.
  expect([third.anonKey, third.realtimeSecret]).toEqual([first.anonKey, first.realtimeSecret]);
  const returning = anonymousClient(third);
  // Uses the session of the first run. The refresh after it shows that the refresh token is still
  // known too.
  expect((await returning.auth.setSession(session!)).error).toBeNull();
  expect((await returning.auth.refreshSession()).error).toBeNull();
  expect((await returning.schema(demo.schema).from('transactions').select()).data).toHaveLength(1);
  const staff = third.rows(demo, 'operators').map(({ operatorNo, operatorName }) => `${operatorNo} ${operatorName}`);
  // Number 5 stays a gap: Zul gets 6 although Farid's row was removed before the restart.
  expect(staff).toEqual(['1 Aisha', '2 Ben', '3 Mei Ling', '4 Ravi', '6 Zul']);
  expect(readFileSync(file, 'utf8')).not.toContain(demo.password);
});

it('runs as a command that another process steers over HTTP', async () => {
  const folder = temporaryFolder();
  await (await startTestStandins({ folder })).stop();
  const command = spawn(process.execPath, ['--import', 'tsx', 'scripts/standins.ts', '--folder', folder]);
  onTestFinished(() => void command.kill());
  // The command prints its addresses as one line of JSON, so the first line is all that has to be
  // awaited.
  const [line] = await once(createInterface(command.stdout), 'line');
  const printed = JSON.parse(line);
  const control = (name: string, ...args: unknown[]) =>
    fetch(`${printed.control}/${name}`, { method: 'POST', body: JSON.stringify(args) });

  // Joining the keys fixes their order as well as their names.
  expect(Object.keys(printed).join()).toBe(
    'backend,anonKey,realtime,realtimeSecret,email,password,control,printers,papersPage,gateways',
  );
  const client = await signedInClient(printed, printed);
  const schema = (await client.from('user_companies').select().single()).data.company_schema;
  const read = () => client.schema(schema).from('transactions').select('pax');
  await control('setNetwork', 'down');
  // The client reports status 0 when no HTTP answer arrived at all.
  expect((await read()).status).toBe(0);
  await control('setNetwork', 'up');
  await control('seed', { schema }, 'transactions', [{ pax: 7 }]);
  expect((await read()).data).toEqual([{ pax: 7 }]);
  expect(await (await control('rows', { schema }, 'transactions')).json()).toMatchObject([{ pax: 7 }]);
  expect((await control('seed', { schema }, 'nope', [])).status).toBe(400);
  // The leading slash replaces the whole path of the control address, so the call reaches the
  // right port but not the controls.
  expect((await fetch(new URL('/rows', printed.control), { method: 'POST' })).status).toBe(404);

  command.kill();
  await once(command, 'exit');
}, 60_000);
