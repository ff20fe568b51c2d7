/*
 * Builds three additions to a hall as lists of coloured geometries. The porch and the annex are
 * laid out directly in the hall's coordinates, while the tower is built around its own axis and
 * moved into place at the end. One outline of a wall with an arch serves both the porch and the
 * open top of the tower. Pieces for a wall are made facing +x and turned when they belong on
 * another side. Heights build up from the storey, eave and roof that are passed in, so parts that
 * rest on one another share a base value and must change together.
 */
import { type BufferGeometry, TorusGeometry } from 'three';
import { DETAIL_MAT } from '../detail';
import { boxPrim, coloredMesh, placeParts, RIGHT_ANGLE, type Spot } from '../kit';
import {
  GUILD_COBBLE,
  GUILD_CREAM,
  GUILD_DOOR,
  GUILD_PLINTH,
  GUILD_SHADOW,
  GUILD_STONE,
  GUILD_TRIM,
} from './guildcolors';
import { archedWindow, guildBanner, guildPennant } from './guildparts';
import { BRASS_COLOR, GOLD_COLOR, IRON_COLOR, jitterColor, shadeColor } from './kit/color';
import { ballAt, boxAt, coneAt, drumAt } from './kit/forms';
import { doorParts } from './kit/openings';
import { sideWallPlace } from './kit/place';
import { pyramidRoof } from './kit/roofs';
import { archRing, type Outline, prismPart } from './kit/solids';
import { ledgeBand, merlonRow, stripedAwning } from './kit/walls';
import { lanternParts } from './props';

/** What the guild adds to its hall: loggias, a bell tower and a battlemented annex. */

const { CLOTH, COBBLE, SLATE, STONE } = DETAIL_MAT;

/** What the guild's level and its discipline make of them. */
interface GuildDress {
  /**
   * Porches gain a lantern from level 5 and a cloth on the balcony from 6. The tower's height is
   * counted from level 7, and its clocks appear at 8.
   */
  readonly level: number;
  readonly color: number;
  readonly roof: number;
  /** The greatest ones have gold on dark roofs. */
  readonly dark: boolean;
}

/** A wall with a round-headed opening that stands on the ground. */
function archOutline(halfWidth: number, crown: number, top: number, opening: number): Outline {
  // Height at which the round head begins. With a crown of 0.72 and an opening of 0.24 it is 0.48.
  // `opening` is a radius, half the clear width.
  const spring = crown - opening;
  // Nine points go over the arch from left to right in steps of 22.5 degrees; the fifth is the
  // crown.
  const arc = Array.from({ length: 9 }, (_, k): [number, number] => {
    const angle = Math.PI - (k * Math.PI) / 8;
    return [opening * Math.cos(angle), spring + opening * Math.sin(angle)];
  });
  // The line runs along the ground, up and over the opening and back round the outside. Wall and
  // arch are thus one closed outline without a hole. `opening` must stay below `halfWidth`, and
  // `crown` below `top`.
  return [[-halfWidth, 0], [-opening, 0], ...arc, [opening, 0], [halfWidth, 0], [halfWidth, top], [-halfWidth, top]]; // biome-ignore format: around the arch
}

/**
 * The z range holds distances from the entrance without a sign; `loggiaParts` multiplies them by
 * `side` to mirror the porch.
 */
interface Porch {
  /** From the hall's wall to the front. */
  readonly x: readonly [number, number];
  /** From the entrance outward. */
  readonly z: readonly [number, number];
  /**
   * The arches end 0.14 below this height and the porch walls 0.1 above it.
   */
  readonly storey: number;
}

