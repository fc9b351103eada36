import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { join } from 'node:path';
import { Records, type Tenant } from '../backend/records';
import type { Services } from '../backend/routes';
import { type Call, close, listen, readCall, send } from '../http';
import { fiuu } from './fiuu';
import { guestPage } from './guestPages';
import { type Ending, Ledger } from './ledger';
import { seedGatewayMethods } from './merchants';
import { midtrans } from './midtrans';
import { notify, revenueMonster } from './revenueMonster';
import type { Scene } from './route';
import { yeahPay } from './yeahPay';

/**
 * For the next request whose path ends so. "loseAnswer" cuts the line after acting, "hold" never answers, and with
 * "timeOut" something on the way answers in the gateway's place.
 */
interface GatewayFault {
  path: string;
  kind: 'loseAnswer' | 'hold' | 'timeOut';
}

/** The settings that point a terminal at the gateways behind this address. */
export function gatewaySettings(address: string) {
  return {
    REVENUE_MONSTER_OAUTH_BASE: address,
    REVENUE_MONSTER_API_BASE: address,
    REVENUE_MONSTER_CHECKOUT_BASE: address,
    REVENUE_MONSTER_REDIRECT_URL: `${address}/landing`,
    REVENUE_MONSTER_REDIRECT_LANDING: `${address}/landing`,
    FIUU_PRECREATE_BASE: address,
    FIUU_API_BASE: address,
    MIDTRANS_API_BASE: address,
    YEAHPAY_FORWARDER_BASE: address,
    YEAHPAY_ACCEPTANCE_BASE: address,
  };
}

/** All four gateways on one port, over one ledger. */
export class GatewayServer {
  private readonly server = createServer((request, response) => {
    this.serve(request, response).catch((error) => send(response, { status: 400, body: { message: String(error) } }));
  });
  private readonly scene: Scene;
  private readonly requests: Pick<Call, 'path' | 'body'>[] = [];
  private readonly faults: GatewayFault[] = [];
  private isReachable = true;

  /** With a folder, the ledger outlasts a restart. */
  constructor(services: Services, folder?: string) {
    const ledger = new Ledger((payment) => notify(services, payment), folder && join(folder, 'gateways.json'));
    this.scene = { ...services, ledger, address: '' };
  }

  readonly controls = {
    /** Gives a company the gateway methods of "MYR", "SGD" or "IDR", and returns their rows. */
    addGatewayMethods: (company: Tenant, currency: string) =>
      seedGatewayMethods(new Records(this.scene.store, company), currency),
    /** The ledger, oldest first. */
    gatewayPayments: () => this.scene.ledger.payments.map((payment) => ({ ...payment })),
    /** Plays the guest of the newest open payment, or of the one with this id. */
    endGatewayPayment: (ending: Ending, id?: string) => {
      const { ledger } = this.scene;
      const payment = ledger.payments.findLast((open) => open.state === 'open' && open.id === (id ?? open.id));
      if (!payment) throw new Error('No payment is open.');
      ledger.end(payment, ending);
    },
    addGatewayFault: (fault: GatewayFault) => void this.faults.push(fault),
    /** Requests to the gateways whose path ends so, oldest first. */
    gatewayRequests: (path = '') => this.requests.filter((request) => request.path.endsWith(path)),
  };

  async listen(): Promise<string> {
    this.scene.address = await listen(this.server);
    return this.scene.address;
  }

  setReachable(isReachable: boolean): void {
    this.isReachable = isReachable;
    if (!isReachable) this.server.closeAllConnections();
  }

  stop(): Promise<void> {
    this.scene.ledger.stop();
    return close(this.server);
  }

  private async serve(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const call = await readCall(request);
    // The guest's phone has a network of its own.
    const page = (this.isReachable || call.path === '/guest') && (await guestPage(call, this.scene));
    if (page) return void response.writeHead(page.status, page.headers).end(page.text);
    if (!this.isReachable) return void response.destroy();

    this.requests.push({ path: call.path, body: call.body });
    const faultAt = this.faults.findIndex(({ path }) => call.path.endsWith(path));
    const [fault] = faultAt < 0 ? [] : this.faults.splice(faultAt, 1);
    const { scene } = this;
    const acting = revenueMonster(call, scene) ?? fiuu(call, scene) ?? midtrans(call, scene) ?? yeahPay(call, scene);
    if (fault?.kind === 'timeOut')
      return send(response, { status: 504, body: { message: 'Endpoint request timed out' } });
    const reply = await acting;
    if (fault?.kind === 'loseAnswer') response.destroy();
    else if (!fault)
      send(response, reply ? { status: 200, body: reply } : { status: 404, body: { message: 'Not found' } });
  }
}
