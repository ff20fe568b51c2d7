/*
 * Moves the island on by one frame and draws it. `step` reads the clock, turns it into one moment
 * of the phase, brings towers and announcements in line with it, and hands that same moment on to
 * people, sound, sky, camera and HUD. Being a generator, it can run through in one go, as in
 * `frame`, or in slices, as in `firstStep`. `clock.before` keeps the phase seconds of the last
 * frame and moves on late in the step, since the next step's check for a jump compares with it.
 */
import { GATE_GOLD, GATE_TEAL } from '../../city/gates/cubegate';
import { t } from '../../core/i18n';
import { said, spoken } from '../../core/said';
import { cubeDay, rareWords } from '../../game/cube/record';
import { atOnce } from '../../settings/slices';
import { stepBridges } from './bridges';
import { stepCamera } from './camera';
import { stepDebris } from './debris';
import { layDeco } from './deco';
import { stepDefence } from './defence';
import { stepExtras } from './extras';
import { stepEye } from './eye';
import { guideCamera } from './guide';
import { afterHeroes, stepHeroes } from './heroes';
import { banner, dropPassing, feed, stepHud } from './hud';
import { stepKing } from './king';
import { kingFigure } from './kingbody';
import { layLadders } from './ladders';
import { type Daylight, fadeFlares, light } from './light';
import { planMobs } from './mobplan';
import { stepMobs } from './mobs';
import { stepNight } from './night';
import { darkness, hasLeapt, readPhase } from './phase';
import { layPiles, stepFlying } from './piles';
import { stepLead, stepTower } from './progress';
import { stepCaravan, stepFallStar, stepGoldDay } from './rare';
import { relicFor } from './relics';
import { stepThrows } from './strokes';
import { stepTags } from './tags';
import { stepTour } from './tour';
import { syncTowers } from './towers';
import type { PhaseMoment } from './types';
import type { CubeRealmView } from './view';
import { play } from './viewkit';

/** One frame: the clock, then the towers, those who live there, and the picture. */

/** Seconds between two looks at the HUD, and at how finely the island is drawn and what is worth watching. */
const HUD_EVERY = 0.25;
const LOOK_EVERY = 0.3;
/** Glow of the gate while nobody is inside. */
const SHUT = 0.15;
const SHUT_RUNE = 0x8a96a4;

// Time

function readClock(view: CubeRealmView, dt: number): void {
  const { options } = view;
  const { speed } = view.clock;
  view.time += dt;
  // At normal speed the clock is read anew, so it catches up after a gap; otherwise it adds up in
  // milliseconds, so speed 4 and a dt of 0.05 add 200. `view.time` ignores the speed.
  view.clock.now = speed === 1 ? options.now() : view.clock.now + 1000 * dt * speed;
  view.city = options.s(view.clock.now);
  view.run = view.city.kup?.run;
}

function announceRare(view: CubeRealmView, rare: NonNullable<PhaseMoment['rare']>, night: boolean): void {
  banner(view, t(`kupv.rare.${rare}`), rare === 'red' && night ? 'boss' : 'tier', 4);
  if (rare !== 'star') feed(view, spoken(said(`kupv.f.rare.${rare}`, rareWords())), -1);
}

/**
 * One banner at most: a rare event goes before the King, the King before an ordinary night or day.
 * Without a run there is no banner, but the sounds below still play.
 */
function announce(view: CubeRealmView, { index, running, night, king, rare }: PhaseMoment): void {
  if (running && view.run) {
    const n = cubeDay(index) + 1;
    if (rare) announceRare(view, rare, night);
    else if (king) banner(view, t('kupv.bossCome'), 'boss', 3);
    else if (night) banner(view, t('kupv.nightBan', { n }), 'night', 3);
    else banner(view, t('kupv.dayBan', { n }), '', 3);
  }
  play(view, king ? 'boss' : night ? 'kupDusk' : 'kupDawn');
  if (night && !king) play(view, 'horn');
  if (rare === 'caravan' || rare === 'gold') play(view, 'kupRare');
}

