import type { FieldBattleInput, FieldBattleResult, FieldSide, Fighter } from '../../../src/core/types/battle';
import { addColossi, applyTimelineEvent } from '../../../src/game/battles/replay';
import { TACTIC_BEATS } from '../../../src/game/battles/resolve';
import { halfDown } from '../../../src/game/battles/tally';
import type { Absence } from '../../../src/game/online/pvp';
import type { Battle } from './battles';

/** The troops of a field battle, whose heroes they are, and the story that both sides hear of it. */

/** What one lord has sent: the places of his heroes in the list, and his name. */
export interface Share {
  readonly i: readonly number[];
  readonly n: string;
}

/** Heroes whom a lord has named and who won't be there, and why. */
export interface Absent {
  readonly account: number;
  readonly name: string;
  readonly out: readonly Absence[];
}

export interface Troop {
  readonly f: Fighter[];
  readonly absent: readonly Absent[];
  /** The same without their drums: foes that the server leads are measured by these. */
  readonly bare: readonly Fighter[];
  readonly own: ReadonlyMap<number, Share>;
  /** The best of some lords are among them, whom nobody has named. */
  readonly called?: true;
}

export interface Levy {
  readonly account: number;
  readonly name: string;
  readonly f: readonly Fighter[];
  readonly out: readonly Absence[];
  /** By how much his War Drum strengthens their attack; 1 without one. */
  readonly drum: number;
}

export function troopOf(levies: readonly Levy[]): Troop {
  const f: Fighter[] = [];
  const own = new Map<number, Share>();
  for (const { account, name, f: sent, drum } of levies) {
    if (sent.length) own.set(account, { i: sent.map((_, i) => f.length + i), n: name });
    f.push(...sent.map((one) => ({ ...one, atk: one.atk * drum, u: account })));
  }
  const absent = levies.flatMap(({ account, name, out }) => (out.length ? { account, name, out } : []));
  return { f, absent, bare: levies.flatMap((levy) => levy.f), own };
}

/** A line for one side, and the second of the battle at which it is told. */
export interface Moment {
  readonly t: number;
  readonly side: 0 | 1;
  readonly key: string;
  readonly args: Readonly<Record<string, string | number>>;
}

/** So many foes make a hero the talk of the field. */
const STAR = 5;

/** Who was the first to fell many. */
function starOf({ a, b }: FieldBattleInput, { timeline }: FieldBattleResult) {
  const sides = addColossi([a.f, b.f], timeline);
  const hp: [number[], number[]] = [sides[0].map((one) => one.hp), sides[1].map((one) => one.hp)];
  const felled = new Map<string, number>();
  for (const entry of timeline) {
    const { was, now } = applyTimelineEvent(hp, entry);
    if (entry.ko || entry.heal || was <= 0 || now > 0) continue;
    const key = `${entry.side}:${entry.a}`;
    const kills = (felled.get(key) ?? 0) + 1;
    felled.set(key, kills);
    if (kills === STAR)
      return { t: entry.t, side: entry.side, i: entry.a, name: sides[entry.side][entry.a]?.name ?? '?' };
  }
  return null;
}

const ownerOf = ({ own }: Troop, i: number): string => [...own.values()].find((share) => share.i.includes(i))?.n ?? '';

/** All that is told while the battle lasts. */
export function storyOf(
  input: FieldBattleInput,
  result: FieldBattleResult,
  troops: readonly [Troop, Troop],
  { id, kind, hill }: Pick<Battle, 'id' | 'kind' | 'hill'>,
): Moment[] {
  const { a, b } = input;
  const half = halfDown([a.f, b.f], result.timeline);
  const star = starOf(input, result);
  const nameOf = ({ name = '' }: FieldSide): string => name;
  const both = [0, 1] as const;
  return both
    .flatMap((side): Moment[] => {
      const [own, foe] = side ? [b, a] : [a, b];
      const at = (t: number, key: string, args: Moment['args'] = {}): Moment => ({
        t,
        side,
        key: `pvp.sys.${key}`,
        args,
      });
      const counter =
        TACTIC_BEATS[own.tac] === foe.tac ? 'counter' : TACTIC_BEATS[foe.tac] === own.tac ? 'countered' : '';
      const us = (of: 0 | 1): Moment['args'] => ({ us: Number(of === side) });
      return [
        at(0, kind === 'hill' ? 'hillStart' : 'start', {
          a: nameOf(a),
          b: nameOf(b),
          na: a.f.length,
          nb: b.f.length,
          hl: hill,
          fid: id,
        }),
        at(0, 'tactic', { ta: own.tac, tb: foe.tac }),
        ...(counter ? [at(0, counter)] : []),
        ...both.flatMap((of) => [
          ...(result.broke[of] ? [at(result.broke[of] ?? 0, 'broke', us(of))] : []),
          ...(half[of] === null ? [] : [at(half[of] ?? 0, 'half', us(of))]),
        ]),
        ...(star
          ? [
              at(star.t, 'star', {
                name: star.name,
                owner: ownerOf(troops[star.side], star.i) || nameOf(star.side ? b : a),
                n: STAR,
                hl: hill,
              }),
            ]
          : []),
      ];
    })
    .sort((one, other) => one.t - other.t);
}

/** The place of the fighter who has felled most on one side; -1 when nobody fell by it. */
export function bestOf(kills: readonly number[]): number {
  const most = Math.max(0, ...kills);
  return most > 0 ? kills.indexOf(most) : -1;
}
