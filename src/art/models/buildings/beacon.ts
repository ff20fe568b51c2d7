/*
 * Builds a signal tower as a flat list of parts, with two separate designs. Level 1 is a squat
 * stone base under a timber platform, made with fixed heights. Higher levels first derive a small
 * record of heights plus a function that gives the wall's radius at any height; the builders read
 * that record, so slits, balcony, gallery and banners stay on the tapering wall as the tower
 * grows. Parts are modelled facing +x and then swung around the axis.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT, plank, stone } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { BEACON } from './beaconcolors';
import { fireBasketParts, firewoodStack, signalHornParts, woodshedParts } from './beaconparts';
import { BRASS_COLOR, GOLD_COLOR, IRON_COLOR, jitterColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { arrowSlit, doorParts, windowParts } from './kit/openings';
import { cylinderAt } from './kit/solids';
import { corbelRing, merlonRing, signBoard, stepParts, wallLamp } from './kit/walls';
import { pennantPole } from './props';
import { ringRoof, ringSet } from './towerdeck';
import { crossBar, hoop, octPrism, ringPoint } from './towerkit';

/** A tower whose fire and horns call for help; its door is at +x. */

const { CLOTH, FIELD, LOG, PLANK, SLATE, STONE } = DETAIL_MAT;
const GLASS_LIGHT = 0xffc860;

const degrees = (angle: number): number => (angle * Math.PI) / 180;

const strut = (a: Point3, b: Point3, radius: number, color: number = BEACON.timber, sides = 5): BufferGeometry =>
  tubeBetween(a, b, radius, radius, color, sides);

export const beaconGeometry = (level: number): BufferGeometry[] =>
  level <= 1 ? beaconPlatformParts() : beaconTowerParts(level);

// Level 1

function beaconPlatformParts(): BufferGeometry[] {
  const door = { w: 0.62, h: 1.15, arch: true, color: 0x4a2e18, frame: BEACON.dark, step: false };
  // Heights are stacked by hand: base to 0.25, stone drum to 2, deck boards to 2.18, hearth to
  // 2.32, where the fire basket starts. Raising one means raising what stands on it.
  return [
    octPrism(1.32, 1.42, 0.25, 0x8a8274, 0, STONE, true),
    drumAt(0.95, 1.12, 1.75, 10, BEACON.field, 0, 1.125, 0, { m: FIELD }),
    cylinderAt(0.9, 1.02, 0.12, BEACON.trim, { y: 1.88, seg: 10, m: STONE }),
    ...platformDeck(),
    ...ladder(),
    drumAt(0.34, 0.4, 0.14, 8, 0x7a7468, 0, 2.25, 0, stone),
    ...fireBasketParts(2.32, 0.72),
    ...ringSet(signalHornParts(0.85, 0.15), degrees(45), 0.75 * Math.SQRT2, 2.9),
    ...pennantPole(-1.13, 2.82, -1.13, BEACON.cloth, 1.1, 0.42),
    ...firewoodStack(-0.55, 0.62, 0.6, 2, 2.18, 3),
    ...placeParts(firewoodStack(0, 0, 0.5, 1, 0, 2), { x: 0.62, y: 2.18, z: -0.7, ry: 0.5 }),
    ...placeParts(doorParts(door), { x: 1.02, y: 0.25 }),
    ...placeParts(stepParts(1, 0.8, 0.25, 0.32, 0x8a8274), { x: 1.3 }),
    ...placeParts(wallLamp(), { x: 1, y: 1.3, z: -0.5 }),
    ...woodshedParts(-1.1, 1.5, -1.1, 1.25),
    ...firewoodStack(1.75, -1.55, 0.7, 2, 0, 3),
  ];
}

