/*
 * Builds three drawings for work in progress: a ring around changing dishes, a hopping cube and a
 * receipt printer. Keyframes are mostly computed from lists and constants, so adding a dish or a
 * push shifts the timing of the rest. The cube is flat outlines, recomputed along its turn to look
 * solid.
 */
import {
  around,
  CENTRE,
  type Drawing,
  ellipse,
  type Figure,
  type Key,
  keys,
  type Layer,
  type Outline,
  type Point,
  path,
  polygon,
  sampled,
} from '../lottie';
import { groundShadow, line, solid, washed } from './style';

/**
 * The order here is the order on screen. Very short strokes such as `H45.5` after `M45 47` become
 * dots, because line ends are round.
 */
const DISHES = {
  coffee: `M31 45 H63 V58 R63 70 51 70 H43 R31 70 31 58 Z M63 49 H66 R72 49 72 55 R72 61 66 61 H63
    M41 38 C38 34 44 32 41 28 M53 38 C50 34 56 32 53 28`,
  noodles: `M27 51 H73 C73 61 68 66 60 69 V73 H40 V69 C32 66 27 61 27 51 Z
    M33 51 C33 35 55 35 55 51 M54 41 L62 25 M62 45 L72 30`,
  cloche: 'M29 61 R29 39 50 39 R71 39 71 61 M24 61 H76 M32 69 H68 M50 39 V32 M46 32 H54 M38 55 C39 51 41 49 44 47.5',
  burger: `M29 45 C29 25 71 25 71 45 Z M27 54 C33 48 36 59 42.5 54 C48 49 52 49 57.5 54 C64 59 67 48 73 54
    M29 62 H71 R71 71 62 71 H38 R29 71 29 62 Z`,
  pizza: 'M29 34 C42 26 58 26 71 34 L50 76 Z M33 42 C44 35.5 56 35.5 67 42 M45 47 H45.5 M55 49 H55.5 M49.5 58 H50',
  iceCream: `M37 51 C30 50 31 41 36.5 40.5 C35 21 65 21 63.5 40.5 C69 41 70 50 63 51 Z
    M38 51 L50 77 L62 51 M44 63 L54 52`,
};

/** A ring that turns around one dish after the other, each drawn as if by hand. */
export function loading(ink: string): Drawing {
  const frames = 421;
  const dishes = Object.values(DISHES);
  // Six dishes get about 70.2 frames each. The scale keys of a dish stay in order only while this
  // is more than 24.
  const each = frames / dishes.length;
  // No key hides a dish before its turn: until `start` none of its stroke is drawn. After `end`
  // its opacity stays at 0.
  const dish = (data: string, index: number): Figure => {
    const [start, end] = [index * each, (index + 1) * each];
    return {
      ...line(ink, data),
      drawnTo: keys([start, 0], [start + 20, 100, 'out']),
      scale: keys([start, 84], [start + 16, 100, 'out'], [end - 8, 100], [end, 76, 'in']),
      opacity: keys([end - 8, 100], [end, 0, 'in']),
    };
  };
  // Used twice, as a faint full circle and as an arc of 24% running over it. The arc makes 12
  // whole turns at an even speed, so it meets its own start when the loop repeats.
  const ring = { outline: ellipse(CENTRE, 44), stroke: ink };
  return {
    name: 'Loading',
    canvas: 500,
    frameRate: 30,
    frames,
    stillFrame: 40,
    layers: [
      { ...ring, opacity: 14 },
      { ...ring, drawnTo: 24, turn: keys([0, 0], [frames, 12 * 360, 'linear']) },
      ...dishes.map(dish),
    ],
  };
}

const CUBE = { radius: 29, tilt: 0.5, topY: 33, height: 34, takeOff: 10, landing: 44 };

/** The corners of the top face from the left to the back, `share` of the way through a quarter turn. */
function cubeCorners(share: number): [Point, Point, Point, Point] {
  // Eases the turn at both ends: shares 0, 0.5 and 1 give 0, 0.5 and 1, but the change is slowest
  // near 0 and 1.
  const eased = (1 - Math.cos(share * Math.PI)) / 2;
  const corner = (degrees: number): Point => {
    const [x, y] = around([0, 0], CUBE.radius, degrees + 90 * eased);
    return [50 + x, CUBE.topY + y * CUBE.tilt];
  };
  // Left, front, right, back at the start. After the quarter turn each corner stands where another
  // began, so the cube looks unchanged and can loop.
  return [corner(180), corner(90), corner(0), corner(-90)];
}

