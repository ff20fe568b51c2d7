import { GATE_GOLD, GATE_TEAL } from '../../city/gates/cubegate';
import { t } from '../../core/i18n';
import { cubeDay } from '../../game/cube/record';
import { stepBridges } from './bridges';
import { camStep } from './camera';
import { stepDebris } from './debris';
import { layDeco } from './deco';
import { stepDef } from './defence';
import { stepExtras } from './extras';
import { stepEye } from './eye';
import { afterHeroes, stepHeroes } from './heroes';
import { banner, feed, hudStep } from './hud';
import { stepBoss } from './king';
import { layLadders } from './ladders';
import { type Daylight, light } from './light';
import { planMobs } from './mobplan';
import { stepMobs } from './mobs';
import { stepNight } from './night';
import { darkness, hasLeapt, readPhase } from './phase';
import { layPiles, stepFly } from './piles';
import { stepLead, stepTower } from './progress';
import { stepCaravan, stepFallStar, stepGoldDay } from './rare';
import { relicFor } from './relics';
import { stepThrows } from './strokes';
import { tagStep } from './tags';
import { syncTowers } from './towers';
import type { CubeRealmView, PhaseMoment } from './types';
import { sfx } from './viewkit';

/** One frame: the clock, then the towers, those who live there, and the picture. */

/** Seconds between two looks at the HUD, and at how finely the island is drawn. */
const HUD_EVERY = 0.25;
const DETAIL_EVERY = 0.3;
/** Glow of the gate while nobody is inside. */
const SHUT = 0.15;
const SHUT_RUNE = 0x8a96a4;

// Time

function readClock(view: CubeRealmView, dt: number): void {
  const { cfg, speed } = view;
  view.time += dt;
  view.vt = speed === 1 ? cfg.now() : view.vt + 1000 * dt * speed;
  view.s = cfg.s(view.vt);
  view.run = view.s.kup?.run;
}

function announceRare(view: CubeRealmView, rare: NonNullable<PhaseMoment['rare']>, night: boolean): void {
  banner(view, t(`kupv.rare.${rare}`), rare === 'red' && night ? 'boss' : 'tier', 4);
  if (rare !== 'star') feed(view, t(`kupv.f.rare.${rare}`), -1);
}

function announce(view: CubeRealmView, { i, running, night, boss, rare }: PhaseMoment): void {
  if (running && view.run) {
    const n = cubeDay(i) + 1;
    if (rare) announceRare(view, rare, night);
    else if (boss) banner(view, t('kupv.bossCome'), 'boss', 3);
    else if (night) banner(view, t('kupv.nightBan', { n }), 'night', 3);
    else banner(view, t('kupv.dayBan', { n }), '', 3);
  }
  sfx(view, boss ? 'boss' : night ? 'kupDusk' : 'kupDawn');
  if (night && !boss) sfx(view, 'horn');
  if (rare === 'caravan' || rare === 'gold') sfx(view, 'kupRare');
}

/** A new phase, or news of the one that runs. */
function followPhase(view: CubeRealmView, moment: PhaseMoment): void {
  const key = `${moment.n}:${moment.c?.seed ?? -1}`;
  if (key !== view.phKey) {
    const first = view.phKey === '';
    view.phKey = key;
    view.prevT = moment.s;
    view.bossStomp = -1;
    if (!first) announce(view, moment);
  }
  moment.jump = hasLeapt(moment.s, view.prevT);
}

// What happens

function daylight(moment: PhaseMoment): Daylight {
  const { night, boss, rare } = moment;
  const { dark, dusk } = darkness(moment);
  const crimson = night && rare === 'red';
  const gold = !night && rare === 'gold' ? 1 - dark : 0;
  return { dark, dusk, night, grim: boss || crimson, crimson, gold };
}

