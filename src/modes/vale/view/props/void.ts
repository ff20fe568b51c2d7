/*
 * Builds the props of a dark, broken land: obelisk, plant, shrine, rift, floating islet and gate.
 * Dark parts are joined into the main geometry, while crystals and the tear that give light go
 * into a separate glow, and both must be placed alike to stay together. Shapes with several arms
 * are worked out once along an axis and then turned, or set round a circle by angle. Where an rng
 * is handed in, the sequence of draws decides the result.
 */
import type { BufferGeometry } from 'three';
import { crystalCluster } from '../../../../art/models/buildings/cityprops';
import { boxAt, coneAt, drumAt } from '../../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../../art/models/detail';
import { joinParts, RIGHT_ANGLE } from '../../../../art/models/kit';
import { stoneColumn } from './canyon';
import {
  chainParts,
  crystalAt,
  onBothSides,
  type Parts,
  type PropRecord,
  placeGeometry,
  propRecord,
  type Random,
  rubbleRing,
  torusPart,
} from './parts';

/** The void: dark stone, caged light, and ground that no longer hangs together. */

const { SOIL, STONE } = DETAIL_MAT;

export const glowCrystal = (color: number): BufferGeometry => crystalCluster(color);

/**
 * A drum with four sides is a square shaft, and the eighth of a turn lines its faces up with the
 * plinth. The crystal reaches down to 5.88, a little into the shaft's top at 6.
 */
export const voidObelisk = (): PropRecord =>
  propRecord(
    joinParts([
      drumAt(0.35, 0.7, 6, 4, 0x2a2238, 0, 3, 0, { ry: Math.PI / 4 }),
      boxAt(1.8, 0.4, 1.8, 0x1e1828, 0, 0.2, 0),
    ]),
    1,
    6.3,
    crystalAt(0.45, 0xc070ff, 0, 6.6, 0, { sy: 1.6 }),
  );

/** A plant of the void: dark stalks that curl, each with a light at its end. */
export function voidGlowProp(rng: Random): PropRecord {
  const stalks: Parts = [drumAt(0.22, 0.42, 0.22, 6, 0x2a1e38, 0, 0.1, 0)];
  const lights: Parts = [];
  const count = 3 + Math.floor(3 * rng());
  for (let i = 0; i < count; i++) {
    const height = 1.1 + 1.3 * rng();
    const turn = { ry: (2 * Math.PI * i) / count + 0.6 * rng() };
    const lean = 0.18 + 0.12 * rng();
    // The joint of the bent stalk, 0.62 of the height along the leaning lower piece. With height 2
    // and lean 0.18 it is at about x 0.34, y 1.22.
    const [x, y] = [0.12 + 0.62 * height * Math.sin(lean), 0.62 * height * Math.cos(lean)];
    // The lower piece is 0.66 of the height long, more than the 0.62 to the joint, so the two
    // pieces overlap and the bend stays closed.
    const stalk = [
      drumAt(0.055, 0.09, 0.66 * height, 5, 0x3e2c56, 0.12 + (x - 0.12) / 2, y / 2, 0, { rz: -lean }),
      drumAt(0.035, 0.055, 0.42 * height, 5, 0x4e3a6a, x + 0.14 * height, y + 0.13 * height, 0, { rz: -0.8 }),
    ];
    stalks.push(...stalk.map((part) => placeGeometry(part, turn)));
    const color = rng() < 0.5 ? 0xc070ff : 0x8a60ff;
    const bulb = crystalAt(0.13 + 0.07 * rng(), color, x + 0.3 * height, y + 0.24 * height, 0, { sy: 1.4 });
    // Stalk and bulb are both laid out in the x-y plane, so the bulb needs the very same turn to
    // stay on its stalk's end.
    lights.push(placeGeometry(bulb, turn));
  }
  return propRecord(joinParts(stalks), 0.9, 2.4, joinParts(lights));
}

export function voidShrine(): PropRecord {
  const [dark, stone] = [0x2a2238, 0x3a2e4a];
  const parts: Parts = [
    drumAt(3, 3.8, 1.4, 8, stone, 0, 0.7, 0, { m: STONE }),
    drumAt(2.6, 3, 0.5, 8, dark, 0, 1.65, 0),
    torusPart([2.5, 0.16, 4, 14], dark, { y: 2.4, rx: RIGHT_ANGLE }),
    torusPart([2.5, 0.16, 4, 14], dark, { y: 9.1, rx: RIGHT_ANGLE }),
  ];
  for (let i = 0; i < 5; i++) {
    const angle = (2 * Math.PI * i) / 5;
    // The bars stand at the rings' own radius of 2.5 and run from y 2 to 9.2, so they pass through
    // both rings and close the cage.
    parts.push(boxAt(0.26, 7.2, 0.26, dark, 2.5 * Math.cos(angle), 5.6, 2.5 * Math.sin(angle)));
  }
  for (let i = 0; i < 3; i++) {
    const angle = (2 * Math.PI * i) / 3 + 0.5;
    const [c, s] = [Math.cos(angle), Math.sin(angle)];
    parts.push(
      drumAt(0.6, 0.85, 6.4, 6, stone, 8.5 * c, 3.2, 8.5 * s, { m: STONE }),
      crystalAt(0.6, dark, 8.5 * c, 6.8, 8.5 * s),
      ...chainParts(8.5 * c, 6.2, 8.5 * s, 2.6 * c, 6.4, 2.6 * s, 0x4a3e5a, 1.1),
    );
  }
  // The outer crystal reaches 1.9 * 1.75, about 3.3, up and down from 5.8. It thus spans from 2.48
  // to 9.12, nearly the whole space between the rings.
  const glow = joinParts([
    crystalAt(1.9, 0xc070ff, 0, 5.8, 0, { sy: 1.75 }),
    crystalAt(1, 0xf0c8ff, 0, 5.8, 0, { sy: 1.6 }),
  ]);
  return propRecord(joinParts(parts), 9.5, 10, glow);
}

