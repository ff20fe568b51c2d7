/*
 * Builds and animates a small water creature. The shape functions return part lists in the
 * coordinates of the standing model, build hands each list to a named bone, and pose moves those
 * bones from the time, walk, attack, hit and death inputs. In pose, idle and walking give base
 * values, the attack and hit blocks add to them, and the death block then fades the sums towards a
 * flat puddle. Only after that are height, hop, lean, arms and splash written to the bones, so the
 * order of the blocks matters.
 */
import { addScaled, type OwnPoint } from '../../../../art/models/points';
import { ballGeo, boxGeo, cylGeo, flatDisc, petalFan, torusArcGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, mirrored, radial } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { defineCreature } from '../def';
import { type SurfaceFrame, skinPainter, surfaceFrame } from '../kit';
import { curve, sideName } from '../motion';
import { hitShake } from '../track';
import { sweptTube } from '../tubes';

/** A living drop under a lily pad that hops in a crown of its own splashes. */

const WATER = 0x4cc0ee;
const WATER_SHADE = 0x2484c8;
const HIGHLIGHT = 0xe6fbff;
const SPLASH = 0x9fe9fa;
const SPRAY = 0xc8f8ff;
const EYE_DARK = 0x10283e;
const BLUSH = 0xff8fae;
const HAND = 0x8fe2f8;
const PAD_TOP = 0x62bd48;
const PAD_UNDER = 0x37803a;
const PAD_VEIN = 0xa6e070;

/**
 * Centre and half-axes of the drop. The drawn ball and onBody both read them, so eyes, blush and
 * spots follow a change here, while the mouth and the small low highlights in body() have fixed
 * coordinates and must be moved by hand.
 */
const BODY: OwnPoint = [0, 0.4, 0];
const BODY_RADII: OwnPoint = [0.365, 0.36, 0.36];

/**
 * Shared by the ball, the shoulders and the tip, so that the overlapping pieces read as one skin.
 */
const bodyPaint = skinPainter(0x66d2f6, 0x2b8fd4, { seed: 2, freq: 2.4, lo: -0.8, hi: 0.7 });

const onBody = (azimuth: number, elevation: number, offset: number): SurfaceFrame =>
  surfaceFrame(BODY, BODY_RADII, azimuth, elevation, offset);

/**
 * Odd spikes are taller and lean further out than even ones, and the loose drops step through
 * three heights. For k = 5 the spike ends at radius 0.52 and height 0.27, and its drop floats at
 * radius 0.61 and height 0.45.
 */
function crown(): PartList {
  return [
    { geo: cylGeo(0.4, 0.47, 0.035, 12), color: SPLASH, pos: [0, 0.02, 0], glow: 0.2 },
    { geo: cylGeo(0.27, 0.33, 0.03, 10), color: HIGHLIGHT, pos: [0, 0.042, 0], glow: 0.3 },
    radial(
      8,
      (sin, cos, k) => {
        const out = 0.47 + 0.05 * (k % 2);
        const high = 0.19 + 0.08 * (k % 2);
        const drop: OwnPoint = [(out + 0.09) * sin, high + 0.1 + 0.04 * (k % 3), (out + 0.09) * cos];
        return [
          coneSpan([0.32 * sin, 0.03, 0.32 * cos], [out * sin, high, out * cos], 0.062, HIGHLIGHT, {
            to: WATER,
            seg: 4,
            glow: 0.35,
          }),
          { geo: ballGeo(0.03 - 0.006 * (k % 3), 0), color: HIGHLIGHT, pos: drop, glow: 0.95 },
        ];
      },
      0.2,
    ),
  ];
}

/**
 * Multiplying the azimuths and the x offsets by s makes the two halves mirror images. The glints
 * are shifted from the eye centre along the model's axes, not the tilted surface, so both sit
 * above or below the eye by the same amount.
 */
function face(s: 1 | -1): PartList {
  const eye = onBody(0.44 * s, 0.24, -0.012);
  const blush = onBody(0.86 * s, -0.02, -0.006);
  return [
    { geo: ballGeo(0.088, 1), color: EYE_DARK, pos: eye.pos, quat: eye.quat, scale: [0.92, 0.42, 1.28] },
    { geo: ballGeo(0.03, 0), color: 0xffffff, pos: addScaled(eye.pos, [-0.012 * s, 0.045, 0.034]), glow: 0.95 },
    { geo: ballGeo(0.015, 0), color: 0xbdf6ff, pos: addScaled(eye.pos, [0.03 * s, -0.035, 0.03]), glow: 0.9 },
    { geo: ballGeo(0.052, 1), color: BLUSH, pos: blush.pos, quat: blush.quat, scale: [1.15, 0.28, 0.8] },
  ];
}

