/*
 * Fights one real raid through the game's own command and checks what each lord reads of it. The
 * helper `raid` sets up a city and twelve raiders whose attack decides who wins, and its battle is
 * then turned into a record by `fightFromReport` or `raidDefenceLog`. Later tests borrow only the
 * fighters and timeline of such a battle and lay a hand-made report around them, so each text can
 * be checked alone. The expected strings are English, and several figures rest on the constants of
 * the war rules.
 */
import { expect, it } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Fighter } from '../../core/types/battle';
import type { BattleRecord } from '../../core/types/battlerecord';
import { addColossi, applyTimelineEvent } from '../../game/battles/replay';
import type { RaidBattle } from '../../game/defence/raiddefence';
import { lordsLoot } from '../../game/online/war';
import { dispatchCommand } from '../../game/orders/commands';
import type { WarReport } from '../../net/records/reports';
import { fightFromReport, raidDefenceLog } from './fights';
import { warReportsHtml } from './reports';

/**
 * The ampersand shows whether a text was escaped: a title must hold this name as it stands, while
 * the markup of a result must not.
 */
const ATTACKER = 'Ada & Söhne';

/** A raid by night on a city with four heroes. */
function raid(atk: number): RaidBattle {
  const city = newCity(3);
  city.treasury = 1e6;
  for (let i = 0; i < 4; i++) city.heroes.push(newHero(city, 30, 'warrior'));
  // The raiders differ only in name and heroId. `atk` is the one lever of the tests: 1e5 lets them
  // win, 1 lets them lose.
  const raiders: Fighter[] = Array.from({ length: 12 }, (_, i) => ({
    name: `Raider ${i}`,
    cls: 'warrior',
    level: 40,
    hp: 2000,
    atk,
    cd: 1,
    heroId: 900 + i,
  }));
  // These go by position, so one more in the middle would shift all that follow. The first test
  // finds 'night', 'gates' and ['cat', 2] again in the attacker's siege.
  const args = [
    ATTACKER,
    'treasury',
    raiders,
    7,
    '',
    [],
    0,
    0,
    0,
    'night',
    'gates',
    1,
    ['catapult'],
    [],
    [],
    [['cat', 2]],
  ];
  return dispatchCommand(city, 0, '_raidHit', args) as RaidBattle;
}

/** Who stands at the end, ours first. */
function standing({ ours, theirs, timeline }: BattleRecord): [number, number] {
  // The lists are copied so that the record keeps its own arrays. The hit points are read only
  // after this step, as the blows of the timeline count places in the completed sides.
  const sides = addColossi([[...ours], [...theirs]], timeline);
  const hp: [number[], number[]] = [sides[0].map((one) => one.hp), sides[1].map((one) => one.hp)];
  // Each event changes `hp` in place, so the order of the timeline has to be kept.
  for (const entry of timeline) applyTimelineEvent(hp, entry);
  return [hp[0].filter((left) => left > 0).length, hp[1].filter((left) => left > 0).length];
}

// The first column only fills the name of the test; the body works with the attack alone.
it.each([
  ['won', 1e5],
  ['lost', 1],
])('both lords see a raid that the attacker %s from their own side', (_outcome, atk) => {
  const battle = raid(atk);
  const { won, loot } = battle;
  // The counts of the dead must come after the spread: the battle holds lists under the same
  // names, and a report wants numbers.
  const report: WarReport = {
    id: 1,
    time: 0,
    seen: false,
    side: 'att',
    foe: 'Bora',
    attName: ATTACKER,
    defName: 'Bora',
    ...battle,
    deadAtt: battle.deadAtt.length,
    deadDef: battle.deadDef.length,
  };
  const attacker = fightFromReport(report);
  const defender = raidDefenceLog(battle, ATTACKER, 'Bora', 'treasury', 0);

  // `won` in a battle means that the attackers won, so the defender's record has to say the
  // opposite.
  expect([attacker.won, defender.won]).toEqual([won, !won]);
  expect(attacker.ours).toEqual(battle.att);
  const guarded = (list: readonly Fighter[]) => list.filter(({ name }) => /^Guard \d+$/.test(name)).length;
  // The lord whose city it was may speak another language: his guards get their names from whoever reads of them.
  expect([guarded(battle.def), guarded(defender.ours), guarded(attacker.theirs)]).toEqual([0, 5, 5]);
  expect(defender.ours).toHaveLength(battle.def.length);
  // Both replays must end alike, seen from opposite sides: if the attacker's ends with [3, 0], the
  // defender's ends with [0, 3].
  expect(standing(defender)).toEqual(standing(attacker).reverse());
  expect(standing(attacker)[0] > 0).toBe(won);

  // What the 3D show needs beside the blows.
  expect(attacker).toMatchObject({ lair: 10, siege: { tac: 'night', dtac: 'gates', eng: [['cat', 2]] } });
  // The attacker is shown what `lordsLoot` makes of the gold, the defender the whole sum that he
  // has lost.
  expect(attacker.epic).toMatchObject({ kind: 'raid', names: [ATTACKER, 'Bora'], att: 0, gold: lordsLoot(loot.gold) });
  const sum = { fell: [battle.deadDef.length, battle.deadAtt.length], good: !won };
  expect(defender.epic).toMatchObject({ kind: 'raid', names: ['Bora', ATTACKER], att: 1, gold: loot.gold, sum });
  // A title is a text; only the result is markup.
  expect(defender.title).toContain(ATTACKER);
  // Escaped, the name reads "&amp; S…", which doesn't contain this string; a raw name would.
  expect(defender.result).not.toContain('& S');
});

