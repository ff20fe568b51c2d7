/*
 * Builds the frost tower for a given level as two lists, one of lit parts and one of glowing
 * parts. frostPlan derives the heights and widths from the level, and frostTowerFrame passes them
 * on, so that walls, support and crystal meet. Levels 1 and 2 hold the crystal over a carved post,
 * and from level 3 a twisted spire takes its place; later levels add veins, orbits and icicles.
 * Many parts are made once around the origin and then set out around the tower by angle, with gaps
 * left toward the door.
 */
import { type BufferGeometry, OctahedronGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, tubeBetween } from '../kit';
import { frostSkirt, heightGradient, ICE, iceCrystal, rangeGradient, spireRidge, starSpire } from './ice';
import { GOLD_COLOR, hashPair, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { flatNormals, halfDisc } from './kit/solids';
import { ringSet } from './towerdeck';
import { hoop, type LitAndGlow, type Muzzle, ringPoint, spikeToward } from './towerkit';

/** A small tower of slate under a floating crystal, which shoots frost. Its door faces the city at +x. */

const { PLANK, SLATE, STONE } = DETAIL_MAT;

const BASE = 0x8898aa;
const BODY = 0x70859c;
const TRIM = 0xa4b6c8;
const CAP = 0x5c6f86;
const RIME = 0xe6f4fc;
const POST = 0x667c96;
const SKIRT = 0xb4daf0;
/**
 * RUNE and GLOW colour parts of the glow list; the colours above them belong to the lit list.
 */
const RUNE = 0x7ae8ff;
const GLOW = 0xa8f2ff;

/** Turns an octagon so that a flat face looks along +x. */
const OCT_TURN = Math.PI / 8;
/**
 * Ratio between an octagon's face distance and its corner radius, about 0.924. Drums are sized by
 * their corners, so whatever sits on a face needs this factor: a radius of 0.55 puts the face at
 * 0.508.
 */
const FACE = Math.cos(OCT_TURN);

/**
 * The measures that several builders have to agree on. Heights count from the tower's own foot at
 * y = 0.
 */
interface FrostPlan {
  /** Height of the walls. */
  readonly wall: number;
  /** Top of what stands on them, and the foot of the crystal that floats above it. */
  readonly top: number;
  readonly foot: number;
  /**
   * Full height of the crystal, from `foot` to its tip.
   */
  readonly crystal: number;
  /**
   * Radius of the crystal, from which its prongs, shards and orbits take their distance.
   */
  readonly radius: number;
  /**
   * Height of the twisted spire; it has no effect on the tower below level 3.
   */
  readonly spire: number;
  /**
   * Goes with `twist` to both the spire and its veins, which need equal values to stay on the same
   * ridges.
   */
  readonly girth: number;
  readonly twist: number;
}

/**
 * Level 1 gives a wall of 0.78, a post of the same height, a top of 1.56 and a crystal from 1.61
 * up. Level 3 gives a wall of 0.9 and a spire of 1.31, so the top is 2.21. The crystal's foot
 * stays 0.05 above the top, which makes it float.
 */
function frostPlan(level: number): FrostPlan {
  const wall = 0.72 + 0.06 * level;
  const spire = 0.95 + 0.12 * level;
  const top = wall + (level < 3 ? 0.72 + 0.06 * level : spire);
  return {
    wall,
    spire,
    top,
    foot: top + 0.05,
    crystal: 0.5 + 0.06 * level,
    radius: 0.15 + 0.015 * level,
    girth: 0.3 + 0.02 * level,
    twist: 1.1 + 0.1 * level,
  };
}

/** The middle of the crystal. */
export function frostTowerMuzzle(level: number): Muzzle {
  // Read from the same plan as the model, so the muzzle moves with the crystal: level 3 gives a
  // height of 2.26 + 0.34 = 2.6 and a radius of 0.195.
  const { foot, crystal, radius } = frostPlan(level);
  return [foot + crystal / 2, radius];
}

/**
 * Gives the lit list alone, without crystal or runes; a caller that needs those takes the whole
 * frame.
 */
export const frostTowerGeometry = (level: number): BufferGeometry[] => frostTowerFrame(level).lit;

export function frostTowerFrame(level: number): LitAndGlow {
  const plan = frostPlan(level);
  const lit = [...tower(plan, level), ...doorway(plan.wall), ...frost(level)];
  const glow = [
    ...runes(plan.wall),
    iceCrystal(0, plan.foot, 0, plan.crystal, plan.radius, level < 3 ? 0.3 : 0.2),
    ...(level >= 4 ? veins(plan, level) : []),
    ...(level >= 5 ? orbits(plan) : []),
  ];
  // This limit has to match the one in frostPlan, which sets `top` for a post below level 3 and
  // for a spire from there on.
  if (level < 3) {
    const post = crystalPost(plan);
    lit.push(...post.lit, ...(level === 2 ? iceColumn(plan.wall) : []));
    glow.push(...post.glow);
  } else lit.push(...spires(plan, level));
  if (level >= 5) lit.push(...icicleFringe());
  return { lit, glow };
}

/**
 * `y` is the middle of the drum, not its foot: the base is 0.12 high at y = 0.06 and so stands on
 * the ground. The radii are measured to the corners.
 */
const octagon = (top: number, bottom: number, high: number, color: number, y: number, m = 0): BufferGeometry =>
  flatNormals(drumAt(top, bottom, high, 8, color, 0, y, 0, { ry: OCT_TURN, m }));

/**
 * The cone starts out white and takes its colour from the ICE gradient. `length` is given apart
 * from `aim`, so a caller can let the tip run past the point it aims at.
 */
const spike = (base: Point3, aim: Point3, radius: number, length: number): BufferGeometry =>
  heightGradient(flatNormals(spikeToward(base, aim, radius, length, 0xffffff, 5)), ICE);

// The tower

function tower({ wall }: FrostPlan, level: number): BufferGeometry[] {
  // The walls stand on the 0.12 base: at level 1 they are 0.66 high around 0.45, and so end at
  // 0.78.
  const parts = [
    octagon(0.7, 0.78, 0.12, BASE, 0.06, STONE),
    octagon(0.5, 0.6, wall - 0.12, BODY, (wall + 0.12) / 2, SLATE),
    octagon(0.62, 0.62, 0.04, TRIM, 0.13),
    octagon(0.44, 0.56, 0.08, CAP, wall + 0.02, STONE),
    octagon(0.5, 0.575, 0.035, RIME, wall + 0.055),
  ];
  for (let j = 0; j < 6; j++) {
    const angle = (j * Math.PI) / 3 + 0.6;
    // Leaves out clumps within about 32 degrees of the door. Of the six angles only the last,
    // about 334 degrees, is that close, so five remain.
    if (Math.cos(angle) > 0.85) continue;
    const clump = ballAt(0.09 + 0.04 * hashPair(j, 21), jitterColor(RIME, j, 0.04), 0, 0, 0, { sy: 0.45, sz: 1.7 });
    parts.push(...ringSet([clump], angle, 0.47, wall + 0.06));
  }
  // The two corners beside the door stay free.
  for (let j = 1; j <= 6; j++) {
    const rib = [
      boxAt(0.1, wall - 0.1, 0.1, jitterColor(BASE, j, 0.06), 0, (wall - 0.1) / 2, 0, { m: STONE }),
      coneAt(0.07, 0.09, 4, level >= 5 ? GOLD_COLOR : TRIM, 0, wall - 0.055, 0, { ry: Math.PI / 4 }),
    ];
    // j = 1 stands at 67.5 degrees and j = 6 at 292.5, which leaves out the corners at 22.5
    // degrees to either side of +x. The rib is built from y = 0 and lifted onto the base here.
    parts.push(...ringSet(rib, OCT_TURN + (j * Math.PI) / 4, 0.575, 0.12));
  }
  return parts;
}

function doorway(wall: number): BufferGeometry[] {
  // 0.55 is the walls' radius halfway up, between 0.6 and 0.5. The door itself sits 0.008 further
  // out than its frame, so that it isn't hidden by it.
  const x = 0.55 * FACE + 0.01;
  return [
    boxAt(0.03, wall - 0.2, 0.24, TRIM, x, 0.12 + (wall - 0.2) / 2, 0),
    halfDisc(0.12, 0.03, TRIM, { x, y: wall - 0.08 }),
    boxAt(0.03, wall - 0.22, 0.18, CAP, x + 0.008, 0.12 + (wall - 0.22) / 2, 0, { m: PLANK }),
    halfDisc(0.09, 0.03, CAP, { x: x + 0.008, y: wall - 0.1, m: PLANK }),
    boxAt(0.16, 0.05, 0.3, BASE, x + 0.08, 0.145, 0, { m: STONE }),
  ];
}

/** One on each face but the door's. */
function runes(wall: number): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  // Starts at 1 because face 0 is the door's. The crossbar sits high on odd faces and low on even
  // ones, so neighbours differ.
  for (let j = 1; j <= 7; j++) {
    const rune = [boxAt(0.02, 0.1, 0.035, RUNE, 0, 0, 0), boxAt(0.02, 0.025, 0.09, RUNE, 0, j % 2 ? 0.035 : -0.035, 0)];
    parts.push(...ringSet(rune, (j * Math.PI) / 4, 0.55 * FACE + 0.012, 0.13 + 0.55 * (wall - 0.13)));
  }
  return parts;
}

