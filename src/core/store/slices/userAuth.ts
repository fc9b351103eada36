import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

const initialState = {
  userName: '',
  /** The operator's number as text; "0" is the cashier of an outlet without operators. */
  userToken: '',
  /** Numbers are not unique. "" for the cashier, and in a session that an older version stored. */
  operatorId: '',
};

type Login = { userName: string; userToken: string; operatorId?: string };

export const userAuthSlice = createSlice({
  name: 'userAuth',
  initialState,
  reducers: {
    LOGIN_USER: (_state, { payload: { userName, userToken, operatorId = '' } }: PayloadAction<Login>) => ({
      userName,
      userToken,
      operatorId,
    }),
    LOGOUT_USER: () => initialState,
  },
});

export const { LOGIN_USER, LOGOUT_USER } = userAuthSlice.actions;
