import { type BufferGeometry, type InstancedMesh, type Material, Vector3 } from 'three';
import type { Ranks } from '../../art/drawing/ranks';
import { BLOB_GROW, BLOB_SHIFT, ShadowDecals } from '../../art/models/herolook';
import { heroPalette } from '../../core/formulas/cosmrules';
import { clamp, dist2, wrapAngle } from '../../core/math';
import { CLASS_BY_ID, type HeroClass } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { hasMech } from '../../game/heroes/mechstate';
import { isOn } from '../../settings/switches';
import type { CityView } from '../city';
import { skyWay } from '../gates/skyway';
import { pitSink } from '../monsters/monsters';
import type { GuestFigure, HeroFigure, HiredFigure, PortalWalker, ShadowBlobs } from '../types';
import { layAura, showAuras } from './auras';
import { besideVein, digPose, digVein, headLamp } from './herodig';
import { beginDolls, type Dolls, showDoll } from './herodoll';
import { createHero, noteShift, refitHero, removeHero, showBadge, showSack } from './herofigure';
import { hasHeroModel } from './herogeo';
import { knockWalks, poseKnock, stepKnock, tellKnock } from './heroknock';
import { heroSize, stepMech } from './heromech';
import { moveMerc } from './heromerc';
import { poseHero } from './heropose';
import { climbs, findSeat, poseSeated, restingPlot, restsIndoors, sleepOutside, sleepZz, takeSeat } from './herorest';

/** The heroes in the streets and in the field: each figure follows its hero of the game. */

/** Heroes and all who walk beside them. */
export class People {
  readonly heroes = new Map<number, HeroFigure>();
  readonly walkers: PortalWalker[] = [];
  readonly guards: HiredFigure[] = [];
  guardN = 0;
  guardD = false;
  guest: GuestFigure | null = null;
  readonly heroGeo = new Map<string, BufferGeometry>();
  /** The next body that somebody waits for is about to be built. */
  building: ReturnType<typeof setTimeout> | null = null;
  readonly weaponGeo = new Map<string, BufferGeometry>();
  /** Colours of the hero figures, by id. */
  palette = 'hero.natural';
  /** Soft dark spots under the heroes. */
  blobs: ShadowBlobs | null = null;
  auras: InstancedMesh | null = null;
  /** Draw all heroes of a look together. */
  readonly ranks = new Map<Material, Ranks | null>();
  /** Drawn heroes, where there are drawings. */
  dolls: Dolls | null = null;
  /** Seconds since the last look at those in view and at the others, and whether the first saw anything stir. */
  unseen = 0;
  hidden = 0;
  lively = false;
}

/** From higher up than this the way that a hero takes between two looks is shorter than a pixel. */
const HIGH = 250;
const LOOK_EVERY = 0.1;

const CULL_R = 3;
const VEIL_RADIUS = 9;
const JUMP = 6;
const WALK_RATE = 1;
/** The shadow of a machine of size 1. */
const MECH_BLOB = 1.1;
const BLOB_SIZES = { human: 0.52, egg: 0.58, ghost: 0.42 } as const;

const seen = new Set<number>();
const shade = new Vector3();
const look = new Vector3();

// Soft shadows

function beginBlobs(view: CityView): void {
  const { people } = view;
  if (!view.heroFx) return;
  people.blobs ??= new ShadowDecals(view.scene);
  shade.subVectors(view.sun.target.position, view.sun.position).setY(0);
  if (realShadows(view) || shade.length() < 0.001) {
    people.blobs.begin();
    return;
  }
  shade.normalize();
  look.subVectors(view.cam.target, view.camera.position).setY(0);
  const away = look.length();
  // A shadow that falls away from the camera would lie hidden behind its hero.
  if (away > 0.001) shade.addScaledVector(look, -Math.max(0, shade.dot(look) / away) / away);
  people.blobs.begin(BLOB_GROW, shade.x * BLOB_SHIFT, shade.z * BLOB_SHIFT);
}

