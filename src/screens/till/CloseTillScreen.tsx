/*
 * Shows the step that the closing flow has reached. `useCloseFlow` holds the state and decides the
 * order; waiting, identification and approval have their own returns, and the other steps come
 * from a table and receive the whole flow.
 */
import { useTranslation } from 'react-i18next';
import { useCloseFlow } from '@/shift/hooks/useCloseFlow';
import { CountStep, DeclareStep, LeaveStep, PrepareStep, ResultStep } from './closeSteps';
import { BackButton, CancelButton, TillWaiting } from './parts';
import { ApprovalStep, WhoStep } from './TillPinStep';
import { useTillNavigation } from './useTillNavigation';

/**
 * `leave` and `save` share a component, so React keeps it mounted, with its state, when the flow
 * passes from one to the other.
 */
const STEPS = {
  prepare: PrepareStep,
  count: CountStep,
  declare: DeclareStep,
  result: ResultStep,
  leave: LeaveStep,
  save: LeaveStep,
};

export function CloseTillScreen() {
  const { t } = useTranslation();
  const { toSummaryOrMenu, replace } = useTillNavigation();
  const close = useCloseFlow({
    onCancel: toSummaryOrMenu,
    // Replacing keeps the finished closing screen from staying behind the report.
    onClosed: (sessionId, print) => replace('TillReportScreen', { sessionId, justClosed: true, print }),
  });
  const { flow, send, till } = close;
  const cancel = <CancelButton onPress={toSummaryOrMenu} />;
  const back = <BackButton onPress={() => send({ type: 'back' })} />;
  const title = t('till.closeTill');

  if (flow.step === 'checking' || flow.step === 'closing')
    return <TillWaiting text={t('till.gettingLatest', { till })} />;
  if (flow.step === 'who') {
    return <WhoStep title={title} subtitle={t('till.whoIsClosing')} send={send} />;
  }
  if (flow.step === 'approve') {
    return <ApprovalStep title={title} subtitle={t('till.managerApprovesClose')} send={send} />;
  }
  const Step = STEPS[flow.step];
  return <Step {...close} cancel={cancel} back={back} />;
}
