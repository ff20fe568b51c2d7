/*
 * Defines a flying cave bat: its shape, stats, two attacks and the pose for each frame. The shape
 * is modelled at one size, and build and placed() put the same scale and offset on parts and
 * bones, which keeps the two together. wingPoints gives the corners from which both halves of a
 * wing, their edges and the wing bones are made. The pose starts from one wing-beat clock, lets
 * attack, hit and death reshape a set of local values, and writes those to jaw, ears, wings, legs
 * and tail last.
 */
import { lerpPoint, type Point3 } from '../../../../art/models/kit';
import { addScaled } from '../../../../art/models/points';
import { boxGeo } from '../../../../art/models/shapes/geo';
import type { PartList, ShapePart } from '../../../../art/models/shapes/merge';
import { coneSpan, cylSpan, limbChain, mirrored, placeGroup } from '../../../../art/models/shapes/parts';
import { boneGroup } from '../bind';
import { defineCreature } from '../def';
import { eulerPart, orientedLeaf, shadePainter, skinPainter, surfaceFrame } from '../kit';
import { curve, sideName } from '../motion';
import { ringPart } from '../summit/kit';
import { hitShake } from '../track';
import { fanSurface, rowSurface } from '../tubes';
import { orb } from './kit';

/** A cave bat with a torn wing, an earring and lights on its skin, that dives or shrieks. */

const FUR = 0x6f4f86;
const UNDER_FUR = 0xa283b0;
const FUR_SPOT = 0x43305c;
const RUFF = 0xf0d2dc;
const SKIN = 0xb87488;
const NOSE_LEAF = 0xff9fb4;
const DARK = 0x1d1326;
const EYE = 0xffe27a;
const LIGHT_DOT = 0x7ff4e2;
const MOUTH = 0x7c2444;
const FANG = 0xfff4e0;
const METAL = 0xe6b450;
const INNER_MEMBRANE = 0x8e4a80;
const OUTER_MEMBRANE = 0xb25a8c;
const FINGER = 0xe0a2b2;

const BODY: Point3 = [0, 1.3, -0.06];
const BODY_RADII: Point3 = [0.2, 0.165, 0.29];
const HEAD: Point3 = [0, 1.38, 0.35];
const HEAD_RADII: Point3 = [0.14, 0.125, 0.125];

/** It is shaped at the height at which it flies, then made a little smaller. */
const SCALE = 0.9;
/**
 * Applied after scaling, so the body's centre at y 1.3 ends up at 0.12 + 0.9 * 1.3 = 1.29.
 */
const OFFSET: Point3 = [0, 0.12, 0];
/**
 * Does for a single point what placeGroup does for the parts in build. A bone origin that skips it
 * would sit beside its part, and the part would turn about the wrong spot.
 */
const placed = (point: Point3): Point3 => addScaled(OFFSET, point, SCALE);

/**
 * Callers pass different seeds so that body, ruff, head, jaw and shoulders don't repeat one
 * pattern.
 */
const furPaint = (seed: number) =>
  skinPainter(FUR, UNDER_FUR, { seed, lo: -0.5, hi: 0.15, freq: 5, spot: FUR_SPOT, spotAt: 0.66, spotAmount: 0.4 });

const membranePaint = (seed: number) => shadePainter(0.16, seed, 6);

/**
 * Sets a tuft of fur on the body's ellipsoid, found by two angles. It is rooted 0.02 under the
 * surface so that no gap shows beneath it.
 */
function tuft(
  azimuth: number,
  elevation: number,
  size: number,
  width: number,
  color: number,
  direction: Point3,
): ShapePart {
  const { pos, n } = surfaceFrame(BODY, BODY_RADII, azimuth, elevation, -0.02);
  // The tip goes partly along the given direction and partly straight out from the skin, which
  // keeps the tuft from lying inside the body. The direction is not brought to length 1, so a
  // longer vector makes a longer tuft.
  const tip = addScaled(addScaled(pos, direction, 0.7 * size), n, 0.5 * size);
  return orientedLeaf(pos, tip, width, color, n, { d: 0.03, to: FUR });
}

