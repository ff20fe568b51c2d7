/*
 * Checks the HTML that the world map builds for marches, rallies and scouts, and the answers
 * whether a scout would come too late or cost too much. The tests feed a stub window, whose clock
 * stands still at NOW, with variants of one march and one rally, and search the markup for words,
 * data-w actions and data-v ids. The player is lord 1 throughout, and city 7 is the usual goal.
 * Nothing is mocked beyond the window, so the expected words also depend on the translations and
 * on the real war rules.
 */
import { expect, test } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { PAIR_DAYS } from '../../game/online/war';
import type { WarMarch, WarRally, WarState } from '../../net/records/war';
import type { RaidEstimate } from '../../net/records/world';
import { armyRows, armySection, rallyLine, scoutDear, scoutLate, scoutsTo } from './parties';
import type { WorldMapWindow } from './window';

const NOW = 1_000_000;
const MINUTE = 60_000;

/**
 * Holds just what the row builders read. Without opts.place and with compose null they don't
 * return early with nothing. Each call makes a new opts object, so a test can assign a war to it
 * without touching the others.
 */
const map = (war: Partial<WarState>) =>
  ({
    compose: null,
    opts: {},
    now: () => NOW,
    cityOf: () => null,
    // The given war is spread last, so it replaces the empty marches.
    info: () => ({ me: 1, now: NOW, marches: [], ...war }),
  }) as unknown as WorldMapWindow;

/**
 * From lord 1 and on the road for nine minutes more; the tests spread over it what differs, but id
 * 5 and the 12 heroes mostly stay and turn up in the expected markup.
 */
const robbers: WarMarch = {
  id: 5,
  kind: 'car',
  state: 'out',
  from: 1,
  fromName: 'Ada',
  to: 0,
  toName: 'Bo',
  n: 12,
  depart: NOW,
  arrive: NOW + 9 * MINUTE,
  car: 4,
};

test('whoever is after a caravan stands among the parties, with the time of the meeting', () => {
  // The second march is that of lord 2 and isn't help for the player, so it gets no row.
  const [row, ...others] = armyRows(map({ marches: [robbers, { ...robbers, id: 6, from: 2 }] }));
  expect(row).toContain('12 heroes are on their way, there at');
  expect(others).toEqual([]);
});

test('whoever marches on his city stands first, and the squads of a rally are one', () => {
  const raid: WarMarch = { ...robbers, kind: 'rally', from: 2, fromName: 'Bo', via: 2, to: 1, rally: 9 };
  const mate = { ...raid, id: 6, from: 3, fromName: 'Cy' };
  // The two squads of rally 9 become one row under the first one's id, with 12 + 12 = 24 heroes.
  // Rally 10 arrives at NOW, and whatever is due by now is left out.
  const rows = armyRows(map({ marches: [robbers, raid, mate, { ...raid, id: 7, rally: 10, arrive: NOW }] }));
  expect(rows).toEqual([expect.stringMatching(/data-v="5".*Bo \+1 → you.*24 heroes/), expect.stringContaining('>Bo<')]);
  // The map shows them, too, until they turn round.
  expect(armyRows(map({ marches: [raid], shield: raid.arrive }))).toEqual([
    expect.stringContaining('turns back at your shield'),
  ]);
});

test('of a party on its way home he reads when it is there, and what it brings him', () => {
  // A returning party is timed by back, not by arrive. Of the 1000 gold the lord is shown 800, as
  // his heroes keep a fifth.
  const party: WarMarch = { ...robbers, kind: 'raid', to: 7, state: 'back', back: NOW + 9 * MINUTE, n: 6, gold: 1000 };
  expect(armyRows(map({ marches: [party] }))).toEqual([expect.stringMatching(/6 heroes home at \d.* · 9.*\+800</)]);
});

test('of a rally on its way he reads how many are his', () => {
  const squad: WarMarch = { ...robbers, kind: 'rally', to: 7, rally: 3, via: 2 };
  // The total of 36 comes from the rally record and his 12 from the march; the wording with both
  // is chosen because 36 is more than 12.
  const [row] = armyRows(map({ marches: [squad], rallies: [{ ...rally, state: 'out', heroes: 36 }] }));
  expect(row).toContain('36 heroes, 12 of them yours, there at');
});