/** An arcaded porch with a balcony on top, on one side of the entrance. */
export function loggiaParts(
  { level, color, dark }: GuildDress,
  side: number,
  { x: [x0, x1], z: [zIn, zOut], storey }: Porch,
): BufferGeometry[] {
  // `deep` must be more than 0.24, since the arch at the end keeps 0.12 of wall on either side.
  const [deep, wide] = [x1 - x0, zOut - zIn];
  const [xm, zm] = [(x0 + x1) / 2, side * (zIn + wide / 2)];
  const [crown, top] = [storey - 0.14, storey + 0.1];
  // Keeps at least 0.1 of wall beside the front arch. The radius stops growing at 0.29, once the
  // porch is 0.78 wide.
  const opening = Math.min(0.29, wide / 2 - 0.1);
  const door = archOutline(wide / 2, crown, top, opening);
  const end = archOutline(deep / 2, crown, top, deep / 2 - 0.12);
  const parts = [
    prismPart(door, 0.2, GUILD_TRIM, { x: x1 - 0.1, z: zm, ry: RIGHT_ANGLE, m: STONE }),
    prismPart(end, 0.2, GUILD_TRIM, { x: xm, z: side * (zOut - 0.1), m: STONE }),
    archRing(opening + 0.03, 0.045, shadeColor(GUILD_TRIM, 0.78), { x: x1 + 0.005, y: crown - opening, z: zm }, 6),
    boxAt(deep, 0.05, wide, GUILD_COBBLE, xm, 0.025, zm, { m: COBBLE }),
    boxAt(deep + 0.1, 0.12, wide + 0.04, GUILD_STONE, xm + 0.05, top + 0.06, side * (zIn + (wide + 0.04) / 2), { m: STONE }), // biome-ignore format: the balcony's floor
  ];

  // Upper face of the balcony slab, from which posts, balusters and rails are measured. For a
  // storey of 1.5, `top` is 1.6 and the floor is at 1.72.
  const floor = top + 0.12;
  const [xr, zr] = [x1 + 0.02, side * (zOut - 0.04)];
  const inner = side * (zIn + 0.06);
  // Three posts are enough: the balcony has rails along the front and the outer end. Its inner
  // side, toward the entrance, stays open.
  for (const [x, z] of [[xr, inner], [xr, zr], [x0 + 0.08, zr]] as const) // biome-ignore format: the posts
    parts.push(boxAt(0.14, 0.42, 0.14, GUILD_TRIM, x, floor + 0.21, z, { m: STONE }));
  for (const z of [inner, zr])
    parts.push(coneAt(0.075, 0.16, 4, dark ? GOLD_COLOR : GUILD_TRIM, xr, floor + 0.5, z, { ry: Math.PI / 4 }));
  const baluster = (x: number, z: number) =>
    boxAt(0.06, 0.3, 0.06, GUILD_TRIM, x, floor + 0.15, z, { ry: Math.PI / 4 });
  // Number of gaps along the front, about 0.17 each. The loop leaves out both ends, where the
  // posts stand. A porch 1 wide has six gaps and five balusters, and a very narrow one still has
  // one.
  const count = Math.max(2, Math.round(wide / 0.17));
  for (let k = 1; k < count; k++) parts.push(baluster(xr, side * (zIn + 0.06 + (k * (wide - 0.1)) / count)));
  // The outer end has three balusters at any depth, evenly set between the wall post and the
  // corner post.
  for (let k = 1; k < 4; k++) parts.push(baluster(x0 + 0.08 + (k * (xr - x0 - 0.08)) / 4, zr));
  parts.push(
    boxAt(0.12, 0.06, wide, GUILD_TRIM, xr, floor + 0.34, zm, { m: STONE }),
    boxAt(xr - x0, 0.06, 0.12, GUILD_TRIM, (x0 + xr) / 2, floor + 0.34, zr, { m: STONE }),
  );
  // The cloth hangs in front of the rail, its 0.08 offset putting it just clear of the rail's
  // outer face.
  if (level >= 6) {
    parts.push(
      boxAt(0.03, 0.4, 0.6 * wide, color, xr + 0.08, floor + 0.14, zm, { m: CLOTH }),
      boxAt(0.04, 0.05, 0.62 * wide, GOLD_COLOR, xr + 0.085, floor - 0.06, zm),
    );
  }
  // The lantern hangs in the middle of the porch, on a rod that ends 0.01 below the balcony slab.
  if (level >= 5) {
    parts.push(
      ...lanternParts(xm, storey - 0.64, zm, 0xffd070, 0.9),
      boxAt(0.02, 0.4, 0.02, IRON_COLOR, xm, storey - 0.11, zm),
    );
  }
  return parts;
}

// The bell tower

const WIDE = 1.05;
/**
 * Height of the open bell storey. The tower sets its roof this far above the shaft, so the two
 * stay joined if it changes. It must stay above the 0.72 of the arches' crown.
 */
const BELFRY = 0.85;

/** Heights of the hall that it stands beside; `rise` is that of the roof. */
interface HallHeights {
  readonly storey: number;
  readonly eave: number;
  readonly rise: number;
}

