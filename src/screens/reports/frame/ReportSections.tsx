/*
 * Renders sections of a report as cards with a title and a list of rows. `ReportSections` goes
 * through the data, while the card and the row are exported separately so that other layouts, such
 * as `FigureTableCard`, can reuse them.
 */
import type { CSSProperties, ReactNode } from 'react';
import { Amount } from '@/components/amounts';
import type { ReportSection, ReportSectionRow } from '@/reports/rules/sections';
import { AppIcon } from '@/resources/icons';
import styles from './sections.module.css';

/**
 * Only an empty string hides the quantity, so a quantity of 0 is still shown. For the weight,
 * `emphasize` wins over `heading`, and both win over the muted look of an indented row.
 */
export function ReportRow({
  label,
  qty = '',
  value = '',
  isWords,
  indent,
  indentLevel,
  emphasize,
  heading,
}: ReportSectionRow) {
  // An explicit level wins, even 0: `indent` with `indentLevel` 2 gives 2, and `indent` alone
  // gives 1.
  const level = indentLevel ?? (indent ? 1 : 0);
  return (
    <li
      className={styles.row}
      data-weight={emphasize ? 'emphasized' : heading ? 'heading' : level > 0 ? 'muted' : undefined}
      style={{ '--level': level } as CSSProperties}
    >
      <span className={styles.label}>{label}</span>
      {qty !== '' && <span className={styles.qty}>{qty}</span>}
      <span className={styles.value} data-words={isWords}>
        {isWords || value === '' ? value : <Amount>{value}</Amount>}
      </span>
    </li>
  );
}

/** Its children are `ReportRow`s, or other list items. */
export function ReportSectionCard({ title, icon, children }: Omit<ReportSection, 'rows'> & { children: ReactNode }) {
  return (
    <section aria-label={title} className={styles.card}>
      <h3 className={styles.title}>
        {icon && (
          <span className={styles.icon}>
            <AppIcon icon={icon} size={16} />
          </span>
        )}
        {title}
      </h3>
      <ul className={styles.rows}>{children}</ul>
    </section>
  );
}

/**
 * Keys are places, so titles and labels may repeat. That suits rows that keep no state of their
 * own.
 */
export function ReportSections({ sections }: { sections: readonly ReportSection[] }) {
  return sections.map(({ title, icon, rows }, sectionPlace) => (
    <ReportSectionCard key={sectionPlace} title={title} icon={icon}>
      {rows.map((row, place) => (
        <ReportRow key={place} {...row} />
      ))}
    </ReportSectionCard>
  ));
}
