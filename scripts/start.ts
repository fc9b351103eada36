// Builds the page and runs the program. With no back end configured, a demo restaurant stands in for one.
import path from 'node:path';
import { loadEnvFile } from '@app/envFile';
import { takeLock } from '@app/platform/lock';
import { readSettings, type Settings } from '@app/settings';
import { runShell } from '@app/shell';
import { describeStartFailure } from '@app/startFailure';
import { kitchenScreenSettings, leaveDemoAddresses, signInKitchenScreen } from './demoNeighbour';
import { buildPage } from './pageBuild';

/** Points the settings at the stand-ins. Their rows lie beside the terminal's, so that the two stay in step. */
async function startDemo(settings: Settings): Promise<() => Promise<void>> {
  const { DEMO_PRINTER_RANGE, gatewaySettings, integrationSettings, largeMenuRows, signInText, startStandins } =
    await import('@standins/index');
  const standins = await startStandins({
    folder: path.join(settings.dataFolder, 'standins'),
    pictures: true,
    printerRange: DEMO_PRINTER_RANGE,
  });
  const tables = process.argv.find((_, index, args) => args[index - 1] === '--tables');
  if (tables) standins.fillUpTables(standins.demo, Number(tables));
  if (process.argv.includes('--large-menu')) standins.seed(standins.demo, 'items', largeMenuRows());
  const { config } = settings;
  const { describePrinters, fillEmptyPrinterList } = await import('./demoPrinters');
  await fillEmptyPrinterList(settings.dataFolder, standins);
  const { storeValues, valuesOfArguments } = await import('./storedValues');
  await storeValues(settings.dataFolder, valuesOfArguments(process.argv));
  config.APP_CONFIG ||= 'production';
  config.PUBLIC_SUPABASE_URL = standins.backend;
  config.PUBLIC_SUPABASE_ANON_KEY = standins.anonKey;
  config.REALTIME_URL = standins.realtime;
  config.REALTIME_SECRET = standins.realtimeSecret;
  Object.assign(config, gatewaySettings(standins.gateways), integrationSettings(standins.integrations));
  config.OWN_IPV4 ||= '127.0.0.1';
  config.DASHBOARD_WEB_URL ||= standins.dashboard;
  config.ORDERING_WEB_URL ||= standins.backend;
  config.SUPPORT_EMAIL ||= 'support@kelvora.example';
  config.WEBMAIL_COMPOSE_URL ||= 'https://mail.kelvora.example/compose?to=';
  leaveDemoAddresses(settings);
  console.log(`${signInText()}\n${describePrinters(standins)}\nThe demo keeps its data in ${settings.dataFolder}`);
  console.log(`Play the guest of a gateway payment at ${standins.gateways}/guest`);
  console.log(`Order through GrabFood with: curl ${standins.control}/placeGrabOrder -d "[]"`);
  if (settings.isDevelopment) console.log(`Webhooks can call ${standins.integrations.webhookTarget}`);
  console.log('Put a kitchen screen beside it with: npm run kitchen');
  return standins.stop;
}

async function start(env: NodeJS.ProcessEnv): Promise<void> {
  const isDemo = !env.PUBLIC_SUPABASE_URL && !env.REMOTE_CONFIG_URL;
  const isKitchen = process.argv.includes('--kitchen');
  const own = readSettings(env, isDemo ? 'demo' : undefined);
  const settings = isKitchen ? await kitchenScreenSettings(own, Number(process.argv.at(-1)) || 1) : own;
  if (!settings) return console.error('The kitchen screen needs the demo beside it: run "npm start" first.');
  const lock = await takeLock(settings.dataFolder);
  if (!lock) return console.error('Kelvora is running already: its window has been brought to the front.');
  // Before the shell runs, which would make a key for secrets of its own.
  if (isKitchen) await signInKitchenScreen(settings);

  const build = () => buildPage({ development: settings.isDevelopment });
  // In a development run, F5 shows the sources as they are now.
  const findBuild = (): Promise<string> => ready.then(([built]) => (settings.isDevelopment ? build() : built));
  // The browser is started first. Only its page waits for the build and the demo.
  const running = runShell(settings, findBuild, lock);
  const ready = Promise.all([build(), isDemo && !isKitchen ? startDemo(settings) : undefined]);
  const [[, stopDemo]] = await Promise.all([ready, running]);
  await stopDemo?.();
}

loadEnvFile('.env', process.env);
await import('./ensureBrowser');
if (process.argv.includes('--development')) process.env.APP_CONFIG = 'development';
try {
  await start(process.env);
} catch (error) {
  console.error(describeStartFailure(error, readSettings(process.env).dataFolder));
  process.exitCode = 1;
}
process.exit();
