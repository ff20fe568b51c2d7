/*
 * Builds a round tower with a fire bowl on top and one or two nozzles that blow flames towards -x.
 * A plan derived from the level holds the heights and the sloping wall's radius at any height, and
 * the part builders use it to seat their pieces on the wall. Each builder returns its parts split
 * into lit and glow, and the frame function joins these into one pair. The fuel line and the
 * nozzles meet at the same offset, and the muzzle comes from the same plan as the nozzle, so these
 * have to be changed together.
 */
import { type BufferGeometry, IcosahedronGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE, SIDES, tubeBetween } from '../kit';
import { dragonHead } from './dragonhead';
import { flameTongue } from './flames';
import { BRASS_COLOR, GOLD_COLOR, hashPair, jitterColor, shadeColor, TIMBER_COLOR, WOOD_COLOR } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { halfDisc, prismPart } from './kit/solids';
import { barrel, logPile } from './props';
import { ringSet } from './towerdeck';
import { bandRing, hoop, type LitAndGlow, type Muzzle, ringPoint, spikeToward, wheelRim } from './towerkit';

/** A squat oven of a tower: fire burns in its bowl and is blown over the field through nozzles. Its door is at +x. */

const { BRICK, CLOTH, PLANK, PLASTER, STONE } = DETAIL_MAT;

const FOOT = 0x7c746c;
const SOCLE = 0x8e8478;
const PLASTERED = 0xd8b48c;
const BRICKS = 0xb4624a;
const IRON = 0x4c4a54;
const BOWL = 0x8a5a40;
/**
 * This and the colours below belong to glowing parts. Flames run from TONGUE at the outside to the
 * pale CORE at the heart.
 */
const SURFACE = 0xffc040;
const TONGUE = 0xff5a14;
const OUTER = 0xff7c1c;
const MID = 0xffb030;
const CORE = 0xfff0a8;

interface FlamePlan {
  /** Height of the tower, of its socle, and of the nozzles. */
  readonly top: number;
  /**
   * Height where the stone foot ends and the plaster or brick begins.
   */
  readonly socle: number;
  readonly nozzle: number;
  /**
   * Distance from the tower's axis to the mouth of a plain nozzle, along -x.
   */
  readonly reach: number;
  /**
   * Radius at y = 0; the wall narrows from here in a straight line to topRadius at top.
   */
  readonly bottomRadius: number;
  readonly topRadius: number;
  /** The middle of the band of vents. */
  readonly vents: number;
  /** Of the wall at a height. */
  radiusAt(y: number): number;
}

/**
 * Nozzles and vents hang at fixed distances below the top, so they rise with the tower. Level 3
 * gives top 1.35, nozzle 0.73, vents 1.03 and reach 1.26.
 */
function flamePlan(level: number): FlamePlan {
  const top = 1.08 + 0.09 * level;
  const [bottomRadius, topRadius] = [0.88, 0.62];
  return {
    top,
    bottomRadius,
    topRadius,
    socle: 0.36,
    nozzle: top - 0.62,
    reach: 1.2 + 0.02 * level,
    vents: top - 0.32,
    // Falls in a straight line with height and stays at topRadius above the top. At level 3 and y
    // = 0.73 it gives 0.88 - 0.26 * 0.54, about 0.74. Nothing limits it below y = 0, where it
    // would go on widening.
    radiusAt: (y) => bottomRadius + (topRadius - bottomRadius) * Math.min(1, y / top),
  };
}

/** At the nozzle's mouth. */
export function flameTowerMuzzle(level: number): Muzzle {
  // Height first, then the distance from the axis, 0.1 beyond the nozzle's reach. Level 1 gives
  // 0.55 and 1.32.
  const { nozzle, reach } = flamePlan(level);
  return [nozzle, reach + 0.1];
}

/**
 * Returns the lit parts alone; whoever wants the fire as well needs flameTowerFrame.
 */
export const flameTowerGeometry = (level: number): BufferGeometry[] => flameTowerFrame(level).lit;

