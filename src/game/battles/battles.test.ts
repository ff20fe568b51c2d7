/*
 * Checks both kinds of battle by what they leave behind: the health tables, the tallies of wounds
 * and kills, and the timeline. Small line-ups are built with set numbers, fought with a fixed
 * seed, and the outcome is compared either with a second fight or with the timeline played over
 * the starting health. Since fighters are known only by their place in a list, the expected
 * indices depend on the order in which each line-up is put together.
 */
import { describe, expect, it } from 'vitest';
import { mulberry32 } from '../../core/rand';
import type { FieldBattleInput, FieldFighter, Fighter, TimelineEntry } from '../../core/types/battle';
import { addColossi, applyTimelineEvent, eachDamage } from './replay';
import { fieldBattle, resolveField } from './resolve';
import { type BattleMove, type EngineEffect, twoTeamBattle } from './twoteam';

const fighter = (cls: string, more: Partial<FieldFighter> = {}): FieldFighter => ({
  name: cls,
  cls,
  level: 10,
  hp: 600,
  atk: 60,
  cd: 1,
  ...more,
});
const many = (n: number, cls: string, more: Partial<FieldFighter> = {}): FieldFighter[] =>
  Array.from({ length: n }, () => fighter(cls, more));

/** Plays the timeline over the starting health, as the viewers do. */
function replay(a: Fighter[], b: Fighter[], timeline: TimelineEntry[]): [number[], number[]] {
  // The Colossi need their slots before the health is read, because later entries point at them by
  // index. They start at 0 and get health from their merge entry.
  const [ours, theirs] = addColossi([a, b], timeline);
  const tables: [number[], number[]] = [ours.map(({ hp }) => hp), theirs.map(({ hp }) => hp)];
  for (const entry of timeline) applyTimelineEvent(tables, entry);
  return tables;
}

describe('a battle in the open field', () => {
  // The pilots come first, so they hold places 0 to 5. Five of them merge and the sixth fights on
  // alone. With the ten of the army the side counts 16, so the Colossus takes index 16.
  const pilots = many(6, 'warrior', { ko: 1, mk: 2, hp: 2000 });
  const army = [...many(4, 'warrior'), ...many(3, 'ranger'), fighter('mage'), fighter('priest'), fighter('bard')];
  const input = (more: Partial<FieldBattleInput> = {}): FieldBattleInput => ({
    v: 4,
    seed: 77,
    a: { f: [...pilots, ...army], tac: 'charge', focus: 'weak' },
    b: { f: [...army, ...army, fighter('shaman')], tac: 'wall', focus: 'hold' },
    ...more,
  });

  it('goes the same way each time, leaves its input alone, and can be replayed from its timeline', () => {
    const setup = input();
    // A deep copy, so that a change inside a single fighter would show as well as a change to the
    // lists.
    const before = structuredClone(setup);
    const battle = resolveField(setup);
    expect(resolveField(input())).toEqual(battle);
    expect(setup).toEqual(before);

    const [ours, theirs] = replay(setup.a.f, setup.b.f, battle.timeline);
    // Standing Colossi give their health back only after the last entry.
    const merged = battle.timeline.filter(({ ko }) => ko === 1);
    // A Colossus that broke has an entry that hands health back to its pilots, so all places can
    // be compared. If it still stands, the replay leaves pilots 0 to 4 at zero and the comparison
    // starts at 5. The upper bound of the slice drops the Colossus' own slot, which the result
    // does not have.
    const broken = battle.timeline.filter(({ ko }) => ko === 2);
    expect(merged).toHaveLength(1);
    expect(merged[0]).toMatchObject({ t: 4, p: [0, 1, 2, 3, 4], b: setup.a.f.length });
    expect(theirs).toEqual(battle.hp[1]);
    const from = broken.length ? 0 : 5;
    expect(ours.slice(from, setup.a.f.length)).toEqual(battle.hp[0].slice(from));
  });

  it('credits every wound to somebody', () => {
    const { hp, dealt, kills } = resolveField(input({ a: { f: army, tac: 'flank' } }));
    // Health missing at the end, summed over one side. Wounds that were healed in between don't
    // show here, which is why the tally of dealt damage may be larger but not smaller.
    const lost = (side: 0 | 1, list: readonly FieldFighter[]) =>
      list.reduce((sum, { hp: full }, i) => sum + full - (hp[side][i] ?? 0), 0);
    const sum = (list: readonly number[]) => list.reduce((all, n) => all + n, 0);
    // Healers gave back some of it.
    expect(sum(dealt[0])).toBeGreaterThanOrEqual(lost(1, [...army, ...army, fighter('shaman')]));
    expect(sum(kills[0])).toBe(hp[1].filter((left) => left <= 0).length);
  });

  it('keeps those behind the gate out of reach until it falls, and ends with the stone', () => {
    // Places matter below: the gate is 0, the stone 1, and the held-back warriors 2 to 4.
    const gate = fighter('warrior', { st: 1, atk: 0, hp: 1500 });
    const stone = fighter('mage', { st: 2, atk: 0, hp: 400 });
    const held = many(3, 'warrior', { bh: 1, hp: 5000 });
    const keep = { f: [gate, stone, ...held], tac: 'wall' };
    const storm = { f: many(8, 'warrior', { atk: 200 }), tac: 'charge', focus: 'stone' };
    const { timeline, hp, broke, won } = fieldBattle(mulberry32(5), storm, keep, 150, 2);
    const blows = timeline.filter(({ side }) => side === 0);
    // Finds the blow that fells the gate: the first at which the damage sent to index 0 adds up to
    // its 1500 health. The last blow may overshoot, hence the comparison with at least 1500.
    const gateFell = blows.findIndex((_, i) => {
      const dealt = blows.slice(0, i + 1).reduce((sum, { b, dmg }) => sum + (b === 0 ? dmg : 0), 0);
      return dealt >= 1500;
    });
    expect(blows.slice(0, gateFell).every(({ b }) => b === 0)).toBe(true);
    // The front counts as broken at the moment the gate falls, even though the held-back warriors
    // step into it right then.
    expect(broke[1]).toBe(blows[gateFell]?.t);
    // Structures get no turn, so neither index 0 nor index 1 may ever appear as an actor of the
    // defending side.
    expect(timeline.some(({ side, a }) => side === 1 && a < 2)).toBe(false);
    expect(hp[1][1]).toBe(0);
    // The defenders stand almost unharmed: the stone decides the end of the battle, not its winner.
    expect(won).toBe(true);
    expect(blows.at(-1)?.b).toBe(1);
  });

  it('ignores focus, gate and structures under the first rules', () => {
    const a = { f: many(3, 'ranger'), tac: 'charge' };
    const plain = { f: many(3, 'warrior'), tac: 'wall' };
    const marked = { f: many(3, 'warrior', { st: 1, bh: 1 }), tac: 'wall', focus: 'hold' };
    // No version is passed, so the first rules apply. Equal results also prove that the marks use
    // up no random numbers: one more draw would shift every later roll.
    const first = fieldBattle(mulberry32(9), a, plain);
    expect(fieldBattle(mulberry32(9), { ...a, focus: 'strong' }, marked)).toEqual(first);
  });
});

