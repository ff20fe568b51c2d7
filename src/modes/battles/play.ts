import { rage } from '../../art/combat/gore';
import { bannerColor } from '../../art/figures/banners';
import { isRigBody } from '../../art/figures/fighter';
import { fmtNum, t } from '../../core/i18n';
import type { TimelineEntry } from '../../core/types/battle';
import { applyTimelineEvent } from '../../game/battles/replay';
import { animate } from './animate';
import { heal, plainHit } from './blow';
import { busyBoss, isBoss, think } from './boss';
import { top } from './bossbody';
import { direct, shot } from './camera';
import { duelTime, epicSound, playDuel } from './epic';
import { drop, other, setBar, stands } from './fighters';
import { laid } from './hits';
import { move } from './move';
import { kolos, lordMove } from './moves';
import type { BattleShow } from './show';
import { anyHero, lootFx, openingCries, rout, say, waveCall } from './talk';
import type { ShowFighter, Side } from './types';

/** The clock of the show: plays every entry of the record at its time, moves everybody, and ends it. */

/** So many entries of one frame are shown in full, and so many are heard. */
const SHOWN_MOST = 14;
const HEARD_MOST = 3;
/** Engines need this long until their shots land. */
const ENGINE_LEAD = 2.4;
const SLOWEST = 0.28;
const END = 5;
const END_LOOT = 2.5;

// The record

const eachFighter = (show: BattleShow, visit: (fighter: ShowFighter) => void): void => {
  for (const side of show.f) for (const fighter of side) visit(fighter);
};

/** Engines may have fired ahead of their time. */
function engineFired(show: BattleShow, i: number): boolean {
  const n = show.engQ.indexOf(i);
  if (n < show.engN) return true;
  show.engN = n + 1;
  return false;
}

/** An entry that nobody sees: `fall` 1 leaves who dies of it lying, less lets him fall. */
export function playSilently(show: BattleShow, entry: TimelineEntry, i: number, fall: number): void {
  if (entry.mv !== undefined || entry.en !== undefined) {
    if (entry.en === undefined || !engineFired(show, i)) lordMove(show, entry, true, fall);
    return;
  }
  const { s, now } = applyTimelineEvent(show.hp, entry);
  if (entry.ko) {
    kolos(show, entry, true);
    return;
  }
  const fighter = show.f[s][entry.b];
  if (!fighter) return;
  setBar(fighter, now);
  if (now > 0 || fighter.fall > 0) return;
  if (fall >= 1) laid(fighter);
  else drop(fighter);
}

/** True when the entry counts towards what a frame can show. */
function playEntry(show: BattleShow, entry: TimelineEntry, i: number, played: number, heard: boolean): boolean {
  const shown = played < SHOWN_MOST;
  if (entry.ko) {
    applyTimelineEvent(show.hp, entry);
    kolos(show, entry, !shown);
  } else if (entry.mv !== undefined || entry.en !== undefined) {
    if (entry.en !== undefined && engineFired(show, i)) return false;
    lordMove(show, entry, !shown && !show.cap.pace);
  } else if (entry.heal) heal(show, entry, shown, `+${fmtNum(Math.round(entry.dmg))}`);
  else return plainHit(show, entry, i, shown, heard && played < HEARD_MOST);
  return true;
}

function playDue(show: BattleShow, timeline: readonly TimelineEntry[]): void {
  const { cap, engQ, speed } = show;
  while (cap.pace && show.engN < engQ.length) {
    const entry = timeline[engQ[show.engN] ?? -1];
    if (!entry || entry.t - ENGINE_LEAD * speed > show.t) break;
    show.engN++;
    lordMove(show, entry, false);
  }
  const heard = show.audible(show.ax, show.az);
  let played = 0;
  for (let entry = timeline[show.idx]; entry && entry.t <= show.t; entry = timeline[show.idx]) {
    const i = show.idx++;
    if (playEntry(show, entry, i, played, heard)) played++;
  }
}

function runLater(show: BattleShow, dt: number): void {
  const { later } = show;
  for (let i = later.length - 1; i >= 0; i--) {
    const action = later[i];
    if (!action || (action.t -= dt) > 0) continue;
    later.splice(i, 1);
    action.f();
    if (show.later !== later) return;
  }
}

// The end

function cheer(show: BattleShow, winner: Side, won: boolean): void {
  const { ep, ax, az, fx, res } = show;
  const loser = other(winner);
  const bossFell = ep?.kind === 'boss' && show.f[loser].some(({ bb, fall }) => bb && fall > 0);
  if (!bossFell) show.after(0.6, () => say(show, anyHero(show, winner), 'win', 1, true));
  if (ep && ep.kind !== 'raid') show.after(1.1, () => say(show, anyHero(show, loser), 'flee', 1, true));
  for (const one of show.f[winner]) if (stands(one)) fx.sparkle(one.x, one.z, 0xffe080, 8, 0.8, one.ly + 0.3);
  show.sfx('crowd');
  const text = res?.ends?.[winner] ?? t(won ? 'view.arenashow.victory' : 'view.arenashow.defeat');
  show.text([ax, 3.4, az], text, won ? 'arena win' : 'arena lose', 2.5, 0.8);
  const boss = show.f[winner].find((one) => one.bb && stands(one));
  if (!boss?.bb || !show.directed) return;
  if (isRigBody(boss.body)) boss.body.roar();
  if (show.bfx) rage(show.bfx, boss.x, boss.z, boss.rad, boss.bb.el, top(boss));
  shot(show, boss, 0.66, 3);
  show.sfx('roar', boss);
}

