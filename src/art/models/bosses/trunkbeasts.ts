/*
 * Builds three four-legged, trunked beasts from one body recipe driven by a table of proportions.
 * `trunkBeastBody` sets up the bones, then pushes fur, legs, head, trunk, mane and tail into a
 * `parts` array that it shares with the rig, and hands the rig back unmerged. Two models merge it
 * at once, while the elder first adds small tusks, an hourglass, stones and dials. Random numbers
 * come from seeded streams, so the order and number of draws shape the result.
 */
import { type BufferGeometry, Euler, Quaternion, Vector3 } from 'three';
import { TAU } from '../../../core/math';
import { seededRandom } from '../../../core/rand';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  hexLighten,
  hexMix,
  hexScale,
  lerpPoint,
  type Point3,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
} from '../kit';
import type { ClipSet } from '../motion';
import { addScaled } from '../points';
import { trunkClips } from './beastclips';
import { rockLump, spikeCone, torusArc } from './bosskit';
import { AMBER, ANCIENT_WALK, beastEye, furBlob, hairSkirt, PALE_GOLD, pillarLeg, tuskTube } from './furkit';
import { type Channel, legChannels, RigBuilder, ROOT, swayChannel, turnChannel } from './rig';
import { ballPart } from './solids';
import { tubeThrough } from './tubes';

/** The mammoth of the ages, the mastodon, and the elder of them all. */

interface TrunkBeast {
  /** Body length. */
  readonly len: number;
  /**
   * Lifts the shoulder blob by half this value and stretches it by the same amount, so 0.5 moves
   * its centre from 1.6 to 1.85. The mane along the back rises by 0.55 of it.
   */
  readonly hump: number;
  /**
   * Length factor for the coat: the skirt takes it whole, the legs 0.75 of it, and each forelock
   * from 0.8 up to 1.3 times.
   */
  readonly hair: number;
  /**
   * Stretches the crown of the head: the vertical scale is 0.2 + 0.22 * dome, which gives 0.42 for
   * 1 and 0.244 for 0.2.
   */
  readonly dome: number;
  /** The right tusk. */
  readonly tusks: readonly Point3[];
  readonly tuskR: number;
  /**
   * The legs draw from `seed` and the rest of the coat from `seed + 1`, so a change in the legs'
   * draws doesn't reshuffle the mane or tail.
   */
  readonly seed: number;
}

/**
 * Returned before merging, so a caller can still add parts of its own; the merge has to come last.
 */
interface Body {
  readonly rig: RigBuilder;
  readonly parts: BufferGeometry[];
  /** Adds to the head. */
  readonly onHead: (built: BufferGeometry[]) => void;
}

/**
 * With `e` at 1 the points stay as they are, and at -1 they flip to the other side of the body's
 * middle plane.
 */
const mirror = (points: readonly Point3[], e: number): Point3[] => points.map(([x, y, z]) => [x, y, z * e]);

/**
 * Lays out a front and a hind leg for each side. `front` is read by position in `SIDES`, so its
 * bones must be listed in that same order; a side without an entry falls back to ROOT.
 */
function legs(rig: RigBuilder, parts: BufferGeometry[], color: number, look: TrunkBeast, front: readonly number[]) {
  const { len: o, hair, seed } = look;
  const random = seededRandom(seed);
  SIDES.forEach((e, i) => {
    const shoulder: Point3 = [0.55 * o, 1.15, 0.4 * e];
    const hip: Point3 = [-0.68 * o, 1.1, 0.4 * e];
    const fur = { color, hair: 0.75 * hair };
    // Phases go by diagonal: the front leg on the +z side shares 'A' with the hind leg on the -z
    // side, and the other two share 'B'.
    rig.limb(legChannels(shoulder, 0.06, e > 0 ? 'A' : 'B', 0.26, 0.16), () =>
      rig.on(front[i] ?? ROOT, () =>
        parts.push(
          ...pillarLeg({ ...fur, hip: shoulder, foot: [0.6 * o, 0.1, 0.42 * e], thick: [0.29, 0.23] }, random),
        ),
      ),
    );
    // Hind legs are bound to ROOT and not to the body bone, unlike the front legs, which have
    // bones of their own under the body.
    rig.limb(legChannels(hip, 0.06, e > 0 ? 'B' : 'A', 0.26, 0.16), () =>
      rig.on(ROOT, () =>
        parts.push(
          ...pillarLeg({ ...fur, hip, foot: [-0.66 * o, 0.1, 0.42 * e], thick: [0.3, 0.22], bend: -0.04 }, random),
        ),
      ),
    );
  });
}

