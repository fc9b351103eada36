import { fetchUserCompany } from '@/core/backend';
import { companyOf, type DatabaseReader } from '@/core/database';
import { currencyNumber, knownCurrency, moneySettingsFor, setMoneySettings } from '@/core/money';
import { stopAll } from '@/core/stopAll';
import { type RootState, SET_CURRENCY, UPDATE_CURRENCY, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n, redrawTexts } from '@/resources/texts';

type Connected = Pick<Terminal, 'db' | 'store' | 'backend'>;

const accountOf = (state: RootState) => state.outletAuth.outletToken;

const storedCurrency = (db: DatabaseReader) => knownCurrency(companyOf(db).select(['currency']).first()?.currency);

/** New bills and the till read it there. */
function storeCurrency({ store }: Pick<Terminal, 'store'>, currency: string): void {
  if (store.getState().generalSetting.currency === currency) return;
  store.dispatch(UPDATE_CURRENCY({ currency_id: currencyNumber(currency), currency_name: currency }));
  store.dispatch(SET_CURRENCY({ currency }));
}

/** Asks the back end for the company's currency until the first sync has brought the company itself. */
export async function refreshCompanyCurrency(terminal: Connected): Promise<void> {
  const { db, store, backend } = terminal;
  const account = accountOf(store.getState());
  if (!account || !backend.isAppOnline() || storedCurrency(db)) return;
  const { data } = await fetchUserCompany(backend.supabaseClient, account);
  const currency = knownCurrency(data?.companies?.currency);
  if (currency && account === accountOf(store.getState()) && !storedCurrency(db)) storeCurrency(terminal, currency);
}

export function startCurrencyRefresh(terminal: Connected): () => void {
  const refresh = () => void refreshCompanyCurrency(terminal);
  refresh();
  return stopAll(watchStore(terminal.store, accountOf, refresh), terminal.backend.onOnlineChange(refresh));
}

/** What is shown and what is sold follow the stored company at once, and what is shown the screen language. */
export function startMoneyDefaults(terminal: Pick<Terminal, 'db' | 'store'>): () => void {
  const company = companyOf(terminal.db).select(['currency']);
  function apply() {
    const stored = company.first()?.currency;
    const currency = knownCurrency(stored);
    const lastGood = stored ? terminal.store.getState().generalSetting.currency : undefined;
    setMoneySettings(moneySettingsFor(currency ?? lastGood, i18n.language));
    if (currency) storeCurrency(terminal, currency);
  }
  apply();
  i18n.on('languageChanged', apply);
  function followCompany() {
    apply();
    // Amounts that stand on a screen already would stay in the old currency.
    redrawTexts();
  }
  return stopAll(company.watch(followCompany), () => i18n.off('languageChanged', apply));
}
