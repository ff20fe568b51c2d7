import type { City } from '../../src/core/types/city';
import { table } from './chronicle';
import { Errands } from './errands';
import { liveThrough } from './life';
import { cityPair } from './pair';
import { kindsOfPlaces } from './places';
import { firstWrong, openVigil, standstill, type Vigil, watch } from './vigil';

/** Cities on all kinds of isles, and whether anything in them stands still: `npm run play -- places [days] [seed]`. */

export function play([days = '2', seed = '7']: readonly string[] = []): void {
  for (const place of kindsOfPlaces(Number(seed))) {
    const root = cityPair(`${place.x},${place.y}`);
    const vigils = new Map<City, Vigil>();
    const errands = new Errands(root, Number(seed));
    liveThrough(
      1 + Number(days),
      Number(seed),
      {
        look: (home) => {
          errands.look();
          for (const city of home.realm ? [home, home.realm] : [home]) {
            const vigil = vigils.get(city) ?? openVigil(city);
            vigils.set(city, vigil);
            watch(vigil, city);
          }
        },
      },
      { root, day: 1 },
    );
    const wrong = firstWrong(root);
    const rows = [...vigils].map(([city, vigil]) => {
      const { alarm, hunt, hunter, bound } = vigil.longest;
      const land = city.world === 1 ? 'New Realm' : 'home';
      const seconds = [alarm, hunt, hunter, bound].map(Math.round);
      return [land, vigil.ended, ...seconds, city.heroes.length, city.totals.deaths, standstill(vigil) ?? 'lives'];
    });
    console.log(`\n  ${place.x},${place.y}: ${place.river ? 'river, ' : ''}${place.tags.join(', ')}`);
    table(
      ['land', 'alarms', 'longest alarm', 'no hunt', 'hunter stuck', 'bound in vain', 'heroes', 'deaths', ''],
      rows,
    );
    if (wrong) console.log(`  ${wrong}`);
    if (wrong || [...vigils.values()].some((vigil) => standstill(vigil))) process.exitCode = 1;
  }
}
