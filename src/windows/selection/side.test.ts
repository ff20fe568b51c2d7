/*
 * Renders the selection's bars and panels to strings for small cities built in memory, and checks
 * which texts and buttons come out. A test changes the shared city or ui, renders, and then either
 * searches the markup or boils it down with buttons() to a list of actions. Both shared values are
 * made anew before each test, so a test may change them freely; one that needs another city has to
 * make a ui for it as well. Where a panel promises an amount, the game's own function runs after
 * the rendering and its result is compared with the text.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';
import { HOUSING_LIMIT } from '../../core/formulas/cityrules';
import { linkRealm } from '../../core/formulas/formulas';
import { fmtNum, t } from '../../core/i18n';
import { PORTAL_PLOT } from '../../core/map/layout';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { BUILDINGS, buildingEffect, buildingName } from '../../core/tables/buildings';
import { depthsPos } from '../../core/tables/depths';
import { MOON_LORD } from '../../core/tables/moon';
import { WARP_LEVEL } from '../../core/tables/tuning';
import { DEPTHS, WALLS } from '../../core/tables/zones';
import { fmtLeft } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Monster } from '../../core/types/monster';
import { spawnRival } from '../../game/defence/rivals';
import { killMonster } from '../../game/hunt/loot';
import { spawnMonster } from '../../game/hunt/spawn';
import { bountyStep, plotBuildBlock, SCOUTS } from '../../game/town/build';
import { guestSpending } from '../../game/town/guests';
import { buttonOf } from '../action';
import { buildHere } from '../advice/steps';
import { stillUi } from '../testui';
import type { Ui } from '../ui';
import { addWindow } from '../windows';
import { heroBar, plotBar } from './bar';
import { plotPanel } from './build';
import { plotPanelK } from './building';
import { heroPanel } from './hero';
import { mineSection } from './mine';
import { monsterPanel } from './monster';
import { wallPanel } from './wall';
import { bountyRow, zonePanel } from './zone';

/**
 * An index into city.plots that is also the value a plot's buttons send, hence the 1 in 'speedUp
 * 1' or 'demolish 1' below.
 */
const SMITHY = 1;
/**
 * The setup puts nothing here, so the tests of the build menu rely on newCity leaving this plot
 * without a building.
 */
const EMPTY = 2;

let city: City;
let ui: Ui;
beforeEach(() => {
  city = newCity(3);
  city.treasury = 1e6;
  const hall = city.plots[0];
  // Castle 3 is what a smithy of level 2 needs for its next level. At castle 2 the upgrade would
  // be barred by more than its price, and several tests below count on gold being the one
  // obstacle.
  if (hall) hall.level = 3;
  city.plots[SMITHY] = { type: 'blacksmith', level: 2, revenue: 0, builtAt: 0 };
  ui = stillUi(city);
  addWindow(ui, 'mural', { show() {}, likes: () => null });
});

/** The buttons of a panel: action and value, with a ! for those that can't be pressed. */
function buttons(html: string): string[] {
  // The value is caught only if data-v follows data-act directly; in any other order the action is
  // listed without it. A tag with the disabled attribute and upgrade for plot 1 becomes "!upgrade
  // 1". A button that is merely styled as off, without that attribute, counts as one that can be
  // pressed.
  return [...html.matchAll(/<button[^>]*data-act="(\w+)"(?: data-v="([^"]*)")?[^>]*>/g)].map(
    ([tag, act, v]) => `${tag.includes(' disabled') ? '!' : ''}${act}${v ? ` ${v}` : ''}`,
  );
}

