import {
  type BufferGeometry,
  CircleGeometry,
  Group,
  type Material,
  Mesh,
  MeshLambertMaterial,
  type Object3D,
  PlaneGeometry,
} from 'three';
import { blotCluster } from '../../art/drawing/paint';
import { keepTower } from '../../art/models/buildings/cityprops';
import { gateBodyGeometry, gateTopGeometry } from '../../art/models/buildings/gate';
import { withGroundDetail } from '../../art/models/detail';
import { hexMix } from '../../art/models/kit';
import { peakGeometry, pineGeometry, rockClusterGeometry } from '../../art/models/scenery';
import {
  frontGatePoint,
  passPoint,
  RIM_HALF,
  sectorPoint,
  zoneCentre,
  zoneDist,
  zoneOutline,
} from '../../core/map/zonegeo';
import { segDist } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { ZONE_BORDERS, type Zone } from '../../core/tables/zones';
import type { Point } from '../../core/types/hero';
import type { DecoItem, InstancedDeco } from '../types';
import { anywhere, floodZone, groundPatch, inZone, patchPixels, primeGround, strokeLine } from './frontground';

/** A hunting ground behind the mountains: its land far out, and the gate at the home map's edge that leads there. */

type Random = () => number;

const PATCH_HALF = 300;
const PATH = 0xb89a6a;
const PATH_STYLE = '#b89a6a';
/** Metres of road before the gate where heroes arrive, and beyond the edge of the home map. */
const APPROACH = 70;
const ROAD_END = 550;
/** How far in the path runs, as a share of the ground's depth. */
const PATH_DEPTH = 0.55;
const GATE_SCALE = 1.6;

interface Pass {
  readonly zone: Zone;
  readonly random: Random;
  readonly band: number;
  /** The road: from outside to the gate, and on to the middle of the ground. */
  readonly from: Point;
  readonly gate: Point;
  readonly inner: Point;
}

/** Two flagged towers and an arch between them; the road runs along the angle, in radians. */
function twinTowerGate(material: Material, [x, z]: Point, angle: number): Group {
  const gate = new Group();
  const add = (geometry: BufferGeometry, side: number): void => {
    const mesh = new Mesh(geometry, material);
    mesh.position.x = side;
    mesh.castShadow = mesh.receiveShadow = true;
    gate.add(mesh);
  };
  const tower = keepTower(true);
  add(tower, -5.8);
  add(tower, 5.8);
  add(gateBodyGeometry(GATE_SCALE), 0);
  add(gateTopGeometry(GATE_SCALE), 0);
  gate.position.set(x, 0, z);
  gate.rotation.y = -angle - Math.PI / 2;
  return gate;
}

// The ground

/** Spots that a slice of the painting lays on. */
const SLICE_SPOTS = 64;

function* paintPass(
  { zone, random, band, from, gate, inner }: Pass,
  centre: Point,
): Generator<void, MeshLambertMaterial> {
  const patch = groundPatch(centre, PATCH_HALF);
  const { pen } = patch;
  primeGround(patch, '#5f5848', ['#6a6250', '#545040', '#706a55'], random);
  for (let i = 0; i < 1400; i++) {
    if (i % SLICE_SPOTS === 0) yield;
    const [x, z] = anywhere(patch, random);
    const away = zoneDist(zone, x, z);
    if (away < band) continue;
    const pick = random();
    const snow = away > 40 && pick < 0.35;
    const stone = pick < 0.6 ? '70,64,56' : pick < 0.85 ? '130,124,110' : '90,110,60';
    blotCluster(pen, x, z, 4 + 10 * random(), snow ? '235,240,245' : stone, snow ? 0.35 : 0.22, random);
  }
  floodZone(pen, zone, [[9, 0.15], [6, 0.22], [3, 0.35], [1.5, 0.5], [0, 1]]); // biome-ignore format: steps
  for (let i = 0; i < 160; i++) {
    const [x, z] = inZone(zone, random);
    const earth = random() < 0.6 ? '95,90,80' : '100,120,64';
    blotCluster(pen, x, z, 2 + 6 * random(), earth, 0.24, random);
  }
  const ridge = zoneOutline(zone, ZONE_BORDERS.ridge.d, 40);
  strokeLine(pen, ridge, 12, 'rgba(60,48,42,0.35)');
  strokeLine(pen, ridge, 7.5, 'rgba(70,58,50,0.55)');
  strokeLine(pen, [from, gate], 2.4, PATH_STYLE);
  strokeLine(pen, [gate, inner], 1.6, 'rgba(184,154,106,0.45)');
  return withGroundDetail(new MeshLambertMaterial({ map: yield* patchPixels(patch) }), { wild: true });
}

function lay(land: Group, [x, z]: Point, shape: BufferGeometry, y: number, material: Material): void {
  const ground = new Mesh(shape.rotateX(-Math.PI / 2), material);
  ground.position.set(x, y, z);
  ground.receiveShadow = true;
  land.add(ground);
}

// The slopes around it

interface Scatter {
  readonly rocks: DecoItem[];
  readonly pines: DecoItem[];
  readonly peaks: readonly [DecoItem[], DecoItem[], DecoItem[]];
}

