/*
 * Puts together the settings page of a device that works as a kitchen station: pairing, station
 * options, demo tickets, diagnostics and leaving the mode. The cards take no props; each one
 * defined here gets the terminal or the dispatch function from a hook, so they can be moved or
 * removed independently.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { SettingsPage } from '@/components/settings';
import { Card } from '@/components/surfaces';
import { SET_KDS_DEVICE_MODE, useAppDispatch } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { addDemoTickets, clearDemoTickets } from '@/kds/operations/station/heldTickets';
import forms from '../forms.module.css';
import { KdsConfirm } from '../KdsConfirm';
import { DiagnosticsCard } from './DiagnosticsCard';
import { PairingCard } from './PairingCard';
import { StationCard } from './StationCard';

/**
 * Both buttons act at once, without a question first. They pass the terminal to the station
 * operations and keep no state here, so the card doesn't show whether demo tickets are present.
 */
function DemoCard() {
  const { t } = useTranslation();
  const terminal = useTerminal();
  return (
    <Card title={t('kds.station.demoTitle')} description={t('kds.station.demoDescription')}>
      <div className={forms.buttons}>
        <Button variant="tinted" icon="FlaskConical" onClick={() => addDemoTickets(terminal)}>
          {t('kds.station.demoAdd')}
        </Button>
        <Button variant="tinted" onClick={() => clearDemoTickets(terminal)}>
          {t('kds.station.demoClear')}
        </Button>
      </div>
    </Card>
  );
}

/**
 * Leaving takes two steps: the button sets isAsking, and only confirming dispatches 'pos' as the
 * device mode. Cancelling just closes the question and leaves the mode alone.
 */
function ExitCard() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const [isAsking, setAsking] = useState(false);
  return (
    <Card title={t('kds.mode.exitTitle')} description={t('kds.mode.exitDescription')}>
      <div className={forms.buttons}>
        <Button variant="danger" icon="LogOut" onClick={() => setAsking(true)}>
          {t('kds.mode.exit')}
        </Button>
      </div>
      <KdsConfirm
        isOpen={isAsking}
        onClose={() => setAsking(false)}
        title={t('kds.mode.exitTitle')}
        description={t('kds.mode.exitBody')}
        action={t('kds.mode.exit')}
        isDestructive
        onConfirm={() => dispatch(SET_KDS_DEVICE_MODE('pos'))}
      />
    </Card>
  );
}

export function KdsStationSettingsScreen() {
  const { t } = useTranslation();
  return (
    <SettingsPage title={t('kds.station.title')} hasBackButton>
      <PairingCard />
      <StationCard />
      <DemoCard />
      <DiagnosticsCard />
      <ExitCard />
    </SettingsPage>
  );
}
