import { ALLY_BOSS_AKCE, dayKey, dayTime, weekStartKey } from '../../../src/core/calendar';
import { mapBoss } from '../../../src/core/map/land';
import { DAY_MS, WEEK_MS } from '../../../src/core/spans';
import { allyAtkPerk } from '../../../src/core/tables/goods';
import { ALLY_BOSS_FROM, isAllianceBossTier } from '../../../src/core/tables/mapboss';
import { ALLY_BOSS_LEVELS, ALLY_BOSS_MEMBERS } from '../../../src/game/online/alliance';
import { prizePart } from '../../../src/game/online/blows';
import { bossSign } from '../../../src/game/online/foes';
import type { AllianceBoss } from '../../../src/net/records/alliance';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { thisWeek } from '../calendar';
import { attempt } from '../faults';
import type { Neighbour } from '../towns';
import { type Champions, hardest } from '../war/champions';
import { tollOf } from '../war/might';
import { fallOf, type OwnBosses } from '../war/ownbosses';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import { type Muster, type Parts, ranked, topOf, wholeOf } from './muster';
import type { Points } from './points';
import type { GivePrize } from './prizes';

/** The boss that an alliance fights each week, seen by nobody else. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS ally_bosses (
    ally INTEGER PRIMARY KEY REFERENCES alliances ON DELETE CASCADE,
    /* The Monday of its week. */
    week TEXT NOT NULL,
    boss TEXT NOT NULL
  );
