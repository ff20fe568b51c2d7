/*
 * Starts a server on a prepared store, lets a set of lords connect through a meter each, and
 * yields the megabytes that passed for each kind of lord. `settle` writes the cities before the
 * server opens them, and `enter` then brings the players in one by one. Timers drive the sessions,
 * the chat, the raids and the orders. The meters are read once after the arrival and once at the
 * end, and the difference is what counts.
 */
import { rmSync } from 'node:fs';
import { setTimeout as wait } from 'node:timers/promises';
import { gzipSync } from 'node:zlib';
import type { Database } from '../../server/database';
import { openLords } from '../../server/game/war/lords';
import { HOUR_S } from '../../src/core/spans';
import { newCity } from '../../src/core/state/newcity';
import type { City } from '../../src/core/types/city';
import { freeForMarch } from '../../src/game/online/war';
import { setEffects } from '../../src/game/step/events';
import { gameTick } from '../../src/game/step/tick';
import { server } from '../../src/net/address';
import { hide } from '../../src/net/line';
import { connect, type GameSession } from '../../src/net/session';
import { useSockets } from '../../tests/wire/realgame';
import { startOwnServer } from '../ownserver';
import { govern } from '../play/lord';
import { cityPair } from '../play/pair';
import { grownCity } from './growncity';
import { bringTogether, settleLords, tokenOf } from './lordstore';
import { type Meter, openMeter } from './meter';
import type { Row } from './row';

/**
 * What an hour of play costs on a phone's data plan. Each kind of lord plays for some minutes as pages do, all at once and on
 * a real server; what passes between the two is reckoned up to an hour.
 */

const SECONDS = Number(process.env.SECONDS || 220);
/** Whoever has just come gets his city first, which doesn't count. */
const ARRIVING_MS = 20_000;
/**
 * All sessions are updated 40 times a second by one timer.
 */
const FRAME_MS = 25;

/** On the map; most of them sleep. */
const LORDS = 100;
/** Of one alliance. */
const ALLIED = [10, 20, 30, 40, 50, 60] as const;
const [CHAT_MS, RAID_MS] = [5000, 6000];
const RAIDERS = 2;

/** What the map says of those who sleep. */
const CARD = {
  hall: 8,
  realm: 0,
  heroes: 40,
  top: 60,
  power: 90_000,
  fame: 5000,
  arena: 0,
  income: 3000,
  title: '',
  looks: {},
  land: [],
  dps: 900,
  body: 4000,
  lookout: 1,
};

interface Player {
  readonly id: number;
  readonly meter: Meter;
  readonly net: GameSession;
}

/** Ten minutes after its founding. */
function youngCity(): City {
  const city = newCity(5);
  for (let tick = 0; tick < 12_000; tick++) {
    // Twelve thousand ticks are ten minutes, so the city is governed every ten seconds, 60 times
    // in all, the first time before its first tick.
    if (tick % 200 === 0) govern(city, () => {});
    gameTick(city, tick);
  }
  return city;
}

/** Its grounds fill in the first minutes. */
function grownPair(): City {
  const city = cityPair('coast');
  for (let tick = 0; tick < 6000; tick++) gameTick(city, tick);
  return city;
}

/**
 * The request goes to the meter's address and not straight to the server, so that its bytes are
 * counted with those of the session. The answer is read to its end, and a failure is ignored.
 */
async function ask({ id, meter }: Omit<Player, 'net'>, name: string, args: object = {}): Promise<void> {
  const headers = { authorization: `Bearer ${tokenOf(id)}` };
  const asked = fetch(`${meter.url}/api/op/${name}`, { method: 'POST', headers, body: JSON.stringify(args) });
  // The last ones are asked as the server stops.
  await asked.then((answer) => answer.arrayBuffer()).catch(() => {});
}

/**
 * The rate alternates, 0.15 on even turns and 0.1 on odd ones, so that each order differs from the
 * one before.
 */
const tax = ({ net }: Player, turn: number): unknown => net.exec(0, 'tax', { rate: turn % 2 ? 0.1 : 0.15 });

function raid(player: Player, to: number): Promise<void> {
  // With fewer free heroes than `RAIDERS` the party is smaller, and the request is sent even when
  // nobody is free.
  const ids = player.net.root.heroes.filter(freeForMarch).slice(0, RAIDERS);
  return ask(player, 'sendRaid', { to, part: 'treasury', w: 0, ids: ids.map(({ id }) => id) });
}

/**
 * The first call comes after `ms` and not at once, with turn 0. Nothing awaits `work`, so a slow
 * turn can overlap the next. The caller has to clear the timer.
 */
const every = (ms: number, work: (turn: number) => unknown): NodeJS.Timeout => {
  let turn = 0;
  return setInterval(() => work(turn++), ms);
};

interface Kind {
  readonly name: string;
  readonly id: number;
  readonly city: 'young' | 'grown' | 'pair';
  readonly goal: number;
  /** Whose city he looks at, when it isn't his own. */
  readonly visits?: number;
  /** It falls silent soon: all that has passed is all that an hour costs. */
  readonly once?: true;
  /** What he does besides looking on, and how often. */
  readonly every?: number;
  /**
   * Needs `every` as well; without it `bench` sets no timer.
   */
  readonly act?: (player: Player, turn: number) => unknown;
}

const [CALM, BUSY] = [
  { city: 'pair', goal: 5 },
  { city: 'pair', goal: 8 },
] as const;
/**
 * Shared by the lord who orders and the one who visits him, so that both have the same city before
 * them.
 */
const BUSIEST = 5;
/**
 * The ids are accounts of the store, so they must differ and lie between 1 and `LORDS`. The ally
 * has no `act` here, because `playTogether` moves him along with the other five.
 */
