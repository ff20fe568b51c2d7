import {
  dayKey,
  dayTime,
  HUNT_AKCE,
  HUNT_BOSS_FROM,
  HUNT_SLOT_MS,
  HUNT_SPEEDUP_TIER,
  HUNT_TIER_MINUTES,
  HUNT_TIER_POINTS,
  HUNT_TOP_MINUTES,
  HUNTS_A_DAY,
  HUNTS_APART,
  hhmm,
  huntTier,
  huntTripTime,
  isHuntBoss,
} from '../../../src/core/calendar';
import { mapBoss } from '../../../src/core/map/land';
import { sum } from '../../../src/core/math';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { HUNT_MEMBERS } from '../../../src/game/online/alliance';
import { bossSign } from '../../../src/game/online/foes';
import { huntHurtUntil } from '../../../src/game/online/war';
import type { BoarHunt } from '../../../src/net/records/alliance';
import type { Operation } from '../../http';
import { attempt } from '../faults';
import { missed } from '../moment';
import type { Neighbour } from '../towns';
import { tollOf } from '../war/might';
import type { Blow, OwnBosses } from '../war/ownbosses';
import type { AllyDesk } from './desk';
import { type Hunt, type HuntMight, type HuntStore, openHuntStore, type StoredHunt } from './huntstore';
import { isStaff } from './members';
import { type Muster, ranked, topOf } from './muster';
import type { Points } from './points';
import type { GivePrize } from './prizes';

/** The Boar Hunt: half an hour in which all members strike one boar that never falls. */

const HALF_HOUR = 30;
/** Members are told that nobody went at most once in so long. */
const QUIET_MS = 20 * HOUR_MS;
/** Who plays now won't be there any more for a hunt that begins later than this. */
const EVENING_MS = 8 * HOUR_MS;
const TIERS = HUNT_TIER_MINUTES.length - 1;
/** Parts of what they can do at their best: a lord's best party for the lower tiers, all heroes of all for the last. */
const NEED = { first: 0.8, last: 0.6 } as const;
/** However many squads the strongest lord sends, for the last tier he needs the others; together they reach it in any case. */
const ALONE = { most: 1.2, together: 0.9 } as const;
/** Whose best party deals less than this part of what the strongest lord's does is a beginner among them. */
const BEGINNER = 0.01;

export interface Hunts {
  readonly huntTimesSave: Operation<'huntTimesSave'>;
  record(ally: number, me: number): BoarHunt;
  readonly own: OwnBosses;
  /** The alliance breaks up: whoever has struck the boar by now is paid for it. */
  breakOff(ally: number): void;
  tick(now: number): void;
}

interface HuntDesk extends AllyDesk {
  readonly muster: Muster;
  readonly points: Points;
  readonly prize: GivePrize;
  readonly hunts: HuntStore;
}

const nameOf = ({ play }: HuntDesk, id: number): string => play.accounts.byId(id)?.name ?? '?';

/** When the next hunt begins after a moment. */
function nextOf({ hunts }: HuntDesk, ally: number, now: number): number {
  const { slots } = hunts.slots(ally);
  const midnight = dayTime(dayKey(now), 0);
  const tomorrow = midnight + DAY_MS;
  const since = hunts.begun(ally, midnight, tomorrow) < HUNTS_A_DAY ? now : Math.max(now, tomorrow - 1);
  const starts = [midnight, tomorrow].flatMap((day) => slots.map((slot) => day + slot * MINUTE_MS));
  return Math.min(...starts.filter((start) => start > since));
}

function mightOf(tier: number, atk: number, lord: Neighbour): HuntMight {
  const { cleave, cd } = mapBoss(tier);
  const party = tollOf([lord], { atk, cleave, cd });
  return { party, all: lord.host * party };
}

/**
 * Damage for each tier, by what those can deal who hunt. The weakest lord reaches the first one alone; the others begin with
 * the lord in the middle of those who are no beginners: no prize gets cheaper by one who only stands there.
 */
function tiersFor(lords: readonly HuntMight[]): number[] {
  const parties = lords.map(({ party }) => party).sort((a, b) => b - a);
  const [strongest = 0] = parties;
  const weakest = parties.at(-1) ?? 0;
  const grown = parties.filter((party) => party >= BEGINNER * strongest);
  const middle = grown[Math.floor(grown.length / 2)] ?? strongest;
  const [most = 0, ...others] = lords.map(({ all }) => all).sort((a, b) => b - a);
  const together = others.reduce((sum, one) => sum + one, most);
  const first = Math.max(100, NEED.first * weakest);
  const usual = Math.max(first, NEED.first * middle);
  const alone = Math.min(ALONE.most * most, ALONE.together * together);
  const last = Math.max(usual, NEED.last * together, alone);
  return Array.from({ length: TIERS }, (_, i) => Math.round(i ? usual * (last / usual) ** (i / (TIERS - 1)) : first));
}

