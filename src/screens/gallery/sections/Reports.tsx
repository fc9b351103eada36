/*
 * Shows the report frame with sample figures and a real period picker. The period state is created
 * here and handed to the frame, and its range is also printed in a row, so a new choice shows at
 * once.
 */
import { useState } from 'react';
import { Button } from '@/components/buttons';
import { formatReportDateRange } from '@/reports/rules/periods';
import { type ReportSection, toPrintRows } from '@/reports/rules/sections';
import { ReportScreen, useReportPeriod } from '../../reports/frame';
import { Specimen } from '../Specimen';

const TILES = [
  { label: 'Total sales', value: 'RM1,234,567.89' },
  { label: 'Bills', value: 412 },
];

export function Reports() {
  const period = useReportPeriod();
  // Toggled by the button, whose text names the state that the next press leads to: it reads Ready
  // while working.
  const [isWorking, setWorking] = useState(false);
  // Built on each render because the Period row depends on the current range. The same array feeds
  // the view and toPrintRows, so screen and paper start from the same rows.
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
    <Specimen title="ReportScreen and useReportPeriod">
      <ReportScreen
        title="Sales Report"
        type="Sales Report"
        period={period}
        view={{ tiles: TILES, sections, printData: toPrintRows(sections) }}
        isWorking={isWorking}
        hasReprintButton
      />
      <Button variant="tinted" onClick={() => setWorking(!isWorking)}>
        {isWorking ? 'Ready' : 'Working'}
      </Button>
    </Specimen>
  );
}
