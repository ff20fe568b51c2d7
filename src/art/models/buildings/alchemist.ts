/*
 * Assembles the alchemist's house for a given level as one flat list of geometries. towerOf turns
 * the level into a tier and a set of heights, and the builders for shaft, openings, upper storey,
 * balcony and bridge read these instead of the level, so they meet at the same seams. Parts for
 * the round wall are modelled facing +x and set at an angle and radius by onTower, with angle 0 at
 * the door. The hat is built before the pieces that hang on it, and the crystal's socket comes
 * last because it measures everything added so far.
 */
import { Box3, type BufferAttribute, type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { coloredMesh, type Point3, placeParts, RIGHT_ANGLE } from '../kit';
import {
  ALCHEMIST_BASE_STONE,
  ALCHEMIST_DOOR,
  ALCHEMIST_GARDEN_DOOR,
  ALCHEMIST_GLASS,
  ALCHEMIST_GLOW,
  ALCHEMIST_HERB,
  ALCHEMIST_PALE_STONE,
  ALCHEMIST_PLASTER,
  ALCHEMIST_SLATE,
  ALCHEMIST_TIMBER,
  ALCHEMIST_TOWER,
  ALCHEMIST_WOOD,
} from './alchemistcolors';
import { labAnnex, stargazerTurret, turretRadius } from './alchemistlab';
import { aroundAxis, crystalRing, roundPane, type Spire, spireDormer, twistedSpire } from './alchemistspire';
import { cauldronParts, herbBed, herbPergola, potionShelf, violetPot } from './alchemistyard';
import { BRASS_COLOR, hashPair, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { boxAt, drumAt } from './kit/forms';
import { doorParts, windowParts } from './kit/openings';
import { gableRoof } from './kit/roofs';
import { cylinderAt } from './kit/solids';
import { pavedPad } from './kit/walls';
import { barrel, crate, lanternParts, picketFence, pottedPlant } from './props';
import { shopSign } from './shopsign';

/** A round tower under a crooked hat, with a cauldron in the yard and, later, a laboratory and an observatory. */

const { FIELD, PLANK, PLASTER, STONE } = DETAIL_MAT;

/**
 * The measures shared by the tower's builders, worked out once from the level. shaft, top and
 * course are heights above the ground, while storey and spire are lengths.
 */
interface AlchemyTower {
  /**
   * 0 from the start, 1 from level 4 and 2 from level 8; it also indexes the size tables in
   * towerOf.
   */
  readonly tier: number;
  /** Top of the stone shaft, where the upper storey begins. */
  readonly shaft: number;
  /**
   * How tall the upper storey is, not where it lies.
   */
  readonly storey: number;
  /**
   * Equals shaft + storey, the height at which the hat starts.
   */
  readonly top: number;
  /**
   * Height of the stone band around the shaft, raised once when tier 1 begins.
   */
  readonly course: number;
  readonly spire: number;
}

/**
 * The tower's axis stands off the model's middle; onTower turns parts around this point.
 */
const CX = -0.55;
const CZ = -0.42;
/**
 * Angles run from +x toward +z, so this is about 62 degrees toward -z from the door. The shaft and
 * the upper storey leave out or lower whatever would collide with the shelf here.
 */
const SHELF_ANGLE = -1.08;
const TURRET = { x: -1.9, z: -1.9 } as const;
/**
 * Direction from the tower's axis to the turret, about -2.31, used both to place the bridge and to
 * drop the window behind it.
 */
const BRIDGE_ANGLE = Math.atan2(TURRET.z - CZ, TURRET.x - CX);
/** Half of what the balcony covers. */
const BALCONY = 0.62;

function towerOf(level: number): AlchemyTower {
  const tier = level >= 8 ? 2 : level >= 4 ? 1 : 0;
  // Levels gained since the tier began. Level 6 is tier 1 with grown = 2, so shaft = 2.2 + 0.12 =
  // 2.32, top = 3.47 and spire = 2.85. The last level of a tier stays below the next one's start:
  // level 7 has a shaft of 2.38, level 8 one of 2.55.
  const grown = level - ([1, 4, 8][tier] ?? 1);
  const shaft = ([1.5, 2.2, 2.55][tier] ?? 1.5) + 0.06 * grown;
  const storey = [1.05, 1.15, 1.25][tier] ?? 1.05;
  const spire = ([2.3, 2.75, 3.1][tier] ?? 2.3) + 0.05 * grown;
  return { tier, shaft, storey, top: shaft + storey, course: tier ? 1.35 : 1.16, spire };
}

/**
 * Follows the taper of the drum in towerShaft, 1.1 at the ground and 0.98 at the top. Change the
 * two together, or windows and lanterns float off the wall or sink into it.
 */
const shaftRadius = (tower: AlchemyTower, y: number): number => 1.1 - (0.12 * y) / tower.shaft;

/**
 * Fixes the axis for aroundAxis, so callers give just an angle, a distance from the axis and a
 * height.
 */
const onTower = <T extends BufferGeometry[]>(parts: T, angle: number, radius: number, height = 0): T =>
  aroundAxis(parts, angle, radius, height, CX, CZ);

/**
 * Plain subtraction fails across a full turn: 6.2 and 0 differ by 6.2, yet the directions are only
 * 0.08 apart. Passing the difference through sine and cosine brings it into -pi to pi first.
 */
function nearAngle(a: number, b: number, tolerance: number): boolean {
  const turn = a - b;
  return Math.abs(Math.atan2(Math.sin(turn), Math.cos(turn))) < tolerance;
}

export function alchemistGeometry(level: number, crystal = false): BufferGeometry[] {
  const tower = towerOf(level);
  // Dividing by this length gives (0.79, 0.61), the unit vector from the tower's axis to the
  // model's middle, which the hat takes as its direction.
  const toward = Math.hypot(CX, CZ);
  const hat = twistedSpire(CX, tower.top, CZ, 1.42, tower.spire, 0.62, -CX / toward, -CZ / toward, tower.tier ? 10 : 9);
  // The shelf's first argument grows with the level and stops at three: 1 at level 1, 2 at levels
  // 2 and 3, 3 from level 4.
  const parts = [
    ...towerShaft(tower),
    ...towerOpenings(tower),
    ...upperStorey(tower),
    ...hat.parts,
    ...onTower(potionShelf(Math.min(3, 1 + Math.floor(level / 2)), level), SHELF_ANGLE, shaftRadius(tower, 0.6) - 0.06),
    ...alchemistYard(tower, level),
  ];
  // One lantern on either side of the door. The radius is read at the height of the iron arm and
  // reduced by 0.02 so that the arm starts inside the stones.
  for (const side of [-0.55, 0.55]) parts.push(...onTower(wallLantern(), side, shaftRadius(tower, 1.5) - 0.02));
  if (level >= 3) parts.push(...onTower(shopSign(ALCHEMIST_GLOW, 'potion'), 1.31, 1.17, tower.shaft + 0.8));
  // Tier 1 adds the balcony, whose door upperStorey cuts in under the same condition, and the
  // laboratory. The chimney is taller at tier 2.
  if (tower.tier >= 1) {
    const { at, radius } = hat.spot(0.07);
    parts.push(
      ...balcony(tower),
      ...placeParts(spireDormer(radius + 0.06, at[1] + 0.12), { x: at[0], z: at[2], ry: 0.3 }),
      ...labAnnex(-2.28, 0.12, 1.62, 1.3, tower.tier === 2 ? 3.4 : 3),
    );
  }
  if (tower.tier === 2) {
    // The turret's height, top + 0.3, is repeated in turretBridge, which needs it to find the
    // turret's wall.
    parts.push(
      ...crystalRing(hat.spot(0.42)),
      ...stargazerTurret(TURRET.x, TURRET.z, tower.top + 0.3, -0.35),
      ...turretBridge(tower),
    );
  }
  // Keep this last: a part pushed afterwards would not count toward the middle and the top that
  // the socket is placed by.
  if (crystal) parts.push(...crystalSocket(parts, hat));
  return parts;
}

// The stone shaft

function towerShaft(tower: AlchemyTower): BufferGeometry[] {
  const { tier, shaft, course } = tower;
  const ring = shaftRadius(tower, course) + 0.07;
  const parts = [
    drumAt(0.98, 1.1, shaft, 18, ALCHEMIST_TOWER, CX, shaft / 2, CZ, { m: FIELD }),
    drumAt(ring, ring, 0.12, 18, ALCHEMIST_BASE_STONE, CX, course, CZ, { m: STONE }),
  ];
  // Sixteen foot stones stand 22.5 degrees apart, offset by half a step. The two at 0.196 on
  // either side of angle 0 are left out for the door.
  for (let k = 0; k < 16; k++) {
    const angle = ((k + 0.5) * Math.PI) / 8;
    if (nearAngle(angle, 0, 0.42)) continue;
    // The shelf's lowest board lies on the stones behind it.
    const high = nearAngle(angle, SHELF_ANGLE, 0.5) ? 0.32 : 0.36 + 0.1 * hashPair(k, 2);
    const shade = jitterColor(ALCHEMIST_BASE_STONE, 3 * k, 0.1);
    parts.push(...onTower([boxAt(0.24, high, 0.42, shade, 0, high / 2, 0, { m: STONE })], angle, 1.14));
    // The stones' outer face lies at 1.14 + 0.12 = 1.26, and the runes reach 1.275, so they stand
    // a little proud. Their tilt cycles through -0.5, 0 and 0.5.
    if (tier === 2) {
      const rune = boxAt(0.02, 0.2, 0.035, ALCHEMIST_GLOW, 0, 0, 0, { rx: ((k % 3) - 1) * 0.5, m: DETAIL_MAT.GLASS });
      parts.push(...onTower([rune], angle, 1.265, 0.2));
    }
  }
  // Rounds to a whole number of stones and then stretches them to fill the wall from 0.4 to the
  // top. At level 1, 1.1 / 0.36 gives 3 stones with a share of 0.367 each; a tenth of each share
  // stays open as a joint.
  const stones = Math.max(3, Math.round((shaft - 0.4) / 0.36));
  const share = (shaft - 0.4) / stones;
  for (const angle of [1.3, -1.3, 2.6, -2.6]) {
    for (let k = 0; k < stones; k++) {
      // Middle of the stone's share. At level 1 these are 0.58, 0.95 and 1.32, all below 1.4, so
      // the column at -1.3 beside the shelf disappears entirely there.
      const y = 0.4 + (k + 0.5) * share;
      // No stones between the bottles.
      if (y < 1.4 && nearAngle(angle, SHELF_ANGLE, 0.5)) continue;
      const shade = jitterColor(ALCHEMIST_PALE_STONE, 5 * k + 9 * angle, 0.07);
      const stone = boxAt(0.1, 0.9 * share, k % 2 ? 0.28 : 0.46, shade, 0, 0, 0, { m: STONE });
      parts.push(...onTower([stone], angle, shaftRadius(tower, y) + 0.02, y));
    }
  }
  return parts;
}

function towerOpenings(tower: AlchemyTower): BufferGeometry[] {
  const { tier, shaft, course } = tower;
  const sill = tier ? 0.85 : 0.68;
  const pane = { w: 0.3, h: 0.44, arch: true, glass: ALCHEMIST_GLASS, frame: ALCHEMIST_TIMBER, cross: false };
  const door = { w: 0.74, h: 1.38, arch: true, color: ALCHEMIST_DOOR, frame: ALCHEMIST_PALE_STONE };
  const parts = onTower(doorParts(door), 0, 1.04);
  for (const angle of [0.85, 1.95, -1.95])
    parts.push(...onTower(windowParts(pane), angle, shaftRadius(tower, sill) - 0.02, sill));
  // The pane's height follows the space between band and shaft top, but its radius is read at 1.8.
  // The taper is so slight that at level 8, with the pane at 1.97, this is off by less than 0.01,
  // well within the 0.03 the frame is sunk.
  if (tier > 0) {
    for (const angle of [0.85, -0.95, 1.95, Math.PI])
      parts.push(...onTower(roundPane(0.15), angle, shaftRadius(tower, 1.8) - 0.03, (course + shaft) / 2 + 0.02));
  }
  return parts;
}

/** Green light on an iron arm. */
function wallLantern(): BufferGeometry[] {
  // The arm begins at x = -0.02, behind the wall's face, and the thin rod at 0.32 lines up with
  // the lantern below it.
  return [
    boxAt(0.38, 0.04, 0.04, IRON_COLOR, 0.17, 1.66, 0),
    boxAt(0.04, 0.24, 0.04, IRON_COLOR, 0.04, 1.55, 0, { rz: -0.5 }),
    boxAt(0.015, 0.14, 0.015, IRON_COLOR, 0.32, 1.58, 0),
    ...lanternParts(0.32, 1.18, 0, ALCHEMIST_GLOW, 0.95),
  ];
}

// The upper storey

/** A plastered drum, wider than the shaft, on a ring of beam ends. */
function upperStorey({ tier, shaft, storey, top }: AlchemyTower): BufferGeometry[] {
  const middle = shaft + storey / 2;
  const parts = [
    drumAt(1.14, 1.14, storey, 18, ALCHEMIST_PLASTER, CX, middle, CZ, { m: PLASTER }),
    drumAt(1.2, 1.2, 0.12, 18, ALCHEMIST_TIMBER, CX, shaft + 0.04, CZ, { m: PLANK }),
    drumAt(1.175, 1.175, 0.1, 18, ALCHEMIST_TIMBER, CX, top - 0.05, CZ, { m: PLANK }),
  ];
  for (let k = 0; k < 14; k++) {
    const angle = (k * Math.PI) / 7 + 0.22;
    const beam = [boxAt(0.3, 0.1, 0.1, ALCHEMIST_TIMBER, 0.05, 0, 0, { m: PLANK })];
    // The slanting props reach down below the beams, so the ones over the door and the shelf are
    // left out while their beams stay.
    if (!nearAngle(angle, 0, 0.5) && !nearAngle(angle, SHELF_ANGLE, 0.55))
      beam.push(boxAt(0.06, 0.34, 0.08, ALCHEMIST_TIMBER, 0.02, -0.2, 0, { rz: -0.55, m: PLANK }));
    parts.push(...onTower(beam, angle, 0.98, shaft - 0.06));
  }

  // Free width between two posts: a twelfth of the drum's circumference, 0.597, less a post's
  // 0.09, so 0.507. With a storey of 1.05 the brace spans 0.507 by 0.85, which makes it 0.99 long
  // and leaning by 0.54.
  const gap = (Math.PI * 2 * 1.14) / 12 - 0.09;
  const brace = { tall: Math.hypot(gap, storey - 0.2), lean: Math.atan2(gap, storey - 0.2) };
  for (let k = 0; k < 12; k++) {
    const post = jitterColor(ALCHEMIST_TIMBER, k, 0.06);
    parts.push(
      ...onTower(
        [boxAt(0.06, storey - 0.1, 0.09, post, 0, 0, 0, { m: PLANK })],
        ((k + 0.5) * Math.PI) / 6,
        1.16,
        middle,
      ),
    );
    // Posts stand at half steps and panels at whole ones. Odd panels get a brace, leaning in turn
    // one way and the other. Even ones get a window, except that panel 0 becomes the balcony door
    // from tier 1 and panel 8 stays blank at tier 2, where the bridge joins.
    const angle = (k * Math.PI) / 6;
    if (k % 2) {
      const lean = k % 4 === 1 ? brace.lean : -brace.lean;
      const shade = shadeColor(ALCHEMIST_TIMBER, 0.95);
      parts.push(
        ...onTower([boxAt(0.05, brace.tall, 0.07, shade, 0, 0, 0, { rx: lean, m: PLANK })], angle, 1.155, middle),
      );
    } else if (k === 0 && tier > 0) {
      const door = { w: 0.36, h: 0.9, color: ALCHEMIST_GARDEN_DOOR, frame: ALCHEMIST_TIMBER, frameM: PLANK };
      parts.push(...onTower(doorParts({ ...door, step: false }), angle, 1.11, shaft + 0.08));
    } else if (tier < 2 || !nearAngle(angle, BRIDGE_ANGLE, 0.35)) {
      const pane = { w: 0.36, h: 0.44, glass: ALCHEMIST_GLASS, frame: ALCHEMIST_TIMBER, sill: ALCHEMIST_TIMBER };
      const flowers = k === 2 && tier > 0;
      parts.push(...onTower(windowParts({ ...pane, flowers }), angle, 1.13, shaft + 0.52 * storey));
    }
  }
  return parts;
}

/** In front of the upper door, from one side of it to the other. */
function balcony(tower: AlchemyTower): BufferGeometry[] {
  const { shaft } = tower;
  // Laid flat, the arc runs from +x toward +z; turning it back by BALCONY centres it on the door,
  // covering -0.62 to 0.62. The floor gets the same spread from its own start angle.
  const rail = (tube: number, color: number, up: number) =>
    coloredMesh(new TorusGeometry(1.6, tube, 4, 12, 2 * BALCONY).rotateX(RIGHT_ANGLE), color, {
      x: CX,
      y: shaft + up,
      z: CZ,
      ry: BALCONY,
    });
  const parts = [
    cylinderAt(1.09, 1.64, 0.09, ALCHEMIST_WOOD, {
      x: CX,
      y: shaft - 0.08,
      z: CZ,
      seg: 10,
      m: PLANK,
      arc: 2 * BALCONY,
      start: RIGHT_ANGLE - BALCONY,
    }),
    rail(0.03, BRASS_COLOR, 0.42),
    rail(0.018, ALCHEMIST_TIMBER, 0.24),
    ...onTower(pottedPlant(0, 0, 0.55, 0x9a5a3a, ALCHEMIST_HERB), 0.45, 1.44, shaft + 0.01),
  ];
  // k / 3 - 1 runs from -1 to 1, so the outer posts stand at the rail's two ends and the fourth in
  // front of the door. They share the rail's radius of 1.6.
  for (let k = 0; k < 7; k++) {
    const post = boxAt(0.05, 0.42, 0.05, ALCHEMIST_TIMBER, 0, 0, 0, { m: PLANK });
    parts.push(...onTower([post], BALCONY * (k / 3 - 1), 1.6, shaft + 0.21));
  }
  // Half the strut's length times sin 0.72 is about 0.2, the distance added to the wall's radius,
  // so its foot meets the stones and its head leans out under the floor.
  for (const angle of [-0.42, 0, 0.42]) {
    const strut = boxAt(0.07, 0.6, 0.07, ALCHEMIST_TIMBER, 0, 0, 0, { rz: -0.72, m: PLANK });
    parts.push(...onTower([strut], angle, shaftRadius(tower, shaft) + 0.2, shaft - 0.3));
  }
  return parts;
}

/** A covered way from the upper storey to the turret. */
function turretBridge({ shaft, top }: AlchemyTower): BufferGeometry[] {
  const floor = shaft + 0.12;
  const between = Math.hypot(TURRET.x - CX, TURRET.z - CZ);
  // The bridge starts at 1.08, which is 0.06 inside the plaster drum, and ends 0.06 inside the
  // turret. At level 8 that is 2.00 - 0.385 + 0.06 - 1.08, roughly 0.6. Both ends stay hidden in
  // the round walls.
  const long = between - turretRadius(floor + 0.4, top + 0.3) + 0.06 - 1.08;
  return onTower(
    [
      boxAt(long, 0.72, 0.44, ALCHEMIST_PLASTER, 0, 0.36, 0, { m: PLASTER }),
      boxAt(long + 0.02, 0.08, 0.5, ALCHEMIST_TIMBER, 0, 0.02, 0, { m: PLANK }),
      boxAt(long + 0.02, 0.07, 0.48, ALCHEMIST_TIMBER, 0, 0.72, 0, { m: PLANK }),
      ...placeParts(roundPane(0.11), { y: 0.38, z: 0.22, ry: -RIGHT_ANGLE }),
      ...gableRoof(0.56, long, 0.26, 0.76, ALCHEMIST_SLATE, {
        ridgeX: true,
        kind: 'slate',
        over: 0.06,
        barge: ALCHEMIST_TIMBER,
      }),
    ],
    BRIDGE_ANGLE,
    1.08 + long / 2,
    floor,
  );
}

// The yard

function alchemistYard({ tier }: AlchemyTower, level: number): BufferGeometry[] {
  const parts = [
    ...pavedPad(1.9, 0.78, 0xa89a80, { x: 1.5, z: CZ, tile: 0.55 }),
    ...cauldronParts(1.6, 1.3, level >= 3 ? 1.35 : 1.2),
    ...herbBed(1.5, -1.85, level >= 2 ? 1.5 : 1.2, 0.6, 0),
    ...violetPot(2.28, 0.28),
  ];
  if (level >= 2) parts.push(...violetPot(2.3, -1.12, 0.9));
  if (level >= 3) parts.push(...herbPergola(1.6, 1.3, 1.3, 1.9));
  else parts.push(...violetPot(0.78, 0.68, 0.85));
  if (level >= 5) parts.push(...herbBed(-0.15, -2.05, 1.2, 0.48, 1));
  // These stand on ground that the laboratory covers from tier 1, hence the strict test.
  if (tier === 0) {
    parts.push(
      ...barrel(-1.25, 1.2, { color: 0x7a5a3a }),
      ...crate(-0.7, 1.45, 0.42, { ry: 0.3 }),
      ...crate(-0.75, 1.42, 0.3, { y: 0.42, ry: 0.1 }),
    );
  }
  if (tier === 2) {
    parts.push(
      ...picketFence(0.8, -2.38, 3.2, 0.5, ALCHEMIST_WOOD, 'x'),
      ...picketFence(2.4, -1.82, 1.1, 0.5, ALCHEMIST_WOOD, 'z'),
    );
  }
  return parts;
}

/** Where the realm's crystal stands: above the model's middle, held by the hat's tip. */
function crystalSocket(parts: readonly BufferGeometry[], { tip }: Spire): BufferGeometry[] {
  // part is a scratch box that is overwritten for each geometry, while bounds grows to hold them
  // all.
  const bounds = new Box3();
  const part = new Box3();
  for (const geometry of parts)
    bounds.union(part.setFromBufferAttribute(geometry.getAttribute('position') as BufferAttribute));
  const [x, y, z]: Point3 = [(bounds.min.x + bounds.max.x) / 2, bounds.max.y, (bounds.min.z + bounds.max.z) / 2];
  const away = Math.hypot(tip[0] - x, tip[2] - z);
  // The cup ends 0.02 below the measured top, so the socket does not raise the model.
  const socket = [drumAt(0.2, 0.1, 0.12, 8, BRASS_COLOR, x, y - 0.08, z)];
  // When the hat's tip is further than 0.12 from the middle, a bar bridges the distance, centred
  // halfway. The angle is negated because a positive turn about y carries +x toward -z.
  if (away > 0.12) {
    const turn = -Math.atan2(tip[2] - z, tip[0] - x);
    socket.push(boxAt(away, 0.05, 0.05, BRASS_COLOR, (x + tip[0]) / 2, y - 0.1, (z + tip[2]) / 2, { ry: turn }));
  }
  return socket;
}
