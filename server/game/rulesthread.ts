import { randomInt } from 'node:crypto';
import { parentPort, workerData } from 'node:worker_threads';
import { gunzipSync, gzipSync } from 'node:zlib';
import type { City } from '../../src/core/types/city';
import type { OfflineReport } from '../../src/core/types/report';
import type { CityCard, CubeScore, Job, LooseCommand, ReadJob, ReadSave, WakeJob, Woken } from './rulesjobs';

// The rules write texts into the city, in the language that they find here when they load.
const stored = new Map([['vandrith_lang', String(workerData.lang)]]);
globalThis.localStorage = {
  getItem: (key: string) => stored.get(key) ?? null,
  setItem: (key: string, value: string) => void stored.set(key, value),
  removeItem: (key: string) => void stored.delete(key),
  clear: () => stored.clear(),
  key: (i: number) => [...stored.keys()][i] ?? null,
  get length() {
    return stored.size;
  },
};

const { hallLevel } = await import('../../src/core/city');
const { newCity } = await import('../../src/core/newcity');
const { cityFame } = await import('../../src/core/formulas');
const { heroPower } = await import('../../src/core/heropower');
const { steadyIncome } = await import('../../src/core/income');
const { normMoonRecord } = await import('../../src/core/moon');
const { wonderTotalDays } = await import('../../src/core/wonders');
const { creditAbsence, STALE_TICKS, TICK_MS } = await import('../../src/net/ticks');
const { dispatchCommand } = await import('../../src/rules/commands');
const { loadCity } = await import('../../src/rules/migrate');
const { scoutSlots } = await import('../../src/rules/assist');
const { teamEngines } = await import('../../src/rules/court');
const { heroBattleSnapshot } = await import('../../src/rules/field/snapshot');
const { cubeBossDealt, cubeBossTier } = await import('../../src/rules/kup/record');
const { carryOut } = await import('../../src/rules/serverorders');
const { gameTick } = await import('../../src/rules/tick');
const { setEffects } = await import('../../src/sim/events');

/** A save is never larger than this when unpacked. */
const SAVE_MAX = 64 * 1024 * 1024;

const pack = (value: unknown): Uint8Array => gzipSync(JSON.stringify(value));
const unpack = (bytes: Uint8Array): unknown =>
  JSON.parse(gunzipSync(bytes, { maxOutputLength: SAVE_MAX }).toString('utf8'));

function load(state: unknown): City {
  let reason = '';
  const city = loadCity(state, (why) => {
    reason = why;
  });
  if (!city) throw new Error(reason);
  return city;
}

// Waking a city

/** Lives through the minute after the last save, so that what the lord ordered in it is not lost. */
function obey(root: City, from: number, commands: readonly LooseCommand[], offRep: OfflineReport | null): number {
  let at = from;
  let ticks = 0;
  for (const { time, w, c, a } of commands) {
    for (; at + TICK_MS <= time && ticks < STALE_TICKS; ticks++, at += TICK_MS) gameTick(root, ticks);
    try {
      dispatchCommand(root, w, c, a, offRep);
    } catch (error) {
      console.error(`The command ${c} failed:`, error);
    }
  }
  return at;
}

