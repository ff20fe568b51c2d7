import {
  CustomBlending,
  DoubleSide,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  OneFactor,
  OneMinusSrcAlphaFactor,
} from 'three';
import { settle } from '../art/drawing/quietscene';
import {
  bazaarStall,
  bossArenaGeometry,
  marketStall,
  noticeBoard,
  ruinWalls,
  stallAwning,
} from '../art/models/buildings/cityprops';
import { withDetail } from '../art/models/detail';
import {
  BAZAAR_STALLS,
  isDistrictSlot,
  isDoublePlot,
  isRealmSlot,
  isWallSlot,
  PLOT_SLOTS,
  polarPoint,
  SPOKE_ANGLES,
  WORLD_BOSS_SPOT,
} from '../core/map/layout';
import { beltOutline, sectorPoint, zoneOutline } from '../core/map/zonegeo';
import { seededRandom } from '../core/rand';
import type { Point } from '../core/types/hero';
import { buildWall } from './buildings/wall';
import type { CityView } from './city';
import { buildBorders } from './ground/borders';
import { singleDeco } from './ground/deco';
import { buildScatter } from './ground/scatter';
import { buildCurbs, buildLamps } from './ground/street';
import { beltRings, lockMarker, outlineRing, veilLook } from './ground/zonemarks';
import { neededParts } from './grown';
import { makeLabel } from './labels/labelkit';

/** Everything that stands on the ground and stays there. */

/** Looks to the city's centre if it isn't turned elsewhere. */
function stand(mesh: Mesh, [x, z]: Point, turn = Math.atan2(z, -x)): Mesh {
  mesh.position.set(x, 0, z);
  mesh.rotation.y = turn;
  return mesh;
}

/** One empty group for each plot; its building comes and goes with the city's record. */
function buildPlots(view: CityView): void {
  PLOT_SLOTS.forEach((slot, id) => {
    const group = new Group();
    const [x, z] = polarPoint(slot.r, slot.a);
    group.position.set(x, 0, z);
    group.rotation.y = id === 0 ? -Math.PI / 2 : Math.atan2(z, -x);
    group.userData.pick = { kind: 'plot', id };
    const later = isDistrictSlot(id) || isDoublePlot(id);
    if (!later && (view.realm || !(isRealmSlot(id) || isWallSlot(id)))) view.scene.add(group);
    view.town.plots.push({ group, key: '', label: makeLabel(view, 'lbl bld'), top: 0 });
  });
}

function buildProps(view: CityView): void {
  if (!view.realm) stand(singleDeco(view, bossArenaGeometry()), WORLD_BOSS_SPOT);
  for (const [kind, shape, degrees] of [
    ['steward', marketStall(), 22],
    ['board', noticeBoard(), 278],
  ] as const) {
    const thing = stand(singleDeco(view, shape), polarPoint(7.6, degrees));
    thing.userData.pick = { kind, id: 0 };
    view.pickables.push(thing);
  }
  if (view.realm) view.town.cstone = new (neededParts().CityStoneView)(view.lambert, [0, 4.2, 2.6], true);
}

function buildBazaar(view: CityView): void {
  const group = new Group();
  group.userData.pick = { kind: 'bazaar', id: 0 };
  const [frame, cloth] = [bazaarStall(), stallAwning()];
  view.town.stalls = BAZAAR_STALLS.map(({ r, a }) => {
    const stall = stand(new Mesh(frame, view.lambert), polarPoint(r, a));
    stall.castShadow = stall.receiveShadow = true;
    const mat = withDetail(new MeshLambertMaterial({ vertexColors: true }));
    const awning = new Mesh(cloth, mat);
    awning.position.copy(stall.position);
    awning.rotation.copy(stall.rotation);
    awning.castShadow = true;
    awning.visible = false;
    group.add(stall, awning);
    return { awning, mat, label: makeLabel(view, 'lbl bld'), owner: -1 };
  });
  view.scene.add(group);
  settle(group);
  view.pickables.push(group);
  view.town.bazaarLabel = makeLabel(view, 'lbl zone');
}

function buildRuins(view: CityView): void {
  for (const zone of view.zones) {
    if (zone.deco !== 'ruins') continue;
    for (const side of zone.belt === undefined ? [0] : [0.12, 0.47, -0.4]) {
      const [x, z] = sectorPoint(zone, 0.78, side);
      stand(singleDeco(view, ruinWalls()), [x + 4, z - 3], 0.4 + 3 * side).scale.setScalar(0.85);
    }
  }
}

export function* buildCity(view: CityView): Generator<void> {
  yield* buildWall(view);
  const rng = seededRandom(42);
  const parts = [
    () => buildLamps(view, SPOKE_ANGLES),
    () => buildCurbs(view),
    () => buildPlots(view),
    () => buildScatter(view, rng),
    () => buildProps(view),
    () => buildBazaar(view),
    () => buildBorders(view, rng),
    () => buildRuins(view),
  ];
  for (const build of parts) {
    build();
    yield;
  }
}

/** Names of the hunting grounds, the barriers of the locked ones and the ring around the chosen one. */
export function* buildZones(view: CityView): Generator<void> {
  const { labels } = view;
  const faint = { transparent: true, side: DoubleSide, depthWrite: false } as const;
  const adds = { blending: CustomBlending, blendSrc: OneFactor, blendDst: OneMinusSrcAlphaFactor } as const;
  const lockLook = new MeshBasicMaterial({ ...faint, ...adds, vertexColors: true });
  // Its light hides as much as it adds: one layer over the other looks the same in either order.
  lockLook.forceSinglePass = true;
  const day = { value: 1 };
  veilLook(lockLook, day);
  const ringLook = new MeshBasicMaterial({ ...faint, color: 0xfff0b0, opacity: 0.22 });
  for (const zone of view.zones) {
    labels.zoneLabels.push(makeLabel(view, 'lbl zone'));
    const edges = zone.belt === undefined ? null : beltOutline(zone, 0, 120);
    const outline = edges?.[0] ?? zoneOutline(zone);
    const lock = new Mesh(lockMarker(outline, edges !== null), lockLook);
    // Its light would be glaring at night.
    lock.onBeforeRender = () => {
      day.value = view.light.daylight;
      const light = 0.35 + 0.65 * day.value;
      lockLook.opacity = light;
      lockLook.color.setScalar(light ** 2.2);
    };
    const ring = new Mesh(edges ? beltRings(edges, 0.4) : outlineRing(outline, 0.35), ringLook);
    // In sight until the first picture asks who is chosen, so that its look is ready as soon as somebody is.
    ring.position.y = 0.1;
    view.scene.add(lock, ring);
    labels.zoneLocks.push(lock);
    labels.zoneRings.push(ring);
    yield;
  }
}
