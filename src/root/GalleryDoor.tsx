import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Overlay } from '@/components/overlay';
import { useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { GalleryScreen } from '@/screens/gallery/GalleryScreen';
import { isPretendedSignIn } from '@/screens/gallery/pretendedSignIn';
import styles from './GalleryDoor.module.css';
import { startRoot } from './secondRoots';

/** Plays the second screen in a corner of the first. Taps go through it. */
function DisplayPreview() {
  const terminal = useTerminal();
  const host = useRef<HTMLDivElement>(null);
  useEffect(() => (host.current ? startRoot('ExternalDisplayApp', host.current, terminal) : undefined), [terminal]);
  return <div ref={host} inert className={styles.display} />;
}

/** Shows the gallery in place of the screens, so that none of their dialogs can lie over it. */
export default function GalleryDoor({ screens, overlays }: { screens: ReactNode; overlays: ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  const [showsDisplay, setShowsDisplay] = useState(false);
  // The sync would only ask for the password of an account that does not exist.
  const isPretended = useAppSelector(isPretendedSignIn);
  if (isOpen) return <GalleryScreen onLeave={() => setOpen(false)} />;
  return (
    <>
      {screens}
      {!isPretended && overlays}
      <Overlay>
        {showsDisplay && <DisplayPreview />}
        <div className={styles.doors}>
          <button type="button" onClick={() => setOpen(true)}>
            Gallery
          </button>
          <button type="button" aria-pressed={showsDisplay} onClick={() => setShowsDisplay(!showsDisplay)}>
            Guest's view
          </button>
        </div>
      </Overlay>
    </>
  );
}
