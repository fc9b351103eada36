import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = {
  /** The bill that the terminal works on; "" when none is open. */
  transactionId: '',
};

const { setFields, reset } = fieldReducers(initialState);

export const openTransSlice = createSlice({
  name: 'openTrans',
  initialState,
  reducers: {
    SET_OPEN_TRANSACTION: setFields('transactionId'),
    CLEAR_OPEN_TRANSACTION: reset,
  },
});

export const { SET_OPEN_TRANSACTION, CLEAR_OPEN_TRANSACTION } = openTransSlice.actions;
