/*
 * Builds the ballista and its tower for a level as a list of coloured parts, and tells where its
 * bolt leaves. Drum and cradle are laid out from the deck height, while the bow is modelled around
 * its own trunnions, then scaled, tilted and lifted onto the cradle's axle. The model and
 * ballistaMuzzle share deckHeight, bowScale, PIVOT and BOLT_LIFT, and the shot starts at the drawn
 * bolt only while both add them up alike. Higher levels swap the drum, arms and winding gear and
 * put more on the deck.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { GOLD_COLOR, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { arrowSlit } from './kit/openings';
import { cylinderAt } from './kit/solids';
import { pennantPole } from './props';
import { barBetween, ringSet } from './towerdeck';
import { bandRing, crossBar, type Muzzle, wheelRim } from './towerkit';

/** A great crossbow on a turntable; its tower is a drum of logs at first, of stone from level 2. It shoots toward -x. */

const { CLOTH, LOG, PLANK, STONE } = DETAIL_MAT;

const TOWER_STONE = 0xa89e8e;
const WOOD = 0x7a5030;
const PLANKS = 0xa87a4a;
const SHAFT = 0xc89a5e;
const HEAD = 0xb8bec8;
const BANNER = 0xb43a2c;
const VANE = 0xf0e8d8;
const ROPE = 0xdcc492;
const GROOVE = 0x2a1a10;

/** The parapet leaves the quarter toward the city open. */
const ARC_START = 0.75 * Math.PI;
/**
 * 270 degrees, shared by the parapet ring and by around(), which must leave the same gap.
 * around(0.5) is -π, straight toward -x where the bow shoots, so the gap lies behind it on the +x
 * side.
 */
const ARC = 1.5 * Math.PI;
/** A place on the parapet, by its share of the way around. */
const around = (share: number): number => -Math.PI / 4 - ARC * share;

/** Of the bow's trunnions above the turntable. */
const PIVOT = 0.52;
/** Of the loaded bolt above the middle of the stock. */
const BOLT_LIFT = 0.19;

/**
 * Grows from 0.59 at level 1 to 0.95 at level 5 and stays there for higher levels; bowScale stops
 * at the same level.
 */
const deckHeight = (level: number): number => 0.5 + 0.09 * Math.min(5, level);
const bowScale = (level: number): number => 0.74 + 0.03 * Math.min(5, level);

/** At the head of the loaded bolt. */
export function ballistaMuzzle(level: number): Muzzle {
  // Height, then reach. The 0.07 is the climb that the bow's tilt gives the bolt's head: 1.2 ×
  // 0.06 is about 0.07. At level 1 the height is 0.59 + 0.12 + 0.52 + 0.26 × 0.77 = 1.43 and the
  // reach 0.924.
  return [deckHeight(level) + 0.12 + PIVOT + (BOLT_LIFT + 0.07) * bowScale(level), 1.2 * bowScale(level)];
}

export function ballistaGeometry(level: number): BufferGeometry[] {
  const deck = deckHeight(level);
  const parts = [...(level === 1 ? logDrum(deck) : stoneDrum(level, deck)), ...cradle(level, deck + 0.04)];
  // Scaled and tilted while the trunnions are still at the origin, so that they stay on the axle.
  // The negative angle raises the -x end.
  const bow = placeParts(ballistaBow(level, IRON_COLOR), { s: bowScale(level), rz: -0.06 });
  // The same height as the cradle's axle, whose base is deck + 0.04 with the bar 0.08 + PIVOT
  // above that.
  parts.push(...placeParts(bow, { y: deck + 0.12 + PIVOT }));
  if (level >= 2) parts.push(...boltBucket(0.67, 0.52, deck + 0.06));
  if (level >= 5) {
    parts.push(
      ...boltRack(0.42, -0.72, deck + 0.06),
      boxAt(0.2, 0.03, 0.2, IRON_COLOR, 0.18, deck + 0.235, -0.98, { ry: Math.atan2(0.98, 0.18) }),
      ...[0.28, 0.46].map((up) => drumAt(0.06, 0.06, 0.05, 8, IRON_COLOR, 0.18, deck + up, -0.98)),
      ...pennantPole(0.18, deck + 0.06, -0.98, BANNER, 1.7, 0.5),
    );
  }
  return parts;
}

