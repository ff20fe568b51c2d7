import { HOUR_MS, MINUTE_MS } from '../../../src/core/spans';
import { GALLERY_SLOTS, KEEP_IDS, type KeepId } from '../../../src/core/tables/keep';
import { DIG_SHIFT_MS } from '../../../src/game/keep/dig';
import { BAD } from '../../../src/game/orders/order';
import type { KeepMine } from '../../../src/net/records/keep';
import type { TokenState } from '../../../src/net/records/token';
import { isStaff } from '../ally/members';
import { complain } from '../faults';
import { whole } from '../ops';
import type { Give } from '../owed';
import type { Played } from '../towns';
import type { KeepDesk, KeepLord, KeepRefusal } from './desk';
import { keepOf } from './forms';
import { levelOf } from './garrison';
import type { Mine, Shift, Siege, War } from './war';

/** The Parvelite below the keeps: their owners' heroes dig it in peace, shift by shift. */

const CALL_MS = 600_000;
/** Cities whose lords are away are woken for it less often. */
const CALL_AWAY_MS = HOUR_MS;
/** A save that comes so soon after a call may not know yet who has left for the mine. */
const NEWS_MS = MINUTE_MS;
const GALLERIES = [3, 2] as const;
const DEEPER = 0.05;
const LIMIT = 4;
const LIMIT_MOST = 8;
/** Whoever holds a keep for long must share its mine with those who attack it. */
const HOLD = { weeks: 3, less: 0.1, least: 0.5 } as const;
/** The mine's part of the week's Parvelite. */
const MINE_PART = 0.3;
const MILLI = 1000;

export interface Mines {
  /** What a lord sees of them. */
  records(me: KeepLord): KeepMine[];
  setLimit(
    me: KeepLord,
    args: { readonly keep?: unknown; readonly user?: unknown; readonly n?: unknown },
  ): KeepRefusal | null;
  /** The mine that brings a lord most this week; nothing when he hasn't dug. */
  dug(account: number): TokenState['mine'];
  /** Ends shifts, and calls for diggers now and then. */
  tick(now: number): void;
  /** Everybody goes home when the horn calls. */
  close(siege: Siege): void;
  /** The week's ore becomes Parvelite. */
  pay(siege: Siege): void;
}

const oreOf = (war: War, keep: KeepId, { level, from, until }: Shift, now: number): number =>
  (level * Math.max(0, Math.min(now, until) - from) * (1 + DEEPER * levelOf(war.keeps[keep], 'depth'))) / HOUR_MS;

const shareOfHolders = (weeks: number): number => Math.max(HOLD.least, 1 - HOLD.less * Math.max(0, weeks - HOLD.weeks));

/** What the holders keep of the week's ore. It was dug before the war, by those who had the keep then. */
const keptOf = (war: War, keep: KeepId): number => shareOfHolders(war.mines[keep].held ?? war.keeps[keep].weeks);

const slotsOf = (war: War, keep: KeepId): number =>
  GALLERY_SLOTS.first + GALLERY_SLOTS.perLevel * levelOf(war.keeps[keep], 'depth');

const limitOf = ({ limits }: Mine, account: number): number => limits[account] ?? LIMIT;

const isOpen = ({ tokens }: KeepDesk, war: War, keep: KeepId): boolean =>
  Boolean(tokens) && war.state === 'idle' && war.keeps[keep].owner !== 0;

/** All that was dug this week, with the shifts that go on. */
function oreNow(war: War, keep: KeepId, now: number): Map<number, number> {
  const { ore, shifts } = war.mines[keep];
  const all = new Map(Object.entries(ore).map(([lord, n]) => [Number(lord), n]));
  for (const shift of shifts) all.set(shift.lord, (all.get(shift.lord) ?? 0) + oreOf(war, keep, shift, now));
  return all;
}

interface MineDesk extends KeepDesk {
  readonly walkHome: Give<readonly number[]>;
}

