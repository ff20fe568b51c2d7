import { rootOf } from '../../core/formulas/formulas';
import { dayTakings } from '../../core/formulas/income';
import { capital, fmtNum, inWords, t } from '../../core/i18n';
import { buildingLevel, citiesOf, hallLevel } from '../../core/state/city';
import { cityAge } from '../../core/tables/ages';
import type { City } from '../../core/types/city';
import { courtOpen } from '../../game/court/court';
import { beforeFirstRaid } from '../../game/defence/raids';
import { TRANSFER_LEVEL_GAP } from '../../game/heroes/transfer';
import { wantedBy } from '../../game/heroes/wanted';
import { ABYSS_TRIPS, foundingPrice } from '../../game/online/alliance';
import { ARENA_TEAM, ARENA_TICKETS } from '../../game/online/pvp';
import { newAgeBar } from '../../game/town/newage';
import { VALE_HALL } from '../../game/town/opened';
import { VALE_PARTY } from '../../game/vale/lineup';
import { ageFlag, valeFlag } from '../../net/flags';
import { isRoomShown, mayNameRoom, noteRoomNamed, noteRoomShown } from '../../settings/roomsnamed';
import { knowsAbyss } from './abyss';
import type { Way } from './goalway';
import { introStore } from './intro';
import { isGrown } from './remedies';
import { type Step, stepTo } from './steps';

/** Games and views that are open to a lord who waits, and that he may never have seen. */

interface Room {
  readonly id: string;
  readonly icon: string;
  /** Its texts. */
  readonly name:
    | 'aby.title'
    | 'xf.ui.title'
    | 'rira.ct.name'
    | 'rira.kt.name'
    | 'rira.title'
    | 'kk.btn'
    | 'pvp.tab.arena'
    | 'proto.k.age'
    | 'rira.now.map'
    | 'rira.now.folk'
    | 'rira.now.tasks'
    | 'rira.now.beasts';
  readonly about:
    | 'rira.now.abyss'
    | 'rira.now.market'
    | 'rira.ct.card'
    | 'rira.kt.card'
    | 'rira.lead'
    | 'rira.now.mapWhy'
    | 'rira.now.folkWhy'
    | 'rira.now.tasksWhy'
    | 'rira.now.beastsWhy'
    | 'rira.now.court'
    | 'rira.now.league'
    | 'rira.now.age';
  /** Its button, and where that one leads to. */
  readonly act: string;
  readonly v?: string;
  readonly open?: (city: City) => boolean;
  /** For whoever has a city in the New Realm; the others are for those who are still on their way there. */
  readonly realm?: true;
}

const present = ({ heroes }: City): number => heroes.filter(({ state }) => state !== 'dead' && state !== 'gone').length;
/** Parties set out from the lodge, and whoever has no alliance yet must be able to found one. Members are led there each day. */
const abyssOpen = (city: City): boolean =>
  !knowsAbyss() && buildingLevel(city, 'lodge') > 0 && city.treasury >= foundingPrice(city);
export const valeOpen = (city: City): boolean =>
  valeFlag() && hallLevel(city) >= VALE_HALL && present(city) >= VALE_PARTY;

const courtReady = ({ realm }: City): boolean => realm !== undefined && courtOpen(realm) && !realm.kk;
/** The heroes of the New Realm fight there. */
const leagueReady = ({ realm }: City): boolean => realm !== undefined && present(realm) >= ARENA_TEAM;
/** Whoever has begun one knows of it. */
const ageReady = (city: City): boolean => cityAge(city) === 1 && newAgeBar(city, ageFlag()) === null;

/** Seconds between two rooms for a new lord: others are told of one a day. */
const EARLY_GAP = 150;

/** With his first small castle he waits for gold again and again, and hasn't seen much yet. */
export function isNewLord(city: City): boolean {
  const home = rootOf(city);
  return !home.realm && cityAge(home) === 1 && !isGrown(home);
}
const hasTasks = ({ daily }: City): boolean => daily?.quests?.some(({ got }) => !got) === true;

/** Somebody has a city in the New Realm, and lets others look at it. */
let hosted = false;
export function noteHosts(some: boolean): void {
  hosted = some;
}

/** Seconds before a raid or a siege, and before a giant, in which nobody leads a lord far away. */
const RAID_NEAR = 180;
const GIANT_NEAR = 300;
const raidFar = ({ raid, siege }: City): boolean => raid.timer > RAID_NEAR && (!siege || siege.timer > RAID_NEAR);
/** Before his first raid he would take a battle of others for his own. */
const atPeace = (city: City): boolean => !beforeFirstRaid(city) || raidFar(city);

/** One of his cities has a raid, a siege or a giant. */
export const isBeset = (city: City): boolean =>
  citiesOf(rootOf(city)).some(({ raid, siege, worldBoss }) => raid.active || siege?.active || worldBoss.active);
/** None will have one soon. */
export const isQuiet = (city: City): boolean =>
  citiesOf(rootOf(city)).every((one) => raidFar(one) && !wantedBy(one, undefined, GIANT_NEAR));

