/*
 * Exercises the virtual lists at sizes that could not sensibly be rendered whole: a grid of 50,000
 * dishes and a sectioned list of 200,000 bills, with an empty list beside it. Taps, long presses
 * and refreshes in the grid come back to state here, where a tally and a dialog make them visible.
 */
import { useState } from 'react';
import { AmountRow } from '@/components/amounts';
import { Button } from '@/components/buttons';
import { Dialog } from '@/components/dialogs';
import { useLongPress } from '@/components/gestures';
import { SectionList, VirtualList } from '@/components/lists';
import { EmptyState } from '@/components/surfaces';
import { formatMoney } from '@/core/money';
import { sleep } from '@/core/timers';
import styles from '../gallery.module.css';
import { Specimen } from '../Specimen';

/**
 * 1000 days of 200 bills make the 200,000 that the list's caption states as fixed text, so a
 * change to either number needs a change there.
 */
const DAYS = Array.from({ length: 1000 }, (_, day) => ({ title: `Day ${day + 1}`, count: 200 }));
const REFRESH_MS = 600;

/**
 * A component of its own because useLongPress is a hook: called directly in renderItem, it would
 * run a varying number of times as tiles scroll in and out. The rest pattern gathers the two press
 * callbacks for the hook, and what it returns is spread onto the button.
 */
function Tile({ number, ...presses }: { number: number; onPress: () => void; onLongPress: () => void }) {
  return (
    <Button variant="tinted" large {...useLongPress(presses)}>
      Dish {number}
    </Button>
  );
}

/**
 * Indexes start at 0 and labels at 1. In four columns the dishes fill 12,500 rows. Bill amounts
 * grow by 435 per index, so index 2 reads bill 3 with 1,110 + 870 = 1,980 passed to formatMoney.
 * The empty list passes String merely to fill renderItem, as a count of 0 leaves no row to render.
 */
export function Lists() {
  const [taps, setTaps] = useState(0);
  const [refreshes, setRefreshes] = useState(0);
  const [isHeld, setHeld] = useState(false);

  // The promise settles only after the wait and the count, so the list can tell from it when the
  // refresh has ended.
  async function refresh() {
    await sleep(REFRESH_MS);
    // The updater form adds to the count as it is after the wait, not to the one captured when the
    // refresh began.
    setRefreshes((count) => count + 1);
  }

  return (
    <>
      <Specimen title="VirtualList as a grid, with useLongPress and pull to refresh">
        <div className={styles.window}>
          <VirtualList
            label="Dishes"
            count={50_000}
            columns={4}
            rowHeight={72}
            onRefresh={refresh}
            renderItem={(index) => (
              <Tile number={index + 1} onPress={() => setTaps(taps + 1)} onLongPress={() => setHeld(true)} />
            )}
          />
        </div>
        <output className={styles.tally}>
          {taps} taps, {refreshes} refreshes
        </output>
        <Dialog isOpen={isHeld} onClose={() => setHeld(false)} title="Held" size="small" />
      </Specimen>
      <Specimen title="SectionList, and a list without rows">
        <div className={styles.window}>
          <SectionList
            label="Bills"
            sections={DAYS}
            rowHeight={29}
            header={<p className={styles.caption}>200,000 bills</p>}
            renderSectionHeader={({ title }) => <h3 className={styles.day}>{title}</h3>}
            renderItem={({ title }, index) => (
              <AmountRow label={`${title}, bill ${index + 1}`} amount={formatMoney(1_110 + index * 435)} />
            )}
          />
          <VirtualList
            label="Nothing"
            count={0}
            rowHeight={29}
            renderItem={String}
            empty={<EmptyState icon="Receipt" title="No bills yet" />}
          />
        </div>
      </Specimen>
    </>
  );
}
