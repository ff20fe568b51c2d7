/*
 * Builds decorative wall and roof pieces as flat lists of coloured geometries, which a caller
 * places and joins to its own list. Larger pieces are put together from smaller ones made around
 * their own origin and then moved: the crest and the hanging sign share one emblem, the banner and
 * the yard pole share the forked cloth ends, and the timber walls and the dormer share one window.
 * Sizes come in as arguments, and small fixed depths along x layer the details so that they stand
 * in front of what they decorate. Where a `dark` flag is taken, it changes the metal or trim and,
 * on the crest, adds a crown. Nothing is kept between calls.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { swordParts } from './arms';
import {
  GUILD_CREAM,
  GUILD_DOOR,
  GUILD_GLASS,
  GUILD_GOLD,
  GUILD_PLASTER,
  GUILD_PLINTH,
  GUILD_SANDSTONE,
  GUILD_TIMBER,
  GUILD_TRIM,
} from './guildcolors';
import { BRASS_COLOR, GOLD_COLOR, IRON_COLOR, jitterColor, shadeColor, TIMBER_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { roofFinial } from './kit/roofs';
import { archRing, halfDisc, type Outline, prismPart } from './kit/solids';

/** The guild's signs, banners, windows and timber walls. Pieces for a wall face +x. */

const { CLOTH, GLASS, LOG, PLANK, PLASTER, SLATE, STONE } = DETAIL_MAT;

// Signs of the discipline

function guildShieldOutline(w: number, h: number): Outline {
  // Samples a quadratic curve from the shield's shoulder at (w/2, -0.02h) down to its tip at (0,
  // -0.58h). At t = 1/3 it gives about (0.44w, -0.23h). With the flat top at 0.42h the whole
  // shield is h high, but its origin lies above the middle.
  const side = [0, 1 / 3, 2 / 3, 1].map((t): [number, number] => [
    (w / 2) * (1 - t * t),
    -h * (0.02 * (1 - t) ** 2 + 0.696 * t * (1 - t) + 0.58 * t * t),
  ]);
  // Leaves out the tip, which is already the last point of `side`, so that the outline has no
  // doubled point. Reversed and mirrored, these three points lead back up the left side.
  const back = side.slice(0, 3).reverse();
  return [[-w / 2, 0.42 * h], [w / 2, 0.42 * h], ...side, ...back.map(([x, y]): [number, number] => [-x, y])]; // biome-ignore format: a flat top
}

/** Bow and arrow, a star around an orb, or crossed swords. */
function classEmblem(kind: string, s: number, color: number): BufferGeometry[] {
  // The emblem is drawn in the y-z plane around its origin and looks along +x. The arrow flies
  // toward -z: its head sits at -0.66s and its feathers at 0.32s.
  if (kind === 'ranged') {
    return [
      archRing(0.4 * s, 0.045 * s, color, { x: 0.03, rx: -RIGHT_ANGLE }, 10),
      boxAt(0.02, 0.8 * s, 0.02, GUILD_CREAM, 0.03, 0, 0),
      boxAt(0.03, 0.03, 0.95 * s, color, 0.05, 0, -0.12 * s),
      coneAt(0.06 * s, 0.16 * s, 4, color, 0.05, 0, -0.66 * s, { rx: -RIGHT_ANGLE }),
      ...[-1, 1].map((side) =>
        boxAt(0.02, 0.1 * s, 0.14 * s, color, 0.05, 0.05 * s * side, 0.32 * s, { rx: -0.5 * side }),
      ),
    ];
  }
  if (kind === 'magic') {
    // Eight corners alternate between radius 0.44s and 0.13s, beginning straight up, which makes a
    // star of four points.
    const star = Array.from({ length: 8 }, (_, k): [number, number] => {
      const [angle, radius] = [RIGHT_ANGLE + (k * Math.PI) / 4, (k % 2 ? 0.13 : 0.44) * s];
      return [radius * Math.cos(angle), radius * Math.sin(angle)];
    });
    return [
      prismPart(star, 0.04, color, { x: 0.03, ry: RIGHT_ANGLE }),
      coloredMesh(spherePrim(0.12 * s, 8, 6), 0xf4ecff, { x: 0.06, sx: 0.5, sy: 1, sz: 1 }),
    ];
  }
  // Any kind other than the two above ends here, so the swords are the fallback.
  return [
    ...[-1, 1].flatMap((side) => {
      // Lowering the sword by about half its length is a placement of its own, made before the
      // turn. The two blades then cross at their middles; in a single placement they would swing
      // around their ends.
      const sword = placeParts(swordParts(0.95 * s, 0xe4e8ec, color), { y: -0.47 * s });
      return placeParts(sword, { x: 0.04, rx: (side * Math.PI) / 4 });
    }),
    drumAt(0.11 * s, 0.11 * s, 0.04, 10, color, 0.07, 0, 0, { rz: RIGHT_ANGLE }),
  ];
}

