import { randomInt } from 'node:crypto';
import { parentPort, workerData } from 'node:worker_threads';
import { gunzipSync, gzipSync } from 'node:zlib';
import type { Loose } from '../../../src/core/outside';
import type { Fighter } from '../../../src/core/types/battle';
import type { City } from '../../../src/core/types/city';
import type { Hero } from '../../../src/core/types/hero';
import type { OfflineReport } from '../../../src/core/types/report';
import type { RaidBattle } from '../../../src/game/defence/raiddefence';
import type { OwnerSave } from '../../../src/net/wire';
import { memoryStorage } from '../../../src/settings/memorystorage';
import { BOUNDS, measure, readJson } from '../../bounds';
import type {
  CityCard,
  CityDeeds,
  CubeScore,
  DailyClaims,
  HeroOnSale,
  Job,
  JobAnswer,
  LookJob,
  LooseCommand,
  ReadJob,
  ReadSave,
  RealmCard,
  WakeJob,
  Woken,
} from './jobs';

// The rules take their language as they load: first it is set, then they are imported.
process.env['VANDRITH_LANG'] = String(workerData.lang);
// What they share with a page looks there for its lord.
globalThis.localStorage = memoryStorage();

const { clamp } = await import('../../../src/core/math');
const { citiesOf, hallLevel } = await import('../../../src/core/state/city');
const { heroSex } = await import('../../../src/core/tables/names');
const { newCity } = await import('../../../src/core/state/newcity');
const { lordFame } = await import('../../../src/core/formulas/formulas');
const { heroPower } = await import('../../../src/core/formulas/heropower');
const { prizeMinute, steadyIncome, usualIncome } = await import('../../../src/core/formulas/income');
const { lordsMoonRecord } = await import('../../../src/core/tables/moon');
const { cityAge } = await import('../../../src/core/tables/ages');
const { wonderTotalDays } = await import('../../../src/core/tables/wonders');
const { applyChanges, changesText } = await import('../../../src/net/changes');
const { creditAbsence, STALE_TICKS, TICK_MS } = await import('../../../src/net/ticks');
const { dispatchCommand } = await import('../../../src/game/orders/commands');
const { cleanCopy } = await import('../../../src/game/saves/clean');
const { DAILY_FLAGS, dailyDone } = await import('../../../src/game/goals/daily');
const { loadCity } = await import('../../../src/game/saves/migrate');
const { isRichTarget } = await import('../../../src/game/defence/raiddefence');
const { fieldPower } = await import('../../../src/game/battles/resolve');
const { POWER_HEROES, squadSize } = await import('../../../src/game/online/war');
const { scoutSlots } = await import('../../../src/game/online/assist');
const { scoutedLayout } = await import('../../../src/game/court/court');
const { heroBattleSnapshot } = await import('../../../src/game/battles/snapshot');
const { cubeTop } = await import('../../../src/game/cube/crew');
const { cubeBossDealt, cubeBossTier } = await import('../../../src/game/cube/record');
const { lastOrder, noteOrder } = await import('../../../src/game/orders/done');
const { knownTo } = await import('../../../src/game/orders/known');
const { carryOut } = await import('../../../src/game/orders/serverorders');
const { FIELD_OWN, pvpFighter } = await import('../../../src/game/online/pvp');
const { gameTick } = await import('../../../src/game/step/tick');
const { askingPrice } = await import('../../../src/game/town/sale');
const { countRaid, countTreasuries } = await import('../../../src/game/step/awayparts');
const { tellTime } = await import('../../../src/game/step/clock');
const { restBoosts } = await import('../../../src/game/step/passing');
const { setEffects } = await import('../../../src/game/step/events');
const { answerQuestion } = await import('../war/questions');

/** In a buffer of its own, which can be handed over. Packing harder takes three times as long and saves a tenth. */
const packText = (text: string | Buffer): Uint8Array => new Uint8Array(gzipSync(text, { level: 1 }));
const pack = (value: unknown): Uint8Array => packText(JSON.stringify(value));
const PACKED = 0x1f;
const textOf = (bytes: Uint8Array): Buffer =>
  bytes[0] === PACKED ? gunzipSync(bytes, { maxOutputLength: BOUNDS.save.bytes }) : Buffer.from(bytes);
const unpack = (bytes: Uint8Array): unknown => JSON.parse(textOf(bytes).toString('utf8'));

