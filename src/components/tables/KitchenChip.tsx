import { useKitchenSummary } from '@/kds/hooks/useKdsServices';
import { KdsChip } from './KdsChip';

/** The kitchen's progress on a bill, live. Nothing when no kitchen screen has a ticket of it. */
export function KitchenChip({ transactionId }: { transactionId: string }) {
  const summary = useKitchenSummary(transactionId);
  return summary ? <KdsChip summary={summary} /> : null;
}
