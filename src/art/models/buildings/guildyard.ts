/*
 * Fills a training yard according to the discipline, and also makes a bowl of fire. The yard's
 * middle and length in x are worked out once and handed to one of three builders, which set their
 * props at fixed places in z: larger things behind, at negative z, and the line, circle or ring in
 * front. Level and tier add props or enlarge them, and short yards get closer targets or a smaller
 * circle or ring. Single props are made around their own origin, turned where needed and then
 * moved into the yard.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, placeParts, RIGHT_ANGLE, spherePrim } from '../kit';
import { trainingDummy, weaponRack } from './arms';
import { GUILD_CREAM, GUILD_GOLD, GUILD_PLINTH } from './guildcolors';
import {
  BRASS_COLOR,
  FLAME_ORANGE,
  FLAME_YELLOW,
  GOLD_COLOR,
  IRON_COLOR,
  jitterColor,
  mixColor,
  shadeColor,
  TIMBER_COLOR,
  WOOD_COLOR,
} from './kit/color';
import { boxAt, coneAt, drumAt } from './kit/forms';
import { cargoStack, crystalShard } from './props';

/** Where the guild trains: targets, a rune circle or a fighting ring, by its discipline. */

const { CLOTH, GLASS, PLANK, SOIL, STONE, THATCH } = DETAIL_MAT;

/** Between `x0` and `x1`; `tier` is 0, 1 or 2. */
export function classYard(
  level: number,
  tier: number,
  kind: string,
  color: number,
  x0: number,
  x1: number,
): BufferGeometry[] {
  // The builders work from the middle and the length; the two ends are not passed on.
  const [x, length] = [(x0 + x1) / 2, x1 - x0];
  // A kind that is neither of these two gets the fighting ring, in line with the default colour
  // and emblem.
  if (kind === 'ranged') return shootingYard(level, tier, color, x, length);
  if (kind === 'magic') return runeYard(level, tier, color, x, length);
  return fightingYard(level, tier, color, x, length);
}

// Ranged

function shootingYard(level: number, tier: number, color: number, x: number, length: number): BufferGeometry[] {
  const targets = level >= 3 ? 3 : 2;
  // Targets stand 0.72 apart at most and move closer in a short yard. Three targets in a length of
  // 2 stand 1.6 / 2.4, about 0.67, apart.
  const apart = Math.min(0.72, (length - 0.4) / (targets - 0.6));
  const size = tier === 2 ? 1.12 : 1;
  const parts = [
    boxAt(length - 0.3, 0.02, 0.08, GUILD_CREAM, x, 0.06, 0.72),
    ...quiverStand(x - 0.3 * length, 1.25, color),
  ];
  for (let k = 0; k < targets; k++) {
    // Spreads the row evenly around the middle: three targets at -apart, 0 and +apart, two at half
    // of `apart` to either side.
    const at = x + (k - (targets - 1) / 2) * apart;
    // Turned from +x to +z, so that the targets face the line on the ground at z = 0.72.
    parts.push(...placeParts(classTarget(size, color), { x: at, z: -1.72, ry: -RIGHT_ANGLE }));
    if (tier > 0) parts.push(...cargoStack(at, -2.2, RIGHT_ANGLE + 0.05 * (k - 1)));
  }
  if (tier > 0) parts.push(...quiverStand(x + 0.32 * length, 1.1, color));
  if (tier === 2) parts.push(...cargoStack(x + 0.05 * length, 1.3, 0.3));
  // The rack comes with level 2, and its third bow with tier 1.
  if (level >= 2) parts.push(...placeParts(bowRack(tier > 0 ? 3 : 2), { x, z: 1.95 }));
  return parts;
}

