import { shallowEqual } from 'react-redux';
import type { AppStore } from './appStore';
import type { RootState } from './rootReducer';

/** Calls the listener whenever what `select` picks changes (a record or list: one of its members). Returns the stop. */
export function watchStore<Value>(
  store: AppStore,
  select: (state: RootState) => Value,
  listener: (value: Value) => void,
): () => void {
  let last = select(store.getState());
  return store.subscribe(() => {
    const value = select(store.getState());
    if (shallowEqual(value, last)) return;
    last = value;
    listener(value);
  });
}