function start(desk: HuntDesk, ally: number, from: number): void {
  const { play, chat, changed, muster, hunts } = desk;
  const { body } = muster.strength(ally);
  const tier = HUNT_BOSS_FROM + ally;
  const atk = Math.max(1, Math.round(mapBoss(tier).bite * body));
  const lords = Object.fromEntries(muster.cards(ally).map((lord) => [lord.id, mightOf(tier, atk, lord)]));
  const hunt: Hunt = { need: tiersFor(Object.values(lords)), lords, atk, damage: {}, squads: {} };
  play.together(() => {
    if (!hunts.begin(ally, from, from + HUNT_SLOT_MS, hunt)) return;
    chat.say(ally, 'hunt.sys.open', { wb: tier, min: Math.round((from + HUNT_SLOT_MS - Date.now()) / MINUTE_MS) });
    changed(ally);
  });
}

/** Whoever joins the alliance while it hunts is reckoned with from his first blow on, even if he goes again. */
function withNewcomers({ play }: HuntDesk, tier: number, hunt: Hunt, blows: readonly Blow[]): Hunt {
  const { lords, atk } = hunt;
  const cards = blows.flatMap(({ account }) => (lords && !(account in lords) && play.towns.card(account)) || []);
  if (!cards.length) return hunt;
  const all = { ...lords, ...Object.fromEntries(cards.map((lord) => [lord.id, mightOf(tier, atk, lord)])) };
  // What they have reached stays reached.
  const reached = huntTier(sum(Object.values(hunt.damage)), hunt.need);
  const need = tiersFor(Object.values(all)).map((n, i) => (i < reached ? (hunt.need[i] ?? n) : n));
  return { ...hunt, lords: all, need };
}

/** Tells the members that nobody went, and where they haven't chosen the hours yet, that they can. */
function tellNone({ chat, hunts }: HuntDesk, ally: number): void {
  if (hunts.toldNone(ally, Date.now() - QUIET_MS)) return;
  chat.say(ally, hunts.slots(ally).set ? 'hunt.sys.none' : 'hunt.sys.hours');
}

function end(desk: HuntDesk, ally: number, { start: from, hunt }: StoredHunt): void {
  const { play, members, chat, changed, points, prize, hunts } = desk;
  const sharers = members.sharers(ally);
  const places = ranked(hunt.damage).filter(([id]) => sharers.has(id));
  // What somebody has dealt stays done though he has left since.
  const total = sum(Object.values(hunt.damage));
  const tier = huntTier(total, hunt.need);
  play.together(() => {
    hunts.finish(ally, from);
    if (!places.length) return tellNone(desk, ally);
    for (const [i, [id, dealt]] of places.entries()) {
      // Whoever has done it all alone gets twice what the tier brings.
      const minutes = (HUNT_TIER_MINUTES[tier] ?? 0) * (1 + dealt / Math.max(1, total));
      const gold = Math.round(minutes) + (HUNT_TOP_MINUTES[i] ?? 0);
      const more = i < HUNT_TOP_MINUTES.length ? HUNT_AKCE.top : 0;
      prize(id, {
        key: `hunt:${dayKey(from)}`,
        times: HUNTS_A_DAY,
        reward: { gold, ...(tier >= HUNT_SPEEDUP_TIER && { h1: 1 }) },
        place: i + 1,
        coins: HUNT_AKCE.base + HUNT_AKCE.per * tier + more,
      });
    }
    const xp = HUNT_TIER_POINTS * tier;
    points.grow(ally, xp);
    const top = places.slice(0, HUNT_TOP_MINUTES.length).map(([id]) => nameOf(desk, id));
    chat.say(ally, 'hunt.sys.end', { tier, big: total, n: places.length, top: top.join(', '), xp });
  });
  changed(ally);
}

/** More than anybody can take from it in one fight. */
const bodyOf = ({ need }: Hunt): number => 10 * (need.at(-1) ?? 0);

const bossesOf = (desk: HuntDesk): OwnBosses => ({
  has: isHuntBoss,
  of: (tier) => tier - HUNT_BOSS_FROM,
  meet(tier, account) {
    const ally = tier - HUNT_BOSS_FROM;
    const found = desk.hunts.running(ally);
    const place = desk.muster.place(ally, 2);
    if (desk.members.of(account)?.ally !== ally || !found || !place) return null;
    const { cleave, cd } = mapBoss(tier);
    const hp = bodyOf(found.hunt);
    return {
      fighter: { name: bossSign(tier), cls: 'warrior', level: 50, hp, atk: found.hunt.atk, cleave, cd, mon: 'boar' },
      damage: found.hunt.damage,
      ...place,
    };
  },
  hit(tier, blows) {
    const ally = tier - HUNT_BOSS_FROM;
    const found = desk.hunts.running(ally);
    if (!found) return false;
    const hunt = withNewcomers(desk, tier, found.hunt, blows);
    for (const { account, damage } of blows) {
      hunt.damage[account] = (hunt.damage[account] ?? 0) + Math.round(damage);
      hunt.squads[account] = (hunt.squads[account] ?? 0) + 1;
    }
    desk.play.together(() => {
      desk.hunts.keep(ally, { ...found, hunt });
      for (const { account } of blows) desk.race.score(account, 'hunt');
    });
    desk.changed(ally);
    return false;
  },
  live(account) {
    const ally = desk.members.of(account)?.ally ?? 0;
    const found = ally ? desk.hunts.running(ally) : null;
    const place = found && desk.muster.place(ally, 2);
    if (!found || !place) return [];
    const max = bodyOf(found.hunt);
    const ranking = topOf(found.hunt.damage, account, (id) => nameOf(desk, id));
    const boar = { tier: HUNT_BOSS_FROM + ally, hp: max, max, state: 'idle' as const, hunt: true, until: found.end };
    return [{ ...boar, atk: found.hunt.atk, ...place, ...ranking }];
  },
  bonus: () => 0,
  hurt: huntHurtUntil,
  road: (distance) => huntTripTime(distance) * 1000,
});

