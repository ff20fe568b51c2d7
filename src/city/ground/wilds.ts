import {
  BufferAttribute,
  BufferGeometry,
  Color,
  Float32BufferAttribute,
  InstancedMesh,
  type Material,
  Matrix4,
  Mesh,
  MeshLambertMaterial,
  Object3D,
  PlaneGeometry,
} from 'three';
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js';
import { hashNoise2 } from '../../art/drawing/lawn';
import { twoOctaveNoise } from '../../art/drawing/paint';
import { DETAIL_MAT } from '../../art/models/detail';
import { CITY_RADII } from '../../core/map/layout';
import { sectorPoint, zoneDist } from '../../core/map/zonegeo';
import { seededRandom } from '../../core/rand';
import { ZONE_BORDERS, type Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import type { CityView } from '../city';
import { type Growth, PLACES, WATERS, WILDS, type WildRecipe } from './wildplan';

/** Dresses the land outside the walls, once the city stands. */

const CELL = 3.2;
const SPAN = 306;
/** Small plants are drawn up to this camera distance. */
const SMALL_DIST = 105;
/** Bushes and boulders up to this one, and beyond it woods cast no shadows. */
const LOW_DIST = 135;
const SMALL = new Set(['cicek', 'cimenUzun', 'cimen', 'cakil', 'egrelti', 'mantar', 'kutuk', 'mantarIsik']);

const LOW = new Set([
  'cali',
  'caliMeyveli',
  'kaya',
  'kayaYosunlu',
  'tomruk',
  'korOtu',
  'kulCali',
  'lavKaya',
  'fumarol',
  'kemikYigini',
  'tasPlaka',
  'dikilitas',
  'kamis',
  'nilufer',
]);

type Item = { x: number; z: number; s: number; r: number; v: number };
type Shapes = { grow: (id: string, variant: number) => BufferGeometry; variants: (id: string) => number };

/** What shines by itself takes the windows' light, so that the whole land keeps one material. */
function cityForm(shape: BufferGeometry): BufferGeometry {
  const form = new BufferGeometry();
  for (const name of ['position', 'normal', 'color']) form.setAttribute(name, shape.getAttribute(name));
  const glow = shape.getAttribute('glow');
  const mat = new Float32Array(glow.count);
  for (let i = 0; i < glow.count; i++) if (glow.getX(i) > 0.2) mat[i] = DETAIL_MAT.GLASS;
  form.setAttribute('mat', new BufferAttribute(mat, 1));
  return form;
}

function pick(list: readonly Growth[], at: number): Growth | undefined {
  let sum = 0;
  return list.find(([, share]) => (sum += share) > at);
}

/** A ragged disc of 1 m that lies flat. */
function splat(seed: number): BufferGeometry {
  const rng = seededRandom(seed);
  const n = 30;
  const [p, q] = [6 * rng(), 6 * rng()];
  const rim = Array.from({ length: n }, (_, i) => {
    const a = (2 * Math.PI * i) / n;
    const r = 0.92 + 0.1 * Math.sin(2 * a + p) + 0.07 * Math.sin(3 * a + q) + 0.025 * Math.sin(7 * a + p);
    return [r * Math.cos(a), 0, r * Math.sin(a)];
  });
  const points = rim.flatMap((p, i) => [0, 0, 0, ...(rim[(i + 1) % n] as number[]), ...p]);
  const form = new BufferGeometry();
  form.setAttribute('position', new Float32BufferAttribute(points, 3));
  form.setAttribute(
    'normal',
    new Float32BufferAttribute(
      points.map((_, i) => (i % 3 === 1 ? 1 : 0)),
      3,
    ),
  );
  return form;
}

/** Some thirty blossoms strewn over six metres; white, so that each drift brings its colour. */
function driftGeometry(): BufferGeometry {
  const rng = seededRandom(5);
  const points: number[] = [];
  for (let i = 0; i < 32; i++) {
    const [a, far] = [6.28 * rng(), 3 * Math.sqrt(rng())];
    const [x, z, y, r, turn] = [
      1.5 * far * Math.cos(a),
      far * Math.sin(a),
      0.16 + 0.2 * rng(),
      0.07 + 0.06 * rng(),
      6 * rng(),
    ];
    const at = (k: number): number[] => [
      x + r * Math.cos(turn + k * 1.571),
      y + (k % 2 ? 0.05 : 0),
      z + r * Math.sin(turn + k * 1.571),
    ];
    points.push(...at(0), ...at(2), ...at(1), ...at(0), ...at(3), ...at(2));
  }
  const form = new BufferGeometry();
  form.setAttribute('position', new Float32BufferAttribute(points, 3));
  form.setAttribute(
    'normal',
    new Float32BufferAttribute(
      points.map((_, i) => (i % 3 === 1 ? 1 : 0)),
      3,
    ),
  );
  form.setAttribute(
    'color',
    new Float32BufferAttribute(
      points.map(() => 1),
      3,
    ),
  );
  return form;
}

const place = new Object3D();
const tint = new Color();

function flats(
  view: CityView,
  items: readonly (Item & { c: number; sz?: number })[],
  alpha: number,
  y: number,
  order: number,
): InstancedMesh {
  const look = new MeshLambertMaterial({
    transparent: true,
    opacity: alpha,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -1,
    polygonOffsetUnits: -2,
  });
  const mesh = new InstancedMesh(splat(3), look, items.length);
  items.forEach(({ x, z, s, r, c, sz }, i) => {
    place.position.set(x, y, z);
    place.rotation.set(0, r, 0);
    place.scale.set(s, 1, sz ?? s);
    place.updateMatrix();
    mesh.setMatrixAt(i, place.matrix);
    mesh.setColorAt(i, tint.set(c));
  });
  mesh.receiveShadow = true;
  mesh.renderOrder = order;
  view.scene.add(mesh);
  view.decoCull?.add(mesh);
  return mesh;
}

export interface Wilds {
  readonly small: readonly Object3D[];
  readonly low: readonly Object3D[];
  readonly tall: readonly Object3D[];
  readonly cold: Material | null;
}

export async function dressWilds(view: CityView, onRoad: (x: number, z: number) => boolean): Promise<Wilds> {
  const { objectGeometry, objectType } = await import('../../art/models/objects/registry');
  const forms = new Map<string, BufferGeometry>();
  const shapes: Shapes = {
    variants: (id) => objectType(id).variants,
    grow: (id, v) => {
      const key = `${id}/${v}`;
      const form = forms.get(key) ?? cityForm(objectGeometry(id, v));
      forms.set(key, form);
      return form;
    },
  };
  const near = view.zones.filter((zone) => !zone.front);
  const lists = new Map<string, Item[]>();
  const put = (id: string, item: Omit<Item, 'v'>, rng: () => number): void => {
    // Two forms of a plant are enough: each is a draw of its own.
    const v = Math.floor(rng() * Math.min(2, shapes.variants(id)));
    const key = `${id}/${v}`;
    const list = lists.get(key) ?? [];
    list.push({ ...item, v });
    lists.set(key, list);
  };

  const rooms: { x: number; z: number; r: number }[] = [];
  const spot = (zone: Zone, depth: number, side: number): Point => sectorPoint(zone, depth, side);
  for (const p of PLACES) {
    const zone = view.zones[p.zone] as Zone;
    const [x, z] = spot(zone, p.depth, p.side);
    rooms.push({ x, z, r: p.room });
  }
  for (const [id, depth, side, rx] of WATERS) {
    const [x, z] = spot(view.zones[id] as Zone, depth, side);
    rooms.push({ x, z, r: rx + 1.5 });
  }
  for (const [x, z] of view.depths.mouthAt) rooms.push({ x, z, r: 6 });
  const taken = (x: number, z: number, more = 0): boolean =>
    rooms.some((room) => (x - room.x) ** 2 + (z - room.z) ** 2 < (room.r + more) ** 2);

  // Plants
  const groves = hashNoise2(61);
  const kinds = hashNoise2(67);
  const rng = seededRandom(71);
  const wall = (CITY_RADII.wallR + 6) ** 2;
  const tones: (Item & { c: number })[] = [];
  for (let cx = -SPAN; cx < SPAN; cx += CELL) {
    for (let cz = -SPAN; cz < SPAN; cz += CELL) {
      const x = cx + CELL * rng();
      const z = cz + CELL * rng();
      const [a, b, c, d, e] = [rng(), rng(), rng(), rng(), rng()];
      if (x * x + z * z < wall || onRoad(x, z)) continue;
      const onBorder = near.some((zone) => {
        if (!zone.border) return false;
        const off = zoneDist(zone, x, z);
        return off > -1.5 && off < ZONE_BORDERS[zone.border].band;
      });
      if (onBorder) continue;
      const home = near.find((zone) => zoneDist(zone, x, z) < 2);
      const recipe: WildRecipe | undefined = WILDS[home ? home.deco : 'plain'];
      if (!recipe) continue;
      const g = twoOctaveNoise(groves, x / recipe.span, z / recipe.span);
      const line = 0.5 + (0.5 - recipe.woods) * 0.62;
      const [many = 0, ...colors] = recipe.drifts ?? [];
      if (g < line && e < (many * CELL * CELL) / 1000 && !taken(x, z, 1)) {
        const kind = Math.floor(colors.length * twoOctaveNoise(kinds, x / 23 + 9, z / 23));
        tones.push({
          x,
          z,
          s: 0.8 + 0.7 * b,
          r: 6 * a,
          v: 0,
          c: colors[Math.min(colors.length - 1, kind)] ?? 0xffffff,
        });
      }
      if (taken(x, z)) continue;
      const r = 6.28 * d;
      if (g > line) {
        if (a > (CELL / recipe.gap) ** 2) {
          if (a > 0.92) {
            const low = pick(recipe.edge, b);
            if (low) put(low[0], { x, z, r, s: low[2] + (low[3] - low[2]) * c }, rng);
          }
          continue;
        }
        const kind = (twoOctaveNoise(kinds, x / 40, z / 40) - 0.25) / 0.5;
        const tree = pick(recipe.trees, Math.min(0.999, Math.max(0, b < 0.8 ? kind : c)));
        if (tree) put(tree[0], { x, z, r, s: tree[2] + (tree[3] - tree[2]) * c }, rng);
      } else {
        const edge = g > line - 0.045;
        const dense = edge ? 0.3 : (recipe.thick * CELL * CELL) / 100;
        if (a > dense) continue;
        const low = pick(edge ? recipe.edge : recipe.open, b);
        if (low) put(low[0], { x, z, r, s: low[2] + (low[3] - low[2]) * c }, rng);
      }
    }
  }

  const drift = new InstancedMesh(driftGeometry(), view.lambert, tones.length);
  tones.forEach(({ x, z, s, r, c }, i) => {
    place.position.set(x, 0, z);
    place.rotation.set(0, r, 0);
    place.scale.set(s, 1, s);
    place.updateMatrix();
    drift.setMatrixAt(i, place.matrix);
    drift.setColorAt(i, tint.set(c));
  });
  view.scene.add(drift);
  view.decoCull?.add(drift);

  // Places
  const earth: (Item & { c: number })[] = [];
  const pools: { x: number; z: number; s: number; cold: boolean }[] = [];
  for (const { zone: id, depth, side, room, floor, light, things } of PLACES) {
    const zone = view.zones[id] as Zone;
    const [ox, oz] = spot(zone, depth, side);
    const to = (along: number, across: number): Point => [
      ox + along * zone.cos - across * zone.sin,
      oz + along * zone.sin + across * zone.cos,
    ];
    if (floor) earth.push({ x: ox, z: oz, s: room * 0.9, r: depth * 9, v: 0, c: floor });
    if (light) {
      const [x, z] = to(light[0], light[1]);
      pools.push({ x, z, s: light[2], cold: light[3] === true });
    }
    const parts = things.map(([kind, v, along, across, turn, size]) => {
      const [x, z] = to(along, across);
      place.position.set(x - ox, 0, z - oz);
      place.rotation.set(0, turn - Math.atan2(zone.sin, zone.cos), 0);
      place.scale.setScalar(size);
      place.updateMatrix();
      return shapes
        .grow(kind, v % shapes.variants(kind))
        .clone()
        .applyMatrix4(place.matrix);
    });
    const whole = mergeGeometries(parts);
    if (!whole) continue;
    const mesh = new Mesh(whole, view.lambert);
    mesh.position.set(ox, 0, oz);
    mesh.castShadow = mesh.receiveShadow = true;
    view.scene.add(mesh);
  }
  if (earth.length) flats(view, earth, 0.62, 0.016, -3);

  // Water with a sandy shore, reeds and lilies
  const water: (Item & { c: number; sz: number })[] = [];
  for (const [id, depth, side, rx, rz] of WATERS) {
    const [x, z] = spot(view.zones[id] as Zone, depth, side);
    const r = 0.4 + id;
    for (const [grow, c] of [
      [1.16, 0xd8c48a],
      [1.06, 0xa89a66],
      [1, 0x3f8fb0],
      [0.86, 0x2a74a0],
      [0.6, 0x1f5f8e],
    ] as const)
      water.push({ x, z, s: rx * grow, sz: rz * grow, r, v: 0, c });
    for (let i = 0; i < 26; i++) {
      const a = i * 2.4;
      const far = i % 3 === 0 ? 0.55 : 0.93;
      const [u, w] = [rx * far * Math.cos(a), rz * far * Math.sin(a)];
      const at = { x: x + u * Math.cos(r) + w * Math.sin(r), z: z - u * Math.sin(r) + w * Math.cos(r), r: a };
      put(i % 3 === 0 ? 'nilufer' : 'kamis', { ...at, s: 1 + 0.4 * rng() }, rng);
    }
  }
  if (water.length) flats(view, water, 0.96, 0.02, -2);

  const small: Object3D[] = [];
  const low: Object3D[] = [];
  const tall: Object3D[] = [];
  for (const [key, items] of lists) {
    const [id = '', v] = key.split('/');
    const mesh = new InstancedMesh(shapes.grow(id, Number(v)), view.lambert, items.length);
    items.forEach((item, i) => {
      place.position.set(item.x, 0, item.z);
      place.rotation.set(0, item.r, 0);
      place.scale.setScalar(item.s);
      place.updateMatrix();
      mesh.setMatrixAt(i, place.matrix);
    });
    mesh.castShadow = !SMALL.has(id);
    mesh.receiveShadow = true;
    view.scene.add(mesh);
    view.decoCull?.add(mesh);
    (SMALL.has(id) ? small : LOW.has(id) ? low : tall).push(mesh);
  }

  // Light on the ground once the lamps burn
  const warm = view.town.lampPool;
  const cold = warm?.clone() ?? null;
  cold?.color.set(0x58e8e0);
  for (const [look, isCold] of [
    [warm, false],
    [cold, true],
  ] as const) {
    const lit = pools.filter((each) => each.cold === isCold);
    if (!look || !lit.length) continue;
    const mesh = new InstancedMesh(new PlaneGeometry(1, 1).rotateX(-Math.PI / 2), look, lit.length);
    const at = new Matrix4();
    lit.forEach(({ x, z, s }, i) => {
      at.makeScale(s, 1, s).setPosition(x, 0.05, z);
      mesh.setMatrixAt(i, at);
    });
    mesh.renderOrder = 1;
    view.scene.add(mesh);
  }
  view.invalidate(3000);
  return { small: [...small, drift], low, tall, cold };
}

export function tendWilds(view: CityView, { small, low, tall, cold }: Wilds): void {
  const { dist } = view.cam;
  if (cold) cold.opacity = 0.6 * (view.town.lampPool?.opacity ?? 0);
  for (const mesh of small) mesh.visible = dist < SMALL_DIST;
  for (const mesh of low) mesh.visible = dist < LOW_DIST;
  for (const mesh of tall) mesh.castShadow = dist < LOW_DIST;
}
