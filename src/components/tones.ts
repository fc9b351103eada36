import styles from './tones.module.css';

export const TONES = ['neutral', 'info', 'success', 'warn', 'error'] as const;
export type Tone = (typeof TONES)[number];

/** A class that sets `--tone-text`, `--tone-tint` (behind that text) and `--tone-fill` (behind white). */
export function toneClass(tone: Tone): string | undefined {
  return styles[tone];
}
