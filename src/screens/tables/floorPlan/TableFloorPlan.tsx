import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChipGroup } from '@/components/choices';
import { EmptyState } from '@/components/surfaces';
import type { TableSectionV2 } from '@/core/database';
import { useHeldBills, useOutletSections, useOutletTables } from '@/tables/hooks/useOutletTables';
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

function SectionPlan({ section: { sectionId, decor } }: { section: TableSectionV2 }) {
  const { t } = useTranslation();
  const tables = useOutletTables();
  const placed = useMemo(
    () => tables.filter((table) => table.sectionId === sectionId && table.posX !== null && table.posY !== null),
    [tables, sectionId],
  );
  const { held } = useHeldBills();
  const { tapTable, asked } = useTableTap(held);

  if (placed.length === 0 && decor.length === 0) {
    return <EmptyState icon="Armchair" title={t('tableFloorPlan.emptySection')} />;
  }
  return (
    <>
      <FloorPlanCanvas tables={placed} decor={decor} held={held} onPressTable={tapTable} />
      {asked && <HeadcountSelectionModal {...asked} />}
    </>
  );
}

export function TableFloorPlan() {
  const { t } = useTranslation();
  const sections = useOutletSections();
  const [activeId, setActiveId] = useState('');
  const section = sections.find(({ sectionId }) => sectionId === activeId) ?? sections[0];

  if (!section) {
    return (
      <EmptyState
        icon="Map"
        title={t('tableFloorPlan.noSectionsTitle')}
        description={t('tableFloorPlan.noSectionsDescription')}
      />
    );
  }
  return (
    <>
      <SectionTabs sections={sections} active={section} onSelect={setActiveId} />
      <SectionPlan section={section} />
    </>
  );
}