/**
 * The row in front alternates in height and colour by index. Of the three behind, the middle one
 * gets the spot colour, because its angle 0 counts as false. The lights along the belly fade from
 * 0.9 in front to 0.6 at the back.
 */
const body = (): PartList => [
  orb(FUR, BODY, BODY_RADII, 2, { paint: furPaint(1) }),
  [-1.1, -0.6, -0.2, 0.2, 0.6, 1.1].map((a, i) =>
    tuft(0.8 * a, i % 2 ? 0.08 : 0.2, 0.17, 0.12, i % 2 ? UNDER_FUR : RUFF, [0, -0.6, 0.4]),
  ),
  [-0.3, 0, 0.3].map((a) => tuft(Math.PI + a, 0.6, 0.16, 0.11, a ? FUR : FUR_SPOT, [0, 0.1, -1])),
  orb(RUFF, [0, 1.34, 0.22], [0.16, 0.14, 0.13], 1, { rot: [0.3, 0, 0], paint: furPaint(4) }),
  eulerPart(boxGeo(0.025, 0.012, 0.2), SKIN, [0.06, 1.465, -0.08], 0.1, 0.4, 0),
  [0.12, 0, -0.12, -0.22].map((z, i) =>
    orb(LIGHT_DOT, [0, 1.135 + 0.05 * Math.abs(z), z], 0.022, 0, { glow: 0.9 - 0.1 * i }),
  ),
];

/**
 * The eye is stacked forward, dark rim at z 0.44, iris at 0.456 and glint at 0.485, so each layer
 * shows in front of the one before.
 */
const face = (s: 1 | -1): PartList => [
  orb(DARK, [0.03 * s, 1.35, 0.545], 0.014, 0),
  orb(DARK, [0.085 * s, 1.41, 0.44], 0.045),
  orb(EYE, [0.09 * s, 1.415, 0.456], 0.036, 1, { glow: 1 }),
  orb(0xffffff, [0.1 * s, 1.43, 0.485], 0.01, 0, { glow: 1 }),
  orientedLeaf([0.1 * s, 1.32, 0.4], [0.2 * s, 1.24, 0.32], 0.1, RUFF, [s, -0.2, 0.4], { to: FUR, d: 0.03 }),
  coneSpan([0.018 * s, 1.302, 0.52], [0.018 * s, 1.275, 0.522], 0.009, FANG, { seg: 3 }),
];

const head = (): PartList => [
  orb(FUR, HEAD, HEAD_RADII, 2, { paint: furPaint(7) }),
  orb(SKIN, [0, 1.34, 0.47], [0.085, 0.07, 0.08], 1, { rot: [0.2, 0, 0], paint: shadePainter(0.1, 3) }),
  orientedLeaf([0, 1.38, 0.5], [0, 1.51, 0.5], 0.09, NOSE_LEAF, [0, 0, 1], { to: SKIN, d: 0.02 }),
  mirrored(face),
  orientedLeaf([0, 1.49, 0.32], [0, 1.56, 0.18], 0.1, RUFF, [0, 1, 0.2], { to: FUR, d: 0.03 }),
  { geo: boxGeo(0.13, 0.025, 0.05), color: MOUTH, pos: [0, 1.3, 0.5] },
  coneSpan([0.045, 1.305, 0.505], [0.05, 1.23, 0.51], 0.016, FANG, { seg: 4 }),
  // The right one broke off.
  coneSpan([-0.045, 1.305, 0.505], [-0.047, 1.27, 0.51], 0.017, FANG, { seg: 4 }),
];

/**
 * Turns as a whole about the cene bone. Its small teeth point up, the fangs of the head point
 * down.
 */
const jaw = (): PartList => [
  orb(FUR, [0, 1.26, 0.43], [0.09, 0.045, 0.1], 1, { paint: furPaint(9) }),
  { geo: boxGeo(0.11, 0.02, 0.08), color: MOUTH, pos: [0, 1.29, 0.46] },
  orb(0xff9ad0, [0, 1.295, 0.42], 0.035, 0, { glow: 1 }),
  mirrored((s) => coneSpan([0.04 * s, 1.285, 0.49], [0.042 * s, 1.335, 0.495], 0.012, FANG, { seg: 3 })),
];

