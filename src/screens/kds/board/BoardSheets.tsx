/*
 * Holds the sheets that open over the kitchen board: served orders to bring back, sold-out items
 * to put back on sale, and the choice of station. The first two read their lists from the database
 * and act through the station engine, so a change shows when the query yields a new result. The
 * station sheet touches neither and reports the choice to its caller. Whether a sheet is open is
 * the caller's state throughout.
 */
import dayjs from 'dayjs';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { BottomSheet } from '@/components/dialogs';
import { swallowSecondTap } from '@/components/gestures';
import { useQuery } from '@/core/database';
import { useAppSelector } from '@/core/store';
import { useKdsStation } from '@/kds/hooks/useKdsServices';
import { recallableTickets, soldOutItems } from '@/kds/operations/station/boardQueries';
import { cardOf, labelOf, receiptBeside } from '@/kds/rules/card';
import { AppIcon } from '@/resources/icons';
import styles from './board.module.css';

interface SheetProps {
  isOpen: boolean;
  onClose(): void;
}

function CloseButton({ onClose }: Pick<SheetProps, 'onClose'>) {
  const { t } = useTranslation();
  return (
    <Button variant="tinted" onClick={onClose}>
      {t('kds.common.close')}
    </Button>
  );
}

function RecallList({ onClose }: Pick<SheetProps, 'onClose'>) {
  const { t } = useTranslation();
  const engine = useKdsStation();
  const showReceiptNo = useAppSelector(({ kds }) => kds.station.showReceiptNo);
  // A held ticket for which `cardOf` gives nothing is left out, not shown as a broken entry. The
  // check for an empty list comes after this, so it also covers tickets that were all dropped.
  const cards = useQuery(recallableTickets).flatMap((held) => cardOf(held) ?? []);
  if (cards.length === 0) return <p className={styles.quiet}>{t('kds.board.recallEmpty')}</p>;

  // Bringing back one order ends the visit: a second needs the sheet opened again. The entry's
  // time depends on `readyAt`, which an order served on another screen may lack.
  function recall(ticketId: string) {
    engine.restore(ticketId);
    onClose();
  }
  return (
    <div>
      {cards.map(({ ticketId, ticket, readyAt }) => (
        <button key={ticketId} type="button" className={styles.entry} onClick={() => recall(ticketId)}>
          <span className={styles.entryTexts}>
            <span>
              <b>{labelOf(ticket)}</b> {showReceiptNo && <small>{receiptBeside(ticket)}</small>}
            </span>
            <small>{ticket.items.map(({ qty, name }) => `${qty}× ${name}`).join(', ')}</small>
          </span>
          {readyAt && <small>{dayjs(readyAt).format('LT')}</small>}
          <AppIcon icon="Undo2" size={20} />
        </button>
      ))}
    </div>
  );
}

/**
 * The list is a component of its own, so its query and engine hooks belong to the sheet's content
 * and not to the sheet.
 */
export function RecallSheet(sheet: SheetProps) {
  const { t } = useTranslation();
  return (
    <BottomSheet
      {...sheet}
      title={t('kds.board.recallTitle')}
      className={styles.dark}
      actions={<CloseButton {...sheet} />}
    >
      <RecallList onClose={sheet.onClose} />
    </BottomSheet>
  );
}

/**
 * Unlike recalling, putting an item back leaves the sheet open, so several can be done in a row.
 * Each button says the same words, so the item's name is added as its description for screen
 * readers.
 */
export function SoldOutSheet(sheet: SheetProps) {
  const { t } = useTranslation();
  const engine = useKdsStation();
  // Queried here and not in a child, so it runs for as long as this component is mounted, open or
  // not.
  const items = useQuery(soldOutItems);
  return (
    <BottomSheet
      {...sheet}
      title={t('kds.soldOut.title')}
      description={t('kds.soldOut.hint')}
      className={styles.dark}
      actions={<CloseButton {...sheet} />}
    >
      <div>
        {items.length === 0 && <p className={styles.quiet}>{t('kds.soldOut.none')}</p>}
        {items.map(({ id, titleName }) => (
          <div key={id} className={styles.entry}>
            <b className={styles.entryTexts}>{titleName}</b>
            <Button
              variant="tinted"
              aria-description={titleName}
              onClickCapture={swallowSecondTap}
              onClick={() => engine.setSoldOut(id, titleName, false)}
            >
              {t('kds.soldOut.back')}
            </Button>
          </div>
        ))}
      </div>
    </BottomSheet>
  );
}

/**
 * No station, meaning undefined, stands for all of them, both as the current choice and as the one
 * reported.
 */
export interface StationChoice {
  stations: readonly string[];
  station?: string;
  onChoose(station: string | undefined): void;
}

/**
 * Puts undefined ahead of the real stations as the entry for all. With stations ["Grill", "Bar"]
 * there are three entries, and if `station` is undefined the first is the one marked. A station
 * missing from the list leaves no entry marked.
 */
export function StationSheet({ stations, station, onChoose, isOpen, onClose }: SheetProps & StationChoice) {
  const { t } = useTranslation();
  // Choosing the station that is already set is reported too, and closes the sheet like any other
  // choice.
  function choose(id: string | undefined) {
    onChoose(id);
    onClose();
  }
  return (
    <BottomSheet
      isOpen={isOpen}
      onClose={onClose}
      title={t('kds.board.allStations')}
      size="small"
      className={styles.dark}
    >
      <div>
        {[undefined, ...stations].map((id) => (
          <button
            key={id ?? ''}
            type="button"
            aria-pressed={id === station}
            className={styles.entry}
            onClick={() => choose(id)}
          >
            <span className={styles.entryTexts}>{id ?? t('kds.board.allStations')}</span>
            {id === station && <AppIcon icon="Check" size={20} />}
          </button>
        ))}
      </div>
    </BottomSheet>
  );
}