function platformDeck(): BufferGeometry[] {
  const corners = SIDES.flatMap((x) => SIDES.map((z) => [x, z] as const));
  // Gives two bars, at 2.47 and 2.8, centred on x and z. They run along x unless alongZ turns them
  // the other way.
  const rail = (length: number, x: number, z: number, alongZ = false) =>
    [2.47, 2.8].map((y) =>
      drumAt(0.035, 0.035, length, 6, BEACON.rail, x, y, z, {
        ...(alongZ ? { rx: RIGHT_ANGLE } : { rz: RIGHT_ANGLE }),
        m: LOG,
      }),
    );
  // The last two rails are 0.78 long and centred 0.74 from the middle, so they span 0.35 to 1.13
  // and leave an opening of 0.7 for a ladder 0.44 wide. Deck boards are set 0.2622 apart and are
  // 0.02 narrower, which gives the gaps.
  return [
    ...corners.flatMap(([x, z]) => [
      strut([0.62 * x, 1.25, 0.62 * z], [1.08 * x, 2.07, 1.08 * z], 0.05),
      drumAt(0.06, 0.07, 0.75, 7, BEACON.timber, 1.13 * x, 2.49, 1.13 * z, { m: LOG }),
    ]),
    ...SIDES.map((side) => boxAt(2.36, 0.12, 0.14, BEACON.timber, 0, 2.06, 0.93 * side, plank)),
    ...Array.from({ length: 9 }, (_, k) =>
      boxAt(2.42, 0.06, 0.2422, jitterColor(BEACON.plank, k, 0.1), 0, 2.15, -1.09 + 0.2622 * k + 0.02, plank),
    ),
    ...SIDES.flatMap((side) => rail(2.26, 1.13 * side, 0, true)),
    ...rail(2.26, 0, -1.13),
    // The ladder comes up between these.
    ...SIDES.flatMap((side) => rail(0.78, 0.74 * side, 1.13)),
  ];
}

/**
 * Rungs follow the slope of the side poles by using the same share k / 8 for height and depth;
 * rung 4 is at y 1.335, z 1.59. The 0.92 is 2.05 - 1.13 and must match the poles' ends.
 */
function ladder(): BufferGeometry[] {
  const [low, high] = [0, 2.67];
  return [
    ...SIDES.map((side) => strut([0.22 * side, low, 2.05], [0.22 * side, high, 1.13], 0.035)),
    ...[1, 2, 3, 4, 5, 6, 7].map((k) =>
      drumAt(0.025, 0.025, 0.44, 5, BEACON.rail, 0, (k / 8) * high, 2.05 - (k / 8) * 0.92, { rz: RIGHT_ANGLE }),
    ),
  ];
}

// Levels 2 to 5

interface Tower {
  readonly level: number;
  readonly top: number;
  readonly floor: number;
  /**
   * Lies 45 percent of the way from the ledge at 1.75 to the top: 3.2125 at level 3, where top is
   * 5.
   */
  readonly balcony: number;
  /** Of its outer face at a height. */
  radius(y: number): number;
}

const TOPS = [4.3, 5, 5.7, 6.3] as const;
const BASKETS = [0.82, 0.9, 0.96, 1.02] as const;
/**
 * The tables begin at level 2, hence the shift of the index. Levels above 5 reuse the last entry:
 * level 6 gives index 3, so a top of 6.3.
 */
const grown = (values: readonly number[], level: number): number => values[Math.min(level, 5) - 2] ?? 0;

function beaconTowerParts(level: number): BufferGeometry[] {
  const top = grown(TOPS, level);
  const tower: Tower = {
    level,
    top,
    floor: top + 0.32,
    balcony: 1.75 + 0.45 * (top - 1.75),
    // Repeats the taper of the two drums in shaft, so both must change together: 1.22 at y 0.3
    // narrows to 1.05 at 1.75, then the upper drum runs from 0.97 there to 0.84 at the top. The
    // step at 1.75 is covered by a ledge. At the balcony's height this gives 0.9115 on each tower.
    radius: (y) => (y < 1.75 ? 1.22 - (0.17 * (y - 0.3)) / 1.45 : 0.97 - (0.13 * (y - 1.75)) / (top - 1.75)),
  };
  // Levels add parts to the same tower: balcony and hoist at 3, gallery and a third woodpile at 4,
  // gong and banners at 5.
  return [
    ...shaft(tower),
    ...openings(tower),
    ...(level >= 3 ? [...balcony(tower), ...hoist(tower)] : []),
    ...(level >= 4 ? gallery(tower) : []),
    ...crown(tower),
    ...(level >= 5 ? [...gong(tower.floor), ...banners(tower)] : []),
    ...entrance(),
    ...woodshedParts(-1.3, 1.8, -1.05, 1.5),
    ...firewoodStack(1.7, -1.6, 0.7, 2, 0, 3),
    ...(level >= 4 ? firewoodStack(-1.85, 1.6, 0.8, 3, 0, 3) : []),
  ];
}

