import type { RequestListener } from 'node:http';
import { Records } from '../backend/records';
import type { Services } from '../backend/routes';
import { failure, type RawAnswer } from '../dashboard/route';
import { DEMO } from '../demo/restaurant';
import { type Answer, asObject, asText, type Call, type JsonObject, readCall, send } from '../http';
import { requestPage } from './requestPage';

/** What the service does in place of serving: refuse, show a hotspot's login page with status 200, or nothing at all. */
type EinvoiceFault = 403 | 404 | 503 | 'webPage' | 'silent';

const API_PATH = /^\/einvoice\/v1\/companies\/([^/]+)\/(?:outlets|transactions)\/([^/]+)\/([\w-]+)$/;
const PAGE_PATH = /^\/einvoice\/request\/([^/]+)\/([^/]+)$/;

/** The limit is low, so that a large table passes it. */
const DEMO_CONFIG = { enabled: true, printQr: true, requestRequiredOver: 20_000, currency: 'MYR' };

const webPage = (content: string): RawAnswer => ({ status: 200, headers: { 'content-type': 'text/html' }, content });
const namesIn = (pattern: RegExp, path: string) => pattern.exec(path)?.slice(1).map(decodeURIComponent) ?? [];

/** The e-invoice service. It reads bills from the back end and trusts its tokens; what it issues lives in memory. */
export class EinvoiceService {
  fault: EinvoiceFault | null = null;
  private readonly configs = new Map<string, JsonObject>();
  private readonly states = new Map<string, JsonObject>();
  private readonly requests: string[] = [];

  constructor(private readonly services: Services) {}

  readonly controls = {
    /** Replaces the outlet's configuration and tells its terminals. Only the demo's outlets start with one. */
    setEinvoiceConfig: (outletId: string, config: JsonObject) => {
      this.configs.set(outletId, config);
      this.services.announce([outletId], 'update_data', { dbTable: 'einvoice_settings' });
    },
    /** Sets a bill's state, such as `{ document: { status: 'valid', type: 'individual' } }`, and tells the terminals. */
    setEinvoiceState: (outletId: string, transactionId: string, state: JsonObject) => {
      this.states.set(transactionId, state);
      this.services.announce([outletId], 'einvoice_status_changed', { transactionId });
    },
    setEinvoiceFault: (fault: EinvoiceFault) => {
      this.fault = fault;
    },
    /** The ids of the outlets or bills for which this was called, oldest first. */
    einvoiceCalls: (action: 'pos-config' | 'einvoice' | 'changed') =>
      this.requests
        .map((path) => namesIn(API_PATH, path))
        .flatMap(([, id = '', called]) => (called === action ? [id] : [])),
  };

  readonly serve: RequestListener = async (request, response) => {
    try {
      const call = await readCall(request);
      this.requests.push(call.path);
      if (this.fault === 'silent') return;
      const answer = PAGE_PATH.test(call.path) ? this.answerGuest(call) : this.answerTerminal(call);
      if ('content' in answer) response.writeHead(answer.status, answer.headers).end(answer.content);
      else send(response, answer);
    } catch (error) {
      send(response, failure(500, String(error)));
    }
  };

  /** The key is the company's short id or its id. */
  private recordsOf(companyKey: string): Records | undefined {
    const common = new Records(this.services.store);
    const company_id = common.first('companies', { short_id: companyKey })?.id ?? companyKey;
    const link = common.rows('user_companies').find((row) => row.company_id === company_id);
    return link && new Records(this.services.store, { schema: link.company_schema ?? '', userId: link.user_id ?? '' });
  }

  private answerTerminal({ method, path, headers }: Call): Answer | RawAnswer {
    if (this.fault === 'webPage') return webPage('<!doctype html><h1>Sign in to use this Wi-Fi</h1>');
    if (typeof this.fault === 'number') return failure(this.fault, 'refused');
    const [companyKey = '', id = '', action] = namesIn(API_PATH, path);
    if (!action) return failure(404, 'not_found');
    const bearer = this.services.accounts.identify(headers.authorization);
    if (bearer.state !== 'user') return failure(401, 'unauthorized');
    const records = this.recordsOf(companyKey);
    if (records?.tenant.userId !== bearer.userId) return failure(403, 'forbidden');

    switch (`${method} ${action}`) {
      case 'GET pos-config': {
        const config = this.configs.get(id) ?? (bearer.userId === DEMO.userId && DEMO_CONFIG);
        const pageBaseUrl = `http://${headers.host}/einvoice/request`;
        return config ? { status: 200, body: { pageBaseUrl, ...config } } : failure(404, 'not_configured');
      }
      case 'GET einvoice':
        return { status: 200, body: { document: null, request: null, ...this.states.get(id) } };
      case 'POST changed':
        this.cancelIfTakenBack(records, id);
        return { status: 200, body: { ok: true } };
      default:
        return failure(404, 'not_found');
    }
  }

  private cancelIfTakenBack(records: Records, billId: string): void {
    const bill = records.first('transactions', { transaction_id: billId });
    const document = this.states.get(billId)?.document;
    if (!bill || bill.status === 'Paid' || !document) return;
    this.controls.setEinvoiceState(bill.outlet_id ?? '', billId, {
      document: { ...asObject(document), status: 'cancelled' },
    });
  }

  private answerGuest({ method, path }: Call): Answer | RawAnswer {
    const [companyKey = '', billId = ''] = namesIn(PAGE_PATH, path);
    const bill = this.recordsOf(companyKey)?.first('transactions', { transaction_id: billId });
    if (!bill) return failure(404, 'This bill has not reached the service yet');
    if (method === 'POST' && bill.status === 'Paid') {
      this.controls.setEinvoiceState(bill.outlet_id ?? '', billId, {
        document: { status: 'valid', type: 'individual' },
      });
    }
    return webPage(requestPage(bill.invoice_number ?? '', asText(asObject(this.states.get(billId)?.document).status)));
  }
}
