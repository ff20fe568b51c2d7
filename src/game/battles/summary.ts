/*
 * Turns two lists of fighters and a timeline into totals for each place, and those into the lines
 * of a report. The timeline is gone through twice: eachDamage fills what was dealt and healed,
 * then playThrough replays everybody's health and fills wounds, kills and the list of moves. Both
 * write into the same tables, which have a place for each listed fighter and none for a Colossus.
 * The best are picked last, because that reads the finished tables.
 */
import { firstName } from '../../core/tables/names';
import type { Fighter, TimelineEntry } from '../../core/types/battle';
import type { BattleSummary, EngineOfSiege, FighterLine, MoveLine } from '../../core/types/battlerecord';
import { other } from './battlefns';
import { addColossi, applyTimelineEvent, eachDamage, hurtsOwnSide } from './replay';

/** Counts what every fighter did in a recorded battle: who was its star, who hit hardest, and what the lords played. */

type Pair<T> = readonly [T, T];

interface Told {
  /** Whether the fighter at a place counts as a hero, by side. */
  readonly heroes: Pair<(i: number) => boolean>;
  /**
   * Handed on to the result unchanged; the fallen are not counted here.
   */
  readonly fell: Pair<number>;
  /** What was won or lost, and whether that is good news. */
  readonly gain?: string;
  readonly good: boolean;
  readonly engines?: readonly EngineOfSiege[];
}

interface Deeds {
  readonly dealt: number[];
  readonly healed: number[];
  readonly taken: number[];
  readonly kills: number[];
}

/** Wounds that a fighter bore count for this much of those he dealt. */
const TAKEN_SHARE = 0.3;

function add(sums: number[], i: number, amount: number): void {
  // A place past the end belongs to a Colossus and is ignored, so the tables never grow.
  if (i < sums.length) sums[i] = (sums[i] ?? 0) + amount;
}

/** Plays a lord's move or an engine's shot. */
function cardLine(hp: Pair<number[]>, entry: TimelineEntry, engines: readonly EngineOfSiege[]): MoveLine {
  const { side, mv = '', en, p = [] } = entry;
  const health = hp[hurtsOwnSide(entry) ? other(side) : side];
  // Must be read before the entry is applied, because the line reports the difference: 500 before
  // and 420 after give 80.
  const before = p.map((i) => health[i] ?? 0);
  applyTimelineEvent(hp, entry);
  let [changed, down] = [0, 0];
  p.forEach((i, k) => {
    const [was, now] = [before[k] ?? 0, health[i] ?? 0];
    changed += Math.abs(now - was);
    if (was > 0 && now <= 0) down++;
  });
  const v = Math.round(changed);
  if (en === undefined) return { side, id: mv, v, down };
  const lv = engines.find(([kind]) => kind === en)?.[1];
  return { side, en, v, down, ...(lv !== undefined && { lv }) };
}

/** Plays the battle through: wounds and kills go into the tables, moves into the list that comes back. */
function playThrough(
  lists: Pair<readonly Fighter[]>,
  timeline: readonly TimelineEntry[],
  deeds: Pair<Deeds>,
  engines: readonly EngineOfSiege[],
): MoveLine[] {
  // Colossi stand behind the listed fighters, so the health arrays can be longer than the tables
  // of deeds.
  const all = addColossi([[...lists[0]], [...lists[1]]], timeline);
  const hp = [all[0].map((one) => one.hp), all[1].map((one) => one.hp)] as const;
  const crews = [new Map<number, readonly number[]>(), new Map<number, readonly number[]>()] as const;
  const moves: MoveLine[] = [];
  for (const entry of timeline) {
    const { side, a, b, p, ko, mv, en, heal } = entry;
    // Later entries name a Colossus only by its place, so its pilots are remembered here to share
    // its wounds.
    if (ko === 1 && p) crews[side].set(b, p);
    if (mv !== undefined || en !== undefined) {
      // cardLine applies the entry itself; going on to the code below would apply it twice. Wounds
      // and kills by moves and engines therefore show in the move's line and in nobody's deeds.
      moves.push(cardLine(hp, entry, engines));
      continue;
    }
    const { s, was, now } = applyTimelineEvent(hp, entry);
    // Skipped only after the entry has been applied, or the health of later entries would be
    // wrong.
    if (ko || heal) continue;
    const struck = crews[s].get(b) ?? [b];
    for (const i of struck) add(deeds[s].taken, i, Math.max(0, was - now) / struck.length);
    // A kill can't be split like wounds: the first pilot of the crew gets it whole.
    if (was > 0 && now <= 0) add(deeds[side].kills, crews[side].get(a)?.[0] ?? a, 1);
  }
  return moves;
}

export function battleSummary(
  lists: Pair<readonly Fighter[]>,
  timeline: readonly TimelineEntry[],
  { heroes, fell, gain = '', good, engines = [] }: Told,
): BattleSummary {
  const nothing = (side: 0 | 1): Deeds => {
    const zeros = (): number[] => lists[side].map(() => 0);
    return { dealt: zeros(), healed: zeros(), taken: zeros(), kills: zeros() };
  };
  const deeds = [nothing(0), nothing(1)] as const;
  eachDamage(timeline, ({ side, heal }, i, amount) => add(heal ? deeds[side].healed : deeds[side].dealt, i, amount));
  const moves = playThrough(lists, timeline, deeds, engines);

  function line(side: 0 | 1, i: number, value: number): FighterLine {
    const { name = '', cls = '', level = 1 } = lists[side][i] ?? {};
    return { name: firstName(name), cls, lv: level, side, v: Math.round(value) };
  }
  /** The first hero with the most, of one side or both. */
  function best(sides: readonly (0 | 1)[], value: (side: 0 | 1, i: number) => number) {
    let found: { side: 0 | 1; i: number } | null = null;
    let most = 0;
    for (const side of sides) {
      lists[side].forEach((_, i) => {
        const amount = heroes[side](i) ? value(side, i) : 0;
        // Only a greater amount replaces the one found, so a tie goes to the earlier place, and
        // nobody is found when all have 0.
        if (amount > most) [most, found] = [amount, { side, i }];
      });
    }
    // The checker doesn't follow the assignment inside the callback and would take the variable
    // for null without this cast.
    return found as { side: 0 | 1; i: number } | null;
  }
  function top(of: keyof Deeds): FighterLine | null {
    const value = (side: 0 | 1, i: number): number => deeds[side][of][i] ?? 0;
    const found = best([0, 1], value);
    return found && line(found.side, found.i, value(found.side, found.i));
  }

  const [{ dealt, healed, taken, kills }] = deeds;
  // With 75 dealt, nothing healed and 30 taken this gives 75 + 0.3 * 30 = 84.
  const score = (_: 0 | 1, i: number): number => (dealt[i] ?? 0) + (healed[i] ?? 0) + TAKEN_SHARE * (taken[i] ?? 0);
  const star = best([0], score);
  const mvp = star && {
    ...line(0, star.i, score(0, star.i)),
    whole: lists[0][star.i]?.name ?? '',
    dmg: Math.round(dealt[star.i] ?? 0),
    kills: kills[star.i] ?? 0,
    heal: Math.round(healed[star.i] ?? 0),
  };
  const count = (side: 0 | 1): number => lists[side].filter((_, i) => heroes[side](i)).length;
  return {
    mvp,
    hit: top('dealt'),
    tank: top('taken'),
    heal: top('healed'),
    fell,
    heroes: [count(0), count(1)],
    moves,
    gain,
    good,
  };
}
