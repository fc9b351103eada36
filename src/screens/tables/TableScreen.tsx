/*
 * Switches between the table grid and the floor plan below a common header. The outlet's layout
 * type decides which view comes first, and the toggle changes it from there. During a sync the
 * current view stays mounted under a spinner and takes no input.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Segmented } from '@/components/choices';
import { AppHeader } from '@/components/header';
import { Spinner } from '@/components/indicators';
import { TABLE_LAYOUT_FLOOR_PLAN } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useTableLayout } from '@/tables/hooks/useOutletTables';
import { TableFloorPlan } from './floorPlan/TableFloorPlan';
import { TableList } from './TableList';
import styles from './tables.module.css';

type ViewMode = 'grid' | 'floor';

function TableViewToggle({ mode, onChange }: { mode: ViewMode; onChange: (mode: ViewMode) => void }) {
  const { t } = useTranslation();
  const options = [
    { value: 'grid', icon: 'Grid2x2', label: t('tableFloorPlan.viewGrid') },
    { value: 'floor', icon: 'Map', label: t('tableFloorPlan.viewFloor') },
  ] as const;
  return (
    <Segmented
      label={t('tableFloorPlan.view')}
      options={options}
      value={mode}
      onChange={onChange}
      className={styles.toggle}
    />
  );
}

function TableViews({ firstMode }: { firstMode: ViewMode }) {
  // Read at mount only; a later `firstMode` takes effect through the `key` set in
  // `TableScreenBody`.
  const [mode, setMode] = useState(firstMode);
  // `inert` keeps pointer and keyboard away from the tables during a sync. The toggle sits in the
  // header, outside the covered part, and still works.
  const isSyncing = useAppSelector((state) => state.syncingSlice.isSyncing);
  return (
    <>
      <AppHeader rightAccessory={<TableViewToggle mode={mode} onChange={setMode} />} />
      <div className={styles.stage}>
        {/* Covered, not replaced: section, zoom and scroll position outlast a sync. */}
        <div className={styles.view} inert={isSyncing}>
          {mode === 'floor' ? <TableFloorPlan /> : <TableList />}
        </div>
        {isSyncing && (
          <div className={styles.cover}>
            <Spinner size={44} />
          </div>
        )}
      </div>
    </>
  );
}

export function TableScreenBody() {
  const firstMode = useTableLayout().layoutType === TABLE_LAYOUT_FLOOR_PLAN ? 'floor' : 'grid';
  // The key remounts the views when the first mode changes: going from a floor plan layout to
  // another one drops the user's toggle and starts at the grid. A change between two other layouts
  // keeps it.
  return <TableViews key={firstMode} firstMode={firstMode} />;
}
