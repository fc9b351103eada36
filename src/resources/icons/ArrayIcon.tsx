/*
 * Draws an icon that is kept as plain data: each pair of tag and attributes becomes one SVG child,
 * in list order, so later shapes lie over earlier ones.
 */
import { createElement, type SVGAttributes, type SVGProps } from 'react';

type Tag = 'svg' | 'path' | 'circle' | 'rect' | 'line' | 'g';

/** An icon of our own: vector elements on a 24 × 24 view box. */
export type IconElements = readonly (readonly [tag: Tag, attributes: SVGAttributes<SVGElement>])[];

interface ArrayIconProps extends SVGProps<SVGSVGElement> {
  icon: IconElements;
  size?: number;
}

/**
 * The remaining props are spread last, so a caller can replace a fixed attribute such as `fill` or
 * `aria-hidden`.
 */
export function ArrayIcon({ icon, size = 16, strokeWidth = 2.5, ...drawing }: ArrayIconProps) {
  return (
    <svg
      aria-hidden="true"
      viewBox="0 0 24 24"
      width={size}
      height={size}
      fill="none"
      stroke="currentColor"
      strokeWidth={strokeWidth}
      strokeLinecap="round"
      strokeLinejoin="round"
      {...drawing}
    >
      {icon.map(([tag, attributes], key) => createElement(tag, { key, ...attributes }))}
    </svg>
  );
}
