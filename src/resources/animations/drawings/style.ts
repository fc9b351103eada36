import { LIGHT_COLORS } from '../../theme/colors';
import { CENTRE, ellipse, type Figure, type Outline, path } from '../lottie';

export const INDIGO = LIGHT_COLORS.primaryBlue;
export const WHITE = '#FFFFFF';
export const BLACK = '#000000';

export const line = (ink: string, data: string): Figure => ({ outline: path(data), stroke: ink });

/** An outline with a thin wash of its own ink, which suits any background. */
export const washed = (ink: string, outline: Figure['outline'], fillOpacity = 10): Figure => ({
  outline,
  stroke: ink,
  fill: ink,
  fillOpacity,
});

export const solid = (fill: string, outline: Outline): Figure => ({ outline, fill });

/** Dark lines that have no variant for the dark scheme stand on a pale disc. */
export const backdrop = (fill = LIGHT_COLORS.tertiaryBlue): Figure => solid(fill, ellipse(CENTRE, 48));

export const groundShadow = (ink: string, y: number, radius: number): Figure => ({
  outline: ellipse([50, y], radius, 2.5),
  fill: ink,
  fillOpacity: 14,
  pivot: [50, y],
});
