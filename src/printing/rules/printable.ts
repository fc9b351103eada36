import { isInGbk } from './gbk';

// biome-ignore format: a list of pairs reads better as a block
const STAND_INS: Record<string, string> = {
  '−': '-', '•': '*', '¥': '￥',
  ß: 'ss', æ: 'ae', Æ: 'AE', œ: 'oe', Œ: 'OE', ø: 'o', Ø: 'O', đ: 'd', Đ: 'D', ł: 'l', Ł: 'L', ı: 'i',
  '€': 'EUR', '£': 'GBP', '₱': 'PHP', '₹': 'INR', '₩': 'KRW', '₫': 'VND', '฿': 'THB', '₪': 'ILS', '₦': 'NGN',
  '₭': 'LAK', '៛': 'KHR', '৳': 'BDT', '₺': 'TRY', '₽': 'RUB', '₴': 'UAH', '₮': 'MNT', '₸': 'KZT',
};

const PLAIN_ASCII = /^[ -~]*$/;
const CONTROL = /[\p{Cc}\u2028\u2029]/gu;
const BEYOND_ASCII = /[^ -~]/gu;

function forThermalPrinter(character: string): string {
  const standIn = STAND_INS[character];
  if (standIn) return standIn;
  if (/[\p{M}\p{Cf}]/u.test(character)) return '';
  // GBK has some accented letters, but prints them as wide as a Chinese character.
  const [base = character] = character.normalize('NFD');
  if (/[a-z]/i.test(base)) return base;
  if (isInGbk(character)) return character;
  return /\s/.test(character) ? ' ' : '?';
}

/**
 * Every text from a record passes through here before it is measured, so that it cannot command the printer and is as
 * wide as it counts. Only the shop's own header and footer are `lines`, which keep their line feeds.
 */
export function printable(text: string, place: 'line' | 'lines' | 'label' = 'line'): string {
  if (place === 'label') return text.replace(CONTROL, ' ').replace(/[\^~]/g, ' ');
  if (PLAIN_ASCII.test(text)) return text;
  const lines = place === 'lines' ? text.split(/\r?\n/) : [text];
  return lines.map((line) => line.replace(CONTROL, ' ').replace(BEYOND_ASCII, forThermalPrinter)).join('\n');
}

/** A text that is too long ends in "... ", which makes it one unit longer than `max`. */
export function ellipsize(text: string, max = 50): string {
  return text.length <= max ? text : `${text.slice(0, max - 3)}... `;
}