function stepTowers(view: CubeRealmView, dt: number, moment: PhaseMoment): void {
  const { s, o, c, night, jump, boss, running, rare } = moment;
  for (const tv of view.towers) stepTower(view, tv, moment);
  stepLead(view, moment);
  stepDef(view, dt, s, o, c, night, jump, boss);
  stepExtras(view, dt, s, o, c, night, jump);
  stepBridges(view, s, o, c, night, jump);
  const day = running && !night;
  stepFallStar(view, s, c, day && rare === 'star', jump);
  stepCaravan(view, dt, day && rare === 'caravan');
  if (day && rare === 'gold' && !jump) stepGoldDay(view, dt);
}

/** Things that are only laid out when something has changed. */
function lay(view: CubeRealmView): void {
  if (view.decoDirty) layDeco(view);
  if (view.pileDirty) layPiles(view);
  if (view.ladDirty) layLadders(view);
  view.decoDirty = view.pileDirty = view.ladDirty = false;
}

function stepPeople(view: CubeRealmView, dt: number, moment: PhaseMoment, day: Daylight): void {
  const { s, o, i, c, night, jump, boss, running } = moment;
  stepMobs(view, s, jump, night);
  stepHeroes(view, dt, o, night, running && view.run !== undefined);
  afterHeroes(view);
  stepThrows(view, dt);
  stepBoss(view, s, o, boss, jump, dt);
  stepEye(view, dt, s, i, running, night, boss, c);
  stepNight(view, dt, day.dark, night, boss, day.crimson);
}

function sound(view: CubeRealmView, dt: number, { boss }: PhaseMoment, { dark, crimson }: Daylight): void {
  const { focus, dist, yaw } = view;
  const mood = boss && !view.boss?.gone ? 'boss' : crimson ? 'tense' : null;
  view.cfg.host.audio.frame(dt, { amb: 'meadow', day: 1 - dark, mood, x: focus.x, z: focus.z, dist, yaw });
}

function turnSky(view: CubeRealmView, { running }: PhaseMoment): void {
  const open = running && view.run !== undefined;
  const { uT, uOpen } = view.curtain.uniforms;
  if (uT) uT.value = view.time;
  if (uOpen) uOpen.value = open ? 1 : SHUT;
  view.rune.color.setHex(open ? (Math.sin(1.4 * view.time) > 0 ? GATE_GOLD : GATE_TEAL) : SHUT_RUNE);
  view.skyG.rotation.y = 0.008 * view.time;
}

function showHud(view: CubeRealmView, dt: number, moment: PhaseMoment): void {
  if (view.banT > 0) {
    view.banT -= dt;
    if (view.banT <= 0) view.hud.ban.classList.remove('on');
  }
  tagStep(view, view.width, view.height);
  view.hudT -= dt;
  if (view.hudT > 0) return;
  view.hudT = HUD_EVERY;
  hudStep(view, moment);
}

export function frame(view: CubeRealmView, dt: number): void {
  if (document.hidden) return;
  readClock(view, dt);
  const moment = readPhase(view);
  const relic = view.run ? null : relicFor(view, moment.running);
  syncTowers(view, view.run?.t ?? relic?.t ?? [], relic);
  planMobs(view, moment.c);
  followPhase(view, moment);
  const day = daylight(moment);
  light(view, day);
  view.flash = Math.max(0, view.flash - 5 * dt);
  stepTowers(view, dt, moment);
  lay(view);
  stepFly(view, moment.s);
  stepDebris(view, dt);
  const looks = Math.floor(view.time / DETAIL_EVERY);
  if (view.frameNo === 0 || looks > Math.floor((view.time - dt) / DETAIL_EVERY)) view.isle.update(view.camera.position);
  view.frameNo++;
  view.T = moment.s;
  view.jump = moment.jump;
  stepPeople(view, dt, moment, day);
  sound(view, dt, moment, day);
  view.prevT = moment.s;
  turnSky(view, moment);
  camStep(view, dt);
  view.fx.update(dt, view.width, view.height);
  showHud(view, dt, moment);
  if (view.cast) view.R.shadowMap.needsUpdate = true;
  view.R.render(view.scene, view.camera);
}
