/*
 * Draws the icons with their names beside them, at one size. The three array icons are listed by
 * hand, and the shorthand object turns their constant names into labels and keys, while the
 * AppIcon grid follows APP_ICON_NAMES and grows with it.
 */
import { APP_ICON_NAMES, AppIcon, ArrayIcon, REPORTS_ICON, TILL_ICON, TRANSACTIONS_ICON } from '@/resources/icons';
import styles from '../gallery.module.css';
import { Specimen } from '../Specimen';

export function Icons() {
  return (
    <>
      <Specimen title="ArrayIcon" layout="grid">
        {Object.entries({ TRANSACTIONS_ICON, REPORTS_ICON, TILL_ICON }).map(([name, icon]) => (
          <span key={name} className={styles.labelled}>
            <ArrayIcon icon={icon} size={24} />
            {name}
          </span>
        ))}
      </Specimen>
      <Specimen title="AppIcon" layout="grid">
        {APP_ICON_NAMES.map((name) => (
          <span key={name} className={styles.labelled}>
            <AppIcon icon={name} size={24} />
            {name}
          </span>
        ))}
      </Specimen>
    </>
  );
}