/**
 * The origin is that of the shield outline, 0.42h below its top edge. The plate behind is 0.12
 * larger both ways and shows as a rim.
 */
export function guildCrest(w: number, h: number, color: number, kind: string, dark: boolean): BufferGeometry[] {
  // On the dark variant the emblem also turns from cream to gold, and the rim loses its stone
  // surface.
  const back = dark ? GOLD_COLOR : GUILD_TRIM;
  // The bow is the widest of the three.
  const size = (kind === 'ranged' ? 0.62 : 0.85) * w;
  const parts = [
    prismPart(guildShieldOutline(w + 0.12, h + 0.12), 0.05, back, { x: 0.025, ry: RIGHT_ANGLE, m: dark ? 0 : STONE }),
    prismPart(guildShieldOutline(w, h), 0.04, color, { x: 0.06, ry: RIGHT_ANGLE }),
    ...placeParts(classEmblem(kind, size, dark ? GUILD_GOLD : GUILD_CREAM), { x: 0.06, y: -0.04 * h }),
  ];
  // Only the dark variant goes on to get a crown.
  if (!dark) return parts;
  // Centre height of the crown's band, which is 0.1 thick; the spikes therefore start at `crown +
  // 0.05`.
  const crown = 0.42 * h + 0.13;
  parts.push(boxAt(0.06, 0.1, 0.6 * w, GOLD_COLOR, 0.05, crown, 0));
  for (let k = 0; k < 5; k++) {
    // Five spikes alternate between 0.18 and 0.12 in height, with tall ones at the middle and both
    // ends. They stand 0.13w apart, from -0.26w to 0.26w, inside a band that is 0.6w wide.
    const [high, z] = [k % 2 ? 0.12 : 0.18, (k / 2 - 1) * 0.26 * w];
    parts.push(
      coneAt(0.045, high, 4, GOLD_COLOR, 0.05, crown + 0.05 + high / 2, z),
      coloredMesh(spherePrim(0.025, 5, 4), GUILD_CREAM, { x: 0.05, y: crown + 0.05 + high, z }),
    );
  }
  return parts;
}

/** Hangs from an arm that reaches out along +x. */
export function guildSign(color: number, kind: string): BufferGeometry[] {
  // The board lies in the x-y plane below the arm. The coloured panel is 0.02 thicker than the
  // wood behind it, so it shows on both faces. The emblem looks along +x by itself and is turned
  // to +z, so it sits on that one face.
  return [
    boxAt(0.95, 0.05, 0.05, IRON_COLOR, 0.47, 0, 0),
    boxAt(0.05, 0.42, 0.05, IRON_COLOR, 0.16, -0.16, 0, { rz: -0.75 }),
    ballAt(0.05, IRON_COLOR, 0.96, 0, 0),
    ...[0.22, 0.74].map((x) => drumAt(0.01, 0.01, 0.14, 3, IRON_COLOR, x, -0.08, 0)),
    boxAt(0.78, 0.62, 0.06, TIMBER_COLOR, 0.48, -0.45, 0, { m: PLANK }),
    boxAt(0.68, 0.52, 0.08, color, 0.48, -0.45, 0, { m: PLANK }),
    coneAt(0.06, 0.12, 4, GOLD_COLOR, 0.48, -0.82, 0, { rx: Math.PI }),
    ...placeParts(classEmblem(kind, 0.52, GOLD_COLOR), { x: 0.48, y: -0.45, z: 0.04, ry: -RIGHT_ANGLE }),
  ];
}

// Banners

/** A swallow's tail below a cloth `width` wide. */
const swallowTail = (width: number, length: number, color: number, x: number, y: number) =>
  [-1, 1].map((side) =>
    coneAt(width / 4, length, 4, color, x, y - length / 2, (side * width) / 4, {
      rx: Math.PI,
      sx: 0.12,
      sy: 1,
      sz: 1,
      m: CLOTH,
    }),
  );

