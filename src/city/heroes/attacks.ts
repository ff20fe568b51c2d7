/*
 * Turns events of blows and shots into moving figures and drawn effects. showAttack parts monsters
 * from heroes and their hirelings; showTowerShot and showGuardShot serve the defence. Heroes are
 * found by id, guards by index and monsters by nearness, as their events carry a place. Heroes,
 * hirelings and guards start their swing even when `seen` is false, and that flag holds back just
 * the drawing. Shots share the effects engine of the view, and a hero's blow is first offered to
 * his class's own drawing.
 */
import { Vector3 } from 'three';
import { ring, swing } from '../../art/combat/blows';
import { missile, projectile } from '../../art/combat/shots';
import { WHITE } from '../../core/color';
import { clamp, dist2 } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { MONSTERS } from '../../core/tables/monsters';
import type { TowerType } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { EventOf } from '../../core/types/events';
import { defMuzzle } from '../buildings/plots';
import type { CityView } from '../city';
import { grownParts } from '../grown';
import type { HeroFigure, HiredFigure, MonsterFigure } from '../types';
import { hitHero } from './heroknock';
import { weaponTip } from './skills';

/** Swings, shots and spells: the rules tell from where to where, the figures there do the rest. */

/** A blow's figure stands within this of the event. */
const REACH = 2.5;
const CHEST = 0.9;
/** Monsters of this size push whom they strike. */
const HEFTY = 1.3;
/**
 * Scratch space shared by all blows: it is overwritten by the next call, so nobody may keep it.
 */
const muzzle = new Vector3();

interface Shot {
  readonly color: number;
  readonly size: number;
  readonly speed: number;
  readonly arc: number;
  readonly look?: 'rocket';
}

/**
 * Melee and monster are left out of the keys, so heroStrikes has to rule both out before it looks
 * a shot up.
 */
const HERO_SHOTS: Readonly<Record<Exclude<EventOf<'atk'>['kind'], 'melee' | 'monster'>, Shot>> = {
  ranged: { color: 0xf0e0b0, size: 0.12, speed: 24, arc: 0.35 },
  magic: { color: 0xb080ff, size: 0.24, speed: 14, arc: 0.3 },
  bolt: { color: 0xffe860, size: 0.2, speed: 34, arc: 0.05 },
  rocket: { color: 0xffa040, size: 0.5, speed: 15, arc: 1, look: 'rocket' },
  heal: { color: 0xfff0a0, size: 0.2, speed: 14, arc: 0.3 },
  tower: { color: 0xe8d8b0, size: 0.12, speed: 26, arc: 0.6 },
};

/**
 * A tower with `boom` ends its shot in a ring of that radius and a bigger burst. Missiles have no
 * row, as they fly by a function of their own.
 */
const TOWER_SHOTS: Readonly<Record<Exclude<TowerType, 'missile'>, Shot & { readonly boom?: number }>> = {
  ballista: { color: 0xd8c8a0, size: 0.2, speed: 30, arc: 0.3 },
  flametower: { color: 0xff7a1a, size: 0.3, speed: 16, arc: 0.5, boom: 1.2 },
  frosttower: { color: 0x9fe0ff, size: 0.24, speed: 18, arc: 0.4 },
  catapult: { color: 0x8a7a66, size: 0.42, speed: 13, arc: 5, boom: 2 },
};

/** Seconds between two missiles of a volley. */
export const SALVO_GAP = 0.13;

interface Placed {
  readonly x: number;
  readonly z: number;
}

/** The one that stands nearest to a point, when it is near enough. */
function nearest<T extends Placed>(all: Iterable<T>, x: number, z: number, reach = REACH): T | undefined {
  let best: T | undefined;
  let least = reach * reach;
  for (const each of all) {
    const d = dist2(each.x, each.z, x, z);
    // One exactly at the reach is too far, and of two equally near the first found stays.
    if (d >= least) continue;
    least = d;
    best = each;
  }
  return best;
}

/** Of those that can be seen: blows are told of everywhere. */
export const closestMon = (view: CityView, x: number, z: number, reach = 4): MonsterFigure | undefined =>
  nearest(view.beasts.shown, x, z, reach);

