// The program on a finished build of the page: `node --import tsx app/main.ts <folder of the build>`.
// `npm start` makes that build first, and stands in for a back end when there is none.
import { takeLock } from './platform/lock';
import { readSettings } from './settings';
import { runShell } from './shell';
import { describeStartFailure } from './startFailure';

const [pageFolder] = process.argv.slice(2);
if (!pageFolder) throw new Error("Name the folder of the page's build.");

const settings = readSettings(process.env);
const lock = await takeLock(settings.dataFolder);
try {
  if (lock) await runShell(settings, async () => pageFolder, lock);
} catch (error) {
  console.error(describeStartFailure(error, settings.dataFolder));
  process.exitCode = 1;
}
process.exit();