/** The city in a save, of which its page may have sent only what has changed since the last one. */
function cityIn({ state, since, changes }: Loose, last: ReadJob['last']): unknown {
  if (since === undefined) return state;
  if (since !== last?.no) throw new Error(`changes since save ${Number(since)}, which isn't here`);
  const city = applyChanges(unpack(last.state), changes);
  // It grows by what is added to it.
  if (!measure(Buffer.from(JSON.stringify(city) ?? ''), BOUNDS.save)) throw new Error('a city that grows too large');
  return city;
}

/** The same JSON, in whatever order the fields of its records stand. */
function isSame(one: unknown, other: unknown): boolean {
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return one === other;
  if (Array.isArray(one))
    return Array.isArray(other) && one.length === other.length && one.every((value, i) => isSame(value, other[i]));
  const [fields, others] = [one as Loose, other as Loose];
  const names = Object.keys(others).filter((name) => others[name] !== undefined);
  return names.length === Object.keys(one).length && names.every((name) => isSame(fields[name], others[name]));
}

function load(state: unknown): City {
  let reason = '';
  const city = loadCity(state, (why) => {
    reason = why;
  });
  if (!city) throw new Error(reason);
  return city;
}

// Waking a city

/** What he has done himself is no news of his time away: that begins so much after his last order. */
const LEAVES_TICKS = 3;
/** By chance the city may have a few coins less than on his page, which took his orders: so many seconds can bring them in. */
const SHORT_S = 10;

/**
 * Lives through the minute after the last save, so that what the lord ordered in it is not lost, but never beyond `now`. `hear` carries
 * out what the server had ordered before.
 */
function obey(
  root: City,
  from: number,
  now: number,
  commands: readonly LooseCommand[],
  offRep: OfflineReport | null,
  hear: (ev: number) => void = () => {},
): number {
  let at = from;
  let ticks = 0;
  let leaves = 0;
  let patience = SHORT_S;
  const liveTo = (last: number): void => {
    for (; ticks < last; ticks++, at += TICK_MS) gameTick(root, ticks);
  };
  const answerTo = ({ w, c, a }: LooseCommand): unknown => {
    try {
      return dispatchCommand(root, w, c, a, offRep);
    } catch (error) {
      console.error(`The command ${c} failed:`, error);
      return undefined;
    }
  };
  for (const command of commands) {
    const { time, pg, k, ev } = command;
    if (k <= lastOrder(root, pg)) continue;
    liveTo(Math.min(STALE_TICKS, ticks + Math.floor((time - at) / TICK_MS)));
    hear(ev);
    let answer = answerTo(command);
    for (; typeof answer === 'string' && patience > 0 && at + 1000 <= now; patience--) {
      liveTo(ticks + 1000 / TICK_MS);
      answer = answerTo(command);
    }
    leaves = ticks + LEAVES_TICKS;
    noteOrder(root, pg, command, answer);
  }
  liveTo(leaves);
  return at;
}

/** A city without what its lord's foes have to find out: traps, hidden guards and plans of the court, his team in the arena. */
const unscouted = (city: City): City => ({
  ...city,
  ...(city.kk && { kk: { ...city.kk, L: scoutedLayout(city.kk.L), P: [] } }),
  ...(city.pvp && { pvp: { ...city.pvp, team: [], tac: 'charge' } }),
});

/** What guests get. All that the city lives by is in it, since they live it, too. */
function forGuests({ desk: _, ...root }: City): Omit<City, 'desk'> {
  const seen = unscouted(root);
  return root.realm ? { ...seen, realm: unscouted(root.realm) } : seen;
}

/** Who is out comes home in that time, but nobody sets out by himself in the step after it. */
const restAway: typeof creditAbsence = (root, ...time) => {
  const called = root.dusk;
  root.dusk = 1;
  const report = creditAbsence(root, ...time);
  if (!called) delete root.dusk;
  return report;
};

const reportIn = (off: string | null): OfflineReport | null =>
  off === null ? null : (JSON.parse(off) as OfflineReport);

/** Lives through the time since the city was stored, and does what the server has ordered meanwhile. */
function liveOn(
  root: City,
  { at: since, now, off, commands, events }: Pick<WakeJob, 'at' | 'now' | 'off' | 'commands' | 'events'>,
  credit = creditAbsence,
): Pick<Woken, 'at' | 'res'> & { report: OfflineReport | null } {
  tellTime(root, since);
  let report = reportIn(off);
  const open = events.filter(({ n }) => n > (root.sync?.ev ?? 0));
  const res: [number, unknown][] = [];
  const hear = (ev: number): void => {
    for (let order = open[0]; order && order.n <= ev; order = open[0]) {
      open.shift();
      const answer = carryOut(root, order, report);
      if (report && order.c === '_raidHit' && answer && typeof answer === 'object')
        countRaid(report, answer as RaidBattle);
      res.push([order.n, answer]);
    }
  };
  let at = obey(root, since, now, commands, report, hear);
  if (now - at > STALE_TICKS * TICK_MS) {
    report = credit(root, (now - at) / 1000, report);
    at = now;
  }
  const boostsBack = restBoosts(root, report?.away ?? 0);
  hear(Number.POSITIVE_INFINITY);
  boostsBack();
  return { at, res, report };
}

