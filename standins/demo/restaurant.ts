import type { Accounts } from '../backend/accounts';
import { PAYMENT_KINDS, paymentMethodId, registerCompany } from '../backend/companies';
import type { Records } from '../backend/records';
import type { Row, Values } from '../backend/tables';
import type { Company } from '../controls';
import { seedGatewayMethods } from '../gateways/merchants';
import { DEMO_GRAB_OUTLET_ID } from '../integrations/forwarder';
import { seedCatalogue } from './catalogue';
import { KIOSK_SECTIONS, RESTAURANT_SECTIONS, seedFloorPlan } from './floorPlan';
import { demoId } from './ids';
import { designedInvoice } from './invoiceTemplate';
import { seedMembersAndOffers } from './members';
import { STATIONS } from './menu';
import { drawLogo } from './pictures/logo';

const TITLE = 'Lantern & Lime';

export const DEMO: Company = {
  email: 'demo@kelvora.example',
  password: 'lantern-demo',
  userId: demoId('user', 'owner'),
  schema: 'lantern_and_lime',
  companyId: demoId('company', TITLE),
  outletId: demoId('outlet', 'Bangsar'),
  posId: 'POS1',
};

const WAITER = { ableTransferTable: true, ableSplitBill: true };
const CASHIER = { ...WAITER, ableViewTrans: true, ableReprintReceipt: true, ableDiscAmt: true, ableDiscPercent: true };
const MANAGER = { ...CASHIER, isManager: true, ableRefunds: true, ableAllVoid: true };

export const DEMO_STAFF = {
  manager: { name: 'Aisha', pin: '1111', may: 'manager: everything', rights: MANAGER },
  cashier: { name: 'Ben', pin: '2222', may: 'cashier: no refunds, no voiding of whole bills', rights: CASHIER },
  waiter: { name: 'Mei Ling', pin: '3333', may: 'waiter: orders, moves and splits', rights: WAITER },
  cook: { name: 'Ravi', pin: '4444', may: 'cook: only clocks in and out', rights: { isAttendanceOnly: true } },
  trainee: {
    name: 'Farid',
    pin: '5555',
    may: 'trainee: orders, and discounts in percent',
    rights: { ableDiscPercent: true },
  },
};

const TERMINALS = [
  [DEMO.posId, 'Front Counter', 'floor_plan'],
  ['POS2', 'Bar', 'normal_list'],
  ['POS3', 'Takeaway', 'auto_table'],
] as const;

const PAYMENT_OPTIONS = [
  ['Cash', 'Cash', 0],
  ['Credit Card', 'Card', 0],
  ['Debit Card', 'Card', 0],
  ['E-Wallet', 'Card', 0],
  ['RM10 Gift Voucher', 'Voucher', 1000],
] as const;

const REFUND_REASONS = {
  'Wrong order': '下错单',
  'Quality complaint': '品质问题',
  'Waited too long': '等候过久',
  'Charged twice': '重复收费',
  Other: '其他',
};

/** What a person needs to get into the demo restaurant, ready for the terminal. */
export function signInText(): string {
  const staff = Object.values(DEMO_STAFF).map(({ name, pin, may }) => `  PIN ${pin}  ${name.padEnd(9)} ${may}`);
  return [
    `Welcome to ${TITLE}, the demo restaurant. Sign in with`,
    '',
    `  E-mail    ${DEMO.email}`,
    `  Password  ${DEMO.password}`,
    '',
    ...staff,
  ].join('\n');
}

function addOutlet(
  records: Records,
  name: string,
  values: Values<'outlets'>,
  { hasTill = false } = {},
): Row<'outlets'> {
  const outlet = records.add('outlets', {
    id: demoId('outlet', name),
    name,
    location: 'Kuala Lumpur',
    isMembershipEnabled: true,
    pointsEarnRate: 1,
    pointsRedeemRate: 20,
    isPointsExpiryEnabled: true,
    pointsExpiryExtensionDays: 365,
    cashbackExpiryDays: 90,
    creditBonusTiers: [
      { threshold: 100, bonus: 10 },
      { threshold: 300, bonus: 45 },
    ],
    ...values,
  });
  records.add('till_settings', {
    outlet_id: outlet.id,
    enabled: hasTill,
    default_float: 30000,
    tolerance: 200,
    blind_close: true,
    manager_pin_over_tolerance: true,
    manager_pin_cash_out: hasTill,
    print_on_close: false,
    payment_checks: {},
    reasons: {
      cash_in: ['Change from the bank'],
      cash_out: ['Market run', 'Ice delivery', 'Staff meal'],
      cash_drop: ['To the safe'],
      no_sale: ['Change for a guest'],
    },
  });
  return outlet;
}