export function flameTowerFrame(level: number): LitAndGlow {
  const plan = flamePlan(level);
  const metal = level >= 5 ? GOLD_COLOR : level >= 2 ? BRASS_COLOR : IRON;
  // Levels add parts and keep the earlier ones: vents at 2, a second nozzle and cracks at 3,
  // plates, smoke pipes and bellows at 4. The offset of 0.34 for the paired nozzles is repeated in
  // fuel, which leads its pipe to one of them.
  const pieces = [
    walls(level, plan),
    ...(level >= 2 ? [ventBand(plan, metal)] : []),
    fireBowl(level, plan, metal),
    doorway(plan, metal),
    ...(level >= 3 ? [-0.34, 0.34] : [0]).map((z) => nozzle(level, plan, metal, z)),
    fuel(level, plan, metal),
    ...(level >= 3 ? [heatCracks(plan)] : []),
    ...(level >= 4 ? [ironPlates(plan, metal), ...SIDES.map((side) => smokePipe(plan, metal, side)), bellows()] : []),
  ];
  return { lit: pieces.flatMap(({ lit }) => lit), glow: pieces.flatMap(({ glow }) => glow) };
}

// Walls

function walls(level: number, { top, socle, bottomRadius, topRadius, radiusAt }: FlamePlan): LitAndGlow {
  const color = level === 1 ? PLASTERED : BRICKS;
  // Shared by the socle's top and the wall's foot, so the two drums meet without a step.
  const atSocle = radiusAt(socle);
  // Angle of the wall from upright, about 0.22 radians at level 1. Soot is tilted by it to lie
  // flat against the slope.
  const lean = Math.atan2(bottomRadius - topRadius, top);
  const lit = [
    drumAt(0.94, 1, 0.22, 14, FOOT, 0, 0.11, 0, { m: STONE }),
    drumAt(atSocle, bottomRadius, socle - 0.2, 14, SOCLE, 0, (socle + 0.2) / 2, 0, { m: STONE }),
    drumAt(topRadius, atSocle, top - socle, 14, color, 0, (top + socle) / 2, 0, { m: level === 1 ? PLASTER : BRICK }),
    bandRing(atSocle + 0.02, 0.05, FOOT, socle, 14),
    drumAt(topRadius + 0.08, topRadius + 0.02, 0.12, 14, SOCLE, 0, top + 0.06, 0, { m: STONE }),
  ];
  for (let j = 0; j < 6; j++) {
    const long = (top - socle) * (0.22 + 0.18 * hashPair(j, 2));
    const wide = 0.07 + 0.04 * hashPair(j, 4);
    const streak = [[-wide, long / 2], [-0.3 * wide, -long / 2], [0.4 * wide, -0.4 * long], [wide, long / 2]] as const; // biome-ignore format: one streak
    const soot = [prismPart(streak, 0.02, shadeColor(color, 0.66), { ry: RIGHT_ANGLE })];
    // Centre of the streak, chosen so that its upper end stays 0.12 below the wall's top however
    // long it is.
    const y = top - 0.12 - long / 2;
    // The wall has 14 flat sides, and the middle of a side is nearer the axis than its corners by
    // the factor cos(π / 14), about 0.975. The extra 0.012 lifts the soot off the surface so that
    // the two don't flicker.
    lit.push(
      ...ringSet(
        placeParts(soot, { rz: lean }),
        (j * Math.PI) / 3 + 0.3,
        radiusAt(y) * Math.cos(Math.PI / 14) + 0.012,
        y,
      ),
    );
  }
  // The buttresses stand on the diagonals, which leaves the door at +x and the nozzles at -x free.
  // They start 0.08 inside the foot of the wall, so no gap opens behind them.
  for (let j = 0; j < 4; j++) {
    const outline = [[0, 0], [0.3, 0], [0.24, 0.1], [0.05, socle + 0.26], [0, socle + 0.26]] as const; // biome-ignore format: one outline
    const buttress = [prismPart(outline, 0.2, FOOT, { m: STONE })];
    lit.push(...ringSet(buttress, Math.PI / 4 + (j * Math.PI) / 2, bottomRadius - 0.08, 0));
  }
  return { lit, glow: [] };
}

function ventBand({ vents, radiusAt }: FlamePlan, metal: number): LitAndGlow {
  // The glowing band follows the slope 0.012 outside the wall. The bars are centred 0.03 outside
  // it, so they stand before the glow and divide it into 16 vents.
  const upper = radiusAt(vents + 0.07) + 0.012;
  const lower = radiusAt(vents - 0.07) + 0.012;
  const lit = [0.1, -0.1].map((up) => bandRing(radiusAt(vents + up) + 0.03, 0.03, metal, vents + up));
  for (let j = 0; j < 16; j++) {
    const bar = [boxAt(0.04, 0.2, 0.04, metal, 0, 0, 0)];
    lit.push(...ringSet(bar, (j * Math.PI) / 8, radiusAt(vents) + 0.03, vents));
  }
  return { lit, glow: [drumAt(upper, lower, 0.14, 16, OUTER, 0, vents, 0)] };
}

