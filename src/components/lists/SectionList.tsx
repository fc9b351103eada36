import { type ReactNode, useMemo } from 'react';
import { type ListProps, VirtualRows } from './VirtualRows';

interface SectionListProps<Section> extends ListProps {
  sections: readonly Section[];
  /** Give it a background: it stays at the top edge while its entries pass beneath. */
  renderSectionHeader: (section: Section) => ReactNode;
  /** The index counts within the section. */
  renderItem: (section: Section, index: number) => ReactNode;
}

/** The row of each section's header, and the number of all rows. */
function layOut(sections: readonly { count: number }[]) {
  const starts: number[] = [];
  let count = 0;
  for (const section of sections) {
    starts.push(count);
    count += 1 + section.count;
  }
  return { starts, count };
}

/** A `VirtualList` under sticky headers. A section only says how many entries it has, so none is read ahead. */
export function SectionList<Section extends { count: number }>(props: SectionListProps<Section>) {
  const { sections, renderSectionHeader, renderItem, ...list } = props;
  const { starts, count } = useMemo(() => layOut(sections), [sections]);

  function locate(row: number) {
    const place = starts.findLastIndex((start) => start <= row);
    return { section: sections[place], headerRow: starts[place] ?? 0 };
  }

  function renderRow(row: number) {
    const { section, headerRow } = locate(row);
    if (!section) return null;
    return row === headerRow ? renderSectionHeader(section) : renderItem(section, row - headerRow - 1);
  }

  return <VirtualRows {...list} count={count} renderRow={renderRow} stickyRowOf={(row) => locate(row).headerRow} />;
}
