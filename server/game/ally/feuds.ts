import { dayKey, daysBetween, dayTime, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS, MINUTE_MS, WEEK_MS } from '../../../src/core/spans';
import { ARMY_TAG, FEUD, FEUD_DAYS, SUNDAY } from '../../../src/game/online/alliance';
import { raceSlot } from '../../../src/game/online/race';
import { FEUD_FINAL_SHARE } from '../../../src/game/online/season';
import type { BloodFeud, FeudResult } from '../../../src/net/records/alliance';
import { attempt } from '../faults';
import { missed, moment } from '../moment';
import { LATE_MS } from '../ranks/racetables';
import type { AllyDesk } from './desk';
import { type Feud, type FeudStore, openFeudStore } from './feudstore';
import type { Muster } from './muster';
import type { GivePrize } from './prizes';

/** The Blood Feud: each week two alliances of like power measure what their members do. */

/** Each day the Lords' Army has this part of what the alliance itself has done that day, so that a day once won stays won. */
const BOT_PACE = 0.9;
/** Whoever has less than this part of an alliance's power is no rival for it: both meet the Lords' Army. */
const ALIKE = 1 / 3;
/** Pages know it by its tag, and name it in the reader's language. */
const LORDS_ARMY = { tag: ARMY_TAG, name: "Lords' Army" } as const;
/** After a rest of the server those that have ended in it stay open for so long: battles that were due are still being made up for. */
const MADE_UP_MS = MINUTE_MS;
const CUP = { gold: 120, h6: 1, chest: 1 } as const;
const CONSOLATION = { gold: 45, h1: 1 } as const;

interface Score {
  readonly days: readonly { readonly wd: number; readonly us: number; readonly them: number }[];
  readonly raids: { readonly us: number; readonly them: number };
  readonly bonus: { readonly us: number; readonly them: number };
  readonly total: { readonly us: number; readonly them: number };
}

/** A field battle that an alliance has won. */
interface WonField {
  readonly id: number;
  readonly ally: number;
  /** 0 for troops of the server. */
  readonly foe: number;
  readonly fighters: number;
  /** Saturday's battle. */
  readonly weekly: boolean;
}

export interface Feuds {
  /** Whom an alliance has its feud with at that time, 0 for nobody or the Lords' Army. */
  rival(ally: number, at?: number): number;
  /** What it brings the winner in the feud between the two; 0 where they aren't rivals. */
  fieldWon(field: WonField): number;
  /** A lord has won a raid, as `WarDesk.onRaidWon` tells it. */
  raidWon(raider: number, raided: number, mul: number): void;
  /** An alliance holds a keep that was `foe`'s when the war began; `id` is below 0, unlike those of field battles. */
  keepWon(keep: Pick<WonField, 'id' | 'ally' | 'foe'>): void;
  record(ally: number, me: number): BloodFeud;
  tick(now: number): void;
}

interface FeudDesk extends AllyDesk {
  readonly muster: Muster;
  readonly prize: GivePrize;
  readonly feuds: FeudStore;
}

const weekdayOf = (week: string, now: number): number => daysBetween(week, dayKey(now));

/** Points of the Realm Race on a day of a week. */
function dayPoints({ feuds }: FeudDesk, ally: number, week: string, wd: number): number {
  const { day } = raceSlot(dayTime(week, 0) + wd * DAY_MS);
  return feuds.raced(ally, day);
}

