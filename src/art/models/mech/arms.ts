/*
 * Builds the geometry of a mech's upper arm and forearm as lists of coloured parts. Coordinates
 * are relative to the joint at the top of the piece, so parts hang towards negative y, and side
 * flips z where a part belongs to one flank. mechForearm looks up a builder by machine kind in the
 * RIGHT or LEFT table, then puts the elbow drum in front of what it returns. A builder also
 * reports how far down its tool acts, so a change to the length of a tool needs its muzzle value
 * changed too.
 */
import { type BufferGeometry, ExtrudeGeometry, Shape } from 'three';
import { ballAt, boxAt, coneAt, drumAt } from '../buildings/kit/forms';
import { coloredMesh, placeParts, RIGHT_ANGLE, SIDES } from '../kit';
import { MECH, type MechKind } from './colors';
import { bolts, jointDrum, ringOf, rod } from './fittings';
import type { MechPaint } from './legs';

/** Arms hang down from their joints; what they carry depends on the machine's trade. */

const BLADE_TIP = -1.78;

/**
 * Heights here are measured from the elbow, except inside spin, whose parts have their own origin.
 */
interface Forearm {
  readonly body: BufferGeometry[];
  /**
   * Absent where nothing shines; the blade, the nozzle and the injector supply it.
   */
  readonly glow?: BufferGeometry[];
  /** Barrels that turn, hung 0.55 below the elbow. */
  readonly spin?: BufferGeometry[];
  /** Where it strikes or fires. */
  readonly muzzle: number;
}

/**
 * Multiplying z by side puts the painted plate and its bolts on the same flank, so one list serves
 * both arms. From mk 3 a brass strip is added above that plate.
 */
export const mechUpperArm = (side: number, { primary, secondary, mk }: MechPaint): BufferGeometry[] => [
  jointDrum(0.2, 0.26, MECH.frame),
  jointDrum(0.09, 0.32, MECH.brass),
  boxAt(0.26, 0.5, 0.24, MECH.plate, 0, -0.3, 0),
  boxAt(0.3, 0.34, 0.07, primary, 0, -0.28, 0.14 * side),
  boxAt(0.32, 0.06, 0.3, secondary, 0, -0.47, 0),
  ...bolts([-0.09, -0.28, 0.18 * side], [0.09, -0.28, 0.18 * side], 'z', 3),
  ...(mk >= 3 ? [boxAt(0.32, 0.05, 0.08, MECH.brass, 0, -0.13, 0.145 * side)] : []),
];

export function mechForearm(kind: MechKind, side: number, right: boolean, paint: MechPaint): Forearm {
  // The tables are constants set at the end of the module, so this works only once the module has
  // finished loading.
  const arm = right ? RIGHT[kind](side, paint) : LEFT[kind](side, paint);
  // The new body must come after the spread, or the builder's own list would replace it and the
  // elbow drum would be lost. Glow, spin and muzzle pass through unchanged.
  return { ...arm, body: [jointDrum(0.16, 0.3, MECH.frame), ...arm.body] };
}

/**
 * Half the length is subtracted so that the top edge stays at -0.16 whatever the length: 0.46
 * gives a centre of -0.39 and a lower edge of -0.62.
 */
const sleeve = (color: number, long = 0.46): BufferGeometry => boxAt(0.34, long, 0.32, color, 0, -0.16 - long / 2, 0);

// Fists, blades and claws

