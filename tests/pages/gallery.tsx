/*
 * Mounts the gallery screen by itself, with the notifier host beside it and a terminal opened on
 * the desktop's services. The terminal is awaited before the first render, so the root stays empty
 * until it is open.
 */
import '../../renderer/styles';
import '@/resources/texts';
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { NotifierHost } from '@/components/banners';
import { BUILD_CONFIG, databaseFiles, keyValueStorage, secretBox, shellFetch } from '@/core/desktop';
import { openTerminal } from '@/core/openTerminal';
import { TerminalProvider } from '@/core/TerminalProvider';
import { GalleryScreen } from '@/screens/gallery/GalleryScreen';

const services = { config: BUILD_CONFIG, fetch: shellFetch, storage: keyValueStorage, secretBox, databaseFiles };

createRoot(document.getElementById('root')!).render(
  <StrictMode>
    <TerminalProvider terminal={await openTerminal(services)}>
      <GalleryScreen />
      <NotifierHost />
    </TerminalProvider>
  </StrictMode>,
);