function doorway({ radiusAt }: FlamePlan, metal: number): LitAndGlow {
  // It stands a little before the footing.
  const x = radiusAt(0.4) + 0.1;
  // Both arches continue the boxes under them: a half disc starts at the box's top and has half
  // its width as radius. The frame ends at 0.29 + 0.29 = 0.58 with radius 0.23, the leaf at 0.54
  // with radius 0.16.
  return {
    lit: [
      boxAt(0.24, 0.58, 0.46, SOCLE, x - 0.02, 0.29, 0, { m: STONE }),
      halfDisc(0.23, 0.24, SOCLE, { x: x - 0.02, y: 0.58, m: STONE }),
      boxAt(0.06, 0.52, 0.32, TIMBER_COLOR, x + 0.09, 0.28, 0, { m: PLANK }),
      halfDisc(0.16, 0.06, TIMBER_COLOR, { x: x + 0.09, y: 0.54, m: PLANK }),
      ...[0.14, 0.42].map((y) => boxAt(0.07, 0.04, 0.34, metal, x + 0.095, y, 0)),
    ],
    glow: [boxAt(0.03, 0.08, 0.12, OUTER, radiusAt(0.9) + 0.01, 0.9, 0)],
  };
}

function heatCracks({ top, socle, radiusAt }: FlamePlan): LitAndGlow {
  const glow: BufferGeometry[] = [];
  // Each row holds the angle around the tower, the share that sets the height, the length and the
  // tilt.
  const cracks = [
    [Math.PI - 0.6, 0.5, 0.3, 0.35],
    [Math.PI + 0.65, 0.45, 0.3, -0.4],
    [0.62 * Math.PI, 0.6, 0.26, 0.25],
    [-0.4 * Math.PI, 0.55, 0.24, -0.3],
    [0.2 * Math.PI, 0.5, 0.22, 0.3],
  ] as const;
  for (const [angle, share, long, tilt] of cracks) {
    // Maps a share of 0.3 to the socle and 0.8 to the top. A share of 0.5 is thus 40% of the way
    // up, or 0.36 + 0.99 * 0.4, about 0.76 at level 3. Shares outside that range would leave the
    // wall.
    const y = socle + ((top - socle) * (share - 0.3)) / 0.5;
    // A long crack with a shorter, brighter branch near its upper end, bent away by 0.7 radians.
    const crack = [
      boxAt(0.025, long, 0.04, OUTER, 0, 0, 0, { rx: tilt }),
      boxAt(0.025, 0.45 * long, 0.035, MID, 0, 0.32 * long, 0.05, { rx: tilt - 0.7 }),
    ];
    glow.push(...ringSet(crack, angle, radiusAt(y), y));
  }
  return { lit: [], glow };
}

function ironPlates({ vents, socle, top, bottomRadius, topRadius, radiusAt }: FlamePlan, metal: number): LitAndGlow {
  // Height between socle and vents, less 0.2, so that the plates stay under the vent band's lower
  // ring. At level 4 that is 1.12 - 0.2 - 0.36 = 0.56.
  const high = vents - 0.2 - socle;
  const lean = Math.atan2(bottomRadius - topRadius, top);
  const lit: BufferGeometry[] = [];
  for (const angle of [0.75, -0.75, 0.4, -0.3]) {
    const y = socle + 0.02 + high / 2;
    const plate = [boxAt(0.04, high, 0.28, IRON, 0, 0, 0)];
    // Rivets go on before the tilt below, so that they lean with their plate.
    for (const up of SIDES) for (const z of SIDES) plate.push(ballAt(0.025, metal, 0.02, 0.4 * high * up, 0.1 * z));
    lit.push(...ringSet(placeParts(plate, { rz: lean }), angle * Math.PI, radiusAt(y) + 0.005, y));
  }
  return { lit, glow: [] };
}

// Fire

