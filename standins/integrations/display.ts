/*
 * Plays a kitchen display that keeps orders and dishes in memory and takes them over a small HTTP
 * API. Orders become tables, and dishes and their modifiers become items in one flat list, tied
 * together by ids. Later calls add a modifier or patch a table or item by the caller's own
 * reference. The controls read the same lists to show what a cook would see, and can set a fault
 * that lasts until it is replaced.
 */
import { type Answer, asList, asObject, asText, type Call, type JsonObject } from '../http';
import { refusal, startService } from './service';

export const DISPLAY_TOKEN = 'ZGVtbw.a2l0Y2hlbg.ZGlzcGxheQ';

/** With a `tableNo`, only the calls that name this table meet it. */
type DisplayFault = { kind: 'silent' | 'text' | 'refuse'; tableNo?: string } | null;

/**
 * `parentId` is set on modifiers only, and `fields` holds what the caller sent.
 */
interface Item {
  KDSItemId: number;
  KDSTableId: number;
  parentId?: number;
  fields: JsonObject;
}

/**
 * Stands for both items and tables. Voided entries stay in the lists and are merely left out of
 * what is shown.
 */
const VOIDED = 2;
const done = (results: object): Answer => ({ status: 200, body: { results } });

/** A kitchen display of the Druvex line. */
export async function startDisplay() {
  const tables: JsonObject[] = [];
  const items: Item[] = [];
  let fault: DisplayFault = null;

  const shown = () => items.filter(({ fields }) => fields.ItemStatus !== VOIDED);

  function addItem(KDSTableId: number, fields: JsonObject, parentId?: number): number {
    // Ids are positions in the list, so nothing may ever be removed from it. The first id is 0,
    // which is why a missing parent is tested against undefined.
    const KDSItemId = items.length;
    items.push({ KDSItemId, KDSTableId, parentId, fields });
    return KDSItemId;
  }

  function addOrder({ Item, ...table }: JsonObject): Answer {
    const known = tables.findIndex(({ ReceiptNo }) => ReceiptNo === table.ReceiptNo);
    // push returns the new length, so the first table gets 1 - 1 = 0. A known receipt number keeps
    // its table as stored, and the new items join it.
    const KDSTableId = known < 0 ? tables.push(table) - 1 : known;
    for (const { Modifier, ...fields } of asList(Item).map(asObject)) {
      const id = addItem(KDSTableId, fields);
      for (const child of asList(Modifier)) addItem(KDSTableId, asObject(child), id);
    }
    return done({ KDSTableId });
  }

  /** It comes without a reference, and gets the one that it would have had in an order. */
  function addChild({ KDSTableId, KDSParentId, ...fields }: JsonObject): Answer {
    const parent = items.find((item) => item.KDSItemId === KDSParentId && item.KDSTableId === KDSTableId);
    if (!parent) return refusal(404, 'No such item');
    // A parent "A1" and the modifier "Less Ice" give "A1-Less Ice", the reference by which it can
    // be patched later.
    const SalesRef = `${parent.fields.SalesRef}-${fields.ItemName}`;
    return done({ KDSItemId: addItem(parent.KDSTableId, { ...fields, SalesRef }, parent.KDSItemId) });
  }

  function patchTable(reference: string, changes: JsonObject): Answer {
    const table = tables.find(({ ReceiptNo }) => ReceiptNo === reference);
    return table ? done(Object.assign(table, changes)) : refusal(404, 'No such order');
  }

  /** What was taken off cannot be changed any more, only taken off again. */
  function patchItem(reference: string, changes: JsonObject): Answer {
    // Several items may share a reference, and the newest one is meant. Voiding searches the
    // voided ones too, so repeating it succeeds.
    const item = (changes.ItemStatus === VOIDED ? items : shown()).findLast((one) => one.fields.SalesRef === reference);
    if (!item) return refusal(404, 'No such item');
    Object.assign(item.fields, changes);
    return done({ KDSTableId: item.KDSTableId, KDSItemId: item.KDSItemId });
  }

  function answer({ method, path, headers, body }: Call): Answer {
    if (headers.authorization !== `Bearer ${DISPLAY_TOKEN}`) return refusal(401, 'Not authenticated');
    // The reference is decoded only after the match, so an escaped slash in it does not split the
    // path. Without a match the route is undefined and falls to the 404 below.
    const [, route, reference = ''] = /^\/api\/(\w+\/\w+)(?:\/([^/]+))?$/.exec(path) ?? [];
    switch (`${method} ${route}`) {
      case 'POST order/add':
        return addOrder(asObject(body));
      case 'POST item/add':
        return addChild(asObject(body));
      case 'PATCH table/patchByReceiptNo':
        return patchTable(decodeURIComponent(reference), asObject(body));
      case 'PATCH item/patchBySalesRef':
        return patchItem(decodeURIComponent(reference), asObject(body));
      default:
        return refusal(404, 'Not found');
    }
  }

  const service = await startService((call) => {
    // A call that meets the fault is not acted on, so nothing is stored. A fault with a table
    // number spares calls whose body lacks that `TableNo`.
    if (!fault || (fault.tableNo && fault.tableNo !== asObject(call.body).TableNo)) return answer(call);
    return { silent: 'silent' as const, text: { text: 'Starting up' }, refuse: refusal(500, 'Refused') }[fault.kind];
  });

  // Voided modifiers are left out. Those of a voided dish vanish with it, since only dishes are
  // listed on their own.
  function describe({ KDSItemId, KDSTableId, fields }: Item): string {
    const children = shown().filter(({ parentId }) => parentId === KDSItemId);
    const dish = `${tables[KDSTableId]?.TableNo}: ${fields.ItemQty} ${fields.ItemName}`;
    return [dish, ...children.map((child) => asText(child.fields.ItemName))].join(', ');
  }

  const controls = {
    /** What a cook would read, a text for each dish: "5: 2 Teh Tarik, Less Ice". */
    displayedDishes: () =>
      shown()
        .filter(({ parentId, KDSTableId }) => parentId === undefined && tables[KDSTableId]?.TableStatus !== VOIDED)
        .map(describe),
    setDisplayFault(next: DisplayFault) {
      fault = next;
    },
    displayRequests: service.requests,
  };
  return { service, controls };
}
