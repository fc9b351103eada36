import { useKitchenSummary } from '@/kds/hooks/useKdsServices';
import { KdsChip } from './KdsChip';

/** The kitchen's progress on a table's bills, live. Nothing when no kitchen screen has a ticket of them. */
export function KitchenChip({ bills }: { bills: readonly { id: string }[] }) {
  const summary = useKitchenSummary(bills.map(({ id }) => id));
  return summary ? <KdsChip summary={summary} /> : null;
}
