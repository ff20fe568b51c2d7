/*
 * Models the canyon's props out of simple solids, with sizes and turns varied by the generator
 * handed in. The smaller builders return one merged geometry for the caller to wrap; the landmarks
 * and the pond return a record with radius and height, and those with water carry it as a separate
 * geometry. Shapes are stacked by a running height, or modelled round the origin and then moved as
 * a whole. The order and number of draws are part of the result: one more draw changes whatever is
 * built later from the same generator.
 */
import type { BufferGeometry } from 'three';
import { boxAt, coneAt, drumAt } from '../../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../../art/models/detail';
import { joinParts, type Placement, placeParts, RIGHT_ANGLE } from '../../../../art/models/kit';
import { tuftGeometry } from '../../../../art/models/scenery';
import {
  boulderPart,
  faceted,
  fallingSheet,
  onBothSides,
  type Parts,
  type PropRecord,
  placeGeometry,
  poolDisc,
  propRecord,
  type Random,
  rockAt,
  rubbleRing,
  sphereAt,
  torusPart,
} from './parts';

/** The canyon: layered rock, old columns, palms by the water, and what giants left behind. */

const { SOIL, LOG, MARBLE } = DETAIL_MAT;

const MESA_LAYERS = [0xb0623e, 0xc8845a, 0x9a5236, 0xd8a070, 0xa85a38, 0xc07048] as const;

/** Rock in layers of three to five colours, each narrower than the one below. */
export function mesa(rng: Random, k = 1): BufferGeometry {
  // The foot is 2.4 to 4 wide in radius. The factor k stretches the layers' heights and leaves the
  // radius alone.
  let radius = 2.4 + 1.6 * rng();
  const layers = 3 + Math.floor(3 * rng());
  let y = 0;
  const parts: Parts = [];
  for (let i = 0; i < layers; i++) {
    const height = (1.1 + 2 * rng()) * k;
    // Each layer ends at 84 to 96 percent of its foot, and the next starts from that radius: a
    // foot of 3 with a factor of 0.9 hands on 2.7.
    const top = radius * (0.84 + 0.12 * rng());
    // The random offset of 0 to 2 can give neighbours the same colour: layer 0 with offset 1 and
    // layer 1 with offset 0 both take entry 1. The remainder keeps the index in range, so the
    // fallback merely satisfies the type.
    const color = MESA_LAYERS[(i + Math.floor(3 * rng())) % MESA_LAYERS.length] ?? 0;
    parts.push(drumAt(top, radius, height, 7, color, 0, y + height / 2, 0, { ry: 3 * rng(), m: SOIL }));
    // About half the layers get a ledge at their foot, 6 percent wider than the rock, which hides
    // the seam below.
    if (rng() < 0.5) {
      parts.push(drumAt(1.06 * radius, 1.06 * radius, 0.22, 7, 0x7a3e26, 0, y + 0.11, 0, { ry: 3 * rng() }));
    }
    y += height;
    radius = top;
  }
  parts.push(drumAt(1.06 * radius, radius, 0.4, 7, 0x8a4a30, 0, y + 0.2, 0, { m: SOIL }));
  const rock = faceted(parts);
  // Six mesas in ten carry a tuft of grass. It is joined after `faceted` has run, so that step
  // does not touch it, and it stands at y + 0.4, the top of the cap.
  if (rng() >= 0.6) return rock;
  return joinParts([rock, placeGeometry(tuftGeometry(0xa89050), { x: 0.3 * radius, y: y + 0.4, s: 1.4 })]);
}

const HOODOO_LAYERS = [0xa8583a, 0xc87a4a, 0x8a4a30, 0xd09060] as const;

