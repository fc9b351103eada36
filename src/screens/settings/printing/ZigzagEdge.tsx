/*
 * Frames its children as a strip of paper whose upper and lower edges are SVG paths of triangular
 * teeth.
 */
import type { CSSProperties, ReactNode } from 'react';

interface ZigzagEdgeProps {
  width?: number;
  zigzagHeight?: number;
  step?: number;
  surfaceColor?: string;
  /** For the paper between the edges. */
  style?: CSSProperties;
  children: ReactNode;
}

/** A strip of paper, torn off above and below. */
export function ZigzagEdge(props: ZigzagEdgeProps) {
  const { width = 320, zigzagHeight: height = 12, step = 16, surfaceColor = '#FFF', style, children } = props;
  // Each tooth rises and falls by height over one step. The extra tooth covers a remainder: width
  // 360 and step 16 give 22 + 1 teeth, 368 wide, and the SVG cuts off the surplus.
  const teeth = `l${step / 2} ${-height}l${step / 2} ${height}`.repeat(Math.floor(width / step) + 1);
  const edge = (scale: string) => (
    <svg aria-hidden width="100%" height={height} style={{ display: 'block', scale }}>
      <path d={`M0 ${height}${teeth}Z`} fill={surfaceColor} />
    </svg>
  );
  return (
    <div style={{ width, maxWidth: '100%' }}>
      {edge('1')}
      <div style={{ ...style, background: surfaceColor }}>{children}</div>
      {edge('1 -1')}
    </div>
  );
}
