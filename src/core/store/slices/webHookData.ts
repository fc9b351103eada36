/*
 * Keeps the list of webhooks and, apart from it, the switch and endpoint of the KDS connection.
 * Webhooks carry no id, so updates, removals and copies name a position, and one that holds no
 * entry is ignored.
 */
import { createSlice, current, type PayloadAction } from '@reduxjs/toolkit';

export type WebhookMethod = 'GET' | 'POST' | 'PUT' | 'DELETE' | 'PATCH' | 'OPTIONS';
export type WebhookTrigger = `${'Item' | 'Transaction'} ${'created' | 'updated' | 'deleted' | 'voided'}`;

export interface WebhookField {
  /** Its position in the list, from 1. */
  key: number;
  propertyTitle: string;
  isEnable: boolean;
  /** The name it is sent under; "" for its own. */
  value: string;
}

export interface Webhook {
  titleName: string;
  urlType: WebhookMethod;
  urlLink: string;
  isActive: boolean;
  triggerType: WebhookTrigger;
  jsonSettings: WebhookField[];
}

interface WebHookData {
  /** Addressed by position. */
  items: Webhook[];
  druvexKDSSettings: { isActive: boolean; endpoint: string };
}

const initialState: WebHookData = { items: [], druvexKDSSettings: { isActive: false, endpoint: '' } };

export const webHookDataSlice = createSlice({
  name: 'WebHookData',
  initialState,
  reducers: {
    ADD_WEBHOOK_ITEM({ items }, { payload }: PayloadAction<Webhook>) {
      items.push(payload);
    },
    UPDATE_WEBHOOK_ITEM({ items }, { payload }: PayloadAction<{ index: number; item: Webhook }>) {
      // Without the check, a position past the end would lengthen the list instead of replacing an
      // entry.
      if (items[payload.index]) items[payload.index] = payload.item;
    },
    REMOVE_WEBHOOK_ITEM({ items }, { payload: index }: PayloadAction<number>) {
      // Later entries move up by one, so positions read before a removal no longer fit. The check
      // also stops -1, which splice would take as the last entry.
      if (items[index]) items.splice(index, 1);
    },
    DUPLICATE_WEBHOOK_ITEM({ items }, { payload }: PayloadAction<{ index: number }>) {
      const item = items[payload.index];
      // The copy goes to the end, so existing positions hold. `current` turns the draft into plain
      // data before it is spread. "Orders" becomes "Orders (Copy)", and copying that gives "Orders
      // (Copy) (Copy)".
      if (item) items.push({ ...current(item), titleName: `${item.titleName} (Copy)` });
    },
    UPDATE_DRUVEXKDS_ISACTIVE({ druvexKDSSettings }, { payload }: PayloadAction<boolean>) {
      druvexKDSSettings.isActive = payload;
    },
    UPDATE_DRUVEXKDS_ENDPOINT({ druvexKDSSettings }, { payload }: PayloadAction<string>) {
      druvexKDSSettings.endpoint = payload;
    },
  },
});

export const {
  ADD_WEBHOOK_ITEM,
  UPDATE_WEBHOOK_ITEM,
  REMOVE_WEBHOOK_ITEM,
  DUPLICATE_WEBHOOK_ITEM,
  UPDATE_DRUVEXKDS_ISACTIVE,
  UPDATE_DRUVEXKDS_ENDPOINT,
} = webHookDataSlice.actions;