/** A needle of rock that the wind has left, with a harder stone on top. */
export function hoodoo(rng: Random): BufferGeometry {
  const drums = 3 + Math.floor(3 * rng());
  let radius = 1;
  let y = 0;
  const parts: Parts = [];
  for (let i = 0; i < drums; i++) {
    const height = 0.6 + 1.2 * rng();
    // Five drums at the strongest taper still leave a radius of about 0.29, so the needle never
    // closes to a point.
    const top = radius * (0.78 + 0.2 * rng());
    const color = HOODOO_LAYERS[(i + Math.floor(2 * rng())) % HOODOO_LAYERS.length] ?? 0;
    parts.push(drumAt(top, radius, height, 7, color, 0, y + height / 2, 0, { ry: 3 * rng(), m: SOIL }));
    y += height;
    radius = top;
  }
  // The cap widens upwards to 1.25 times the neck, which makes it overhang.
  parts.push(drumAt(1.25 * radius, radius, 0.35, 7, 0x7a4028, 0, y + 0.17, 0, { m: SOIL }));
  return faceted(parts);
}

const PLINTH = 0xa08860;

/**
 * An intact column is 6 metres of shaft with a capital and takes no random numbers; a broken one
 * has 1.6 to 5.6 metres.
 */
export function stoneColumn(rng: Random, color = 0xd2b88e, broken = true): BufferGeometry {
  const height = broken ? 1.6 + 4 * rng() : 6;
  const foot = 0.55;
  const parts = [
    boxAt(1.7, 0.55, 1.7, PLINTH, 0, 0.27, 0, { m: MARBLE }),
    drumAt(0.5, 0.58, height, 8, color, 0, foot + height / 2, 0, { m: MARBLE }),
  ];
  // Rings every 1.5 metres, the first 1.6 above the plinth. An intact shaft gets three, at 2.15,
  // 3.65 and 5.15; the shortest broken one gets none.
  for (let y = foot + 1.6; y < foot + height; y += 1.5) parts.push(drumAt(0.6, 0.6, 0.08, 8, PLINTH, 0, y, 0));
  if (!broken) {
    parts.push(boxAt(1.6, 0.5, 1.6, PLINTH, 0, foot + height + 0.25, 0, { m: MARBLE }));
    return joinParts(parts);
  }
  // A tilted cone makes the jagged break, leaning up to half a radian either way.
  parts.push(coneAt(0.52, 0.9, 5, color, 0, foot + height + 0.3, 0, { rz: 0.5 - rng(), m: MARBLE }));
  if (rng() < 0.7) {
    const lying = { rx: RIGHT_ANGLE, m: MARBLE };
    // The fallen drum is laid on its side at the origin first, so that the later turn swings it
    // about the upright axis. Its middle at 0.5 with a radius of 0.55 sinks it slightly into the
    // ground.
    const drum = drumAt(0.55, 0.55, 1.3, 8, color, 0, 0, 0, lying);
    const z = rng() - 0.5;
    parts.push(placeGeometry(drum, { x: 1.6, y: 0.5, z, ry: 2 * rng() }));
  }
  return joinParts(parts);
}

export function palmTree(rng: Random): BufferGeometry {
  const lean = 0.1 + 0.12 * rng();
  const parts: Parts = [];
  let x = 0;
  let y = 0;
  for (let i = 0; i < 6; i++) {
    // Each piece leans more than the last, so the trunk curves: a lean of 0.1 grows to 0.225 at
    // the sixth piece.
    const tilt = lean * (1 + 0.25 * i);
    const [dx, dy] = [0.75 * Math.sin(tilt), 0.75 * Math.cos(tilt)];
    const color = i % 2 === 0 ? 0x7a5a36 : 0x8a6a42;
    const radius = 0.24 - 0.015 * i;
    // Pieces are 0.78 long but advance by 0.75, and the overlap closes the joints where the tilt
    // changes. The negative turn leans them towards positive x, the way the running point moves.
    parts.push(drumAt(radius - 0.04, radius, 0.78, 6, color, x + dx / 2, y + dy / 2, 0, { rz: -tilt }));
    x += dx;
    y += dy;
  }
  for (let i = 0; i < 7; i++) {
    // The fronds are about 0.9 radians apart and stray by at most 0.4, so they cannot change
    // places.
    const angle = (2 * Math.PI * i) / 7 + 0.4 * rng();
    const color = i % 2 === 0 ? 0x4a9a42 : 0x3e8a3a;
    // Each frond rises a little from the heart and then hangs.
    const frond = joinParts([
      boxAt(1.3, 0.06, 0.55, color, 0.62, -0.02, 0, { rz: -0.06 }),
      boxAt(1.35, 0.05, 0.42, color, 1.82, -0.33, 0, { rz: -0.44 }),
    ]);
    // After the loop above, x and y are the top of the trunk; the fronds and the nuts hang from
    // there.
    parts.push(placeGeometry(frond, { x, y: y + 0.05, ry: angle }));
  }
  parts.push(
    sphereAt(0.2, 6, 5, 0x6a4a2a, x + 0.2, y - 0.16, 0.12),
    sphereAt(0.2, 6, 5, 0x6a4a2a, x - 0.1, y - 0.18, -0.2),
  );
  return joinParts(parts);
}

