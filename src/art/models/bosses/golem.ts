/*
 * Builds one merged geometry of a stone giant from simple solids, laid out in a model space with x
 * to the front, y up and z to the side (positive z is the right). A Mason hands out stone colours,
 * wear seeds and glowing cracks to the part builders, which return lists of geometries. golemModel
 * pushes those lists into one array shared with the rig builder, so the place of a push decides
 * what a part moves with. The random source is shared too: adding, dropping or reordering a draw
 * changes the look of what is drawn later.
 */
import type { BufferGeometry } from 'three';
import { TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  joinParts,
  lerpPoint,
  type Placement,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  tubeBetween,
} from '../kit';
import {
  chainLinks,
  directionTo,
  glowing,
  recolorVertices,
  rockLump,
  spikeCone,
  standAlong,
  torusArc,
} from './bosskit';
import { GOLEM_CLIPS } from './clips';
import { armSwing, legChannels, RigBuilder, ROOT, turnChannel } from './rig';
import { ballPart, blockPart, boxPart, gemPart } from './solids';

/** The golem of the quarry: hewn blocks bound with iron, and a fire that shines through every joint. */

const IRON = 0x3a3634;
const RIVET = 0x6a625c;
/**
 * GLOW and BRIGHT form the list handed to glowing at the end of golemModel, so a part meant to
 * shine has to use one of these exact colours, not a mix of them.
 */
const GLOW = 0xff8a1a;
const BRIGHT = 0xffd060;
const MOSS = 0x5a7a2a;
const MOSS_LIGHT = 0x8aa83a;
const WOOD = 0x7a5432;
const BRONZE = 0xb89a6a;
const HOLE = 0x1a1816;

type Turn = Pick<Placement, 'rx' | 'ry' | 'rz'>;

/**
 * Puts the rivets at the middles of equal segments, so none sits on an end point. Three rivets
 * from z -0.22 to 0.22 land at about -0.147, 0 and 0.147.
 */
const rivets = (from: Point3, to: Point3, count: number): BufferGeometry[] =>
  Array.from({ length: count }, (_, k) => ballPart(0.028, RIVET, lerpPoint(from, to, (k + 0.5) / count), 6, 5));

/** The quarry's stones: each block takes its own shade and its own wear. */
class Mason {
  readonly stone: number;
  readonly light: number;
  /**
   * Raised before use, so the first block gets 1 and no two blocks of one Mason share a number.
   */
  private seed = 0;

  constructor(
    readonly base: number,
    readonly random: () => number,
  ) {
    this.stone = hexScale(base, 0.72);
    this.light = hexLighten(base, 0.18);
  }

  shade(): number {
    return hexMix(this.stone, this.light, this.random());
  }

  /**
   * The default colour is worked out just when none is passed (undefined counts as none), so a
   * block with a fixed colour takes no random draw. Giving a colour to a block that had none
   * therefore shifts the draws after it.
   */
  block(at: Point3, size: Point3, color = this.shade(), level: 1 | 2 | 3 = 1, turn: Turn = {}): BufferGeometry {
    this.seed += 1;
    return blockPart(at, size, color, turn, level, this.seed);
  }

  /** A glowing crack that climbs or falls by `dy` a step. */
  crack([x, y, z]: Point3, steps: number, dy: number): BufferGeometry[] {
    // Carries the end of one piece to the start of the next, which keeps the crack unbroken. x
    // stays fixed so that the crack follows a flat front, while z strays by up to 0.07 either way.
    // From y 1.4 with dy -0.08, three steps reach 1.32, 1.24 and 1.16.
    let from: Point3 = [x, y, z];
    return Array.from({ length: steps }, (_, k) => {
      const to: Point3 = [x, from[1] + dy, from[2] + 0.14 * (this.random() - 0.5)];
      const piece = tubeBetween(from, to, 0.014, 0.01, k === 0 ? BRIGHT : GLOW, 4);
      from = to;
      return piece;
    });
  }
}

/**
 * The blocks are stacked from the floor up: foot from y 0 to 0.26, shin to 0.86, thigh from 0.95
 * to 1.45. The glowing slab at 0.9 fills the gap at the knee, so it has to move with its
 * neighbours. The cracks sit at x 0.235, just ahead of the stone faces at 0.22; further back they
 * would be buried.
 */
