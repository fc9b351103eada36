import { isValiError } from 'valibot';
import { formatErrorMessage } from '@/core/errors';
import { createSerialRunner } from '@/core/serialRunner';
import { stopAll } from '@/core/stopAll';
import { isOutletSignedIn, type RootState, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { currentGeneration } from '@/sync/operations/foundations/generation';
import { assignIdOf, namesOfOrder, ORDER_STATUS, readOrder } from '../rules/grabFoodOrders';
import { createGrabFoodClient } from './grabFoodClient';
import { importOrder, warnOfUnreadableOrder } from './grabFoodImport';
import { startGrabFoodRefunds } from './grabFoodRefunds';

const CYCLE_MS = 60_000;

/** What the outlet is called at GrabFood, and at the forwarder. */
interface Place {
  grabOutletId: string;
  assignId: string;
}

function inputsOf({ outletAuth, generalSetting, kds }: RootState) {
  // Before the first sync is through there is no menu, and every dish would be left out as unknown.
  const isSelling = isOutletSignedIn(outletAuth) && !outletAuth.newLogin && kds.deviceMode === 'pos';
  return { isSelling, outletId: generalSetting.selectedOutlet_id };
}

/** Takes the outlet's GrabFood orders from the forwarder once a minute, and tells it of refunds. */
export function startGrabFoodBridge(terminal: Terminal): () => void {
  const { db, store, backend } = terminal;
  const client = createGrabFoodClient(terminal);
  const cycles = createSerialRunner();
  let running: { key: string; place: Place; timer: ReturnType<typeof setInterval> } | undefined;
  /** An order came in just before the mark was cleared, so the mark will not tell of it. */
  let isOrderUnmarked = false;
  /** Staff were told of these paid orders. */
  const unreadable = new Set<string>();

  async function take(place: Place, listed: unknown): Promise<boolean> {
    const { id, number } = namesOfOrder(listed);
    try {
      importOrder(terminal, readOrder(listed));
      await client.updateOrderStatus(place.assignId, id, ORDER_STATUS.taken);
      return true;
    } catch (error) {
      console.error(`❌ Process Error (${number}):`, formatErrorMessage(error));
      // It is offered again each minute, since an update may learn to read it.
      const name = number || id;
      if (isValiError(error) && !unreadable.has(name)) warnOfUnreadableOrder(name);
      if (isValiError(error)) unreadable.add(name);
      return false;
    }
  }

  /** The mark is cleared only when nothing of this outlet waits: without it, the rest would not be offered again. */
  async function cycle(): Promise<void> {
    if (!running) return;
    const { place } = running;
    const generation = currentGeneration(terminal);
    const isWanted = () => running?.place === place && generation.isCurrent();

    if (isOrderUnmarked || (await client.checkHeartbeat(place.assignId))) {
      const listing = await client.fetchOrders(place.assignId);
      const own = listing.filter((order) => namesOfOrder(order).outletId === place.grabOutletId);
      const taken = [];
      for (const order of own) taken.push(isWanted() && (await take(place, order)));
      if (taken.includes(false)) return;
      isOrderUnmarked = false;
      if (own.length === 0) return;
    }
    if (isWanted()) isOrderUnmarked = await client.updateHeartbeat(place.assignId);
  }

  function runCycle(): void {
    void cycles.runFull(() =>
      cycle().catch((error) => console.warn('GrabFood orders were not fetched:', formatErrorMessage(error))),
    );
  }

  function stop(): void {
    clearInterval(running?.timer);
    running = undefined;
  }

  function configure() {
    const { isSelling, outletId } = inputsOf(store.getState());
    const outlet = db.get('OutletV2', outletId);
    const isOn = isSelling && backend.isAppOnline() && outlet?.isEnableGrabfood;
    if (!isOn || !outlet.grabOutletId) return stop();
    const place = { grabOutletId: outlet.grabOutletId, assignId: assignIdOf(outlet) };
    const key = JSON.stringify([outlet.id, place]);
    if (key === running?.key) return;
    stop();
    running = { key, place, timer: setInterval(runCycle, CYCLE_MS) };
    runCycle();
  }

  configure();
  return stopAll(
    watchStore(store, inputsOf, configure),
    db.onChange('OutletV2', configure),
    backend.onOnlineChange(configure),
    startGrabFoodRefunds(terminal, client),
    stop,
  );
}
