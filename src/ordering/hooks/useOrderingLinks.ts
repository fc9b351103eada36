/*
 * Builds the ordering links for a bill, or for none, from the configured web address and the
 * company's short id in the store.
 */
import type { TransactionV2 } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { orderingLinks } from '../rules/orderingLinks';

export function useOrderingLinks(bill: TransactionV2 | undefined) {
  const { ORDERING_WEB_URL } = useTerminal().config;
  const companyShortId = useAppSelector((state) => state.outletAuth.companyShortId);
  return orderingLinks(ORDERING_WEB_URL, companyShortId, bill);
}
