import { dayKey, daysBetween, dayTime, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS, WEEK_MS } from '../../../src/core/spans';
import { FEUD, FEUD_DAYS, SUNDAY } from '../../../src/game/online/alliance';
import { raceSlot } from '../../../src/game/online/race';
import { FEUD_FINAL_SHARE } from '../../../src/game/online/season';
import type { BloodFeud, FeudResult } from '../../../src/net/records/alliance';
import type { Coins } from './coins';
import type { AllyDesk } from './desk';
import type { Muster } from './muster';

/** The Blood Feud: each week two alliances of like power measure what their members do. */

const SCHEMA = `
  /* One side of a feud; the rival is 0 for the Realm Lords. */
  CREATE TABLE IF NOT EXISTS feuds (
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    foe INTEGER NOT NULL,
    tag TEXT NOT NULL,
    name TEXT NOT NULL,
    /* Days whose end has been told. */
    told INTEGER NOT NULL DEFAULT 0,
    res TEXT,
    us INTEGER NOT NULL DEFAULT 0,
    them INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (ally, week)
  ) WITHOUT ROWID;
  /* What field battles have brought an alliance; the final is Saturday's. */
  CREATE TABLE IF NOT EXISTS feud_fields (
    battle INTEGER NOT NULL,
    ally INTEGER NOT NULL REFERENCES alliances ON DELETE CASCADE,
    week TEXT NOT NULL,
    pts INTEGER NOT NULL,
    final INTEGER NOT NULL,
    PRIMARY KEY (battle, ally)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS feud_fame (
    ally INTEGER PRIMARY KEY REFERENCES alliances ON DELETE CASCADE,
    cups INTEGER NOT NULL DEFAULT 0,
    streak INTEGER NOT NULL DEFAULT 0,
    best INTEGER NOT NULL DEFAULT 0
  );
`;
const MEMBERS = 2;
const HISTORY = 5;
/** The Realm Lords do a little less than the alliance itself has done so far. */
const BOT_PACE = 0.9;
const REALM_LORDS = { tag: 'RLM', name: 'Realm Lords' } as const;
/** A raid on a city that was as strong. */
const EVEN = 0.8;
const CUP = { gold: 120, h6: 1, chest: 1 } as const;
const CONSOLATION = { gold: 45, h1: 1 } as const;

interface Feud {
  readonly ally: number;
  readonly week: string;
  readonly foe: number;
  readonly tag: string;
  readonly name: string;
  readonly told: number;
  readonly res: FeudResult | null;
  readonly us: number;
  readonly them: number;
}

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
  /** Whom an alliance has its feud with this week, 0 for nobody or the Realm Lords. */
  rival(ally: number): number;
  fieldWon(field: WonField): void;
  record(ally: number, me: number): BloodFeud;
  tick(now: number): void;
}

const weekdayOf = (week: string, now: number): number => daysBetween(week, dayKey(now));

