/*
 * Two cyborg bodies are assembled here from small coloured three.js geometries. The builders
 * chromeSentinel and quantum derive a trim colour from the hero's colour, gather shell, face,
 * limbs and back parts in one flat list, and return it with the hand colours. They share the shell
 * size, the weapon arm, the lashes and the cable tail, and the lash flag picks slimmer arms, other
 * tones and those last two extras. Details sit at angles on the egg surface, or are built around
 * the origin and then moved as a group. Vertex colours are rewritten after coloredMesh has made
 * them, so that order matters.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { clamp } from '../../../core/math';
import { EGG_OFF_HAND } from '../heroes/body';
import { cyborgTrim, metalFist } from '../heroes/cyborg';
import { alongX, at, eggBox, eggFoot, eggPoint, eggShell, eggSpot, facingX, shellZone } from '../heroes/egg';
import {
  arcTorus,
  type BodyBuild,
  type BodyBuilder,
  EGG_BODY,
  extrudedProfile,
  LIMB_HANDS,
  LIMB_WEAPON_ARM,
  openCylinderPrim,
  ultraGlow,
} from '../heroes/parts';
import { roundedPlate, steelShade } from '../heroes/surfaces';
import {
  boxPrim,
  coloredMesh,
  cylinderPrim,
  hexMix,
  hexScale,
  layBetween,
  lerpPoint,
  linearColor,
  type PartColor,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  tagLimb,
  tubeBetween,
} from '../kit';
import { FLAT } from './kit';

/** The cyborg as a sentinel in polished chrome, and as a thing of light inside a purple shell. */

const IRON = 0x464e58;
const DARK = 0x2a3038;
const RADIUS = 0.6;
/**
 * Shell, visor bands and crest share this vertical stretch. With RADIUS 0.6 the shell reaches
 * 0.726 above and below its centre; a different factor for one of them would make the bands cut
 * into the shell or float off it.
 */
const STRETCH = 1.21;
const onShell: Placement = { y: EGG_BODY.y, sy: STRETCH, sx: 1, sz: 1 };

/**
 * Covers the polar angles from the top down to a right angle, so the rim lies at y 0 before
 * placement and pads and lamps can be stacked upward from there.
 */
const dome = (radius: number, segments: readonly [number, number]): BufferGeometry =>
  shellZone(radius, segments, [0, RIGHT_ANGLE]);
/**
 * Balls under 0.08 get 5 by 3 segments instead of 6 by 4, which saves faces where they would
 * hardly show.
 */
