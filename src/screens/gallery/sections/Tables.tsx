/*
 * Renders two groups of specimens: a grid of table cards, and a switch for the outlet's word for a
 * table. The cards come from fixed sample bills whose ages are turned into start times on
 * mounting, plus two cards without a bill. The switch keeps no state of its own: it writes to the
 * outlet's record and shows what the wording hook reports back.
 */
import { use, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { InfoRow, SettingSwitchRow } from '@/components/rows';
import { KdsChip, TableButton, type TicketCounts } from '@/components/tables';
import { useTerminal } from '@/core/terminal';
import { useThemeColors } from '@/resources/theme';
import { useActiveOperator } from '@/session/hooks/useActiveOperator';
import { useTableWording } from '@/tables/hooks/useTableWording';
import { Specimen } from '../Specimen';
import { LongTextsContext } from '../sampleTexts';

const NO_TICKETS: TicketCounts = { notSent: 0, waiting: 0, cooking: 0, ready: 0 };

/**
 * Ages are in minutes before mounting, so A4, at 50 * 60 = 3000, has been held for 50 hours.
 * `tickets` names just the counts that differ from zero, and A4 also covers an empty receipt
 * number with no guests.
 */
const BILLS = [
  { id: 'A1', receiptNo: '#A1-0000412', headCount: 2, minutes: 0, tickets: { waiting: 3 } },
  { id: 'A2', receiptNo: '#A1-0000409', headCount: 4, minutes: 45, tickets: { ready: 3 } },
  { id: 'A3', receiptNo: 'TEST#A1-0000007', headCount: 12, minutes: 90, tickets: { notSent: 1, ready: 2 } },
  { id: 'A4', receiptNo: '', headCount: 0, minutes: 50 * 60, tickets: {} },
];

/**
 * Looks at the first bill alone and finds its counts again by id. Counts not named there stay 0,
 * as spreading over NO_TICKETS fills them; an unknown id gives all zeros, since spreading
 * undefined adds nothing.
 */
function KitchenChip({ bills: [bill] }: { bills: readonly { id: string }[] }) {
  return <KdsChip summary={{ ...NO_TICKETS, ...BILLS.find(({ id }) => id === bill?.id)?.tickets }} />;
}

function Cards() {
  const { success, disabledColor } = useThemeColors();
  const prefix = use(LongTextsContext) ? 'Garden terrace by the fountain ' : '';
  // Worked out once, in the state initialiser, so that a new render does not move the start times.
  // A2 starts 45 * 60,000 = 2,700,000 ms before mounting.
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
          onPressAction={() => {}}
        />
      ))}
      {['B1', 'B2'].map((name) => (
        <TableButton
          key={name}
          color={disabledColor}
          titleName={prefix + name}
          onPressAction={name === 'B1' ? () => {} : undefined}
        />
      ))}
    </Specimen>
  );
}

/** Writes the local copy of the outlet, as a sync would; the next one puts the back end's wording back. */
function Wording() {
  const { t } = useTranslation();
  const { db } = useTerminal();
  const { selectedOutlet } = useActiveOperator();
  const { wording, tableLabel } = useTableWording();

  function rename(toRooms: boolean) {
    // Switching off stores null, not a wording that says "table".
    const tableWording = toRooms ? JSON.stringify({ table: 'room' }) : null;
    if (selectedOutlet) db.write((tx) => tx.update('OutletV2', selectedOutlet.id, { tableWording }));
  }

  return (
    <Specimen title="The outlet's word for a table" layout="list">
      <SettingSwitchRow
        title="Tables are rooms"
        description="Needs a selected outlet."
        isSwitchOn={wording.table === 'room'}
        onToggle={rename}
        disabled={!selectedOutlet}
      />
      <InfoRow
        title={t('menuFuncOptions.changeTableTitle')}
        description={t('menuFuncOptions.changeTableDesc')}
        status={tableLabel(true, '5')}
      />
    </Specimen>
  );
}

export function Tables() {
  return (
    <>
      <Cards />
      <Wording />
    </>
  );
}