/**
 * The cloth is centred on the origin and its two tails hang a further 0.2 below. A banner with h =
 * 0.75 thus reaches down to -0.575, which matters when choosing its height on a wall.
 */
export function guildBanner(h: number, w: number, color: number, dark: boolean): BufferGeometry[] {
  const gem = dark ? GUILD_GOLD : GOLD_COLOR;
  return [
    drumAt(0.025, 0.025, w + 0.16, 5, GOLD_COLOR, 0.05, h / 2, 0, { rx: RIGHT_ANGLE }),
    boxAt(0.03, h, w, color, 0.03, 0, 0, { m: CLOTH }),
    ...swallowTail(w, 0.2, color, 0.03, -h / 2),
    ...[-1, 1].map((side) => boxAt(0.035, h, 0.03, GOLD_COLOR, 0.03, 0, side * (w / 2 - 0.015))),
    boxAt(0.04, 0.42 * w, 0.42 * w, gem, 0.05, 0.12 * h, 0, { rx: Math.PI / 4 }),
  ];
}

/** Stands in the yard, its cloth toward +x. */
export function yardBannerPole(height: number, color: number, dark: boolean): BufferGeometry[] {
  // This colours the knob and spike; the rod and borders are gold either way.
  const metal = dark ? GOLD_COLOR : BRASS_COLOR;
  // The cloth grows with the pole until the pole is 3 high, then stays at 1.35.
  const length = Math.min(1.35, 0.45 * height);
  // The cloth's top edge is fixed 0.18 below the pole's top. For a height of 2 the cloth is 0.9
  // long, its middle is at 1.37 and its lower edge at 0.92, with tails down to 0.68.
  const middle = height - 0.18 - length / 2;
  return [
    boxAt(0.3, 0.16, 0.3, GUILD_PLINTH, 0, 0.08, 0, { m: STONE }),
    drumAt(0.045, 0.055, height, 6, shadeColor(TIMBER_COLOR, 0.8), 0, height / 2, 0, { m: LOG }),
    ballAt(0.07, metal, 0, height + 0.05, 0),
    coneAt(0.04, 0.16, 5, metal, 0, height + 0.18, 0),
    drumAt(0.025, 0.025, 0.62, 5, GOLD_COLOR, 0.06, height - 0.14, 0, { rx: RIGHT_ANGLE }),
    boxAt(0.03, length, 0.46, color, 0.06, middle, 0, { m: CLOTH }),
    ...swallowTail(0.46, 0.24, color, 0.06, middle - length / 2),
    ...[-0.21, 0.21].map((z) => boxAt(0.035, length, 0.035, GOLD_COLOR, 0.06, middle, z)),
    boxAt(0.035, 0.05, 0.46, GOLD_COLOR, 0.06, height - 0.22, 0),
    boxAt(0.04, 0.21, 0.21, dark ? GUILD_GOLD : GOLD_COLOR, 0.065, middle + 0.12 * length, 0, { rx: Math.PI / 4 }),
  ];
}

/** Streams along +z. */
export function guildPennant(color: number, dark: boolean): BufferGeometry[] {
  // The pole stands on the origin, so the caller places the pennant by its foot.
  const parts = [
    drumAt(0.03, 0.04, 1.1, 6, IRON_COLOR, 0, 0.55, 0),
    ballAt(0.06, dark ? GOLD_COLOR : BRASS_COLOR, 0, 1.13, 0),
  ];
  // The waving cloth is five stiff strips. Each is 0.18 long but set only 0.17 from the next, and
  // the small overlap closes the joints.
  for (let k = 0; k < 5; k++) {
    // The sine moves the strips sideways by at most 0.05, which gives the wave; z is the middle of
    // the strip.
    const [x, z] = [0.05 * Math.sin(1.3 * k), 0.05 + (k + 0.5) * 0.17];
    parts.push(
      boxAt(0.03, 0.44, 0.18, jitterColor(color, 3 * k, 0.07), x, 0.82, z, { m: CLOTH }),
      boxAt(0.035, 0.05, 0.18, GOLD_COLOR, x, 1.02, z),
    );
  }
  // Two tails continue the last strip. They cover 0.6 to 0.77 and 0.87 to 1.04, so their outer
  // edges meet those of the cloth and a notch of 0.1 stays open between them. Their x of -0.03
  // follows the last strip, which the wave leaves near -0.044.
  for (const y of [0.685, 0.955]) parts.push(boxAt(0.03, 0.17, 0.24, color, -0.03, y, 1, { m: CLOTH }));
  return parts;
}

