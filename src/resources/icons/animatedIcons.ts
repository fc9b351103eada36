/** The styles that put a moving part into its pose. Lengths are units of the 24 by 24 grid. */
type Pose = { clipPath: string } | { rotate: string; transformOrigin: string };

/**
 * A pose depends on nothing but the share of the cycle, from 0 to 1, and the stroke width, so a
 * frame can be computed without the one before it.
 */
export interface AnimatedIconData {
  /** Of one cycle, in milliseconds. */
  duration: number;
  outline: string;
  movingParts: { path: string; poseAt(progress: number, strokeWidth: number): Pose }[];
}

export const ICON_GRID = 24;

/** The text lines of the file; each is written between two shares of the cycle. */
const LINES = [
  { y: 9, length: 2, from: 0.06, to: 0.26 },
  { y: 13, length: 8, from: 0.22, to: 0.42 },
  { y: 17, length: 8, from: 0.38, to: 0.58 },
];
const LINES_START_X = 8;
const LINES_WIPED_FROM = 0.86;

/**
 * `offset` is the share of the cycle by which a bar runs ahead. A peak may lie below the rest
 * height: the third bar shrinks from 6 to 3.
 */
const FOLDER_KANBAN_BARS = [
  { x: 8, rest: 4, peak: 6, offset: 0 },
  { x: 12, rest: 2, peak: 5, offset: 0.22 },
  { x: 16, rest: 6, peak: 3, offset: 0.44 },
];
const BARS_FOOT_Y = 16;

const rounded = (value: number) => Number(value.toFixed(3));
/**
 * Held to 0 before the span and to 1 after it: 0.16 between 0.06 and 0.26 gives 0.5.
 */
const shareBetween = (from: number, to: number, progress: number) =>
  Math.min(1, Math.max(0, (progress - from) / (to - from)));

/**
 * Two half circles, because an SVG arc that ends where it starts draws nothing.
 */
const circle = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0`;

function cog(x: number, y: number): AnimatedIconData['movingParts'][number] {
  const teeth = Array.from({ length: 8 }, (_, tooth) => {
    const angle = ((22.5 + 45 * tooth) * Math.PI) / 180;
    const at = (radius: number) => `${rounded(x + radius * Math.cos(angle))} ${rounded(y + radius * Math.sin(angle))}`;
    return `M${at(3)}L${at(4)}`;
  });
  return {
    path: circle(x, y, 3) + teeth.join(''),
    // A full turn ends in the pose it began with, so the cycle repeats without a jump.
    poseAt: (progress) => ({ rotate: `${rounded(360 * progress)}deg`, transformOrigin: `${x}px ${y}px` }),
  };
}

export const FILE_TEXT_ICON: AnimatedIconData = {
  duration: 2600,
  outline:
    'M6 2H13A2.4 2.4 0 0 1 14.7 2.7L19.3 7.3A2.4 2.4 0 0 1 20 9V20A2 2 0 0 1 18 22H6A2 2 0 0 1 4 20V4A2 2 0 0 1 6 2Z' +
    'M14 2.3V7A1 1 0 0 0 15 8H19.7',
  movingParts: LINES.map(({ y, length, from, to }) => ({
    path: `M${LINES_START_X} ${y}h${length}`,
    poseAt(progress, strokeWidth) {
      // The last line is complete at 0.58, before the wipe starts at 0.86, so the two shares never
      // overlap. At 0.93 this is 1 - 0.5, and at 1 it is 0 again, as at the start.
      const drawn = shareBetween(from, to, progress) - shareBetween(LINES_WIPED_FROM, 1, progress);
      // Cut exactly at its tip, an unwritten line would leave a speck.
      const end = drawn > 0 ? LINES_START_X - strokeWidth / 2 + length * drawn : 0;
      // `view-box` measures the inset from the edge of the grid and not from the line's own box.
      // Half of an 8 long line at width 3 ends at 10.5, so 13.5 is cut from the right.
      return { clipPath: `inset(0 ${rounded(ICON_GRID - end)}px 0 0) view-box` };
    },
  })),
};

export const FOLDER_KANBAN_ICON: AnimatedIconData = {
  duration: 2400,
  outline:
    'M4 20H20A2 2 0 0 0 22 18V8A2 2 0 0 0 20 6H12.07A2 2 0 0 1 10.41 5.1L9.59 3.9A2 2 0 0 0 7.93 3H4' +
    'A2 2 0 0 0 2 5V18A2 2 0 0 0 4 20Z',
  movingParts: FOLDER_KANBAN_BARS.map(({ x, rest, peak, offset }) => ({
    path: `M${x} 10V${BARS_FOOT_Y}`,
    poseAt(progress, strokeWidth) {
      // Wraps round, so progress 0 and 1 give the same phase and the loop has no seam.
      const phase = (progress + offset) % 1;
      // Goes evenly from rest to peak at phase 0.5 and back. The third bar starts at phase 0.44: 3
      // + 3 * 0.12 = 3.36.
      const height = peak + (rest - peak) * Math.abs(2 * phase - 1);
      // The height counts from the lower edge of the stroke, half a width below the foot: a height
      // of 4 at width 3 cuts 13.5 from the top.
      return { clipPath: `inset(${rounded(BARS_FOOT_Y + strokeWidth / 2 - height)}px 0 0 0) view-box` };
    },
  })),
};

export const MONITOR_COG_ICON: AnimatedIconData = {
  duration: 4000,
  outline: 'M22 13V15A2 2 0 0 1 20 17H4A2 2 0 0 1 2 15V5A2 2 0 0 1 4 3H11M12 17V21M8 21H16',
  movingParts: [cog(18, 6)],
};

export const USER_ROUND_COG_ICON: AnimatedIconData = {
  duration: 4000,
  outline: `${circle(10, 8, 5)}M2 21A8 8 0 0 1 12.434 13.38`,
  movingParts: [cog(18, 18)],
};