function scoreOf(desk: FeudDesk, { ally, foe, week }: Feud, now: number): Score {
  const { feuds } = desk;
  const today = weekdayOf(week, now);
  const own = FEUD_DAYS.filter((wd) => wd <= today).map((wd) => ({ wd, us: dayPoints(desk, ally, week, wd) }));
  const days = own.map(({ wd, us }) => {
    return { wd, us, them: foe ? dayPoints(desk, foe, week, wd) : Math.round(BOT_PACE * us) };
  });
  const won = (side: number): number => Math.min(FEUD.raids, feuds.of(side, week)?.raids ?? 0);
  const even = { us: won(ally), them: won(foe) };
  const inField = (side: number): number => {
    const { pts, final } = feuds.fields(side, week);
    return pts + final;
  };
  const bonus = {
    us: FEUD.raid * even.us + inField(ally),
    them: FEUD.raid * even.them + (foe ? inField(foe) : 0),
  };
  const sum = (side: 'us' | 'them'): number => days.reduce((all, one) => all + one[side], bonus[side]);
  return { days, raids: even, bonus, total: { us: sum('us'), them: sum('them') } };
}

/** What a lord has brought his alliance from Tuesday on. */
function partOf({ feuds }: FeudDesk, account: number, ally: number, week: string): number {
  const monday = raceSlot(dayTime(week, 0)).day;
  return feuds.racedBy(account, ally, monday + 1, monday + 5);
}

// The turns of the week

function pairAll(desk: FeudDesk, week: string): void {
  const { play, members, chat, changed, muster, feuds } = desk;
  const before = weekStartKey(dayKey(dayTime(week, 0) - DAY_MS));
  const able = members
    .alliances()
    .filter(({ id }) => members.count(id) >= FEUD.members && muster.awake(id, dayTime(week, 0)))
    .map((ally) => ({ ally, power: muster.strength(ally.id).dps }))
    .sort((a, b) => b.power - a.power);
  const met = (a: number, b: number): boolean => feuds.of(a, before)?.foe === b;
  while (able.length) {
    const strongest = able.shift();
    if (!strongest) return;
    const first = strongest.ally;
    const fair = able.filter(({ power }) => power >= ALIKE * strongest.power);
    const rival = fair.find(({ ally }) => !met(first.id, ally.id)) ?? fair[0];
    if (rival) able.splice(able.indexOf(rival), 1);
    const foe = rival?.ally;
    const duel = [[first, foe], ...(foe ? [[foe, first]] : [])] as const;
    play.apart(`The feud of alliance ${first.id}`, () => {
      for (const [us, them] of duel) {
        if (!us) continue;
        const { tag, name } = them ?? LORDS_ARMY;
        feuds.pair({ ally: us.id, week, foe: them?.id ?? 0, tag, name });
        chat.say(us.id, 'feud.sys.paired', { tag, foe: name });
      }
    });
    changed(first.id, ...(foe ? [foe.id] : []));
  }
}

function tellDay(desk: FeudDesk, feud: Feud, now: number): void {
  const { play, chat, changed, feuds } = desk;
  const today = Math.min(SUNDAY, weekdayOf(feud.week, now));
  const wd = today - 1;
  if (wd < 1 || wd <= feud.told) return;
  const { days, bonus } = scoreOf(desk, feud, now);
  const scored = days.find((one) => one.wd === wd);
  const upTo = (side: 'us' | 'them'): number =>
    days.filter((one) => one.wd <= wd).reduce((all, one) => all + one[side], bonus[side]);
  play.together(() => {
    feuds.tell(feud, wd);
    if (scored)
      chat.say(feud.ally, 'feud.sys.day', {
        day: wd,
        us: scored.us,
        them: scored.them,
        tu: upTo('us'),
        tt: upTo('them'),
      });
  });
  changed(feud.ally);
}

function resultOf({ members }: FeudDesk, { foe }: Feud, { us, them }: Score['total']): FeudResult {
  if (foe && !members.alliance(foe)) return 'v';
  return us > them ? 'w' : us < them ? 'l' : 'd';
}

