import { randomInt } from 'node:crypto';
import { dayKey, weekStartKey } from '../../../src/core/calendar';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import {
  nextRnightStart,
  RNIGHT_BEST,
  RNIGHT_HELP_MINUTES,
  RNIGHT_HELP_MUL,
  RNIGHT_MEMBERS,
  RNIGHT_TIER_REWARDS,
  RNIGHT_TIERS,
  RNIGHT_WAVE_GAP,
  RNIGHT_WAVES,
  rnightSpan,
} from '../../../src/core/tables/raidnight';
import { mayEnter } from '../../../src/game/online/entry';
import type { BlackRaidResult } from '../../../src/game/online/raidnight';
import { HURT_MS } from '../../../src/game/online/war';
import type { BlackRaidNight, BlackRaidRow } from '../../../src/net/records/alliance';
import { answerOrNull, complain } from '../faults';
import { asOf, missed, moment } from '../moment';
import type { Give } from '../owed';
import { realmsOf } from '../towns';
import { type Aid, fightersOf } from './aid';
import type { WarDesk } from './desk';
import type { Fallen } from './fallen';
import { type Night, type NightCity, type NightStore, type NightWave, openNightStore, TOLD } from './nightstore';

/** The Black Raid Night: twenty waves come for the members' cities in the New Realm, and allies stand by each other. */

/** A held wave is worth so much for each number of its own. */
const WAVE_POINTS = 100;
/** Cities without their lords that are woken at once. */
const AT_ONCE = 4;
/** A city that says nothing holds up the end of the night no longer than this. */
const SILENCE_MS = 2 * MINUTE_MS;
/** So long before the night each alliance hears of it in its chat: reinforcements have a way to go. */
const CALL_MS = HOUR_MS;
const COINS = 3;
const BEST_REWARD = { gold: 60, h1: 1 } as const;

export interface Nights {
  record(ally: number): BlackRaidNight;
  /** When the next one, or the one that goes on, comes for the cities of an alliance; 0 if none does. */
  next(ally: number): number;
  tick(now: number): void;
}

interface NightDesk extends WarDesk {
  readonly aid: Aid;
  readonly hurt: Fallen;
  readonly nights: NightStore;
  /** Cities whose wave is being fought. */
  readonly busy: Set<number>;
  readonly prize: Give<NightPrize>;
}

interface NightPrize extends Pick<NightCity, 'night' | 'held'> {
  /** Minutes of income for his help. */
  readonly more: number;
  /** His alliance is among the best, and he has had a part in that. */
  readonly best: boolean;
}

// The beginning

/** Where nobody has a city in the New Realm no waves come. */
function takesPart({ play, allied }: NightDesk, ally: number): boolean {
  const lords = allied.members(ally);
  return lords.length >= RNIGHT_MEMBERS && mayEnter('night', realmsOf(play.towns, lords));
}

/** When the next one begins, or the one that goes on began. One whose first waves came while no server ran has gone by. */
function comingStart({ nights }: NightDesk, now: number): number {
  const start = nextRnightStart(now);
  const last = nights.last();
  const goesOn = last?.start === start && (last.told & TOLD.start) > 0;
  return missed(start) && !goesOn ? nextRnightStart(start + DAY_MS) : start;
}

const able = (desk: NightDesk): number[] => desk.nights.alliances().filter((ally) => takesPart(desk, ally));

