import { Accounts, makeKeys } from './backend/accounts';
import { seedCommonRows } from './backend/companies';
import type { Announce } from './backend/functions';
import { keepInFolder } from './backend/journal';
import { Records } from './backend/records';
import { BackendServer } from './backend/server';
import { Store } from './backend/store';
import { serveControls } from './controlServer';
import { type Company, type Controls, createControls } from './controls';
import { DashboardServer } from './dashboard/server';
import { DEMO, seedDemo } from './demo/restaurant';
import { EinvoiceService } from './einvoice/service';
import { GatewayServer } from './gateways/server';
import { type Integrations, startIntegrations } from './integrations';
import { type PrinterControls, startPrinters } from './printers';
import { objectionToJoin } from './realtime/kitchenRelay';
import { RealtimeServer } from './realtime/server';

export { SHARED_SCHEMA } from './backend/declaration';
export type { Fault } from './backend/faults';
export type { TableName, Values } from './backend/tables';
export type { Account, Company } from './controls';
export { largeMenuRows } from './demo/catalogue';
export { demoId } from './demo/ids';
export { DEMO, DEMO_STAFF, signInText } from './demo/restaurant';
export { gatewaySettings } from './gateways/server';
export { integrationSettings } from './integrations';
export { DEMO_PRINTER_RANGE } from './printers';

export interface StandinOptions {
  /** Keeps rows, sessions, keys and gateway payments in this folder across restarts. Without it they live in memory only. */
  folder?: string;
  /** Draws the demo's item pictures, which takes a second or two. */
  pictures?: boolean;
  /** The printers' addresses begin with this. Without it they take a loopback range of their own. */
  printerRange?: string;
}

export interface Standins extends PrinterControls, Controls {
  /** The back end's address and public key. */
  backend: string;
  anonKey: string;
  /** The realtime server's address and the secret of its handshake. */
  realtime: string;
  realtimeSecret: string;
  /** The web dashboard's address. */
  dashboard: string;
  /** The first three groups of the printers' addresses, and the page that shows their latest papers. */
  printerRange: string;
  papersPage: string;
  /** The payment gateways' address. A person plays the guest at "/guest" below it. */
  gateways: string;
  /** The addresses of the GrabFood forwarder, a Druvex display and a target for webhooks. */
  integrations: Integrations['addresses'];
  /** Where other processes reach the controls. */
  control: string;
  /** The demo restaurant. */
  demo: Company;
  /** Fails if a terminal did what none may ever do, or if a stand-in itself broke. */
  stop(): Promise<void>;
}

/** Starts the outside world on free loopback ports, with the demo restaurant in it. */
export async function startStandins({
  folder,
  pictures = false,
  printerRange,
}: StandinOptions = {}): Promise<Standins> {
  const store = new Store();
  const common = new Records(store);
  const accounts = new Accounts(common);
  const fill = () => {
    makeKeys(common);
    seedCommonRows(common);
    seedDemo(new Records(store, DEMO), accounts, pictures);
  };
  if (folder) keepInFolder(store, folder, fill);
  else fill();

  const realtime = new RealtimeServer(accounts.realtimeSecret, (join) => objectionToJoin(common, accounts, join));
  const announce: Announce = (outletIds, event, data) => realtime.announce(outletIds, event, data);
  const services = { store, accounts, announce };
  const backend = new BackendServer(services);
  const dashboard = new DashboardServer(services);
  const gateways = new GatewayServer(services, folder);
  const printers = await startPrinters(printerRange);
  const integrations = await startIntegrations();
  const einvoice = new EinvoiceService(services);
  realtime.serveOthers = einvoice.serve;
  const controls = {
    ...createControls(services, backend, realtime, dashboard, gateways, einvoice, integrations),
    ...printers.controls,
  };
  const controlServer = await serveControls(controls);

  return {
    ...controls,
    backend: await backend.listen(),
    anonKey: accounts.anonKey,
    realtime: await realtime.listen(),
    realtimeSecret: accounts.realtimeSecret,
    dashboard: await dashboard.listen(),
    printerRange: printers.range,
    papersPage: printers.papersPage,
    gateways: await gateways.listen(),
    integrations: integrations.addresses,
    control: controlServer.address,
    demo: DEMO,
    async stop() {
      await Promise.all([
        backend.stop(),
        realtime.stop(),
        dashboard.stop(),
        gateways.stop(),
        printers.stop(),
        integrations.stop(),
        controlServer.stop(),
      ]);
      const complaints = backend.complaints.splice(0);
      if (complaints.length) throw new Error(`The stand-in back end complains:\n${complaints.join('\n')}`);
    },
  };
}