function head(color: number, [x, y]: Point3, { dome, tusks, tuskR }: TrunkBeast): BufferGeometry[] {
  const dark = hexScale(color, 0.55);
  return [
    furBlob(color, { x, y, sx: 0.46, sy: 0.52, sz: 0.42 }, 0.66, 14, 10),
    furBlob(color, { x: x - 0.06, y: y + 0.38, sx: 0.3, sy: 0.2 + 0.22 * dome, sz: 0.3 }, 0.7, 12, 8),
    ...SIDES.flatMap((e) => [
      coloredMesh(spherePrim(1, 8, 6), dark, { x: x - 0.22, y: y + 0.04, z: 0.4 * e, sx: 0.1, sy: 0.24, sz: 0.2 }),
      ...beastEye([x + 0.31, y + 0.1, 0.32 * e], 0.06),
      tuskTube(mirror(tusks, e), tuskR, 0.25 * tuskR),
    ]),
  ];
}

/**
 * Points in `path` are offsets from the nose, and don't scale with body length. From the mammoth's
 * nose at height 1.64 the tip ends 1.42 lower, at 0.22, curling forward just above the ground.
 */
function trunk(color: number, root: Point3): BufferGeometry {
  const path: readonly Point3[] = [
    [0, 0, 0],
    [0.2, -0.45, 0],
    [0.26, -0.95, 0],
    [0.2, -1.3, 0],
    [0.34, -1.42, 0],
  ];
  // The radius falls from 0.19 to 0.07. `sin(70 * u)` makes about eleven wrinkles along the
  // length, so 26 segments leave little more than two rings for each; fewer would lose the bands.
  // The mix share stays between 0.27 and 0.97.
  return tubeThrough(
    path.map((step) => addScaled(root, step)),
    (u) => 0.19 - 0.12 * u,
    (u, a) => hexMix(hexScale(color, 0.55), color, 0.62 + 0.25 * Math.sin(70 * u) + 0.1 * Math.cos(a)),
    26,
    10,
  );
}

/** Forelocks for the head, and what stands up along the back. */
function manes(color: number, x: number, { len: o, hump, hair }: TrunkBeast, random: () => number) {
  const low = hexScale(color, 0.45);
  // The sideways part of the direction follows the root's own `z`, so locks fan outward from the
  // middle of the brow. Forelocks are drawn before the back mane from the same stream, so changing
  // their count alters the back as well.
  const forelocks = Array.from({ length: 10 }, () => {
    const z = 0.5 * (random() - 0.5);
    const at: Point3 = [x + 0.05, 1.42 + 0.1 * random(), z];
    return spikeCone(at, [0.2, -1, 0.6 * z], 0.06, hair * (0.8 + 0.5 * random()), hexScale(color, 0.75), 4, low);
  });
  const back = Array.from({ length: 14 }, (_, k) => {
    const bx = -0.2 + 0.09 * k * o;
    const z = 0.3 * (random() - 0.5);
    // The ridge peaks at 0.38 * len, the same place as the shoulder blob, and drops 0.35 for each
    // unit away from it. For the mammoth that is 2.375 at the peak and about 2.17 at the hindmost
    // spike, where `bx` is -0.2.
    const at: Point3 = [bx, 2.1 + 0.55 * hump - 0.35 * Math.abs(bx - 0.38 * o), z];
    return spikeCone(at, [-0.6, 0.6, z], 0.06, 0.2 + 0.12 * random(), hexLighten(color, 0.08), 4, hexScale(color, 0.6));
  });
  return { forelocks, back };
}

function tail(color: number, from: Point3, to: Point3, random: () => number): BufferGeometry[] {
  const tube = tubeThrough(
    [from, lerpPoint(from, to, 0.5), to],
    () => 0.05,
    () => hexScale(color, 0.55),
    6,
    6,
  );
  const hairs = Array.from({ length: 5 }, () =>
    spikeCone(to, [0.4 * (random() - 0.5), -1, 0.4 * (random() - 0.5)], 0.035, 0.22, hexScale(color, 0.4), 3),
  );
  return [tube, ...hairs];
}

/**
 * Positions along the body scale with `len`, while heights and widths mostly don't. The mammoth's
 * skull comes out at x 1.16 and its nose at 1.52.
 */