function leg(mason: Mason, s: number): BufferGeometry[] {
  const z = 0.42 * s;
  return [
    mason.block([0.12, 0.13, z], [0.74, 0.26, 0.52], mason.stone, 2),
    ...[-1, 0, 1].map((k) => mason.block([0.53, 0.09, z + 0.16 * k], [0.16, 0.16, 0.14], undefined, 1, { rz: -0.1 })),
    mason.block([0, 0.56, z], [0.44, 0.6, 0.46], undefined, 2),
    boxPart([0, 0.66, z], [0.48, 0.08, 0.5], IRON),
    ...rivets([0.24, 0.66, z - 0.22], [0.24, 0.66, z + 0.22], 3),
    boxPart([0.04, 0.9, z], [0.36, 0.06, 0.36], GLOW),
    mason.block([0.12, 0.93, z], [0.28, 0.22, 0.34], mason.stone, 1, { rz: 0.25 }),
    mason.block([-0.02, 1.2, 0.95 * z], [0.48, 0.5, 0.48], undefined, 2),
    ...mason.crack([0.235, 1.4, z], 3, -0.08),
    ...mason.crack([0.235, 0.45, z + 0.08], 3, 0.07),
  ];
}

/**
 * The iron belt is 0.04 wider than the stone in x and z, so it stands out by 0.02 on each side.
 */
const pelvis = (mason: Mason): BufferGeometry[] => [
  mason.block([0, 1.5, 0], [0.68, 0.3, 1.18], mason.stone, 2),
  boxPart([0, 1.53, 0], [0.72, 0.09, 1.22], IRON),
  ...rivets([0.365, 1.53, -0.58], [0.365, 1.53, 0.58], 7),
  boxPart([0.385, 1.53, 0], [0.04, 0.16, 0.2], RIVET),
];

function sunEmblem(): BufferGeometry[] {
  // Rays alternate between 0.08 and 0.15 long. Adding half the length to 0.25 keeps their inner
  // ends on one circle, and turning by the same angle a points each one outward. For k = 1 the
  // centre is at 0.325 and the tip at 0.4.
  const rays = Array.from({ length: 8 }, (_, k) => {
    const a = (TAU * k) / 8;
    const long = k % 2 ? 0.15 : 0.08;
    const r = 0.25 + long / 2;
    return boxPart([0.52, 2.42 + r * Math.cos(a), r * Math.sin(a)], [0.02, long, 0.025], GLOW, { rx: a });
  });
  return [
    torusArc(0.19, 0.045, IRON, { x: 0.52, y: 2.42, ry: RIGHT_ANGLE }, 18),
    gemPart(0.13, GLOW, [0.52, 2.42, 0]),
    ballPart(0.07, BRIGHT, [0.62, 2.42, 0]),
    ...rays,
  ];
}

function chest(mason: Mason): BufferGeometry[] {
  const { random } = mason;
  const strips = SIDES.flatMap((s) => [
    boxPart([0.505, 2.35, 0.56 * s], [0.03, 0.66, 0.12], IRON),
    ...rivets([0.525, 2.04, 0.56 * s], [0.525, 2.66, 0.56 * s], 4),
    ...[0, 1, 2].map((k) =>
      boxPart([0.505, 2.2 + 0.12 * k, 0.35 * s], [0.012, 0.07, 0.02], GLOW, { rx: 0.7 * (k - 1) * s }),
    ),
  ]);
  // The marks are drawn before the chest blocks take their shades. Their centres, y 2.1 to 2.62
  // and z -0.7 to 0.7, stay within the front of the main block.
  const chips = Array.from({ length: 16 }, () => {
    const at: Point3 = [0.5, 2.1 + 0.52 * random(), 1.4 * (random() - 0.5)];
    return boxPart(at, [0.01, 0.08 + 0.08 * random(), 0.012], hexScale(mason.stone, 0.7), { rx: 2 * (random() - 0.5) });
  });
  return [
    boxPart([0, 1.68, 0], [0.56, 0.05, 0.9], GLOW),
    mason.block([0, 1.82, 0], [0.62, 0.3, 0.98], undefined, 2),
    boxPart([0, 2, 0], [0.62, 0.05, 1.02], GLOW),
    mason.block([0.02, 2.36, 0], [0.96, 0.7, 1.56], mason.base, 3),
    mason.block([-0.04, 2.78, 0], [0.82, 0.2, 1.2], mason.stone, 2),
    ...sunEmblem(),
    ...strips,
    ...chips,
    ...mason.crack([0.505, 2.66, -0.3], 4, -0.1),
    ...mason.crack([0.505, 2.1, 0.22], 3, 0.09),
    ...mason.crack([0.505, 2.62, 0.3], 3, -0.08),
  ];
}