/** A new phase, or news of the one that runs. */
function followPhase(view: CubeRealmView, moment: PhaseMoment): void {
  // The seed is part of the key, so a round that arrives late counts as news too: "5:-1" turning
  // into "5:812" announces the phase again.
  const key = `${moment.phase}:${moment.round?.seed ?? -1}`;
  if (key !== view.clock.phase) {
    const first = view.clock.phase === '';
    view.clock.phase = key;
    // Its first moments count, too, when it was told a little late.
    view.clock.before = first ? moment.seconds : 0;
    view.king.stomps = -1;
    dropPassing(view);
    // What the server hasn't told of yet begins when it does.
    if ((!first || view.tour) && !moment.lastRound) announce(view, moment);
  }
  // Must come after the reset above, or a new phase would be measured against the seconds of the
  // old one. The steps that follow read `leapt` from the moment.
  moment.leapt = hasLeapt(moment.seconds, view.clock.before);
}

// What happens

function daylight(moment: PhaseMoment): Daylight {
  const { night, king, rare } = moment;
  const { dark, dusk } = darkness(moment);
  const crimson = night && rare === 'red';
  // Gold fades as dusk falls: with `dark` at 0.3 it is 0.7, and by night it is 0.
  const gold = !night && rare === 'gold' ? 1 - dark : 0;
  return { dark, dusk, night, grim: king || crimson, crimson, gold };
}

function* stepTowers(view: CubeRealmView, dt: number, moment: PhaseMoment): Generator<void> {
  const { night, leapt, running, rare } = moment;
  for (const tower of view.towers) stepTower(view, tower, moment);
  stepLead(view, moment);
  yield;
  stepDefence(view, dt, moment);
  yield;
  stepExtras(view, dt, moment);
  stepBridges(view, moment);
  const day = running && !night;
  // The star and the caravan are called with a flag even on days that aren't theirs; the gold day
  // is called just while it lasts, and not in a frame that leaps.
  stepFallStar(view, moment, day && rare === 'star');
  stepCaravan(view, dt, day && rare === 'caravan');
  if (day && rare === 'gold' && !leapt) stepGoldDay(view, dt);
}

/** Things that are only laid out when something has changed. */
function lay(view: CubeRealmView): void {
  if (view.site.decoStale) layDeco(view);
  if (view.site.pilesStale) layPiles(view);
  if (view.site.laddersStale) layLadders(view);
  // Cleared together at the end, so a flag raised while the three are being laid is lost as well.
  view.site.decoStale = view.site.pilesStale = view.site.laddersStale = false;
}

function stepPeople(view: CubeRealmView, dt: number, moment: PhaseMoment, day: Daylight): void {
  const { seconds, share, night, leapt, running } = moment;
  stepMobs(view, seconds, leapt, night);
  stepHeroes(view, dt, share, night, running && view.run !== undefined);
  afterHeroes(view);
  stepThrows(view, dt);
  stepKing(view, dt, moment);
  stepEye(view, dt, moment);
  stepNight(view, dt, moment, day);
}

function sound(view: CubeRealmView, dt: number, { king }: PhaseMoment, { dark, crimson }: Daylight): void {
  const { focus, dist, yaw } = view.cam;
  // The boss mood lasts until the King's figure is marked as gone; while there is no figure yet,
  // it already plays.
  const mood = king && !view.king.figure?.gone ? 'boss' : crimson ? 'tense' : null;
  view.options.host.audio.frame(dt, { amb: 'meadow', day: 1 - dark, mood, x: focus.x, z: focus.z, dist, yaw });
}

