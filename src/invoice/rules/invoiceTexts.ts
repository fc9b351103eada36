export const INVOICE_LANGUAGE_CODES = ['en', 'cn', 'zh-TW', 'ms'] as const;
export type InvoiceLanguage = (typeof INVOICE_LANGUAGE_CODES)[number];

type InEveryLanguage = readonly [en: string, cn: string, tw: string, ms: string];

/** The dashboard prints the same words, so these are kept apart from the screens' texts, which outlets reword. */
export const INVOICE_TRANSLATIONS = {
  'invoice.title': ['INVOICE', '发票', '發票', 'INVOIS'],
  'invoice.thankYou': [
    'Thank you for your purchase!',
    '感谢您的惠顾！',
    '感謝您的惠顧！',
    'Terima kasih atas pembelian anda!',
  ],
  'invoice.discount': ['Discount', '折扣', '折扣', 'Diskaun'],
  'invoice.newText': ['Double-click to edit', '双击编辑', '按兩下編輯', 'Klik dua kali untuk sunting'],
  'invoice.included': ['incl.', '已含', '已含', 'termasuk'],
  'invoice.colQty': ['Qty', '数量', '數量', 'Kuantiti'],
  'invoice.colItem': ['Item', '品项', '品項', 'Item'],
  'invoice.colUnitPrice': ['Unit Price', '单价', '單價', 'Harga Seunit'],
  'invoice.colAmount': ['Amount', '金额', '金額', 'Jumlah'],
  'invoice.labelPhone': ['Tel', '电话', '電話', 'Tel'],
  'invoice.labelRegNo': ['Reg. No.', '注册号', '登記號', 'No. Daftar'],
  'invoice.labelTaxNo': ['Tax No.', '税号', '稅號', 'No. Cukai'],
  'invoice.labelInvoiceNo': ['Invoice No.', '发票号', '發票號', 'No. Invois'],
  'invoice.labelDate': ['Date', '日期', '日期', 'Tarikh'],
  'invoice.labelOutlet': ['Outlet', '门店', '門市', 'Cawangan'],
  'invoice.labelMember': ['Member', '会员', '會員', 'Ahli'],
  'transaction.splitBillInvoice': ['Split Bill Invoice', '分单发票', '分單發票', 'Invois Pecahan Bil'],
  'transaction.openTableNo': ['No.', '编号', '編號', 'No.'],
  'transaction.subtotal': ['Subtotal', '小计', '小計', 'Subjumlah'],
  'transaction.billDiscount': ['Bill Discount', '账单折扣', '賬單折扣', 'Diskaun Bil'],
  'transaction.rounding': ['Rounding', '取整', '取整', 'Pembundaran'],
  'transaction.grandTotal': ['Grand Total', '总额', '總額', 'Jumlah Keseluruhan'],
  'transaction.payment': ['Payment', '付款', '付款', 'Pembayaran'],
  'transaction.change': ['Change', '找零', '找零', 'Baki'],
  'routes.table': ['Table', '桌位', '桌位', 'Meja'],

  'status.paid': ['Paid', '已付款', '已付款', 'Sudah Bayar'],
  'status.unpaid': ['Unpaid', '未付款', '未付款', 'Belum Dibayar'],
  'status.voided': ['Voided', '已作废', '已作廢', 'Dibatalkan'],
  'status.refunded': ['Refunded', '已退款', '已退款', 'Telah Dikembalikan'],
  'status.split': ['Split', '分单', '分單', 'Dipecahkan'],
  'status.transferred': ['Transferred', '已转移', '已轉移', 'Dipindahkan'],

  'report.cash': ['Cash', '现金', '現金', 'Tunai'],
  'report.tng': ['TNG', 'TNG', 'TNG', 'TNG'],
  'report.grab': ['GrabPay', 'Grab', 'Grab', 'GrabPay'],
  'report.voucher': ['Voucher', '优惠券', '優惠券', 'Baucar'],
  'report.credit': ['Credit', '余额', '餘額', 'Kredit'],
  'report.points': ['Points', '积分', '積分', 'Mata'],
  'report.total': ['Total', '总计', '總計', 'Jumlah'],
  'report.creditcard': ['Credit Card', '信用卡', '信用卡', 'Kad Kredit'],
  'report.creditcard(amex)': ['Credit Card (Amex)', '信用卡 (运通)', '信用卡 (運通)', 'Kad Kredit (Amex)'],
  'report.creditcard(bcacc)': [
    'Credit Card (BCA CC)',
    '信用卡 (BCA 信用卡)',
    '信用卡 (BCA 信用卡)',
    'Kad Kredit (BCA CC)',
  ],
  'report.creditcard(bcadebit)': [
    'Credit Card (BCA Debit)',
    '信用卡 (BCA 借记卡)',
    '信用卡 (BCA 簽帳金融卡)',
    'Kad Kredit (BCA Debit)',
  ],
  'report.midtransqris': ['Midtrans QRIS', 'Midtrans QRIS 扫码支付', 'Midtrans QRIS 掃碼支付', 'Midtrans QRIS'],
  'report.yeahpaypaynowqr': [
    'YeahPay PayNow QR',
    'YeahPay PayNow 扫码支付',
    'YeahPay PayNow 掃碼支付',
    'YeahPay PayNow QR',
  ],
  'report.fiuupaymentgateway': ['Fiuu Payment Gateway', 'Fiuu 支付网关', 'Fiuu 支付閘道器', 'Gerbang Pembayaran Fiuu'],
  'report.revenuemonster(malaysiaonlinepaymentgateway)': [
    'RevenueMonster (Malaysia Online Payment Gateway)',
    'RevenueMonster (马来西亚在线支付网关)',
    'RevenueMonster (馬來西亞線上支付閘道器)',
    'RevenueMonster (Gerbang Pembayaran Dalam Talian Malaysia)',
  ],
} as const satisfies Record<string, InEveryLanguage>;

export type InvoiceTextKey = keyof typeof INVOICE_TRANSLATIONS;
export type InvoiceTranslate = (key: InvoiceTextKey) => string;

export function normalizeInvoiceLanguage(code: string | null | undefined): InvoiceLanguage {
  const listed = (wanted?: string | null) => INVOICE_LANGUAGE_CODES.find((language) => language === wanted);
  return listed(code) ?? listed(code?.split('-')[0]) ?? 'en';
}

export function toInvoiceLanguage(appLanguage: string): InvoiceLanguage {
  return normalizeInvoiceLanguage(appLanguage === 'tw' ? 'zh-TW' : appLanguage);
}

export function invoiceTextsFor(language: string): InvoiceTranslate {
  const column = INVOICE_LANGUAGE_CODES.indexOf(normalizeInvoiceLanguage(language));
  return (key) => INVOICE_TRANSLATIONS[key][column] ?? INVOICE_TRANSLATIONS[key][0];
}

const isTextKey = (key: string): key is InvoiceTextKey => Object.hasOwn(INVOICE_TRANSLATIONS, key);

/** A status or a payment method in the invoice's language; one without a text keeps its own name. */
export function translateName(t: InvoiceTranslate, group: 'status' | 'report', name: string): string {
  const key = `${group}.${name.toLowerCase().replace(/\s/g, '')}`;
  return isTextKey(key) ? t(key) : name;
}
