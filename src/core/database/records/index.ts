import type { Query } from '../query/query';
import type { KeyOf, NameIn, RecordOf, ValuesOf } from '../schema/recordType';
import { DataOwner, ParkedRecord, SoldAs, SyncedOutlet, TakenOverFile } from './accounts';
import { PaymentV2, ReceiptMark, TaxDtlsV2, TransactionV2, TransItemV2 } from './bills';
import {
  CategoryV2,
  ItemPicturePiece,
  ItemStockV2,
  ItemV2,
  ModifierV2,
  RelItemModifierV2,
  SalesCategoryV2,
  ScheduledPrice,
  TaxV2,
} from './catalogue';
import { PaymentMethodV2, PromoCodeV2, RefundTypesV2, SubFunctionV2 } from './checkout';
import { DecorElementV2, TableSectionV2, TableV2 } from './floorPlan';
import { GrabFoodRefundNotice } from './integrations';
import { EinvoiceChangeNotice } from './invoices';
import { KdsOutboxV2, KdsTicketV2, SoldOutMark } from './kitchen';
import { Membership, MembershipPayment, MembershipTransaction } from './members';
import {
  Company,
  KpAssignV2,
  OnboardingInfo,
  OperatorV2,
  OutletV2,
  PosDetailsV2,
  StaffTimePunchV2,
  WaitingNotice,
} from './outlet';
import { WaitingDocket } from './printing';
import { TillEntryV2, TillSessionV2, TillSettingsV2 } from './till';
import { MemberVoucher, Voucher, VoucherRedemption } from './vouchers';

export type * from './accounts';
export type * from './bills';
export type * from './catalogue';
export type * from './checkout';
export type * from './floorPlan';
export type * from './kitchen';
export type * from './members';
export type * from './outlet';
export type * from './printing';
export type * from './till';
export type * from './vouchers';

/** Every type the database is opened with. Amounts are whole minor units unless a property says otherwise. */
export const APP_OBJECT_TYPES = {
  Company,
  ItemV2,
  ScheduledPrice,
  CategoryV2,
  OutletV2,
  SubFunctionV2,
  OperatorV2,
  TableV2,
  TableSectionV2,
  DecorElementV2,
  PosDetailsV2,
  RefundTypesV2,
  KpAssignV2,
  ModifierV2,
  RelItemModifierV2,
  PaymentMethodV2,
  SalesCategoryV2,
  TaxV2,
  TransactionV2,
  TransItemV2,
  ReceiptMark,
  TaxDtlsV2,
  PaymentV2,
  ItemStockV2,
  PromoCodeV2,
  Membership,
  MembershipTransaction,
  MembershipPayment,
  Voucher,
  VoucherRedemption,
  MemberVoucher,
  OnboardingInfo,
  TillSettingsV2,
  TillSessionV2,
  TillEntryV2,
  StaffTimePunchV2,
  KdsOutboxV2,
  KdsTicketV2,
  SoldOutMark,
  ItemPicturePiece,
  WaitingDocket,
  WaitingNotice,
  EinvoiceChangeNotice,
  GrabFoodRefundNotice,
  DataOwner,
  ParkedRecord,
  SyncedOutlet,
  TakenOverFile,
  SoldAs,
};

export type AppTypes = typeof APP_OBJECT_TYPES;
export type TypeName = NameIn<AppTypes>;
export type StoredRecord<N extends TypeName> = RecordOf<AppTypes[N]>;
export type RecordKey<N extends TypeName> = KeyOf<AppTypes[N]>;
/** What `create` and `upsert` take: `_id`, lists, optional properties and those with a default may be left out. */
export type NewRecord<N extends TypeName> = ValuesOf<AppTypes[N]>;
export type RecordQuery<N extends TypeName, Row = StoredRecord<N>> = Query<AppTypes[N], Row>;
