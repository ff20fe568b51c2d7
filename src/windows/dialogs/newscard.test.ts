import { expect, test, vi } from 'vitest';
import type { News } from '../../core/types/news';
import type { Ui } from '../ui';
import { showNews } from './newscard';

const shown = vi.hoisted(() => [] as string[]);
vi.mock('./frame', () => ({ openModal: (_: unknown, html: string) => shown.push(html), closeModal() {} }));
vi.mock('../../art/sound/mixer', () => ({ playCue() {} }));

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
