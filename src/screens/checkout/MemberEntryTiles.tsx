/*
 * Draws a register and a login button from one small table and passes a press to the matching
 * callback. It holds no state, so the parent decides which tile looks pressed.
 */
import { useTranslation } from 'react-i18next';
import { AppIcon } from '@/resources/icons';
import styles from './checkoutTiles.module.css';

interface MemberEntryTilesProps {
  onRegister(): void;
  onLogin(): void;
  /**
   * Left out, it matches neither name, and both tiles are shown as not pressed.
   */
  selectedTile?: 'register' | 'login';
}

/** The two ways to put a member on the bill, shown while there is none. */
export function MemberEntryTiles({ onRegister, onLogin, selectedTile }: MemberEntryTilesProps) {
  const { t } = useTranslation();
  // The const assertion keeps the icon names as literals instead of widening them to plain
  // strings.
  const tiles = [
    { name: 'register', icon: 'UserPlus', title: t('checkoutMembership.checkoutRegisterMember'), press: onRegister },
    { name: 'login', icon: 'UserCheck', title: t('checkoutMembership.checkoutLoginMember'), press: onLogin },
  ] as const;
  return (
    <div className={styles.grid}>
      {tiles.map(({ name, icon, title, press }) => (
        <button key={name} type="button" className={styles.tile} aria-pressed={name === selectedTile} onClick={press}>
          <AppIcon icon={icon} size={30} />
          <span className={styles.title}>{title}</span>
        </button>
      ))}
    </div>
  );
}