describe('the bar of a building', () => {
  // The two rows sit on either side of the boundary: with 61 seconds left the work can still be
  // sped up, with exactly 60 it can already be finished.
  test.each([
    [61, 'speedUp 1'],
    [60, 'finishNow 1'],
  ])('with %i seconds of work left offers %s', (left, offer) => {
    const smithy = city.plots[SMITHY];
    // The end is a moment on the city's own clock, so the time left has to be added to city.time.
    if (smithy) smithy.build = { end: city.time + left, to: 3, dur: 300 };
    const shown = buttons(plotBar(ui, SMITHY));
    expect(shown).toContain(offer);
    expect(shown).toContain('demolish 1');
    expect(shown).not.toContain('moveStart 1');
  });

  // The tile for "Finish" gives way to other tiles when the work ends. A press that was aimed at
  // it could then land on "upgrade" and spend gold, so the first press after such an end asks, and
  // a second one gives the order.
  test('asks before it raises a house whose work has just ended by itself, but not after "Finish"', () => {
    const { side } = ui.windows;
    // The spy records orders without carrying them out, so the state of the work changes solely
    // through work() below.
    const order = vi.spyOn(ui, 'order').mockReturnValue(true);
    // An action may be missing from the table; the empty function then makes the press do nothing,
    // and the list of orders compared below comes out too short.
    const press = (name: string): void => buttonOf(side.actions[name] ?? (() => {})).run(`${SMITHY}`, {} as Element);
    const smithy = city.plots[SMITHY];
    if (!smithy) return;
    ui.view.selected = { kind: 'plot', id: SMITHY };
    // Starts or ends the work and then lets the side panel update, so that it sees every change as
    // a step of its own. The default of 9 seconds lies within the last minute, where "Finish" is
    // on offer.
    const work = (on: boolean, left = 9): void => {
      smithy.build = on ? { end: city.time + left, to: 3 } : undefined;
      side.update(0.1);
    };
    work(true);
    work(false);
    press('upgrade');
    // The first press has sent nothing and the bar now shows the question.
    expect([order.mock.calls.length, plotBar(ui, SMITHY).includes(t('ui.sel.sure'))]).toEqual([0, true]);
    press('upgrade');
    work(true);
    // Pressing "Finish" shows that the lord knows the work is ending, so the upgrade two lines on
    // goes out at once.
    press('finishNow');
    work(false);
    press('upgrade');
    // Long after it everybody has seen that it is done.
    work(true);
    work(false);
    // The long update lets the time for asking run out before the press.
    side.update(10);
    press('upgrade');
    // "Speed up" lay there, not "Finish", and he has skipped all that was left.
    work(true, 3600);
    // The end now lies one second in the past, as after a skip from an hour, so the short phase
    // with "Finish" was never on show.
    work(true, -1);
    work(false);
    press('upgrade');
    const given = order.mock.calls.map(([name]) => name);
    // In order: the confirmed upgrade, the finish and the upgrade right after it, the one long
    // after the end, and the one after the skip. A question asked once too often would drop an
    // entry.
    expect(given).toEqual(['upgrade', 'finishNow', 'upgrade', 'upgrade', 'upgrade']);
    // Which tile lies where "Finish" was is no matter.
    work(true);
    work(false);
    // The order within the array matters: asksFirst puts the question as well as telling whether
    // there is one, and isAsked then reads what it left behind. The second round gives false twice
    // because the repeated call counts as the confirmation and clears the question.
    const start = (): boolean[] => [side.asksFirst('moveStart', SMITHY), side.isAsked('moveStart', SMITHY)];
    expect([start(), start()]).toEqual([
      [true, true],
      [false, false],
    ]);
    // "Finish now" that was pressed elsewhere says nothing of the next work there.
    const { selected } = ui.view;
    work(true);
    // With nothing selected, the press comes from somewhere other than this panel. It must not
    // excuse the end of the later work on the same plot, which is why asksFirst still has to be
    // true at the close.
    ui.view.selected = null;
    press('finishNow');
    work(false);
    ui.view.selected = selected;
    work(true);
    work(false);
    expect(side.asksFirst('upgrade', SMITHY)).toBe(true);
  });

  test('forgets whether to call off a work that has ended before the next one begins there', () => {
    const { side } = ui.windows;
    const order = vi.spyOn(ui, 'order').mockReturnValue(true);
    const press = (): void => buttonOf(side.actions['cancelBuild'] ?? (() => {})).run(`${SMITHY}`, {} as Element);
    const smithy = city.plots[SMITHY];
    if (!smithy) return;
    const work = (to?: number): void => {
      smithy.build = to === undefined ? undefined : { end: city.time + 300, to };
      side.update(0.1);
    };
    work(3);
    press();
    work();
    work(4);
    // This is the second press on the same plot, yet it belongs to a new work. Had the question
    // from the first work survived, this press would already call off the new one.
    press();
    expect(order).not.toHaveBeenCalled();
    press();
    expect(order).toHaveBeenCalledOnce();
  });

  test('lets a barred upgrade be pressed, so that the lord hears why', () => {
    city.treasury = 0;
    // The pattern has data-act right after the class, which leaves no room between them for a
    // disabled attribute: the tile looks off but still takes the press.
    expect(plotBar(ui, SMITHY)).toMatch(/class="act gold off" data-act="upgrade"/);
  });

  test.each([
    [2, '🔒 Castle 3'],
    [3, '💰'],
  ])('of a smithy of level 2 below a castle of level %i names what it waits for: %s', (level, tag) => {
    Object.assign(city.plots[0] ?? {}, { level });
    city.treasury = 1e6;
    // At castle 2 the lock comes before the price, though the treasury is the same in both rows;
    // at castle 3 the price is all that is left to name.
    expect(plotBar(ui, SMITHY)).toMatch(new RegExp(`data-act="upgrade".*?<span class="tag">${tag}`));
  });

  test('of a castle names the boss who bars it', () => {
    Object.assign(city.plots[0] ?? {}, { level: 3 });
    city.treasury = 1e6;
    expect(plotBar(ui, 0)).toMatch(/data-act="upgrade".*?<span class="tag">🔒 Hive Queen/);
  });

  test('never moves or tears down the castle, and commands nothing in a city that is only watched', () => {
    const castle = buttons(plotBar(ui, 0)).join();
    expect(castle).not.toMatch(/moveStart|demolish/);
    ui.watching = 'Oswin';
    // The whole list is compared, so any command that slips into the bar of a watched city fails
    // here.
    expect(buttons(plotBar(ui, SMITHY))).toEqual(['deselect', 'sideInfo']);
  });

  test("leads away from the New Realm's gate, which has no levels", () => {
    city.world = 1;
    city.sky = { x: 168, y: 525 };
    city.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
    // The exact list also rules out upgrading, moving and demolishing the gate.
    expect(buttons(plotBar(ui, PORTAL_PLOT))).toEqual(['deselect', 'sideInfo', 'city 0', 'skyMap']);
  });
});