const KINDS: readonly Kind[] = [
  { ...CALM, id: 1, name: 'looks on, ten minutes after the founding', city: 'young' },
  { ...CALM, id: 2, name: 'looks on, grown city', city: 'grown' },
  { ...CALM, id: 3, name: 'looks on, two cities' },
  { ...BUSY, id: 4, name: 'two cities, an order every 15 s', every: 15_000, act: tax },
  { ...BUSY, id: BUSIEST, name: 'two cities, an order every 4 s', every: 4000, act: tax },
  { ...BUSY, id: ALLIED[0], name: `two cities, one of ${ALLIED.length} allies who chat and raid` },
  { ...BUSY, id: 7, name: 'visits the one who orders every 4 s', visits: BUSIEST },
  {
    ...CALM,
    id: 8,
    name: `looks at the map of ${LORDS} lords`,
    every: 20_000,
    act: (one) => ask(one, 'fetchWorld'),
  },
  { ...CALM, id: 9, name: 'page hidden', once: true, every: 1000, act: ({ net }) => hide(net) },
];

/** One of them says something, one sends a party to a city that sleeps. */
function playTogether(allies: readonly Player[]): NodeJS.Timeout[] {
  // The allies take turns: with six of them each one speaks every 30 s and raids every 36 s.
  const turnOf = (turn: number): Player | undefined => allies[turn % allies.length];
  return [
    every(CHAT_MS, (turn) => turnOf(turn)?.net.chat('a', `We meet at the ford, party ${turn}.`)),
    every(RAID_MS, (turn) => {
      // The target counts down from 99 to 50 and then starts over, so turn 0 aims at 99, turn 7 at
      // 92 and turn 50 at 99 again.
      const one = turnOf(turn);
      return one && raid(one, LORDS - 1 - (turn % (LORDS / 2)));
    }),
  ];
}

/** Everybody's shield is down. */
function settle(): ReturnType<typeof settleLords> {
  setEffects(false);
  // Effects are off while thousands of ticks are played in advance, and on again before anybody
  // connects.
  const cities = { young: youngCity(), grown: grownCity(40, 3), pair: grownPair() };
  setEffects(true);
  const packed = (city: City): Buffer => gzipSync(JSON.stringify({ ...city, sync: { ev: 0, ep: 1 } }));
  return settleLords(JSON.stringify({ ...cities.grown, sync: { ev: 0, ep: 1 } }), LORDS, (db: Database) => {
    bringTogether(db, LORDS);
    const lords = openLords(db);
    for (let id = 1; id <= LORDS; id++) lords.change(id, { shield: 0 });
    db.prepare('UPDATE cities SET card = ?').run(JSON.stringify(CARD));
    // These lords get a city of their kind in place of the one that the store was settled with.
    // Account 10 is in both lists and gets the pair either way.
    const put = db.prepare('UPDATE cities SET state = ? WHERE account = ?');
    for (const { id, city } of KINDS) put.run(packed(cities[city]), id);
    for (const id of ALLIED) put.run(packed(cities.pair), id);
  });
}

/**
 * `server.base` is shared by all sessions of this process and has to point to this player's own
 * meter when he connects. Players must therefore enter one after the other, or traffic could land
 * on another's meter.
 */
async function enter(url: string, id: number, visits: number | null = null): Promise<Player> {
  const meter = await openMeter(url);
  server.base = meter.url;
  const { net } = await connect(tokenOf(id), visits);
  return { id, meter, net };
}

export async function* bench(): AsyncIterable<Row> {
  useSockets();
  const { folder, own } = settle();
  const game = await startOwnServer({ VANDRITH_DATA: own });
  const players = new Map<number, Player>();
  // Runs before the first player enters, so that those already in are kept going while the others
  // connect.
  const clocks = [
    every(FRAME_MS, () => {
      for (const { net } of players.values()) if (!net.asleep) net.update();
    }),
  ];
  try {
    for (const id of ALLIED) players.set(id, await enter(game.url, id));
    // Account 10 came in with the allies and is not connected a second time.
    for (const { id, visits } of KINDS) if (!players.has(id)) players.set(id, await enter(game.url, id, visits));
    clocks.push(...playTogether(ALLIED.flatMap((id) => players.get(id) ?? [])));
    await wait(ARRIVING_MS);
    // The meters go on counting, so their figures are copied here; a mere reference would make
    // every difference zero.
    const before = new Map([...players].map(([id, { meter }]) => [id, { ...meter }]));
    for (const { id, every: pause, act } of KINDS) {
      const player = players.get(id);
      // Started only after the copy, so that all of these orders fall into the measured time.
      if (player && pause && act) clocks.push(every(pause, (turn) => act(player, turn)));
    }
    await wait(SECONDS * 1000);
    for (const { id, name, goal, once } of KINDS) {
      const [now, then] = [players.get(id)?.meter, before.get(id)];
      if (!now || !then) continue;
      // With 220 s the factor is about 16.4: 0.3 MB measured becomes 4.9 MB an hour. A kind with
      // `once` keeps its 0.3 MB.
      const megabytes = (bytes: number): number => (bytes * (once ? 1 : HOUR_S / SECONDS)) / 1e6;
      const [up, down] = [megabytes(now.up - then.up), megabytes(now.down - then.down)];
      yield { name, value: up + down, unit: 'MB', goal };
      yield { name: '  of it up', value: up, unit: 'MB' };
    }
  } finally {
    // The timers end first, so that none of them works on a closed session. The folder goes last,
    // once the server has stopped.
    for (const clock of clocks) clearInterval(clock);
    for (const { net, meter } of players.values()) {
      net.close();
      meter.close();
    }
    await game.stop();
    rmSync(folder, { recursive: true, force: true });
  }
}
