/*
 * Plays out a hero's sale between two cities by calling the market's orders directly, in the order
 * a real deal would send them: lock, out, in, then clearing the copy. The seller's city keeps the
 * outgoing record under the sale's number, and the tests hand that record to a second city as
 * plain JSON. Many orders are given twice, because the answer kept under kind and number must come
 * back without moving hero or gold again. The last group feeds broken or absurd records to the
 * arrival step, to see what is refused and what is cut down.
 */
import { describe, expect, it } from 'vitest';
import { MINUTE_MS } from '../../core/spans';
import { heroMaxHp, newHero } from '../../core/state/hero';
import { heroNote } from '../../core/state/log';
import { newCity } from '../../core/state/newcity';
import { ARTIFACT_BY_ID, LEGEND_BY_ID } from '../../core/tables/materials';
import { ANCIENT_SKILLS, skillChoices } from '../../core/tables/skills';
import { SKIN_BY_ID } from '../../core/tables/skins';
import type { Hero } from '../../core/types/hero';
import { BELONGINGS } from './belongings';
import { clearSale, freeSale, gainSale, lockSale, paySale, transferIn, transferKept, transferOut } from './transfer';

/**
 * A city at time 5000 whose own three heroes are joined by one for sale at 900. `wishes` is
 * assigned last, so a test can override his gold, his state or even the notice itself.
 */
function sellerCity(wishes: Partial<Hero> = {}) {
  const city = newCity(3);
  city.time = 5000;
  const hero = Object.assign(newHero(city, 30, 'mage', 'loyal'), { gold: 400, rune: 3, sale: { ask: 900 } }, wishes);
  heroNote(city, hero, 'Slew the king');
  city.heroes.push(hero);
  return { city, hero };
}

describe('a sale', () => {
  it('takes a hero with all that is his to another city, once', () => {
    const { city, hero } = sellerCity({ mine: { kit: 2, go: 1 }, kills: 77, state: 'away', mis: 4 });
    expect(lockSale(city, hero.id, 8, 'Ada')).toBe('ok');
    // The lock holds the sale's number, so 9 meets 8 and is refused; 8 again would get `ok`.
    expect(lockSale(city, hero.id, 9, 'Can')).toBe('taken');
    // He finishes his errand first.
    expect(transferOut(city, hero.id, 8)).toBe('wait');
    // `wait` isn't kept as an answer, so the same order is judged afresh later. Both the state and
    // `mis` have to be cleared, since either one alone keeps him bound.
    hero.state = 'town';
    delete hero.mis;
    expect(transferOut(city, hero.id, 8)).toBe('ok');
    // By now he is out of the city, so this `ok` can come only from the kept answer; a fresh look
    // would say `gone`.
    expect(transferOut(city, hero.id, 8)).toBe('ok');
    expect(city.heroes).not.toContain(hero);
    expect(city.totals.left).toBe(1);
    expect(city.log.at(-1)?.msg).toContain('Ada');

    const buyer = newCity(4);
    buyer.time = MINUTE_MS;
    // The trip through JSON gives the buyer a separate record with nothing but plain data in it.
    const sent = JSON.parse(JSON.stringify(city.xfo?.[8]));
    expect(transferIn(buyer, 8, sent, 270, 'Ece')).toBe('ok');
    expect(transferIn(buyer, 8, sent, 270, 'Ece')).toBe('ok');
    expect(buyer.heroes).toHaveLength(4);
    const newcomer = buyer.heroes[3] as Hero;
    const { name, cls, trait } = hero;
    // His own 400 and the 270 that comes with him make 670; a second arrival would show up as a
    // fifth hero.
    expect(newcomer).toMatchObject({ name, cls, trait, level: 30, gold: 670, rune: 3, kills: 77, happiness: 60 });
    expect(newcomer.mine).toMatchObject({ kit: 2 });
    // `go` isn't among the digging fields that travel, while `kit` is.
    expect(newcomer.mine?.go).toBeUndefined();
    expect(newcomer.sale).toBeUndefined();
    expect(newcomer.hp).toBe(heroMaxHp(buyer, newcomer));
    // Story times travel as offsets from the seller's clock: 5000 - 5000 = 0, and the buyer's
    // clock is added on arrival. Two lines came along, and the third is the note of the transfer.
    expect(newcomer.story.map((line) => line.t)).toEqual([MINUTE_MS, MINUTE_MS, MINUTE_MS]);
    clearSale(city, 8);
    expect(city.xfo).toBeUndefined();
  });

  it('leaves him all that he has learned, won and been given', () => {
    const { city, hero } = sellerCity();
    const first = (table: object): string => Object.keys(table)[0] ?? '';
    // Keep these numbers within the caps of the arrival step, or it cuts them and the comparison
    // fails: `rank` is already at its most, 2.
    Object.assign(hero, {
      rank: 2,
      rune: 3,
      plus: 4,
      drill: 5,
      drillK: 2,
      fs: 6,
      fe: 7,
      titan: 4,
      kx: 10,
      kg: 20,
      glad: 5,
      pvpW: 12,
      pt: 0b101_0001,
      hk: 1,
      bossKills: 6,
      earned: 900,
      taxPaid: 90,
      arenaWins: 3,
      art: first(ARTIFACT_BY_ID),
      leg: first(LEGEND_BY_ID),
      skin: first(SKIN_BY_ID),
      an: ANCIENT_SKILLS[0],
      sk: skillChoices(hero.cls, 0).slice(0, 1),
      goods: { sand: 2 },
      mech: { k: 'medic', mk: 3, f: 1 },
      mine: { kit: 2, rig: 1, n: 3, veins: 4 },
    });
    // Copied before he leaves, because sending him away changes the hero object itself.
    const his = structuredClone(hero);
    transferOut(city, hero.id, 8);
    const record = JSON.parse(JSON.stringify(city.xfo?.[8]));
    const buyer = newCity(4);
    transferIn(buyer, 8, record, 0, 'Ece');
    const newcomer = buyer.heroes.at(-1);
    // The story is left out, as its times shift and a line is added. The key stands beside the
    // value so that a failure names it, and the loose match allows for the zeros that arrival
    // fills into `mine`.
    for (const key of BELONGINGS) if (key !== 'story') expect([key, newcomer?.[key]]).toMatchObject([key, his[key]]);
  });

  it('that falls through leaves the notice up', () => {
    const { city, hero } = sellerCity();
    lockSale(city, hero.id, 8, 'Ada');
    // Sale 7 doesn't hold the lock, so it can't release what 8 has taken.
    expect(freeSale(city, hero.id, 7)).toBe('gone');
    expect(freeSale(city, hero.id, 8)).toBe('ok');
    expect(hero.sale).toEqual({ ask: 900 });
  });

  it('pays a hero who stays once, and the treasury when he is gone', () => {
    const { city, hero } = sellerCity({ happiness: 10, unhappyTime: 80 });
    expect(transferKept(city, hero.id, 8, 100)).toBe('ok');
    expect(transferKept(city, hero.id, 8, 100)).toBe('ok');
    // 400 + 100 is paid once for two orders, and happiness is lifted from 10 to the floor of 50.
    expect(hero).toMatchObject({ gold: 500, happiness: 50, unhappyTime: 0 });
    expect(hero.sale).toBeUndefined();
    // A new sale number is needed here, or the kept answer for 8 would come back. With no such
    // hero, the 100 goes to the treasury: 500 + 100.
    expect(transferKept(city, 999, 9, 100)).toBe('gone');
    expect(city.treasury).toBe(600);
  });
});

