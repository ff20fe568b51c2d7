/*
 * Picks, before a battle is played, the killing blow that will end it, and stages that death when
 * it comes. `pickFin` runs through the record's timeline, stores killer, victim and kind of ending
 * in `show.last`, and prepares the materials if the body is to be split. When the victim falls,
 * `finale` reads these back, clears his other movements and gives his body to a `DeathFinale`.
 * `pickFin` must therefore have run first, and `endRehearsal` takes the hidden copy away before
 * the real ending starts.
 */
import type { Group } from 'three';
import { CutawayMaterials, type FinisherKind, finisherKind, warmCutaway } from '../../art/figures/cutaway';
import { isFighter } from '../../art/figures/fighter';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { Side, TimelineEntry } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { isColossus } from '../../game/battles/battlefns';
import { applyTimelineEvent } from '../../game/battles/replay';
import { shot, slowMo } from './camera';
import { drop, other } from './fighters';
import { DeathFinale, goreOf } from './finale';
import { wallKeep } from './move';
import type { BattleShow } from './show';
import { anyHero, say } from './talk';
import type { BossAct, ShowFighter } from './types';

/** The last blow of a great battle is a show of its own; the same record always has the same. */

/** An ordinary blow, and not a healing, a move or a merging. */
export const isBlow = ({ heal, mv, en, ko }: TimelineEntry): boolean =>
  !heal && !ko && mv === undefined && en === undefined;

export class LastBlow {
  /** Its place in the record; -1 when nothing is made of it. */
  index = -1;
  victim: ShowFighter | null = null;
  killer: ShowFighter | null = null;
  kind: FinisherKind = 'fling';
  /** What a body that is cut in two is drawn with, and the hidden copy that has it ready in time. */
  materials: CutawayMaterials | null = null;
  rehearsal: Group | null = null;
  /** When the victim lay still, on the show's clock. */
  overAt = 0;

  endRehearsal(): void {
    this.rehearsal?.removeFromParent();
    this.rehearsal = null;
  }

  dispose(): void {
    this.materials?.dispose();
    this.endRehearsal();
  }
}

/**
 * The moves of a boss that fling his victim; any other move launches him. `MAGIC` below only
 * decides the look of the blow.
 */
const FLINGS: ReadonlySet<BossAct | null> = new Set<BossAct | null>(['strike', 'spin', 'charge', 'pull', 'slam']);
const MAGIC: ReadonlySet<BossAct | null> = new Set<BossAct | null>(['breath', 'rain', 'nova', 'spikes', 'blink']);
const LAUNCH_DISTANCE = 25;

/**
 * Only ordinary fighters get a staged end: structures, bosses, monsters, colossi, fixed ones and
 * `isFighter` bodies fall the usual way.
 */
const canEnd = ({ structure, brain, fixed, of, body }: ShowFighter): boolean =>
  !structure && !brain && !fixed && !of.mon && !isColossus(of) && !isFighter(body);

interface LastKill {
  readonly i: number;
  readonly a: ShowFighter;
  readonly b: ShowFighter;
}

/** The last of the losers to be struck down, unless the battle goes on after him. */
function lastKill(show: BattleShow, res: BattleRecord): LastKill | null {
  const loser: Side = res.won ? 1 : 0;
  const winner = other(loser);
  // Fresh lists of health, so that replaying the timeline on them leaves the record as it was.
  const hp: [number[], number[]] = [res.ours.map((f) => f.hp), res.theirs.map((f) => f.hp)];
  let found: LastKill | null = null;
  let after = false;
  res.timeline.forEach((entry, i) => {
    const { s, was, now } = applyTimelineEvent(hp, entry);
    // Stands after the event is applied, since healings and the like change health too and later
    // kills are judged by it.
    if (!isBlow(entry)) return;
    // Any blow by the winners marks the battle as going on; a suitable kill further down takes the
    // mark back. If the last one killed is a structure, the earlier find stays, but `after`
    // remains true.
    if (entry.side === winner) after = true;
    if (s !== loser || was <= 0 || now > 0) return;
    const a = show.sides[winner][entry.a];
    const b = show.sides[loser][entry.b];
    if (!a || !b || !canEnd(b)) return;
    found = { i, a, b };
    after = false;
  });
  // Read once all events are applied: does a loser who is no structure still have health?
  const left = hp[loser].some((health, i) => health > 0 && !show.sides[loser][i]?.structure);
  const { kind } = show.story ?? {};
  const noted = kind === 'keep' || kind === 'field';
  // In a keep, a field or a boss story a surviving loser rules the ending out. Further blows by
  // the winners do so in a keep or a field only.
  return (left && (noted || kind === 'boss')) || (after && noted) ? null : found;
}