function shaft({ top, radius }: Tower): BufferGeometry[] {
  // Six odd blocks in three heights, 0.55 to 1.39, all on the lower drum. Their angles run from
  // about 66 to 268 degrees, clear of the door at 0, and they are set 0.01 deeper than the wall's
  // radius.
  const repairs = Array.from({ length: 6 }, (_, j) => {
    const y = 0.55 + 0.42 * (j % 3);
    const block = boxAt(0.08, 0.26, 0.42, jitterColor(BEACON.trim, j, 0.08), 0, 0, 0, stone);
    return ringSet([block], degrees(60 + 40.5 * j) + 0.1, radius(y) - 0.01, y);
  });
  return [
    octPrism(1.5, 1.62, 0.3, 0x847c6e, 0, STONE, true),
    drumAt(1.05, 1.22, 1.45, 14, BEACON.field, 0, 1.025, 0, { m: FIELD }),
    cylinderAt(0.92, 1.12, 0.16, BEACON.dark, { y: 1.71, seg: 14, m: STONE }),
    drumAt(0.84, 0.97, top - 1.75, 14, BEACON.upper, 0, (top + 1.75) / 2, 0, stone),
    ...repairs.flat(),
  ];
}

/** Slits wind up the tower. */
function openings({ level, top, balcony: deck, radius }: Tower): BufferGeometry[] {
  const count = 3 + level;
  const parts = Array.from({ length: count }, (_, j) => {
    // The span is divided by count, not count - 1, so the last slit stays below top - 1.15. At
    // level 5 there are 8 slits, 0.369 apart, from 2.2 to 4.78, under the gallery at 5.05.
    const y = 2.2 + (j * (top - 3.35)) / count;
    return ringSet(arrowSlit(0.42), degrees(63) + 1.1 * j, radius(y), y);
  }).flat();
  if (level >= 4) {
    const frame = { w: 0.34, h: 0.46, arch: true, glass: GLASS_LIGHT, frame: BEACON.timber, sill: BEACON.dark };
    parts.push(...ringSet(windowParts(frame), degrees(99), radius(deck + 0.7) - 0.02, deck + 0.7));
  }
  return parts;
}

function balcony({ level, balcony: y, radius }: Tower): BufferGeometry[] {
  const r = radius(y);
  // Takes x outward from the wall and up from the balcony's floor, so the railing below is written
  // in local measures.
  const iron = (w: number, h: number, d: number, x: number, up: number, z: number) =>
    boxAt(w, h, d, IRON_COLOR, r + x, y + up, z);
  const frame = { w: 0.42, h: 0.62, arch: true, cross: true, glass: GLASS_LIGHT, frame: BEACON.timber };
  return [
    cylinderAt(r - 0.05, r + 0.08, 0.13, BEACON.dark, { y: y - 0.13, seg: 14, m: STONE }),
    ...placeParts(windowParts({ ...frame, sill: BEACON.dark }), { x: r - 0.02, y: y + 0.42 }),
    boxAt(0.6, 0.1, 1.05, BEACON.dark, r + 0.24, y - 0.05, 0, stone),
    ...[-0.36, 0, 0.36].flatMap((z) => [
      boxAt(0.42, 0.24, 0.12, BEACON.trim, r + 0.12, y - 0.22, z, stone),
      boxAt(0.2, 0.14, 0.11, BEACON.trim, r + 0.04, y - 0.4, z, stone),
    ]),
    iron(0.04, 0.04, 1.05, 0.52, 0.42, 0),
    ...[0, 1, 2, 3, 4, 5].map((j) => iron(0.025, 0.42, 0.025, 0.52, 0.21, -0.48 + 0.192 * j)),
    ...SIDES.flatMap((side) => [
      iron(0.5, 0.04, 0.04, 0.28, 0.42, 0.5 * side),
      iron(0.025, 0.42, 0.025, 0.1, 0.21, 0.5 * side),
    ]),
    ...(level < 5 ? placeParts(signBoard(0.6, 0.36, BEACON.cloth, GOLD_COLOR), { x: r + 0.53, y: y - 0.4, z: 0 }) : []),
  ];
}

