/*
 * Rings the realm's wall with a moat and rows of stake bundles, and swaps them when the city's
 * wall changes. syncAddons is the way in: it boils the wall's state down to a key and, when that
 * differs from the last one, has drop clear the old group before moat and spikes build a new one.
 * The group hangs in the scene and in view.wall.addonG, which is how the next drop finds it. Its
 * meshes wear either materials made here or the shared view.lambert, and that decides what drop
 * may dispose of.
 */
import {
  BufferAttribute,
  CylinderGeometry,
  DoubleSide,
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  MeshLambertMaterial,
  Object3D,
  RingGeometry,
} from 'three';
import { plankBridge } from '../../art/models/buildings/cityprops';
import { stakeBundle } from '../../art/models/buildings/wallruin';
import { sectorOpen } from '../../core/formulas/wall';
import {
  CITY_RADII,
  GATE_ANGLES,
  isWallSlot,
  moatRadii,
  PLOT_SLOTS,
  polarPoint,
  SECTOR_ANGLES,
  WALL_SECTIONS,
} from '../../core/map/layout';
import { DEGREE } from '../../core/math';
import type { City } from '../../core/types/city';
import type { CityView } from '../city';
import { turnBetween } from './wallpieces';

/** What the New Realm's wall has before it: a moat and rows of stakes. */

const MAX_LEVEL = 3;
const ROUND = 180;
const { wallR } = CITY_RADII;
const WATER = [0x4f90c4, 0x3f80bc, 0x2f6aa8] as const;
/** By level: metres from the wall's middle to each row, and between two bundles. */
const SPIKE_ROWS: readonly (readonly [rows: readonly number[], step: number])[] = [
  [[0.75], 1.23],
  [[0.68, 1.08], 1.02],
  [[0.62, 0.98, 1.34], 0.88],
];

/**
 * Scratch object for spikes: setMatrixAt copies its matrix, so one serves for all bundles.
 */
const place = new Object3D();

function flatRing(inner: number, outer: number, y: number, material: Material): Mesh {
  // The four bands across the ring give waterRing vertices between the banks to shade; a plain
  // ring would have them only at its edges.
  const mesh = new Mesh(new RingGeometry(inner, outer, ROUND, 4).rotateX(-Math.PI / 2), material);
  mesh.position.y = y;
  mesh.receiveShadow = true;
  return mesh;
}

/** Dark over its bed and light along both banks. */
function waterRing(inner: number, outer: number, color: number): Mesh {
  const water = new MeshLambertMaterial({ color, emissive: 0x0a2440, vertexColors: true });
  const ring = flatRing(inner, outer, 0.07, water);
  const position = ring.geometry.getAttribute('position');
  const shades = new Float32Array(position.count * 3);
  const middle = (inner + outer) / 2;
  // The ring already lies flat, so its radius is in x and z. Over the four bands fromBed is 1,
  // 0.5, 0, 0.5, 1, which makes light 1.15, 0.70, 0.55, 0.70, 1.15.
  for (let i = 0; i < position.count; i++) {
    const fromBed = Math.abs(Math.hypot(position.getX(i), position.getZ(i)) - middle) / (outer - middle);
    const light = 0.55 + 0.6 * fromBed * fromBed;
    shades.set([light, light * 0.95, light * 0.85], 3 * i);
  }
  ring.geometry.setAttribute('color', new BufferAttribute(shades, 3));
  return ring;
}

function moat(view: CityView, level: number): Object3D[] {
  const [inner, outer] = moatRadii(level);
  const parts: Object3D[] = [
    flatRing(inner - 0.4, outer + 0.4, 0.045, new MeshLambertMaterial({ color: 0x6e5a3e })),
    waterRing(inner, outer, WATER[level - 1] ?? WATER[0]),
  ];
  if (level === MAX_LEVEL) {
    for (const edge of [inner, outer]) {
      const side = new MeshLambertMaterial({ color: 0x8e887c, side: DoubleSide });
      // An open tube 0.22 high around y 0.06 ends at 0.17, just where the flat rim lies.
      const lining = new Mesh(new CylinderGeometry(edge, edge, 0.22, ROUND, 1, true), side);
      lining.position.y = 0.06;
      lining.receiveShadow = true;
      parts.push(lining, flatRing(edge - 0.12, edge + 0.12, 0.17, new MeshLambertMaterial({ color: 0x9a948a })));
    }
  }
  const deck = plankBridge(outer - inner + 1.4);
  for (const angle of GATE_ANGLES) {
    const [x, z] = polarPoint((inner + outer) / 2, angle);
    const bridge = new Mesh(deck, view.lambert);
    bridge.position.set(x, 0, z);
    bridge.rotation.y = -angle * DEGREE;
    bridge.castShadow = bridge.receiveShadow = true;
    parts.push(bridge);
  }
  return parts;
}

