/*
 * Stages one meeting between two of the strongest fighters while the battle is undecided.
 * `pickDuel` searches the record for a fitting blow, `duelTime` says how long before it the show
 * should begin, and `playDuel` puts up cards, text, rings of light, a camera shot and slow motion.
 * They share `show.duel`, which is emptied when the duel is played.
 */
import { ring } from '../../art/combat/blows';
import { t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { firstName } from '../../core/tables/names';
import type { BattleRecord } from '../../core/types/battlerecord';
import { shot, slowMo } from './camera';
import { other, stands } from './fighters';
import { isBlow } from './lastblow';
import type { BattleShow } from './show';
import type { Duel, NameCard, ShowFighter } from './types';

/** Two of the strongest meet while the battle is still open, and everybody looks. */

const DUEL = { candidates: 3, after: 2, until: 0.8, ahead: 0.8, cards: 2.8 } as const;
const SPOTLIGHT = 0xffd23a;

function strongest(side: readonly ShowFighter[]): ReadonlySet<ShowFighter> {
  // Filtering makes a new array, so the sort below leaves the order of `show.sides` alone, on
  // which the record's indices rely.
  const named = side.filter(({ speaker, of }) => speaker && !of.name.startsWith('#'));
  const worth = ({ max, of }: ShowFighter): number => max * of.atk;
  return new Set(named.sort((a, b) => worth(b) - worth(a)).slice(0, DUEL.candidates));
}

const cardOf = ({ cls, of, side }: ShowFighter): NameCard => ({
  icon: CLASS_BY_ID[cls]?.icon ?? '⚔️',
  name: firstName(of.name),
  lv: of.level,
  side,
});

/** Two of the strongest, who meet while the battle is still open. */
export function pickDuel(show: BattleShow, { timeline, t0 = 0 }: BattleRecord): Duel | null {
  // For a battle joined at `t0` the blow must leave room for the lead-in, so that `duelTime` never
  // lies before `t0`.
  const from = Math.max(show.firstBlow + DUEL.after, t0 > 0 ? t0 + DUEL.ahead * show.speed : 0);
  const until = DUEL.until * (timeline.at(-1)?.t ?? 0);
  const able = [strongest(show.sides[0]), strongest(show.sides[1])] as const;
  for (const entry of timeline) {
    if (entry.t < from || entry.t > until || !isBlow(entry)) continue;
    const a = show.sides[entry.side][entry.a];
    const b = show.sides[other(entry.side)][entry.b];
    if (!a || !b || !able[entry.side].has(a) || !able[other(entry.side)].has(b)) continue;
    return { a, b, t: entry.t, ca: cardOf(a), cb: cardOf(b) };
  }
  return null;
}

/**
 * Infinity without a duel, so that no clock ever reaches it.
 */
export const duelTime = ({ duel, speed }: BattleShow): number =>
  duel ? duel.t - DUEL.ahead * speed : Number.POSITIVE_INFINITY;

export function playDuel(show: BattleShow): void {
  const { duel } = show;
  // Emptied before the checks: a duel that can't be shown now is dropped, not put off.
  show.duel = null;
  if (!duel || show.talk.hushed || !stands(duel.a) || !stands(duel.b)) return;
  const { a, b, ca, cb } = duel;
  show.duelShown = { cards: ca.side === 0 ? [ca, cb] : [cb, ca], left: DUEL.cards };
  show.fx.fadeText('wsay');
  const high = Math.max(a.groundY + a.hitY, b.groundY + b.hitY) + 2.4;
  show.text([(a.x + b.x) / 2, high, (a.z + b.z) / 2], t('war.epic.duel'), 'arena', 2.8, 0.4);
  // Light falls on the two, so that one finds them among those who fight beside them.
  for (const one of [a, b]) {
    // Positions are read when each ring starts, so the light follows the two if they move.
    for (const wait of [0, 0.5, 1]) show.after(wait, () => ring(show.fx, one.x, one.z, SPOTLIGHT, 1.6, 0.9));
  }
  // The lock keeps unlocked shots from taking the camera while this one runs.
  shot(show, a, 0.5, 2.6, { beside: b, lock: true });
  slowMo(show, 1.5);
}
