/*
 * Shows a dialog with a month calendar in which the user picks a start and an end day, and hands
 * the pair to setDates on confirmation. The selection lives in the dialog's content, which is
 * mounted only while the modal is open, so closing without confirming drops it. A press goes
 * through pickDay, which returns the next selection, while one pair of bounds limits both the days
 * and the months that can be reached.
 */
import dayjs, { type Dayjs } from 'dayjs';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton, PrimaryButton } from '@/components/buttons';
import { Dialog, useOwnedModal } from '@/components/dialogs';
import { useDatabase } from '@/core/database';
import { earliestBillStart } from '@/reports/operations/earliestBill';
import { calendarBounds, isDayWithin, monthGrid, pickDay } from '@/reports/rules/calendar';
import type { DateRange } from '@/reports/rules/periods';
import { dateText } from '@/resources/texts';
import styles from './calendar.module.css';

interface CalendarModalProps {
  /** Either may be missing. */
  setDates(start?: Dayjs, end?: Dayjs): void;
}

function Calendar({ setDates, onClose }: CalendarModalProps & { onClose(): void }) {
  const { t } = useTranslation();
  const db = useDatabase();
  // The lazy initializer works the bounds out once per showing, so the database lookup isn't
  // repeated at each press or turned month.
  const [bounds] = useState(() => calendarBounds(earliestBillStart(db), dayjs()));
  const [month, setMonth] = useState(() => dayjs().startOf('month'));
  const [selection, setSelection] = useState<Partial<DateRange>>({});
  const { start, end } = selection;
  // The first seven days double as the weekday headings, so the grid has to begin with seven
  // consecutive days.
  const days = monthGrid(month);

  function confirm() {
    // Either date may still be undefined here, and the dialog closes all the same. The receiver
    // must cope with that; useReportPeriod ignores a call without a start.
    setDates(start, end);
    onClose();
  }

  // Builds the props of an arrow button. Comparing by month rather than by instant keeps the
  // boundary months reachable: with bounds from 20 March, going back from April gives 1 March,
  // which is before the 20th but not before its month.
  function turn(months: number) {
    const target = month.add(months, 'month');
    return {
      label: dateText(target, 'MMMM YYYY'),
      disabled: target.isBefore(bounds.start, 'month') || target.isAfter(bounds.end, 'month'),
      onClick: () => setMonth(target),
    };
  }

  return (
    <Dialog
      isOpen
      size="small"
      title={t('time.date')}
      onClose={onClose}
      actions={<PrimaryButton buttonText={t('actions.confirm')} buttonAction={confirm} />}
    >
      <div className={styles.calendar}>
        <IconButton icon="ChevronLeft" {...turn(-1)} />
        <h3 className={styles.month} aria-live="polite">
          {dateText(month, 'MMMM YYYY')}
        </h3>
        <IconButton icon="ChevronRight" {...turn(1)} />
        {days.slice(0, 7).map((day) => (
          <span key={day.day()} className={styles.weekday}>
            {day.format('ddd')}
          </span>
        ))}
        {days.map((day) => (
          <button
            key={day.valueOf()}
            type="button"
            className={styles.day}
            aria-label={dateText(day, 'MMMM D, YYYY')}
            aria-pressed={isDayWithin(day, selection)}
            aria-current={day.isSame(dayjs(), 'day') && 'date'}
            data-end={[start, end].some((limit) => limit?.isSame(day, 'day'))}
            data-outside={!day.isSame(month, 'month')}
            disabled={!isDayWithin(day, bounds)}
            onClick={() => setSelection(pickDay(selection, day))}
          >
            {day.date()}
          </button>
        ))}
      </div>
    </Dialog>
  );
}

/** Each showing starts with nothing selected. */
export function useCalendarModal() {
  // Rendering Calendar only while open mounts it anew each time, which resets the month and the
  // bounds as well as the selection. Hiding it with styles instead would carry the last picks
  // over.
  const { OwnedModal, show, hide } = useOwnedModal<CalendarModalProps>(
    (props, { isOpen, hide: close }) => isOpen && <Calendar {...props} onClose={close} />,
  );
  return { CalendarModal: OwnedModal, showCalendarModal: show, hideCalendarModal: hide };
}