function turnSky(view: CubeRealmView, { running }: PhaseMoment): void {
  const open = running && view.run !== undefined;
  const { uT, uOpen } = view.gate.curtain.uniforms;
  if (uT) uT.value = view.time;
  if (uOpen) uOpen.value = open ? 1 : SHUT;
  // The sine changes sign about every 2.2 seconds, and with it the rune goes from gold to teal or
  // back.
  view.gate.rune.color.setHex(open ? (Math.sin(1.4 * view.time) > 0 ? GATE_GOLD : GATE_TEAL) : SHUT_RUNE);
  view.light.clouds.rotation.y = 0.008 * view.time;
}

function showHud(view: CubeRealmView, dt: number, moment: PhaseMoment): void {
  if (view.hud.bannerLeft > 0) {
    view.hud.bannerLeft -= dt;
    // Reached once for each banner, since the outer check fails as soon as the time left is no
    // longer positive.
    if (view.hud.bannerLeft <= 0) view.hud.banner.classList.remove('on');
  }
  stepTags(view, view.width, view.height);
  view.hud.wait -= dt;
  // The tags above move in every frame; the rest of the HUD waits for its quarter of a second.
  if (view.hud.wait > 0) return;
  view.hud.wait = HUD_EVERY;
  stepHud(view, moment);
}

function layTowers(view: CubeRealmView, { running }: PhaseMoment): void {
  // A relic stands in only while there is no run; with neither, the list of teams is empty.
  const relic = view.run ? null : relicFor(view, running);
  syncTowers(view, view.run?.t ?? relic?.teams ?? [], relic);
}

/** Everything moves on, and nothing is drawn yet. It pauses for the first frame, in which all of it is new. */
function* step(view: CubeRealmView, dt: number): Generator<void> {
  readClock(view, dt);
  const moment = readPhase(view);
  layTowers(view, moment);
  planMobs(view, moment.round);
  followPhase(view, moment);
  const day = daylight(moment);
  light(view, day);
  // Falls by 5 a second, so a flash of 1 is over after 0.2 seconds.
  view.light.flash = Math.max(0, view.light.flash - 5 * dt);
  fadeFlares(view, dt);
  yield* stepTowers(view, dt, moment);
  yield;
  lay(view);
  yield;
  stepFlying(view, moment.seconds);
  stepDebris(view, dt);
  const looks = Math.floor(view.time / LOOK_EVERY);
  // True when a multiple of LOOK_EVERY was passed in this frame: from 0.58 to 0.61 the count goes
  // from 1 to 2. The very first frame has a dt of 0 and would pass none, so it is let through by
  // its number.
  if (view.clock.frame === 0 || looks > Math.floor((view.time - dt) / LOOK_EVERY)) {
    view.island.update(view.camera.position);
    if (!view.tour) guideCamera(view, moment);
  }
  view.clock.frame++;
  // The clock gets these before the people move, because carrying heroes and guards read them from
  // there. The guide above still sees the seconds of the previous frame.
  view.clock.seconds = moment.seconds;
  view.clock.leapt = moment.leapt;
  yield;
  stepPeople(view, dt, moment, day);
  yield;
  sound(view, dt, moment, day);
  view.clock.before = moment.seconds;
  turnSky(view, moment);
  stepCamera(view, dt);
  view.fx.update(dt, view.width, view.height);
  showHud(view, dt, moment);
  if (view.tour) stepTour(view, view.tour);
}

/** The towers rise, and all that is on the island takes its place. */
export function* firstStep(view: CubeRealmView): Generator<void> {
  // With a dt of 0 here and in the step below, the clock is read twice without `view.time` moving
  // on.
  readClock(view, 0);
  layTowers(view, readPhase(view));
  yield;
  yield* step(view, 0);
  yield;
  // His night may come at any time.
  kingFigure(view);
}

export function frame(view: CubeRealmView, dt: number): void {
  // A hidden page skips the whole step, so `clock.before` stays put and the next visible frame can
  // tell how far the phase has moved meanwhile.
  if (document.hidden) return;
  atOnce(step(view, dt));
  // Asks three.js to redraw the shadow map for this render, after everything has moved.
  if (view.shadows) view.R.shadowMap.needsUpdate = true;
  view.R.render(view.scene, view.camera);
}
