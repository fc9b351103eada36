import { perTerminal, type Terminal } from '@/core/terminal';

/** Whoever keeps the e-invoice configuration current puts its refresh function here for as long as it runs. */
export const einvoiceConfigRefresher = perTerminal((): { current: (() => Promise<void>) | null } => ({
  current: null,
}));

/** Does nothing while no refresher is registered (signed out, offline, no outlet), and never rejects. */
export async function refreshEinvoiceConfig(terminal: Pick<Terminal, 'db'>): Promise<void> {
  try {
    await einvoiceConfigRefresher(terminal).current?.();
  } catch (error) {
    console.warn('The e-invoice configuration could not be refreshed:', error);
  }
}
