/*
 * Runs the dashboard's HTTP server and hands requests to the voucher and invoice routes. A request
 * is read and recorded, may be met by the current fault, and is then matched to a route, a user
 * and a company before the handler gets records bound to that company's schema. Fault, invoice
 * header and reachability are shared fields consulted while serving, so a change needs no restart.
 */
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { Records } from '../backend/records';
import type { Services } from '../backend/routes';
import { type Answer, type Call, close, listen, readCall, send } from '../http';
import { INVOICE_ROUTE } from './invoice';
import { MEMBER_VOUCHER_ROUTES } from './memberVouchers';
import { failure, type RawAnswer, type Route } from './route';

const ROUTES: Route[] = [...MEMBER_VOUCHER_ROUTES, INVOICE_ROUTE];

/**
 * What the dashboard does in place of serving: nothing at all, send the caller to its front page, show that page, or
 * send the beginning of a PDF.
 */
export type DashboardFault = 'silent' | 'redirect' | 'text' | 'damaged';

/**
 * Status and content type are those of a real invoice, so only the body shows that the file is cut
 * short.
 */
const DAMAGED_PDF: RawAnswer = { status: 200, headers: { 'content-type': 'application/pdf' }, content: '%PDF-1.3\n' };

const FRONT_PAGE: RawAnswer = {
  status: 200,
  headers: { 'content-type': 'text/html; charset=utf-8' },
  content: '<!doctype html><title>Dashboard</title><p>This stands in for the web dashboard.',
};

/** The company's web dashboard, as far as terminals call it. It works on the back end's rows and trusts its tokens. */
export class DashboardServer {
  fault: DashboardFault | null = null;
  /**
   * Null leaves the invoice's own header in place, while an empty string suppresses it.
   */
  invoiceDisposition: string | null = null;
  readonly requests: Omit<Call, 'query'>[] = [];
  private reachable = true;
  /**
   * Whatever is thrown while serving, such as by a badly encoded company id, becomes a 500 answer.
   */
  private readonly server = createServer((request, response) => {
    this.serve(request, response).catch((error) => send(response, failure(500, String(error))));
  });

  constructor(private readonly services: Services) {}

  listen(): Promise<string> {
    return listen(this.server);
  }

  /**
   * The server keeps listening on its port; open connections are cut here, and serve destroys
   * later ones until it is reachable again.
   */
  setReachable(reachable: boolean): void {
    this.reachable = reachable;
    if (!reachable) this.server.closeAllConnections();
  }

  stop(): Promise<void> {
    return close(this.server);
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!this.reachable) return void response.destroy();
    const call = await readCall(request);
    const { method, path, headers, body } = call;
    // Recorded before any fault applies, so requests that get no answer are listed too, but those
    // cut while unreachable are not.
    this.requests.push({ method, path, headers, body });
    // The response stays open, so the caller waits until it gives up or the connection is cut.
    if (this.fault === 'silent') return;
    const answer = await this.answer(call);
    if ('content' in answer) response.writeHead(answer.status, answer.headers).end(answer.content);
    else send(response, answer);
  }

  private async answer(call: Call): Promise<Answer | RawAnswer> {
    // The front page comes before the faults, so a caller that follows the redirect to "/" gets
    // the page and not another redirect.
    if (call.path === '/' || this.fault === 'text') return FRONT_PAGE;
    if (this.fault === 'damaged') return DAMAGED_PDF;
    if (this.fault === 'redirect') return { status: 307, headers: { location: '/' } };

    // "/api/companies/c1/transactions/t9/invoice" gives "c1" and "/transactions/t9/invoice". Other
    // paths leave both empty, match no route and end in 404, with or without a token.
    const [, companyId = '', rest = ''] = /^\/api\/companies\/([^/]+)(\/.*)$/.exec(call.path) ?? [];
    const route = ROUTES.find(({ method, path }) => method === call.method && path.test(rest));
    if (!route) return failure(404, 'Not found');

    const { store, accounts, announce } = this.services;
    const bearer = accounts.identify(call.headers.authorization);
    if (bearer.state !== 'user') return failure(401, 'Unauthorized');
    const { userId } = bearer;
    const link = { user_id: userId, company_id: decodeURIComponent(companyId) };
    // The schema comes from the stored link between this user and this company, so a valid token
    // for another company gets 403.
    const schema = new Records(store).first('user_companies', link)?.company_schema;
    if (!schema) return failure(403, 'Forbidden');

    // Decoding follows matching, so an encoded slash stays inside its parameter.
    const parameters = route.path.exec(rest)?.slice(1).map(decodeURIComponent) ?? [];
    const records = new Records(store, { schema, userId });
    return route.answer({ ...call, records, announce, parameters, invoiceDisposition: this.invoiceDisposition });
  }
}
