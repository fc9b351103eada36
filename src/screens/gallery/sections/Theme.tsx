/*
 * Lists the theme's colours as swatches beside their names and values, and the keys of
 * `typography` as lines of sample text. Each line takes its font from a CSS variable named after
 * the key in kebab case, so a key `bodyLarge` would need `--font-body-large` to exist.
 */
import { typography, useThemeColors } from '@/resources/theme';
import styles from '../gallery.module.css';
import { Specimen } from '../Specimen';
import { useSampleText } from '../sampleTexts';

export function Theme() {
  const sample = useSampleText();
  return (
    <>
      <Specimen title="useThemeColors" layout="grid">
        {Object.entries(useThemeColors()).map(([name, color]) => (
          <div key={name} className={styles.labelled}>
            <span className={styles.swatch} style={{ background: color }} />
            <span>
              {name}
              <span className={styles.note}>{color}</span>
            </span>
          </div>
        ))}
      </Specimen>
      <Specimen title="typography" layout="list">
        {Object.keys(typography).map((name) => (
          <div key={name} className={styles.textStyle}>
            <span className={styles.note}>{name}</span>
            <span style={{ font: `var(--font-${name.replace(/[A-Z]/g, '-$&').toLowerCase()})` }}>
              {sample('authBody.description')} 1,234.50
            </span>
          </div>
        ))}
      </Specimen>
    </>
  );
}
