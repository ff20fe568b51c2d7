import { CLASSES } from '../../src/core/tables/classes';
import { MONSTERS } from '../../src/core/tables/monsters';
import type { City } from '../../src/core/types/city';
import type { Monster } from '../../src/core/types/monster';
import { grownCity } from '../bench/growncity';
import type { SceneDirector } from './scene';

/** For pictures of figures as the game shows them: every hero class on a meadow, before it the common monsters. */

const MEADOW = { x: 66, z: 8 } as const;
const ROW = 7;

/** Places side by side, row behind row; `way` is where the rows go. */
const place = (i: number, way: 1 | -1, gap: number) => ({
  x: MEADOW.x + way * (2.5 + gap * Math.floor(i / ROW)),
  z: MEADOW.z + gap * ((i % ROW) - (ROW - 1) / 2),
});

export function city(): City {
  const stage = grownCity(CLASSES.length, 2);
  CLASSES.forEach(({ id }, i) => {
    const hero = stage.heroes[i];
    if (!hero) return;
    Object.assign(hero, { cls: id, state: 'idle', goal: { k: 'idle' }, face: 0, ...place(i, -1, 1.9) });
    delete hero.skin;
  });
  const common = Object.entries(MONSTERS).filter(([, def]) => !def.boss && !def.mini && def.model !== 'lair');
  stage.monsters = common.slice(0, 3 * ROW).map(([type], i): Monster => {
    const { x, z } = place(i, 1, 2.4);
    const life = { level: 5, hp: 50, maxHp: 50, target: -1, atkCd: 9, timer: 0, boss: false, dmgBy: null };
    return { id: 90_000 + i, type, zone: 0, x, z, hx: x, hz: z, tx: x, tz: z, face: Math.PI, ...life };
  });
  return stage;
}

export const director = (): SceneDirector => (view) => {
  view.focus(MEADOW.x, MEADOW.z, 24);
  return [];
};

export const frames = 14;
