import type { NewRecord, TypeName } from '@/core/database';

/** Complete values for `tx.create`, so that a test names only what matters to it. */
const sample =
  <N extends TypeName>(base: () => NewRecord<N>) =>
  (values: Partial<NewRecord<N>> = {}): NewRecord<N> => ({ ...base(), ...values });

const NOON = new Date('2026-03-02T12:00:00Z');

export const sampleItem = sample<'ItemV2'>(() => ({
  id: crypto.randomUUID(),
  pluNo: '1001',
  titleName: 'Nasi Lemak',
  desc: '',
  price: 1000,
  hasStockCount: false,
  stockQty: 0,
  categoryNo: 1,
  imageUrl: '',
  boxColor: '',
  isOpenItem: false,
  isOpenQuantity: false,
  isDiscountable: true,
}));

export const sampleBill = sample<'TransactionV2'>(() => ({
  id: crypto.randomUUID(),
  outletId: 'outlet-1',
  outletName: 'Main Street',
  tableId: 'table-1',
  tableName: '1',
  quarnTableId: 1,
  tableUserName: 'Aida',
  headCount: 1,
  receiptNo: '#A1-0000001',
  startDatetime: NOON,
  endDatetime: NOON,
  subtotal: 0,
  grandTotal: 0,
  roundOff: 0,
  status: 'Unpaid',
  currency: 'SGD',
  paymentUserName: '',
  totalPayAmt: 0,
  changeAmt: 0,
  transactionRemark: '',
  refundRemarks: '',
  billDiscFeat: 0,
  billDiscParam: 0,
  billDiscAmount: 0,
  synced: false,
}));

export const sampleLine = sample<'TransItemV2'>(() => ({
  id: crypto.randomUUID(),
  itemId: 'item-1',
  pluNo: '1001',
  titleName: 'Nasi Lemak',
  desc: '',
  price: 1000,
  categoryId: 'category-1',
  categoryNo: 1,
  qty: 1,
  subtotal: 1000,
  startDatetime: NOON,
  endDatetime: NOON,
  status: 'Unpaid',
  transactionId: 'bill-1',
  noteRemarks: '',
  isDiscountable: true,
  billDiscFeat: 0,
  billDiscParam: 0,
  billDiscAmount: 0,
  salesCategoryId: 1,
  salesCategoryName: 'Dine In',
  itemDiscFeat: 0,
  itemDiscParam: 0,
  itemDiscAmount: 0,
  currency: 'SGD',
  synced: false,
}));

export const sampleOutlet = sample<'OutletV2'>(() => ({
  id: 'outlet-1',
  outlet_intId: 1,
  name: 'Main Street',
  pointsEarnRate: 1,
}));

export const sampleOperator = sample<'OperatorV2'>(() => ({
  id: crypto.randomUUID(),
  operatorNo: 1,
  operatorName: 'Aida',
  pin: '',
  isManager: false,
  ableTransferTable: false,
  ableRefunds: false,
  ableAllVoid: false,
  ableReprintReceipt: false,
  ableViewTrans: false,
  ableSplitBill: false,
  ableDiscAmt: false,
  ableDiscPercent: false,
}));

export const samplePaymentMethod = sample<'PaymentMethodV2'>(() => ({
  id: crypto.randomUUID(),
  titleName: 'Cash',
  icon: '',
  imageUrl: '',
  quarnSubFuncId: 1,
  quarnFuncId: 1,
  isActive: true,
  hasChange: true,
  coverPrice: 0,
}));

export const sampleMember = sample<'Membership'>(() => ({
  id: crypto.randomUUID(),
  name: 'Mei Ling',
  phone: '+6591234567',
  memberRegisteredAt: NOON,
}));

export const sampleCompany = sample<'Company'>(() => ({
  id: 'company-1',
  short_id: 'c1',
  company_schema: 'corner_shop',
  company_sign: '',
  title: 'Corner Shop',
  description: '',
  location: '',
  currency: 'SGD',
  created_at: NOON,
}));

export const samplePos = sample<'PosDetailsV2'>(() => ({
  id: crypto.randomUUID(),
  id_int: 1,
  POSID: 'POS1',
  POSTitle: 'Counter',
  TblAutoOnly: false,
  TblType: 'Numeric',
  TblLayoutType: 'normal_list',
  rcpt_image_base64: '',
  CustDisp1: '',
  CustDisp2: '',
  ...blankLines('Rcpt_Header', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10]),
  ...blankLines('Rcpt_Footer', [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12]),
}));

function blankLines<Name extends string, Line extends number>(name: Name, lines: readonly Line[]) {
  return Object.fromEntries(lines.map((line) => [name + line, ''])) as Record<`${Name}${Line}`, string>;
}
