import { randomInt } from 'node:crypto';
import { mapBoss } from '../../../src/core/map/land';
import { pickSite } from '../../../src/core/map/sites';
import { clamp, lerp } from '../../../src/core/math';
import { mulberry32 } from '../../../src/core/rand';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import { MAP_BOSS_SHARE, MAP_BOSS_TROPHIES, MAP_BOSSES } from '../../../src/core/tables/mapboss';
import type { Fighter } from '../../../src/core/types/battle';
import { bossGold, healedBy, prizePart } from '../../../src/game/online/blows';
import { bossSign } from '../../../src/game/online/foes';
import { HILLS } from '../../../src/game/online/pvp';
import type { BossFall } from '../../../src/game/online/trips';
import { bossKey, marchSeconds } from '../../../src/game/online/war';
import type { MarchingBoss } from '../../../src/net/records/war';
import type { DamageRow, FallenBossEntry, FinalRanking, WorldBossEntry } from '../../../src/net/records/world';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { attempt } from '../faults';
import { missed } from '../moment';
import type { Give } from '../owed';
import type { Site } from '../sitestore';
import { bellRings, ringBell } from './bell';
import { type Champion, type Champions, hardest, heirOf } from './champions';
import type { WarDesk } from './desk';
import { tollOf } from './might';
import { fallOf, type OwnBosses } from './ownbosses';
import { reportShutOut } from './raidend';
import type { Point } from './road';
import type { Strike } from './strikes';

/** The bosses of the world map: all lords fight the same ones. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS map_bosses (
    tier INTEGER PRIMARY KEY,
    boss TEXT NOT NULL
  );
`;
/** So long after its fall a boss comes back: if it did each day, its prizes would outweigh what a city earns. */
const RESPAWN_MS = { usual: 3 * DAY_MS, still: WEEK_MS } as const;
const TOP = 10;
const LAIR_ROOM = 140;
/** Those who never leave their lairs are made for a world full of lords: where fewer play, they last for fewer fights. */
const FULL_WORLD = 50;

interface Boss {
  readonly hp: number;
  readonly max: number;
  readonly atk: number;
  /** When `hp` was right. */
  readonly at: number;
  /** When it loses patience; 0 for one that never leaves. */
  readonly rage: number;
  /** `rung`: the bell has called the city's heroes home. */
  readonly march?: { readonly to: number; readonly depart: number; readonly arrive: number; readonly rung?: true };
  /** While it lies. */
  readonly dead?: number;
  readonly damage: Readonly<Record<string, number>>;
  readonly champions?: Champions;
  /** When its health was last held against the lords who play. */
  readonly weighed?: number;
  readonly fin?: Omit<FinalRanking, 'rank' | 'mine'> & {
    readonly places: readonly number[];
    readonly dealt: Readonly<Record<string, number>>;
  };
}

/** Where the bosses live, the same on every server: far from each other, on ground that could carry a city. */
function findLairs(): { x: number; y: number }[] {
  const random = mulberry32(20261012);
  const lairs: { x: number; y: number }[] = [];
  while (lairs.length < MAP_BOSSES.length) {
    const place = pickSite([], random);
    const apart = place && [...lairs, ...HILLS].every(({ x, y }) => Math.hypot(x - place.x, y - place.y) > LAIR_ROOM);
    if (apart) lairs.push({ x: place.x, y: place.y });
  }
  return lairs;
}

export interface BossFight {
  readonly fighter: Fighter;
  /** What each lord has dealt to it so far. */
  readonly damage: Readonly<Record<string, number>>;
  readonly x: number;
  readonly y: number;
}

export interface WorldBosses {
  /** The boss as a party finds it, at its lair or on its march; nothing when it is dead. */
  meet(tier: number, now: number): BossFight | null;
  lair(tier: number): { readonly x: number; readonly y: number } | null;
  readonly hit: OwnBosses['hit'];
  live(account: number, now: number): WorldBossEntry[];
  fallen(account: number, now: number): FallenBossEntry[];
  /** By the city on which it marches, all bosses on their way, the nearest first. */
  marching(now: number): ReadonlyMap<number, readonly MarchingBoss[]>;
  tick(now: number): void;
}

