import { useState } from 'react';
import { Button } from '@/components/buttons';
import { formatReportDateRange } from '@/reports/rules/periods';
import { type ReportSection, toPrintRows } from '@/reports/rules/sections';
import {
  MemberPickerRow,
  ReportLoadingModal,
  ReportScreen,
  ReportSections,
  SalesCategoryChip,
  useReportPeriod,
} from '../../reports/frame';
import { Specimen } from '../Specimen';

const TILES = [
  { label: 'Total sales', value: 'RM1,234,567.89' },
  { label: 'Bills', value: 412 },
];

export function Reports() {
  const period = useReportPeriod();
  const [category, setCategory] = useState(0);
  const [isLoading, setLoading] = useState(false);
  const sections: ReportSection[] = [
    {
      title: 'Payments',
      icon: 'Wallet',
      rows: [
        { label: 'Period', value: formatReportDateRange(period.range), isWords: true },
        { label: 'Cards', qty: 12, value: 'RM840.00', heading: true },
        { label: 'Credit Card', qty: 9, value: 'RM700.50', indent: true },
        { label: 'Total', value: 'RM1,234,567.89', emphasize: true },
      ],
    },
  ];

  return (
    <>
      <Specimen title="ReportScreen, useReportPeriod and ReportSections">
        <ReportScreen
          title="Sales Report"
          period={period}
          print={{ type: 'Sales Report', printData: toPrintRows(sections), hasReprintButton: true }}
          filters={['Dine In', 'Takeaway'].map((name, id) => (
            <SalesCategoryChip
              key={name}
              categoryID={id}
              categoryName={name}
              isSelected={id === category}
              onSelect={setCategory}
            />
          ))}
          tiles={TILES}
        >
          <ReportSections sections={sections} />
        </ReportScreen>
      </Specimen>
      <Specimen title="MemberPickerRow and ReportLoadingModal">
        <MemberPickerRow
          id="1"
          name="Nur Aisha binti Rahman"
          phone="+60 12-555 0142"
          onSelect={() => setLoading(true)}
        />
        <Button variant="tinted" onClick={() => setLoading(true)}>
          Loading
        </Button>
        <ReportLoadingModal isVisible={isLoading} visibleFunc={setLoading} />
      </Specimen>
    </>
  );
}
