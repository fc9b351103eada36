/*
 * Builds foods as functions that paint around a given centre, with the radius as a guide to their
 * extent. Most are made either by `pieces`, which scatters things of a fixed size and changes
 * their number with the room, or by `row`, which sets a fixed number side by side and lets them
 * grow with the radius. Colours are chosen when a food is made, while places, angles and tints are
 * drawn from the canvas's random numbers each time it is painted. The order of those calls is
 * therefore part of the result, even where a piece ignores its angle.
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
  placed,
  polar,
  TURN,
  times,
} from './canvas';

/** Something to eat, seen from above, that draws itself within a circle. */
export type Food = (canvas: Canvas, centre: Point, radius: number) => void;

/**
 * In radians. Turning by this much from one place to the next keeps the places from lining up in
 * spokes.
 */
const GOLDEN_ANGLE = 2.399963;

/** A circle with an uneven edge. */
function blob(canvas: Canvas, centre: Point, radius: number, unevenness = 0.07): Point[] {
  const [first, second] = [canvas.random(0, TURN), canvas.random(0, TURN)];
  return times(40, (step) => {
    const angle = (step * TURN) / 40;
    // Whole numbers of waves, 3 and 5, make the edge meet itself after a full turn. The weights
    // add up to 1, so the radius strays by no more than `unevenness`.
    const bulge = Math.sin(3 * angle + first) * 0.6 + Math.sin(5 * angle + second) * 0.4;
    return polar(centre, radius * (1 + unevenness * bulge), angle);
  });
}

/** Places spread evenly over a circle, the middle last so that it lies on top. */
function spread(canvas: Canvas, centre: Point, radius: number, count: number): Point[] {
  const start = canvas.random(0, TURN);
  // The square root gives each place the same area. Of four places, the first lies at 0.94 of the
  // radius and the last at 0.35, where plain steps would crowd the middle.
  return times(count, (index) =>
    polar(centre, radius * Math.sqrt((count - index - 0.5) / count), start + index * GOLDEN_ANGLE),
  );
}

/** A food made of like pieces of about this size, as many as the room allows. */
function pieces(size: number, density: number, draw: (canvas: Canvas, at: Point, angle: number) => void): Food {
  return (canvas, centre, radius) => {
    // Berries have size 4 and density 0.13, so a radius of 48 gives 0.13 * 144 = 18.72, hence 19
    // pieces. Even the smallest room gets two.
    const count = Math.max(2, Math.round(density * (radius / size) ** 2));
    // The places are centres, so the circle is made smaller by 0.6 of a piece to limit how far the
    // outer ones stick out.
    for (const at of spread(canvas, centre, radius - size * 0.6, count)) draw(canvas, at, canvas.random(0, TURN));
  };
}

/** Like things side by side at a slant. */
function row(count: number, draw: (canvas: Canvas, at: Point, angle: number, radius: number) => void): Food {
  return (canvas, centre, radius) => {
    const angle = canvas.random(-0.9, -0.5);
    const gap = (radius * 1.55) / count;
    for (let index = 0; index < count; index++) {
      // The things lie along `angle` and are lined up a quarter turn from it. Subtracting half of
      // `count - 1` centres them: five stand at -2 to 2 gaps.
      draw(canvas, polar(centre, (index - (count - 1) / 2) * gap, angle + TURN / 4), angle, radius);
    }
  };
}

/** The first food with the others on top of it. */
export const topped =
  (base: Food, ...toppings: Food[]): Food =>
  (canvas, centre, radius) => {
    base(canvas, centre, radius);
    // The smaller radius leaves a border of the base visible.
    for (const topping of toppings) topping(canvas, centre, radius * 0.8);
  };

export const sprinkles = (color: Color) =>
  pieces(2, 0.04, (canvas, at, angle) => canvas.lay(box(at, 4.5, 2.6, 1.2, angle), color));

