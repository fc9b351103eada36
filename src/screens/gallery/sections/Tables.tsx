import { use, useState } from 'react';
import { KdsChip, TableButton, type TicketCounts } from '@/components/tables';
import { useThemeColors } from '@/resources/theme';
import { Specimen } from '../Specimen';
import { LongTextsContext } from '../sampleTexts';

const NO_TICKETS: TicketCounts = { notSent: 0, waiting: 0, cooking: 0, ready: 0 };

const BILLS = [
  { id: 'A1', receiptNo: '#A1-0000412', headCount: 2, minutes: 0, tickets: { waiting: 3 } },
  { id: 'A2', receiptNo: '#A1-0000409', headCount: 4, minutes: 45, tickets: { ready: 3 } },
  { id: 'A3', receiptNo: 'TEST#A1-0000007', headCount: 12, minutes: 90, tickets: { notSent: 1, ready: 2 } },
  { id: 'A4', receiptNo: '', headCount: 0, minutes: 50 * 60, tickets: {} },
];

function KitchenChip({ transactionId }: { transactionId: string }) {
  return <KdsChip summary={{ ...NO_TICKETS, ...BILLS.find(({ id }) => id === transactionId)?.tickets }} />;
}

export function Tables() {
  const { success, disabledColor } = useThemeColors();
  const prefix = use(LongTextsContext) ? 'Garden terrace by the fountain ' : '';
  const [bills] = useState(() =>
    BILLS.map((bill) => ({ ...bill, startDatetime: new Date(Date.now() - bill.minutes * 60_000) })),
  );
  return (
    <Specimen title="TableButton, HeldDuration and KdsChip" layout="grid" onScreen>
      {bills.map((bill) => (
        <TableButton
          key={bill.id}
          color={success}
          titleName={prefix + bill.id}
          heldTable={bill}
          KitchenChip={KitchenChip}
        />
      ))}
      {['B1', 'B2'].map((name) => (
        <TableButton key={name} color={disabledColor} titleName={prefix + name} />
      ))}
    </Specimen>
  );
}
