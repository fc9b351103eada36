/** Two rising bell strokes, for `SoundPlayer.playAsset`. An address and not an import, so that Node can load this. */
export const ORDER_ALERT_SOUND = new URL('./orderAlert.wav', import.meta.url).href;
