import fs from 'node:fs';
import path from 'node:path';
import type { Settings } from '@app/settings';
import {
  DEMO_PRINTER_RANGE,
  gatewaySettings,
  integrationSettings,
  largeMenuRows,
  type Standins,
  signInText,
  startStandins,
} from '@standins/index';
import type { BuildConfig } from '@/core/desktop';
import { ITEM_FRAME } from '@/ordering/rules/menuLayout';
import type { DemoOptions } from '../startOptions';
import { storeValues, valuesOfAssignments } from '../storedValues';
import { leaveDemoAddresses } from './kitchenScreen';
import { describePrinters, fillEmptyPrinterList } from './printers';

const WITH_PICTURES = { itemFrameType_id: ITEM_FRAME.pictures, itemFrameType_name: 'Pictures' };

function pointAt(standins: Standins, config: BuildConfig): void {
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
}

function welcome(standins: Standins, { dataFolder, isDevelopment }: Settings): void {
  console.log(`${signInText()}\n${describePrinters(standins)}\nThe demo keeps its data in ${dataFolder}`);
  console.log(`Play the guest of a gateway payment at ${standins.gateways}/guest`);
  console.log(`Order through GrabFood with: curl ${standins.control}/placeGrabOrder -d "[]"`);
  console.log('  Within a minute its docket is printed, and the paid order stands under Transactions.');
  if (isDevelopment) console.log(`Webhooks can call ${standins.integrations.webhookTarget}`);
  console.log('Put a kitchen screen beside it with: npm run kitchen');
}

/**
 * Starts the stand-ins, points the settings at them, and gives the function that stops them. Their rows lie beside
 * the terminal's, so that the two stay in step.
 */
export async function startDemo(settings: Settings, options: DemoOptions): Promise<() => Promise<void>> {
  const folder = path.join(settings.dataFolder, 'standins');
  // No folder yet means a first start. Later starts find it and leave the display settings alone,
  // so a choice made in the demo lasts.
  if (!fs.existsSync(folder)) await storeValues(settings.dataFolder, { displaySettings: WITH_PICTURES });
  const standins = await startStandins({ folder, pictures: true, printerRange: DEMO_PRINTER_RANGE });
  if (options.tables) standins.fillUpTables(standins.demo, options.tables);
  if (options.hasLargeMenu) standins.seed(standins.demo, 'items', largeMenuRows());
  await fillEmptyPrinterList(settings.dataFolder, standins);
  // Written after the demo's own values, so that the assignments from the options have the last
  // word.
  await storeValues(settings.dataFolder, valuesOfAssignments(options.assignments));
  // Has to come before the addresses are left, because those are a copy of the config as it stands
  // then.
  pointAt(standins, settings.config);
  leaveDemoAddresses(settings);
  welcome(standins, settings);
  return standins.stop;
}
