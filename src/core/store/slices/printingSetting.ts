/*
 * Holds one printer brand and model pair; the update names both fields, and the reset is built
 * from the same initial state that gives the defaults.
 */
import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = { printerBrand: 'Bixolon', printerModel: 'SRP-350III' };

const { setFields, reset } = fieldReducers(initialState);

export const printingSettingSlice = createSlice({
  name: 'printingSetting',
  initialState,
  reducers: {
    UPDATE_PRINTING_SETTING: setFields('printerBrand', 'printerModel'),
    RESET_DEFAULT_PRINTING_SETTING: reset,
  },
});

export const { UPDATE_PRINTING_SETTING, RESET_DEFAULT_PRINTING_SETTING } = printingSettingSlice.actions;
