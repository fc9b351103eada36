/*
 * Remembers an x and y for each id, separately for portrait and landscape, so that a move in one
 * orientation leaves the place in the other.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

type Orientation = 'portrait' | 'landscape';
type Position = { x: number; y: number };
type Positions = Record<Orientation, Position>;

const AT_ORIGIN: Positions = { portrait: { x: 0, y: 0 }, landscape: { x: 0, y: 0 } };

const initialState: Record<string, Positions> = { '': AT_ORIGIN };

export const flexibleGridPositionsSlice = createSlice({
  name: 'positions',
  initialState,
  reducers: {
    SET_POSITION(state, { payload }: PayloadAction<{ id: string; position: Position; orientation: Orientation }>) {
      // Spread order matters: stored values override the origin, and the new position overrides
      // both. A first portrait {x: 5, y: 2} also stores landscape {x: 0, y: 0}.
      state[payload.id] = { ...AT_ORIGIN, ...state[payload.id], [payload.orientation]: payload.position };
    },
    RESET_POSITIONS: () => initialState,
  },
});

export const { SET_POSITION, RESET_POSITIONS } = flexibleGridPositionsSlice.actions;
