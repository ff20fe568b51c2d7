/*
 * Carries out what lords order in a keep while no war is on: fights with the bosses below it,
 * upgrades, two kinds of proclaimed text, and sealing a hero. Each order first checks the war as
 * it stands and returns a short word as refusal, and only then alters it inside desk.change. Where
 * an order has to wait for a city, the checks run again afterwards, since the war may have moved
 * on. A boss fight goes from fightBoss through strike to payRoom, which rewards the hunters once
 * the room has fallen. lifeActs puts the orders together and also listens for cities that refuse a
 * seal.
 */
import { dayKey } from '../../../src/core/calendar';
import {
  KEEP_NICK_PRICE,
  KEEP_ROOM_BOSSES,
  KEEP_UPGRADES,
  type KeepId,
  type KeepUpgrade,
  TRIES_A_DAY,
  UPGRADE_TOP,
} from '../../../src/core/tables/keep';
import { isRude } from '../accounts/rude';
import { wordsOf } from '../ally/desk';
import { isStaff } from '../ally/members';
import type { Give } from '../owed';
import { agreed } from '../price';
import { ownFault } from './acts';
import { callHeroes, type KeepActs, type KeepDesk, type KeepLord, type KeepRefusal } from './desk';
import { levelOf, roomSide } from './garrison';
import { calledIn, lordIn, type Siege, type Squad, type War } from './war';
import { fightRoom } from './waves';

/** Life in a keep between the wars: bosses below it, its upgrades, and what its Sovereign proclaims. */

/** Minutes of a city's income that the first level of an upgrade costs; each further one three times as much. */
const UPGRADE_PRICE = 600;
/**
 * Coins for each lord who has hurt the boss, paid when it falls and not for each try.
 */
const ROOM_COINS = 5;
/** Minutes of income for everybody who has hurt a boss that fell. */
const ROOM_GOLD = 20;
/**
 * The longest decree, in characters, and below it the longest epithet. Longer texts are refused,
 * not cut.
 */
const DECREE = 120;
const EPITHET = 40;
/**
 * Token balances are counted in thousandths, so a price in whole tokens has to be multiplied
 * before it is compared or booked.
 */
const MILLI = 1000;

/**
 * With an income of 10 the first level costs 6000, the second 18000 and the third 54000. An income
 * below 1 counts as 1, so an upgrade is never free.
 */
export const upgradePrice = ({ income, keeps }: War, keep: KeepId, upgrade: KeepUpgrade): number =>
  Math.round(UPGRADE_PRICE * 3 ** levelOf(keeps[keep], upgrade) * Math.max(1, income));

/**
 * Rooms fall in order: the first with life left is the one to fight. With 0, 40 and 90 left it is
 * room 1; when all are down the result is -1, which callers read as cleared.
 */
export const openRoom = ({ keeps }: War, keep: KeepId): number => keeps[keep].rooms.findIndex(({ hp }) => hp > 0);

/**
 * The stored count belongs to its day. On another day it reads as 0, so nothing has to be reset at
 * midnight.
 */
export const triesOf = ({ lords }: War, account: number, now: number): number => {
  const { day, n } = lords[account]?.tries ?? { day: '', n: 0 };
  return day === dayKey(now) ? n : 0;
};

interface LifeDesk extends KeepDesk {
  /** For a room's boss; `key` is that of the room. */
  readonly prize: Give<{ readonly key: string }>;
  /** For the last one: what his heroes may learn. */
  readonly teach: Give<{ readonly keep: KeepId; readonly heroes: readonly number[] }>;
}

/**
 * Gives the desk its two rewards, each under its own name with play.owed. What is passed along, a
 * key or a list of heroes, is all that the handler has to work with when it pays.
 */
function openPrizes({ play, coins, gifts }: KeepDesk): Pick<LifeDesk, 'prize' | 'teach'> {
  return {
    prize: play.owed('keep room', (account, { key }) => {
      coins.earn(account, ROOM_COINS, key);
      gifts.give(account, key, { gold: ROOM_GOLD }, { w: 1 });
    }),
    teach: play.owed('ancient skill', (account, { keep, heroes }) => {
      const boss = KEEP_ROOM_BOSSES[keep]?.at(-1)?.id ?? '';
      play.order(account, 1, '_keepKadim', { keep, boss, heroes: [...heroes] });
    }),
  };
}

/**
 * Expects that the boss's life and the list of hunters are already up to date, since both the pay
 * and the question whether this was the last room are read from them.
 */