function fist(_side: number, { primary, mk }: MechPaint): Forearm {
  // Brass trim starts at mk 5, while the knuckle spikes below already come at mk 4. The spikes are
  // turned by half a circle about x to point down, and muzzle stays at -1 with or without them.
  const gold = mk >= 5 ? MECH.brass : MECH.frame;
  return {
    body: [
      sleeve(primary),
      ...SIDES.map((z) => rod([-0.12, -0.2, 0.19 * z], [-0.12, -0.66, 0.17 * z], 0.04, MECH.iron)),
      boxAt(0.5, 0.4, 0.48, MECH.frame, 0.03, -0.82, 0),
      boxAt(0.52, 0.12, 0.5, gold, 0.03, -0.97, 0),
      ...[-0.17, -0.057, 0.057, 0.17].map((z) => boxAt(0.34, 0.1, 0.09, MECH.iron, 0.06, -1.05, z)),
      boxAt(0.12, 0.3, 0.14, MECH.frame, 0.33, -0.84, -0.1, { rz: 0.15 }),
      ...(mk >= 4 ? [-0.12, 0.12].map((z) => coneAt(0.06, 0.22, 6, MECH.iron, 0.06, -1.2, z, { rx: Math.PI })) : []),
    ],
    muzzle: -1,
  };
}

/**
 * Draws the outline in x and y: straight down one edge, across to the tip, then back up the curved
 * side. The shape closes itself along the guard at -0.76.
 */
function bladeShape(): BufferGeometry {
  const shape = new Shape();
  shape.moveTo(-0.12, -0.76);
  shape.lineTo(-0.12, -1.62);
  shape.lineTo(0.04, BLADE_TIP);
  shape.quadraticCurveTo(0.23, -1.68, 0.21, -1.3924);
  shape.lineTo(0.15, -0.76);
  // Extrusion runs from z 0 to 0.07, so moving it back by 0.035 centres the blade on the arm. The
  // fuller and the bolts on both faces rely on that.
  return new ExtrudeGeometry(shape, { depth: 0.07, bevelEnabled: false, curveSegments: 6 }).translate(0, 0, -0.035);
}

/**
 * The iron strip's tilt of 0.094 follows the straight upper part of the cutting side, which shifts
 * 0.06 in x over 0.6324 in y. Moving those outline points means changing the tilt as well. From mk
 * 3 four teeth stand along the opposite edge, 0.17 apart.
 */
function blade(_side: number, { primary, mk }: MechPaint): Forearm {
  const gold = mk >= 5 ? MECH.brass : MECH.frame;
  const heads = mk >= 5 ? MECH.brass : MECH.stud;
  return {
    body: [
      sleeve(primary),
      boxAt(0.22, 0.14, 0.2, MECH.frame, 0, -0.68, 0),
      boxAt(0.52, 0.07, 0.16, gold, 0.02, -0.76, 0),
      ...SIDES.map((x) => ballAt(0.06, gold, 0.02 + 0.27 * x, -0.76, 0)),
      coloredMesh(bladeShape(), MECH.blade),
      boxAt(0.04, 0.64, 0.04, MECH.iron, 0.19, -1.09, 0, { rz: 0.094 }),
      boxAt(0.04, 0.86, 0.09, MECH.frame, -0.11, -1.2, 0),
      boxAt(0.05, 0.6, 0.08, MECH.fuller, 0.03, -1.14, 0),
      ...SIDES.flatMap((z) => bolts([-0.06, -0.86, 0.045 * z], [-0.06, -1.5, 0.045 * z], 'z', 5, heads, 0.018)),
      ...(mk >= 3
        ? [0, 1, 2, 3].map((k) =>
            coneAt(0.05, 0.12, 4, MECH.blade, -0.17, -0.95 - 0.17 * k, 0, { rz: RIGHT_ANGLE + 0.4, sz: 0.5 }),
          )
        : []),
    ],
    glow: [boxAt(0.24, 0.04, 0.22, MECH.vent, 0, -0.63, 0)],
    muzzle: BLADE_TIP,
  };
}

function claw(_side: number, { primary }: MechPaint): Forearm {
  // Two placements are nested: the inner one tilts a finger and moves it off the axis, the outer
  // one turns the result about y by 0, 120 or 240 degrees. Merged into one step, the tilt would no
  // longer follow the finger round.
  const fingers = [0, 1, 2].flatMap((k) =>
    placeParts(
      placeParts(
        [
          boxAt(0.08, 0.28, 0.1, MECH.plate, 0, -0.12, 0),
          coneAt(0.05, 0.16, 6, MECH.iron, 0, -0.32, 0, { rx: Math.PI }),
        ],
        { x: 0.11, rz: 0.35 },
      ),
      { y: -0.66, ry: (2 * Math.PI * k) / 3 },
    ),
  );
  return { body: [sleeve(primary), drumAt(0.17, 0.19, 0.1, 10, MECH.plate, 0, -0.64, 0), ...fingers], muzzle: -0.9 };
}