function wake({ state, now: arrival, ep, frame, ...job }: WakeJob): Woken {
  const start = performance.now();
  const root = state ? load(unpack(state)) : newCity(randomInt(2 ** 32), 0, arrival);
  const { at, res, report } = liveOn(root, { ...job, now: arrival, ...(!state && { at: arrival, commands: [] }) });
  root.sync = { ...root.sync, ev: res.at(-1)?.[0] ?? root.sync?.ev ?? 0, ep };
  if (report) countTreasuries(root, report);
  const answers = new Map(res);
  const done = job.events.flatMap((order) => (answers.has(order.n) ? [[order, answers.get(order.n)]] : []));
  return {
    state: pack(root),
    frame: pack({
      ...frame,
      ...(frame.done && { done: [...frame.done, ...done] }),
      state: frame.who ? forGuests(root) : root,
      now: arrival + Math.round(performance.now() - start),
      at,
      ...(report && !frame.who && { off: report }),
    }),
    at,
    ev: root.sync.ev,
    off: report && JSON.stringify(report),
    res,
    card: cardOf(root),
  };
}

// What others see of it

function cubeScore({ kup }: City): CubeScore | null {
  const run = kup?.run;
  // The last event counts until this one has brought something.
  if (run && run.pts >= 1) {
    return { e: run.e, best: cubeTop(run), pts: Math.round(run.pts), boss: cubeBossTier(cubeBossDealt(run)) };
  }
  const past = kup?.last[0];
  return past ? { e: past.e, best: past.best, pts: past.pts, boss: past.boss } : null;
}

function deedsOf(cities: readonly City[]): CityDeeds {
  const all = (count: (city: City) => number): number => sum(cities.reduce((n, city) => n + count(city), 0));
  return {
    kills: all(({ totals }) => totals.kills),
    bosses: all(({ totals }) => totals.bosses),
    missions: all(({ missions }) => missions.done),
    lairs: all(({ lair }) => lair.destroyed ?? 0),
    earned: all(({ totals }) => totals.tax + totals.shop + totals.service),
    bazaar: all(({ bazaar }) => bazaar?.tax ?? 0),
    built: all(({ plots, wall }) =>
      [...plots.map(({ type, level }) => (type ? level : 0)), wall?.lv ?? 0].reduce(
        (n, lv) => n + (lv * (lv + 1)) / 2,
        0,
      ),
    ),
    levels: all(({ totals }) => totals.lv ?? 0),
    runes: all(({ totals }) => totals.runes ?? 0),
    gear: all(({ totals }) => totals.gear ?? 0),
  };
}

/** Between his notice and its end a hero's purse makes no more of his price than this, either way. */
const ASK_SWING = 2;

const salesOf = ({ heroes, time }: City, w: 0 | 1): HeroOnSale[] =>
  heroes.flatMap((hero) => {
    const { id: hid, name, cls, level, trait, skin, happiness, weapon, armor, sale } = hero;
    if (!sale || hero.state === 'gone') return [];
    const left = sum((sale.until ?? 0) - time);
    const about = { w, hid, name, cls, level, trait, skin, weapon, armor };
    // His notice names a price, and stays as it is while his purse changes; a page that has made one up is not believed.
    const worth = askingPrice(hero);
    const ask = clamp(sale.ask ?? worth, worth / ASK_SWING, worth * ASK_SWING);
    return [{ ...about, happy: sum(happiness), ask: sum(ask), left }];
  });

function dailyClaims(root: City): DailyClaims {
  const { day = '', streak = 0, week } = root.daily ?? {};
  return {
    day,
    streak,
    login: dailyDone(root, DAILY_FLAGS.login),
    chest: dailyDone(root, DAILY_FLAGS.chest),
    week: week?.chest ? week.key : '',
  };
}

/** Sums of sound numbers may still be none. */
const sum = (n: number): number => (Number.isFinite(n) ? Math.round(n) : 0);

/** As many as a lord can send against a keep. */
const REALM_BEST = 16;