const mossColor = (k: number): number => (k % 2 ? MOSS : MOSS_LIGHT);

function shoulder(mason: Mason, s: number): BufferGeometry[] {
  const { random } = mason;
  // The moss lies at y 2.94, the top of the flat slab before its tilt. Multiplying z and the tilts
  // by s mirrors the layout, but each shoulder takes fresh draws, so the two differ in detail.
  const moss = Array.from({ length: 6 }, (_, k) => {
    const at: Point3 = [0.5 * (random() - 0.5), 2.94, (1 + 0.5 * (random() - 0.5)) * s];
    return rockLump(at, 0.06 + 0.05 * random(), mossColor(k), { sx: 1, sy: 0.35, sz: 1 });
  });
  const strands = Array.from({ length: 7 }, (_, k) =>
    spikeCone([-0.32 + 0.1 * k, 2.82, 1.36 * s], [0, -1, 0], 0.022, 0.12 + 0.16 * random(), mossColor(k), 4),
  );
  return [
    mason.block([-0.02, 2.55, 0.98 * s], [0.64, 0.56, 0.6], undefined, 2, { rx: 0.12 * s }),
    mason.block([0, 2.87, s], [0.74, 0.14, 0.74], mason.stone, 2, { rx: 0.22 * s }),
    ...moss,
    ...strands,
    ...mason.crack([0.3, 2.68, s], 3, -0.09),
  ];
}

const upperArm = (mason: Mason, s: number): BufferGeometry[] => [
  mason.block([0, 2.15, 1.12 * s], [0.4, 0.56, 0.42], undefined, 2, { rx: 0.08 * s }),
  boxPart([0.02, 1.84, 1.15 * s], [0.28, 0.05, 0.3], GLOW),
];

const leftForearm = (mason: Mason): BufferGeometry[] => [
  mason.block([0.06, 1.48, -1.18], [0.5, 0.64, 0.5], undefined, 2),
  boxPart([0.06, 1.2, -1.18], [0.52, 0.08, 0.52], IRON),
  mason.block([0.12, 0.92, -1.2], [0.56, 0.42, 0.56], mason.stone, 2),
  ...[0, 1, 2, 3].map((k) =>
    mason.block([0.42, 0.86, -1.41 + 0.14 * k], [0.13, 0.22, 0.11], undefined, 1, { rz: -0.15 }),
  ),
  mason.block([0.3, 0.92, -0.9], [0.18, 0.13, 0.12]),
];

/**
 * Shared by the fist block and the hammer's direction, so the handle still points at the hand if
 * this moves. The knuckles and the forearm have their own coordinates and must be moved
 * separately.
 */
const FIST: Point3 = [0.66, 1.3, 1.2];

const rightForearm = (mason: Mason): BufferGeometry[] => [
  mason.block([0.3, 1.55, 1.18], [0.66, 0.46, 0.48], undefined, 2, { rz: -0.45 }),
  boxPart([0.52, 1.42, 1.18], [0.08, 0.5, 0.52], IRON, { rz: -0.45 }),
  mason.block(FIST, [0.42, 0.42, 0.46], mason.stone, 2),
  ...[0, 1, 2, 3].map((k) => mason.block([0.88, 1.3, 1.04 + 0.11 * k], [0.1, 0.18, 0.1])),
];

/** Its head rests on the ground, its handle runs through the fist. */
function hammer(mason: Mason): BufferGeometry {
  // The colour test uses y, which runs along the handle only while the hammer is upright, so it
  // comes before standAlong.
  const handle = recolorVertices(tubeBetween([0, 0.2, 0], [0, 1.75, 0], 0.06, 0.055, WOOD, 8), (_x, y) =>
    Math.sin(30 * y) > 0.85 ? hexScale(WOOD, 0.7) : WOOD,
  );
  const parts = [
    mason.block([0, 0, 0], [0.72, 0.48, 0.52], undefined, 2),
    ...SIDES.flatMap((s) => [
      boxPart([0.24 * s, 0, 0], [0.06, 0.52, 0.56], IRON),
      ...rivets([0.24 * s, -0.2, 0.285], [0.24 * s, 0.2, 0.285], 2),
    ]),
    handle,
    ...[0.32, 1.25, 1.62].map((y) => coloredMesh(cylinderPrim(0.07, 0.07, 0.06, 10), IRON, { y })),
    ballPart(0.08, IRON, [0, 1.78, 0]),
  ];
  const foot: Point3 = [1.02, 0.29, 1.22];
  // Puts the centre of the hammer's head at foot and leans the handle towards FIST. The fist is
  // about 1.07 from foot, well inside the handle's span of 0.2 to 1.75.
  return standAlong(joinParts(parts), foot, directionTo(foot, FIST));
}