function fireBowl(level: number, { top }: FlamePlan, metal: number): LitAndGlow {
  const rim = 0.38 + 0.05 * level;
  const high = 0.2 + 0.02 * level;
  // Height of the bowl's rim: the stone ring on the wall takes 0.12 above top, and the bowl stands
  // on that. Level 3 gives 1.35 + 0.12 + 0.26 = 1.73.
  const edge = top + 0.12 + high;
  const lit = [
    drumAt(rim, 0.6 * rim, high, 14, level >= 4 ? IRON : BOWL, 0, edge - high / 2, 0),
    bandRing(rim, 0.05, metal, edge),
  ];
  if (level >= 3) {
    for (let j = 0; j < 8; j++) {
      lit.push(...ringSet([coneAt(0.04, 0.12, 4, metal, 0, 0.1, 0)], (j * Math.PI) / 4, rim, edge));
    }
  }
  // The burning surface lies just above the rim, while the flames start 0.03 below it, so their
  // feet are hidden.
  const glow = [drumAt(0.92 * rim, 0.92 * rim, 0.02, 14, SURFACE, 0, edge + 0.045, 0)];
  return { lit, glow: [...glow, ...flames(level, rim, edge - 0.03), ...embers(level, rim, edge - 0.03)] };
}

/**
 * Level 1 has its own value of 0.62, a little under the 0.69 the formula would give. From there it
 * climbs by 0.14 a level, to 1.25 at level 5.
 */
const flameHeight = (level: number): number => (level === 1 ? 0.62 : 0.55 + 0.14 * level);

function flames(level: number, rim: number, base: number): BufferGeometry[] {
  const high = flameHeight(level);
  const outer = level >= 5 ? 6 : level >= 3 ? 5 : 4;
  // Three tongues nested around the middle. The narrower they are, the taller and paler, so the
  // core shows at the tip and the darker fire lower down.
  const parts = [
    flameTongue([0, base, 0], 0.62 * rim, 0.78 * high, OUTER, { angle: 0.9, lean: 0.08, twist: 0.6, flat: 0.85 }),
    flameTongue([0.02, base + 0.04, -0.02], 0.4 * rim, 0.94 * high, MID, {
      angle: 2.2,
      lean: 0.1,
      twist: 1.3,
      flat: 0.85,
    }),
    flameTongue([0, base + 0.08, 0], 0.22 * rim, 1.05 * high, CORE, { angle: 4, lean: 0.06, twist: 0.2 }),
  ];
  // A ring of shorter tongues that lean outwards along their own angle. The twist grows with that
  // angle, so no two of them are wound alike.
  for (let j = 0; j < outer; j++) {
    const angle = (2 * Math.PI * j) / outer + 0.4;
    const tall = high * (0.5 + 0.15 * hashPair(j, 3));
    const shape = { angle, lean: 0.22, twist: angle + RIGHT_ANGLE };
    parts.push(flameTongue(ringPoint(angle, 0.5 * rim, base), 0.42 * rim, tall, TONGUE, shape));
  }
  // Three extra tongues at the highest levels, taller than the core at 1.25 times the flame
  // height; the first is paler than the other two.
  for (let j = 0; j < (level >= 5 ? 3 : 0); j++) {
    const angle = (2 * Math.PI * j) / 3 + 1.2;
    const shape = { angle, lean: 0.16, twist: angle + 1.2 };
    parts.push(flameTongue(ringPoint(angle, 0.3, base), 0.24 * rim, 1.25 * high, j ? OUTER : MID, shape));
  }
  return parts;
}

function embers(level: number, rim: number, base: number): BufferGeometry[] {
  const grand = level >= 5;
  return Array.from({ length: grand ? 14 : 1 + level }, (_, j) => {
    const out = grand ? rim * (0.9 + 0.5 * hashPair(j, 5)) : 0.2 + 0.3 * hashPair(j, 5);
    // Each ember is turned 2.4 radians, about 137 degrees, from the one before, which scatters
    // them around the fire without lining up. Hashes in place of random numbers give the same
    // embers on each build.
    const at = ringPoint(2.4 * j + 0.7, out, base + flameHeight(level) * (0.5 + 0.8 * hashPair(j, 7)));
    const ember = new IcosahedronGeometry(0.045 + 0.03 * hashPair(j, 6));
    return coloredMesh(ember, j % 2 ? MID : OUTER, { x: at[0], y: at[1], z: at[2] });
  });
}

// Nozzles

