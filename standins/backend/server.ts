/*
 * Accepts requests over http, and over https once asked, and takes each through one pipeline: it
 * is read, noted, matched against the faults, answered by the routes and delivered. The faults
 * struck by a request are fetched once and passed along, because some act before the answer is
 * made and others on its way back. Requests and complaints pile up in public lists for tests to
 * inspect. Open responses and held answers are tracked privately, so that `setReachable` and
 * `releaseAnswers` can act on requests already under way. `stop` closes each port that was opened.
 */
import { createServer, type IncomingMessage, type Server, type ServerResponse, STATUS_CODES } from 'node:http';
import { createServer as createSecureServer } from 'node:https';
import { type Answer, type Call, close, type Json, listen, Refusal, readCall, send, sendHead } from '../http';
import { makeCertificate } from './certificate';
import { type Fault, Faults } from './faults';
import { orderingPage } from './orderingPage';
import { route, type Services, schemaNamedBy } from './routes';

interface SeenRequest extends Omit<Call, 'query'> {
  /** The query, decoded and without the question mark. */
  query: string;
  schema: string;
  /** Null while, or because, the request was not served. */
  status: number | null;
}

interface SecureAddress {
  /** The same back end over https. */
  backend: string;
  /** The address of the remote configuration, which names `backend`. */
  remoteConfig: string;
  /** In PEM. Nothing trusts it unless told to. */
  certificate: string;
}

/**
 * In lower case because Node lowercases the names of incoming headers, and `answer` looks for this
 * exact key.
 */
const PRIVATE_HEADER = 'x-request-timeout-ms';
const REQUESTS_KEPT = 10_000;
const CROSS_ORIGIN = { 'access-control-allow-origin': '*', 'access-control-expose-headers': '*' };

/** Ends early when the client goes away, so that no timer outlives its request. */
function pause(response: ServerResponse, ms: number): Promise<void> {
  return new Promise((resolve) => {
    // Runs for the timer or for the close, whichever comes first, and takes the other away.
    const end = () => {
      clearTimeout(timer);
      response.off('close', end);
      resolve();
    };
    // A destroyed response may have emitted `close` already, and waiting for that event would then
    // last the full delay.
    const timer = setTimeout(end, response.destroyed ? 0 : ms);
    response.once('close', end);
  });
}

/** The back end's HTTP side: what arrives, and what happens to the answer on its way back. */
export class BackendServer {
  readonly faults = new Faults();
  /**
   * Oldest first, and the oldest go once the limit is passed. An entry is added before its request
   * is answered, and its status is filled in later.
   */
  readonly requests: SeenRequest[] = [];
  /** What must never happen, and did. */
  readonly complaints: string[] = [];
  /** Served as "/app.json" in place of this back end's own address. */
  remoteConfig: Json | undefined;
  private reachable = true;
  private readonly servers: Server[] = [];
  /**
   * Responses that have not closed yet, including stalled and held ones.
   */
  private readonly underWay = new Set<ServerResponse>();
  /**
   * One resolver for each answer waiting in `deliver`.
   */
  private readonly held: (() => void)[] = [];
  private secureAddress: Promise<SecureAddress> | undefined;

  constructor(private readonly services: Services) {}

  listen(): Promise<string> {
    return this.serveOn(createServer(), 'http');
  }

  /** Opens the https port when it is first asked for: its key takes longer to make than all the rest. */
  secure(): Promise<SecureAddress> {
    // The promise is stored at once, not its result, so callers that arrive while the key is being
    // made share one certificate and one port.
    this.secureAddress ??= makeCertificate().then(async ({ cert, key }) => {
      const backend = await this.serveOn(createSecureServer({ cert, key }), 'https');
      return { backend, remoteConfig: `${backend}/app.json`, certificate: cert };
    });
    return this.secureAddress;
  }

  /** The ports stay ours while the network is down; every request on them is cut. */
  setReachable(reachable: boolean): void {
    this.reachable = reachable;
    // Destroying a response also ends any `pause` that waits on it.
    if (!reachable) for (const response of this.underWay) response.destroy();
  }

  releaseAnswers(): void {
    // The list is emptied before the first release, so an answer held afterwards waits for the
    // next call.
    for (const release of this.held.splice(0)) release();
  }

  async stop(): Promise<void> {
    // The https server joins `servers` only after its certificate is made. Closing without this
    // wait could miss a port that opens a moment later.
    await this.secureAddress;
    await Promise.all(this.servers.map(close));
  }

