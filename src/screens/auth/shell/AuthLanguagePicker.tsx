/*
 * Shows the current language in a pill, which opens a menu of the languages that the app has texts
 * for. A choice goes to i18next, which changes the texts, and to the store. No choice is kept
 * here: the current language is read back from i18next at each render.
 */
import { Menu } from '@base-ui/react/menu';
import { useTranslation } from 'react-i18next';
import { classNames } from '@/components/classNames';
import fields from '@/components/fields/fields.module.css';
import { SET_LANGUAGE, useAppDispatch } from '@/core/store';
import { AppIcon } from '@/resources/icons';
import { type Language, languageOf, TRANSLATION_LANGUAGES } from '@/resources/texts';
import styles from './AuthLanguagePicker.module.css';

/**
 * Keyed by Language, so a language added to that type does not compile until it has a label here.
 */
const LANGUAGE_SHORT_LABELS: Record<Language, string> = { en: 'EN', ms: 'BM', cn: '简', tw: '繁' };

export function AuthLanguagePicker() {
  const { t, i18n } = useTranslation();
  const dispatch = useAppDispatch();
  // Brings the string that i18next holds down to a code of the app, which both finds the label and
  // marks the chosen entry.
  const current = languageOf(i18n.language).code;

  function choose(language: Language) {
    if (language === current) return;
    // Nobody waits for the texts to change, so the store hears of the language at once, even while
    // they still load.
    void i18n.changeLanguage(language);
    dispatch(SET_LANGUAGE({ language }));
  }

  return (
    <Menu.Root>
      <Menu.Trigger aria-label={t('generalsSettings.language')} className={styles.pill}>
        <AppIcon icon="Globe" size={18} strokeWidth={2} />
        {LANGUAGE_SHORT_LABELS[current]}
        <AppIcon icon="ChevronDown" className={fields.chevron} />
      </Menu.Trigger>
      <Menu.Portal>
        <Menu.Positioner align="end" sideOffset={6}>
          <Menu.Popup className={classNames(fields.menu, styles.menu)}>
            <Menu.RadioGroup value={current} onValueChange={choose}>
              {TRANSLATION_LANGUAGES.map(({ code, label, documentLanguage }) => (
                <Menu.RadioItem
                  key={code}
                  value={code}
                  lang={documentLanguage}
                  closeOnClick
                  className={classNames(fields.option, styles.entry)}
                >
                  {label}
                  <Menu.RadioItemIndicator>
                    <AppIcon icon="Check" size={18} />
                  </Menu.RadioItemIndicator>
                </Menu.RadioItem>
              ))}
            </Menu.RadioGroup>
          </Menu.Popup>
        </Menu.Positioner>
      </Menu.Portal>
    </Menu.Root>
  );
}
