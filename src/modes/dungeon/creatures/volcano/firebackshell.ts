/*
 * Assembles the domed shell, the volcano standing on it and the lava streams, branches, basalt
 * columns, vents and boulders spread around both. Positions mostly come from an azimuth together
 * with an elevation on the shell or a share of the cone's height, so those details follow when the
 * shared shell or cone measures change. One quarry is handed through all builders, and its random
 * generator and counter are shared state: adding, removing or moving a lump alters the ones made
 * after it. The exported function at the end fixes that order and returns a single nested list.
 */
import type { BufferGeometry } from 'three';
import type { Point3 } from '../../../../art/models/kit';
import { RIGHT_ANGLE } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { ballGeo, cylGeo, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { noisePainter, rockPainter } from '../../../../art/models/shapes/paint';
import { coneSpan, cylSpan, limbChain, radial } from '../../../../art/models/shapes/parts';
import { surfaceFrame } from '../kit';
import {
  AXIS_Z,
  CONE,
  CONE_SHADE,
  CONE_SIZE,
  CRATER,
  CRATER_RIM,
  crack,
  LAVA_BRIGHT,
  LAVA_DEEP,
  LAVA_GLOW,
  onCone,
  onShell,
  PLATE_A,
  PLATE_B,
  SCUTE,
  SHELL,
  SHELL_RADII,
  SHELL_ROCK,
  SHELL_SHADE,
  type ShellQuarry,
  SIDE_VENT,
  SKIN_LIGHT,
  spike,
  WHITE_HEAT,
} from './firebackstone';
import { ball, egg, ember } from './kit';

/** The shell of the fireback, and the volcano with all that grows and burns around it. */

const PLASTRON = 0xc89a64;
const SCUTE_SHADE = 0x352a30;
const VENT_BASE = 0x66544e;
const CHARRED = 0x33282a;
const LAVA_COOLING = 0xe2480e;

/** Flat underneath. */
function domeOfShell(): BufferGeometry {
  const geometry = ballGeo(1, 2);
  const points = geometry.getAttribute('position');
  // Lifts every point below -0.42 to that height while the ball still has radius 1. The scale and
  // position given to the part come later: -0.42 times 1.35 plus 1.45 puts the flat underside at
  // about y 0.88.
  for (let i = 0; i < points.count; i++) points.setY(i, Math.max(-0.42, points.getY(i)));
  return geometry;
}

/**
 * One belt of six-sided scutes. The turn is added to each azimuth to shift the belt against its
 * neighbours, and the seed is the first paint seed of the belt.
 */
interface ScuteRing {
  readonly count: number;
  readonly elevation: number;
  readonly turn: number;
  readonly size: readonly [top: number, bottom: number, height: number];
  readonly seed: number;
}

/**
 * Seeds are spaced wider than the counts, so the belts use 0 to 9, 20 to 26 and 40 to 44, and no
 * two scutes share a grain.
 */
const SCUTES: readonly ScuteRing[] = [
  { count: 10, elevation: 0.2, turn: 0.31, size: [0.3, 0.43, 0.13], seed: 0 },
  { count: 7, elevation: 0.54, turn: 0, size: [0.25, 0.38, 0.15], seed: 20 },
  { count: 5, elevation: 0.86, turn: 0.5, size: [0.2, 0.31, 0.14], seed: 40 },
];

const scutes = ({ count, elevation, turn, size: [top, bottom, height], seed }: ScuteRing): PartList =>
  radial(count, (_, __, k, angle) => {
    const { pos, quat } = onShell(angle + turn, elevation, 0.02);
    const geo = cylGeo(top, bottom, height, 6);
    return { geo, color: SCUTE, to: SCUTE_SHADE, pos, quat, paint: noisePainter(0.14, k + seed) };
  });

/**
 * The crack points away from the axis and, with a negative fall, downwards, so it follows the
 * slope of the shell. A fall nearer to zero lays it flatter.
 */
function seamCrack(
  azimuth: number,
  elevation: number,
  fall: number,
  length: number,
  width: number,
  color: number,
  glow: number,
): ShapePart {
  // The small offset raises the strip off the shell, which would otherwise cover it.
  const { pos, n } = onShell(azimuth, elevation, 0.03);
  return crack(pos, n, [Math.sin(azimuth), fall, Math.cos(azimuth)], length, width, color, glow);
}

/**
 * Cracks are meant to lie between scutes, so their azimuths are shifted by half a step of the belt
 * they belong to: PI / 7 for the belt of seven, and PI / 10 on top of the turn 0.31 for the belt
 * of ten. Changing a count or turn in the belts means changing these as well. In the lower row
 * every third crack is left out, from k 0 on, which leaves six.
 */
const dome = ({ plate }: ShellQuarry): PartList => [
  {
    geo: domeOfShell(),
    color: SHELL_ROCK,
    pos: SHELL,
    scale: SHELL_RADII,
    paint: rockPainter(SHELL_SHADE, SHELL_ROCK, { seed: 5 }),
  },
  egg([0, 0.98, -0.1], [1.5, 0.52, 1.8], PLASTRON, { to: SKIN_LIGHT }),
  SCUTES.map(scutes),
  radial(7, (_, __, k, a) => seamCrack(a + Math.PI / 7, 0.44, -0.9, 0.5, 0.055, k % 2 ? LAVA_GLOW : LAVA_DEEP, 0.85)),
  radial(
    10,
    (_, __, k, a) =>
      k % 3 !== 0 && seamCrack(a + 0.31 + Math.PI / 10, 0.16, -1.2, 0.42, 0.045, k % 2 ? LAVA_DEEP : LAVA_GLOW, 0.8),
  ),
  radial(16, (sin, cos, k, a) => {
    // Uses its own radii, wider than the shell but lower, so the rim plates stick out past the
    // dome.
    const [x, y, z] = surfaceFrame(SHELL, [1.86, 1.2, 2.14], a, -0.22).pos;
    // The foremost one is raised over the neck.
    const at: Point3 = k ? [x, y, z] : [x, 1.97, z - 0.1];
    // Either 0 or 1, and used as a number too: even plates are 0.5 wide, odd ones 0.64. Odd plates
    // also carry a spike, except 1 and 15, the neighbours of the raised plate over the neck.
    const odd = k % 2;
    return [
      plate(at, [0.5 * sin, 1, 0.5 * cos], [cos, 0, -sin], 0.76, 0.5 + 0.14 * odd, odd ? PLATE_B : PLATE_A, 0.13),
      odd && k !== 1 && k !== 15 ? spike(at, addScaled(at, [0.5 * sin, 0.04, 0.5 * cos]), 0.12) : null,
    ];
  }),
  {
    geo: torusArcGeo(1, 0.04, Math.PI * 2, 20),
    color: LAVA_DEEP,
    pos: [0, 1.1, -0.1],
    rot: [RIGHT_ANGLE, 0, 0],
    scale: [1.74, 2.02, 1],
    glow: 0.85,
  },
];

function volcano({ lump }: ShellQuarry): PartList {
  const { top, bottom, height, y } = CONE_SIZE;
  // Shared by the cone, its rim and the lava disc, so that the edges of all three nine-sided
  // shapes line up.
  const rot: Point3 = [0, 0.2, 0];
  return [
    {
      geo: cylGeo(top, bottom, height, 9),
      color: CONE,
      pos: [0, y, AXIS_Z],
      rot,
      paint: rockPainter(CONE_SHADE, CONE, { seed: 9 }),
    },
    {
      geo: cylGeo(0.46, 0.58, 0.4, 9),
      color: CRATER_RIM,
      to: CONE,
      pos: [0, 3.88, AXIS_Z],
      rot,
      paint: noisePainter(0.12, 3),
    },
    radial(7, (_, __, k, a) => {
      // Sunk slightly at the foot, so that these boulders hide the line where the cone meets the
      // shell.
      const at = addScaled(onCone(a + 0.75, 0.03, 0.02), [0, -0.02, 0]);
      return lump(at, [0.27 + 0.07 * (k % 3), 0.26 + 0.12 * (k % 2), 0.29], { low: CONE_SHADE, high: CONE });
    }),
    radial(6, (_, __, ___, a) =>
      cylSpan(onCone(a + 0.95, 0.03), onCone(a + 1.07, 0.9, 0.02), 0.1, CONE_SHADE, { r1: 0.045, seg: 4 }),
    ),
    radial(8, (_, __, k, a) => {
      // Leaves a gap in the stones of the rim at azimuth 0.3, where the first rivulet in the
      // shell's list runs out.
      if (k === 0) return null;
      const tall = k === 5;
      const size: Point3 = [0.15 + 0.04 * (k % 2), tall ? 0.5 : 0.18 + 0.08 * (k % 3), 0.16];
      return lump(onCone(a + 0.3, 1, 0.02), size, { detail: tall ? 1 : 0, low: CONE_SHADE, high: CRATER_RIM });
    }),
    { geo: cylGeo(0.39, 0.39, 0.06, 9), color: LAVA_BRIGHT, pos: addScaled(CRATER, [0, 0.03, 0]), rot, glow: 1 },
    ember([0.05, CRATER[1] + 0.05, -0.34], 0.2, WHITE_HEAT, { scale: [1, 0.22, 1] }, 1),
  ];
}

/** Lava from the rim down to an elevation of the shell, where it pools and cools. */
function rivulet(azimuth: number, side: number, lowest: number, r = 0.065): PartList {
  // Azimuth for the part on the shell. The five points on the cone drift by 0.22 each, so 1.1 is
  // where a sixth would be and the stream goes on without a jump sideways.
  const down = azimuth + 1.1 * side;
  const course = [1.03, 0.78, 0.52, 0.28, 0.07].map((up, j) =>
    onCone(azimuth + 0.22 * side * j + (j % 2 ? 0.1 : -0.06), up, 0.03),
  );
  // Elevations fall, so the filter cuts off the tail of the list and j still counts without gaps.
  // With a lowest of 0.4 four points remain, which makes nine together with the cone's five. The
  // last length of lava starts at the sixth point, so at least two have to remain here.
  [0.93, 0.74, 0.56, 0.4, 0.26, 0.13]
    .filter((elevation) => elevation >= lowest)
    .forEach((elevation, j) => {
      course.push(onShell(down + 0.2 * side * (j + 1) + (j % 2 ? -0.08 : 0.08), elevation, 0.04).pos);
    });
  // The cone's points are always there, so the list can't be empty. The three chains below share
  // the third and the sixth point, and their radii agree there, which closes the joints between
  // the colours.
  const end = course.at(-1) as Point3;
  return [
    limbChain(course.slice(0, 3), 1.35 * r, 1.1 * r, LAVA_BRIGHT, { seg: 4, glow: 1 }),
    limbChain(course.slice(2, 6), 1.1 * r, r, LAVA_GLOW, { seg: 4, glow: 0.95 }),
    limbChain(course.slice(5), r, 0.75 * r, LAVA_COOLING, { seg: 4, glow: 0.85 }),
    ember(end, 1.5 * r, LAVA_DEEP, { scale: [1.2, 0.6, 1.2], glow: 0.75 }),
    ball(addScaled(end, [0.12 * Math.sin(down), -0.05, 0.12 * Math.cos(down)]), 1.2 * r, CONE_SHADE),
  ];
}

function charredBranch(azimuth: number, elevation: number, u: number, x: number, z: number): PartList {
  // Starts 0.06 below the surface so that the foot of the branch shows no gap. The fork has 0.55
  // of the height but only a quarter of the sideways lean, which gives the branch its bend.
  const root = addScaled(onShell(azimuth, elevation).pos, [0, -0.06, 0]);
  const fork = addScaled(root, [0.25 * x, 0.55 * u, 0.25 * z]);
  const tip = addScaled(root, [x, u, z]);
  return [
    limbChain([root, fork, tip], 0.1, 0.04, CHARRED, { seg: 5 }),
    coneSpan(fork, addScaled(fork, [-1.4 * x - 0.16, 0.28 * u, -1.2 * z + 0.1]), 0.04, CHARRED, { seg: 4 }),
    coneSpan(
      addScaled(root, [0.1 * x, 0.3 * u, 0.1 * z]),
      addScaled(root, [0.9 * x + 0.2, 0.52 * u, 0.9 * z + 0.12]),
      0.035,
      CHARRED,
      { seg: 4 },
    ),
    ember(tip, 0.045, LAVA_BRIGHT),
    ember(addScaled(fork, [0.05, 0.04, 0.05]), 0.03, LAVA_DEEP),
    ember(addScaled(tip, [0.05, 0.16, -0.03]), 0.025, LAVA_BRIGHT, { wind: 1.4 }),
  ];
}

/**
 * Offsets from the middle of the group, visible height and radius, all before scaling.
 */
const COLUMNS: readonly (readonly [dx: number, dz: number, height: number, r: number])[] = [
  [0, 0, 0.74, 0.16],
  [0.24, 0.1, 0.5, 0.13],
  [-0.2, 0.16, 0.38, 0.12],
  [0.08, -0.24, 0.58, 0.13],
  [-0.22, -0.14, 0.28, 0.11],
];

function basalt({ grain }: ShellQuarry, azimuth: number, elevation: number, k: number): PartList {
  const foot = onShell(azimuth, elevation).pos;
  return COLUMNS.map(([dx, dz, height, r], j) => {
    // The extra 0.3 goes underground and isn't scaled. For height 0.74 and k 0.8 the column is
    // 0.892 tall with its centre at 0.146, so it runs from 0.3 below the foot to 0.592 above it,
    // even where the shell slopes away.
    const tall = height * k + 0.3;
    return {
      geo: cylGeo(0.9 * r * k, r * k, tall, 6),
      color: SCUTE,
      to: SHELL_SHADE,
      pos: addScaled(foot, [dx * k, tall / 2 - 0.3, dz * k]),
      rot: [0, 0.4 * j, 0],
      paint: noisePainter(0.12, grain()),
    };
  });
}

function smallVent({ grain }: ShellQuarry, azimuth: number, elevation: number, k: number): PartList {
  // Takes only position and rotation from the frame, since the result is spread straight into a
  // part.
  const at = (offset: number) => {
    const { pos, quat } = onShell(azimuth, elevation, offset);
    return { pos, quat };
  };
  return [
    {
      geo: ballGeo(0.3 * k, 0),
      color: VENT_BASE,
      scale: [1, 0.12, 1],
      paint: noisePainter(0.2, grain()),
      ...at(0.015),
    },
    { geo: cylGeo(0.06 * k, 0.16 * k, 0.18 * k, 6), color: VENT_BASE, to: SHELL_SHADE, ...at(0.09 * k) },
    { geo: ballGeo(0.05 * k, 0), color: LAVA_BRIGHT, glow: 1, ...at(0.185 * k) },
  ];
}

/**
 * Everything is measured from the mouth of the vent. The cone is 0.62 high around -0.3, so its top
 * ends at 0.01 and the glowing disc, from 0 to 0.04, shows above it.
 */
function sideCone({ lump }: ShellQuarry): PartList {
  const at = (x: number, y: number, z: number): Point3 => addScaled(SIDE_VENT, [x, y, z]);
  const rot: Point3 = [0, 0.3, 0];
  return [
    {
      geo: cylGeo(0.15, 0.44, 0.62, 7),
      color: CONE,
      pos: at(0, -0.3, 0),
      rot,
      paint: rockPainter(CONE_SHADE, CONE, { seed: 31 }),
    },
    { geo: cylGeo(0.12, 0.12, 0.04, 7), color: LAVA_BRIGHT, pos: at(0, 0.02, 0), rot, glow: 1 },
    radial(4, (_, __, k, a) =>
      lump(at(0.15 * Math.sin(a + 0.5), -0.02, 0.15 * Math.cos(a + 0.5)), [0.07, 0.08 + 0.04 * (k % 2), 0.07], {
        detail: 0,
        low: CONE_SHADE,
        high: CRATER_RIM,
      }),
    ),
    limbChain([at(-0.12, 0, -0.08), at(-0.3, -0.36, -0.22), at(-0.42, -0.74, -0.34)], 0.055, 0.035, LAVA_GLOW, {
      seg: 4,
      glow: 0.95,
    }),
  ];
}

/**
 * The third number of a rivulet is the elevation it may not go below, so the first one runs
 * furthest down and the one with 0.4 stops high on the shell.
 */
export const shell = (quarry: ShellQuarry): PartList => [
  dome(quarry),
  volcano(quarry),
  rivulet(0.3, 0.4, 0.12, 0.075),
  rivulet(1.7, -0.3, 0.26),
  rivulet(2.9, 0.3, 0.4),
  rivulet(-1.9, 0.28, 0.26),
  rivulet(-0.85, -0.3, 0.13),
  charredBranch(0.98, 0.4, 0.95, 0.16, 0.1),
  charredBranch(2.2, 0.3, 0.7, -0.12, -0.14),
  charredBranch(-0.5, 0.36, 0.6, -0.14, 0.12),
  basalt(quarry, -1.42, 0.36, 1),
  basalt(quarry, 3.05, 0.3, 0.8),
  smallVent(quarry, 0.5, 0.26, 1),
  smallVent(quarry, 1.5, 0.12, 0.8),
  smallVent(quarry, -2.85, 0.2, 1.1),
  smallVent(quarry, -0.95, 0.5, 0.75),
  sideCone(quarry),
  quarry.lump(onShell(1.25, 0.5).pos, [0.26, 0.24, 0.3]),
  quarry.lump(onShell(-2.9, 0.5).pos, [0.3, 0.22, 0.26]),
  quarry.lump(onShell(0, 0.42).pos, [0.2, 0.16, 0.22], { detail: 0 }),
];