function wake({ state, at: since, ep, off, commands, events, frame }: WakeJob): Woken {
  const arrival = Date.now();
  const root = state ? load(unpack(state)) : newCity(randomInt(2 ** 32), 0, arrival);
  let report = off === null ? null : (JSON.parse(off) as OfflineReport);
  let at = state ? obey(root, since, commands, report) : arrival;
  if (arrival - at > STALE_TICKS * TICK_MS) {
    report = creditAbsence(root, (arrival - at) / 1000) ?? report;
    at = arrival;
  }
  root.sync = { ev: root.sync?.ev ?? 0, ep };
  const res: [number, unknown][] = [];
  for (const order of events) {
    if (order.n <= root.sync.ev) continue;
    res.push([order.n, carryOut(root, order, report)]);
    root.sync.ev = order.n;
  }
  return {
    state: pack(root),
    frame: pack({ ...frame, state: root, now: Date.now(), at, ...(report && !frame.who && { off: report }) }),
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
  if (run) {
    const best = Math.max(0, ...run.t.map(({ fl }) => fl));
    return { e: run.e, best, pts: Math.round(run.pts), boss: cubeBossTier(cubeBossDealt(run)) };
  }
  const past = kup?.last[0];
  return past ? { e: past.e, best: past.best, pts: past.pts, boss: past.boss } : null;
}

function cardOf(root: City): CityCard {
  const { pn, pk } = normMoonRecord(root.evz);
  const cities = root.realm ? [root, root.realm] : [root];
  const powers = cities.flatMap((city) => city.heroes.map((hero) => heroPower(city, hero))).sort((a, b) => b - a);
  const best = cities
    .flatMap((city) => city.heroes.map((hero) => ({ city, hero, power: heroPower(city, hero) })))
    .sort((x, y) => y.power - x.power)
    .slice(0, 10)
    .map(({ city, hero }) => heroBattleSnapshot(city, hero));
  const court = root.realm?.kk;
  return {
    hall: hallLevel(root),
    realm: root.realm ? hallLevel(root.realm) : 0,
    heroes: powers.length,
    top: Math.max(0, ...cities.flatMap((city) => city.heroes.map(({ level }) => level))),
    power: Math.round(powers.slice(0, 10).reduce((sum, power) => sum + power, 0)),
    fame: Math.round(cityFame(root)),
    arena: Math.round(Math.max(0, ...cities.map(({ arena }) => (arena.wins + arena.losses ? arena.rating : 0)))),
    income: Math.round(steadyIncome(root)),
    title: root.col.show ?? '',
    looks: root.cosm.sel,
    land: (root.tes ?? []).map(({ i, id, lv }) => ({ i, id, lv })),
    dps: Math.round(best.reduce((sum, { atk, cd }) => sum + atk / cd, 0)),
    body: Math.round(best.reduce((sum, { hp, max = hp }) => sum + max, 0) / Math.max(1, best.length)),
    lookout: scoutSlots(root),
    engines: court ? teamEngines(court, Date.now()).map(({ k, lv }) => [k, lv] as const) : [],
    wonders: wonderTotalDays(root.wonders),
    moon: { n: pn, kills: pk },
    cube: cubeScore(root),
  };
}

// Reading a save

const whole = (v: unknown): number => {
  if (!Number.isSafeInteger(v) || (v as number) < 0) throw new Error(`not a whole number: ${String(v).slice(0, 40)}`);
  return v as number;
};

function resultsOf(res: unknown): ReadSave['res'] {
  if (!Array.isArray(res)) return [];
  return res.filter((pair) => Array.isArray(pair) && Number.isSafeInteger(pair[0])).map(([n, r]) => [n, r ?? null]);
}

function read({ save, relay }: ReadJob): ReadSave {
  const record = (typeof save === 'string' ? JSON.parse(save) : unpack(save)) as Record<string, unknown>;
  const { state } = record;
  // Only a city that can be loaded again may take the place of the last one.
  const root = load(state);
  const at = whole(Math.round(Number(record.at)));
  const k = whole(record.k);
  return {
    no: whole(record.no),
    k,
    at,
    ep: root.sync?.ep,
    ev: whole(root.sync?.ev ?? 0),
    res: resultsOf(record.res),
    state: pack(state),
    card: cardOf(root),
    forward: relay === null ? null : pack({ t: 'save', state, at, k: relay + k }),
  };
}

parentPort?.on('message', ({ id, job }: { id: number; job: Job }) => {
  setEffects(false);
  try {
    parentPort?.postMessage({ id, answer: job.job === 'wake' ? wake(job) : read(job) });
  } catch (error) {
    parentPort?.postMessage({ id, fault: String((error as Error).message) });
  }
});
