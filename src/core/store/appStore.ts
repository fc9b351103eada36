import { configureStore, type Middleware, type Store, Tuple } from '@reduxjs/toolkit';
import { RESET_REDUX, type RootState, rootReducer } from './rootReducer';
import { ENSURE_KDS_IDENTITY } from './slices/kds';

export type AppStore = Store<RootState>;
export type AppDispatch = AppStore['dispatch'];

/** The kitchen link needs an identity, and otherwise asks for one only when the program starts. */
const renewKdsIdentity: Middleware = (store) => (next) => (action) => {
  const result = next(action);
  if (RESET_REDUX.match(action)) store.dispatch(ENSURE_KDS_IDENTITY());
  return result;
};

/** A store in memory. `openAppStore` gives one that outlives the page. */
export function createAppStore(preloadedState?: Partial<RootState>, ...watchers: Middleware[]): AppStore {
  return configureStore({
    reducer: rootReducer,
    preloadedState,
    middleware: () => new Tuple(renewKdsIdentity, ...watchers),
    // The state holds pairing tokens, which are no browser extension's business.
    devTools: false,
  });
}
