/*
 * Declares the back end's tables as data, from which both the store's behaviour and the row types
 * follow. An entry's `home` decides in which schemas the table exists, and its `columns` group
 * names by type, separated by whitespace, so a long list may run over several lines. `Table` in
 * the store reads `key`, a comma-separated list that falls back to `id`, and `defaults`, which
 * fill columns that a new row leaves out. `as const` keeps the names as literal types for `RowOf`,
 * while `satisfies` checks the entries against `Declaration` without widening them.
 */
import type { Declaration, RowOf } from './declaration';

/** Every table of the back end. In the shared schema each one also has `owned_user_id`. */
export const TABLES = {
  // Accounts

  keys: { home: 'private', columns: { uuid: 'id', text: 'signing_secret realtime_secret' } },
  users: {
    home: 'private',
    columns: { uuid: 'id', stamp: 'created_at', text: 'email password_salt password_hash', json: 'metadata' },
  },
  sessions: {
    home: 'private',
    columns: { uuid: 'id', text: 'user_id refresh_token previous_refresh_token' },
  },
  referral_codes: { home: 'private', key: 'code', columns: { text: 'code', texts: 'used_by' } },

  // Common to all companies

  companies: {
    home: 'default',
    readOnly: true,
    belongsTo: { company: 'id' },
    columns: {
      uuid: 'id',
      stamp: 'created_at',
      text: 'short_id company_schema title description company_sign currency location',
      bool: 'is_enabled_qr_ordering is_enabled_membership is_enabled_kds',
    },
  },
  user_companies: {
    home: 'default',
    readOnly: true,
    belongsTo: { user: 'user_id' },
    columns: { uuid: 'id', stamp: 'created_at', text: 'user_id company_id company_schema' },
    links: { company_id: 'companies' },
  },
  sub_functions: {
    home: 'default',
    readOnly: true,
    columns: {
      uuid: 'id',
      serial: 'subFuncId',
      int: 'funcId parameter feature exemptType',
      text: 'funcTitle funcTitle_cn remarks maxDiscount',
      bool: 'isActive',
    },
  },
  payment_methods: {
    home: 'default',
    readOnly: true,
    columns: { uuid: 'id', text: 'name image_base64', int: 'quarnFuncId', texts: 'currency_supported' },
  },
  payments_index: { home: 'default', columns: { uuid: 'id', stamp: 'created_at', text: 'order_id schema' } },
  app_sessions: {
    home: 'default',
    columns: {
      uuid: 'id',
      stamp: 'created_at',
      text: 'auth_user_id company_id outlet_id operator_id surface',
      json: 'device_info app_info network_info metadata',
    },
  },
  activity_logs: {
    home: 'default',
    columns: {
      uuid: 'id',
      stamp: 'created_at',
      text: `session_id auth_user_id company_id outlet_id operator_id surface event_category event_action severity
        message error_code`,
      json: 'metadata',
    },
  },
  kds_ticket_log: {
    home: 'default',
    key: 'company_id,device_id,ticket_id',
    belongsTo: { company: 'company_id' },
    columns: {
      text: 'company_id outlet_id device_id station_name station_role ticket_id transaction_id order_type label',
      time: 'received_at started_at ready_at',
      int: 'prep_seconds',
      number: 'item_count',
      json: 'items',
    },
  },
  kds_station_settings: {
    home: 'default',
    key: 'company_id,device_id',
    belongsTo: { company: 'company_id' },
    columns: { text: 'company_id outlet_id device_id name role', json: 'settings', stamp: 'updated_at' },
  },
  onboarding_info: {
    home: 'shared',
    columns: {
      uuid: 'id',
      stamp: 'created_at',
      text: `store_name business_name business_phone country_currency country_code business_address operating_hours
        store_type company_type outlets_count hear_about_us referral_code`,
      texts: 'needs',
    },
  },

  // Outlets, terminals and staff

  outlets: {
    home: 'company',
    columns: {
      uuid: 'id',
      serial: 'outlet_intId',
      stamp: 'created_at',
      text: 'name description status location voucherPriorityOrder grab_outlet_id grab_assign_id',
      bool: `isMembershipEnabled isDisablePoints isAutoAddPointsCredit isAutoAddPointsPayment isPointsExpiryEnabled
        isEnableGrabfood isEnableOperator isEnableAttendance`,
      number: 'pointsEarnRate pointsRedeemRate',
      int: 'pointsExpiryExtensionDays cashbackExpiryDays',
      json: 'creditBonusTiers table_wording invoice_a4_template',
    },
    defaults: { status: 'Active' },
  },
  pos_details: {
    home: 'company',
    columns: {
      uuid: 'id',
      serial: 'id_int',
      stamp: 'created_at',
      text: `pos_id pos_title table_type table_layout_type rcpt_image_base64 custDisp1 custDisp2
        rcpt_header1 rcpt_header2 rcpt_header3 rcpt_header4 rcpt_header5
        rcpt_header6 rcpt_header7 rcpt_header8 rcpt_header9 rcpt_header10
        rcpt_footer1 rcpt_footer2 rcpt_footer3 rcpt_footer4 rcpt_footer5 rcpt_footer6
        rcpt_footer7 rcpt_footer8 rcpt_footer9 rcpt_footer10 rcpt_footer11 rcpt_footer12`,
      bool: 'tableNumber_auto',
    },
    defaults: { table_type: 'Numeric', tableNumber_auto: false },
  },
  operators: {
    home: 'company',
    columns: {
      uuid: 'id',
      serial: 'operatorNo',
      stamp: 'created_at',
      text: 'operatorName pin',
      bool: `isManager ableTransferTable ableRefunds ableAllVoid ableReprintReceipt ableViewTrans ableSplitBill
        ableDiscAmt ableDiscPercent isAttendanceOnly`,
      texts: 'outlet_assigned',
    },
    defaults: {
      isManager: false,
      ableTransferTable: false,
      ableRefunds: false,
      ableAllVoid: false,
      ableReprintReceipt: false,
      ableViewTrans: false,
      ableSplitBill: false,
      ableDiscAmt: false,
      ableDiscPercent: false,
    },
  },
  staff_time_punches: {
    home: 'company',
    columns: {
      uuid: 'id',
      text: 'operator_id operator_name outlet_id punch_type pos_id source',
      time: 'punched_at',
    },
  },
  tables: {
    home: 'company',
    columns: {
      uuid: 'id',
      serial: 'id_int',
      stamp: 'created_at',
      text: 'outlet_id table_number section_id shape',
      bool: 'table_active',
      number: 'pos_x pos_y width height rotation',
      int: 'seats',
    },
    defaults: { table_active: true },
  },
  table_sections: {
    home: 'company',
    columns: { uuid: 'id', text: 'outlet_id name', int: 'sort_order', bool: 'is_active', json: 'layout_json' },
    defaults: { is_active: true },
  },
  kp_assigns: { home: 'company', key: 'slNo', columns: { serial: 'slNo', text: 'posId kpId area', int: 'kpNo' } },

  // Catalogue

  categories: {
    home: 'company',
    columns: {
      uuid: 'id',
      serial: 'category_no categorySortingNo',
      stamp: 'created_at',
      text: 'name',
      bool: 'isVisible is_visible',
    },
  },
  items: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'created_at',
      text: 'plu_no title_name description category_id image_url image_base64 box_color',
      int: 'price category_id_int prep_time_minutes production_cost',
      number: 'stock_qty',
      bool: `isVisible isActive_POS has_stock_count isOpenItem isOpenQuantity isDiscountable isActive_scheduledPrice
        is_sold_out isItemDepositable`,
      ints: 'kpList',
      texts: 'excludedTaxId assigned_outlet_id barcodes',
      json: 'scheduled_price_settings',
    },
    defaults: { isVisible: true, isActive_POS: true },
    links: { category_id: 'categories' },
  },
  rel_item_stock: {
    home: 'company',
    columns: { uuid: 'id', text: 'item_id outlet_id', number: 'stock_qty', stamp: 'updated_at' },
  },
  modifiers: {
    home: 'company',
    columns: { uuid: 'id', serial: 'modifierNo', text: 'plu_no name name_chinese', int: 'additional_pricing' },
  },
  rel_items_modifiers: { home: 'company', columns: { uuid: 'id', text: 'item_id modifier_id' } },
  sales_categories: {
    home: 'company',
    columns: {
      serial: 'id',
      stamp: 'created_at',
      text: 'categoryName categoryName_cn orderType',
      bool: 'isActive',
      ints: 'taxId_int',
    },
    defaults: { categoryName_cn: '', isActive: true },
  },
  tax: {
    home: 'company',
    columns: {
      uuid: 'id',
      serial: 'id_int',
      stamp: 'created_at',
      text: 'name',
      number: 'tax_percentage',
      bool: 'isInclusive isAppliedToNett isDiscInclusive',
    },
    defaults: { isInclusive: false, isAppliedToNett: false, isDiscInclusive: false },
  },
  payment_options: {
    home: 'company',
    columns: {
      uuid: 'id',
      serial: 'id_int',
      stamp: 'created_at',
      text: 'name paymentMethod_id store_id client_id terminal_id secret_key pg_private_key pg_public_key',
      bool: 'isActive_pos hasChange',
      int: 'coverPrice',
      texts: 'extra_info',
    },
    defaults: { isActive_pos: true },
  },
  refund_types: {
    home: 'company',
    columns: { uuid: 'id', stamp: 'created_at', text: 'refund_desc refund_desc_chinese' },
    defaults: { refund_desc_chinese: '' },
  },
  promotional_codes: {
    home: 'company',
    columns: {
      uuid: 'id',
      text: 'title description promo_code discount_type',
      number: 'discount_percentage',
      int: 'discount_amount time_used',
      bool: 'is_period_enabled is_discount_active',
      time: 'start_date end_date',
    },
  },

  // Sales

  transactions: {
    home: 'company',
    key: 'transaction_id',
    columns: {
      uuid: 'transaction_id',
      stamp: 'created_at',
      time: 'completed_at',
      text: `outlet_id outlet_name table_number table_id custom_table_id invoice_number status currency tablePosName
        paymentPosName refund_remarks transferredToTransId billDiscType source_platform grab_outlet_id
        transaction_remarks owned_user_id pos_id member_id paymentGateway_type paymentGateway_transId
        paymentGateway_orderId paymentGateway_transStatus paymentGateway_paymentMethod`,
      int: `pax subtotal_amount grand_total_amount round_off_amount totalPayAmt changeAmt billDiscFeat billDiscParam
        billDiscAmount voucher_disc_before_tax voucher_disc_after_tax`,
      bool: 'isAutoTable',
      ints: 'quarnSubFuncId',
      texts: 'payment_details tax_amount_details paidSplitTransIds',
      json: 'paymentGateway_rawResponse grab_details voucher_details requested_vouchers',
    },
    links: { table_id: 'tables' },
  },
  transaction_items: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'created_at',
      time: 'completed_at',
      text: `transaction_id item_id item_pluNo item_name status remarks salesCategoryName order_type itemDiscType
        currency source_platform outlet_id owned_user_id`,
      int: `item_price subtotal_amount billDiscFeat billDiscParam billDiscAmount salesCategoryId itemDiscFeat
        itemDiscParam itemDiscAmount voucher_disc_amount`,
      number: 'quantity',
      bool: 'isDiscountable',
      texts: 'tax_amount_details modifiers',
    },
    links: { transaction_id: 'transactions', item_id: 'items' },
    parent: 'transaction_id',
  },

  // Till

  till_settings: {
    home: 'company',
    key: 'outlet_id',
    columns: {
      text: 'outlet_id',
      bool: 'enabled blind_close manager_pin_over_tolerance manager_pin_cash_out print_on_close',
      int: 'default_float tolerance',
      json: 'reasons payment_checks',
    },
  },
  till_sessions: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'updated_at',
      time: 'opened_at closed_at',
      text: `session_code outlet_id outlet_name pos_id pos_title status opened_by_id opened_by_name opening_note
        closed_by_id closed_by_name variance_note approved_by_id approved_by_name`,
      int: 'opening_float opening_expected expected_cash counted_cash variance cash_left',
      json: 'opening_count closing_count settings summary',
    },
  },
  till_entries: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'created_at',
      text: `session_id outlet_id pos_id entry_type transaction_id membership_transaction_id receipt_no reason note
        operator_id operator_name approved_by_name`,
      int: 'cash_amount',
      json: 'payments bill',
    },
    links: { session_id: 'till_sessions' },
    parent: 'session_id',
  },

  // Members and vouchers

  membership: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'memberRegisteredAt',
      time: 'dob pointsExpiry memberUpdatedAt',
      text: 'name phone email registerOutletId registerOutletName',
      int: 'memberCredit memberPoints expiredPoints',
      bool: 'isPointsActive',
      json: 'storedItems',
    },
  },
  membership_transaction: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'startDatetime',
      time: 'rewardIssuedAt rewardReversedAt',
      text: `transactionId memberId receiptNo status currency paymentUserName outletId rewardType voucherId
        rewardStatus`,
      int: 'grandTotal creditEarned creditSpent pointsEarned pointsSpent',
      number: 'calculatedRewardAmount finalRewardAmount reversedRewardAmount',
      bool: 'isSynced',
      json: 'payments',
    },
  },
  vouchers: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'createdAt',
      time: 'updatedAt voucherPeriodFrom voucherPeriodTo',
      text: 'title description campaignType calculationType audience tax_order voucherDuration usesType',
      int: 'discountAmount issue_uses uses minSpendAmount discountCapAmount cashbackCapAmount pointsCapAmount',
      number: 'percentageDiscount pointsMultiplier',
      bool: `isActive isMemberOnly isMinSpend isAllowStacking isUnlimited isDiscountCapped isAddPointsOnApply
        isCashbackCapped isPointsCashback isPointsCapped isVoucherInDuration`,
      texts: 'outletId outletName',
    },
  },
  voucher_redemption: {
    home: 'company',
    columns: {
      uuid: 'id',
      stamp: 'redeemedAt',
      time: 'reversedAt cashbackExpiresAt',
      text: `voucherId memberId memberVoucherId outletId campaignType voucherType usesType rewardStatus reversedBy
        transactionId memberTransactionId receiptNo voucherTitle calculationType cashbackStatus`,
      int: 'calculatedRewardAmount finalRewardAmount grandTotal pointsEarned usesLimit usesLeft cashbackAmount',
      bool: 'isOffline',
    },
  },
  member_vouchers: {
    home: 'own',
    readOnly: true,
    columns: {
      uuid: 'id',
      stamp: 'issued_at valid_from updated_at',
      time: 'expires_at held_at',
      text: 'voucher_id member_id source status held_by_transaction_id event_date',
      int: 'uses_total uses_left',
    },
    defaults: { source: 'manual', status: 'active', uses_total: 1, uses_left: 1 },
  },
} as const satisfies Record<string, Declaration>;

