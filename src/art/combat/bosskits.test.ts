import { expect, test } from 'vitest';
import { MONSTERS } from '../../core/tables/monsters';
import { bossMoveKit } from './bosskits';

test('each boss fights in his own way', () => {
  const bosses = Object.keys(MONSTERS).filter((type) => MONSTERS[type]?.boss);
  const plain = bosses.filter((type) => bossMoveKit(type) === bossMoveKit());
  expect(plain, 'without moves in BOSS_MOVE_KITS').toEqual([]);
});
