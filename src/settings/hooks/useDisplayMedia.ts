/*
 * Lets the page pick, replace or remove the customer display's media. The file name comes from the
 * store, so it changes once the copy is dispatched, while `state` tracks only the copying itself.
 */
import { useState } from 'react';
import { baseName } from '@/core/desktop';
import { SET_EXTERNAL_DISPLAY_MEDIA, useAppSelector } from '@/core/store';
import { useTerminal } from '@/core/terminal';
import { pickMediaFile, prepareExternalDisplayMedia } from '../operations/displayMedia';

export function useDisplayMedia() {
  const terminal = useTerminal();
  const uri = useAppSelector((state) => state.displaySettings.externalDisplayMediaUri);
  const [state, setState] = useState<'idle' | 'copying' | 'failed'>('idle');

  async function pickExternalDisplayMedia() {
    try {
      const asset = await pickMediaFile('mixed');
      // Cancelling leaves `state` as it was, so an earlier failure stays visible.
      if (!asset) return console.log('User cancelled media picker');
      // Set only after the choice, so "copying" does not show while the file chooser is open.
      setState('copying');
      await prepareExternalDisplayMedia(terminal, asset);
      setState('idle');
    } catch (error) {
      console.error('Failed to prepare external display media', error);
      setState('failed');
    }
  }

  return {
    fileName: baseName(uri),
    state,
    pickExternalDisplayMedia,
    dismissFailure: () => setState('idle'),
    remove: () =>
      terminal.store.dispatch(
        SET_EXTERNAL_DISPLAY_MEDIA({ externalDisplayMediaUri: '', externalDisplayMediaType: '' }),
      ),
  };
}
