/*
 * Carries a BattleShow along its recorded timeline, one frame at a time. stepShow plays the
 * entries that are due, runs delayed actions, moves and animates the fighters, and turns to the
 * ending once the record is used up; skipShow instead applies the rest through playSilently.
 * Progress is kept on the show: `next` is the first entry not yet played, `clock` is what entry
 * times are compared with, and `orders.fired` counts the engine entries already launched, so that
 * none is played again when its own time comes.
 */
import { rage } from '../../art/combat/gore';
import { bannerColor } from '../../art/figures/banners';
import { isRigBody } from '../../art/figures/fighter';
import { fmtNum, t } from '../../core/i18n';
import type { Side, TimelineEntry } from '../../core/types/battle';
import { applyTimelineEvent } from '../../game/battles/replay';
import { animate } from './animate';
import { heal, plainHit } from './blow';
import { busyBoss, isBoss, think } from './boss';
import { top } from './bossbody';
import { direct, shot } from './camera';
import { epicSound } from './din';
import { duelTime, playDuel } from './duel';
import { drop, other, setBar, stands } from './fighters';
import { laid } from './hits';
import { move } from './move';
import { colossus, lordMove } from './moves';
import type { BattleShow } from './show';
import { anyHero, lootFx, openingCries, rout, say, waveCall } from './talk';
import type { ShowFighter } from './types';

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
  for (const side of show.sides) for (const fighter of side) visit(fighter);
};

/** Engines may have fired ahead of their time. */
function engineFired(show: BattleShow, i: number): boolean {
  // `engines` lists timeline indices. With engines [4, 9] and one fired, entry 4 has place 0 and
  // is done; entry 9 has place 1, so it is marked as fired here and the caller must play it.
  const n = show.orders.engines.indexOf(i);
  if (n < show.orders.fired) return true;
  show.orders.fired = n + 1;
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
    colossus(show, entry, true);
    return;
  }
  const fighter = show.sides[s][entry.b];
  // The health has changed by now, even if no figure stands for this index.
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
    colossus(show, entry, !shown);
  } else if (entry.mv !== undefined || entry.en !== undefined) {
    // Its shot was shown earlier, so it takes nothing from this frame's budget.
    if (entry.en !== undefined && engineFired(show, i)) return false;
    lordMove(show, entry, !shown && !show.caps.pace);
  } else if (entry.heal) heal(show, entry, shown, `+${fmtNum(Math.round(entry.dmg))}`);
  else return plainHit(show, entry, i, shown, heard && played < HEARD_MOST);
  return true;
}

function playDue(show: BattleShow, timeline: readonly TimelineEntry[]): void {
  const { caps, speed } = show;
  const { engines } = show.orders;
  // The lead is multiplied by the speed because the clock runs that much faster: at speed 2 an
  // entry at 20 is launched once the clock reaches 15.2. The loop stops at the first engine that
  // is not due yet.
  while (caps.pace && show.orders.fired < engines.length) {
    const entry = timeline[engines[show.orders.fired] ?? -1];
    if (!entry || entry.t - ENGINE_LEAD * speed > show.clock) break;
    show.orders.fired++;
    lordMove(show, entry, false);
  }
  const heard = show.audible(show.ax, show.az);
  let played = 0;
  for (let entry = timeline[show.next]; entry && entry.t <= show.clock; entry = timeline[show.next]) {
    const i = show.next++;
    if (playEntry(show, entry, i, played, heard)) played++;
  }
}

function runLater(show: BattleShow, dt: number): void {
  const { later } = show;
  // Backwards, so that taking one out does not shift those still to be visited. Each action leaves
  // the list before it runs, and whatever it appends waits for the next frame.
  for (let i = later.length - 1; i >= 0; i--) {
    const action = later[i];
    if (!action || (action.left -= dt) > 0) continue;
    later.splice(i, 1);
    action.run();
    // An action may have put a new list in place, as skipShow does; the rest of the old one is
    // then void.
    if (show.later !== later) return;
  }
}

// The end

function cheer(show: BattleShow, winner: Side, won: boolean): void {
  const { story, ax, az, fx, record } = show;
  const loser = other(winner);
  const bossFell = story?.kind === 'boss' && show.sides[loser].some(({ brain, fall }) => brain && fall > 0);
  if (!bossFell) show.after(0.6, () => say(show, anyHero(show, winner), 'win', 1, true));
  if (story && story.kind !== 'raid') show.after(1.1, () => say(show, anyHero(show, loser), 'flee', 1, true));
  for (const one of show.sides[winner]) if (stands(one)) fx.sparkle(one.x, one.z, 0xffe080, 8, 0.8, one.groundY + 0.3);
  show.sfx('crowd');
  const text = record?.ends?.[winner] ?? t(won ? 'view.arenashow.victory' : 'view.arenashow.defeat');
  show.text([ax, 3.4, az], text, won ? 'arena win' : 'arena lose', 2.5, 0.8);
  const boss = show.sides[winner].find((one) => one.brain && stands(one));
  // The roar and the close shot are for a boss who won and still stands, and only while the camera
  // is directed.
  if (!boss?.brain || !show.eye.directed) return;
  if (isRigBody(boss.body)) boss.body.roar();
  if (show.monsterFx) rage(show.monsterFx, boss.x, boss.z, boss.radius, boss.brain.element, top(boss));
  shot(show, boss, 0.66, 3);
  show.sfx('roar', boss);
}

