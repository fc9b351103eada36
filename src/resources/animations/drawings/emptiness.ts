/*
 * Builds two looping drawings on the shared grid, a swinging basket and a chain link in two
 * halves. Both end in the pose they began with, so a repeat shows no jump.
 */
import { LIGHT_COLORS } from '../../theme/colors';
import { type Drawing, type Figure, keys, type Point, path } from '../lottie';
import { BLACK, backdrop, INDIGO, line, WHITE } from './style';

/** A basket so light that it swings from its handles. */
export function emptyBasket(): Drawing {
  // The pivot sits at the top of the handle, so the basket hangs from there. Still frame 22 is
  // about halfway from 7 to -7 degrees, nearly upright.
  const body = path('M27 51 H73 L69 70 R68 75 63 75 H37 R32 75 31 70 Z');
  const rim = path('M26 43 H74 R78 43 78 47 R78 51 74 51 H26 R22 51 22 47 R22 43 26 43 Z');
  return {
    name: 'Empty basket',
    canvas: 430,
    frameRate: 60,
    inPoint: 300,
    frames: 90,
    stillFrame: 22,
    layers: [
      backdrop(),
      {
        figures: [
          line(INDIGO, 'M35 43 L44.5 25.5 C47 21 53 21 55.5 25.5 L65 43'),
          { outline: body, stroke: BLACK, fill: WHITE },
          { outline: rim, stroke: BLACK, fill: WHITE },
          line(INDIGO, 'M40.5 59 L41.5 67 M50 59 V67 M59.5 59 L58.5 67'),
        ],
        pivot: [50, 22],
        turn: keys([0, 7], [45, -7], [90, 7]),
      },
    ],
  };
}

/** A link of a chain that has come apart and tries to close. */
export function brokenLink(): Drawing {
  const half: Figure = {
    figures: [
      { ...line(INDIGO, 'M45 39 H33 R22 39 22 50 R22 61 33 61 H45'), width: 4.5 },
      { ...line(INDIGO, 'M36 50 H46'), width: 4.5 },
    ],
    move: keys<Point>([0, [-1.5, 0]], [10, [1.5, 0]], [24, [-5, 0], 'out'], [52, [-4, 0]], [75, [-1.5, 0]]),
  };
  // Drawn outward from frame 12 and, from 44, wiped away from the same end, so the sparks stand
  // whole at still frame 36.
  const sparks: Figure = {
    ...line(LIGHT_COLORS.disabledColor, 'M50 32 V22 M42 32 L37 24 M58 32 L63 24'),
    drawnTo: keys([12, 0], [26, 100, 'out']),
    drawnFrom: keys([44, 0], [62, 100]),
  };
  // Both layers reuse this side, turned 180 degrees apart. The move happens inside the turn, so a
  // positive x brings each half toward the other.
  const side = { figures: [half, sparks] };
  return {
    name: 'Broken link',
    canvas: 48,
    frameRate: 60,
    frames: 75,
    stillFrame: 36,
    layers: [backdrop('#E6E9EC'), { ...side, turn: -45 }, { ...side, turn: 135 }],
  };
}
