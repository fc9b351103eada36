/*
 * Checks that frames which hold no usable call still get a failure as their answer, are logged,
 * and leave the session working.
 */
import { expect, it, onTestFinished } from 'vitest';
import { FrameKind } from '@/core/desktop/link/frames';
import { createInProcessShell } from './inProcessShell';

it('refuses a malformed frame, so that a blocked page goes on, and answers the next', async () => {
  const { exchange, storage, readLog, dispose } = createInProcessShell();
  onTestFinished(dispose);

  // The last case carries the text null, which has no name or arguments to call with.
  for (const rest of [[], [0, 0, 0, 1, 0x7b], [0, 0, 0, 4, ...Buffer.from('null')]]) {
    expect(Buffer.from(exchange(Uint8Array.of(FrameKind.blocking, ...rest))).toString()).toContain('"failure"');
  }
  expect(readLog().match(/malformed frame/g)).toHaveLength(3);
  expect(await storage.getAllKeys()).toEqual([]);
});
