/*
 * Covers the buying, trading up and renewing of mechs, and how a mech's shell takes damage and
 * mends. The shop tests ask mechOffer what a hero would get, then let visitMechworks carry it out
 * and check gold, materials and the mech. The shell tests set the mech directly and need no shop.
 * City and hero are rebuilt before each test, with gold and materials that single tests then
 * change.
 */
import { beforeEach, describe, expect, it } from 'vitest';
import { t } from '../../core/i18n';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { hangarCap } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { mechOffer, setMechSales, setMechSubsidy, visitMechworks } from './mech';
import { mechAbsorb, mechShellMax, mechShieldStep } from './mechstate';

const WORKS = 59;
let city: City;
let hero: Hero;

beforeEach(() => {
  city = newCity(3, 1);
  Object.assign(city.plots[WORKS] ?? {}, { type: 'mechworks', level: 1 });
  Object.assign(city.plots[3] ?? {}, { type: 'research', level: 3 });
  hero = newHero(city, 100, 'ranger', 'brave');
  hero.gold = 2_500_000;
  city.heroes = [hero];
  city.mats = { scale: 3, frost: 1, void: 1 };
});

describe('the Mech Works', () => {
  it('sell the best mech that a hero can pay, with what the treasury adds', () => {
    expect(mechOffer(city, hero)).toMatchObject({ mode: 'buy', mk: 1, price: 2_000_000 });
    city.treasury = 5_000_000;
    expect(setMechSubsidy(city, 50)).toBeUndefined();
    // The price is the hero's own part: the treasury now bears half, so the same 2,000,000 reaches
    // the next mark.
    expect(mechOffer(city, hero)).toMatchObject({ mk: 2, price: 2_000_000 });
    // A treasury this poor can add just 100, so the offer falls back to mark 1, and the hero pays
    // 1,999,900 of the 2,000,000.
    city.treasury = 100;
    expect(visitMechworks(city, hero, WORKS)).toBe(10);
    expect(hero.mech).toMatchObject({ k: 'gunner', mk: 1, f: 1 });
    expect(hero.gold).toBe(2_500_000 - 2_000_000 + 100);
    expect(city.fab).toMatchObject({ n: 1, paid: 100, gold: 1_999_900 });
  });

  it('take half the old mech for the next, and its materials', () => {
    hero.mech = { k: 'gunner', mk: 2, f: 1 };
    hero.gold = 7e6;
    // Gold is no obstacle here; the offer appears once scale, frost and core are added.
    expect(mechOffer(city, hero)).toBeNull();
    city.mats = { scale: 4, frost: 2, void: 1, core: 1 };
    expect(mechOffer(city, hero)).toMatchObject({ mode: 'up', mk: 3, price: 6_000_000 });
    visitMechworks(city, hero, WORKS);
    expect(hero.mech.mk).toBe(3);
    // Used up materials stay in the record as 0.
    expect(city.mats).toEqual({ scale: 0, frost: 0, void: 0, core: 0 });
  });

  it('build no more than the hangar holds', () => {
    const others = Array.from({ length: hangarCap(1) }, () => newHero(city, 100, 'ranger', 'brave'));
    city.heroes.push(...others);
    const offers = others.map((other) => {
      // Asked before the next hero gets his mech, so the last offer is made with one place left.
      const offer = mechOffer(city, hero);
      other.mech = { k: 'gunner', mk: 1, f: 1 };
      return offer?.mode;
    });
    // The set folds all the offers into one value, which shows that each was a purchase; with the
    // hangar full there is none.
    expect([new Set(offers), mechOffer(city, hero)]).toEqual([new Set(['buy']), null]);
  });

  it('go on mending when sales are stopped', () => {
    setMechSales(city, false);
    expect(mechOffer(city, hero)).toBeNull();
    // Worn down to nothing and with w set, this mech is offered a renewal although sales are off.
    hero.mech = { k: 'gunner', mk: 2, f: 0, w: 1 };
    expect(mechOffer(city, hero)).toMatchObject({ mode: 'renew', price: 1_000_000 });
    visitMechworks(city, hero, WORKS);
    // The renewal brings f back to 1 and takes w away again.
    expect(hero.mech).toEqual({ k: 'gunner', mk: 2, f: 1 });
    // Of the two subsidies tried in these tests, 50 is accepted and 30 is refused with a message.
    expect(setMechSubsidy(city, 30)).toBe(t('net.cmd.bad'));
  });
});

describe('a shell', () => {
  it('takes what it can and lets the rest through when it breaks', () => {
    hero.mech = { k: 'gunner', mk: 1, f: 1 };
    const full = mechShellMax(city, hero);
    // Chosen so that exactly 600 points of shell are left, whatever the full shell is worth.
    hero.mech.f = 600 / full;
    expect(mechAbsorb(city, hero, 100)).toBe(0);
    // The first hit left 500 points, so 400 of these 900 come through and the shell breaks.
    expect(mechAbsorb(city, hero, 900)).toBeCloseTo(400, 6);
    expect(hero.mech).toMatchObject({ f: 0, w: 1 });
    // A broken shell holds nothing back.
    expect(mechAbsorb(city, hero, 50)).toBe(50);
  });

  it('mends in the field only with the shield technology, and not right after a hit', () => {
    hero.mech = { k: 'gunner', mk: 1, f: 0.5, hz: 0 };
    city.time = 5;
    mechShieldStep(city, hero, 1);
    // Nothing mends yet, because the city has no spacetech building.
    expect(hero.mech.f).toBe(0.5);
    Object.assign(city.plots[4] ?? {}, { type: 'spacetech', level: 2 });
    mechShieldStep(city, hero, 1);
    // One second restores a hundredth of the full shell.
    expect(hero.mech.f).toBeCloseTo(0.51, 9);
    // City time is 5; moving hz from 0 up to 4 is enough to stop the mending.
    hero.mech.hz = 4;
    mechShieldStep(city, hero, 1);
    expect(hero.mech.f).toBeCloseTo(0.51, 9);
  });
});
