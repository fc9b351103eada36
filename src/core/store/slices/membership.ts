/*
 * Holds three kinds of membership data side by side: the outlet's settings, the selections made
 * for the open bill, and the items stored for each member. Settings arrive as a whole record or
 * one at a time, and neither way touches the selections. The selections are set singly and cleared
 * in groups. Stored items are kept by member id, where deposits and redemptions adjust the
 * quantities.
 */
import { createSlice, type PayloadAction } from '@reduxjs/toolkit';
import { fieldReducers } from '../fieldReducers';

/** In whole currency units. */
export interface CreditBonusTier {
  threshold: number;
  bonus: number;
}

export interface MemberStoredItem {
  itemId: string;
  itemName: string;
  qty: number;
  expiryDate: string | null;
}

/** The outlet's settings, as its back-end record gives them. */
export interface MembershipSettings {
  isMembershipEnabled: boolean;
  isDisablePoints: boolean;
  pointsEarnRate: number;
  pointsRedeemRate: number;
  isAutoAddPointsCredit: boolean;
  isAutoAddPointsPayment: boolean;
  /** Here and in the other counts of days, 0 means never. */
  pointsExpiryExtensionDays: number;
  isPointsExpiryEnabled: boolean;
  /**
   * May be absent or null in the incoming record; the state type below narrows this and
   * cashbackExpiryDays to values that are present, so readers of the state need no null check.
   */
  creditBonusTiers?: CreditBonusTier[] | null;
  cashbackExpiryDays?: number | null;
}

interface MembershipState extends MembershipSettings {
  creditBonusTiers: CreditBonusTier[];
  cashbackExpiryDays: number;
  /**
   * Not part of MembershipSettings, so loading the outlet's record leaves it as it is;
   * SET_DEFAULT_ITEM_EXPIRY_DAYS is its own action.
   */
  defaultItemExpiryDays: number;
  /**
   * Keyed by member id. A member for whom nothing was ever set, deposited or redeemed has no key,
   * which is why the reducers fall back to an empty list.
   */
  memberStoredItems: Record<string, MemberStoredItem[]>;
  /** The member on the open bill. The fields below are what was chosen for that bill. */
  loggedInMemberId: string | null;
  creditSelected: boolean;
  creditUsed: number;
  pointsUsed: number;
  pointsDiscountCents: number;
  voucherDiscountCents: number;
  voucherDiscountBeforeTaxCents: number;
  cashbackSelected: boolean;
  cashbackDiscountCents: number;
}

/**
 * Adds the member id to whatever else an action on stored items carries.
 */
type OfMember<Payload> = PayloadAction<{ memberId: string } & Payload>;

const initialState: MembershipState = {
  isMembershipEnabled: false,
  isDisablePoints: false,
  pointsEarnRate: 1,
  pointsRedeemRate: 1,
  isAutoAddPointsCredit: true,
  isAutoAddPointsPayment: true,
  cashbackExpiryDays: 0,
  pointsExpiryExtensionDays: 0,
  isPointsExpiryEnabled: false,
  creditBonusTiers: [],
  defaultItemExpiryDays: 0,
  memberStoredItems: {},
  loggedInMemberId: null,
  creditSelected: false,
  creditUsed: 0,
  pointsUsed: 0,
  pointsDiscountCents: 0,
  voucherDiscountCents: 0,
  voucherDiscountBeforeTaxCents: 0,
  cashbackSelected: false,
  cashbackDiscountCents: 0,
};

const { setValue, resetFields } = fieldReducers(initialState);

/**
 * Shared by two resets. CLEAR_LOGGED_IN_MEMBER adds the member id and leaves the voucher
 * discounts, while RESET_MEMBERSHIP_SESSION adds the voucher discounts and leaves the member. A
 * new selection that belongs in both must be listed here.
 */
const BALANCE_SELECTIONS = [
  'creditSelected',
  'creditUsed',
  'pointsUsed',
  'pointsDiscountCents',
  'cashbackSelected',
  'cashbackDiscountCents',
] as const;

