/*
 * Builds the meshes of the inn for a given level. innPlan turns the level into a tier and a set of
 * measurements, and the part builders read these, so walls, roofs, chimney and yard agree without
 * passing results to each other. The front looks toward +x, the right side toward +z, and y = 0 is
 * the ground. The ground storey keeps one footprint at each tier, while the upper storeys and the
 * roof widen with the plan. innGeometry gathers the pieces into one flat list, and innRoofPoint
 * works out a point on the ridge from the same plan.
 */
import type { BufferGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import type { Point3 } from '../kit';
import { placeParts, RIGHT_ANGLE } from '../kit';
import {
  INN_DOOR,
  INN_DRESSED,
  INN_FIELDSTONE,
  INN_FOOTING,
  INN_PLANK,
  INN_PLASTER,
  INN_RIDGE,
  INN_ROOF,
  INN_TIMBER,
} from './inncolors';
import { bellCupola, gableRoundel, hangingBasket, type InnPlan, innDormer, innWindow, stableDoor } from './innparts';
import { innForecourt, innYard } from './innyard';
import { IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { boxAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { sideWallPlace } from './kit/place';
import { gableRoof, leanToRoof } from './kit/roofs';
import { prismPart } from './kit/solids';
import { chimney, chimneySmoke, cornerQuoins, halfTimbering, plinthStones } from './kit/walls';
import { cargoStack } from './props';

/** Where heroes sleep and heal: a low timber house that grows storeys, a stable and a bell. */

const { FIELD, PLANK, PLASTER, STONE } = DETAIL_MAT;
/**
 * The plane of the back wall, shared by the ground storey and the upper ones. Storeys jut out to
 * the front and the sides but not here, so their middle in x shifts forward as they grow.
 */
const BACK = -1.9;
/**
 * Height of one upper storey. The eaves in innPlan and the floor heights in upperStorey both build
 * on it, which keeps the roof on top of the last wall.
 */
const STOREY = 1.18;
/** How far each storey juts out over the one below. */
const JETTY = 0.13;

/**
 * The tier counts the thresholds reached: level 7 passes 4 and 6, so it is tier 2. Upper storeys
 * go 0, 1, 1, 1, 2 over the tiers. Level 10 thus has eaves at 1.6 + 2 * 1.18 = 3.96, a rise of
 * 1.25, its front at 0.76 and a half width of 1.51. Below level 4 the tier is 0 and the roof rests
 * right on the ground storey.
 */
function innPlan(level: number): InnPlan {
  const tier = [4, 6, 8, 10].filter((from) => level >= from).length;
  const storeys = tier === 4 ? 2 : Math.min(tier, 1);
  const ground = tier ? 1.6 : 1.7;
  return {
    level,
    tier,
    storeys,
    ground,
    eaves: ground + STOREY * storeys,
    rise: tier ? 1.05 + 0.05 * tier : 0.95,
    front: 0.5 + JETTY * storeys,
    half: 1.25 + JETTY * storeys,
  };
}

/** On the ridge. */
export function innRoofPoint(level: number): Point3 {
  const { tier, eaves, rise, front } = innPlan(level);
  // The greatest inn has its bell in the middle.
  return [tier > 3 ? front - 0.25 : (front + BACK) / 2, eaves + rise, 0];
}

/**
 * Works out the plan once and hands it to the builders. Tier 1 brings the upper storey and the
 * cross gable, tier 2 the stable, tier 4 the bell and baskets. The forecourt and yard come at each
 * level and choose their own contents.
 */
export function innGeometry(level: number): BufferGeometry[] {
  const plan = innPlan(level);
  const parts = [...groundStorey(plan), ...mainRoof(plan), ...innChimney(plan)];
  for (let k = 0; k < plan.storeys; k++) parts.push(...upperStorey(plan, k));
  if (plan.tier) parts.push(...crossGable(plan));
  if (plan.tier > 1) parts.push(...stable());
  if (plan.tier > 3) parts.push(...bellAndBaskets(plan));
  parts.push(...innForecourt(plan), ...innYard(plan));
  return parts;
}

/**
 * The box runs from x = -1.9 to 0.5 and from z = -1.25 to 1.25 at each tier. The stable and
 * forecourt use fixed numbers that rely on this.
 */
function groundStorey({ tier, ground }: InnPlan): BufferGeometry[] {
  const parts: BufferGeometry[] = [];
  const sill = tier ? 0.95 : 1.05;
  if (tier) {
    parts.push(
      boxAt(2.4, ground, 2.5, INN_FIELDSTONE, -0.7, ground / 2, 0, { m: FIELD }),
      ...plinthStones(2.4, 2.5, 0.35, INN_FOOTING, { x: -0.7 }),
      ...cornerQuoins(2.4, 2.5, 0.35, 1.25, INN_DRESSED, { x: -0.7 }),
    );
  } else {
    // The plaster version is timbered from 0.4 up, just above its plinth, and 0.4 + 1.3 ends at
    // the ground height of 1.7. A change to one of these three numbers needs the others to follow.
    parts.push(
      boxAt(2.4, ground, 2.5, INN_PLASTER, -0.7, ground / 2, 0, { m: PLASTER }),
      ...plinthStones(2.4, 2.5, 0.4, INN_FIELDSTONE, { x: -0.7 }),
      ...placeParts(halfTimbering(2.5, 1.3, 0.4, INN_TIMBER, 0.85, false), { x: 0.5 }),
      ...placeParts(innWindow({ w: 0.4, h: 0.5 }), { x: BACK, y: 1.05, ry: Math.PI }),
    );
    for (const side of [-1, 1])
      parts.push(
        ...placeParts(halfTimbering(2.4, 1.3, 0.4, INN_TIMBER, 0.8, false), sideWallPlace(side, -0.7, side * 1.25)),
      );
  }

  // No shutters beside the door: there is no wall left for them.
  for (const z of [-0.85, 0.85]) {
    // The door's jambs end 0.5 from the middle, and these openings begin at 0.85 - 0.23 = 0.62.
    const pane = innWindow({ w: 0.46, h: 0.58, flowers: true, arch: tier > 0, shutter: false });
    parts.push(...placeParts(pane, { x: 0.52, y: sill, z }));
  }
  // Both looks are spread into the same doorParts call. The timber one leaves arch and double at
  // their defaults, so it gets a straight lintel and a single leaf.
  const stone = { frame: INN_DRESSED, frameM: STONE, arch: true, double: true };
  const wood = { frame: INN_TIMBER, frameM: PLANK };
  parts.push(...placeParts(doorParts({ w: 0.72, h: 1.25, color: INN_DOOR, ...(tier ? stone : wood) }), { x: 0.5 }));
  // The stable takes the light from the left side.
  for (const side of tier > 1 ? [1] : [-1, 1]) {
    for (const x of [-0.1, -1.3])
      parts.push(...placeParts(innWindow({ w: 0.4, h: 0.54 }), sideWallPlace(side, x, side * 1.27, sill)));
  }
  return parts;
}

/**
 * Storey k starts where the one below ends and stands one more JETTY out. For the last k, front
 * and half equal the plan's values, so the roof fits; the two formulas must stay in step.
 */
function upperStorey({ tier, storeys, ground }: InnPlan, k: number): BufferGeometry[] {
  const base = ground + STOREY * k;
  const front = 0.5 + JETTY * (k + 1);
  const half = 1.25 + JETTY * (k + 1);
  const long = front - BACK;
  const middle = (front + BACK) / 2;
  const sill = base + 0.62;
  // True for the storey right under the roof. It changes the front timbering and gives the left
  // wall its second window.
  const top = k === storeys - 1;
  const flowers = tier > 1;
  const parts = [
    boxAt(long, STOREY, 2 * half, jitterColor(INN_PLASTER, 5 * k + 1, 0.02), middle, base + STOREY / 2, 0, {
      m: PLASTER,
    }),
    ...placeParts(halfTimbering(2 * half, STOREY, base, INN_TIMBER, 0.9, top), { x: front }),
    ...placeParts(halfTimbering(2 * half, STOREY, base, INN_TIMBER, 0.9, false), { x: BACK, ry: Math.PI }),
  ];
  // Six joist ends carry the overhang. Each is 0.23 long and ends flush with the upper front, so
  // 0.1 of it sits inside the wall below, which stands 0.13 further back. The outer ones stay 0.18
  // inside the corners.
  for (let joist = 0; joist < 6; joist++) {
    const z = (joist / 5 - 0.5) * 2 * (half - 0.18);
    parts.push(boxAt(0.23, 0.1, 0.1, INN_TIMBER, front - 0.115, base - 0.04, z, { m: PLANK }));
  }
  // In the middle of the bays between the posts, with room for the shutters.
  for (const bay of [-1, 0, 1]) {
    const pane = innWindow({ w: 0.36, h: 0.56, flowers: flowers && bay !== 0 });
    parts.push(...placeParts(pane, { x: front + 0.02, y: sill, z: (bay * 2 * half) / 3 }));
  }
  for (const side of [-1, 1]) {
    parts.push(
      ...placeParts(
        halfTimbering(long, STOREY, base, INN_TIMBER, 0.85, false),
        sideWallPlace(side, middle, side * half),
      ),
    );
    // The left wall has a single window on a storey with another above it, which happens at tier 4
    // for k = 0. Otherwise both sides get two.
    for (const x of side > 0 || top ? [0.65, -0.55] : [0.65]) {
      const pane = innWindow({ w: 0.4, h: 0.54, flowers: flowers && side > 0 });
      parts.push(...placeParts(pane, sideWallPlace(side, middle + x, side * (half + 0.02), sill)));
    }
  }
  // Half a turn makes the windows face backward, and the 0.02 sets them just outside the wall.
  for (const z of [-0.6, 0.6])
    parts.push(...placeParts(innWindow({ w: 0.4, h: 0.5 }), { x: BACK - 0.02, y: sill, z, ry: Math.PI }));
  return parts;
}

/**
 * Spans the topmost storey, with the ridge along x and the gables at front and back. The roundels
 * sit in those gables at a share of the rise, so they move along when the roof gets steeper.
 */
function mainRoof({ tier, eaves, rise, front, half }: InnPlan): BufferGeometry[] {
  const parts = [
    ...gableRoof(2 * half, front - BACK, rise, eaves, INN_ROOF, {
      ridgeX: true,
      x: (front + BACK) / 2,
      over: 0.3,
      fill: INN_PLASTER,
      barge: INN_TIMBER,
      ridge: INN_RIDGE,
    }),
    boxAt(0.07, 0.1, 2 * half, INN_TIMBER, front + 0.035, eaves + 0.05, 0, { m: PLANK }),
    boxAt(0.07, 0.1, 2 * half, INN_TIMBER, BACK - 0.035, eaves + 0.05, 0, { m: PLANK }),
    ...placeParts(gableRoundel(0.2), { x: front, y: eaves + 0.42 * rise }),
    ...placeParts(gableRoundel(0.18), { x: BACK, y: eaves + 0.4 * rise, ry: Math.PI }),
  ];
  // Uprights on both sides of the front roundel. Their length is a share of the rise: at z = 0.42
  // the slope is still about 0.66 of the rise high even on the narrowest inn, so 0.55 stays under
  // it.
  for (const z of [-0.42, 0.42])
    parts.push(boxAt(0.06, 0.55 * rise, 0.09, INN_TIMBER, front + 0.03, eaves + 0.275 * rise, z, { m: PLANK }));
  // Each row holds the x of the right and the left dormer, and undefined means none. At tier 1 the
  // cross gable covers about -1.1 to 0.25 on the right, where the dormer at -0.8 stood, so that
  // one goes; from tier 2 it returns behind the gable at -1.65. The empty row covers a tier
  // outside the table.
  const [right, left] = ([[-0.8], [undefined, -0.25], [-1.65, -0.25], [-1.65, -0.25], [-1.65, 0.25]] as const)[tier] ?? []; // biome-ignore format: a row by tier
  if (right !== undefined) parts.push(...innDormer(right, half / 2, 1, eaves + rise / 2));
  // Half way out and half way up is a point on the slope, since the roof falls from the ridge at z
  // = 0 to the eaves at half.
  if (left !== undefined) parts.push(...innDormer(left, half / 2, -1, eaves + rise / 2));
  return parts;
}

/** A second gable that looks over the yard on the right. */
function crossGable({ tier, eaves, rise, front, half }: InnPlan): BufferGeometry[] {
  // The gable starts at the main ridge, z = 0, and ends 0.3 beyond the upper wall. With 0.92 of
  // the rise its own ridge stays below the main one.
  const x = (front + BACK) / 2 + 0.2;
  const end = half + 0.3;
  const parts = [
    ...gableRoof(1.36, end, 0.92 * rise, eaves, shadeColor(INN_ROOF, 0.93), {
      x,
      z: end / 2,
      over: 0.2,
      fill: INN_PLASTER,
      barge: INN_TIMBER,
      ridge: INN_RIDGE,
    }),
    boxAt(1.36, 0.12, 0.08, INN_TIMBER, x, eaves + 0.04, end + 0.035, { m: PLANK }),
    ...placeParts(
      innWindow({ w: 0.36, h: 0.44, arch: true, shutter: false, flowers: tier > 1 }),
      sideWallPlace(1, x, end, eaves + 0.276 * rise + 0.08),
    ),
  ];
  // An upright beside the window and a slanted brace under the overhang, once for each side of the
  // gable.
  for (const side of [-1, 1]) {
    parts.push(
      boxAt(0.07, 0.46 * rise, 0.06, INN_TIMBER, x + side * 0.3, eaves + 0.23 * rise, end + 0.03, { m: PLANK }),
      boxAt(0.08, 0.42, 0.08, INN_TIMBER, x + side * 0.6, eaves - 0.16, half + 0.15, { rx: 0.62, m: PLANK }),
    );
  }
  return parts;
}

/**
 * The shares of the rise in foot and height add up to 1, so foot plus height comes to a fixed
 * amount over the ridge: 0.7, or 0.45 at tier 0. Smoke starts 0.15 above that. The foot lies lower
 * than the roof slope at this z, which leaves no gap under the chimney.
 */
function innChimney({ tier, eaves, rise, half }: InnPlan): BufferGeometry[] {
  const [x, z] = tier ? [-1.45, -0.55 * half] : [-1.5, -0.55];
  const [foot, height, smoke] = tier ? [0.3, 0.7 * rise + 0.7, 0.85] : [0.4, 0.6 * rise + 0.45, 0.6];
  return [...chimney(x, z, eaves + foot * rise, height, 0x9a6a50), ...chimneySmoke(-1.4, eaves + rise + smoke, z)];
}

/**
 * The cupola takes the middle of the ridge, which is why innRoofPoint moves forward at this tier.
 * The brackets reach from the front wall at 0.5 to 0.8, and the baskets hang at 0.78, just inside
 * their ends.
 */
function bellAndBaskets({ eaves, rise, front }: InnPlan): BufferGeometry[] {
  return [
    ...bellCupola((front + BACK) / 2 - 0.15, eaves + rise - 0.25, 0),
    ...[-1.18, 1.18].flatMap((z) => [
      boxAt(0.3, 0.04, 0.04, IRON_COLOR, 0.65, 1.48, z),
      ...hangingBasket(0.78, 1.48, z),
    ]),
  ];
}

/** Leans on the inn's left wall, its door toward the street. */
function stable(): BufferGeometry[] {
  // Middle of the shed. With a depth of 1.07 it reaches from z = -2.32 to -1.25, the inn's left
  // wall, and with a length of 2.22 its front ends at x = 0.62, where the door is placed.
  const [x, z] = [-0.49, -1.785];
  // Profile of the wedge: 0.27 high at the inn and nothing at the outer edge 1.07 away. The
  // quarter turn points its length away from the inn, and it starts at 1.18 to sink a little into
  // the walls, which end at 1.2.
  const loft = [[0, 0], [1.07, 0], [0, 0.27]] as const; // biome-ignore format: a wedge under the roof
  return [
    ...plinthStones(2.22, 1.07, 0.25, INN_FOOTING, { x, z }),
    boxAt(2.22, 1.2, 1.07, jitterColor(INN_PLANK, 4, 0.05), x, 0.6, z, { m: PLANK }),
    prismPart(loft, 2.22, jitterColor(INN_PLANK, 6, 0.05), { x, y: 1.18, z: -1.25, ry: RIGHT_ANGLE, m: PLANK }),
    ...[-1.55, x, 0.57].map((px) => boxAt(0.1, 1.2, 0.1, INN_TIMBER, px, 0.6, -2.28, { m: PLANK })),
    boxAt(0.1, 1.4, 0.1, INN_TIMBER, 0.57, 0.7, -1.3, { m: PLANK }),
    ...leanToRoof(1.15, 2.52, 0.3, 1.48, shadeColor(INN_ROOF, 0.92), { kind: 'tile', x, z: -1.25, ry: RIGHT_ANGLE }),
    ...placeParts(stableDoor(), { x: 0.62, z }),
    boxAt(0.36, 0.3, 0.75, INN_PLANK, 1.12, 0.2, -1.835, { m: PLANK }),
    boxAt(0.28, 0.02, 0.67, 0x3a7090, 1.12, 0.345, -1.835),
    ...[-0.25, 0.25].map((dz) => boxAt(0.4, 0.08, 0.08, INN_TIMBER, 1.12, 0.04, -1.835 + dz, { m: PLANK })),
    ...cargoStack(1.62, -2.05, 0.2),
    ...cargoStack(-1.85, -1.97, 0),
  ];
}