/** Faces +x, leaning back, with two arrows in it. */
function classTarget(s: number, color: number): BufferGeometry[] {
  // Radius of the straw disc; `high` is the height of its middle.
  const boss = 0.46 * s;
  const high = 0.95 * s;
  // `share` is the part of the disc's radius that a ring covers. Smaller rings are set 0.015
  // further out than the one beneath, so every colour shows.
  const ring = (share: number, x: number, paint: number) =>
    drumAt(share * boss, share * boss, 0.03, 12, paint, x, 0, 0, { rz: RIGHT_ANGLE });
  // The shaft slopes down toward its tail by 0.15 radians. At the feathers, 0.22 from the shaft's
  // middle, that is about 0.033, which the 0.035 in their height follows.
  const arrow = (y: number, z: number) => [
    drumAt(0.012, 0.012, 0.5, 3, 0xc8a878, 0.38, y, z, { rz: RIGHT_ANGLE - 0.15 }),
    boxAt(0.1, 0.05, 0.012, color, 0.6, y - 0.035, z, { rz: -0.15 }),
  ];
  const disc = [
    drumAt(boss, boss, 0.22, 12, 0xdcbc6a, 0, 0, 0, { rz: RIGHT_ANGLE, m: THATCH }),
    ring(0.8, 0.12, GUILD_CREAM),
    ring(0.6, 0.135, color),
    ring(0.38, 0.15, GUILD_CREAM),
    ring(0.17, 0.165, GUILD_GOLD),
    ...arrow(0.1 * s, 0.12 * s),
    ...arrow(-0.16 * s, -0.05 * s),
  ];
  const leg = { m: PLANK };
  // The disc with its rings and arrows is built upright, then lifted and tilted as one piece. The
  // two front legs share its tilt of 0.22, while the rear leg leans the other way to prop it from
  // behind.
  return [
    ...placeParts(disc, { y: high, rz: 0.22 }),
    ...[-0.7, 0.7].map((side) =>
      boxAt(0.06, high + 0.3, 0.06, TIMBER_COLOR, 0.02, (high + 0.3) / 2 - 0.02, side * boss, { ...leg, rz: 0.22 }),
    ),
    boxAt(0.06, 1.1 * high, 0.06, TIMBER_COLOR, -0.33 * s, 0.5 * high, 0, { ...leg, rz: -0.4 }),
  ];
}

/** A bucket of arrows. */
function quiverStand(x: number, z: number, color: number): BufferGeometry[] {
  const parts = [
    drumAt(0.16, 0.13, 0.44, 8, TIMBER_COLOR, 0, 0.22, 0, { m: PLANK }),
    drumAt(0.17, 0.17, 0.05, 8, BRASS_COLOR, 0, 0.42, 0),
  ];
  // Four arrows, a quarter turn apart, with feathers alternating between cream and the
  // discipline's colour.
  for (let k = 0; k < 4; k++) {
    const arrow = [
      drumAt(0.012, 0.012, 0.5, 3, 0xc8a878, 0, 0.58, 0),
      boxAt(0.05, 0.08, 0.02, k % 2 ? color : GUILD_CREAM, 0, 0.8, 0),
    ];
    // Lowering the arrow by 0.4 and raising it again with the tilt makes it lean around a point
    // near the bucket's rim. Tilted around its foot it would swing out through the side.
    const leaning = placeParts(placeParts(arrow, { y: -0.4 }), { x: 0.07, y: 0.4, rz: -0.12 });
    parts.push(...placeParts(leaning, { ry: k * RIGHT_ANGLE }));
  }
  return placeParts(parts, { x, z });
}