function spot(azimuth: number, elevation: number, radius: number, scale: OwnPoint): ShapePart {
  const { pos, quat } = onBody(azimuth, elevation, 0.004);
  return { geo: ballGeo(radius, 1), color: HIGHLIGHT, pos, quat, scale, glow: 0.75 };
}

/** Floats beside the body, its tip up. */
function floatingDrop(x: number, y: number, z: number, r: number): PartList {
  // Ball and cone share one look, so they sway together. The cone starts inside the ball at half
  // its radius and ends 2.4 radii up: with r = 0.034 at y = 0.74 it runs from 0.757 to about
  // 0.822.
  const look = { glow: 1, wind: 1.4 };
  return [
    { geo: ballGeo(r, 0), color: SPRAY, pos: [x, y, z], ...look },
    coneSpan([x, y + 0.5 * r, z], [x, y + 2.4 * r, z], 0.7 * r, SPRAY, { seg: 4, ...look }),
  ];
}

function body(): PartList {
  // Each ring is x, y, z and radius. The first is about as wide as the ball at that height (0.335
  // against roughly 0.33 at y = 0.55), so the tube grows out of it without a step. The top has no
  // cap because the ball in tip() covers it.
  const shoulders = sweptTube(
    [
      [0, 0.55, 0, 0.335],
      [0, 0.66, -0.004, 0.275],
      [0, 0.76, -0.018, 0.2],
      [0, 0.8, -0.03, 0.16],
    ],
    10,
  );
  return [
    { geo: ballGeo(1, 2), color: WATER, pos: BODY, scale: BODY_RADII, paint: bodyPaint, glow: 0.12 },
    { geo: shoulders, color: WATER, paint: bodyPaint },
    mirrored(face),
    { geo: torusArcGeo(0.05, 0.014, Math.PI, 6), color: EYE_DARK, pos: [0, 0.385, 0.356], rot: [-0.12, 0, Math.PI] },
    spot(-0.75, 0.82, 0.075, [1, 0.2, 0.55]),
    spot(-1.12, 0.52, 0.036, [1, 0.25, 0.8]),
    spot(2.5, 0.6, 0.05, [1, 0.2, 0.6]),
    { geo: ballGeo(0.03, 0), color: HIGHLIGHT, pos: [0.2, 0.2, 0.275], glow: 0.6 },
    { geo: ballGeo(0.02, 0), color: HIGHLIGHT, pos: [0.255, 0.27, 0.235], glow: 0.6 },
    floatingDrop(0.5, 0.74, 0.12, 0.034),
    floatingDrop(-0.52, 0.62, -0.16, 0.028),
    floatingDrop(0.22, 0.98, -0.34, 0.026),
  ];
}

function tip(): PartList {
  // The rings shrink while they drift backwards, which gives the curl, and capB closes the thin
  // end. The ball around the base lies close to the pivot of the uc bone, so the joint stays
  // covered when the tip swings.
  const curl = sweptTube(
    [
      [0, 0.76, -0.02, 0.165],
      [0, 0.85, -0.045, 0.118],
      [0, 0.93, -0.092, 0.074],
      [0, 0.99, -0.155, 0.04],
      [0, 1.025, -0.225, 0.012],
    ],
    8,
    { capB: true },
  );
  return [
    { geo: ballGeo(0.165, 1), color: WATER, pos: [0, 0.775, -0.025], paint: bodyPaint },
    { geo: curl, color: WATER, paint: bodyPaint },
    { geo: ballGeo(0.03, 0), color: HIGHLIGHT, pos: [-0.05, 0.9, -0.025], scale: [1, 1.5, 0.5], glow: 0.75 },
  ];
}

