import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

/** What an outlet calls its tables and order numbers: a preset's key, or words of its own. */
export interface TableWording {
  table?: string | { custom: { one: string; other: string } };
  number?: string | { custom: string };
}

interface DisplaySettings {
  /** 0 grid, 1 re-sortable list, 2 re-sortable grid. The names are labels only: go by the ids. */
  itemLayoutType_id: number;
  itemLayoutType_name: string;
  /** 0 pictures, 1 coloured boxes, 2 without pictures. */
  itemFrameType_id: number;
  itemFrameType_name: string;
  /** ISO 4217 numeric code. */
  currency_id: number;
  currency_name: string;
  apiTestedTime: string | null;
  apiTestedResponse: string | null;
  /** 1 by name, 2 by name descending, 3 held tables first, 4 held tables last. */
  tableSortMethodID: number;
  tableSortMethodName: string;
  enableDisplayPrice: boolean;
  enableDisplayStock: boolean;
  externalDisplayMediaUri: string;
  externalDisplayMediaType: 'image' | 'video' | '';
  /** Null for the default wording. */
  activeTableWording: TableWording | null;
}

const initialState: DisplaySettings = {
  itemLayoutType_id: 0,
  itemLayoutType_name: 'Default',
  itemFrameType_id: 2,
  itemFrameType_name: 'Without Pictures',
  currency_id: 0,
  currency_name: 'MYR',
  apiTestedTime: null,
  apiTestedResponse: null,
  tableSortMethodID: 1,
  tableSortMethodName: 'Sort A1-Z1',
  enableDisplayPrice: true,
  enableDisplayStock: true,
  externalDisplayMediaUri: '',
  externalDisplayMediaType: '',
  activeTableWording: null,
};

const { setValue, setFields, reset } = fieldReducers(initialState);

export const displaySettingsSlice = createSlice({
  name: 'displaySettings',
  initialState,
  reducers: {
    UPDATE_ITEM_LAYOUT_TYPE: setFields('itemLayoutType_id', 'itemLayoutType_name'),
    UPDATE_ITEM_FRAME_TYPE: setFields('itemFrameType_id', 'itemFrameType_name'),
    UPDATE_CURRENCY: setFields('currency_id', 'currency_name'),
    SET_TABLE_SORT_METHOD: setFields('tableSortMethodID', 'tableSortMethodName'),
    SET_DISPLAY_PRICE: setFields('enableDisplayPrice'),
    SET_DISPLAY_STOCK: setFields('enableDisplayStock'),
    SET_EXTERNAL_DISPLAY_MEDIA: setFields('externalDisplayMediaUri', 'externalDisplayMediaType'),
    SET_ACTIVE_TABLE_WORDING: setValue('activeTableWording'),
    UPDATE_API_TESTED_TIME: setValue('apiTestedTime'),
    UPDATE_API_TESTED_RESPONSE: setValue('apiTestedResponse'),
    RESET_DISPLAY_SETTINGS: reset,
  },
});

export const {
  UPDATE_ITEM_LAYOUT_TYPE,
  UPDATE_ITEM_FRAME_TYPE,
  UPDATE_CURRENCY,
  SET_TABLE_SORT_METHOD,
  SET_DISPLAY_PRICE,
  SET_DISPLAY_STOCK,
  SET_EXTERNAL_DISPLAY_MEDIA,
  SET_ACTIVE_TABLE_WORDING,
  UPDATE_API_TESTED_TIME,
  UPDATE_API_TESTED_RESPONSE,
  RESET_DISPLAY_SETTINGS,
} = displaySettingsSlice.actions;