async function open(desk: NightDesk, night: string, start: number): Promise<void> {
  const { play, allied, nights } = desk;
  for (const ally of able(desk)) {
    const there = allied.members(ally).filter((id) => play.towns.card(id)?.realm);
    const looks = await Promise.all(
      there.map((id) => answerOrNull(`The night of city ${id}`, play.look(id, { about: 'garrison' }))),
    );
    play.apart(`The night of alliance ${ally}`, () => {
      for (const [i, id] of there.entries()) {
        const { hp = 0, atk = 0, level = 1 } = looks[i] ?? {};
        // Some may have left the game while the cities were looked at.
        if (hp > 0 && play.accounts.byId(id)) nights.enter({ night, account: id, ally, hp, atk, level });
      }
      const n = nights.cities(night, ally).length;
      if (n) allied.say(ally, 'rnight.sys.start', { waves: RNIGHT_WAVES, n, gap: RNIGHT_WAVE_GAP / MINUTE_MS });
    });
    allied.changed(ally);
  }
  play.together(() => {
    // Some may have become too few since they were called.
    for (const ally of nights.called(start - CALL_MS))
      if (!takesPart(desk, ally)) allied.say(ally, 'rnight.sys.off', { n: RNIGHT_MEMBERS });
    nights.begin(night, start);
    nights.tell(night, TOLD.soon | TOLD.start);
  });
}

// Waves

/** What a held wave is worth, by the damage of the city's own people and of each lord who stood by it. */
function share(
  { play, allied, nameOf, nights }: NightDesk,
  row: NightCity,
  wave: number,
  result: BlackRaidResult,
  owners: readonly number[],
): void {
  const { h, o, hd, g } = result;
  const held = h === 1;
  const all = o + hd.reduce((sum, n) => sum + n, 0) || 1;
  const worth = held ? WAVE_POINTS * wave : 0;
  const own = Math.round((worth * o) / all);
  if (!nights.fought(row, wave, held, own)) return;
  for (const [i, owner] of owners.entries())
    if (play.accounts.byId(owner))
      nights.helped(row, owner, Math.round((worth * RNIGHT_HELP_MUL * (hd[i] ?? 0)) / all));
  if (!held) allied.say(row.ally, 'rnight.sys.fell', { name: nameOf(row.account), wave, gold: g });
}

/** The city is told of the wave once, however often the server starts anew before it answers. */
function begin({ play, allied, aid, nights }: NightDesk, row: NightCity, wave: number): NightWave {
  const { account, hp, atk, level, night } = row;
  const guests = aid.guests(account);
  // Who is only wounded defends his own city all the same.
  const hurt = Date.now() + HURT_MS;
  const order = { wave, hp, atk, level, seed: randomInt(2 ** 31), helpers: fightersOf(guests), hurt };
  return play.together(() => {
    const n = play.order(account, 1, '_rnight', { ...order, week: night, bonus: allied.perks(account).defence });
    nights.beginWave(row, { wave, n, guests });
    return { wave, n, guests };
  });
}

async function fight(desk: NightDesk, row: NightCity, due: number): Promise<void> {
  const { play, allied, nameOf, aid, hurt, nights } = desk;
  const { account, night, ally } = row;
  const { wave, n, guests } = nights.wave(row) ?? begin(desk, row, due);
  const result = await play.answerTo(account, '_rnight', n);
  play.together(() => {
    nights.endWave(account);
    // Once the night has been paid nothing counts any more.
    if (nights.finished()?.night === night) return;
    if (!result || typeof result === 'string') {
      nights.missed(row, wave);
      return;
    }
    const owners = guests.flatMap((trip) => trip.party.map(() => trip.account));
    share(desk, row, wave, result, owners);
    aid.fell(guests, result.d, (trip, heroes) => {
      if (!heroes.length) return;
      // They stay, and nurse their wounds there.
      const until = moment() + HURT_MS;
      hurt.add(trip.account, until);
      aid.hurt(trip, heroes, until);
      play.order(trip.account, trip.w, '_rnHurt', { raid: trip.id, heroes, until, foe: nameOf(account) });
    });
  });
  allied.changed(ally);
}

function send(desk: NightDesk, row: NightCity, wave: number): void {
  const { busy } = desk;
  busy.add(row.account);
  fight(desk, row, wave)
    .catch((error) => complain(`The night of city ${row.account}`, error))
    .finally(() => busy.delete(row.account));
}

