/*
 * Holds the terminal's general choices in one flat object: the selected outlet and POS, the
 * languages, and the switches for printing and features. Nearly all reducers come from setFields,
 * which is told the fields that an action may concern, so the list of reducers also shows which
 * values change together. No reducer here derives one setting from another.
 */
import { createSlice } from '@reduxjs/toolkit';
import type { Language } from '@/resources/texts';
import { fieldReducers } from '../fieldReducers';

interface GeneralSetting {
  isEnabled_promoCode: boolean;
  isEnabled_qrPayment: boolean;
  /**
   * A string in spite of its prefix, with '' as the initial value, so compare it with '' and not
   * with false. It shares SET_POSID with the title so that id and title change together.
   */
  isSelected_POSID: string;
  isSelected_POSTitle: string;
  /**
   * Independent of the two printing languages below: each of the three has its own action, so a
   * change here does not alter what language is stored for paper.
   */
  language: Language;
  enablePrintTaxSummary: boolean;
  enablePrintSalesCategory: boolean;
  /**
   * Paired with the name in SET_OUTLET, for the same reason as the POS id and title.
   */
  selectedOutlet_id: string;
  selectedOutlet_name: string;
  /** For readers without the database; money itself follows the company record. */
  currency: string;
  isEnabled_externalBarcodeScanner: boolean;
  /**
   * Separate from the platform integration switch further down; both start off and are turned on
   * one by one.
   */
  isEnabled_printKp_QrOrdering: boolean;
  isEnabled_headcountSelection: boolean;
  isEnabled_autoTableDailySequence: boolean;
  isEnabled_itemDetailsOnLongPress: boolean;
  itemsArrangementType: 'byName' | 'byPlu';
  transactionTimeDisplay: 'end' | 'start' | 'both';
  /** Of receipts and other documents for the guest. */
  printingLanguage: Language;
  /** Of kitchen dockets. */
  kpPrintingLanguage: Language;
  isEnabled_printKp_platformIntegration: boolean;
  isEnabled_testingMode: boolean;
  isEnabled_quickServiceMode: boolean;
}

/**
 * Also the argument of fieldReducers below, so a changed default reaches the reset as well as a
 * fresh start.
 */
const initialState: GeneralSetting = {
  isEnabled_promoCode: false,
  isEnabled_qrPayment: true,
  isSelected_POSID: '',
  isSelected_POSTitle: '',
  language: 'en',
  enablePrintTaxSummary: false,
  enablePrintSalesCategory: true,
  selectedOutlet_id: '',
  selectedOutlet_name: '',
  currency: 'MYR',
  isEnabled_externalBarcodeScanner: false,
  isEnabled_printKp_QrOrdering: false,
  isEnabled_headcountSelection: true,
  isEnabled_autoTableDailySequence: true,
  isEnabled_itemDetailsOnLongPress: true,
  itemsArrangementType: 'byName',
  transactionTimeDisplay: 'end',
  printingLanguage: 'en',
  kpPrintingLanguage: 'en',
  isEnabled_printKp_platformIntegration: false,
  isEnabled_testingMode: false,
  isEnabled_quickServiceMode: false,
};

const { setFields, reset } = fieldReducers(initialState);

/**
 * Redux Toolkit builds each action type from this name and the reducer's key, as in
 * 'generalSettings/SET_POSID'. Renaming either one changes the type that other code may match on.
 */
export const generalSettingSlice = createSlice({
  name: 'generalSettings',
  initialState,
  reducers: {
    SET_POSID: setFields('isSelected_POSID', 'isSelected_POSTitle'),
    SET_OUTLET: setFields('selectedOutlet_id', 'selectedOutlet_name'),
    SET_LANGUAGE: setFields('language'),
    SET_CURRENCY: setFields('currency'),
    ENABLE_PRINT_TAXSUMMARY: setFields('enablePrintTaxSummary'),
    ENABLE_PRINT_SALESCATEGORY: setFields('enablePrintSalesCategory'),
    ENABLE_PRINTKP_QRORDERING: setFields('isEnabled_printKp_QrOrdering'),
    ENABLE_PRINTKP_PLATFORM_INTEGRATION: setFields('isEnabled_printKp_platformIntegration'),
    SET_PRINTING_LANGUAGE: setFields('printingLanguage'),
    SET_KP_PRINTING_LANGUAGE: setFields('kpPrintingLanguage'),
    ENABLE_EXTERNAL_SCANNER: setFields('isEnabled_externalBarcodeScanner'),
    ENABLE_HEADCOUNT_SELECTION: setFields('isEnabled_headcountSelection'),
    ENABLE_AUTOTABLE_DAILY_SEQUENCE: setFields('isEnabled_autoTableDailySequence'),
    ENABLE_ITEM_DETAILS_ON_LONG_PRESS: setFields('isEnabled_itemDetailsOnLongPress'),
    ENABLE_TESTING_MODE: setFields('isEnabled_testingMode'),
    ENABLE_QUICK_SERVICE_MODE: setFields('isEnabled_quickServiceMode'),
    SET_ITEMS_ARRANGEMENT: setFields('itemsArrangementType'),
    SET_TRANSACTION_TIME_DISPLAY: setFields('transactionTimeDisplay'),
    ENABLE_PROMOCODE: setFields('isEnabled_promoCode'),
    ENABLE_QR_PAYMENT: setFields('isEnabled_qrPayment'),
    RESET_FEATURES_SETTINGS: reset,
  },
});

export const {
  SET_POSID,
  SET_OUTLET,
  SET_LANGUAGE,
  SET_CURRENCY,
  ENABLE_PRINT_TAXSUMMARY,
  ENABLE_PRINT_SALESCATEGORY,
  ENABLE_PRINTKP_QRORDERING,
  ENABLE_PRINTKP_PLATFORM_INTEGRATION,
  SET_PRINTING_LANGUAGE,
  SET_KP_PRINTING_LANGUAGE,
  ENABLE_EXTERNAL_SCANNER,
  ENABLE_HEADCOUNT_SELECTION,
  ENABLE_AUTOTABLE_DAILY_SEQUENCE,
  ENABLE_ITEM_DETAILS_ON_LONG_PRESS,
  ENABLE_TESTING_MODE,
  ENABLE_QUICK_SERVICE_MODE,
  SET_ITEMS_ARRANGEMENT,
  SET_TRANSACTION_TIME_DISPLAY,
  ENABLE_PROMOCODE,
  ENABLE_QR_PAYMENT,
  RESET_FEATURES_SETTINGS,
} = generalSettingSlice.actions;