it('what makes a raid worth more stands beside the loot, and not among his defenders', () => {
  const battle = raid(1e5);
  // An hour of 1.5 is told as +50%. Both reasons are set by hand, so the test doesn't hang on what
  // the battle itself found.
  const why = battle.why && { ...battle.why, hour: 1.5, rich: true };
  const { result = '' } = raidDefenceLog({ ...battle, ...(why && { why }) }, ATTACKER, 'Bora', 'treasury', 0);
  expect(result).toMatch(/gold lost \(Raid Hour \+50% · rich target \+25%\)/);
  // Exactly one match proves that the reason isn't told a second time in the breakdown of the
  // defence.
  expect(result.match(/Raid Hour/g)).toHaveLength(1);
});

it('a lord reads what his moves have cost, which tactic would have been better, and when the fallen are back', () => {
  // 'Ece' is a hero's name and not a guard's, which is what brings the note "(back soon)" into the
  // text.
  const battle = { ...raid(1), deadDef: ['Ece'], fee: 5000 };
  // A move counts as played once the timeline has it. Side 1 are the defenders, and the blow does
  // no damage, so nothing else about the fight changes.
  const timeline = [
    { t: 0, side: 1, a: 0, b: 0, dmg: 0, crit: false, mv: 'wallbows', p: [], h: [] },
    ...battle.timeline,
  ];
  // An edge of 0 is a draw. The defender is then told what beats the attacker's 'night', not what
  // beats his own 'oil'.
  const why = battle.why && { ...battle.why, tac: ['night', 'oil'] as const, edge: 0 };
  const held = raidDefenceLog({ ...battle, timeline, why } as RaidBattle, ATTACKER, 'Bora', 'treasury', 0);
  expect(held.title).toMatch(/attacked your/);
  expect(held.epic?.sum?.gain).toMatch(/fame.*Wall Archers −5,000/);
  // The pattern also fixes the order: the fee with the outcome, then the tactics, and the fallen
  // last.
  expect(held.result).toMatch(
    /Wall Archers −5,000.*neither prevailed · Bar the gates would have beaten Night raid: \+15%.*Ece \(back soon\)/,
  );
});

// Each row gives the attack, the side of the reader, what is added to the report, and the note
// expected beside his moves.
it.each([
  ['nothing, and he held', 1, 'def', { free: true }, '(free: you’d have held anyway)'],
  ['nothing, and he was beaten', 1e5, 'def', { free: true }, '(free: you were beaten anyway)'],
  ['less, as one wasn’t played', 1, 'def', {}, '(1 not needed, and not paid for)'],
  ['less in his attack', 1e5, 'att', { unplayed: 2 }, '(2 not needed, and not paid for)'],
  ['an ally whom he stood by', 1, 'help', { free: true }, ''],
] as const)('beside his moves a lord reads what they have cost: %s', (_, atk, side, more, note) => {
  const battle = raid(atk);
  // The first list belongs to the attackers, the second to the defenders. 'prayer' is readied but
  // not played, hence "1 not needed" for the defender.
  const why = battle.why && { ...battle.why, mv: [['catapult'], ['prayer']] as [string[], string[]] };
  const names = { foe: 'Bora', attName: ATTACKER, defName: 'Bora' };
  const counts = { deadAtt: battle.deadAtt.length, deadDef: battle.deadDef.length };
  const told = { ...battle, ...counts, ...names, ...more, ...(why && { why }), id: 1, time: 0, seen: false, side };
  const { result = '' } = fightFromReport(told);
  // Looks for the first bracket between "Moves:" and the crossed swords, thus only among the
  // reader's own moves. No bracket counts as an empty note.
  expect(/Moves: [^⚔]*(\([^)]*\))/.exec(result)?.[1] ?? '').toBe(note);
});

it('after a rally its lords read which of the losses were theirs', () => {
  const { att, def, timeline } = raid(1);
  const common = {
    id: 1,
    time: 0,
    seen: false,
    side: 'att' as const,
    att,
    def,
    timeline,
    foe: 'Bora',
    defName: 'Bora',
  };
  // An ally's hero is called like his.
  const fell = { attDead: ['Kaya', 'Ece', 'Kaya'], ownDead: ['Kaya'], own: [0, 1] };
  const { epic, result } = fightFromReport({ ...common, ...fell, attName: `${ATTACKER} +1` });
  // Three fell in the whole rally; of his own two heroes it was one.
  expect(epic?.sum).toMatchObject({ fell: [3, 0], own: [1, 2] });
  // One Kaya is struck off as his, so the allies keep Ece and the other Kaya.
  expect(result).toMatch(/hours\): Kaya<.*allies’ fallen: Ece, Kaya</);
  // Whoever owns all places of the party has no allies to be told apart from, and `own` must be
  // missing from the sum.
  const alone = fightFromReport({ ...common, ...fell, own: [...att.keys()], attName: ATTACKER });
  expect(alone.epic?.sum).not.toHaveProperty('own');
});