const head = (mason: Mason): BufferGeometry[] => [
  mason.block([0.18, 3.02, 0], [0.44, 0.4, 0.46], undefined, 2, { rz: 0.06 }),
  mason.block([0.4, 3.15, 0], [0.12, 0.09, 0.5]),
  ...SIDES.map((s) => boxPart([0.415, 3.05, 0.11 * s], [0.03, 0.05, 0.1], GLOW)),
  boxPart([0.415, 2.9, 0], [0.03, 0.04, 0.24], GLOW),
  boxPart([0.41, 3.24, 0], [0.02, 0.07, 0.03], BRIGHT),
  boxPart([0.1, 2.86, 0], [0.38, 0.05, 0.4], GLOW),
];

const spear = (): BufferGeometry[] => [
  spikeCone([-0.12, 3, -0.95], [0.4, -1, 0], 0.045, 0.24, RIVET, 5),
  spikeCone([-0.12, 3, -0.95], [-0.45, 1, 0], 0.045, 0.26, RIVET, 5),
  tubeBetween([-0.12, 3, -0.95], [-0.2, 3.28, -1.62], 0.03, 0.028, WOOD, 7),
];

function lantern(): BufferGeometry[] {
  const [x, y, z] = [0.3, 1.18, -0.66];
  const bars = SIDES.flatMap((a) =>
    SIDES.map((b) => boxPart([x + 0.07 * a, y, z + 0.07 * b], [0.018, 0.18, 0.018], IRON)),
  );
  // The cap is a four-sided cone, turned by an eighth of a circle so that its flat sides line up
  // with the box.
  return [
    ...chainLinks([0.3, 1.5, -0.6], [0.3, 1.3, -0.66], 0.02, 3, IRON),
    boxPart([x, y, z], [0.12, 0.16, 0.12], BRIGHT),
    ballPart(0.05, GLOW, [x + 0.03, y, z]),
    ...bars,
    coloredMesh(conePrim(0.1, 0.08, 4), IRON, { x, y: y + 0.13, z, ry: Math.PI / 4 }),
    boxPart([x, y - 0.09, z], [0.14, 0.02, 0.14], IRON),
  ];
}

/**
 * Each ring sits 0.05 further back and 0.03 lower than the one before, so all three show. The
 * glowing marks lie just behind the chest's back face at x -0.46.
 */
const back = (): BufferGeometry[] => [
  ...[0, 1, 2].map((k) =>
    torusArc(0.2, 0.028, BRONZE, { x: -0.52 - 0.05 * k, y: 2.3 - 0.03 * k, ry: RIGHT_ANGLE }, 18),
  ),
  ...[-2, -1, 0, 1, 2].map((k) => boxPart([-0.465, 2.56, 0.16 * k], [0.02, 0.1, 0.03], GLOW, { rx: 0.4 * k })),
];

const CHIP_SPOTS: readonly Point3[] = [
  [0.48, 2.7, 0.75],
  [0.48, 2.02, -0.75],
  [0.22, 1.45, 0.66],
  [0.22, 0.85, -0.62],
  [0.3, 2.8, -1.3],
  [-0.3, 2.8, 1.3],
];

/** Small stones that the blocks have shed. */
function looseChips(mason: Mason): BufferGeometry[] {
  const { random } = mason;
  const near = (v: number): number => v + 0.16 * (random() - 0.5);
  // The index wraps round the six spots, so 22 chips put four at each of the first four and three
  // at each of the last two. The wrap also keeps the lookup in range, which the cast relies on.
  return Array.from({ length: 22 }, (_, k) => {
    const [x, y, z] = CHIP_SPOTS[k % CHIP_SPOTS.length] as Point3;
    return rockLump([near(x), near(y), near(z)], 0.035 + 0.03 * random(), mason.shade());
  });
}

function headMoss(random: () => number): BufferGeometry[] {
  return Array.from({ length: 7 }, (_, k) => {
    const at: Point3 = [0.18 + 0.34 * (random() - 0.5), 3.23, 0.38 * (random() - 0.5)];
    return rockLump(at, 0.05 + 0.04 * random(), mossColor(k), { sx: 1, sy: 0.4, sz: 1 });
  });
}

