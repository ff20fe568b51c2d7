import { PORTAL_PLOT } from '../../src/core/map/layout';
import { heroMaxHp, newHero } from '../../src/core/state/hero';
import type { City } from '../../src/core/types/city';
import { dispatchCommand } from '../../src/game/orders/commands';
import { buildUp, grownCity } from '../bench/growncity';

/** A grown home that has founded its New Realm there, where veterans hunt. */
export function cityPair(place: string): City {
  const root = grownCity(50, 0);
  root.treasury = 1e9;
  root.plots[0] = { type: 'townhall', level: 10, revenue: 0, builtAt: 0 };
  root.plots[PORTAL_PLOT] = { type: 'warp', level: 1, revenue: 0, builtAt: 0 };
  const refused = dispatchCommand(root, 0, 'found', [place]);
  const { realm } = root;
  if (!realm) throw new Error(String(refused));
  realm.treasury = 1e7;
  for (let i = 0; i < 15; i++) {
    const hero = newHero(realm, 85 + i);
    Object.assign(hero, { weapon: 6, armor: 6, training: 27, rune: 8, gold: 1e6, x: i, z: 8 });
    hero.hp = heroMaxHp(realm, hero);
    realm.heroes.push(hero);
  }
  return root;
}

/** The same with every kind of building that may stand in either city. */
export function builtPair(place: string): City {
  const root = cityPair(place);
  if (root.realm) buildUp(root.realm);
  return root;
}
