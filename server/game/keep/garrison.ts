import {
  CITIES_LEAST,
  KEEP_IDS,
  KEEP_NAME_TAGS,
  KEEP_ROOM_BOSSES,
  KEEP_UPGRADE_STEP,
  KEEP_UPGRADES,
  KEEP_ZONES,
  type KeepId,
  type KeepUpgrade,
  type KeepZoneKind,
  keepGateCount,
  WARDEN_LEVELS,
} from '../../../src/core/tables/keep';
import type { Fighter } from '../../../src/core/types/battle';
import type { Keep, Mine, Pair, Soldier, War, Zone } from './war';

/** What stands in a keep without anybody's heroes: walls, the stone, and the keep's own people. */

/** Share of a hero's attack that his blows deal in the field. */
const BLOW = 0.35;
/**
 * They withstand as much as so many good heroes for each city of the largest alliance. Measured in seconds of blows, a
 * realm of strong arms and thin armour could never break through: the guards would be quicker.
 */
const SOLID = { gate: 5.5, inner: 3.3, stone: 11 } as const;
/** Keep Guards in a zone for each city of that alliance; they serve only a keep that nobody owns. */
const GUARDS = 4;
/** Stone Wardens serve an owner. */
const WARDENS: Readonly<Record<KeepZoneKind, number>> = { gate: 0, out: 4, in: 4, hall: 6 };
const ARCHERS = 2;
const GUARD = { level: 95, atk: 0.8 } as const;
const WARDEN = { level: 100, perLevel: WARDEN_LEVELS, hp: 6, atk: 4 } as const;

export const levelOf = ({ lv }: Keep, upgrade: KeepUpgrade): number => lv[KEEP_UPGRADES.indexOf(upgrade)] ?? 0;
const raised = (keep: Keep, upgrade: KeepUpgrade): number => 1 + KEEP_UPGRADE_STEP[upgrade] * levelOf(keep, upgrade);

const whole = (hp: number): Pair => [Math.round(hp), Math.round(hp)];

function enlist(war: War, f: Fighter, share: number): Soldier {
  war.count++;
  return { id: war.count, f, hp: Math.max(1, Math.round(f.hp * share)) };
}

function guard({ might }: War, cls: string): Fighter {
  const { hp, dps } = might;
  return { name: KEEP_NAME_TAGS.npc, cls, level: GUARD.level, hp, atk: Math.round(GUARD.atk * dps), cd: 1 };
}

function warden({ might }: War, keep: Keep): Fighter {
  const grown = raised(keep, 'warden');
  return {
    name: KEEP_NAME_TAGS.warden,
    cls: 'tank',
    level: WARDEN.level + WARDEN.perLevel * levelOf(keep, 'warden'),
    hp: Math.round(WARDEN.hp * might.hp * grown),
    atk: Math.round(WARDEN.atk * might.dps * grown),
    cd: 1,
  };
}

export const isWarden = ({ f }: Soldier): boolean => f.name === KEEP_NAME_TAGS.warden;

/** The keep's people in one zone, with a share of their health. */
function muster(war: War, keep: Keep, kind: KeepZoneKind, share: number): Soldier[] {
  const people: Fighter[] = [];
  const guards = keep.owner ? 0 : GUARDS * war.might.cities;
  for (let i = 0; i < guards; i++) people.push(guard(war, i % 3 === 2 ? 'ranger' : 'warrior'));
  for (let i = 0; keep.owner && i < WARDENS[kind]; i++) people.push(warden(war, keep));
  const archers = kind === 'gate' ? ARCHERS + levelOf(keep, 'archer') : 0;
  for (let i = 0; i < archers; i++) people.push(guard(war, 'ranger'));
  return people.map((fighter) => enlist(war, fighter, share));
}

export function rouse(war: War, k: KeepId, share = 1): void {
  const keep = war.keeps[k];
  KEEP_ZONES[k]?.forEach(({ kind }, i) => {
    const zone = keep.zones[i];
    if (zone) zone.own = muster(war, keep, kind, share);
  });
}

