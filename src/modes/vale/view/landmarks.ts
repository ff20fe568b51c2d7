/*
 * Puts the large things of a level on its Site: lava rivers and landmarks beside the roads,
 * statues at the gates, props round the camp. Rivers, landmarks and statues test a spot for
 * clearance and for what was occupied before, and then occupy it themselves, so the order of the
 * calls decides who gets the ground. The two generators yield between roads, which lets a caller
 * spread the work over several slices.
 */
import { facing } from '../../../core/math';
import { biomeMix, clearanceAt, type RoadSegment, roadSegments } from './fields';
import { gateHalfWidth } from './gates';
import { BIOMES, type BiomeIndex, biomeIndex, GATE_STONE, GATE_TRIM } from './looks';
import { allowedHeight, isFree, occupy, place, type Site, withinLevel } from './place';
import { campBanner, campProp, knightStatue } from './props/camp';
import { canyonFall, giantSkull, giantSword } from './props/canyon';
import { giantAnvil, lavaRiver, volcano, wyrmSkull } from './props/fire';
import { frozenPond, iceFall, iceSkeleton } from './props/ice';
import { type PropRecord, propRecord, type Random } from './props/parts';
import { voidRift, voidShrine } from './props/void';

/** The large things that have a place of their own: rivers of lava, landmarks, guardians, and the camp. */

type Spot = readonly [x: number, z: number];

const RIVER_WIDTH = 4.2;

/** Each road through the fire lands has its river, now on the one side, now on the other. */
export function* lavaRivers(site: Site): Generator<void> {
  const { shape, batches } = site;
  const roads = roadSegments().filter(({ bi }) => bi === 'fire');
  for (const [k, { x1, z1, x2, z2, r }] of roads.entries()) {
    const length = Math.hypot(x2 - x1, z2 - z1);
    const side = k % 2 === 1 ? 1 : -1;
    const [dx, dz] = [(x2 - x1) / length, (z2 - z1) / length];
    const phase = 6 * shape();
    let run: Spot[] = [];
    // Ends the stretch gathered so far. Five spots or more become a river, filed under the band of
    // its middle spot; fewer are dropped and their ground stays free. Either way the next stretch
    // starts empty.
    const close = (): void => {
      const middle = run[run.length >> 1];
      if (run.length >= 5 && middle) {
        const river = lavaRiver(run, RIVER_WIDTH, shape);
        const band = batches.bandOf(middle[1]);
        batches.raw(band, 'solid', river.g);
        batches.raw(band, 'lava', river.lava);
        batches.raw(band, 'glow', river.glow);
        // Occupied only now and not while the stretch grows: its spots lie about 3.5 apart, so one
        // that was taken at once could refuse the next.
        for (const [x, z] of run) occupy(site, x, z, 2.6);
      }
      run = [];
    };
    for (let s = 0; s <= length; s += 3.5) {
      // The river winds between r + 4.3 and r + 8.7 from the middle line of the road.
      const away = side * (r + 6.5 + 2.2 * Math.sin(0.09 * s + phase));
      const [x, z] = [x1 + dx * s - dz * away, z1 + dz * s + dx * away];
      if (clearanceAt(x, z) < -3.6 && isFree(site, x, z, 2.1)) run.push([x, z]);
      else close();
    }
    // The last stretch may reach the end of the road without a refused spot to close it.
    close();
    yield;
  }
}

type Landmark = (rng: Random) => PropRecord;

/** In turn along the roads of each land; the meadow has none. */
const LANDMARKS: Readonly<Partial<Record<BiomeIndex, readonly Landmark[]>>> = {
  1: [giantSword, giantSkull, canyonFall],
  2: [iceSkeleton, (rng) => frozenPond(rng, 6.5), iceFall],
  3: [wyrmSkull, giantAnvil, volcano],
  4: [voidShrine, voidRift, voidRift],
};

/**
 * Tries a single spot: share of the way along the road, then sideways by the road's r, the prop's
 * r and the gap. With 4, 3 and 1.5 the prop's middle stands 8.5 from the line. Every refusal comes
 * before anything is added or occupied, so the caller can go on with the same prop.
 */
function placeBeside(
  site: Site,
  prop: PropRecord,
  road: RoadSegment,
  share: number,
  side: number,
  gap: number,
): boolean {
  const { x1, z1, x2, z2, r } = road;
  const length = Math.hypot(x2 - x1, z2 - z1);
  const [nx, nz] = [(-side * (z2 - z1)) / length, (side * (x2 - x1)) / length];
  const away = r + prop.r + gap;
  const x = x1 + (x2 - x1) * share + nx * away;
  const z = z1 + (z2 - z1) * share + nz * away;
  if (!withinLevel(site, x, z, 20) || clearanceAt(x, z) > -(prop.r + 0.8)) return false;
  if (allowedHeight(x, z) < prop.h || !isFree(site, x, z, prop.r)) return false;
  const { a, b, t } = biomeMix(x, z);
  // Where two lands mix, the one with the larger part must be the road's own: t = 0.3 asks a, t =
  // 0.5 already asks b.
  if ((t < 0.5 ? a : b) !== biomeIndex(road.bi)) return false;
  site.batches.add(prop, x, z, 1, 1, facing(-nx, -nz));
  occupy(site, x, z, prop.r + 2);
  // Nothing comes between it and the camera.
  occupy(site, x, z + prop.r + 3, 0.7 * prop.r + 2.5);
  return true;
}