function end(
  { play, tokens, walkHome }: MineDesk,
  { war, now }: Siege,
  keep: KeepId,
  shifts: readonly Shift[],
  walk: boolean,
): void {
  const mine = war.mines[keep];
  mine.shifts = mine.shifts.filter((shift) => !shifts.includes(shift));
  const home = new Map<number, number[]>();
  // Whoever has left the game has taken his heroes with him.
  for (const shift of shifts.filter(({ lord }) => play.accounts.byId(lord))) {
    const ore = oreOf(war, keep, shift, now);
    mine.ore[shift.lord] = (mine.ore[shift.lord] ?? 0) + ore;
    tokens?.dig(shift.lord, ore);
    home.set(shift.lord, [...(home.get(shift.lord) ?? []), shift.hero]);
  }
  if (!walk) return;
  for (const [account, heroes] of home) walkHome(account, heroes);
}

// Calling for diggers

function freeSlots(war: War, keep: KeepId): number[] {
  const used = war.mines[keep].shifts.map(({ gallery }) => gallery);
  return Array.from({ length: GALLERIES[keep] }, (_, g) => g).flatMap((g) => {
    const free = slotsOf(war, keep) - used.filter((one) => one === g).length;
    return Array.from({ length: Math.max(0, free) }, () => g);
  });
}

const roomFor = (war: War, keep: KeepId, account: number): number => {
  const own = war.mines[keep].shifts.filter((shift) => shift.lord === account).length;
  return Math.min(freeSlots(war, keep).length, limitOf(war.mines[keep], account) - own);
};

async function call(desk: KeepDesk, account: number, name: string, keep: KeepId): Promise<void> {
  const { play } = desk;
  const from = Date.now();
  const room = roomFor(desk.war(), keep, account);
  if (room < 1) return;
  const until = from + DIG_SHIFT_MS;
  const answer = await play.ask(account, 1, '_digCall', { keep, count: room, time: until });
  if (typeof answer === 'string' || !answer?.length) return;
  const found = await play.look(account, { about: 'champions', ids: answer, now: from });
  const levels = new Map(found?.known);
  const names = new Map((found?.names ?? []).map(([id, called]) => [id, called]));
  const diggers = [...new Set(answer)].filter((id) => levels.has(id)).slice(0, room);
  desk.change((siege) => {
    const { war } = siege;
    const free = isOpen(desk, war, keep) ? freeSlots(war, keep) : [];
    const hired = diggers.slice(0, free.length).map(
      (hero, i): Shift => ({
        lord: account,
        name,
        hero,
        heroName: names.get(hero) ?? '',
        level: levels.get(hero) ?? 0,
        gallery: free[i] ?? 0,
        // His city may have answered hours later.
        from: Date.now(),
        until,
      }),
    );
    war.mines[keep].shifts.push(...hired);
    // The horn has called meanwhile, or his city has sent somebody whom nobody knows.
    const back = answer.filter((id) => !hired.some(({ hero }) => hero === id));
    if (back.length) play.order(account, 1, '_digBack', { heroes: back });
  });
}

const keyOf = (account: number, keep: KeepId): string => `${account} ${keep}`;

/** `calling`: whose diggers are being called to which keep; `everybody`: also of lords who are away. */
function callAll(desk: KeepDesk, calling: Set<string>, everybody: boolean): void {
  const { play } = desk;
  const war = desk.war();
  const present = play.playing();
  for (const keep of KEEP_IDS.filter((k) => isOpen(desk, war, k))) {
    for (const { id, ally, card } of desk.realm()) {
      const key = keyOf(id, keep);
      if (ally !== war.keeps[keep].owner || !card.lands?.wage || calling.has(key)) continue;
      if (!present.has(id) && (!everybody || play.isAlone(id))) continue;
      calling.add(key);
      call(desk, id, card.name, keep)
        .catch((error) => complain(`Diggers of ${id}`, error))
        .finally(() => calling.delete(key));
    }
  }
}

// What a lord sees

