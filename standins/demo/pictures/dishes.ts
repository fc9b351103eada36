/*
 * Draws what stands on the table: plates, bowls, drinks and packed goods. The exported functions
 * take colours, and some also foods, and return a drawing function, so nothing is painted until
 * that gets a canvas and an accent. Each drawing works from back to front, starting with cutlery
 * or a soft shadow, and later shapes hide the parts of earlier ones that should lie behind. Plates
 * and bowls leave the placing of their foods to `arrange`, whereas the pizza lays its toppings
 * over one another in the middle. Some drawings take random numbers from the canvas, so the order
 * of their calls also shapes the result.
 */
import {
  arc,
  box,
  type Canvas,
  type Color,
  darker,
  lighter,
  oval,
  type Point,
  path,
  polar,
  TURN,
  times,
} from './canvas';
import { type Food, flatbread, sauce } from './foods';

/** What stands on the table in an item's picture. `accent` is the colour of the item's category. */
export type Dish = (canvas: Canvas, accent: Color) => void;

const MIDDLE: Point = [0, 0];
const CHINA = '#fdfcf9';
const STEEL = '#f4f5f7';

function shadow(canvas: Canvas, centre: Point, radiusX: number, radiusY = radiusX): void {
  // Four faint ovals of growing size overlap, so the shadow is about 19% strong in the middle (1 -
  // 0.95 ** 4) and fades to 5% at its edge. The height grows half as fast, which keeps flat
  // shadows flat.
  for (const growth of [-2, 0, 2, 4])
    canvas.fill(oval(centre, radiusX + growth, radiusY + growth / 2), '#2a1208', 0.05);
}

function fork(canvas: Canvas): void {
  canvas.lay(box([-92, 18], 6, 74, 3), STEEL);
  canvas.lay(box([-92, -22], 16, 16, 7), STEEL);
  for (const x of [-98.4, -92, -85.6]) canvas.lay(box([x, -38], 3.2, 30, 1.6), STEEL);
}

function spoon(canvas: Canvas): void {
  canvas.lay(box([92, 18], 6, 74, 3), STEEL);
  canvas.lay(oval([92, -34], 11.5, 18), STEEL);
  canvas.fill(oval([92, -34], 8, 14), '#e1e4e9');
}

function chopsticks(canvas: Canvas): void {
  // The tilt follows from the place: 88 gives 0.06 and 99 gives 0.0875, so the two are not quite
  // parallel and stand further apart at the top.
  for (const x of [88, 99]) canvas.lay(box([x, 0], 4.5, 128, 2.2, x / 400 - 0.16), '#7a4a2b');
}

/** One food fills the middle; with more, the first moves aside and the others stand around it. */
function arrange(canvas: Canvas, [main, ...sides]: Food[], radius: number): void {
  // Without foods nothing is drawn. A main food beside others reaches 0.27 + 0.7 = 0.97 of the
  // radius to the left, so it stays within the dish.
  main?.(canvas, sides.length ? [-radius * 0.27, 2] : MIDDLE, radius * (sides.length ? 0.7 : 0.88));
  for (const [index, side] of sides.entries()) {
    // The sides fan out evenly around the direction to the right: two stand at -0.525 and 0.525,
    // three at -1.05, 0 and 1.05. Their distance and size add up to the full radius, 0.63 + 0.37.
    side(canvas, polar(MIDDLE, radius * 0.63, (index - (sides.length - 1) / 2) * 1.05), radius * 0.37);
  }
}

const plateLinedWith =
  (lining: Color) =>
  (...foods: Food[]): Dish =>
  (canvas) => {
    fork(canvas);
    spoon(canvas);
    shadow(canvas, [2, 4], 70);
    canvas.fill(oval(MIDDLE, 70), CHINA);
    canvas.fill(oval(MIDDLE, 60), darker(lining, 0.07));
    // Shifted a little to the lower right, the lining leaves the darker circle visible as a rim at
    // the upper left, which makes the plate look sunken.
    canvas.fill(oval([0.8, 1], 59), lining);
    arrange(canvas, foods, 58);
  };

export const plate = plateLinedWith('#f6f4ef');
export const leafPlate = plateLinedWith('#3f8445');

