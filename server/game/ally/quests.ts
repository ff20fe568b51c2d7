import { dayKey, dayTime } from '../../../src/core/calendar';
import { DAY_MS } from '../../../src/core/spans';
import { ALLY_QUEST_KINDS, allyQuestReward } from '../../../src/core/tables/goods';
import { ALLY_CHEST_COINS, ALLY_QUEST_POINTS } from '../../../src/game/online/alliance';
import { GEM_SOURCES } from '../../../src/game/online/gems';
import type { AllianceQuests } from '../../../src/net/records/alliance';
import type { Database } from '../../database';
import { statements } from '../../statements';
import { LATE_MS } from '../ranks/racetables';
import { sweep } from '../sweeps';
import { hasPlayed, minuteOf, PER_MINUTE, type Played } from '../towns';
import type { AllyDesk } from './desk';
import type { Member } from './members';
import type { Points } from './points';
import type { GivePrize } from './prizes';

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
/** A goal is this part of what a usual day has brought lately, but at least so much for each active member: two short visits bring that. */
const SHARE = 0.8;
const LEAST = { boss: 5, mission: 1, tax: 8 } as const;
const CHEST = 8;

type Kind = (typeof ALLY_QUEST_KINDS)[number];
type Amounts = Readonly<Record<Kind, number>>;
type Part = Amounts & { readonly account: number; readonly name: string };

export interface Quests {
  record(member: Member): AllianceQuests;
}

interface QuestStore {
  /** The goals of a day, and which of them are met. */
  goals(ally: number, day: string): (Amounts & { readonly met: number }) | undefined;
  begin(ally: number, day: string, goals: Amounts): void;
  meet(ally: number, day: string, met: number): void;
  /** What those who are members have done from one day to another, and on how many days. */
  between(ally: number, from: string, to: string): Amounts & { readonly days: number };
  parts(ally: number, day: string): Part[];
  add(ally: number, day: string, account: number, done: Amounts): void;
}

function openQuestStore(db: Database): QuestStore {
  db.exec(SCHEMA);
  const { change, one, all } = statements(db);
  sweep(db, 'DELETE FROM ally_quest_parts WHERE day < ?', () => dayKey(Date.now() - 2 * WEEK_DAYS * DAY_MS));
  const begin = change(
    `INSERT INTO ally_quests (ally, day, boss, mission, tax) VALUES (@ally, @day, @boss, @mission, @tax)
     ON CONFLICT DO UPDATE SET boss = excluded.boss, mission = excluded.mission, tax = excluded.tax`,
  );
  const between = one<Amounts & { readonly days: number }>(
    `SELECT coalesce(sum(boss), 0) AS boss, coalesce(sum(mission), 0) AS mission, coalesce(sum(tax), 0) AS tax,
       max(1, count(DISTINCT day)) AS days
     FROM ally_quest_parts WHERE ally = ?1 AND day >= ?2 AND day < ?3
       AND account IN (SELECT account FROM members WHERE ally = ?1)`,
  );
  const add = change(
    `INSERT INTO ally_quest_parts (ally, day, account, boss, mission, tax)
     VALUES (@ally, @day, @account, @boss, @mission, @tax)
     ON CONFLICT DO UPDATE SET boss = boss + excluded.boss, mission = mission + excluded.mission, tax = tax + excluded.tax`,
  );
  return {
    goals: one('SELECT boss, mission, tax, met FROM ally_quests WHERE ally = ? AND day = ?'),
    begin: (ally, day, goals) => begin({ ...goals, ally, day }),
    meet: change('UPDATE ally_quests SET met = ?3 WHERE ally = ?1 AND day = ?2'),
    between: (...span) => between(...span) ?? { boss: 0, mission: 0, tax: 0, days: 1 },
    parts: all(
      `SELECT account, name, boss, mission, tax FROM ally_quest_parts JOIN accounts ON id = account
       WHERE ally = ? AND day = ?`,
    ),
    add: (ally, day, account, done) => add({ ...done, ally, day, account }),
  };
}

interface QuestDesk extends AllyDesk {
  readonly quests: QuestStore;
  readonly points: Points;
  readonly prize: GivePrize;
  /** How many have played lately. */
  readonly active: (ally: number) => number;
}

/** An amount for each kind. */
const each = (of: (kind: Kind) => number): Amounts => ({ boss: of('boss'), mission: of('mission'), tax: of('tax') });

/** The greater part of what a usual day has brought. */
function lately(quests: QuestStore, ally: number, day: string): Amounts & { readonly met?: number } {
  const week = quests.between(ally, dayKey(dayTime(day, 0) - WEEK_DAYS * DAY_MS), day);
  // Rounded up, two missions a day would ask for two again, and never for less.
  return each((kind) => Math.floor((SHARE * week[kind]) / week.days));
}

/** The first look at a day also sets its goals; what isn't met yet grows with whoever joins. */
function goalsOf({ quests, active }: QuestDesk, ally: number, day: string): Amounts & { readonly met: number } {
  const known = quests.goals(ally, day);
  const { met = 0, ...before } = known ?? lately(quests, ally, day);
  const n = Math.max(1, active(ally));
  const isMet = (kind: Kind): boolean => (met & (1 << ALLY_QUEST_KINDS.indexOf(kind))) !== 0;
  const goals = each((kind) => (isMet(kind) ? before[kind] : Math.max(before[kind], LEAST[kind] * n)));
  if (!known || ALLY_QUEST_KINDS.some((kind) => goals[kind] > known[kind])) quests.begin(ally, day, goals);
  return { ...goals, met };
}

