import type { Page } from 'playwright-core';
import { vi } from 'vitest';
import type { TestTerminal } from './terminal';

/** The disk refuses the database's next write, once. */
export function refuseNextWrite({ shell }: TestTerminal): void {
  vi.spyOn(shell.databaseFiles, 'write').mockImplementationOnce(() => {
    throw new Error('The write was refused');
  });
}

/** The same in the real program, for the next write that holds this text: its workers write too. */
export function refuseNextWriteOf(page: Page, text: string): Promise<void> {
  return page.evaluate((marker) => {
    const { postMessage } = Worker.prototype;
    Worker.prototype.postMessage = function (this: Worker, ...message: [unknown]) {
      const frame = message[0] instanceof Uint8Array ? new TextDecoder().decode(message[0]) : '';
      if (!frame.includes('database:write') || !frame.includes(marker)) return postMessage.apply(this, message);
      Worker.prototype.postMessage = postMessage;
      throw new Error('The write was refused');
    };
  }, text);
}