/** Rime around the foot, and from level 2 clusters of ice on the field's side. */
function frost(level: number): BufferGeometry[] {
  const parts = [frostSkirt(0.74, 0.92 + 0.1 * level, 6 + level, 1, 0.05, SKIRT)];
  if (level >= 3) parts.push(frostSkirt(0.7, 0.8 + 0.06 * level, 5 + level, 7, 0.07, RIME));
  if (level < 2) return parts;
  // Angles in degrees from +x, none of them near the door. Three clusters of three spikes make 9
  // at levels 2 and 3, and five make 15 from level 4.
  const clusters = level >= 4 ? [129.6, -129.6, 180, 75.6, -75.6] : [129.6, -129.6, 180];
  for (const degrees of clusters) {
    const angle = (degrees * Math.PI) / 180;
    for (const [i, lean] of [-0.3, 0.18, 0.3].entries()) {
      const middle = i === 1;
      // The middle spike is the longest, and its root is closer to the tower. The first leans
      // inward and the other two outward, as `lean` is the sideways share of the length.
      const length = (middle ? 0.34 : 0.2) + 0.1 * hashPair(9 * angle, i) + 0.02 * level;
      const turn = angle + 0.13 * (i - 1);
      const base = ringPoint(turn, middle ? 1.16 : 1.2, 0.04);
      parts.push(spike(base, ringPoint(turn, 1.2 + lean * length, 0.04 + length), middle ? 0.07 : 0.05, length));
    }
  }
  return parts;
}

