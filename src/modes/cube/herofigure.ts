import { Box3, type BufferAttribute, type BufferGeometry, Group, Mesh, Vector3 } from 'three';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { handHeight } from '../../art/models/heroes/poses';
import { clamp } from '../../core/math';
import { CLASS_BY_ID, type HeroClass } from '../../core/tables/classes';
import { heroSex } from '../../core/tables/names';
import type { Hero } from '../../core/types/hero';
import type { CubeRealmView, HeroFigure, TowerView } from './types';

/** Makes the heroes of the island: the figure at once, its body when the camera first comes near. */

/** How tall every hero stands, whatever his class. */
export const HERO_HEIGHT = 1.1;
/** A city's cut of a body's height, until the body is built. */
const USUAL_HEIGHT = 1.75;
const RANGED_FROM = 4;
const PICK_TIERS = 5;
const TWIN_TIER = 3;
const LOAD = 0.21;
/** Who stands in for a hero that the city no longer knows. */
const STRANGERS = ['warrior', 'ranger', 'mage', 'tank', 'rogue'] as const;

function classOf(id: number, hero: Hero | undefined): HeroClass | undefined {
  const cls = hero?.cls ?? STRANGERS[Math.abs(id) % STRANGERS.length] ?? 'warrior';
  return CLASS_BY_ID[Object.hasOwn(CLASS_BY_ID, cls) ? cls : 'warrior'];
}

const isFemale = (id: number, hero: Hero | undefined): boolean => (hero ? heroSex(hero) === 'f' : id % 2 !== 0);

const box = new Box3();

/** The body's height as it stands; the walk's morph targets would make it twice as tall. */
function standingHeight(geometry: BufferGeometry): number {
  box.setFromBufferAttribute(geometry.getAttribute('position') as BufferAttribute);
  return box.max.y - box.min.y;
}

/** Puts the real body into a figure; answers false when it had one. */
export function embody(view: CubeRealmView, fig: HeroFigure): boolean {
  if (fig.body.geometry !== view.unit) return false;
  const hero = view.s.heroes.find(({ id }) => id === fig.id);
  const { id: cls = 'warrior', color = 0xffffff, body } = classOf(fig.id, hero) ?? {};
  const female = isFemale(fig.id, hero);
  const key = `${cls}|${female ? 1 : 0}|${hero?.skin ?? ''}`;
  let geometry = view.geoCache.get(key);
  if (!geometry) {
    geometry = buildHeroGeometry(cls, color, body, female, hero?.skin);
    view.geoCache.set(key, geometry);
  }
  fig.body.geometry = geometry;
  fig.body.updateMorphTargets();
  scaleFigure(fig, standingHeight(geometry));
  return true;
}

/** Scales a figure to the common height; what it holds keeps its own size. */
function scaleFigure(fig: HeroFigure, height: number): void {
  const s = HERO_HEIGHT / Math.max(0.5, height);
  fig.s = s;
  fig.rig.scale.setScalar(s);
  fig.wpn.scale.setScalar(1.2 / s);
  fig.wpn2?.scale.setScalar(1.2 / s);
  fig.carry.scale.setScalar(LOAD / s);
  fig.carry.position.set(0.22 / s, 0.462 / s, 0);
}

/** A column of one to three cubes in the hero's arms. */
export function showLoad(view: CubeRealmView, fig: HeroFigure, count: number, material: number): void {
  fig.carry.visible = count > 0;
  if (count <= 0) return;
  const cubes = Math.min(3, count);
  const edge = LOAD / fig.s;
  fig.carry.material = view.carryMat[material] ?? fig.carry.material;
  fig.carry.scale.set(edge, cubes * edge, edge);
  fig.carry.position.y = 0.462 / fig.s + ((cubes - 1) * edge) / 2;
}

// Pickaxes

export function tierOf(tv: TowerView, id: number): number {
  const tier = tv.team.w[tv.team.h.indexOf(id)] ?? 0;
  return clamp(Math.trunc(tier) || 0, 0, PICK_TIERS);
}

/** Where a hand holds a pickaxe; side -1 is the left one. */
function pickGroup(s: number, hand: Vector3, side: number): Group {
  const group = new Group();
  group.position.set(hand.x, hand.y, hand.z * side);
  group.rotation.z = -0.35;
  group.scale.setScalar(1.2 / s);
  return group;
}

export function rearm(fig: HeroFigure, tier: number): void {
  if (fig.wpn2) fig.rig.remove(fig.wpn2);
  fig.wpn2 = tier === TWIN_TIER ? pickGroup(fig.s, fig.hand, -1) : null;
  if (fig.wpn2) fig.rig.add(fig.wpn2);
  fig.tier = tier;
}

// The figure

export function heroView(
  view: CubeRealmView,
  id: number,
  hero: Hero | undefined,
  tv: TowerView,
  j: number,
  seat: number,
): HeroFigure {
  const cls = classOf(id, hero);
  const egg = cls?.body === 'egg';
  const s = HERO_HEIGHT / USUAL_HEIGHT;
  const root = new Group();
  const rig = new Group();
  const body = new Mesh(view.unit, view.mat);
  const carry = new Mesh(view.unit, view.carryMat[0]);
  const hand = new Vector3(egg ? 0.36 : 0.25, handHeight(cls?.body), egg ? 0.44 : 0.45);
  const wpn = pickGroup(s, hand, 1);
  body.rotation.order = 'YXZ';
  body.castShadow = view.cast;
  body.visible = false;
  carry.visible = false;
  rig.add(body, wpn, carry);
  root.add(rig);
  const start = 1.3 * j;
  const x = tv.x + (tv.bd.half + 1.2) * Math.cos(start);
  const z = tv.z + (tv.bd.half + 1.2) * Math.sin(start);
  const fig: HeroFigure = {
    ...{ id, tv, j, root, rig, body, wpn, wpn2: null, tier: 0, hand, s, seat, carry },
    ...{ human: !cls?.body, ranged: (cls?.range ?? 0) > RANGED_FROM, col: cls?.color ?? 0xffffff },
    ...{ x, y: view.heightAt(x, z), z, face: 0, walk: 0, downT: 0, cyc: 0, act: 0, foe: null, leg: 0, workT: 0 },
    ...{ fallU: -1, ci: -1, rs: [x, z], ps: [x, z], path: [[x, z]], wd: 1, hop0: null, lit: false, lv: 0, rt: -1 },
    clb: false,
  };
  scaleFigure(fig, USUAL_HEIGHT);
  rearm(fig, tierOf(tv, id));
  view.scene.add(root);
  return fig;
}