function hat(): PartList {
  // Both discs of the pad use this tilt. The underside is slightly smaller and 0.012 lower, so it
  // doesn't show through the top.
  const tilt: OwnPoint = [0.42, 0.5, 0.2];
  return [
    { geo: flatDisc(0.25, 10, 0.55), color: PAD_TOP, pos: [-0.07, 0.77, 0.1], rot: tilt },
    { geo: flatDisc(0.235, 10, 0.55), color: PAD_UNDER, pos: [-0.07, 0.758, 0.098], rot: tilt },
    [0.9, 2.1, 3.3, 4.5].map((angle): ShapePart => {
      const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
      // The height falls by 0.04 for each 0.1 forward, which follows the pad's forward tilt of
      // 0.42, so the veins lie on the leaf. At angle 0.9 the centre is near y = 0.745, z = 0.178.
      const pos: OwnPoint = [-0.07 + 0.1 * cos, 0.776 - 0.04 * sin, 0.1 + 0.1 * sin];
      return { geo: boxGeo(0.2, 0.01, 0.018), color: PAD_VEIN, pos, rot: [0.42, 0.5 - angle, 0.2] };
    }),
    { geo: petalFan(0.115, 7, 0.55), color: BLUSH, pos: [-0.2, 0.775, 0.17], rot: [0.42, 0.2, 0.2] },
    { geo: petalFan(0.08, 6, 1.1), color: 0xffc2b0, pos: [-0.2, 0.782, 0.172], rot: [0.42, 0.7, 0.2] },
    { geo: ballGeo(0.03, 0), color: 0xffe066, pos: [-0.2, 0.815, 0.185], glow: 0.9 },
    { geo: ballGeo(0.022, 0), color: HIGHLIGHT, pos: [0.04, 0.8, 0.24], glow: 0.8 },
  ];
}

/**
 * The signs of x and of the z rotation follow s, so both arms droop outwards.
 */
const flipper = (s: 1 | -1): PartList => [
  {
    geo: ballGeo(1, 1),
    color: WATER,
    to: WATER_SHADE,
    pos: [0.455 * s, 0.37, 0.09],
    rot: [0.25, 0, -0.62 * s],
    scale: [0.15, 0.052, 0.105],
  },
  {
    geo: ballGeo(0.045, 0),
    color: HAND,
    pos: [0.565 * s, 0.292, 0.11],
    rot: [0, 0, -0.62 * s],
    scale: [1.2, 0.6, 1.3],
    glow: 0.25,
  },
];

/**
 * Keys are attack progress and value, some with a named easing. The attack hits at 0.5 of a
 * duration of 1, where lean and ahead peak, so retime these keys together with hitAt. Every curve
 * starts and ends at 0 because pose adds them to the walking values, and the attack can then begin
 * and end without a jump.
 */
const LUNGE = {
  height: curve([0, 0], [0.3, -0.32], [0.42, 0.3, 'hizli'], [0.5, 0.1], [0.56, -0.24], [0.74, 0.08], [1, 0]),
  hop: curve([0, 0], [0.3, 0], [0.43, 0.42, 'yavas'], [0.5, 0.2], [0.58, 0], [1, 0]),
  lean: curve([0, 0], [0.3, -0.38], [0.5, 1.3, 'hizli'], [0.68, 0.95], [1, 0]),
  ahead: curve([0, 0], [0.3, -0.12], [0.5, 0.78, 'hizli'], [0.72, 0.62], [1, 0]),
  crown: curve([0, 0], [0.3, 0.35], [0.4, -0.4], [0.5, -0.3], [0.58, 1.5, 'hizli'], [0.8, 0.3], [1, 0]),
  arms: curve([0, 0], [0.3, -0.3], [0.5, 1.5], [1, 0]),
  tip: curve([0, 0], [0.3, 0.5], [0.5, -0.7, 'hizli'], [0.62, 0.5], [1, 0]),
};

/**
 * Unlike the lunge these don't return to 0: the creature stays melted, with its crown sunk, at the
 * end.
 */
const FALL = {
  /** Stretches up once more before it melts. */
  melt: curve([0, 0], [0.18, -0.25], [0.6, 1, 'hizli'], [0.74, 0.9], [0.88, 1], [1, 1]),
  crown: curve([0, 0], [0.45, 0], [0.62, 1.1, 'hizli'], [1, -0.55]),
};

/**
 * The bone names must match those used in build and pose. The crown hangs from kok and not from
 * govde, so it stays on the ground while the body hops but still travels forward with a lunge.
 */
