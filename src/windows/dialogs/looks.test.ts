import { expect, test } from 'vitest';
import { cosmeticGoldPrice } from '../../core/formulas/cosmrules';
import { fmtNum, t } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import { COSMETIC_BY_ID, type Cosmetic } from '../../core/tables/cosmetics';
import { cosmeticCard, cosmeticSwatch } from './looks';

const look = (id: string): Cosmetic => {
  const found = COSMETIC_BY_ID[id];
  if (!found) throw new Error(id);
  return found;
};

function lord(castle: number, treasury = 0) {
  const city = newCity(1);
  if (city.plots[0]) city.plots[0].level = castle;
  city.treasury = treasury;
  return city;
}

const NOON = Date.UTC(2026, 2, 15, 12);

test.each([
  ['gold before castle 10', 'wall.marble', 9, 1e12, NOON, '', t('cos.req.goldHall', { d: 3, n: 10 })],
  ['gold with an empty treasury', 'wall.marble', 10, 0, NOON, 'data-act="cosGold"', 'disabled'],
  ['gold with enough of it', 'wall.marble', 10, 1e12, NOON, 'data-act="cosGold"', '💰'],
  ['gems while their number is unknown', 'wall.coral', 10, 0, undefined, '', t('cos.req.shop', { n: 150 })],
  ['gems', 'wall.coral', 10, 0, NOON, 'data-act="gem"', t('cos.req.shop', { n: 150 })],
  ['owned by all', 'wall.stone', 1, 0, undefined, 'data-act="cosPick" data-v="wall:wall.stone"', '✓'],
] as const)('a card says what a look asks for: %s', (_, id, castle, gold, now, action, words) => {
  const city = lord(castle, gold);
  const card = cosmeticCard(city, look(id), [], city, now);
  expect(card).toContain(action);
  expect(card.includes('data-act')).toBe(action !== '');
  expect(card).toContain(words);
  if (words === 'disabled') expect(card).toContain(fmtNum(cosmeticGoldPrice(city, look(id))));
});

test('a showcase look is on sale in its own month only', () => {
  const city = lord(10);
  const onSale = [1, 2, 3, 4].map((month) =>
    cosmeticCard(city, look('wall.winter'), [], city, Date.UTC(2026, month, 15, 12)).includes('data-act="gem"'),
  );
  expect(onSale.filter(Boolean)).toHaveLength(1);
});

test('a look without a colour of its own shows what it will take on', () => {
  const city = lord(10);
  expect(cosmeticSwatch(city, look('wall.stone'))).toContain('rgb(168,162,150)');
  city.cosm.own.push('keep.azure');
  city.cosm.sel.keep = 'keep.azure';
  expect(cosmeticSwatch(city, look('banner.hall'))).toContain('#2f5fa8');
});