const onSpecialGround = ({ record }: BattleShow): boolean => Boolean(record?.place || record?.stage);

/**
 * A boss's kill counts as a launch for now; `finale` decides again by the move he is making. Mechs
 * and ghosts are never cut, and on special ground a fling becomes a launch.
 */
function kindOf(show: BattleShow, a: ShowFighter, b: ShowFighter): FinisherKind {
  if (a.brain) return 'launch';
  const cut = !b.mech && b.bodyKind !== 'ghost';
  const kind = finisherKind(CLASS_BY_ID[a.cls]?.weapon, a.kind, { shot: a.shooter !== null, mech: a.mech, cut });
  return kind === 'fling' && onSpecialGround(show) ? 'launch' : kind;
}

export function pickFin(show: BattleShow, res: BattleRecord): void {
  // Cleared first, because each return below means that this record has no staged ending.
  show.last.index = -1;
  show.last.killer = show.last.victim = null;
  if (!show.caps.fin) return;
  const last = lastKill(show, res);
  const at = last ? (res.timeline[last.i]?.t ?? 0) : 0;
  // No ending for a victim still pinned at the time of the blow, nor for a blow at or before a
  // start time `t0` other than zero.
  if (!last || last.b.pinnedUntil > at || (res.t0 && at <= res.t0)) return;
  show.last.index = last.i;
  show.last.killer = last.a;
  show.last.victim = last.b;
  show.last.kind = kindOf(show, last.a, last.b);
  if (show.last.kind !== 'split') return;
  show.last.materials = new CutawayMaterials(goreOf(last.b)[1]);
  show.last.rehearsal = warmCutaway(show.scene, last.b.body, show.last.materials, last.b.x, last.b.z);
}

function finalLook(a: ShowFighter | null): string {
  if (a?.shooter) return 'shot';
  if (a?.brain && MAGIC.has(a.brain.move)) return 'magic';
  return a?.kind ?? 'melee';
}

/** The last of the losers falls. */
export function finale(show: BattleShow, b: ShowFighter): void {
  const { killer: a } = show.last;
  drop(b);
  // Has to come before the next line, which clears `armClip`.
  if (b.armClip) show.mechs?.end(show, b);
  Object.assign(b, { thrown: null, nextThrow: null, dodging: null, dragged: null, armClip: null, down: false });
  b.lunge = b.recoil = b.frozenFor = b.ring = 0;
  show.last.endRehearsal();
  // Must be settled before `DeathFinale` is built, as it is given the kind.
  if (a?.brain?.move) show.last.kind = FLINGS.has(a.brain.move) && !onSpecialGround(show) ? 'fling' : 'launch';
  const [spray, inner] = goreOf(b);
  const services = {
    fx: show.fx,
    gore: spray,
    inner,
    sound: (cue: Parameters<BattleShow['sfx']>[0]) => show.sfx(cue, b),
    shake: show.shake,
    amb: () => show.amb(),
    keep: (x0: number, z0: number, x1: number, z1: number) => wallKeep(show, x0, z0, x1, z1, b.radius, b.groundY),
  };
  const look = {
    weapon: a && !a.brain ? CLASS_BY_ID[a.cls]?.weapon : undefined,
    side: b.deeds,
    mats: show.last.materials,
    fx: finalLook(a),
  };
  b.ending = new DeathFinale(show.last.kind, b.root, b.body, a, b.hitY, services, look);
  if (show.caps.slow) slowMo(show, 0.9);
  show.eye.lastFall = true;
  // A launch asks the camera for a distance of at least 25; other kinds set no minimum.
  shot(show, b, 0.55, 2.6, { min: b.ending.kind === 'launch' ? LAUNCH_DISTANCE : 0 });
  // Killed by a boss, the victim himself speaks; otherwise a hero of the killer's side does, and
  // without a known killer nobody.
  if (a?.brain) say(show, b, 'fall', 1, true);
  else if (a) say(show, anyHero(show, a.side), 'kill', 1, true);
}
