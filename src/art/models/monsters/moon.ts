/*
 * Builds its monsters from fixed solids plus limbs, ribs, rags and shards placed by formula. The
 * index or angle from `LEGS`, `around` or a list of x values drives position, lean and colour,
 * with no random numbers, so the same colours give the same shape each time. Limbs of several rods
 * share their joint points, and the radius at a joint is repeated on both sides of it. Sizes here
 * are those before `build` scales the moonhorror by 0.85.
 */
import { type Point3, RIGHT_ANGLE, rodBetween } from '../kit';
import { around, ball, block, bothSides, crystal, drum, hoop, type MonsterBody, spike } from './shapes';

/** What comes down when the moon is red. */

const LEGS = [0, 1, 2, 3] as const;

/**
 * Eight legs arch from hip up to knee and down to foot, with a small ball over each knee to hide
 * the joint of the two rods.
 */
const mooncrawler: MonsterBody = (color, dark) => [
  ...bothSides((s) =>
    LEGS.flatMap((k) => {
      // Hips run back from 0.42 to -0.42 in four even steps.
      const hip = 0.42 - 0.28 * k;
      // The sine varies how far the knees stand out: about 0.95, 1.18, 1.12 and 0.84 from front to
      // back.
      const reach = 0.95 + 0.25 * Math.sin(1.2 * k);
      // The shift along x shrinks with k and then turns negative, so front legs stretch ahead and
      // hind legs trail: the knees lie at x 0.77, 0.27, -0.23 and -0.73.
      const knee: Point3 = [hip + 0.35 - 0.22 * k, 1.3, s * reach];
      // The feet spread further the same way, from x 1.02 to -1.08, and stand 0.7 further out than
      // the knees.
      const foot: Point3 = [hip + 0.6 - 0.42 * k, 0.02, s * (reach + 0.7)];
      return [
        rodBetween([hip, 0.8, 0.3 * s], knee, 0.08, dark, 0.06),
        rodBetween(knee, foot, 0.06, 0x1a0408, 0.025),
        ball(0.08, 6, 4, color, { x: knee[0], y: knee[1], z: knee[2] }),
      ];
    }),
  ),
  ball(0.85, 14, 10, color, { x: -0.75, y: 1, sx: 1.15, sy: 0.85 }),
  hoop(0.38, 0.07, 6, 14, 0xf0c8c0, { x: -0.8, y: 1.62, rx: -RIGHT_ANGLE, rz: 0.4 }, 1.15 * Math.PI),
  ball(0.5, 12, 8, dark, { x: 0.3, y: 0.85, sx: 1.1, sy: 0.75 }),
  ball(0.3, 10, 7, color, { x: 0.72, y: 0.9, sy: 0.85 }),
  ...bothSides((s) => [
    spike(0.08, 0.35, 5, 0x1a0408, { x: -1.15, y: 1.55, z: 0.32 * s, rz: 0.5 }),
    spike(0.07, 0.38, 5, 0xf0c8c0, { x: 0.95, y: 0.62, z: 0.1 * s, rz: 0.85 * Math.PI }),
    ball(0.075, 6, 5, 0xff2a2a, { x: 0.98, y: 1, z: 0.1 * s }),
    ball(0.05, 6, 5, 0xff2a2a, { x: 0.92, y: 1.12, z: 0.17 * s }),
    ball(0.05, 6, 5, 0xff2a2a, { x: 0.94, y: 0.9, z: 0.2 * s }),
  ]),
];

const moonwraith: MonsterBody = (color, dark) => [
  // The torn hem hangs in strips of uneven length.
  ...around(11, (a, k) => {
    // The remainder runs 0, 2, 4, 1, 3 and repeats, which gives lengths 0.55, 0.73, 0.9, 0.64 and
    // 0.81: uneven, yet fixed.
    const length = 0.55 + 0.35 * (((7 * k) % 5) / 4);
    // A spike is placed by its middle, so a longer strip must sit lower. With 0.45 of the length
    // taken off, the upper ends stay near 0.38 and the difference shows below.
    const at = { x: 0.5 * Math.cos(a), y: 0.35 - 0.45 * length, z: 0.5 * Math.sin(a) };
    // Half a turn about z points the spike down; the rest is a lean of at most 0.35 that changes
    // around the circle.
    const flare = { rz: Math.PI - 0.35 * Math.cos(a), rx: 0.35 * Math.sin(a) };
    return spike(0.14, length, 4, k % 2 === 0 ? color : dark, { ...at, ...flare });
  }),
  spike(0.62, 2.3, 12, color, { y: 1.35, sz: 0.85 }),
  drum(0.38, 0.55, 0.6, 10, dark, { y: 0.55, sz: 0.85 }),
  hoop(0.38, 0.06, 5, 16, 0x5a0814, { y: 2.05, rx: RIGHT_ANGLE }),
  ball(0.5, 12, 9, color, { x: 0.12, y: 2.62, sx: 1.2, rz: -0.25 }),
  spike(0.32, 0.75, 8, color, { x: -0.38, y: 2.92, rz: 1.05 }),
  ball(0.36, 10, 8, 0x14040a, { x: 0.58, y: 2.52, sx: 0.55, sy: 0.95 }),
  ...bothSides((s) => [
    ball(0.07, 6, 5, 0xff3030, { x: 0.74, y: 2.58, z: 0.12 * s, sy: 0.7 }),
    rodBetween([0.15, 2.05, 0.38 * s], [0.7, 1.75, 0.62 * s], 0.15, color, 0.12),
    rodBetween([0.7, 1.75, 0.62 * s], [1.25, 1.55, 0.5 * s], 0.12, dark, 0.08),
    ...[-1, 0, 1].map((j) =>
      spike(0.035, 0.5, 4, 0xe8d8d0, { x: 1.5, y: 1.52 + 0.07 * j, z: 0.5 * s + 0.08 * j, rz: -RIGHT_ANGLE - 0.2 }),
    ),
  ]),
];