/**
 * Extends the plain claw, so changes there show up here too. The wrench reaches down to about
 * -1.32, yet muzzle keeps the claw's -0.9.
 */
function wrenchClaw(side: number, paint: MechPaint): Forearm {
  const arm = claw(side, paint);
  const wrench = [
    boxAt(0.06, 0.34, 0.04, MECH.iron, 0, -1.02, 0),
    boxAt(0.2, 0.07, 0.05, MECH.iron, 0, -1.2, 0),
    ...SIDES.map((x) => boxAt(0.06, 0.1, 0.05, MECH.iron, 0.07 * x, -1.27, 0)),
  ];
  return { ...arm, body: [...arm.body, ...wrench] };
}

// Guns and nozzles

function rotary(side: number, { primary, secondary }: MechPaint): Forearm {
  // Six barrels stand 60 degrees apart on a circle of radius 0.11. With their own radius of 0.042
  // they reach 0.152, which keeps them inside the 0.17 clamp rings.
  const barrels = Array.from({ length: 6 }, (_, k) => {
    const [x, z] = [0.11 * Math.cos((k * Math.PI) / 3), 0.11 * Math.sin((k * Math.PI) / 3)];
    return [
      drumAt(0.042, 0.042, 0.82, 7, MECH.plate, x, -0.42, z),
      drumAt(0.028, 0.028, 0.02, 7, MECH.dark, x, -0.83, z),
    ];
  });
  // Spin parts are placed from the turning hub, muzzle from the elbow. The barrels end near -0.84
  // in their own frame, and the hub's 0.55 brings that to -1.39, so -1.41 lies just past them.
  return {
    body: [
      boxAt(0.36, 0.42, 0.34, MECH.frame, 0, -0.36, 0),
      ...[-0.24, -0.5].map((y) => boxAt(0.39, 0.07, 0.37, primary, 0, y, 0)),
      boxAt(0.34, 0.34, 0.2, secondary, -0.02, -0.34, 0.3 * side),
      boxAt(0.36, 0.05, 0.22, MECH.brass, -0.02, -0.15, 0.3 * side),
      ...Array.from({ length: 6 }, (_, k) =>
        boxAt(0.06, 0.04, 0.09, MECH.brass, 0.2 + 0.02 * Math.sin(k), -0.2 - 0.05 * k, (0.26 - 0.03 * k) * side, {
          rx: 0.3,
        }),
      ),
    ],
    spin: [
      ...barrels.flat(),
      ...[-0.08, -0.42, -0.74].map((y) => drumAt(0.17, 0.17, 0.05, 12, MECH.frame, 0, y, 0)),
      drumAt(0.035, 0.035, 0.86, 7, MECH.iron, 0, -0.42, 0),
    ],
    muzzle: -1.41,
  };
}

function twinGun(side: number, { primary, secondary, mk }: MechPaint): Forearm {
  // The ammunition box, and the rocket pod from mk 4, sit on the flank opposite to side. The pod's
  // four cones are turned to point along positive x, not down like the barrels.
  const inner = -side;
  return {
    body: [
      sleeve(primary),
      ...[-0.08, 0.08].flatMap((z) => [
        drumAt(0.05, 0.05, 0.56, 8, MECH.frame, 0.02, -0.88, z),
        drumAt(0.07, 0.07, 0.16, 8, MECH.plate, 0.02, -0.72, z),
        drumAt(0.034, 0.034, 0.01, 8, MECH.dark, 0.02, -1.162, z),
      ]),
      boxAt(0.26, 0.26, 0.13, MECH.brass, 0, -0.36, 0.22 * inner),
      ...(mk >= 4
        ? [
            boxAt(0.36, 0.24, 0.22, secondary, 0.06, -0.3, 0.3 * inner),
            ...SIDES.flatMap((y) =>
              SIDES.map((z) =>
                coneAt(0.045, 0.14, 7, MECH.signal, 0.3, -0.3 + 0.06 * y, (0.3 + 0.055 * z) * inner, {
                  rz: -RIGHT_ANGLE,
                }),
              ),
            ),
          ]
        : []),
    ],
    muzzle: -1.16,
  };
}