/** A cactus with one to three arms. */
export function canyonTallProp(rng: Random): BufferGeometry {
  const green = 0x5a8a4a;
  const light = 0x6e9c56;
  const height = 2.3 + 0.6 * rng();
  const parts = [
    drumAt(0.24, 0.28, height, 8, green, 0, height / 2, 0),
    sphereAt(0.24, 8, 4, light, 0, height, 0, { sy: 0.7 }),
    sphereAt(0.1, 6, 4, 0xe0507a, 0.05, height + 0.18, 0),
  ];
  const arms = 1 + Math.floor(3 * rng());
  for (let i = 0; i < arms; i++) {
    // Each further arm starts 0.45 higher, plus up to 0.3 by chance.
    const up = 0.7 + 0.45 * i + 0.3 * rng();
    const long = 0.6 + 0.5 * rng();
    const arm = joinParts([
      drumAt(0.13, 0.14, 0.5, 6, green, 0.35, up, 0, { rz: RIGHT_ANGLE }),
      sphereAt(0.15, 6, 5, green, 0.58, up, 0),
      drumAt(0.13, 0.15, long, 6, green, 0.58, up + long / 2, 0),
      sphereAt(0.135, 6, 4, light, 0.58, up + long, 0),
    ]);
    // An arm is modelled along x and then swung round the stem. Steps of 2.3 radians with up to 1
    // of chance keep even the first and third arms about 0.68 apart.
    parts.push(placeGeometry(arm, { ry: i * 2.3 + rng() }));
  }
  return joinParts(parts);
}

/** The bones of some beast; with a colour it lies in ash. */
export function lowProp(rng: Random, color = 0xe0d0ac): BufferGeometry {
  const parts: Parts = [];
  for (let i = 0; i < 5; i++) {
    // The ribs are largest at the second and third, 0.395, and fall to 0.295 at the last. The same
    // size is the height of the stone on top, so the spine follows the ribs.
    const size = 0.42 - 0.05 * Math.abs(i - 1.5);
    const rib = torusPart([size, 0.05, 4, 8, Math.PI * (0.75 + 0.25 * rng())], color, {
      x: -0.9 + 0.36 * i,
      ry: RIGHT_ANGLE,
    });
    parts.push(rib, rockAt(0.11, color, -0.9 + 0.36 * i, size, 0, { sx: 1.4, sy: 0.8, sz: 1 }));
  }
  parts.push(
    sphereAt(0.28, 8, 6, color, 1.02, 0.22, 0.1, { sx: 1.2, sy: 0.85, sz: 0.9 }),
    boxAt(0.34, 0.18, 0.26, color, 1.32, 0.14, 0.14, { ry: -0.3 }),
    sphereAt(0.075, 6, 4, 0x2a1e16, 1.2, 0.3, 0.27),
    sphereAt(0.075, 6, 4, 0x2a1e16, 1.22, 0.3, -0.06),
    coneAt(0.06, 0.4, 5, color, 0.92, 0.45, 0.35, { rx: 0.8 }),
    coneAt(0.06, 0.4, 5, color, 0.92, 0.45, -0.15, { rx: -0.8 }),
  );
  return joinParts(parts);
}

// What stands beside the long roads

const BONE = 0xb8a080;
const DARK_BONE = 0x6e5642;