/** A walk of timber below the top, under its own roof. */
function gallery({ top, radius }: Tower): BufferGeometry[] {
  // The gallery hangs from the top rather than standing at a fixed height. At level 4 it is at
  // 4.45, where the wall's radius is about 0.881, so its outer edge is at 1.301.
  const y = top - 1.25;
  const inner = radius(y);
  const outer = inner + 0.42;
  const parts = [
    cylinderAt(inner - 0.02, outer + 0.03, 0.08, BEACON.plank, { y, seg: 14, m: PLANK }),
    cylinderAt(outer - 0.04, outer, 0.55, BEACON.plank, { y: y + 0.075, seg: 14, m: PLANK }),
    ringRoof(radius(top - 0.42) - 0.03, y + 0.96, outer + 0.14, y + 0.6, 0.05, BEACON.slate, 14, SLATE),
    hoop(outer + 0.12, 0.035, BEACON.timber, y + 0.6),
  ];
  // Posts stand at the corners of the fourteen-sided parapet. Odd passes add a dark slot in the
  // middle of the next side, half a step on and at the shorter distance of a side (1.301 becomes
  // about 1.268); even passes add a brace beneath the floor instead.
  for (let j = 0; j < 14; j++) {
    const angle = ((j + 0.5) * Math.PI) / 7;
    const face = outer * Math.cos(Math.PI / 14);
    parts.push(...ringSet([boxAt(0.06, 0.62, 0.08, BEACON.timber, 0, 0.36, 0, plank)], angle, outer, y));
    if (j % 2) parts.push(...ringSet([boxAt(0.03, 0.18, 0.1, 0x18141a, 0, 0.42, 0)], angle + Math.PI / 14, face, y));
    else
      parts.push(
        strut(
          ringPoint(angle, inner - 0.06, y - 0.55),
          ringPoint(angle, outer - 0.05, y - 0.02),
          0.04,
          BEACON.timber,
          4,
        ),
      );
  }
  return parts;
}

function crown({ level, top, floor }: Tower): BufferGeometry[] {
  const pole = degrees(-54);
  // Angle of the second pennant, added at level 5. Both poles stand at radius 1.09 and floor +
  // 0.2, which is on top of the parapet, whose ring spans 1.04 to 1.24.
  return [
    ...corbelRing(0.94, top - 0.14, BEACON.trim, 12),
    drumAt(1.24, 0.9, 0.32, 14, BEACON.trim, 0, top + 0.16, 0, stone),
    drumAt(1.22, 1.22, 0.02, 14, 0x8a7f6c, 0, floor + 0.01, 0, stone),
    cylinderAt(1.04, 1.24, 0.2, BEACON.upper, { y: floor, seg: 14, m: STONE }),
    ...merlonRing(1.14, floor + 0.2, BEACON.dark, 10, { h: 0.42, t: 0.2 }),
    drumAt(0.3, 0.38, 0.3, 8, 0x7a7266, 0, floor + 0.15, 0, stone),
    ...fireBasketParts(floor + 0.3, grown(BASKETS, level)),
    ...(level >= 4 ? [54, 234] : [54]).flatMap((angle) =>
      ringSet(signalHornParts(0.92, 0.17), degrees(angle), 0.6, floor + 0.72),
    ),
    ...(level >= 3 ? pennantPole(-1.09, floor + 0.2, 0, BEACON.cloth, 1.25 + 0.12 * (level - 3), 0.5) : []),
    ...(level >= 5
      ? pennantPole(1.09 * Math.cos(pole), floor + 0.2, 1.09 * Math.sin(pole), GOLD_COLOR, 1.05, 0.4)
      : []),
  ];
}

function gong(floor: number): BufferGeometry[] {
  const disc = [
    drumAt(0.46, 0.46, 0.07, 16, BRASS_COLOR, 0, 0, 0, { rz: -RIGHT_ANGLE }),
    drumAt(0.38, 0.38, 0.02, 16, 0xfff0b8, 0.045, 0, 0, { rz: -RIGHT_ANGLE }),
    coloredMesh(new TorusGeometry(0.46, 0.03, 5, 18).rotateY(RIGHT_ANGLE), 0xf0cc6a, { x: 0.03 }),
    crossBar(0.03, 1.04, IRON_COLOR, {}),
  ];
  // Half a ring, open upward: the first turn flips the arc to the lower half, the second swings it
  // to face along x. With its centre at 0.78 and radius 0.4, its lowest point meets the post's end
  // at 0.38.
  const cradle = new TorusGeometry(0.4, 0.035, 4, 12, Math.PI).rotateX(Math.PI).rotateY(RIGHT_ANGLE);
  const parts = [
    tubeBetween([0, 0, 0], [0, 0.38, 0], 0.06, 0.05, IRON_COLOR, 6),
    coloredMesh(cradle, IRON_COLOR, { y: 0.78 }),
    ...placeParts(disc, { y: 0.78, rz: -0.35, s: 0.72 }),
  ];
  return ringSet(parts, degrees(225), 0.8, floor);
}