/**
 * Stands above the table that calls it, because the rows of test.each are built while the module
 * loads, whereas test bodies run later and may use constants from further down.
 */
const scoutTo = (to: number) => ({ id: 1, to, toName: 'Cy', depart: NOW, arrive: NOW + 2 * MINUTE });

const rally: WarRally = {
  id: 3,
  state: 'gather',
  by: 2,
  byName: 'Bo',
  to: 7,
  toName: 'Cy',
  end: NOW + 30 * MINUTE,
  players: 2,
  ways: [5 * MINUTE, MINUTE, MINUTE],
};

test('until a rally sets out its leader can call it off, and the others leave it; then only before a shield', () => {
  // The march itself would arrive in 9 minutes, but a gathering row counts to the later of that
  // and the rally's end, hence the 30 minutes below.
  const squad: WarMarch = { ...robbers, kind: 'rally', state: 'gather', to: 7, rally: 3 };
  const row = (more: Partial<WarRally>) => armyRows(map({ marches: [squad], rallies: [{ ...rally, ...more }] }))[0];
  expect(row({})).toMatch(/Bo → .*data-w="recall" data-v="5">[^<]*Recall/);
  expect(row({ by: 1 })).toMatch(
    /sets out in 30\smin, then it can’t turn back.*data-w="callOff" data-v="5">[^<]*Call off/,
  );
  // Nor does he wait for allies who would come too late.
  const joins = (minutes: number) => row({ by: 1, joins: NOW + minutes * MINUTE });
  expect([joins(20), joins(-1)]).toEqual([
    expect.stringMatching(/allies can join until \d/),
    expect.stringContaining('nobody can join any more'),
  ]);
  // A shielded goal adds its warning to the status, yet the leader's own button must replace the
  // plain recall that comes with the warning.
  expect(row({ by: 1, shield: NOW + 400 * MINUTE })).toMatch(/shield.*data-w="callOff" data-v="5">[^<]*Call off/);
  const [gone] = armyRows(map({ marches: [{ ...squad, state: 'out', via: 1 }] }));
  expect(gone).not.toContain('data-w="recall"');
  expect(gone).toContain('can’t turn back');
  // There nothing is gained by haste.
  const [out] = armyRows(map({ marches: [{ ...squad, state: 'out', via: 1, shield: NOW + 400 * MINUTE }] }));
  expect(out).toContain('data-w="recall" data-v="5"');
  expect(out).not.toMatch(/data-w="hurry"|can’t turn back/);
});

test.each<[string, Partial<WarMarch>, number]>([
  ['his own raid', {}, 3],
  ['a rally that he leads', { rally: 3, via: 1 }, 3],
  ['a rally of somebody else', { rally: 3, via: 2 }, 0],
  ['a raid on the way home', { state: 'back', back: NOW + MINUTE }, 0],
  ['help for an ally', { kind: 'help' }, 0],
])('on the card of its goal the map’s own buttons choose the tactic of %s', (_, more, buttons) => {
  // A rally belongs to whoever's id is in via, so with via 1 the player leads it and with via 2 he
  // doesn't.
  const march: WarMarch = { ...robbers, kind: 'raid', to: 7, ...more };
  const html = armySection(map({ marches: [march] }), ({ to }) => to === 7);
  const [choice] = html.match(/data-w="tactic" data-v="[^"]*/g) ?? [];
  expect(html.match(/data-w="tactic"/g) ?? []).toHaveLength(buttons);
  // The key names the rally for a led rally (r3) and the march for a lone raid (m5).
  if (buttons) expect(choice).toContain(`"${more.rally ? 'r3' : 'm5'}|att|`);
  expect(html).not.toContain('data-act');
});

