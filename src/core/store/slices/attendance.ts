/*
 * Clock punches wait here in a queue: each is appended in order of arrival and later dropped by
 * its id. Removal by id leaves alone a punch that was added in the meantime.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

/** A punch of the time clock that waits to be moved into the database. */
export interface PendingPunch {
  id: string;
  companySchema: string;
  ownedUserId: string;
  operatorId: string;
  operatorName: string;
  outletId: string;
  punchType: 'in' | 'out';
  /** ISO time. */
  punchedAt: string;
  posId: string;
}

const initialState: { pending: PendingPunch[] } = { pending: [] };

export const attendanceSlice = createSlice({
  name: 'attendance',
  initialState,
  reducers: {
    ADD_PUNCH({ pending }, { payload }: PayloadAction<PendingPunch>) {
      pending.push(payload);
    },
    REMOVE_PUNCHES(state, { payload: ids }: PayloadAction<readonly string[]>) {
      // Ids that match nothing are ignored: with p1 and p2 pending, ['p1', 'p9'] leaves p2.
      state.pending = state.pending.filter(({ id }) => !ids.includes(id));
    },
  },
});

export const { ADD_PUNCH, REMOVE_PUNCHES } = attendanceSlice.actions;
