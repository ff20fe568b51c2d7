import { expect, it } from 'vitest';
import { HOUR_S } from '../../core/spans';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { cityZones } from '../../core/tables/zones';
import { killMonster } from '../hunt/loot';
import { spawnMonster } from '../hunt/spawn';
import { catchUp } from '../step/away';
import { prepareStep } from '../step/step';
import { seesRaids } from './raidside';

it.each([
  ['while his lord plays', false],
  ['in a night', true],
])(
  'a boss who falls for the first time %s turns the raids to his side, and it is told which watchtowers they pass then',
  (_, away) => {
    const city = newCity(4);
    city.heroes = [newHero(city, 20)];
    const [ground, zone] = [city.zones[1], cityZones(city)[1]];
    if (!ground || !zone) throw new Error('no ground');
    ground.unlocked = true;
    const later = structuredClone(city);
    Object.assign(later.zones[1] ?? {}, { bossKills: 1 });
    const plot = city.plots.findIndex((_, i) => seesRaids(city, i) && !seesRaids(later, i));
    Object.assign(city.plots[plot] ?? {}, { type: 'tower', level: 1 });
    if (away) ground.pace = { kills: 9, bosses: 1, k0: 0, b0: 0 };
    const told = [1, 2].map(() => {
      if (away) catchUp(city, HOUR_S, HOUR_S, false);
      else {
        const boss = spawnMonster(city, zone.boss, zone.bossLevel, 1, 100, 0, true);
        prepareStep(city);
        killMonster(city, boss, city.heroes[0]);
      }
      return city.log.filter(({ k }) => k === 'def.log.blind').length;
    });
    expect(told).toEqual([1, 1]);
  },
);
