/*
 * Offers two buttons above the table grid, one for a legend and one for the sort order, and holds
 * the state of the dialogs they open. The legend also words the current table mode and numbering
 * from the layout and the settings. The two colours are exported so that the grid and its legend
 * use the same values.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/buttons';
import { InfoModal } from '@/components/dialogs';
import { TABLE_LAYOUT_AUTO_TABLE } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useTableLayout } from '@/tables/hooks/useOutletTables';
import { TABLE_LAYOUT_LABELS, wordTableNumbering } from '@/tables/rules/layoutLabels';
import { TableListSortingModal } from './TableListSortingModal';
import styles from './tables.module.css';

/** A grey close to the background of either scheme, so that the held tables stand out. */
export const FREE_COLOR = 'color-mix(in srgb, var(--fill-grey) 45%, var(--primary-background))';
/**
 * The grid paints held cells with it and the legend explains it, so a change here reaches both.
 */
export const HELD_COLOR = 'var(--success)';

function TableLegendItem({ color, title }: { color: string; title: string }) {
  return (
    <li className={styles.legendItem}>
      <span className={styles.legendDot} style={{ background: color }} />
      {title}
    </li>
  );
}

function TableModeInfo() {
  const { t } = useTranslation();
  // `numberingType` may be unset; the mode line then shows "-" in the brackets instead of a
  // wording.
  const { layoutType, numberingType } = useTableLayout();
  const isDaily = useAppSelector((state) => state.generalSetting.isEnabled_autoTableDailySequence);
  // The choice is made for any layout but shown only for automatic tables, where the sequence
  // either restarts daily or reuses numbers.
  const numbering = isDaily ? 'generalsSettings.autoTableNumberingDaily' : 'generalsSettings.autoTableNumberingReuse';
  return (
    <>
      <p>{`${t('generalsSettings.tableMode')}: ${t(TABLE_LAYOUT_LABELS[layoutType])} (${numberingType ? wordTableNumbering(numberingType, t) : '-'})`}</p>
      {layoutType === TABLE_LAYOUT_AUTO_TABLE && (
        <p>{`${t('generalsSettings.autoTableDailySequence')}: ${t(numbering)}`}</p>
      )}
      <ul className={styles.legend}>
        <TableLegendItem color={FREE_COLOR} title={t('tableList.tableAvailable')} />
        <TableLegendItem color={HELD_COLOR} title={t('tableList.tableHold')} />
      </ul>
    </>
  );
}

export function TableListHeader() {
  const { t } = useTranslation();
  // One value for both dialogs, so they can't be open together; undefined means that neither is.
  const [dialog, setDialog] = useState<'legend' | 'sorting'>();
  const close = () => setDialog(undefined);
  return (
    <div className={styles.tools}>
      <IconButton icon="Info" label={t('tableList.tableLegend')} onClick={() => setDialog('legend')} />
      <IconButton
        icon="ArrowDownWideNarrow"
        label={t('tableList.tableSortTitle')}
        onClick={() => setDialog('sorting')}
      />
      <InfoModal
        isOpen={dialog === 'legend'}
        onClose={close}
        title={t('tableList.tableLegend')}
        description={<TableModeInfo />}
      />
      <TableListSortingModal isOpen={dialog === 'sorting'} onClose={close} />
    </div>
  );
}
