/*
 * Lets the user pick a date or a time in a small form dialog. The choice is held as the input's
 * text and turned back into a `Date` only on submit, so cancelling leaves nothing to undo.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '../buttons';
import { DateInput, type DateInputProps } from '../fields/DateInput';
import { formatDateInputValue, parseDateInputValue } from '../fields/dateInputValues';
import { Dialog } from './Dialog';

interface DateTimePickerModalProps extends Pick<DateInputProps, 'mode' | 'minimumDate' | 'maximumDate'> {
  /** Where it starts. */
  date: Date;
  title?: string;
  /**
   * Confirming does not call `onClose`; the caller also unmounts the dialog after this.
   */
  onConfirm(date: Date): void;
  onClose(): void;
}

/** Mount it while it is open. */
export function DateTimePickerModal(props: DateTimePickerModalProps) {
  // `bounds` is left with the minimum and maximum date, which go to the input unchanged.
  const { date, mode = 'date', title, onConfirm, onClose, ...bounds } = props;
  const { t } = useTranslation();
  // Read on the first render only: a later `date` does not replace what is being edited, though
  // parsing on submit receives the current one.
  const [value, setValue] = useState(() => formatDateInputValue(date, mode));
  const isTime = mode === 'time';
  return (
    <Dialog
      isOpen
      size="small"
      title={title || t(isTime ? 'time.selectTime' : 'time.selectDate')}
      onClose={onClose}
      onSubmit={() => onConfirm(parseDateInputValue(value, mode, date))}
      actions={
        <>
          <Button large variant="tinted" onClick={() => onClose()}>
            {t('actions.cancel')}
          </Button>
          <Button large type="submit">
            {t('actions.confirm')}
          </Button>
        </>
      }
    >
      <DateInput
        {...bounds}
        label={t(isTime ? 'time.time' : 'time.date')}
        mode={mode}
        value={value}
        onChange={setValue}
      />
    </Dialog>
  );
}
