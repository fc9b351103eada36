/*
 * Keeps the rearranged item list as one value: an update concerns the whole itemList field, not a
 * single entry, and the starting point is an empty list.
 */
import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';
import type { ResortEntry } from './resortItem';

const initialState: { itemList: ResortEntry[] } = { itemList: [] };

const { setValue, reset } = fieldReducers(initialState);

/**
 * Action types begin with the `name` string as spelt here, not with the constant's name.
 */
export const itemDraggableGridListPositioningSlice = createSlice({
  name: 'itemuDraggableGridListPositioning',
  initialState,
  reducers: {
    UPDATE_ITEM_LIST_REARRANGED_POSITION: setValue('itemList'),
    RESET_RESORT_ITEMS_LIST_REARRANGED_POSITION: reset,
  },
});

export const { UPDATE_ITEM_LIST_REARRANGED_POSITION, RESET_RESORT_ITEMS_LIST_REARRANGED_POSITION } =
  itemDraggableGridListPositioningSlice.actions;
