/*
 * Turns a map template into finished coordinates: walkable shapes, arenas, checkpoints, packs,
 * chests and nooks. buildLayout first fills in the path's widths, since the later steps read them,
 * then lays the ground, to which placeChests adds the nooks. levelOf builds a level on first
 * demand and hands the same object to whoever asks again, so a change to it would show in every
 * run on that map. The current level is kept apart from this cache and falls back to the default
 * map.
 */
import { fastAtan2 } from '../../core/math';
import { DEFAULT_MAP, TITAN_MAPS } from './maps';
import type {
  Biome,
  Checkpoint,
  LevelArena,
  LevelChest,
  LevelPack,
  LevelSpur,
  TitanLayout,
  TitanMapTemplate,
  TitanState,
  WalkShape,
} from './types';

/** Turns a drawn-up map into the level that everybody walks on. */

/** Room between the rim of an arena and the mouth of its closed way out. */
const GATE_MARGIN = 2;
/** A nook beside the path: its corridor beyond the path's edge, half the corridor's width, its own radius. */
const SPUR = { len: 7, r: 2.6, cr: 5 } as const;
const PACK_AGGRO = 12;
/** Where the monsters of a pack stand: to the side, and back towards where the party comes from. */
const MOB_OFFSETS: readonly (readonly [side: number, back: number])[] = [
  [0, 0],
  [-2.4, 1.2],
  [2.4, 1.2],
  [-1.3, -2.4],
  [1.5, -2.6],
];

/**
 * The piece of path between two neighbouring points. The vector dx, dz spans its full length, so
 * divide by length for a direction; width and biome come from the point where it ends.
 */
interface Stretch {
  x: number;
  z: number;
  dx: number;
  dz: number;
  length: number;
  r: number;
  bi: Biome;
}

type Spine = TitanMapTemplate['spine'];

function pointAt(spine: Spine, k: number): Spine[number] {
  const point = spine[k];
  // Also stops an arena placed on point 0, which would ask for the stretch before it at index -1.
  if (!point) throw new Error(`No point ${k} on the path`);
  return point;
}

function stretchAt(spine: Spine, k: number): Stretch {
  const [x, z, before] = pointAt(spine, k);
  const [x2, z2, r, bi] = pointAt(spine, k + 1);
  const dx = x2 - x;
  const dz = z2 - z;
  return { x, z, dx, dz, length: Math.sqrt(dx * dx + dz * dz), r: r || before, bi };
}

/** Widths of 0 mean "as before". */
function widthsFilled(spine: Spine): Spine {
  let width = 0;
  return spine.map(([x, z, r, bi]) => {
    // Widths 11, 8, 0, 0 become 11, 8, 8, 8.
    width = r || width;
    return [x, z, width, bi];
  });
}

/**
 * Entry and exit lie on the rim, towards the previous and the next point of the path. The titan
 * map's first arena, radius 22 at (0, -200), is entered from (-12, -135), which puts its entry
 * near (-4, -178.4). An arena at the end of the path has no next point and gets an exit straight
 * towards negative z.
 */
function arenasOf(spine: Spine, template: TitanMapTemplate): LevelArena[] {
  return template.arenas.map(([k, r, boss]) => {
    const [x, z, , bi] = pointAt(spine, k);
    const before = stretchAt(spine, k - 1);
    const after = k + 1 < spine.length ? stretchAt(spine, k) : undefined;
    return {
      x,
      z,
      r,
      boss,
      bi,
      inX: x - (before.dx / before.length) * r,
      inZ: z - (before.dz / before.length) * r,
      outX: after ? x + (after.dx / after.length) * r : x,
      outZ: after ? z + (after.dz / after.length) * r : z - r,
    };
  });
}

function groundOf(spine: Spine, arenas: readonly LevelArena[], spineArena: readonly number[]): WalkShape[] {
  const [campX, campZ, campR] = pointAt(spine, 0);
  const shapes: WalkShape[] = [{ k: 'circ', x: campX, z: campZ, r: campR, bi: 'camp', gate: -1 }];
  for (let k = 0; k + 1 < spine.length; k++) {
    const { x, z, dx, dz, length, r, bi } = stretchAt(spine, k);
    // Points without an arena give -1, for which arenas has no entry, so their stretch stays in
    // one piece.
    const gate = spineArena[k] ?? -1;
    const arena = arenas[gate];
    let x1 = x;
    let z1 = z;
    if (arena) {
      // The stretch is cut so that its open part starts clear of the arena. That part has a round
      // end reaching back by r, hence r in the sum: with radius 22 and width 8 the cut lies 32
      // from the centre and the open ground begins at 24. The stretch after an arena must be
      // longer than this sum, or the cut falls beyond its end.
      const share = (arena.r + GATE_MARGIN + r) / length;
      x1 = x + dx * share;
      z1 = z + dz * share;
      shapes.push({ k: 'cap', x1: x, z1: z, x2: x1, z2: z1, r, bi, gate });
    }
    shapes.push({ k: 'cap', x1, z1, x2: x + dx, z2: z + dz, r, bi, gate: -1 });
  }
  for (const { x, z, r, bi } of arenas) shapes.push({ k: 'circ', x, z, r, bi, gate: -1 });
  return shapes;
}

