/*
 * Shows one section of widgets at a time, chosen from a rail of buttons. The chosen section
 * supplies its component, which is drawn under a key of its title, so switching sections discards
 * the state of the widgets and starts the new ones afresh. Titles must therefore differ.
 */
import { useState } from 'react';
import { Button } from '@/components/buttons';
import { GalleryControls } from './GalleryControls';
import styles from './gallery.module.css';
import { LongTextsContext } from './sampleTexts';
import { SECTIONS } from './sections';

/** For developers: every widget in its states. Needs the terminal's providers, but no navigator around it. */
export function GalleryScreen({ onLeave }: { onLeave?: () => void }) {
  const [shown, setShown] = useState<(typeof SECTIONS)[number]>(SECTIONS[0]);
  // Held above the sections, so it outlasts a switch between them. It reaches the widgets through
  // the context, and the controls as a prop.
  const [hasLongTexts, setLongTexts] = useState(false);
  return (
    <div className={styles.gallery}>
      <nav aria-label="Gallery" className={styles.rail}>
        <h1 className={styles.heading}>Gallery</h1>
        {SECTIONS.map((section) => (
          <Button
            key={section.title}
            variant="plain"
            icon={section.icon}
            aria-current={section === shown}
            className={styles.entry}
            onClick={() => setShown(section)}
          >
            {section.title}
          </Button>
        ))}
      </nav>
      <div className={styles.main}>
        <GalleryControls hasLongTexts={hasLongTexts} onLongTexts={setLongTexts} onLeave={onLeave} />
        <div key={shown.title} className={styles.specimens}>
          <LongTextsContext value={hasLongTexts}>
            <shown.Specimens />
          </LongTextsContext>
        </div>
      </div>
    </div>
  );
}