function nozzle(level: number, { nozzle: y, reach, radiusAt }: FlamePlan, metal: number, z: number): LitAndGlow {
  // The wall's x at this z, from the circle at nozzle height, moved 0.06 inwards so that the pipe
  // starts inside the wall. At level 3 with z = 0.34 that is -0.66 + 0.06 = -0.6. An offset larger
  // than the wall's radius would give NaN.
  const root = -Math.sqrt(radiusAt(y) ** 2 - z * z) + 0.06;
  // Paired nozzles spread slightly: z grows by 1.1 at the bend and 1.12 at the mouth, and stays 0
  // for a single one.
  const bend: Point3 = [-0.84, y, 1.1 * z];
  const lit = [
    drumAt(0.2, 0.2, 0.06, 12, metal, root - 0.03, y, z, { rz: RIGHT_ANGLE }),
    tubeBetween([root, y, z], bend, 0.11, 0.1, IRON, 8),
    wheelRim(0.13, 0.04, metal, { x: (root - 0.84) / 2, y, z: 1.05 * z, ry: RIGHT_ANGLE }),
  ];
  // From level 5 a dragon's head replaces the horn and the plain flame, while the collar, the pipe
  // and its ring stay. Lit and glow parts get the same placement so that the fire stays in the
  // mouth.
  if (level >= 5) {
    const head = dragonHead(metal, OUTER, MID);
    const at = { x: -0.62, y: y + 0.02, z: 1.15 * z };
    const side = 1.15 * z;
    return {
      lit: [...lit, ...placeParts(head.lit, at)],
      glow: [
        ...placeParts(head.glow, at),
        spikeToward([-1.1, y - 0.06, side], [-1.46, y - 0.11, side], 0.13, 0.36, OUTER, 7),
        spikeToward([-1.12, y - 0.06, side], [-1.34, y - 0.09, side], 0.06, 0.22, CORE, 6),
      ],
    };
  }
  const [wide, color] = level >= 2 ? [0.26, BRASS_COLOR] : [0.18, IRON];
  const mouth: Point3 = [-reach, y - 0.02, 1.12 * z];
  // One flame from the mouth, drooping as it goes out. Its radius is a share of the mouth's, so
  // the same numbers suit the narrow iron nozzle and the wide brass one.
  const flame = (out: number, down: number, radius: number, long: number, hue: number) =>
    spikeToward(mouth, [mouth[0] - out, mouth[1] - down, mouth[2]], radius * wide, long, hue, 7);
  return {
    lit: [
      ...lit,
      tubeBetween(bend, mouth, 0.1, wide, color, 10),
      wheelRim(wide, 0.035, shadeColor(color, 0.75), { x: mouth[0], y: mouth[1], z: mouth[2], ry: RIGHT_ANGLE }),
    ],
    glow: [
      drumAt(0.82 * wide, 0.82 * wide, 0.02, 10, SURFACE, mouth[0] - 0.005, mouth[1], mouth[2], { rz: RIGHT_ANGLE }),
      flame(0.3, 0.04, 0.6, 0.3, OUTER),
      flame(0.18, 0.02, 0.3, 0.18, CORE),
    ],
  };
}

// What feeds the fire

const TANK_ANGLE = -0.62 * Math.PI;

