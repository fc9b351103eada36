import { runWhenIdle } from '@/core/idle';
import { shrunkBitmap } from '@/core/shrunkBitmap';
import { stopAll } from '@/core/stopAll';
import { watchStore } from '@/core/store';
import { stripDataUrlPrefix } from '../rules/imageTexts';
import { LOGO_SIDE, provideLogo } from '../rules/logoRaster';
import { canvasPicture } from './canvasPicture';
import { type Printing, selectedPos } from './printContext';

/** In pixels. Up to here a receipt decodes its logo itself in some milliseconds. */
const SMALL_PICTURE = 1_000_000;

const scaleFor = ({ width, height }: ImageBitmap) =>
  width * height > SMALL_PICTURE ? LOGO_SIDE / Math.max(width, height) : 1;

/** Shrinks a large logo before the first receipt would hold up the page with it. */
export function startLogoPreparation(terminal: Printing): () => void {
  let latest = '';

  async function prepare() {
    const logo = selectedPos(terminal)?.rcpt_image_base64 ?? '';
    if (logo === latest) return;
    latest = logo;
    // What cannot be decoded here is left to the receipt, which says so in the log.
    const small = await shrunkBitmap(stripDataUrlPrefix(logo.trim()), scaleFor).catch(() => undefined);
    if (small && logo === latest) {
      provideLogo(
        logo,
        canvasPicture(small.width, small.height, (context) => context.drawImage(small, 0, 0)),
      );
    }
  }

  const first = runWhenIdle(prepare);
  return stopAll(
    first.cancel,
    terminal.db.query('PosDetailsV2').select(['rcpt_image_base64']).watch(prepare),
    watchStore(terminal.store, ({ generalSetting }) => generalSetting.isSelected_POSID, prepare),
  );
}
