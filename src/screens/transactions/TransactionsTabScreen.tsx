/*
 * Sets the list of transactions beside the table of screens that can show one, and leaves the
 * arrangement to `MasterDetail`.
 */
import { useTranslation } from 'react-i18next';
import { AnimatedFileText } from '@/components/animation';
import { MasterDetail } from '@/components/menu';
import { EmptyState } from '@/components/surfaces';
import type { RouteDefinition } from '@/core/navigation';
import { MemberTransactionScreen } from '../membership/journal/MemberTransactionScreen';
import { SelectedTransactionScreen } from './detail/SelectedTransactionScreen';
import { TransactionsList } from './list/TransactionsList';

/**
 * Asks for a selection and needs no route parameters.
 */
function EmptyTransactionScreen() {
  const { t } = useTranslation();
  return <EmptyState icon={<AnimatedFileText color="currentColor" />} title={t('navigation.transactionSelection')} />;
}

/**
 * Navigation finds a screen by these names, so a renamed one must change wherever it is called.
 */
export const TRANSACTION_ROUTES: RouteDefinition[] = [
  { name: 'EmptyTransactionScreen', component: EmptyTransactionScreen },
  { name: 'SelectedTransactionScreen', component: SelectedTransactionScreen },
  { name: 'MemberTransactionScreen', component: MemberTransactionScreen },
];

export function TransactionsTabScreen() {
  // Has no key, unlike the till's stack, so nothing here forces a fresh start when the till
  // changes.
  return <MasterDetail menu={<TransactionsList />} routes={TRANSACTION_ROUTES} />;
}
