import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import type { TaxDtlsV2 } from '@/core/database';
import { fieldReducers } from '../fieldReducers';

/** A line of the open bill that is not sent yet. Amounts are minor units. */
export interface CartLine {
  /** The order line made from it keeps this id. */
  id: string;
  _id: string;
  itemId: string;
  pluNo: string;
  titleName: string;
  desc: string;
  categoryNo: number;
  isDiscountable: boolean;
  /** Of one unit, without modifiers. */
  price: number;
  qty: number;
  /** Their names. */
  modifiers: string[];
  /** Of one unit. */
  modifiersSubtotal: number;
  /** One JSON text a modifier, with what it cost when it was chosen. */
  modifierDetails: string[];
  subtotal: number;
  /** 0 none, 1 amount, 2 percentage. */
  itemDiscFeat: number;
  itemDiscParam: number;
  itemDiscAmount: number;
  taxDtls: TaxDtlsV2[];
  noteRemarks: string;
  salesCategoryId: number;
  salesCategoryName: string;
  billDiscFeat: number;
  billDiscParam: number;
  billDiscAmount: number;
  /** ISO time of the first add. */
  startDatetime: string;
  /** ISO time of the last change. */
  endDatetime: string;
  status: 'Unpaid';
}

interface CartList {
  cartItems: CartLine[];
  /** The bill that the lines were added on; "" when they have no owner. An emptied cart forgets it. */
  transactionId: string;
}

const initialState: CartList = { cartItems: [], transactionId: '' };

const { setFields, reset } = fieldReducers(initialState);

export const cartListSlice = createSlice({
  name: 'cartList',
  initialState,
  reducers: {
    ADD_CART_ITEM(state, { payload }: PayloadAction<CartLine>) {
      state.cartItems.push(payload);
    },
    UPDATE_CART_ITEM(state, { payload }: PayloadAction<CartLine>) {
      const index = state.cartItems.findIndex(({ id }) => id === payload.id);
      if (index >= 0) state.cartItems[index] = payload;
    },
    REMOVE_CART_ITEM(state, { payload }: PayloadAction<Pick<CartLine, 'id'>>) {
      state.cartItems = state.cartItems.filter(({ id }) => id !== payload.id);
      if (state.cartItems.length === 0) state.transactionId = '';
    },
    CLEAR_CART_ITEM: reset,
    SET_CART_OWNER: setFields('transactionId'),
  },
});

export const { ADD_CART_ITEM, UPDATE_CART_ITEM, REMOVE_CART_ITEM, CLEAR_CART_ITEM, SET_CART_OWNER } =
  cartListSlice.actions;