/** The wave that is due goes to every city that still stands; few of those whose lords are away are woken at once. */
function sendAll(desk: NightDesk, { night, start, told }: Night, now: number): void {
  const { play, allied, nights, busy } = desk;
  // Waves that came while the server stood still have gone by.
  const wave = Math.min(RNIGHT_WAVES, Math.floor((now - start) / RNIGHT_WAVE_GAP) + 1);
  const waiting = nights
    .cities(night)
    .filter((row) => row.hp > 0 && !row.fell && row.wave < wave && !busy.has(row.account));
  if (wave === RNIGHT_WAVES && !(told & TOLD.last)) {
    nights.tell(night, TOLD.last);
    const standing = nights.cities(night).filter((row) => row.hp > 0 && !row.fell);
    for (const ally of new Set(standing.map((row) => row.ally))) allied.say(ally, 'rnight.sys.boss');
  }
  const present = waiting.filter(({ account }) => play.present(account));
  const alone = waiting.filter(({ account }) => !play.present(account));
  const woken = [...busy].filter((account) => !play.present(account)).length;
  for (const row of [...present, ...alone.slice(0, Math.max(0, AT_ONCE - woken))]) send(desk, row, wave);
}

// The end

/** What a city has won by its waves, and its lord by his help and with his alliance. */
function pay({ play, gifts, allied }: WarDesk, account: number, { night, held, more, best }: NightPrize): void {
  // The city that has fought has the prize.
  const w = play.towns.card(account)?.realm ? 1 : 0;
  const tier = RNIGHT_TIERS.filter((least) => held >= least).length;
  const reward = RNIGHT_TIER_REWARDS[tier - 1];
  const gold = (reward?.gold ?? 0) + more;
  // Whoever has only helped others reads so.
  if (reward || more) gifts.give(account, `night:${night}`, { ...reward, gold }, { w, place: reward ? 0 : 1 });
  if (tier) allied.earn(account, COINS * tier, `night:${night}`);
  if (!best) return;
  gifts.give(account, `nightbest:${night}`, BEST_REWARD, { w });
  play.order(account, 0, '_rnAward', {});
}

/** It has come for nobody, since no server ran as it began: whoever was called to it hears that. */
function passBy({ play, allied, nights }: NightDesk, { night, start }: Night): void {
  play.together(() => {
    nights.tell(night, TOLD.end);
    for (const ally of nights.called(start - CALL_MS)) allied.say(ally, 'rnight.sys.missed');
  });
}

function end(desk: NightDesk, night: string): void {
  const { play, allied, nameOf, nights, prize } = desk;
  const all = nights.cities(night);
  const totals = [...new Set(all.map(({ ally }) => ally))]
    .map((ally) => {
      const rows = all.filter((row) => row.ally === ally);
      return { ally, rows, big: rows.reduce((sum, { pts, help }) => sum + pts + help, 0) };
    })
    .sort((a, b) => b.big - a.big);
  play.together(() => {
    nights.tell(night, TOLD.end);
    for (const [place, { ally, rows, big }] of totals.entries()) {
      const helpers = rows.filter(({ help }) => help > 0).sort((a, b) => b.help - a.help);
      for (const row of rows) {
        const more = RNIGHT_HELP_MINUTES[helpers.indexOf(row)] ?? 0;
        const best = place < RNIGHT_BEST && row.held + row.help > 0;
        prize(row.account, { night, held: row.held, more, best });
      }
      const held = rows.reduce((sum, row) => sum + row.held, 0);
      const top = helpers.slice(0, RNIGHT_HELP_MINUTES.length).map(({ account }) => nameOf(account));
      const result = { held, big, rank: place + 1, n: totals.length, top: top.join(', ') || '—' };
      allied.say(ally, 'rnight.sys.end', result);
      allied.changed(ally);
    }
    nights.forget(dayKey(Date.now() - 60 * DAY_MS));
  });
}

const toRow = ({ nameOf }: NightDesk, { account, wave, fell, held, pts, help }: NightCity): BlackRaidRow => ({
  id: account,
  name: nameOf(account),
  wave,
  pts,
  help,
  held,
  ...(fell && { fell }),
});