export function guildTower(
  { level, color, roof, dark }: GuildDress,
  [x, z]: Spot,
  { storey, eave, rise }: HallHeights,
): BufferGeometry[] {
  // The shaft ends 0.45 above the ridge at level 7 and gains 0.12 with every level. An eave of 3
  // and a rise of 1.5 give 4.95, and 5.07 at level 8.
  const high = eave + rise + 0.45 + 0.12 * (level - 7);
  const half = WIDE / 2;
  const ledge = { t: 0.1, out: 0.05 };
  // Everything is placed around the tower's axis with its foot at 0. The bell storey starts at
  // `high` and the roof at `high + BELFRY`. The -x side gets no window.
  const parts = [
    boxAt(WIDE, high, WIDE, GUILD_STONE, 0, high / 2, 0, { m: STONE }),
    boxAt(WIDE + 0.12, 0.4, WIDE + 0.12, GUILD_PLINTH, 0, 0.2, 0, { m: STONE }),
    ledgeBand(WIDE, WIDE, storey + 0.02, GUILD_TRIM, ledge),
    ledgeBand(WIDE, WIDE, high - 0.06, GUILD_TRIM, { t: 0.12, out: 0.07 }),
    ...placeParts(archedWindow(0.26, 0.52), { x: half, y: 0.55 * storey }),
    ...placeParts(archedWindow(0.26, 0.52), { x: half, y: eave - 0.1 }),
    ...placeParts(archedWindow(0.26, 0.52), sideWallPlace(-1, 0, -half, eave - 0.1)),
    ...placeParts(archedWindow(0.24, 0.46), sideWallPlace(1, 0, half, eave + rise - 0.05)),
    ...placeParts(belfry(), { y: high }),
    ...placeParts(towerRoof(color, roof, dark), { y: high + BELFRY }),
  ];
  [-1, 1].forEach((sx, i) => {
    [-1, 1].forEach((sz, j) => {
      // Corner strips rise from the plinth's top at 0.4 to the end of the shaft and stand 0.03 out
      // of the wall. The seeds 0, 1, 3 and 4 differ, so each corner gets its own shade.
      const pilaster = jitterColor(GUILD_TRIM, 3 * i + j, 0.05);
      parts.push(boxAt(0.2, high - 0.4, 0.2, pilaster, 0.455 * sx, (high + 0.4) / 2, 0.455 * sz, { m: STONE }));
    });
  });
  // Clocks go on the +x and +z faces only.
  if (level >= 8) {
    parts.push(
      ...placeParts(towerClock(), { x: half, y: high - 0.5 }),
      ...placeParts(towerClock(), sideWallPlace(1, 0, half, high - 0.5)),
    );
  }
  // The move comes last, so nothing above needs to know where the tower stands.
  return placeParts(parts, { x, z });
}

function towerClock(): BufferGeometry[] {
  // A torus is made in the x-y plane, so it is turned to make the rim face +x like the dial. The
  // long hand points up and the short one toward +z, which is left for someone facing the dial:
  // nine o'clock.
  return [
    drumAt(0.26, 0.26, 0.05, 10, GUILD_CREAM, 0.02, 0, 0, { rz: RIGHT_ANGLE }),
    coloredMesh(new TorusGeometry(0.26, 0.035, 3, 10).rotateY(RIGHT_ANGLE), GOLD_COLOR, { x: 0.05 }),
    boxAt(0.02, 0.18, 0.03, GUILD_SHADOW, 0.055, 0.08, 0),
    boxAt(0.02, 0.03, 0.14, GUILD_SHADOW, 0.055, 0, 0.06),
  ];
}

/** Open on all sides, so that the bell is seen. */
function belfry(): BufferGeometry[] {
  // Dark plates close the floor and the ceiling, both within the storey's own height.
  const parts = [
    boxAt(0.9, 0.04, 0.9, GUILD_SHADOW, 0, 0.02, 0),
    boxAt(0.9, 0.04, 0.9, GUILD_SHADOW, 0, BELFRY - 0.02, 0),
    drumAt(0.02, 0.02, 0.24, 5, IRON_COLOR, 0, 0.7, 0),
    drumAt(0.1, 0.2, 0.3, 9, BRASS_COLOR, 0, 0.46, 0),
    ballAt(0.05, BRASS_COLOR, 0, 0.29, 0),
  ];
  // The arch begins at 0.72 - 0.24 = 0.48, the height given to the ring around it below. Change
  // them together.
  const face = archOutline(0.31, 0.72, BELFRY, 0.24);
  // One side is a wall with its arch and a single corner pier. Four quarter turns then supply four
  // walls and four piers, with no corner built twice.
  for (let k = 0; k < 4; k++) {
    const side = [
      prismPart(face, 0.12, GUILD_TRIM, { x: 0.44, ry: RIGHT_ANGLE, m: STONE }),
      archRing(0.26, 0.04, shadeColor(GUILD_TRIM, 0.8), { x: 0.5, y: 0.48 }, 6),
      boxAt(0.22, BELFRY, 0.22, GUILD_TRIM, 0.415, BELFRY / 2, 0.415, { m: STONE }),
    ];
    parts.push(...placeParts(side, { ry: k * RIGHT_ANGLE }));
  }
  return parts;
}

