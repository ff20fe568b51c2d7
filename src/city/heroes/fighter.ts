/*
 * Makes the figures of a shown battle, with makeFighter as the door for heroes, monsters, siege
 * buildings, keeps and the Colossus. The slow work can be done beforehand: fetchBodies awaits
 * files and grown parts, then makeBodies builds heroes and mechs step by step. Each figure is a
 * group `g` around a `body`, so the whole can be placed without touching the body's own offset and
 * scale. What a fight needs to know besides, such as a siege building's shot and bar height, lies
 * in the body's userData.
 */
import { type BufferGeometry, Group, Mesh } from 'three';
import { lightenAfar } from '../../art/drawing/ladder';
import { fetchGlb } from '../../art/figures/glb';
import { bodyKind } from '../../art/figures/monsterbody';
import { bossMesh, hasRigAttack } from '../../art/figures/motion';
import { SPRITE_SHEETS, SpriteMonster } from '../../art/figures/sprite';
import { ROUND_TOWER_HEIGHT, roundTower } from '../../art/models/buildings/cityprops';
import { handHeight, weaponReach } from '../../art/models/heroes/poses';
import { meshCache, topOf } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { MONSTERS } from '../../core/tables/monsters';
import type { FieldFighter } from '../../core/types/battle';
import { inTime } from '../../settings/patience';
import { buildingModel } from '../buildings/models';
import type { CityView } from '../city';
import { grownParts, loadGrown } from '../grown';
import { monGeometry, raiseMonster } from '../monsters/mongeo';
import type { Fighter3D, SiegeModel } from '../types';
import { heroGeometry, heroWeapon } from './herogeo';

/** Everybody who takes part in a battle that is shown, as a figure. */

/** How a siege building's shots look: size, speed, arc, length of the trail, and the blast where they land. */
interface SiegeShot {
  readonly c: number;
  readonly s: number;
  readonly v: number;
  readonly arc: number;
  readonly len: number;
  readonly boom?: number;
}

/**
 * Also the look of a building that has no row in SIEGE_SHOT.
 */
const BALLISTA: SiegeShot = { c: 0xd8c8a0, s: 0.2, v: 30, arc: 0.3, len: 3 };
const SIEGE_SHOT: Readonly<Record<string, SiegeShot>> = {
  tower: { c: 0xe8d8b0, s: 0.14, v: 26, arc: 0.6, len: 2 },
  ballista: BALLISTA,
  flametower: { c: 0xff7a1a, s: 0.3, v: 16, arc: 0.5, len: 2, boom: 1.2 },
  frosttower: { c: 0x9fe0ff, s: 0.24, v: 18, arc: 0.4, len: 2 },
  catapult: { c: 0x8a7a66, s: 0.42, v: 13, arc: 5, len: 1, boom: 2.2 },
  missile: { c: 0xffc070, s: 0.22, v: 22, arc: 2.5, len: 4, boom: 2 },
};

const WALL_SCALE = 2;
const SIEGE_LEVEL = 4;

const wallTower = (): BufferGeometry => meshCache('siege:base', () => roundTower(WALL_SCALE));

function siegeModel(view: CityView, kind: string): SiegeModel {
  const known = view.beasts.siegeGeo.get(kind);
  if (known) return known;
  const own = buildingModel(kind, SIEGE_LEVEL, undefined, kind !== 'tower');
  const geo = own ?? wallTower();
  const model = { geo, glow: grownParts()?.defenceGlowGeometry(kind, SIEGE_LEVEL) ?? null, top: topOf(geo) };
  // Only a model of its own is kept. While there is none the round tower stands in, and the next
  // call asks again.
  if (own) view.beasts.siegeGeo.set(kind, model);
  return model;
}

/** A wall building that fights: on its tower, with the look of its shots. */
function siegeBuilding(view: CityView, kind: string): Fighter3D {
  const plain = kind === 'tower';
  const { geo, glow, top } = siegeModel(view, kind);
  // A plain tower stands on the ground; another building is lifted to the top of the wall tower
  // under it.
  const height = plain ? 0 : ROUND_TOWER_HEIGHT * WALL_SCALE;
  const body = new Group();
  const stand = (mesh: Mesh, y: number, solid = true): void => {
    mesh.position.y = y;
    mesh.castShadow = mesh.receiveShadow = solid;
    body.add(mesh);
  };
  if (!plain) stand(new Mesh(wallTower(), view.slotMat), 0);
  stand(new Mesh(geo, view.lambert), height);
  // The glow lies at the same height as its building and neither casts nor takes shadows.
  if (glow) stand(new Mesh(glow, view.glowMat), height, false);
  body.userData.barY = height + top + 0.5;
  // Where shots leave, above the ground: a building 1 high shoots from 0.6 above its tower, one 3
  // high from 1.4, since 1.8 is over the limit.
  const y = plain ? 0.72 * top : height + Math.min(1.4, 0.6 * top);
  body.userData.shot = { ...(SIEGE_SHOT[kind] ?? BALLISTA), y };
  return { g: new Group().add(body), body };
}