const ball = (r: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(r < 0.08 ? spherePrim(r, 5, 3) : spherePrim(r, 6, 4), color, place);
const ring = (r: number, tube: number, steps: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(new TorusGeometry(r, tube, 3, steps), color, place);

/** A band across the face; polar angles are measured from the top. */
const visorBand = (radius: number, half: number, color: PartColor, span: number, middle = 1.29, rows = 2) =>
  eggShell(radius, [14, rows], color, [middle - half, middle + half], [-span, span], STRETCH);

/**
 * Makes two lashes for one eye. The sign of `around` mirrors them, so they fan outward on both
 * sides: for up 0.3 and around 0.36 they land at about 0.507 and 0.454, then 0.483 and 0.522, the
 * outer one lower and tilted more.
 */
const lashes = (up: number, around: number, offset: number, color: number): Parts => {
  const side = Math.sign(around);
  return [0.55, 0.95].map((k) =>
    eggBox(
      [0.014, 0.06, 0.022],
      color,
      [up + 0.24 - 0.06 * k, around + 0.17 * k * side, offset],
      side * (0.4 + 0.6 * k),
    ),
  );
};

/**
 * Builds the weapon arm as two tubes that meet in an elbow ball, which hides the seam. With lash
 * the tubes shrink to 85 percent and shoulder and elbow move inward, but the wrist stays put, so
 * the hand position does not depend on the flag. The fist gets its own limb tag, apart from the
 * arm.
 */
function cyborgArm(color: PartColor, upper: PartColor, cuff: PartColor, lash: boolean, chrome = true): Parts {
  const a = lash ? 0.85 : 1;
  const shoulder: Point3 = [-0.04, 0.92, lash ? 0.57 : 0.6];
  const elbow: Point3 = [-0.02, 0.66, lash ? 0.7 : 0.76];
  const wrist: Point3 = [0.16, 0.52, 0.56];
  const joint = ball(0.095 * a, color, at(elbow));
  const fore = tubeBetween(elbow, wrist, 0.11 * a, 0.09 * a, color, 7);
  // The cuff is laid along the stretch from 64 percent of the forearm to the wrist. Its radius of
  // 0.098 exceeds the 0.09 that the forearm has at the wrist, so it shows around the tube.
  const band = layBetween(openCylinderPrim(0.098 * a, 0.098 * a, 0.045, 8), lerpPoint(elbow, wrist, 0.64), wrist);
  const fist = placeParts(metalFist(color), { x: 0.24, y: 0.5, z: 0.5, ry: 0.2, rz: -0.25, s: lash ? 0.88 : 1 });
  return [
    ...tagLimb(LIMB_WEAPON_ARM, [
      tubeBetween(shoulder, elbow, 0.085 * a, 0.072 * a, upper, 6),
      chrome ? steelShade(joint, elbow[1] - 0.1, elbow[1] + 0.1) : joint,
      chrome ? steelShade(fore, 0.45, 0.75) : fore,
      coloredMesh(band, cuff),
    ]),
    ...tagLimb(LIMB_HANDS, fist),
  ];
}

function cableTail(socket: PartColor, cable: number, bead: PartColor): Parts {
  const plug = coloredMesh(cylinderPrim(0.075, 0.06, 0.08, 6), socket, { x: -0.57, y: 1, z: 0.16, rz: 1.2 });
  // The offset d is multiplied by 1.5 at the bend and by 2 at the end, so the cables spread as
  // they fall: for d 0.07, z runs from 0.23 over 0.295 to 0.36. Both tubes of a cable use radius
  // 0.032 at the bend and therefore join without a step.
  const cables = [0, 0.07, -0.07].flatMap((d, k) => {
    const color = k === 1 ? hexScale(cable, 0.8) : cable;
    const bend: Point3 = [-0.62, 0.9 - 0.03 * k, 0.19 + 1.5 * d];
    const end: Point3 = [-0.64, 0.6 + 0.05 * k, 0.22 + 2 * d];
    return [
      tubeBetween([-0.6, 0.99, 0.16 + d], bend, 0.035, 0.032, color, 4),
      tubeBetween(bend, end, 0.032, 0.026, color, 4),
      ball(0.04, bead, { x: end[0], y: end[1] - 0.02, z: end[2] }),
    ];
  });
  return [plug, ...cables];
}

// Chrome

const SENTINEL = 0x3aa0ff;
const EYE = 0xe8f8ff;

/** Its twelve points stand around a small disc on the chest. */
const STAR = Array.from({ length: 12 }, (_, k) => {
  // Radii alternate between 0.085 and 0.045, which gives six spikes. Point 0 stands straight up at
  // 0.085; point 1 is 30 degrees further, at about -0.023 and 0.039. The outline runs around in
  // one direction, as an extruded profile needs.
  const [a, r] = [(k / 12) * 2 * Math.PI, k % 2 ? 0.045 : 0.085];
  return [-r * Math.sin(a), r * Math.cos(a)] as const;
});

/**
 * Stacks pad, socket, lamp and trim strip around the origin, then moves the whole group to the
 * shoulder, so the layers keep their distances when the pad is tilted or shrunk. The sign of s
 * mirrors spot and tilt, and also picks the lamp colour: red for negative s, blue otherwise.
 */
function shoulderLamp(s: number, chrome: number, trim: number, lash: boolean): Parts {
  const { x = 0, y = 0, z = 0 } = eggSpot(0.25, 1.3 * s, 0);
  const lamp = ultraGlow(s < 0 ? 0xff5a4a : SENTINEL, 1.9);
  const parts = [
    coloredMesh(dome(0.2, [8, 2]), chrome, { sx: 1, sy: 0.55, sz: 1 }),
    coloredMesh(boxPrim(0.16, 0.07, 0.22), trim, { y: 0.1 }),
    coloredMesh(dome(0.075, [6, 2]), lamp, { y: 0.13, sx: 1, sy: 1, sz: 1.3 }),
    coloredMesh(boxPrim(0.04, 0.02, 0.24), hexScale(trim, 0.7), { x: 0.08, y: 0.075 }),
  ];
  return placeParts(parts, { x: x - 0.03, y: y + 0.1, z, rx: 0.6 * s, s: lash ? 0.85 : 1 });
}

/**
 * The dark frame is 0.04 larger than the pane in height and width and set slightly back, so it
 * shows as a rim 0.02 wide. Both stripes are 0.034 thick against 0.03 for the pane; the extra
 * 0.002 on either face keeps the surfaces from flickering through each other.
 */
function riotShield(trim: number): Parts {
  const parts = [
    coloredMesh(boxPrim(0.03, 0.46, 0.32), 0x9ad2ff),
    coloredMesh(boxPrim(0.02, 0.5, 0.36), DARK, { x: -0.012 }),
    coloredMesh(boxPrim(0.034, 0.07, 0.32), trim, { y: 0.1 }),
    coloredMesh(boxPrim(0.034, 0.025, 0.32), 0xffffff, { y: -0.1 }),
  ];
  return tagLimb(LIMB_WEAPON_ARM, placeParts(parts, { x: 0.3, y: 0.56, z: -0.66, ry: 0.45, rz: -0.08 }));
}

/**
 * The bands lie at growing radii, 0.614, 0.626 and 0.632, over a shell of 0.6, so a later one
 * covers an earlier one. The dark band spans polar angles 1.09 to 1.49 and the glowing one 1.16 to
 * 1.42, which leaves a dark border; the chrome strip at 1.09 covers the upper edge.
 */
function sentinelFace(chrome: number, visor: PartColor, lash: boolean): Parts {
  const light = ultraGlow(EYE, 1.6);
  return [
    visorBand(0.614, 0.2, DARK, 1.5),
    visorBand(0.626, 0.13, visor, 1.42),
    visorBand(0.632, 0.035, chrome, 1.5, 1.09, 1),
    ...SIDES.flatMap((s) => [
      ball(0.075, light, { ...eggSpot(0.3, 0.36 * s, 0.05), sx: 0.25, sy: 0.55, sz: 1.5 }),
      ...(lash ? lashes(0.3, 0.36 * s, 0.05, 0x1a2a3a) : []),
    ]),
    roundedPlate(0.04, 0.13, 0.24, 0.012, IRON, eggSpot(0, 0, 0.005)),
    ...[-0.06, 0, 0.06].map((up) => eggBox([0.02, 0.016, 0.17], 0x101418, [up, 0, 0.025])),
    ...SIDES.flatMap((s) => [
      coloredMesh(alongX(cylinderPrim(0.11, 0.11, 0.05, 8)), DARK, eggSpot(0.28, 1.5 * s, 0.01)),
      ball(0.04, visor, { ...eggSpot(0.28, 1.5 * s, 0.04), sx: 0.4 }),
    ]),
  ];
}

/**
 * Here x points away from the body: the plate ends at 0.09, where the trim strip is half sunk into
 * it, and the light tubes stand out beyond. The placement at angle pi then carries the finished
 * group to the back.
 */
function backPack(trim: number, light: PartColor): Parts {
  const parts = [
    roundedPlate(0.14, 0.42, 0.36, 0.03, IRON, { x: 0.02 }),
    coloredMesh(boxPrim(0.02, 0.3, 0.05), trim, { x: 0.09 }),
    ...SIDES.map((s) => coloredMesh(cylinderPrim(0.036, 0.036, 0.34, 5), light, { x: 0.12, z: 0.11 * s })),
  ];
  return placeParts(parts, eggSpot(-0.05, Math.PI, 0.02));
}

function chromeSentinel(color: number, lash = false): BodyBuild {
  const chrome = lash ? 0xeef2f6 : 0xd2dae4;
  const trim = cyborgTrim(color);
  const visor = ultraGlow(lash ? 0x58c8ff : SENTINEL, 1.5);
  // A torus arc starts at +x and runs counterclockwise. Turning this one of 0.82 pi by 0.09 pi
  // centres it on the top, from 0.09 pi to 0.91 pi, so the crest ends equally high at front and
  // back.
  const crest = new TorusGeometry(0.61, 0.042, 3, 10, 0.82 * Math.PI).rotateZ(RIGHT_ANGLE - 0.41 * Math.PI);
  // The antenna's foot is taken from the egg surface and its tip is counted from that foot. Rod
  // and end ball both use `tip`, so they stay together if the foot moves.
  const [x, y, z] = eggPoint(1, 1.4, -0.02);
  const tip: Point3 = [x - 0.04, y + 0.28, z + 0.05];
  const p = [
    steelShade(coloredMesh(spherePrim(RADIUS, 14, 10), chrome, onShell), 0.05, 1.5, 0.45),
    coloredMesh(crest, trim, { y: EGG_BODY.y, sx: 1, sy: STRETCH, sz: 1.4 }),
    ring(0.585, 0.035, 14, IRON, { y: 0.4, ...FLAT }),
    roundedPlate(0.05, 0.1, 0.16, 0.015, hexScale(chrome, 0.85), { x: 0.585, y: 0.4 }),
    ...sentinelFace(chrome, visor, lash),
    coloredMesh(facingX(extrudedProfile(STAR, 0.012, 0xffffff)), 0xffd860, eggSpot(-0.22, -0.42, 0.012)),
    coloredMesh(alongX(cylinderPrim(0.035, 0.035, 0.01, 6)), trim, eggSpot(-0.22, -0.42, 0.024)),
    ...SIDES.flatMap((s) => shoulderLamp(s, chrome, trim, lash)),
    ...cyborgArm(chrome, IRON, visor, lash),
    ...tagLimb(LIMB_HANDS, [steelShade(ball(0.12, chrome, at(EGG_OFF_HAND)), 0.5, 0.74)]),
    ...riotShield(trim),
    ...SIDES.map((s) => steelShade(eggFoot(s, chrome), 0, 0.16)),
    ...backPack(trim, visor),
    tubeBetween([x, y, z], tip, 0.03, 0.02, IRON, 5),
    ball(0.055, visor, { x: tip[0], y: tip[1] + 0.02, z: tip[2] }),
    ...(lash ? cableTail(trim, 0x3a4450, visor) : []),
  ];
  return { p, hands: { c: chrome, s: IRON } };
}

// Quantum

const CORE = 0xffffff;
const GLOW_A = 0x6ae8ff;
const GLOW_B = 0xff7ae8;
const PLATE = 0x1c0c38;

/** From one colour over a second to a third, with facets of slightly different light. */
function tripleGradient(part: BufferGeometry, y0: number, y1: number, tones: readonly [number, number, number]) {
  const [low, middle, high] = tones;
  // The heights read here already include the placement, so the part must have been through
  // coloredMesh with its final scale. That call also supplies the colour attribute that is
  // overwritten below.
  const position = part.getAttribute('position');
  const colors = part.getAttribute('color');
  for (let i = 0; i < position.count; i++) {
    // For a range of 0.08 to 1.5, height 0.435 gives t 0.25, halfway from low to middle, and 0.79
    // gives the pure middle tone. Heights outside the range keep the end tones. y0 and y1 must
    // differ, or the division fails.
    const t = clamp((position.getY(i) - y0) / (y1 - y0), 0, 1);
    const tone = t < 0.5 ? hexMix(low, middle, 2 * t) : hexMix(middle, high, 2 * t - 1);
    // Three successive vertices count as one triangle and share a factor; the factors 0.9, 1.0 and
    // 1.1 repeat from triangle to triangle.
    const facet = 0.9 + 0.1 * (Math.floor(i / 3) % 3);
    const [r, g, b] = linearColor(tone);
    colors.setXYZ(i, r * facet, g * facet, b * facet);
  }
  return part;
}

/**
 * One open ring of light. The arc is in radians and starts at the tail; `place` tilts the ring out
 * of the level plane, and `segments` falls back to 20.
 */
interface Orbit {
  readonly radius: number;
  readonly tube: number;
  readonly head: number;
  readonly tail: number;
  readonly arc: number;
  readonly place: Placement;
  readonly segments?: number;
}

/** A streak of light around the body, brightest where it ends. */
function energyRing({ radius, tube, head, tail, arc, place, segments = 20 }: Orbit): Parts {
  const streak = coloredMesh(new TorusGeometry(radius, tube, 3, segments, arc), tail);
  // Inside this function `at` is the position attribute and hides the imported helper of that
  // name.
  const at = streak.getAttribute('position');
  const colors = streak.getAttribute('color');
  const [from, to] = [linearColor(tail), linearColor(ultraGlow(head, 1.8))];
  for (let i = 0; i < at.count; i++) {
    // atan2 returns negative angles for the lower half, while the arcs are longer than half a
    // turn. The shift maps -90 degrees to 270, so the angle grows steadily from tail to head.
    const angle = (Math.atan2(at.getY(i), at.getX(i)) + 2 * Math.PI) % (2 * Math.PI);
    // The exponent holds the tail colour longer: halfway along the arc t is about 0.33 instead of
    // 0.5.
    const t = clamp(angle / arc, 0, 1) ** 1.6;
    const mix = (k: 0 | 1 | 2): number => from[k] + (to[k] - from[k]) * t;
    colors.setXYZ(i, mix(0), mix(1), mix(2));
  }
  // The head ball is set at the arc's end in the ring's own plane, before placement, so it follows
  // the streak through the same turns.
  const end = { x: radius * Math.cos(arc), y: radius * Math.sin(arc) };
  // The torus is built upright, and a quarter turn lays it around the body. The sum for rx must
  // come after the spread of `place`, which would otherwise replace it with the bare tilt.
  return placeParts([streak, ball(2.6 * tube, ultraGlow(CORE, 1.8), end)], {
    ...place,
    rx: RIGHT_ANGLE + (place.rx ?? 0),
  });
}

/**
 * All radii exceed the shell's 0.6. The arcs leave gaps of 72, 90 and 126 degrees, and different
 * ry values keep these gaps from lining up.
 */
const ORBITS: readonly Orbit[] = [
  {
    radius: 0.82,
    tube: 0.024,
    head: GLOW_A,
    tail: 0x7a62c8,
    arc: 1.6 * Math.PI,
    place: { y: 0.78, rx: 0.42, ry: 0.2 },
  },
  {
    radius: 0.86,
    tube: 0.024,
    head: GLOW_B,
    tail: 0x9a5ab8,
    arc: 1.5 * Math.PI,
    place: { y: 0.86, rx: -0.38, ry: 1.3, rz: -0.25 },
  },
  {
    radius: 0.72,
    tube: 0.018,
    head: 0xb88aff,
    tail: 0x7a6ad8,
    arc: 1.3 * Math.PI,
    segments: 16,
    place: { y: 1.18, rx: 0.15, ry: 2.4 },
  },
];

const energyCrystal = (size: number, color: PartColor, place: Placement): BufferGeometry =>
  coloredMesh(new OctahedronGeometry(size), color, place);

/**
 * The setting lies on the shell while the crystal floats 0.17 outside it. The two rings take just
 * the position from the crystal's spot, not its rotation, so their own angles make them cross
 * around it.
 */
function chestCore(trim: number, a: PartColor, b: PartColor): Parts {
  const spot = eggSpot(-0.2, 0.05, 0.17);
  const { x = 0, y = 0, z = 0 } = spot;
  return [
    coloredMesh(facingX(new TorusGeometry(0.08, 0.03, 3, 8)), trim, eggSpot(-0.2, 0.05, 0)),
    coloredMesh(alongX(cylinderPrim(0.06, 0.06, 0.01, 6)), PLATE, eggSpot(-0.2, 0.05, 0.01)),
    energyCrystal(0.075, ultraGlow(CORE, 1.9), { ...spot, sx: 1, sy: 1.3, sz: 1 }),
    ring(0.13, 0.011, 12, a, { x, y, z, rx: 1.1, ry: 0.4 }),
    ring(0.12, 0.011, 12, b, { x, y, z, rx: -0.5, ry: -0.9 }),
  ];
}

function quantum(color: number, lash = false): BodyBuild {
  const trim = cyborgTrim(color);
  const tones = lash ? ([0x4a1470, 0xb05ad8, 0xfadcff] as const) : ([0x2c1464, 0x7a4ad0, 0xd8c8ff] as const);
  const [low, middle, high] = tones;
  const [a, b] = [ultraGlow(GLOW_A, 1.8), ultraGlow(GLOW_B, 1.7)];
  // The pad's gradient ends at 0.18, which is its height: 0.25 times 0.72. Middle is given twice,
  // so the lower half stays even and the upper half brightens. The trim dome is slightly larger
  // but squeezed to 0.55 in z, and so shows as a strap across the pad.
  const pad = [
    tripleGradient(coloredMesh(dome(0.25, [8, 2]), middle, { sx: 1, sy: 0.72, sz: 1 }), 0, 0.18, [
      middle,
      middle,
      high,
    ]),
    coloredMesh(dome(0.262, [8, 2]), trim, { sx: 1, sy: 0.74, sz: 0.55 }),
    ring(0.25, 0.022, 10, a, FLAT),
  ];
  const eyes = SIDES.flatMap((s) => [
    ball(0.09, a, { ...eggSpot(0.3, 0.34 * s, 0.035), sx: 0.25, sy: 0.85, sz: 1.15 }),
    ball(0.04, ultraGlow(CORE, 1.6), { ...eggSpot(0.32, 0.32 * s, 0.06), sx: 0.4 }),
    ...(lash ? lashes(0.32, 0.36 * s, 0.05, 0x1a0830) : []),
  ]);
  // Three crystals hover behind the back. The one with k 0 hangs higher and has its own violet
  // light; the outer two lean in opposite directions through the sign of k.
  const behind = [-1, 0, 1].map((k) => {
    const light = k ? a : ultraGlow(0xc8a0ff, 1.6);
    return energyCrystal(0.08, light, {
      x: -0.78,
      y: k ? 0.94 : 1.08,
      z: 0.32 * k,
      sx: 0.5,
      sy: 2.6,
      sz: 1,
      rx: 0.6 * k,
      rz: 0.35,
    });
  });
  const p = [
    tripleGradient(coloredMesh(spherePrim(RADIUS, 12, 9), middle, onShell), 0.08, 1.5, tones),
    visorBand(0.618, 0.17, PLATE, 1.35),
    visorBand(0.628, 0.025, b, 1.38, 1.1, 1),
    ...eyes,
    arcTorus(0.075, 0.016, GLOW_B, eggSpot(0.03, 0, 0.006), true, 0.7 * Math.PI),
    ...ORBITS.flatMap(energyRing),
    ...chestCore(trim, a, b),
    ...placeParts(pad, { x: -0.03, y: lash ? 1 : 1.03, z: lash ? 0.5 : 0.52, rx: 0.55, s: lash ? 0.82 : 1 }),
    ...cyborgArm(lash ? 0x9a5ad0 : 0x7a44c8, hexScale(low, 0.9), a, lash),
    ...tagLimb(LIMB_HANDS, [ball(0.12, high, at(EGG_OFF_HAND))]),
    ...SIDES.map((s) => eggFoot(s, low)),
    energyCrystal(0.09, b, { x: -0.05, y: 1.72, z: 0.04, sx: 1, sy: 2, sz: 1, rz: 0.15 }),
    ...behind,
    ...(lash ? cableTail(trim, 0x3a2a5a, b) : []),
  ];
  return { p, hands: { c: high, s: hexScale(low, 0.9) } };
}

/**
 * The keys are looked up as plain strings, so a misspelt one yields undefined at run time and not
 * a compile error here.
 */
export const CYBORG_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'cyborg.chrome': chromeSentinel,
  'cyborg.quantum': quantum,
};
