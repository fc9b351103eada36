/*
 * Keeps the chosen category filter as an id, a number and a title, which one action covers
 * together so that the three stay in step; the reset is built from the same initial values.
 */
import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = {
  selectedCategoryId: '',
  /** 0 for "All". */
  selectedCategoryNo: 0,
  selectedCategoryTitleName: '',
};

const { setFields, reset } = fieldReducers(initialState);

export const categoryFilterSlice = createSlice({
  name: 'categoryFilter',
  initialState,
  reducers: {
    UPDATE_CATEGORY_FILTER: setFields('selectedCategoryId', 'selectedCategoryNo', 'selectedCategoryTitleName'),
    RESET_CATEGORY_FILTER: reset,
  },
});

export const { UPDATE_CATEGORY_FILTER, RESET_CATEGORY_FILTER } = categoryFilterSlice.actions;
