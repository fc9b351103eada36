/*
 * Checks the geometry of the floor plan as plain numbers, without rendering. The canvas cases all
 * start from one fitted view and chain zooms and drags on it, so each expected triple is zoom,
 * panX and panY after clamping. The seat cases turn positions into short texts of x, y and
 * rotation. The tap cases share one set of named tables and expect the name of the table that is
 * hit.
 */
import { expect, test } from 'vitest';
import { type CanvasView, fitCanvas, gripOf, moveCanvas, revealPoint } from './canvasView';
import { seatPositions } from './seats';
import { type Placement, tableAt, tableBody } from './tableShapes';

const at = (x: number, y: number) => ({ x, y });
/**
 * Adding 0 turns -0 into 0, which toEqual would otherwise tell apart.
 */
const rounded = (value: number) => Number(value.toFixed(3)) + 0;

/**
 * The height decides the scale: min(1200 / 1000, 700 / 800) = 0.875. The canvas is then 875 by 700
 * pixels, which leaves 325 spare across, so panX is 162.5 and panY 0.
 */
const FITTED = fitCanvas({ width: 1200, height: 700 });
const CENTRE = at(600, 350);
/**
 * A pinch that stays in place: the same point is given as start and end, so it keeps its spot
 * unless clamping moves it.
 */
const zoomed = (zoom: number, about = CENTRE) => moveCanvas(FITTED, about, about, zoom);
const dragged = (view: CanvasView, x: number, y: number) => moveCanvas(view, CENTRE, at(600 + x, 350 + y));

// At zoom 1.25 the scale is 1.09375 and the canvas 1093.75 by 875. Across it still fits and is
// centred at 106.25 / 2 = 53.125; down it is 175 too large, so panY stays between -175 and 0.
test.each([
  ['fitted', FITTED, [1, 162.5, 0]],
  ['a drag moves nothing while all fits', dragged(FITTED, 80, 80), [1, 162.5, 0]],
  ['one step in', zoomed(1.25), [1.25, 53.125, -87.5]],
  ['dragged to the upper edge', dragged(zoomed(1.25), 300, 300), [1.25, 53.125, 0]],
  ['dragged to the lower edge', dragged(zoomed(1.25), 0, -300), [1.25, 53.125, -175]],
  ['pinched, then dragged', dragged(zoomed(2), 40, 0), [2, -235, -350]],
  ['pinched and dragged at once', moveCanvas(FITTED, CENTRE, at(640, 350), 2), [2, -235, -350]],
  ['past the largest zoom, about a point', zoomed(4, at(425, 175)), [3, -362.5, -350]],
  ['past the smallest zoom', zoomed(0.1, at(0, 0)), [0.5, 381.25, 175]],
  ['a point in sight stays', revealPoint(zoomed(2), at(400, 300)), [2, -275, -350]],
  ['a point out of sight is fetched', revealPoint(zoomed(2), at(500, 100)), [2, -275, 0]],
])('the canvas in 1200 by 700: %s', (_, { zoom, panX, panY }, expected) => {
  expect([zoom, panX, panY].map(rounded)).toEqual(expected);
});

test('two fingers grip between them', () => {
  expect(gripOf([at(100, 100), at(160, 180)])).toEqual({ centre: at(130, 140), spread: 50 });
});

/**
 * With all of these unset, the first seat case shows a table of 80 by 80 with four seats.
 */
const UNSET = { posX: 0, posY: 0, width: null, height: null, shape: null, rotation: null, seats: null };
const table = (values: Partial<Placement>): Placement => ({ ...UNSET, ...values });
/**
 * A side of 80 holds floor(80 / 22) = 3 seats, so the most is 3 + 3 + 1 + 1 = 8, and ten seats
 * give the same text.
 */
const EIGHT = '-20,-43.08,0 0,-43.08,0 20,-43.08,0 -20,43.08,180 0,43.08,180 20,43.08,180 -43.08,0,270 43.08,0,90';

test.each([
  [{}, '-13.33,-43.08,0 13.33,-43.08,0 -13.33,43.08,180 13.33,43.08,180'],
  [{ seats: 8 }, EIGHT],
  [{ seats: 10 }, EIGHT],
  [{ seats: 3, shape: 'cloud' }, '-13.33,-43.08,0 13.33,-43.08,0 0,43.08,180'],
  [{ width: 40, height: 120 }, '-23.08,-20,270 -23.08,20,270 23.08,-20,90 23.08,20,90'],
  [{ shape: 'round' }, '0,-43.08,0 43.08,0,90 0,43.08,180 -43.08,0,270'],
  [{ shape: 'triangle' }, '15.66,-19.04,60 25.98,23.08,180 -25.98,23.08,180 -15.66,-19.04,-60'],
  [{ shape: 'diamond', seats: 1, width: 0, height: 0 }, '0,-3.08,0'],
  [{ seats: 0 }, ''],
  [{ shape: 'hexagon', seats: -2 }, ''],
])('the seats of %j', (values, expected) => {
  const seats = seatPositions(tableBody(table(values)));
  const texts = seats.map(({ x, y, rotation }) => [x, y, rotation].map((value) => Number(value.toFixed(2))).join());
  // For an edge that runs left, atan2 gives 180 or -180 depending on the sign of a y at or near
  // zero; both mean the same direction.
  expect(texts.join(' ').replaceAll('-180', '180')).toBe(expected);
});

const TABLES = Object.entries({
  small: { posX: 500, posY: 290 },
  long: { posX: 500, posY: 400, width: 200 },
  turned: { posX: 100, posY: 400, width: 200, height: 40, rotation: 90 },
  beside: { posX: 190, posY: 400, shape: 'round' },
  stool: { posX: 900, posY: 100, width: 20, height: 20 },
  under: { posX: 800, posY: 700 },
  over: { posX: 840, posY: 700 },
}).map(([name, values]) => ({ name, ...table(values) }));

// How far a tap may miss depends on the scale: x 945 is 35 units from the edge of "stool", which
// is 35 pixels at scale 1 but 17.5 at scale 0.5. At x 820 "under" and "over" overlap, and the one
// listed later is expected.
test.each([
  [500, 290, 1, 'small'],
  [500, 340, 1, 'small'],
  [500, 350, 1, 'long'],
  [620, 290, 1, 'long'],
  [630, 400, 1, undefined],
  [130, 400, 1, 'turned'],
  [140, 400, 1, 'beside'],
  [945, 100, 1, undefined],
  [945, 100, 0.5, 'stool'],
  [820, 700, 1, 'over'],
  [780, 700, 1, 'under'],
])('a tap at %d, %d at scale %d means %s', (x, y, scale, expected) => {
  expect(tableAt(TABLES, at(x, y), scale)?.name).toBe(expected);
});