export const berries = (color: Color) =>
  pieces(4, 0.13, (canvas, at) => {
    canvas.lay(oval(at, 3.8), color);
    // An angle of 4 points to the upper left. Highlights here use it or arcs around it, which fits
    // the shadows that `lay` casts to the lower right.
    canvas.fill(oval(polar(at, 1.6, 4), 1.1), '#ffffff', 0.5);
  });

export const chunks = (color: Color, density = 0.9) =>
  pieces(8, density, (canvas, at, angle) => {
    canvas.lay(box(at, 16, 13, 4.5, angle), darker(color, canvas.random(0, 0.2)));
    canvas.fill(box(polar(at, 1.6, 4), 9, 6, 3, angle), lighter(color), 0.6);
  });

export const leaves = (color: Color = '#58a03c', density = 1.3) =>
  pieces(9, density, (canvas, at, angle) => {
    const outline = path(-11, 0, -7, -4.5, 0, -6, 6, -4, 11, 0, 6, 4, 0, 6, -7, 4.5);
    canvas.lay(placed(outline, at, angle), lighter(color, canvas.random(0, 0.25)));
    // The vein is placed with the same point and angle as the outline, so it stays on its leaf.
    canvas.stroke(placed(path(-8, 0, 7, 0), at, angle), 0.9, lighter(color, 0.5));
  });

/** Round slices: cucumber, tomato, lime, sausage. */
export const rounds = (rim: Color, flesh: Color, density = 0.45) =>
  pieces(9, density, (canvas, at, angle) => {
    canvas.lay(oval(at, 9), rim);
    canvas.fill(oval(at, 7.4), flesh);
    for (const seed of times(5, (index) => polar(at, 3.8, angle + (index * TURN) / 5))) {
      canvas.fill(oval(seed, 1.2), lighter(flesh, 0.55));
    }
  });

/**
 * A quarter of the random angle, less 1.4, keeps the sticks between -1.4 and 0.17, so they lie
 * roughly the same way.
 */
export const sticks = (color: Color) =>
  pieces(11, 2.6, (canvas, at, angle) =>
    canvas.lay(box(at, 28, 5.5, 1.5, angle / 4 - 1.4), lighter(color, canvas.random(0, 0.3))),
  );

export const rings = (color: Color) =>
  pieces(12, 0.9, (canvas, at) => {
    // A stroke runs out along one side and back along the other, so the windings cancel in the
    // middle and the hole stays open.
    canvas.stroke(arc(at, 9, 0, TURN), 8, darker(color));
    canvas.stroke(arc(at, 9, 0, TURN), 5.5, color);
  });

export const prawns = pieces(11, 0.36, (canvas, at, angle) => {
  // The tail sits just past the end of the body's arc, 4.3 against 3.9, and goes first so that the
  // body covers the joint.
  canvas.lay(oval(polar(at, 8, angle + 4.3), 4.5, 3, angle), '#d9482b');
  canvas.stroke(arc(at, 7, angle, angle + 3.9), 8.5, '#e2653a');
  canvas.stroke(arc(at, 6.6, angle, angle + 3.9), 5.5, '#fba47a');
  for (const turn of [0.6, 1.5, 2.4, 3.3]) {
    canvas.stroke([polar(at, 4.5, angle + turn), polar(at, 9.5, angle + turn)], 1.2, '#ffe6d6');
  }
});

export const dumplings = (color: Color) =>
  pieces(17, 0.62, (canvas, at, angle) => {
    canvas.lay(blob(canvas, at, 14.5, 0.03), color);
    for (const pleat of times(7, (index) => angle + (index * TURN) / 7)) {
      // The angle grows by 0.25 and then 0.05 on the way out, which bends each pleat into a swirl.
      canvas.stroke([polar(at, 3, pleat), polar(at, 7, pleat + 0.25), polar(at, 11, pleat + 0.3)], 1.1, darker(color));
    }
  });

