import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { buildingName } from '../../core/tables/buildings';
import { DUNGEONS } from '../../core/tables/dungeons';
import type { Errand } from '../../core/tables/errands';
import { keepName } from '../../core/tables/keep';
import { MONSTERS } from '../../core/tables/monsters';
import { ALTAR, cityZones, DEPTHS, HORDE_LINE, TURTLE_GROUND, WALLS } from '../../core/tables/zones';
import { fmtClock, fmtLeft } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Goal, Hero } from '../../core/types/hero';
import { CUBE_TIER_FLOORS } from '../../game/cube/record';
import { lordCalls, musterOn } from '../../game/defence/muster';
import { currentWorldBoss } from '../../game/defence/worldboss';
import { climbsOut } from '../../game/hunt/depths';
import { missionKind, missionTitle } from '../../game/missions/missions';

/** What a hero is doing, in one line. */

/** Below this share of his health a hero's bar turns red. */
export const LOW_HEALTH = 0.35;

const nameOf = (city: City, id: unknown): string => {
  const hero = city.heroes.find((one) => one.id === id);
  return hero ? esc(hero.name) : '?';
};

/** A hunting ground, or where else there is fighting. */
export function placeName(city: City, zone: number) {
  if (zone === ALTAR) return t('ui.zone.altar');
  if (zone === WALLS || zone === HORDE_LINE) return t('ui.zone.cityDefense');
  if (zone === DEPTHS) return t('maden.zone');
  // It roams where no ground has a name.
  if (zone === TURTLE_GROUND) return MONSTERS.turtle?.name ?? '';
  return cityZones(city)[zone]?.name ?? '?';
}

/** The kind of building where the goal takes him, null for the open square. */
const kindAt = (city: City, { plot = -1 }: Goal): string | null => city.plots[plot]?.type ?? null;
const shopName = (city: City, goal: Goal, usual: string): string =>
  buildingName(kindAt(city, goal) ?? usual, isRealm(city));

/** Diggers tell more of what they do than other heroes. */
function digStatus(hero: Hero) {
  if (hero.zone !== DEPTHS || hero.state !== 'hunting') return '';
  if (hero.target >= 0) return t('maden.status.fight');
  return t(hero.mine?.v === undefined ? 'maden.status.walk' : 'maden.status.dig');
}

function huntingStatus(city: City, hero: Hero, brief: boolean) {
  const { zone } = hero;
  if (zone === WALLS) return t('ui.status.defending');
  if (zone === HORDE_LINE) return t('def.status.horde');
  if (zone === ALTAR) return t('ui.status.fightingWorldBoss', { icon: currentWorldBoss(city).icon });
  // In a list most of them hunt: only where tells one from the other.
  if (brief) return `⚔️ ${placeName(city, zone)}`;
  const party = city.parties?.find((one) => one.id === hero.party);
  const together = party !== undefined && party.z === zone;
  return t(together ? 'party.status.hunting' : 'ui.status.hunting', { zone: placeName(city, zone) });
}

const SLEEP: Readonly<Record<string, string>> = {
  hearth: 'ui.status.sleepHome',
  home: 'ui.home.sleep',
  commons: 'ui.status.sleepCommons',
};
const REST: Readonly<Record<string, string>> = { hearth: 'wed.status.restHome', home: 'ui.home.rest' };

function asleep(city: City, { goal }: Hero) {
  const kind = kindAt(city, goal);
  return t(kind === null ? 'ui.status.sleepSquare' : (SLEEP[kind] ?? 'ui.status.sleepInn'));
}

function atRest(city: City, { goal }: Hero) {
  const kind = kindAt(city, goal);
  return t(kind === null ? 'ui.status.restSquare' : (REST[kind] ?? 'ui.status.restInn'));
}

function shopping(city: City, { goal }: Hero) {
  return goal.item === 'str' || goal.item === 'end'
    ? t('ui.status.gym', { b: shopName(city, goal, 'gym') })
    : t('ui.status.shopping', { b: shopName(city, goal, 'market') });
}

const atChapel = (city: City, { sp, goal }: Hero) =>
  sp === undefined ? t('wed.status.waiting', { name: nameOf(city, goal.id) }) : t('wed.status.ceremony');

/** Whoever has nothing else to do goes to the wall when his lord or the alarm bell calls, and waits there. */
function called(city: City) {
  if (!musterOn(city)) return '';
  return t(city.musterHunt || lordCalls(city) ? 'ui.status.called' : 'ui.status.bell');
}

const toZone = (city: City, { goal, zone }: Hero) =>
  goal.zone === ALTAR
    ? t('ui.status.toWorldBoss', { icon: currentWorldBoss(city).icon })
    : t('ui.status.toZone', { zone: placeName(city, goal.zone ?? zone) });

function toRaid(_city: City, { help, goal }: Hero) {
  if (help !== undefined) return t('ally.status.help', { foe: esc(help) });
  return t((goal.id ?? 0) < 0 ? 'aby.status.to' : 'war.status.toRaid');
}

type Told = string | ((city: City, hero: Hero, brief: boolean) => string);

