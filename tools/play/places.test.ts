import { expect, it } from 'vitest';
import type { City } from '../../src/core/types/city';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { Errands } from './errands';
import { govern } from './lord';
import { cityPair } from './pair';
import { firstWrong, openVigil, standstill, watch } from './vigil';

/** A river runs between the city and where its foes gather. */
const RIVER_PLACE = '911.5,1421.1';
const TICKS = 12 * 1200;
const LOOK_TICKS = 100;

/** One alarm follows the other. */
function hurry({ raid, siege }: City): void {
  if (raid.active || siege?.active) return;
  raid.timer = Math.min(raid.timer, 60);
  if (siege) siege.timer = Math.min(siege.timer, 100);
}

it('life goes on in a New Realm on a river, whoever comes against it', () => {
  const root = cityPair(RIVER_PLACE);
  const { realm } = root;
  if (!realm) throw new Error('there is no New Realm');
  setEffects(false);
  const vigil = openVigil(realm);
  const errands = new Errands(root, 7);
  for (let i = 0; i < TICKS; i++) {
    if (i % LOOK_TICKS === 0) {
      govern(root, () => {});
      hurry(realm);
      errands.look();
      watch(vigil, realm);
    }
    gameTick(root, i);
  }
  expect(standstill(vigil)).toBeNull();
  expect(firstWrong(root)).toBeNull();
  expect(vigil.ended).toBeGreaterThan(5);
});
