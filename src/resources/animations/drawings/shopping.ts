/*
 * Builds three drawings in a single ink given by the caller: a cart hit by a falling parcel, a
 * swaying bag, and a grocery bag with hopping contents. Parts that move together share a figure
 * group or a timing constant. Each drawing finishes its motion within its own frame count.
 */
import { type Drawing, ellipse, type Figure, keys, type Layer, type Point, path } from '../lottie';
import { groundShadow, line, solid, washed } from './style';

/** Something drops into a cart, which gives under it. Small, because it plays on a badge smaller than its box. */
export function cartBump(ink: string): Drawing {
  const width = 2.4;
  // The fall, the bounce and the squash are timed from this frame, but the later keys at 15 and 21
  // are fixed. Above 12, impact + 2 would reach the key at 15 and break the order of the keys.
  const impact = 9;
  // Turns about its own middle and lands upright at the impact, then bounces 2 units and rests at
  // frame 16.
  const parcel: Figure = {
    ...solid(
      ink,
      path('M50.5 44 H54.5 R56 44 56 45.5 V49.5 R56 51 54.5 51 H50.5 R49 51 49 49.5 V45.5 R49 44 50.5 44 Z'),
    ),
    pivot: [52.5, 47.5],
    move: keys<Point>([1, [0, -19]], [impact, [0, 0], 'in'], [impact + 3, [0, -2], 'out'], [impact + 7, [0, 0], 'in']),
    turn: keys([0, -50], [impact, 0]),
    scale: keys([0, 0], [4, 100, 'out']),
  };
  // The parcel is in the cart's group, so it is squashed along with it. The pivot at wheel level
  // keeps the cart on the ground while it flattens to 85% and widens to 112%.
  return {
    name: 'Cart bump',
    canvas: 120,
    frameRate: 25,
    frames: 24,
    stillFrame: 23,
    layers: [
      {
        figures: [
          { ...line(ink, 'M32 35 H36.5 L41.5 55.5 H62 L66 40 H38'), width },
          parcel,
          solid(ink, ellipse([44, 62], 2.6)),
          solid(ink, ellipse([59.5, 62], 2.6)),
        ],
        pivot: [50, 64],
        scale: keys<number | Point>([impact - 1, 100], [impact + 2, [112, 85], 'out'], [15, [96, 107]], [21, 100]),
        turn: keys([impact + 2, 0], [15, -6], [21, 0]),
      },
    ],
  };
}

/** An empty bag that sways on its handle. Its lines are heavier, as it is shown small. */
export function shoppingBag(ink: string): Drawing {
  const width = 4.4;
  const body = path('M27 33 H73 L77.5 75 R78.3 83 70 83 H30 R21.7 83 22.5 75 Z');
  // The bag hangs from the top of its handle. A turn of 6 degrees swings its bottom to the left,
  // so the shadow moves to -6 at the same frames to stay beneath it.
  return {
    name: 'Shopping bag',
    canvas: 128,
    frameRate: 29.97,
    frames: 39,
    stillFrame: 10,
    layers: [
      { ...groundShadow(ink, 94, 22), move: keys<Point>([0, [-6, 0]], [19.5, [6, 0]], [39, [-6, 0]]) },
      {
        figures: [
          { ...washed(ink, body), width },
          { ...line(ink, 'M38 43 V25 R38 13 50 13 R62 13 62 25 V43'), width },
          { ...line(ink, 'M40 62 C45 69 55 69 60 62'), width },
        ],
        pivot: [50, 13],
        turn: keys([0, 6], [19.5, -6], [39, 6]),
      },
    ],
  };
}

/** A paper bag is pinched, and the groceries in it hop. It ends as it began, so that it can pause between passes. */
export function groceries(ink: string): Drawing {
  // Moves only the control points of the two sides: 0 gives straight sides, 7 draws them in and
  // -2.5 bulges them out. The vertices stay the same in number, as keyed outlines require.
  const bag = (pinch: number) =>
    path(
      `M25 47 H75 C${75 - pinch} 58 ${75 - pinch} 70 75 82 R75 88 69 88 H31 R25 88 25 82
       C${25 + pinch} 70 ${25 + pinch} 58 25 47 Z`,
    );
  // The window ends at y 47, the bag's upper edge, and does not hop along. Without it the lower
  // ends of the groceries would show through the bag's thin wash.
  const hop = (start: number, figures: Figure[]): Layer => ({
    window: path('M0 0 H100 V47 H0 Z'),
    figures,
    move: keys<Point>(
      [start, [0, 0]],
      [start + 22, [0, -6], 'out'],
      [start + 44, [0, 1.5], 'in'],
      [start + 60, [0, 0]],
    ),
  });
  const thin = (figure: Figure): Figure => ({ ...figure, width: 3 });
  const bread = [
    thin(washed(ink, path('M31 60 V22 R31 14 38 14 R45 14 45 22 V60'))),
    thin(line(ink, 'M31 28 L37.5 25.5 M31 37 L37.5 34.5')),
  ];
  const carrot = [
    thin(washed(ink, path('M57.5 60 L54.5 37 R54 31 61.5 31 R69 31 68.5 37 L65.5 60'))),
    thin(line(ink, 'M55 40 H60 M61.5 31 V19 M61.5 31 L55 23 M61.5 31 L68 23')),
  ];
  const leaf = 'M43 74 C41 64 48 60 58 60 C59 70 53 76 43 74 Z M40.5 77.5 L50 68';
  // The last motion ends at frame 88, which leaves 28 frames of rest before a repeat.
  return {
    name: 'Groceries',
    canvas: 430,
    frameRate: 60,
    frames: 116,
    layers: [
      hop(16, [{ figures: bread, pivot: [38, 47], turn: -9, move: [1, 0] }]),
      hop(26, [{ figures: carrot, pivot: [61, 47], turn: 11, move: [-1, 0] }]),
      thin(washed(ink, keys([4, bag(0)], [28, bag(7)], [58, bag(-2.5)], [84, bag(0)]))),
      { ...thin(line(ink, leaf)), pivot: [41, 77], turn: keys([10, 0], [34, -9], [62, 5], [88, 0]) },
    ],
  };
}
