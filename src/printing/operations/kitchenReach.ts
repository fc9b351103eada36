import type { TransactionV2 } from '@/core/database';
import { showNotice } from '@/core/notices';
import { SET_KITCHEN } from '@/core/store';
import { perTerminal } from '@/core/terminal';
import { showsKitchen } from '@/kds/rules/routing';
import { i18n } from '@/resources/texts';
import type { KitchenLine, KpGroups } from '../rules/kitchenRouting';
import { holdsAnyRole, SMALL_LABEL_ROLE, servesKitchen } from '../rules/printerRoles';
import { ABSENT_BUILT_IN_PRINTER, ABSENT_PRINTER_SDK } from './absentDevices';
import { devicesOf } from './devices';
import type { Station } from './kitchenPapers';
import { type Printing, savedPrinters } from './printContext';

/** Whoever sent the order has turned to the next guest by the time a printer is given up. */
export const KITCHEN_BANNER_MS = 20_000;

/** What a terminal's kitchen screens take off its printers. */
interface KitchenScreens {
  /** Of the numbers of a new order, those that need no paper. Asked in the write that sends it. */
  paperlessKpNos(kpNos: number[], order: { billId: string; kpGroups: KpGroups }): Iterable<number>;
  /** Whether a cook reads there, with or without paper, what goes to these kitchen-printer ids. */
  shows(kpIds: readonly string[]): boolean;
  /** Whether another till that sends to them is running, which may have sent this bill's dishes. */
  hasOtherTill(bill: TransactionV2): boolean;
}

const screensOf = perTerminal(() => new Set<KitchenScreens>());

/** Returns the function that takes them back. */
export function provideKitchenScreens(terminal: Pick<Printing, 'db'>, screens: KitchenScreens): () => void {
  screensOf(terminal).add(screens);
  return () => void screensOf(terminal).delete(screens);
}

export function withoutPaperless<Line extends KitchenLine>(
  terminal: Printing,
  kpGroups: KpGroups<Line>,
  billId: string,
): KpGroups<Line> {
  const onPaper = new Map(kpGroups);
  for (const screens of screensOf(terminal)) {
    try {
      for (const kpNo of screens.paperlessKpNos([...kpGroups.keys()], { billId, kpGroups })) onPaper.delete(kpNo);
    } catch (error) {
      console.error('The kitchen screens could not say what they serve, so it goes on paper:', error);
    }
  }
  return onPaper;
}

export const isOnScreen = (terminal: Printing, { kpIds }: Station) =>
  [...screensOf(terminal)].some((screens) => screens.shows(kpIds));

export const hasOtherTill = (terminal: Printing, bill: TransactionV2) =>
  [...screensOf(terminal)].some((screens) => screens.hasOtherTill(bill));

function hasDevices(terminal: Printing): boolean {
  const { builtIn, sdk } = devicesOf(terminal);
  return builtIn !== ABSENT_BUILT_IN_PRINTER || sdk !== ABSENT_PRINTER_SDK;
}

export const canPrint = (terminal: Printing) => savedPrinters(terminal).some(servesKitchen) || hasDevices(terminal);

/** The kitchen-printer ids that this terminal's orders go to. */
export function assignedKpIds({ db, store }: Printing): string[] {
  const posId = store.getState().generalSetting.isSelected_POSID;
  return db.query('KpAssignV2').where('posId == $0', posId).values('kpId');
}

/** Whether anything that is ordered here can reach a cook. */
function hasKitchen(terminal: Printing): boolean {
  const { kds } = terminal.store.getState();
  const kpIds = assignedKpIds(terminal);
  return (
    hasDevices(terminal) ||
    savedPrinters(terminal).some((printer) => holdsAnyRole(printer, [...kpIds, SMALL_LABEL_ROLE])) ||
    kds.destinations.some((destination) => showsKitchen(destination, kpIds))
  );
}

/** Ends the word about a missing kitchen, and the answer that there is none, once there is one. */
export function noticeKitchen(terminal: Printing): void {
  const { store } = terminal;
  if (store.getState().savedPrinterSlice.kitchen && hasKitchen(terminal)) store.dispatch(SET_KITCHEN(''));
}

/** The day on which staff were last told of a station. */
const toldOn = perTerminal(() => new Map<string, string>());

/**
 * For stations whose dishes go nowhere. Many a barista stands beside the till, so one word a day is enough, unless staff
 * have asked for the paper. When no order from here reaches anybody, that stays in sight until they have dealt with it.
 */
export function tellOfUnserved(terminal: Printing, stations: readonly Station[], isAskedFor: boolean): void {
  const { store, now } = terminal;
  if (stations.length === 0) return;
  if (!isAskedFor && !hasKitchen(terminal)) {
    if (!store.getState().savedPrinterSlice.kitchen) store.dispatch(SET_KITCHEN('missing'));
    return;
  }
  const { t } = i18n;
  const news = new Map<string, string>();
  for (const { kpNo, kpIds, sections } of stations) {
    for (const kpId of kpIds) news.set(kpId, kpId);
    if (kpIds.length > 0) continue;
    const dishes = new Set(sections.flatMap(({ lines }) => lines.map(({ titleName }) => titleName)));
    news.set(String(kpNo), t('printingText.kitchenNumber', { number: kpNo, dishes: [...dishes].join(', ') }));
  }
  const told = toldOn(terminal);
  const today = now().toDateString();
  for (const station of news.keys()) {
    if (told.get(station) === today && !isAskedFor) news.delete(station);
    told.set(station, today);
  }
  if (news.size === 0) return;
  showNotice({
    title: t('printingText.noPrinterFor', { stations: [...news.values()].join(', ') }),
    alertType: 'warn',
    duration: KITCHEN_BANNER_MS,
  });
}