export function openFeuds(desk: AllyDesk, muster: Muster, coins: Coins): Feuds {
  const { db, play, members, chat, gifts, dues, changed } = desk;
  db.exec(SCHEMA);
  const one = db.prepare('SELECT * FROM feuds WHERE ally = ? AND week = ?');
  const open = db.prepare('SELECT * FROM feuds WHERE res IS NULL');
  const paired = db.prepare('SELECT 1 FROM feuds WHERE week = ?');
  const pair = db.prepare(
    'INSERT INTO feuds (ally, week, foe, tag, name) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const tell = db.prepare('UPDATE feuds SET told = ? WHERE ally = ? AND week = ?');
  const end = db.prepare('UPDATE feuds SET res = ?, us = ?, them = ? WHERE ally = ? AND week = ?');
  const past = db.prepare(
    `SELECT tag, us, them, res FROM feuds WHERE ally = ? AND res IS NOT NULL ORDER BY week DESC LIMIT ${HISTORY}`,
  );
  const fame = db.prepare('SELECT cups, streak, best FROM feud_fame WHERE ally = ?');
  const setFame = db.prepare('INSERT OR REPLACE INTO feud_fame (ally, cups, streak, best) VALUES (?, ?, ?, ?)');
  const raced = db.prepare('SELECT pts FROM race_allies WHERE day = ? AND ally = ?');
  const dayOf = db.prepare(
    "SELECT coalesce(sum(score), 0) AS n FROM scores WHERE board = 'raceday' AND account = ? AND term BETWEEN ? AND ?",
  );
  const raids = db.prepare(
    `SELECT count(*) AS n FROM war_reports JOIN members a ON a.account = war_reports.account
       JOIN members d ON d.account = brief ->> 'foeId'
     WHERE a.ally = ? AND d.ally = ? AND time BETWEEN ? AND ? AND brief ->> 'side' = 'att' AND brief ->> 'won'
       AND more ->> 'mul' >= ${EVEN}`,
  );

  const addField = db.prepare(
    'INSERT INTO feud_fields (battle, ally, week, pts, final) VALUES (?, ?, ?, ?, ?) ON CONFLICT DO NOTHING',
  );
  const fields = db.prepare(
    'SELECT coalesce(sum(pts), 0) AS pts, coalesce(sum(final), 0) AS final FROM feud_fields WHERE ally = ? AND week = ?',
  );

  const fieldsOf = (ally: number, week: string): { pts: number; final: number } =>
    fields.get(ally, week) as { pts: number; final: number };
  const fameOf = (ally: number): { cups: number; streak: number; best: number } =>
    (fame.get(ally) as { cups: number; streak: number; best: number } | undefined) ?? { cups: 0, streak: 0, best: 0 };

  /** Points of the Realm Race on a day of a week. */
  function dayPoints(ally: number, week: string, wd: number): number {
    const { day } = raceSlot(dayTime(week, 0) + wd * DAY_MS);
    return (raced.get(day, ally) as { pts: number } | undefined)?.pts ?? 0;
  }

  function scoreOf({ ally, foe, week }: Feud, now: number): Score {
    const today = weekdayOf(week, now);
    const own = FEUD_DAYS.filter((wd) => wd <= today).map((wd) => ({ wd, us: dayPoints(ally, week, wd) }));
    const scored = own.filter(({ wd, us }) => us > 0 && wd < today);
    const mean = scored.reduce((sum, { us }) => sum + us, 0) / Math.max(1, scored.length);
    const soFar = (now - dayTime(dayKey(now), 0)) / DAY_MS;
    const bot = (wd: number): number => Math.round(BOT_PACE * mean * (wd === today ? soFar : 1));
    const days = own.map(({ wd, us }) => ({ wd, us, them: foe ? dayPoints(foe, week, wd) : bot(wd) }));
    const [from, to] = [dayTime(week, 0) + DAY_MS, dayTime(week, 0) + SUNDAY * DAY_MS];
    const won = (a: number, b: number): number =>
      foe ? Math.min(FEUD.raids, (raids.get(a, b, from, to) as { n: number }).n) : 0;
    const even = { us: won(ally, foe), them: won(foe, ally) };
    const inField = (side: number): number => {
      const { pts, final } = fieldsOf(side, week);
      return pts + final;
    };
    const bonus = {
      us: FEUD.raid * even.us + inField(ally),
      them: FEUD.raid * even.them + (foe ? inField(foe) : 0),
    };
    const sum = (side: 'us' | 'them'): number => days.reduce((all, one) => all + one[side], bonus[side]);
    return { days, raids: even, bonus, total: { us: sum('us'), them: sum('them') } };
  }

  /** What a member has brought from Tuesday on. */
  function partOf(account: number, week: string): number {
    const monday = raceSlot(dayTime(week, 0)).day;
    return (dayOf.get(account, monday + 1, monday + 5) as { n: number }).n;
  }

  // The turns of the week

  function pairAll(week: string): void {
    const before = weekStartKey(dayKey(dayTime(week, 0) - DAY_MS));
    const able = members
      .alliances()
      .filter(({ id }) => members.count(id) >= MEMBERS && muster.active(id).length > 0)
      .map((ally) => ({ ally, power: muster.strength(ally.id).dps }))
      .sort((a, b) => b.power - a.power)
      .map(({ ally }) => ally);
    const met = (a: number, b: number): boolean => (one.get(a, before) as Feud | undefined)?.foe === b;
    while (able.length) {
      const first = able.shift();
      if (!first) return;
      const next = able.findIndex(({ id }) => !met(first.id, id));
      const [foe] = able.splice(Math.max(0, next), 1);
      const duel = [[first, foe], ...(foe ? [[foe, first]] : [])] as const;
      play.together(() => {
        for (const [us, them] of duel) {
          if (!us) continue;
          const { tag, name } = them ?? REALM_LORDS;
          pair.run(us.id, week, them?.id ?? 0, tag, name);
          chat.say(us.id, 'feud.sys.paired', { tag, foe: name });
        }
      });
      changed(first.id, ...(foe ? [foe.id] : []));
    }
  }

  function tellDay(feud: Feud, now: number): void {
    const today = Math.min(SUNDAY, weekdayOf(feud.week, now));
    const wd = today - 1;
    if (wd < 1 || wd <= feud.told) return;
    const { days } = scoreOf(feud, now);
    const scored = days.find((one) => one.wd === wd);
    const upTo = (side: 'us' | 'them'): number =>
      days.filter((one) => one.wd <= wd).reduce((all, one) => all + one[side], 0);
    play.together(() => {
      tell.run(wd, feud.ally, feud.week);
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

  function resultOf({ foe }: Feud, { us, them }: Score['total']): FeudResult {
    if (foe && !members.alliance(foe)) return 'v';
    return us > them ? 'w' : us < them ? 'l' : 'd';
  }

  /** Everybody's prize, and after three wins in a row the banner. */
  function pay(feud: Feud, res: FeudResult): number {
    const { ally, week } = feud;
    const helped = members.list(ally).filter(({ id }) => partOf(id, week) > 0);
    const won = res === 'w' ? helped : helped.filter(({ id }) => partOf(id, week) >= FEUD.least);
    for (const { id } of won) {
      gifts.give(id, `feud:${week}`, res === 'w' ? CUP : CONSOLATION);
      if (res === 'w') coins.earn(id, FEUD.akce, `feud:${week}`);
    }
    const { cups, streak, best } = fameOf(ally);
    const row = res === 'w' ? streak + 1 : res === 'v' ? streak : 0;
    setFame.run(ally, cups + (res === 'w' ? 1 : 0), row, Math.max(best, row));
    if (row === FEUD.streak && best < FEUD.streak) {
      for (const { id } of helped) dues.ask(id, 'feud', {}, { w: 0, name: '_akce', args: { kind: 'feud' } });
      const { tag = '', name = '' } = members.alliance(ally) ?? {};
      chat.say(ally, 'feud.sys.banner', { n: row });
      chat.say(0, 'feud.sys.world.banner', { tag, ally: name, n: row });
    }
    return won.length;
  }

  function finish(feud: Feud, now: number): void {
    const { ally, week, tag, name } = feud;
    // The scores stand as they were at the end of Saturday.
    const { total } = scoreOf(feud, Math.min(now, dayTime(week, 0) + SUNDAY * DAY_MS));
    const res = resultOf(feud, total);
    play.together(() => {
      end.run(res, total.us, total.them, ally, week);
      const n = pay(feud, res);
      const key = { w: 'won', l: 'lost', d: 'draw', v: 'void' }[res];
      chat.say(ally, `feud.sys.${key}`, res === 'v' ? {} : { ...total, tag, foe: name, n });
    });
    changed(ally);
  }

  const feudOf = (ally: number, now: number): Feud | undefined =>
    one.get(ally, weekStartKey(dayKey(now))) as Feud | undefined;

  function fieldWon({ id, ally, foe, fighters, weekly }: WonField): void {
    const now = Date.now();
    const feud = feudOf(ally, now);
    if (!feud || feud.res) return;
    const rival = foe !== 0 && foe === feud.foe;
    const { total } = scoreOf(feud, now);
    const kind = rival ? 'rival' : foe ? 'other' : 'ai';
    const share = FEUD_FINAL_SHARE[kind];
    const least = FEUD_FINAL_SHARE[`${kind}Min`];
    const final = weekly ? Math.max(least, Math.round(share * (total.us + total.them))) : 0;
    const pts = rival ? FEUD.field * fighters : 0;
    if (pts + final <= 0 || !addField.run(id, ally, feud.week, pts, final).changes) return;
    if (final) chat.say(ally, `feud.sys.final.${kind}`, { n: final });
    if (final && rival) {
      const { tag = '', name = '' } = members.alliance(ally) ?? {};
      chat.say(foe, 'feud.sys.finalLost', { tag, foe: name, n: final });
    }
    changed(ally, ...(rival ? [foe] : []));
  }

  return {
    rival: (ally) => feudOf(ally, Date.now())?.foe ?? 0,
    fieldWon,
    record(ally, me) {
      const now = Date.now();
      const week = weekStartKey(dayKey(now));
      const feud = one.get(ally, week) as Feud | undefined;
      const { cups, streak, best } = fameOf(ally);
      const slot = raceSlot(now);
      const none = { us: 0, them: 0 };
      const score = feud ? scoreOf(feud, now) : { days: [], raids: none, bonus: none, total: none };
      const monday = dayTime(week, 0);
      return {
        ...{ cups, streak, best, banner: best >= FEUD.streak },
        hist: past.all(ally) as BloodFeud['hist'],
        ...(feud && { foe: { tag: feud.tag, name: feud.name, bot: feud.foe === 0 } }),
        ...{ wd: weekdayOf(week, now), next: monday + WEEK_MS, end: monday + SUNDAY * DAY_MS },
        ...(feud?.res && { res: feud.res }),
        ...{ theme: slot.theme, themeEnd: slot.end, days: score.days, bonus: score.bonus, raids: score.raids },
        total: feud?.res ? { us: feud.us, them: feud.them } : score.total,
        ...{ me: partOf(me, week), final: fieldsOf(ally, week).final },
      };
    },
    tick(now) {
      const week = weekStartKey(dayKey(now));
      for (const feud of open.all() as Feud[]) {
        tellDay(feud, now);
        if (now >= dayTime(feud.week, 0) + SUNDAY * DAY_MS) finish(feud, now);
      }
      if (!paired.get(week) && weekdayOf(week, now) < SUNDAY) pairAll(week);
    },
  };
}