export function giantSkull(rng: Random): PropRecord {
  const skull = joinParts([
    sphereAt(3, 12, 9, BONE, 0, 3.2, 0, { sx: 0.95, sy: 1.1, sz: 0.92, m: MARBLE }),
    boxAt(3.4, 2.4, 3.6, BONE, 0.5, 1.3, 0, { m: MARBLE }),
    boxAt(1.4, 3.4, 4.2, BONE, 2.3, 2.6, 0, { m: MARBLE }),
    boxAt(1.3, 0.8, 4.6, DARK_BONE, 2.95, 3.85, 0, { m: MARBLE }),
    boxAt(1.5, 1.7, 1, BONE, 3.2, 2.55, 0, { rz: 0.25, m: MARBLE }),
    ...onBothSides((e) => sphereAt(0.7, 8, 6, 0x2a1e16, 3, 3.15, 1.15 * e)),
    boxAt(0.5, 0.4, 2.4, DARK_BONE, 3.3, 1.45, 0),
    coneAt(1.9, 3.2, 7, 0x9a8266, 2.3, -0.5, 0, { rz: Math.PI, m: MARBLE }),
    boxAt(5.8, 1, 1.1, DARK_BONE, 0, 6.3, 0, { m: MARBLE }),
    boxAt(1.1, 1, 5.6, DARK_BONE, -0.4, 5.6, 0, { m: MARBLE }),
    ...onBothSides((e) => coneAt(0.75, 3, 7, 0xddd0aa, 0, 5.2, 3 * e, { rx: 0.75 * e })),
    sphereAt(1.7, 7, 5, 0x7a8a4a, -0.9, 5.4, 1.4, { sy: 0.38 }),
    sphereAt(1.2, 7, 5, 0x7a8a4a, 1.2, 6, -0.8, { sy: 0.3 }),
    boxAt(0.12, 2.6, 0.5, 0x4a3828, 3, 4.6, 0.4, { rz: 0.4 }),
  ]);
  // The skull is modelled upright and then tipped by 81 degrees as a whole. Rubble and sand are
  // added afterwards, so they stay level on the ground.
  return propRecord(
    joinParts([
      placeGeometry(skull, { rx: 0.45 * Math.PI, y: 1.6 }),
      ...rubbleRing(rng, 7, 5.2, 0xa88a68),
      sphereAt(2.4, 8, 5, 0xc8a878, 0.5, -0.6, 2.2, { sx: 1.6, sy: 0.35, sz: 1 }),
    ]),
    5.5,
    5.8,
  );
}

export function giantSword(rng: Random): PropRecord {
  // The blade runs from -2.05 to 10.45, so its lowest two metres are buried and the tilt does not
  // lift it out.
  const sword = joinParts([
    boxAt(0.45, 12.5, 2.3, 0x9aa4ac, 0, 4.2, 0, { m: MARBLE }),
    boxAt(0.52, 12.5, 0.32, 0xc4ccd2, 0, 4.2, 0),
    boxAt(0.5, 2.2, 2.36, 0x8a5a3a, 0, 7.2, 0),
    boxAt(0.5, 1.2, 2.36, 0x7a4a2e, 0, 2.2, 0),
    boxAt(1.1, 1.1, 6.8, 0x7a5a2a, 0, 10.9, 0, { m: MARBLE }),
    ...onBothSides((e) => coneAt(0.55, 1.3, 6, 0x8a6a30, 0, 10.9, 3.9 * e, { rx: RIGHT_ANGLE * e })),
    drumAt(0.4, 0.4, 3.2, 8, 0x4a3020, 0, 13, 0, { m: LOG }),
    sphereAt(0.8, 8, 6, 0x8a6a30, 0, 14.9, 0),
  ]);
  // The sword leans about the origin at ground level, while the mound that hides the entry point
  // stays upright.
  return propRecord(
    joinParts([
      placeGeometry(sword, { rz: 0.2, rx: 0.12 }),
      drumAt(2.4, 3.4, 0.7, 9, 0x9a7050, 0, 0.05, 0, { m: SOIL }),
      ...rubbleRing(rng, 8, 3.4, 0xa0603a, 0.9),
    ]),
    3.6,
    15.5,
  );
}