test('the Warp Machine and its far end both send heroes, or say who comes nearest', () => {
  city.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  const realm = newCity(4, 1);
  Object.assign(city, { realm, treasury: 1e7, goods: { ley: 1 } });
  realm.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  const [hero, held] = city.heroes;
  if (!hero || !held) throw new Error('A new city has founders.');
  const sends = (): string[] =>
    [city, realm].map((shown) => {
      const there = stillUi(shown);
      // The ui shows one of the two cities, but home stays the old city in both cases, since its
      // heroes are the ones to be sent.
      there.home = city;
      return buttons(plotPanel(there, PORTAL_PLOT))
        .filter((one) => one.includes('warpSend'))
        .join();
    });
  expect(sends()).toEqual(['', '']);
  // Exactly WARP_LEVEL is enough to cross.
  hero.level = WARP_LEVEL;
  held.level = WARP_LEVEL + 1;
  // This hero has the higher level, but the mission mark keeps him from going, so his button must
  // come out disabled and second.
  held.mis = 1;
  // Who can go stands before greater ones who can't.
  expect(sends()).toEqual(Array(2).fill(`warpSend ${hero.id},!warpSend ${held.id}`));
});

test('in a city that is only watched no building offers more than a look, nor does a guild before it stands', () => {
  const offered = (type: string, level: number): string[] => {
    Object.assign(city.plots[EMPTY] ?? {}, { type, level });
    // The lookahead keeps whatever doesn't start with "!", which leaves the buttons that can be
    // pressed.
    return buttons(plotPanel(ui, EMPTY)).filter((one) => /^(?!!)/.test(one));
  };
  expect([0, 1].map((level) => offered('guild', level).filter((one) => one.startsWith('focus')).length)).toEqual([
    0, 3,
  ]);
  expect(offered('warp', 1)).toContain('realmMap');
  ui.watching = 'Oswin';
  const acts = Object.keys(BUILDINGS).flatMap((type) => offered(type, 3).map((one) => one.split(' ')[0]));
  // Every kind of building is tried at level 3, and the Set keeps the order of first appearance. A
  // new kind whose panel offers a visitor something more will therefore show up here.
  expect([...new Set(acts)]).toEqual(['deepView', 'mechMat']);
});

