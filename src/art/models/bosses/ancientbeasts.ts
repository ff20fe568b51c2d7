/*
 * Builds three walking beasts, each returned as one merged geometry tinted from the colour passed
 * in. A model function makes a parts array and a RigBuilder over that same array, names its bones,
 * then pushes parts, many of them inside limb and on callbacks that tie the pushed parts to a
 * swing and a bone. Calling rest and then merge ends the build, so parts have to be in the array
 * before that. Helpers place their parts in whole-body coordinates: x runs to the front, y up, and
 * z to the sides with the right side positive.
 */
import { type BufferGeometry, Vector3 } from 'three';
import { smoothstep, TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  type Point3,
  SIDES,
  spherePrim,
} from '../kit';
import { GLYPTODON_CLIPS, RHINO_CLIPS, SABRETOOTH_CLIPS } from './beastclips';
import { hash2, spikeCone, standAlong, toArray3 } from './bosskit';
import { ANCIENT_WALK, beastEye, furBlob, hairSkirt, IVORY, pillarLeg } from './furkit';
import { legChannels, RigBuilder, ROOT, swayChannel, turnChannel } from './rig';
import { ballPart, ellipsoidPart } from './solids';
import { type TubePaint, tubeThrough } from './tubes';

/** The woolly rhino, the sabretooth and the stoneshell. */

// Woolly rhino

function rhinoHead(color: number): BufferGeometry[] {
  const dark = hexScale(color, 0.55);
  // The horn thins from a radius of 0.158 at the snout to 0.008 at the tip, so it ends fine but
  // not at zero width. The first 30 percent keeps the dark root colour, and the tip goes 70
  // percent of the way to the pale one.
  const horn = tubeThrough(
    [
      [1.6, 0.98, 0],
      [1.88, 1.32, 0],
      [2.06, 1.74, 0],
      [2.08, 2.02, 0],
    ],
    (u) => 0.15 * (1 - u) + 0.008,
    (u) => hexMix(0x4a4038, 0xa89880, 0.7 * smoothstep(0.3, 1, u)),
    16,
    8,
  );
  return [
    furBlob(color, { x: 1.2, y: 1, sx: 0.52, sy: 0.3, sz: 0.3, rz: -0.3 }, 0.65, 14, 10),
    ellipsoidPart([1.58, 0.8, 0], [0.2, 0.17, 0.24], dark),
    ...SIDES.flatMap((e) => [
      coloredMesh(conePrim(0.08, 0.22, 6), dark, { x: 0.92, y: 1.34, z: 0.16 * e, rx: 0.3 * e, rz: 0.4 }),
      ...beastEye([1.28, 1.08, 0.26 * e], 0.04),
    ]),
    horn,
    spikeCone([1.32, 1.18, 0], [0.35, 1, 0], 0.09, 0.36, 0x4a4038, 7, 0x9a8a70),
  ];
}

