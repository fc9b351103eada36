import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { shallowEqual } from 'react-redux';
import { toggled } from '@/core/lists';
import { fieldReducers } from '../fieldReducers';

export interface SavedPrinter {
  /** Identifies the printer. */
  address: string;
  port: string;
  /** JSON text of the list of its roles and kitchen-printer ids. */
  logicalName: string;
  /** "Local IP" for a printer reached over TCP. */
  modelName: string;
}

interface PrinterUpdate {
  originalAddress: string;
  /** The entry as it was, which tells two entries with one address apart. Without it the first of them is meant. */
  original?: SavedPrinter;
  printer: SavedPrinter;
}

interface SavedPrinters {
  printers: SavedPrinter[];
  /** Addresses, with their ports, of printers that confirm their papers. */
  confirming: string[];
  /** The roles of the built-in printer. */
  embeddedPrinters_logicalName: string[];
  /** "missing" once an order has reached nobody, for want of any printer or screen; "none" when staff want it so. */
  kitchen: '' | 'missing' | 'none';
}

const initialState: SavedPrinters = { printers: [], confirming: [], embeddedPrinters_logicalName: [], kitchen: '' };

const { setValue, resetFields } = fieldReducers(initialState);

export const savedPrinterSlice = createSlice({
  name: 'savedPrinter',
  initialState,
  reducers: {
    ADD_SAVED_PRINTER({ printers }, { payload }: PayloadAction<SavedPrinter>) {
      printers.push(payload);
    },
    UPDATE_SAVED_PRINTER({ printers }, { payload }: PayloadAction<PrinterUpdate>) {
      const same = printers.findIndex((printer) => shallowEqual(printer, payload.original));
      const index = same >= 0 ? same : printers.findIndex(({ address }) => address === payload.originalAddress);
      if (index >= 0) printers[index] = payload.printer;
    },
    REMOVE_SAVED_PRINTER_BY_IP(state, { payload }: PayloadAction<string>) {
      state.printers = state.printers.filter(({ address }) => address !== payload);
    },
    SET_CONFIRMING(state, { payload }: PayloadAction<{ address: string; confirms: boolean }>) {
      const { address, confirms } = payload;
      if (state.confirming.includes(address) !== confirms) state.confirming = toggled(state.confirming, address);
    },
    SET_EMBEDDED_PRINTERS_LOGICAL_NAME: setValue('embeddedPrinters_logicalName'),
    SET_KITCHEN: setValue('kitchen'),
    SET_SAVED_PRINTERS: setValue('printers'),
    CLEAR_SAVED_PRINTERS: resetFields('printers'),
  },
});

export const {
  ADD_SAVED_PRINTER,
  UPDATE_SAVED_PRINTER,
  REMOVE_SAVED_PRINTER_BY_IP,
  SET_CONFIRMING,
  SET_EMBEDDED_PRINTERS_LOGICAL_NAME,
  SET_KITCHEN,
  SET_SAVED_PRINTERS,
  CLEAR_SAVED_PRINTERS,
} = savedPrinterSlice.actions;
