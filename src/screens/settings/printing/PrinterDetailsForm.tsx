/*
 * Edits the details of one printer draft: its address and port, and the roles it takes. The draft
 * belongs to the caller; every edit builds a new draft and passes it up through onChange, and the
 * fields then show what comes back as a prop. The address part is either two text fields or plain
 * text, depending on whether the address was typed or found. The role help doubles as the error
 * message when the caller sets needsRole.
 */
import { useEffect, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import { TextField } from '@/components/fields';
import { SettingsSection } from '@/components/settings';
import { Notice } from '@/components/surfaces';
import { canBecomeIpv4, keepDigitsAndDots, type PrinterDraft } from '@/printing/rules/printerForm';
import { RECEIPT_ROLE, SMALL_LABEL_ROLE } from '@/printing/rules/printerRoles';
import styles from './printing.module.css';
import { RoleSwitches } from './RoleSwitches';

/**
 * Kept outside the component so that each render passes the same array to RoleSwitches.
 */
const FIXED_ROLES = [RECEIPT_ROLE, SMALL_LABEL_ROLE];

interface PrinterDetailsFormProps {
  draft: PrinterDraft;
  /** Otherwise a search found the printer, and its address stands. */
  isAddressTyped: boolean;
  /** Another entry for the same printer. */
  twin?: string;
  /** It was refused for want of a role: the form comes into sight and says so. */
  needsRole: boolean;
  /**
   * Receives the whole next draft, not just the changed field, so a caller can store it as it is.
   */
  onChange: (draft: PrinterDraft) => void;
}

/**
 * Both fields filter their text before it reaches the draft, so letters never get into it. The
 * address is judged again on each render and its error shows while typing; the port has no such
 * check here.
 */
function TypedAddress({ draft, onChange }: Pick<PrinterDetailsFormProps, 'draft' | 'onChange'>) {
  const { t } = useTranslation();
  return (
    <div className={styles.address}>
      <TextField
        label={`${t('printingSettings.ipAddress')}:`}
        icon="Code"
        inputMode="decimal"
        placeholder="192.168.1.50"
        value={draft.address}
        error={canBecomeIpv4(draft.address) ? undefined : t('printingSettings.badAddress')}
        onChangeText={(text) => onChange({ ...draft, address: keepDigitsAndDots(text) })}
      />
      <TextField
        label={`${t('printingSettings.port')}:`}
        icon="GitCommitHorizontal"
        inputMode="numeric"
        value={draft.port}
        onChangeText={(text) => onChange({ ...draft, port: keepDigitsAndDots(text) })}
      />
    </div>
  );
}

/**
 * Takes the whole draft spread into props but reads only two fields of it, and has no onChange, so
 * a found address cannot be edited.
 */
function FoundAddress({ address, port }: PrinterDraft) {
  const { t } = useTranslation();
  return (
    <dl className={styles.address}>
      <div>
        <dt>{t('printingSettings.ipAddress')}:</dt>
        <dd>{address}</dd>
      </div>
      <div>
        <dt>{t('printingSettings.port')}:</dt>
        <dd>{port}</dd>
      </div>
    </dl>
  );
}

export function PrinterDetailsForm({ draft, isAddressTyped, twin, needsRole, onChange }: PrinterDetailsFormProps) {
  const { t } = useTranslation();
  const help = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // The effect depends on needsRole alone, so the help scrolls into view when the flag turns
    // true and not on each later edit. For a second refusal to scroll again, the flag has to drop
    // to false in between.
    if (needsRole) help.current?.scrollIntoView({ block: 'center' });
  }, [needsRole]);

  return (
    <SettingsSection title={t('printingSettings.printerDetails')}>
      {isAddressTyped ? <TypedAddress draft={draft} onChange={onChange} /> : <FoundAddress {...draft} />}
      {twin && <Notice tone="warn">{t('printingSettings.alreadyAdded', { printer: twin })}</Notice>}
      <div ref={help} className={styles.roleHelp}>
        <h4>{t('printingSettings.deviceName')}:</h4>
        <Notice tone={needsRole ? 'error' : 'neutral'}>{t('printingSettings.printerIdInfo')}</Notice>
      </div>
      <RoleSwitches fixed={FIXED_ROLES} roles={draft.roles} onChange={(roles) => onChange({ ...draft, roles })} />
    </SettingsSection>
  );
}
