/*
 * Seeds the members of a demo outlet with their credit, points and kept bottles, then the vouchers
 * and promotional codes. Rows refer to each other by ids hashed from names, so a name has to be
 * spelt the same wherever it is used. Members are added first, because two of them are then looked
 * up by name and updated. Dates count from the present, so an offer that is open, coming or over
 * is so at every start, while the ids stay the same.
 */
import type { Records } from '../backend/records';
import type { Row, Values } from '../backend/tables';
import { demoId } from './ids';

/**
 * Credit is in sen, so 15000 is RM150; points are a plain count. The order matters: it sets how
 * long ago each one registered.
 */
const MEMBERS: [name: string, phone: string, credit: number, points: number, born: string][] = [
  ['Nurul Huda', '+60125550101', 15000, 420, '1991-04-12'],
  ['Tan Wei Ming', '+60125550102', 50000, 1860, '1978-11-03'],
  ['Kavitha Raman', '+60125550103', 2500, 95, '1986-07-21'],
  ['Daniel Fernandez', '+60125550104', 0, 310, '1995-01-30'],
  ['Chloe Lim', '+60125550105', 8000, 0, '2000-09-09'],
  ['Hafiz Rahman', '+60125550106', 0, 0, '1983-02-17'],
];

/**
 * Negative days lie in the past. The two lists of offers below call this once, as the module
 * loads; the seeding functions call it when they run.
 */
const daysFromNow = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString();

/**
 * Entries hold only what differs from `usual` in `seedMembersAndOffers`. Amounts are in sen and
 * percentages are whole figures, so 12.5 is 12.5%. The title is required because the id is made
 * from it.
 */
const VOUCHERS: (Values<'vouchers'> & { title: string })[] = [
  {
    title: 'RM5 Off',
    description: 'On bills from RM50',
    discountAmount: 500,
    isMinSpend: true,
    minSpendAmount: 5000,
    isAllowStacking: true,
  },
  {
    title: 'Members 10%',
    description: 'Up to RM20, before tax',
    calculationType: 'percentage',
    percentageDiscount: 10,
    isDiscountCapped: true,
    discountCapAmount: 2000,
    tax_order: 'before_tax',
    isMemberOnly: true,
    isAllowStacking: true,
  },
  {
    title: '5% Cashback',
    description: 'To spend on the next visit',
    campaignType: 'cashback',
    calculationType: 'percentage',
    percentageDiscount: 5,
    isMemberOnly: true,
  },
  {
    title: 'Double Points',
    description: 'Three times for each member',
    campaignType: 'points',
    pointsMultiplier: 2,
    isMemberOnly: true,
    isUnlimited: false,
    uses: 3,
    usesType: 'per-customer',
  },
  { title: 'Birthday Treat', description: 'RM15 from us', discountAmount: 1500, audience: 'assigned' },
  {
    title: 'Happy Hour',
    description: 'For every guest',
    calculationType: 'percentage',
    percentageDiscount: 12.5,
    isAllowStacking: true,
  },
  {
    title: 'Lucky Draw',
    description: 'RM10 for one winner',
    discountAmount: 1000,
    isUnlimited: false,
    uses: 1,
    isAllowStacking: true,
  },
  {
    title: 'Lantern Week',
    description: 'RM8 off, for one week',
    discountAmount: 800,
    isVoucherInDuration: false,
    voucherPeriodFrom: daysFromNow(1),
    voucherPeriodTo: daysFromNow(8),
  },
];

/**
 * Here a percentage is a fraction, unlike in the vouchers: 0.125 is 12.5%. ONTHEHOUSE takes off
 * RM1,000,000, far more than an ordinary bill comes to, and OPENING ended 30 days before the
 * start.
 */
const PROMO_CODES: (Values<'promotional_codes'> & { promo_code: string })[] = [
  { promo_code: 'WELCOME10', title: 'Welcome', discount_type: 'Percentage', discount_percentage: 0.1 },
  { promo_code: 'LANTERN8', title: 'Lantern Festival', discount_type: 'Amount', discount_amount: 800 },
  { promo_code: 'LUCKY7', title: 'Lucky Seven', discount_type: 'Percentage', discount_percentage: 0.07 },
  { promo_code: 'EIGHTH', title: 'An Eighth Off', discount_type: 'Percentage', discount_percentage: 0.125 },
  { promo_code: 'ONTHEHOUSE', title: 'On the House', discount_type: 'Amount', discount_amount: 100_000_000 },
  {
    promo_code: 'OPENING',
    title: 'Opening Week',
    discount_type: 'Percentage',
    discount_percentage: 0.2,
    is_period_enabled: true,
    start_date: daysFromNow(-37),
    end_date: daysFromNow(-30),
  },
];

