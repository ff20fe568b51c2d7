import {
  AdditiveBlending,
  BufferGeometry,
  Float32BufferAttribute,
  Group,
  InstancedMesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Points,
  PointsMaterial,
} from 'three';
import { picketFence } from '../../art/models/buildings/props';
import { keptShape } from '../../art/models/keptshapes';
import { joinParts, placeParts } from '../../art/models/kit';
import { roundTreeGeometry } from '../../art/models/scenery';
import {
  BAZAAR_SECTOR,
  CITY_RADII,
  DISTRICT_RING_R,
  isDistrictSlot,
  isFencedSlot,
  isRealmSlot,
  isWallSlot,
  PLOT_SLOTS,
  PORTAL_PLOT,
  polarPoint,
  REALM_OPEN_SPOT,
  RING_ROADS,
  SPOKE_ANGLES,
} from '../../core/map/layout';
import { DEGREE } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { CityView } from '../city';
import type { DecoItem } from '../types';
import { instancedDeco, singleDeco } from './deco';
import { DISTRICT_LAMPS, FOOTPATH } from './gardenplan';
import { type CurbPiece, curbGeometry } from './groundgeo';
import {
  burning,
  glowSprite,
  LAMP_GLASS_Y,
  lampGlassGeometry,
  lampPostGeometry,
  lightPoolSprite,
  oneByOne,
} from './lamps';
import { spokeWidth } from './roads';

/** Kerbs and lamps along the roads, and the fences and hedge of the outer district. */

const PLAZA_R = 9.2;
const CURB = 0.9;
const RING_HALF = 1.3;
const PLOT_HALF = 3.1;

// Kerbs

const ROADS = [...SPOKE_ANGLES.map((a) => ({ a, half: spokeWidth(a) / 2 })), { a: FOOTPATH, half: 0.8 }];

function onRoad(x: number, z: number): boolean {
  const d = Math.hypot(x, z);
  if (d < PLAZA_R) return true;
  if (d > CITY_RADII.coreR + 1) return false;
  if (RING_ROADS.some((r) => Math.abs(d - r) < RING_HALF)) return true;
  const angle = (Math.atan2(z, x) / DEGREE + 360) % 360;
  const { r0, r1, a0, a1 } = BAZAAR_SECTOR;
  if (d >= r0 && d <= r1 && angle >= a0 && angle <= a1) return true;
  return ROADS.some(({ a, half }) => {
    const [cos, sin] = polarPoint(1, a);
    return x * cos + z * sin > 0 && Math.abs(z * cos - x * sin) < half;
  });
}

/** The same for a point of a plot's square, in the plot's own frame. */
function onPlot(realm: boolean): (x: number, z: number) => boolean {
  const slots = PLOT_SLOTS.flatMap(({ r, a }, i) => {
    if (i === 0 || r > CITY_RADII.coreR || isWallSlot(i) || (!realm && isRealmSlot(i))) return [];
    const [cos, sin] = polarPoint(1, a);
    return [{ r, cos, sin }];
  });
  return (x, z) =>
    slots.some(
      ({ r, cos, sin }) => Math.abs(x * cos + z * sin - r) < PLOT_HALF && Math.abs(z * cos - x * sin) < PLOT_HALF,
    );
}

function spokeCurbs(): CurbPiece[] {
  const end = CITY_RADII.coreR - 1.6;
  return ROADS.filter(({ a }) => a !== FOOTPATH).flatMap(({ a, half }) => {
    const [cos, sin] = polarPoint(1, a);
    const pieces: CurbPiece[] = [];
    for (const side of [-1, 1]) {
      const [nx, nz] = [-sin * side, cos * side];
      for (let r = PLAZA_R; r + CURB <= end; r += CURB) {
        const far = r + CURB;
        const [ox, oz] = [nx * half, nz * half];
        pieces.push([cos * r + ox, sin * r + oz, cos * far + ox, sin * far + oz, nx, nz, nx, nz]);
      }
    }
    return pieces;
  });
}

/** A circle of kerb stones; `out` 1 when the road lies inside it. */
function circleCurbs(radius: number, out: 1 | -1): CurbPiece[] {
  const n = Math.round((2 * Math.PI * radius) / CURB);
  return Array.from({ length: n }, (_, i): CurbPiece => {
    const [ax, az] = polarPoint(1, (360 * i) / n);
    const [bx, bz] = polarPoint(1, (360 * (i + 1)) / n);
    return [ax * radius, az * radius, bx * radius, bz * radius, ax * out, az * out, bx * out, bz * out];
  });
}

/** Kerbs stop where another road, the bazaar or a plot begins. */
export function curbPieces(realm: boolean): CurbPiece[] {
  const taken = onPlot(realm);
  const all = [
    ...spokeCurbs(),
    ...RING_ROADS.flatMap((r) => [...circleCurbs(r - RING_HALF, -1), ...circleCurbs(r + RING_HALF, 1)]),
    ...circleCurbs(PLAZA_R, 1),
  ];
  return all.filter(([ax, az, bx, bz, anx, anz, bnx, bnz]) => {
    const nx = (anx + bnx) / 2;
    const nz = (anz + bnz) / 2;
    const length = Math.hypot(nx, nz) || 1;
    const [ox, oz] = [(0.45 * nx) / length, (0.45 * nz) / length];
    const crossing = [0, 0.5, 1].some((t) => onRoad(ax + (bx - ax) * t + ox, az + (bz - az) * t + oz));
    return !crossing && !taken((ax + bx) / 2, (az + bz) / 2);
  });
}

export function buildCurbs(view: CityView): void {
  const curbs = keptShape(`kerbs ${view.realm}`, () => curbGeometry(curbPieces(view.realm)));
  singleDeco(view, curbs, false).position.y = 0.02;
}

