/*
 * Holds the fixed words that can stand for a table or for a number, keyed by preset name, with a
 * list of further style names. tableRewordings.ts looks a wording up in the table map to fill its
 * templates, and treats a name that is not there as having no forms.
 */
import type { Language } from '@/resources/texts';

/**
 * A language added to Language does not compile here until every preset has a word for it.
 */
type Words = Record<Language, string>;

export const TABLE_WORDING_PRESETS: ReadonlyMap<string, Words & { enPlural: string }> = new Map([
  ['seat', { en: 'Seat', enPlural: 'Seats', ms: 'Tempat Duduk', cn: '座位', tw: '座位' }],
  ['counter', { en: 'Counter', enPlural: 'Counters', ms: 'Kaunter', cn: '柜台', tw: '櫃檯' }],
  ['stall', { en: 'Stall', enPlural: 'Stalls', ms: 'Gerai', cn: '摊位', tw: '攤位' }],
  ['tag', { en: 'Tag', enPlural: 'Tags', ms: 'Tag', cn: '号码牌', tw: '號碼牌' }],
  ['room', { en: 'Room', enPlural: 'Rooms', ms: 'Bilik', cn: '房间', tw: '房間' }],
  ['bed', { en: 'Bed', enPlural: 'Beds', ms: 'Katil', cn: '床位', tw: '床位' }],
  ['locker', { en: 'Locker', enPlural: 'Lockers', ms: 'Loker', cn: '柜号', tw: '櫃號' }],
  ['chair', { en: 'Chair', enPlural: 'Chairs', ms: 'Kerusi', cn: '椅位', tw: '椅位' }],
  ['station', { en: 'Station', enPlural: 'Stations', ms: 'Stesen', cn: '工位', tw: '工作站' }],
  ['bay', { en: 'Bay', enPlural: 'Bays', ms: 'Petak', cn: '车位', tw: '車位' }],
  ['unit', { en: 'Unit', enPlural: 'Units', ms: 'Unit', cn: '单位', tw: '單位' }],
  ['court', { en: 'Court', enPlural: 'Courts', ms: 'Gelanggang', cn: '场地', tw: '場地' }],
  ['lane', { en: 'Lane', enPlural: 'Lanes', ms: 'Lorong', cn: '球道', tw: '球道' }],
]);

/**
 * 'tag' is in both maps with the same words, so a change to one does not reach the other.
 */
export const NUMBER_WORDING_PRESETS: ReadonlyMap<string, Words> = new Map([
  ['number', { en: 'Number', ms: 'Nombor', cn: '号码', tw: '號碼' }],
  ['order', { en: 'Order', ms: 'Pesanan', cn: '订单', tw: '訂單' }],
  ['ticket', { en: 'Ticket', ms: 'Tiket', cn: '票号', tw: '票號' }],
  ['tag', { en: 'Tag', ms: 'Tag', cn: '号码牌', tw: '號碼牌' }],
  ['pager', { en: 'Pager', ms: 'Pager', cn: '取餐器', tw: '取餐呼叫器' }],
]);

/**
 * None of these is a key of the map above, so a lookup there finds no words for them.
 */
export const NUMBER_WORDING_STYLES: readonly string[] = ['hash', 'numberOnly', 'sameAsTable'];