test('the Caravanserai says what its guests really spend in a minute', () => {
  const realm = newCity(4, 1);
  realm.plots[SMITHY] = { type: 'motel', level: 2, revenue: 0, builtAt: 0 };
  realm.plots[EMPTY] = { type: 'tavern', level: 8, revenue: 0, builtAt: 0 };
  // One guest who stays for a very long time, and nothing spent so far, so that spent afterwards
  // equals what the single call below takes in.
  realm.guests = { list: [{ id: 1, end: 1e9 }], timer: 0, next: 2, total: 1, spent: 0 };
  // Rendered before the guests pay, so the panel has to foretell the sum and can't read it off.
  const html = plotPanel(stillUi(realm), SMITHY);
  guestSpending(realm);
  expect(html).toContain(t('ui.bx.guestSpend', { n: fmtNum(realm.guests.spent) }));
});

test('a building that is too early says so, also where its price is out of reach', () => {
  // Two things now stand in the way, the empty treasury and the early hour; the panel must give
  // the second as its reason.
  city.treasury = 0;
  expect(plotPanel(ui, PORTAL_PLOT)).toContain(
    `<span class="muted">${plotBuildBlock(city, PORTAL_PLOT, 'warp')}</span>`,
  );
});

test('without Ley Crystals the Warp Machine, its empty plot and its far end say where they come from', () => {
  const hall = city.plots[0];
  if (hall) hall.level = 10;
  const realm = newCity(4, 1);
  realm.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  Object.assign(city, { realm, turtle: { id: -1, timer: 300, kills: 0, gone: 0 } });
  const told = (shown: City): string[] => {
    const there = stillUi(shown);
    there.home = city;
    const html = plotPanel(there, PORTAL_PLOT);
    // The first entry tells whether a clock is shown, the rest are the buttons that lead to a
    // source of the crystals. The entry stays as '' without a clock, so the lists keep their
    // shape.
    return [/\d\d:\d\d/.test(html) ? 'clock' : '', ...buttons(html).filter((one) => /kahya|Turtle/.test(one))];
  };
  expect(told(city)).toEqual(['clock', 'mtab kahya']);
  city.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  expect([told(city), told(realm)]).toEqual([['clock', 'mtab kahya'], ['clock']]);
  // With an id of -1 the panel showed a clock; with a real id there is something to go to, and a
  // button takes the clock's place.
  if (city.turtle) city.turtle.id = 5;
  expect([told(city), told(realm)]).toEqual([
    ['', 'focusTurtle', 'mtab kahya'],
    ['', 'focusTurtle'],
  ]);
  // Once there are crystals, both the clock and the hints disappear.
  city.goods['ley'] = 9;
  expect(told(city)).toEqual(['']);
});

