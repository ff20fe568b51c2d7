import { dayKey } from '../../../src/core/calendar';
import { mapBoss } from '../../../src/core/map/land';
import { allyLevelBonus } from '../../../src/game/online/alliance';
import type { Account, Operation, Operations } from '../../http';
import { allowed, CALLS } from '../attempts';
import { attempt, every } from '../faults';
import { asked } from '../ops';
import { openVisits } from '../war/lords';
import type { OwnBosses, Perks } from '../war/ownbosses';
import type { War } from '../war/war';
import { openAbyss } from './abyss';
import { openAllyBosses } from './bosses';
import { type Coins, openCoins } from './coins';
import { type AllyActs, type AllyDesk, forMember } from './desk';
import { type Feuds, openFeuds } from './feuds';
import { ALLY_FORMS } from './forms';
import { type Funds, openFunds } from './funds';
import { openHelp } from './help';
import { openHunts } from './hunts';
import { openJoining } from './joining';
import { openMuster } from './muster';
import { openPoints } from './points';
import { openPrizes } from './prizes';
import { openQuests } from './quests';
import { type AllyRooms, membersOf, stateFor } from './record';
import { openRule } from './rule';
import { openWords } from './words';

/** Alliances: what members do for them and get from them, and what each of them is told. */

const TICK_MS = 2000;
/** How often members hear of what their alliance earns from minute to minute. */
const GROWN_MS = 20_000;
const LISTED = 100;

interface Alliances {
  readonly operations: Operations<'allyOp' | 'akceOp' | 'abyssOp' | 'allyList' | 'allyProfile' | 'huntTimesSave'>;
  /** A lord's list of the blocked has changed. */
  told(account: number): void;
  perks(account: number): Perks;
  readonly chest: Funds['chest'];
  readonly bosses: readonly OwnBosses[];
  readonly earn: Coins['earn'];
  readonly coins: Coins;
  changed(ally: number): void;
  readonly feuds: Pick<Feuds, 'rival' | 'fieldWon' | 'keepWon'>;
  close(): void;
}

/** All that is done in alliances, and who rules them. */
interface AllyHouse extends AllyRooms {
  readonly rule: ReturnType<typeof openRule>;
}

const allyList =
  ({ members, joining }: AllyRooms): Operation<'allyList'> =>
  (who) => {
    if (!who) return { err: 'auth' };
    const awake = joining.awake();
    // He may still take back what he has asked of the others.
    const applied = joining.applied(who.id);
    const open = members.alliances().filter(({ id }) => awake.has(id) || applied.includes(id));
    const all = open.map((ally) => ({ ally, n: members.count(ally.id) }));
    const shown = all.sort((a, b) => b.ally.level - a.ally.level || b.n - a.n).slice(0, LISTED);
    return { list: shown.map(({ ally }) => joining.door(ally)) };
  };

const allyProfile =
  (rooms: AllyRooms): Operation<'allyProfile'> =>
  (who, { id }) => {
    const { play, members, joining } = rooms;
    if (!who) return { err: 'auth' };
    const ally = Number.isSafeInteger(id) ? members.alliance(Number(id)) : null;
    if (!ally) return { err: 'noally' };
    const list = membersOf(rooms, ally.id);
    const leader = list.find(({ role }) => role === 'leader');
    const sum = (of: (id: number) => number): number => list.reduce((all, one) => all + of(one.id), 0);
    return {
      ...joining.door(ally),
      ...(leader && { leader: { id: leader.id, name: leader.name } }),
      created: ally.made,
      about: ally.about,
      fame: sum((one) => play.towns.card(one)?.fame ?? 0),
      pw: sum((one) => play.towns.card(one)?.power ?? 0),
      members: list.map(({ role, name, st, hall, top, face }) => ({ role, name, st, hall, top, face })),
    };
  };

/** Members are told when one of them comes or goes; a new day has new goals for all. */
function lookout({ play, members, changed }: AllyDesk): (now: number) => void {
  let here = new Set<number>();
  let today = dayKey(Date.now());
  return (now) => {
    const lords = play.playing();
    const day = dayKey(now);
    const moved = [...new Set([...here, ...lords])].filter((id) => day !== today || here.has(id) !== lords.has(id));
    here = lords;
    today = day;
    changed(...new Set(moved.flatMap((id) => members.of(id)?.ally ?? [])));
  };
}

/** What a member gains in war by the level of his alliance and by what it has paid for. */
function perksOf({ members, funds }: Pick<AllyRooms, 'members' | 'funds'>, account: number): Perks {
  const me = members.of(account);
  const ally = me && members.alliance(me.ally);
  if (!ally) return { defence: 0, march: 0, loot: 0, boss: 0 };
  const { def, march } = allyLevelBonus(ally.level);
  const week = funds.perks(ally.id);
  return { ...week, defence: def + week.defence, march: march + week.march };
}

