/*
 * Finds where heroes off duty rest and poses them there. Plots are indices, with -1 for none, and
 * sleep marks are limited by a time for the next one, kept per plot for houses and in figure.zz
 * for those outside.
 */
import { PLOT_SLOTS, polarPoint } from '../core/layout';
import type { City } from '../core/types/city';
import type { Hero } from '../core/types/hero';
import { sitDrop, sitPose } from '../models/heroes/poses';
import { type RestPlace, restPlace } from '../sim/sleep';
import type { CityView } from './city';
import type { HeroFigure } from './types';

/** Heroes off duty: asleep under a roof or under the sky, or on a bench before a house. */

const INDOORS: readonly RestPlace[] = ['home', 'hearth', 'commons', 'inn'];
const SLEEP_DIST = 70;
/**
 * The next mark comes 1.8 to 2.4 seconds later, at random, so that sleepers don't breathe in step.
 */
const nextMark = (time: number): number => time + 1.8 + 0.6 * Math.random();

/** The plot that the hero rests in; -1 when he doesn't. */
export function restingPlot({ goal, hurt, state }: Hero): number {
  if (state !== 'busy') return -1;
  // Rest counts only for a hurt hero; a goal without a plot gives -1 as well.
  return goal.k === 'sleep' || (goal.k === 'rest' && hurt !== undefined) ? (goal.plot ?? -1) : -1;
}

export const restsIndoors = (city: City, plot: number): boolean => plot >= 0 && INDOORS.includes(restPlace(city, plot));

const nearCamera = (view: CityView, x: number, z: number): boolean =>
  !view.fxLow && view.dist < SLEEP_DIST && Math.hypot(x - view.target.x, z - view.target.z) < 0.9 * view.dist;

/** A mark that rises from a house in which somebody sleeps. */
export function sleepZz(view: CityView, plot: number, icon = '💤'): void {
  const slot = PLOT_SLOTS[plot];
  if (!slot || view.time < (view.zzAt.get(plot) ?? 0)) return;
  const [x, z] = polarPoint(slot.r, slot.a);
  if (!nearCamera(view, x, z)) return;
  // Set only once a mark is really shown, so a house that comes into view doesn't have to wait.
  view.zzAt.set(plot, nextMark(view.time));
  const top = view.plots[plot]?.top ?? 5;
  view.fx.text(x + 1.4, Math.max(3, 0.75 * top), z + 0.6, icon, 'zzb', 2.4, 1.6);
}

/** Who sleeps where he stood leans over and breathes marks. */
export function sleepOutside(view: CityView, figure: HeroFigure, asleep: boolean): void {
  if (!asleep) {
    // A non-zero zz means he slept until now, so he is straightened only on waking.
    if (figure.zz && figure.body3 !== 'human') figure.body.rotation.z = figure.weapon.rotation.z = 0;
    figure.zz = 0;
    return;
  }
  figure.body.rotation.z = figure.weapon.rotation.z = 0.32;
  if (view.time < figure.zz || !nearCamera(view, figure.x, figure.z)) {
    // Notes that he sleeps even if no mark was shown yet; with 0 left here, waking wouldn't
    // straighten him.
    figure.zz ||= 0.001;
    return;
  }
  view.fx.text(figure.x + 0.3, 2.4, figure.z, '💤', 'skill', 1.8, 0.9);
  figure.zz = nextMark(view.time);
}

// The bench before a house

export interface Seat {
  readonly x: number;
  readonly z: number;
  readonly y: number;
  readonly face: number;
}

const BENCH = { x: 1.95, y: 0.4, gap: 0.62 } as const;

export function porchSpot(view: CityView, city: City, hero: Hero, figure: HeroFigure): Seat | null {
  const { goal, state } = hero;
  if (state !== 'busy' || goal.k !== 'porch') return null;
  const plot = city.plots[goal.plot ?? -1];
  const site = view.plots[goal.plot ?? -1];
  // The bench needs a finished home of level 1 or more with no building work; a missing plot looks
  // up -1 and ends here too.
  if (!site || plot?.type !== 'home' || plot.level < 1 || plot.build) return null;
  const turn = site.group.rotation.y;
  // Seats lie on both sides of the bench's middle: seat 0 at -0.31, seat 1 at +0.31. Both offsets
  // are then turned with the house.
  const along = ((goal.seat ?? 0) - 0.5) * BENCH.gap;
  const { x, z } = site.group.position;
  return {
    x: x + BENCH.x * Math.cos(turn) + along * Math.sin(turn),
    z: z - BENCH.x * Math.sin(turn) + along * Math.cos(turn),
    y: BENCH.y - sitDrop(figure.body3),
    face: turn,
  };
}

/** Brings the body down onto the seat, as far as he sits. */
export function poseSeated(figure: HeroFigure): void {
  const { body, weapon, sk } = figure;
  // Runs once more after sk has reached 0, so that the body is brought back out of the seat.
  if (sk <= 0 && !figure.sit) return;
  figure.sit = sk > 0;
  sitPose(body, sk);
  // A ghost keeps a fifth of its height above 0.35 when fully seated: 0.60 becomes 0.40.
  if (figure.body3 === 'ghost') body.position.y = 0.35 + (body.position.y - 0.35) * (1 - 0.8 * sk);
  else if (figure.body3 === 'egg') body.rotation.z = 0.12 * sk;
  else body.rotation.z -= 0.06 * sk;
  weapon.position.y = body.position.y;
  weapon.rotation.z = body.rotation.z;
}