/** Along x. */
function bowRack(bows: number): BufferGeometry[] {
  const parts = [
    ...[-0.55, 0.55].map((x) => boxAt(0.07, 1.05, 0.07, WOOD_COLOR, x, 0.525, 0, { m: PLANK })),
    boxAt(1.25, 0.07, 0.07, WOOD_COLOR, 0, 1, 0, { m: PLANK }),
    boxAt(1.2, 0.05, 0.16, shadeColor(WOOD_COLOR, 0.85), 0, 0.3, 0, { m: PLANK }),
  ];
  for (let k = 0; k < bows; k++) {
    // The bow bulges 0.36 toward -x from its string, so the row is shifted by 0.12 to sit better
    // between the posts. Two strings hang at -0.06 and 0.3, three at -0.24, 0.12 and 0.48.
    const x = (k - (bows - 1) / 2) * 0.36 + 0.12;
    // Half a torus makes the bow, and the string's 0.72 is the distance between its ends.
    parts.push(
      coloredMesh(new TorusGeometry(0.36, 0.028, 4, 8, Math.PI), TIMBER_COLOR, {
        x,
        y: 0.68,
        z: 0.06,
        rz: RIGHT_ANGLE,
      }),
      boxAt(0.012, 0.72, 0.012, GUILD_CREAM, x, 0.68, 0.06),
    );
  }
  return parts;
}

// Magic

function runeYard(level: number, tier: number, color: number, x: number, length: number): BufferGeometry[] {
  const pale = mixColor(color, 0xffffff, 0.45);
  const deep = shadeColor(color, 0.55);
  // The circle stops growing at 0.84, reached at a length of 1.84. In shorter yards the radius
  // shrinks so that the base stays near the yard's width.
  const parts = placeParts(runeCircle(tier, color, Math.min(0.84, length / 2 - 0.08)), { x, z: 1.42 });
  // Two pillars from level 4, one at levels 2 and 3, none below that.
  const pillars = level >= 4 ? [-0.55, 0.55] : level >= 2 ? [0.35] : [];
  for (const along of pillars) parts.push(...crystalPillar(x + along, -1.7, 0.8 + 0.2 * tier, pale, deep));
  // The reading stand takes the left side until the second pillar claims it, so levels below 4
  // have something there.
  if (pillars.length < 2) {
    parts.push(
      boxAt(0.3, 0.05, 0.3, TIMBER_COLOR, x - 0.35, 0.065, -1.6, { m: PLANK }),
      boxAt(0.1, 0.8, 0.1, TIMBER_COLOR, x - 0.35, 0.4, -1.6, { m: PLANK }),
      boxAt(0.34, 0.05, 0.44, TIMBER_COLOR, x - 0.35, 0.84, -1.6, { rx: 0.4, m: PLANK }),
      boxAt(0.28, 0.04, 0.36, GUILD_CREAM, x - 0.35, 0.875, -1.585, { rx: 0.4 }),
    );
  }
  // The highest tier adds a cluster of crystals behind, the outer two leaning away from the tall
  // one.
  if (tier === 2) {
    parts.push(
      ...crystalShard(x, 0, -2.1, 0.85, 0.18, pale),
      ...crystalShard(x + 0.24, 0, -2, 0.5, 0.12, deep, { rz: -0.3 }),
      ...crystalShard(x - 0.22, 0, -2.05, 0.45, 0.1, pale, { rz: 0.35 }),
    );
  }
  return parts;
}