export function woollyrhinoModel(color: number): BufferGeometry {
  // One generator is handed to the legs, then the hair skirt, then the tufts on the back. A draw
  // added or moved in an earlier step changes the shapes that come after it.
  const random = seededRandom(37);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const neck: Point3 = [0.75, 1.2, 0];
  const rump = rig.bone('govde', [-0.85, 0.95, 0], ROOT, 0.3);
  const skull = rig.bone('bas', neck, rump, 0.3);
  parts.push(
    furBlob(color, { x: -0.25, y: 1.12, sx: 1.05, sy: 0.7, sz: 0.68 }),
    furBlob(color, { x: 0.45, y: 1.32, sx: 0.62, sy: 0.62, sz: 0.66 }),
  );
  // The letters go crosswise: the right front leg (e = 1) and the left hind leg get 'A', the other
  // two get 'B', which pairs the legs diagonally.
  for (const e of SIDES) {
    const shoulder: Point3 = [0.5, 0.95, 0.38 * e];
    const hip: Point3 = [-0.85, 0.92, 0.38 * e];
    const fur = { color, hair: 0.3 };
    rig.limb(legChannels(shoulder, 0.04, e > 0 ? 'A' : 'B', 0.3, 0.14), () =>
      parts.push(...pillarLeg({ ...fur, hip: shoulder, foot: [0.55, 0.08, 0.4 * e], thick: [0.22, 0.18] }, random)),
    );
    // Hind legs are bound to ROOT inside their limb, unlike the front ones, so a turn of the rump
    // bone does not carry the hind feet with it.
    rig.limb(legChannels(hip, 0.04, e > 0 ? 'B' : 'A', 0.3, 0.14), () =>
      rig.on(ROOT, () =>
        parts.push(
          ...pillarLeg({ ...fur, hip, foot: [-0.82, 0.08, 0.4 * e], thick: [0.24, 0.18], bend: -0.04 }, random),
        ),
      ),
    );
  }
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.07)], () => rig.on(skull, () => parts.push(...rhinoHead(color))));
  parts.push(...hairSkirt(-0.1, 0.78, 1, 0.62, 36, 0.36, color, random));
  // A crest of twelve tufts from x = -0.3 to 0.58. Its height peaks near x = 0.45, the middle of
  // the shoulder hump: the first tuft stands at 1.82 - 0.6 * 0.75 = 1.37, the tenth (x = 0.42) at
  // about 1.8. The random z also goes into the direction, so a tuft leans to the side it stands
  // on.
  for (let k = 0; k < 12; k++) {
    const x = -0.3 + 0.08 * k;
    const z = 0.25 * (random() - 0.5);
    const at: Point3 = [x, 1.82 - 0.6 * Math.abs(x - 0.45), z];
    const long = 0.18 + 0.1 * random();
    parts.push(spikeCone(at, [-0.5, 0.7, z], 0.05, long, hexLighten(color, 0.08), 4, hexScale(color, 0.55)));
  }
  // Start of the tail and pivot of its sway at once; with two different points the tail would
  // slide at its root while it swings.
  const root: Point3 = [-1.25, 1.25, 0];
  rig.limb(swayChannel(root, [1, 0, 0], 0.5, 0.45), () =>
    parts.push(
      tubeThrough(
        [root, [-1.38, 1, 0], [-1.4, 0.82, 0]],
        () => 0.04,
        () => hexScale(color, 0.55),
        6,
        5,
      ),
    ),
  );
  // Comes after the last push. The body, front legs, skirt and tail were pushed without naming a
  // bone, and the rump is the one given here.
  rig.rest(rump);
  return rig.merge({ ...ANCIENT_WALK, atk: RHINO_CLIPS }, [], 1.08);
}

// Sabretooth

/** Dark spots on a light belly and a darker back. */
const spotted =
  (color: number): TubePaint =>
  (u, a) =>
    hash2(Math.floor(18 * u), Math.floor(2.2 * a)) > 0.8
      ? hexScale(color, 0.72)
      : hexMix(hexLighten(color, 0.3), hexScale(color, 0.82), 0.5 + 0.5 * Math.cos(a));

function catHead(color: number): BufferGeometry[] {
  const dark = hexScale(color, 0.6);
  // One pass makes both halves of the face, with e flipping z. The fangs drop from y = 1.28 to
  // 0.8. The whiskers fan out through the y of their direction, which runs -0.1, -0.02, 0.06,
  // 0.14; spikeCone normalises it, so it changes their angle and not their length.
  const halves = SIDES.flatMap((e) => [
    coloredMesh(conePrim(0.07, 0.12, 5), dark, { x: 0.98, y: 1.62, z: 0.17 * e, rz: 0.2 }),
    ...beastEye([1.31, 1.48, 0.155 * e], 0.035),
    tubeThrough(
      [
        [1.36, 1.28, 0.07 * e],
        [1.4, 1.1, 0.075 * e],
        [1.38, 0.92, 0.07 * e],
        [1.32, 0.8, 0.065 * e],
      ],
      (u) => 0.034 * (1 - u) + 0.004,
      (u) => hexMix(IVORY, 0xfff6e0, u),
      12,
      6,
    ),
    ...[0, 1, 2, 3].map((n) =>
      spikeCone([1.32 + 0.02 * n, 1.36, 0.12 * e], [0.2, -0.1 + 0.08 * n, e], 0.008, 0.12, 0xe8e0d0, 3),
    ),
  ]);
  return [
    furBlob(color, { x: 1.08, y: 1.4, sx: 0.3, sy: 0.25, sz: 0.27 }, 0.75, 14, 10),
    furBlob(hexLighten(color, 0.3), { x: 1.3, y: 1.32, sx: 0.18, sy: 0.13, sz: 0.17 }, 0.85, 12, 8),
    ellipsoidPart([1.46, 1.38, 0], [0.05, 0.04, 0.06], 0x2a1a14),
    ...halves,
  ];
}