// The towers

function logDrum(deck: number): BufferGeometry[] {
  const parts = [
    drumAt(1, 1.06, 0.1, 16, shadeColor(TOWER_STONE, 0.8), 0, 0.05, 0, { m: STONE }),
    drumAt(0.98, 1, deck - 0.1, 16, WOOD, 0, (deck + 0.1) / 2, 0, { m: LOG }),
    bandRing(1, 0.03, IRON_COLOR, 0.14),
    bandRing(1, 0.03, IRON_COLOR, deck - 0.04),
    drumAt(0.96, 0.96, 0.04, 16, PLANKS, 0, deck + 0.02, 0, { m: PLANK }),
    cylinderAt(0.9, 0.99, 0.06, PLANKS, { y: deck + 0.26, seg: 12, m: PLANK, arc: ARC, start: ARC_START }),
  ];
  // Thirteen stakes for twelve gaps of 22.5 degrees, so that both ends of the arc get one.
  for (let j = 0; j <= 12; j++) {
    const color = jitterColor(WOOD, j, 0.12);
    const stake = [
      drumAt(0.055, 0.06, 0.42, 5, color, 0, 0.21, 0, { m: LOG }),
      coneAt(0.055, 0.1, 5, color, 0, 0.47, 0, { m: LOG }),
    ];
    parts.push(...ringSet(stake, around(j / 12), 0.94, deck + 0.04));
  }
  return parts;
}

function stoneDrum(level: number, deck: number): BufferGeometry[] {
  const stone = { m: STONE };
  const parts = [
    drumAt(1.06, 1.14, 0.16, 20, shadeColor(TOWER_STONE, 0.8), 0, 0.08, 0, stone),
    drumAt(1, 1.05, deck - 0.16, 20, TOWER_STONE, 0, (deck + 0.16) / 2, 0, stone),
    drumAt(1.13, 1.05, 0.1, 20, jitterColor(TOWER_STONE, 3, 0.07), 0, deck - 0.03, 0, stone),
    drumAt(1, 1, 0.04, 20, PLANKS, 0, deck + 0.04, 0, { m: PLANK }),
    cylinderAt(0.93, 1.1, 0.2, jitterColor(TOWER_STONE, 5, 0.07), {
      y: deck + 0.02,
      seg: 14,
      m: STONE,
      arc: ARC,
      start: ARC_START,
    }),
  ];
  // The slits flank the line of fire, 0.6 radians to either side. Their height is capped at 0.3,
  // which is reached from level 2 on, where 0.45 × 0.68 is already 0.306.
  for (const turn of [-0.6, 0.6]) {
    parts.push(...ringSet(arrowSlit(Math.min(0.3, 0.45 * deck)), Math.PI + turn, 1.03, 0.5 * deck));
  }
  if (level >= 4) parts.push(drumAt(1.07, 1.07, 0.08, 20, shadeColor(TOWER_STONE, 0.72), 0, 0.3 * deck, 0, stone));
  if (level >= 3) {
    for (let j = 0; j < 12; j++) {
      const corbel = [boxAt(0.1, 0.12, 0.14, jitterColor(TOWER_STONE, 5 * j, 0.06), 0, 0, 0, stone)];
      parts.push(...ringSet(corbel, around((j + 0.5) / 12), 1.04, deck - 0.13));
    }
  }
  // Seven places of about 38.6 degrees, with each piece in the middle of its share. The one at j =
  // 3 lies exactly on the line of fire, so from level 3 the places 2 to 4 carry mantlets in front
  // and the others keep their merlons.
  for (let j = 0; j < 7; j++) {
    const angle = around((j + 0.5) / 7);
    if (level >= 3 && j >= 2 && j <= 4) parts.push(...ringSet(mantlet(j - 3), angle, 1, deck + 0.21));
    else {
      const merlon = boxAt(0.17, 0.22, 0.3, jitterColor(TOWER_STONE, 3 * j, 0.07), 0, 0, 0, stone);
      parts.push(...ringSet([merlon], angle, 1.01, deck + 0.31));
    }
  }
  return parts;
}