// Levels 1 and 2: prongs over a carved post

function crystalPost({ wall, top, foot, crystal, radius }: FrostPlan): LitAndGlow {
  // The upper face of the cap, where the post stands. At level 1 it reaches from 0.84 to 1.56.
  const base = wall + 0.06;
  const lit = [
    octagon(0.17, 0.21, top - base, POST, (top + base) / 2, SLATE),
    octagon(0.23, 0.23, 0.05, TRIM, base + 0.04),
    octagon(0.23, 0.23, 0.05, TRIM, top - 0.08),
    octagon(0.2, 0.12, 0.08, CAP, top - 0.02),
  ];
  const glow = [hoop(0.19, 0.018, RUNE, top + 0.02)];
  for (let j = 0; j < 5; j++) {
    const angle = (2 * Math.PI * j) / 5 + 0.5;
    const length = 0.34 + 0.16 * hashPair(j, 13);
    const aim = ringPoint(angle, 0.18 + 0.55 * length, base + 0.02 + length);
    lit.push(spike(ringPoint(angle, 0.18, base + 0.02), aim, 0.075, length));
  }
  for (let j = 0; j < 3; j++) {
    const angle = Math.PI / 3 + (2 * Math.PI * j) / 3;
    // Each prong goes out to this elbow, 0.08 clear of the crystal, and then back in to 0.02
    // inside its radius, so it seems to grip. The ball covers the joint between the two tubes.
    const elbow = ringPoint(angle, radius + 0.08, foot + 0.12 * crystal);
    lit.push(
      tubeBetween(ringPoint(angle, 0.15, top), elbow, 0.035, 0.03, TRIM, 6),
      tubeBetween(elbow, ringPoint(angle, radius - 0.02, foot + 0.4 * crystal), 0.03, 0.005, TRIM, 6),
      ballAt(0.035, TRIM, ...elbow),
    );
  }
  for (let column = 0; column < 4; column++) {
    for (const [row, up] of [0.2, 0.37, 0.54].entries()) {
      // The tilt changes sign from row to row, which makes a zigzag up each of the four faces.
      const stroke = [boxAt(0.02, 0.09, 0.05, RUNE, 0, 0, 0, { rx: row % 2 ? -0.5 : 0.5 })];
      glow.push(...ringSet(stroke, Math.PI / 4 + (column * Math.PI) / 2, 0.2 * FACE, base + up));
    }
  }
  return { lit, glow };
}