const realShadows = ({ q, filming }: CityView): boolean => q.heroShadows && q.shadows && !(q.shadowDim && !filming);

function putBlob(view: CityView, figure: HeroFigure, seated: boolean, size: number): void {
  if (!view.people.blobs || figure.dead) return;
  const { x, y, z } = figure.group.position;
  const { body3, body } = figure;
  const strength = body3 === 'ghost' ? 0.6 : body3 === 'egg' ? 1 - Math.min(1, 2.5 * body.position.y) : 1;
  view.people.blobs.put(x, y - (seated ? figure.sy * figure.sk - figure.fy : 0), z, BLOB_SIZES[body3] * size, strength);
}

// Where he is

interface Move {
  moving: boolean;
  changed: boolean;
}

/** Follows the hero of the game smoothly; far jumps are taken at once. */
function follow(view: CityView, city: City, hero: Hero, figure: HeroFigure, dt: number): Move {
  const { seat, vein } = figure;
  if (figure.slamHold && view.time >= figure.slamHold.t) figure.slamHold = undefined;
  const held = figure.slamHold !== undefined;
  const at = seat ?? (vein && hero.mech && hasMech(city, hero) ? besideVein(vein, hero) : hero);
  const dx = held ? 0 : at.x - figure.x;
  const dz = held ? 0 : at.z - figure.z;
  const d = Math.sqrt(dx * dx + dz * dz);
  const share = d > JUMP ? 1 : Math.min(1, 14 * dt);
  figure.x += dx * share;
  figure.z += dz * share;
  const face = seat?.face ?? (vein ? Math.atan2(hero.z - vein.z, vein.x - hero.x) : hero.face);
  const turn = wrapAngle(face - figure.face) * Math.min(1, 10 * dt);
  figure.face += turn;
  return {
    moving: !figure.dead && d > 0.02 && d / Math.max(dt, 0.001) > 0.5,
    changed: d > 0.01 || Math.abs(turn) > 0.01 || (figure.sk > 0 && figure.sk < 1),
  };
}

/** Out of the warp portal he comes the way the portal leads him. */
function emerge(view: CityView, figure: HeroFigure): (Move & { readonly y: number }) | null {
  const { walkers } = view.people;
  const walker = walkers.length ? walkers.find(({ id, dir }) => id === figure.id && dir === -1) : undefined;
  if (!walker || !view.places.gate) return null;
  const { x, y, z, face, moving } = view.places.gate.walk(-1, walker.t, walker.x0, walker.z0);
  Object.assign(figure, { x, z, face });
  return { moving, changed: true, y };
}

/** Whether he can be seen at all, whatever the camera looks at. */
function updateFlags(view: CityView, city: City, hero: Hero, figure: HeroFigure): void {
  const plot = restingPlot(hero);
  const rests = restsIndoors(city, plot);
  const inside = rests || climbs(view, figure);
  const { veilAt } = view.shows;
  const veil = veilAt !== null && Math.hypot(hero.x - veilAt[0], hero.z - veilAt[1]) < VEIL_RADIUS;
  const away = hero.state === 'away';
  const dead = hero.state === 'dead';
  if (away !== figure.away || inside !== figure.inside || veil !== figure.veil || dead !== figure.dead) {
    Object.assign(figure, { away, inside, veil, dead });
    view.drawing.dirty = true;
  }
  if (rests) sleepZz(view, plot, hero.goal.k === 'rest' ? '🩹' : '💤');
}

function isShown(view: CityView, hero: Hero, figure: HeroFigure): boolean {
  if (figure.away || figure.inside || figure.veil) return false;
  if (view.follow === hero.id || (view.selected?.kind === 'hero' && view.selected.id === hero.id)) return true;
  return view.inView(figure.x, 1 + figure.lift, figure.z, CULL_R);
}

