/*
 * Holds a single flag that tells whether a sync is running; whoever sets it must also clear it.
 */
import { createSlice } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

const initialState = { isSyncing: false };

const { setValue } = fieldReducers(initialState);

export const syncingSlice = createSlice({
  name: 'sync',
  initialState,
  reducers: {
    SET_IS_SYNCING: setValue('isSyncing'),
  },
});

export const { SET_IS_SYNCING } = syncingSlice.actions;