test.each<[string, tower: number, minutes: number, more: Partial<WarState>, line: string]>([
  ['a scout would be there in time', 2, 30, {}, 'war.tac.scout'],
  ['he would be too late', 2, 1, {}, 'war.tac.blind'],
  ['from his tower a scout sees no tactic', 1, 30, {}, 'war.tac.blind'],
  ['his scout is on his way there', 2, 30, { scouts: [scoutTo(7)] }, 'war.tac.scouted'],
  ['his only scout goes elsewhere', 2, 30, { scouts: [scoutTo(8)] }, 'war.tac.blind'],
])('above the tactics he reads whether he can still learn how they defend: %s', (_, tower, minutes, more, line) => {
  // The lookout stands in the realm; its level decides whether a scout could see the tactic at
  // all, before any travel time is compared.
  const home = { ...newCity(3), realm: newCity(4, 1) };
  Object.assign(home.realm.plots[1] ?? {}, { type: 'lookout', level: tower });
  const march: WarMarch = { ...robbers, kind: 'raid', to: 7, arrive: NOW + minutes * MINUTE };
  const read = (sc?: WarMarch['sc']): string => {
    const shown = map({ marches: [{ ...march, ...(sc && { sc }) }], ...more });
    // Both cities lie 60 apart on one line, a road that a scout covers in more than one minute and
    // less than 30.
    const [mine, city] = [280, 340].map((x) => ({ id: x, x, y: 340 }));
    Object.assign(shown, { mine, cityOf: () => city, terr: { map: new Map() } });
    Object.assign(shown.opts, { war: { home } });
    return armySection(shown, ({ to }) => to === 7);
  };
  expect(read()).toContain(`<small>${t(line)}</small>`);
  // Once he has seen it, the button that beats it says so.
  expect(read(['gates', NOW])).toMatch(/🔭 🔨 Break the gate.*Bar the gates.*as your scout saw/);
  // A report replaces the question whether a scout can still make it, so this holds for every row
  // of the table, even those that are blind without one.
  expect(read(['gates', NOW])).toContain(`<small>${t('war.tac.choose')}</small>`);
});

test('among the parties stands an ally’s rally as long as he can join it', () => {
  const joins = (more: Partial<WarRally>): boolean =>
    armySection(map({ rallies: [{ ...rally, ...more }] })).includes('data-w="join" data-v="3"');
  expect([joins({}), joins({ mine: true }), joins({ state: 'out' })]).toEqual([true, false, false]);
});

// The last text is made with an empty time and loses its last three characters, so that it matches
// whatever clock time the card shows.
test.each([
  ['that he can join', {}, 'data-w="join" data-v="3"'],
  ['whose goal will still be shielded', { no: 'shield' }, t('war.req.shield')],
  ['whose goal he has plundered too often', { no: 'pair' }, t('war.req.pair', { n: PAIR_DAYS })],
  ['that is full', { heroes: 60 }, t('war.req.full')],
  ['that has left without him', { state: 'out', arrive: NOW }, t('world.army.rallyOut', { at: '' }).slice(0, -3)],
])('the card of a goal tells of the rally %s', (_, more, told) => {
  const html = rallyLine(map({ rallies: [{ ...rally, ...more }] }), { to: 7 });
  expect(html).toContain(told);
  // The one row without changes is the one that may offer the button; each changed field must take
  // it away.
  expect(html.includes('data-w="join"')).toBe(Object.keys(more).length === 0);
});

test('on the card of his rally stand the moves that he has chosen for it, at the price of the city that pays', () => {
  const home = { ...newCity(3), realm: newCity(4) };
  home.realm.usual = 1000;
  // The hero's raid is the id of the march, 5, which ties the squad to the realm as the city that
  // pays.
  home.realm.heroes = [{ ...newHero(home.realm, 9, 'warrior'), raid: 5 }];
  const led: WarRally = { ...rally, by: 1, mine: true, moves: ['horn'], part: 'treasury' };
  const shown = map({ marches: [{ ...robbers, rally: 3 }], rallies: [led] });
  const read = (gold: number): string => {
    const outlook = () => ({ win: 2, gold, mul: 1 });
    Object.assign(shown.opts, { war: { home, info: shown.info, outlook } });
    return rallyLine(shown, { to: 7 });
  };
  // Of 9000 gold his part is 7200, more than the price of 5,000, so the tag closes right after the
  // price. Of 6000 it is 4800, and the warning follows.
  expect(read(9000)).toMatch(/War Horn · 🌍 New Realm: costs 💰\s5,000 if the moves play<.*choose its tactic/);
  expect(read(6000)).toMatch(/if the moves play · .*more than your part/);
});