function spikes(view: CityView, city: City, level: number): InstancedMesh {
  // isWallSlot needs the index in PLOT_SLOTS, so slots are tested and mapped in one pass.
  const towers = PLOT_SLOTS.flatMap(({ a }, i) => (isWallSlot(i) ? [a] : []));
  const gaps = SECTOR_ANGLES.filter((_, n) => sectorOpen(city.wall, n));
  const degrees = (metres: number): number => metres / (wallR * DEGREE);
  // Distances are in degrees along the ring. A breach takes one 4 degree piece on either side of
  // its sector angle, so 4.6 keeps stakes clear of it.
  const free = (a: number): boolean =>
    GATE_ANGLES.every((gate) => turnBetween(gate, a) >= degrees(6.5)) &&
    towers.every((tower) => turnBetween(tower, a) >= degrees(1.8)) &&
    gaps.every((gap) => turnBetween(gap, a) >= 4.6);
  const [rows, step] = SPIKE_ROWS[level - 1] ?? [[], 1];
  const spots = rows.flatMap((row, j) => {
    const list: { r: number; a: number }[] = [];
    // Each row starts half a step after the one before: at level 2 the second begins 0.51 m on,
    // between the first row's bundles.
    for (let a = degrees((j * step) / 2); a < 360; a += degrees(step)) if (free(a)) list.push({ r: wallR + row, a });
    return list;
  });
  const mesh = new InstancedMesh(stakeBundle(level === MAX_LEVEL), view.lambert, spots.length);
  spots.forEach(({ r, a }, o) => {
    const [x, z] = polarPoint(r, a);
    place.position.set(x, 0, z);
    // Turn and size come from the index, not from chance, so the same spots look the same after a
    // rebuild. The turn varies by up to 0.12 radians, the size from 0.85 to about 1.12.
    place.rotation.set(0, -(a + 90) * DEGREE + (((7 * o) % 5) - 2) * 0.06, 0);
    place.scale.setScalar(0.85 + ((37 * o) % 10) / 33);
    place.updateMatrix();
    mesh.setMatrixAt(o, place.matrix);
  });
  mesh.receiveShadow = true;
  return mesh;
}

function drop(view: CityView): void {
  const { addonG } = view.wall;
  if (!addonG) return;
  addonG.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    part.geometry.dispose();
    // view.lambert is used beyond this group and must outlive it.
    if (part.material !== view.lambert) (part.material as Material).dispose();
    if (part instanceof InstancedMesh) part.dispose();
  });
  addonG.removeFromParent();
  view.wall.addonG = null;
}

export function syncAddons(view: CityView, city: City): void {
  if (!view.realm) return;
  const { wall } = city;
  const m = Math.min(MAX_LEVEL, wall?.moat ?? 0);
  const p = Math.min(MAX_LEVEL, wall?.spike ?? 0);
  // Breaches only move stakes, so without any they stay out of the key and the moat isn't rebuilt
  // for them.
  const gaps = p > 0 ? (wall?.gap ?? 0) & (2 ** WALL_SECTIONS - 1) : 0;
  const key = `${m}|${p}|${gaps}`;
  if (key === view.wall.addonKey) return;
  view.wall.addonKey = key;
  view.drawing.dirty = true;
  drop(view);
  if (!m && !p) return;
  const group = new Group();
  if (m) group.add(...moat(view, m));
  if (p) group.add(spikes(view, city, p));
  view.scene.add(group);
  view.wall.addonG = group;
}