function catLegs(rig: RigBuilder, parts: BufferGeometry[], color: number, bone: number, e: number): void {
  // A fresh generator with a fixed seed in each call gives the left and right legs the same draws.
  // It also leaves the caller's generator untouched, so work on the legs cannot reshape the mane.
  const random = seededRandom(53);
  const shoulder: Point3 = [0.5, 1, 0.24 * e];
  const coat = { color, hair: 0 };
  rig.limb(legChannels(shoulder, 0.04, e > 0 ? 'A' : 'B', 0.36, 0.16), () =>
    rig.on(bone, () => {
      const foot: Point3 = [0.62, 0.08, 0.26 * e];
      parts.push(...pillarLeg({ ...coat, hip: shoulder, foot, thick: [0.17, 0.12], bend: -0.05 }, random));
      // The paw sits 0.08 in front of the foot point and is pushed inside the same callbacks, so
      // it follows the leg through walk and attack.
      parts.push(ellipsoidPart([0.7, 0.08, 0.26 * e], [0.16, 0.07, 0.12], hexLighten(color, 0.3)));
    }),
  );
  // The swing pivots above the drawn hip, at y = 1 instead of 0.9, inside the haunch blob. The
  // haunch is pushed here too and so swings with the leg. Its bend has the opposite sign to that
  // of the front leg.
  rig.limb(legChannels([-0.64, 1, 0.24 * e], 0.04, e > 0 ? 'B' : 'A', 0.36, 0.16), () =>
    rig.on(ROOT, () => {
      const hip: Point3 = [-0.66, 0.9, 0.26 * e];
      const foot: Point3 = [-0.72, 0.08, 0.26 * e];
      parts.push(furBlob(color, { x: -0.62, y: 0.98, z: 0.22 * e, sx: 0.3, sy: 0.34, sz: 0.16 }, 0.75, 12, 8));
      parts.push(...pillarLeg({ ...coat, hip, foot, thick: [0.15, 0.11], bend: 0.09 }, random));
    }),
  );
}

export function sabretoothModel(color: number): BufferGeometry {
  const dark = hexScale(color, 0.6);
  const random = seededRandom(53);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const neck: Point3 = [0.85, 1.32, 0];
  const rump = rig.bone('govde', [-0.64, 1, 0], ROOT, 0.3);
  // Both foreleg bones lie exactly on the shoulder pivots used in catLegs, [0.5, 1, 0.24 * e], so
  // a swing from the gait and a turn from a clip share one joint. Move them together.
  const right = rig.bone('kolR', [0.5, 1, 0.24], rump, 0.2);
  const left = rig.bone('kolL', [0.5, 1, -0.24], rump, 0.2);
  const skull = rig.bone('bas', neck, rump, 0.25);
  const mouth = rig.bone('cene', [1.06, 1.22, 0], skull);
  const body: readonly Point3[] = [
    [-0.85, 1.02, 0],
    [-0.35, 1.06, 0],
    [0.15, 1.12, 0],
    [0.6, 1.18, 0],
  ];
  const throat: readonly Point3[] = [
    [0.6, 1.2, 0],
    [0.82, 1.32, 0],
    [0.98, 1.38, 0],
  ];
  // The radius grows from 0.3 at the rump to 0.42 at the chest, and the sine adds a slight belly
  // halfway: 0.36 + 0.03 = 0.39 at u = 0.5.
  parts.push(tubeThrough(body, (u) => 0.3 + 0.12 * u + 0.03 * Math.sin(Math.PI * u), spotted(color), 18, 14));
  // Its ends are round.
  parts.push(furBlob(color, { x: -0.84, y: 1.02, sx: 0.2, sy: 0.29, sz: 0.29 }, 0.75, 12, 8));
  parts.push(furBlob(color, { x: 0.58, y: 1.17, sx: 0.26, sy: 0.41, sz: 0.41 }, 0.75, 14, 10));
  // Bone and sign must agree: the left bone lies at negative z, so it goes with -1. Swapped, a leg
  // would turn about the joint on the other side.
  catLegs(rig, parts, color, left, -1);
  catLegs(rig, parts, color, right, 1);
  parts.push(tubeThrough(throat, (u) => 0.27 - 0.06 * u, spotted(color), 8, 12));
  // The mane is a ring of tufts round the throat that sweeps backwards. The extra 0.3 lifts the
  // directions: at the top (sine 1) y is 0.8 and the tuft stands up, at the bottom (sine -1) it is
  // -0.2 and the tuft lies nearly flat.
  for (let k = 0; k < 18; k++) {
    const a = TAU * random();
    const at: Point3 = [0.72 + 0.15 * random(), 1.3 + 0.2 * Math.sin(a), 0.24 * Math.cos(a)];
    const way: Point3 = [-0.6, 0.5 * Math.sin(a) + 0.3, 0.6 * Math.cos(a)];
    parts.push(spikeCone(at, way, 0.04, 0.16 + 0.1 * random(), hexScale(color, 0.78), 4, dark));
  }
  // Jaw and head share one nod, so they stay together while walking. The jaw still has a bone of
  // its own, a child of the skull, with which it can open.
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.06)], () => {
    rig.on(mouth, () => parts.push(ellipsoidPart([1.2, 1.18, 0], [0.16, 0.06, 0.13], dark)));
    rig.on(skull, () => parts.push(...catHead(color)));
  });
  const root: Point3 = [-0.95, 1.08, 0];
  rig.limb(swayChannel(root, [1, 0, 0], 0.6, 0.35), () =>
    parts.push(
      tubeThrough(
        [root, [-1.1, 1, 0], [-1.15, 0.86, 0]],
        (u) => 0.07 - 0.03 * u,
        () => hexScale(color, 0.8),
        6,
        6,
      ),
    ),
  );
  rig.rest(rump);
  return rig.merge({ kind: 'walk', bob: 0.03, roll: 0.025, pitch: 0.03, atk: SABRETOOTH_CLIPS }, [], 1.1);
}

