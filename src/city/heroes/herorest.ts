import { PORCH_SEAT_HEIGHT } from '../../art/models/buildings/homeparts';
import { sitDrop, sitPose } from '../../art/models/heroes/poses';
import { PLOT_SLOTS, polarPoint } from '../../core/map/layout';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { type RestPlace, restPlace } from '../../game/heroes/restplace';
import type { CityView } from '../city';
import { grownParts } from '../grown';
import type { HeroFigure, PorchSeat } from '../types';

/** Heroes off duty: asleep under a roof or under the sky, or on a bench before a house. */

const INDOORS: readonly RestPlace[] = ['home', 'hearth', 'commons', 'inn'];
const SLEEP_DIST = 70;
const nextMark = (time: number): number => time + 1.8 + 0.6 * Math.random();

/** The plot that the hero rests in; -1 when he doesn't. */
export function restingPlot({ goal, hurt, state }: Hero): number {
  if (state !== 'busy') return -1;
  return goal.k === 'sleep' || (goal.k === 'rest' && hurt !== undefined) ? (goal.plot ?? -1) : -1;
}

export const restsIndoors = (city: City, plot: number): boolean => plot >= 0 && INDOORS.includes(restPlace(city, plot));

const nearCamera = (view: CityView, x: number, z: number): boolean =>
  !view.fxLow &&
  view.cam.dist < SLEEP_DIST &&
  Math.hypot(x - view.cam.target.x, z - view.cam.target.z) < 0.9 * view.cam.dist;

/** A mark that rises from a house in which somebody sleeps. */
export function sleepZz(view: CityView, plot: number, icon = '💤'): void {
  const slot = PLOT_SLOTS[plot];
  if (!slot || view.time < (view.speech.zzAt.get(plot) ?? 0)) return;
  const [x, z] = polarPoint(slot.r, slot.a);
  if (!nearCamera(view, x, z)) return;
  view.speech.zzAt.set(plot, nextMark(view.time));
  const top = view.town.plots[plot]?.top ?? 5;
  view.fx.text(x + 1.4, Math.max(3, 0.75 * top), z + 0.6, icon, 'zzb', 2.4, 1.6);
}

/** Who sleeps where he stood leans over and breathes marks. */
export function sleepOutside(view: CityView, figure: HeroFigure, asleep: boolean): void {
  if (!asleep) {
    if (figure.zz && figure.body3 !== 'human') figure.body.rotation.z = figure.weapon.rotation.z = 0;
    figure.zz = 0;
    return;
  }
  figure.body.rotation.z = figure.weapon.rotation.z = 0.32;
  if (view.time < figure.zz || !nearCamera(view, figure.x, figure.z)) {
    figure.zz ||= 0.001;
    return;
  }
  view.fx.text(figure.x + 0.3, 2.4, figure.z, '💤', 'skill', 1.8, 0.9);
  figure.zz = nextMark(view.time);
}

// The bench before a house

/** How far a sitter slides forward from a back rest; without one he sits in the middle. */
const BACK_REST = { human: 0.12, egg: 0.22, ghost: 0.2 } as const;
const NO_REST = 0.03;
/** Seconds on the stairs between the street and the balcony. */
const CLIMB = 0.9;

export function porchSpot(view: CityView, city: City, hero: Hero, { body3 }: HeroFigure): PorchSeat | null {
  const { goal, state } = hero;
  if (state !== 'busy' || goal.k !== 'porch') return null;
  const plot = city.plots[goal.plot ?? -1];
  const site = view.town.plots[goal.plot ?? -1];
  if (!site?.group.parent || plot?.type !== 'home' || plot.level < 1 || plot.build) return null;
  const seat = grownParts()?.homePorchSeat(plot.level, goal.seat ?? 0);
  if (!seat) return null;
  const forward = seat.back ? BACK_REST[body3] : NO_REST;
  const lx = seat.x + forward * Math.cos(seat.ry);
  const lz = seat.z - forward * Math.sin(seat.ry);
  const turn = site.group.rotation.y;
  const { x, z } = site.group.position;
  return {
    x: x + lx * Math.cos(turn) + lz * Math.sin(turn),
    z: z - lx * Math.sin(turn) + lz * Math.cos(turn),
    y: seat.y - sitDrop(body3),
    fy: seat.up ? seat.y - PORCH_SEAT_HEIGHT : 0,
    face: turn + seat.ry,
    up: seat.up,
  };
}

/** Where the game has him sit; whoever sits on a balcony goes there through the house. */
export function findSeat(view: CityView, city: City, hero: Hero, figure: HeroFigure): void {
  figure.seat = porchSpot(view, city, hero, figure);
  const up = figure.seat?.up === true;
  if (up === figure.up) return;
  figure.up = up;
  figure.upT = view.time + CLIMB;
}

/** Sits down, or gets up. */
export function takeSeat(view: CityView, figure: HeroFigure, dt: number): void {
  const { seat } = figure;
  const wanted = seat ? 1 : 0;
  if (climbs(view, figure)) figure.sk = wanted;
  else figure.sk += (wanted - figure.sk) * Math.min(1, 7 * dt);
  if (Math.abs(figure.sk - wanted) < 0.002) figure.sk = wanted;
  if (seat) {
    figure.sy = seat.y;
    figure.fy = seat.fy;
  } else if (figure.sk === 0) figure.fy = 0;
}

/** On the stairs of a house, where nobody sees him. */
export const climbs = (view: CityView, figure: HeroFigure): boolean => view.time < figure.upT;

/** Brings the body down onto the seat, as far as he sits. */
export function poseSeated(figure: HeroFigure): void {
  const { body, weapon, sk } = figure;
  if (sk <= 0 && !figure.sit) return;
  figure.sit = sk > 0;
  sitPose(body, sk);
  if (figure.body3 === 'ghost') body.position.y = 0.35 + (body.position.y - 0.35) * (1 - 0.8 * sk);
  else if (figure.body3 === 'egg') body.rotation.z = 0.12 * sk;
  else body.rotation.z -= 0.06 * sk;
  weapon.position.y = body.position.y;
  weapon.rotation.z = body.rotation.z;
}
