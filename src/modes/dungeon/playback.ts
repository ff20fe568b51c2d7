import { flash, ring as ringFx, shock } from '../../art/combat/blows';
import { projectile } from '../../art/combat/shots';
import { warn as warnFx } from '../../art/combat/warnings';
import { fmtNum, t } from '../../core/i18n';
import { DUNGEON_MOBS, DUNGEON_STEP } from '../../core/tables/dungeons';
import { type DungeonRunUnit, dungeonStep, type RunEffect } from '../../game/dungeon/dungeonsim';
import { spawnChest } from './chest';
import { banner, cards, GREAT, roomBanner } from './hud';
import { HAZARDS, SPIRIT_COLOR, slamOf, slamPalette, strikeOf, WARN_COLOR } from './looks';
import { SWING_TIME, strikeNow } from './motion';
import { snd } from './sound';
import type { DungeonView, HeroView, MobView } from './types';
import { keepPlaces, syncMobs, viewOf } from './units';

/** Steps through a run as the rules did, and shows what each step brings. */

const MOST_STEPS = 4000;
/** Whatever is farther behind than this passes without a show. */
const BACKLOG = 1.5;
/** A live view follows the city's clock, and leaps when it is this far off. */
const DRIFT = 3;
/** The part of a smaller gap that it makes up with each picture: a slow device would fall behind until it leaps. */
const FOLLOW = 0.1;
/** After the end of a run: longer than any. */
const OVER = 1e9;
/** After so many steps at once the camera leaps as well. */
const LEAP = 8;
const HIT_FLASH = 0.18;

// The clock

export function runClock(view: DungeonView, dt: number): void {
  const { cfg, live, tour, ended, speed } = view;
  if (tour) return;
  if (!live) {
    if (!ended) view.T += dt * speed;
    advance(view);
    return;
  }
  const now = cfg.clock?.() ?? OVER;
  view.wait = Math.max(0, -now);
  if (now < 0) return;
  view.T += dt;
  const gap = now - view.T;
  if (!Number.isFinite(now)) view.T = OVER;
  else view.T += Math.abs(gap) > DRIFT ? gap : FOLLOW * gap;
  advance(view);
}

/** `opening`: the view was opened in the middle of a run, which is there at once. */
export function advance(view: DungeonView, opening = false): void {
  const { run } = view;
  let steps = 0;
  for (; !run.done && run.t + DUNGEON_STEP <= view.T && steps < MOST_STEPS; steps++) {
    const quiet = opening || view.T - run.t > BACKLOG;
    keepPlaces(view);
    dungeonStep(run);
    syncMobs(view, quiet);
    for (const effect of run.fx) {
      if (!quiet) play(view, effect);
      else if (effect.k === 'room') roomBanner(view, effect.n, true);
    }
  }
  if (steps > LEAP) view.snapCam = true;
  if (opening && steps > 1) keepPlaces(view);
  if (run.done && !view.ended) finish(view, opening);
}

function finish(view: DungeonView, opening: boolean): void {
  const { ok } = view.run;
  view.ended = true;
  if (ok) banner(view, t('tz.v.win'), 'win', 2.6);
  else banner(view, t('tz.v.lose'), 'lose', OVER);
  if (!opening) view.host.sfx(ok ? 'win' : 'lose');
  if (ok) spawnChest(view, opening);
}

// What happens in a step

const isMob = (one: HeroView | MobView): one is MobView => 'c' in one;
/** A real second of the run, as long as it is watched. */
const pace = ({ live, speed }: DungeonView): number => (live ? 1 : speed);
const hitHeight = (one: HeroView | MobView): number => (isMob(one) ? 0.5 * one.h : 0.8);

function showHit(view: DungeonView, { a, b, v, rng }: Extract<RunEffect, { k: 'hit' }>): void {
  const from = viewOf(view, a);
  const to = viewOf(view, b);
  if (!from || !to) return;
  const { fx } = view;
  const y = hitHeight(to);
  if (rng) {
    const high = isMob(from) ? 0.55 * from.h : 0.9;
    const [tone, size, speed, arc] = isMob(from) ? [0x9fe8a0, 0.18, 15, 0.7] : [from.col, 0.12, 24, 0.4];
    projectile(fx, [from.vx, high, from.vz], [to.vx, y, to.vz], tone, size, speed, arc);
    snd(view, 'shoot', 0.12, b);
  } else {
    fx.burst(to.vx, to.vz, isMob(from) ? 0xc8f0b0 : 0xfff0c8, 6, 3.5, 0.14, y);
    if (!isMob(from)) from.swing = SWING_TIME;
    const heavy = isMob(from) && (from.mob?.boss === true || (from.mob?.r ?? 0) >= GREAT);
    snd(view, isMob(from) ? (heavy ? 'thud' : 'bite') : 'melee', 0.12, b);
  }
  // A slam's hits are part of the attack that it has wound up for.
  const slams = view.run.fx.some((one) => one.k === 'slam' && one.a === a);
  if (isMob(from) && !slams) from.c.attack(strikeOf(a.type));
  if (isMob(to)) to.c.hit(0.7);
  else to.hitT = HIT_FLASH;
  fx.text(to.vx, y + 1.1, to.vz, fmtNum(v), isMob(to) ? 'dmg' : 'hurt', 0.7, 1.3);
}

