/*
 * Lays out the point of sale side of the kitchen screen settings: the saved screens, undelivered
 * tickets, ready alerts, routing preview and the switch to kitchen device mode. Destinations come
 * from the store and kitchen assignments from the database; both are read once in Sections and
 * handed down, so the cards work from the same data. Changes go back through dispatched actions.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { Switch } from '@/components/fields';
import { SettingsPage } from '@/components/settings';
import { Card, Notice } from '@/components/surfaces';
import { useQuery } from '@/core/database';
import { SET_KDS_DEVICE_MODE, SET_KDS_READY_ALERTS, useAppDispatch, useAppSelector } from '@/core/store';
import { useKdsAvailability } from '@/kds/hooks/useKdsAvailability';
import { kitchenAssignments } from '@/kds/operations/pairing';
import { kitchenIdsOf } from '@/kds/rules/screenSetup';
import forms from '../forms.module.css';
import { KdsConfirm } from '../KdsConfirm';
import { AddKdsModal } from './AddKdsModal';
import { KdsDestinationCard } from './KdsDestinationCard';
import { KdsRoutingPreview } from './KdsRoutingPreview';
import { KdsUndeliveredList } from './KdsUndeliveredList';

/**
 * The button only opens the question; the device mode changes when the user confirms. The exit
 * card on the station settings screen dispatches the same action with 'pos'.
 */
function ModeCard() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const [isAsking, setAsking] = useState(false);
  return (
    <Card title={t('kds.mode.title')} description={t('kds.mode.description')}>
      <div className={forms.buttons}>
        <Button variant="tinted" icon="ChefHat" onClick={() => setAsking(true)}>
          {t('kds.mode.button')}
        </Button>
      </div>
      <KdsConfirm
        isOpen={isAsking}
        onClose={() => setAsking(false)}
        title={t('kds.mode.confirmTitle')}
        description={t('kds.mode.confirmBody')}
        action={t('kds.mode.confirm')}
        onConfirm={() => dispatch(SET_KDS_DEVICE_MODE('kds'))}
      />
    </Card>
  );
}

function Sections() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const { destinations, readyAlerts } = useAppSelector(({ kds }) => kds);
  const posId = useAppSelector(({ generalSetting }) => generalSetting.isSelected_POSID);
  // Live input for two places: narrowed by posId it gives the kitchens offered as station chips,
  // and unfiltered it goes into the layout for the routing preview.
  const assignments = useQuery(kitchenAssignments);
  const kitchenIds = kitchenIdsOf(assignments, posId);
  // Each opening is a wizard of its own, which starts at the beginning.
  const [wizard, setWizard] = useState({ isOpen: false, opening: 0 });

  // The opening number is the key of the add dialog. The first press on Add raises it from 0 to 1,
  // and React mounts a new instance with empty state. Closing changes only isOpen and keeps the
  // number, so the same instance sees itself close. The next press makes it 2, and nothing of the
  // earlier address, code or pairing is carried over.
  return (
    <>
      <Card title={t('kds.settings.screensTitle')} description={t('kds.settings.screensDescription')}>
        {destinations.length === 0 && <p className={forms.hint}>{t('kds.settings.noScreens')}</p>}
        {destinations.map((destination) => (
          <KdsDestinationCard key={destination.kdsId} destination={destination} kitchenIds={kitchenIds} />
        ))}
        <div className={forms.buttons}>
          <Button icon="Plus" onClick={() => setWizard({ isOpen: true, opening: wizard.opening + 1 })}>
            {t('kds.settings.add')}
          </Button>
        </div>
      </Card>
      <KdsUndeliveredList destinations={destinations} />
      <Card
        title={t('kds.ready.settingTitle')}
        description={t('kds.ready.settingHint')}
        action={
          <Switch
            label={t('kds.ready.settingTitle')}
            isOn={readyAlerts}
            onToggle={(isOn) => dispatch(SET_KDS_READY_ALERTS(isOn))}
          />
        }
      />
      <KdsRoutingPreview layout={{ posId, assignments, destinations }} />
      <ModeCard />
      <AddKdsModal
        key={wizard.opening}
        isOpen={wizard.isOpen}
        onClose={() => setWizard({ ...wizard, isOpen: false })}
        kitchenIds={kitchenIds}
      />
    </>
  );
}

/**
 * Sections is a component of its own so that its store and database hooks run only when the
 * feature is available. Otherwise a notice takes its place.
 */
export function KdsSettingScreen() {
  const { t } = useTranslation();
  const { available } = useKdsAvailability();
  return (
    <SettingsPage title={t('kds.settings.title')} description={t('kds.settings.listDescription')}>
      {available ? <Sections /> : <Notice>{t('kds.settings.notEnabled')}</Notice>}
    </SettingsPage>
  );
}