function realmCard({ realm }: City): RealmCard | null {
  if (!realm) return null;
  const best = realm.heroes
    .filter(({ state }) => state !== 'gone')
    .map((hero) => pvpFighter(realm, hero))
    .sort((a, b) => (b.atk / b.cd) * b.hp - (a.atk / a.cd) * a.hp)
    .slice(0, REALM_BEST);
  const mean = (of: (fighter: (typeof best)[number]) => number): number =>
    sum(best.reduce((all, fighter) => all + of(fighter), 0) / Math.max(1, best.length));
  return {
    income: sum(steadyIncome(realm)),
    tax: sum(usualIncome(realm).tax),
    prize: sum(prizeMinute(realm)),
    best: { hp: mean(({ hp }) => hp), dps: mean(({ atk, cd }) => atk / cd) },
    taxed: realm.pvp?.keep !== undefined,
    wage: sum(realm.digN ?? 0),
    diggers: realm.heroes.flatMap(({ id, level, dig }) => (dig ? [[id, level] as const] : [])),
  };
}

interface Serving {
  readonly city: City;
  readonly hero: Hero;
}

/** As they are now, or with other health. */
const fightersOf = (heroes: readonly Serving[], health?: number): Fighter[] =>
  heroes.map(({ city, hero }) => heroBattleSnapshot(city, hero, health));

/** All who serve in a city, in parties; those who have just fallen are well again soon. */
function partiesOf(heroes: readonly Serving[], size: number): Fighter[][] {
  const well = fightersOf(heroes, Number.POSITIVE_INFINITY);
  return Array.from({ length: Math.ceil(well.length / size) }, (_, i) => well.slice(i * size, (i + 1) * size));
}

/** Nobody needs to know more of a fighter to reckon with him. */
const rested = ({ name: _name, heroId: _id, hp, max = hp, atk, ...fighter }: Fighter): Fighter => ({
  ...fighter,
  name: '',
  hp: max,
  atk: sum(atk),
});

const bestOf = (powers: readonly number[], n = POWER_HEROES): number =>
  sum(powers.slice(0, n).reduce((all, power) => all + power, 0));

function cardOf(root: City): CityCard {
  const { pn, pk } = lordsMoonRecord(root);
  const cities = root.realm ? [root, root.realm] : [root];
  const strongest = cities
    .flatMap((city) => city.heroes.map((hero) => ({ city, hero, power: heroPower(city, hero) })))
    .sort((x, y) => y.power - x.power);
  const powers = strongest.map(({ power }) => power);
  const powersIn = (one?: City): number[] => strongest.flatMap(({ city, power }) => (city === one ? power : []));
  const best = strongest.slice(0, POWER_HEROES).map(({ city, hero }) => heroBattleSnapshot(city, hero));
  const size = squadSize(hallLevel(root));
  const hosts = cities.map((city) => strongest.filter((one) => one.city === city && one.hero.state !== 'gone'));
  const ready = hosts.map((host) => host.filter(({ hero }) => hero.state !== 'dead').slice(0, size));
  const parties = hosts
    .flatMap((host) => partiesOf(host, size))
    .map((party) => ({ party, power: fieldPower(party) }))
    .sort((a, b) => b.power - a.power);
  const [first = { party: [], power: 1 }] = parties;
  const court = root.realm?.kk;
  return {
    hall: hallLevel(root),
    realm: root.realm ? hallLevel(root.realm) : 0,
    sky: root.realm?.sky ? [root.realm.sky.x, root.realm.sky.y] : null,
    heroes: powers.length,
    top: Math.max(0, ...cities.flatMap((city) => city.heroes.map(({ level }) => level))),
    power: bestOf(powers),
    home: bestOf(powersIn(root)),
    field: bestOf(powersIn(root.realm), FIELD_OWN),
    fame: sum(lordFame(root)),
    arena: sum(Math.max(0, ...cities.map(({ arena }) => (arena.season > 1 ? arena.rating : 0)))),
    income: sum(steadyIncome(root)),
    rich: isRichTarget(root),
    title: root.col.show ?? '',
    looks: root.cosm.sel,
    champ: strongest[0] ? [strongest[0].hero.cls, strongest[0].hero.skin ?? '', heroSex(strongest[0].hero)] : [],
    land: (root.tes ?? []).map(({ i, id, lv }) => ({ i, id, lv })),
    dps: sum(best.reduce((all, { atk, cd }) => all + atk / cd, 0)),
    body: sum(best.reduce((all, { hp, max = hp }) => all + max, 0) / Math.max(1, best.length)),
    squad: Math.max(...ready.map((party) => fieldPower(fightersOf(party)))),
    party: first.party.map(rested),
    // Half as strong a party deals a quarter: it strikes half as hard, and falls in half the time.
    host: parties.reduce((all, { power }) => all + (power / first.power) ** 2, 0),
    lookout: scoutSlots(root),
    mech: Math.max(0, ...(root.realm?.heroes ?? []).map(({ mech }) => mech?.mk ?? 0)),
    court: court?.lv ?? 0,
    wonders: wonderTotalDays(root.wonders),
    moon: { n: pn, kills: pk },
    deeds: deedsOf(cities),
    helps: cities.flatMap(({ plots }) => plots.flatMap(({ build }) => (build?.a ? Number(build.a) : []))),
    sales: cities.flatMap((city, w) => salesOf(city, w === 1 ? 1 : 0)),
    daily: dailyClaims(root),
    cube: cubeScore(root),
    lands: realmCard(root),
    age: cityAge(root),
    known: knownTo(root),
  };
}

