import { useTranslation } from 'react-i18next';
import { useMainBill } from '@/afterSale/hooks/usePastBill';
import { Notice } from '@/components/surfaces';
import { type TransactionV2, useDatabase } from '@/core/database';
import { isDueAgainWithout } from '@/sales/operations/paidParts';
import { useTableWording } from '@/tables/hooks/useTableWording';

/** A refund gives back the money of a part, and its dishes to the table that it was split from, while that is open. */
export function DueAgain({ part }: { part: TransactionV2 }) {
  const { t } = useTranslation();
  const { tableLabel } = useTableWording();
  const db = useDatabase();
  const main = useMainBill(part.id);
  if (!main || !isDueAgainWithout(db, part.id)) return null;
  const table = tableLabel(!main.isAutoTable, main.tableName);
  return <Notice tone="warn">{t('transaction.dueAgain', { table })}</Notice>;
}
