/*
 * Offers the outlets and their terminals as two dropdowns. It keeps no state: both choices go
 * straight to the functions of the `workplace` passed in, which also supplies the lists.
 */
import { useTranslation } from 'react-i18next';
import { DropdownSelect } from '@/components/fields';
import type { Workplace } from '@/session/hooks/useWorkplace';
import styles from './operatorLogin.module.css';

export function WorkplaceFields({ workplace }: { workplace: Workplace }) {
  const { t } = useTranslation();
  // `outlet` and `pos` can be undefined; their fields then get an empty string as value. Terminals
  // are chosen by `POSID`, and the title is only for reading.
  const { outlets, outlet, chooseOutlet, terminals, pos, choosePos } = workplace;
  return (
    <div className={styles.workplace}>
      <DropdownSelect
        label={t('userAuth.outletLabel')}
        placeholder={t('displaySettings.pleaseSelect')}
        options={outlets.map(({ id, name }) => ({ label: name, value: id }))}
        value={outlet?.id ?? ''}
        wrapsOptions
        onValueChange={chooseOutlet}
      />
      <DropdownSelect
        label={t('userAuth.posIdLabel')}
        placeholder={t('displaySettings.pleaseSelect')}
        options={terminals.map(({ POSID, POSTitle }) => ({ label: `${POSID} ${POSTitle}`, value: POSID }))}
        value={pos?.POSID ?? ''}
        wrapsOptions
        onValueChange={choosePos}
      />
    </div>
  );
}