/**
 * These three colours belong to the moonhorror and don't follow the colour it is given.
 */
const BONE = 0xf2d6c8;
const HIDE = 0x2a1014;
const GLOW = 0xff3a20;

const moonhorror: MonsterBody = (color, dark) => [
  ball(1, 14, 10, color, { y: 1.55, sx: 0.95, sy: 0.9, sz: 1.05 }),
  ball(0.65, 12, 9, color, { x: 0.35, y: 2.15, sx: 0.9 }),
  // Ribs that grew out through its back, and a spine of thorns.
  ...[-0.2, -0.5, -0.76].flatMap((x) => {
    // The body's relative height at this x, from its half length of 0.95: about 0.98, 0.85 and 0.6
    // toward the tail.
    const k = Math.sqrt(1 - (x / 0.95) ** 2);
    // Same centre as the body, with scales just above its 1.05 and 0.9, so the ribs lie on the
    // skin and don't sink into it.
    const rib = { x, y: 1.55, ry: RIGHT_ANGLE, sx: 1.06, sy: 0.92 };
    // The thorn sits 0.1 above the top of its rib, about 2.2 for the last, and leans further back
    // the nearer it is to the tail.
    return [
      hoop(k, 0.08, 5, 14, BONE, rib, Math.PI),
      spike(0.13, 0.5, 5, BONE, { x: x - 0.1, y: 1.65 + 0.92 * k, rz: 0.5 - 0.5 * x }),
    ];
  }),
  ...bothSides((s) => [
    drum(0.28, 0.34, 0.9, 8, dark, { x: -0.2, y: 0.45, z: 0.45 * s }),
    block([0.6, 0.2, 0.45], HIDE, { x: -0.05, y: 0.1, z: 0.45 * s }),
    rodBetween([0.25, 2.2, 0.95 * s], [0.75, 1.1, 1.15 * s], 0.27, color, 0.22),
    rodBetween([0.75, 1.1, 1.15 * s], [0.95, 0.2, 1.05 * s], 0.22, dark, 0.2),
    ...[-1, 0, 1].map((j) =>
      spike(0.06, 0.32, 5, BONE, { x: 1.15, y: 0.12, z: 1.05 * s + 0.12 * j, rz: -RIGHT_ANGLE + 0.3 }),
    ),
    rodBetween([0.72, 2.55, 0.25 * s], [0.6, 3, 0.52 * s], 0.16, HIDE, 0.1),
    rodBetween([0.6, 3, 0.52 * s], [0.9, 3.42, 0.6 * s], 0.1, BONE, 0.01),
    ball(0.08, 6, 5, GLOW, { x: 1.17, y: 2.42, z: 0.13 * s }),
  ]),
  ball(0.4, 10, 8, dark, { x: 0.82, y: 2.35, sy: 0.9 }),
  block([0.18, 0.12, 0.5], HIDE, { x: 1.12, y: 2.18 }),
  block([0.04, 0.42, 0.06], GLOW, { x: 0.75, y: 1.5, z: 0.35, rx: 0.5 }),
  block([0.04, 0.42, 0.06], GLOW, { x: 0.85, y: 1.75, z: -0.25, rx: -0.4 }),
  block([0.04, 0.42, 0.06], GLOW, { x: 0.6, y: 1.2, z: -0.5, rx: 0.2 }),
  block([0.04, 0.42, 0.06], GLOW, { x: 0.95, y: 2, z: 0.05, rx: 0.9 }),
];

/**
 * The eye is nested balls whose fronts reach x 0.8, 0.84, 0.89 and 0.91. Each must stand ahead of
 * the one before, or the iris or pupil disappears inside.
 */
const moonseer: MonsterBody = (color, dark) => [
  ball(0.8, 16, 12, dark, { y: 1.2 }),
  ball(0.6, 14, 10, 0xf4d0c8, { x: 0.42, y: 1.2, sx: 0.7 }),
  ball(0.36, 12, 9, 0xff2a30, { x: 0.71, y: 1.2, sx: 0.5 }),
  ball(0.2, 8, 6, 0x0e0204, { x: 0.85, y: 1.2, sx: 0.3, sy: 1.25, sz: 0.35 }),
  hoop(0.68, 0.12, 8, 20, color, { x: 0.3, y: 1.2, ry: RIGHT_ANGLE }),
  ...around(6, (a) => {
    // The added 1 puts z out of step with y, which makes the ring of shards a slanted oval around
    // the eye.
    const at = { x: -0.1 + 0.25 * Math.cos(a), y: 1.2 + 1.15 * Math.sin(a), z: 1.05 * Math.cos(a + 1) };
    return crystal(0.17, 0xd02040, { ...at, sy: 2.2, rz: a });
  }),
  ...around(5, (a, k) => {
    // The strands' middles lie at 0.35, so their upper ends are hidden in the ball, whose
    // underside is at 0.4.
    const at = { x: -0.15 + 0.3 * Math.cos(a), y: 0.35, z: 0.3 * Math.sin(a) };
    const hang = { rz: Math.PI + 0.3 * Math.cos(a), rx: 0.3 * Math.sin(a) };
    return spike(0.1, 0.9, 5, k % 2 === 0 ? dark : color, { ...at, ...hang });
  }),
];

/**
 * Spread last into the map of bodies, so a key shared with another group would resolve to the one
 * here.
 */
export const MOON = { mooncrawler, moonwraith, moonhorror, moonseer };
