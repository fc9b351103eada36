import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { replaceFile } from '@app/durableFiles';

type GatewayName = 'Revenue Monster' | 'Fiuu' | 'Midtrans' | 'YeahPay';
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
  expiresAt: number;
  redirectUrl?: string;
  notifyUrl?: string;
}

type NewPayment = Omit<Payment, 'id' | 'refunded' | 'state' | 'expiresAt'>;

/** Every payment of every gateway, and what became of it. */
export class Ledger {
  readonly payments: Payment[];
  private readonly watchers = new Map<Payment, { onEnd?: (payment: Payment) => void; expiry: NodeJS.Timeout }>();

  /** With a file, it goes on from what stands there, and every change is in it before a terminal hears of it. */
  constructor(
    private readonly onAnyEnd: (payment: Payment) => void,
    private readonly file?: string,
  ) {
    this.payments = file && existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : [];
    for (const payment of this.payments) if (payment.state === 'open') this.watch(payment);
  }

  find(where: Partial<Payment>): Payment | undefined {
    const wanted = Object.entries(where);
    return this.payments.find((payment) => wanted.every(([name, value]) => Reflect.get(payment, name) === value));
  }

  /** Undefined when the merchant has used the reference before. */
  open(values: NewPayment, validSeconds: number, onEnd?: (payment: Payment) => void): Payment | undefined {
    const { gateway, merchant, reference } = values;
    if (this.find({ gateway, merchant, reference })) return undefined;
    const expiresAt = Date.now() + validSeconds * 1000;
    const payment: Payment = { ...values, id: randomBytes(12).toString('hex'), refunded: 0, state: 'open', expiresAt };
    this.payments.push(payment);
    this.save();
    this.watch(payment, onEnd);
    return payment;
  }

  /** False when it has ended already. */
  end(payment: Payment, ending: Ending): boolean {
    if (payment.state !== 'open') return false;
    payment.state = ending;
    this.save();
    clearTimeout(this.watchers.get(payment)?.expiry);
    this.watchers.get(payment)?.onEnd?.(payment);
    this.onAnyEnd(payment);
    return true;
  }

  /** Gives the objection, if there is one. */
  refund(payment: Payment | undefined, amount: number): string | undefined {
    if (payment?.state !== 'paid') return 'No such payment';
    if (!(amount > 0) || payment.refunded + amount > payment.amount) return 'The amount cannot be refunded';
    payment.refunded += amount;
    this.save();
    return undefined;
  }

  stop(): void {
    for (const { expiry } of this.watchers.values()) clearTimeout(expiry);
  }

  private watch(payment: Payment, onEnd?: (payment: Payment) => void): void {
    const expiry = setTimeout(() => this.end(payment, 'expired'), Math.max(0, payment.expiresAt - Date.now())).unref();
    this.watchers.set(payment, { onEnd, expiry });
  }

  private save(): void {
    if (this.file) replaceFile(this.file, JSON.stringify(this.payments));
  }
}
