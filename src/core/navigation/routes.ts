import type { ComponentType } from 'react';
import type { SavedPrinter } from '../store';

/** Opens a navigator on one of its screens. */
type Nested = { screen: string; params?: object } | undefined;

/** How the gateway screen returns to a payment panel once the guest has paid. */
export interface GatewayReturn {
  triggerCompletePaymentAction?: boolean;
  /** The bill or part, where it is completed already: the panel then only shows the result. */
  paidBillId?: string;
}

/** Every route of the application with its parameters. Names are unique, so any screen can be reached by its name. */
export interface RouteParams {
  KdsBoardScreen: undefined;
  KdsStationSettingsScreen: undefined;
  AuthScreen: undefined;
  /** Holds the password for the wizard's last step: navigation state is never logged or stored. */
  OnboardingScreen: { userId: string; storeName: string; email: string; password: string };
  InitialFullSyncScreen: undefined;
  BottomTabNavigator: Nested;
  CheckoutScreen: GatewayReturn | undefined;
  SplitScreen: GatewayReturn | undefined;
  PaymentGatewayScreen: { transactionId: string };

  Order: Nested;
  Transactions: Nested;
  Till: Nested;
  Reports: Nested;
  Settings: Nested;
  User: Nested;

  TableScreen: undefined;
  ItemScreen: undefined;

  EmptyTransactionScreen: undefined;
  SelectedTransactionScreen: { _id: string; id: string };
  MemberTransactionScreen: { id: string };

  EmptyTillScreen: undefined;
  TillSummaryScreen: undefined;
  OpenTillScreen: undefined;
  CloseTillScreen: undefined;
  CashMovementScreen: undefined;
  ClosureHistoryScreen: undefined;
  TillReportScreen: { sessionId: string; justClosed?: boolean; print?: boolean };

  EmptyReportScreen: undefined;
  SalesReportScreen: undefined;
  SalesCategoryReportScreen: undefined;
  ItemsReportScreen: undefined;
  ProfitReportScreen: undefined;
  StaffReportScreen: undefined;
  MembershipReportScreen: undefined;
  DisputesReportScreen: undefined;
  MemberIndividualReportScreen: undefined;
  MemberListScreen: undefined;

  EmptySettingScreen: undefined;
  AboutSettingScreen: undefined;
  ConnectionSettingScreen: undefined;
  DisplaySettingScreen: undefined;
  PrintingSettingScreen: undefined;
  KdsSettingScreen: undefined;
  MembershipSettingsScreen: undefined;
  MemberRegistration: undefined;
  GeneralsSettingScreen: undefined;
  IntegrationSettingScreen: undefined;
  MemberProfile: { memberId: string };
  CampaignListing: undefined;
  /** `printers` adds several found ones; `printer` adds or edits one; without either an address is typed. */
  AddPrinterScreen: { printer?: SavedPrinter; mode?: 'add' | 'edit'; printers?: readonly SavedPrinter[] } | undefined;
  AddWebHookScreen: { mode: 'add' } | { mode: 'edit'; index: number } | undefined;

  EmptyUserScreen: undefined;
  AboutUserScreen: undefined;
  ResetPasswordScreen: undefined;
}

export type RouteName = keyof RouteParams;

declare global {
  namespace ReactNavigation {
    interface RootParamList extends RouteParams {}
  }
}

export interface RouteDefinition<Name extends string = RouteName> {
  name: Name;
  component: ComponentType;
  header?: ComponentType;
  /** Goes on rendering while another screen covers it. */
  staysLive?: boolean;
  /** The routes of the navigator inside `component`, so that they are found before it has ever been shown. */
  routes?: readonly RouteDefinition<string>[];
}