/** Opens one part after the other, each with those that it needs. */
function openRooms(desk: AllyDesk, cards: AllyRooms['cards']): AllyHouse {
  const points = openPoints(desk);
  const muster = openMuster(desk);
  const coins = openCoins(desk);
  const funds = openFunds(desk, points);
  const prize = openPrizes(desk, coins, funds);
  const visits = openVisits(desk.db);
  const joining = openJoining(desk, visits, funds);
  const help = openHelp(desk, points);
  const hunts = openHunts(desk, muster, points, prize);
  const { seen, back, latest } = visits;
  const { breakOff } = hunts;
  return {
    ...desk,
    cards,
    points,
    coins,
    joining,
    help,
    funds,
    hunts,
    seen,
    rule: openRule(desk, { holdBack: joining.holdBack, left: help.left, breakOff, seen, back, latest }),
    quests: openQuests(desk, { points, prize, active: (ally) => muster.active(ally).length }),
    boss: openAllyBosses(desk, muster, points, prize, coins.had),
    abyss: openAbyss(desk, muster, points, prize, coins.had),
    feuds: openFeuds(desk, muster, prize),
  };
}

/** Alliances grow by the bosses of the map that their members have helped to fell. */
const onBossFall =
  ({ members, points, chat }: AllyRooms): War['onBossFall'][number] =>
  (tier, _at, places) => {
    for (const ally of new Set(places.flatMap((id) => members.of(id)?.ally ?? []))) {
      const { ally: pts } = mapBoss(tier);
      points.grow(ally, pts);
      chat.say(ally, 'wb.sys.allyPts', { pts, wb: tier });
    }
  };

// Operations

const pace = ({ id }: Account): boolean => allowed(`ally ${id}`, CALLS);

function allyOp(house: AllyHouse): Operation<'allyOp'> {
  const { joining, rule, funds, help, told } = house;
  const feud: AllyActs['feud'] = forMember(house, (me) => {
    told(me.id);
    return undefined;
  });
  const acts: AllyActs = { ...joining.ops, ...rule.ops, ...openWords(house), ...funds.ops, ...help.ops, feud };
  return async (who, args) => {
    if (!who) return { err: 'auth' };
    if (!pace(who)) return { err: 'rate' };
    return asked(ALLY_FORMS, acts, args)?.run(who) ?? { err: 'bad' };
  };
}

/** Each change is told in the alliance's channel. */
const huntTimesSave =
  ({ hunts }: AllyRooms): Operation<'huntTimesSave'> =>
  (who, args, from) =>
    who && !pace(who) ? { err: 'rate' } : hunts.huntTimesSave(who, args, from);

const akceOp =
  ({ coins, funds }: AllyRooms): Operation<'akceOp'> =>
  (who, args, from) => {
    if (args.op === 'buy') return coins.buy(who, args, from);
    return args.op === 'hearth' ? funds.hearth(who, args, from) : { err: 'bad' };
  };

// The clock

/** `growing`: alliances whose members have yet to hear what it earns from minute to minute. */
function clockOf(house: AllyHouse, growing: Set<number>): () => void {
  const { rule, help, boss, hunts, abyss, feuds, changed } = house;
  const lookAround = lookout(house);
  let grownAt = Date.now();
  return () => {
    const now = Date.now();
    attempt('The leaders', () => rule.mend(now));
    attempt('The help', () => help.tick(now));
    attempt('The bosses of the alliances', () => boss.tick(now));
    attempt('The hunts', () => hunts.tick(now));
    attempt('The Abyss', () => abyss.tick(now));
    attempt('The feuds', () => feuds.tick(now));
    attempt('The members', () => lookAround(now));
    if (now - grownAt < GROWN_MS) return;
    grownAt = now;
    changed(...growing);
    growing.clear();
  };
}

export function openAlliances(parts: Omit<AllyDesk, 'changed' | 'grown' | 'told'>): Alliances {
  const { play, members, war, world } = parts;
  const cards: AllyRooms['cards'] = new Map();
  const growing = new Set<number>();
  const tell = play.record('The alliance', (account) => ({ t: 'ally', a: stateFor(house, account) }));
  /** Who is a member, and of what rank, also decides what he may do in war. */
  function told(...accounts: number[]): void {
    tell(...accounts);
    play.inform(...accounts);
  }
  function changed(...allies: number[]): void {
    for (const ally of allies) {
      cards.delete(ally);
      tell(...members.list(ally).map(({ id }) => id));
    }
  }
  const house = openRooms({ ...parts, changed, grown: (ally) => void growing.add(ally), told }, cards);
  const { coins, boss, hunts, abyss, feuds, funds } = house;
  war.onBossFall.push(onBossFall(house));
  war.onRaidWon.push(feuds.raidWon);
  world.marks.push(({ id }) => {
    const ally = members.alliance(members.of(id)?.ally ?? 0);
    return ally ? { ally: ally.id, tag: ally.tag } : {};
  });
  const clock = every(TICK_MS, 'The alliances', clockOf(house, growing));

  return {
    operations: {
      allyOp: allyOp(house),
      akceOp: akceOp(house),
      abyssOp: abyss.abyssOp,
      allyList: allyList(house),
      allyProfile: allyProfile(house),
      huntTimesSave: huntTimesSave(house),
    },
    told,
    perks: (account) => perksOf(house, account),
    chest: funds.chest,
    bosses: [boss.own, hunts.own],
    earn: coins.earn,
    coins,
    changed,
    feuds,
    close: () => clearInterval(clock),
  };
}
