export type Point = readonly [x: number, y: number];

/** One line without a break, as Lottie keeps it: vertices, and the handles into and out of each, relative to it. */
interface Contour {
  v: Point[];
  i: Point[];
  o: Point[];
  /** Closed. */
  c: boolean;
}

export type Outline = Contour[];

const NO_HANDLE: Point = [0, 0];
/** The length of the handles that make a quarter of a circle of radius 1. */
const ROUNDNESS = 0.5523;

const from = ([x, y]: Point, [toX, toY]: Point, share = 1): Point => [(toX - x) * share, (toY - y) * share];

function addVertex(contour: Contour, vertex: Point, handleIn = NO_HANDLE, handleOut = NO_HANDLE): void {
  contour.v.push(vertex);
  contour.i.push(handleIn);
  contour.o.push(handleOut);
}

function addCurve(contour: Contour, handleOut: Point, handleIn: Point, end: Point): void {
  contour.o[contour.o.length - 1] = handleOut;
  addVertex(contour, end, handleIn);
}

/**
 * Reads SVG path data of the commands M, L, H, V, C and Z, one set of numbers each.
 * Our own "R x y x y" is a rounded corner: it bends past the first point and ends on the second.
 */
export function path(data: string): Outline {
  const outline: Outline = [];
  for (const [, command, numbers = ''] of data.matchAll(/([a-z])([^a-z]*)/gi)) {
    const values = numbers.match(/-?[\d.]+/g)?.map(Number) ?? [];
    const value = (index: number) => values[index] ?? fail(`"${command}${numbers}" lacks a number`);
    const point = (index: number): Point => [value(2 * index), value(2 * index + 1)];
    if (command === 'M') outline.push({ v: [], i: [], o: [], c: false });
    const contour = outline.at(-1) ?? fail('A path begins with M');
    const pen = contour.v.at(-1) ?? NO_HANDLE;

    if (command === 'M' || command === 'L') addVertex(contour, point(0));
    else if (command === 'H') addVertex(contour, [value(0), pen[1]]);
    else if (command === 'V') addVertex(contour, [pen[0], value(0)]);
    else if (command === 'C') addCurve(contour, from(pen, point(0)), from(point(2), point(1)), point(2));
    else if (command === 'R')
      addCurve(contour, from(pen, point(0), ROUNDNESS), from(point(1), point(0), ROUNDNESS), point(1));
    else if (command === 'Z') contour.c = true;
    else fail(`Unknown path command "${command}"`);
  }
  return outline;
}

function fail(reason: string): never {
  throw new Error(reason);
}

/** Begins at the top and runs clockwise. */
export function ellipse([x, y]: Point, radiusX: number, radiusY = radiusX): Outline {
  const [left, right, top, bottom] = [x - radiusX, x + radiusX, y - radiusY, y + radiusY];
  return path(
    `M${x} ${top} R${right} ${top} ${right} ${y} R${right} ${bottom} ${x} ${bottom}
     R${left} ${bottom} ${left} ${y} R${left} ${top} ${x} ${top} Z`,
  );
}

export function polygon(corners: Point[]): Outline {
  const handles = () => corners.map(() => NO_HANDLE);
  return [{ v: corners, i: handles(), o: handles(), c: true }];
}

/** The point at a distance from the centre, in degrees clockwise from the right. */
export function around([x, y]: Point, distance: number, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  return [x + distance * Math.cos(angle), y + distance * Math.sin(angle)];
}
