/*
 * Assembles a whole tower from its level, as a list of coloured geometries around the y axis. The
 * level fixes the height of the deck, and from it follow the radii, the shaft's slope and the
 * places of everything hung on the wall. towerGeometry picks the wooden or the stone tower;
 * stoneTowerParts then adds a gallery, battlements, a side turret, banners and windows as the
 * level allows. Angles start at +x, the door's side, and turn toward +z. towerRoofPoint repeats
 * the same height and turret sums, so both must change together.
 */
import { type BufferAttribute, type BufferGeometry, CylinderGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts } from '../kit';
import { weaponRack } from './arms';
import { GOLD_COLOR, jitterColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { arrowSlit, doorParts } from './kit/openings';
import { pyramidRoof } from './kit/roofs';
import { cylinderAt, halfDisc } from './kit/solids';
import { signBoard, stepParts, wallLamp } from './kit/walls';
import { pennantPole } from './props';
import {
  TOWER_APRON,
  TOWER_BANNER_A,
  TOWER_BANNER_B,
  TOWER_DARK_LOG,
  TOWER_HOARD_ROOF,
  TOWER_LIGHT_STONE,
  TOWER_MERLON_CAP,
  TOWER_SHAFT,
  TOWER_SILL,
  TOWER_SOCLE,
  TOWER_STONE,
  TOWER_TURRET_ROOF,
} from './towercolors';
import {
  alarmBell,
  arrowBucket,
  barBetween,
  deckDisc,
  deckStores,
  ringRoof,
  ringSet,
  spyglass,
  towerBannerPole,
} from './towerdeck';
import { watchtowerParts, watchtowerRidge } from './watchtower';

/** A lookout of wood at first, from level 3 a round tower of stone. Its door faces +x. */

const { COBBLE, FIELD, LOG, PLANK, SLATE, STONE, TILE } = DETAIL_MAT;

/** Height of the platform by level; from the fourth on, a long banner has room above the door. */
const DECK_HEIGHTS = [2.3, 2.5, 3.35, 3.85, 4.15, 4.3, 4.45, 4.6, 4.75, 4.9] as const;
/**
 * Levels are held between 1 and 10, so 0 gives 2.3 and 12 gives 4.9. A fractional level matches no
 * entry and falls back to 4.9.
 */
const deckHeight = (level: number): number => DECK_HEIGHTS[Math.min(10, Math.max(1, level)) - 1] ?? 4.9;

/**
 * Levels above 10 look like level 10. The spear rack stands under the wooden lookout, but beside
 * the wider stone tower.
 */
export function towerGeometry(level: number): BufferGeometry[] {
  const grown = Math.min(10, level);
  const top = deckHeight(grown);
  const rack = weaponRack(0.8, 'spear');
  return grown < 3
    ? [...watchtowerParts(grown, top), ...placeParts(rack, { x: 0.15, y: 0.16 })]
    : [...stoneTowerParts(grown, top), ...placeParts(rack, { x: 1.95, z: -1.9, ry: Math.PI / 4 })];
}

/** On the platform, the half-roof or the turret's peak. */
export function towerRoofPoint(level: number): Point3 {
  const top = deckHeight(level);
  // Has to come before the test for levels under 8, which would otherwise put level 2 on the
  // platform.
  if (level === 2) return [-1.2, watchtowerRidge(top) - 0.1, 0];
  if (level < 8) return [-0.4, top, 0.1];
  // Uses the plan sideTurret builds from, so the point stays on the roof: at level 10 the eaves
  // are at 6.38 and the rise is 1.8, which gives a height of 7.73.
  const { x, z, roof, rise } = turretPlan(Math.min(10, level), top);
  return [x, roof + 0.75 * rise, z];
}

// The stone tower

/** Where the side turret stands. */
const TURRET_ANGLE = 0.9 * Math.PI;

/**
 * Grows from 0.96 at level 3 to 1.10 at level 10.
 */
const deckRadius = (level: number): number => 0.96 + 0.02 * (level - 3);

/**
 * Builds levels 3 to 10; `top` is the height of the deck's floor. Levels 5 to 7 carry a wooden
 * gallery, the others battlements, which from level 8 leave room for a side turret.
 */
export function stoneTowerParts(level: number, top: number): BufferGeometry[] {
  const hoarded = level >= 5 && level <= 7;
  const turreted = level >= 8;
  const grand = level >= 5;
  const a = deckRadius(level);
  const foot = a + (grand ? 0.26 : 0.2);
  const socle = grand ? 1.3 : 1;
  const ground = foot + 0.55;
  // This is the height at which the wall ends, not its length, which is shaft - socle.
  const shaft = top - 0.04;
  // The wall's angle from the upright. At level 5 it narrows by 0.26 over 2.81, about 0.09
  // radians.
  const lean = Math.atan((foot - a) / (shaft - socle));
  /** Hangs parts that face +x on the shaft, their back along its slope. */
  const onShaft = (parts: BufferGeometry[], angle: number, y: number) => {
    // The wall's radius at height y, on a straight line from `foot` at the socle to `a` at the
    // top. Here `angle` counts in units of π, while ringSet takes radians.
    const radius = foot + ((a - foot) * (y - socle)) / (shaft - socle);
    return ringSet(placeParts(parts, { rz: lean }), angle * Math.PI, radius, y);
  };

  /** Level 7 hangs banners low on the sides, so the slits there make room. */
  const flank = level === 7 ? 0.37 : 0.45;
  // Built ahead of the list because the banner poles need its outer radius.
  const hoarding = hoarded ? towerHoarding(a, shaft) : undefined;
  // Under the gallery's eaves, or on the outside of the battlements.
  const [bannerRadius, bannerHeight] = hoarding ? [hoarding.ro + 0.08, shaft - 0.3] : [a + 0.31, shaft + 0.25];
  const parts = [
    ...towerFoot(foot, ground, socle),
    shaftShade(taperShaft(a, foot, shaft - socle, 14, (socle + shaft) / 2), socle, 0.8),
    ...(hoarding ? hoarding.p : towerParapet(a, shaft, 14, turreted ? TURRET_ANGLE : undefined)),
    deckDisc(a - 0.07, top),
    ...[flank, -flank, -0.8].flatMap((angle) => onShaft(arrowSlit(1), angle, socle + 0.35 * (shaft - socle))),
    ...towerPorch(ground + 0.09),
    ...alarmBell({ x: 0.42 * a, y: top, z: -0.22 * a }),
    ...arrowBucket(0.15 * a, top, 0.45 * a, 3),
    ...ringSet(spyglass(), 0.32 * Math.PI, a - 0.25, top + 0.35),
  ];
  if (grand) for (const angle of [0.22, -0.22]) parts.push(...onShaft(arrowSlit(0.48), angle, shaft - 1));
  // Larger towers have two heaps of stores, one on either side; the smaller ones have one.
  for (const angle of grand ? [0.62, -0.62] : [-0.68]) {
    const at = angle * Math.PI;
    parts.push(...placeParts(deckStores(0.58 * a * Math.cos(at), 0.58 * a * Math.sin(at), 0.5), { y: top }));
  }

  // Wall banners start 0.1 below whatever juts out above them: the gallery's braces reach down
  // 0.75, the battlements' corbels 0.4.
  const under = shaft - (hoarded ? 0.85 : 0.5);
  if (level >= 4) {
    const poles = [0.3, -0.3, ...(turreted ? [-0.62] : [])];
    poles.forEach((angle, k) => {
      const banner = towerBannerPole(k % 2 ? TOWER_BANNER_B : TOWER_BANNER_A, 1.25);
      parts.push(...ringSet(banner, angle * Math.PI, bannerRadius, bannerHeight));
    });
    // Half the length is taken off so that the banner's upper edge is at `under`. At level 4 it
    // hangs from 3.31 to 1.96 and so clears the porch, which ends at 1.82.
    const [length, width] = level >= 10 ? [1.8, 0.82] : [1.35, 0.6];
    parts.push(...onShaft(signBoard(length, width, TOWER_BANNER_A, GOLD_COLOR), 0, under - length / 2));
  }
  // Level 8 is left out on purpose of the test: it has the turret but no side banners.
  if (level === 7 || level >= 9) {
    for (const angle of [0.5, -0.5])
      parts.push(...onShaft(signBoard(1.1, 0.45, TOWER_BANNER_B, 0xf0e0b0), angle, under - 0.65));
  }
  if (level >= 9)
    for (const angle of [0.3, -0.3]) parts.push(...onShaft(litWindow(), angle, socle + 0.62 * (shaft - socle)));
  // The turret flies a pennant from its own peak, so a pole on the deck is needed only without
  // one.
  if (turreted) parts.push(...sideTurret(level, top, socle));
  else parts.push(...pennantPole(-0.55 * a, top, -0.5 * a, TOWER_BANNER_A, hoarded ? 2.2 : 1.9, 0.6));
  return parts;
}

/** Cobbles around a battered socle, with boulders against it. */
function towerFoot(foot: number, ground: number, socle: number): BufferGeometry[] {
  // Uneven angles in radians; none is nearer than 1 to the door at angle 0, which keeps the steps
  // free.
  const boulders = [1, 2.25, 3.75, 4.95].map((angle, k) =>
    ballAt(
      0.3,
      jitterColor(TOWER_SOCLE, k, 0.12),
      (ground + 0.04) * Math.cos(angle),
      0.12,
      (ground + 0.04) * Math.sin(angle),
      {
        sx: 1.2,
        sy: 0.55,
        ry: k,
        m: FIELD,
      },
    ),
  );
  // Wider than both the socle's top and the shaft's foot, so it covers the joint between them.
  const collar = foot + 0.16;
  return [
    drumAt(ground + 0.26, ground + 0.34, 0.1, 18, TOWER_APRON, 0, 0.05, 0, { m: COBBLE }),
    shaftShade(drumAt(foot + 0.1, ground, socle, 14, TOWER_SOCLE, 0, socle / 2, 0, { m: FIELD }), 0, 0.85),
    ...boulders,
    drumAt(collar, collar, 0.12, 14, TOWER_LIGHT_STONE, 0, socle + 0.04, 0, { m: STONE }),
  ];
}

/** Round walls in several courses, so that light can change along them. */
function taperShaft(
  top: number,
  bottom: number,
  height: number,
  sides: number,
  y: number,
  color = TOWER_SHAFT,
): BufferGeometry {
  // The 4 is the number of courses. With a single one there would be vertices only at the ends,
  // and shaftShade's change would stretch over the whole wall.
  return coloredMesh(new CylinderGeometry(top, bottom, height, sides, 4), color, { y, m: STONE });
}

/** Darkens a wall toward its foot, where the ground keeps the light off. */
function shaftShade(part: BufferGeometry, base: number, factor: number): BufferGeometry {
  // Changes the part's own colours, so a second call would darken it again. It reads heights as
  // they stand, and `base` must be given in the same coordinates.
  const places = part.getAttribute('position');
  const colors = part.getAttribute('color') as BufferAttribute;
  for (let i = 0; i < places.count; i++) {
    // With a factor of 0.8 a vertex at the base keeps 0.8 of its colour, one 0.7 higher 0.9, and
    // from 1.4 up the colour is unchanged.
    const shade = factor + (1 - factor) * Math.min(1, (places.getY(i) - base) / 1.4);
    colors.setXYZ(i, colors.getX(i) * shade, colors.getY(i) * shade, colors.getZ(i) * shade);
  }
  return part;
}

/** `front` is the door's wall. */
function towerPorch(front: number): BufferGeometry[] {
  // The door leaves out its own step because the porch adds two of 0.12, which lead up to the sill
  // at 0.24.
  const door = doorParts({ w: 0.72, h: 1.2, arch: true, step: false, frame: TOWER_LIGHT_STONE });
  return [
    boxAt(0.62, 1.7, 1.2, TOWER_SOCLE, front - 0.31, 0.85, 0, { m: FIELD }),
    boxAt(0.7, 0.14, 1.32, TOWER_LIGHT_STONE, front - 0.31, 1.75, 0, { m: STONE }),
    ...placeParts(door, { x: front, y: 0.24 }),
    ...placeParts(stepParts(2, 1, 0.12, 0.2, TOWER_LIGHT_STONE), { x: front }),
    ...[-0.52, 0.52].flatMap((z) => placeParts(wallLamp(), { x: front, y: 1.15, z })),
  ];
}

/**
 * Pane and bar stand out in turn from the stone frame, with faces at 0.06, 0.07 and 0.08, so the
 * light isn't buried in the frame.
 */
function litWindow(): BufferGeometry[] {
  return [
    boxAt(0.12, 0.62, 0.36, TOWER_LIGHT_STONE, 0, 0, 0, { m: STONE }),
    boxAt(0.06, 0.48, 0.22, 0xffd27a, 0.04, -0.05, 0),
    halfDisc(0.11, 0.06, 0xffd27a, { x: 0.04, y: 0.19 }),
    boxAt(0.07, 0.04, 0.24, TOWER_SILL, 0.045, -0.02, 0),
  ];
}

/** Battlements on corbels around a tower of that radius; `gap` is the angle of a turret that breaks them. */
function towerParapet(radius: number, height: number, merlons: number, gap?: number): BufferGeometry[] {
  const parts = [
    cylinderAt(radius - 0.08, radius + 0.3, 0.5, TOWER_LIGHT_STONE, { y: height, seg: 14, m: STONE }),
    cylinderAt(radius - 0.1, radius + 0.33, 0.06, TOWER_STONE, { y: height + 0.5, seg: 14, m: STONE }),
  ];
  for (let j = 0; j < 12; j++) {
    const angle = ((j + 0.5) * Math.PI) / 6;
    const shade = jitterColor(TOWER_STONE, 3 * j, 0.08);
    parts.push(
      ...ringSet([boxAt(0.3, 0.2, 0.22, shade, 0, 0, 0, { m: STONE })], angle, radius + 0.12, height - 0.1),
      ...ringSet([boxAt(0.18, 0.2, 0.2, shade, 0, 0, 0, { m: STONE })], angle, radius + 0.05, height - 0.3),
    );
  }
  // Half the spacing along the circle, so the gaps are as wide as the merlons.
  const width = (Math.PI * (radius + 0.15)) / merlons;
  for (let j = 0; j < merlons; j++) {
    const angle = (2 * Math.PI * (j + 0.5)) / merlons;
    // A plain difference that doesn't wrap at a full turn, so `gap` must stay well away from angle
    // 0. For the turret at 2.83 it drops the two merlons at 2.47 and 2.92.
    if (gap !== undefined && Math.abs(angle - gap) < 0.42) continue;
    const merlon = [
      boxAt(0.24, 0.3, width, jitterColor(TOWER_LIGHT_STONE, 5 * j, 0.07), 0, 0.71, 0, { m: STONE }),
      boxAt(0.29, 0.07, width + 0.05, TOWER_MERLON_CAP, 0, 0.895, 0, { m: STONE }),
    ];
    parts.push(...ringSet(merlon, angle, radius + 0.15, height));
  }
  return parts;
}

/** A roofed wooden gallery that juts out over the wall; `ro` is its outer radius. */
function towerHoarding(radius: number, height: number): { p: BufferGeometry[]; ro: number } {
  const ro = radius + 0.46;
  const inner = radius + 0.12;
  const p = [
    cylinderAt(radius - 0.1, ro, 0.08, 0xb07c48, { y: height - 0.01, seg: 14, m: PLANK }),
    cylinderAt(ro - 0.08, ro, 0.7, 0xb07c48, { y: height + 0.07, seg: 14, m: PLANK }),
    ringRoof(inner - 0.04, height + 1.26, ro + 0.16, height + 0.99, 0.07, TOWER_HOARD_ROOF, 14, TILE),
  ];
  for (let j = 0; j < 10; j++) {
    const bay = [
      boxAt(0.78, 0.12, 0.13, TOWER_DARK_LOG, radius + 0.3, -0.07, 0, { m: LOG }),
      barBetween([radius - 0.03, -0.75, 0], [ro - 0.1, -0.12, 0], 0.045, TOWER_DARK_LOG),
      boxAt(0.1, 1, 0.1, TOWER_DARK_LOG, ro + 0.01, 0.5, 0, { m: LOG }),
    ];
    // The radius is 0 because the bay's own x values are already measured from the tower's axis.
    p.push(...ringSet(bay, ((j + 0.5) * Math.PI) / 5, 0, height));
    // Odd turns add an inner post in line with the bay, even ones a dark loophole halfway to the
    // next bay, five of each.
    const between =
      j % 2
        ? barBetween([inner, 0.06, 0], [inner, 1.2, 0], 0.04, TOWER_DARK_LOG)
        : boxAt(0.04, 0.24, 0.1, 0x18161c, ro, 0.5, 0);
    p.push(...ringSet([between], ((j + (j % 2 ? 0.5 : 1)) * Math.PI) / 5, 0, height));
  }
  return { p, ro };
}

/**
 * The turret's measures from level 8 on: `out` is its distance from the tower's axis, `roof` the
 * height of its eaves and `rise` the roof's height above them. At level 8 it reaches in to 0.86,
 * inside the wall's 1.06, so the two towers merge.
 */
function turretPlan(level: number, top: number) {
  const out = deckRadius(level) + 0.28;
  const roof = top + 1.28 + 0.1 * (level - 8);
  return {
    x: out * Math.cos(TURRET_ANGLE),
    z: out * Math.sin(TURRET_ANGLE),
    out,
    radius: 0.48 + 0.03 * (level - 8),
    roof,
    rise: 1.5 + 0.15 * (level - 8),
  };
}

/** A slim tower against the large one, with the highest roof. */
function sideTurret(level: number, top: number, socle: number): BufferGeometry[] {
  const { x, z, out, radius: r, roof, rise } = turretPlan(level, top);
  const foot = socle - 0.1;
  // The shaft stops a little below the roof; the flared drum around this height reaches 0.01 past
  // the eaves and closes the gap.
  const eave = roof - 0.08;
  const parts = [
    drumAt(r + 0.1, r + 0.2, foot, 10, TOWER_SOCLE, 0, foot / 2, 0, { m: FIELD }),
    drumAt(r + 0.15, r + 0.15, 0.12, 10, TOWER_LIGHT_STONE, 0, foot + 0.02, 0, { m: STONE }),
    taperShaft(r, r + 0.06, eave - foot, 10, (foot + eave) / 2, jitterColor(TOWER_SHAFT, 9, 0.08)),
    drumAt(r + 0.14, r + 0.08, 0.18, 10, TOWER_LIGHT_STONE, 0, eave, 0, { m: STONE }),
    ...pyramidRoof(2 * (r + 0.14), 2 * (r + 0.14), rise, roof, TOWER_TURRET_ROOF, {
      sides: 10,
      rows: 3,
      over: 0.1,
      m: SLATE,
    }),
    ballAt(0.12, GOLD_COLOR, 0, roof + rise, 0),
    ...pennantPole(0, roof + rise, 0, TOWER_BANNER_A, level >= 10 ? 1.6 : 1.25, level >= 10 ? 0.75 : 0.55),
  ];
  for (let j = 0; j < 6; j++) {
    const block = [boxAt(0.16, 0.2, 0.16, TOWER_STONE, 0, 0, 0, { m: STONE })];
    parts.push(...ringSet(block, (j * Math.PI) / 3, r + 0.06, eave - 0.14));
  }
  if (level >= 10) {
    // The gold cap follows the roof's own proportions and covers its tip, from 0.66 to 1.02 of the
    // rise.
    parts.push(
      cylinderAt(r + 0.2, r + 0.29, 0.07, GOLD_COLOR, { y: roof + 0.04, seg: 10 }),
      coneAt(0.36 * (r + 0.24) + 0.04, 0.36 * rise, 10, GOLD_COLOR, 0, roof + 0.84 * rise, 0),
    );
  }
  // Moves the geometries themselves, so the result needn't be kept. The slit and doorway below are
  // placed from the main tower's axis and must not be in the list yet, or they would be shifted
  // twice.
  placeParts(parts, { x, z });
  const doorway = [boxAt(0.05, 0.7, 0.34, 0x241c18, 0, 0.35, 0), halfDisc(0.17, 0.05, 0x241c18, { y: 0.7 })];
  return [
    ...parts,
    ...ringSet(arrowSlit(0.42), TURRET_ANGLE, out + r + 0.02, 0.55 * (foot + top)),
    // It looks back across the deck.
    ...ringSet(placeParts(doorway, { ry: Math.PI }), TURRET_ANGLE, out - r, top),
  ];
}
