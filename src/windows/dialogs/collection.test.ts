import { expect, test } from 'vitest';
import { BESTIARY } from '../../core/formulas/collection';
import { t } from '../../core/i18n';
import { newCity } from '../../core/state/newcity';
import { EN } from '../../texts/en/index';
import { type CollectionState, collectionHtml } from './collection';

const state: CollectionState = { tab: 'beasts', world: 0, beast: '', ro: false, cx: true };
const mob = BESTIARY.find(({ cat, group }) => cat === 'mob' && group === 0)?.id ?? '';

test.each([
  [0, 'unk', '—', 'width:0%'],
  [1, '', '/ 25', 'width:4%'],
  [50, '', '/ 100', 'width:33%'],
  [500, 'gold', t('col.beast.maxed'), 'width:100%'],
])('a species with %i kills shows the way to its next medal', (kills, cls, next, bar) => {
  const city = newCity(1);
  city.col.kills[mob] = kills;
  const row = collectionHtml(city, state)
    .split('<div class="cbeast')
    .find((part) => part.includes(`data-v="${mob}"`));
  for (const part of [cls, next, bar]) expect(row).toContain(part);
});

test.each([
  ['turtle', 'col.mdesc.turtle'],
  ['glyptodon', 'col.species.glyptodon'],
  ['moonhorror', 'col.mdesc.other'],
])('%s is told of by its kind, else by its body', (beast, story) => {
  const city = newCity(1);
  city.col.kills[beast] = 1;
  const world = BESTIARY.find(({ id }) => id === beast)?.group ?? 0;
  expect(collectionHtml(city, { ...state, world, beast })).toContain(t(story));
});

test('whatever is told of a kind is told of one that lives', () => {
  const kinds = Object.keys(EN).flatMap((key) => /^col\.species\.(.+)/.exec(key)?.[1] ?? []);
  expect(kinds.length).toBeGreaterThan(0);
  expect(kinds.filter((kind) => !BESTIARY.some(({ id }) => id === kind))).toEqual([]);
});

test('titles of another lord can be read, not put on', () => {
  const city = newCity(1);
  city.col.tt.push('scout');
  const titles = (ro: boolean): string => collectionHtml(city, { ...state, tab: 'titles', ro });
  expect(titles(false)).toContain('data-v="scout"');
  expect(titles(true)).not.toContain('colTitle');
  expect(titles(false)).toContain(t('col.ttl.noneShown'));
  city.col.show = 'scout';
  expect(titles(false)).toContain('class="ctitle got cur"');
});