/**
 * The pink inner leaf is smaller and lies slightly in front of the fur, by 0.008 at the root and
 * 0.015 at the tip, so the two surfaces don't flicker through each other. The ring and its tag
 * hang on the left ear alone.
 */
const ear = (s: 1 | -1): PartList => [
  orientedLeaf([0.07 * s, 1.44, 0.33], [0.21 * s, 1.76, 0.27], 0.2, FUR, [0.3 * s, 0, 1], { to: FUR_SPOT, d: 0.03 }),
  orientedLeaf([0.075 * s, 1.45, 0.338], [0.2 * s, 1.72, 0.285], 0.13, NOSE_LEAF, [0.3 * s, 0, 1], {
    to: SKIN,
    d: 0.02,
  }),
  coneSpan([0.08 * s, 1.43, 0.36], [0.1 * s, 1.52, 0.37], 0.02, SKIN, { seg: 3 }),
  s === 1 && [
    ringPart([0.16, 1.62, 0.3], [0.3, 0, 1], 0.03, 0.009, METAL, { seg: 7 }),
    eulerPart(boxGeo(0.035, 0.045, 0.006), METAL, [0.165, 1.575, 0.31], 0, 0.3, 0.2),
  ],
];

/** Where a wing is held up: shoulder, wrist, four fingers from the front backward, and the flank. */
function wingPoints(s: 1 | -1) {
  // Shoulder and wrist are the origins of the bones kanat and kanatUc too, so a change here moves
  // the joints with the skin. The const assertion keeps each entry a triple that fits Point3.
  return {
    shoulder: [0.14 * s, 1.38, 0.08],
    wrist: [0.62 * s, 1.42, 0.06],
    f1: [1.36 * s, 1.4, 0.1],
    f2: [1.34 * s, 1.36, -0.24],
    f3: [1.12 * s, 1.3, -0.58],
    f4: [0.72 * s, 1.27, -0.68],
    flank: [0.16 * s, 1.26, -0.24],
  } as const;
}

/** The free edge between two fingers hangs back toward the joint that they spread from. */
const scallop = (a: Point3, b: Point3, joint: Point3, depth: number): Point3 =>
  lerpPoint(lerpPoint(a, b, 0.5), joint, depth);

/** On that edge, a share of the way along. */
function edgePoint(a: Point3, b: Point3, joint: Point3, depth: number, f: number): Point3 {
  // The edge is two straight pieces that meet at the scallop, and each takes half of the share: f
  // = 0.35 lies 0.7 of the way from a to the middle. The joint and depth must be those used for
  // the membrane, or the point leaves its edge.
  const middle = scallop(a, b, joint, depth);
  return f < 0.5 ? lerpPoint(a, middle, 2 * f) : lerpPoint(middle, b, 2 * f - 1);
}

/**
 * Raised by 0.012 so that the dot sits on top of the thin membrane and isn't sunk into it.
 */
const light = (pos: Point3, size: number): ShapePart =>
  orb(LIGHT_DOT, addScaled(pos, [0, 0.012, 0]), size, 0, { glow: 1 });

/**
 * The half between body and wrist, which turns with the shoulder bone. It draws the last finger,
 * f4, which is the border it shares with the outer half.
 */
function innerWing(s: 1 | -1): PartList {
  const { shoulder, wrist, f4, flank } = wingPoints(s);
  // The outline goes round in order from wrist to flank, with the shoulder as the point from which
  // the fan spreads. Points out of order would make the triangles cross.
  const edge = [wrist, f4, scallop(f4, flank, shoulder, 0.3), flank];
  return [
    { geo: fanSurface(shoulder, edge), color: INNER_MEMBRANE, paint: membranePaint(1 + s) },
    cylSpan(shoulder, wrist, 0.04, FUR, { r1: 0.03, seg: 5 }),
    orb(FUR, shoulder, 0.05, 0),
    orb(FUR, lerpPoint(shoulder, wrist, 0.18), [0.11, 0.07, 0.09], 1, {
      rot: [0, 0, 0.3 * s],
      paint: furPaint(12 + s),
    }),
    cylSpan(wrist, f4, 0.014, FINGER, { seg: 4 }),
    light(edgePoint(f4, flank, shoulder, 0.3, 0.35), 0.022),
  ];
}