/**
 * Hung on the lower drum, where the radius at 1.15 is about 1.12; the extra 0.01 holds the boards
 * off the stone.
 */
const banners = ({ radius }: Tower): BufferGeometry[] =>
  SIDES.flatMap((side) =>
    ringSet(signBoard(0.95, 0.4, BEACON.cloth, GOLD_COLOR), degrees(108 * side), radius(1.15) + 0.01, 1.15),
  );

/** Lifts firewood to the top, on the +z side. */
function hoist({ top, floor }: Tower): BufferGeometry[] {
  const beam = floor + 0.45;
  // Height of the lower logs, 0.4 below the floor. The sling, both ropes and the logs are measured
  // from it, so the load can be moved by this value alone.
  const load = beam - 0.85;
  const rope = (from: number, to: number, z: number) =>
    tubeBetween([0, from, z], [0, to, z], 0.012, 0.012, BEACON.rope, 3);
  // The offsets are applied along z. The middle log, whose offset is 0, is raised by 0.1 to form a
  // small pile.
  const logs = [-0.12, 0, 0.12].map((x, k) =>
    drumAt(0.07, 0.07, 0.55, 7, jitterColor(BEACON.log, k, 0.12), 0, load + (x ? 0 : 0.1), 2.05 + x, {
      rz: RIGHT_ANGLE,
      m: LOG,
    }),
  );
  // The pulley is centred at z 1.95 with a radius of 0.1, so the rope at 2.05 hangs from its outer
  // edge. The lower rope ends at 0.47, inside the windlass's coil.
  return [
    boxAt(0.13, 0.13, 1.16, BEACON.rail, 0, beam, 1.47, plank),
    strut([0, floor, 0.99], [0, beam - 0.06, 1.34], 0.04),
    strut([0, top - 0.25, 1.09], [0, beam - 0.06, 1.55], 0.045),
    coloredMesh(new TorusGeometry(0.1, 0.03, 5, 12).rotateY(RIGHT_ANGLE), IRON_COLOR, { y: beam - 0.16, z: 1.95 }),
    rope(beam - 0.16, load + 0.32, 2.05),
    ...logs,
    boxAt(0.04, 0.32, 0.04, BEACON.rope, 0, load + 0.2, 2.05, { m: CLOTH }),
    rope(load, 0.47, 2.05),
    ...placeParts(windlass(), { z: 2.1 }),
  ];
}

/**
 * Legs on each side lean together from z 0.18 either way to a shared point at 0.62. The rope coil
 * is slightly thicker than the log it is wound on, so it shows around it.
 */
const windlass = (): BufferGeometry[] => [
  ...SIDES.flatMap((x) => SIDES.map((z) => strut([0.35 * x, 0, 0.18 * z], [0.35 * x, 0.62, 0], 0.04))),
  drumAt(0.11, 0.11, 0.6, 9, BEACON.rail, 0, 0.5, 0, { rz: RIGHT_ANGLE, m: LOG }),
  drumAt(0.125, 0.125, 0.3, 9, BEACON.rope, 0, 0.5, 0, { rz: RIGHT_ANGLE, m: CLOTH }),
  boxAt(0.04, 0.3, 0.04, IRON_COLOR, 0.4, 0.4, 0),
  boxAt(0.18, 0.04, 0.04, IRON_COLOR, 0.45, 0.26, 0),
];

/**
 * The door stands at y 0.3, the top of the tower's octagonal base, and the step rises the same
 * 0.3. The middle stone of the lintel reaches 0.03 further out than the rest.
 */
const entrance = (): BufferGeometry[] => [
  ...placeParts(doorParts({ w: 0.8, h: 1.45, arch: true, color: 0x6a4424, frame: 0xd8cdb4, step: false }), {
    x: 1.16,
    y: 0.3,
  }),
  boxAt(0.16, 0.14, 1.12, 0xe0d6be, 1.2, 1.92, 0, stone),
  boxAt(0.18, 0.22, 0.16, 0xe8dec6, 1.22, 1.9, 0, stone),
  ...placeParts(stepParts(1, 0.95, 0.3, 0.32, 0x847c6e), { x: 1.48 }),
  ...SIDES.flatMap((side) => ringSet(wallLamp(), degrees(36 * side), 1.14, 1.3)),
];
