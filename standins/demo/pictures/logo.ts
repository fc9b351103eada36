import { encode } from 'fast-png';

const SIZE = 150;

/** A ribbed lantern with its caps, cord and tassel. The origin is in the middle. */
function isInk(x: number, y: number): boolean {
  const [across, along] = [Math.abs(x), Math.abs(y + 6)];
  if (along < 42) {
    const share = across / (58 * Math.sqrt(1 - (along / 48) ** 2));
    return share < 1 && Math.abs(share - 0.24) > 0.035 && Math.abs(share - 0.68) > 0.035;
  }
  if (along < 54) return along > 45 && across < 24;
  return y < 58 ? across < 2 : across < 4 + (y - 58) / 3 && Math.round(across) % 4 !== 2;
}

/** The restaurant's receipt logo, as a PNG in Base64. */
export function drawLogo(): string {
  const data = new Uint8Array(SIZE * SIZE).map((_, dot) =>
    isInk((dot % SIZE) - SIZE / 2, Math.floor(dot / SIZE) - SIZE / 2) ? 0 : 255,
  );
  return Buffer.from(encode({ width: SIZE, height: SIZE, channels: 1, data })).toString('base64');
}