test('of whoever is out on a march the Warp Machine says when he can cross', () => {
  city.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  city.realm = newCity(4, 1);
  Object.assign(city, { treasury: 1e9, goods: { ley: 9 } });
  city.heroes = [1, 2].map((id) => Object.assign(newHero(city, WARP_LEVEL), { id }));
  // The raid number ties the hero to the march with id 7 below; his way home is worked out from
  // that march.
  Object.assign(city.heroes[1] ?? {}, { state: 'away', raid: 7 });
  const now = ui.serverNow();
  // The clock is frozen, since a few milliseconds between building the march and rendering could
  // change the time left.
  ui.serverNow = () => now;
  const march = { id: 7, state: 'out', kind: 'mboss', depart: now, arrive: now + 20 * 60_000 };
  Object.assign(ui, { war: { marches: [march] } });
  const html = plotPanel(ui, PORTAL_PLOT);
  // The march arrives in 20 minutes and needs as long for the way back, which makes 40 until he
  // can cross.
  expect(html).toContain(fmtLeft(40 * 60_000));
  expect(html).not.toContain(t('game.rules.heroNotReady'));
});

describe('the build menu', () => {
  const offers = (): string[] => buttons(plotPanel(ui, EMPTY)).filter((one) => one.includes('build '));

  test('leads with what the advisor wants, even while it is barred', () => {
    city.treasury = 0;
    ui.windows.side.advRec = { plot: EMPTY, type: 'temple' };
    // The "!" shows that the recommended temple can't be paid for, and still it stands first.
    expect(offers()[0]).toBe(`!build ${EMPTY}:temple`);
  });

  test('else with what the golden button would have built', () => {
    const agenda = ui.agenda();
    // No advice is set on the side panel here, so the first step of the agenda decides what leads
    // the menu.
    ui.agenda = () => ({ ...agenda, steps: [buildHere(city, EMPTY, 'tavern')] });
    expect(offers()[0]).toBe(`build ${EMPTY}:tavern`);
  });

  test('tells whether a watchtower there would have raiders to shoot at', () => {
    const lines = [9, 13].map((plot) => /👁 [^<]+/.exec(plotPanel(ui, plot))?.[0]);
    expect(lines).toEqual([expect.stringContaining('Reaches'), expect.stringContaining('out of its reach')]);
  });

  test('folds away what must wait, and leaves out a unique building that stands', () => {
    const first = offers();
    // While the later ones are folded away, everything on offer can be pressed; opening the fold
    // may add barred ones.
    expect(first.every((one) => !one.startsWith('!'))).toBe(true);
    ui.windows.side.laterOpen = true;
    expect(offers().length).toBeGreaterThan(first.length);
    expect(offers().join()).toContain(':arena');
    city.plots[5] = { type: 'arena', level: 1, revenue: 0, builtAt: 0 };
    expect(offers().join()).not.toContain(':arena');
  });
});

test('a building says what bars its upgrade, unless it is only gold', () => {
  city.treasury = 0;
  expect(plotPanelK(ui, SMITHY)).not.toContain('serr');
  const smithy = city.plots[SMITHY];
  // A smithy of level 3 has caught up with the castle of level 3, so now more than gold bars it
  // and the reason appears.
  if (smithy) smithy.level = 3;
  expect(plotPanelK(ui, SMITHY)).toContain('serr');
});

test('a bounty can only be raised by what the treasury holds', () => {
  const step = bountyStep(city, 0);
  // Two and a half steps pay for the raise of one step, but not for those of 3 or 10.
  city.treasury = step * 2.5;
  expect(buttons(bountyRow(ui, 0))).toEqual([`bounty 0:${step}`, `!bounty 0:${step * 3}`, `!bounty 0:${step * 10}`]);
});

test('the Lord of the Crimson Moon is not taken for the lord of the ground, and no bounty is set on him', () => {
  // The Lord of the Crimson Moon is spawned first, so a panel that simply took the first boss it
  // found on the ground would pick the wrong one.
  const [moon, own] = [MOON_LORD, 'leviathan'].map((type) => spawnMonster(city, type, 10, 0, 40, 0, true)) as [
    Monster,
    Monster,
  ];
  expect(buttons(zonePanel(ui, 0))).toContain(`focusMon ${own.id}`);
  const isBounty = (button: string): boolean => button.includes('bounty');
  expect([moon, own].map((boss) => buttons(monsterPanel(ui, boss)).some(isBounty))).toEqual([false, true]);
});