/** A tall shield of planks that leans out over the parapet; the middle one is wider. */
function mantlet(place: number): BufferGeometry[] {
  // The place is -1, 0 or 1, and also seeds the shade of the planks.
  const width = place === 0 ? 0.5 : 0.44;
  const high = 0.42;
  // The foot is at the origin and +x is outward, so the negative tilt sends the top over the edge.
  return placeParts(
    [
      boxAt(0.08, high, width, jitterColor(PLANKS, 9 * place, 0.08), 0, high / 2, 0, { m: PLANK }),
      boxAt(0.09, 0.48 * high, 0.28 * width, BANNER, 0, 0.23, 0, { m: CLOTH }),
      ...[0.12, 0.72].map((share) => boxAt(0.1, 0.045, width + 0.01, IRON_COLOR, 0, share * high, 0)),
      ballAt(0.055, IRON_COLOR, 0.045, 0.45 * high, 0),
    ],
    { rz: -0.18 },
  );
}

/** A turntable, and the cheeks that hold the bow. */
function cradle(level: number, base: number): BufferGeometry[] {
  // From the middle to the centre of a cheek. The cheeks are 0.1 thick, so their inner faces lie
  // at 0.19 × the scale, just clear of the widest band on the stock (half of 0.375). The axle's
  // length follows the gap and ends 0.03 beyond the wooden cheeks.
  const gap = 0.19 * bowScale(level) + 0.05;
  return [
    drumAt(0.6, 0.66, 0.1, 16, WOOD, 0, base + 0.05, 0, { m: PLANK }),
    bandRing(0.66, 0.035, IRON_COLOR, base + 0.09),
    drumAt(0.16, 0.22, 0.22, 10, WOOD, 0, base + 0.2, 0, { m: PLANK }),
    crossBar(0.06, 2 * gap + 0.16, IRON_COLOR, { y: base + 0.08 + PIVOT }),
    ...SIDES.flatMap((side) => [
      boxAt(0.46, 0.58, 0.1, WOOD, 0.04, base + 0.37, side * gap, { m: PLANK }),
      boxAt(0.5, 0.06, 0.12, IRON_COLOR, 0.04, base + 0.14, side * gap),
    ]),
  ];
}

// The bow: its stock lies along x, its trunnions at the origin

function ballistaBow(level: number, metal: number): BufferGeometry[] {
  // Sizes here are unscaled; ballistaGeometry shrinks the result. The iron bands are a little
  // larger than the stock and the gold ones larger still, so their faces don't coincide. From
  // level 4 one pair of arms becomes two, 0.1 above and below the middle.
  const grand = level >= 5;
  return [
    boxAt(1.78, 0.22, 0.34, PLANKS, 0.11, 0, 0, { m: PLANK }),
    boxAt(1.48, 0.02, 0.09, GROOVE, 0.21, 0.115, 0),
    ...[-0.12, 0.5].map((x) => boxAt(0.07, 0.25, 0.37, IRON_COLOR, x, 0, 0)),
    ...(grand ? [-0.17, -0.07, 0.45, 0.55].map((x) => boxAt(0.02, 0.255, 0.375, GOLD_COLOR, x, 0, 0)) : []),
    ...torsionFrame(metal, grand),
    ...(level >= 4 ? [-0.1, 0.1] : [0]).flatMap((y) => SIDES.flatMap((side) => bowArm(level, metal, y, side))),
    ...SIDES.map((side) => barBetween([-0.38, 0, 1.38 * side], [0.42, 0.13, 0.03 * side], 0.03, ROPE, 4, CLOTH)),
    boxAt(0.18, 0.14, 0.22, IRON_COLOR, 0.46, 0.13, 0),
    ...ballistaBolt(0.47, -0.8, BOLT_LIFT, grand ? 0.075 : 0.062, metal),
    ...(level >= 4 ? winchDrum() : handWheels()),
  ];
}

