/*
 * Renders a single-choice list box and drives it from the keyboard. `usePickList` holds the
 * highlighted value and turns key presses into moves or a pick; `PickList` draws the entries and
 * scrolls the highlighted one into view. The chosen value stays with the caller, so highlight and
 * choice can differ until `onPick` runs.
 */
import { type KeyboardEvent, type ReactNode, type RefObject, useEffect, useId, useRef, useState } from 'react';
import { classNames } from '@/components/classNames';
import fields from '@/components/fields/fields.module.css';
import { clamp } from '@/core/numbers';
import { AppIcon } from '@/resources/icons';
import styles from './controls.module.css';

export interface PickEntry {
  value: string;
  label: string;
  leading?: ReactNode;
  trailing?: string;
}

/**
 * Rows to move per key. The table is also the filter for keys: one that isn't in it has no step
 * and, unless it is Enter, is left to the browser.
 */
const STEPS: Record<string, number> = { ArrowDown: 1, ArrowUp: -1, PageDown: 8, PageUp: -8 };

/** The arrow keys and Enter of a `PickList`. Spread `keys` on what holds the focus: the list, or its search box. */
export function usePickList(entries: readonly PickEntry[], selected: string, onPick: (value: string) => void) {
  const id = useId();
  // Kept as a value and not as an index, so the highlight stays with its entry when a search
  // changes the rows around it. `selected` only gives the starting point; later changes to it
  // don't move the highlight.
  const [pointedAt, pointAt] = useState(selected);
  // A value that isn't among the entries gives -1, which is raised to 0, the first row. With no
  // entries `active` is undefined.
  const place = Math.max(
    0,
    entries.findIndex(({ value }) => value === pointedAt),
  );
  const active = entries[place]?.value;

  function onKeyDown(event: KeyboardEvent) {
    const step = STEPS[event.key];
    // While an input method is composing, Enter confirms the composed text and must not pick a
    // row.
    if (event.nativeEvent.isComposing || (!step && event.key !== 'Enter')) return;
    // Keeps the arrows from moving the caret or scrolling the page. It comes before the check for
    // an empty list, so these keys are swallowed there too.
    event.preventDefault();
    if (active === undefined) return;
    // The move stops at the ends: from place 3 of 10 entries, PageDown aims at 11 and lands on 9.
    // Enter counts on a fresh press only, or holding down the Enter that opened the dialog would
    // pick at once.
    if (step) pointAt(entries[clamp(place + step, 0, entries.length - 1)]?.value ?? active);
    else if (!event.repeat) onPick(active);
  }

  const keys = { onKeyDown, 'aria-activedescendant': active && `${id}-${active}` };
  return { id, entries, selected, active, onPick, pointAt, keys };
}

interface PickListProps {
  label: string;
  list: ReturnType<typeof usePickList>;
  /** Given when the list itself takes the focus. */
  focusRef?: RefObject<HTMLDivElement | null>;
}

export function PickList({ label, list: { id, entries, selected, active, onPick, keys }, focusRef }: PickListProps) {
  const activeRow = useRef<HTMLButtonElement>(null);
  const hasOpened = useRef(false);

  // The first run centres the row: at offset 400 and 40 high in a box of 240, the scroll position
  // becomes 400 - 100 = 300. Later runs scroll just as far as needed to show the row.
  useEffect(() => {
    const row = activeRow.current;
    const box = row?.parentElement;
    if (active === undefined || !row || !box) return;
    // While the dialog slides in, `scrollIntoView` would move more than the list.
    if (hasOpened.current) row.scrollIntoView({ block: 'nearest' });
    else box.scrollTop = row.offsetTop - (box.clientHeight - row.offsetHeight) / 2;
    hasOpened.current = true;
  }, [active]);

  // With a `focusRef` the list can be tabbed to and handles the keys itself; without one they stay
  // on the search box. Row ids must keep the form `id-value`, since `aria-activedescendant` refers
  // to them.
  return (
    <div
      ref={focusRef}
      id={id}
      role="listbox"
      aria-label={label}
      tabIndex={focusRef ? 0 : -1}
      className={styles.list}
      {...(focusRef && keys)}
    >
      {entries.map(({ value, label, leading, trailing }) => (
        <button
          key={value}
          ref={value === active ? activeRow : undefined}
          id={`${id}-${value}`}
          type="button"
          role="option"
          tabIndex={-1}
          aria-selected={value === selected}
          data-selected={value === selected || undefined}
          data-highlighted={value === active || undefined}
          className={classNames(fields.option, styles.entry)}
          onClick={() => onPick(value)}
        >
          {leading}
          <span className={fields.line}>{label}</span>
          {trailing && <span className={styles.trailing}>{trailing}</span>}
          <span className={styles.tick}>{value === selected && <AppIcon icon="Check" size={18} />}</span>
        </button>
      ))}
    </div>
  );
}