function peak({ peaks }: Scatter, random: Random, x: number, z: number, s: number): void {
  peaks[Math.floor(3 * random())]?.push({ x, z, s, r: 6 * random() });
}

function plantSlope(lists: Scatter, random: Random, x: number, z: number, size: number, away: number): void {
  const pick = random();
  const put = (list: DecoItem[], s: number): void => {
    list.push({ x, z, s: s * size, r: 6 * random() });
  };
  if (away < 34) {
    if (pick < 0.4) put(lists.pines, 1.1 + 0.5 * random());
    else if (pick < 0.5) put(lists.rocks, 2.2);
  } else if (pick < 0.12) peak(lists, random, x, z, 5 + 0.12 * Math.min(away - 34, 120) + 5 * random());
  else if (random() < 0.1) put(lists.pines, 1.3);
}

function strew({ zone, random, band, from, gate, inner }: Pass, centre: Point, lists: Scatter): void {
  const nearer = (x: number, z: number, a: Point, b: Point, d: number): boolean => segDist(x, z, ...a, ...b) < d;
  for (let i = 0; i < 9000; i++) {
    const x = centre[0] + 298 * (2 * random() - 1);
    const z = centre[1] + 298 * (2 * random() - 1);
    const size = 0.8 + 0.7 * random();
    const away = zoneDist(zone, x, z);
    if (away < band) continue;
    if (nearer(x, z, from, gate, 12) || nearer(x, z, gate, inner, 6) || nearer(x, z, gate, gate, 16)) continue;
    plantSlope(lists, random, x, z, size, away);
  }
}

/** Mountains on both sides of the road where it leaves the home map. */
function flankRoad({ zone, random }: Pass, zones: readonly Zone[], lists: Scatter): void {
  const { cos, sin } = zone;
  const close = zones.filter((other) => other.belt === undefined && !other.front);
  for (let i = 0; i < 200; i++) {
    const side = 180 * (random() - 0.5);
    const out = 294 + 60 * (random() - 0.3);
    const beyond = Math.max(0, out - 294);
    if (Math.abs(side) < 10 + 0.05 * beyond) continue;
    const [x, z] = [cos * out - sin * side, sin * out + cos * side];
    if (close.some((other) => zoneDist(other, x, z) < 8)) continue;
    peak(lists, random, x, z, 2 + 0.02 * Math.abs(side) + 0.1 * beyond + 1.5 * random());
  }
}

function roadBeyond(land: Group, { angle, cos, sin }: Zone): void {
  const edge = RIM_HALF / Math.max(Math.abs(cos), Math.abs(sin));
  const strip = new PlaneGeometry(ROAD_END - edge, 2.4).rotateX(-Math.PI / 2);
  const road = new Mesh(strip, new MeshLambertMaterial({ color: PATH }));
  const middle = (edge + ROAD_END) / 2;
  road.position.set(middle * cos, -0.03, middle * sin);
  road.rotation.y = (-angle * Math.PI) / 180;
  road.receiveShadow = true;
  land.add(road);
}

/**
 * Builds the front's land and answers the gate on the home map, which can be picked. It lies far beyond the city's picture, and is
 * built piece by piece after it.
 */
export function* ridgePass(
  land: Group,
  zone: Zone,
  zones: readonly Zone[],
  material: Material,
  instanced: InstancedDeco,
  outer: number,
): Generator<void, Object3D> {
  const centre = zoneCentre(zone);
  const gate = frontGatePoint(zone);
  const pass: Pass = {
    zone,
    random: seededRandom(4242 + zone.id),
    band: ZONE_BORDERS[zone.border ?? 'ridge'].band,
    from: [gate[0] - APPROACH * zone.cos, gate[1] - APPROACH * zone.sin],
    gate,
    inner: sectorPoint(zone, PATH_DEPTH, 0),
  };
  lay(land, centre, new PlaneGeometry(2 * PATCH_HALF, 2 * PATCH_HALF), 0, yield* paintPass(pass, centre));
  // Round, so that the city never takes a corner of it for something in view.
  const around = new MeshLambertMaterial({ color: hexMix(outer, 0x5f5848, 0.8) });
  lay(land, centre, new CircleGeometry(700, 48), -0.06, around);

  const lists: Scatter = { rocks: [], pines: [], peaks: [[], [], []] };
  strew(pass, centre, lists);
  flankRoad(pass, zones, lists);
  yield;
  const put = (list: readonly DecoItem[], build: () => BufferGeometry): void => {
    if (list.length) instanced(build(), list);
  };
  put(lists.rocks, () => rockClusterGeometry(0x8a8478));
  put(lists.pines, () => pineGeometry(0x2a5a34));
  lists.peaks.forEach((list, i) => {
    put(list, () => peakGeometry(i / 2, 0x5a4e44, 0xf0f2f4));
  });

  yield;
  const angle = (zone.angle * Math.PI) / 180;
  land.add(twinTowerGate(material, [gate[0] - 2 * zone.cos, gate[1] - 2 * zone.sin], angle));
  const door = twinTowerGate(material, passPoint(zone), angle);
  door.userData.pick = { kind: 'zone', id: zone.id };
  land.add(door);
  roadBeyond(land, zone);
  return door;
}
