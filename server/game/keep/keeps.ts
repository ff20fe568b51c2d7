import { randomInt } from 'node:crypto';
import { DAY_MS, HOUR_MS } from '../../../src/core/spans';
import { CITIES_LEAST, KEEP_IDS, type KeepId } from '../../../src/core/tables/keep';
import type { KeepState } from '../../../src/net/records/keep';
import type { Database } from '../../database';
import type { Account, Args, Operation, Operations } from '../../http';
import { allowed } from '../attempts';
import { attempt, every } from '../faults';
import type { Play } from '../play';
import { guardActs, type KeepActs, pactActs, planActs, squadActs, wallActs } from './acts';
import {
  beginWeek,
  callMuster,
  endWar,
  fightOn,
  isOver,
  missed,
  openWar,
  SETTLE_MS,
  setWindow,
  TICK_MS,
} from './course';
import { type KeepDesk, type KeepLord, type KeepNeeds, keepArg, type RealmLord } from './desk';
import { measure } from './garrison';
import { lifeActs } from './life';
import { alliancesOf, fogged, inSight, stateFor, WALK_MS } from './live';
import { openMines } from './mine';
import { overviewFor } from './overview';
import { openPassage } from './passage';
import { openPlanned } from './planned';
import { openKeepStore } from './store';
import { openRecorder, waveRow } from './tape';
import { openTreasury } from './treasury';
import { lordIn, type Siege, type War } from './war';
import { WAVE_MS } from './waves';

/** The War of Dominion for both Sky Keeps: its clock, and what lords ask and order in it. */

const CALLS = { most: 10, within: 10_000 } as const;
const LOOKS = { most: 60, within: 10_000 } as const;
/** Who has a city in the New Realm, and whose: nobody needs it fresher. */
const REALM_MS = 2000;
const WOUND_MS = HOUR_MS;
const TAPES_MS = 8 * DAY_MS;
const CLEAN_MS = HOUR_MS;
/** A lord may do these whatever has become of his alliance. */
const OWN_AFFAIRS: readonly string[] = ['recall', 'sq', 'raid', 'delveEnd'];

type KeepCalls =
  | 'keepOp'
  | 'fetchKeepInfo'
  | 'keepStateFetch'
  | 'loadKeepFight'
  | 'keepTapeFetch'
  | 'fetchKeepTapes'
  | 'fetchKeepWars'
  | 'setDigLimit';

interface Keeps {
  readonly operations: Operations<KeepCalls>;
  close(): Promise<void>;
}