/** Everything whole, and everybody at his place. */
export function rebuild(war: War, k: KeepId): void {
  const keep = war.keeps[k];
  const bodies = war.might.hp * war.might.cities;
  const gate = SOLID.gate * bodies * raised(keep, 'gate');
  const inner = SOLID.inner * bodies * raised(keep, 'gate');
  keep.stone = whole(SOLID.stone * bodies * raised(keep, 'stone'));
  keep.seal = 0;
  keep.zones = (KEEP_ZONES[k] ?? []).map(
    ({ kind }): Zone => ({
      gate: kind === 'gate' ? whole(gate) : null,
      ig: kind === 'in' ? Array.from({ length: keepGateCount(k) }, () => whole(inner)) : [],
      own: [],
      oil: 0,
      fix: 0,
      wave: 0,
      next: 0,
    }),
  );
  rouse(war, k);
}

// The rooms below

/** A boss of a room stands as long as forty good heroes' blows of a second, for each of its points. */
const ROOM_HP = 40;
/** What it takes of a fair squad in one try is shared out over the whole battle. */
const ROOM_BLOW = { squad: 8, seconds: 45, cd: 1.5 } as const;
const FOLLOWER_YOUNGER = 10;

export function refillRooms(war: War, k: KeepId): void {
  const keep = war.keeps[k];
  keep.hunters = [];
  keep.rooms = (KEEP_ROOM_BOSSES[k] ?? []).map(({ hp }) => {
    const max = Math.round(hp * ROOM_HP * war.might.dps);
    return { hp: max, max };
  });
}

/** The boss of a room first, then his followers. */
export function roomSide({ might, keeps }: War, k: KeepId, room: number): Fighter[] {
  const boss = KEEP_ROOM_BOSSES[k]?.[room];
  const health = keeps[k].rooms[room];
  if (!boss || !health) return [];
  const { id, cls, lv, dps, adds, addCls } = boss;
  const { squad, seconds, cd } = ROOM_BLOW;
  const atk = Math.round(((squad * dps * might.hp) / seconds / BLOW) * cd);
  const follower = { name: '#ba', cls: addCls, level: lv - FOLLOWER_YOUNGER, hp: might.hp, cd: 1 };
  return [
    { name: `#b:${id}`, cls, level: lv, hp: health.hp, max: health.max, atk, cd },
    ...Array.from({ length: adds }, () => ({ ...follower, atk: might.dps })),
  ];
}

// The first days

const NOBODY = { hp: 9500, dps: 600, cities: 3 } as const;

function newKeep(): Keep {
  return {
    owner: 0,
    since: 0,
    weeks: 0,
    treasury: 0,
    lv: KEEP_UPGRADES.map(() => 0),
    stone: [1, 1] as Pair,
    seal: 0,
    zones: [],
    nick: '',
    decree: '',
    nickWeek: '',
    decreeWeek: '',
    rooms: [],
    hunters: [],
  };
}

const newMine = (): Mine => ({ shifts: [], ore: {}, limits: {} });

export function newWar(): War {
  const war: War = {
    week: '',
    state: 'idle',
    muster: 0,
    from: 0,
    to: 0,
    paid: true,
    count: 0,
    might: { ...NOBODY },
    income: 0,
    owners: [0, 0],
    keeps: [newKeep(), newKeep()],
    posts: [],
    squads: [],
    waves: [],
    delves: [],
    mines: [newMine(), newMine()],
    plans: {},
    pacts: [],
    lords: {},
    deeds: [],
    tally: [],
    names: {},
    log: [],
    last: null,
  };
  for (const k of KEEP_IDS) {
    rebuild(war, k);
    refillRooms(war, k);
  }
  return war;
}

interface RealmCity {
  readonly ally: number;
  readonly income: number;
  readonly hp: number;
  readonly dps: number;
}
const CITIES_MOST = 8;

const mean = (list: readonly number[]): number => list.reduce((sum, n) => sum + n, 0) / Math.max(1, list.length);

/** The keeps' people are as strong as those who can come for them. */
export function measure(cities: readonly RealmCity[]): War['might'] {
  const sizes = new Map<number, number>();
  for (const { ally } of cities) if (ally) sizes.set(ally, (sizes.get(ally) ?? 0) + 1);
  const able = cities.filter(({ ally }) => (sizes.get(ally) ?? 0) >= CITIES_LEAST);
  const strong = (able.length ? able : cities).filter(({ hp, dps }) => hp > 0 && dps > 0);
  const largest = Math.max(CITIES_LEAST, ...sizes.values());
  if (!strong.length) return { ...NOBODY };
  return {
    hp: Math.round(mean(strong.map(({ hp }) => hp))),
    dps: Math.round(mean(strong.map(({ dps }) => dps))),
    cities: Math.min(CITIES_MOST, largest),
  };
}