/**
 * The union of the keys of `TABLES`, so a new entry is accepted by `Table` and `schemaOf` with no
 * second list to extend, and renaming one makes code that spells the old name fail to compile. A
 * plain string has to pass `isTableName` first, as `Store.table` does before it makes a `Table`.
 * The name alone does not say where rows live: `items` can exist in each company's schema and in
 * the shared one, while `companies` exists in the default schema only.
 */
export type TableName = keyof typeof TABLES;
/**
 * Follows the `columns` of one entry, so the row of `till_settings` has `outlet_id` and
 * `tolerance` but no `id`, since that table declares none. The owner column is added here because
 * the store gives it to tables in the shared schema, while this type serves all schemas alike. It
 * is optional for that reason, and readers must allow for undefined as well as null.
 * `transactions` and `transaction_items` also list `owned_user_id` among their own text columns,
 * so they have it in a company's schema too.
 */
export type Row<Name extends TableName> = RowOf<(typeof TABLES)[Name]['columns']> & { owned_user_id?: string | null };
/**
 * Lets a write name just some of the columns. When such values reach `Table.complete`, an
 * `outlets` row without `status` gets "Active", its `outlet_intId` gets the next number, and
 * `location`, which has no default, becomes null. Only undefined is filled in, so an explicit null
 * is not replaced by the default. The type does not demand key columns either: a
 * `kds_station_settings` row without `device_id` compiles but is refused with 23502, whereas an
 * `items` row without `id` is given a random one.
 */
export type Values<Name extends TableName> = Partial<Row<Name>>;

/**
 * Narrows a string to `TableName`, which is what allows it to index `TABLES`. `Object.hasOwn` sees
 * only the entries declared above; with the `in` operator, inherited names such as `constructor`
 * or `toString` would pass as tables, and reading their `home` or `columns` would give undefined.
 * The match is exact, including upper and lower case. A true result says only that the table is
 * declared somewhere: `Store.table` also asks `existsIn`, which turns down `member_vouchers` in
 * the shared schema although its name is known.
 */
export const isTableName = (name: string): name is TableName => Object.hasOwn(TABLES, name);