/** Everybody's prize, and after three wins in a row the banner. */
function pay(desk: FeudDesk, feud: Feud, res: FeudResult): number {
  const { members, chat, dues, prize, feuds } = desk;
  const { ally, week } = feud;
  const helped = [...members.sharers(ally).keys()]
    .map((id) => ({ id, part: partOf(desk, id, ally, week) }))
    .filter(({ part }) => part > 0);
  const won = res === 'w' ? helped : helped.filter(({ part }) => part >= FEUD.least);
  const key = `feud:${week}`;
  const place = { w: 1, l: 2, d: 0, v: 0 }[res];
  for (const { id } of won)
    prize(id, res === 'w' ? { key, place, reward: CUP, coins: FEUD.akce } : { key, place, reward: CONSOLATION });
  const { cups, streak, best } = feuds.fame(ally);
  const row = res === 'w' ? streak + 1 : res === 'v' ? streak : 0;
  feuds.setFame(ally, { cups: cups + (res === 'w' ? 1 : 0), streak: row, best: Math.max(best, row) });
  // Whoever has it already keeps it.
  if (row >= FEUD.streak)
    for (const { id } of helped) void dues.ask(id, 'feud', {}, { w: 0, name: '_akce', args: { kind: 'feud' } });
  if (row === FEUD.streak) {
    const { tag = '', name = '' } = members.alliance(ally) ?? {};
    chat.say(ally, 'feud.sys.banner', { n: row });
    chat.say(0, 'feud.sys.world.banner', { tag, ally: name, n: row });
  }
  return won.length;
}

/** The scores stand as they were at the end of Saturday. */
const lastScore = (desk: FeudDesk, feud: Feud): Score => scoreOf(desk, feud, dayTime(feud.week, 0) + SUNDAY * DAY_MS);

/** Whoever has helped two alliances has one prize: the winner's, if one of them has won. */
function winnersFirst(desk: FeudDesk, over: readonly Feud[]): Feud[] {
  const leads = new Map(over.map((feud) => [feud, lastScore(desk, feud).total]));
  const lead = (feud: Feud): number => (leads.get(feud)?.us ?? 0) - (leads.get(feud)?.them ?? 0);
  return [...over].sort((a, b) => lead(b) - lead(a));
}

function finish(desk: FeudDesk, feud: Feud): void {
  const { play, chat, changed, feuds } = desk;
  const { ally, tag, name } = feud;
  const { total } = lastScore(desk, feud);
  const res = resultOf(desk, feud, total);
  play.together(() => {
    feuds.end(feud, res, total);
    const n = pay(desk, feud, res);
    const key = { w: 'won', l: 'lost', d: 'draw', v: 'void' }[res];
    chat.say(ally, `feud.sys.${key}`, res === 'v' ? {} : { ...total, tag, foe: name, n });
  });
  changed(ally);
}

const feudOf = ({ feuds }: FeudDesk, ally: number, now: number): Feud | undefined =>
  feuds.of(ally, weekStartKey(dayKey(now)));

function fieldWon(desk: FeudDesk, { id, ally, foe, fighters, weekly }: WonField): number {
  const { members, chat, changed, feuds } = desk;
  const now = moment();
  const feud = feudOf(desk, ally, now);
  if (!feud || feud.res) return 0;
  const rival = foe !== 0 && foe === feud.foe;
  const { total } = scoreOf(desk, feud, now);
  const kind = rival ? 'rival' : foe ? 'other' : 'ai';
  const share = FEUD_FINAL_SHARE[kind];
  const least = FEUD_FINAL_SHARE[`${kind}Min`];
  const final = weekly ? Math.max(least, Math.round(share * (total.us + total.them))) : 0;
  const pts = rival ? FEUD.field * fighters : 0;
  if (pts + final <= 0 || !feuds.addField(id, feud, pts, final)) return 0;
  if (pts) chat.say(ally, 'feud.sys.field', { n: pts });
  if (final) chat.say(ally, `feud.sys.final.${kind}`, { n: final });
  if (rival) {
    const { tag = '', name = '' } = members.alliance(ally) ?? {};
    if (pts) chat.say(foe, 'feud.sys.fieldLost', { tag, foe: name, n: pts });
    if (final) chat.say(foe, 'feud.sys.finalLost', { tag, foe: name, n: final });
  }
  changed(ally, ...(rival ? [foe] : []));
  return rival ? pts + final : 0;
}