function hideHero(figure: HeroFigure, hero: Hero, moving: boolean, dt: number): void {
  figure.stride += ((moving ? 1 : 0) - figure.stride) * Math.min(1, 8 * dt);
  figure.swing = Math.max(0, figure.swing - 5 * dt);
  figure.mu = undefined;
  figure.aim = 0;
  figure.lastHp = hero.hp;
  if (figure.merc) figure.merc.m.visible = false;
}

function feelHurt(figure: HeroFigure, hero: Hero, dt: number): void {
  if (figure.lastHp > hero.hp + 0.5 && !figure.dead) {
    figure.body.position.y += 0.05;
    figure.hf = 1;
  } else figure.hf = Math.max(0, figure.hf - 6 * dt);
  figure.lastHp = hero.hp;
}

function countActivity(view: CityView, figure: HeroFigure, { moving, changed }: Move, merc: boolean): void {
  const { act } = view.drawing;
  const fights = figure.swing > 0 || figure.hf > 0 || figure.kn !== null;
  const bobs = !figure.dead && figure.body3 !== 'human';
  const shines = figure.aura || figure.badge?.visible === true;
  if (!(moving || changed || fights || figure.stride > 0.01 || shines || merc || bobs)) return;
  if (!view.inView(figure.x + figure.kx, 1, figure.z + figure.kz, 2)) return;
  act.anim = true;
  if (moving) act.movers++;
  if (fights) act.fight++;
}

/** Whoever keeps his weapon out of sight still needs it to fight and to dig. */
const atArms = ({ state }: Hero, { mu, aim, dg }: HeroFigure): boolean =>
  state === 'hunting' || mu !== undefined || aim > 0 || dg;

/** From so far away the arms of a hero throw no shadow that anybody sees, and then they can't be seen themselves. */
const [ARMS_SHADE, ARMS_SEEN] = [110, 150];

/** False when he is that far away. */
function dropDetail({ camera, q }: CityView, { x, z, weapon, badge }: HeroFigure): boolean {
  const { position } = camera;
  const far2 = dist2(x, z, position.x, position.z) + position.y ** 2;
  for (const arm of weapon.children) arm.castShadow = q.heroShadows && far2 < ARMS_SHADE ** 2;
  if (far2 < ARMS_SEEN ** 2) return true;
  weapon.visible = false;
  if (badge) badge.visible = false;
  return false;
}

/** What the game has decided about him. */
function readHero(view: CityView, city: City, hero: Hero, figure: HeroFigure): void {
  refitHero(view, city, hero, figure);
  findSeat(view, city, hero, figure);
  figure.vein = digVein(city, hero);
  noteShift(view, hero, figure);
  updateFlags(view, city, hero, figure);
  if (view.places.great) skyWay(view, hero, figure);
}

