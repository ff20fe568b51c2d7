import { Vector3 } from 'three';
import { KNOCK, type KnockPose, knock, knockStep } from '../../art/figures/knock';
import { CITY_RADII } from '../../core/map/layout';
import { clamp } from '../../core/math';
import type { City } from '../../core/types/city';
import type { CityView } from '../city';
import { chatContext } from '../labels/barks';
import type { HeroFigure, MonsterFigure } from '../types';

/** Heroes whom a blow pushes back or throws off their feet. */

const MAX_RATE = 2.5;
/** Nobody lands inside the wall. */
const WALL_ROOM = 1.2;
const DUST = 0x9a8a70;
const HEARD = 80;
const GETUP_CHANCE = 0.25;
/** A blast that has no room to throw its victim drops him where he stands. */
const LEAST_FLIGHT = 0.5;
/** Middle of a round body, upright and on its side. */
const EGG_MIDDLE = { up: 0.78, tipped: 0.5 } as const;
/** Half of what a back lying on the ground measures. */
const BACK = 0.3;

const pose: KnockPose = { ox: 0, oz: 0, y: 0, rx: 0, ry: 0, rz: 0, sy: 1, move: false, down: false };
const middle = new Vector3();

const sideOf = ({ id }: HeroFigure): 1 | -1 => (id % 2 ? 1 : -1);

/** A blow from a point; strength 0 only pushes. */
export function knockHero(hero: HeroFigure, fromX: number, fromZ: number, strength: number): void {
  if (hero.dead || hero.inside || hero.away || hero.sk > 0) return;
  const [dx, dz] = [hero.x - fromX, hero.z - fromZ];
  const near = Math.hypot(dx, dz) < 0.001;
  hero.kn = knock(hero.kn, near ? -Math.cos(hero.face) : dx, near ? Math.sin(hero.face) : dz, strength, sideOf(hero));
}

/** The rules have moved a blast's victim already: he flies there from where it caught him. */
export function slamKnock(hero: HeroFigure, strength: number): void {
  const { slamHold } = hero;
  if (!slamHold || hero.dead) return;
  hero.slamHold = undefined;
  const [dx, dz] = [slamHold.tx - hero.x, slamHold.tz - hero.z];
  hero.x = slamHold.tx;
  hero.z = slamHold.tz;
  hero.kx = -dx;
  hero.kz = -dz;
  const far = Math.hypot(dx, dz) >= LEAST_FLIGHT;
  hero.kn = knock(far ? null : hero.kn, dx, dz, strength, sideOf(hero), !far, far ? Math.max(0.1, slamHold.stun) : 0);
}

/** Keeps a knocked figure on its side of the city wall. */
function wallClamp({ x, z }: HeroFigure): void {
  const { wallR } = CITY_RADII;
  const stands = Math.hypot(x, z);
  const [px, pz] = [x + pose.ox, z + pose.oz];
  const r = Math.hypot(px, pz);
  const held =
    stands < wallR
      ? Math.min(r, Math.max(stands, wallR - WALL_ROOM))
      : Math.max(r, Math.min(stands, wallR + WALL_ROOM));
  if (held === r || r < 0.001) return;
  pose.ox = (px * held) / r - x;
  pose.oz = (pz * held) / r - z;
}

/** Moves a knock on; the bits of `KNOCK`, and 0 without one. */
export function stepKnock(view: CityView, hero: HeroFigure, dt: number): number {
  if (!hero.kn) return 0;
  // A machine takes the blow for its rider, and stands.
  const told = view.mechs?.riding(hero.id)
    ? 0
    : knockStep(hero.kn, hero.body3, dt * clamp(view.gRate, 1, MAX_RATE), hero.dead, pose);
  if (!told) {
    hero.kn = null;
    hero.kx = hero.kz = 0;
    if (hero.body3 !== 'human') hero.body.rotation.x = hero.body.rotation.z = 0;
    hero.body.position.x = hero.body.position.z = 0;
    return 0;
  }
  wallClamp(hero);
  hero.kx = pose.ox;
  hero.kz = pose.oz;
  if (pose.down) {
    hero.mu = undefined;
    hero.swing = hero.aim = 0;
    hero.aimT = Number.NEGATIVE_INFINITY;
  }
  return told;
}

export const knockWalks = (): boolean => pose.move;

/** Lays the stepped knock over the pose that the hero would stand in. */
export function poseKnock({ body, weapon, body3, face }: HeroFigure): void {
  const { rx, ry, rz, y, sy, down } = pose;
  body.scale.y *= sy;
  if (down) {
    body.rotation.set(rx, face + ry, rz);
    body.position.set(0, y, 0);
    if (body3 === 'ghost') body.position.y += 0.35;
    else if (body3 === 'human') body.position.y += BACK * Math.max(0, Math.sin(rz));
    else {
      // An egg rolls about its middle, not about its feet.
      const tipped = Math.abs(Math.sin(rx));
      middle.set(0, EGG_MIDDLE.up * body.scale.y, 0).applyEuler(body.rotation);
      body.position.y += EGG_MIDDLE.up + (EGG_MIDDLE.tipped - EGG_MIDDLE.up) * tipped;
      body.position.sub(middle);
    }
  } else {
    body.rotation.y += ry;
    body.rotation.z += rz;
  }
  weapon.position.copy(body.position);
  weapon.rotation.copy(body.rotation);
}

/** What a fall stirs up, and what the fallen says to it. */
export function tellKnock(view: CityView, city: City, hero: HeroFigure, told: number): void {
  const [x, z] = [hero.x + hero.kx, hero.z + hero.kz];
  if (told & KNOCK.LANDS) {
    if (hero.body3 === 'ghost') view.fx.sparkle(x, z, 0xcfe4ff, view.fxLow ? 4 : 10, 0.6, 0.3);
    else view.fx.dust(x, z, 0.8, DUST, view.fxLow ? 5 : 12);
    if (view.cam.dist < HEARD) view.onSfx('thud', [x, z]);
  }
  if (told & KNOCK.RISES && Math.random() < GETUP_CHANCE) {
    view.speech.chat?.event(view.speech.stage, chatContext(view, city), { t: 'bark', id: hero.id, k: 'getup' });
  }
}

/** The figure whom a blow strikes flinches, and flies when it was a heavy one. */
export function hitHero(
  view: CityView,
  figure: MonsterFigure,
  x: number,
  z: number,
  heavy: boolean,
  seen: boolean,
): void {
  let struck: HeroFigure | undefined;
  let least = 2.5;
  for (const hero of view.people.heroes.values()) {
    const d = Math.hypot(hero.x - x, hero.z - z);
    if (d >= least || hero.dead || hero.inside || hero.away) continue;
    least = d;
    struck = hero;
  }
  if (!struck) return;
  struck.hf = 1;
  if (seen) knockHero(struck, figure.x, figure.z, heavy ? 0.8 : 0);
}
