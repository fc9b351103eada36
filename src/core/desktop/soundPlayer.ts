import { toPageUrl } from './paths';

/** An address, a record with one, or an imported asset of the application. */
export type SoundSource = string | { uri?: string; default?: string };

/** Every call has an element of its own, so bells overlap. A bell that cannot ring is not worth an error. */
async function play(source: SoundSource): Promise<void> {
  try {
    const address = typeof source === 'string' ? source : (source.uri ?? source.default);
    await new Audio(toPageUrl(address)).play();
  } catch {}
}

const doNothing = (..._ignored: unknown[]) => {};

export const SoundPlayer = {
  playAsset: (source: SoundSource): void => void play(source),
  playUrl: (source: SoundSource): void => void play(source),
  loadUrl: doNothing,
  playSoundFile: doNothing,
  loadSoundFile: doNothing,
  stop: doNothing,
  pause: doNothing,
  resume: doNothing,
  setVolume: doNothing,
  addEventListener: (..._ignored: unknown[]) => ({ remove: doNothing }),
  getInfo: async () => ({ currentTime: 0, duration: 0 }),
};