describe('two teams without rows', () => {
  // The five pilots sit at places 4 to 8 behind three warriors and a priest, so their Colossus
  // gets index 9.
  const ours = [...many(3, 'warrior'), fighter('priest'), ...many(5, 'ranger', { ko: 1, mk: 1 })];
  const theirs = [...many(8, 'warrior', { atk: 80 }), fighter('mage', { atk: 300 })];
  const moves: BattleMove[] = [
    { s: 0, id: 'catapult' },
    { s: 0, id: 'banner' },
    { s: 1, id: 'laststand' },
    { s: 1, id: 'shieldwall' },
  ];
  const engines: EngineEffect[] = [
    { k: 'cat', fx: 'hurt', at: [0, 1], v: 0.5 },
    { k: 'ram', fx: 'breach', v: 0.2, dur: 15 },
  ];

  it('plays engines and opening moves before the first blow, and each move once', () => {
    const { timeline, hp } = twoTeamBattle(mulberry32(3), ours, theirs, 90, moves, engines);
    // Engines come before moves. The banner waits for half health and the last stand for a fallen
    // fighter, so neither belongs to the opening. The first engine takes half of 600 health, hence
    // 300 from each target.
    expect(timeline.slice(0, 4).map(({ en, mv }) => en ?? mv)).toEqual(['cat', 'ram', 'catapult', 'shieldwall']);
    expect(timeline[0]).toMatchObject({ p: [0, 1], h: [300, 300] });
    // The mage hits hardest of all.
    expect(timeline[2]?.p?.[0]).toBe(8);
    // Entries without a move turn into an empty list and vanish, so only the names of moves are
    // compared for duplicates.
    const played = timeline.flatMap(({ mv }) => mv ?? []);
    expect(new Set(played).size).toBe(played.length);
    expect(replay(ours, theirs, timeline)[1]).toEqual(hp[1]);
  });

  it.each<[what: string, moves: BattleMove[], engines: EngineEffect[], side: 0 | 1, factor: number]>([
    ['a war horn', [{ s: 0, id: 'horn' }], [], 0, 1.15],
    ['a last stand', [{ s: 1, id: 'laststand' }], [], 1, 1.2],
    ['a wall of shields', [{ s: 1, id: 'shieldwall' }], [], 0, 0.8],
    ['a ram', [], [{ k: 'ram', fx: 'breach', v: 0.3, dur: 15 }], 0, 1.3],
    ['a siege tower', [], [{ k: 'tower', fx: 'cover', v: 0.3, dur: 15 }], 1, 0.7],
  ])('%s changes what the other side loses', (_what, moves, engines, side, factor) => {
    // On each side somebody falls at the first blow, and somebody stands to the end.
    const team = [fighter('warrior', { hp: 1, atk: 0.001, cd: 1000 }), fighter('warrior', { hp: 1e9, atk: 1e5 })];
    const fight = (own: BattleMove[] = [], siege: EngineEffect[] = []) => {
      // The fight stops at 14, before an effect that lasts 15 can run out, so the last blow is
      // still under it.
      const { timeline, hp } = twoTeamBattle(mulberry32(4), team, team, 14, own, siege);
      const blows = timeline.filter((entry) => entry.side === side && entry.a === 1 && entry.dmg > 0);
      // Only the second fighter of the other side is measured, since the first, with 1 health, is
      // lost either way.
      return { last: blows.at(-1)?.dmg ?? 0, lost: 1e9 - (hp[side === 0 ? 1 : 0][1] ?? 0) };
    };
    // Both fights use the same seed, so the rolls match and the ratio of the last blows is the
    // effect alone, such as 0.8 for the wall of shields. The huge attack keeps rounding out of the
    // third decimal.
    const [plain, changed] = [fight(), fight(moves, engines)];
    expect(changed.last / plain.last).toBeCloseTo(factor, 3);
    expect(changed.lost > plain.lost).toBe(factor > 1);
  });

  it('lets only those strike double whose class is known for it', () => {
    const crits = (cls: string): number =>
      twoTeamBattle(mulberry32(6), many(5, cls), many(1, 'warrior', { hp: 1e9, atk: 0.001 })).timeline.filter(
        ({ crit }) => crit,
      ).length;
    expect(['warrior', 'mage', 'golem'].map(crits)).toEqual([0, 0, 0]);
    expect(crits('rogue')).toBeGreaterThan(50);
  });

  it('judges an undecided fight by the health that is left, for the first side when it is equal', () => {
    const rocks = many(2, 'warrior', { hp: 1e9, atk: 0.001 });
    const archers = many(2, 'ranger', { hp: 1e9 });
    expect(twoTeamBattle(mulberry32(1), rocks, archers, 20).won).toBe(false);
    // With no time to fight, both sides keep all their health, and the tie goes to the first.
    expect(twoTeamBattle(mulberry32(1), rocks, rocks, 0).won).toBe(true);
  });

  it('lets a healer strike while nobody near him is badly hurt', () => {
    // The warrior lacks 30 of 100, so the first act heals exactly that much. Afterwards the
    // priest's own 90 of 100 is not reason enough to heal again, and he strikes.
    const team = [fighter('priest', { hp: 90, max: 100 }), fighter('warrior', { hp: 70, max: 100, atk: 0.001 })];
    const dummy = [fighter('warrior', { hp: 1e9, atk: 0.001, cd: 1000 })];
    const acts = twoTeamBattle(mulberry32(2), team, dummy, 20).timeline.filter(({ side, a }) => side === 0 && a === 0);
    expect(acts[0]).toMatchObject({ heal: 1, b: 1, dmg: 30 });
    expect(acts[1]?.heal).toBeUndefined();
  });

  it("shares a Colossus' deeds among its pilots", () => {
    const { timeline } = twoTeamBattle(mulberry32(8), ours, many(2, 'warrior', { hp: 1e5 }));
    const giant = ours.length;
    const [blow] = timeline.filter(({ side, a, ko }) => side === 0 && a === giant && !ko);
    const shares: [number, number][] = [];
    // The visitor is handed the timeline's own entry, so comparing by identity picks out the
    // shares of this one blow. They must add up to its damage without a rounding loss.
    eachDamage(timeline, (entry, who, amount) => {
      if (entry === blow) shares.push([who, amount]);
    });
    expect(shares.map(([who]) => who)).toEqual([4, 5, 6, 7, 8]);
    expect(shares.reduce((sum, [, amount]) => sum + amount, 0)).toBe(blow?.dmg);
  });
});