/** A lord has won a raid: it counts for good, whoever belongs to either alliance later. */
function raidWon(desk: FeudDesk, raider: number, raided: number, mul: number): void {
  const { members, changed, feuds } = desk;
  const now = moment();
  const ally = members.of(raider)?.ally ?? 0;
  const feud = feudOf(desk, ally, now);
  if (!feud?.foe || feud.res || mul < FEUD.even || !FEUD_DAYS.some((wd) => wd === weekdayOf(feud.week, now))) return;
  // Whom the rival has just thrown out is still one of his.
  if (!members.sharers(feud.foe).has(raided)) return;
  feuds.addRaid(feud);
  changed(ally, feud.foe);
}

function keepWon(desk: FeudDesk, { id, ally, foe }: Parameters<Feuds['keepWon']>[0]): void {
  const feud = feudOf(desk, ally, moment());
  if (!foe || feud?.foe !== foe || feud.res || !desk.feuds.addField(id, feud, FEUD.keep, 0)) return;
  desk.chat.say(ally, 'feud.sys.keep', { n: FEUD.keep });
  desk.changed(ally, foe);
}

function recordOf(desk: FeudDesk, ally: number, me: number): BloodFeud {
  const { feuds } = desk;
  const now = Date.now();
  const week = weekStartKey(dayKey(now));
  const feud = feuds.of(ally, week);
  const { cups, streak, best } = feuds.fame(ally);
  const slot = raceSlot(now);
  const none = { us: 0, them: 0 };
  const score = feud ? scoreOf(desk, feud, now) : { days: [], raids: none, bonus: none, total: none };
  const monday = dayTime(week, 0);
  return {
    cups,
    streak,
    best,
    hist: feuds.past(ally),
    ...(feud && { foe: { tag: feud.tag, name: feud.name, bot: feud.foe === 0 } }),
    wd: weekdayOf(week, now),
    next: monday + WEEK_MS,
    end: monday + SUNDAY * DAY_MS,
    ...(feud?.res && { res: feud.res }),
    theme: slot.theme,
    themeEnd: slot.end,
    days: score.days,
    bonus: score.bonus,
    raids: score.raids,
    total: feud?.res ? { us: feud.us, them: feud.them } : score.total,
    me: partOf(desk, me, ally, week),
    final: feuds.fields(ally, week).final,
  };
}

export function openFeuds(room: AllyDesk, muster: Muster, prize: GivePrize): Feuds {
  const feuds = openFeudStore(room.db);
  const desk: FeudDesk = { ...room, muster, prize, feuds };
  let [looked, woken] = [0, 0];
  return {
    rival(ally, at = Date.now()) {
      const feud = feudOf(desk, ally, at);
      return feud && weekdayOf(feud.week, at) < SUNDAY ? feud.foe : 0;
    },
    fieldWon: (field) => fieldWon(desk, field),
    raidWon: (...raid) => raidWon(desk, ...raid),
    keepWon: (keep) => keepWon(desk, keep),
    record: (ally, me) => recordOf(desk, ally, me),
    tick(now) {
      if (missed(looked)) woken = now;
      looked = now;
      const week = weekStartKey(dayKey(now));
      const open = feuds.open();
      // The day's last points are still coming in.
      const settled = now - LATE_MS;
      for (const feud of open) attempt(`The day of alliance ${feud.ally}`, () => tellDay(desk, feud, settled));
      const over = open.filter(({ week }) => {
        const end = dayTime(week, 0) + SUNDAY * DAY_MS;
        return settled >= end && (end > woken || now >= woken + MADE_UP_MS);
      });
      for (const feud of over.length ? winnersFirst(desk, over) : [])
        attempt(`The feud of alliance ${feud.ally}`, () => finish(desk, feud));
      if (!feuds.paired(week) && weekdayOf(week, now) < SUNDAY) pairAll(desk, week);
    },
  };
}