const huntTimesSave =
  (desk: HuntDesk): Hunts['huntTimesSave'] =>
  (who, args) => {
    const { play, members, chat, changed, hunts } = desk;
    if (!who) return { err: 'auth' };
    const me = members.of(who.id);
    if (!me) return { err: 'noally' };
    if (!isStaff(me)) return { err: 'role' };
    const list = Array.isArray(args.times) ? (args.times as unknown[]) : [];
    const slots = list.filter((slot): slot is number => Number.isInteger(slot) && Number(slot) % HALF_HOUR === 0);
    const [a = -1, b = a + DAY_MS / MINUTE_MS / 2] = slots;
    const sound = slots.length === list.length && list.length >= 1 && list.length <= 2;
    const within = slots.every((slot) => slot >= 0 && slot < DAY_MS / MINUTE_MS);
    const gap = Math.min(Math.abs(a - b), DAY_MS / MINUTE_MS - Math.abs(a - b));
    if (!sound || !within || gap < HUNTS_APART) return { err: 'bad' };
    const sorted = [...slots].sort((x, y) => x - y);
    play.together(() => {
      hunts.setSlots(me.ally, sorted);
      chat.say(me.ally, 'hunt.sys.set', { name: me.name, times: sorted.map(hhmm).join(', ') });
    });
    changed(me.ally);
    return {};
  };

function recordOf(desk: HuntDesk, ally: number, me: number): BoarHunt {
  const { members, hunts } = desk;
  const found = hunts.running(ally);
  const before = hunts.last(ally);
  const { slots, set } = hunts.slots(ally);
  const shown = found && topOf(found.hunt.damage, me, (id) => nameOf(desk, id), found.hunt.squads);
  const past = before && topOf(before.hunt.damage, me, (id) => nameOf(desk, id), before.hunt.squads);
  return {
    ...(found &&
      shown && {
        open: {
          tier: HUNT_BOSS_FROM + ally,
          total: shown.total,
          need: found.hunt.need,
          end: found.end,
          mine: shown.mine,
          myN: found.hunt.squads[me] ?? 0,
          rows: shown.top,
          players: shown.players,
        },
      }),
    slots,
    set,
    next: members.count(ally) >= HUNT_MEMBERS ? nextOf(desk, ally, Date.now()) : 0,
    ...(before &&
      past && {
        last: {
          at: before.start,
          tier: huntTier(past.total, before.hunt.need),
          total: past.total,
          players: past.players,
          mine: past.mine,
          top: past.top,
          ...(past.rank && { rank: past.rank }),
        },
      }),
  };
}

export function openHunts(room: AllyDesk, muster: Muster, points: Points, prize: GivePrize): Hunts {
  const hunts = openHuntStore(room.db);
  const desk: HuntDesk = { ...room, muster, points, prize, hunts };
  const { members } = desk;
  let looked = 0;
  return {
    huntTimesSave: huntTimesSave(desk),
    own: bossesOf(desk),
    record: (ally, me) => recordOf(desk, ally, me),
    breakOff(ally) {
      // Also for one whose time is up, before the clock has looked.
      for (const hunt of hunts.due(Number.MAX_SAFE_INTEGER)) if (hunt.ally === ally) end(desk, ally, hunt);
    },
    tick(now) {
      for (const hunt of hunts.due(now)) attempt(`The hunt of alliance ${hunt.ally}`, () => end(desk, hunt.ally, hunt));
      hunts.forget(now - 2 * DAY_MS);
      const rested = missed(looked);
      looked = now;
      for (const { id } of members.alliances()) {
        attempt(`The hunt of alliance ${id}`, () => {
          if (members.count(id) < HUNT_MEMBERS) return;
          const { set, chosen } = hunts.slots(id);
          // What has just begun is still hunted, unless its time was chosen only afterwards.
          const from = nextOf(desk, id, Math.max(now - HUNT_SLOT_MS, chosen));
          // To measure who hunts takes long, and is done once.
          if (from <= now && !hunts.begun(id, from, from + 1)) start(desk, id, from);
          // Where the server always starts after the day's last hunt none ever begins: they hear at least that the hours can be chosen.
          else if (rested && !set && from > now + EVENING_MS && !hunts.begun(id, now - DAY_MS, now)) tellNone(desk, id);
        });
      }
    },
  };
}