function rowsOf(
  { members }: KeepDesk,
  war: War,
  keep: KeepId,
  ally: number,
  ore: ReadonlyMap<number, number>,
): KeepMine['rows'] {
  const mine = war.mines[keep];
  return members.list(ally).map(({ id, name }) => ({
    name,
    n: mine.shifts.filter(({ lord }) => lord === id).length,
    ore: Math.round(ore.get(id) ?? 0),
    u: id,
    max: limitOf(mine, id),
  }));
}

/** A lord's ore in one mine, that of all, and what his is worth. */
function yieldOf({ tokens }: KeepDesk, war: War, keep: KeepId, account: number, now: number) {
  const ores = KEEP_IDS.map((k) => oreNow(war, k, now));
  const all = ores.flatMap((ore) => [...ore.values()]).reduce((sum, n) => sum + n, 0);
  const part = (k: KeepId): number => ((ores[k]?.get(account) ?? 0) * keptOf(war, k)) / Math.max(1, all);
  const parts = part(0) + part(1);
  const { emit = 0, cap = 0 } = tokens?.week(account) ?? {};
  // Whoever may not earn gets nothing for his ore, and nobody more than a week allows.
  const worth = tokens?.gate(account).ok ? Math.min(cap, emit * MILLI * MINE_PART * parts) : 0;
  const ore = ores[keep] ?? new Map<number, number>();
  return {
    ore: Math.round(ore.get(account) ?? 0),
    total: Math.round([...ore.values()].reduce((sum, n) => sum + n, 0)),
    est: parts > 0 ? Math.round((worth * part(keep)) / parts) : 0,
  };
}

function dugBy(desk: KeepDesk, account: number): TokenState['mine'] {
  const war = desk.war();
  const mines = KEEP_IDS.map((keep) => ({ keep, ...yieldOf(desk, war, keep, account, Date.now()) }));
  return mines.filter(({ ore }) => ore > 0).sort((a, b) => b.est - a.est)[0];
}

function recordOf(desk: KeepDesk, war: War, keep: KeepId, me: KeepLord, now: number): KeepMine {
  const mine = war.mines[keep];
  const place = war.keeps[keep];
  const mul = shareOfHolders(place.weeks);
  return {
    keep,
    open: isOpen(desk, war, keep),
    max: limitOf(mine, me.id),
    mul,
    hold: place.weeks,
    gal: Array.from({ length: GALLERIES[keep] }, (_, g) => [
      mine.shifts.filter(({ gallery }) => gallery === g).length,
      slotsOf(war, keep),
    ]),
    mine: mine.shifts
      .filter(({ lord }) => lord === me.id)
      .map(({ heroName, until, gallery }) => ({ name: heroName, until, g: gallery })),
    ...yieldOf(desk, war, keep, me.id, now),
    ...(isStaff(me) && { rows: rowsOf(desk, war, keep, me.ally, oreNow(war, keep, now)) }),
  };
}

function pay({ tokens }: KeepDesk, { war, now }: Siege): void {
  const deeds = new Map<number, number>();
  const add = (account: number, ore: number): void => void deeds.set(account, (deeds.get(account) ?? 0) + ore);
  for (const k of KEEP_IDS) {
    const mul = keptOf(war, k);
    const ore = oreNow(war, k, now);
    const raiders = Object.entries(war.lords).filter(([, { part, ally }]) => part[k] && ally !== war.owners[k]);
    const rest = [...ore.values()].reduce((sum, n) => sum + n * (1 - mul), 0);
    for (const [account, n] of ore) add(account, n * mul);
    for (const [lord] of raiders) add(Number(lord), rest / raiders.length);
    Object.assign(war.mines[k], { ore: {}, shifts: [], held: undefined });
  }
  if (deeds.size) tokens?.payDeeds('mine', deeds, `keepmine:${war.week}`);
  const hunts = new Map<number, number>();
  const { hunted = [], keeps } = war;
  for (const { lord, dmg } of [...hunted, ...keeps.flatMap(({ hunters }) => hunters)]) {
    hunts.set(lord, (hunts.get(lord) ?? 0) + dmg);
  }
  war.hunted = [];
  if (hunts.size) tokens?.payDeeds('kboss', hunts, `keepboss:${war.week}`);
}

