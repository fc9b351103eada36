/*
 * Builds the drawings for success, failure and a question. Each is a stack of figures whose
 * keyframes are timed against one another, so a changed frame number in one figure often calls for
 * a change in its neighbours. The still frames of the first two fall after their motion has
 * settled.
 */
import { around, CENTRE, type Drawing, ellipse, type Figure, keys, type Layer, type Point, path } from '../lottie';
import { backdrop, INDIGO, line, solid, WHITE } from './style';

const GREEN = '#39B54A';
const TOMATO = '#FF6347';
const CONFETTI_COLORS = [GREEN, '#4194EE', '#FF7BAC', '#FFC533'];
const CONFETTI_PIECES = 11;
const DISC = ellipse(CENTRE, 30);

function confetti(index: number): Figure {
  // Eleven pieces stand about 32.7 degrees apart, starting at -80: piece 1 flies at about -47.3.
  const direction = (360 * index) / CONFETTI_PIECES - 80;
  const color = CONFETTI_COLORS[index % CONFETTI_COLORS.length] ?? GREEN;
  const isStreamer = index % 2 === 0;
  // Each piece fades in as it leaves the centre. A streamer lies along its line of flight until
  // frame 30, then tumbles 60 degrees while it fades out.
  return {
    ...(isStreamer ? { ...line(color, 'M47.5 50 H52.5'), width: 2.6 } : solid(color, ellipse(CENTRE, 2.2))),
    move: keys<Point>([16, [0, 0]], [50, around([0, 0], isStreamer ? 45 : 41, direction), 'out']),
    turn: keys([30, direction], [56, direction + 60]),
    opacity: keys([15, 0], [18, 100], [46, 100], [56, 0]),
  };
}

export function done(tickInk: string): Drawing {
  // Swells to 168%, a radius of about 49.6, then settles at about 26, where the disc of radius 30
  // covers it.
  const halo: Figure = {
    ...solid(GREEN, ellipse(CENTRE, 29.5)),
    opacity: 20,
    scale: keys([0, 20], [38, 168], [70, 88]),
  };
  const disc: Figure = {
    ...solid(GREEN, DISC),
    scale: keys([19.5, 20], [39, 110, 'out'], [48, 95], [56, 102], [63, 98], [70, 100]),
  };
  // Two slanted bars of light cross the disc. They wait about 47 units up and to the left, outside
  // the window, which stays put and keeps them off the background.
  const glow: Layer = {
    ...solid(WHITE, path('M44 0 H56 V100 H44 Z M59 0 H62 V100 H59 Z')),
    window: DISC,
    turn: 45,
    opacity: 35,
    move: keys<Point>([60, [-33, -33]], [89, [28, 28]]),
  };
  const tick: Figure = {
    ...line(tickInk, 'M37.5 51 L46 59.5 L63 41.5'),
    width: 4.23,
    drawnTo: keys([20, 0], [38.5, 100]),
    turn: keys([12, -165], [39, 0]),
    scale: keys([12, 20], [39, 120], [54, 108]),
  };
  const pieces = Array.from({ length: CONFETTI_PIECES }, (_, index) => confetti(index));
  // The pieces come before the disc, so they seem to burst from behind it. By frame 100 they have
  // faded and the glow has passed.
  return {
    name: 'Done',
    canvas: 1300,
    frameRate: 60,
    frames: 120,
    stillFrame: 100,
    layers: [halo, ...pieces, disc, glow, tick],
  };
}

export function failed(): Drawing {
  // Each stroke takes five frames. The second starts at 30 and is complete at 35, just before the
  // shake begins at 36.
  const stroke = (data: string, start: number): Figure => ({
    ...line(INDIGO, data),
    width: 6,
    drawnTo: keys([start, 0], [start + 5, 100, 'out']),
  });
  return {
    name: 'Failed',
    canvas: 512,
    frameRate: 30,
    frames: 60,
    stillFrame: 55,
    layers: [
      { ...solid(TOMATO, ellipse(CENTRE, 47)), opacity: 22, scale: keys([0, 20], [12, 104, 'out'], [20, 100]) },
      {
        ...solid(TOMATO, ellipse(CENTRE, 38)),
        scale: keys([10, 0], [18, 112, 'out'], [23, 95], [28, 100]),
      },
      {
        figures: [stroke('M37 37 L63 63', 26), stroke('M63 37 L37 63', 30)],
        // A shake of the head.
        move: keys<Point>([36, [0, 0]], [39, [-3.5, 0]], [43, [3, 0]], [47, [-1.5, 0]], [50, [0, 0]]),
      },
    ],
  };
}

/** A speech bubble that asks. */
export function question(bubbleInk: string): Drawing {
  const bubble = path('M36 25 H64 R76 25 76 37 V57 R76 69 64 69 H49 L37 79 V69 H36 R24 69 24 57 V37 R24 25 36 25 Z');
  // The pivot lies by the dot, so the mark sways on its foot. As a figure of the bubble, it also
  // bobs along with it.
  const mark: Figure = {
    figures: [
      { ...line(INDIGO, 'M42.5 41 C43 32.5 57.5 32.5 57.5 41 C57.5 46.5 50 46.5 50 51.5'), width: 4.2 },
      solid(INDIGO, ellipse([50, 59.5], 2.7)),
    ],
    pivot: [50, 60],
    turn: keys([2, 0], [10, -11], [19, 8], [27, -3], [34, 0]),
  };
  return {
    name: 'Question',
    canvas: 576,
    frameRate: 30,
    frames: 40,
    layers: [
      backdrop(),
      {
        outline: bubble,
        stroke: bubbleInk,
        fill: WHITE,
        figures: [mark],
        move: keys<Point>([0, [0, 0.5]], [18, [0, -2]], [40, [0, 0.5]]),
      },
    ],
  };
}
