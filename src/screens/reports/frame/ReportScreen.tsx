import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { IconButton } from '@/components/buttons';
import { LoadingCard } from '@/components/dialogs/loadingModals';
import { PrintRequestModal } from '@/components/printing';
import type { PrintReportRow, ReportType } from '@/printing';
import { PeriodFilter } from './filters';
import styles from './frame.module.css';
import type { ReportPeriodChoice } from './useReportPeriod';

interface ReportScreenProps {
  title: string;
  period: ReportPeriodChoice;
  print: { type: ReportType; printData: PrintReportRow[]; hasReprintButton?: boolean };
  /** Under the period's chips: further chips, a picker. */
  filters?: ReactNode;
  /** Over the tiles. Default: "Overall data". */
  tilesTitle?: string;
  /** Values already formatted. */
  tiles: readonly { label: string; value: string | number }[];
  /** Under "Details": the section cards. */
  children: ReactNode;
}

/** The layout of every report over a period. */
export function ReportScreen({ title, period, print, filters, tilesTitle, tiles, children }: ReportScreenProps) {
  const { t } = useTranslation();
  const [hasPrintRequest, setHasPrintRequest] = useState(false);
  return (
    <div className={styles.screen}>
      <div className={styles.column}>
        <div className={styles.head}>
          <h2>{title}</h2>
          <IconButton
            icon="Printer"
            label={t('till.printReport')}
            className={styles.print}
            onClick={() => setHasPrintRequest(true)}
          />
        </div>
        <PeriodFilter period={period} />
        {filters && <div className={styles.chips}>{filters}</div>}
        <h3 className={styles.heading}>{tilesTitle ?? t('report.overall')}</h3>
        <dl className={styles.tiles}>
          {tiles.map(({ label, value }) => (
            <div key={label} className={styles.tile}>
              <dt className={styles.caption}>{label}</dt>
              <dd>
                <Amount>{value}</Amount>
              </dd>
            </div>
          ))}
        </dl>
        <h3 className={styles.heading}>{t('report.details')}</h3>
        {children}
      </div>
      <PrintRequestModal
        {...print}
        printType="Reprint"
        hasPrintRequest={hasPrintRequest}
        setHasPrintRequest={setHasPrintRequest}
      />
    </div>
  );
}

export function ReportLoadingModal({
  isVisible,
  visibleFunc,
}: {
  isVisible: boolean;
  visibleFunc(isVisible: boolean): void;
}) {
  const { t } = useTranslation();
  return (
    <LoadingCard
      animation="dishes"
      isOpen={isVisible}
      text={t('network.loading')}
      onRequestClose={() => visibleFunc(false)}
    />
  );
}