// Windows and walls

/** Centred at half its height. */
export function archedWindow(w: number, h: number, frame = GUILD_TRIM, shutter?: number): BufferGeometry[] {
  // The round head is a half circle as wide as the window, so h must be greater than w / 2 or no
  // straight part is left.
  const arch = w / 2;
  const straight = h - arch;
  // Height at which the round head begins. For w = 0.26 and h = 0.52 the straight part is 0.39
  // high, `spring` is 0.13 and `middle` is -0.065, so the glass runs from -0.26 to 0.26.
  const spring = straight - h / 2;
  const middle = (straight - h) / 2;
  const parts = [
    boxAt(0.04, straight, w, GUILD_GLASS, 0.01, middle, 0, { m: GLASS }),
    halfDisc(arch, 0.04, GUILD_GLASS, { x: 0.01, y: spring, m: GLASS }, 6),
    boxAt(0.09, 0.12, 0.1, frame, 0.035, spring + arch + 0.02, 0, { m: STONE }),
    boxAt(0.12, 0.05, w + 0.16, frame, 0.05, -h / 2 - 0.025, 0, { m: STONE }),
    boxAt(0.03, straight, 0.03, GUILD_TIMBER, 0.035, middle, 0),
  ];
  for (const side of [-1, 1]) {
    // The frame around the head is two straight pieces at 45 degrees, one on each side. The factor
    // 0.7 is close to the cosine of 45 degrees and puts their middles near the circle of radius
    // arch + 0.03.
    const leg = 0.7 * (arch + 0.03);
    parts.push(
      boxAt(0.07, straight, 0.07, frame, 0.035, middle, side * (arch + 0.035), { m: STONE }),
      boxAt(0.07, 0.07, 0.9 * arch + 0.06, frame, 0.035, spring + leg, side * leg, { rx: 0.785 * side, m: STONE }),
    );
    // Compared with undefined and not tested for truth, since 0 is a valid colour, black.
    if (shutter !== undefined) {
      // The leaf's inner edge lies at arch + 0.07, exactly where the upright frame ends, and it is
      // as high as the straight part, below the curve. Callers must leave about half a window's
      // width free on either side.
      const leaf = jitterColor(shutter, side, 0.06);
      parts.push(boxAt(0.04, straight, 0.48 * w, leaf, 0.02, middle, side * (arch + 0.07 + 0.24 * w), { m: PLANK }));
    }
  }
  return parts;
}

/** Centred at half its height. */
function timberWindow(w: number, h: number, frame = GUILD_TIMBER, flowerBox = false): BufferGeometry[] {
  // Panel, glass and bars have their front faces at 0.03, 0.045 and 0.06, so no two lie in the
  // same plane and flicker.
  const parts = [
    boxAt(0.03, h + 0.1, w + 0.1, frame, 0.015, 0, 0, { m: PLANK }),
    boxAt(0.04, h, w, GUILD_GLASS, 0.025, 0, 0, { m: GLASS }),
    boxAt(0.03, h, 0.03, frame, 0.045, 0, 0),
    boxAt(0.03, 0.03, w, frame, 0.045, 0, 0),
    boxAt(0.1, 0.04, w + 0.14, frame, 0.05, -h / 2 - 0.05, 0, { m: PLANK }),
  ];
  if (flowerBox) {
    // The box hangs below the opening, so a window with flowers needs more room beneath it than h
    // suggests.
    const foot = -h / 2;
    parts.push(
      boxAt(0.14, 0.12, w + 0.08, 0x7a4a2a, 0.1, foot - 0.13, 0, { m: PLANK }),
      boxAt(0.12, 0.08, w + 0.04, 0x4a8a3a, 0.1, foot - 0.04, 0),
      ...[0xe8384a, 0xffd040, 0xff7ab0].map((flower, k) =>
        boxAt(0.08, 0.06, 0.07, flower, 0.13, foot, 0.32 * w * (k - 1)),
      ),
    );
  }
  return parts;
}