function showHeal(view: DungeonView, { a, b, v }: Extract<RunEffect, { k: 'heal' }>): void {
  const { fx } = view;
  projectile(fx, [a.x, 1, a.z], [b.x, 1, b.z], 0x7ef08a, 0.12, 16, 0.6);
  fx.sparkle(b.x, b.z, 0x7ef08a, 8, 0.6, 0.3);
  fx.text(b.x, 2.1, b.z, `+${fmtNum(v)}`, 'heal', 0.8, 1.2);
  snd(view, 'heal', 0.4, b);
}

/** The creature winds up so that its blow lands with the slam. */
function showWind(view: DungeonView, { a, x, z, r, w }: Extract<RunEffect, { k: 'wind' }>): void {
  const unwarn = warnFx(view.fx, x, z, r, w, WARN_COLOR);
  const one = view.mobs[a.i];
  if (one) {
    one.unwarn = unwarn;
    one.atkKind = slamOf(a.type);
    const hitAt = one.c.def.attacks[one.atkKind]?.hitAt ?? 0.5;
    one.atkAt = view.time + Math.max(0.001, w / pace(view) - hitAt);
  }
  if (DUNGEON_MOBS[a.type]?.boss) snd(view, 'roar', 1, a);
  else snd(view, 'whoosh', 0.3, a);
}

function showSlam(view: DungeonView, { a, x, z, r }: Extract<RunEffect, { k: 'slam' }>): void {
  const boss = DUNGEON_MOBS[a.type]?.boss === true;
  const { ring, debris, smoke } = slamPalette(view.dungeon.id);
  shock(view.fx, x, z, r, ring, debris);
  view.fx.smoke(x, z, 0.6 * r, smoke, boss ? 18 : 10);
  view.shake = Math.max(view.shake, boss ? 0.9 : 0.45);
  const one = view.mobs[a.i];
  if (one && one.atkAt > 0) strikeNow(one);
  snd(view, 'slam', 0.3, { x, z });
}

function showDown(view: DungeonView, u: DungeonRunUnit): void {
  const { fx } = view;
  const hero = u.hero ? view.heroes[u.i] : undefined;
  if (hero) {
    hero.downT = 0.001;
    fx.burst(u.x, u.z, 0xd04040, 10, 3, 0.16, 0.8);
    cards(view);
    snd(view, 'death', 0.3, u);
  } else if (view.mobs[u.i]) {
    view.mobs[u.i]?.unwarn?.();
    fx.sparkle(u.x, u.z, SPIRIT_COLOR, 10, 1, 0.6);
    snd(view, 'kill', 0.2, u);
  }
}

function showPotion(view: DungeonView, { x, z }: DungeonRunUnit): void {
  view.fx.sparkle(x, z, 0xff6b8a, 12, 0.6, 0.4);
  snd(view, 'heal', 0.4, { x, z });
}

/** A boss that calls others to his side. */
function showCall(view: DungeonView, { x, z }: DungeonRunUnit): void {
  ringFx(view.fx, x, z, SPIRIT_COLOR, 9, 1.2);
  flash(view.fx, x, 4, z, SPIRIT_COLOR, 2.5, 14);
  snd(view, 'summon', 0.5, { x, z });
}

function showZap(view: DungeonView, { b, v }: Extract<RunEffect, { k: 'zap' }>): void {
  const hero = view.heroes[b.i];
  if (!hero) return;
  hero.hitT = HIT_FLASH;
  const color = HAZARDS[view.dungeon.haz?.fx ?? '']?.color ?? WARN_COLOR;
  view.fx.burst(b.x, b.z, color, 8, 3, 0.16, 0.8);
  view.fx.text(b.x, 1.9, b.z, fmtNum(v), 'hurt', 0.7, 1.3);
  snd(view, 'hit', 0.2, b);
}

/** Lets the map's danger strike, or at least shows where it does. */
export function showHazard(view: DungeonView, { x, z, r, w, fx }: Omit<Extract<RunEffect, { k: 'haz' }>, 'k'>): void {
  const { land, vfx, time } = view;
  const warn = w / pace(view);
  const { color, cues } = HAZARDS[fx] ?? { color: WARN_COLOR };
  if (cues) {
    snd(view, cues[0], 0.4, { x, z });
    view.sndQ.push({ at: time + warn, cue: cues[1], x, z });
  }
  if (vfx) {
    const target = { x, y: land?.heightAt(x, z) ?? 0, z };
    // These keep the run's own time, however fast it is played.
    const blow = { target, position: target, radius: r, warn: w };
    try {
      if (fx === 'gayzer') vfx.cast(fx, { ...blow, duration: 1.6, height: 6 });
      else if (fx === 'buzSarkiti' || fx === 'tasSarkit') vfx.cast(fx, { ...blow, count: 4 });
      else if (fx === 'ayazGullesi') vfx.cast(fx, { ...blow, linger: 2 });
      else vfx.cast(fx, { ...blow, burn: 1.6 });
      return;
    } catch (error) {
      console.error('[dungeon]', error);
    }
  }
  warnFx(view.fx, x, z, r, warn, color);
}

function play(view: DungeonView, effect: RunEffect): void {
  const { k } = effect;
  if (k === 'hit') showHit(view, effect);
  else if (k === 'zap') showZap(view, effect);
  else if (k === 'heal') showHeal(view, effect);
  else if (k === 'wind') showWind(view, effect);
  else if (k === 'slam') showSlam(view, effect);
  else if (k === 'haz') showHazard(view, effect);
  else if (k === 'room') roomBanner(view, effect.n);
  else if (k === 'down') showDown(view, effect.a);
  else if (k === 'pot') showPotion(view, effect.a);
  else showCall(view, effect.a);
}