`;
const MODELS = 4;
/** Its health: so many fights with the best party of each active member, and more with its level. */
const ROUNDS = { count: 16, least: 0.6, perLevel: 0.1 } as const;
/** An alliance that grows large enough late in the week waits for the next one. */
const LATE_MS = DAY_MS;
const TOP_THREE = 3;

interface Boss {
  readonly tier: number;
  readonly lv: number;
  readonly max: number;
  readonly atk: number;
  readonly until: number;
  hp: number;
  state: AllianceBoss['state'];
  damage: Record<string, number>;
  champions?: Champions;
  last?: string;
  /** What one fight of each member adds to its health, 0 for who rested when it came; an older server didn't note it. */
  readonly tolls?: Parts;
  /** Noted instead by that server: those whom it was made for. */
  readonly lords?: readonly number[];
}

export interface AllyBosses {
  record(ally: number, me: number): AllianceBoss | undefined;
  readonly own: OwnBosses;
  tick(now: number): void;
}

interface BossDesk extends AllyDesk {
  readonly muster: Muster;
  readonly points: Points;
  readonly prize: GivePrize;
  readonly had: Coins['had'];
  readonly bosses: BossStore;
}
interface BossStore {
  of(ally: number): { readonly week: string; readonly boss: Boss } | null;
  put(ally: number, week: string, boss: Boss): void;
}

function openBossStore(db: Database): BossStore {
  db.exec(SCHEMA);
  const { change, one } = statements(db);
  const find = one<{ week: string; boss: string }>('SELECT week, boss FROM ally_bosses WHERE ally = ?');
  const put = change('INSERT OR REPLACE INTO ally_bosses (ally, week, boss) VALUES (?, ?, ?)');
  return {
    of(ally) {
      const row = find(ally);
      return row ? { week: row.week, boss: JSON.parse(row.boss) as Boss } : null;
    },
    put: (ally, week, boss) => put(ally, week, JSON.stringify(boss)),
  };
}

const allyOf = (tier: number): number => Math.floor((tier - ALLY_BOSS_FROM) / MODELS);

const nameOf = ({ play }: BossDesk, id: number): string => play.accounts.byId(id)?.name ?? '?';

/** What the best party of a lord can do to it. */
function tollOn({ tier, atk }: Pick<Boss, 'tier' | 'atk'>, lord: Neighbour): number {
  const { cleave, cd } = mapBoss(tier);
  return tollOf([lord], { atk, cleave, cd });
}

function spawn(desk: BossDesk, ally: number, week: string, lv: number): void {
  const { play, chat, changed, muster, bosses } = desk;
  const { body } = muster.strength(ally);
  const turn = Math.round(dayTime(week, 0) / WEEK_MS) % MODELS;
  const tier = ALLY_BOSS_FROM + MODELS * ally + turn;
  const { fights, bite } = mapBoss(tier);
  const atk = Math.round(Math.max(1, bite * body));
  const tolls = muster.parts(ally, (lord) => tollOn({ tier, atk }, lord));
  const rounds = fights * ROUNDS.count * (ROUNDS.least + ROUNDS.perLevel * lv);
  const max = Math.round(Math.max(1000, rounds * wholeOf(tolls)));
  const boss: Boss = {
    tier,
    lv,
    max,
    hp: max,
    atk,
    state: 'live',
    damage: {},
    tolls,
    until: dayTime(week, 0) + WEEK_MS,
  };
  play.together(() => {
    bosses.put(ally, week, boss);
    chat.say(ally, 'aboss.sys.spawn', { wb: tier });
  });
  changed(ally);
}

/**
 * It is made for those who are there: it grows by what a newcomer can do, and shrinks by as much when he goes, whether he left
 * or his account is gone. What has been done stays the same part. Who only rests counts as before.
 */
function refit({ play, members, changed, muster, bosses }: BossDesk, ally: number, week: string, boss: Boss): void {
  if (boss.state !== 'live') return;
  const toll = (id: number): number => {
    const card = play.towns.card(id);
    return card ? tollOn(boss, card) : 0;
  };
  const ids = members.list(ally).map(({ id }) => id);
  const { tolls: noted, lords = ids } = boss;
  const before = noted ?? Object.fromEntries([...ids.map((id) => [id, 0]), ...lords.map((id) => [id, toll(id)])]);
  const tolls = muster.parts(ally, (lord) => tollOn(boss, lord), before);
  if (tolls === noted) return;
  const [was, is] = [wholeOf(before), wholeOf(tolls)];
  const times = was > 0 && is > 0 ? is / was : 1;
  bosses.put(ally, week, {
    ...boss,
    tolls,
    max: Math.round(times * boss.max),
    hp: Math.ceil(times * boss.hp),
    damage: Object.fromEntries(Object.entries(boss.damage).map(([id, dealt]) => [id, Math.round(times * dealt)])),
  });
  changed(ally);
}

function flee({ play, chat, bosses }: BossDesk, ally: number, week: string, boss: Boss): void {
  boss.state = 'fled';
  play.together(() => {
    bosses.put(ally, week, boss);
    chat.say(ally, 'aboss.sys.flee', { wb: boss.tier, pct: Math.round(100 * (1 - boss.hp / boss.max)) });
  });
}

/** Each lord is paid for one such boss a week, with whichever alliance he has felled it. */
const keyOf = (week: string): string => `aboss:${week}`;

function pay(desk: BossDesk, ally: number, week: string, boss: Boss, last: number): void {
  const { members, chat, points, prize, had } = desk;
  const sharers = members.sharers(ally);
  const there = ranked(boss.damage).filter(([id]) => sharers.has(id));
  const places = there.filter(([id]) => !had(id, keyOf(week)));
  const total = places.reduce((sum, [, dealt]) => sum + dealt, 0);
  const { killMins } = mapBoss(boss.tier);
  const fallFor = fallOf(boss.tier, places, (account) => nameOf(desk, account));
  for (const [i, [id, dealt]] of places.entries()) {
    const minutes = killMins * Math.min(1, prizePart(i, dealt, total, places.length));
    prize(id, {
      key: keyOf(week),
      boss: { tier: boss.tier, minutes, rank: i, champion: boss.champions?.[id], fall: fallFor(i) },
      coins: ALLY_BOSS_AKCE.base + (i < TOP_THREE ? ALLY_BOSS_AKCE.top : 0),
    });
  }
  const xp = 200 + 20 * boss.lv;
  points.grow(ally, xp);
  const top = there[0] ? nameOf(desk, there[0][0]) : '?';
  chat.say(ally, 'aboss.sys.kill', { wb: boss.tier, top, last: nameOf(desk, last), n: places.length, xp });
}

const fightsOf = (desk: BossDesk): OwnBosses => ({
  has: (tier) => isAllianceBossTier(tier) && desk.bosses.of(allyOf(tier))?.boss.tier === tier,
  of: allyOf,
  meet(tier, account) {
    const ally = allyOf(tier);
    const { boss } = desk.bosses.of(ally) ?? {};
    const place = desk.muster.place(ally, 1);
    if (desk.members.of(account)?.ally !== ally || boss?.state !== 'live' || !place) return null;
    const { cleave, cd } = mapBoss(tier);
    const look = { name: bossSign(tier), cls: 'warrior', level: 50 + 5 * boss.lv, cleave, cd, mon: 'wb' };
    return { fighter: { ...look, hp: boss.hp, max: boss.max, atk: boss.atk }, damage: boss.damage, ...place };
  },
  bonus: (tier) => allyAtkPerk(desk.members.alliance(allyOf(tier))?.level ?? 1),
  hit(tier, blows) {
    const ally = allyOf(tier);
    const known = desk.bosses.of(ally);
    if (known?.boss.state !== 'live') return false;
    const { week, boss } = known;
    const { hp } = boss;
    // Also a blow that was no longer needed has its part in the prize.
    for (const { account, damage, champion } of blows) {
      boss.champions = hardest(boss.champions, [champion]);
      const dealt = Math.min(hp, damage);
      boss.damage[account] = (boss.damage[account] ?? 0) + dealt;
      boss.hp = Math.max(0, boss.hp - dealt);
    }
    const last = blows.at(-1)?.account ?? 0;
    boss.last = nameOf(desk, last);
    const killed = boss.hp < 1;
    if (killed) boss.state = 'killed';
    desk.play.together(() => {
      if (killed) pay(desk, ally, week, boss, last);
      desk.bosses.put(ally, week, boss);
    });
    desk.changed(ally);
    return killed;
  },
  live(account) {
    const member = desk.members.of(account);
    const { boss } = (member && desk.bosses.of(member.ally)) ?? {};
    const place = member && boss?.state === 'live' ? desk.muster.place(member.ally, 1) : null;
    if (!boss || !place) return [];
    const { tier, hp, max, atk, lv, until, damage } = boss;
    return [
      {
        tier,
        hp,
        max,
        atk,
        lv,
        until,
        ...place,
        state: 'idle',
        ally: true,
        ...topOf(damage, account, (id) => nameOf(desk, id)),
      },
    ];
  },
  hurt: () => 0,
  road: () => null,
});

/** A new week brings a new boss to each alliance that is large enough. */
function turnWeek(desk: BossDesk, ally: number, now: number): void {
  const { members, bosses } = desk;
  const week = weekStartKey(dayKey(now));
  const known = bosses.of(ally);
  if (known?.week === week) {
    refit(desk, ally, week, known.boss);
    return;
  }
  if (known?.boss.state === 'live') flee(desk, ally, known.week, known.boss);
  const { state, lv = 1 } = known?.boss ?? {};
  const late = dayTime(week, 0) + WEEK_MS - now < LATE_MS;
  if (members.count(ally) < ALLY_BOSS_MEMBERS || late) return;
  spawn(desk, ally, week, state === 'killed' ? Math.min(ALLY_BOSS_LEVELS, lv + 1) : lv);
}

export function openAllyBosses(
  room: AllyDesk,
  muster: Muster,
  points: Points,
  prize: GivePrize,
  had: Coins['had'],
): AllyBosses {
  const bosses = openBossStore(room.db);
  const desk: BossDesk = { ...room, muster, points, prize, had, bosses };
  const { members } = desk;
  return {
    own: fightsOf(desk),
    record(ally, me) {
      const { week, boss } = bosses.of(ally) ?? {};
      // Its end is told until the week is over; whether another one comes depends on who is there then.
      if (!boss || week !== thisWeek()) return undefined;
      const { tier, hp, max, state, until, lv, last, damage } = boss;
      const { top, mine, rank, players } = topOf(damage, me, (id) => nameOf(desk, id));
      return {
        tier,
        hp,
        max,
        state,
        until,
        lv,
        top,
        mine,
        players,
        ...(rank && { rank }),
        ...(last && { last }),
        ...(state === 'live' && had(me, keyOf(week)) && { had: true as const }),
      };
    },
    tick(now) {
      for (const { id } of members.alliances()) attempt(`The boss of alliance ${id}`, () => turnWeek(desk, id, now));
    },
  };
}