const sums = (rows: readonly NightCity[]): { held: number; pts: number } => ({
  held: rows.reduce((sum, { held }) => sum + held, 0),
  pts: rows.reduce((sum, { pts, help }) => sum + pts + help, 0),
});

function recordOf(desk: NightDesk, ally: number): BlackRaidNight {
  const { nameOf, nights } = desk;
  const now = Date.now();
  const next = comingStart(desk, now);
  const night = nights.last();
  const ok = takesPart(desk, ally);
  const wave = night ? Math.floor((now - night.start) / RNIGHT_WAVE_GAP) + 1 : 0;
  const rows = night && night.told < TOLD.end && wave <= RNIGHT_WAVES ? nights.cities(night.night, ally) : [];
  const before = nights.finished();
  const past = before ? nights.cities(before.night) : [];
  const own = past.filter((row) => row.ally === ally);
  const totals = [...new Set(past.map((row) => row.ally))]
    .map((id) => ({ id, ...sums(past.filter((row) => row.ally === id)) }))
    .sort((a, b) => b.pts - a.pts);
  const rank = totals.findIndex(({ id }) => id === ally) + 1;
  return {
    ok,
    next,
    ...(night &&
      rows.length && {
        on: {
          wave: Math.max(1, wave),
          ...sums(rows),
          rows: rows.map((row) => toRow(desk, row)),
          ...(wave < RNIGHT_WAVES && { nextAt: night.start + wave * RNIGHT_WAVE_GAP }),
        },
      }),
    ...(before &&
      own.length && {
        last: {
          at: before.start,
          ...sums(own),
          allies: totals.length,
          rows: own.map((row) => toRow(desk, row)),
          ...(rank && { rank }),
          top: own
            .filter(({ help }) => help > 0)
            .sort((a, b) => b.help - a.help)
            .slice(0, RNIGHT_HELP_MINUTES.length)
            .map(({ account }) => nameOf(account)),
        },
      }),
  };
}

export function openNights(war: WarDesk, { aid, hurt }: { readonly aid: Aid; readonly hurt: Fallen }): Nights {
  const nights = openNightStore(war.db);
  const prize = war.play.owed<NightPrize>('night', (account, won) => pay(war, account, won));
  const desk: NightDesk = { ...war, aid, hurt, nights, busy: new Set(), prize };
  const { allied, busy } = desk;
  let opening = false;

  // What was under way when the server stopped.
  const { start = Date.now() } = nights.last() ?? {};
  for (const row of nights.fighting()) {
    asOf(start + row.wave * RNIGHT_WAVE_GAP, () => send(desk, row, row.wave + 1));
  }
  return {
    record: (ally) => recordOf(desk, ally),
    next: (ally) => (ally && takesPart(desk, ally) ? comingStart(desk, Date.now()) : 0),
    tick(now) {
      const before = nights.last();
      if (before && before.told < TOLD.start && missed(before.start) && !opening) return passBy(desk, before);
      const late = before ? now - before.start - rnightSpan() - RNIGHT_WAVE_GAP : -1;
      if (before && before.told < TOLD.end && late >= (busy.size ? SILENCE_MS : 0)) return end(desk, before.night);
      const start = comingStart(desk, now);
      if (now < start - CALL_MS || now >= start + rnightSpan() + RNIGHT_WAVE_GAP) return;
      const night = weekStartKey(dayKey(start));
      const known = before?.night === night ? before : null;
      if (now < start) {
        if (known) return;
        nights.begin(night, start);
        nights.tell(night, TOLD.soon);
        for (const ally of able(desk))
          allied.say(ally, 'rnight.sys.soon', { min: Math.round((start - now) / MINUTE_MS) });
        return;
      }
      if (!known || !(known.told & TOLD.start)) {
        if (opening) return;
        opening = true;
        open(desk, night, start)
          .catch((error) => complain('The Black Raid Night', error))
          .finally(() => {
            opening = false;
          });
        return;
      }
      sendAll(desk, known, now);
    },
  };
}