export const wings = (color: Color) =>
  pieces(16, 0.6, (canvas, at, angle) => {
    // The bone starts at the middle of the piece, and the meat laid afterwards hides that end.
    canvas.stroke([at, polar(at, 19, angle)], 4.5, '#e9d5ae');
    canvas.lay(oval(polar(at, 19, angle), 2.8, 4.2, angle), '#f6e9cf');
    canvas.lay(oval(polar(at, -2, angle), 14, 10, angle), color);
    canvas.fill(oval(polar(at, -4, angle + 0.5), 7, 4, angle), lighter(color), 0.7);
  });

export const sauce =
  (color: Color): Food =>
  (canvas, centre, radius) => {
    canvas.lay(blob(canvas, centre, radius * 0.85), color);
    canvas.stroke(arc(centre, radius * 0.5, 3.4, 4.6), 2.2, lighter(color, 0.4), 0.8);
  };

/** A sauce in a little dish of its own. */
export const dip =
  (color: Color): Food =>
  (canvas, centre, radius) => {
    canvas.lay(oval(centre, radius * 0.9), '#f1ede6');
    canvas.fill(oval(centre, radius * 0.72), color);
    canvas.stroke(arc(centre, radius * 0.45, 3.4, 4.6), 2, lighter(color, 0.4), 0.8);
  };

export const rice =
  (color: Color = '#f7f0de'): Food =>
  (canvas, centre, radius) => {
    canvas.lay(blob(canvas, centre, radius * 0.95, 0.03), darker(color, 0.1));
    // The grains go over a darker heap that shows through the gaps. Their number grows with the
    // square of the radius: a food alone on a plate has a radius of about 51 and gets 392 grains,
    // each a fill of its own.
    pieces(3, 1.5, (_, at, angle) => canvas.fill(oval(at, 3, 1.4, angle), lighter(color, canvas.random(0, 0.45))))(
      canvas,
      centre,
      radius * 0.95,
    );
  };

export const noodles =
  (color: Color, width = 2.6): Food =>
  (canvas, centre, radius) => {
    canvas.lay(blob(canvas, centre, radius * 0.88), darker(color, 0.25));
    // Wider noodles get fewer strands: a radius of 40 gives 40 at width 2.6 and 20 at 5.2. Places
    // within 0.55 and arcs of at most 0.45 keep the strands' middle lines inside the radius.
    for (const at of spread(canvas, centre, radius * 0.55, Math.round((radius * 2.6) / width))) {
      const from = canvas.random(0, TURN);
      const strand = arc(at, radius * canvas.random(0.25, 0.45), from, from + 3.2);
      // The darker stroke is 0.6 wider on each side, so strands stay distinct where they cross.
      canvas.stroke(strand, width + 1.2, darker(color, 0.22));
      canvas.stroke(strand, width, lighter(color, canvas.random(0, 0.2)));
    }
  };

export const friedEgg: Food = (canvas, centre, room) => {
  // The cap keeps an egg at its usual size however large its room is.
  const radius = Math.min(room, 22);
  canvas.lay(blob(canvas, centre, radius, 0.09), '#e9c58a');
  canvas.fill(blob(canvas, centre, radius * 0.92, 0.07), '#fffdf7');
  canvas.lay(oval(centre, radius * 0.42), '#f9ae1b');
  canvas.fill(oval(polar(centre, radius * 0.17, 4), radius * 0.1), '#ffffff', 0.6);
};

export const boiledEggs = pieces(13, 0.3, (canvas, at, angle) => {
  canvas.lay(oval(at, 12, 9, angle), '#fffdf7');
  canvas.fill(oval(polar(at, 1.5, angle), 5.4), '#f7a91e');
});

/** Carved meat with its skin on. */
export const slices = (skin: Color, flesh: Color) =>
  row(5, (canvas, at, angle, radius) => {
    // Slices are 0.36 of the radius thick but only 0.31 apart, so each overlaps the one before.
    // The skin lies towards the earlier slice, which leaves a strip of flesh visible on the other
    // side.
    canvas.lay(box(at, radius * 1.4, radius * 0.36, radius * 0.14, angle), flesh);
    canvas.fill(
      box(polar(at, radius * 0.07, angle - TURN / 4), radius * 1.4, radius * 0.22, radius * 0.1, angle),
      skin,
    );
  });