/** Timber framing over plaster, with a window in every inner bay; stands on its origin. */
export function timberWall(w: number, h: number, bays: number, flowerBox: boolean): BufferGeometry[] {
  // Expects at least one bay. Posts stand on the bay lines, one more than there are bays.
  const bay = w / bays;
  const parts: BufferGeometry[] = [];
  for (let k = 0; k <= bays; k++) {
    const post = jitterColor(GUILD_TIMBER, 3 * k, 0.06);
    parts.push(boxAt(0.07, h, 0.1, post, 0.035, h / 2, k * bay - w / 2, { m: PLANK }));
  }
  // Rails at the foot, at 0.3h and at the top. The middle one is also where the slanted braces
  // begin.
  for (const y of [0.05, 0.3 * h, h - 0.05])
    parts.push(boxAt(0.08, 0.1, w + 0.1, GUILD_TIMBER, 0.04, y, 0, { m: PLANK }));
  // Height between the middle rail and the top one, which the braces span.
  const high = 0.7 * h - 0.05;
  for (const side of [-1, 1]) {
    const z = side * (w / 2 - bay / 2);
    // The angle is measured from the upright, and its sign makes both braces lean outward at the
    // top. With h = 1 and a bay of 0.65, `high` is also 0.65, so the lean is 45 degrees and the
    // beam is 0.95 of the 0.92 diagonal.
    const lean = { rx: side * Math.atan2(bay, high), m: PLANK };
    parts.push(
      boxAt(0.06, 0.95 * Math.hypot(bay, high), 0.08, shadeColor(GUILD_TIMBER, 0.92), 0.03, 0.65 * h, z, lean),
    );
  }
  // The first and last bays hold the braces and get no window. Four bays give two windows; one or
  // two bays give none.
  for (let k = 1; k < bays - 1; k++) {
    const pane = timberWindow(0.56 * bay, 0.4 * h, GUILD_TIMBER, flowerBox);
    parts.push(...placeParts(pane, { x: 0.02, y: 0.62 * h, z: (k + 0.5) * bay - w / 2 }));
  }
  return parts;
}

/** A narrow timber bay with a window, or with the door to a balcony; stands on its origin. */
export function upperBay(w: number, h: number, door: boolean): BufferGeometry[] {
  // The lower rail fills 0 to 0.1, which is why the door and the braces are measured from about
  // that height.
  const parts = [0.05, h - 0.05].map((y) => boxAt(0.08, 0.1, w, GUILD_TIMBER, 0.04, y, 0, { m: PLANK }));
  for (const side of [-1, 1])
    parts.push(boxAt(0.07, h, 0.1, GUILD_TIMBER, 0.035, h / 2, side * (w / 2 - 0.05), { m: PLANK }));
  if (door) {
    // The door is at most 0.42 wide, a limit reached when the bay is about 0.76 wide. Its
    // half-round head adds wide / 2 on top of `high`.
    const [wide, high] = [Math.min(0.42, 0.55 * w), 0.62 * h];
    parts.push(
      boxAt(0.05, high, wide, GUILD_DOOR, 0.025, 0.1 + high / 2, 0, { m: PLANK }),
      halfDisc(wide / 2, 0.05, GUILD_DOOR, { x: 0.025, y: 0.1 + high, m: PLANK }, 6),
      ballAt(0.025, GOLD_COLOR, 0.06, 0.1 + high / 2, 0.3 * wide),
    );
    for (const side of [-1, 1]) {
      // The door posts reach up to the crown of the round head, not just to where it begins.
      const post = high + wide / 2;
      parts.push(boxAt(0.08, post, 0.07, GUILD_TIMBER, 0.04, 0.1 + post / 2, side * (wide / 2 + 0.035), { m: PLANK }));
    }
    // A bay with a door has neither the window nor the braces below it.
    return parts;
  }
  parts.push(...placeParts(timberWindow(0.46 * w, 0.4 * h, GUILD_TIMBER, true), { y: 0.6 * h }));
  for (const side of [-1, 1]) {
    // The braces lean toward the middle at the top, the opposite way to those in `timberWall`.
    const brace = { rx: -0.45 * side, m: PLANK };
    parts.push(
      boxAt(0.06, 0.42 * h, 0.07, shadeColor(GUILD_TIMBER, 0.92), 0.035, 0.21 * h + 0.05, 0.24 * w * side, brace),
    );
  }
  return parts;
}