// Lamps

/** Posts, lantern glass, glow and the light on the ground: four draws for any number of lamps. */
function lampSet(view: CityView, spots: readonly DecoItem[], parent: Object3D): void {
  const { town } = view;
  const posts = instancedDeco(view, lampPostGeometry(), spots);
  parent.add(posts);
  if (town.lampGlass) {
    const glass = new InstancedMesh(lampGlassGeometry(), town.lampGlass, spots.length);
    glass.instanceMatrix.copy(posts.instanceMatrix);
    parent.add(glass);
  }
  if (town.lampGlow) {
    const places = spots.flatMap(({ x, z }) => [x, LAMP_GLASS_Y, z]);
    const cloud = new BufferGeometry().setAttribute('position', new Float32BufferAttribute(places, 3));
    const glow = new Points(cloud, town.lampGlow);
    glow.renderOrder = 2;
    parent.add(glow);
  }
  if (town.lampPool) {
    const pools = new InstancedMesh(new PlaneGeometry(9, 9).rotateX(-Math.PI / 2), town.lampPool, spots.length);
    const at = posts.matrix.clone();
    spots.forEach(({ x, z }, i) => {
      pools.setMatrixAt(i, at.makeTranslation(x, 0.05, z));
    });
    pools.renderOrder = 1;
    parent.add(pools);
  }
}

/** By spoke: distance out, distance beside the middle of the road, and on which sides. */
const LAMP_ROWS: readonly (readonly [radius: number, beside: number, sides: (spoke: number) => readonly number[]])[] = [
  [8.4, 2, () => [-1, 1]],
  [13.5, 2.6, () => [-1, 1]],
  [25, 2.6, (spoke) => [spoke % 2 ? 1 : -1]],
  [36.5, 2.6, (spoke) => [spoke % 2 ? -1 : 1]],
];

function lampAt(radius: number, degrees: number): DecoItem {
  const [x, z] = polarPoint(radius, degrees);
  return { x, z, s: 1, r: -degrees * DEGREE };
}

export function buildLamps(view: CityView, spokes: readonly number[]): void {
  const { town } = view;
  const faded = { transparent: true, opacity: 0, depthWrite: false, blending: AdditiveBlending } as const;
  const glow = new PointsMaterial({ ...faded, map: glowSprite(), color: 0xffbb66, size: 4.6 });
  const pool = new MeshBasicMaterial({ ...faded, map: lightPoolSprite(), color: 0xffa848 });
  town.lampGlow = oneByOne(glow, burning.glow, 'position.xz');
  town.lampPool = oneByOne(pool, burning.pool, 'LAMP_PLACE[ 3 ].xz');
  town.lampGlass = new MeshBasicMaterial({ color: 0xc8a868 });
  const spots = spokes.flatMap((angle, spoke) =>
    LAMP_ROWS.flatMap(([radius, beside, sides]) =>
      sides(spoke).map((side) => lampAt(radius, angle + (side * beside) / (DEGREE * radius))),
    ),
  );
  lampSet(view, spots, view.scene);
  buildDistrict(view, spokes);
}

// The outer district

const turnBetween = (a: number, b: number): number => Math.abs(((a - b + 540) % 360) - 180);

/** Hidden until the district opens. */
function buildDistrict(view: CityView, spokes: readonly number[]): void {
  const group = new Group();
  const lots = PLOT_SLOTS.flatMap(({ r, a }, i) => (isDistrictSlot(i) ? [polarPoint(r, a)] : []));
  const portal = PLOT_SLOTS[PORTAL_PLOT];
  const portalAt = polarPoint(portal?.r ?? 0, portal?.a ?? 0);
  const square = polarPoint(...REALM_OPEN_SPOT);
  const offPlots = (x: number, z: number, room: number): boolean =>
    lots.every((lot) => Math.hypot(lot[0] - x, lot[1] - z) >= room) &&
    Math.hypot(portalAt[0] - x, portalAt[1] - z) > 8 &&
    (!view.realm || Math.hypot(square[0] - x, square[1] - z) > 15);
  const offRoads = (degrees: number, radius: number, room: number): boolean =>
    [...spokes, FOOTPATH].every((road) => turnBetween(road, degrees) * radius * DEGREE > room);

  const lamps = DISTRICT_LAMPS.map((a) => ({ a, spot: lampAt(DISTRICT_RING_R + 1.9, a) }))
    .filter(({ a, spot }) => offRoads(a, 44.4, 2.6) && offPlots(spot.x, spot.z, 3.2))
    .map(({ spot }) => spot);
  lampSet(view, lamps, group);

  const fences = PLOT_SLOTS.flatMap(({ a }, i) => {
    if (!isFencedSlot(i)) return [];
    const [x, z] = polarPoint(51.2, a);
    return placeParts(picketFence(0, 0, 7.5, 0.55, 0x8a6a44), { x, z, ry: -a * DEGREE });
  });
  group.add(singleDeco(view, joinParts(fences)));

  const rng = seededRandom(77);
  const bushes: DecoItem[] = [];
  for (let e = 0; e < 360; e += 5) {
    const radius = 49.6 + 1.2 * rng();
    const angle = e + 3 * rng();
    const [x, z] = polarPoint(radius, angle);
    const bush = { x, z, s: 0.5 + 0.25 * rng(), r: 6 * rng() };
    if (rng() < 0.35 || !offRoads(angle, radius, 3) || !offPlots(x, z, 6.5)) continue;
    if (lamps.some((lamp) => Math.hypot(lamp.x - x, lamp.z - z) < 2)) continue;
    bushes.push(bush);
  }
  group.add(instancedDeco(view, roundTreeGeometry(), bushes));
  group.visible = view.town.districtShown;
  view.scene.add(group);
  view.town.districtDeco = group;
}
