import { expect, test, vi } from 'vitest';
import { oldCityPicture } from '../../art/pictures/oldcity';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { AGE_NODES } from '../../core/tables/ages';
import type { Told } from '../../core/types/news';
import type { OfflineReport } from '../../core/types/report';
import { newDesk, noteHeard, putDown } from '../../game/news/desk';
import { spokenNews } from '../../game/news/spokennews';
import { startNewAge } from '../../game/town/newage';
import { memoryStorage } from '../../settings/memorystorage';
import { ageAskHtml } from '../../windows/manage/age';
import type { Shell } from '../context';
import { keepLastLook, tellNewAge } from './newage';

vi.mock('../../city/portrait', () => ({ portrait: () => 'data:old' }));

test('a New Age is told once, with the old city, its legends and its points, however late its page comes', () => {
  vi.stubGlobal('localStorage', memoryStorage());
  const root = newCity(5);
  root.realm = newCity(6, 1);
  const space = root.realm.plots[5];
  if (space) Object.assign(space, { type: 'spacetech', level: 3 });
  const ece = Object.assign(newHero(root, 90), { name: 'Ece Kaya' });
  root.heroes.push(ece);
  const desk = newDesk();
  const heard = (k: string) => noteHeard(desk, k, 0);
  const ui = { desk, heard, serverNow: () => 0, tell: (news: Told) => putDown(desk, spokenNews(news), 0) };
  const shell = { root, shownCity: root, ui } as unknown as Shell;
  tellNewAge(shell);
  expect(desk.list).toEqual([]);

  // Of the old city's last night nobody is told in the new one.
  ui.tell({ k: 'report 1', rank: 'kept', text: '', report: {} as OfflineReport });
  for (const k of ['raid 1', 'raid 2']) ui.tell({ k, rank: 'word', w: 1, text: 'Robbed', bad: true, loss: true });
  heard('raid 1');
  expect(desk.losses).toHaveLength(1);
  keepLastLook(shell);
  expect(desk.losses).toEqual([]);
  expect(startNewAge(root, true)).toBeNull();
  root.time += 500;
  tellNewAge(shell);
  const [told] = desk.list;
  const points = root.ageHist?.at(-1)?.pts;
  expect(told).toMatchObject({ title: 'Age 2 has begun', gains: [{ text: `+${points} Age points` }] });
  expect(oldCityPicture(Number(told?.picture?.split(' ')[1]))).toBe('data:old');
  expect(told?.rows).toEqual([[expect.stringContaining('Ece Kaya'), 'Now a legend']]);
  noteHeard(desk, told?.k ?? '', 0);
  tellNewAge(shell);
  expect(desk.list).toEqual([]);

  // Whoever has all gifts is sent to choose none, and knows it before the next Age.
  const again = () => {
    const later = newDesk();
    tellNewAge({ root, ui: { tell: (news: Told) => putDown(later, spokenNews(news), 0) } } as unknown as Shell);
    return [later.list[0]?.go?.label, ageAskHtml(root).includes('no new gifts')];
  };
  expect(again()).toEqual(['Choose your gift', false]);
  root.ageTree = Object.fromEntries(AGE_NODES.map(({ id, cost }) => [id, cost.length]));
  expect(again()).toEqual([undefined, true]);
  vi.unstubAllGlobals();
});