/** What he does on his way to each errand, and once he is there, if that is in the city. */
const DOING: Readonly<Record<Errand, readonly [way: Told, there?: Told]>> = {
  idle: [
    (city, hero) => called(city) || t(climbsOut(city, hero) ? 'maden.status.back' : 'ui.status.returning'),
    (city) => called(city) || t('ui.status.strolling'),
  ],
  buy: [(city, { goal }) => t('ui.status.toShop', { b: shopName(city, goal, 'market') }), shopping],
  sell: ['ui.status.toSell', 'ui.status.selling'],
  trade: ['ui.status.walking', 'ui.status.selling'],
  stall: ['bazaar.status.toStall', 'bazaar.status.selling'],
  rest: ['ui.status.toRest', atRest],
  sleep: ['ui.status.toSleep', asleep],
  home: [
    (_city, { goal }) => t(goal.up ? 'ui.home.toGrow' : 'ui.home.toBuild'),
    (_city, { goal }) => t(goal.up ? 'ui.home.stGrow' : 'ui.home.stBuild'),
  ],
  porch: ['ui.home.toPorch', 'ui.home.stPorch'],
  fun: ['ui.status.toFun', 'ui.status.fun'],
  gamble: ['kumar.status.to', 'kumar.status.plays'],
  zone: [toZone],
  mine: ['maden.status.to'],
  rally: ['party.status.toRally', 'party.status.rally'],
  wed: [(city, { goal }) => t('wed.status.toChapel', { name: nameOf(city, goal.id) }), atChapel],
  defend: ['ui.status.toDefend'],
  mission: [
    (city, hero, brief) => (hero.goal.go ? missionStatus(city, hero, brief) : t('mission.status.toBoard')),
    'mission.status.waiting',
  ],
  tz: [(_city, { goal }) => t(goal.go ? 'tz.status.go' : 'tz.status.to'), 'tz.status.wait'],
  raid: [toRaid],
  dig: ['dig.status.to'],
  kup: ['kup.status.to', 'kup.status.to'],
  leave: ['ui.status.leaving'],
  warp: ['ui.status.toWarp'],
};

function errandStatus(city: City, hero: Hero, brief: boolean) {
  const [way, there = 'ui.status.strolling'] = DOING[hero.goal.k];
  const told = hero.state === 'moving' ? way : there;
  return typeof told === 'string' ? t(told) : told(city, hero, brief);
}

function missionStatus(city: City, hero: Hero, brief: boolean) {
  const mission = city.missions.list.find((one) => one.id === hero.mis);
  if (!mission?.out) return t('mission.status.back');
  const time = fmtClock((mission.end ?? city.time) - city.time);
  const { icon } = missionKind(mission);
  if (brief) return t('mission.status.out', { icon, time });
  return t('mission.status.away', { icon, title: esc(missionTitle(mission)), time });
}

function dungeonStatus(city: City) {
  const run = city.zin?.run;
  const dungeon = run && DUNGEONS[run.d];
  if (!dungeon) return t('tz.status.go');
  return t('tz.status.away', { icon: dungeon.icon, name: dungeon.name, time: fmtClock(run.end - city.time) });
}

function cubeStatus(city: City, hero: Hero) {
  const team = city.kup?.run?.t.find((one) => one.h.includes(hero.id));
  if (!team) return t('kup.status.wait');
  const tier = CUBE_TIER_FLOORS.filter((floor) => team.fl >= floor).length - 1;
  return t('kup.status.in', { tier: t(`kup.tier.${tier}`), fl: team.fl });
}

function awayStatus(city: City, hero: Hero, now: number, brief: boolean) {
  if (hero.raid !== undefined) {
    if (hero.raid < 0) return t('aby.status.away');
    return hero.help === undefined ? t('war.status.raid') : t('ally.status.help', { foe: esc(hero.help) });
  }
  if (hero.dig) return t('dig.status.away', { keep: keepName(hero.dig.k), t: fmtLeft(hero.dig.u - now) });
  if (hero.goal.k === 'tz') return dungeonStatus(city);
  if (hero.goal.k === 'kup') return cubeStatus(city, hero);
  return missionStatus(city, hero, brief);
}

/**
 * `now` in server ms: wounds and locks of fallen heroes end by the server's clock. A list or a bar has room for a `brief` one:
 * when he rises or comes back, and where he hunts.
 */
export function heroStatusText(city: City, hero: Hero, now = Date.now(), brief = false) {
  const { state } = hero;
  if ((hero.hurt ?? 0) > now && state !== 'dead' && state !== 'gone') {
    return t('pvp.status.hurt', { time: fmtLeft((hero.hurt ?? 0) - now) });
  }
  const digging = digStatus(hero);
  if (digging) return digging;
  switch (state) {
    case 'dead':
      return (hero.lock ?? 0) > now
        ? t(brief ? 'war.status.rises' : 'war.status.locked', { time: fmtLeft((hero.lock ?? 0) - now) })
        : t('ui.status.dead', { n: Math.ceil(hero.timer) });
    case 'hunting':
      return huntingStatus(city, hero, brief);
    case 'busy':
      return errandStatus(city, hero, brief);
    case 'moving':
      return hero.fend === undefined ? errandStatus(city, hero, brief) : t('def.status.fend');
    case 'town':
      return t('ui.status.thinking');
    case 'away':
      return awayStatus(city, hero, now, brief);
    default:
      return '';
  }
}
