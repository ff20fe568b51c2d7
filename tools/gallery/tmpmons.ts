/*
 * A scene fixture that sets out fourteen kinds of monster in two rows of seven, with a camera that
 * is placed once and then left alone.
 */
import { newCity } from '../../src/core/city';
import { MONSTERS } from '../../src/core/monsters';
import type { City } from '../../src/core/types/city';

/** A parade of monsters in the square before the camera. */
export function city(): City {
  const made = newCity(7);
  const kinds = [
    'blob',
    'runner',
    'brute',
    'hawk',
    'golem',
    'demon',
    'glutton',
    'giant',
    'lair',
    'turtle',
    'rival',
    'frost',
    'spitter',
    'charger',
  ];
  // Index 9 stands at x = -18 + 6 × 2 = -6 and z = -6 + 9 = 3. Most of the extra fields at the end
  // hang on the index, so a new order of the kinds would give them to other monsters.
  made.monsters = kinds.map((type, i) => ({
    id: 100 + i,
    type,
    zone: 0,
    level: 12,
    hp: 60,
    maxHp: 100,
    x: -18 + 6 * (i % 7),
    z: -6 + 9 * Math.floor(i / 7),
    hx: 0,
    hz: 0,
    tx: 0,
    tz: 0,
    face: -1.2,
    target: -1,
    atkCd: 1,
    timer: 0,
    boss: MONSTERS[type]?.boss === true,
    dmgBy: null,
    ...(i === 2
      ? { ag: 2 }
      : i === 3
        ? { el: 1 }
        : i === 0
          ? { sl: 1e9 }
          : i === 4
            ? { bn: { d: 1, e: 1e9 } }
            : type === 'rival'
              ? { cls: 'warrior', nm: 'Ayla', lord: 1 }
              : {}),
  }));
  return made;
}

import type { CityView } from '../../src/view/city';
export const frames = 40;
/**
 * Answers the function that runs before each frame; its empty list means that no events happen.
 */
export const director = () => (view: CityView, _city: City, frame: number) => {
  if (frame === 0) {
    view.pitch = 0.55;
    view.focus(0, 0, 34);
  }
  return [];
};
