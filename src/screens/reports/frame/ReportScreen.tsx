/*
 * Lays out a report: title and print button, filters, period, error, figures and the print dialog.
 * The caller supplies the view and its state, and this code keeps only whether a print was
 * requested. While new figures are worked out, an earlier view that is still passed in stays
 * visible, with a spinner and, after a short delay, a loading dialog.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Amount } from '@/components/amounts';
import { Button, IconButton } from '@/components/buttons';
import { LoadingCard } from '@/components/dialogs/loadingModals';
import { Spinner } from '@/components/indicators';
import { PrintRequestModal } from '@/components/printing';
import { Notice } from '@/components/surfaces';
import { formatErrorMessage } from '@/core/errors';
import type { ReportType } from '@/printing/rules/documents/reportSlip';
import type { ReportView } from '@/reports/rules/sections';
import { FigureTableCard } from './FigureTableCard';
import { PeriodFilter } from './filters';
import styles from './frame.module.css';
import { ReportSections } from './ReportSections';
import type { ReportPeriodChoice } from './useReportPeriod';

/** A shorter wait needs no dialog. */
const BLINK_MS = 300;

/**
 * Only the title and type are required. A screen can spread the result of `useReportView` into
 * these props and add its own filters.
 */
interface ReportScreenProps {
  title: string;
  type: ReportType;
  hasReprintButton?: boolean;
  /** Over the period: further chips, a picker. */
  filters?: ReactNode;
  /**
   * Leaving it out hides the period filter, as for lifetime figures.
   */
  period?: ReportPeriodChoice;
  /** Over the tiles. Default: "Overall data". */
  tilesTitle?: string;
  view?: ReportView;
  /** The view is missing or outdated. */
  isWorking?: boolean;
  /**
   * Compared with undefined, not tested for truth, so even null counts as an error, shows the
   * notice and disables printing.
   */
  error?: unknown;
  /** In place of a view, where there is nothing to work out. */
  children?: ReactNode;
}

/**
 * Tiles come first, then the warning and the note, then the details. A view may bring sections, a
 * table or both. Tiles are keyed by their label, so labels must differ within a view.
 */
function ReportFigures({ view, tilesTitle }: { view: ReportView; tilesTitle?: string }) {
  const { t } = useTranslation();
  return (
    <>
      <h3 className={styles.heading}>{tilesTitle ?? t('report.overall')}</h3>
      <dl className={styles.tiles}>
        {view.tiles.map(({ label, value, isWords, note, tone }) => (
          <div key={label} className={styles.tile} data-tone={tone}>
            <dt className={styles.caption}>{label}</dt>
            <dd data-words={isWords}>
              {isWords ? value : <Amount>{value}</Amount>}
              {note && <span className={styles.caption}>{note}</span>}
            </dd>
          </div>
        ))}
      </dl>
      {view.warning && <Notice tone="warn">{view.warning}</Notice>}
      {view.note && <p className={styles.caption}>{view.note}</p>}
      <h3 className={styles.heading}>{t('report.details')}</h3>
      {view.sections && <ReportSections sections={view.sections} />}
      {view.table && <FigureTableCard {...view.table} />}
    </>
  );
}

function ReportLoadingModal({ isOpen, onClose }: { isOpen: boolean; onClose(): void }) {
  const { t } = useTranslation();
  return (
    <LoadingCard animation="dishes" isOpen={isOpen} onClose={onClose}>
      <Button variant="tinted" onClick={() => onClose()}>
        {t('actions.close')}
      </Button>
    </LoadingCard>
  );
}

/** Comes once the wait is longer than a blink. Closing it does not stop the work. */
function Waiting() {
  // Starts closed each time this mounts, and it is mounted only while work is going on. A user who
  // closes the dialog is not shown it again until that work has ended and other work begins.
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setOpen(true), BLINK_MS);
    // Drops the timer on unmounting. Work that takes 200 ms ends before the 300 ms are up, so the
    // dialog never flashes.
    return () => clearTimeout(timer);
  }, []);
  return <ReportLoadingModal isOpen={isOpen} onClose={() => setOpen(false)} />;
}

/** The layout of every report. */
export function ReportScreen(props: ReportScreenProps) {
  const { title, type, hasReprintButton, filters, period, tilesTitle, view, isWorking, error, children } = props;
  const { t } = useTranslation();
  // Set by the print button and handed to `PrintRequestModal` with its setter, so that the modal
  // can reset it. The modal stays mounted throughout and gets an empty list while there is no
  // view.
  const [hasPrintRequest, setHasPrintRequest] = useState(false);
  return (
    <section aria-label={title} aria-busy={isWorking} className={styles.screen}>
      <div className={styles.column}>
        <div className={styles.head}>
          <h2>{title}</h2>
          <span className={styles.working}>{isWorking && <Spinner />}</span>
          <IconButton
            icon="Printer"
            label={t('till.printReport')}
            className={styles.print}
            disabled={isWorking || error !== undefined}
            onClick={() => setHasPrintRequest(true)}
          />
        </div>
        {filters}
        {period && <PeriodFilter period={period} />}
        {error !== undefined && <Notice tone="error">{formatErrorMessage(error)}</Notice>}
        <div className={styles.figures}>{view ? <ReportFigures view={view} tilesTitle={tilesTitle} /> : children}</div>
      </div>
      {isWorking && <Waiting />}
      <PrintRequestModal
        type={type}
        printType="Reprint"
        printData={view?.printData ?? []}
        hasReprintButton={hasReprintButton}
        hasPrintRequest={hasPrintRequest}
        setHasPrintRequest={setHasPrintRequest}
      />
    </section>
  );
}
