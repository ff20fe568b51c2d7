import { dayKey, dayTime } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { ALLY_QUEST_KINDS, allyQuestReward } from '../../../src/core/tables/goods';
import { ALLY_QUEST_POINTS } from '../../../src/game/online/alliance';
import { GEM_SOURCES } from '../../../src/game/online/gems';
import type { AllianceQuests } from '../../../src/net/records/alliance';
import { statements } from '../../statements';
import type { Played } from '../towns';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import type { Member } from './members';
import type { Points } from './points';

/** What an alliance reaches together in a day: bosses, missions, income. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS ally_quests (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    day TEXT NOT NULL,
    boss REAL NOT NULL,
    mission REAL NOT NULL,
    tax REAL NOT NULL,
    /* Goals that were met, as bits; 8 for the chest. */
    met INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (ally, day)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS ally_quest_parts (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    day TEXT NOT NULL,
    account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    boss REAL NOT NULL,
    mission REAL NOT NULL,
    tax REAL NOT NULL,
    PRIMARY KEY (ally, day, account)
  ) WITHOUT ROWID;
`;
const WEEK_DAYS = 7;
/** Of what a usual day has brought lately, and the least for each active member. */
const SHARE = 0.9;
const LEAST = { boss: 5, mission: 1, tax: 120 } as const;
/** What a lord can have done himself in a minute; more comes from a city that was tampered with. */
const PER_MINUTE = { boss: 2, mission: 1, tax: 1.5 } as const;
const CHEST = 8;
const COINS = 5;

type Kind = (typeof ALLY_QUEST_KINDS)[number];
type Amounts = Readonly<Record<Kind, number>>;
type Part = Amounts & { readonly account: number; readonly name: string };

export interface Quests {
  record(member: Member): AllianceQuests;
}

/** `active` counts those who have played lately. */
export function openQuests(
  { db, play, members, chat, gifts, gems, changed, grown }: AllyDesk,
  points: Points,
  coins: Coins,
  active: (ally: number) => number,
): Quests {
  db.exec(SCHEMA);
  const { change, one, all } = statements(db);
  change('DELETE FROM ally_quest_parts WHERE day < ?')(dayKey(Date.now() - 2 * WEEK_DAYS * DAY_MS));
  const begin = change(
    'INSERT INTO ally_quests (ally, day, boss, mission, tax) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const today = one<Amounts & { readonly met: number }>(
    'SELECT boss, mission, tax, met FROM ally_quests WHERE ally = ? AND day = ?',
  );
  const meet = change('UPDATE ally_quests SET met = ? WHERE ally = ? AND day = ?');
  const usual = one<Amounts & { readonly days: number }>(
    `SELECT coalesce(sum(boss), 0) AS boss, coalesce(sum(mission), 0) AS mission, coalesce(sum(tax), 0) AS tax,
       max(1, count(DISTINCT day)) AS days FROM ally_quest_parts WHERE ally = ? AND day >= ? AND day < ?`,
  );
  const add = change(
    `INSERT INTO ally_quest_parts (ally, day, account, boss, mission, tax) VALUES (?, ?, ?, ?, ?, ?)
     ON CONFLICT DO UPDATE SET boss = boss + excluded.boss, mission = mission + excluded.mission, tax = tax + excluded.tax`,
  );
  const partsOf = all<Part>(
    `SELECT account, name, boss, mission, tax FROM ally_quest_parts JOIN accounts ON id = account
     WHERE ally = ? AND day = ?`,
  );

  /** The first look at a day also sets its goals. */
  function goalsOf(ally: number, day: string): Amounts & { readonly met: number } {
    const known = today(ally, day);
    if (!known) {
      const from = dayKey(dayTime(day, 0) - WEEK_DAYS * DAY_MS);
      const week = usual(ally, from, day) ?? { boss: 0, mission: 0, tax: 0, days: 1 };
      const n = Math.max(1, active(ally));
      const goal = (kind: Kind): number => Math.round(Math.max((SHARE * week[kind]) / week.days, LEAST[kind] * n));
      begin(ally, day, ...ALLY_QUEST_KINDS.map(goal));
    }
    return known ?? (today(ally, day) as Amounts & { met: number });
  }

  const sum = (list: readonly Part[], kind: Kind): number => list.reduce((all, part) => all + part[kind], 0);
  const scoreOf = (part: Amounts, goals: Amounts): number =>
    Math.round(ALLY_QUEST_KINDS.reduce((all, kind) => all + (100 * part[kind]) / goals[kind], 0));
  const ranking = (list: readonly Part[], goals: Amounts) =>
    list
      .map((part) => ({ ...part, score: scoreOf(part, goals) }))
      .filter(({ score }) => score > 0)
      .sort((a, b) => b.score - a.score || a.account - b.account);

  function openChest(ally: number, day: string, goals: Amounts): void {
    const level = members.alliance(ally)?.level ?? 1;
    const { mvpGold, mvpRelic, gold, h1, chest } = allyQuestReward(level);
    const best = ranking(partsOf(ally, day), goals).filter(({ account }) => members.of(account)?.ally === ally);
    for (const [place, { account }] of best.entries()) {
      const more = place === 0 ? { gold: gold + mvpGold, ...(mvpRelic && { relic: mvpRelic }) } : { gold };
      gifts.give(account, `aq:${day}`, { ...more, ...(h1 && { h1 }), ...(chest && { chest }) });
      coins.earn(account, COINS, `aq:${day}`);
      gems.earn(account, 'aquest', GEM_SOURCES.aquest, `aq:${day}`);
    }
    points.grow(ally, ALLY_QUEST_POINTS.chest);
    chat.say(ally, 'aq.sys.chest', { n: best.length, name: best[0]?.name ?? '?' });
  }

  function count(account: number, ally: number, done: Amounts): void {
    const day = dayKey(Date.now());
    const goals = goalsOf(ally, day);
    let { met } = goals;
    add(ally, day, account, ...ALLY_QUEST_KINDS.map((kind) => done[kind]));
    const all = partsOf(ally, day);
    for (const [i, kind] of ALLY_QUEST_KINDS.entries()) {
      if (met & (1 << i) || sum(all, kind) < goals[kind]) continue;
      met |= 1 << i;
      points.grow(ally, ALLY_QUEST_POINTS.goal);
      chat.say(ally, `aq.sys.goal${i}`, { n: goals[kind] });
    }
    if (met === CHEST - 1) {
      met |= CHEST;
      openChest(ally, day, goals);
    }
    if (met === goals.met) grown(ally);
    else {
      meet(met, ally, day);
      changed(ally);
    }
  }

  /** What a city has done between two saves, while its lord played it. */
  function watch({ before, now, seconds }: Played): void {
    const member = members.of(now.id);
    // A card from before deeds were counted.
    if (!member || !before.deeds.built) return;
    const minutes = Math.max(1, seconds / 60);
    const most = (kind: Kind, n: number): number => Math.max(0, Math.min(n, PER_MINUTE[kind] * minutes));
    const done = {
      boss: most('boss', now.deeds.bosses - before.deeds.bosses),
      mission: most('mission', now.deeds.missions - before.deeds.missions),
      tax: most('tax', (now.deeds.earned - before.deeds.earned) / Math.max(1, now.income)),
    };
    if (done.boss + done.mission + done.tax > 0) count(now.id, member.ally, done);
  }
  play.towns.onKept.push(watch);

  return {
    record({ id, ally }) {
      const day = dayKey(Date.now());
      const goals = goalsOf(ally, day);
      const all = partsOf(ally, day);
      const mine = all.find(({ account }) => account === id);
      const whole = (pick: (kind: Kind) => number): number[] => ALLY_QUEST_KINDS.map((kind) => Math.floor(pick(kind)));
      return {
        have: whole((kind) => sum(all, kind)),
        goal: whole((kind) => goals[kind]),
        done: ALLY_QUEST_KINDS.map((_, i) => (goals.met & (1 << i)) !== 0),
        mine: whole((kind) => mine?.[kind] ?? 0),
        chest: (goals.met & CHEST) !== 0,
        ends: dayTime(day, 0) + DAY_MS,
        rank: ranking(all, goals).map((part) => ({
          ...{ id: part.account, name: part.name, score: part.score },
          pts: ALLY_QUEST_KINDS.map((kind) => Math.floor(part[kind])),
        })),
      };
    },
  };
}
