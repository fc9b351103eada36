/*
 * Turns point outlines into a picture of 320 by 160 pixels, blending each shape over what is
 * already there, so the order of calls decides what lies on top. The free functions build or move
 * outlines around an origin, which the canvas shifts to its middle, with x to the right and y
 * downwards. Lines and laid shapes both end in `fill`, which asks `cover` how much of each pixel
 * in a row is inside and then mixes the colour in. The pixels and the random seed last as long as
 * the canvas, while `coverage` holds one row at a time.
 */
import { encode } from 'fast-png';

export type Point = [x: number, y: number];
/** "#rrggbb". */
export type Color = string;

export const TURN = Math.PI * 2;
const WIDTH = 320;
const HEIGHT = 160;
const SAMPLES_PER_ROW = 4;

const channels = (color: Color) => [1, 3, 5].map((at) => Number.parseInt(color.slice(at, at + 2), 16));

function mix(from: Color, to: Color, share: number): Color {
  const target = channels(to);
  // A share of 0 keeps `from` and 1 gives `to`: black moved 0.25 towards white has 63.75 in each
  // channel, rounded to 64, hence "#404040".
  const mixed = channels(from).map((value, index) => Math.round(value + ((target[index] ?? 0) - value) * share));
  // The padding keeps two digits for each channel, because `channels` cuts the string at fixed
  // places.
  return `#${mixed.map((value) => value.toString(16).padStart(2, '0')).join('')}`;
}

export const lighter = (color: Color, share = 0.25) => mix(color, '#ffffff', share);
export const darker = (color: Color, share = 0.2) => mix(color, '#2a1208', share);

export function times<Entry>(count: number, make: (index: number) => Entry): Entry[] {
  return Array.from({ length: count }, (_, index) => make(index));
}

export function polar([x, y]: Point, distance: number, angle: number): Point {
  // As y points down, a growing angle turns clockwise on the screen, and a negative distance lands
  // on the opposite side.
  return [x + distance * Math.cos(angle), y + distance * Math.sin(angle)];
}

/** Points given around the origin, turned and moved to their place. */
export function placed(points: Point[], [x, y]: Point, angle = 0): Point[] {
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return points.map(([dx, dy]) => [x + dx * cos - dy * sin, y + dx * sin + dy * cos]);
}

/** Points from a flat list x, y, x, y, … */
export function path(...numbers: number[]): Point[] {
  return times(numbers.length / 2, (index) => [numbers[index * 2] ?? 0, numbers[index * 2 + 1] ?? 0]);
}

export function arc(centre: Point, radius: number, from: number, to: number): Point[] {
  return times(17, (step) => polar(centre, radius, from + ((to - from) * step) / 16));
}

export function oval(centre: Point, radiusX: number, radiusY = radiusX, angle = 0): Point[] {
  const corners = Math.ceil(10 + Math.max(radiusX, radiusY));
  const outline = times<Point>(corners, (step) => [
    radiusX * Math.cos((step * TURN) / corners),
    radiusY * Math.sin((step * TURN) / corners),
  ]);
  return placed(outline, centre, angle);
}

/** A rectangle with round corners. */
export function box(centre: Point, width: number, height: number, radius: number, angle = 0): Point[] {
  const [x, y] = [width / 2 - radius, height / 2 - radius];
  // The corner centres run from bottom right over bottom left and top left to top right, in step
  // with the quarter turns, so the four arcs join into one outline.
  const outline = path(x, y, -x, y, -x, -y, x, -y).flatMap((corner, quarter) =>
    times(7, (step) => polar(corner, radius, ((quarter + step / 6) * TURN) / 4)),
  );
  return placed(outline, centre, angle);
}

/** Where the outline crosses a horizontal line, from left to right, and in which direction. */
function crossings(outline: Point[], y: number): { x: number; turn: number }[] {
  const found = [];
  let [fromX, fromY] = outline.at(-1) ?? [0, 0];
  for (const [toX, toY] of outline) {
    // An edge counts when just one of its ends is at or above the line. Level edges drop out, so
    // the division below is never by zero, and an outline passing through a corner on the line
    // crosses it once.
    if (fromY <= y !== toY <= y) {
      found.push({ x: fromX + ((y - fromY) * (toX - fromX)) / (toY - fromY), turn: toY > fromY ? 1 : -1 });
    }
    [fromX, fromY] = [toX, toY];
  }
  return found.sort((a, b) => a.x - b.x);
}