interface BossStore {
  /** As they are stored, so that nothing of a transaction that fails is left. */
  bosses(): ReadonlyMap<number, Boss>;
  keep(tier: number, boss: Boss): void;
  lair(tier: number): Point | null;
}
/** How one lord has done against a boss that fell: his part of the prize, and his place from 0. */
interface Hunter {
  readonly tier: number;
  readonly part: number;
  readonly place: number;
  /** He has earned the relic. */
  readonly trophy: boolean;
  readonly champion?: Champion | undefined;
  /** Missing in what an older server still owes. */
  readonly fall?: BossFall;
}
interface LairDesk extends WarDesk, BossStore {
  readonly strike: Strike;
  readonly prize: Give<Hunter>;
}

function openBossStore(db: Database): BossStore {
  db.exec(SCHEMA);
  const { change, all } = statements(db);
  const put = change('REPLACE INTO map_bosses (tier, boss) VALUES (?, ?)');
  const rows = all<{ tier: number; boss: string }>('SELECT tier, boss FROM map_bosses');
  /** Every lord who is told asks for them: each is read only once. */
  let known = new Map<string, Boss>();
  let lairs: ReturnType<typeof findLairs> | null = null;
  return {
    bosses() {
      const read: typeof known = new Map();
      const bosses = rows().map(({ tier, boss: text }) => {
        const boss = known.get(text) ?? (JSON.parse(text) as Boss);
        read.set(text, boss);
        return [tier, boss] as const;
      });
      known = read;
      return new Map(bosses);
    },
    keep: (tier, boss) => put(tier, JSON.stringify(boss)),
    lair: (tier) => (lairs ??= findLairs())[tier] ?? null,
  };
}

/** As strong as the strongest of the lords who play makes it. */
function strengthOf({ play, lords }: LairDesk, tier: number): Pick<Boss, 'max' | 'atk'> {
  const { minHp, minAtk, fights, bite, cleave, cd, still } = mapBoss(tier);
  const here = lords.seenSince(lords.latest() - WEEK_MS).flatMap((id) => play.towns.card(id) ?? []);
  const best = here.sort((a, b) => b.squad - a.squad).slice(0, 1);
  const atk = Math.round(Math.max(minAtk, ...best.map(({ body }) => bite * body)));
  const share = still ? Math.min(1, here.length / FULL_WORLD) : 1;
  return { max: Math.round(Math.max(minHp, fights * share * tollOf(best, { atk, cleave, cd }))), atk };
}

function spawn(desk: LairDesk, tier: number, now: number, fin: Boss['fin']): void {
  const { allied, bosses, keep } = desk;
  // The first ones have always been there.
  if (bosses().has(tier)) allied.say(0, 'wb.sys.spawn', { wb: tier });
  const { rage } = mapBoss(tier);
  const { max, atk } = strengthOf(desk, tier);
  const fresh = { hp: max, max, atk, at: now, weighed: now, damage: {} };
  keep(tier, { ...fresh, rage: rage && now + rage, ...(fin && { fin }) });
}

/** It never grows while it lives, but the lords for whom it was made may have gone. */
function weigh(desk: LairDesk, tier: number, boss: Boss, now: number): void {
  const { max, atk } = strengthOf(desk, tier);
  const less = Math.min(1, max / boss.max);
  const damage = Object.fromEntries(Object.entries(boss.damage).map(([id, dealt]) => [id, dealt * less]));
  const size = { hp: boss.hp * less, max: Math.min(boss.max, max), atk: Math.min(boss.atk, atk) };
  desk.keep(tier, { ...boss, ...size, damage, weighed: now });
}

/** Health grows back between two fights; a blow that is made up for may come after later ones. */
const healed = (tier: number, boss: Boss, now: number): Boss => ({
  ...boss,
  hp: healedBy(tier, boss.hp, boss.max, Math.max(0, now - boss.at)),
  at: missed(now) ? Math.max(boss.at, now) : now,
});

