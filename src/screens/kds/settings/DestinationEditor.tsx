/*
 * Edits a saved kitchen screen in place: role, order types, stations, printing and address. The
 * controls read the destination from props and dispatch partial changes under its kdsId, so the
 * store holds the only copy of those settings. The address is the exception, being drafted in
 * local state until its button is pressed.
 */
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { ChipGroup } from '@/components/choices';
import { SettingSwitchRow } from '@/components/rows';
import { toggled } from '@/core/lists';
import { type KdsDestination, UPDATE_KDS_DESTINATION, useAppDispatch } from '@/core/store';
import { FILTERABLE_ORDER_TYPES } from '@/kds/rules/orderType';
import { FALLBACK_SECONDS, formatAddress, typedAddress } from '@/kds/rules/screenSetup';
import { RoleChoice, Setting, StationChips } from '../formParts';
import { AddressFields } from './AddressFields';
import styles from './settings.module.css';

/**
 * Exists only as a chip value. The store expresses "no filter" as an empty orderTypes list, so
 * pressing this chip writes [], and an empty list lights this chip up again.
 */
const ALL = 'all';

export interface DestinationProps {
  destination: KdsDestination;
  kitchenIds: readonly string[];
}

/**
 * The draft is read from saved only on mount. The editor therefore keys this form by the formatted
 * address, so that a changed address mounts it afresh with the new values.
 */
function AddressForm({ saved, onSave }: { saved: KdsDestination; onSave(changes: Partial<KdsDestination>): void }) {
  const { t } = useTranslation();
  const [typed, setTyped] = useState({ ip: saved.ip, port: String(saved.port) });
  const address = typedAddress(typed.ip, typed.port, saved.port);
  // Compares the formatted forms, so Save stays disabled when the typed text amounts to the
  // address already stored, or to no address at all.
  const isNew = address && formatAddress(address) !== formatAddress(saved);
  return (
    <AddressFields value={typed} onChange={setTyped}>
      <Button disabled={!isNew} onClick={() => address && onSave(address)}>
        {t('kds.common.save')}
      </Button>
    </AddressFields>
  );
}

/** Every change but the address counts at once. */
export function DestinationEditor({ destination, kitchenIds }: DestinationProps) {
  const { t } = useTranslation();
  const dispatch = useAppDispatch();
  const { kdsId, role, orderTypes, logicalNames, alsoPrint, fallbackSeconds } = destination;
  const change = (changes: Partial<KdsDestination>) => dispatch(UPDATE_KDS_DESTINATION({ kdsId, changes }));
  const typeOptions = FILTERABLE_ORDER_TYPES.map((value) => ({ value, label: t(`kds.orderType.${value}`) }));

  // An empty station choice is ignored, which keeps the last station of a prep screen from being
  // switched off. The fallback switch stores FALLBACK_SECONDS or 0, and any value above 0 shows as
  // on. While alsoPrint is on the switch is disabled, but the stored fallbackSeconds is left as it
  // was.
  return (
    <div className={styles.editor}>
      <RoleChoice role={role} onChange={(role) => change({ role })} />
      <Setting title={t('kds.settings.orderTypes')} hint={t('kds.settings.orderTypesHint')}>
        <ChipGroup<string>
          label={t('kds.settings.orderTypes')}
          options={[{ value: ALL, label: t('kds.settings.allOrderTypes') }, ...typeOptions]}
          value={orderTypes.length > 0 ? orderTypes : ALL}
          onPress={(type) => change({ orderTypes: type === ALL ? [] : toggled(orderTypes, type) })}
        />
      </Setting>
      {role === 'prep' && (
        <Setting title={t('kds.settings.shows')}>
          <StationChips
            kitchenIds={kitchenIds}
            chosen={logicalNames}
            onChange={(chosen) => chosen.length > 0 && change({ logicalNames: chosen })}
          />
        </Setting>
      )}
      <div>
        <SettingSwitchRow
          title={t('kds.settings.alsoPrint')}
          description={t('kds.settings.alsoPrintHint')}
          isSwitchOn={alsoPrint}
          onToggle={(isOn) => change({ alsoPrint: isOn })}
        />
        <SettingSwitchRow
          title={t('kds.settings.fallback')}
          description={t('kds.settings.fallbackHint', { seconds: FALLBACK_SECONDS })}
          isSwitchOn={fallbackSeconds > 0}
          disabled={alsoPrint}
          onToggle={(isOn) => change({ fallbackSeconds: isOn ? FALLBACK_SECONDS : 0 })}
        />
      </div>
      <AddressForm key={formatAddress(destination)} saved={destination} onSave={change} />
    </div>
  );
}
