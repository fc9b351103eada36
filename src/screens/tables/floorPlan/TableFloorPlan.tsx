/*
 * Shows one section of the floor plan, with tabs for the others and a button for open bills that
 * have no place on the plan. Tables, sections and held bills come from hooks, and `SectionPlan`
 * narrows the tables to the active section. Table presses and the button share one `useTableTap`,
 * whose results mount the bill dialog or the guest count dialog.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { ChipGroup } from '@/components/choices';
import { EmptyState } from '@/components/surfaces';
import type { TableSectionV2, TableV2 } from '@/core/database';
import { useHeldBills, useOutletSections, useOutletTables } from '@/tables/hooks/useOutletTables';
import { billsOffPlan, isPlacedIn } from '@/tables/rules/tableGrid';
import { BillChoiceModal } from '../BillChoiceModal';
import { HeadcountSelectionModal } from '../HeadcountSelectionModal';
import { useTableTap } from '../useTableTap';
import { FloorPlanCanvas } from './FloorPlanCanvas';
import styles from './floorPlan.module.css';

interface SectionTabsProps {
  sections: readonly TableSectionV2[];
  active: TableSectionV2;
  onSelect: (sectionId: string) => void;
}

function SectionTabs({ sections, active, onSelect }: SectionTabsProps) {
  const { t } = useTranslation();
  // With one section there is nothing to choose, so its name is a heading. The caller renders this
  // only if a section exists.
  if (sections.length === 1) return <h2 className={styles.onlySection}>{active.name}</h2>;
  return (
    <ChipGroup
      label={t('tableFloorPlan.sections')}
      options={sections.map(({ sectionId, name }) => ({ value: sectionId, label: name }))}
      value={active.sectionId}
      onPress={onSelect}
      className={styles.sections}
    />
  );
}

interface SectionPlanProps {
  section: TableSectionV2;
  tables: readonly TableV2[];
  held: ReturnType<typeof useHeldBills>['held'];
  onPressTable: (table: TableV2) => void;
}

function SectionPlan({ section: { sectionId, decor }, tables, held, onPressTable }: SectionPlanProps) {
  const { t } = useTranslation();
  // Memoized so that the canvas gets the same array until the tables or the section change.
  const placed = useMemo(() => tables.filter((table) => isPlacedIn(sectionId, table)), [tables, sectionId]);
  // Decoration alone is enough to draw the plan; the empty state needs both lists to be empty.
  if (placed.length === 0 && decor.length === 0) {
    return <EmptyState icon="Armchair" title={t('tableFloorPlan.emptySection')} />;
  }
  // The canvas has no key, so React keeps it when the user goes from one drawn section to another,
  // and zoom and pan carry over. An empty section in between unmounts it.
  return <FloorPlanCanvas tables={placed} decor={decor} held={held} onPressTable={onPressTable} />;
}

export function TableFloorPlan() {
  const { t } = useTranslation();
  const sections = useOutletSections();
  // Holds an id and not the section, so that the plan follows the current data after a change of
  // the sections.
  const [activeId, setActiveId] = useState('');
  // Before a choice, or when the chosen section is gone, the first one is shown. Without sections
  // this is undefined, and the empty state below appears.
  const section = sections.find(({ sectionId }) => sectionId === activeId) ?? sections[0];
  const tables = useOutletTables();
  const bills = useHeldBills();
  const { openBills, held } = bills;
  // Worked out over all sections, not the active one, so the button's count stays the same when
  // the user changes tabs.
  const others = useMemo(() => billsOffPlan(openBills, tables, sections), [openBills, tables, sections]);
  // `offer` takes a list of bills directly, since those behind the button belong to no table that
  // could be tapped.
  const { tapTable, offer, asked, choice } = useTableTap(bills);

  return (
    <>
      <div className={styles.head}>
        {section && <SectionTabs sections={sections} active={section} onSelect={setActiveId} />}
        {others.length > 0 && (
          <Button variant="tinted" icon="Receipt" className={styles.others} onClick={() => offer(others)}>
            {`${t('tableFloorPlan.otherBills')}: ${others.length}`}
          </Button>
        )}
      </div>
      {section ? (
        <SectionPlan section={section} tables={tables} held={held} onPressTable={tapTable} />
      ) : (
        <EmptyState
          icon="Map"
          title={t('tableFloorPlan.noSectionsTitle')}
          description={t('tableFloorPlan.noSectionsDescription')}
        />
      )}
      {choice && <BillChoiceModal {...choice} />}
      {asked && <HeadcountSelectionModal {...asked} />}
    </>
  );
}
