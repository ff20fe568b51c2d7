/*
 * Picks and plays the dramatic moments of a great battle from its record. `pickFin` replays the
 * timeline through `lastKill` before the end is shown, and stores the blow, both fighters and the
 * kind of finisher on the show; `finale` later reads these to let the loser fall. The duel goes
 * the same way, from `pickDuel` through `duelTime` to `playDuel`. `epicSound` stands apart: it
 * runs on frame time and follows the battle's phase.
 */
import { CutawayMaterials, type FinisherKind, finisherKind, warmCutaway } from '../../art/figures/cutaway';
import { isFighter } from '../../art/figures/fighter';
import { t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { isColossus } from '../../game/battles/battlefns';
import { applyTimelineEvent } from '../../game/battles/replay';
import { shot, slowMo } from './camera';
import { drop, other, stands } from './fighters';
import { DeathFinale, goreOf } from './finale';
import { wallKeep } from './move';
import type { BattleShow } from './show';
import { anyHero, say } from './talk';
import type { BossAct, Duel, NameCard, ShowFighter, Side } from './types';

/** The drama of a great battle: its last blow, a duel, drums and din. The same record always has the same. */

const isBlow = ({ heal, mv, en, ko }: TimelineEntry): boolean => !heal && !ko && mv === undefined && en === undefined;

// The last blow

const FLINGS: ReadonlySet<BossAct | null> = new Set<BossAct | null>(['strike', 'spin', 'charge', 'pull', 'slam']);
const MAGIC: ReadonlySet<BossAct | null> = new Set<BossAct | null>(['breath', 'rain', 'nova', 'spikes', 'blink']);
/**
 * Passed as the shot's `min` when the finisher is a launch; other finishers pass 0.
 */
const LAUNCH_DISTANCE = 25;

/**
 * A single failed condition rules a fighter out of the finale, and `lastKill` then keeps whichever
 * earlier victim it had found.
 */
const canEnd = ({ st, bb, fixed, of, body }: ShowFighter): boolean =>
  !st && !bb && !fixed && !of.mon && !isColossus(of) && !isFighter(body);

interface LastKill {
  readonly i: number;
  readonly a: ShowFighter;
  readonly b: ShowFighter;
}

/** The last of the losers to be struck down, unless the battle goes on after him. */
function lastKill(show: BattleShow, res: BattleRecord): LastKill | null {
  const loser: Side = res.won ? 1 : 0;
  const winner = other(loser);
  // Fresh arrays, so that the replay changes no health in the record itself.
  const hp: [number[], number[]] = [res.ours.map((f) => f.hp), res.theirs.map((f) => f.hp)];
  let found: LastKill | null = null;
  let after = false;
  res.timeline.forEach((entry, i) => {
    // Applied to every entry, heals included, before the filter below; skipping some would falsify
    // the health that later blows meet.
    const { s, was, now } = applyTimelineEvent(hp, entry);
    if (!isBlow(entry)) return;
    // Any blow by the winners counts as the battle going on, until a fitting kill further down
    // resets it. A kill followed by one more winning blow therefore ends with `after` true.
    if (entry.side === winner) after = true;
    // Only the blow that takes a loser from above zero to zero or less counts, so hitting the
    // fallen again changes nothing.
    if (s !== loser || was <= 0 || now > 0) return;
    const a = show.f[winner][entry.a];
    const b = show.f[loser][entry.b];
    if (!a || !b || !canEnd(b)) return;
    found = { i, a, b };
    after = false;
  });
  const left = hp[loser].some((health, i) => health > 0 && !show.f[loser][i]?.st);
  const { kind } = show.ep ?? {};
  const noted = kind === 'keep' || kind === 'field';
  // A keep or field battle gets no finale if losers are left or the winners strike on; a boss
  // battle only if losers are left. For other kinds the last fitting kill stands.
  return (left && (noted || kind === 'boss')) || (after && noted) ? null : found;
}

const onSpecialGround = ({ res }: BattleShow): boolean => Boolean(res?.place || res?.stage);

function kindOf(show: BattleShow, a: ShowFighter, b: ShowFighter): FinisherKind {
  if (a.bb) return 'launch';
  const cut = !b.mech && b.kb !== 'ghost';
  const kind = finisherKind(CLASS_BY_ID[a.cls]?.weapon, a.kind, { shot: a.shot !== null, mech: a.mech, cut });
  // On special ground nobody is flung; the launch takes its place.
  return kind === 'fling' && onSpecialGround(show) ? 'launch' : kind;
}

export function pickFin(show: BattleShow, res: BattleRecord): void {
  // Cleared first, because each early return below must leave no choice from an earlier call.
  show.finI = -1;
  show.finA = show.finB = null;
  if (!show.cap.fin) return;
  const last = lastKill(show, res);
  const at = last ? (res.timeline[last.i]?.t ?? 0) : 0;
  // With a `t0` set, a blow at or before it is already past and can't be staged.
  if (!last || last.b.pin > at || (res.t0 && at <= res.t0)) return;
  show.finI = last.i;
  show.finA = last.a;
  show.finB = last.b;
  show.finK = kindOf(show, last.a, last.b);
  if (show.finK !== 'split') return;
  // Only a split needs cutaway materials, and they are prepared here, ahead of the blow, instead
  // of in the frame that shows it.
  show.cut = new CutawayMaterials(goreOf(last.b)[1]);
  show.warm = warmCutaway(show.scene, last.b.body, show.cut, last.b.x, last.b.z);
}

/**
 * The order decides: a shot goes before magic, magic before the fighter's own kind, and without a
 * killer it is melee.
 */
function finalLook(a: ShowFighter | null): string {
  if (a?.shot) return 'shot';
  if (a?.bb && MAGIC.has(a.bb.k)) return 'magic';
  return a?.kind ?? 'melee';
}

/** The last of the losers falls. */
export function finale(show: BattleShow, b: ShowFighter): void {
  const { finA: a } = show;
  drop(b);
  // Has to come before the assignment below, which clears the `ma` tested here.
  if (b.ma) show.mechs?.end(show, b);
  Object.assign(b, { kn: null, kq: null, dg: null, pl: null, ma: null, down: false });
  b.lunge = b.rec = b.hs = b.ring = 0;
  show.dropWarm();
  // `kindOf` could only say launch for such a killer. The act running now settles it: a charge
  // flings on ordinary ground, a nova launches.
  if (a?.bb?.k) show.finK = FLINGS.has(a.bb.k) && !onSpecialGround(show) ? 'fling' : 'launch';
  const [spray, inner] = goreOf(b);
  const services = {
    fx: show.fx,
    ...{ gore: spray, inner },
    sound: (cue: Parameters<BattleShow['sfx']>[0]) => show.sfx(cue, b),
    shake: show.shake,
    amb: () => show.amb(),
    keep: (x0: number, z0: number, x1: number, z1: number) => wallKeep(show, x0, z0, x1, z1, b.rad, b.ly),
  };
  const look = {
    weapon: a && !a.bb ? CLASS_BY_ID[a.cls]?.weapon : undefined,
    ...{ side: b.mn, mats: show.cut, fx: finalLook(a) },
  };
  // Built after `finK` is settled, and before the shot below, which reads the finished object's
  // kind.
  b.fin = new DeathFinale(show.finK, b.g, b.body, a, b.hy, services, look);
  if (show.cap.slow) slowMo(show, 0.9);
  show.finShot = true;
  // Carries no lock, so a locked duel shot that is still running keeps the camera.
  shot(show, b, 0.55, 2.6, { min: b.fin.k === 'launch' ? LAUNCH_DISTANCE : 0 });
  // Here the victim himself speaks; otherwise a hero of the killer's side does, and without a
  // killer nobody.
  if (a?.bb) say(show, b, 'fall', 1, true);
  else if (a) say(show, anyHero(show, a.side), 'kill', 1, true);
}

// The duel

const DUEL = { candidates: 3, after: 2, until: 0.8, ahead: 0.8, cards: 2.8 } as const;

function strongest(side: readonly ShowFighter[]): ReadonlySet<ShowFighter> {
  // Fighters without `nm`, or whose name begins with a hash sign, never duel, so a side may offer
  // fewer than three.
  const named = side.filter(({ nm, of }) => nm && !of.name.startsWith('#'));
  const worth = ({ max, of }: ShowFighter): number => max * of.atk;
  return new Set(named.sort((a, b) => worth(b) - worth(a)).slice(0, DUEL.candidates));
}

const cardOf = ({ cls, of, side }: ShowFighter): NameCard => ({
  icon: CLASS_BY_ID[cls]?.icon ?? '⚔️',
  name: of.name.split(' ')[0] ?? of.name,
  lv: of.level,
  side,
});

/** Two of the strongest, who meet while the battle is still open. */
export function pickDuel(show: BattleShow, { timeline, t0 = 0 }: BattleRecord): Duel | null {
  const from = Math.max(show.hit0 + DUEL.after, t0 > 0 ? t0 + DUEL.ahead * show.speed : 0);
  // Blows in the last fifth of the record are too late: if it ends at 50, nothing after 40 counts.
  // An empty timeline yields no duel.
  const until = DUEL.until * (timeline.at(-1)?.t ?? 0);
  const able = [strongest(show.f[0]), strongest(show.f[1])] as const;
  for (const entry of timeline) {
    if (entry.t < from || entry.t > until || !isBlow(entry)) continue;
    const a = show.f[entry.side][entry.a];
    const b = show.f[other(entry.side)][entry.b];
    // Each must be among the strongest of his own side; the first such blow in the window wins.
    if (!a || !b || !able[entry.side].has(a) || !able[other(entry.side)].has(b)) continue;
    return { a, b, t: entry.t, ca: cardOf(a), cb: cardOf(b) };
  }
  return null;
}

/**
 * Lead time is given in shown seconds, so it is scaled by speed: at speed 2 a blow at 20 starts
 * the duel at 18.4.
 */
export const duelTime = ({ duel, speed }: BattleShow): number =>
  duel ? duel.t - DUEL.ahead * speed : Number.POSITIVE_INFINITY;

export function playDuel(show: BattleShow): void {
  const { duel } = show;
  show.duel = null;
  if (!duel || show.hush || !stands(duel.a) || !stands(duel.b)) return;
  const { a, b, ca, cb } = duel;
  // The card of side 0 comes first, whoever strikes the blow.
  show.duelOn = { c: ca.side === 0 ? [ca, cb] : [cb, ca], left: DUEL.cards };
  show.fx.fadeText('wsay');
  const high = Math.max(a.ly + a.hy, b.ly + b.hy) + 2.4;
  show.text([(a.x + b.x) / 2, high, (a.z + b.z) / 2], t('war.epic.duel'), 'arena', 2.8, 0.4);
  shot(show, a, 0.5, 2.6, { b2: b, lock: true });
  slowMo(show, 1.5);
}

// Drums and din

const DRUMS = { intro: 0.62, march: 0.4 } as const;

export function epicSound(show: BattleShow, dt: number): void {
  const { phase, troops } = show;
  if (!phase || phase === 'end' || !show.audible(show.ax, show.az)) return;
  if (phase !== 'clash') {
    // The timer runs only where drums are allowed, and a beat falls when it is used up.
    if (!show.cap.drum || (show.drumT -= dt) > 0) return;
    show.drumT = DRUMS[phase];
    show.sfx(show.beatN++ % 2 ? 'warDrumLo' : 'warDrum');
    return;
  }
  if (!show.cap.din) return;
  // Out of earshot the function has already returned, so the cry waits for the first audible frame
  // of the clash.
  if (!show.cried) {
    show.cried = true;
    show.sfx('warCry');
  }
  // While no troops fight, the timer isn't even counted down.
  if (!troops?.fights || (show.dinT -= dt) > 0) return;
  // The next noise follows after 0.3 to 0.75 seconds, irregular enough not to sound like a beat.
  show.dinT = 0.3 + 0.45 * Math.random();
  show.sfx(Math.random() < 0.55 ? 'clang' : 'melee', troops.fightAt);
}
