/*
 * Asks the service for the configuration of the selected company and outlet and puts the answer in
 * the store. The function that asks sits in a slot of the terminal, where the timer, the return to
 * the app, a sign-in and refreshEinvoiceConfig all find it. A change of company, outlet or network
 * replaces it, which also makes the answers still on their way worthless. A 403 or 404 clears the
 * configuration.
 */
import { onAppActiveChange } from '@/core/desktop';
import { stopAll } from '@/core/stopAll';
import { CLEAR_EINVOICE_CONFIG, type RootState, SET_EINVOICE_CONFIG, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { every } from '@/core/timers';
import { readEinvoiceConfig } from '../rules/einvoiceReplies';
import { EinvoiceApiError } from '../rules/einvoiceStatus';
import { companyKeyOf, companyPath, einvoiceRequest } from './einvoiceClient';
import { einvoiceConfigRefresher } from './einvoiceRefresh';

const REFRESH_INTERVAL_MS = 30 * 60_000;
/** The outlet has no e-invoicing, or this terminal may not use it. */
const SWITCHED_OFF = [403, 404];

const targetOf = (state: RootState) => ({
  companyKey: companyKeyOf(state),
  outletId: state.generalSetting.selectedOutlet_id,
});

/** Keeps the selected outlet's e-invoice configuration in the store. Without an answer the last one stays. */
export function startEinvoiceConfig(terminal: Terminal): () => void {
  const { store, backend } = terminal;
  const slot = einvoiceConfigRefresher(terminal);

  /** One for each company and outlet. Calls during its request share it, and once it is replaced it stores nothing. */
  function createRefresher({ companyKey, outletId }: ReturnType<typeof targetOf>) {
    let running: Promise<void> | undefined;
    async function ask() {
      try {
        const reply = await einvoiceRequest(terminal, companyPath(companyKey, 'outlets', outletId, 'pos-config'));
        // The slot holds another function, or null, once the target or network has changed or the
        // keeper has stopped. A late answer for the former outlet would otherwise overwrite the
        // new one's configuration.
        if (slot.current === refresher)
          store.dispatch(SET_EINVOICE_CONFIG(readEinvoiceConfig(reply, outletId, companyKey)));
      } catch (error) {
        const isOff = error instanceof EinvoiceApiError && SWITCHED_OFF.includes(error.status);
        if (!isOff) console.log('The e-invoice configuration stays as it is:', error);
        else if (slot.current === refresher) store.dispatch(CLEAR_EINVOICE_CONFIG());
      } finally {
        running = undefined;
      }
    }
    // Two calls at once get the same promise and cause one request. The finally above empties the
    // variable, so the next call asks anew.
    const refresher = () => (running ??= ask());
    return refresher;
  }

  const refresh = () => void slot.current?.();

  function followTarget() {
    const target = targetOf(store.getState());
    const storedFor = store.getState().einvoice.outletId;
    // Another outlet's settings must not apply even briefly, so they go before the request, and
    // offline too. For the same outlet they stay.
    if (storedFor && storedFor !== target.outletId) store.dispatch(CLEAR_EINVOICE_CONFIG());
    slot.current = backend.isAppOnline() && target.companyKey && target.outletId ? createRefresher(target) : null;
    refresh();
  }

  followTarget();
  return stopAll(
    every(REFRESH_INTERVAL_MS, refresh),
    watchStore(store, targetOf, followTarget),
    backend.onOnlineChange(followTarget),
    onAppActiveChange((isActive) => isActive && refresh()),
    backend.onAuthEvent((event) => event === 'SIGNED_IN' && refresh()),
    () => {
      // Marks requests under way as outdated and leaves refreshEinvoiceConfig with nothing to run.
      slot.current = null;
    },
  );
}