function monsterBody(view: CityView, type: string): Fighter3D['body'] {
  // An unknown type gets radius 1 and white, so the lines below need no check of their own.
  const { proc, glb, mob, r, fly, color } = MONSTERS[type] ?? { r: 1, color: 0xffffff };
  const { bosses } = view.beasts;
  // From here the finest body that can be had wins: a boss model, then a rigged figure, then a
  // sprite, and last a plain mesh of the monster's geometry.
  const kind = bodyKind(type, bosses?.hasBossModel);
  const own =
    (kind === 'proc' && proc && bosses?.makeProcBoss(proc, true)) ||
    (kind === 'file' && (bosses?.makeGlbBoss(glb) ?? bosses?.makeMobBoss(mob)));
  if (own) return own;
  const geometry = monGeometry(view, type);
  if (kind === 'great' && bosses && hasRigAttack(geometry)) {
    // The size is held between 1.8 and 2.4, so that a radius of 3 doesn't fill the field; flyers
    // are lifted by 1.2.
    return bosses.rigFigure(geometry, clamp(r, 1.8, 2.4), fly ? 1.2 : 0, color);
  }
  const sheet = SPRITE_SHEETS.get(type);
  if (sheet) return new SpriteMonster(type, sheet);
  const body = bossMesh(geometry, view.lambert);
  body.castShadow = true;
  body.scale.setScalar(Math.min(2, r));
  if (fly) body.position.y = 0.8;
  return body;
}

/** Loads what these fighters' bodies are made of, before their fight begins. */
export async function fetchBodies(view: CityView, fighters: readonly { readonly mon?: string }[]): Promise<void> {
  // Both requests are started for everyone at once and awaited together, so the wait is as long as
  // the slowest and not the sum.
  const fetch = ({ mon = '' }): readonly Promise<unknown>[] => [fetchGlb(MONSTERS[mon]?.mob), raiseMonster(view, mon)];
  await Promise.all([inTime(loadGrown()), ...fighters.flatMap(fetch)]);
}

/** Heroes' bodies are kept: made one by one before their fight, they don't hold up its first picture. */
export function* makeBodies(view: CityView, fighters: readonly FieldFighter[]): Generator<void> {
  for (const { cls, mon, mk } of fighters) {
    if (mon) continue;
    // Pauses before each hero, so that whoever runs the generator can draw a picture in between.
    // Nothing is built until it is advanced.
    yield;
    // Passes on the pauses of the mech's own making. Without grown parts there are no steps, and
    // the hero is made on foot.
    if (mk) yield* grownParts()?.forgeMech(cls, mk) ?? [];
    makeFighter(view, cls, mon, mk);
  }
}

function heroBody(view: CityView, id: string): Mesh {
  const body = new Mesh(heroGeometry(view, id), view.lambert);
  lightenAfar(body);
  body.castShadow = view.fieldShadow;
  return body;
}

/**
 * Hangs the weapon on the given body and returns that same body; a second call on it would add a
 * second weapon.
 */
function armed(view: CityView, id: string, body: Mesh): Mesh {
  const { weapon, attack, body: shape } = CLASS_BY_ID[id] ?? { weapon: 'sword', attack: 'melee' };
  const held = new Mesh(heroWeapon(view, weapon), view.lambert);
  held.castShadow = view.fieldShadow;
  // The height depends on the shape of the class, so that the weapon meets the hand of a small or
  // a big body.
  held.position.set(0.25, handHeight(shape), 0.45);
  held.scale.setScalar(weaponReach(weapon, attack));
  body.add(held);
  body.userData.armed = true;
  // It is drawn with him.
  held.userData.noBatch = true;
  return body;
}

/**
 * `kind` is nothing for a hero of class `id`, `kolos`, `kp:` and a keep's figure, `bld:` and a building, or a kind of
 * monster; `extra` is the tier of a hero's mech or of the Colossus.
 */
export function makeFighter(view: CityView, id: string | undefined, kind?: string, extra?: number): Fighter3D {
  if (kind?.startsWith('bld:')) return siegeBuilding(view, kind.slice(4));
  // An id that is missing or unknown becomes a warrior, so there is a figure in any case.
  const cls = id !== undefined && CLASS_BY_ID[id] ? id : 'warrior';
  let body: Fighter3D['body'] | null = null;
  const { bosses } = view.beasts;
  if (kind === 'kolos') body = bosses?.colossusFigure(extra ?? 1, view.lambert, view.fieldShadow) ?? null;
  else if (kind?.startsWith('kp:')) body = bosses?.keepFigure(kind.slice(3), view.lambert) ?? null;
  else if (kind && MONSTERS[kind]) body = monsterBody(view, kind);
  // Reached by heroes, and by any kind for which no body could be made: such a fighter appears as
  // a hero on foot rather than not at all.
  if (!body) {
    const hero = heroBody(view, cls);
    // The bare hero is handed over before he is armed, as a rider holds no weapon of this sort; if
    // no mech comes back, the same mesh is armed below. A kind rules the mech out, because `extra`
    // then means something else.
    const mech = !kind && extra && grownParts()?.mechFighter(cls, extra, hero, view.lambert, view.fieldShadow);
    if (mech) return mech;
    body = armed(view, cls, hero);
  }
  return { g: new Group().add(body), body };
}