/**
 * Adds one member and, where there is credit, the payment that brought it in.
 */
function seedMember(records: Records, outlet: Row<'outlets'>, index: number, member: (typeof MEMBERS)[number]): void {
  const [name, phone, memberCredit, memberPoints, dob] = member;
  // The first of the six registered 180 days ago, 30 × (6 − 0), and the last 30 days ago, so none
  // falls in the future.
  const [id, registeredAt] = [demoId('member', name), daysFromNow(-30 * (MEMBERS.length - index))];
  records.add('membership', {
    id,
    name,
    phone,
    dob,
    email: `${name.toLowerCase().replaceAll(' ', '.')}@example.com`,
    memberCredit,
    memberPoints,
    expiredPoints: 0,
    isPointsActive: true,
    memberRegisteredAt: registeredAt,
    registerOutletId: outlet.id,
    registerOutletName: outlet.name,
    storedItems: [],
  });
  // A member without credit gets no transaction, as there was no payment to record.
  if (!memberCredit) return;
  // The amount equals the whole `memberCredit`, so balance and history agree. Whoever changes one
  // has to change the other.
  records.add('membership_transaction', {
    id: demoId('first credit', name),
    memberId: id,
    outletId: outlet.id,
    receiptNo: `INIT-${Date.parse(registeredAt)}`,
    startDatetime: registeredAt,
    status: 'Paid',
    currency: 'MYR',
    paymentUserName: 'Aisha',
    grandTotal: memberCredit,
    creditEarned: memberCredit,
    payments: [{ payMethodName: 'Initial Credit', payAmt: memberCredit }],
  });
}

/** Members, and what they and other guests can save with. */
export function seedMembersAndOffers(records: Records, outlet: Row<'outlets'>): void {
  for (const [index, member] of MEMBERS.entries()) seedMember(records, outlet, index, member);
  // Both kept bottles are spelt as in `MENU`, where they are marked `depositable`. The id is a
  // hash of the name, so another spelling would point to another item.
  const whiskyKept = { itemId: demoId('item', 'Single Malt, Bottle'), itemName: 'Single Malt, Bottle', qty: 1 };
  records.update('membership', { name: 'Tan Wei Ming' }, { storedItems: [{ ...whiskyKept, expiryDate: null }] });
  const wineKept = { itemId: demoId('item', 'Shiraz, Bottle'), itemName: 'Shiraz, Bottle', qty: 2 };
  // Points that ran out 10 days ago and two bottles that ran out 14 days ago, beside the bottle
  // above that has no expiry date.
  const lapsed = { pointsExpiry: daysFromNow(-10), storedItems: [{ ...wineKept, expiryDate: daysFromNow(-14) }] };
  records.update('membership', { name: 'Daniel Fernandez' }, lapsed);

  // Spread before the voucher, so that an entry's own value holds: Lucky Draw turns `isUnlimited`
  // off and Members 10% replaces `fixed`.
  const usual = { campaignType: 'discount', calculationType: 'fixed', isActive: true, isUnlimited: true };
  records.seed(
    'vouchers',
    VOUCHERS.map((voucher) => ({ id: demoId('voucher', voucher.title), ...usual, ...voucher })),
  );
  // Birthday Treat has the audience `assigned`; this row ties it to one member, from yesterday
  // until 60 days from now.
  records.add('member_vouchers', {
    id: demoId('member voucher', 'Nurul Huda'),
    voucher_id: demoId('voucher', 'Birthday Treat'),
    member_id: demoId('member', 'Nurul Huda'),
    valid_from: daysFromNow(-1),
    expires_at: daysFromNow(60),
  });
  // Cashback earned but still pending: 5% of 20000 is 1000, so RM10 on a bill of RM200. These
  // figures are written out, so they have to be changed along with the voucher's percentage.
  records.add('voucher_redemption', {
    id: demoId('cashback', 'Nurul Huda'),
    voucherId: demoId('voucher', '5% Cashback'),
    memberId: demoId('member', 'Nurul Huda'),
    outletId: outlet.id,
    voucherTitle: '5% Cashback',
    campaignType: 'cashback',
    voucherType: 'cashback',
    grandTotal: 20000,
    finalRewardAmount: 1000,
    rewardStatus: 'success',
    redeemedAt: daysFromNow(-20),
    cashbackStatus: 'pending',
    cashbackAmount: 1000,
    cashbackExpiresAt: daysFromNow(70),
  });
  // Codes are active unless an entry says otherwise.
  records.seed(
    'promotional_codes',
    PROMO_CODES.map((code) => ({ id: demoId('promo code', code.promo_code), is_discount_active: true, ...code })),
  );
}