function trunkBeastBody(color: number, look: TrunkBeast): Body {
  const { len: o, hump, hair, seed } = look;
  const parts: BufferGeometry[] = [];
  // The builder holds this very array, so parts have to be pushed into it inside the `limb` and
  // `on` callbacks to be taken up with their channels and bone.
  const rig = new RigBuilder(parts);
  const random = seededRandom(seed + 1);
  const skull: Point3 = [0.98 * o + 0.18, 1.82, 0];
  const neck: Point3 = [0.7 * o, 1.75, 0];
  const nose: Point3 = [skull[0] + 0.36, skull[1] - 0.18, 0];
  const rump = rig.bone('govde', [-0.68 * o, 1.1, 0], ROOT, 0.3);
  const right = rig.bone('kolR', [0.55 * o, 1.15, 0.4], rump, 0.25);
  const left = rig.bone('kolL', [0.55 * o, 1.15, -0.4], rump, 0.25);
  const head0 = rig.bone('bas', neck, rump, 0.3);
  const trunk0 = rig.bone('hortum', nose, head0, 0.12);
  // Shared by everything on the head, trunk included, so that all of it nods about the same neck
  // point and nothing slides off the skull.
  const nod: Channel = turnChannel('nod', neck, [0, 0, 1], -0.05);
  const onHead = (built: BufferGeometry[]): void => {
    rig.limb([nod], () => rig.on(head0, () => parts.push(...built)));
  };

  parts.push(
    furBlob(color, { x: -0.55 * o, y: 1.35, sx: 0.78 * o, sy: 0.74, sz: 0.74 }),
    furBlob(color, { y: 1.45, sx: o, sy: 0.82, sz: 0.8 }),
    furBlob(color, { x: 0.38 * o, y: 1.6 + 0.5 * hump, sx: 0.66, sy: 0.55 + 0.5 * hump, sz: 0.7 }),
  );
  legs(rig, parts, color, look, [left, right]);
  onHead(head(color, skull, look));
  // The trunk takes the head's nod as well as its own sway; with the sway alone its root would
  // part from the nose.
  rig.limb([nod, ...swayChannel(nose, [1, 0, 0], 0.32, 1.5)], () =>
    rig.on(trunk0, () => parts.push(trunk(color, nose))),
  );
  // The fifth argument must be whole, hence the rounding: 40 for the mammoth, 45 from 44.8 for the
  // mastodon. This call, `manes` and `tail` draw from one stream in that order.
  parts.push(...hairSkirt(-0.05, 1, 1.05 * o, 0.72, Math.round(40 * o), hair, color, random));
  const { forelocks, back } = manes(color, skull[0], look, random);
  onHead(forelocks);
  parts.push(...back);
  const root: Point3 = [-1.25 * o, 1.5, 0];
  rig.limb(swayChannel(root, [1, 0, 0], 0.5, 0.8), () =>
    parts.push(...tail(color, root, [-1.42 * o, 0.95, 0], random)),
  );
  // Gives the body bone to the parts pushed so far without one, such as the fur blobs, skirt and
  // tail.
  rig.rest(rump);
  return { rig, parts, onHead };
}

/**
 * Tusk points are absolute and don't follow `len`, though the skull does, so a new `len` means
 * moving the tusks by hand as well. The first point here lies 0.29 ahead of the skull's centre.
 */
const MAMMOTH: TrunkBeast = {
  len: 1,
  hump: 0.5,
  hair: 0.5,
  dome: 1,
  tuskR: 0.095,
  seed: 11,
  tusks: [
    [1.45, 1.42, 0.22],
    [1.62, 1.05, 0.32],
    [2, 0.8, 0.46],
    [2.38, 0.92, 0.5],
    [2.56, 1.28, 0.36],
    [2.46, 1.56, 0.16],
  ],
};

const MASTODON: TrunkBeast = {
  len: 1.12,
  hump: 0.12,
  hair: 0.18,
  dome: 0.2,
  tuskR: 0.085,
  seed: 23,
  tusks: [
    [1.5, 1.4, 0.2],
    [1.85, 1.08, 0.28],
    [2.28, 0.98, 0.32],
    [2.66, 1.12, 0.3],
    [2.86, 1.34, 0.24],
  ],
};

const ELDER: TrunkBeast = {
  len: 1.05,
  hump: 0.62,
  hair: 0.62,
  dome: 1.2,
  tuskR: 0.11,
  seed: 101,
  tusks: [
    [1.5, 1.42, 0.22],
    [1.68, 1.02, 0.33],
    [2.08, 0.74, 0.5],
    [2.5, 0.84, 0.58],
    [2.74, 1.22, 0.46],
    [2.68, 1.6, 0.22],
    [2.5, 1.78, 0.08],
  ],
};

const MAMMOTH_CLIPS: ClipSet = trunkClips([2, 1.1, 0], [0.95, 0.06, 0.42], 1.3, 0xffe0b0);
const MASTODON_CLIPS: ClipSet = trunkClips([2.2, 1.1, 0], [1, 0.06, 0.42], 1.3, 0xf2d8a8);
const ELDER_CLIPS: ClipSet = trunkClips([2.1, 1.1, 0], [1, 0.06, 0.42], 1.7, AMBER);

/**
 * Takes the proportions and clips once and returns a function of colour alone; the body is built
 * anew on each call.
 */
