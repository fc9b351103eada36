import type { CSSProperties, ReactEventHandler } from 'react';
import { toPageUrl } from './paths';

export interface VideoViewProps {
  /** A web address, a "file://" address or a path. */
  source?: string | { uri?: string };
  style?: CSSProperties;
  repeat?: boolean;
  muted?: boolean;
  /** Keeps the video from starting by itself; it does not stop one that plays. */
  paused?: boolean;
  resizeMode?: 'contain' | 'stretch' | 'cover';
  onEnd?: () => void;
  onError?: ReactEventHandler<HTMLVideoElement>;
}

export function VideoView({ source, style, repeat, muted, paused, resizeMode, onEnd, onError }: VideoViewProps) {
  const objectFit = resizeMode === 'contain' ? 'contain' : resizeMode === 'stretch' ? 'fill' : 'cover';
  return (
    <div style={style}>
      <video
        src={toPageUrl(typeof source === 'string' ? source : source?.uri) || undefined}
        style={{ display: 'block', width: '100%', height: '100%', objectFit }}
        autoPlay={!paused}
        loop={repeat}
        muted={muted !== false}
        playsInline
        onEnded={() => onEnd?.()}
        onError={onError}
      />
    </div>
  );
}