/** Runes between standing stones, around an orb that hangs in the air. */
function runeCircle(tier: number, color: number, r: number): BufferGeometry[] {
  const pale = mixColor(color, 0xffffff, 0.45);
  const deep = shadeColor(color, 0.55);
  // A torus with three-sided tubes keeps the rings light; the flat ones and the hoops differ only
  // in size and turn.
  const ring = (radius: number, tube: number, segments: number) => new TorusGeometry(radius, tube, 3, segments);
  // The orb floats at 1.15, 1.3 or 1.45 by tier, and its hoops share this height so that they stay
  // around it.
  const orb = 1.15 + 0.15 * tier;
  // The ground rings are turned flat in the geometry itself. The scale of 0.5 in y then lowers
  // their height and does not squash the circle.
  const parts = [
    drumAt(r + 0.06, r + 0.1, 0.1, 20, 0x4e4a5e, 0, 0.05, 0, { m: STONE }),
    coloredMesh(ring(0.86 * r, 0.045, 20).rotateX(RIGHT_ANGLE), pale, { y: 0.11, sx: 1, sy: 0.5, sz: 1, m: GLASS }),
    coloredMesh(ring(0.52 * r, 0.035, 16).rotateX(RIGHT_ANGLE), pale, { y: 0.11, sx: 1, sy: 0.5, sz: 1, m: GLASS }),
    coneAt(0.16, 0.36, 6, deep, 0, 0.28, 0),
    drumAt(0.2, 0.14, 0.06, 6, GOLD_COLOR, 0, 0.47, 0),
    coloredMesh(spherePrim(0.26, 10, 8), mixColor(pale, 0xffffff, 0.4), { y: orb, m: GLASS }),
    coloredMesh(ring(0.42, 0.025, 18), GUILD_GOLD, { y: orb, rx: RIGHT_ANGLE + 0.5 }),
  ];
  // The second hoop tilts against the first, so the two cross around the orb.
  if (tier > 0) parts.push(coloredMesh(ring(0.5, 0.02, 18), pale, { y: orb, rx: RIGHT_ANGLE - 0.6, ry: 0.8 }));
  // Keep this number even: heights alternate with k, and an odd count would put two low stones
  // side by side where the circle closes.
  const stones = tier > 0 ? 8 : 6;
  for (let k = 0; k < stones; k++) {
    const high = 0.34 + 0.18 * (k % 2) + 0.06 * tier;
    // One stone with its rune, set along +x and then turned into place. The rune's 0.69r is midway
    // between the rings at 0.52r and 0.86r.
    const station = [
      boxAt(0.12, 0.03, 0.2, pale, 0.69 * r, 0.105, 0, { m: GLASS }),
      boxAt(0.14, high, 0.12, jitterColor(0x8a8698, k, 0.08), r + 0.02, 0.07 + high / 2, 0, { m: STONE }),
    ];
    parts.push(...placeParts(station, { ry: (-k * Math.PI * 2) / stones }));
  }
  return parts;
}

function crystalPillar(x: number, z: number, height: number, pale: number, deep: number): BufferGeometry[] {
  // `height` is that of the shaft alone. The plinth and the cap add 0.25 below the crystal, so a
  // shaft of 1 carries it at 1.25.
  return [
    boxAt(0.4, 0.16, 0.4, GUILD_PLINTH, x, 0.08, z, { m: STONE }),
    drumAt(0.12, 0.17, height, 6, 0x8a8698, x, 0.16 + height / 2, z, { m: STONE }),
    drumAt(0.18, 0.13, 0.09, 6, deep, x, 0.2 + height, z),
    ...crystalShard(x, 0.25 + height, z, 0.62, 0.14, pale),
  ];
}

// Melee

function fightingYard(level: number, tier: number, color: number, x: number, length: number): BufferGeometry[] {
  // The ring's half width is at most 0.8, reached at a length of 1.8.
  const parts = placeParts(fightingRing(level, color, Math.min(0.8, length / 2 - 0.1)), { x, z: 1.42 });
  // Adds straight to `parts`, so it must come after that list is made. `up` is the floor's height:
  // 0.12 inside the ring, on top of the sand, and 0 on open ground.
  const dummy = (dx: number, z: number, turn: number, up = 0) =>
    parts.push(...placeParts(trainingDummy(x + dx, z, turn, mixColor(0xc8a868, color, 0.1)), { y: up }));
  dummy(-0.2, 1.47, 0.3, 0.12);
  // The first dummy is there at any level. Tier 1 puts a second in the ring, level 3 adds one
  // behind, and tier 2 another.
  if (tier > 0) dummy(0.32, 1.17, -0.6, 0.12);
  if (level >= 3) dummy(0.55, -1.35, -0.4);
  if (tier === 2) dummy(0.05, -1.3, 0.5);
  if (level >= 2) parts.push(...placeParts(weaponRack(1.2, 'mix'), { x: x - 0.1, z: -2.1, ry: -RIGHT_ANGLE }));
  if (tier > 0) parts.push(...placeParts(shieldRack(color), { x: x - 0.55, z: -1.35, ry: -RIGHT_ANGLE }));
  return parts;
}

