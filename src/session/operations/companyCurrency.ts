import { fetchUserCompany } from '@/core/backend';
import { companyOf } from '@/core/database';
import { currencyNumber, moneySettingsFor, setMoneySettings } from '@/core/money';
import { stopAll } from '@/core/stopAll';
import { type RootState, SET_CURRENCY, UPDATE_CURRENCY, watchStore } from '@/core/store';
import type { Terminal } from '@/core/terminal';
import { i18n, redrawTexts } from '@/resources/texts';

type Connected = Pick<Terminal, 'store' | 'backend'>;

const accountOf = (state: RootState) => state.outletAuth.outletToken;

/** Stores the currency that the back end has for the account's company. Without an answer all stays as it is. */
export async function refreshCompanyCurrency({ store, backend }: Connected): Promise<void> {
  const account = accountOf(store.getState());
  if (!account || !backend.isAppOnline()) return;
  const { data } = await fetchUserCompany(backend.supabaseClient, account);
  const currency = data?.companies?.currency;
  if (!currency || account !== accountOf(store.getState())) return;
  store.dispatch(UPDATE_CURRENCY({ currency_id: currencyNumber(currency), currency_name: currency }));
  store.dispatch(SET_CURRENCY({ currency }));
}

export function startCurrencyRefresh(terminal: Connected): () => void {
  const refresh = () => void refreshCompanyCurrency(terminal);
  refresh();
  return stopAll(watchStore(terminal.store, accountOf, refresh), terminal.backend.onOnlineChange(refresh));
}

/** Keeps the page's money settings in line with the stored company and the screen language. */
export function startMoneyDefaults({ db }: Pick<Terminal, 'db'>): () => void {
  const company = companyOf(db).select(['currency']);
  const apply = () => setMoneySettings(moneySettingsFor(company.first()?.currency, i18n.language));
  apply();
  i18n.on('languageChanged', apply);
  function followCompany() {
    apply();
    // Amounts that stand on a screen already would stay in the old currency.
    redrawTexts();
  }
  return stopAll(company.watch(followCompany), () => i18n.off('languageChanged', apply));
}
