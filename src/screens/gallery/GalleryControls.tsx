/*
 * Offers the switches above the gallery's widgets: colour scheme, long texts and language. Only
 * the long texts belong to the gallery, which holds their state and gets each change through a
 * callback. The scheme and the language are changed for the whole app, so the controls around the
 * widgets follow them too.
 */
import { useTranslation } from 'react-i18next';
import { Button } from '@/components/buttons';
import { DropdownSelect, Switch } from '@/components/fields';
import { SET_LANGUAGE, useAppDispatch } from '@/core/store';
import { TRANSLATION_LANGUAGES } from '@/resources/texts';
import { previewColorScheme, useColorScheme } from '@/resources/theme';
import styles from './gallery.module.css';

const LANGUAGES = TRANSLATION_LANGUAGES.map(({ code, label }) => ({ label, value: code }));

interface GalleryControlsProps {
  hasLongTexts: boolean;
  onLongTexts: (isOn: boolean) => void;
  /**
   * Without it, there is no button to leave.
   */
  onLeave?: () => void;
}

export function GalleryControls({ hasLongTexts, onLongTexts, onLeave }: GalleryControlsProps) {
  const { i18n } = useTranslation();
  const dispatch = useAppDispatch();
  // Read back from the theme instead of kept here, so the switch shows the scheme in force.
  const isDark = useColorScheme() === 'dark';

  return (
    <div className={styles.controls}>
      {onLeave && (
        <Button variant="tinted" icon="ArrowLeft" className={styles.leave} onClick={onLeave}>
          Leave the gallery
        </Button>
      )}
      <span className={styles.control}>
        Dark
        <Switch label="Dark" isOn={isDark} onToggle={(isOn) => previewColorScheme(isOn ? 'dark' : 'light')} />
      </span>
      <span className={styles.control}>
        Long texts
        <Switch label="Long texts" isOn={hasLongTexts} onToggle={onLongTexts} />
      </span>
      <DropdownSelect
        options={LANGUAGES}
        value={i18n.language}
        placeholder="Language"
        className={styles.language}
        onValueChange={(language) => {
          // Changes the texts on screen. The promise is not waited for, so the store below may be
          // updated first.
          void i18n.changeLanguage(language);
          dispatch(SET_LANGUAGE({ language }));
        }}
      />
    </div>
  );
}
