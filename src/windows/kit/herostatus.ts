import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { buildingName } from '../../core/tables/buildings';
import { DUNGEONS } from '../../core/tables/dungeons';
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

const BUSY: Readonly<Record<string, string>> = {
  porch: 'ui.home.stPorch',
  fun: 'ui.status.fun',
  sell: 'ui.status.selling',
  mission: 'mission.status.waiting',
  tz: 'tz.status.wait',
  kup: 'kup.status.to',
  rally: 'party.status.rally',
  stall: 'bazaar.status.selling',
};

/** Whoever has nothing else to do goes to the wall when his lord or the alarm bell calls, and waits there. */
function called(city: City, { goal }: Hero) {
  if (goal.k !== 'idle' || !musterOn(city)) return '';
  return t(lordCalls(city) ? 'ui.status.called' : 'ui.status.bell');
}

function busyStatus(city: City, hero: Hero) {
  const { goal } = hero;
  const kind = kindAt(city, goal);
  if (goal.k === 'sleep') return t(kind === null ? 'ui.status.sleepSquare' : (SLEEP[kind] ?? 'ui.status.sleepInn'));
  if (goal.k === 'rest') return t(kind === null ? 'ui.status.restSquare' : (REST[kind] ?? 'ui.status.restInn'));
  if (goal.k === 'home') return t(goal.up ? 'ui.home.stGrow' : 'ui.home.stBuild');
  if (goal.k === 'wed') {
    return hero.sp === undefined ? t('wed.status.waiting', { name: nameOf(city, goal.id) }) : t('wed.status.ceremony');
  }
  if (goal.k === 'buy') {
    return goal.item === 'str' || goal.item === 'end'
      ? t('ui.status.gym', { b: shopName(city, goal, 'gym') })
      : t('ui.status.shopping', { b: shopName(city, goal, 'market') });
  }
  return called(city, hero) || t(BUSY[goal.k] ?? 'ui.status.strolling');
}

const WALKING: Readonly<Record<string, string>> = {
  sell: 'ui.status.toSell',
  stall: 'bazaar.status.toStall',
  rest: 'ui.status.toRest',
  sleep: 'ui.status.toSleep',
  porch: 'ui.home.toPorch',
  fun: 'ui.status.toFun',
  leave: 'ui.status.leaving',
  kup: 'kup.status.to',
  idle: 'ui.status.returning',
  mine: 'maden.status.to',
  defend: 'ui.status.toDefend',
  dig: 'dig.status.to',
  rally: 'party.status.toRally',
};

function movingStatus(city: City, hero: Hero, brief: boolean) {
  const { goal } = hero;
  if (hero.fend !== undefined) return t('def.status.fend');
  switch (goal.k) {
    case 'zone':
      return goal.zone === ALTAR
        ? t('ui.status.toWorldBoss', { icon: currentWorldBoss(city).icon })
        : t('ui.status.toZone', { zone: placeName(city, goal.zone ?? hero.zone) });
    case 'home':
      return t(goal.up ? 'ui.home.toGrow' : 'ui.home.toBuild');
    case 'buy':
      return t('ui.status.toShop', { b: shopName(city, goal, 'market') });
    case 'mission':
      return goal.go ? missionStatus(city, hero, brief) : t('mission.status.toBoard');
    case 'tz':
      return t(goal.go ? 'tz.status.go' : 'tz.status.to');
    case 'raid':
      if (hero.help !== undefined) return t('ally.status.help', { foe: esc(hero.help) });
      return t((goal.id ?? 0) < 0 ? 'aby.status.to' : 'war.status.toRaid');
    case 'wed':
      return t('wed.status.toChapel', { name: nameOf(city, goal.id) });
    default:
      if (goal.k === 'idle' && climbsOut(city, hero)) return called(city, hero) || t('maden.status.back');
      return called(city, hero) || t(WALKING[goal.k] ?? 'ui.status.walking');
  }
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
      return busyStatus(city, hero);
    case 'moving':
      return movingStatus(city, hero, brief);
    case 'town':
      return t('ui.status.thinking');
    case 'away':
      return awayStatus(city, hero, now, brief);
    default:
      return '';
  }
}
