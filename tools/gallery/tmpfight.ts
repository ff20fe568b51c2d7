/*
 * A scene fixture with five large monsters in a row and an arena fight with made-up numbers. The
 * director sets camera and fight at frame 0 and then answers single events at fixed frames, so
 * that each run shows the same course.
 */
import { newCity } from '../../src/core/city';
import { MONSTERS } from '../../src/core/monsters';
import type { City } from '../../src/core/types/city';
import type { CityView } from '../../src/view/city';
import { watchFight } from '../../src/view/fights';
export function city(): City {
  const made = newCity(7);
  const kinds = ['golem', 'demon', 'glutton', 'worldboss', 'giant'];
  // Ids and places follow the order of the list: the fourth gets id 103 and x = -16 + 24 = 8,
  // which the events below repeat as plain numbers.
  made.monsters = kinds.map((type, i) => ({
    id: 100 + i,
    type,
    zone: type === 'worldboss' ? -2 : 0,
    level: 60,
    hp: 60,
    maxHp: 100,
    x: -16 + 8 * i,
    z: -4,
    hx: 0,
    hz: 0,
    tx: 0,
    tz: 0,
    face: -1.4,
    target: -1,
    atkCd: 1,
    timer: 0,
    boss: MONSTERS[type]?.boss === true,
    dmgBy: null,
  }));
  return made;
}
/**
 * `n` in the address sets another number; with 30 the run ends at frame 29, before the cast and
 * the attacks.
 */
export const frames = Number(new URLSearchParams(location.search).get('n') ?? 62);
export const director = () => (view: CityView, c: City, frame: number) => {
  if (frame === 0) {
    view.pitch = 0.5;
    view.focus(0, 0, 40);
    const epic = {
      names: ['Ashford', 'Grimhold the Long-Named'],
      att: 0,
      won: true,
      gold: 4200,
      sum: {},
      waves: [
        { name: 'A', u: 1 },
        { name: 'B', u: 3 },
      ],
    };
    const show = view.arenaShow as unknown as Record<string, unknown>;
    Object.assign(show, {
      epic,
      endAge: -1,
      duelCards: [
        { icon: '⚔️', name: 'Ayla', lv: 30 },
        { icon: '🛡️', name: 'Borin', lv: 28 },
      ],
      // Fills the object it is handed and returns nothing, so the figures stay the same all
      // through.
      epicStat: (o: any) => {
        o.n = [120, 64];
        o.hp = [0.7, 0.4];
        o.mo = [0.8, 0.2];
        o.loot = 0.5;
      },
    });
    // Comes after the show has its `epic` and cards.
    watchFight(view, { ours: [], theirs: [], epic } as never);
    view.focus(0, 0, 40);
  }
  if (frame === 36)
    return [
      { t: 'atk', kind: 'monster', x: -16, z: -4, tx: -15, tz: 1, hv: false },
      { t: 'atk', kind: 'monster', x: 0, z: -4, tx: 0, tz: 0, hv: true },
    ];
  if (frame === 20) {
    // Takes the demon out of the city and uses its last place for the event.
    const g = c.monsters.splice(1, 1);
    return [{ t: 'kill', x: g[0]?.x, z: g[0]?.z, type: 'demon', boss: true }];
  }
  if (frame === 30) return [{ t: 'wbCast', id: 103, type: 'worldboss', i: 0, x: 8, z: -4, ax: 6, az: 8 }];
  return [];
};
