import { isInGbk } from './gbk';

// biome-ignore format: a list of pairs reads better as a block
const STAND_INS: Record<string, string> = {
  '−': '-', '•': '*', '¥': '￥', '®': '(R)', '©': '(C)',
  ß: 'ss', æ: 'ae', Æ: 'AE', œ: 'oe', Œ: 'OE', ø: 'o', Ø: 'O', đ: 'd', Đ: 'D', ł: 'l', Ł: 'L', ı: 'i',
  '€': 'EUR', '£': 'GBP', '₱': 'PHP', '₹': 'INR', '₩': 'KRW', '₫': 'VND', '฿': 'THB', '₪': 'ILS', '₦': 'NGN',
  '₭': 'LAK', '៛': 'KHR', '৳': 'BDT', '₺': 'TRY', '₽': 'RUB', '₴': 'UAH', '₮': 'MNT', '₸': 'KZT',
};

const PLAIN_ASCII = /^[ -~]*$/;
const CONTROL = /[\p{Cc}\u2028\u2029]/gu;
const BEYOND_ASCII = /[^ -~]/gu;
/** "1½" must not come out as "11/2". */
const BEFORE_FRACTION = /(?<=\d)(?=[¼-¾⅐-⅞])/g;

export const withoutControls = (text: string) => text.replace(CONTROL, ' ');

function forThermalPrinter(character: string): string {
  const standIn = STAND_INS[character];
  if (standIn) return standIn;
  if (/[\p{M}\p{Cf}]/u.test(character)) return '';
  // GBK has some accented letters, but prints them as wide as a Chinese character.
  const [base = character] = character.normalize('NFD');
  if (/[a-z]/i.test(base)) return base;
  if (isInGbk(character)) return character;
  // As "1/2", "TM" or "2".
  const plain = character.normalize('NFKD').replace('\u2044', '/');
  return PLAIN_ASCII.test(plain) ? plain : '?';
}

/**
 * Every text from a record that ESC/POS carries passes through here before it is measured, so that it cannot command
 * the printer and is as wide as it counts.
 */
export function printable(text: string): string {
  if (PLAIN_ASCII.test(text)) return text;
  return withoutControls(text).replace(BEFORE_FRACTION, ' ').replace(BEYOND_ASCII, forThermalPrinter);
}

/** A text that is too long ends in "... ", which makes it one unit longer than `max`. */
export function ellipsize(text: string, max = 50): string {
  return text.length <= max ? text : `${text.slice(0, max - 3)}... `;
}
