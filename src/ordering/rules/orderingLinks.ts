import type { TransactionV2 } from '@/core/database';

type LinkedBill = Pick<TransactionV2, 'id' | 'status' | 'outletId' | 'tableId' | 'isAutoTable'>;

/** Where guests order from their phones: for the table, whatever bill it has, and for this bill alone. */
export function orderingLinks(address: string, companyShortId: string, bill: LinkedBill | undefined) {
  const base = address.replace(/\/+$/, '');
  if (!base || !bill) return {};
  const link = (...path: string[]) => [base, ...path.map(encodeURIComponent), 'menu'].join('/');
  const hasTable = bill.status === 'Unpaid' && bill.tableId !== '' && !bill.isAutoTable;
  return {
    byTable: hasTable ? link('ordering', companyShortId, bill.outletId, bill.tableId) : undefined,
    byBill: link('ordering_dynamic', companyShortId, bill.id),
  };
}
