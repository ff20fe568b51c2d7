/*
 * Turns a map's definition into placed items, their colliders and bridge decks. `openSite` comes
 * first and makes the `Site` that the other functions fill. `placeObject` settles what the options
 * leave open, records the item and blocks its ground; `placeLine` cuts a line into pieces and
 * sends each through it. `anchorsOf` reads finished items afterwards. All random draws share
 * `site.rng`, so one more or one fewer changes everything placed later.
 */
import { Color } from 'three';
import { objectType } from '../../../art/models/objects/registry';
import type { ObjectType } from '../../../art/models/objects/type';
import type { Rng } from '../../../art/models/shapes/noise';
import { Colliders } from './colliders';
import type { LineDef, MapDefinition, MapPoint, ObjectPlacement } from './def';
import { makeField, type TerrainField, WATER_LEVEL } from './field';

/** One thing that stands in a dungeon. */
export interface Item {
  readonly type: string;
  readonly variant: number;
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly rot: number;
  /** Along its own x it may be stretched; `s` is its size otherwise. */
  readonly sx: number;
  readonly s: number;
  readonly tint: Color;
}

/** A named place on a thing, such as a crater's mouth. */
export interface Anchor {
  readonly name: string;
  readonly type: string;
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/** A map while things are placed on it. All chance comes from one generator, so a map always looks the same. */
export interface Site {
  readonly def: MapDefinition;
  readonly rng: Rng;
  /**
   * Not fixed after opening: each thing with a deck adds a bridge to it, which later questions to
   * the field can meet.
   */
  readonly field: TerrainField;
  readonly margin: number;
  readonly colliders: Colliders;
  readonly items: Item[];
}

/**
 * A missing scale, turn or variant is drawn by chance, so leaving one out differs from giving 0 or
 * 1.
 */
export type PlaceOptions = Omit<ObjectPlacement, 'type' | 'at'>;

export function openSite(def: MapDefinition, rng: Rng, margin: number): Site {
  const site: Site = { def, rng, field: makeField(def), margin, colliders: new Colliders(), items: [] };
  // The tier edges block the margin too, not just the map's own width.
  const reach = site.field.half[0] + margin;
  for (const edge of site.field.tierEdges(-reach, reach)) site.colliders.add(edge);
  return site;
}

/** From a thing's own ground to the map's. */
export function onMap({ x, z, rot, s }: Pick<Item, 'x' | 'z' | 'rot' | 's'>, lx: number, lz: number): MapPoint {
  // A turn of 90 degrees takes a thing's own +x to the map's -z: with size 2, the local point (1,
  // 0) lands at (x, z - 2).
  const cos = Math.cos(rot) * s;
  const sin = Math.sin(rot) * s;
  return [x + lx * cos + lz * sin, z - lx * sin + lz * cos];
}

function standingHeight({ field }: Site, type: ObjectType, x: number, z: number, { y, level }: PlaceOptions): number {
  // The first that applies wins: an exact height, then a level, then what the type itself asks
  // for. An explicit `y` of 0 counts as given.
  if (y !== undefined) return y;
  if (level !== undefined) return field.levelY(level);
  if (type.water) return WATER_LEVEL + field.tierAt(x, z);
  return type.deck ? field.tierAt(x, z) : field.groundAt(x, z);
}

/** Things of a kind differ a little in brightness and warmth. */
function shade(rng: Rng, tint = 0xffffff): Color {
  // Both draws happen whatever the tint. White at the brightest and warmest gives red 1.08 *
  // 1.035, about 1.118, and blue about 1.042, so channels may exceed 1.
  const bright = rng.range(0.92, 1.08);
  const warm = rng.range(-0.035, 0.035);
  const color = new Color(tint);
  return color.setRGB(color.r * bright * (1 + warm), color.g * bright, color.b * bright * (1 - warm));
}

export function placeObject(site: Site, id: string, x: number, z: number, options: PlaceOptions = {}): Item {
  const { rng, field, colliders, items } = site;
  const type = objectType(id);
  const { stretch = 1 } = options;
  // Size, turn, variant and shade are drawn in this order, and a given option skips its draw.
  // Reordering them would change every map.
  const s = options.scale ?? rng.range(...type.scale);
  const rot = options.rot ?? rng.range(0, Math.PI * 2);
  const variant = options.variant ?? rng.int(type.variants);
  const tint = shade(rng, options.tint);
  const y = standingHeight(site, type, x, z, options);
  const item: Item = { type: id, variant, x, y, z, rot, sx: s * stretch, s, tint };
  items.push(item);
  if (type.radius > 0) colliders.add({ x, z, r: type.radius * s, type: id });
  for (const [cx, cz, r] of type.colliders ?? []) {
    // Only the position is stretched, along the thing's own x; `onMap` then adds size and turn.
    // The circle's radius grows with size alone.
    const [wx, wz] = onMap(item, cx * stretch, cz);
    colliders.add({ x: wx, z: wz, r: r * s, type: id });
  }
  if (type.deck) {
    const { L, W, H } = type.deck;
    field.bridges.push({ x, z, cos: Math.cos(rot), sin: Math.sin(rot), L: L * s, W: W * s, H: H * s, base: y });
  }
  return item;
}

export function placeLine(site: Site, line: LineDef): void {
  const { field, rng, colliders } = site;
  const { type, points, close, gate = true, level, variants, tint } = line;
  const { line: length = 2, lineR: r = 0.4 } = objectType(type);
  const corners = close && points[0] ? [...points, points[0]] : points;
  for (let i = 0; i + 1 < corners.length; i++) {
    const [a, b] = [corners[i], corners[i + 1]] as [MapPoint, MapPoint];
    const dx = b[0] - a[0];
    const dz = b[1] - a[1];
    const run = Math.hypot(dx, dz);
    // Whole pieces only, stretched to fill the run exactly. For a run of 7 m and a length of 2 m,
    // 3.5 rounds to 4 pieces of 1.75 m, each stretched by 0.875. Neighbouring corners must differ,
    // as a run of 0 makes the shares below 0 / 0.
    const count = Math.max(1, Math.round(run / length));
    const piece = run / count;
    for (let k = 0; k < count; k++) {
      const x = a[0] + (dx * (k + 0.5)) / count;
      const z = a[1] + (dz * (k + 0.5)) / count;
      if (gate && field.pathDist(x, z) < 0.3) continue;
      const y = level === undefined && field.tiers.length ? field.floorAt(x, z) : undefined;
      // The turn lays the piece's own x along the run, so the order of the points decides where
      // its +z side looks: toward +x on a run toward -z.
      placeObject(site, type, x, z, {
        rot: Math.atan2(-dz, dx),
        scale: 1,
        stretch: piece / length,
        ...(variants && { variant: rng.pick(variants) }),
        ...(tint !== undefined && { tint }),
        ...(level !== undefined && { level }),
        ...(y !== undefined && { y }),
      });
      // Circles stand at most 1.5 radii apart, so they overlap and leave no gap. A piece of 2 m
      // with a radius of 0.4 gets 4 of them, the first 0.75 m before its centre.
      const circles = Math.max(3, Math.ceil(piece / (r * 1.5)));
      for (let j = 0; j < circles; j++) {
        const along = ((j + 0.5) / circles - 0.5) * (piece / run);
        colliders.add({ x: x + dx * along, z: z + dz * along, r, type });
      }
    }
  }
}

export function anchorsOf(items: readonly Item[]): Anchor[] {
  return items.flatMap((item) =>
    Object.entries(objectType(item.type).points ?? {}).map(([name, [lx, ly, lz]]) => {
      const [x, z] = onMap(item, lx, lz);
      return { name, type: item.type, x, y: item.y + ly * item.s, z };
    }),
  );
}
