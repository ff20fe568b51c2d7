import type { CameraMove, CameraPose } from '../../city/flight';
import { t } from '../../core/i18n';
import { WORLD_BOSS_SPOT } from '../../core/map/layout';
import { sectorPoint } from '../../core/map/zonegeo';
import { facing } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { WORLD_BOSSES } from '../../core/tables/worldboss';
import { cityZones, ZONES, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import type { Monster } from '../../core/types/monster';

/** What the opening film shows: camera flights over the player's own land, each with its line of the story. */

interface Picture {
  /** Phase of the day: 0.25 noon, 0.75 midnight. */
  readonly day?: number;
  readonly move: CameraMove;
  /** Where the camera is at a part of the shot; nothing to keep to the move. */
  readonly live?: (f: number) => CameraPose | undefined;
  /** The flight starts from where the camera is. */
  readonly cont?: true;
  /** Without the world boss. */
  readonly noWb?: true;
  /** A great boss stands there: the picture moves down until its head shows below the film's bar. */
  readonly tall?: true;
}

export interface IntroShot extends Picture {
  readonly text: string;
  readonly sec: number;
  /** The next shot follows without a dissolve, and its text runs on. */
  readonly flow?: true;
  readonly title?: true;
}

const MORNING = 0.08;
const DUSK = 0.43;
const NIGHT = 0.56;
const EMBER = 0.49;

const DEGREES = 180 / Math.PI;
const BOSS_DEPTH = 0.7;

const compass = ([x, z]: Point): number => Math.atan2(z, x) * DEGREES;

/** Looks at a point from a direction of the compass. */
function orbit([x, z]: Point, degrees: number, dist: number, pitch: number): CameraPose {
  return { x, z, dist, yaw: Math.PI / 2 - degrees / DEGREES, pitch };
}

type Orbit = readonly [degrees: number, dist: number, pitch: number];

/** Flies around a point; the shorter way round. */
function around(at: Point, from: Orbit, to: Orbit): CameraMove {
  return { from: orbit(at, ...from), to: orbit(at, ...to) };
}

const bossSpot = (zone: Zone): Point => sectorPoint(zone, BOSS_DEPTH, 0);

type ShotName = 'dawn' | 'altar' | 'lich' | 'lichNear' | 'ash' | 'quarry' | 'city' | 'heroes' | 'dragon' | 'home';

function introShots(city: City, home: CameraPose): Readonly<Record<ShotName, Picture>> {
  const zones = cityZones(city);
  const atHome = zones === ZONES;
  const centre: Point = [0, 0];
  const altar = compass(WORLD_BOSS_SPOT);

  /** Closes in on the boss of a zone. */
  const zoneShot = (n: number, turn: number, dist = 30, pitch = 0.46): CameraMove => {
    const boss = city.monsters.find((monster) => monster.boss && monster.zone === n && monster.hp > 0);
    const zone = zones[n];
    const at: Point = boss ? [boss.x, boss.z] : zone ? bossSpot(zone) : centre;
    const u = compass(at);
    return { ...around(at, [u + turn, dist, pitch], [u, 0.62 * dist, 0.3]), ease: 'out' };
  };
  const followHero = (f: number): CameraPose | undefined => {
    const hero = city.heroes.find(({ state }) => state !== 'dead' && state !== 'gone');
    return hero && { x: hero.x, z: hero.z, dist: 11 - 2 * f, yaw: 2 + 0.8 * f, pitch: 0.5 - 0.05 * f };
  };

  return {
    dawn: {
      day: MORNING,
      move: {
        from: { x: -60, z: -60, dist: 210, yaw: 3.9, pitch: 0.3 },
        to: { x: 0, z: 0, dist: 120, yaw: 4.4, pitch: 0.55 },
      },
    },
    altar: {
      day: DUSK,
      noWb: true,
      move: atHome
        ? around(WORLD_BOSS_SPOT, [altar + 150, 20, 0.3], [altar + 100, 34, 0.5])
        : around(centre, [60, 90, 0.7], [100, 70, 0.6]),
    },
    lich: { day: NIGHT, tall: true, move: zoneShot(5, 40) },
    lichNear: { day: NIGHT, tall: true, move: zoneShot(5, 16, 29, 0.4) },
    ash: { day: EMBER, tall: true, move: zoneShot(3, -40) },
    quarry: { day: MORNING, tall: true, move: zoneShot(2, 50) },
    city: {
      day: MORNING,
      move: {
        from: { x: 0, z: 0, dist: 150, yaw: 0.3, pitch: 1.5 },
        to: { x: 0, z: 0, dist: 34, yaw: 0.9, pitch: 0.5 },
      },
    },
    heroes: {
      move: {
        from: { x: 0, z: 0, dist: 16, yaw: 1.2, pitch: 0.4 },
        to: { x: 0, z: 0, dist: 22, yaw: 1.9, pitch: 0.46 },
      },
      live: followHero,
    },
    dragon: {
      day: DUSK,
      tall: true,
      move: atHome ? around(WORLD_BOSS_SPOT, [altar + 180, 31, 0.22], [altar + 140, 36, 0.4]) : zoneShot(6, 40),
    },
    home: { cont: true, move: { from: home, to: home } },
  };
}

/** Rises from the player's city until the horizon shows. */
function farShot(home: CameraPose): IntroShot {
  const from = { ...home, dist: Math.max(60, home.dist) };
  return {
    text: t('intro.far'),
    sec: 7,
    day: MORNING,
    move: { from, to: { x: 0, z: 0, dist: 175, yaw: home.yaw + 0.5, pitch: 0.33 } },
  };
}

export function introScript(city: City, home: CameraPose, short: boolean): IntroShot[] {
  const shots = introShots(city, home);
  const end: IntroShot[] = [farShot(home), { text: '', sec: 5.5, title: true, ...shots.home }];
  if (short) {
    const text = t('intro.short');
    return [
      { text, sec: 3, flow: true, ...shots.lichNear },
      { text, sec: 3, flow: true, ...shots.dragon },
      { text, sec: 3, ...shots.city },
      ...end,
    ];
  }
  const story: readonly (readonly [ShotName, sec: number])[] = [
    ['dawn', 7],
    ['altar', 8],
    ['lich', 9],
    ['ash', 8],
    ['quarry', 8],
    ['city', 7],
    ['heroes', 8],
    ['dragon', 7.5],
  ];
  return [...story.map(([shot, sec], i) => ({ text: t(`intro.b${i + 1}`), sec, ...shots[shot] })), ...end];
}

// Monsters that only the film shows: a young land is nearly empty

const CROWD = 40;
const FIRST_ID = -1000;

function extra(id: number, type: string, zone: number, level: number, [x, z]: Point, boss: boolean, face: number) {
  const monster: Monster = {
    id,
    type,
    zone,
    level,
    hp: 1,
    maxHp: 1,
    x,
    z,
    hx: x,
    hz: z,
    tx: x,
    tz: z,
    face,
    target: -1,
    atkCd: 0,
    timer: 0,
    boss,
    dmgBy: null,
  };
  return monster;
}

/** Fills every hunting ground, with its boss in place. */
export function introCrowd(city: City): Monster[] {
  const draw = seededRandom(7);
  const crowd: Monster[] = [];
  const add = (type: string, zone: number, level: number, at: Point, boss: boolean): void => {
    const face = 6.28 * draw();
    // Bosses look away from the city, at the camera.
    crowd.push(extra(FIRST_ID - crowd.length, type, zone, level, at, boss, boss ? facing(...at) : face));
  };
  cityZones(city).forEach((zone, n) => {
    if (zone.shared) return;
    const own = city.monsters.filter((monster) => monster.zone === n);
    for (let e = own.length; e < CROWD; e++) {
      const type = zone.monsters[e % zone.monsters.length];
      const depth = 0.05 + 0.6 * draw();
      const side = 1.5 * draw() - 0.75;
      if (type) add(type, n, zone.minL, sectorPoint(zone, depth, side), false);
    }
    if (!own.some(({ boss }) => boss)) add(zone.boss, n, zone.bossLevel, bossSpot(zone), true);
  });
  return crowd;
}

/** The creature that the story ends with, on the Ancient Altar. */
export function introWorldBoss(city: City): Monster[] {
  const kind = WORLD_BOSSES[0];
  if (!kind || cityZones(city) !== ZONES || city.worldBoss.active) return [];
  const [x, z] = WORLD_BOSS_SPOT;
  return [extra(FIRST_ID * 2, kind.type, -2, 1, WORLD_BOSS_SPOT, true, facing(-x, -z))];
}
