/*
 * Carries out one scatter rule at a time as a generator, so the caller decides how much work is
 * done at once. Each try takes a centre from `sampleArea`, forms one plant or a cluster around it,
 * and asks `fitsAt` about each member before `placeObject` sets it. What is placed adds its
 * colliders to the site, so earlier rules narrow the room for later ones. The order of the rules
 * and of the draws therefore shapes the map.
 */
import { objectType } from '../../../art/models/objects/registry';
import type { ObjectType } from '../../../art/models/objects/type';
import { fbmNoise2 } from '../../../art/models/shapes/noise';
import { dist } from '../../../core/math';
import { type Collider, REACH } from './colliders';
import type { GroundFeature, MapPoint, Range, ScatterArea, ScatterRule } from './def';
import type { TerrainField } from './field';
import { placeObject, type Site } from './place';

/** Strews plants, stones and rubble where a map's rules let them stand. */

const TRIES_EACH = 40;
/**
 * `fitsAt` takes the first of these for which a rule has a `near` range and tests that one alone.
 */
const FEATURES = ['water', 'path', 'plaza'] as const;

function sampleArea({ rng, field, margin }: Site, area: ScatterArea): MapPoint | null {
  const [hx, hz] = field.half;
  if (area === 'all') return [rng.range(-hx + 0.5, hx - 0.5), rng.range(-hz + 0.5, hz - 0.5)];
  if (area === 'border') {
    const [mx, mz] = [hx + margin - 1.5, hz + margin - 1.5];
    // Draws over the whole rectangle and keeps a point only if it is more than 1 m outside the
    // map. After 20 misses it gives up, which costs the caller one try.
    for (let i = 0; i < 20; i++) {
      const x = rng.range(-mx, mx);
      const z = rng.range(-mz, mz);
      if (Math.max(Math.abs(x) - hx, Math.abs(z) - hz) > 1) return [x, z];
    }
    return null;
  }
  if ('rect' in area) {
    const [x0, z0, x1, z1] = area.rect;
    return [rng.range(x0, x1), rng.range(z0, z1)];
  }
  const angle = rng.range(0, Math.PI * 2);
  const [x, z, inner, outer] = 'ring' in area ? area.ring : [area.circle[0], area.circle[1], 0, area.circle[2]];
  // The root spreads points evenly over the area instead of crowding them at the centre. For a
  // ring from 3 to 6 the draw runs from 0.25 to 1, and 0.625 gives a radius of about 4.74.
  const r = Math.sqrt(rng.range((inner / outer) ** 2, 1)) * outer;
  return [x + Math.cos(angle) * r, z + Math.sin(angle) * r];
}

function featureDistance(field: TerrainField, feature: GroundFeature, x: number, z: number): number {
  if (feature === 'water') return field.waterDist(x, z);
  return feature === 'path' ? field.pathDist(x, z) : field.plazaDist(x, z);
}

const within = (value: number, [lo, hi]: Range): boolean => value >= lo && value <= hi;

function suitsGround(site: Site, x: number, z: number, { water, radius }: ObjectType, rule: ScatterRule): boolean {
  const { field } = site;
  const wet = field.waterDist(x, z);
  // Water plants are judged by their own depth range and must keep clear of bridges; the rule's
  // `avoid` has no say here.
  if (water) return within(wet, water) && field.bridgeAt(x, z, 0.6) === null;
  // A type with radius 0.5 keeps 1.4 m from paths and plazas and 1.6 m from water unless the rule
  // says otherwise. A negative `avoid` lets things stand on the path itself: -0.6 allows up to 0.6
  // m inside its edge.
  const room = radius > 0 ? radius + 0.9 : 0.3;
  const { avoid = {} } = rule;
  return (
    wet >= (avoid.water ?? room + 0.2) &&
    field.pathDist(x, z) >= (avoid.path ?? room) &&
    field.plazaDist(x, z) >= (avoid.plaza ?? room)
  );
}

/** A rule while it is carried out. */
interface Sowing {
  readonly rule: ScatterRule;
  /** Shifts its patches, so that rules differ. */
  readonly key: number;
  /**
   * Holds only this rule's own placings, and only if it has a `minDist`.
   */
  readonly taken: MapPoint[];
}

/** The ground comes last: to measure it costs the most. */
function fitsAt(site: Site, x: number, z: number, type: ObjectType, { rule, key, taken }: Sowing): boolean {
  const { field, margin, colliders, def } = site;
  const [hx, hz] = field.half;
  if (Math.abs(x) > hx + margin - 1 || Math.abs(z) > hz + margin - 1) return false;
  if (rule.clear !== false && def.clear?.some(([cx, cz, r]) => dist(x, z, cx, cz) < r)) return false;
  const { patchScale: p = 0.09, gap = 0.5, minDist } = rule;
  if (rule.patch !== undefined && fbmNoise2(x * p + key, z * p - key) < rule.patch) return false;
  const { radius } = type;
  // Solid things keep the gap between both rims. Those without a radius may lean into a collider,
  // up to three quarters of its radius from the centre.
  const inTheWay = (other: Collider): boolean =>
    dist(x, z, other.x, other.z) < (radius > 0 ? other.r + radius + gap : other.r * 0.75);
  if (colliders.some(x, z, REACH + radius + gap, inTheWay)) return false;
  if (minDist !== undefined && taken.some((point) => dist(x, z, point[0], point[1]) < minDist)) return false;
  const near = FEATURES.find((feature) => rule.near?.[feature]);
  if (near && !within(featureDistance(field, near, x, z), rule.near?.[near] as Range)) return false;
  return suitsGround(site, x, z, type, rule);
}

/** Places fewer than asked where there is no room for more. */
export function* scatter(site: Site, rule: ScatterRule, index: number): Generator<void> {
  const { rng, def } = site;
  const { count, area = 'all', cluster, minDist, scale, tint } = rule;
  const types = rule.types ?? (rule.type ? [rule.type] : []);
  const sowing: Sowing = { rule, key: index * 31.7 + (def.seed ?? 1), taken: [] };
  let placed = 0;
  for (let tries = 0; placed < count && tries < count * TRIES_EACH; tries++) {
    // Hands control back before every fourth try, the first included, so nothing is placed until
    // the caller asks for a second step.
    if (tries % 4 === 0) yield;
    const centre = sampleArea(site, area);
    if (!centre) continue;
    const size = cluster ? 1 + rng.int(cluster[0]) : 1;
    for (let member = 0; member < size && placed < count; member++) {
      const angle = rng.range(0, Math.PI * 2);
      // The first member stands on the centre itself. With a cluster of [4, 0.9] the others land
      // 0.27 to 0.9 m away.
      const out = member && cluster ? rng.range(0.3, 1) * cluster[1] : 0;
      const x = centre[0] + Math.cos(angle) * out;
      const z = centre[1] + Math.sin(angle) * out;
      const id = rng.pick(types);
      // A member that does not fit is dropped alone; the rest of its cluster still gets its
      // chance.
      if (!fitsAt(site, x, z, objectType(id), sowing)) continue;
      placeObject(site, id, x, z, {
        ...(scale && { scale: rng.range(...scale) }),
        ...(tint !== undefined && { tint }),
      });
      if (minDist !== undefined) sowing.taken.push([x, z]);
      placed++;
    }
  }
}