function moveHero(view: CityView, city: City, hero: Hero, cls: HeroClass, figure: HeroFigure, dt: number): void {
  const { seat } = figure;
  takeSeat(view, figure, dt);
  const emerging = emerge(view, figure);
  const arriving = emerging !== null;
  const move = emerging ?? follow(view, city, hero, figure, dt);
  const knocked = stepKnock(view, figure, dt);
  if (knocked && knockWalks()) move.moving = true;
  if (move.moving) figure.walk += 10 * WALK_RATE * dt;
  const mech = stepMech(view, city, hero, figure, move.moving, seat !== null, arriving, dt);
  const rides = mech !== null && mech.ride > 0.6;
  figure.group.visible = arriving || isShown(view, hero, figure);
  figure.body.visible = !figure.dead;
  figure.weapon.visible = !figure.dead && (isOn('arms') || atArms(hero, figure));
  figure.tomb.visible = figure.dead;
  if (!figure.group.visible) {
    hideHero(figure, hero, move.moving, dt);
    return;
  }
  const sink = pitSink(view, hero.zone, figure.x, figure.z);
  const height = emerging?.y ?? figure.sy * figure.sk + figure.lift - sink;
  figure.group.position.set(figure.x + figure.kx, height, figure.z + figure.kz);
  poseHero(view, figure, cls, move.moving && !rides, dt, hero.id);
  if (knocked) {
    poseKnock(figure);
    tellKnock(view, city, figure, knocked);
  }
  const outside = hero.state === 'busy' && hero.goal.k === 'sleep' && !figure.inside;
  sleepOutside(view, figure, outside);
  poseSeated(figure);
  const vein = figure.dead || move.moving || knocked ? undefined : figure.vein;
  digPose(view, hero, figure, rides ? undefined : vein);
  headLamp(view, hero, figure, vein, rides);
  showSack(view, hero, figure);
  const size = heroSize(hero);
  if (Math.abs(figure.group.scale.x - size) > 0.001) figure.group.scale.setScalar(size);
  const plain = !rides && !knocked && !seat && !outside && !arriving;
  showDoll(view, hero, figure, cls, plain, move.moving, size);
  if (mech) view.mechs?.seat(mech, figure, ...figure.group.position.toArray());
  if (rides) view.people.blobs?.put(mech.x, mech.y0, mech.z, MECH_BLOB * mech.sc, Math.max(0, 1 - mech.alt / 3));
  else putBlob(view, figure, seat !== null, size);
  showBadge(view, hero, figure);
  figure.aura = dropDetail(view, figure) && !figure.dead && !rides && layAura(view, hero, figure);
  const merc = moveMerc(view, city, hero, figure, dt);
  feelHurt(figure, hero, dt);
  countActivity(view, figure, move, merc);
}

/** Bodies in chosen colours are of no more use once another palette is chosen. */
function adoptPalette(view: CityView, city: City): void {
  const { people } = view;
  const { id } = heroPalette(city.cosm);
  if (id === people.palette) return;
  people.palette = id;
  for (const [key, geometry] of people.heroGeo) {
    if (!key.includes('@')) continue;
    geometry.dispose();
    people.heroGeo.delete(key);
  }
}

export function syncHeroes(view: CityView, city: City, dt: number): void {
  const { people } = view;
  const { act } = view.drawing;
  people.unseen += dt;
  if (view.cam.dist > HIGH && !view.filming && people.unseen < LOOK_EVERY) {
    act.anim ||= people.lively;
    return;
  }
  lookAtAll(view, city, people.unseen);
  people.unseen = 0;
  people.lively = act.anim || act.movers > 0 || act.fight > 0;
}

/** Out of view, where only the game moves him; a machine is larger than its hero, and may still be seen. */
const isHidden = ({ mechs }: CityView, figure: HeroFigure | undefined): boolean =>
  figure?.group.visible === false && !mechs?.map.has(figure.id);

function lookAtAll(view: CityView, city: City, dt: number): void {
  const { people } = view;
  people.hidden += dt;
  const all = view.stepped || view.swept || dt >= LOOK_EVERY || people.walkers.length > 0;
  beginBlobs(view);
  adoptPalette(view, city);
  beginDolls(view);
  if (people.auras) people.auras.count = 0;
  if (all) seen.clear();
  for (const hero of city.heroes) {
    const figure = people.heroes.get(hero.id);
    const hidden = isHidden(view, figure);
    if (hidden && !all) continue;
    const cls = CLASS_BY_ID[hero.cls];
    if (hero.state === 'gone' || !cls) continue;
    seen.add(hero.id);
    // Until his model is there, a newcomer isn't seen, and an old one keeps what he wore.
    if (!hasHeroModel(hero.cls, hero.skin)) continue;
    const shown = figure ?? createHero(view, city, hero);
    if (all || !figure) readHero(view, city, hero, shown);
    moveHero(view, city, hero, cls, shown, hidden ? people.hidden : dt);
  }
  people.dolls?.sprites.end();
  showAuras(view);
  if (view.heroFx) people.blobs?.end(realShadows(view) ? clamp((0.45 - view.light.daylight) / 0.25, 0, 1) : 1);
  if (!all) return;
  people.hidden = 0;
  for (const figure of people.heroes.values()) if (!seen.has(figure.id)) removeHero(view, figure);
}
