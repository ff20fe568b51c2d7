import { Box3, type BufferAttribute, type BufferGeometry, Group, Mesh, Vector3 } from 'three';
import { buildHeroGeometry } from '../../art/models/heroes/assembly';
import { handHeight } from '../../art/models/heroes/poses';
import { clamp } from '../../core/math';
import { CLASS_BY_ID, type HeroClass } from '../../core/tables/classes';
import { heroSex } from '../../core/tables/names';
import type { Hero } from '../../core/types/hero';
import { isTwinTier } from './props/picks';
import type { HeroFigure, TowerView } from './types';
import type { CubeRealmView } from './view';

/** Makes the heroes of the island: the figure at once, its body when the camera first comes near. */

/** How tall every hero stands, whatever his class. */
export const HERO_HEIGHT = 1.1;
/** A city's cut of a body's height, until the body is built. */
const USUAL_HEIGHT = 1.75;
const RANGED_FROM = 4;
const PICK_TIERS = 5;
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
  if (fig.body.geometry !== view.look.box) return false;
  const hero = view.city.heroes.find(({ id }) => id === fig.id);
  const { id: cls = 'warrior', color = 0xffffff, body } = classOf(fig.id, hero) ?? {};
  const female = isFemale(fig.id, hero);
  const key = `${cls}|${female ? 1 : 0}|${hero?.skin ?? ''}`;
  let geometry = view.look.shapes.get(key);
  if (!geometry) {
    geometry = buildHeroGeometry(cls, color, body, female, hero?.skin);
    view.look.shapes.set(key, geometry);
  }
  fig.body.geometry = geometry;
  fig.body.updateMorphTargets();
  scaleFigure(fig, standingHeight(geometry));
  return true;
}

/** Scales a figure to the common height; what it holds keeps its own size. */
function scaleFigure(fig: HeroFigure, height: number): void {
  const s = HERO_HEIGHT / Math.max(0.5, height);
  fig.scale = s;
  fig.rig.scale.setScalar(s);
  fig.pick.scale.setScalar(1.2 / s);
  fig.otherPick?.scale.setScalar(1.2 / s);
  fig.load.scale.setScalar(LOAD / s);
  fig.load.position.set(0.22 / s, 0.462 / s, 0);
}

/** A column of one to three cubes in the hero's arms. */
export function showLoad(view: CubeRealmView, fig: HeroFigure, count: number, material: number): void {
  fig.load.visible = count > 0;
  if (count <= 0) return;
  const cubes = Math.min(3, count);
  const edge = LOAD / fig.scale;
  fig.load.material = view.look.loads[material] ?? fig.load.material;
  fig.load.scale.set(edge, cubes * edge, edge);
  fig.load.position.y = 0.462 / fig.scale + ((cubes - 1) * edge) / 2;
}

// Pickaxes

export function tierOf(tower: TowerView, id: number): number {
  const tier = tower.team.w[tower.team.h.indexOf(id)] ?? 0;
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
  if (fig.otherPick) fig.rig.remove(fig.otherPick);
  fig.otherPick = isTwinTier(tier) ? pickGroup(fig.scale, fig.hand, -1) : null;
  if (fig.otherPick) fig.rig.add(fig.otherPick);
  fig.tier = tier;
}

// The figure

export function heroFigure(
  view: CubeRealmView,
  id: number,
  hero: Hero | undefined,
  tower: TowerView,
  place: number,
  seat: number,
): HeroFigure {
  const cls = classOf(id, hero);
  const egg = cls?.body === 'egg';
  const scale = HERO_HEIGHT / USUAL_HEIGHT;
  const root = new Group();
  const rig = new Group();
  const body = new Mesh(view.look.box, view.look.lit);
  const carry = new Mesh(view.look.box, view.look.loads[0]);
  const hand = new Vector3(egg ? 0.36 : 0.25, handHeight(cls?.body), egg ? 0.44 : 0.45);
  const pick = pickGroup(scale, hand, 1);
  body.rotation.order = 'YXZ';
  body.castShadow = view.shadows;
  body.visible = false;
  carry.visible = false;
  rig.add(body, pick, carry);
  root.add(rig);
  const start = 1.3 * place;
  const x = tower.x + (tower.cubes.half + 1.2) * Math.cos(start);
  const z = tower.z + (tower.cubes.half + 1.2) * Math.sin(start);
  const fig: HeroFigure = {
    id,
    tower,
    place,
    root,
    rig,
    body,
    pick,
    otherPick: null,
    tier: 0,
    hand,
    scale,
    seat,
    load: carry,
    human: !cls?.body,
    ranged: (cls?.range ?? 0) > RANGED_FROM,
    color: cls?.color ?? 0xffffff,
    x,
    y: view.heightAt(x, z),
    z,
    face: 0,
    walk: 0,
    toppled: 0,
    fallAt: -1,
    swing: 0,
    action: 0,
    foe: null,
    leg: 0,
    worked: 0,
    lit: false,
    hopFrom: null,
    carrier: -1,
    source: [x, z],
    drop: [x, z],
    path: [[x, z]],
    walkSeconds: 1,
    level: 0,
    climbed: -1,
    climbs: false,
  };
  scaleFigure(fig, USUAL_HEIGHT);
  rearm(fig, tierOf(tower, id));
  view.scene.add(root);
  return fig;
}