const KEEP: Room = {
  id: 'keep',
  icon: '🏰',
  act: 'keepTour',
  name: 'rira.kt.name',
  about: 'rira.kt.card',
  open: atPeace,
};

const ROOMS: readonly Room[] = [
  { id: 'court', icon: '🪨', act: 'kk', name: 'kk.btn', about: 'rira.now.court', open: courtReady, realm: true },
  {
    id: 'league',
    icon: '🏟️',
    act: 'pvp',
    v: 'arena',
    name: 'pvp.tab.arena',
    about: 'rira.now.league',
    open: leagueReady,
    realm: true,
  },
  {
    id: 'age',
    icon: '🌅',
    act: 'mtab',
    v: 'age',
    name: 'proto.k.age',
    about: 'rira.now.age',
    open: ageReady,
    realm: true,
  },
  // Behind the page of the alliance lies a week of aims, also for a lord who founds one for himself.
  { id: 'abyss', icon: '🕳️', act: 'ally', v: 'abyss', name: 'aby.title', about: 'rira.now.abyss', open: abyssOpen },
  { id: 'city', icon: '🌀', act: 'cityTour', name: 'rira.ct.name', about: 'rira.ct.card', open: () => hosted },
  KEEP,
  // Often nobody is for sale there.
  { id: 'market', icon: '🏷️', act: 'xfer', name: 'xf.ui.title', about: 'rira.now.market' },
];

/** For a new lord: what lies far off is for those who have seen what is near. */
const EARLY: readonly Room[] = [
  { id: 'people', icon: '👥', act: 'tab', v: 'heroes', name: 'rira.now.folk', about: 'rira.now.folkWhy' },
  {
    id: 'tasks',
    icon: '🎯',
    act: 'daily',
    v: 'quests',
    name: 'rira.now.tasks',
    about: 'rira.now.tasksWhy',
    open: hasTasks,
  },
  { id: 'map', icon: '🗺️', act: 'world', name: 'rira.now.map', about: 'rira.now.mapWhy' },
  { id: 'beasts', icon: '📖', act: 'collection', name: 'rira.now.beasts', about: 'rira.now.beastsWhy' },
  { id: 'road', icon: '🔭', act: 'rira', v: 'goal', name: 'rira.title', about: 'rira.lead' },
  KEEP,
];

/** The day of the lord's gifts. */
export const today = (city: City): string => rootOf(city).daily?.day ?? '-';

/** What a new lord has seen, or has read of for long, goes with his lessons: so his other devices know it, too. */
const lesson = (id: string): string => `see.${id}`;
function noteLesson(city: City, id: string): void {
  if (isNewLord(city)) introStore.mark(lesson(id));
}

/** He may open such a page by himself. */
export function notePage(city: City, act: string, v: string): void {
  // The day's tasks are a tab of a window that he opens for its gifts.
  const button = act === 'dTab' ? 'daily' : act;
  const room = EARLY.find((one) => one.act === button && (one.v ?? v) === v);
  if (room) noteLesson(city, room.id);
}

/** When a new lord has been told of the last one. */
const toldAt = new WeakMap<City, number>();

/** The next that he hasn't been told of, one at a time. */
export function unseenRoom(city: City): Step | null {
  const home = rootOf(city);
  const next = (toldAt.get(home) ?? -EARLY_GAP) + EARLY_GAP;
  if (isNewLord(home) && (home.time < next || home.raid.active)) return null;
  // He needn't wait for tomorrow.
  const day = isNewLord(home) ? 'any' : today(home);
  const room = (isNewLord(home) ? EARLY : ROOMS).find(
    ({ id, realm = false, open }) =>
      realm === (home.realm !== undefined) &&
      mayNameRoom(id, day) &&
      !home.taught?.split(' ').includes(lesson(id)) &&
      (!open || open(home)),
  );
  if (!room) return null;
  const why = capital(
    t(room.about, {
      team: inWords(ARENA_TEAM),
      fights: inWords(ARENA_TICKETS),
      gap: TRANSFER_LEVEL_GAP,
      times: inWords(ABYSS_TRIPS.day),
      gold: fmtNum(foundingPrice(city)),
    }),
  );
  return stepTo(`see:${room.id}`, `${room.icon} ${t(room.name)}`, 'newRoom', room.id, { why });
}

/** The same until he has read of it, from his second day on. */
export function newRoom(city: City): Step | null {
  const step = dayTakings(rootOf(city)) > 0 ? unseenRoom(city) : null;
  return step && !isRoomShown(step.way.v, today(city)) ? step : null;
}

/** It stood on his button: by tomorrow it has been named. */
export function noteSeen(city: City, id: string): void {
  const home = rootOf(city);
  noteRoomShown(id, today(home));
  noteLesson(home, id);
  toldAt.set(home, home.time);
}

/** Leads to it, and names it no more; gives the button that opens it. */
export function enterRoom(city: City, id: string): Way | undefined {
  const room = [...EARLY, ...ROOMS].find((one) => one.id === id);
  if (!room) return undefined;
  const home = rootOf(city);
  noteLesson(home, id);
  noteRoomNamed(id, today(home));
  toldAt.set(home, home.time);
  return { act: room.act, v: room.v ?? '' };
}
