import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = {
  userId: '',
  /** The account's sign-in name. */
  outletName: '',
  /** No secret: the account's back-end user id, set for as long as it is signed in. */
  outletToken: '',
  /** The first full sync is still due. */
  newLogin: true,
  companySchema: '',
  companyName: '',
  companyId: '',
  companyShortId: '',
  outletId: '',
};

const { setFields } = fieldReducers(initialState);

export const outletAuthSlice = createSlice({
  name: 'outletAuth',
  initialState,
  reducers: {
    LOGIN_OUTLET: setFields('outletName', 'outletToken'),
    SET_NEW_LOGIN: setFields('newLogin'),
    SET_COMPANY_SCHEMA: setFields('companySchema', 'companyName'),
    SET_COMPANY_ID: setFields('companyId', 'companyShortId'),
    SET_USER_ID: setFields('userId'),
    SET_OUTLET_ID: setFields('outletId'),
    LOGOUT_OUTLET: ({ userId, companyId, companyShortId }) => ({
      ...initialState,
      userId,
      companyId,
      companyShortId,
      newLogin: false,
    }),
  },
});

export const {
  LOGIN_OUTLET,
  SET_NEW_LOGIN,
  SET_COMPANY_SCHEMA,
  SET_COMPANY_ID,
  SET_USER_ID,
  SET_OUTLET_ID,
  LOGOUT_OUTLET,
} = outletAuthSlice.actions;

export function isOutletSignedIn({ outletName, outletToken }: { outletName: string; outletToken: string }): boolean {
  return Boolean(outletName && outletToken);
}
