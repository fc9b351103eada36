import { useState } from 'react';
import { Button } from '@/components/buttons';
import { GalleryScreen } from '@/screens/gallery/GalleryScreen';
import styles from './root.module.css';

/** Lays the gallery over the application, which goes on underneath and follows what the gallery sets in the store. */
export default function GalleryDoor() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      {isOpen && (
        <div className={styles.gallery}>
          <GalleryScreen />
        </div>
      )}
      <Button variant="tinted" className={styles.galleryDoor} onClick={() => setOpen(!isOpen)}>
        {isOpen ? 'Leave the gallery' : 'Gallery'}
      </Button>
    </>
  );
}