function payRoom({ prize, teach }: LifeDesk, siege: Siege, keep: KeepId, room: number, last: string): void {
  const { war } = siege;
  const place = war.keeps[keep];
  const hunters = place.hunters.filter((one) => one.room === room && one.dmg > 0);
  // Names this one fall of the boss: the same room in another week, or after the keep has changed
  // hands and since is different, has another key.
  const key = `keeproom:${war.week}:${keep}:${place.since}:${room}`;
  for (const { lord } of hunters) prize(lord, { key });
  const done = openRoom(war, keep) < 0;
  const b = KEEP_ROOM_BOSSES[keep]?.[room]?.id ?? '';
  const line = { kp: keep, b, name: last, n: hunters.length };
  siege.say(place.owner, done ? 'keep.sys.bossLast' : 'keep.sys.bossDown', line);
  if (!done) return;
  // A later entry of the same lord replaces the earlier one in the Map. As the newest try stands
  // last in hunters, what counts is the party he brought last, in whatever room: after tries with
  // heroes 1 and 2 and then with 4, only 4 is taught.
  const lastTry = new Map(place.hunters.map(({ lord, heroes }) => [lord, heroes]));
  for (const [account, heroes] of lastTry) teach(account, { keep, heroes });
}

/**
 * Fights one battle and books everything that follows from it. It must run inside desk.change,
 * after the checks of fightBoss.
 */
function strike(desk: LifeDesk, siege: Siege, me: KeepLord, squad: Squad): { ok: true; id: number } | KeepRefusal {
  const { war, now } = siege;
  const { keep } = squad;
  const room = openRoom(war, keep);
  const boss = war.keeps[keep].rooms[room];
  if (!boss) return 'cleared';
  const wave = fightRoom(siege, squad, room, roomSide(war, keep, room));
  // The squad is side 0 and the boss alone is side 1. From 1000 life with 640.4 left the damage is
  // 360 and 640 remain, so whole numbers stay whole, and a rest of half a point or less counts as
  // dead. Without a figure for the boss the damage is 0.
  const dmg = Math.round(boss.hp - (wave.hp[1][0] ?? boss.hp));
  boss.hp -= dmg;
  const heroes = squad.heroes.map(({ id }) => id);
  const { hunters } = war.keeps[keep];
  // A lord has one entry for each room. A further try adds to its damage and its count but
  // replaces the heroes, so nobody is paid twice for the same boss.
  const known = hunters.find((one) => one.lord === me.id && one.room === room);
  // The latest try stands last.
  war.keeps[keep].hunters = [
    ...hunters.filter((one) => one !== known),
    { lord: me.id, name: me.name, room, dmg: (known?.dmg ?? 0) + dmg, n: (known?.n ?? 0) + 1, heroes },
  ];
  lordIn(war, me.id).tries = { day: dayKey(now), n: triesOf(war, me.id, now) + 1 };
  // The battle lists the heroes in the order of the squad, so the index links the two. A hero
  // without a figure counts as fallen.
  const fallen = heroes.filter((_, i) => (wave.hp[0][i] ?? 0) <= 0);
  if (fallen.length) siege.hurt(me.id, keep, fallen);
  // Only now, when the last blow is in the list, or the lord who struck it could miss his share.
  if (boss.hp <= 0) payRoom(desk, siege, keep, room, me.name);
  return { ok: true, id: wave.id };
}

/** The rooms lie below the keep: its guards are at hand. */
const fightBoss =
  (desk: LifeDesk): KeepActs['boss'] =>
  async (me, { keep, heroes: ids, ...order }) => {
    // Reads the war anew on each call, because it is asked both before and after the heroes are
    // fetched.
    const fault = (): KeepRefusal | undefined => {
      const war = desk.war();
      if (ownFault(war, me, keep)) return 'notown';
      if (war.state !== 'idle') return 'lifeWar';
      if (openRoom(war, keep) < 0) return 'cleared';
      return triesOf(war, me.id, Date.now()) >= TRIES_A_DAY ? 'tries' : undefined;
    };
    const early = fault();
    if (early) return early;
    const heroes = await callHeroes(desk, me.id, ids, keep);
    if (typeof heroes === 'string') return heroes;
    // While callHeroes waited, the keep may have been lost, a war begun, the last boss killed or
    // another try used up. A refusal here costs no try, since strike is what counts them.
    const late = fault();
    if (late) return late;
    return desk.change((siege) => {
      const { id: lord, name, ally } = me;
      const id = ++siege.war.count;
      const band = { id, lord, name, ally, keep, zone: 0, heroes, gate: 0, ...order };
      // A squad made for this one battle: it starts fighting at once without a march and isn't
      // added to the squads of the war.
      return strike(desk, siege, me, { ...band, st: 'fight', t0: siege.now, arr: siege.now, rest: 0 });
    });
  };

const upgrade =
  (desk: KeepDesk): KeepActs['upg'] =>
  (me, { keep, kind }) => {
    const war = desk.war();
    const place = war.keeps[keep];
    if (!isStaff(me)) return 'role';
    if (ownFault(war, me, keep)) return 'notown';
    if (war.state !== 'idle') return 'lifeWar';
    if (levelOf(place, kind) >= UPGRADE_TOP) return 'max';
    if (kind === 'depth' && !desk.tokens) return 'off';
    // The price follows the income and the present level, so it is worked out at the moment of the
    // order. A string instead of a number is a refusal and goes back as it is.
    const gold = agreed(upgradePrice(war, keep, kind));
    if (typeof gold === 'string') return gold;
    if (place.treasury < gold) return 'treasury';
    // Nothing is awaited since the checks, so the treasury still holds what was compared with the
    // price.
    desk.change((siege) => {
      place.treasury -= gold;
      const i = KEEP_UPGRADES.indexOf(kind);
      // Levels stand in the order of KEEP_UPGRADES. For the second kind, levels 0, 2, 1 become 0,
      // 3, 1. The message after it reads the level again and so names the new one.
      place.lv = place.lv.map((level, k) => (k === i ? level + 1 : level));
      siege.say(me.ally, 'keep.sys.upg', { name: me.name, u: kind, kp: keep, n: levelOf(place, kind), gold });
    });
    return undefined;
  };