  private serveOn(server: Server, scheme: string): Promise<string> {
    this.servers.push(server);
    // Whatever makes `serve` reject, such as a request that cannot be read, cuts the connection
    // instead of becoming an unhandled rejection.
    server.on('request', (request, response) => this.serve(request, response).catch(() => response.destroy()));
    return listen(server, scheme);
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    if (!this.reachable) return void response.destroy();
    this.underWay.add(response);
    response.once('close', () => this.underWay.delete(response));
    response.setHeaders(new Headers(CROSS_ORIGIN));

    const call = await readCall(request);
    // Preflight requests are answered before the log and the faults, so they neither show up in
    // `requests` nor use up a fault meant for the real call.
    if (call.method === 'OPTIONS') {
      const headers = {
        'access-control-allow-methods': 'GET, HEAD, POST, PATCH, DELETE',
        'access-control-allow-headers': call.headers['access-control-request-headers'] ?? '',
      };
      return send(response, { status: 204, headers });
    }
    const page = orderingPage(call, this.services);
    if (page) return void response.writeHead(page.status, { 'content-type': 'text/html' }).end(page.html);

    // Noted before the faults are applied, so a dropped request is still listed, with its status
    // left at null.
    const seen = this.note(call);
    const faults = this.faults.strike(call);
    // A drop comes before the routes run, so a dropped write changes nothing. `loseAnswer` cuts
    // the connection only after the write is done.
    if (faults.some(({ kind }) => kind === 'drop')) return void response.destroy();
    const answer = await this.answer(call, faults);
    // Set before delivery, so a held or lost answer already shows the status it was given.
    seen.status = answer.status;
    await this.deliver(response, answer, faults);
  }

  private note(call: Call): SeenRequest {
    // The decoded parts are joined without escaping them again, which suits comparing and reading
    // but not parsing back: a value that contains `&` looks like two parameters.
    const query = [...call.query].map((parameter) => parameter.join('=')).join('&');
    // Sign-in requests carry passwords.
    const body = call.path.startsWith('/auth/') ? undefined : call.body;
    // A copy, so leaving the body out here does not take it from the call that the routes receive.
    const seen = { ...call, query, body, schema: schemaNamedBy(call), status: null };
    if (this.requests.push(seen) > REQUESTS_KEPT) this.requests.shift();
    return seen;
  }

  private async answer(call: Call, faults: Fault[]): Promise<Answer> {
    // Checked ahead of forced statuses, so a fault cannot hide the complaint.
    if (PRIVATE_HEADER in call.headers) return this.complain(call, 400, `"${PRIVATE_HEADER}" left the terminal`);
    const forced = faults.find((fault) => fault.kind === 'status');
    if (forced) {
      // Without a body of its own, a forced 503 answers with the message "Service Unavailable".
      // The routes are not reached, so a write under this fault stores nothing.
      const { status, retryAfter, body = { message: STATUS_CODES[status] ?? 'Unknown Error' } } = forced;
      return { status, body, headers: retryAfter === undefined ? {} : { 'retry-after': retryAfter } };
    }
    try {
      if (call.path !== '/app.json') return route(call, this.services, faults);
      // Only undefined means that nothing was set; a configuration of null is served as it is.
      if (this.remoteConfig !== undefined) return { status: 200, body: this.remoteConfig };
      const { backend } = await this.secure();
      return { status: 200, body: { supabase: { url: backend, anonKey: this.services.accounts.anonKey } } };
    } catch (error) {
      // A `Refusal` is an ordinary answer of the back end. Any other error is unexpected and is
      // recorded as a complaint besides giving a 500.
      return error instanceof Refusal ? error.answer : this.complain(call, 500, String(error));
    }
  }

  private complain({ method, path }: Call, status: number, reason: string): Answer {
    const message = `${method} ${path}: ${reason}`;
    this.complaints.push(message);
    return { status, body: { code: 'STANDIN', message } };
  }

  private async deliver(response: ServerResponse, answer: Answer, faults: Fault[]): Promise<void> {
    // The waits run one after another in the order of the faults, so two delays add up. They
    // precede the head, so the client sees no status until they are over.
    for (const fault of faults) {
      if (fault.kind === 'delay') await pause(response, fault.ms);
      if (fault.kind === 'hold') await new Promise<void>((release) => this.held.push(release));
    }
    if (faults.some(({ kind }) => kind === 'loseAnswer')) return void response.destroy();

    const body = sendHead(response, answer);
    // The response is never ended, so the client waits in the body until one side closes. A
    // fractional middle is cut down: of 19 bytes, 9 are sent.
    if (faults.some(({ kind }) => kind === 'stall')) return void response.write(body.subarray(0, body.length / 2));
    const slow = faults.find((fault) => fault.kind === 'slowBody');
    if (!slow) return void response.end(body);

    // Node would otherwise keep the head back until the first piece, and the client would see a
    // late answer in place of a slow body.
    response.flushHeaders();
    // Rounded up so that there are never more pieces than asked for: 19 bytes in 3 pieces go out
    // as 7, 7 and 5. An empty body skips the loop.
    const size = Math.ceil(body.length / slow.pieces);
    for (let start = 0; start < body.length; start += size) {
      await pause(response, slow.pauseMs);
      response.write(body.subarray(start, start + size));
    }
    response.end();
  }
}