// Stoneshell

const SHELL: Point3 = [0, 0.62, 0];
/**
 * Half-lengths of the dome along x, y and z. The studs and the rim repeat 1.25 and 0.98 as plain
 * numbers, so a new size has to be carried over to them by hand.
 */
const SHELL_SIZE: Point3 = [1.25, 0.9, 0.98];
/** So no two plates lie above one another. */
const GOLDEN_ANGLE = 2.39996;

function shell(color: number): BufferGeometry[] {
  const [rx, ry, rz] = SHELL_SIZE;
  const plates = Array.from({ length: 90 }, (_, i) => {
    // Equal steps in height spread the plates evenly over a half sphere, before the stretch. The
    // half step keeps h between about 0.006 and 0.994, so no plate lands exactly on the pole or
    // the equator.
    const h = 1 - (i + 0.5) / 90;
    const q = Math.sqrt(1 - h * h);
    const a = GOLDEN_ANGLE * i;
    const [x, z] = [q * Math.cos(a), q * Math.sin(a)];
    const plate = coloredMesh(cylinderPrim(0.13, 0.15, 0.06, 6), hexMix(color, hexLighten(color, 0.2), hash2(i, 3)));
    // On a stretched sphere the outward direction is the unit-sphere point divided by the
    // half-lengths, not multiplied. With the multiplied point the plates would tilt out of the
    // surface.
    const normal = new Vector3(x / rx, h / ry, z / rz).normalize();
    return standAlong(plate, [x * rx, SHELL[1] + h * ry, z * rz], toArray3(normal));
  });
  const studs = Array.from({ length: 28 }, (_, k) => {
    const a = (TAU * k) / 28;
    return ballPart(0.07, hexLighten(color, 0.12), [1.25 * Math.cos(a), 0.56, 0.98 * Math.sin(a)], 5, 4);
  });
  const dome = coloredMesh(spherePrim(1, 22, 14), hexScale(color, 0.55), { y: SHELL[1], sx: rx, sy: ry, sz: rz });
  // The belly is flat enough to walk.
  const at = dome.getAttribute('position');
  // Points above the centre height stay, because for them the first value is the larger. Points
  // below keep 45 percent of their depth: the lowest goes from 0.62 - 0.9 = -0.28 up to 0.215,
  // clear of the ground and below the tops of the legs at 0.5.
  for (let i = 0; i < at.count; i++) at.setY(i, Math.max(at.getY(i), SHELL[1] - 0.45 * (SHELL[1] - at.getY(i))));
  // Squeezes the round band in z to the same oval as the dome, since 0.98 / 1.25 is the ratio of
  // its half-lengths.
  const rim = { y: 0.6, sx: 1, sy: 1, sz: 0.98 / 1.25 };
  return [dome, ...plates, coloredMesh(cylinderPrim(1.22, 1.26, 0.14, 28), hexScale(color, 0.45), rim), ...studs];
}