/**
 * The tank and its hose follow side, while the nozzle itself stays on the arm's axis. The white
 * ball sits slightly below the larger pilot ball, so it shows at the lower end of the flame.
 */
function nozzle(side: number, { primary }: MechPaint): Forearm {
  return {
    body: [
      sleeve(primary),
      boxAt(0.37, 0.08, 0.35, MECH.hazard, 0, -0.56, 0),
      drumAt(0.12, 0.12, 0.4, 10, MECH.tank, 0, -0.36, 0.28 * side),
      drumAt(0.126, 0.126, 0.06, 10, MECH.hazard, 0, -0.3, 0.28 * side),
      drumAt(0.15, 0.09, 0.46, 10, MECH.frame, 0, -0.86, 0),
      ringOf(0.11, 0.022, MECH.brass, 'y', 0, -0.98, 0),
      drumAt(0.1, 0.12, 0.12, 10, MECH.dark, 0, -1.14, 0),
      rod([0.13, -0.7, 0], [0.12, -1.18, 0], 0.014, MECH.iron),
      rod([-0.18, -0.16, 0.1 * side], [-0.12, -0.78, 0.04 * side], 0.035, MECH.dark),
    ],
    glow: [ballAt(0.05, MECH.pilot, 0.11, -1.21, 0), ballAt(0.026, 0xffffff, 0.11, -1.24, 0)],
    muzzle: -1.22,
  };
}

function injector(): Forearm {
  return {
    body: [
      boxAt(0.3, 0.3, 0.28, MECH.strut, 0, -0.3, 0),
      ...[-0.2, -0.32, -0.44].map((y) => drumAt(0.2, 0.2, 0.04, 12, MECH.brass, 0, y, 0)),
      ...[0, 1, 2, 3].map((k) => {
        // Quarter turns place four thin rods round the glowing tube. Their inner edge is at 0.11 -
        // 0.016 = 0.094, clear of the tube's radius of 0.08.
        const [x, z] = [0.11 * Math.cos(k * RIGHT_ANGLE + 0.8), 0.11 * Math.sin(k * RIGHT_ANGLE + 0.8)];
        return drumAt(0.016, 0.016, 0.34, 5, MECH.brass, x, -0.62, z);
      }),
      drumAt(0.09, 0.12, 0.1, 10, MECH.frame, 0, -0.82, 0),
      drumAt(0.09, 0.17, 0.12, 12, MECH.brass, 0, -0.93, 0),
      drumAt(0.15, 0.15, 0.01, 12, MECH.dark, 0, -0.995, 0),
    ],
    glow: [drumAt(0.08, 0.08, 0.32, 10, MECH.heal, 0, -0.62, 0), drumAt(0.1, 0.1, 0.012, 12, MECH.heal, 0, -1.006, 0)],
    muzzle: -1.02,
  };
}

/**
 * Builders may ignore or omit parameters they don't need, as injector does, and still fit the
 * tables.
 */
type Tool = (side: number, paint: MechPaint) => Forearm;

/**
 * The Record type makes a new machine kind a compile error until both tables have an entry for it.
 */
const RIGHT: Readonly<Record<MechKind, Tool>> = { brawler: fist, gunner: rotary, flamer: nozzle, medic: injector };
const LEFT: Readonly<Record<MechKind, Tool>> = { brawler: blade, gunner: twinGun, flamer: claw, medic: wrenchClaw };