/** Across z, its middle at x = 0. */
export function steppedGable(
  halfWidth: number,
  base: number,
  rise: number,
  steps: number,
  thick: number,
  dark: boolean,
): BufferGeometry[] {
  // Top of step s, 0.22 above the height that a straight roof slope has at the step's inner edge.
  // The wall thus stands clear of such a slope across the whole step. `steps` must be at least 1.
  const topOf = (s: number) => base + (rise * (s + 1)) / steps + 0.22;
  const parts: BufferGeometry[] = [];
  for (let s = 0; s < steps; s++) {
    const wide = halfWidth * (1 - s / steps);
    const next = halfWidth * (1 - (s + 1) / steps);
    // Each block starts where the one below ends, and the lowest goes 0.04 below `base` to hide
    // the seam. With base 3, rise 2 and 4 steps, the first runs from 2.96 to 3.72 and the second
    // up to 4.22.
    const [low, top] = [s === 0 ? base - 0.04 : topOf(s - 1), topOf(s)];
    const wall = jitterColor(GUILD_SANDSTONE, 3 * s, 0.03);
    parts.push(boxAt(thick, top - low, 2 * wide, wall, 0, (low + top) / 2, 0, { m: STONE }));
    // Nothing stands on the last step, so one coping covers its full width. Lower steps have two
    // copings, on the ledges that the next block leaves bare.
    if (s === steps - 1) {
      parts.push(boxAt(thick + 0.08, 0.08, 2 * wide + 0.08, GUILD_TRIM, 0, top + 0.04, 0, { m: STONE }));
      continue;
    }
    for (const side of [-1, 1]) {
      const coping = jitterColor(GUILD_TRIM, 5 * s + side, 0.04);
      parts.push(
        boxAt(thick + 0.08, 0.08, wide - next + 0.08, coping, 0, top + 0.04, (side * (wide + next)) / 2, { m: STONE }),
      );
    }
  }
  return [...parts, ...roofFinial(0, topOf(steps - 1) + 0.06, 0, dark ? GOLD_COLOR : GUILD_TRIM, 0.9)];
}

/** Looks out of a roof along +z. */
export function guildDormer(x: number, z: number, y0: number, roof: number, color: number): BufferGeometry[] {
  // `z` is the front wall and `y0` the foot. The body runs 0.7 back from there, to sink into the
  // roof, while the dormer's own roof comes 0.1 forward over the window.
  return [
    boxAt(0.62, 0.55, 0.7, GUILD_PLASTER, x, y0 + 0.275, z - 0.35, { m: PLASTER }),
    ...placeParts(dormerRoof(0.78, 0.8, 0.32, y0 + 0.55, roof, shadeColor(color, 0.75)), { x, z: z - 0.3 }),
    ...placeParts(timberWindow(0.26, 0.26), { x, y: y0 + 0.36, z, ry: -RIGHT_ANGLE }),
  ];
}

/** Its ridge runs along z. */
function dormerRoof(w: number, d: number, rise: number, base: number, roof: number, barge: number): BufferGeometry[] {
  // Length of one slope, with 0.04 more so that the two slabs overlap at the ridge. For w = 0.78
  // and rise = 0.32 it is about 0.54, at a pitch of about 39 degrees.
  const slope = Math.hypot(rise, w / 2) + 0.04;
  const pitch = Math.atan2(rise, w / 2);
  const gable = [[0.06 - w / 2, 0], [w / 2 - 0.06, 0], [0, rise - 0.04]] as const; // biome-ignore format: a triangle
  return [
    prismPart(gable, d - 0.04, GUILD_PLASTER, { y: base, m: PLASTER }),
    ...[-1, 1].flatMap((side) => {
      // Each slab is centred halfway up its slope; the opposite sign of the turn makes both fall
      // outward. The edge board goes on the +z end only, the one that is seen.
      const [x, y, rz] = [(side * w) / 4, base + rise / 2 + 0.03, -side * pitch];
      return [
        boxAt(slope, 0.06, d, jitterColor(roof, side, 0.06), x, y, 0, { rz, m: SLATE }),
        boxAt(slope, 0.1, 0.05, barge, x, y, d / 2 + 0.01, { rz, m: PLANK }),
      ];
    }),
  ];
}
