import { type ReactNode, useState } from 'react';
import { Overlay } from '@/components/overlay';
import { useAppSelector } from '@/core/store';
import { GalleryScreen } from '@/screens/gallery/GalleryScreen';
import { isPretendedSignIn } from '@/screens/gallery/pretendedSignIn';
import styles from './GalleryDoor.module.css';

/** Shows the gallery in place of the screens, so that none of their dialogs can lie over it. */
export default function GalleryDoor({ screens, overlays }: { screens: ReactNode; overlays: ReactNode }) {
  const [isOpen, setOpen] = useState(false);
  // The sync would only ask for the password of an account that does not exist.
  const isPretended = useAppSelector(isPretendedSignIn);
  if (isOpen) return <GalleryScreen onLeave={() => setOpen(false)} />;
  return (
    <>
      {screens}
      {!isPretended && overlays}
      <Overlay layer="banners">
        <button type="button" className={styles.door} onClick={() => setOpen(true)}>
          Gallery
        </button>
      </Overlay>
    </>
  );
}
