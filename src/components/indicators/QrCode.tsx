import { QRCodeSVG } from 'qrcode.react';
import styles from './indicators.module.css';

/** In modules of the code; scanners count on four. */
const QUIET_ZONE = 4;

interface QrCodeProps {
  value: string;
  /** What a screen reader calls it. */
  label: string;
  size?: number;
  /** Draws the code in this colour straight on the surface behind it. */
  color?: string;
}

/** By default black on white in both schemes, since many scanners cannot read a light code on a dark ground. */
export function QrCode({ value, label, size = 200, color }: QrCodeProps) {
  return (
    <QRCodeSVG
      aria-label={label}
      value={value}
      size={size}
      level="M"
      marginSize={QUIET_ZONE}
      fgColor={color}
      bgColor={color && 'transparent'}
      className={styles.code}
    />
  );
}