/** Seconds between a melee blow's start and its hit, for its sound. */
export const meleeLag = (view: CityView): number => 0.12 / Math.max(1, view.gRate);

/**
 * The first way that fits wins: a `pb` figure strikes through the grown parts, a figure with a
 * clip plays it, and the rest get a drawn shot or swing. The first two run before `seen` is asked.
 */
function monsterStrikes(view: CityView, event: EventOf<'atk'>, seen: boolean): void {
  const { x, z, y, tx, tz, hv = false } = event;
  const figure = closestMon(view, x, z);
  const color = event.color ?? WHITE;
  if (figure?.pb) {
    grownParts()?.procStrike(view, figure, tx, tz, hv);
    return;
  }
  if (figure?.clip) {
    figure.clip.fire(tx, tz, hv);
    return;
  }
  if (!seen) return;
  if (figure && figure.sc >= HEFTY) hitHero(view, figure, tx, tz, hv, true);
  // The distance is squared: farther than 3 the blow flies as a shot, nearer it is a swing at the
  // target.
  if (dist2(x, z, tx, tz) > 9) projectile(view.fx, [x, y, z], [tx, CHEST, tz], color, 0.2, 12, 0.5);
  else swing(view.fx, tx, tz, Math.atan2(z - tz, tx - x), hv ? 1.8 : 1, color, CHEST);
}

function startSwing(view: CityView, hero: HeroFigure): void {
  const cooldown = CLASS_BY_ID[hero.cls]?.cd ?? 1;
  // The stroke takes 0.55 of the cooldown, held between 0.3 and 0.75 seconds and shortened when
  // the game runs faster: a cooldown of 1 gives 0.55 seconds, at double rate 0.275; a cooldown of
  // 2 would give 1.1 and is cut to 0.75.
  hero.md = clamp(0.55 * cooldown, 0.3, 0.75) / Math.max(1, view.gRate);
  // At most 0.12 seconds, the delay that meleeLag starts from; for a stroke of 0.275 it is about
  // 0.096.
  hero.mw = Math.min(0.12, 0.35 * hero.md);
  hero.mu = 0;
}

type Fired = Pick<EventOf<'atk'>, 'x' | 'z' | 'y' | 'tx' | 'tz' | 'color'>;

function shoot(view: CityView, event: Fired, shot: Shot): void {
  const { x, z, y, tx, tz, color = shot.color } = event;
  projectile(view.fx, [x, y, z], [tx, CHEST, tz], color, shot.size, shot.speed, shot.arc, {
    ...(shot.look && { look: shot.look }),
    // The burst waits for the landing and takes the shot's final colour, the event's own if it has
    // one.
    land: () => view.fx.burst(tx, tz, color, view.fxLow ? 3 : 6, 2.5, 0.12, CHEST),
  });
}

/** Drawn with the pools in the manner of his class; false where they are off. */
function drawBlow(
  view: CityView,
  { x, z, tx, tz, color }: EventOf<'atk'>,
  hero: HeroFigure | undefined,
  crit: boolean,
) {
  const foe = closestMon(view, tx, tz, 1);
  // The top of whoever is struck, from its height times its size plus its lift: 1.2 at size 2 and
  // lift 0.5 gives 2.9. With no monster within 1 of the target it is 1.2.
  const high = foe ? (foe.fy ?? 1.2) * foe.sc + foe.by : 1.2;
  const tip = hero && weaponTip(hero, muzzle);
  return view.skfx.basic({ cls: hero?.cls ?? '', color, x, z, tx, tz, high, crit, tip });
}

/** The hero's hired sword or drone, from where it stands. */
function hiredStrikes(view: CityView, event: EventOf<'atk'>, merc: HiredFigure, seen: boolean): void {
  const { tx, tz } = event;
  merc.swing = 1;
  if (!seen) return;
  const { x, z, y, d } = merc;
  // The event tells of the hero's place, so x, z and y are replaced by those of the drone.
  if (d) shoot(view, { ...event, x, z, y }, HERO_SHOTS.ranged);
  else if (!view.fxLow) {
    view.after(meleeLag(view), () => swing(view.fx, tx, tz, Math.atan2(z - tz, tx - x), 1, WHITE, CHEST));
  }
}

