import { expect, test } from 'vitest';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import type { BuildingId } from '../../core/tables/buildings';
import type { City } from '../../core/types/city';
import { arenaFight } from '../../game/battles/arena';
import { dispatchCommand } from '../../game/orders/commands';
import { agendaOf } from './agenda';
import { watch } from './chores';
import { brief, firstMatch, leisure } from './free';

const BUILT = { level: 1, revenue: 0, builtAt: 0 } as const;

/** A small city with one building, and heroes of a class. */
function small(type: BuildingId, cls = 'warrior'): City {
  const city = newCity(5);
  city.plots[3] = { type, ...BUILT };
  city.heroes = Array.from({ length: 6 }, () => newHero(city, 4, cls));
  return city;
}
const free = (city: City): (string | undefined)[] =>
  [...brief(city), firstMatch(city), ...leisure(city)].flatMap((step) => step?.key ?? []);

test.each<[string, () => City, string, (city: City) => unknown]>([
  [
    'a story waits for his answer',
    () => Object.assign(small('inn'), { cityEvent: { id: 'quarrel', until: 90, heroes: [1, 2] } }),
    'story:quarrel',
    (city) => dispatchCommand(city, 0, 'evChoice', [1]),
  ],
  [
    'the last minute of a work is his for the asking',
    () => {
      const city = small('inn');
      city.plots[3] = { type: 'inn', ...BUILT, build: { end: city.time + 50, to: 2 } };
      return city;
    },
    'finish:3',
    (city) => dispatchCommand(city, 0, 'finishNow', [3]),
  ],
  [
    'nobody has been chosen for the first match',
    () => small('arena'),
    'champions',
    (city) => dispatchCommand(city, 0, 'pick', [city.heroes[2]?.id]),
  ],
  [
    'he has missed the first match',
    () => {
      const city = small('arena');
      arenaFight(city);
      return city;
    },
    'match',
    (city) => dispatchCommand(city, 0, 'arenaSeen', []),
  ],
  [
    'the city has earned a look',
    () => Object.assign(small('inn'), { cosm: { own: ['pat.stripe'], new: ['pat.stripe'], sel: {} } }),
    'wear',
    (city) => dispatchCommand(city, 0, 'cosmSel', ['pattern', 'pat.stripe']),
  ],
  [
    'the guild teaches what nobody needs',
    () => small('guild', 'ranger'),
    'focus',
    (city) => dispatchCommand(city, 0, 'focus', [3, 'ranged']),
  ],
])('%s: it is offered without any gold, until it is done', (_, made, key, act) => {
  const city = Object.assign(made(), { treasury: 0 });
  expect(free(city)).toContain(key);
  expect(act(city)).not.toBeTypeOf('string');
  expect(free(city)).not.toContain(key);
});

test('who has nothing else to do sees a hero who fights, and goes on seeing him', () => {
  const city = small('inn');
  const [sleeper, hunter, other] = city.heroes;
  if (!sleeper || !hunter || !other) throw new Error('no heroes');
  for (const hero of city.heroes) hero.state = 'busy';
  hunter.state = 'hunting';
  expect(watch(city)?.way.v).toBe(`${hunter.id}`);
  sleeper.state = 'hunting';
  expect(watch(city)?.way.v).toBe(`${hunter.id}`);
  hunter.state = 'busy';
  expect(watch(city)?.way.v).toBe(`${sleeper.id}`);
  expect(agendaOf(city).steps.length).toBeGreaterThan(0);
  city.lair.id = 9;
  expect(watch(city)?.way.act).toBe('focusLair');
});