export const rolls = (color: Color) =>
  row(3, (canvas, at, angle, radius) => {
    canvas.lay(box(at, radius * 1.5, radius * 0.44, radius * 0.2, angle), color);
    canvas.fill(box(polar(at, radius * 0.08, angle - TURN / 4), radius * 1.15, 3, 1.5, angle), lighter(color, 0.35));
  });

export const skewers = (color: Color) =>
  row(4, (canvas, at, angle, radius) => {
    // The stick reaches 1.45 of the radius to the lower left, beyond the food's circle, as a
    // handle. The pieces then cover its middle.
    canvas.stroke([polar(at, -radius * 1.45, angle), polar(at, radius * 0.95, angle)], 2, '#cfa768');
    for (const along of [-0.55, -0.15, 0.25, 0.65]) {
      const piece = polar(at, along * radius, angle);
      canvas.lay(box(piece, radius * 0.42, radius * 0.3, 4, angle + canvas.random(-0.2, 0.2)), color);
      canvas.stroke(placed(path(-1, -3, 1, 3), piece, angle), 2.4, darker(color, 0.55), 0.8);
    }
  });

/** A piece of meat or fish with the marks of the grill. */
export const grilled =
  (color: Color): Food =>
  (canvas, centre, radius) => {
    canvas.lay(box(centre, radius * 1.95, radius * 1.3, radius * 0.55, -0.9), darker(color));
    canvas.fill(box(polar(centre, 1.5, 4), radius * 1.8, radius * 1.14, radius * 0.5, -0.9), color);
    for (const along of [-0.54, -0.18, 0.18, 0.54]) {
      // The marks share the fixed slant of the meat and are spaced along its length, so changing
      // one -0.9 means changing them all.
      const mark = placed(path(-3, -radius * 0.36, 3, radius * 0.36), polar(centre, along * radius, -0.9), -0.9);
      canvas.stroke(mark, 3, darker(color, 0.55), 0.85);
    }
  };

export const toast =
  (spreadColor: Color): Food =>
  (canvas, centre, radius) => {
    // The two slices are shifted and tilted in opposite directions, and the second partly covers
    // the first.
    for (const side of [-1, 1]) {
      const [at, angle] = [polar(centre, side * radius * 0.26, 1.1), side * 0.22];
      canvas.lay(box(at, radius * 1.25, radius * 1.25, radius * 0.22, angle), '#b9772f');
      canvas.fill(box(at, radius * 1.1, radius * 1.1, radius * 0.17, angle), '#f0cd8c');
      canvas.fill(blob(canvas, at, radius * 0.45), spreadColor);
    }
  };

export const flatbread =
  (color: Color): Food =>
  (canvas, centre, radius) => {
    canvas.lay(blob(canvas, centre, radius, 0.03), darker(color, 0.12));
    canvas.fill(blob(canvas, centre, radius * 0.9, 0.03), color);
    for (const at of spread(canvas, centre, radius * 0.75, 14)) {
      canvas.fill(blob(canvas, at, canvas.random(2, 4.5), 0.25), darker(color, 0.35), 0.45);
    }
  };

export const scoops = (...colors: Color[]): Food => {
  return (canvas, centre, radius) => {
    for (const [index, color] of colors.entries()) {
      // Several scoops stand evenly around the centre and reach 0.42 + 0.52 = 0.94 of the radius,
      // while a single one sits in the middle at 0.8. Without colours nothing is drawn.
      const at = polar(centre, colors.length > 1 ? radius * 0.42 : 0, 0.6 + (index * TURN) / colors.length);
      const size = radius * (colors.length > 1 ? 0.52 : 0.8);
      canvas.lay(blob(canvas, at, size, 0.04), darker(color, 0.08));
      canvas.fill(oval(polar(at, size * 0.1, 4), size * 0.8), color);
      canvas.stroke(arc(at, size * 0.55, 3.3, 4.7), 2.5, lighter(color, 0.5));
    }
  };
};