test('the lord of a ground that nobody has explored says what it asks for, and takes no bounty', () => {
  const boss = monsterPanel(ui, spawnMonster(city, 'queen', 13, 1, 160, 0, true));
  expect(boss).toContain('Nobody has explored Whispering Woods yet.');
  expect(buttons(boss).join()).not.toContain('bounty');
});

test.each([
  ['heroes are too weak for', 1, { strength: true, farther: false }],
  ['they have outgrown, but for a newcomer', 40, { strength: false, farther: true }],
])('of a boss whom %s his card says what is so, and promises no more', (_, level, told) => {
  for (const [z, zone] of city.zones.entries()) Object.assign(zone, { unlocked: z <= 3 });
  // No building would help yet.
  Object.assign(city.plots[0] ?? {}, { level: 2 });
  // One hero of level 8 stands beside eight of the row's level. In the second row he is the
  // newcomer among heroes of level 40, and the gear follows the level.
  city.heroes = [8, ...Array.from({ length: 8 }, () => level)].map((lv) =>
    Object.assign(newHero(city, lv, 'warrior', 'normal'), { weapon: lv > 30 ? 5 : 2, armor: lv > 30 ? 5 : 2 }),
  );
  const html = monsterPanel(ui, spawnMonster(city, 'queen', 15, 1, 160, 0, true));
  const farther = html.includes('hunt farther out');
  expect({ strength: html.includes(t('rira.now.grow')), farther }).toEqual(told);
});

test('a lord who can explore a ground hears before he pays that his heroes have yet to grow for it', () => {
  const warned = (): boolean => zonePanel(ui, 1).includes('will hunt here once they are strong enough');
  // As long as it can't be explored, that comes first.
  expect(warned()).toBe(false);
  // A beaten boss on the ground before and enough scouts open the way to this one; at level 5 the
  // heroes are still too weak to hunt there.
  Object.assign(city.zones[0] ?? {}, { bossKills: 1 });
  city.heroes = Array.from({ length: SCOUTS }, () => newHero(city, 5));
  expect([buttons(zonePanel(ui, 1)), warned()]).toEqual([expect.arrayContaining(['unlock 1']), true]);
  // A single hero who is strong enough ends the warning for the whole city.
  city.heroes.push(newHero(city, 30));
  expect([zonePanel(ui, 1).includes(t('ui.zp.new')), warned()]).toEqual([false, false]);
});

test('a ground that was just explored says so first, and of the moon only what stands in the sky', () => {
  const wood = city.zones[1];
  if (!wood) throw new Error('The first wood is always there.');
  wood.unlocked = true;
  city.heroes = [newHero(city, 1)];
  expect(zonePanel(ui, 1)).toMatch(/will hunt here once they are strong enough: \S+ comes nearest, with \d+%/);
  city.heroes = [newHero(city, 30)];
  const told = (): boolean[] => {
    const html = zonePanel(ui, 1);
    const [fresh = -1, moon = -1] = [t('ui.zp.new'), t('evz.rank.btn')].map((text) => html.indexOf(text));
    // indexOf gives -1 for a text that is absent, so each has to be checked for that before the
    // two positions are compared.
    return [fresh !== -1 && (moon === -1 || fresh < moon), moon !== -1];
  };
  expect(told()).toEqual([true, false]);
  wood.moon = true;
  expect(told()).toEqual([true, true]);
  // The first kill ends the time in which the ground counts as newly explored.
  wood.kills = 1;
  expect(told()).toEqual([false, true]);
});

test('the moon over a ground of the New Realm tells of the seals won there, promises none beyond the last, and a visitor no rank', () => {
  const realm = newCity(4, 1);
  city.realm = realm;
  linkRealm(city);
  Object.assign(realm.zones[0] ?? {}, { unlocked: true, moon: true });
  const there = Object.assign(stillUi(realm), { home: city });
  const told = (n: number): boolean[] => {
    realm.relics.moonseal = n;
    const html = zonePanel(there, 0);
    return [html.includes(`${t('evz.relic.name')} ×${n}`), html.includes('drops a Seal'), html.includes('moonRank')];
  };
  // With three seals another can still drop, with five none can, though the count and the rank
  // stay on show.
  expect([told(3), told(5)]).toEqual([
    [true, true, true],
    [true, false, true],
  ]);
  there.watching = 'Somebody';
  expect(told(3)).toEqual([true, true, false]);
});

