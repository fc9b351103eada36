/*
 * Ties the kitchen display services of a terminal to the rest of the app. The function configure
 * decides from the store and the company's switch which service works, at the start and again when
 * these inputs change. The other subscriptions hand sent lines, questions from printing, and the
 * return of the connection or of the app to the services. The function given back ends the
 * subscriptions and both services.
 */
import { posDetailsOf } from '@/core/database';
import { onAppActiveChange } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import { ENSURE_KDS_IDENTITY, isOutletSignedIn, type RootState, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { provideKitchenScreens } from '@/printing/operations/kitchenReach';
import { onSendingLines } from '@/sales/operations/announcements';
import { kdsDispatcher } from './dispatcher/dispatcher';
import { paperlessKpNos } from './dispatcher/outbox';
import { kdsCloudRelay } from './link/cloudRelay';
import { companySwitch, kdsPlaceOf, posIdentityOf } from './place';
import { kdsStationEngine } from './station/engine';

function inputsOf(state: RootState) {
  const { deviceMode, destinations, station, pairCode } = state.kds;
  const isSignedIn = isOutletSignedIn(state.outletAuth);
  return { ...kdsPlaceOf(state), ...posIdentityOf(state), isSignedIn, deviceMode, destinations, station, pairCode };
}

/** Runs the dispatcher while the device sells and the station while it is a kitchen screen, never both. */
export function startKdsBridge(terminal: Terminal): () => void {
  const { db, store, backend } = terminal;
  const dispatcher = kdsDispatcher(terminal);
  const engine = kdsStationEngine(terminal);
  const company = companySwitch(db).live();

  function configure() {
    const { isSignedIn, deviceId, deviceMode, destinations } = inputsOf(store.getState());
    // Signed out, without a deviceId or with the company's switch off there is no mode, and then
    // both services are configured off.
    const mode = isSignedIn && deviceId && company.current()[0]?.is_enabled_kds ? deviceMode : undefined;
    // They share the relay, so the one that ends goes first.
    if (mode !== 'kds') engine.configure(false);
    dispatcher.configure(mode === 'pos' ? destinations : undefined);
    if (mode === 'kds') engine.configure(true);
  }

  // Comes before the first configure, which chooses no mode without a deviceId.
  store.dispatch(ENSURE_KDS_IDENTITY());
  configure();
  return stopAll(
    watchStore(store, inputsOf, configure),
    company.subscribe(configure),
    onSendingLines(terminal, (tx, sent) => {
      // Read anew at each sending, so a changed setting counts from the next lines on. It matters
      // for the origin 'grab' alone; lines of other origins go to the dispatcher either way.
      const { isEnabled_printKp_platformIntegration } = store.getState().generalSetting;
      if (sent.origin !== 'grab' || isEnabled_printKp_platformIntegration) dispatcher.sendLines(tx, sent);
    }),
    provideKitchenScreens(terminal, {
      paperlessKpNos: (_, { billId, kpGroups }) => paperlessKpNos(db, billId, kpGroups),
      shows: (kpIds) => dispatcher.shows(kpIds),
      hasOtherTill({ posId }) {
        // Without a posId the question is about this till, and the relay is asked without a name.
        // Another till goes by its POSTitle, or by the id itself if the title is missing or empty.
        const isOwn = !posId || posId === store.getState().generalSetting.isSelected_POSID;
        const name = isOwn ? undefined : posDetailsOf(db, posId).all()[0]?.POSTitle || posId;
        return kdsCloudRelay(terminal).hasOtherTill(name);
      },
    }),
    backend.onOnlineChange(() => dispatcher.nudge()),
    onAppActiveChange((isActive) => {
      if (!isActive) return;
      dispatcher.nudge();
      engine.wake();
    }),
    () => engine.configure(false),
    () => dispatcher.stop(),
  );
}