/** Two upright skeins of rope, whose twist bends the arms. */
function torsionFrame(metal: number, grand: boolean): BufferGeometry[] {
  // SIDES serves twice, for left and right and for the two ends of a skein. The skeins are 0.5
  // tall in a frame of 0.38, so 0.06 shows above and below, under the metal caps.
  return [
    boxAt(0.36, 0.38, 0.64, WOOD, -0.58, 0, 0, { m: PLANK }),
    boxAt(0.06, 0.4, 0.66, BANNER, -0.75, 0, 0, { m: CLOTH }),
    ...(grand ? [-0.19, 0.19].map((y) => boxAt(0.07, 0.03, 0.67, GOLD_COLOR, -0.75, y, 0)) : []),
    ...SIDES.flatMap((side) => [
      boxAt(0.38, 0.3, 0.03, IRON_COLOR, -0.58, 0, 0.33 * side),
      drumAt(0.085, 0.085, 0.5, 8, ROPE, -0.56, 0, 0.22 * side, { m: CLOTH }),
      ...SIDES.map((end) => drumAt(0.1, 0.1, 0.05, 8, metal, -0.56, 0.255 * end, 0.22 * side)),
    ]),
  ];
}

/**
 * Points as x and z from the skein to the tip, for the arm on the +z side; the other arm mirrors
 * z. The tip at (-0.38, 1.4) is written out again for the iron end in bowArm and, 0.02 nearer, for
 * the string in ballistaBow, so the three must move together.
 */
const ARM_BENDS = [[-0.56, 0.28], [-0.46, 0.78], [-0.26, 1.18], [-0.38, 1.4]] as const; // biome-ignore format: one arm

function bowArm(level: number, metal: number, y: number, side: number): BufferGeometry[] {
  const color = level >= 5 ? 0x3f464f : level >= 4 ? 0x8a5a34 : 0x9c6c40;
  // Thinner limbs let the two layers at ±0.1 keep 0.07 of air between them.
  const high = level >= 4 ? 0.13 : 0.22;
  const parts: BufferGeometry[] = [];
  for (let i = 0; i < 3; i++) {
    const [ax, az] = ARM_BENDS[i] as readonly [number, number];
    const [bx, bz] = ARM_BENDS[i + 1] as readonly [number, number];
    // The limbs taper toward the tip: from 0.22 the heights are 0.22, 0.18 and 0.14.
    const limb = boxPrim(Math.hypot(bx - ax, bz - az), high * (1 - 0.18 * i), 0.09 - 0.015 * i);
    // A turn about y carries +x toward -z, hence the minus sign that lays the limb along its
    // segment.
    const at = { x: (ax + bx) / 2, y, z: (side * (az + bz)) / 2, ry: -Math.atan2(side * (bz - az), bx - ax) };
    parts.push(coloredMesh(limb, i === 2 ? shadeColor(color, 0.85) : color, { ...at, m: level >= 4 ? 0 : PLANK }));
  }
  for (const [joint, turn] of [
    [1, 0.3],
    [2, 0.75],
  ] as const) {
    // biome-ignore format: two joints
    const [x, z] = ARM_BENDS[joint];
    // The collar's height falls between those of the limbs it joins: 0.89 of the full height at
    // the first joint, between 1 and 0.82.
    parts.push(boxAt(0.11, high * (1.04 - 0.15 * joint), 0.12, metal, x, y, side * z, { ry: -side * turn }));
  }
  parts.push(boxAt(0.12, 0.8 * high, 0.1, IRON_COLOR, -0.38, y, 1.4 * side));
  return parts;
}

/** Lies along x, its head at the second end. */
function ballistaBolt(from: number, to: number, y: number, radius: number, ring: number): BufferGeometry[] {
  // The cone's right angle points it to -x, so the second end has to be the smaller x. With -0.8
  // the head runs from -0.79 to -1.21, which is where the unscaled reach of 1.2 in ballistaMuzzle
  // comes from.
  const vane = from + 0.2;
  return [
    barBetween([from, y, 0], [to, y, 0], radius, SHAFT, 6, PLANK),
    drumAt(1.5 * radius, 1.7 * radius, 0.1, 6, ring, to + 0.02, y, 0, { rz: RIGHT_ANGLE }),
    coneAt(3.2 * radius, 0.42, 4, HEAD, to - 0.2, y, 0, { rz: RIGHT_ANGLE }),
    boxAt(0.36, 0.22, 0.025, BANNER, vane, y + 0.11, 0, { m: CLOTH }),
    ...SIDES.map((side) => boxAt(0.36, 0.025, 0.2, VANE, vane, y, 0.1 * side, { m: CLOTH })),
  ];
}