/** Sand between ropes. */
function fightingRing(level: number, color: number, r: number): BufferGeometry[] {
  // Middle of the wooden edging. It runs 0.01 into the sand, which ends at r + 0.12, so no gap
  // opens between them.
  const edge = r + 0.14;
  const parts = [boxAt(2 * r + 0.24, 0.12, 2 * r + 0.24, 0xe2c992, 0, 0.06, 0, { m: SOIL })];
  // Each pass makes one side across x and one across z, together with the two corner posts at that
  // x, so two passes close the square.
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.06, 0.14, 2 * r + 0.3, WOOD_COLOR, edge * side, 0.07, 0, { m: PLANK }),
      boxAt(2 * r + 0.3, 0.14, 0.06, WOOD_COLOR, 0, 0.07, edge * side, { m: PLANK }),
    );
    for (const end of [-1, 1]) {
      parts.push(
        boxAt(0.11, 0.85, 0.11, TIMBER_COLOR, r * side, 0.5, r * end, { m: PLANK }),
        boxAt(0.17, 0.14, 0.17, color, r * side, 0.9, r * end, { m: CLOTH }),
      );
    }
    // The upper rope is always there, and the lower one joins it from level 2.
    for (const y of level >= 2 ? [0.74, 0.45] : [0.74]) {
      parts.push(
        boxAt(0.035, 0.035, 2 * r, 0xeedcae, r * side, y, 0),
        boxAt(2 * r, 0.035, 0.035, 0xeedcae, 0, y, r * side),
      );
    }
  }
  return parts;
}

/** Faces +x. */
function shieldRack(color: number): BufferGeometry[] {
  const parts = [
    ...[-0.35, 0.35].map((z) => boxAt(0.07, 0.7, 0.07, WOOD_COLOR, 0, 0.35, z, { m: PLANK })),
    boxAt(0.07, 0.07, 0.8, WOOD_COLOR, 0, 0.62, 0, { m: PLANK }),
  ];
  // One shield in the discipline's colour and one in cream, on either side of the rack's middle.
  for (const [z, field] of [
    [0.19, color],
    [-0.19, GUILD_CREAM],
  ] as const) {
    // biome-ignore format: two shields
    const shield = [
      drumAt(0.2, 0.2, 0.04, 10, field, 0, 0, 0, { rz: RIGHT_ANGLE, m: PLANK }),
      drumAt(0.05, 0.05, 0.06, 6, BRASS_COLOR, 0.03, 0, 0, { rz: RIGHT_ANGLE }),
    ];
    // The shield is finished with its boss first and then leaned back as one piece against the
    // rail.
    parts.push(...placeParts(shield, { x: 0.08, y: 0.48, z, rz: 0.15 }));
  }
  return parts;
}

/** A bowl of fire for the top of a pillar. */
export function brazierParts(): BufferGeometry[] {
  // The origin is the bowl's foot, so it can be set straight on a pillar's top. The flames start
  // just below the rim, the yellow one wholly inside the orange.
  return [
    drumAt(0.2, 0.1, 0.16, 7, IRON_COLOR, 0, 0.08, 0),
    drumAt(0.21, 0.21, 0.03, 7, BRASS_COLOR, 0, 0.16, 0),
    coneAt(0.16, 0.42, 6, FLAME_ORANGE, 0, 0.36, 0, { m: GLASS }),
    coneAt(0.08, 0.28, 5, FLAME_YELLOW, 0, 0.32, 0, { m: GLASS }),
  ];
}