test('a far ground says under the moon that only picked heroes go there, before it is paid for, and leads to the rules', () => {
  const told = (): boolean[] => {
    const html = zonePanel(ui, 7);
    return [html.includes(t('ui.zp.moonOnly')), buttons(html).includes('mtab zones')];
  };
  expect(told()).toEqual([false, false]);
  // The moon is set on ground 6 while the panel is that of ground 7, which is still locked: the
  // warning has to come before the lord pays.
  Object.assign(city.zones[6] ?? {}, { unlocked: true, moon: true });
  expect(told()).toEqual([true, true]);
  city.moonFree = true;
  expect(told()).toEqual([false, false]);
});

test('a house promises no beds once the old city is full', () => {
  const full = t('ui.plot.bedsFull', { max: HOUSING_LIMIT });
  city.plots[EMPTY] = { type: 'house', level: 1, revenue: 0, builtAt: 0 };
  expect(plotPanelK(ui, EMPTY)).not.toContain(full);
  // Fills every plot after the smithy with houses of level 2, enough to reach the limit. The plot
  // under test is among them, so its next level is 3, and the beds of that level must not be
  // promised.
  for (const [i, plot] of city.plots.entries()) if (i > SMITHY) Object.assign(plot, { type: 'house', level: 2 });
  expect(plotPanelK(ui, EMPTY)).toContain(full);
  expect(plotPanelK(ui, EMPTY)).not.toContain(buildingEffect('house', 3));
});

test('a building of the New Realm promises what its next level adds to the old city’s', () => {
  const realm = newCity(4, 1);
  realm.plots[SMITHY] = { type: 'blacksmith', level: 1, revenue: 0, builtAt: 0 };
  city.plots[SMITHY] = { type: 'blacksmith', level: 10, revenue: 0, builtAt: 0 };
  city.realm = realm;
  linkRealm(city);
  const card = plotPanelK(stillUi(realm), SMITHY);
  // The smithy here would rise to level 2, but it works at least like the old city's of level 10,
  // so the card shows the greater of the two and not the effect of level 2.
  expect(card).toContain(buildingEffect('blacksmith', 10));
  expect(card).not.toContain(buildingEffect('blacksmith', 2));
});

test('a hero who finds no better gear in the city says which shop is too small', () => {
  const hero = newHero(city, 20, 'warrior', 'normal');
  Object.assign(hero, { weapon: 2, armor: 2 });
  const lacks = (kind: string): boolean =>
    heroPanel(ui, hero).includes(t('ui.hero.needSmith', { name: buildingName(kind) }));
  const both = (): boolean[] => [lacks('blacksmith'), lacks('armorer')];
  expect(both()).toEqual([true, true]);
  // An armorer of level 3 has something better than armor 2, while the smithy of level 2 from the
  // setup still has no better weapon for him.
  city.plots[EMPTY] = { type: 'armorer', level: 3, revenue: 0, builtAt: 0 };
  expect(both()).toEqual([true, false]);
});

test("a hero's name and story are text, whoever wrote them", () => {
  const hero = city.heroes[0];
  if (!hero) throw new Error('A new city has founders.');
  hero.name = '<img src=x> Bad';
  hero.story = [{ t: 0, m: '<script>' }];
  expect(heroBar(ui, hero) + heroPanel(ui, hero)).not.toMatch(/<img src=x|<script/);
});