/**
 * The half beyond the wrist, which folds on a bone of its own. Seeds here and in the inner half
 * include the side, so left and right are shaded differently.
 */
function outerWing(s: 1 | -1): PartList {
  const { wrist, f1, f2, f3, f4 } = wingPoints(s);
  // The tear in the left wing: the edge leaves the straight line between f2 and f3 at 0.3, runs
  // far in toward the wrist and comes back at 0.62. The middle point is written for positive x, so
  // it can't serve the right wing.
  const torn: readonly Point3[] = [lerpPoint(f2, f3, 0.3), [0.92, 1.32, -0.34], lerpPoint(f2, f3, 0.62)];
  const gap = s === 1 ? torn : [scallop(f2, f3, wrist, 0.22)];
  // The right wing gets an ordinary scallop where the left has its tear. The depths 0.18, 0.22 and
  // 0.25 come back in the lights below and have to stay equal to them.
  const edge = [f1, scallop(f1, f2, wrist, 0.18), f2, ...gap, f3, scallop(f3, f4, wrist, 0.25), f4];
  // Each finger runs straight to its tip through a halfway point. There is none for f4, since the
  // inner wing has it.
  const finger = (tip: Point3, r0: number, r1: number): PartList =>
    limbChain([wrist, lerpPoint(wrist, tip, 0.5), tip], r0, r1, FINGER, { seg: 4 });
  // The first light differs by side: on the torn wing the edge is straight up to 0.3, so 0.15
  // along that line is still on the skin, while the right wing follows its scallop.
  return [
    { geo: fanSurface(wrist, edge), color: OUTER_MEMBRANE, paint: membranePaint(5 + s) },
    orb(FINGER, wrist, 0.035, 0),
    finger(f1, 0.022, 0.01),
    finger(f2, 0.02, 0.009),
    finger(f3, 0.018, 0.008),
    coneSpan(wrist, [0.66 * s, 1.48, 0.12], 0.018, FANG, { to: SKIN, seg: 3 }),
    [
      s === 1 ? lerpPoint(f2, f3, 0.15) : edgePoint(f2, f3, wrist, 0.22, 0.15),
      edgePoint(f3, f4, wrist, 0.25, 0.4),
      edgePoint(f1, f2, wrist, 0.18, 0.6),
      f3,
    ].map((pos) => light(pos, 0.024)),
    s === 1 && orb(NOSE_LEAF, [0.98, 1.33, -0.38], [0.036, 0.012, 0.03], 0),
  ];
}

/**
 * Three claws share the foot as their root and spread by 0.025 at the tips: x 0.125, 0.15 and
 * 0.175.
 */
function leg(s: 1 | -1): PartList {
  const foot: Point3 = [0.15 * s, 1.1, -0.36];
  return [
    cylSpan([0.1 * s, 1.24, -0.24], foot, 0.025, SKIN, { r1: 0.018, seg: 4 }),
    orb(SKIN, foot, 0.03, 0),
    [-1, 0, 1].map((j) => coneSpan(foot, [s * (0.15 + 0.025 * j), 1.04, -0.33], 0.009, FANG, { seg: 3 })),
  ];
}

/**
 * The skin spans from the hips to the tail and is part of the tail's group, so it swings with the
 * tail and not with the legs.
 */
