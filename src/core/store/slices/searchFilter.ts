/*
 * Keeps the text typed into the item search and the transaction search. The two share one state,
 * but each has its own set and reset action naming a single field, so clearing one search leaves
 * the other alone.
 */
import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = { searchItemFilterInput: '', searchTransactionFilterInput: '' };

const { setFields, resetFields } = fieldReducers(initialState);

export const searchFilterSlice = createSlice({
  name: 'searchFilter',
  initialState,
  reducers: {
    SET_SEARCH_ITEM_FILTER: setFields('searchItemFilterInput'),
    SET_SEARCH_TRANSACTION_FILTER: setFields('searchTransactionFilterInput'),
    RESET_SEARCH_ITEM_FILTER: resetFields('searchItemFilterInput'),
    RESET_SEARCH_TRANSACTION_FILTER: resetFields('searchTransactionFilterInput'),
  },
});

export const {
  SET_SEARCH_ITEM_FILTER,
  SET_SEARCH_TRANSACTION_FILTER,
  RESET_SEARCH_ITEM_FILTER,
  RESET_SEARCH_TRANSACTION_FILTER,
} = searchFilterSlice.actions;
