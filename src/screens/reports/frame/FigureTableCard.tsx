import { Amount } from '@/components/amounts';
import type { FigureLine, FigureTable } from '@/reports/rules/sections';
import styles from './figureTable.module.css';
import { ReportRow, ReportSectionCard } from './ReportSections';

/** The length of "MYR 999,999.99". Beside three longer amounts a name has no room on a small screen. */
const USUAL_FIGURE = 14;

const hasLongFigure = ({ cells }: FigureLine) =>
  cells.some(({ text, tone }) => tone !== 'muted' && String(text).length > USUAL_FIGURE);

function Line({ line: { name, isMuted, note, cells }, labels }: { line: FigureLine; labels: readonly string[] }) {
  return (
    <li className={styles.line}>
      <span className={styles.name}>
        <span data-muted={isMuted}>{name}</span>
        <span className={styles.note}>{note}</span>
      </span>
      {cells.map(({ text, isBold, tone }, place) => (
        <span key={labels[place]} className={styles.cell} data-bold={isBold} data-tone={tone}>
          <span className={styles.label}>{labels[place]}</span>
          {tone === 'muted' ? text : <Amount>{text}</Amount>}
        </span>
      ))}
    </li>
  );
}

/** Columns under their headings where the card is wide, a block for each line where it is narrow. */
export function FigureTableCard({ title, icon, headings, lines, empty }: FigureTable) {
  const labels = headings.slice(1);
  return (
    <div className={styles.table} data-crowded={lines.some(hasLongFigure)}>
      <ReportSectionCard title={title} icon={icon}>
        {lines.length === 0 ? (
          <ReportRow label={empty} />
        ) : (
          <li className={styles.headings}>
            {headings.map((heading) => (
              <span key={heading}>{heading}</span>
            ))}
          </li>
        )}
        {lines.map((line) => (
          <Line key={line.key} line={line} labels={labels} />
        ))}
      </ReportSectionCard>
    </div>
  );
}