const tail = (): PartList => [
  limbChain(
    [
      [0, 1.24, -0.28],
      [0, 1.18, -0.42],
      [0, 1.16, -0.56],
    ],
    0.022,
    0.008,
    SKIN,
    { seg: 4 },
  ),
  {
    geo: rowSurface([
      [
        [0.13, 1.24, -0.26],
        [0, 1.26, -0.27],
        [-0.13, 1.24, -0.26],
      ],
      [
        [0.16, 1.12, -0.36],
        [0, 1.15, -0.56],
        [-0.16, 1.12, -0.36],
      ],
    ]),
    color: INNER_MEMBRANE,
    paint: membranePaint(9),
  },
  orb(LIGHT_DOT, [0, 1.16, -0.56], 0.02, 0, { glow: 0.9 }),
];

/**
 * The group names must match the bones below. The parts are scaled and shifted as one, with the
 * same numbers that placed() uses for the bone origins.
 */
const build = (): PartList =>
  placeGroup(
    [
      boneGroup('govde', body()),
      boneGroup('kafa', head()),
      boneGroup('cene', jaw()),
      mirrored((s) => boneGroup(`kulak${sideName(s)}`, ear(s))),
      mirrored((s) => boneGroup(`kanat${sideName(s)}`, innerWing(s))),
      mirrored((s) => boneGroup(`kanatUc${sideName(s)}`, outerWing(s))),
      mirrored((s) => boneGroup(`bacak${sideName(s)}`, leg(s))),
      boneGroup('kuyruk', tail()),
    ],
    [0, 0, 0],
    OFFSET,
    SCALE,
  );

/**
 * The bite lands at 0.5, which is hitAt 0.5 of a duration of 1. There the lunge is at its
 * furthest, the rise is over, and the jaw, widest at 0.44, has just snapped shut.
 */
const DIVE = {
  rise: curve([0, 0], [0.34, 1, 'yavas'], [0.4, 1], [0.5, 0, 'hizli'], [1, 0]),
  lunge: curve([0, 0], [0.38, 0], [0.5, 1, 'hizli'], [0.62, 0.9], [1, 0]),
  jaw: curve([0, 0], [0.3, 0.2], [0.44, 0.8], [0.5, 0, 'hizli'], [0.7, 0.1], [1, 0.06]),
};

/**
 * The scream is at full strength at 0.52, and hitAt agrees: 0.728 of 1.4. The hold starts earlier,
 * so the bat stands still in the air before the sound comes.
 */
const SHRIEK = {
  hold: curve([0, 0], [0.4, 1, 'yavas'], [0.8, 1], [1, 0]),
  scream: curve([0, 0], [0.42, 0], [0.52, 1, 'hizli'], [0.82, 0.9], [1, 0]),
};

/**
 * Goes below zero first, so the body is thrown up by 0.1 of the drop before it falls. It lands at
 * 0.62 and bounces once, to 0.9.
 */
const falls = curve([0, 0], [0.15, -0.1], [0.62, 1, 'hizli'], [0.72, 0.9], [0.8, 1], [1, 1]);