export function openKeeps(db: Database, play: Play, needs: KeepNeeds): Keeps {
  const { members, chat } = needs;
  const store = openKeepStore(db);
  const recorder = openRecorder(store);
  let { war, at } = store.load();

  // Every change is stored and told as one, or has never been.

  function guarded<T>(work: () => T): T {
    try {
      return play.together(work);
    } catch (error) {
      war = store.load().war;
      recorder.forget();
      throw error;
    }
  }

  const siegeAt = (now: number): Siege => ({
    war,
    now,
    seed: () => randomInt(2 ** 32),
    say: chat.say,
    event: recorder.event,
    hurt(lord, keep, heroes) {
      if (!play.accounts.byId(lord)) return;
      const { sore } = lordIn(war, lord);
      for (const id of heroes) sore[id] = now + WOUND_MS;
      play.order(lord, 1, '_keepHurt', { keep, heroes: [...heroes], until: now + WOUND_MS });
    },
    fought(wave, input) {
      store.fought(war, wave, input);
      recorder.add(wave.keep, waveRow(wave));
    },
    over: ({ id }, won) => store.over(id, won),
  });

  /** What each alliance was shown last, by keep. */
  const versions: [number, number] = [Date.now(), Date.now()];
  const shown = new Map<string, Omit<KeepState, 'my'>>();
  function renew(k: KeepId): void {
    versions[k] = Math.max(versions[k] + 1, Date.now());
    for (const key of shown.keys()) if (key.startsWith(`${k} `)) shown.delete(key);
  }

  function keepWar(now: number): void {
    for (const k of recorder.record(war, now)) renew(k);
    store.save(war);
  }

  function change<T>(work: (siege: Siege) => T, now = Date.now()): T {
    return guarded(() => {
      const result = work(siegeAt(now));
      keepWar(now);
      return result;
    });
  }

  let known: { readonly until: number; readonly list: readonly RealmLord[] } = { until: 0, list: [] };
  function realm(): readonly RealmLord[] {
    const now = Date.now();
    if (known.until > now && known.until <= now + REALM_MS) return known.list;
    const list = play.towns.cards().flatMap((card): RealmLord[] => {
      if (!card.realm) return [];
      const { ally = 0, joined = 0 } = members.of(card.id) ?? {};
      return [{ id: card.id, ally, joined, card }];
    });
    known = { until: now + REALM_MS, list };
    return list;
  }

  const desk: KeepDesk = {
    ...needs,
    play,
    war: () => war,
    change,
    realm,
    below: (lord) => war.delves.filter((one) => one.lord === lord).flatMap(({ heroes }) => heroes.map(({ id }) => id)),
  };
  const passage = openPassage(db, desk, guarded);
  const mines = openMines(desk);
  const treasury = openTreasury(desk);
  const planned = openPlanned(desk);
  const acts: KeepActs = {
    ...squadActs(desk),
    ...guardActs(desk),
    ...planActs(desk),
    ...wallActs(desk),
    ...pactActs(desk),
    ...lifeActs(desk),
    ...passage.acts,
  };

  // The clock

  function muster(siege: Siege): void {
    const cities = realm().map(({ ally, card: { lands } }) => ({
      ...{ ally, income: lands?.income ?? 0 },
      ...(lands?.best ?? { hp: 0, dps: 0 }),
    }));
    recorder.forget();
    treasury.shareOut(siege);
    mines.close(siege);
    callMuster(siege, measure(cities));
    const min = Math.max(1, Math.round((war.from - siege.now) / 60_000));
    const owners = war.keeps.map(({ owner }) => owner);
    const able = new Set(cities.map(({ ally }) => ally));
    for (const ally of able) {
      const size = cities.filter((city) => city.ally === ally).length;
      if (ally && (size >= CITIES_LEAST || owners.includes(ally))) siege.say(ally, 'keep.sys.muster', { min });
    }
  }

  function newWeek({ now }: Siege): void {
    const incomes = realm().map(({ card }) => card.lands?.income ?? 0);
    war.income = Math.round(incomes.reduce((sum, one) => sum + one, 0) / Math.max(1, incomes.length));
    beginWeek(war, now);
  }

  /** What has become of alliances and accounts meanwhile. */
  function tidy(): void {
    for (const { id, tag, name } of members.alliances()) war.names[id] = { tag, name };
    const gone = (ally: number): boolean => ally !== 0 && !members.alliance(ally);
    const there = new Map<number, boolean>();
    const exists = (lord: number): boolean => {
      const found = there.get(lord) ?? play.accounts.byId(lord) !== undefined;
      there.set(lord, found);
      return found;
    };
    const fighting = new Set(war.waves.flatMap(({ refs }) => refs.flat().map(([band]) => band)));
    const stays = ({ id, lord }: War['posts'][number]): boolean => fighting.has(id) || exists(lord);
    if (!war.squads.every(stays)) war.squads = war.squads.filter(stays);
    if (!war.posts.every(stays)) war.posts = war.posts.filter(stays);
    const known = ({ lord }: { readonly lord: number }): boolean => exists(lord);
    war.delves = war.delves.filter(known);
    for (const keep of war.keeps) keep.hunters = keep.hunters.filter(known);
    if (war.state !== 'idle') return;
    for (const k of KEEP_IDS) {
      const keep = war.keeps[k];
      if (gone(keep.owner)) Object.assign(keep, { owner: 0, since: Date.now(), weeks: 0, nick: '', decree: '' });
      const loyal = (post: War['posts'][number]): boolean =>
        post.keep !== k || members.of(post.lord)?.ally === keep.owner;
      if (!war.posts.every(loyal)) war.posts = war.posts.filter(loyal);
    }
  }

  function pass(siege: Siege): void {
    const { now } = siege;
    if (war.state === 'idle' && now >= war.muster) muster(siege);
    if (war.state === 'muster' && now >= war.from) {
      openWar(war);
      planned.refresh();
    }
    if (war.state === 'war' && now >= war.to) war.state = 'settle';
    if (war.state !== 'idle') fightOn(siege);
    for (const k of KEEP_IDS) {
      // A foe comes in sight.
      const near = war.squads.some((one) => one.keep === k && inSight(one, now) !== inSight(one, now - TICK_MS));
      if (near) renew(k);
    }
    if (isOver(siege)) {
      endWar(siege);
      treasury.payWar(siege);
      store.finish(war, now);
    }
    if (war.state === 'settle' && war.paid && now >= war.to + SETTLE_MS) {
      mines.pay(siege);
      newWeek(siege);
    }
  }

  function live(now: number): void {
    // Each step is a second of the war, however often the clock looks; a timer may be a little early.
    if (war.state !== 'idle' && now >= at && now - at < 0.9 * TICK_MS) return;
    const before = JSON.stringify(war);
    guarded(() => {
      tidy();
      const moments = missed(siegeAt(now), at || now);
      for (const moment of moments) {
        pass(siegeAt(moment));
        if (war.state !== 'idle') for (const k of recorder.record(war, moment)) renew(k);
      }
      if (JSON.stringify(war) !== before) keepWar(now);
      if (war.state !== 'idle') store.clock(now);
    });
    at = now;
  }

  let cleanedAt = 0;
  function tick(): void {
    const now = Date.now();
    live(now);
    attempt('The Hidden Passage', () => passage.delves.lapse(now));
    attempt('The planned attacks', () => planned.tick(now));
    attempt('The mines', () => mines.tick(now));
    attempt('The taxes of the keeps', () => {
      treasury.tellShares();
      treasury.collect(now);
    });
    if (now - cleanedAt < CLEAN_MS && now >= cleanedAt) return;
    cleanedAt = now;
    store.dropOld(now);
  }
  if (!war.to) setWindow(war, Date.now());
  const clock = every(TICK_MS, 'The War of Dominion', tick);

  // What lords ask for

  function lordOf(who: Account): KeepLord | string {
    const me = members.of(who.id);
    const card = play.towns.card(who.id);
    if (!me) return 'noally';
    return card?.realm ? { ...me, card } : 'realm';
  }

  const keepOp: Operation<'keepOp'> = async (who, args) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`keeps ${who.id}`, CALLS)) return { err: 'cd' };
    const name = String(args.op);
    const act = Object.hasOwn(acts, name) ? acts[name] : undefined;
    if (!act) return { err: 'bad' };
    let me = lordOf(who);
    const card = play.towns.card(who.id);
    if (typeof me === 'string' && OWN_AFFAIRS.includes(name) && card) {
      me = { ...who, card, ...{ ally: 0, role: 'member', joined: 0, points: 0, day: '', today: 0 } };
    }
    if (typeof me === 'string') return { err: me };
    const answer = await act(me, args);
    return (typeof answer === 'string' ? { err: answer } : (answer ?? {})) as Awaited<ReturnType<typeof keepOp>>;
  };

  const fetchKeepInfo: Operation<'fetchKeepInfo'> = (who) => {
    if (!who) return { err: 'auth' };
    const me = members.of(who.id);
    const card = play.towns.card(who.id);
    return overviewFor(desk, mines, who.id, me && card ? { ...me, card } : null);
  };

  const keepStateFetch: Operation<'keepStateFetch'> = (who, { keep, v }) => {
    if (!who) return { err: 'auth' };
    const k = keepArg(keep);
    if (k === null) return { err: 'bad' };
    const now = Date.now();
    const my = war.squads.filter((one) => one.keep === k && one.lord === who.id).map(({ id }) => id);
    if (v === versions[k]) return { same: 1, now, my };
    const ally = members.of(who.id)?.ally ?? 0;
    const key = `${k} ${ally}`;
    const state = shown.get(key) ?? stateFor(war, k, ally, now, versions[k]);
    shown.set(key, state);
    return { ...state, now, my };
  };

  const loadKeepFight: Operation<'loadKeepFight'> = (who, { id }) => {
    if (!who) return { err: 'auth' };
    const wave = Number.isSafeInteger(id) ? store.wave(Number(id)) : null;
    if (!wave) return { err: 'gone' };
    const { keep, zone, entry, at: start, end, input } = wave;
    const own = Object.fromEntries(store.fighters(wave.id).map(({ id: lord, name: n, s, i }) => [lord, { s, i, n }]));
    const state = Date.now() < end ? 'live' : 'done';
    return { id: wave.id, keep, zone, entry, at: start, ms: WAVE_MS, input, own, state };
  };

  const keepTapeFetch: Operation<'keepTapeFetch'> = (who, { week, keep }) => {
    if (!who) return { err: 'auth' };
    const k = keepArg(keep);
    const found = store.wars().find((one) => one.week === week);
    if (k === null || !found) return { err: 'gone' };
    if (war.week === week && war.state !== 'idle') return { err: 'live' };
    if (!allowed(`tapes ${who.id}`, LOOKS)) return { err: 'cd' };
    const ally = members.of(who.id)?.ally ?? 0;
    const truth = store.rows(found.week, k);
    const rows = fogged(truth, ally);
    const my = truth.flatMap(([, row]) => (row[0] === 'b' && row[7] === who.name ? [Number(row[1])] : []));
    const { start: from, end: to, last: end } = found;
    return { ...{ k, from, to, end, gw: WALK_MS, my, rows }, als: alliancesOf(found) };
  };

  const fetchKeepTapes: Operation<'fetchKeepTapes'> = (who) => {
    if (!who) return { err: 'auth' };
    const now = Date.now();
    const called = ({ tag, name }: { tag: string; name: string }): string => (tag ? `[${tag}] ${name}` : name);
    const list = store.wavesOf(who.id, now - TAPES_MS).map(({ id, keep, zone, s, at: start, end, won, a, b }) => ({
      ...{ id, keep, zone, s, at: start, end, a: called(a), b: called(b) },
      ...(won !== null && end <= now && { won: won === 1 }),
    }));
    return { list };
  };

  const fetchKeepWars: Operation<'fetchKeepWars'> = (who) => {
    if (!who) return { err: 'auth' };
    const list = store.wars().flatMap(({ week, start: from, owners, took, als }) => {
      const called = (id: number) => (id ? { id, ...(als[id] ?? { tag: '', name: '' }) } : null);
      return owners && took ? [{ week, from, took, owners: owners.map(called) }] : [];
    });
    return { list };
  };

  const setDigLimit: Operation<'setDigLimit'> = (who, args: Args<'setDigLimit'>) => {
    if (!who) return { err: 'auth' };
    if (!allowed(`keeps ${who.id}`, CALLS)) return { err: 'cd' };
    const me = lordOf(who);
    const err = typeof me === 'string' ? me : mines.setLimit(me, args);
    return err ? { err } : {};
  };

  return {
    operations: {
      ...{ keepOp, fetchKeepInfo, keepStateFetch, loadKeepFight },
      ...{ keepTapeFetch, fetchKeepTapes, fetchKeepWars, setDigLimit },
    },
    close() {
      clearInterval(clock);
      return passage.delves.close();
    },
  };
}