const bowlEatenWith =
  (cutlery: (canvas: Canvas) => void) =>
  (broth: Color, ...foods: Food[]): Dish =>
  (canvas, accent) => {
    cutlery(canvas);
    shadow(canvas, [3, 5], 68);
    // The accent colours the outside of the bowl, seen as a ring 5 wide around the china.
    canvas.fill(oval(MIDDLE, 68), darker(accent, 0.3));
    canvas.fill(oval(MIDDLE, 63), CHINA);
    canvas.fill(oval(MIDDLE, 57), darker(broth, 0.12));
    canvas.fill(oval([0.8, 1.2], 55.5), broth);
    arrange(canvas, foods, 53);
  };

export const bowl = bowlEatenWith(spoon);
export const noodleBowl = bowlEatenWith(chopsticks);

export const pizza =
  (base: Color, ...toppings: Food[]): Dish =>
  (canvas) => {
    shadow(canvas, [2, 4], 72);
    // The handle starts at x = 58, inside the board's radius of 72, so the board has to come after
    // it to hide the joint.
    canvas.lay(box([88, 0], 60, 22, 11), '#a9713f');
    canvas.fill(oval(MIDDLE, 72), '#a9713f');
    flatbread('#ecc07a')(canvas, MIDDLE, 65);
    // `sauce` fills about 0.85 of the radius it gets, so this layer ends near 53 and the next near
    // 46, and the crust and a ring of sauce stay visible.
    sauce(base)(canvas, MIDDLE, 62);
    sauce('#fbe3a0')(canvas, MIDDLE, 54);
    for (const topping of toppings) topping(canvas, MIDDLE, 48);
    // Each cut runs through the middle from edge to edge, so three cuts a sixth of a turn apart
    // make six slices. They come last in order to cross the toppings.
    for (const angle of times(3, (cut) => 0.3 + (cut * TURN) / 6)) {
      canvas.stroke([polar(MIDDLE, -62, angle), polar(MIDDLE, 62, angle)], 1.2, '#7a3c14', 0.4);
    }
  };

export const burger =
  (patty: Color, extra: Color = '#f9c433'): Dish =>
  (canvas) => {
    shadow(canvas, [0, 58], 66, 7);
    canvas.fill(box([0, 46], 108, 22, 10), '#d9923c');
    canvas.lay(box([0, 27], 118, 21, 10), patty);
    canvas.lay(path(-56, 13, 56, 13, 54, 19, 36, 19, 22, 33, 6, 19, -54, 19), extra);
    canvas.lay(box([0, 9], 106, 10, 5), '#e0452f');
    // The 41 points run from x = -58 to 58, as 40 * 2.9 = 116, and the sine makes the leaf's edge
    // wavy.
    const frill = times<Point>(41, (step) => [step * 2.9 - 58, 1 + 2.6 * Math.sin(step * 1.1)]);
    canvas.stroke(frill, 7, '#67ad3e');
    canvas.lay(
      arc(MIDDLE, 56, TURN / 2, TURN).map(([x, y]) => [x, y * 0.88 - 3]),
      '#e6a249',
    );
    canvas.stroke(arc([0, 2], 45, 3.7, 4.3), 4, '#f5c783');
    for (const seed of path(-20, -22, -4, -38, 14, -32, 2, -20, 30, -20, 18, -13, -32, -12, -14, -11)) {
      canvas.fill(oval(seed, 3, 1.6, canvas.random(-0.8, 0.8)), '#fdf1d6');
    }
  };

export const cake =
  (sponge: Color, cream: Color, top: Color, fruit: Color = '#d6283c'): Dish =>
  (canvas) => {
    shadow(canvas, [0, 48], 80, 15);
    canvas.fill(oval([0, 42], 82, 19), CHINA);
    canvas.fill(oval([0, 42], 66, 13), '#f0ede6');
    // The edges drop by 8 from left to right, and the sponge and the cream share this slant, so
    // the stripes run parallel to the cake's edge.
    const layer = (from: number, to: number) => path(-54, from - 4, 52, from + 4, 52, to + 4, -54, to - 4);
    canvas.lay(layer(-10, 44), sponge);
    for (const from of [4, 23]) canvas.fill(layer(from, from + 7), cream);
    canvas.fill(layer(-10, -5), darker(top, 0.12));
    // The first and last points are the upper corners of the sponge, -10 - 4 = -14 and -10 + 4 =
    // -6. Moving the sponge means moving them too.
    canvas.fill(path(-54, -14, 26, -42, 42, -33, 50, -21, 52, -6), top);
    canvas.lay(oval([24, -27], 13, 7), '#fffaf0');
    canvas.lay(oval([24, -37], 8), fruit);
    canvas.fill(oval([21, -40], 2), '#ffffff', 0.6);
  };