export const membershipSlice = createSlice({
  name: 'membership',
  initialState,
  reducers: {
    // Copies field by field, so extra properties of the record stay out of the state. A new
    // setting needs its own line here.
    SET_MEMBERSHIP_SETTINGS(state, { payload }: PayloadAction<MembershipSettings>) {
      state.isMembershipEnabled = payload.isMembershipEnabled;
      state.isDisablePoints = payload.isDisablePoints;
      state.pointsEarnRate = payload.pointsEarnRate;
      state.pointsRedeemRate = payload.pointsRedeemRate;
      state.isAutoAddPointsCredit = payload.isAutoAddPointsCredit;
      state.isAutoAddPointsPayment = payload.isAutoAddPointsPayment;
      state.pointsExpiryExtensionDays = payload.pointsExpiryExtensionDays;
      state.isPointsExpiryEnabled = payload.isPointsExpiryEnabled;
      // Null and undefined become an empty list here and 0 days below, which keeps the narrower
      // state type true.
      state.creditBonusTiers = payload.creditBonusTiers ?? [];
      state.cashbackExpiryDays = payload.cashbackExpiryDays ?? 0;
    },
    SET_MEMBERSHIP_ENABLED: setValue('isMembershipEnabled'),
    SET_DISABLE_POINTS: setValue('isDisablePoints'),
    SET_POINTS_RATE: setValue('pointsEarnRate'),
    SET_POINTS_REDEEM_RATE: setValue('pointsRedeemRate'),
    SET_AUTO_ADD_POINTS: setValue('isAutoAddPointsCredit'),
    SET_AUTO_ADD_POINTS_PAYMENT: setValue('isAutoAddPointsPayment'),
    SET_POINTS_EXPIRY_EXTENSION_DAYS: setValue('pointsExpiryExtensionDays'),
    SET_POINTS_EXPIRY_ENABLED: setValue('isPointsExpiryEnabled'),
    SET_CREDIT_BONUS_TIERS: setValue('creditBonusTiers'),
    SET_DEFAULT_ITEM_EXPIRY_DAYS: setValue('defaultItemExpiryDays'),

    SET_LOGGED_IN_MEMBER: setValue('loggedInMemberId'),
    SET_CREDIT_SELECTED: setValue('creditSelected'),
    SET_CREDIT_USED: setValue('creditUsed'),
    SET_MEMBERSHIP_POINTS_USED: setValue('pointsUsed'),
    SET_MEMBERSHIP_POINTS_DISCOUNT: setValue('pointsDiscountCents'),
    SET_VOUCHER_DISCOUNT_CENTS: setValue('voucherDiscountCents'),
    SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS: setValue('voucherDiscountBeforeTaxCents'),
    SET_CASHBACK_SELECTED: setValue('cashbackSelected'),
    SET_CASHBACK_DISCOUNT_CENTS: setValue('cashbackDiscountCents'),
    CLEAR_LOGGED_IN_MEMBER: resetFields('loggedInMemberId', ...BALANCE_SELECTIONS),
    RESET_MEMBERSHIP_SESSION: resetFields(
      'voucherDiscountCents',
      'voucherDiscountBeforeTaxCents',
      ...BALANCE_SELECTIONS,
    ),

    // Replaces the member's whole list; nothing is merged with what was there.
    SET_STORED_ITEMS({ memberStoredItems }, { payload }: OfMember<{ items: MemberStoredItem[] }>) {
      memberStoredItems[payload.memberId] = payload.items;
    },
    DEPOSIT_STORED_ITEM({ memberStoredItems }, { payload: { memberId, ...item } }: OfMember<MemberStoredItem>) {
      // For a new member this fallback array is not yet part of the state, so the branch that adds
      // an item has to assign a list back under the member id.
      const items = memberStoredItems[memberId] ?? [];
      const stored = items.find(({ itemId }) => itemId === item.itemId);
      // Only the quantity of the existing entry changes: 2 stored and 3 deposited make 5, still as
      // one entry for that itemId.
      if (stored) stored.qty += item.qty;
      else memberStoredItems[memberId] = [...items, item];
    },
    REDEEM_STORED_ITEM({ memberStoredItems }, { payload }: OfMember<{ itemId: string; qty: number }>) {
      const items = memberStoredItems[payload.memberId] ?? [];
      const stored = items.find(({ itemId }) => itemId === payload.itemId);
      // Subtract first, then filter: 3 less 3 gives 0, and the filter drops the entry, so a
      // used-up item does not linger. An unknown itemId subtracts nothing.
      if (stored) stored.qty -= payload.qty;
      memberStoredItems[payload.memberId] = items.filter(({ qty }) => qty > 0);
    },
  },
});

export const {
  SET_MEMBERSHIP_SETTINGS,
  SET_MEMBERSHIP_ENABLED,
  SET_DISABLE_POINTS,
  SET_POINTS_RATE,
  SET_POINTS_REDEEM_RATE,
  SET_AUTO_ADD_POINTS,
  SET_AUTO_ADD_POINTS_PAYMENT,
  SET_POINTS_EXPIRY_EXTENSION_DAYS,
  SET_POINTS_EXPIRY_ENABLED,
  SET_CREDIT_BONUS_TIERS,
  SET_DEFAULT_ITEM_EXPIRY_DAYS,
  SET_LOGGED_IN_MEMBER,
  SET_CREDIT_SELECTED,
  SET_CREDIT_USED,
  SET_MEMBERSHIP_POINTS_USED,
  SET_MEMBERSHIP_POINTS_DISCOUNT,
  SET_VOUCHER_DISCOUNT_CENTS,
  SET_VOUCHER_DISCOUNT_BEFORE_TAX_CENTS,
  SET_CASHBACK_SELECTED,
  SET_CASHBACK_DISCOUNT_CENTS,
  CLEAR_LOGGED_IN_MEMBER,
  RESET_MEMBERSHIP_SESSION,
  SET_STORED_ITEMS,
  DEPOSIT_STORED_ITEM,
  REDEEM_STORED_ITEM,
} = membershipSlice.actions;
