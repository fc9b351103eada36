import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

export interface PaidAmountRecord {
  paidAmountInputted: number;
  /** The payment method; negative for a payment that is none of the outlet's methods, such as member credit. */
  quarnSubFuncId: number;
  hasChange: boolean;
  /** Cash that was typed in: the guest has handed it over. */
  isInHand?: boolean;
}

/** How much of one order line goes into the part that is being paid. */
export interface SplitSelection {
  id: string;
  _id: string;
  qty: number;
}

interface PaymentPaidAmount {
  records: PaidAmountRecord[];
  isSplit: boolean;
  splitTransItem: SplitSelection[];
  /** 0 none, 1 amount, 2 percentage. */
  billDiscFeat: number;
  /** Minor units or percent. */
  billDiscParam: number;
  /** Kind of the method chosen last: 1 cash, 2 card, 3 online, 4 voucher. */
  funcId: number;
  paymentGateway: string;
}

const initialState: PaymentPaidAmount = {
  records: [],
  isSplit: false,
  splitTransItem: [],
  billDiscFeat: 0,
  billDiscParam: 0,
  funcId: 0,
  paymentGateway: '',
};

const { setValue, setFields, resetFields, reset } = fieldReducers(initialState);

export const isOutletMethod = ({ quarnSubFuncId }: PaidAmountRecord) => quarnSubFuncId >= 0;

export const paymentPaidAmountSlice = createSlice({
  name: 'paymentPaidAmount',
  initialState,
  reducers: {
    /** All payments by the outlet's methods, as the checkout's rules have them after an entry. */
    SET_INPUTTED_PAID_AMOUNT(state, { payload }: PayloadAction<readonly PaidAmountRecord[]>) {
      state.records = [...state.records.filter((record) => !isOutletMethod(record)), ...payload];
    },
    UPDATE_PAID_AMOUNT({ records }, { payload }: PayloadAction<PaidAmountRecord>) {
      const { paidAmountInputted, quarnSubFuncId, hasChange } = payload;
      const index = records.findIndex((record) => record.quarnSubFuncId === quarnSubFuncId);
      records[index >= 0 ? index : records.length] = { paidAmountInputted, quarnSubFuncId, hasChange };
    },
    REMOVE_PAID_AMOUNT(state, { payload }: PayloadAction<PaidAmountRecord['quarnSubFuncId']>) {
      state.records = state.records.filter(({ quarnSubFuncId }) => quarnSubFuncId !== payload);
    },
    RESET_PAID_RECORDS: resetFields('records'),
    SET_IS_SPLIT: setValue('isSplit'),
    // A changed part has another total, so its payments are entered again.
    ADD_SPLIT_TRANSITEM(state, { payload: { id, _id, qty } }: PayloadAction<SplitSelection>) {
      state.splitTransItem.push({ id, _id, qty });
      state.records = [];
    },
    UPDATE_SPLIT_TRANSITEM(state, { payload }: PayloadAction<Pick<SplitSelection, 'id' | 'qty'>>) {
      const selection = state.splitTransItem.find(({ id }) => id === payload.id);
      if (selection) selection.qty = payload.qty;
      state.records = [];
    },
    REMOVE_SPLIT_TRANSITEM(state, { payload }: PayloadAction<SplitSelection['_id']>) {
      state.splitTransItem = state.splitTransItem.filter(({ _id }) => _id !== payload);
      state.records = [];
    },
    CLEAR_SPLIT_TRANSITEM: resetFields('splitTransItem'),
    SET_BILL_DISC: setFields('billDiscFeat', 'billDiscParam'),
    REMOVE_BILL_DISC: resetFields('billDiscFeat', 'billDiscParam'),
    SET_FUNCID: setFields('funcId'),
    SET_PAYMENT_GATEWAY: setFields('paymentGateway'),
    RESET_PAID_AMOUNT: reset,
  },
});

export const {
  SET_INPUTTED_PAID_AMOUNT,
  UPDATE_PAID_AMOUNT,
  REMOVE_PAID_AMOUNT,
  RESET_PAID_RECORDS,
  SET_IS_SPLIT,
  ADD_SPLIT_TRANSITEM,
  UPDATE_SPLIT_TRANSITEM,
  REMOVE_SPLIT_TRANSITEM,
  CLEAR_SPLIT_TRANSITEM,
  SET_BILL_DISC,
  REMOVE_BILL_DISC,
  SET_FUNCID,
  SET_PAYMENT_GATEWAY,
  RESET_PAID_AMOUNT,
} = paymentPaidAmountSlice.actions;
