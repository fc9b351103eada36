import { createSlice, current, type PayloadAction } from '@reduxjs/toolkit';

/** Only the place of an item is kept. The menu shows its current data, and pictures would swell the stored state. */
export interface ResortEntry {
  id: string;
}

type CategoryOrder = PayloadAction<{ categoryNo: number | string; items: readonly ResortEntry[] }>;

interface ResortItem {
  /** The operator's order of items, by category number. */
  items: Record<string, ResortEntry[]>;
  categories: ResortEntry[];
  selectedCategoryNo: number;
  selectedCategoryId: string;
}

const initialState: ResortItem = { items: {}, categories: [], selectedCategoryNo: 0, selectedCategoryId: '' };

const entriesOf = (items: readonly ResortEntry[]) => items.map(({ id }) => ({ id }));

export const resortItemSlice = createSlice({
  name: 'ResortItem',
  initialState,
  reducers: {
    SET_RESORT_ITEMS_LIST(state, { payload }: CategoryOrder) {
      state.items[payload.categoryNo] = entriesOf(payload.items);
    },
    /** Known items keep their places; new ones go to the end. */
    SET_UPDATE_RESORT_ITEMS_LIST(state, { payload }: CategoryOrder) {
      const stored = current(state).items[payload.categoryNo] ?? [];
      const known = new Set(stored.map(({ id }) => id));
      const added = payload.items.filter(({ id }) => !known.has(id));
      if (added.length > 0) state.items[payload.categoryNo] = [...stored, ...entriesOf(added)];
    },
    /** `categoryId` is the category's number as text. */
    REMOVE_RESORT_ITEM(state, { payload }: PayloadAction<{ categoryId: string; itemId: string }>) {
      const stored = current(state).items[payload.categoryId];
      if (stored) state.items[payload.categoryId] = stored.filter(({ id }) => id !== payload.itemId);
    },
    RESET_RESORT_ITEMS_LIST: () => initialState,
  },
});

export const { SET_RESORT_ITEMS_LIST, SET_UPDATE_RESORT_ITEMS_LIST, REMOVE_RESORT_ITEM, RESET_RESORT_ITEMS_LIST } =
  resortItemSlice.actions;
