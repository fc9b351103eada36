import fs from 'node:fs';
import os from 'node:os';
import path from 'node:path';
import { readTextIfPresent } from '@app/durableFiles';

/** Programs, first on the PATH, that note the addresses they are asked to open. Windows is not asked that way. */
export function fakeSystemBrowser() {
  const folder = fs.mkdtempSync(path.join(os.tmpdir(), 'kelvora-'));
  const notes = path.join(folder, 'opened');
  for (const name of ['xdg-open', 'open']) {
    fs.writeFileSync(path.join(folder, name), `#!/bin/sh\necho "$1" >> '${notes}'\n`, { mode: 0o755 });
  }
  return {
    works: process.platform !== 'win32',
    env: { PATH: folder + path.delimiter + process.env.PATH },
    opened: () => (readTextIfPresent(notes) ?? '').split('\n').filter(Boolean).sort(),
    remove: () => fs.rmSync(folder, { recursive: true }),
  };
}