const SHARES = [0.5, 0.35, 0.65, 0.2, 0.8] as const;
const SECOND_SHARES = [0.8, 0.2, 0.7] as const;
const GAPS = [1.5, 5, 9] as const;

export function* landmarks(site: Site): Generator<void> {
  for (const biome of [1, 2, 3, 4] as const) {
    const rotation = LANDMARKS[biome] ?? [];
    let next = 0;
    const raise = (road: RoadSegment, shares: readonly number[], side: number): void => {
      // The turn moves on even if the landmark then finds no spot, so the next road gets the next
      // one. An empty rotation gives the index NaN, hence no builder, and nothing is raised.
      const build = rotation[next++ % rotation.length];
      const prop = build?.(site.shape);
      if (!prop) return;
      // All shares and gaps of the wanted side come first, then those of the other: up to 30 tries
      // with SHARES, 18 with SECOND_SHARES.
      for (const way of [side, -side]) {
        for (const share of shares) {
          for (const gap of GAPS) if (placeBeside(site, prop, road, share, way, gap)) return;
        }
      }
    };
    const lengthOf = ({ x1, z1, x2, z2 }: RoadSegment): number => Math.hypot(x2 - x1, z2 - z1);
    const roads = roadSegments().filter((road) => road.bi === BIOMES[biome] && lengthOf(road) > 18);
    for (const [k, road] of roads.entries()) {
      const side = k % 2 === 1 ? 1 : -1;
      raise(road, SHARES, side);
      yield;
      if (lengthOf(road) > 40) raise(road, SECOND_SHARES, -side);
      yield;
    }
  }
}

/** Two kneeling knights at each gate, outside the arena. */
export function gateGuardians(site: Site): void {
  const { arenas } = site.level;
  arenas.forEach((arena, i) => {
    const biome = biomeIndex(arena.bi);
    const statue = propRecord(knightStatue(GATE_STONE[biome], GATE_TRIM[biome]), 2, 7);
    for (const exit of [false, true]) {
      if (exit && i === arenas.length - 1) continue;
      const [gx, gz] = exit ? [arena.outX, arena.outZ] : [arena.inX, arena.inZ];
      const length = Math.hypot(gx - arena.x, gz - arena.z);
      // Points from the middle of the arena out through the gate; (-uz, ux) is the direction
      // across it, along which the two statues stand apart.
      const [ux, uz] = [(gx - arena.x) / length, (gz - arena.z) / length];
      for (const e of [-1, 1]) {
        // Drawn before the spot is tested, so a refused statue uses up as many random numbers as
        // one that stands.
        const out = 2.5 + 2.5 * site.random();
        const aside = e * (gateHalfWidth(site.level, i, exit) + 5.5);
        const x = gx + ux * out - uz * aside;
        const z = gz + uz * out + ux * aside;
        if (clearanceAt(x, z) > -2 || allowedHeight(x, z) < 7 || !isFree(site, x, z, 2)) continue;
        site.batches.add(statue, x, z, 1, 1, facing(uz * e, -ux * e));
        occupy(site, x, z, 2.2);
      }
    }
  });
}

const BANNERS = [0xb8202a, 0x2a5ab8, 0xd8a030] as const;

/** Tents, wares and flags round the place where the party sets out. */
export function dressCamp(site: Site): void {
  const { level, random, shape, sets } = site;
  const start = level.cps[0];
  // The camp is the first round piece of ground that holds the first checkpoint. Without a
  // checkpoint or such a piece nothing is placed.
  const camp = level.shapes.find(
    (ground) => ground.k === 'circ' && start && Math.hypot(start.x - ground.x, start.z - ground.z) <= ground.r,
  );
  if (camp?.k !== 'circ') return;
  const tents = [1, 0, 1].flatMap((i) => sets[0].spot[i] ?? []);
  const props = [
    ...Array.from({ length: 6 }, () => propRecord(campProp(shape), 1.4, 1.2)),
    ...Array.from({ length: 5 }, (_, i) => propRecord(campBanner(BANNERS[(6 + i) % 3] ?? BANNERS[0]), 0.5, 4.4)),
    ...tents,
  ];
  for (const prop of props) {
    const angle = 2 * Math.PI * random();
    // A banner with its radius of 0.5 lands between 1.7 and 3.7 outside the edge of the camp.
    const away = camp.r + 1.2 + prop.r + 2 * random();
    place(site, prop, camp.x + away * Math.cos(angle), camp.z + away * Math.sin(angle), 1, 0);
  }
}