export function canyonFall(rng: Random): PropRecord {
  // A factor of 1.6 raises the two flanking mesas without widening them; the wall between them is
  // 9 metres high.
  const [left, right] = [mesa(rng, 1.6), mesa(rng, 1.6)];
  const tuft = (at: Placement): BufferGeometry => placeGeometry(tuftGeometry(0x5a9a3a), at);
  const g = joinParts([
    placeGeometry(left, { x: -1.5, z: -3.6 }),
    placeGeometry(right, { x: -1.5, z: 3.6 }),
    boxAt(3.6, 9, 4.2, 0xa85a38, -2.2, 4.5, 0, { m: SOIL }),
    boxAt(3.8, 0.6, 4.6, 0x8a4a30, -2.1, 9.1, 0, { m: SOIL }),
    torusPart([1.1, 0.28, 4, 10], 0xf4fbff, { x: 0.6, y: 0.1, rx: RIGHT_ANGLE, sy: 0.4 }),
    sphereAt(0.55, 6, 4, 0xeef8ff, 0.4, 0.3, 0.6),
    sphereAt(0.45, 6, 4, 0xeef8ff, 0.7, 0.3, -0.5),
    ...placeParts(rubbleRing(rng, 9, 4.2, 0x9a5a3a, 0.8), { x: 2.4 }),
    tuft({ x: 4.6, z: 2.4, s: 1.6 }),
    tuft({ x: 3.4, z: -3.6, s: 1.4 }),
    torusPart([3.4, 0.35, 4, 16], 0x7a5a3a, { x: 2.4, y: 0.05, rx: RIGHT_ANGLE, sz: 0.5 }),
  ]);
  // The water stays out of the rock's geometry and goes into the record by itself. The pool's
  // radius of 3.3 fits inside the rim of 3.4.
  const water = joinParts([fallingSheet(2.4, 8.6, -0.35, 4.6), poolDisc(3.3, 16, 2.4, 0.04)]);
  return { ...propRecord(g, 6.2, 10), water };
}

/** A pond with reeds and lilies in a nook. */
export function oasisPond(rng: Random, radius: number): PropRecord {
  const parts: Parts = [torusPart([radius, 0.3, 4, 16], 0x8a7050, { y: 0.05, rx: RIGHT_ANGLE, sz: 0.5 })];
  for (let i = 0; i < 10; i++) {
    const angle = 2 * Math.PI * rng();
    const [x, z] = [(radius + 0.2) * Math.cos(angle), (radius + 0.2) * Math.sin(angle)];
    const s = 0.4 + 0.4 * rng();
    parts.push(boulderPart(0xa8906a, { x, z, sx: s, sy: 0.6 * s, sz: s }));
  }
  for (let i = 0; i < 7; i++) {
    const angle = 2 * Math.PI * rng();
    // Reeds gather at the shore, from three quarters of the radius to just beyond the edge.
    const away = radius * (0.75 + 0.3 * rng());
    for (let reed = 0; reed < 4; reed++) {
      // The middle stays at 0.5 whatever the height, so a reed of 1.6 reaches 0.3 below the ground
      // and ends at 1.3.
      const height = 1 + 0.6 * rng();
      const x = away * Math.cos(angle) + (rng() - 0.5) * 0.4;
      const z = away * Math.sin(angle) + (rng() - 0.5) * 0.4;
      parts.push(coneAt(0.05, height, 3, 0x5a8a3a, x, 0.5, z, { rx: (rng() - 0.5) * 0.3 }));
    }
  }
  for (let i = 0; i < 4; i++) {
    const angle = 2 * Math.PI * rng();
    const away = 0.6 * rng() * radius;
    // The pads lie at 0.07, just above the water at 0.04, so the two surfaces do not flicker
    // through each other.
    parts.push(drumAt(0.3, 0.3, 0.02, 7, 0x4a9a3a, away * Math.cos(angle), 0.07, away * Math.sin(angle)));
  }
  // The extra 0.6 makes room for the rim and its stones: a pond of 2.6 claims a radius of 3.2.
  return { ...propRecord(joinParts(parts), radius + 0.6, 1.6), water: poolDisc(radius, 16, 0, 0.04) };
}
