import * as v from 'valibot';
import type { OutletV2 } from '@/core/database';
import { parseJson } from '@/core/json';
import type { GrabFoodOrder } from '@/sales/rules/grabFood';

export const ORDER_STATUS = { waiting: 20, taken: 101, refunded: -7 };

const DEFAULT_ASSIGN_ID = '2';

/** What the outlet is called at the forwarder. */
export const assignIdOf = (outlet: OutletV2 | undefined) => outlet?.grabAssignId || DEFAULT_ASSIGN_ID;

const Code = v.union([v.string(), v.number()]);
const OrderId = v.union([v.pipe(v.string(), v.nonEmpty()), v.number()]);

// Loose, since the bill keeps all of the order.
const Order = v.looseObject({
  order_id: OrderId,
  order_number: v.nullish(Code),
  external_outlet_id: Code,
  order_items: v.array(
    v.looseObject({
      plu_number: v.nullish(Code),
      quantity: v.pipe(v.number(), v.minValue(0)),
      price: v.number(),
      item_remark: v.nullish(v.string()),
      sub_items: v.nullish(v.array(v.looseObject({ plu_number: v.nullish(Code) }))),
    }),
  ),
  other_info: v.looseObject({
    price: v.looseObject({ subtotal: v.number(), tax: v.nullish(v.number()) }),
    currency: v.nullish(v.looseObject({ code: v.nullish(v.string()) })),
  }),
});

const Names = v.object({
  order_id: v.nullish(Code),
  order_number: v.nullish(Code),
  external_outlet_id: v.nullish(Code),
});

/** Throws when something is missing that a bill needs. */
export const readOrder = (listed: unknown): GrabFoodOrder => v.parse(Order, listed);

/** What an order is known by, as texts; "" for what it lacks. */
export function namesOfOrder(order: unknown) {
  const names: v.InferOutput<typeof Names> = v.is(Names, order) ? order : {};
  return {
    id: String(names.order_id ?? ''),
    number: String(names.order_number ?? ''),
    outletId: String(names.external_outlet_id ?? ''),
  };
}

/** Of a bill's `grabDetails`. An order that was uploaded as a text comes back wrapped once more. */
export function namesOfStoredOrder(grabDetails: string | null) {
  const stored = parseJson(grabDetails);
  return namesOfOrder(typeof stored === 'string' ? parseJson(stored) : stored);
}