function towerRoof(color: number, roof: number, dark: boolean): BufferGeometry[] {
  const metal = dark ? GOLD_COLOR : BRASS_COLOR;
  // The corner spikes stand on the slab's top at 0.12. An eighth of a turn brings the flat sides
  // of the four-sided cones in line with the walls.
  const spikes = [-1, 1].flatMap((sx) =>
    [-1, 1].map((sz) =>
      coneAt(0.07, 0.32, 4, dark ? GOLD_COLOR : GUILD_TRIM, 0.555 * sx, 0.28, 0.555 * sz, { ry: Math.PI / 4 }),
    ),
  );
  // The pennant's foot at 1.72 lies inside the ball, which hides where the pole begins.
  return [
    boxAt(1.25, 0.12, 1.25, GUILD_TRIM, 0, 0.06, 0, { m: STONE }),
    ...pyramidRoof(0.8, 0.8, 1.6, 0.1, roof, { m: SLATE, over: 0.12, rows: 5 }),
    ...spikes,
    ballAt(0.08, metal, 0, 1.74, 0),
    ...placeParts(guildPennant(color, dark), { y: 1.72 }),
  ];
}

// The annex

/** Against the hall's end at `depth`, with a terrace on top. */
export function guildAnnex(
  { color, dark }: GuildDress,
  [x0, x1]: readonly [number, number],
  depth: number,
  storey: number,
): BufferGeometry[] {
  // The near end goes 0.05 into the hall so that no gap shows. The far end is fixed at 2.45, so a
  // greater `depth` makes the annex shorter. At a depth of 1.2 it is 1.3 deep.
  const [near, far] = [depth - 0.05, 2.45];
  const [wide, deep] = [x1 - x0, far - near];
  const [x, z] = [(x0 + x1) / 2, (near + far) / 2];
  // Edge of the terrace; the merlons, paving and corner posts are set from this height.
  const top = storey + 0.5;
  const merlons = { size: 0.24, h: 0.26 };
  const shutter = shadeColor(color, 0.85);
  const door = { w: 0.5, h: 1.05, color: GUILD_DOOR, frame: GUILD_TRIM };
  const parts = [
    boxAt(wide, top, deep, GUILD_STONE, x, top / 2, z, { m: STONE }),
    ledgeBand(wide, deep, top, GUILD_TRIM, { x, z, t: 0.12, out: 0.07 }),
    coloredMesh(boxPrim(wide - 0.1, 0.05, deep - 0.1), 0x8a8276, { x, y: top + 0.05, z, m: COBBLE }),
    ...merlonRow(deep, 'z', top + 0.06, 0.14, GUILD_TRIM, { x: x1 + 0.02, z, ...merlons }),
    ...merlonRow(wide, 'x', top + 0.06, 0.14, GUILD_TRIM, { x, z: 2.47, ...merlons }),
    ...placeParts(doorParts(door), { x: x1, z }),
    ...placeParts(stripedAwning(0.82, 0.4, [color, GUILD_CREAM], 0.24), { x: x1, y: 1.46, z }),
    ...placeParts(guildBanner(0.75, 0.28, color, dark), sideWallPlace(1, x, far, 0.58 * top)),
  ];
  // The plinth leaves the door free.
  for (const side of [-1, 1]) {
    // Length of each plinth piece beside the door, starting 0.39 from the middle and ending 0.05
    // past the wall. For a depth of 1.3 it is 0.31. The annex must be deeper than 0.68, or nothing
    // is left of it.
    const end = deep / 2 + 0.05 - 0.39;
    parts.push(
      boxAt(wide + 0.1, 0.3, end, GUILD_PLINTH, x, 0.15, z + side * (0.39 + end / 2), { m: STONE }),
      ...placeParts(archedWindow(0.28, 0.64, GUILD_TRIM, shutter), sideWallPlace(1, x + 0.54 * side, far, 0.5 * top)),
    );
  }
  // Posts at three corners. The fourth, at `x0` on the hall's side, gets none.
  for (const [px, pz] of [
    [x1 + 0.02, 2.47],
    [x1 + 0.02, depth + 0.05],
    [x0 - 0.02, 2.47],
  ] as const) {
    // biome-ignore format: the corners
    parts.push(
      boxAt(0.22, 0.4, 0.22, GUILD_TRIM, px, top + 0.26, pz, { m: STONE }),
      coneAt(0.1, 0.24, 4, dark ? GOLD_COLOR : GUILD_TRIM, px, top + 0.58, pz, { ry: Math.PI / 4 }),
    );
  }
  return parts;
}
