export { MemberPickerRow, SalesCategoryChip } from './filters';
export { ReportLoadingModal, ReportScreen } from './ReportScreen';
export { ReportRow, ReportSectionCard, ReportSections } from './ReportSections';
export { useReportPeriod } from './useReportPeriod';
