/*
 * Edits the settings of this station: each control reads its value from kds.station and sends a
 * partial change back through SET_KDS_STATION. There is no save step, so a change is dispatched as
 * it is made. The name is the exception, held as a local draft until the field is left or Enter is
 * pressed. The warn and late minutes limit each other's steppers.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { ChipGroup } from '@/components/choices';
import { QtyStepper, TextField } from '@/components/fields';
import { SettingSwitchRow } from '@/components/rows';
import { Card } from '@/components/surfaces';
import { useQuery } from '@/core/database';
import { type KdsStationSettings, SET_KDS_STATION, useAppDispatch, useAppSelector } from '@/core/store';
import { kitchenAssignments } from '@/kds/operations/pairing';
import { kitchenIdsOf } from '@/kds/rules/screenSetup';
import { COLUMN_CHOICES, MAX_AUTO_CLEAR_MINUTES, MAX_LATE_MINUTES } from '@/kds/rules/stationSettings';
import { RoleChoice, Setting, StationChips } from '../formParts';
import forms from '../forms.module.css';

function NameField({ name, onChange }: { name: string; onChange(name: string): void }) {
  const { t } = useTranslation();
  // Undefined means that nobody is editing, and the field shows the stored name. An empty string
  // is a real draft, which is why the value below falls back with ?? and not with ||.
  const [typed, setTyped] = useState<string>();
  function finish() {
    // A blank draft is dropped and the stored name comes back; "  Grill " is sent as "Grill".
    if (typed?.trim()) onChange(typed.trim());
    // After Enter the draft is gone, so the blur that follows later finds nothing typed and does
    // not send the name a second time.
    setTyped(undefined);
  }
  // Enter also confirms a candidate in an input method, so a key press during composition must not
  // end the edit.
  return (
    <TextField
      label={t('kds.station.name')}
      value={typed ?? name}
      onChangeText={setTyped}
      onBlur={finish}
      onKeyDown={(event) => event.key === 'Enter' && !event.nativeEvent.isComposing && finish()}
    />
  );
}

export function StationCard() {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const station = useAppSelector(({ kds }) => kds.station);
  const kitchenIds = kitchenIdsOf(useQuery(kitchenAssignments));
  const set = (changes: Partial<KdsStationSettings>) => dispatch(SET_KDS_STATION(changes));

  // The name serves both to read the value and as the key of the change, so a stepper cannot show
  // one setting and write another.
  const minutes = (
    label: string,
    name: `${'warn' | 'late' | 'autoClear'}Minutes`,
    minimum: number,
    maximum: number,
  ) => (
    <div className={forms.split}>
      <b>{label}</b>
      <QtyStepper
        {...{ label, minimum, maximum }}
        value={station[name]}
        suffix={t('kds.station.min')}
        onChange={(value) => set({ [name]: value })}
      />
    </div>
  );
  // The strict comparison shows a setting that was never stored as off.
  const onOff = (name: 'sound' | 'showReceiptNo' | 'bumpBar', description?: string) => (
    <SettingSwitchRow
      title={t(`kds.station.${name}`)}
      description={description}
      isSwitchOn={station[name] === true}
      onToggle={(isOn) => set({ [name]: isOn })}
    />
  );

  // With warnMinutes at 5 and lateMinutes at 10, the first stepper ends at 9 and the second starts
  // at 6, so amber stays before red. To move both up, late has to be raised first. In the column
  // choices a value of 0 is labelled as automatic.
  return (
    <Card title={t('kds.station.stationTitle')}>
      <NameField name={station.name} onChange={(name) => set({ name })} />
      <RoleChoice role={station.role} onChange={(role) => set({ role })} />
      {station.role === 'prep' && (
        <Setting title={t('kds.station.shows')} hint={t('kds.station.showsHint')}>
          <StationChips
            kitchenIds={kitchenIds}
            chosen={station.logicalNames}
            onChange={(logicalNames) => set({ logicalNames })}
          />
        </Setting>
      )}
      <Setting title={t('kds.station.bump')}>
        <ChipGroup
          label={t('kds.station.bump')}
          options={[
            { value: 'one_step', label: t('kds.station.bumpOne') },
            { value: 'two_step', label: t('kds.station.bumpTwo') },
          ]}
          value={station.bumpMode}
          onPress={(bumpMode) => set({ bumpMode })}
        />
      </Setting>
      {minutes(t('kds.station.amberAfter'), 'warnMinutes', 1, station.lateMinutes - 1)}
      {minutes(t('kds.station.redAfter'), 'lateMinutes', station.warnMinutes + 1, MAX_LATE_MINUTES)}
      <Setting title={t('kds.station.columns')}>
        <ChipGroup
          label={t('kds.station.columns')}
          options={COLUMN_CHOICES.map((value) => ({
            value,
            label: value ? String(value) : t('kds.station.columnsAuto'),
          }))}
          value={station.columns}
          onPress={(columns) => set({ columns })}
        />
      </Setting>
      {minutes(t('kds.station.autoClear'), 'autoClearMinutes', 0, MAX_AUTO_CLEAR_MINUTES)}
      <div>
        {onOff('sound')}
        {onOff('showReceiptNo')}
        {onOff('bumpBar', t('kds.station.bumpBarHint'))}
      </div>
    </Card>
  );
}