function rubble(mason: Mason): BufferGeometry[] {
  const { random } = mason;
  const around = (near: number, far: number, y: number): Point3 => {
    const a = TAU * random();
    const r = near + (far - near) * random();
    return [r * Math.cos(a), y, r * Math.sin(a)];
  };
  // The centre is at 0.4 of the height r, so before tilting a stone sinks by a tenth: with r = 0.1
  // its underside is at -0.01 and it looks bedded in the floor.
  const stones = Array.from({ length: 16 }, () => {
    const r = 0.07 + 0.12 * random();
    const turn = { rx: 0.5 * (random() - 0.5), ry: TAU * random(), rz: 0.5 * (random() - 0.5) };
    return mason.block(around(0.95, 1.55, 0.4 * r), [1.4 * r, r, 1.1 * r], undefined, 1, turn);
  });
  const flat = Array.from({ length: 8 }, () =>
    rockLump(around(0.7, 1.5, 0.01), 0.1 + 0.1 * random(), mason.light, { sx: 1, sy: 0.15, sz: 1 }),
  );
  return [
    ...stones,
    mason.block([-1.1, 0.16, 0.9], [0.42, 0.32, 0.36], mason.base, 2, { ry: 0.4 }),
    ...[-1, 0, 1].map((k) =>
      coloredMesh(cylinderPrim(0.03, 0.03, 0.02, 8), HOLE, { x: -1.1 + 0.1 * k, y: 0.325, z: 0.9 + 0.04 * k }),
    ),
    ...flat,
  ];
}

export function golemModel(color: number): BufferGeometry {
  const mason = new Mason(color, seededRandom(71));
  const parts: BufferGeometry[] = [];
  // The builder gets the array itself and so sees later pushes; assigning a new array would cut it
  // off.
  const rig = new RigBuilder(parts);
  const right: Point3 = [0, 2.45, 1.12];
  const left: Point3 = [0, 2.45, -1.12];
  const neck: Point3 = [0.1, 2.85, 0];
  // The waist comes first because its returned handle is the parent of both arms and the skull.
  const waist = rig.bone('govde', [0, 1.62, 0], ROOT, 0.25);
  const armR = rig.bone('kolR', right, waist);
  const armL = rig.bone('kolL', left, waist);
  const skull = rig.bone('bas', neck, waist);

  for (const s of SIDES) {
    // The hip pivot uses the same 0.42 * s as the leg's centre line. 'A' goes to the side with
    // positive z and 'B' to the other, and the arms follow the same split.
    const step = legChannels([0, 1.38, 0.42 * s], 0, s > 0 ? 'A' : 'B', 0.22, 0.18);
    rig.limb(step, () => parts.push(...leg(mason, s)));
  }
  parts.push(...pelvis(mason));
  // Runs while the list holds just the legs and the pelvis; called later, a start of 0 would also
  // take in the chest.
  rig.onSince(0, ROOT);

  parts.push(...chest(mason), ...shoulder(mason, 1), ...shoulder(mason, -1));
  rig.limb(armSwing(left, 'B', 0.14), () =>
    rig.on(armL, () => parts.push(...upperArm(mason, -1), ...leftForearm(mason))),
  );
  // The hammer is pushed in the same callback as the arm, so it moves with the fist that holds it.
  rig.limb(armSwing(right, 'A', 0.05), () =>
    rig.on(armR, () => parts.push(...upperArm(mason, 1), ...rightForearm(mason), hammer(mason))),
  );
  rig.on(skull, () => {
    rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.04)], () => parts.push(...head(mason)));
    parts.push(...headMoss(mason.random));
  });
  parts.push(...spear(), ...lantern(), ...back(), ...looseChips(mason));
  parts.push(
    ...[0, 1, 2, 3, 4, 5].map((k) =>
      spikeCone([0.37, 1.48, -0.45 + 0.18 * k], [0, -1, 0], 0.016, 0.08 + 0.08 * mason.random(), MOSS_LIGHT, 4),
    ),
  );
  // Gives the waist the parts not claimed so far, such as the chest and the lantern. The rubble is
  // pushed afterwards because it lies on the floor and must not turn with the body.
  rig.rest(waist);
  parts.push(...rubble(mason));
  return glowing(rig.merge({ kind: 'walk', bob: 0.05, roll: 0.05, pitch: 0.02, atk: GOLEM_CLIPS }, [], 0.85), [
    GLOW,
    BRIGHT,
  ]);
}