export const damlacik = defineCreature({
  name: 'Damlacık',
  tier: 'normal',
  desc: 'Şelalenin serpintisinden doğan küçük bir su damlası. Başında nilüfer yaprağıyla zıplar, kızınca üstüne atlar.',
  color: WATER,
  edge: 0xbdf2ff,
  radius: 0.45,
  height: 1.1,
  hp: 240,
  speed: 2.5,
  stride: 7,
  dissolveScale: 4.5,
  attacks: [{ name: 'Şıp Diye Atlama', duration: 1, hitAt: 0.5, range: 1.3, damage: 8, area: 0.6 }],
  death: 1.2,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['tac', 'kok', [0, 0, 0]],
    ['govde', 'kok', [0, 0.05, 0]],
    ['uc', 'govde', [0, 0.76, -0.02]],
    ['sapka', 'govde', [-0.02, 0.74, 0.06]],
    ['kolSol', 'govde', [0.33, 0.43, 0.07]],
    ['kolSag', 'govde', [-0.33, 0.43, 0.07]],
  ],
  build: () => [
    boneGroup('tac', crown()),
    boneGroup('govde', body()),
    boneGroup('uc', tip()),
    boneGroup('sapka', hat()),
    mirrored((s) => boneGroup(`kol${sideName(s)}`, flipper(s))),
  ],
  // Some positions and rotations are changed with +=, so the bones must be back in their rest pose
  // before each call or the offsets would pile up.
  pose(bones, { t, walk, phase, alert, atk, hit, dead }) {
    const breath = Math.sin(3.1 * t);
    // One stride is split into a flight half and a squash half, and at most one of up and down is
    // above 0. At full walk the top of the jump adds 0.2 to height and 0.5 to hop; the deepest
    // squash takes 0.26 off height and adds 0.9 to splash.
    const up = walk * Math.max(0, Math.sin(phase));
    const down = walk * Math.max(0, -Math.sin(phase));
    let height = 1 + 0.045 * breath + 0.08 * alert + 0.2 * up - 0.26 * down;
    let hop = 0.5 * up;
    // In flight the cosine leans the body forward at take-off, up to 0.3, and back to about -0.18
    // before landing.
    let lean = 0.06 * walk + (up > 0 ? 0.24 * walk * Math.cos(phase) : 0);
    let splash = 0.9 * down - 0.45 * up;
    let arms = 0.1 + 0.14 * breath + 0.95 * up + 0.5 * alert;
    const { kok, govde, uc, sapka, tac, kolSol, kolSag } = bones;
    uc.rotation.set(
      -0.12 + 0.1 * Math.sin(2.3 * t) - 0.45 * walk * Math.cos(phase) - 0.2 * alert,
      0,
      0.16 * Math.sin(1.7 * t),
    );
    sapka.rotation.set(0.05 * Math.sin(2.1 * t + 1) - 0.25 * down, 0, 0.05 * Math.sin(1.5 * t));
    if (atk > 0) {
      height += LUNGE.height(atk);
      hop += LUNGE.hop(atk);
      lean += LUNGE.lean(atk);
      // Moves the root, so body and crown go forward together.
      kok.position.z += LUNGE.ahead(atk);
      splash += LUNGE.crown(atk);
      arms += LUNGE.arms(atk);
      uc.rotation.x += LUNGE.tip(atk);
    }
    if (hit > 0) {
      lean -= 0.3 * hit;
      height += 0.25 * hitShake(hit, 17);
      uc.rotation.z += 0.5 * hitShake(hit, 15);
    }
    if (dead > 0) {
      const melt = FALL.melt(dead);
      const melted = Math.max(0, melt);
      // A negative melt stretches: -0.25 adds 0.15 to height. A positive one blends towards 0.13,
      // the height of the puddle.
      height = height * (1 - melted) + 0.13 * melted - 0.6 * Math.min(0, melt);
      hop = 0;
      lean *= 1 - melted;
      splash += FALL.crown(dead);
      arms = arms * (1 - melted) - 0.35 * melted;
      // Replaces the idle swing set above, so tip and hat settle instead of wobbling on.
      uc.rotation.set(-1.35 * melted, 0, 0.3 * melted);
      sapka.rotation.set(0.2 * melted, 0, 0.35 * melted);
    }
    // Leaning forward lifts it off its rim.
    hop = Math.max(hop, 0.34 * Math.sin(Math.min(1.5, Math.max(0, lean))));
    // Flat is wide: it keeps its water.
    const width = Math.min(1.75, 1 / Math.sqrt(Math.max(0.08, height)));
    // Width is one over the root of height, which keeps the volume: height 0.74 gives about 1.16.
    // The cap of 1.75 takes over below a height of about 0.33, and the floor of 0.08 keeps the
    // root away from zero and negative values.
    govde.scale.set(width, height, width);
    // hop is the larger of the jump and the lift from leaning, not their sum. In mid-lunge, a lean
    // of 1.3 gives about 0.33 and beats a hop of 0.2.
    govde.position.y += hop;
    govde.rotation.x = lean;
    kolSol.rotation.z = arms;
    kolSag.rotation.z = -arms;
    // The floor of 0.15 keeps a strongly negative splash from turning the crown upside down. A
    // splash of 1.5 makes it 2.95 times as high but only about 1.7 times as wide.
    tac.scale.set(1 + 0.45 * splash, Math.max(0.15, 1 + 1.3 * splash), 1 + 0.45 * splash);
    tac.rotation.y = 0.6 * t;
  },
});
