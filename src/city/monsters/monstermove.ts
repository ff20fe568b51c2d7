import type { Mesh } from 'three';
import { WB_ELEMENT } from '../../art/combat/tables';
import { ClipPlayer } from '../../art/figures/clipplayer';
import { bossPose, motionOf } from '../../art/figures/motion';
import { CITY_RADII } from '../../core/map/layout';
import { clamp, dist2 } from '../../core/math';
import { heavyStrike, MONSTERS, type MonsterDef } from '../../core/tables/monsters';
import { ALTAR, WALLS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { ViewEvent } from '../../core/types/events';
import type { Monster } from '../../core/types/monster';
import type { CityView } from '../city';
import { grownParts } from '../grown';
import type { MonsterFigure } from '../types';

/** How bosses wind up, strike, roar and die. */

const ROAR_REACH = 9;
const ROAR_SHAKE = 0.45;
const REAPER_DEATH = 2.6;
/** From nearer than this one sees monsters breathe while they stand. */
export const BREATH_SEEN = 90;
/** Seconds that the fallen lie, and in which they sink into the ground. */
const LIE = 0.8;
const SINK = 1.6;

/** Gives a figure the player of its clips, when its body has any. */
export function setClip(view: CityView, figure: MonsterFigure): void {
  const motion = motionOf(figure.mesh);
  if (!motion?.atk) {
    figure.clip = null;
    view.beasts.clipMons.delete(figure);
    return;
  }
  figure.clip = new ClipPlayer(figure.mesh as Mesh, motion);
  figure.clip.onImpact = (impact) => grownParts()?.bossImpact(view, figure, impact);
  view.beasts.clipMons.add(figure);
}

const [MOVES, FIGHTS, BIG, NEAR] = [1, 2, 4, 8];

/** Counts what a figure does toward the frame's activity. */
export function actMon(
  view: CityView,
  figure: MonsterFigure,
  moving: boolean,
  fighting: boolean,
  great: boolean,
): void {
  figure.does = 0;
  const near = great || figure.afar === 0;
  if (!moving && !fighting && !near) return;
  const r = figure.def?.r ?? 0.5;
  if (!view.inView(figure.x, r, figure.z, 2 * r)) return;
  figure.does = (moving ? MOVES : 0) | (fighting ? FIGHTS : 0) | (great && fighting ? BIG : 0) | (near ? NEAR : 0);
  countMon(view, figure);
}

/** Counts what it did when it last moved. */
export function countMon({ drawing: { act } }: CityView, { does }: MonsterFigure): void {
  if (does & MOVES) act.movers++;
  if (does & FIGHTS) act.fight++;
  if (does & BIG) act.big++;
  if (does & NEAR) act.anim = true;
}

function inReach(city: City, monster: Monster, def: MonsterDef | undefined, moving: boolean): boolean {
  if (moving || monster.target < 0 || monster.hp <= 0) return false;
  const hero = city.heroes.find(({ id }) => id === monster.target);
  if (!hero || hero.hp <= 0) return false;
  const reach = (def?.range ?? (def?.r ?? 0.5) + 0.9) + 0.3;
  return dist2(hero.x, hero.z, monster.x, monster.z) <= reach * reach;
}

/** True while a world boss winds up its cast: the heavy blow starts so that it lands when the cast does. */
function windsUp(figure: MonsterFigure, clip: ClipPlayer, monster: Monster, dt: number): boolean {
  const { cw } = figure;
  if (!cw) return false;
  const heavy = clip.m.atk?.heavy;
  cw.left -= dt;
  const lead = heavy ? heavy.hit * heavy.dur : 0;
  if (!cw.go && heavy && cw.left <= lead) {
    cw.go = true;
    clip.start(heavy, true, Math.max(0, lead - cw.left), false);
  }
  if (cw.left < -0.3 || monster.hp <= 0) figure.cw = null;
  return true;
}

/** A raid's boss roars once it stands before the wall. */
function roarAtWall(view: CityView, figure: MonsterFigure, clip: ClipPlayer, monster: Monster): void {
  const roar = clip.m.atk?.roar;
  if (figure.roared || !roar || clip.busy || !monster.boss || monster.zone !== WALLS) return;
  if (Math.hypot(monster.x, monster.z) >= CITY_RADII.wallR + ROAR_REACH) return;
  figure.roared = true;
  clip.play(roar);
  if (!view.inView(figure.x, 2, figure.z, 8)) return;
  view.onSfx('roar', [figure.x, figure.z]);
  view.rock(ROAR_SHAKE);
}

/** How a figure has moved since its last update. */
export interface Stride {
  size: number;
  moving: boolean;
  /** Metres, and seconds. */
  way: number;
  dt: number;
}

export function driveClip(view: CityView, city: City, figure: MonsterFigure, { size, moving, dt }: Stride): void {
  const { clip, who: monster, def } = figure;
  if (!clip) return;
  const c = dt * view.gRate;
  figure.col = def?.color ?? 0xffffff;
  figure.wb = monster.boss && monster.zone === ALTAR ? WB_ELEMENT[monster.type] : undefined;
  if (!windsUp(figure, clip, monster, c)) {
    roarAtWall(view, figure, clip, monster);
    clip.prime(monster.atkCd, inReach(city, monster, def, moving), c, heavyStrike(monster));
  }
  clip.step(c, dt);
  clip.apply(size);
}

// Death

/** The rules tell that a boss fell where this one stood. */
function wasSlain({ who }: MonsterFigure, events: readonly ViewEvent[]): boolean {
  return events.some((event) => event.t === 'kill' && event.boss && dist2(event.x, event.z, who.x, who.z) < 4);
}

function fall(view: CityView, figure: MonsterFigure): void {
  const { clip, pb, mesh } = figure;
  figure.ph0 = 0;
  figure.unwarn?.();
  const die = clip?.m.atk?.die;
  if (clip && die) clip.play(die);
  else pb?.play('die');
  view.beasts.clipMons.delete(figure);
  view.beasts.procMons.delete(figure);
  figure.label?.remove();
  figure.fire?.removeFromParent();
  figure.label = figure.hpBar = figure.ring = figure.fire = null;
  delete mesh.userData.pick;
}

/** Plays a slain boss's death; false once its figure can go. */
export function dying(view: CityView, figure: MonsterFigure, dt: number, events: readonly ViewEvent[]): boolean {
  const { clip, pb, mesh } = figure;
  const die = clip?.m.atk?.die;
  const fresh = figure.ph0 === undefined;
  if (fresh) {
    if (!(die || pb) || !mesh.visible || !wasSlain(figure, events)) return false;
    fall(view, figure);
  }
  const step = dt * clamp(view.gRate, 1, 2);
  const age = fresh ? 0 : (figure.ph0 ?? 0) + (pb ? dt : step);
  figure.ph0 = age;
  const sunk = Math.max(0, age - (die?.dur ?? REAPER_DEATH) - LIE);
  if (sunk > SINK) return false;
  const size = figure.sc;
  const depth = 0.9 * sunk * sunk * size;
  if (clip) {
    mesh.position.set(figure.x, figure.by - depth, figure.z);
    mesh.rotation.set(0, figure.face, 0);
    mesh.scale.setScalar(size);
    bossPose(mesh, clip.m, figure.ph, 0, view.time, size, clip.still);
    clip.step(step, dt);
    clip.apply(size);
  } else mesh.position.set(figure.x, -depth, figure.z);
  if (view.inView(figure.x, 1, figure.z, 2.5 * size)) view.drawing.act.anim = true;
  return true;
}

/** Whom a blow strikes: also who has fallen by it, but nobody who lay there before, nor a rival who comes in peace. */
export const struckBy = ({ beasts: { mons, gone } }: CityView, x: number, z: number, reach: number): MonsterFigure[] =>
  [...mons.values(), ...gone].filter(
    (figure) => !figure.who.peace && !figure.ph0 && dist2(figure.x, figure.z, x, z) <= reach * reach,
  );

export const monsterDef = ({ type }: Monster): MonsterDef | undefined => MONSTERS[type];

/** Whether its camp lies in the city's world boss record. */
export const isWorldBoss = ({ worldBoss }: City, { id }: Monster): boolean => worldBoss.active && worldBoss.id === id;
