/*
 * Shows the categories twice: as a strip that scrolls sideways, and as a dialog opened from the
 * title button. Both draw the same Pills and share selectedId and select from useCategoryBar, but
 * the strip takes entries while the dialog takes categories. The strip also tracks its own scroll
 * position, to know whether an arrow has anything left to reveal.
 */
import { memo, useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton } from '@/components/buttons';
import { CategoryButton } from '@/components/categories';
import { Dialog } from '@/components/dialogs';
import { useAutomaticCategory, useCategoryBar } from '@/ordering/hooks/useCategoryBar';
import type { CategoryEntry } from '@/ordering/rules/categoryBar';
import { AppIcon } from '@/resources/icons';
import styles from './CategoryList.module.css';

interface PillsProps {
  entries: readonly CategoryEntry[];
  selectedId: string;
  select: (entry: CategoryEntry) => void;
}

/**
 * With memo, a change of selection renders just the pills whose isSelected flips, provided that
 * entry and select keep their identity. That is why select takes the entry as an argument instead
 * of being bound per pill by the parent.
 */
const Pill = memo(function Pill(props: { entry: CategoryEntry; isSelected: boolean; select: PillsProps['select'] }) {
  const { entry, isSelected, select } = props;
  return <CategoryButton buttonText={entry.titleName} isSelected={isSelected} onPress={() => select(entry)} />;
});

function Pills({ entries, selectedId, select }: PillsProps) {
  return entries.map((entry) => (
    <Pill key={entry.id} entry={entry} isSelected={entry.id === selectedId} select={select} />
  ));
}

function CategoryStrip(pills: PillsProps) {
  const { t } = useTranslation();
  const strip = useRef<HTMLDivElement>(null);
  const [hasMoreBefore, setMoreBefore] = useState(false);
  const [hasMoreAfter, setMoreAfter] = useState(false);

  function measure() {
    if (!strip.current) return;
    const { scrollLeft, clientWidth, scrollWidth } = strip.current;
    setMoreBefore(scrollLeft > 0);
    // scrollLeft may be fractional while the two widths are whole numbers, so one pixel of slack
    // is left. At 599.5 + 400 in a scrollWidth of 1000, 999.5 < 999 is false and the end counts as
    // reached.
    setMoreAfter(scrollLeft + clientWidth < scrollWidth - 1);
  }

  // A ResizeObserver reports once as soon as it starts to observe, which gives the first
  // measurement. New entries change the scrollWidth but not the box that is observed, so the
  // effect depends on them and observes afresh.
  useEffect(() => {
    const observer = new ResizeObserver(measure);
    if (strip.current) observer.observe(strip.current);
    return () => observer.disconnect();
  }, [pills.entries]);

  // A swipe, a search or the dialog may select a pill that is out of sight.
  useEffect(() => {
    // With "nearest", a pill that is already in view causes no scrolling, and the page does not
    // jump vertically.
    strip.current?.querySelector('[aria-pressed=true]')?.scrollIntoView({ inline: 'nearest', block: 'nearest' });
  }, [pills.selectedId]);

  // A vertical wheel movement is turned into a sideways one. The arrows go straight to either end,
  // and the one with nothing beyond it is inert, so it takes neither clicks nor focus.
  return (
    <div className={styles.frame}>
      <div
        ref={strip}
        className={styles.strip}
        onScroll={measure}
        onWheel={({ currentTarget, deltaY }) => deltaY && currentTarget.scrollBy({ left: deltaY, behavior: 'instant' })}
      >
        <Pills {...pills} />
      </div>
      <div className={styles.before} inert={!hasMoreBefore}>
        <IconButton icon="ChevronLeft" label={t('actions.back')} onClick={() => strip.current?.scrollTo({ left: 0 })} />
      </div>
      <div className={styles.after} inert={!hasMoreAfter}>
        <IconButton
          icon="ChevronRight"
          label={t('actions.next')}
          onClick={() => strip.current?.scrollTo({ left: strip.current.scrollWidth })}
        />
      </div>
    </div>
  );
}

/**
 * select is taken out of the rest props so that choose can stand in for it: a pill in the dialog
 * selects its category and then closes the dialog.
 */
function FullCategoriesModal({ isOpen, onClose, select, ...pills }: PillsProps & { isOpen: boolean; onClose(): void }) {
  const { t } = useTranslation();
  function choose(entry: CategoryEntry) {
    select(entry);
    onClose();
  }
  return (
    <Dialog isOpen={isOpen} onClose={onClose} title={t('category.title')} className={styles.dialog}>
      <div className={styles.columns}>
        <Pills {...pills} select={choose} />
      </div>
    </Dialog>
  );
}

export const CategoryList = memo(function CategoryList() {
  const { t } = useTranslation();
  const { categories, entries, selectedId, select } = useCategoryBar();
  const [showsAll, setShowsAll] = useState(false);
  useAutomaticCategory();
  // The hooks above run even when there are no entries, so the automatic choice of a category does
  // not depend on the bar being visible.
  if (entries.length === 0) return null;
  return (
    <section aria-label={t('category.title')} className={styles.bar}>
      <button type="button" aria-haspopup="dialog" className={styles.title} onClick={() => setShowsAll(true)}>
        <AppIcon icon="LayoutGrid" size={18} />
        {t('category.title')}
        <AppIcon icon="ChevronDown" size={16} />
      </button>
      <CategoryStrip entries={entries} selectedId={selectedId} select={select} />
      <FullCategoriesModal
        isOpen={showsAll}
        onClose={() => setShowsAll(false)}
        entries={categories}
        selectedId={selectedId}
        select={select}
      />
    </section>
  );
});