/** A hot drink from above, with a heart in its foam if it has any. */
export const cup =
  (drink: Color, foam?: Color): Dish =>
  (canvas, accent) => {
    shadow(canvas, [2, 4], 66);
    canvas.fill(oval(MIDDLE, 66), accent);
    canvas.fill(oval(MIDDLE, 55), darker(accent, 0.1));
    canvas.lay(box([54, 16], 34, 14, 7, 0.3), CHINA);
    // The cup's shadow and body follow the handle, so that they cover its inner end.
    shadow(canvas, [2, 3], 46);
    canvas.fill(oval(MIDDLE, 46), CHINA);
    canvas.fill(oval(MIDDLE, 39), darker(drink, 0.25));
    canvas.fill(oval([0.5, 0.8], 36.5), drink);
    canvas.lay(box([-88, 18], 5, 60, 2.5), STEEL);
    canvas.lay(oval([-88, -22], 9, 14), STEEL);
    if (!foam) return canvas.stroke(arc(MIDDLE, 28, 3.4, 4.5), 3.5, lighter(drink, 0.35), 0.8);
    const heart = (size: number) =>
      times<Point>(48, (step) => {
        const t = (step * TURN) / 48;
        const rise = 13 * Math.cos(t) - 5 * Math.cos(2 * t) - 2 * Math.cos(3 * t) - Math.cos(4 * t);
        // The rise is negated because y points down. At half a turn it is -17, so the heart of
        // size 1.55 has its tip at 26.35 - 1 = 25.35, inside the drink's radius of 36.5.
        return [size * 16 * Math.sin(t) ** 3, -size * rise - 1];
      });
    canvas.fill(heart(1.55), foam);
    // The half-clear drink between two hearts of foam leaves a thin line inside the outer one.
    canvas.fill(heart(1.1), drink, 0.55);
    canvas.fill(heart(0.88), foam);
  };

/** An iced drink whose colour runs from `bottom` to `top`, with a slice of fruit on the rim. */
export const glass =
  (bottom: Color, top: Color = lighter(bottom, 0.2), fruit?: Color): Dish =>
  (canvas, accent) => {
    const part = (from: number, to: number, inset: number) => {
      // The glass narrows downwards: its half width is 33.36 at y = -48 and 25.52 at y = 64. The
      // inset keeps the drink off the wall.
      const half = (y: number) => 30 - y * 0.07 - inset;
      return path(-half(from), from, half(from), from, half(to), to, -half(to), to);
    };
    shadow(canvas, [4, 64], 36, 5);
    if (fruit) {
      canvas.fill(oval([-33, -46], 18), fruit);
      canvas.fill(oval([-33, -46], 15), lighter(fruit, 0.55));
      for (const step of times(4, (index) => (index * TURN) / 8)) {
        canvas.stroke([polar([-33, -46], -14, step), polar([-33, -46], 14, step)], 1.2, '#ffffff');
      }
    }
    canvas.fill(part(-48, 64, 0), '#ffffff', 0.65);
    // The straw goes in before the drink, which then hides the part below the surface.
    canvas.stroke(path(6, 20, 22, -70), 5.5, darker(accent, 0.15));
    canvas.fill(part(-36, 56, 3.5), bottom);
    // All twelve layers start at the surface, but each ends 4 lower than the one before. Near the
    // top they add up to about 93% of `top` (1 - 0.8 ** 12), and below y = 30 there is only
    // `bottom`.
    for (let depth = 0; depth < 12; depth++) canvas.fill(part(-36, -14 + depth * 4, 3.5), top, 0.2);
    for (const at of path(-12, -22, 11, -16, -5, 2)) {
      canvas.fill(box(at, 18, 18, 4, canvas.random(-0.5, 0.5)), '#ffffff', 0.38);
    }
    canvas.stroke(path(-24, -30, -19, 46), 3, '#ffffff', 0.4);
  };

