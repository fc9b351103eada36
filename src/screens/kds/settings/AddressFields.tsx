/*
 * Renders the controlled IP and port inputs shared by the add dialog and the address form of a
 * saved screen, with room for extra content beside them.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { TextField } from '@/components/fields';
import styles from './settings.module.css';

interface TypedAddress {
  ip: string;
  port: string;
}

interface AddressFieldsProps {
  value: TypedAddress;
  onChange(value: TypedAddress): void;
  /** Beside the fields. */
  children?: ReactNode;
}

/**
 * Each edit reports a full copy of both values. The port loses everything but digits, while the IP
 * text is passed on as typed, so callers have to validate it themselves.
 */
export function AddressFields({ value, onChange, children }: AddressFieldsProps) {
  const { t } = useTranslation();
  return (
    <div className={styles.address}>
      <TextField
        label={t('kds.settings.address')}
        placeholder="192.168.1.20"
        inputMode="decimal"
        value={value.ip}
        onChangeText={(ip) => onChange({ ...value, ip })}
      />
      <TextField
        label={t('printingSettings.port')}
        inputMode="numeric"
        maxLength={5}
        value={value.port}
        onChangeText={(port) => onChange({ ...value, port: port.replace(/\D/g, '') })}
      />
      {children}
    </div>
  );
}
