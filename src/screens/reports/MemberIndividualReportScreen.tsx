/*
 * Reports on one chosen member, over their lifetime or over a period. The selector sets the id,
 * the id finds the record, and `useReportView` joins it with the activity into a view for
 * `ReportScreen`. Until a member is found, the switch and the period stay hidden and a prompt is
 * given as the children.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { SettingSwitchRow } from '@/components/rows';
import { EmptyState } from '@/components/surfaces';
import { useRecord } from '@/core/database';
import { useTerminal } from '@/core/terminal';
import { MEMBER_REPORT } from '@/reports/operations/reports';
import { wordMemberReport } from '@/reports/rules/memberReport';
import { MemberSelector, ReportScreen, useReportPeriod, useReportView } from './frame';

export function MemberIndividualReportScreen() {
  const { t } = useTranslation();
  const { now } = useTerminal();
  const period = useReportPeriod();
  const [memberId, setMemberId] = useState('');
  // Starts with lifetime figures, so the period filter appears only once the switch is turned off.
  const [isLifetime, setLifetime] = useState(true);
  const member = useRecord('Membership', memberId);
  // Without a member the last function returns undefined and words nothing. It calls `now()`
  // itself, so the time is taken when the report is worded.
  const report = useReportView(
    MEMBER_REPORT,
    { range: period.range, memberId, isLifetime },
    (activity, translate) => member && wordMemberReport({ member, activity, isLifetime, now: now() }, translate),
  );
  const filters = (
    <>
      <MemberSelector member={member} onSelect={setMemberId} />
      {member && (
        <SettingSwitchRow
          title={t(isLifetime ? 'memberReport.lifetimeStats' : 'memberReport.periodStats')}
          isSwitchOn={isLifetime}
          onToggle={setLifetime}
        />
      )}
    </>
  );
  return (
    <ReportScreen
      {...report}
      title={t('memberReport.memberReportTitle')}
      type="Membership Report"
      filters={filters}
      period={member && !isLifetime ? period : undefined}
    >
      {!member && <EmptyState icon="User" title={t('memberReport.selectMemberDesc')} />}
    </ReportScreen>
  );
}
