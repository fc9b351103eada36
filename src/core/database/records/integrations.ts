import { text } from '../schema/properties';
import { recordType } from '../schema/recordType';

/** Stands from the refund of a GrabFood order until the forwarder has heard of it. */
export const GrabFoodRefundNotice = recordType({
  key: 'orderId',
  properties: {
    orderId: text,
    assignId: text,
  },
  unsent: { isCommon: true },
});
