import { randomBytes } from 'node:crypto';

export type GatewayName = 'Revenue Monster' | 'Fiuu' | 'Midtrans' | 'YeahPay';
export type Ending = 'paid' | 'refused' | 'expired' | 'cancelled';

export interface Payment {
  gateway: GatewayName;
  /** The merchant's client id or key. */
  merchant: string;
  /** What the terminal called it. */
  reference: string;
  /** What the gateway calls it. */
  id: string;
  /** Minor units, as is `refunded`. */
  amount: number;
  refunded: number;
  currency: string;
  state: 'open' | Ending;
  redirectUrl?: string;
}

export type NewPayment = Omit<Payment, 'id' | 'refunded' | 'state'>;

/** Every payment of every gateway, and what became of it. */
export class Ledger {
  readonly payments: Payment[] = [];
  private readonly watchers = new Map<Payment, { onEnd?: () => void; expiry: NodeJS.Timeout }>();

  find(where: Partial<Payment>): Payment | undefined {
    const wanted = Object.entries(where);
    return this.payments.find((payment) => wanted.every(([name, value]) => Reflect.get(payment, name) === value));
  }

  /** Undefined when the merchant has used the reference before. */
  open(values: NewPayment, validSeconds: number, onEnd?: (payment: Payment) => void): Payment | undefined {
    const { gateway, merchant, reference } = values;
    if (this.find({ gateway, merchant, reference })) return undefined;
    const payment: Payment = { ...values, id: randomBytes(12).toString('hex'), refunded: 0, state: 'open' };
    this.payments.push(payment);
    const expiry = setTimeout(() => this.end(payment, 'expired'), validSeconds * 1000).unref();
    this.watchers.set(payment, { onEnd: () => onEnd?.(payment), expiry });
    return payment;
  }

  /** False when it has ended already. */
  end(payment: Payment, ending: Ending): boolean {
    if (payment.state !== 'open') return false;
    payment.state = ending;
    clearTimeout(this.watchers.get(payment)?.expiry);
    this.watchers.get(payment)?.onEnd?.();
    return true;
  }

  /** Gives the objection, if there is one. */
  refund(payment: Payment | undefined, amount: number): string | undefined {
    if (payment?.state !== 'paid') return 'No such payment';
    if (!(amount > 0) || payment.refunded + amount > payment.amount) return 'The amount cannot be refunded';
    payment.refunded += amount;
    return undefined;
  }

  stop(): void {
    for (const { expiry } of this.watchers.values()) clearTimeout(expiry);
  }
}
