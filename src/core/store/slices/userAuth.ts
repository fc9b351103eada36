import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = {
  userName: '',
  /** The operator's number as text; "0" is the cashier of an outlet without operators. */
  userToken: '',
};

const { setFields, reset } = fieldReducers(initialState);

export const userAuthSlice = createSlice({
  name: 'userAuth',
  initialState,
  reducers: {
    LOGIN_USER: setFields('userName', 'userToken'),
    LOGOUT_USER: reset,
  },
});

export const { LOGIN_USER, LOGOUT_USER } = userAuthSlice.actions;