function seedTerminals(records: Records): void {
  const logo = drawLogo();
  for (const [pos_id, pos_title, table_layout_type] of TERMINALS) {
    records.add('pos_details', {
      id: demoId('terminal', pos_id),
      pos_id,
      pos_title,
      table_layout_type,
      tableNumber_auto: table_layout_type === 'auto_table',
      rcpt_image_base64: logo,
      custDisp1: TITLE,
      custDisp2: 'Kitchen & Bar',
      rcpt_header1: '12 Jalan Tanglung, Bangsar',
      rcpt_header2: '59100 Kuala Lumpur',
      rcpt_header3: 'Tel 03-5550 0142',
      rcpt_footer1: 'Thank you, see you again!',
      rcpt_footer2: 'Open daily from 7 am until late',
    });
    records.seed(
      'kp_assigns',
      Object.entries(STATIONS).map(([station, kpNo]) => ({ posId: pos_id, kpNo, kpId: station, area: station })),
    );
  }
}

function seedCheckout(records: Records): void {
  for (const [name, kind, coverPrice] of PAYMENT_OPTIONS) {
    const method = { paymentMethod_id: paymentMethodId(records, kind), hasChange: kind === 'Cash' };
    records.add('payment_options', { id: demoId('payment option', name), name, coverPrice, ...method });
  }
  seedGatewayMethods(records, 'MYR');
  const name = 'Singapore Debit';
  const foreign = records.add('payment_methods', {
    name,
    quarnFuncId: PAYMENT_KINDS.Card,
    currency_supported: ['SGD'],
  });
  const option = { name, paymentMethod_id: foreign.id, hasChange: false };
  records.add('payment_options', { id: demoId('payment option', name), ...option });
  for (const [refund_desc, refund_desc_chinese] of Object.entries(REFUND_REASONS)) {
    records.add('refund_types', { id: demoId('refund reason', refund_desc), refund_desc, refund_desc_chinese });
  }
}

export function seedDemo(records: Records, accounts: Accounts, pictures: boolean): void {
  accounts.addUser(DEMO.email, DEMO.password, { id: DEMO.userId });
  registerCompany(records, DEMO.userId, {
    id: DEMO.companyId,
    short_id: 'lantern',
    company_schema: DEMO.schema,
    title: TITLE,
    description: 'Kitchen & Bar',
    location: 'Kuala Lumpur',
    is_enabled_qr_ordering: true,
    is_enabled_membership: true,
    is_enabled_kds: true,
  });
  const restaurant = addOutlet(records, 'Bangsar', {
    isEnableOperator: true,
    isEnableAttendance: true,
    isEnableGrabfood: true,
    grab_outlet_id: DEMO_GRAB_OUTLET_ID,
  });
  const kiosk = addOutlet(
    records,
    'Sentral Kiosk',
    { description: 'A till, no PINs', invoice_a4_template: designedInvoice(TITLE) },
    { hasTill: true },
  );
  records.seed(
    'operators',
    Object.values(DEMO_STAFF).map(({ name, pin, rights }) => ({
      id: demoId('operator', name),
      operatorName: name,
      pin,
      outlet_assigned: rights === WAITER ? [restaurant.id] : [],
      ...rights,
    })),
  );
  seedTerminals(records);
  seedCheckout(records);
  seedFloorPlan(records, restaurant.id, RESTAURANT_SECTIONS);
  seedFloorPlan(records, kiosk.id, KIOSK_SECTIONS);
  seedCatalogue(records, [restaurant.id, kiosk.id], pictures);
  seedMembersAndOffers(records, restaurant);
}
