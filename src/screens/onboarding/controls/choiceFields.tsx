/*
 * Offers one choice out of a fixed set of options, either as segments side by side or as a field
 * that opens a dialog with a list. Labels arrive as text keys and are translated by `useWorded`
 * just before display, while the values pass through unchanged to `onChange`. `CaptionedField` and
 * `PickerField` supply the caption and trigger button, which the country fields use too.
 */
import { type ReactNode, type RefObject, useId, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Segmented } from '@/components/choices';
import { classNames } from '@/components/classNames';
import { Dialog } from '@/components/dialogs';
import fields from '@/components/fields/fields.module.css';
import { AppIcon } from '@/resources/icons';
import type { Option } from '../options';
import styles from './controls.module.css';
import { type PickEntry, PickList, usePickList } from './PickList';

interface ChoiceFieldProps {
  label: string;
  options: readonly Option[];
  value: string;
  onChange(value: string): void;
}

/**
 * A hook, since it reads the current translation: call it unconditionally during render. It
 * returns a new array each time.
 */
function useWorded(options: readonly Option[]): PickEntry[] {
  const { t } = useTranslation();
  return options.map(({ value, label }) => ({ value, label: t(label) }));
}

/**
 * The caption is a plain span and names no control by itself. Pass `id` where a control refers to
 * it through `aria-labelledby`.
 */
export function CaptionedField({ label, id, children }: { label: string; id?: string; children: ReactNode }) {
  return (
    <div className={classNames(fields.field, styles.field)}>
      <span id={id} className={fields.label}>
        {label}
      </span>
      {children}
    </div>
  );
}

/** A field that shows what is chosen, and opens the list to choose from. */
export function PickerField({ label, onOpen, children }: { label: string; onOpen(): void; children: ReactNode }) {
  // The button is labelled by the caption and by itself, so a screen reader reads the field's name
  // followed by the value shown in it.
  const id = useId();
  return (
    <CaptionedField label={label} id={`${id}-label`}>
      <button
        id={id}
        type="button"
        aria-haspopup="dialog"
        aria-labelledby={`${id}-label ${id}`}
        className={classNames(fields.trigger, styles.picker)}
        onClick={onOpen}
      >
        {children}
        <AppIcon icon="ChevronDown" size={20} className={fields.chevron} />
      </button>
    </CaptionedField>
  );
}

export function SegmentedControl({ options, ...field }: ChoiceFieldProps) {
  return (
    <CaptionedField label={field.label}>
      <Segmented {...field} options={useWorded(options)} className={styles.segments} />
    </CaptionedField>
  );
}

/**
 * A component of its own within the dialog, so that the highlight kept by `usePickList` belongs to
 * the dialog's content and not to the field that stays on the page.
 */
function Options({
  label,
  options,
  value,
  onChange,
  focusRef,
}: ChoiceFieldProps & { focusRef: RefObject<HTMLDivElement | null> }) {
  return <PickList label={label} list={usePickList(useWorded(options), value, onChange)} focusRef={focusRef} />;
}

export function OnboardingSelectField(props: ChoiceFieldProps) {
  const { label, options, value, onChange } = props;
  // Undefined when the value matches no option, for instance before a choice is made; the field
  // then shows no text.
  const chosen = useWorded(options).find((option) => option.value === value);
  const [isOpen, setOpen] = useState(false);
  const list = useRef<HTMLDivElement>(null);

  function pick(picked: string) {
    onChange(picked);
    setOpen(false);
  }

  // `onChange={pick}` has to follow the spread, or the caller's own `onChange` would win and a
  // pick would leave the dialog open.
  return (
    <>
      <PickerField label={label} onOpen={() => setOpen(true)}>
        <span className={fields.line}>{chosen?.label}</span>
      </PickerField>
      <Dialog isOpen={isOpen} onClose={() => setOpen(false)} title={label} size="small" initialFocus={list}>
        <Options {...props} onChange={pick} focusRef={list} />
      </Dialog>
    </>
  );
}
