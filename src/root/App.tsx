/*
 * Draws the application inside the terminal's provider: the staging watermark, the screens with
 * their overlays, and the banners. Screens mount only when the splash is over, whereas the banner
 * host mounts at once and stays in place. In a development build the screens and overlays are
 * handed to GalleryDoor, which decides what to show of them; otherwise they are drawn side by
 * side.
 */
import { lazy, Suspense } from 'react';
import { useTranslation } from 'react-i18next';
import { NotifierHost } from '@/components/banners';
import { APP_INFO, BUILD_CONFIG } from '@/core/desktop';
import { useAppSelector } from '@/core/store';
import { frameStateOf } from './frameState';
import { AppNavigationContainer } from './RootStackNavigator';
import styles from './root.module.css';
import { OVERLAYS } from './workers';

/**
 * The import sits inside the DEV branch, so a production build gets null and has no need to load
 * the gallery. Screens tests this same constant to choose its layout.
 */
const GalleryDoor = import.meta.env.DEV ? lazy(() => import('./GalleryDoor')) : null;

function StagingWatermark() {
  const { t } = useTranslation();
  return (
    <div className={styles.watermark}>
      <b>v{APP_INFO.version}</b> {t('notice.betaTitle')}
    </div>
  );
}

function Screens() {
  const screens = <AppNavigationContainer />;
  // The key in OVERLAYS serves as the React key, so an overlay keeps its state as long as its name
  // stays.
  const overlays = Object.entries(OVERLAYS).map(([name, Overlay]) => <Overlay key={name} />);
  return GalleryDoor ? (
    <Suspense>
      <GalleryDoor screens={screens} overlays={overlays} />
    </Suspense>
  ) : (
    <>
      {screens}
      {overlays}
    </>
  );
}

interface AppProps {
  isSplashOver: boolean;
}

/** The banners are there from the start, for what the workers have to say under the splash. */
function NavigationWithNotifier({ isSplashOver }: AppProps) {
  // Follows the frame state rather than the device mode, so a kitchen terminal that is signed out
  // or still waits for its first sync does not count as a kitchen here.
  const isKitchen = useAppSelector(frameStateOf) === 'kitchen';
  return (
    <>
      {isSplashOver && <Screens />}
      <NotifierHost isKitchen={isKitchen} />
    </>
  );
}

export function App({ isSplashOver }: AppProps) {
  return (
    <>
      {BUILD_CONFIG.APP_CONFIG === 'staging' && <StagingWatermark />}
      <NavigationWithNotifier isSplashOver={isSplashOver} />
    </>
  );
}
