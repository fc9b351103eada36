// Run `npm run icons` after a change of the mark, and commit the pictures.
import path from 'node:path';
import { PROJECT_FOLDER } from '@app/dataFolder';
import { findBrowser } from '@app/platform/browserLocation';
import { chromium } from 'playwright-core';
import { renderToStaticMarkup } from 'react-dom/server';
import { LogoMarkLight } from '@/resources/mark';

/** `margin` is in hundredths of the picture: macOS expects room around a tile. */
const ICONS = [
  { file: 'icon.png', pixels: 256, margin: 0 },
  { file: 'icon-mac.png', pixels: 512, margin: 10 },
];

/** On a white tile, because the mark's darkest arm would be lost on a dark task bar. */
function WindowIcon({ margin }: { margin: number }) {
  const tile = 100 - 2 * margin;
  const mark = 0.72 * tile;
  return (
    <svg viewBox="0 0 100 100" aria-hidden="true" style={{ position: 'fixed', inset: 0 }}>
      <rect x={margin} y={margin} width={tile} height={tile} rx={0.225 * tile} fill="white" />
      <LogoMarkLight x={50 - mark / 2} y={50 - mark / 2} width={mark} height={mark} />
    </svg>
  );
}

const browser = await chromium.launch({ executablePath: process.env.KELVORA_BROWSER || findBrowser() });
try {
  for (const { file, pixels, margin } of ICONS) {
    const page = await browser.newPage({ viewport: { width: pixels, height: pixels } });
    await page.setContent(renderToStaticMarkup(<WindowIcon margin={margin} />));
    await page.screenshot({ path: path.join(PROJECT_FOLDER, 'app/build', file), omitBackground: true });
  }
} finally {
  await browser.close();
}