it.each([
  ['carries its part', false, /\+800 .*200/],
  ['is left to carry any of it', true, /\+1,000 (?!.*200)/],
])('of a raid’s loot a lord reads what comes to him when somebody, or nobody, %s', (_, noneLeft, says) => {
  const { att, def, timeline } = raid(1e5);
  const common = { id: 1, time: 0, seen: false, side: 'att' as const, won: true, att, def, timeline, noneLeft };
  const loot = { gold: 1000, goods: {}, mats: {} };
  // Of 700 gold 560 arrive when a part is left behind, and all 700 when `noneLeft` is set. The
  // 1,000 of the loot become 800 in the same way.
  const who = ['Ece', 'Can'].map((name) => ({ name, dmg: 1, gold: 700, ...(noneLeft && { noneLeft }) }));
  const told = { ...common, foe: 'Bora', attName: ATTACKER, defName: 'Bora', loot, who };
  const { epic, result } = fightFromReport(told);
  expect(epic).toMatchObject({ gold: noneLeft ? 1000 : 800 });
  expect(result).toContain(noneLeft ? 'Can\u00a0(+700)' : 'Can\u00a0(+560)');
  // The second pattern forbids a 200 anywhere after the sum, since nothing was held back.
  expect(result).toMatch(says);
});

it('a robber reads what comes home to him, and whom a boss has plundered what his moves have cost', () => {
  const { att, def, timeline } = raid(1e5);
  const common = { id: 1, time: 0, seen: false, won: true, att, def, foe: 'Bora', attName: ATTACKER, defName: 'Bora' };
  const took = { gold: 1000, goods: {} };
  const cv = { from: 'Bora', to: 'Can', esc: [], gold: 3000, goods: {}, took };
  const robbery = (side: 'att' | 'def') => fightFromReport({ ...common, side, car: 1, cv }).result;
  // The same 1,000 are read in two ways: the robber sees the 800 that reach him, the owner of the
  // caravan his whole loss.
  expect([robbery('att'), robbery('def')]).toEqual([/💰 800</, /💰 1,000</].map((gold) => expect.stringMatching(gold)));
  const moves = [
    { t: 0, side: 1 as const, a: 0, b: 0, dmg: 0, crit: false, mv: 'wallbows', p: [], h: [] },
    ...timeline,
  ];
  const loot = { ...took, mats: {} };
  const boss = fightFromReport({ ...common, side: 'def', boss: 1, loot, fee: 5000, timeline: moves });
  for (const text of [boss.result, boss.epic?.sum?.gain]) expect(text).toMatch(/1,000 gold lost.*Wall Archers −5,000/);
});

it('a boss that has turned back at his shield hasn’t attacked his city', () => {
  // This report has neither fighters nor a timeline, so it also shows that the defaults carry a
  // fight that never took place. The name comes from the number of the boss, as `foe` is empty.
  const report = { id: 1, time: 0, seen: false, side: 'def' as const, won: false, bounced: true, foe: '', boss: 3 };
  const { title, result } = fightFromReport({ ...report, attName: '', defName: 'Ada' });
  expect(title).toContain('World Eater came for your Treasury');
  expect(result).toMatch(/Your shield turned World Eater away/);
  expect(result).not.toMatch(/drove|fame/);
  expect(warReportsHtml({ list: [report] }, 0, true)).toContain('Shielded');
});

it('a nest is watched in a den that fits its stars, and plunder is more than gold', () => {
  const { att, def, timeline } = raid(1e5);
  const common = { id: 1, time: 0, seen: false, side: 'att' as const, won: true, att, def, timeline };
  // Three stars give lair 2 and the third guard, because both count from 0.
  const nest = fightFromReport({ ...common, foe: 'Den', attName: ATTACKER, defName: 'Den', nest: 9, star: 3 });
  expect(nest).toMatchObject({ lair: 2, show: true, watch: expect.stringContaining('Den') });
  // The server sends both as a beast; each is fought in its own body.
  const beast = def.slice(0, 1).map((one) => ({ ...one, mon: 'wb' }));
  const boss = fightFromReport({ ...common, def: beast, foe: '', attName: ATTACKER, defName: '', boss: 1 });
  expect([nest.theirs[0]?.mon, boss.theirs[0]?.mon]).toEqual(['ogrechief', 'golem']);
  const loot = { gold: 5, goods: {}, mats: { pearl: 2 } };
  // The pearls must turn up in the result and in the gain of the epic, which are put together
  // separately.
  const { epic, result } = fightFromReport({ ...common, foe: 'Bora', attName: ATTACKER, defName: 'Bora', loot });
  expect(result).toContain('🦪 2');
  expect(epic?.sum?.gain).toContain('🦪 2');
});