function stump(skin: number, x: number, z: number): BufferGeometry[] {
  return [
    coloredMesh(cylinderPrim(0.16, 0.19, 0.5, 10), skin, { x, y: 0.25, z }),
    ...[-1, 0, 1].map((k) => ballPart(0.05, 0xd8ccb0, [x + 0.18, 0.05, z + 0.09 * k], 5, 4)),
  ];
}

const shellHead = (color: number, skin: number): BufferGeometry[] => [
  ellipsoidPart([1.32, 0.5, 0], [0.3, 0.24, 0.24], skin),
  ellipsoidPart([1.3, 0.66, 0], [0.26, 0.12, 0.22], color),
  ...[0, 1, 2, 3, 4, 5].map((r) => {
    // Six plates in two rows of three: r % 3 steps along x and the floor picks the side. For r = 4
    // that gives x = 1.3 and z = 0.06.
    const at = { x: 1.2 + 0.1 * (r % 3), y: 0.76, z: 0.12 * (Math.floor(r / 3) - 0.5) };
    return coloredMesh(cylinderPrim(0.05, 0.06, 0.03, 6), hexLighten(color, 0.15), at);
  }),
  ...SIDES.flatMap((e) => beastEye([1.52, 0.56, 0.15 * e], 0.035)),
];

function clubTail(color: number, random: () => number): BufferGeometry[] {
  const club: Point3 = [-2.35, 0.48, 0.1];
  const spikes = Array.from({ length: 10 }, () => {
    const a = TAU * random();
    // Flattens some spikes: the further r is from zero, the smaller the vertical share, down to 60
    // percent. The x of the direction lies between -0.4 and -0.9, so the spikes point backwards.
    const r = 2 * (random() - 0.5);
    const way: Point3 = [-0.4 - 0.5 * random(), Math.sin(a) * (1 - 0.4 * Math.abs(r)), Math.cos(a)];
    const at: Point3 = [club[0] + 0.15 * way[0], club[1] + 0.14 * way[1], club[2] + 0.15 * way[2]];
    return spikeCone(at, way, 0.04, 0.16, 0xc8b898, 5, IVORY);
  });
  const tube = tubeThrough(
    [
      [-1.15, 0.6, 0],
      [-1.55, 0.56, 0],
      [-1.95, 0.5, 0.05],
      [-2.25, 0.48, 0.1],
    ],
    (u) => 0.2 - 0.08 * u,
    (u) => (Math.floor(9 * u) % 2 ? color : hexScale(color, 0.6)),
    20,
    10,
  );
  return [tube, ellipsoidPart(club, [0.26, 0.18, 0.2], color), ...spikes];
}

export function glyptodonModel(color: number): BufferGeometry {
  const skin = hexMix(color, 0x6a5a4a, 0.5);
  const parts: BufferGeometry[] = [];
  const rig = new RigBuilder(parts);
  const neck: Point3 = [1.1, 0.55, 0];
  const root: Point3 = [-1.15, 0.6, 0];
  const dome = rig.bone('govde', [0, 0.5, 0]);
  const skull = rig.bone('bas', neck, dome, 0.2);
  const club = rig.bone('kuyruk', root, dome, 0.2);
  parts.push(...shell(color));
  for (const x of [0.7, -0.7]) {
    for (const z of [0.62, -0.62]) {
      // The product of x and z is positive for right front and left hind, so these two get 'A' and
      // the other diagonal gets 'B'.
      const step = legChannels([x, 0.55, z], 0, x * z > 0 ? 'A' : 'B', 0.3, 0.1);
      rig.limb(step, () => rig.on(ROOT, () => parts.push(...stump(skin, x, z))));
    }
  }
  rig.limb([turnChannel('nod', neck, [0, 0, 1], -0.08)], () =>
    rig.on(skull, () => parts.push(...shellHead(color, skin))),
  );
  // The tail swings about the upright axis, from side to side, where the other two beasts swing
  // theirs about x.
  rig.limb(swayChannel(root, [0, 1, 0], 0.22, 1.25), () =>
    rig.on(club, () => parts.push(...clubTail(color, seededRandom(71)))),
  );
  rig.rest(dome);
  return rig.merge({ kind: 'walk', bob: 0.02, roll: 0.035, pitch: 0.01, atk: GLYPTODON_CLIPS }, [], 1.05);
}