const fighterOf = (tier: number, { hp, max, atk }: Boss): Fighter => {
  const { cleave, cd } = mapBoss(tier);
  const look = { name: bossSign(tier), cls: 'warrior', level: 50 + 10 * tier, mon: 'wb' };
  return { ...look, hp: Math.round(hp), max, atk, cd, cleave };
};

const ranking = ({ damage }: Boss): [account: number, damage: number][] =>
  Object.entries(damage)
    .map(([id, dealt]) => [Number(id), dealt] as [number, number])
    .sort((a, b) => b[1] - a[1] || a[0] - b[0]);

function pay({ play, allied }: WarDesk, account: number, { tier, part, place, trophy, champion, fall }: Hunter): void {
  const { killMins, mats, fame, relic, titan, titan1 = 1 } = mapBoss(tier);
  const share = Math.min(1, part);
  const { w, hero, income } = heirOf(play, account, champion);
  play.order(account, w, '_wbPrize', {
    boss: bossSign(tier),
    gold: bossGold(killMins * share, income, allied.perks(account).loot),
    mats: Object.fromEntries(Object.entries(mats).map(([mat, n]) => [mat, Math.max(1, Math.round(n * share))])),
    relic: trophy ? relic : '',
    hero,
    titan: place >= titan ? 0 : place === 0 ? titan1 : 1,
    fame: Math.round(fame * part),
    rank: place,
    fall,
  });
}

/** The lord on whom it marches hears of it, and all who may stand by him. */
const tellGoal = ({ allied, told }: WarDesk, city: number): void => told(city, ...allied.members(allied.of(city)));

/** The boss as it lies, when all who struck it have their prizes. */
function fall(desk: LairDesk, tier: number, { march, ...boss }: Boss, last: number, now: number): Boss {
  const { play, allied, nameOf, onBossFall, prize } = desk;
  // Some have deleted their accounts since.
  const places = ranking(boss).filter(([id]) => play.accounts.byId(id));
  const total = Math.round(places.reduce((sum, [, dealt]) => sum + dealt, 0));
  const fin = {
    at: now,
    last: nameOf(last),
    players: places.length,
    total,
    top: places.slice(0, TOP).map(([id, dmg]) => ({ id, name: nameOf(id), dmg: Math.round(dmg) })),
    places: places.map(([id]) => id),
    dealt: boss.damage,
  };
  if (march) tellGoal(desk, march.to);
  const fallFor = fallOf(tier, places, nameOf);
  for (const [place, [id, dealt]] of places.entries()) {
    const trophy = place < MAP_BOSS_TROPHIES || id === last || dealt >= MAP_BOSS_SHARE * total;
    const part = prizePart(place, dealt, total, places.length);
    prize(id, { tier, part, place, trophy, champion: boss.champions?.[id], fall: fallFor(place) });
  }
  allied.say(0, 'wb.sys.kill', { wb: tier, top: fin.top[0]?.name ?? '?', last: fin.last, n: places.length });
  for (const hear of onBossFall) hear(tier, now, fin.places);
  return { ...boss, fin, dead: now + RESPAWN_MS[mapBoss(tier).still ? 'still' : 'usual'] };
}

function finFor({ fin }: Boss, account: number): { fin?: FinalRanking } {
  if (!fin) return {};
  const { places, dealt, ...rest } = fin;
  const place = places.indexOf(account);
  return { fin: { ...rest, ...(place >= 0 && { rank: place + 1, mine: Math.round(dealt[account] ?? 0) }) } };
}

