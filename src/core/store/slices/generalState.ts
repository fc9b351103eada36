/*
 * Holds the current sales category, whose id and name are replaced together by a single action.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

const initialState = {
  /** The sales category that new cart lines get. */
  salesCategoryId: 1,
  salesCategoryName: '',
};

export const generalStateSlice = createSlice({
  name: 'General State',
  initialState,
  reducers: {
    // Returns a whole new state, so a field added to the state must be returned here too. Number
    // turns the id '3' into 3.
    SET_SALES_CATEGORY: (
      _state,
      { payload }: PayloadAction<{ salesCategoryId: number | string; salesCategoryName: string }>,
    ) => ({
      salesCategoryId: Number(payload.salesCategoryId),
      salesCategoryName: payload.salesCategoryName,
    }),
  },
});

export const { SET_SALES_CATEGORY } = generalStateSlice.actions;
