/*
 * Shows two reports on a till session: the live summary while it is open and the closure report
 * afterwards. The two exported screens find the session, from `useTill` or by the id in the route,
 * and show a short notice when there is none, so the inner components can rely on having one. Both
 * reports take their sections and their print data from `useTillReport`, and printing is a flag
 * that the button raises and `PrintRequestModal` is given the means to lower.
 */
import { type RouteProp, useRoute } from '@react-navigation/core';
import { useState } from 'react';
import { PrintRequestModal } from '@/components/printing';
import { Notice } from '@/components/surfaces';
import { type TillSessionV2, useRecord } from '@/core/database';
import type { RouteParams } from '@/core/navigation';
import { useTill } from '@/till/hooks/useTill';
import { useTillFormat } from '@/till/hooks/useTillFormat';
import { useTillReport } from '@/till/hooks/useTillReport';
import { classifyVariance } from '@/till/rules/tillSummary';
import { ReportSections } from '../reports/frame';
import { BackButton, OpenTillButton, TillActionButton, TillScreenFrame } from './parts';
import { useTillNavigation } from './useTillNavigation';

/**
 * Shared by both reports. `as const` keeps 'Reprint' a literal type instead of a plain string.
 */
const PRINT = { printType: 'Reprint', hasReprintButton: true } as const;

function LiveSummary({ session, blind }: { session: TillSessionV2; blind: boolean }) {
  const { t, dateTime } = useTillFormat();
  const { replace } = useTillNavigation();
  // One call yields what is shown and what is printed, so `blind` reaches the paper as well as the
  // screen.
  const { sections, printData } = useTillReport(session, { blind });
  const [hasPrintRequest, setHasPrintRequest] = useState(false);
  return (
    <TillScreenFrame
      title={t('till.liveSummary')}
      subtitle={`${session.sessionCode} · ${t('till.openedBy', { name: session.openedByName, time: dateTime(session.openedAt) })}`}
      actions={
        <>
          <TillActionButton variant="tinted" icon="Printer" onClick={() => setHasPrintRequest(true)}>
            {t('till.printLiveSummary')}
          </TillActionButton>
          <TillActionButton variant="danger" icon="Lock" onClick={() => replace('CloseTillScreen')}>
            {t('till.closeTill')}
          </TillActionButton>
        </>
      }
    >
      {blind && <Notice icon="EyeOff">{t('till.blindOnNote')}</Notice>}
      <ReportSections sections={sections} />
      <PrintRequestModal
        {...PRINT}
        type="Live Till Summary"
        printData={printData}
        hasPrintRequest={hasPrintRequest}
        setHasPrintRequest={setHasPrintRequest}
      />
    </TillScreenFrame>
  );
}

export function TillSummaryScreen() {
  const { t } = useTillFormat();
  const { context, openSession } = useTill();
  // Only the live summary follows the `blind_close` setting.
  if (openSession) return <LiveSummary session={openSession} blind={context.settings.blind_close} />;
  return (
    <TillScreenFrame title={t('till.liveSummary')} actions={<OpenTillButton />}>
      <Notice>{t('till.closedHelp')}</Notice>
    </TillScreenFrame>
  );
}

interface TillClosureReportProps {
  session: TillSessionV2;
  /**
   * Set when the report follows straight on a close: the way out is then "done", which leads to
   * the menu, instead of one step back.
   */
  justClosed?: boolean;
  autoPrint?: boolean;
}

function TillClosureReport({ session, justClosed, autoPrint = false }: TillClosureReportProps) {
  const { t } = useTillFormat();
  const { toMenu, back } = useTillNavigation();
  // Never blind, whatever the setting says: the count is over and its result may be seen.
  const { view, sections, printData } = useTillReport(session, { blind: false });
  // `autoPrint` is only the starting value. Later renders do not raise the request again once it
  // has been lowered.
  const [hasPrintRequest, setHasPrintRequest] = useState(autoPrint);
  // A session without a variance is judged as if it were 0. The tolerance comes from the report's
  // view, not from the current settings.
  const isBalanced = classifyVariance(view.variance ?? 0, view.tolerance) === 'balanced';
  // The word on how the close went appears only right after closing, and not when the session is
  // marked as rejected, as it would then announce a close that did not stand.
  return (
    <TillScreenFrame
      title={t('till.closureReport')}
      subtitle={`${view.posTitle} · ${view.sessionCode}`}
      actions={
        <>
          {justClosed ? (
            <TillActionButton variant="tinted" onClick={toMenu}>
              {t('till.done')}
            </TillActionButton>
          ) : (
            <BackButton onPress={back} />
          )}
          <TillActionButton icon="Printer" onClick={() => setHasPrintRequest(true)}>
            {t('till.printReport')}
          </TillActionButton>
        </>
      }
    >
      {justClosed && !session.closeRejected && (
        <Notice tone={isBalanced ? 'info' : 'warn'}>
          {t(isBalanced ? 'till.closedBalanced' : 'till.closedWithVariance')}
        </Notice>
      )}
      <ReportSections sections={sections} />
      <PrintRequestModal
        {...PRINT}
        type="Till Closure Report"
        printData={printData}
        hasPrintRequest={hasPrintRequest}
        setHasPrintRequest={setHasPrintRequest}
      />
    </TillScreenFrame>
  );
}

export function TillReportScreen() {
  const { t } = useTillFormat();
  const { back } = useTillNavigation();
  const { sessionId, justClosed, print } = useRoute<RouteProp<Pick<RouteParams, 'TillReportScreen'>>>().params;
  // The id comes from the route and its record may be absent here, hence the notice further down.
  const session = useRecord('TillSessionV2', sessionId);
  // The report mounts only once the record is there, so `print` takes effect at that moment.
  if (session) return <TillClosureReport session={session} justClosed={justClosed} autoPrint={print} />;
  return (
    <TillScreenFrame title={t('till.closureReport')} actions={<BackButton onPress={back} />}>
      <Notice tone="warn">{t('till.sessionNotOnTablet')}</Notice>
    </TillScreenFrame>
  );
}
