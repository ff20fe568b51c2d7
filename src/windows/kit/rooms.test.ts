import { expect, test, vi } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { buttonOf } from '../action';
import { horizonHtml } from '../advice/horizon';
import type { Ui } from '../ui';
import { Tours } from './rooms';

vi.mock('../dialogs/frame', () => ({ openModal() {}, closeModal() {} }));

test('while the keeps are fought for, the card of the great wars leads into that war', () => {
  const open = vi.fn();
  const { actions } = new Tours({ windows: { pvp: { open } } } as unknown as Ui);
  const card = horizonHtml(newCity(1), { pvp: true, warLive: true });
  const [, act = '', value = ''] = /data-act="(\w+)" data-v="(\w+)">Watch live/.exec(card) ?? [];
  const button = actions[act];
  if (button) buttonOf(button).run(value, {} as Element);
  expect(open).toHaveBeenCalledWith('keep', true);
});