test('on the way to a city, too, whoever is in a rally reads what he may expect of it', () => {
  const est = { win: 2, called: 1, helped: 5, gold: 220_000, mul: 0.3, hour: true, mates: 4 } as RaidEstimate;
  const out: WarRally = { ...rally, state: 'out', part: 'treasury', mine: true, heroes: 8 };
  // A default stands in for undefined but not for null, so null reaches the card as a failed
  // estimate, which reads differently from one that is still loading.
  const read = (more: Partial<WarRally> = {}, answer: RaidEstimate | null | undefined = est): string => {
    const shown = map({ marches: [{ ...robbers, rally: 3 }], rallies: [{ ...out, ...more }] });
    Object.assign(shown.opts, { war: { info: shown.info, outlook: () => answer } });
    return rallyLine(shown, { to: 7 });
  };
  expect(read()).toMatch(
    /all together: high · .*: even · .* is helped by 5 allied heroes · .*~180K gold for you .*Raid Hour \+50%/,
  );
  expect(read({}, null)).toContain(t('war.est.err'));
  // Before a shield they turn back.
  expect(read({ shield: 1 })).toBe('');
});

// The rally sets out and the raid strikes 60 seconds after NOW; the scout needs 50 or 70. A
// gathering squad is measured by its rally's end, not by its own arrival. Marches before a shield
// and help for an ally strike nobody, so no scout is too late for them.
test.each<[string, Partial<WarMarch>, number, string]>([
  ['before his rally sets out', { state: 'gather', rally: 3 }, 50_000, ''],
  ['after it has set out', { state: 'gather', rally: 3 }, 70_000, 'scout.lateRally'],
  ['before his raid', { state: 'out', arrive: NOW + 60_000 }, 50_000, ''],
  ['after his raid', { state: 'out', arrive: NOW + 60_000 }, 70_000, 'scout.lateRaid'],
  ['where a shield turns his raid back', { state: 'out', arrive: NOW + 60_000, shield: NOW + 90_000 }, 70_000, ''],
  ['where others of his stand by the city', { state: 'out', kind: 'help', arrive: NOW }, 70_000, ''],
])('before he pays for a scout a lord reads whether that one is too late: there %s', (_, march, way, late) => {
  const marches = [{ ...robbers, to: 7, ...march } as WarMarch];
  const shown = map({ marches, rallies: [{ ...rally, end: NOW + 60_000 }] });
  expect(scoutLate(shown, 7, NOW + way)).toBe(late && t(late));
});

test('of a scout who costs more than his part of the rally can be he reads that before he sends him', () => {
  const squad = { ...robbers, to: 7, rally: 3 };
  const dear = (more: Partial<WarRally>): boolean => {
    const shown = map({ marches: [squad], rallies: [{ ...rally, mine: true, part: 'treasury', ...more }] });
    // Of 100K his heroes keep a fifth.
    Object.assign(shown.opts, { war: { outlook: () => ({ win: 2, gold: 60_000, span: [40_000, 100_000], mul: 1 }) } });
    return scoutDear(shown, 7, 90_000);
  };
  // Without a treasury part the price isn't held against the loot, and without a squad of his
  // there is no estimate to compare.
  expect([dear({}), dear({ part: 'storehouse' }), dear({ mine: false })]).toEqual([true, false, false]);
});

test('a scout on his way is among the parties, with his arrival', () => {
  const scouts = [{ id: 1, to: 7, toName: 'Pavel', depart: NOW, arrive: NOW + 60_000 }];
  // The row carries the id of the goal city, 7, rather than that of the scout, 1.
  expect(armySection(map({ scouts }))).toMatch(/data-v="7".*Pavel.*there at/);
  // Without a matching scout there is no empty frame either, but an empty string.
  expect([scoutsTo(map({ scouts }), 7) !== '', scoutsTo(map({ scouts }), 8)]).toEqual([true, '']);
});
