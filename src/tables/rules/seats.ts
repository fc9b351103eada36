import { sumBy } from '@/core/numbers';
import type { Point } from './canvasView';
import { edgesOf, radians, type TableBody } from './tableShapes';

/** From the outline to a seat's centre: seats are pushed in, and show about two thirds. */
const SEAT_OFFSET = 3.08;
const SEAT_PITCH = 22;

/** Relative to the table's centre. Rotation 0 is above the table, 90 to its right. */
interface Seat extends Point {
  rotation: number;
}

const times = (count: number) => Array.from({ length: Math.max(0, count) }, (_, index) => index);

function seatAt({ x, y }: Point, rotation: number): Seat {
  const outward = radians(rotation - 90);
  return { x: x + Math.cos(outward) * SEAT_OFFSET, y: y + Math.sin(outward) * SEAT_OFFSET, rotation };
}

function roundSeatPositions({ width, height, seats }: TableBody): Seat[] {
  return times(seats).map((index) => {
    const rotation = (index / seats) * 360;
    const angle = radians(rotation - 90);
    return seatAt({ x: (Math.cos(angle) * width) / 2, y: (Math.sin(angle) * height) / 2 }, rotation);
  });
}

/** Evenly along the outline, half a step from the first corner. */
function polygonSeatPositions(body: TableBody): Seat[] {
  const edges = edgesOf(body);
  const perimeter = sumBy(edges, ({ length }) => length);
  return times(body.seats).flatMap((index) => {
    let way = ((index + 0.5) / body.seats) * perimeter;
    for (const { start, along, length } of edges) {
      if (way <= length) {
        const share = way / (length || 1);
        const rotation = (Math.atan2(along.y, along.x) * 180) / Math.PI;
        return seatAt({ x: start.x + share * along.x, y: start.y + share * along.y }, rotation);
      }
      way -= length;
    }
    return [];
  });
}

/** The long sides fill first, then each short side takes one. Seats beyond that are not drawn. */
function rectSeatPositions({ width, height, seats }: TableBody): Seat[] {
  const perSide = Math.max(1, Math.floor(Math.max(width, height) / SEAT_PITCH));
  const first = Math.min(Math.ceil(seats / 2), perSide);
  const second = Math.min(seats - first, perSide);
  const rest = seats - first - second;
  const counts = [first, second, Math.min(rest, 1), Math.min(rest - 1, 1)];

  const top = (share: number) => seatAt({ x: share * width, y: -height / 2 }, 0);
  const bottom = (share: number) => seatAt({ x: share * width, y: height / 2 }, 180);
  const left = (share: number) => seatAt({ x: -width / 2, y: share * height }, 270);
  const right = (share: number) => seatAt({ x: width / 2, y: share * height }, 90);
  const sides = width >= height ? [top, bottom, left, right] : [left, right, top, bottom];
  return sides.flatMap((seatOn, side) => {
    const count = counts[side] ?? 0;
    return times(count).map((index) => seatOn((index + 1) / (count + 1) - 0.5));
  });
}

const SEATINGS = { rect: rectSeatPositions, round: roundSeatPositions, polygon: polygonSeatPositions };

export const seatPositions = (body: TableBody): Seat[] => SEATINGS[body.shape](body);