it('gold goes into escrow and comes back once', () => {
  const { city } = sellerCity();
  // The city starts with 500, so 501 is refused. The refusal isn't kept, which lets the same
  // counter-offer succeed with 500 next.
  expect(paySale(city, 8, 501, 'c', 'Ece')).toBe('gold');
  expect([paySale(city, 8, 500, 'c', 'Ece'), paySale(city, 8, 500, 'c', 'Ece')]).toEqual(['ok', 'ok']);
  expect(city.treasury).toBe(0);
  expect([gainSale(city, 8, 500, 'r', 'Ece'), gainSale(city, 8, 500, 'r', 'Ece')]).toEqual(['ok', 'ok']);
  expect(city.treasury).toBe(500);
  // The 500 would cover this bid, but four heroes leave no free bed. Counter-offers skip that
  // check, since they bring nobody in.
  expect(paySale(city, 9, 100, 'p', 'Ece')).toBe('housing');
});

describe('a record from outside', () => {
  // `constructor` is the subtle one: plain objects inherit it, so a lookup that didn't ask for own
  // keys would take it for a class.
  it.each([
    null,
    'hero',
    { name: 'Ece', cls: 'dragon' },
    { name: 'Ece', cls: 'constructor' },
    { name: 5, cls: 'mage' },
  ])('%j is turned away', (record) => {
    const city = newCity(4);
    expect(transferIn(city, 1, record, 50, 'Can')).toBe('bad');
    expect(city.heroes).toHaveLength(3);
  });

  it('is believed only as far as it makes sense', () => {
    const city = newCity(4);
    // Each value breaks in its own way: not a number becomes 0 (so gold is 0 + 50), too much is
    // cut to the cap, below zero is raised to 0, and `toString` is inherited, not an artifact's
    // own key.
    const wild = { trait: 'x', level: 1e99, xp: 'a', gold: null, weapon: 99, armor: -3, rank: 7, art: 'toString' };
    const story = [{ t: 'soon', m: 'A tale' }, { m: 5 }, 7];
    const record = {
      name: `\u202eEce${' the Great'.repeat(20)}`,
      cls: 'mage',
      ...wild,
      sk: ['taunt'],
      story,
      goods: { sand: 2.5, gems: 9 },
      mech: 4,
    };
    expect(transferIn(city, 1, record, 50, 'Can')).toBe('ok');
    const hero = city.heroes.at(-1) as Hero;
    // The leading text-direction mark is gone and the name is cut to 40 characters: 13 for the
    // words here and 27 more.
    expect(hero.name).toMatch(/^Ece the Great.{27}$/);
    expect(hero).toMatchObject({ trait: 'normal', level: 1000, xp: 0, gold: 50, weapon: 9, armor: 0, rank: 2 });
    // 2.5 is rounded down, and `gems` is dropped because arrival goes through the known goods, not
    // through the record's keys.
    expect(hero.goods).toEqual({ sand: 2 });
    // A line without a text is dropped, but one with a bad time is kept and dated to the arrival.
    expect(hero.story.map(({ m }) => m)).toEqual(['A tale', 'Transferred from Lord Can’s city.']);
    expect([hero.art, hero.sk, hero.mech]).toEqual([undefined, undefined, undefined]);
    expect(Number.isFinite(hero.hp)).toBe(true);
  });
});
