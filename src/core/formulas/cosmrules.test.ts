/*
 * Tries out how a city's cosmetics record is mended, filled, worn, bought for gold and taken over
 * from the server, and in which months the shop shows a set. The tests run the commands on `root`,
 * a new city made before each test, and compare the answer, which is null for success and a
 * translated message for a refusal. Calls within a test build on each other: a look granted by one
 * can be worn or listed by the next.
 */
import { beforeEach, expect, it } from 'vitest';
import { t } from '../i18n';
import { DAY_MINUTES } from '../spans';
import { newCity } from '../state/newcity';
import { COS_SLOTS, COSMETICS, slotCosmetics } from '../tables/cosmetics';
import type { City } from '../types/city';
import {
  bannerColorOf,
  buyCosmeticGold,
  grantChainCosmetic,
  grantCosmetics,
  inShopNow,
  listCosmetic,
  normCosmetics,
  ownsCosmetic,
  selectCosmetic,
  selectedCosmetic,
  showcaseMonth,
  unlockEarnedLooks,
} from './cosmrules';

let root: City;

beforeEach(() => {
  root = newCity(5);
});

it('has one free look for each slot, and it comes first', () => {
  for (const slot of COS_SLOTS) {
    expect(slotCosmetics(slot).map((look) => look.src === 'base')).toEqual(slotCosmetics(slot).map((_, i) => i === 0));
  }
  expect(new Set(COSMETICS.map((look) => look.id)).size).toBe(COSMETICS.length);
});

it('mends a broken record', () => {
  // The entries fail in different ways: a duplicate, a base look that is never stored as owned, a
  // name found on plain objects, a number, a look in the wrong slot, looks that aren't owned.
  const record = {
    own: ['keep.azure', 'keep.azure', 'keep.classic', 'constructor', 7, 'wall.sand'],
    sel: { keep: 'wall.sand', wall: 'wall.sand', banner: 'banner.azure', hero: 'hero.natural', pattern: 3 },
    skins: ['mage.time', 'toString'],
    new: ['wall.sand', 'wall.rose'],
  };
  Object.assign(root, { cosm: record });
  normCosmetics(root);
  expect(root.cosm).toEqual({
    own: ['keep.azure', 'wall.sand'],
    sel: { wall: 'wall.sand' },
    skins: ['mage.time'],
    new: ['wall.sand'],
  });
  for (const junk of [null, 'own', ['keep.azure']]) {
    Object.assign(root, { cosm: junk });
    normCosmetics(root);
    expect(root.cosm).toEqual({ own: [], sel: {} });
  }
});

it('wears only owned looks of the slot, and the banner follows the keep', () => {
  expect(selectCosmetic(root, 'keep', 'keep.starfall')).toBe(t('cos.err.locked'));
  expect(selectCosmetic(root, 'wall', 'keep.classic')).toBe(t('net.cmd.bad'));
  expect(grantChainCosmetic(root, 'keep.starfall')).toBeNull();
  expect(selectCosmetic(root, 'keep', 'keep.starfall')).toBeNull();
  // No banner is chosen, so the colour comes from the roof of the keep look just put on.
  expect(bannerColorOf(root.cosm)).toBe(0x5a2a8a);

  expect(listCosmetic(root, 'keep.starfall')).toBeNull();
  // `new` stays as an empty list because listing filters it, while the choice is deleted from
  // `sel`.
  expect(root.cosm).toEqual({ own: [], sel: {}, new: [] });
  expect(selectedCosmetic(root.cosm, 'keep').id).toBe('keep.classic');
  expect(listCosmetic(root, 'keep.starfall')).toBe(t('tok.err.notOwned'));
  expect(listCosmetic(root, 'keep.azure')).toBe(t('net.cmd.bad'));
});

it('sells looks for gold to a lord with a great castle', () => {
  const buy = () => buyCosmeticGold(root, root, 'banner.royal');
  const cost = 2 * DAY_MINUTES * 20;
  root.treasury = cost + 7;
  // The treasury holds enough here, so the hall is asked about before the money.
  expect(buy()).toBe(t('cos.err.hall', { n: 10 }));
  Object.assign(root.plots[0] ?? {}, { level: 10 });
  expect(buy()).toBeNull();
  expect(root.treasury).toBe(7);
  expect(buy()).toBe(t('tok.err.owned'));
  // Only 7 gold is left by now, so this one fails on its price.
  expect(buyCosmeticGold(root, root, 'banner.crimson')).toBe(t('game.err.noGoldCost', { cost }));
});

it('hands out what achievements and milestones have earned, once', () => {
  root.achievements = { kills: 2 };
  Object.assign(root.plots[0] ?? {}, { level: 3 });
  unlockEarnedLooks(root);
  // The order is that of the COSMETICS table, which unlockEarnedLooks walks from front to back.
  const earned = ['keep.azure', 'orn.torch', 'pat.stripe', 'pat.chevron', 'icon.sword', 'hero.ember'];
  expect(root.cosm.own).toEqual(earned);
  unlockEarnedLooks(root);
  expect(root.cosm.own).toEqual(earned);
});

// In the season rows only a `title:season` award ending in `_1` counts; `top3`, a box and an
// alliance's title don't match the pattern.
it.each([
  ['a New Age', 'age', { age: 2 }, true],
  ['the first Age', 'age', { age: 1 }, false],
  ['the first place in a season', 'season', { seasonAw: ['box:s4_war_1', 'title:season4_war_1'] }, true],
  ['another place', 'season', { seasonAw: ['title:season4_war_top3', 'box:s4_war_1'] }, false],
  ['a place of his alliance', 'season', { seasonAw: ['title:season4_ally_1'] }, false],
] as const)('for %s gives looks of the source %s', (_, src, past, given) => {
  Object.assign(root, past);
  unlockEarnedLooks(root);
  const looks = COSMETICS.filter((look) => look.src === src);
  // An empty list would let the next comparison pass without testing a single look.
  expect(looks.length).toBeGreaterThan(5);
  expect(looks.map(({ id }) => ownsCosmetic(root, id))).toEqual(looks.map(() => given));
});

it('takes over what the server says the lord owns', () => {
  grantChainCosmetic(root, 'hero.halo');
  selectCosmetic(root, 'hero', 'hero.halo');
  expect(grantCosmetics(root, { own: ['wall.coral'] })).toBeNull();
  expect(root.cosm).toMatchObject({ own: ['wall.coral'], sel: {} });
  expect(grantCosmetics(root, 'all')).toBe(t('net.cmd.bad'));
  expect(ownsCosmetic(root, 'wall.coral')).toBe(true);
});

it('shows each set in its month', () => {
  const november = Date.UTC(2026, 10, 10);
  expect(showcaseMonth('keep.blossom', november)).toBe('2026-11');
  // The month number modulo 4 picks the set: 11 gives 3, blossom; 12 gives 0, dragonfire; 1 gives
  // winter, hence January of the next year.
  expect(showcaseMonth('wall.winter', november)).toBe('2027-01');
  expect(showcaseMonth('keep.coral', november)).toBe('');
  expect(['keep.blossom', 'wall.winter', 'keep.coral', 'keep.azure'].map((id) => inShopNow(id, november))).toEqual([
    true,
    false,
    true,
    false,
  ]);
});