function fuel(level: number, { nozzle: y, radiusAt }: FlamePlan, metal: number): LitAndGlow {
  const high = 0.4 + 0.05 * Math.min(level, 3);
  const dome = high + 0.11;
  // The pipe rises to the nozzle's height, but to no less than 0.15 above the tank's dome. At
  // level 1 the tank decides with 0.45 + 0.26 = 0.71 against 0.55; at level 5 the nozzle does with
  // 0.91.
  const riser = Math.max(high + 0.26, y);
  const wall = ringPoint(TANK_ANGLE, radiusAt(y) + 0.08, y);
  // Has to match the z of the nozzle that is fed: one of the pair from level 3, the middle one
  // before.
  const side = level >= 3 ? -0.34 : 0;
  const root: Point3 = [-Math.sqrt((radiusAt(y) + 0.08) ** 2 - side * side), y - 0.12, side - 0.12];
  const around = ringPoint(-0.82 * Math.PI, radiusAt(y) + 0.08, y - 0.06);
  const tank = ringPoint(TANK_ANGLE, 1.1, 0);
  const pipe = (a: Point3, b: Point3) => tubeBetween(a, b, 0.05, 0.05, IRON, 6);
  const up: Point3 = [tank[0], riser, tank[2]];
  // The pipe runs from the tank up to the riser, across to the wall, around the tower and ends
  // beside the nozzle's root. Balls cover the bends, where the straight pieces would otherwise
  // show open corners.
  const lit = [
    ...placeParts(
      [
        drumAt(0.22, 0.22, high, 12, IRON, 0, high / 2, 0),
        ballAt(0.22, IRON, 0, high, 0, { sy: 0.5 }),
        ...[0.2, 0.75].map((share) => bandRing(0.22, 0.025, metal, share * high, 12)),
        hoop(0.07, 0.02, 0xc8302a, riser + 0.09, {}, 10),
        drumAt(0.02, 0.02, 0.1, 6, IRON, 0, riser + 0.05, 0),
      ],
      { x: tank[0], z: tank[2] },
    ),
    pipe([tank[0], dome - 0.02, tank[2]], up),
    ballAt(0.05, IRON, ...up),
    pipe(up, wall),
    ballAt(0.08, metal, ...wall),
    pipe(wall, around),
    ballAt(0.05, IRON, ...around),
    pipe(around, root),
  ];
  if (level >= 2) {
    // The barrels stand to either side of the tank, their angles taken from TANK_ANGLE so that
    // they move with it.
    lit.push(
      ...ringSet(barrel(0, 0, { r: 0.15, h: 0.38, color: 0x8a5a30 }), TANK_ANGLE + 0.55, 1.12, 0),
      ...ringSet(barrel(0, 0, { r: 0.13, h: 0.34, color: 0x9a6438, lying: true, ry: 0.9 }), TANK_ANGLE - 0.5, 1.14, 0),
    );
  }
  return { lit, glow: [] };
}

function smokePipe({ top, topRadius }: FlamePlan, metal: number, side: number): LitAndGlow {
  // Upper face of the stone ring on the wall. The pipe begins 0.12 lower, level with the wall's
  // top, so it seems to come out of the masonry.
  const foot = top + 0.12;
  // Sets lit and glow parts at the same spot. The angle, just under 60 degrees to either side of
  // the door, keeps the smoke away from the nozzles.
  const set = (parts: BufferGeometry[]) => ringSet(parts, side * 0.32 * Math.PI, topRadius + 0.1, foot);
  return {
    lit: set([
      drumAt(0.08, 0.09, 0.54, 8, IRON, 0, 0.15, 0),
      drumAt(0.12, 0.12, 0.06, 8, metal, 0, 0.41, 0),
      ballAt(0.15, jitterColor(0xece8e2, side, 0.04), 0, 0.55, 0, { sy: 0.5 }),
      ballAt(0.19, jitterColor(0xf4f1ec, side + 4, 0.03), 0.07, 0.68, 0.03, { sy: 0.4 }),
    ]),
    glow: set([drumAt(0.075, 0.075, 0.02, 8, OUTER, 0, 0.45, 0)]),
  };
}

/** Blows at the fire, with wood beside it. */
function bellows(): LitAndGlow {
  // Slope of the wedge's upper edge, which rises from 0.13 to 0.36 over a length of 0.48. The top
  // board and its handle use it to lie on the leather, so a new outline needs new numbers here.
  const slope = Math.atan2(0.23, 0.48);
  const wedge = [[-0.26, 0.06], [0.22, 0.06], [0.22, 0.13], [-0.26, 0.36]] as const; // biome-ignore format: one outline
  const parts = [
    prismPart(wedge, 0.3, 0xa0603a, { m: CLOTH }),
    boxAt(0.52, 0.04, 0.34, WOOD_COLOR, -0.02, 0.04, 0, { m: PLANK }),
    boxAt(0.54, 0.04, 0.34, WOOD_COLOR, -0.02, 0.265, 0, { rz: -slope, m: PLANK }),
    boxAt(0.16, 0.035, 0.05, WOOD_COLOR, -0.34, 0.4, 0, { rz: -slope, m: PLANK }),
    drumAt(0.03, 0.05, 0.2, 8, BRASS_COLOR, 0.3, 0.09, 0, { rz: -RIGHT_ANGLE }),
  ];
  // The parts are turned by half a circle before they are set down, because ringSet points +x away
  // from the tower and the brass spout has to point at it. The logs lie half a radian further
  // round.
  const angle = 0.66 * Math.PI;
  return {
    lit: [
      ...ringSet(placeParts(parts, { ry: Math.PI }), angle, 1.06, 0),
      ...ringSet(logPile(0, 0, 0.5, 2), angle + 0.5, 1.08, 0),
    ],
    glow: [],
  };
}
