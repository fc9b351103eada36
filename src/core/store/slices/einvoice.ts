import { createSlice, type PayloadAction } from '@reduxjs/toolkit';

export interface EinvoiceConfig {
  outletId: string;
  enabled: boolean;
  /** Receipts carry the request link. */
  printQr: boolean;
  companyKey: string;
  /** Without a trailing slash. */
  pageBaseUrl: string;
  /** Names of payment methods whose sales get no request link. */
  excludedPayments: string[];
  excludePlatformOrders: boolean;
  /** Above this total, in minor units of `currency`, the guest must ask for an e-invoice. */
  requestRequiredOver: number | null;
  currency: string;
  mode: string;
}

type FetchedConfig = EinvoiceConfig & { fetchedAt: number };

const initialState: FetchedConfig = {
  outletId: '',
  enabled: false,
  printQr: false,
  companyKey: '',
  pageBaseUrl: '',
  excludedPayments: [],
  excludePlatformOrders: true,
  requestRequiredOver: null,
  currency: '',
  mode: 'on_request',
  fetchedAt: 0,
};

export const einvoiceSlice = createSlice({
  name: 'einvoice',
  initialState,
  reducers: {
    SET_EINVOICE_CONFIG: {
      prepare: (config: EinvoiceConfig) => ({ payload: { ...config, fetchedAt: Date.now() } }),
      reducer: (_state, { payload }: PayloadAction<FetchedConfig>) => payload,
    },
    CLEAR_EINVOICE_CONFIG: () => initialState,
  },
});

export const { SET_EINVOICE_CONFIG, CLEAR_EINVOICE_CONFIG } = einvoiceSlice.actions;