/** A side that has turned away shrinks to the edge it shares with the one in front. */
function cubeSide(left: Point, right: Point, edge: Point): Outline {
  // A hidden side becomes a line of four points, not fewer, since each sample must have the same
  // number of vertices. At the halfway point the left side closes on its edge and the one from
  // right to back starts to open.
  const [from, to] = left[0] < right[0] ? [left, right] : [edge, edge];
  const below = ([x, y]: Point): Point => [x, y + CUBE.height];
  return polygon([from, to, below(to), below(from)]);
}

/** A cube that hops and makes a quarter turn in the air. */
export function cube(ink: string): Drawing {
  const { takeOff, landing } = CUBE;
  const top = (takeOff + landing) / 2;
  const face = (shade: number, outlineOf: (corners: ReturnType<typeof cubeCorners>) => Outline) => ({
    ...washed(
      ink,
      sampled(takeOff, landing, (share) => outlineOf(cubeCorners(share))),
      shade,
    ),
    width: 3,
  });
  // The pivot is near the lowest corner, at 47.5 + 34 = 81.5, so the cube crouches and lands on
  // its base. The shadow is smallest at the top of the hop.
  return {
    name: 'Cube',
    canvas: 128,
    frameRate: 29.97,
    frames: 63,
    layers: [
      { ...groundShadow(ink, 91, 22), scale: keys([takeOff, 100], [top, 62, 'out'], [landing, 100, 'in']) },
      {
        figures: [
          face(10, ([a, b]) => cubeSide(a, b, b)),
          face(10, ([, b, c]) => cubeSide(b, c, c)),
          face(10, ([, , c, d]) => cubeSide(c, d, c)),
          face(0, polygon),
        ],
        pivot: [50, 82],
        move: keys<Point>([takeOff, [0, 2]], [top, [0, -10], 'out'], [landing, [0, 2], 'in']),
        scale: keys<number | Point>(
          [0, 100],
          [takeOff - 2, [107, 90]],
          [takeOff + 5, [96, 105]],
          [landing - 1, 100],
          [landing + 4, [107, 91], 'out'],
          [landing + 14, 100],
        ),
      },
    ],
  };
}

/** A receipt that comes out of its printer line by line and is torn off. */
export function printing(ink: string): Drawing {
  const paper = 'M32 58 V13 L38 17 L44 13 L50 17 L56 13 L62 17 L68 13 V58 Z';
  const rows = 'M45 25 H55 M40 33 H52 M59 33 H60 M40 40 H48 M59 40 H60 M52 47 H60';
  /** How much of the paper is still inside after each push. */
  const pushes = [32, 22, 14, 7, 0];
  // Each push takes 13 frames: 9 of movement and 4 of rest. The first starts from 43, which puts
  // the paper's top at 56, just below the window's edge at 55.
  const feeding = pushes.flatMap((inside, push): Key<Point>[] => [
    [push * 13, [0, pushes[push - 1] ?? 43]],
    [push * 13 + 9, [0, inside], 'out'],
  ]);
  // The lamp is bright as each push starts and dim six frames later. The key at 65 brings it back
  // up after the last push.
  const blinking = pushes.flatMap((_, push): Key<number>[] => [
    [push * 13, 100],
    [push * 13 + 6, 25],
  ]);
  // The window ends where the printer begins, so paper still inside stays hidden. The tear turns
  // about the paper's lower right corner at the slot.
  const receipt: Layer = {
    window: path('M0 0 H100 V55 H0 Z'),
    ...line(ink, paper),
    figures: [{ ...line(ink, rows), width: 3 }],
    pivot: [68, 55],
    move: keys<Point>(...feeding, [76, [0, 0]], [88, [1, -8], 'out']),
    turn: keys([76, 0], [88, 5, 'out']),
    opacity: keys([80, 100], [89, 0]),
  };
  // At frame 70 the paper is fully out, the lamp is bright, and the tear has not begun.
  return {
    name: 'Printing',
    canvas: 800,
    frameRate: 29.97,
    frames: 90,
    stillFrame: 70,
    layers: [
      receipt,
      washed(ink, path('M26 55 H74 R84 55 84 65 V82 R84 89 77 89 H23 R16 89 16 82 V65 R16 55 26 55 Z')),
      line(ink, 'M16 67 H84 M26 78 H40'),
      { ...solid(ink, ellipse([73, 78], 2.8)), opacity: keys(...blinking, [65, 100]) },
    ],
  };
}