/** A picture the shape of a menu tile, with the origin in its middle, that fills outlines with smooth edges. */
export class Canvas {
  private readonly pixels = new Uint8ClampedArray(WIDTH * HEIGHT * 3);
  private readonly coverage = new Float32Array(WIDTH);

  constructor(private seed: number) {}

  /** The same seed gives the same numbers, and so the same picture. */
  random(from = 0, to = 1): number {
    // Each call moves the seed on, so one call more or less changes the random numbers of whatever
    // is drawn after it.
    this.seed = (Math.imul(this.seed, 1_664_525) + 1_013_904_223) >>> 0;
    return from + ((to - from) * this.seed) / 2 ** 32;
  }

  fill(shape: Point[], color: Color, opacity = 1): void {
    const outline = placed(shape, [WIDTH / 2, HEIGHT / 2]);
    const [xs, ys] = [outline.map(([x]) => x), outline.map(([, y]) => y)];
    // Clipping to the picture lets shapes reach past its edges. An empty shape gets infinite
    // bounds the wrong way round, so the loops do not run.
    const [left, right] = [Math.max(0, Math.floor(Math.min(...xs))), Math.min(WIDTH, Math.max(...xs))];
    const [top, bottom] = [Math.max(0, Math.floor(Math.min(...ys))), Math.min(HEIGHT, Math.max(...ys))];
    const paint = channels(color);
    for (let row = top; row < bottom; row++) {
      this.cover(outline, row);
      for (let column = left; column < right; column++) {
        const share = (this.coverage[column] ?? 0) * opacity;
        for (let channel = 0; share > 0 && channel < 3; channel++) {
          const at = (row * WIDTH + column) * 3 + channel;
          const below = this.pixels[at] ?? 0;
          this.pixels[at] = below + ((paint[channel] ?? 0) - below) * share;
        }
      }
    }
  }

  /** A line with round ends. */
  stroke(line: Point[], width: number, color: Color, opacity = 1): void {
    const side = (points: Point[]) =>
      points.flatMap((point, index) => {
        const [[fromX, fromY], [toX, toY]] = [points[index - 1] ?? point, points[index + 1] ?? point];
        const outward = Math.atan2(toY - fromY, toX - fromX) - TURN / 4;
        // The last point gets six steps of 30 degrees, from 0 to 150. The other side begins at
        // 180, which completes the half circle.
        const steps = index === points.length - 1 ? 6 : 1;
        return times(steps, (step) => polar(point, width / 2, outward + (step * TURN) / 12));
      });
    this.fill([...side(line), ...side(line.toReversed())], color, opacity);
  }

  /** Fills a shape that lies on something else, and so casts a small shadow. */
  lay(shape: Point[], color: Color): void {
    this.fill(placed(shape, [0.8, 1.4]), '#2a1208', 0.2);
    this.fill(shape, color);
  }

  toPng(): Uint8Array {
    return encode({ width: WIDTH, height: HEIGHT, channels: 3, data: this.pixels });
  }

  private cover(outline: Point[], row: number): void {
    this.coverage.fill(0);
    for (let sample = 0; sample < SAMPLES_PER_ROW; sample++) {
      let [winding, from] = [0, 0];
      for (const { x, turn } of crossings(outline, row + (sample + 0.5) / SAMPLES_PER_ROW)) {
        // A span from 2.25 to 4.5 covers 0.75, 1 and 0.5 of columns 2, 3 and 4, and adds a quarter
        // of that for each sample line. Where the winding is 0, the span is outside or a hole and
        // adds nothing.
        for (let column = Math.max(0, Math.floor(from)); winding !== 0 && column < Math.min(x, WIDTH); column++) {
          const inside = Math.min(x, column + 1) - Math.max(from, column);
          this.coverage[column] = (this.coverage[column] ?? 0) + inside / SAMPLES_PER_ROW;
        }
        [winding, from] = [winding + turn, x];
      }
    }
  }
}