function setOut(desk: LairDesk, tier: number, boss: Boss, now: number): void {
  const { world, lords, allied, nameOf, bosses, keep, lair } = desk;
  const { rage } = mapBoss(tier);
  if (missed(boss.rage)) {
    // Marches that were due while no server ran aren't made up for. The next one is drawn by lot, so that not all bosses set out at once.
    keep(tier, { ...boss, rage: now + randomInt(rage) });
    return;
  }
  const home = lair(tier);
  const far = ({ x, y }: Site): number => (home ? Math.hypot(x - home.x, y - home.y) : 0);
  // One at a time is enough for a city.
  const goals = [...bosses().values()].map(({ march }) => march?.to);
  const [target] = world
    .sites()
    .filter(({ id }) => !lords.shielded(id, now) && !goals.includes(id))
    .sort((a, b) => far(a) - far(b));
  if (!target) {
    // Nobody to march on: it calms down.
    keep(tier, { ...boss, rage: now + rage });
    return;
  }
  const way = Math.round(marchSeconds(far(target)) * 1000);
  keep(tier, { ...boss, march: { to: target.id, depart: now, arrive: now + way } });
  const news = { wb: tier, def: nameOf(target.id), min: Math.round(way / MINUTE_MS) };
  allied.say(0, 'wb.sys.march', news);
  const ally = allied.of(target.id);
  if (ally) allied.say(ally, 'wb.sys.incoming', { ...news, to: target.id });
  tellGoal(desk, target.id);
}

/** The boss as it strikes a city: the march has tired it. */
function tiredOf(tier: number, boss: Boss): Fighter {
  const { march } = mapBoss(tier);
  const fighter = fighterOf(tier, boss);
  return { ...fighter, hp: Math.round(fighter.hp * march), atk: fighter.atk * march };
}

/** How a marching boss goes on: to the city that it has chosen, whatever its lord does meanwhile. */
function wayOf({ world }: LairDesk, { march }: Boss, from: Point, now: number): (Point & { readonly to: Site }) | null {
  const to = march && world.site(march.to);
  if (!to) return null;
  const share = clamp((now - march.depart) / Math.max(1, march.arrive - march.depart), 0, 1);
  return { x: lerp(from.x, to.x, share), y: lerp(from.y, to.y, share), to };
}

function arrive(desk: LairDesk, tier: number, { march: way, ...stored }: Boss, now: number): void {
  const { play, lords, battles, strike, keep } = desk;
  const { loot, rage } = mapBoss(tier);
  const { to = 0, arrive: due = now } = way ?? {};
  if (missed(due)) {
    // Nobody was there to meet it.
    keep(tier, { ...stored, rage: due + rage });
    tellGoal(desk, to);
    return;
  }
  // He waits for his turn.
  if (battles.busy(to)) return;
  const boss = healed(tier, stored, now);
  const tired = tiredOf(tier, boss);
  const attack = { foe: tired.name, part: 'treasury' as const, attackers: [tired], kind: `wb${tier}` };
  play.together(() => {
    keep(tier, { ...boss, rage: now + rage });
    if (!loot || !desk.world.site(to)) return;
    const { shield, kind } = lords.get(to);
    if (shield <= now) strike(to, { ...attack, bossShare: loot, boss: tier, brief: { boss: tier } });
    else reportShutOut(desk, to, { foe: tired.name, boss: tier, raid: bossKey(tier), sleep: kind === 'sleep' });
  });
  tellGoal(desk, to);
}

function entryOf(desk: LairDesk, tier: number, stored: Boss, account: number, now: number): WorldBossEntry | null {
  const { nameOf, lair } = desk;
  const home = lair(tier);
  if (stored.dead || !home) return null;
  const boss = healed(tier, stored, now);
  const places = ranking(boss);
  const place = places.findIndex(([id]) => id === account);
  const way = wayOf(desk, boss, home, now);
  const top = places.slice(0, TOP).map(([id, dmg]): DamageRow => ({ id, name: nameOf(id), dmg: Math.round(dmg) }));
  const march = boss.march &&
    way && {
      state: 'march' as const,
      toName: nameOf(way.to.id),
      tx: way.to.x,
      ty: way.to.y,
      depart: boss.march.depart,
      arrive: boss.march.arrive,
    };
  return {
    tier,
    hp: Math.round(boss.hp),
    max: boss.max,
    atk: boss.atk,
    ...home,
    state: 'idle',
    ...march,
    rage: boss.rage,
    players: places.length,
    total: Math.round(places.reduce((sum, [, dealt]) => sum + dealt, 0)),
    mine: Math.round(boss.damage[account] ?? 0),
    ...(place >= 0 && { rank: place + 1 }),
    top,
    ...finFor(boss, account),
  };
}