const sum = (list: readonly Part[], kind: Kind): number => list.reduce((all, part) => all + part[kind], 0);

const scoreOf = (part: Amounts, goals: Amounts): number =>
  Math.round(ALLY_QUEST_KINDS.reduce((all, kind) => all + (100 * part[kind]) / goals[kind], 0));

const ranking = (list: readonly Part[], goals: Amounts) =>
  list
    .map((part) => ({ ...part, score: scoreOf(part, goals) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score || a.account - b.account);

/** What one who has contributed gets from the chest; `best`: more than all others until it opened. */
function payPart({ members, prize }: QuestDesk, ally: number, day: string, account: number, best: boolean): void {
  const { mvpGold, mvpRelic, gold, h1, chest } = allyQuestReward(members.alliance(ally)?.level ?? 1);
  const more = best ? { gold: gold + mvpGold, ...(mvpRelic && { relic: mvpRelic }) } : { gold };
  const reward = { ...more, ...(h1 && { h1 }), ...(chest && { chest }) };
  prize(account, { key: `aq:${day}`, reward, coins: ALLY_CHEST_COINS, gems: GEM_SOURCES.aquest });
}

function openChest(desk: QuestDesk, ally: number, day: string, goals: Amounts): void {
  const { members, chat, quests, points } = desk;
  const sharers = members.sharers(ally);
  const best = ranking(quests.parts(ally, day), goals).filter(({ account }) => sharers.has(account));
  for (const [place, { account }] of best.entries()) payPart(desk, ally, day, account, place === 0);
  points.grow(ally, ALLY_QUEST_POINTS.chest);
  chat.say(ally, 'aq.sys.chest', { n: best.length, name: best[0]?.name ?? '?' });
}

function count(desk: QuestDesk, account: number, ally: number, day: string, done: Amounts): void {
  const { chat, quests, points, changed, grown } = desk;
  const goals = goalsOf(desk, ally, day);
  let { met } = goals;
  quests.add(ally, day, account, done);
  const all = quests.parts(ally, day);
  // It stays open until midnight for whoever contributes only now; nobody gets its prize twice.
  const mine = all.find((part) => part.account === account);
  if (met & CHEST && mine && scoreOf(mine, goals) > 0) payPart(desk, ally, day, account, false);
  for (const [i, kind] of ALLY_QUEST_KINDS.entries()) {
    if (met & (1 << i) || sum(all, kind) < goals[kind]) continue;
    met |= 1 << i;
    points.grow(ally, ALLY_QUEST_POINTS.goal);
    chat.say(ally, `aq.sys.goal${i}`, { n: goals[kind] });
  }
  if (met === CHEST - 1) {
    met |= CHEST;
    openChest(desk, ally, day, goals);
  }
  if (met === goals.met) grown(ally);
  else {
    quests.meet(ally, day, met);
    changed(ally);
  }
}

/** What a city has done between two saves, while its lord played it. */
function watch(desk: QuestDesk, played: Played): void {
  const { before, now, seconds, at } = played;
  const member = desk.members.of(now.id);
  // A card from before deeds were counted.
  if (!member || !before.deeds.built || !hasPlayed(played)) return;
  const rise = {
    boss: now.deeds.bosses - before.deeds.bosses,
    mission: now.deeds.missions - before.deeds.missions,
    tax: (now.deeds.earned - before.deeds.earned) / minuteOf(now),
  };
  const minutes = Math.max(1, seconds / 60);
  const done = each((kind) => Math.max(0, Math.min(rise[kind], PER_MINUTE[kind] * minutes)));
  // The day's last saves come in after midnight.
  const day = dayKey(Math.max(at, Date.now() - LATE_MS));
  if (done.boss + done.mission + done.tax > 0) count(desk, now.id, member.ally, day, done);
}

function record(desk: QuestDesk, { id, ally }: Member): AllianceQuests {
  const day = dayKey(Date.now());
  const goals = goalsOf(desk, ally, day);
  const all = desk.quests.parts(ally, day);
  const mine = all.find(({ account }) => account === id);
  const here = new Set(desk.members.list(ally).map((member) => member.id));
  const whole = (pick: (kind: Kind) => number): number[] => ALLY_QUEST_KINDS.map((kind) => Math.floor(pick(kind)));
  return {
    have: whole((kind) => sum(all, kind)),
    goal: whole((kind) => goals[kind]),
    done: ALLY_QUEST_KINDS.map((_, i) => (goals.met & (1 << i)) !== 0),
    mine: whole((kind) => mine?.[kind] ?? 0),
    chest: (goals.met & CHEST) !== 0,
    ends: dayTime(day, 0) + DAY_MS,
    rank: ranking(all, goals)
      .filter(({ account }) => here.has(account))
      .map((part) => ({
        id: part.account,
        name: part.name,
        score: part.score,
        pts: whole((kind) => part[kind]),
      })),
  };
}

export function openQuests(room: AllyDesk, needs: Omit<QuestDesk, keyof AllyDesk | 'quests'>): Quests {
  const desk: QuestDesk = { ...room, ...needs, quests: openQuestStore(room.db) };
  desk.play.towns.onKept.push((played) => watch(desk, played));
  return { record: (member) => record(desk, member) };
}