export const beer =
  (color: Color): Dish =>
  (canvas) => {
    shadow(canvas, [4, 64], 42, 5);
    canvas.stroke(arc([34, 12], 24, -1.4, 1.4), 9, '#ffffff', 0.75);
    canvas.fill(box([0, 12], 72, 104, 9), '#ffffff', 0.75);
    canvas.fill(box([0, 8], 63, 94, 6), color);
    for (const x of [-19, 0, 19]) canvas.fill(box([x, 14], 8, 62, 4), lighter(color, 0.3), 0.6);
    for (const at of path(-27, -40, -11, -48, 8, -47, 26, -40, 0, -36, -14, -33)) canvas.fill(oval(at, 14), '#fffaf0');
  };

export const wine =
  (color: Color): Dish =>
  (canvas) => {
    shadow(canvas, [3, 66], 28, 4);
    canvas.fill(oval([0, 63], 27, 4.5), '#ffffff', 0.8);
    canvas.fill(box([0, 38], 5, 48, 2), '#ffffff', 0.8);
    // The arc runs from the right through the bottom to the left, and the two rim points then
    // close the outline across the top.
    canvas.fill([...arc([0, -20], 35, -0.2, TURN / 2 + 0.2), ...path(-26, -66, 26, -66)], '#ffffff', 0.7);
    canvas.fill(arc([0, -20], 31.5, -0.2, TURN / 2 + 0.2), color);
    // The oval lies where the arc of the wine ends, near y = -26, and so turns its straight upper
    // edge into a surface.
    canvas.fill(oval([0, -26], 31, 4), lighter(color, 0.2));
    canvas.stroke(arc([0, -20], 25, 2.1, 2.9), 3, '#ffffff', 0.45);
  };

/** The restaurant's lime, as on all its labels. */
function label(canvas: Canvas, y: number, width: number): void {
  canvas.fill(box([0, y], width, 38, 2), '#fdf8ec');
  canvas.fill(oval([0, y - 5], 9), '#6aa832');
  canvas.fill(oval([0, y - 5], 6.5), '#c5e07e');
  canvas.fill(box([0, y + 10], 24, 3, 1.5), '#5a4632');
}

export const bottle =
  (color: Color, cap: Color): Dish =>
  (canvas) => {
    shadow(canvas, [4, 68], 26, 4);
    // The shoulders reach down to y = -12 and the body starts at -20, so the two overlap without a
    // gap.
    canvas.fill(path(-7, -62, 7, -62, 9, -36, 20, -12, -20, -12, -9, -36), color);
    canvas.fill(box([0, 24], 42, 88, 10), color);
    canvas.fill(box([0, -64], 17, 11, 3), cap);
    canvas.stroke(path(-4, -38, -13, -14, -14, 0), 3, '#ffffff', 0.35);
    label(canvas, 28, 42);
  };

export const jar =
  (color: Color): Dish =>
  (canvas) => {
    shadow(canvas, [4, 56], 46, 5);
    canvas.fill(box([0, 8], 84, 96, 16), '#ffffff', 0.7);
    canvas.fill(box([0, 11], 77, 82, 13), color);
    canvas.lay(box([0, -44], 74, 16, 4), '#d7ab4a');
    canvas.stroke(path(-30, -18, -30, 40), 3, '#ffffff', 0.3);
    label(canvas, 13, 50);
  };

export const bag =
  (color: Color): Dish =>
  (canvas) => {
    shadow(canvas, [4, 62], 48, 5);
    canvas.fill(path(-36, -58, 36, -58, 43, 62, -43, 62), color);
    canvas.fill(path(28, -44, 37, -44, 43, 62, 31, 62), darker(color, 0.15));
    canvas.lay(box([0, -52], 76, 15, 2), darker(color, 0.2));
    label(canvas, 10, 50);
  };