// Reading a save

const whole = (v: unknown): number => {
  if (!Number.isSafeInteger(v) || (v as number) < 0) throw new Error(`not a whole number: ${String(v).slice(0, 40)}`);
  return v as number;
};

function resultsOf(res: unknown): ReadSave['res'] {
  if (!Array.isArray(res)) return [];
  return res
    .filter((pair) => Array.isArray(pair) && Number.isSafeInteger(pair[0]))
    .map(([n, r]) => [n, cleanCopy(r) ?? null]);
}

/** Only a city that was tampered with still has a hero whom it has given away. */
function dropSold(root: City, sold: ReadJob['sold']): void {
  for (const [w, hid, n] of sold) {
    const city = w === 1 ? root.realm : root;
    if (city && n <= (root.sync?.ev ?? 0)) city.heroes = city.heroes.filter(({ id }) => id !== hid);
  }
}

/** What watchers get of a save. */
function forwardOf(root: City, at: number, k: number, shown: ReadJob['shown']): Pick<ReadSave, 'forward' | 'added'> {
  const seen = JSON.stringify(forGuests(root));
  const head = `{"t":"save","at":${at},"k":${k}`;
  const changes = shown && changesText(seen, (unpack(shown) as OwnerSave).state);
  return {
    forward: packText(`${head},"state":${seen}}`),
    added: changes ? packText(`${head},"changes":${changes}}`) : null,
  };
}

function read({ save, last, relay, shown, sold }: ReadJob): ReadSave {
  const record = readJson(textOf(save), BOUNDS.save) as Loose;
  const city = cityIn(record, last);
  // Only a city that can be loaded again may take the place of the last one, and only as it was loaded.
  const root = load(city);
  dropSold(root, sold);
  const at = whole(Math.round(Number(record.at)));
  const k = whole(record.k);
  return {
    no: whole(record.no),
    k,
    at,
    ep: root.sync?.ep,
    ev: whole(root.sync?.ev ?? 0),
    res: resultsOf(record.res),
    state: pack(root),
    same: isSame(city, root),
    card: cardOf(root),
    ...(relay === null ? { forward: null, added: null } : forwardOf(root, at, relay + k, shown)),
  };
}

function look({ state, at, off, commands, question, events, alone: now }: LookJob): JobAnswer<LookJob> {
  const root = load(unpack(state));
  if (now !== undefined) {
    // Only this copy of it goes on.
    const { report } = liveOn(root, { at, now, off, commands, events }, restAway);
    // Missions that were over long since end in the last step of it: whoever has fallen there is up again.
    for (const hero of report ? citiesOf(root).flatMap(({ heroes }) => heroes) : [])
      if (hero.state === 'dead' && (hero.lock ?? 0) <= now) hero.state = 'town';
    restBoosts(root, report?.away ?? 0);
  } else {
    tellTime(root, at);
    obey(root, at, at, commands, null);
    // Squads that have come home since are in the next battle, too.
    for (const order of events) carryOut(root, order, null);
    restBoosts(root, Math.max(0, Date.now() - at) / 1000);
  }
  return answerQuestion(root, question, reportIn(off));
}

function work(job: Job): JobAnswer<Job> {
  if (job.job === 'wake') return wake(job);
  return job.job === 'read' ? read(job) : look(job);
}

// The first message says that the rules are there.
parentPort?.postMessage({});
parentPort?.on('message', (job: Job) => {
  setEffects(false);
  try {
    const answer = work(job);
    const buffers = Object.values(answer).flatMap((part) => (part instanceof Uint8Array ? [part.buffer] : []));
    parentPort?.postMessage({ answer }, buffers as ArrayBuffer[]);
  } catch (error) {
    parentPort?.postMessage({ fault: String((error as Error).message).slice(0, 300) });
  }
});