const beast = (look: TrunkBeast, atk: ClipSet) => (color: number) =>
  trunkBeastBody(color, look).rig.merge({ ...ANCIENT_WALK, atk });

export const agemammothModel = beast(MAMMOTH, MAMMOTH_CLIPS);
export const mastodonModel = beast(MASTODON, MASTODON_CLIPS);

// The elder carries time itself

function hourglass(): BufferGeometry[] {
  // Equals the elder's skull x, 0.98 * 1.05 + 0.18 = 1.209, plus 0.4. It is written out, so it
  // must be changed along with the elder's `len`.
  const x = 1.609;
  return [
    coloredMesh(conePrim(0.09, 0.14, 8), PALE_GOLD, { x, y: 2.15, rz: Math.PI }),
    coloredMesh(conePrim(0.09, 0.14, 8), AMBER, { x, y: 2.01 }),
    ...[2.23, 1.93].map((y) => coloredMesh(cylinderPrim(0.11, 0.11, 0.025, 10), 0x8a6a30, { x, y })),
    ...SIDES.map((e) => coloredMesh(boxPrim(0.015, 0.3, 0.015), 0x8a6a30, { x, y: 2.08, z: 0.1 * e })),
  ];
}

/** A dial that floats around the body, with its twelve hours. */
function dial(radius: number, tilt: number, yaw: number, height: number): BufferGeometry[] {
  // Ring and ticks are made upright in the XY plane, then share this turn, which lays them nearly
  // flat. `height` is added after it, so a tilt never shifts the dial's centre.
  const turned = new Quaternion().setFromEuler(new Euler(RIGHT_ANGLE + tilt, yaw, 0));
  const ticks = Array.from({ length: 12 }, (_, j) => {
    // Ticks stand 30 degrees apart, and numbers 0, 3, 6 and 9 are long. Turning the upright box by
    // `a` less a right angle points its long side away from the centre.
    const a = (TAU * j) / 12;
    const long = j % 3 === 0;
    const { x, y, z } = new Vector3(radius * Math.cos(a), radius * Math.sin(a), 0).applyQuaternion(turned);
    const tick = coloredMesh(boxPrim(0.05, long ? 0.2 : 0.1, 0.03), long ? PALE_GOLD : AMBER, { rz: a - RIGHT_ANGLE });
    return tick.applyQuaternion(turned).translate(x, y + height, z);
  });
  const ring = torusArc(radius, 0.025, AMBER, {}, 48).applyQuaternion(turned).translate(0, height, 0);
  return [ring, ...ticks];
}

function mossyBack(random: () => number): BufferGeometry[] {
  return Array.from({ length: 7 }, (_, k) => {
    // The stones follow an arch over the back, and those from k = 4 on, where x reaches 0.2, get
    // an extra 0.18 to clear the shoulders. The highest is k = 4, at about 2.45.
    const y = 2.05 + 0.25 * Math.sin((k * Math.PI) / 6) + (k > 3 ? 0.18 : 0);
    const at: Point3 = [-0.6 + 0.2 * k, y, 0.35 * (random() - 0.5)];
    const placement = { sx: 1, sy: 0.6, sz: 1, ry: 3 * random() };
    return rockLump(at, 0.13 + 0.1 * random(), 0x8a8a80, placement, 0, 0.3, random() < 0.5 ? 0x6a8a4a : 0xc8b860);
  });
}

/**
 * Extends the shared body after `rig.rest` has run, so each part added here needs a bone of its
 * own: `onHead` sees to the head pieces and `onSince` to the others.
 */
export function ageelderModel(color: number): BufferGeometry {
  const { rig, parts, onHead } = trunkBeastBody(color, ELDER);
  const random = seededRandom(97);
  const small: readonly Point3[] = [
    [1.46, 1.36, 0.14],
    [1.7, 1.12, 0.2],
    [2, 1.06, 0.26],
    [2.24, 1.2, 0.24],
  ];
  onHead([...SIDES.map((e) => tuskTube(mirror(small, e), 0.06, 0.016)), ...hourglass()]);
  // Marked after the head pieces are in, so that the later `onSince` covers just the stones, dials
  // and motes and doesn't take the tusks and hourglass off the head.
  const first = parts.length;
  parts.push(...mossyBack(random), ...dial(1.55, 0.35, 0.3, 1.5), ...dial(1.25, -0.5, -0.6, 1.7));
  for (let k = 0; k < 16; k++) {
    const a = TAU * random();
    const far = 1.2 + 0.8 * random();
    parts.push(ballPart(0.025, PALE_GOLD, [far * Math.cos(a), 0.6 + 2 * random(), far * Math.sin(a)], 4, 3));
  }
  // The first bone carries the body.
  rig.onSince(first, 1);
  return rig.merge({ ...ANCIENT_WALK, atk: ELDER_CLIPS });
}
