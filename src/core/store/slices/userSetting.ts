/*
 * Keeps the user's image as text, empty at the start, with one action to set it and one to reset
 * it.
 */
import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = { user_img: '' };

const { setFields, reset } = fieldReducers(initialState);

export const userSettingSlice = createSlice({
  name: 'userSettings',
  initialState,
  reducers: {
    SET_USER_IMAGE: setFields('user_img'),
    RESET_USER_SETTINGS: reset,
  },
});

export const { SET_USER_IMAGE, RESET_USER_SETTINGS } = userSettingSlice.actions;