function hop(show: BattleShow, winner: Side, on: boolean): void {
  const age = show.time - show.endT;
  for (const one of show.f[winner]) {
    if (!stands(one) || one.st || one.bb || one.kn) continue;
    one.g.position.y = 0.12 + (on ? Math.abs(Math.sin(7 * age + one.x)) * 0.35 : 0);
  }
}

function end(show: BattleShow, won: boolean): void {
  const winner: Side = won ? 0 : 1;
  if (!show.ended) {
    if (busyBoss(show)) return;
    show.endT = show.time;
    if (show.cap.loot && show.ep?.gold && winner === show.att) show.hold = Math.max(show.hold, END_LOOT);
    cheer(show, winner, won);
  }
  hop(show, winner, true);
  if (show.time - show.endT <= END + show.hold) return;
  if (!show.keepOpen) {
    show.stop();
    return;
  }
  hop(show, winner, false);
  show.froze = true;
}

// The frame

function slowDown(show: BattleShow, dt: number): void {
  if (show.slowT > 0) {
    show.slowT -= dt;
    show.ts = Math.max(SLOWEST, show.ts - 6 * dt);
  } else show.ts = Math.min(1, show.ts + 1.6 * dt);
}

function callWaves(show: BattleShow): void {
  while (show.wvCall < show.wvSay.length && show.t >= (show.wvSay[show.wvCall] ?? 0)) {
    const k = show.wvCall++;
    const wave = show.ep?.waves?.[k];
    if (wave) waveCall(show, k, bannerColor(wave));
  }
}

function runDrama(show: BattleShow): void {
  if (show.mo && show.idx > 0 && show.t >= show.mo.brk) rout(show, true);
  if (show.duel && show.t >= duelTime(show)) playDuel(show);
  if (!show.cry0 && show.t >= show.marchT) openingCries(show);
}

export function stepShow(show: BattleShow, dt: number): void {
  const { run, res, cap } = show;
  if (!res) return;
  show.rdt = dt;
  if (show.duelOn) show.duelOn.left -= dt;
  slowDown(show, dt);
  direct(show, dt);
  const n = dt * show.ts;
  show.ambN = 0;
  show.puffs?.update(n, 0, 0);
  show.time += n;
  show.t += n * show.speed;
  callWaves(show);
  playDue(show, res.timeline);
  runLater(show, n);
  if (run !== show.run) return;
  eachFighter(show, (fighter) => {
    if (isBoss(fighter)) think(show, fighter, n);
  });
  if (show.march && show.t >= show.marchT) move(show, n, true);
  eachFighter(show, (fighter) => animate(show, fighter, n));
  runDrama(show);
  const winner: Side = res.won ? 0 : 1;
  show.troops?.update(n, show.f, show.hp, show.ended ? winner : -1);
  if (show.banners) show.banners.update(n, show.f[show.att]);
  if (cap.drum || cap.din) epicSound(show, dt);
  if (show.ended) lootFx(show, n);
  if (show.idx >= res.timeline.length) end(show, res.won);
  if (show.res) show.marks.update(show.f);
}

/** All that is left at once; nobody speaks about it. */
export function skipShow(show: BattleShow): void {
  const { res } = show;
  if (!res) return;
  const { timeline } = res;
  for (let entry = timeline[show.idx]; entry; entry = timeline[show.idx]) {
    playSilently(show, entry, show.idx++, 0.001);
  }
  show.later = [];
  Object.assign(show, { slowT: 0, ts: 1, shotQ: null, koShot: true, finShot: true, cried: true, dinT: 99 });
  Object.assign(show, { hush: true, cry0: true, duel: null, duelOn: null, wvCall: show.wvSay.length });
  if (show.cap.talk) show.fx.fadeText('wsay');
  show.t = Math.max(show.t, show.marchT, timeline.at(-1)?.t ?? 0);
  // Blows on their way were dropped with everything else: who has no health left falls now.
  eachFighter(show, (fighter) => {
    const health = show.hp[fighter.side][fighter.i] ?? 0;
    if (fighter.bb) fighter.bb.wait = fighter.bb.pend = [];
    if (fighter.hide) return;
    setBar(fighter, health);
    if (health <= 0 && fighter.fall === 0) drop(fighter);
  });
  show.troops?.skip(show.f, show.hp);
  rout(show, false);
}
