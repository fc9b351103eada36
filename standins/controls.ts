import { randomBytes } from 'node:crypto';
import { registerCompany, seedStarterRows } from './backend/companies';
import { type Fault, isWithin } from './backend/faults';
import { placeQrOrder, type QrOrder } from './backend/qrOrders';
import { Records, type Tenant } from './backend/records';
import type { Services } from './backend/routes';
import type { BackendServer } from './backend/server';
import type { TableName, Values } from './backend/tables';
import type { DashboardFault, DashboardServer } from './dashboard/server';
import { fillUpTables } from './demo/floorPlan';
import type { EinvoiceService } from './einvoice/service';
import type { GatewayServer } from './gateways/server';
import type { Json } from './http';
import type { Integrations } from './integrations';
import type { RealtimeFault, RealtimeServer } from './realtime/server';

export interface Account {
  email: string;
  password: string;
  userId: string;
}

/** A company with its account, its first outlet and that outlet's first terminal. */
export interface Company extends Account {
  schema: string;
  companyId: string;
  outletId: string;
  posId: string;
}

interface NewCompany {
  /** "app_public" for the shared schema. Without it the company gets a schema of its own. */
  schema?: string;
  title?: string;
  currency?: string;
}

/** Everything that a test can do to the outside world. Arguments and results are plain JSON. */
export function createControls(
  services: Services,
  backend: BackendServer,
  realtime: RealtimeServer,
  dashboard: DashboardServer,
  gateways: GatewayServer,
  einvoice: EinvoiceService,
  integrations: Integrations,
) {
  const { store, accounts, announce } = services;
  const recordsOf = (tenant: Tenant) => new Records(store, tenant);

  /** An account that belongs to no company. */
  function addAccount(): Account {
    const [email, password] = [`owner-${randomBytes(4).toString('hex')}@example.com`, randomBytes(9).toString('hex')];
    return { email, password, userId: accounts.addUser(email, password).id };
  }

  /** An account and its company, with one outlet, one terminal, one sales category, cash and card. */
  function addCompany({ schema: wanted, title = 'Corner Shop', currency = 'MYR' }: NewCompany = {}): Company {
    const account = addAccount();
    const schema = wanted ?? `company_${randomBytes(4).toString('hex')}`;
    const records = recordsOf({ schema, userId: account.userId });
    const company = registerCompany(records, account.userId, { company_schema: schema, title, currency });
    return { ...account, schema, companyId: company.id, ...seedStarterRows(records, title) };
  }

  return {
    addAccount,
    addCompany,
    ...gateways.controls,
    ...einvoice.controls,
    ...integrations.controls,

    /** Copies of the company's rows (or those of a common table) that have the given values, oldest first. */
    rows: <Name extends TableName>(company: Tenant, table: Name, where?: Values<Name>) =>
      recordsOf(company).rows(table, where),
    /** Adds rows, filling in ids, numbers, creation times and the owner. A row whose key exists replaces it. */
    seed: <Name extends TableName>(company: Tenant, table: Name, rows: Values<Name>[]) =>
      recordsOf(company).seed(table, rows),
    update: <Name extends TableName>(company: Tenant, table: Name, where: Values<Name>, values: Values<Name>) =>
      recordsOf(company).update(table, where, values),
    remove: <Name extends TableName>(company: Tenant, table: Name, where?: Values<Name>) =>
      recordsOf(company).remove(table, where),
    fillUpTables: (company: Company, count: number) => fillUpTables(recordsOf(company), company.outletId, count),
    placeQrOrder: (company: Tenant, order: QrOrder) => placeQrOrder(recordsOf(company), announce, order),

    /** Access tokens handed out so far are refused as expired; to their holders they still look good. */
    expireTokens: () => accounts.expireTokens(),
    /** How long access tokens live from now on. */
    setTokenSeconds(seconds: number) {
      accounts.tokenSeconds = seconds;
    },
    /** From now on a sign-up with a known e-mail is answered with a user without identities, not with an error. */
    hideKnownEmails() {
      accounts.hidesKnownEmails = true;
    },
    /** Ends the sessions of one account, or of all, so that their tokens can no longer be renewed. */
    endSessions: (userId?: string) => accounts.endSessions(accounts.sessionsOf(userId)),
    sessionCount: (userId: string) => accounts.sessionsOf(userId).length,

    addFault: (fault: Fault) => backend.faults.add(fault),
    setRealtimeFault(fault: RealtimeFault) {
      realtime.fault = fault;
    },
    /** The "content-disposition" of the dashboard's invoices from now on; "" sends none. */
    setInvoiceDisposition(header: string) {
      dashboard.invoiceDisposition = header;
    },
    setDashboardFault(fault: DashboardFault) {
      dashboard.fault = fault;
    },
    /** Lets go of the answers that "hold" faults have kept so far. */
    releaseAnswers: () => backend.releaseAnswers(),
    clearFaults() {
      backend.faults.clear();
      backend.releaseAnswers();
      realtime.fault = {};
      dashboard.fault = null;
      einvoice.fault = null;
    },
    /** "down" cuts every request and realtime connection, present and future, until "up". */
    setNetwork(state: 'up' | 'down') {
      for (const server of [backend, realtime, dashboard, gateways, integrations]) server.setReachable(state === 'up');
    },

    /** Requests that reached the back end, oldest first: those to one path, or with a closing slash below it. */
    requests: (path = '/') => backend.requests.filter((request) => isWithin(request.path, path)),
    /** Events that terminals sent to the realtime server, oldest first. */
    events: (name?: string) => realtime.events.filter(({ event }) => event === (name ?? event)),
    dashboardRequests: () => [...dashboard.requests],
    forgetTraffic() {
      dashboard.requests.length = 0;
      backend.requests.length = 0;
      realtime.events.length = 0;
    },

    /** Sends a realtime event, such as "payment_status_updated", to the terminals of these outlets. */
    announce,
    /** How many connections are in the outlet's room. */
    joined: (outletId: string) => realtime.joined(outletId),
    cutRealtime: () => realtime.cut(),
    /** "down" stops the realtime server alone, until "up". */
    setRealtime: (state: 'up' | 'down') => realtime.setReachable(state === 'up'),

    /** Opens the back end's https port. */
    secure: () => backend.secure(),
    /** What "/app.json" serves from now on. */
    setRemoteConfig(config: Json) {
      backend.remoteConfig = config;
    },
  };
}

export type Controls = ReturnType<typeof createControls>;
