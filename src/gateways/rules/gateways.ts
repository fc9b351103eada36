import type { PaymentV2 } from '@/core/database';
import type { TextKey } from '@/resources/texts';

/** How the guest pays: on the gateway's page, by scanning a picture, or at a card terminal. */
type GatewayKind = 'page' | 'code' | 'terminal';

interface GatewayTraits {
  /** Part of a payment method's title. */
  readonly title: string;
  /** What a paid bill records. */
  readonly type: string;
  /** What the bill records while the payment is open, if not `type`. */
  readonly openType?: string;
  readonly kind: GatewayKind;
  /** It cannot be asked how a payment stands: it fills in the bill's row in the back end that bears the order id. */
  readonly answersOnRow?: true;
  /** Where the customer display expects the page or code. */
  readonly displayField?: 'paymentUrl' | 'paymentQrCode';
  /** The title of the banner. */
  readonly refundFailure: TextKey;
}

/** In the order in which titles are tried. */
const TRAITS = {
  revenueMonster: {
    title: 'Revenue Monster',
    type: 'Revenue Monster',
    kind: 'page',
    answersOnRow: true,
    displayField: 'paymentUrl',
    refundFailure: 'gateway.refundFailedOnline',
  },
  fiuu: {
    title: 'Fiuu',
    type: 'Fiuu',
    kind: 'code',
    displayField: 'paymentUrl',
    refundFailure: 'gateway.refundFailedOnline',
  },
  yeahPayCard: {
    title: 'YeahPay Card Payment',
    type: 'YeahPay Card',
    kind: 'terminal',
    refundFailure: 'gateway.refundFailedTerminal',
  },
  yeahPayNow: {
    title: 'YeahPay PayNow QR',
    type: 'YeahPay PayNow',
    kind: 'terminal',
    refundFailure: 'gateway.refundFailedTerminal',
  },
  midtrans: {
    title: 'Midtrans QRIS',
    type: 'MidTrans',
    openType: 'Midtrans',
    kind: 'code',
    displayField: 'paymentQrCode',
    refundFailure: 'gateway.refundFailedTerminal',
  },
} as const satisfies Record<string, GatewayTraits>;

export type Gateway = keyof typeof TRAITS;

export const GATEWAYS: Readonly<Record<Gateway, GatewayTraits>> = TRAITS;

const IN_ORDER = Object.keys(GATEWAYS) as Gateway[];

const mentions = (text: string, words: string) => text.toLowerCase().includes(words.toLowerCase());

/** Of a payment method, or of a payment made with it. */
export function gatewayOfTitle(title: string): Gateway | undefined {
  return IN_ORDER.find((gateway) => mentions(title, GATEWAYS[gateway].title));
}

export function gatewayOfType(type: string | null): Gateway | undefined {
  return IN_ORDER.find((gateway) => mentions(type ?? '', GATEWAYS[gateway].type));
}

export function paymentThrough(gateway: Gateway, payments: readonly PaymentV2[]): PaymentV2 | undefined {
  return payments.find(({ payMethodName }) => gatewayOfTitle(payMethodName) === gateway);
}

/** What a gateway has said about one payment. Unknown ones are "". */
export interface References {
  readonly transId: string;
  readonly orderId: string;
  readonly paymentMethod: string;
  /** JSON text. */
  readonly rawResponse: string;
  /** Of the hosted page, or of the code's picture. */
  readonly address: string;
  /** What an earlier payment left on the bill's row in the back end, and so is not this one's id. */
  readonly earlierTransId: string;
}

export const NO_REFERENCES: References = {
  transId: '',
  orderId: '',
  paymentMethod: '',
  rawResponse: '',
  address: '',
  earlierTransId: '',
};

/** Of the two references, the one that is known from the payment's beginning. */
export function leadingReference(gateway: Gateway) {
  return GATEWAYS[gateway].answersOnRow
    ? ({ name: 'orderId', field: 'paymentGatewayOrderId' } as const)
    : ({ name: 'transId', field: 'paymentGatewayTransId' } as const);
}

const FIUU_CHANNEL_NAMES: Readonly<Record<string, string>> = {
  15: 'Razer Pay',
  16: 'Alipay',
  17: "Touch 'n Go Digital",
  18: 'Alipay Pre-Auth',
  19: 'Boost',
  20: 'MAE by Maybank2u',
  21: 'GrabPay',
  22: 'UnionPay',
  23: 'ShopeePay',
  24: 'DuitNow QR',
  25: 'Alipay+',
  26: 'Atome',
  36: 'WeChat Pay (CN)',
  37: 'WeChat Pay (MY)',
  38: 'PayNow',
  39: 'KBank QR',
  40: 'QRPH',
};

export const fiuuChannelName = (channelId: string) => FIUU_CHANNEL_NAMES[channelId] ?? channelId;

/** The receipt number; from a bill's second charge on with "-2", "-3", since the gateway takes an id once. */
export function midtransOrderId(receiptNo: string, usedIds: readonly string[]): string {
  const base = receiptNo.replace(/[^A-Za-z0-9_~.-]/g, '');
  const numberOf = (id: string) =>
    id === base ? 1 : id.startsWith(`${base}-`) ? Number(id.slice(base.length + 1)) : 0;
  const last = Math.max(0, ...usedIds.map((id) => numberOf(id) || 0));
  return last === 0 ? base : `${base}-${last + 1}`;
}

/** The status with which the hosted page has sent the guest back ("" for none); undefined for any other navigation. */
export function redirectStatusOf(address: string, landing: string): string | undefined {
  if (!landing || !address.includes(landing)) return undefined;
  return /[?&]status=([^&]*)/.exec(address)?.[1] ?? '';
}
