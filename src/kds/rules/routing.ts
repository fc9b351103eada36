import type { KdsDestination } from '@/core/store';
import {
  inRisingOrder,
  type KpAssignment,
  type KpGroups,
  kpIdsForKpNo,
  linesForKdsDestination,
  linesUnder,
} from '@/printing/rules/kitchenRouting';
import type { KdsPrintInput } from './outbox';
import type { KdsLine, RoutedLine } from './ticketBuilding';

/** How this terminal's kitchen-printer numbers lead to screens. */
export interface KitchenLayout {
  posId: string;
  assignments: readonly KpAssignment[];
  destinations: readonly KdsDestination[];
}

const STATION_OF_ROLE = { expo: 'EXPO', pickup: 'PICKUP' };

/** Only a station that gets every order of its ids can take a printer's place. */
export const replacesPaper = ({ role, alsoPrint, orderTypes }: KdsDestination) =>
  role === 'prep' && !alsoPrint && orderTypes.length === 0;

export const takesOrderType = ({ orderTypes }: KdsDestination, type: string) =>
  orderTypes.length === 0 || orderTypes.includes(type);

/** Whether a cook reads there what goes to these kitchen-printer ids. The pickup display is for the guests. */
export const showsKitchen = ({ role, logicalNames }: KdsDestination, kpIds: readonly string[]) =>
  role === 'expo' || (role === 'prep' && logicalNames.some((id) => kpIds.includes(id)));

export const stationsOf = ({ role, logicalNames }: KdsDestination) =>
  role === 'prep' ? logicalNames : [STATION_OF_ROLE[role]];

/** A station gets the lines of its ids; expo and pickup get all, also those that no printer would. */
export function routeLines(
  layout: KitchenLayout,
  destination: KdsDestination,
  lines: readonly KdsLine[],
  groups: KpGroups<KdsLine>,
): RoutedLine[] {
  if (destination.role === 'prep') {
    return linesForKdsDestination(groups, destination, layout.posId, layout.assignments, ({ id }) => id);
  }
  const kpNos = inRisingOrder(groups).map(([kpNo]) => kpNo);
  return lines.map((line) => ({ line, kpNo: kpNos.find((kpNo) => linesUnder(groups, kpNo).includes(line)) ?? 0 }));
}

/** The dockets that this screen stands in for: those of its numbers whose every printer id some screen has replaced. */
export function paperlessDockets(
  { posId, assignments, destinations }: KitchenLayout,
  destination: KdsDestination,
  groups: KpGroups<KdsLine>,
): KdsPrintInput {
  if (!replacesPaper(destination)) return [];
  const replaced = destinations.filter(replacesPaper).flatMap(({ logicalNames }) => logicalNames);
  return [...groups.keys()].flatMap((kpNo) => {
    const kpIds = kpIdsForKpNo(kpNo, posId, assignments);
    const isOwn = kpIds.some((id) => destination.logicalNames.includes(id));
    if (!isOwn || !kpIds.every((id) => replaced.includes(id))) return [];
    return { kpNo, lineIds: linesUnder(groups, kpNo).map(({ id }) => id), isPrinted: false };
  });
}