function hop(show: BattleShow, winner: Side, on: boolean): void {
  const age = show.time - show.endedAt;
  for (const one of show.sides[winner]) {
    if (!stands(one) || one.structure || one.brain || one.thrown) continue;
    // Heights run from 0.12 to 0.47, and each one's x shifts the phase so that neighbours do not
    // hop in step. With `on` false all of them come down to 0.12.
    one.root.position.y = 0.12 + (on ? Math.abs(Math.sin(7 * age + one.x)) * 0.35 : 0);
  }
}

function end(show: BattleShow, won: boolean): void {
  const winner: Side = won ? 0 : 1;
  if (!show.ended) {
    // The ending waits for the boss; this is tried again in the next frame.
    if (busyBoss(show)) return;
    show.endedAt = show.time;
    if (show.caps.loot && show.story?.gold && winner === show.attacker) show.endHold = Math.max(show.endHold, END_LOOT);
    cheer(show, winner, won);
  }
  hop(show, winner, true);
  // Five seconds of show time, or at least 7.5 when the attacker has won gold and loot is shown.
  // After that the show either stops or, if kept open, freezes with everybody back on the ground.
  if (show.time - show.endedAt <= END + show.endHold) return;
  if (!show.keepOpen) {
    show.stop();
    return;
  }
  hop(show, winner, false);
  show.froze = true;
}

// The frame

function slowDown(show: BattleShow, dt: number): void {
  // Takes the frame's real time, so a slowdown does not prolong itself. From 1 the rate reaches
  // 0.28 in 0.12 seconds, and it needs 0.45 to climb back.
  if (show.slowFor > 0) {
    show.slowFor -= dt;
    show.rate = Math.max(SLOWEST, show.rate - 6 * dt);
  } else show.rate = Math.min(1, show.rate + 1.6 * dt);
}

function callWaves(show: BattleShow): void {
  // A long frame may pass several call times, so all that are overdue are called. One without wave
  // data still counts as called.
  while (show.crowds.called < show.crowds.calls.length && show.clock >= (show.crowds.calls[show.crowds.called] ?? 0)) {
    const k = show.crowds.called++;
    const wave = show.story?.waves?.[k];
    if (wave) waveCall(show, k, bannerColor(wave));
  }
}

function runDrama(show: BattleShow): void {
  if (show.crowds.morale && show.next > 0 && show.clock >= show.crowds.morale.brk) rout(show, true);
  if (show.duel && show.clock >= duelTime(show)) playDuel(show);
  if (!show.talk.greeted && show.clock >= show.marchAt) openingCries(show);
}

export function stepShow(show: BattleShow, dt: number): void {
  const { run, record, caps } = show;
  if (!record) return;
  show.talk.frame = dt;
  if (show.duelShown) show.duelShown.left -= dt;
  slowDown(show, dt);
  direct(show, dt);
  // Bodies and delayed actions use this slowed time, while the camera and the slowdown itself use
  // `dt`. Only the clock is also multiplied by the speed: 0.05 at rate 0.28 moves bodies by 0.014,
  // and the clock by 0.028 at speed 2.
  const n = dt * show.rate;
  show.puffsSpent = 0;
  show.drift(n);
  show.time += n;
  show.clock += n * show.speed;
  callWaves(show);
  playDue(show, record.timeline);
  runLater(show, n);
  // What ran above may have changed the run, and `record` was read before that.
  if (run !== show.run) return;
  eachFighter(show, (fighter) => {
    if (isBoss(fighter)) think(show, fighter, n);
  });
  if (show.marches && show.clock >= show.marchAt) move(show, n, true);
  eachFighter(show, (fighter) => animate(show, fighter, n));
  runDrama(show);
  const winner: Side = record.won ? 0 : 1;
  show.crowds.troops?.update(n, show.sides, show.hp, show.ended ? winner : -1);
  if (show.crowds.banners) show.crowds.banners.update(n, show.sides[show.attacker]);
  if (caps.drum || caps.din) epicSound(show, dt);
  if (show.ended) lootFx(show, n);
  if (show.next >= record.timeline.length) end(show, record.won);
  // Looked up anew, since the ending may just have stopped the show.
  if (show.record) show.marks.update(show.sides);
}

/** All that is left at once; nobody speaks about it. */
export function skipShow(show: BattleShow): void {
  const { record } = show;
  if (!record) return;
  const { timeline } = record;
  for (let entry = timeline[show.next]; entry; entry = timeline[show.next]) {
    // The tiny `fall` is below 1, so the dead drop instead of lying there at once.
    playSilently(show, entry, show.next++, 0.001);
  }
  // A new list, not an emptied one: runLater tells by this that it has to stop.
  show.later = [];
  Object.assign(show, { slowFor: 0, rate: 1, duel: null, duelShown: null });
  Object.assign(show.eye, { shot: null, firstFall: true, lastFall: true });
  Object.assign(show.din, { cried: true, clangIn: 99 });
  Object.assign(show.talk, { hushed: true, greeted: true });
  show.crowds.called = show.crowds.calls.length;
  if (show.caps.talk) show.fx.fadeText('wsay');
  // Never back in time, and far enough that the march has begun; an empty timeline counts as 0.
  show.clock = Math.max(show.clock, show.marchAt, timeline.at(-1)?.t ?? 0);
  // Blows on their way were dropped with everything else: who has no health left falls now.
  eachFighter(show, (fighter) => {
    const health = show.hp[fighter.side][fighter.index] ?? 0;
    if (fighter.brain) fighter.brain.wait = fighter.brain.gathered = [];
    if (fighter.hidden) return;
    setBar(fighter, health);
    // Whoever is already falling is not dropped a second time.
    if (health <= 0 && fighter.fall === 0) drop(fighter);
  });
  show.crowds.troops?.skip(show.sides, show.hp);
  rout(show, false);
}