/** It comes for a city as any raider does. */
function ring(desk: LairDesk, tier: number, boss: Boss, now: number): void {
  const { march } = boss;
  if (!march || march.rung || !bellRings(desk, march.to, { arrive: march.arrive, now })) return;
  desk.keep(tier, { ...boss, march: { ...march, rung: true } });
  ringBell(desk, march.to);
}

/** It comes back, reaches the city that it marches on, or loses its patience. */
function goOn(desk: LairDesk, tier: number, boss: Boss | undefined, now: number): void {
  const { march, dead, rage, weighed = 0 } = boss ?? {};
  if (!boss || (dead && dead <= now)) spawn(desk, tier, now, boss?.fin);
  else if (!dead && weighed + DAY_MS <= now) weigh(desk, tier, boss, now);
  else if (march && (march.arrive <= now || !desk.world.site(march.to))) arrive(desk, tier, boss, now);
  else if (!dead && !march && rage && rage <= now) setOut(desk, tier, boss, now);
  else if (!dead) ring(desk, tier, boss, now);
}

export function openBosses(war: WarDesk, strike: Strike): WorldBosses {
  const prize = war.play.owed<Hunter>('map boss', (account, hunter) => pay(war, account, hunter));
  const desk: LairDesk = { ...war, ...openBossStore(war.db), strike, prize };
  const { play, bosses, keep, lair } = desk;
  return {
    lair,
    meet(tier, now) {
      const stored = bosses().get(tier);
      const home = lair(tier);
      if (!stored || stored.dead || !home) return null;
      const boss = healed(tier, stored, now);
      const { x, y } = wayOf(desk, boss, home, now) ?? home;
      return { fighter: fighterOf(tier, boss), damage: boss.damage, x, y };
    },
    hit(tier, blows, now) {
      const stored = bosses().get(tier);
      if (!stored || stored.dead) return false;
      const { hp, damage: before, champions: known, ...rest } = healed(tier, stored, now);
      const damage = { ...before };
      // Also a blow that was no longer needed has its part in the prize.
      for (const blow of blows) damage[blow.account] = (damage[blow.account] ?? 0) + Math.min(hp, blow.damage);
      const latest = blows.map(({ champion }) => champion);
      const champions = hardest(known, latest);
      const boss = { ...rest, hp: blows.reduce((left, blow) => left - blow.damage, hp), damage, champions };
      const fallen = boss.hp < 1;
      const last = blows.at(-1)?.account ?? 0;
      play.together(() => keep(tier, fallen ? fall(desk, tier, boss, last, now) : boss));
      return fallen;
    },
    live: (account, now) => [...bosses()].flatMap(([tier, boss]) => entryOf(desk, tier, boss, account, now) ?? []),
    fallen: (account) =>
      [...bosses()].flatMap(([tier, boss]) =>
        boss.dead ? [{ tier, respawn: boss.dead, ...finFor(boss, account) }] : [],
      ),
    marching(now) {
      const out = new Map<number, MarchingBoss[]>();
      for (const [tier, boss] of bosses()) {
        if (!boss.march) continue;
        const { to, arrive } = boss.march;
        const { hp, atk } = tiredOf(tier, healed(tier, boss, Math.max(now, arrive)));
        out.set(to, [...(out.get(to) ?? []), { tier, arrive, hp, atk }]);
      }
      for (const coming of out.values()) coming.sort((a, b) => a.arrive - b.arrive);
      return out;
    },
    tick(now) {
      const all = bosses();
      for (const { tier } of MAP_BOSSES) attempt(`The boss ${tier}`, () => goOn(desk, tier, all.get(tier), now));
    },
  };
}