function setLimit(
  desk: KeepDesk,
  me: KeepLord,
  { keep: which, user, n }: Parameters<Mines['setLimit']>[1],
): KeepRefusal | null {
  const { members } = desk;
  const keep = keepOf(which);
  const limit = whole(0, LIMIT_MOST)(n);
  if (keep === null || limit === BAD) return 'bad';
  if (!isStaff(me)) return 'role';
  if (desk.war().keeps[keep].owner !== me.ally) return 'notown';
  if (!Number.isSafeInteger(user) || members.of(Number(user))?.ally !== me.ally) return 'bad';
  desk.change(({ war }) => {
    war.mines[keep].limits[Number(user)] = limit;
  });
  return null;
}

export function openMines(room: KeepDesk): Mines {
  const { play, tokens, members } = room;
  const walkHome = play.owed<readonly number[]>(
    'diggers',
    (account, heroes) => void play.order(account, 1, '_digBack', { heroes: [...heroes] }),
  );
  const desk: MineDesk = { ...room, walkHome };
  const calling = new Set<string>();
  let calledAt = 0;
  let calledAllAt = 0;

  /** Whoever digs for nobody walks home: the server has stopped before it could note his shift. */
  function seekLost(account: number, out: ReadonlySet<number>): void {
    if (KEEP_IDS.some((k) => calling.has(keyOf(account, k)))) return;
    const { mines } = desk.war();
    const known = mines.flatMap(({ shifts }) => shifts.flatMap((shift) => (shift.lord === account ? shift.hero : [])));
    const lost = [...out].filter((hero) => !known.includes(hero));
    if (lost.length) walkHome(account, lost);
  }

  /** A digger who is back in the city that was just stored was called home by his lord. */
  play.towns.onKept.push(({ now: { id, lands } }: Played) => {
    const out = new Set(lands?.diggers.map(([hero]) => hero));
    seekLost(id, out);
    const news = Date.now() - NEWS_MS;
    const left = KEEP_IDS.map((k) =>
      desk.war().mines[k].shifts.filter((shift) => shift.lord === id && shift.from < news && !out.has(shift.hero)),
    );
    if (left.some(({ length }) => length > 0)) {
      desk.change((siege) => KEEP_IDS.forEach((k) => void end(desk, siege, k, left[k] ?? [], false)));
    }
  });

  return {
    records(me) {
      const war = desk.war();
      const now = Date.now();
      const owned = KEEP_IDS.filter((k) => war.keeps[k].owner === me.ally);
      return tokens ? owned.map((k) => recordOf(desk, war, k, me, now)) : [];
    },
    setLimit: (me, args) => setLimit(desk, me, args),
    dug: (account) => dugBy(desk, account),
    tick(now) {
      const over = KEEP_IDS.map((k) =>
        desk
          .war()
          .mines[k].shifts.filter(
            ({ lord, until }) => until <= now || members.of(lord)?.ally !== desk.war().keeps[k].owner,
          ),
      );
      if (over.some(({ length }) => length > 0)) {
        desk.change((siege) => KEEP_IDS.forEach((k) => void end(desk, siege, k, over[k] ?? [], true)));
      }
      // In the last hour before the horn calls to war nobody sets out any more: it would end a shift that his lord has paid in full.
      const left = desk.war().muster - now;
      if (left > 0 && left < HOUR_MS) return;
      if (now - calledAt < CALL_MS && now >= calledAt) return;
      calledAt = now;
      const everybody = now - calledAllAt >= CALL_AWAY_MS || now < calledAllAt;
      if (everybody) calledAllAt = now;
      callAll(desk, calling, everybody);
    },
    close: (siege) =>
      KEEP_IDS.forEach((k) => {
        const { mines: all, keeps } = siege.war;
        all[k].held = keeps[k].weeks;
        end(desk, siege, k, all[k].shifts, true);
      }),
    pay: (siege) => pay(desk, siege),
  };
}