test('what a hero tells again and again stands in his story once', () => {
  const hero = city.heroes[0];
  if (!hero) throw new Error('A new city has founders.');
  // One "Down again." is parted from the other two by another line, so counting neighbours alone
  // would give ×2 and not ×3.
  hero.story = ['Down again.', 'Reached level 20', 'Down again.', 'Down again.'].map((m, at) => ({ t: at, m }));
  const lines = [...heroPanel(ui, hero).matchAll(/<span class="t">[^<]*<\/span>([^<]+)( <b>×\d<\/b>)?<\/p>/g)];
  expect(lines.map(([, said, often = '']) => said + often)).toEqual(['Down again. <b>×3</b>', 'Reached level 20']);
});

describe('the walls', () => {
  test.each([
    ['of the home city can be raised', 0, 4, ['wallUp', 'bell'], ['moatUp', 'secFix 0']],
    ['at the top are raised no more', 0, 5, ['gates'], ['wallUp', '!wallUp']],
    ['of the New Realm have a moat, and sections to mend', 1, 4, ['moatUp', 'secFix 0'], ['bell']],
  ] as const)('%s', (_, world, lv, offered, absent) => {
    city.world = world;
    city.treasury = 1e12;
    // The wall is damaged and its first section has a mark, so that there is something to mend
    // where sections exist.
    city.wall = { lv, hp: 10, sec: [1] };
    const shown = buttons(wallPanel(ui));
    expect(shown).toEqual(expect.arrayContaining([...offered]));
    // For the wall at its top, "!wallUp" is listed too: the button must be gone, not just
    // disabled.
    for (const act of absent) expect(shown).not.toContain(act);
    ui.watching = 'Oswin';
    expect(buttons(wallPanel(ui))).toEqual(['murLike', 'murRep', 'murTop']);
  });
});

test('whoever has fallen in the Depths no longer counts as digging there', () => {
  for (const [i, hero] of city.heroes.entries()) {
    // All heroes are put at the same place in the Depths and all but the first are dead, so going
    // by position alone would count too many.
    [hero.x, hero.z] = depthsPos(0, 0);
    if (i > 0) hero.state = 'dead';
  }
  city.plots[EMPTY] = { type: 'mining', level: 1, revenue: 0, builtAt: 0 };
  expect(mineSection(ui)?.sub).toBe(t('maden.ui.short', { n: 1, v: 0 }));
});

test('a plot that takes no building of this city recommends none', () => {
  // Both plots are empty; brtag marks a recommendation, which would be pointless where nothing can
  // be built.
  expect(plotPanel(ui, 19)).not.toContain('brtag');
  expect(plotPanel(ui, EMPTY)).toContain('brtag');
});

test.each([
  ['a beast of the Highlands', 0, 'hillgiant', 6, {}],
  ['a raging elite', 0, 'lancer', 2, { el: 1, ag: 1 }],
  ['prey of the New Realm', 1, 'mistling', 0, {}],
] as const)('the loot that is read on %s is what its hunter gets', (_, world, type, zone, marks) => {
  // The shared ui was made for the city of the setup, so the panel below gets one made for this
  // city.
  city = newCity(4, world);
  const monster = Object.assign(spawnMonster(city, type, 60, zone, 150, -150, false), marks);
  const html = monsterPanel(stillUi(city), monster);
  const hero = newHero(city, 60, 'warrior', 'normal');
  // The kill comes after the rendering and fills the bag of a new hero, so the bag shows what the
  // panel should have announced, marks of the monster included.
  killMonster(city, monster, hero);
  expect(html).toContain(`~${fmtNum(hero.bag)}`);
});

test('of a besieger and of what lurks in the Depths one reads where it is', () => {
  // WALLS and DEPTHS are given where a ground's number would stand, so the panel has to find a
  // text of its own for them.
  const besieger = spawnRival(city, 1, 30, WALLS, [60, 60]);
  const ambusher = spawnMonster(city, 'blob', 3, DEPTHS, 0, 0, false);
  expect(monsterPanel(ui, besieger)).toContain(`· ${t('ui.mon.raid')}</small>`);
  expect(monsterPanel(ui, ambusher)).toContain(`· ${t('maden.zone')}</small>`);
});