function iceColumn(wall: number): BufferGeometry[] {
  const base = wall + 0.04;
  const column = flatNormals(drumAt(0.3, 0.38, 0.62, 7, 0xffffff, 0, base + 0.31, 0, { ry: 0.3 }));
  // The gradient runs on to 0.99, past the column's own height of 0.62, so the column takes just
  // the lower part of the colours.
  const parts = [rangeGradient(column, base, base + 0.99, ICE)];
  for (let j = 0; j < 7; j++) {
    const angle = (2 * Math.PI * j) / 7 + 0.3 + Math.PI / 7;
    const length = 0.24 + 0.22 * hashPair(j, 7);
    const aim = ringPoint(angle, 0.27 + 0.3 * length, base + 0.56 + length);
    // Rooted 0.06 below the column's top, which hides the spike's base.
    parts.push(spike(ringPoint(angle, 0.27, base + 0.56), aim, 0.07, length));
  }
  return parts;
}

// From level 3: a twisted spire

function spires(plan: FrostPlan, level: number): BufferGeometry[] {
  const { wall, spire, girth, twist, top, foot, crystal, radius } = plan;
  const parts = [starSpire([0, wall + 0.02, 0], spire, girth, { twist })];
  for (let j = 0; j < 3; j++) {
    const direction = Math.PI / 3 + (2 * Math.PI * j) / 3;
    // Side spires grow from 0.4 to 0.5 of the main one at level 4, so from 0.524 at level 3 to
    // 0.715. They twist the other way.
    const small = spire * (level >= 4 ? 0.5 : 0.4);
    parts.push(starSpire(ringPoint(direction, 0.3, wall), small, 0.19, {
      twist: -0.8 * twist, lobes: 3, tilt: 0.3, direction, rings: 4,
    })); // biome-ignore format: one spire
    const angle = (2 * Math.PI * j) / 3 + 0.85 * twist + 0.4;
    const from = ringPoint(angle, 0.07, top - 0.32);
    const to = ringPoint(angle, radius + 0.12, foot + 0.32 * crystal);
    // 1.05 times the distance lets the claw end a little beyond its target beside the crystal.
    parts.push(spike(from, to, 0.05, 1.05 * Math.hypot(to[0] - from[0], to[1] - from[1], to[2] - from[2])));
  }
  const count = level >= 4 ? 8 : 6;
  // Outward and upward shares of a spike's length, together close to 1. From level 5 the spikes
  // rise at about 51 degrees instead of 30.
  const [out, up] = level >= 5 ? [0.62, 0.78] : [0.86, 0.5];
  for (let j = 0; j < count; j++) {
    const angle = Math.PI / 6 + (2 * Math.PI * j) / count;
    // Keeps the door clear. Six spikes all pass, since the nearest are 30 degrees away; of eight,
    // the one at 345 degrees is dropped and seven remain.
    if (Math.cos(angle) > 0.9) continue;
    const length = (j % 2 ? 0.68 : 0.95) * (0.85 + 0.05 * level);
    const aim = ringPoint(angle, 0.48 + out * length, 0.18 + up * length);
    parts.push(spike(ringPoint(angle, 0.48, 0.18), aim, j % 2 ? 0.07 : 0.09, length));
  }
  return parts;
}