function heroStrikes(view: CityView, event: EventOf<'atk'>, seen: boolean, crit: boolean): void {
  const { x, z, tx, tz, kind, by = -1, hired } = event;
  const hero = view.people.heroes.get(by);
  if (hired) {
    if (hero?.merc) hiredStrikes(view, event, hero.merc, seen);
    // Ends here even when the hireling isn't found, or the hero would make a blow that wasn't his.
    return;
  }
  // Asking the mech also starts its attack, so this must run once per event. Healing skips it, and
  // without mechs the comparison makes the missing answer false.
  const riding = hero !== undefined && kind !== 'heal' && view.mechs?.attack(hero.id, tx, tz) === true;
  if (kind === 'melee') {
    if (hero && !riding) startSwing(view, hero);
    if (seen && !view.fxLow) {
      view.after(meleeLag(view), () => {
        // Drawn at the moment of the hit, so the foe is sought where it stands by then. A rider,
        // or a class whose drawing is off, gets the plain swing.
        if (!riding && drawBlow(view, event, hero, crit)) return;
        swing(view.fx, tx, tz, Math.atan2(z - tz, tx - x), 1, WHITE, CHEST);
      });
    }
    return;
  }
  if (hero) {
    hero.swing = 1;
    hero.aimT = view.time;
  }
  if (!seen || kind === 'monster' || riding) return;
  // Towers and healing go straight to the plain shot; the others come to it only if drawBlow drew
  // nothing.
  if (kind === 'tower' || kind === 'heal' || !drawBlow(view, event, hero, crit)) shoot(view, event, HERO_SHOTS[kind]);
}

export function showAttack(view: CityView, event: EventOf<'atk'>, seen: boolean, crit: boolean): void {
  if (event.kind === 'monster') monsterStrikes(view, event, seen);
  else heroStrikes(view, event, seen, crit);
}

/** A tower on the wall fires; the shot leaves at the muzzle of the tower's own model. */
export function showTowerShot(view: CityView, city: City, event: EventOf<'def'>, seen: boolean): void {
  if (!seen) return;
  const { tx, tz, k, j = 0, r } = event;
  const [mx, my, mz] = defMuzzle(view, city, event);
  if (k === 'missile') {
    // The muzzle's direction from the city's centre: at 30, 40 the length is 50 and the missile
    // leaves along 0.6, 0.8. The 1 avoids a division by zero at the centre itself.
    const far = Math.hypot(mx, mz) || 1;
    // Missiles of a volley start one gap apart and bend to alternate sides: number 0 at once to
    // -1, number 1 after 0.13 seconds to 1.
    missile(view.fx, [mx, my, mz], mx / far, mz / far, tx, tz, SALVO_GAP * j, j % 2 ? 1 : -1, r);
    return;
  }
  const shot = TOWER_SHOTS[k];
  const { boom } = shot;
  projectile(view.fx, [mx, my, mz], [tx, CHEST, tz], shot.color, shot.size, shot.speed, shot.arc, {
    land: () => {
      view.fx.burst(tx, tz, shot.color, boom ? 14 : 6, 4, 0.18, CHEST);
      if (boom) ring(view.fx, tx, tz, shot.color, boom, 0.4);
    },
  });
}

/** A guard fires from wherever he has run to. */
export function showGuardShot(view: CityView, event: EventOf<'guard'>, seen: boolean): void {
  const guard = view.people.guards[event.i];
  if (!guard) return;
  guard.swing = 1;
  const { x, z, y, d } = guard;
  // A drone shoots from its own height, a man from 1.2.
  if (seen) shoot(view, { ...event, x, z, y: d ? y : 1.2 }, HERO_SHOTS.tower);
}

export const monsterColor = (type: string | undefined): number => MONSTERS[type ?? '']?.color ?? WHITE;