export const magaraYarasasi = defineCreature({
  name: 'Çığlıkçı',
  tier: 'normal',
  desc: 'Kulağı küpeli, kanadı yamalı mağara yarasası. Karanlıkta süzülür, dalıp ısırır; çığlığı taşı bile titretir.',
  color: FUR,
  edge: 0xffb4dc,
  radius: 0.55,
  height: 1.8,
  hp: 240,
  speed: 3.6,
  stride: 1.5,
  dissolveScale: 3.4,
  attacks: [
    { name: 'Dalış Isırığı', duration: 1, hitAt: 0.5, range: 1.4, damage: 9, area: 0.7 },
    { name: 'Çığlık', duration: 1.4, hitAt: 0.728, range: 2.4, damage: 12, area: 2 },
  ],
  death: 1.3,
  bones: [
    ['kok', null, [0, 0, 0]],
    ['govde', 'kok', placed(BODY)],
    ['kafa', 'govde', placed([0, 1.36, 0.26])],
    ['cene', 'kafa', placed([0, 1.29, 0.36])],
    ['kulakSol', 'kafa', placed([0.07, 1.44, 0.33])],
    ['kulakSag', 'kafa', placed([-0.07, 1.44, 0.33])],
    ['kanatSol', 'govde', placed(wingPoints(1).shoulder)],
    ['kanatSag', 'govde', placed(wingPoints(-1).shoulder)],
    ['kanatUcSol', 'kanatSol', placed(wingPoints(1).wrist)],
    ['kanatUcSag', 'kanatSag', placed(wingPoints(-1).wrist)],
    ['bacakSol', 'govde', placed([0.1, 1.24, -0.24])],
    ['bacakSag', 'govde', placed([-0.1, 1.24, -0.24])],
    ['kuyruk', 'govde', placed([0, 1.24, -0.28])],
  ],
  build,
  // Position changes are added to what is there, so the bones have to be at rest before each call.
  // Later branches win: a hit adds to the attack, and death blends or replaces what came before.
  pose(bones, { t, walk, phase, alert, atk, atkKind, hit, dead }) {
    const { govde, kafa } = bones;
    // One clock for wings, body and tail. Movement adds to it through phase, so the wings beat
    // faster while the bat travels.
    const beat = 7.2 * t + 0.6 * phase;
    let lift = 0.12 + 0.62 * (Math.sin(beat) + 0.18 * Math.sin(2 * beat));
    // The tips trail the arms by 0.7 radians, which makes the wing ripple instead of flapping like
    // a board.
    let tipLift = 0.42 * Math.sin(beat - 0.7);
    let sweep = 0;
    // Above zero for about the half of the beat in which the wing goes up, so the tips fold on the
    // way up and spread to press down.
    let fold = 0.35 * Math.max(0, Math.sin(beat + 1.6));
    // It squeaks now and then.
    let open = 0.06 + 2.5 * Math.max(0, Math.sin(1.3 * t) - 0.85) + 0.15 * alert;
    let ears = 0.35 * alert;
    // Opposite in sign to the beat: the body sinks while the wings are high and rises when they
    // push down.
    let bob = -0.07 * Math.sin(beat) + 0.05 * Math.sin(1.1 * t);
    let tuck = 0.25 * walk;
    govde.rotation.set(
      0.18 * walk + 0.05 * Math.cos(beat),
      0.12 * Math.sin(0.7 * t) * (1 - walk),
      0.06 * Math.sin(0.9 * t),
    );
    govde.position.z += 0.04 * Math.sin(0.6 * t);
    kafa.rotation.set(
      -0.15 * walk + 0.06 * Math.sin(1.7 * t) - 0.1 * alert,
      0.3 * Math.sin(0.9 * t) * (1 - alert),
      0.1 * Math.sin(1.2 * t),
    );
    if (atk > 0 && atkKind === 1) {
      const hold = SHRIEK.hold(atk);
      const scream = SHRIEK.scream(atk);
      // Fades from the running beat to a fixed angle. With hold at 1 the beat is gone and the
      // wings stand at 0.05, and as hold falls they return to the beat without a jump.
      lift = lift * (1 - hold) + 0.05 * hold;
      tipLift = tipLift * (1 - hold) - 0.1 * hold;
      fold *= 1 - hold;
      sweep = -0.25 * hold;
      // The shiver is scaled by the scream, so it begins and ends with the sound. It is added,
      // which keeps the sway from above.
      govde.rotation.x += -0.55 * hold + 0.03 * Math.sin(90 * atk) * scream;
      govde.position.y += 0.22 * hold;
      govde.position.z -= 0.18 * hold;
      kafa.rotation.x += 0.45 * hold - 0.15 * scream;
      kafa.rotation.z += 0.06 * Math.sin(80 * atk) * scream;
      ears = 0.7 * hold;
      bob *= 1 - hold;
      open = 0.06 + 0.35 * hold + 0.6 * scream;
    } else if (atk > 0) {
      const rise = DIVE.rise(atk);
      const lunge = DIVE.lunge(atk);
      // What is left of the normal beat. At atk = 0.5 the lunge is 1, so this is 0 and lift is
      // exactly -0.15, wherever the beat happened to be.
      const held = 1 - Math.max(rise, lunge);
      govde.position.y += 0.32 * rise - 0.55 * lunge;
      govde.position.z += 0.75 * lunge - 0.25 * rise;
      govde.rotation.x += 0.75 * lunge - 0.3 * rise;
      kafa.rotation.x -= 0.3 * rise + 0.25 * lunge;
      lift = lift * held + rise - 0.15 * lunge;
      tipLift = tipLift * held + 0.4 * rise;
      // A positive sweep lays the wings back for the dive. The shriek uses a negative one, which
      // brings them forward.
      sweep = 0.85 * lunge;
      fold = fold * (1 - lunge) + 0.7 * lunge;
      tuck += 0.9 * lunge;
      ears = 0.4 * rise - 0.5 * lunge;
      open = 0.06 + DIVE.jaw(atk);
    }
    // Added after the attack, so a blow jolts the bat in mid-dive or mid-shriek without breaking
    // off the motion.
    if (hit > 0) {
      govde.position.z -= 0.25 * hit;
      govde.position.y += 0.12 * hit;
      govde.rotation.z += 0.35 * hitShake(hit, 14);
      govde.rotation.x -= 0.35 * hit;
      lift += 0.6 * hit;
      open += 0.4 * hit;
    }
    if (dead > 0) {
      const fall = falls(dead);
      // Reaches 1 after a third of the death. Until then the wings blend from whatever they were
      // doing, so a bat killed in mid-beat doesn't snap to a new pose.
      const limp = Math.min(1, 3 * dead);
      // The wings trail upward while the body drops and sink once it is down: from 0.6 at fall = 0
      // to -0.25 at fall = 1.
      lift = lift * (1 - limp) + limp * (0.6 - 0.85 * fall);
      tipLift = tipLift * (1 - limp) - 0.22 * limp * fall;
      fold = fold * (1 - limp) + 0.15 * limp * (1 - fall);
      sweep = 0.15 * limp;
      bob *= 1 - limp;
      // The body's origin is at 1.29, so a full fall leaves it at 0.22, low enough to lie on the
      // ground.
      govde.position.y -= 1.07 * fall;
      // Replaces flight, attack and hit angles alike. The roll wobbles on the way down and dies
      // out as fall nears 1.
      govde.rotation.set(0.1 * fall, 0.3 * fall, 0.05 * fall + 0.25 * Math.sin(25 * dead) * (1 - fall));
      kafa.rotation.set(0.25 * fall, 0, -0.7 * fall);
      open = 0.06 + 0.4 * fall;
      ears = -0.6 * fall;
      tuck = 0.6 * fall;
    }
    // Added after the branches because shriek and death scale it down first. Added earlier, it
    // would keep a dead bat bobbing.
    govde.position.y += bob;
    bones.cene.rotation.x = open;
    bones.kulakSol.rotation.set(-0.4 * ears, 0, -0.5 * ears + 0.05 * Math.sin(2.3 * t));
    // The twitch runs 1 radian ahead of the other ear's, so the two don't move in step.
    bones.kulakSag.rotation.set(-0.4 * ears, 0, 0.5 * ears - 0.05 * Math.sin(2.3 * t + 1));
    bones.kanatSol.rotation.set(0, sweep, lift);
    // Mirrors the left wing: turns about y and z change sign, so the same lift raises both sides.
    // The wing tips follow the same rule.
    bones.kanatSag.rotation.set(0, -sweep, -lift);
    bones.kanatUcSol.rotation.set(0, 1.2 * fold, tipLift);
    bones.kanatUcSag.rotation.set(0, -1.2 * fold, -tipLift);
    bones.bacakSol.rotation.set(-tuck, 0, 0.08 * Math.sin(1.5 * t));
    bones.bacakSag.rotation.set(-tuck, 0, -0.08 * Math.sin(1.5 * t + 0.5));
    // Takes up half of the tuck, so the tail curls along with the legs in a dive, and sways with
    // the wing beat.
    bones.kuyruk.rotation.x = -0.5 * tuck + 0.08 * Math.sin(beat);
  },
});
