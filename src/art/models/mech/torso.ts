/*
 * Lists the solids of the hull, from the sloped front to the engine or fuel tanks on the back, and
 * those of the lid, which is kept apart so that it can turn. mechTorso gathers the hull and yields
 * between its sections, so that a caller can spread the work. It returns metal and lights as two
 * lists because they are drawn with different materials. The kind picks the emblem and the load on
 * the back, while the mark adds plates, pods and honours.
 */
import type { BufferGeometry } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../buildings/kit/forms';
import { prismPart } from '../buildings/kit/solids';
import { coloredMesh, domePrim, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { MECH, type MechKind } from './colors';
import { bolts, jointDrum, ringOf, rod } from './fittings';
import type { MechPaint } from './legs';

/** The hull that its pilot stands in; the origin is the joint above the hips. */

/** Of the hatch, and of whoever sits in it. */
export const MECH_SEAT_X = -0.1;
/**
 * The rig hangs the arms at this height, and the sockets and shoulder plates here are placed by
 * it, so one change moves them all.
 */
export const SHOULDER_HEIGHT = 0.74;
export const SHOULDER_SPREAD = 0.82;
/**
 * The faces of the box in hull: 1.5 / 2 = 0.75, 1.22 / 2 = 0.61, and 0.54 + 0.96 / 2 = 1.02 for
 * the top. hull states its size in plain numbers, so these three must be changed along with it.
 */
const FRONT = 0.75;
const FLANK = 0.61;
const TOP = 1.02;

/** Body and what glows. */
export function* mechTorso(kind: MechKind, paint: MechPaint): Generator<void, [BufferGeometry[], BufferGeometry[]]> {
  const { mk } = paint;
  const front = [...hull(paint), ...glacis(kind, paint)];
  yield;
  const flanks = SIDES.flatMap((side) => flank(kind, side, paint));
  yield;
  const back = [...hatch(mk), ...stacks(kind), ...(kind === 'flamer' ? fuelPack(mk) : enginePack())];
  yield;
  const body = [
    ...front,
    ...flanks,
    ...back,
    ...(mk >= 2 ? SIDES.flatMap((side) => pauldron(side, paint)) : []),
    ...(mk >= 3 ? sensorPod() : []),
    ...(mk >= 4 ? masts() : []),
    ...(mk >= 5 ? honours(paint) : []),
    ...(kind === 'medic' ? healTank(mk) : []),
  ];
  return [body, torsoLights(kind, mk)];
}

/**
 * The layers stand out step by step: the box reaches x 0.75, the brass bands of mark 5 reach 0.765
 * and the corner posts 0.78. The bands therefore show between the posts and vanish into them at
 * the corners.
 */
const hull = ({ primary, secondary, mk }: MechPaint): BufferGeometry[] => [
  drumAt(0.42, 0.46, 0.1, 14, MECH.frame, 0, 0.03, 0),
  boxAt(1.5, 0.96, 1.22, primary, 0, 0.54, 0),
  boxAt(1.56, 0.07, 1.28, mk >= 5 ? MECH.brass : MECH.frame, 0, 0.99, 0),
  boxAt(1.56, 0.08, 1.28, MECH.frame, 0, 0.1, 0),
  ...SIDES.flatMap((x) => SIDES.map((z) => boxAt(0.14, 0.94, 0.14, secondary, 0.71 * x, 0.54, 0.57 * z))),
  ...SIDES.flatMap((side) => [
    boxAt(0.44, 0.4, 0.16, MECH.frame, 0, SHOULDER_HEIGHT, 0.66 * side),
    jointDrum(0.17, 0.1, MECH.brass, 0, SHOULDER_HEIGHT, 0.74 * side),
  ]),
  ...(mk >= 5 ? [0.3, 0.46, 0.62, 0.8].map((y) => boxAt(1.53, 0.025, 1.25, MECH.brass, 0, y, 0)) : []),
];

/** The front: a sloping plate, the slits that he looks through, a lamp. */
function glacis(kind: MechKind, { secondary, mk }: MechPaint): BufferGeometry[] {
  const ram = kind === 'brawler' || mk >= 4;
  // The plate, its upper edge and the bars share the turn of 0.36, which leans their tops back.
  // The bolt rows follow that slope by their own numbers: x drops from 0.94 to 0.83 as y rises
  // from 0.2 to 0.5.
  return [
    boxAt(0.1, 0.5, 1.02, secondary, FRONT + 0.07, 0.36, 0, { rz: 0.36 }),
    boxAt(0.11, 0.05, 1.04, MECH.frame, FRONT - 0.005, 0.6, 0, { rz: 0.36 }),
    ...bolts([0.94, 0.2, -0.44], [0.94, 0.2, 0.44], 'x', 6),
    ...bolts([0.83, 0.5, -0.44], [0.83, 0.5, 0.44], 'x', 6),
    ...[-0.27, 0.27].map((z) => boxAt(0.06, 0.14, 0.38, MECH.dark, FRONT + 0.01, 0.8, z)),
    jointDrumX(0.12, 0.1, MECH.frame, 0.93, 0.32, -0.44),
    ...(ram ? [-0.32, 0, 0.32].map((z) => coneAt(0.07, 0.34, 7, MECH.iron, 1.02, 0.1, z, { rz: -RIGHT_ANGLE })) : []),
    ...(mk >= 4 && (kind === 'gunner' || kind === 'brawler')
      ? [-0.24, -0.08, 0.08, 0.24].map((z) => boxAt(0.05, 0.34, 0.05, MECH.frame, 0.92, 0.36, z, { rz: 0.36 }))
      : []),
  ];
}

const jointDrumX = (radius: number, long: number, color: number, x: number, y: number, z: number): BufferGeometry =>
  drumAt(radius, radius, long, 12, color, x, y, z, { rz: RIGHT_ANGLE });

/** A panel with the machine's rank and trade. */
function flank(kind: MechKind, side: number, { secondary, mk }: MechPaint): BufferGeometry[] {
  // The panel is 0.06 thick around this depth, so its face is at 0.61 + 0.025 + 0.03 = 0.665. The
  // markings are 0.02 thick around 0.675 and so rest exactly on that face.
  const z = (FLANK + 0.025) * side;
  const mark = (FLANK + 0.065) * side;
  const strip = (x: number, y: number, turn: number, color: number = MECH.marking, long = 0.12) =>
    boxAt(long, 0.03, 0.02, color, x, y, mark, { rz: turn });
  // One chevron for each mark, set 0.12 apart from the front backward: 0.52, 0.4 and 0.28 at mark
  // 3. Its two strips lean opposite ways and meet at their rear ends.
  const chevrons = Array.from({ length: mk }, (_, k) => {
    const x = 0.52 - 0.12 * k;
    return [strip(x, 0.34, 0.75), strip(x, 0.26, -0.75)];
  });
  return [
    boxAt(1.2, 0.42, 0.06, secondary, 0, 0.36, z),
    ...[0.19, 0.53].flatMap((y) => bolts([-0.54, y, z + 0.035 * side], [0.54, y, z + 0.035 * side], 'z', 7)),
    ...chevrons.flat(),
    ...placeParts(emblem(kind, side), { x: -0.4, y: 0.36, z: mark }),
  ];
}

/**
 * Drawn around the origin and moved into place by flank. The medic's cross is shifted by 0.012
 * times the side, which is outward on either flank; without that its faces would coincide with
 * those of the disc.
 */
function emblem(kind: MechKind, side: number): BufferGeometry[] {
  const disc = (r: number, color: number, off: number) =>
    drumAt(r, r, 0.02, 14, color, 0, 0, off * side, { rx: RIGHT_ANGLE });
  switch (kind) {
    case 'medic':
      return [
        disc(0.13, MECH.marking, 0),
        boxAt(0.18, 0.055, 0.02, MECH.signal, 0, 0, 0.012 * side),
        boxAt(0.055, 0.18, 0.02, MECH.signal, 0, 0, 0.012 * side),
      ];
    case 'gunner':
      return [
        ringOf(0.1, 0.018, MECH.marking, 'z', 0, 0, 0),
        boxAt(0.28, 0.022, 0.02, MECH.marking, 0, 0, 0),
        boxAt(0.022, 0.28, 0.02, MECH.marking, 0, 0, 0),
      ];
    case 'flamer':
      // k % 2 is -1 or 1 for odd k, both truthy, so the stripes run hazard, dark, hazard, dark,
      // hazard.
      return [-2, -1, 0, 1, 2].map((k) =>
        boxAt(0.05, 0.24, 0.02, k % 2 ? MECH.dark : MECH.hazard, 0.065 * k, 0, 0, { rz: -0.5 }),
      );
    case 'brawler':
      return [-1, 1].map((k) => boxAt(0.055, 0.26, 0.02, MECH.marking, 0.06 * k, 0, 0, { rz: -0.5 }));
  }
}

const hatch = (mk: number): BufferGeometry[] => [
  drumAt(0.46, 0.49, 0.08, 18, MECH.frame, MECH_SEAT_X, TOP + 0.03, 0),
  drumAt(0.4, 0.4, 0.02, 18, MECH.dark, MECH_SEAT_X, TOP + 0.07, 0),
  ...Array.from({ length: 8 }, (_, k) => {
    const a = (k * Math.PI) / 4 + 0.2;
    const color = mk >= 5 ? MECH.brass : MECH.stud;
    return drumAt(0.025, 0.03, 0.03, 6, color, MECH_SEAT_X + 0.47 * Math.cos(a), TOP + 0.05, 0.47 * Math.sin(a));
  }),
  // A periscope
  drumAt(0.04, 0.05, 0.26, 7, MECH.iron, 0.54, TOP + 0.12, 0.42),
  boxAt(0.13, 0.09, 0.12, MECH.iron, 0.57, TOP + 0.27, 0.42),
  boxAt(0.02, 0.05, 0.08, MECH.visor, 0.64, TOP + 0.27, 0.42),
];

// The back

function stacks(kind: MechKind): BufferGeometry[] {
  // The rig repeats these pairs to place its stacks groups, so keep the two in step.
  const [x, top] = kind === 'flamer' ? [-0.62, 1.74] : [-0.96, 1.64];
  return [-0.3, 0.3].flatMap((z) => [
    drumAt(0.08, 0.09, 1, 9, MECH.frame, x, top - 0.5, z),
    drumAt(0.11, 0.09, 0.08, 9, MECH.iron, x, top - 0.03, z),
    drumAt(0.1, 0.1, 0.05, 9, MECH.brass, x, top - 0.24, z),
    drumAt(0.1, 0.1, 0.05, 9, MECH.piston, x, top - 0.6, z),
    boxAt(Math.abs(x) - 0.7, 0.08, 0.1, MECH.frame, (x - 0.74) / 2, 0.86, z),
  ]);
}

const enginePack = (): BufferGeometry[] => [
  jointDrum(0.27, 1.02, MECH.plate, -0.84, 0.5, 0),
  ...[-0.42, 0, 0.42].map((z) => jointDrum(0.29, 0.07, MECH.frame, -0.84, 0.5, z)),
  ...[0.32, 0.42, 0.52].map((y) => boxAt(0.05, 0.045, 0.34, MECH.dark, -1.12 + 0.3 * Math.abs(y - 0.42), y, 0.2)),
  drumAt(0.06, 0.08, 0.3, 8, MECH.iron, -0.86, 0.9, -0.2),
  drumAt(0.03, 0.03, 0.1, 6, MECH.brass, -0.86, 1.07, -0.2),
  jointDrum(0.06, 0.03, MECH.brass, -0.86, 1.08, -0.2),
];

/** Upright tanks, and from mark 4 one more on the left flank. */
function fuelPack(mk: number): BufferGeometry[] {
  // A function and not a list, so that each placing starts from geometry of its own. The lower
  // dome is the upper one turned over.
  const tank = (): BufferGeometry[] => [
    drumAt(0.22, 0.22, 0.8, 12, MECH.tank, 0, 0, 0),
    coloredMesh(domePrim(0.22), MECH.tank, { y: 0.4, sy: 0.6 }),
    coloredMesh(domePrim(0.22), MECH.tank, { y: -0.4, sy: 0.6, rx: Math.PI }),
    ...[-0.2, 0.22].map((y) => drumAt(0.228, 0.228, 0.08, 12, MECH.hazard, 0, y, 0)),
  ];
  // Four points give three rods: slice(1) supplies the end of each and hose[k] the point before
  // it. The last point lies beside the right shoulder, at z 0.92.
  const hose = [[-0.9, 1.05, 0.27], [-0.6, 1.24, 0.56], [-0.15, 1.12, 0.8], [0, 0.82, 0.92]] as const; // biome-ignore format: its bends
  return [
    ...[-0.27, 0.27].flatMap((z) => placeParts(tank(), { x: -0.97, y: 0.52, z })),
    jointDrum(0.05, 0.3, MECH.brass, -0.97, 1.02, 0),
    ...hose.slice(1).map((to, k) => rod(hose[k] ?? to, to, 0.045, MECH.dark)),
    ...(mk >= 4 ? placeParts(tank(), { x: -0.1, y: 0.84, z: -0.76, rz: RIGHT_ANGLE, s: 0.6 }) : []),
  ];
}

// What later marks add

function pauldron(side: number, { primary, secondary }: MechPaint): BufferGeometry[] {
  // Laid out flat and then tilted as a whole; the angle carries the side, so the outer edge comes
  // down on both. It belongs to the torso and stays put when the arm swings.
  return placeParts(
    [
      boxAt(0.62, 0.1, 0.46, primary, 0, 0, 0),
      boxAt(0.64, 0.06, 0.07, secondary, 0, -0.02, 0.22 * side),
      ...bolts([-0.22, 0.06, 0.05 * side], [0.22, 0.06, 0.05 * side], 'y', 4),
    ],
    { y: SHOULDER_HEIGHT + 0.3, z: 0.88 * side, rx: 0.3 * side },
  );
}

const masts = (): BufferGeometry[] => [
  drumAt(0.006, 0.014, 0.9, 4, MECH.iron, -0.62, TOP + 0.48, -0.5),
  ballAt(0.035, MECH.signal, -0.62, TOP + 0.94, -0.5),
  boxAt(0.3, 0.2, 0.3, 0x6a5434, -0.56, TOP + 0.12, 0.44),
  boxAt(0.33, 0.04, 0.33, MECH.frame, -0.56, TOP + 0.23, 0.44),
];

function honours({ primary }: MechPaint): BufferGeometry[] {
  // Radii of 0.16 and 0.07 take turns every 18 degrees, which makes a star with ten points. The
  // list runs clockwise from the top, and reverse makes it counterclockwise for prismPart.
  const star = Array.from({ length: 20 }, (_, k): [number, number] => {
    const a = (k * Math.PI) / 10;
    const r = k % 2 ? 0.07 : 0.16;
    return [r * Math.sin(a), r * Math.cos(a)];
  });
  return [
    rod([-0.7, 0.9, 0.52], [-0.76, 2.3, 0.56], 0.025, MECH.brass),
    boxAt(0.03, 0.44, 0.3, primary, -0.76, 1.98, 0.74),
    rod([-0.76, 2.22, 0.54], [-0.76, 2.22, 0.92], 0.018, MECH.brass),
    prismPart(star.reverse(), 0.03, MECH.brass, { x: 0.9, y: 0.38, ry: RIGHT_ANGLE }),
  ];
}

/**
 * The second bar of the mark 4 cross lies 0.001 higher than the first, which keeps their top faces
 * from flickering where they overlap. The short drum at x 0.3 is the foot on which the rig sets
 * the beacon.
 */
const healTank = (mk: number): BufferGeometry[] => [
  drumAt(0.13, 0.13, 0.5, 10, MECH.brass, -0.1, TOP + 0.13, 0.5, { rz: RIGHT_ANGLE }),
  ...[-0.26, 0.06].map((x) => drumAt(0.14, 0.14, 0.05, 10, MECH.frame, x, TOP + 0.13, 0.5, { rz: RIGHT_ANGLE })),
  drumAt(0.1, 0.13, 0.12, 8, MECH.frame, 0.3, TOP + 0.08, 0.42),
  ...(mk >= 4
    ? [
        drumAt(0.12, 0.12, 0.44, 10, MECH.marking, -0.1, TOP + 0.12, -0.5, { rz: RIGHT_ANGLE }),
        boxAt(0.16, 0.02, 0.05, MECH.signal, -0.1, TOP + 0.245, -0.5),
        boxAt(0.05, 0.02, 0.16, MECH.signal, -0.1, TOP + 0.246, -0.5),
      ]
    : []),
];

/**
 * The visor lights stand out from the dark metal, or they would be buried in it: the slits end at
 * FRONT + 0.04 and their light at FRONT + 0.055. Slits and lamp are lit for every kind, so the
 * list is never empty.
 */
const torsoLights = (kind: MechKind, mk: number): BufferGeometry[] => [
  ...[-0.27, 0.27].map((z) => boxAt(0.04, 0.06, 0.3, MECH.visor, FRONT + 0.035, 0.8, z)),
  jointDrumX(0.085, 0.04, MECH.visor, 0.985, 0.32, -0.44),
  ...(kind === 'flamer' ? [] : [boxAt(0.03, 0.24, 0.3, MECH.vent, -1.08, 0.42, 0.2)]),
  ...(kind === 'medic' ? [drumAt(0.135, 0.135, 0.18, 10, MECH.heal, -0.1, TOP + 0.13, 0.5, { rz: RIGHT_ANGLE })] : []),
  ...(mk >= 3 ? [jointDrumX(0.05, 0.03, MECH.visor, 0.66, TOP + 0.1, -0.46)] : []),
];

/** A lid on its hinge at the origin, closing toward +x. */
export const mechLid = ({ primary, secondary }: MechPaint): BufferGeometry[] => [
  drumAt(0.44, 0.47, 0.07, 18, primary, 0.46, 0.02, 0),
  drumAt(0.3, 0.34, 0.05, 14, secondary, 0.46, 0.07, 0),
  jointDrum(0.045, 0.34, MECH.frame),
  rod([0.4, 0.11, -0.1], [0.4, 0.11, 0.1], 0.022, MECH.iron),
];

/** From mark 3: it looks out beside the hatch. */
const sensorPod = (): BufferGeometry[] => [
  boxAt(0.2, 0.14, 0.14, MECH.frame, 0.55, TOP + 0.1, -0.46),
  jointDrumX(0.065, 0.03, MECH.iron, 0.65, TOP + 0.1, -0.46),
];