function checkpointsOf(spine: Spine, template: TitanMapTemplate): Checkpoint[] {
  const [campX, campZ] = pointAt(spine, 0);
  const cps: Checkpoint[] = [{ x: campX, z: campZ - 2, bi: 'camp', arena: -1 }];
  template.arenas.forEach(([k, radius], arena) => {
    const [x, z, , bi] = pointAt(spine, k);
    const before = stretchAt(spine, k - 1);
    const land = pointAt(spine, k - 1)[3];
    // Radius + 12 before the arena's centre, but not further back than the stretch begins.
    const f = Math.min(1, (radius + 12) / before.length);
    // Takes the biome of the land before the arena, unless that is still the camp.
    cps.push({ x: x - before.dx * f, z: z - before.dz * f, bi: land === 'camp' ? bi : land, arena: -1 });
    // The last arena gets no checkpoint inside it.
    if (arena + 1 < template.arenas.length) cps.push({ x, z, bi, arena });
  });
  return cps;
}

function packsOf(spine: Spine, template: TitanMapTemplate): LevelPack[] {
  return template.packs.map(([sec, k, t, side, mobs]) => {
    const { x, z, dx, dz, length } = stretchAt(spine, k);
    // The normal to the path. Where the path runs towards negative z, a positive side lies towards
    // positive x.
    const nx = -dz / length;
    const nz = dx / length;
    return {
      x: x + dx * t + nx * side,
      z: z + dz * t + nz * side,
      aggro: PACK_AGGRO,
      sec,
      mobs: mobs.map((def, i) => {
        // The offsets repeat after five, so a sixth monster would stand on the first one's spot.
        const [s, b] = MOB_OFFSETS[i % MOB_OFFSETS.length] ?? [0, 0];
        return { def, dx: nx * s - (dx / length) * b, dz: nz * s - (dz / length) * b };
      }),
    };
  });
}

/**
 * Also appends the ground of the nooks to the shapes it is given. The side of a chest must be 1 or
 * -1, because it scales the normal that distances are measured along.
 */
function placeChests(
  spine: Spine,
  template: TitanMapTemplate,
  arenas: readonly LevelArena[],
  shapes: WalkShape[],
): { chests: LevelChest[]; spurs: LevelSpur[] } {
  const chests: LevelChest[] = [];
  const spurs: LevelSpur[] = [];
  for (const [sec, k, t, side, tier] of template.chests) {
    const { x, z, dx, dz, length, r: R, bi } = stretchAt(spine, k);
    const vx = (-dz / length) * side;
    const vz = (dx / length) * side;
    const mx = x + dx * t;
    const mz = z + dz * t;
    const face = fastAtan2(-vx, -vz);
    if (tier !== 2) {
      // Chests of other tiers stand on the path itself, 2.4 inside its edge: 5.6 from the middle
      // when R is 8.
      chests.push({ x: mx + vx * (R - 2.4), z: mz + vz * (R - 2.4), tier, sec, arena: -1, face, spur: -1 });
      continue;
    }
    const { len, r, cr } = SPUR;
    const reach = R + len;
    const cx = mx + vx * reach;
    const cz = mz + vz * reach;
    shapes.push({ k: 'cap', x1: mx, z1: mz, x2: cx, z2: cz, r, bi, gate: -1 });
    shapes.push({ k: 'circ', x: cx, z: cz, r: cr, bi, gate: -1 });
    // With R = 8 the nook's centre is 15 from the middle of the path and the chest 17.4, towards
    // the back wall.
    const deep = reach + cr - 2.6;
    // The spur is pushed just after this, so the present length is its index.
    chests.push({ x: mx + vx * deep, z: mz + vz * deep, tier, sec, arena: -1, face, spur: spurs.length });
    spurs.push({ mx, mz, cx, cz, r, cr, sec, bi, R });
  }
  // Leaving out the last arena keeps the indices of the others, which chestReady needs to look up
  // the boss.
  arenas.slice(0, -1).forEach(({ x, z, outX, outZ }, arena) => {
    const dx = outX - x;
    const dz = outZ - z;
    const length = Math.sqrt(dx * dx + dz * dz) || 1;
    const ux = dx / length;
    const uz = dz / length;
    chests.push({ x: x + ux * 7, z: z + uz * 7, tier: 3, sec: arena, arena, face: fastAtan2(-ux, -uz), spur: -1 });
  });
  return { chests, spurs };
}

function buildLayout(template: TitanMapTemplate): TitanLayout {
  const spine = widthsFilled(template.spine);
  // For each point of the path the index of the arena on it, or -1.
  const spineArena = spine.map((_, k) => template.arenas.findIndex(([at]) => at === k));
  const arenas = arenasOf(spine, template);
  const shapes = groundOf(spine, arenas, spineArena);
  const { chests, spurs } = placeChests(spine, template, arenas, shapes);
  const last = arenas.at(-1) ?? { x: 0, z: 0 };
  return {
    id: template.id,
    shapes,
    arenas,
    cps: checkpointsOf(spine, template),
    packs: packsOf(spine, template),
    portal: { x: last.x, z: last.z },
    bounds: template.bounds,
    spine: spine.map(([x, z]) => [x, z]),
    spineArena,
    chests,
    spurs,
  };
}

const levels = new Map<string, TitanLayout>();

/** The level of a run; an unknown map is the Vale itself. */
export function levelOf({ map }: Pick<TitanState, 'map'>): TitanLayout {
  const known = levels.get(map);
  if (known) return known;
  const template = TITAN_MAPS.get(map) ?? DEFAULT_MAP;
  // Stored under the template's id, not the name asked for, so unknown names share the default
  // level and add no entries.
  const level = levels.get(template.id) ?? buildLayout(template);
  levels.set(template.id, level);
  return level;
}

let current: TitanLayout | undefined;

/** Makes a level the one that view, signs and controls read. */
export function setLevel(level: TitanLayout): void {
  current = level;
}

export const currentLevel = (): TitanLayout => current ?? levelOf({ map: DEFAULT_MAP.id });
