import type { PayloadAction } from '@reduxjs/toolkit';

/** The reducers that most actions need, for the slice with this initial state. */
export function fieldReducers<State extends object>(initialState: State) {
  return {
    /** The payload is the field's new value. */
    setValue:
      <Field extends keyof State>(field: Field) =>
      (state: State, { payload }: PayloadAction<State[Field]>) => {
        state[field] = payload;
      },
    /** The payload is a record with these fields; whatever else it carries is ignored. */
    setFields:
      <Field extends keyof State>(...fields: Field[]) =>
      (state: State, { payload }: PayloadAction<Pick<State, Field>>) => {
        for (const field of fields) state[field] = payload[field];
      },
    resetFields:
      (...fields: (keyof State)[]) =>
      (state: State) => {
        for (const field of fields) state[field] = initialState[field];
      },
    reset: () => initialState,
  };
}
