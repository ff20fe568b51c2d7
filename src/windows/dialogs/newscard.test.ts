import { expect, test, vi } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { Hero } from '../../core/types/hero';
import type { News } from '../../core/types/news';
import type { Ui } from '../ui';
import { showNews } from './newscard';

const shown = vi.hoisted(() => [] as string[]);
vi.mock('./frame', () => ({ openModal: (_: unknown, html: string) => shown.push(html), closeModal() {} }));
vi.mock('../../art/sound/mixer', () => ({ playCue() {} }));
vi.mock('../../art/pictures/lord', async (real) => ({
  ...(await real<object>()),
  trophyPicture: (_: string, heroes: readonly Hero[]) => heroes.map(({ name }) => name).join(),
}));

test('of many ends the great ones, which come first, are in sight, the others wait, and the log has what is too much', () => {
  const ui = {
    modalBox: { classList: { add() {} }, querySelector: () => null, querySelectorAll: () => [] },
  } as unknown as Ui;
  const small = Array.from({ length: 40 }, (_, i): News => ({ k: `${i}`, rank: 'word', text: `news ${i}.` }));
  showNews(ui, [{ k: 'arena', rank: 'end', title: 'The tournament', text: '' }, ...small], 'court');
  expect(shown[0]).toContain('The tournament');
  expect(shown[0]).toContain('11 more');
  expect(shown[0]).not.toContain('news 39.');
  const [inSight = '', rest] = shown[0]?.split('<div hidden>') ?? [];
  expect(inSight.match(/epline/g)).toHaveLength(3);
  expect(rest).toContain('news 2.');
});

test('a fall in the other city shows who was there, not those of the same number here', () => {
  const [home, realm] = [newCity(1), newCity(2, 1)];
  home.realm = realm;
  for (const [city, name] of [[home, 'Ada'] as const, [realm, 'Bo'] as const])
    city.heroes = [{ ...newHero(city, 5), id: 7, name }];
  const modalBox = { classList: { add() {} }, querySelector: () => null, querySelectorAll: () => [] };
  const told = ([0, 1] as const).map((w) => {
    showNews({ s: realm, home, modalBox } as unknown as Ui, [
      { k: 'fall', rank: 'moment', w, text: '', picture: 'trophy lich 7' },
    ]);
    return shown.at(-1)?.match(/Ada|Bo/)?.[0];
  });
  expect(told).toEqual(['Ada', 'Bo']);
});
