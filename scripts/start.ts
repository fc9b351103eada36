// Builds the page and runs the program. With no back end configured, a demo restaurant stands in for one.
import { loadEnvFile } from '@app/envFile';
import { takeLock } from '@app/platform/lock';
import { readSettings } from '@app/settings';
import { runShell } from '@app/shell';
import { describeStartFailure } from '@app/startFailure';
import { kitchenScreenSettings, NO_DEMO, signInKitchenScreen } from './demo/kitchenScreen';
import { buildPage, findLastBuild } from './pageBuild';
import { readStartOptions, type StartOptions } from './startOptions';

async function start(env: NodeJS.ProcessEnv, options: StartOptions): Promise<void> {
  const { isDevelopment, runsLastBuild, kitchenScreen, demo } = options;
  if (isDevelopment) env.APP_CONFIG = 'development';
  const isDemo = !env.PUBLIC_SUPABASE_URL && !env.REMOTE_CONFIG_URL;
  if (kitchenScreen && !isDemo) throw new Error(NO_DEMO);
  if (kitchenScreen && runsLastBuild) throw new Error("The demo's kitchen screens wait for the new version.");
  const own = readSettings(env, isDemo ? 'demo' : undefined);
  const settings = kitchenScreen ? await kitchenScreenSettings(own, kitchenScreen) : own;
  const lock = await takeLock(settings.dataFolder);
  if (!lock) return console.error('Kelvora is running already: its window has been brought to the front.');
  // Before the shell runs, which would make a key for secrets of its own.
  if (kitchenScreen) await signInKitchenScreen(settings, kitchenScreen);

  const build = async () => (runsLastBuild ? findLastBuild : buildPage)({ development: settings.isDevelopment });
  const runDemo = async () => (await import('./demo/startDemo')).startDemo(settings, demo);
  // In a development run, F5 shows the sources as they are now.
  const findBuild = (): Promise<string> => ready.then(([built]) => (settings.isDevelopment ? build() : built));
  // The browser is started first. Only its page waits for the build and the demo.
  const running = runShell(settings, findBuild, lock);
  const ready = Promise.all([build(), isDemo && !kitchenScreen ? runDemo() : undefined]);
  const [[, stopDemo]] = await Promise.all([ready, running]);
  await stopDemo?.();
}

loadEnvFile('.env', process.env);
await import('./ensureBrowser');
try {
  await start(process.env, readStartOptions());
} catch (error) {
  console.error(describeStartFailure(error, readSettings(process.env).dataFolder));
  process.exitCode = 1;
}
process.exit();
