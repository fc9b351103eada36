import type { PaymentMethodV2 } from '@/core/database';
import { BUILD_CONFIG } from '@/core/desktop';

export const IS_DEVELOPMENT_BUILD = BUILD_CONFIG.APP_CONFIG === 'development';

/** They let a developer take payments without setting anything up in the back office. */
export const DEV_PAYMENT_METHODS: readonly PaymentMethodV2[] = [
  { id: 'dev-payment-cash', titleName: 'Cash', quarnSubFuncId: 990001, quarnFuncId: 1, hasChange: true },
  { id: 'dev-payment-card', titleName: 'Card', quarnSubFuncId: 990002, quarnFuncId: 2, hasChange: false },
  { id: 'dev-payment-qr', titleName: 'QR Pay', quarnSubFuncId: 990003, quarnFuncId: 3, hasChange: false },
  { id: 'dev-payment-voucher', titleName: 'Voucher', quarnSubFuncId: 990004, quarnFuncId: 4, hasChange: false },
].map((method) => ({
  ...method,
  _id: method.id,
  icon: '',
  imageUrl: '',
  isActive: true,
  coverPrice: 0,
  currencySupported: [],
  store_id: null,
  client_id: null,
  terminal_id: null,
  public_key: null,
  extra_info: [],
}));

const offered = IS_DEVELOPMENT_BUILD ? DEV_PAYMENT_METHODS : [];

/** Nothing for an outlet's own method, and in every other build. */
export function devPaymentMethodTitle(quarnSubFuncId: number): string | undefined {
  return offered.find((method) => method.quarnSubFuncId === quarnSubFuncId)?.titleName;
}

/** The outlet's methods; in a development build, followed by the development methods whose ids are free. */
export function withDevPaymentMethods(methods: readonly PaymentMethodV2[]): PaymentMethodV2[] {
  const taken = new Set(methods.map(({ quarnSubFuncId }) => quarnSubFuncId));
  return [...methods, ...offered.filter(({ quarnSubFuncId }) => !taken.has(quarnSubFuncId))];
}