/** Why what a Sovereign has written can't stand over his keep; `text` is what is left of it. */
function wordsFault(written: string, text: string): KeepRefusal | undefined {
  // Compares with what was written, less the spaces at its ends: if anything was dropped, the text
  // is refused rather than proclaimed in part. A decree of 130 characters with 120 left is 'bad'.
  if (!text || text.length < written.trim().length) return 'bad';
  return isRude(text) ? 'words' : undefined;
}

const decree =
  (desk: KeepDesk): KeepActs['decree'] =>
  (me, { keep, text: written }) => {
    const war = desk.war();
    if (me.role !== 'leader') return 'role';
    if (ownFault(war, me, keep)) return 'notown';
    if (desk.chat.peace.muted(me.id)) return 'muted';
    if (war.keeps[keep].decreeWeek === war.week) return 'decreed';
    const text = wordsOf(written, DECREE);
    const fault = wordsFault(written, text);
    if (fault) return fault;
    // The text and the week are set together, and only after all checks, so a refused text doesn't
    // use up the week's decree.
    desk.change((siege) => {
      Object.assign(siege.war.keeps[keep], { decree: text, decreeWeek: war.week });
      const { tag } = calledIn(siege.war, me.ally);
      siege.say(0, 'keep.sys.world.decree', { name: me.name, tag, kp: keep, text });
    });
    return undefined;
  };

const giveEpithet =
  (desk: KeepDesk): KeepActs['nick'] =>
  (me, { keep, text: written }) => {
    const { tokens } = desk;
    const war = desk.war();
    if (me.role !== 'leader') return 'role';
    if (ownFault(war, me, keep)) return 'notown';
    if (!tokens) return 'off';
    if (desk.chat.peace.muted(me.id)) return 'muted';
    if (war.keeps[keep].nickWeek === war.week) return 'nicked';
    const text = wordsOf(written, EPITHET);
    const fault = wordsFault(written, text);
    if (fault) return fault;
    if (tokens.row(me.id).n < KEEP_NICK_PRICE * MILLI) return 'tok';
    // The tokens are booked before the name is set, in the same change. The balance was checked
    // just before without any wait, so it can't have been spent in between.
    desk.change((siege) => {
      tokens.book(me.id, -KEEP_NICK_PRICE * MILLI, 'nick', text);
      Object.assign(siege.war.keeps[keep], { nick: text, nickWeek: war.week });
      const { tag } = calledIn(siege.war, me.ally);
      siege.say(0, 'keep.sys.world.nick', { name: me.name, tag, kp: keep, text });
    });
    return undefined;
  };

const sealHero =
  (desk: KeepDesk): KeepActs['stamp'] =>
  async (me, { hero: id }) => {
    const { play, dues } = desk;
    // Asked twice: with one seal and two orders at the same time, both pass the first check while
    // they wait for the city. The second check stops the later one before the count could fall
    // below zero.
    const has = (): boolean => (desk.war().lords[me.id]?.seals ?? 0) > 0;
    if (!has()) return 'noseal';
    const found = await play.look(me.id, { about: 'champions', ids: [id], now: Date.now() });
    if (found?.sealed.includes(id)) return 'sealed';
    // Either the city doesn't know such a hero, or the lord isn't there to have the order carried
    // out.
    if (!found?.known.length || !play.present(me.id)) return 'bad';
    if (!has()) return 'noseal';
    // The seal is taken in the same change that sends the order to the city. If the city refuses,
    // this only reports 'bad'; the handler in lifeActs gives the seal back.
    const answer = await desk.change(({ war }) => {
      lordIn(war, me.id).seals--;
      return dues.ask(me.id, 'seal', {}, { w: 1, name: '_keepSeal', args: { hero: id } });
    });
    return typeof answer === 'string' ? 'bad' : undefined;
  };

export function lifeActs(desk: KeepDesk): Pick<KeepActs, 'boss' | 'upg' | 'decree' | 'nick' | 'stamp'> {
  // Whose city refuses it has his seal back, also when the server stops before it hears of that.
  desk.dues.onAnswer('seal', (account, _what, answer) => () => {
    // A string is a refusal. With any other answer the seal stays spent.
    if (typeof answer === 'string') desk.change(({ war }) => void lordIn(war, account).seals++);
  });
  return {
    boss: fightBoss({ ...desk, ...openPrizes(desk) }),
    upg: upgrade(desk),
    stamp: sealHero(desk),
    decree: decree(desk),
    nick: giveEpithet(desk),
  };
}