function veins(plan: FrostPlan, level: number): BufferGeometry[] {
  const { wall, spire, girth, twist, foot, crystal, radius } = plan;
  const parts = [octagon(0.565, 0.565, 0.03, GLOW, wall - 0.04)];
  for (let lobe = 0; lobe < 5; lobe++) {
    // Start, height, girth and twist repeat those of the main spire in spires(); a change in one
    // place alone would take the veins off its ridges.
    const ridge = spireRidge(wall + 0.02, spire, girth, twist, lobe, { offset: 0.04, share: 0.8, segments: 8 });
    // Eight tubes need nine points, so this bound goes with `segments: 8`. The casts would hide a
    // missing point from the type check.
    for (let i = 0; i < 8; i++)
      parts.push(tubeBetween(ridge[i] as Point3, ridge[i + 1] as Point3, 0.024, 0.02, GLOW, 4));
  }
  const shards = level >= 5 ? 6 : 4;
  for (let j = 0; j < shards; j++) {
    // Only x and z are used from this point; the height is worked out separately as a share of the
    // crystal.
    const at = ringPoint((2 * Math.PI * j) / shards + 0.3, radius + 0.3 + 0.04 * level, 0);
    const y = foot + crystal * (0.15 + 0.5 * hashPair(j, 5));
    const shard = new OctahedronGeometry(0.06 + 0.01 * level);
    parts.push(heightGradient(coloredMesh(shard, 0xffffff, { x: at[0], y, z: at[2], sy: 2.2, rz: 0.35 })));
  }
  return parts;
}

function orbits({ foot, crystal, radius }: FrostPlan): BufferGeometry[] {
  const y = foot + 0.38 * crystal;
  // Hoops are made at height 0 and raised afterwards, so that the tilt turns them around their own
  // centre. The two tilt in opposite directions.
  return [
    ...placeParts([hoop(radius + 0.42, 0.022, GLOW, 0, {}, 28)], { y, rz: 0.22, rx: 0.12 }),
    ...placeParts([hoop(radius + 0.26, 0.014, GLOW, 0, {}, 24)], { y, rz: -0.16, rx: -0.1 }),
  ];
}

/** Icicles that hang from the wall tower's rim. */
function icicleFringe(): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  const step = (2 * Math.PI) / 20;
  const icicle = (length: number, radius: number, z: number): BufferGeometry => {
    // Half a turn points the cone downward, and its root stays at -0.2 whatever the length. The
    // gradient uses the same two ends, so each icicle runs through all its colours from tip to
    // root.
    const cone = flatNormals(coneAt(radius, length, 4, 0xffffff, 0, -0.2 - length / 2, z, { rx: Math.PI }));
    return rangeGradient(cone, -0.2 - length, -0.2, [ICE[2], ICE[1], RIME]);
  };
  for (let j = 0; j < 20; j++) {
    const angle = j * step + 0.07;
    // Leaves gaps around +z and -z. Steps 4, 5, 14 and 15 fall there, so 16 of the 20 pieces
    // remain.
    if (Math.abs(Math.sin(angle)) > 0.93) continue;
    const thin = 0.015 * hashPair(j, 3);
    // Each ledge is as long as its share of a circle of radius 1.62, plus 4 percent so that
    // neighbours overlap: 0.509 becomes 0.529.
    const ledge = [
      boxAt(0.12, 0.06, 1.62 * step * 1.04, jitterColor(RIME, j, 0.04), 0, -0.15, 0),
      boxAt(0.06, 0.03, 1.62 * step * 1.04, SKIRT, 0.05, -0.195, 0),
      icicle(0.2 + 0.26 * hashPair(j, 11), 0.045 + thin, 0),
      icicle(0.12 + 0.14 * hashPair(j, 12), 0.03 + thin, 0.4 * step * 1.62),
    ];
    parts.push(...ringSet(ledge, angle, 1.61, 0));
  }
  return parts;
}