function winchDrum(): BufferGeometry[] {
  // The coils (0.215) and flanges (0.225) are wider than the drum (0.2) so that they show on it.
  // The tilted crank runs from about this axle to the grip at (0.98, 0.24), so moving the drum
  // means moving both.
  const [x, y] = [0.86, 0.04];
  return [
    crossBar(0.2, 0.42, WOOD, { x, y, m: PLANK }, 12),
    ...[-0.12, 0, 0.12].map((z) => crossBar(0.215, 0.07, ROPE, { x, y, z, m: CLOTH }, 12)),
    ...SIDES.flatMap((side) => [
      crossBar(0.225, 0.04, shadeColor(WOOD, 0.8), { x, y, z: 0.23 * side, m: PLANK }, 12),
      boxAt(0.05, 0.26, 0.04, IRON_COLOR, 0.92, 0.14, 0.27 * side, { rz: -0.5 }),
      crossBar(0.025, 0.12, WOOD, { x: 0.98, y: 0.24, z: 0.32 * side }, 6),
    ]),
  ];
}

function handWheels(): BufferGeometry[] {
  const x = 0.86;
  return [
    crossBar(0.05, 0.62, IRON_COLOR, { x }),
    ...SIDES.flatMap((side) => [
      wheelRim(0.17, 0.03, WOOD, { x, z: 0.3 * side }, PLANK),
      ...[0, RIGHT_ANGLE].map((rz) => boxAt(0.34, 0.035, 0.035, WOOD, x, 0, 0.3 * side, { rz, m: PLANK })),
    ]),
  ];
}

// On the deck

function boltBucket(x: number, z: number, deck: number): BufferGeometry[] {
  // Built with its foot at the origin and moved as one at the end, as boltRack is.
  const parts = [
    drumAt(0.2, 0.17, 0.42, 9, PLANKS, 0, 0.21, 0, { m: PLANK }),
    bandRing(0.18, 0.02, IRON_COLOR, 0.08, 9),
    bandRing(0.2, 0.02, IRON_COLOR, 0.34, 9),
  ];
  for (let j = 0; j < 4; j++) {
    const angle = (j * Math.PI) / 2 + 0.4;
    // The bolts lean outward: 0.08 from the middle low in the bucket, 1.6 × 0.08 = 0.128 where the
    // head begins.
    const [dx, dz] = [0.08 * Math.cos(angle), 0.08 * Math.sin(angle)];
    parts.push(
      barBetween([dx, 0.3, dz], [1.6 * dx, 0.8, 1.6 * dz], 0.025, SHAFT, 5, PLANK),
      coneAt(0.06, 0.16, 4, HEAD, 1.65 * dx, 0.88, 1.65 * dz),
    );
  }
  return placeParts(parts, { x, y: deck, z });
}

function boltRack(x: number, z: number, deck: number): BufferGeometry[] {
  const parts = SIDES.flatMap((side) => [
    boxAt(0.08, 0.62, 0.3, WOOD, 0.32 * side, 0.31, 0, { m: PLANK }),
    boxAt(0.1, 0.04, 0.32, IRON_COLOR, 0.32 * side, 0.64, 0),
  ]);
  // The bolts climb by 0.17 and step by 0.06 in z, so the heights are 0.2, 0.37 and 0.54. Their
  // heads point to -x, like the one on the bow.
  for (let i = 0; i < 3; i++) {
    const [y, off] = [0.2 + 0.17 * i, 0.06 * (i - 1)];
    parts.push(
      barBetween([0.48, y, off], [-0.46, y, off], 0.035, SHAFT, 5, PLANK),
      coneAt(0.075, 0.2, 4, HEAD, -0.56, y, off, { rz: RIGHT_ANGLE }),
      boxAt(0.18, 0.1, 0.015, VANE, 0.38, y, off, { m: CLOTH }),
    );
  }
  return placeParts(parts, { x, y: deck, z });
}
