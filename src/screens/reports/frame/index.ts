export { SalesCategoryFilter } from './filters';
export { MemberSelector } from './MemberSelector';
export { ReportScreen } from './ReportScreen';
export { ReportSections } from './ReportSections';
export { useReportPeriod } from './useReportPeriod';
export { useReportView } from './useReportView';