/** A tear in the air, brighter inside. */
export function voidRift(rng: Random): PropRecord {
  const tear: Parts = [];
  let [z, y] = [0, 1.2];
  for (let i = 0; i < 7; i++) {
    const z2 = (rng() - 0.5) * 1.6;
    const y2 = y + 1 + 0.5 * rng();
    const length = Math.hypot(z2 - z, y2 - y);
    // The angle from +y towards +z, which is how a turn about x moves an upright box. A step of
    // 0.4 in z and 1.2 in y gives a length of 1.26 and a turn of 0.32.
    const rx = Math.atan2(z2 - z, y2 - y);
    const [midY, midZ] = [(y + y2) / 2, (z + z2) / 2];
    // Both boxes are longer than the step, so they overlap at the kinks. The violet one is widest,
    // 0.9, at the fourth piece and set back by 0.02, which leaves the pale core in front of it on
    // the +x side.
    tear.push(
      boxAt(0.9 - 0.1 * Math.abs(i - 3), length + 0.2, 0.08, 0x7a30d0, -0.02, midY, midZ, { rx }),
      boxAt(0.32, length + 0.1, 0.1, 0xf0d0ff, 0, midY, midZ, { rx }),
    );
    // The next piece starts where this one ended, which keeps the tear in one line.
    [z, y] = [z2, y2];
  }
  const parts = rubbleRing(rng, 7, 2.2, 0x3a2a4a, 0.9);
  for (let i = 0; i < 5; i++) {
    const radius = 0.3 + 0.2 * rng();
    const at = [(rng() - 0.5) * 2, 1.5 + 6 * rng(), (rng() - 0.5) * 3] as const;
    parts.push(crystalAt(radius, 0x5a4a7a, ...at, { ry: 3 * rng() }));
  }
  return propRecord(joinParts(parts), 2.8, 9.5, joinParts(tear));
}

export function skyIslet(rng: Random): BufferGeometry {
  const radius = 2.4 + 1.6 * rng();
  const parts: Parts = [
    coneAt(radius, 1.6 * radius, 7, 0x3a2a4a, 0, -0.8 * radius, 0, { rx: Math.PI, m: SOIL }),
    drumAt(1.04 * radius, radius, 0.6, 7, 0x5a4a7a, 0, 0.3, 0),
    drumAt(0.98 * radius, 1.04 * radius, 0.18, 7, 0x6a4a9a, 0, 0.68, 0),
  ];
  // Sunk slightly into the top, which lies at 0.77, so the column does not seem to hover.
  if (rng() < 0.7) parts.push(placeGeometry(stoneColumn(rng, 0x6a5a8a), { x: 0.3 * radius, y: 0.7, s: 0.7 }));
  for (let i = 0; i < 4; i++) {
    const angle = 2 * Math.PI * rng();
    const [x, z] = [0.5 * radius * Math.cos(angle), 0.5 * radius * Math.sin(angle)];
    // Halfway out the cone's underside is about 0.8 radius deep. These spikes start inside the
    // rock and their points come out below it: at radius 3 and length 1.2 they run from -1.6 to
    // -2.8.
    parts.push(coneAt(0.12, 1.2 + rng(), 4, 0x2a1e38, x, -0.6 * radius - 0.4, z, { rx: Math.PI }));
  }
  return joinParts(parts);
}

/** Two pillars that lean to each other; of a broken gate one has fallen. */
export function runeGate(rng: Random, broken: boolean): BufferGeometry {
  const [pillar, base] = [0x4a3a62, 0x342848];
  const parts: Parts = onBothSides((e) => {
    // Only the pillar on the +z side breaks, to a height of 3 to 5, and it loses its slanting arm.
    // A whole gate takes no draw from rng.
    const height = broken && e === 1 ? 3 + 2 * rng() : 7;
    return joinParts([
      boxAt(1.2, height, 1.2, pillar, 0, height / 2, 2.8 * e, { m: STONE }),
      boxAt(1.6, 0.6, 1.6, base, 0, 0.3, 2.8 * e, { m: STONE }),
      ...(broken && e === 1 ? [] : [boxAt(1, 3.8, 1, pillar, 0, 8.4, 1.5 * e, { rx: -0.62 * e, m: STONE })]),
    ]);
  });
  if (broken) parts.push(...rubbleRing(rng, 4, 2.6, 0x3a2a4a, 0.8));
  else parts.push(crystalAt(0.8, base, 0, 10.1, 0, { sy: 1.4 }));
  return joinParts(parts);
}
