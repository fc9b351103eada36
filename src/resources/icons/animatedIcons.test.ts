/*
 * Checks the poses of two icons by turning each clip inset back into the length or height that it
 * leaves visible. `cutsOf` reads the first pixel figure from the pose of each part. Every row runs
 * at two stroke widths, because the width must not change the result.
 */
import { expect, test } from 'vitest';
import { type AnimatedIconData, FILE_TEXT_ICON, FOLDER_KANBAN_ICON } from './animatedIcons';

/** How far each moving part is cut back from the edge of the grid. */
const cutsOf = ({ movingParts }: AnimatedIconData, progress: number, strokeWidth: number) =>
  movingParts.map(({ poseAt }) => Number(/([\d.]+)px/.exec(JSON.stringify(poseAt(progress, strokeWidth)))?.[1]));
const near = (values: number[]) => values.map((value) => expect.closeTo(value));

test.each([
  [0, [0, 0, 0]],
  [0.16, [1, 0, 0]],
  [0.5, [2, 8, 4.8]],
  [0.86, [2, 8, 8]],
  [0.93, [1, 4, 4]],
  [1, [0, 0, 0]],
])('at %s of its cycle the lines of the file are %j long', (progress, lengths) => {
  for (const width of [1.5, 3]) {
    // At width 3 an unwritten line is cut by 24, which gives 24 - 24 - 6.5 = -6.5 and counts as 0.
    const shown = cutsOf(FILE_TEXT_ICON, progress, width).map((cut) => Math.max(0, 24 - cut - (8 - width / 2)));
    expect(shown).toEqual(near(lengths));
  }
});

test.each([
  [0, [4, 3.32, 3.36]],
  [0.5, [6, 3.68, 5.64]],
  [0.78, [4.88, 2, 4.68]],
])('at %s of its cycle the bars of the folder are %j high', (progress, heights) => {
  for (const width of [1.5, 3]) {
    expect(cutsOf(FOLDER_KANBAN_ICON, progress, width).map((cut) => 16 + width / 2 - cut)).toEqual(near(heights));
  }
});
