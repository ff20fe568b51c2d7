import { clamp } from '../../../src/core/math';
import { MINUTE_MS } from '../../../src/core/spans';
import type { Fighter } from '../../../src/core/types/battle';
import { marchSeconds } from '../../../src/game/online/war';
import { CARAVAN_ROB_SHARE, type SentItems } from '../../../src/game/town/newage';
import type { CaravanEntry } from '../../../src/net/records/world';
import type { Database } from '../../database';
import { every } from '../faults';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import type { World } from '../world';
import type { Ties } from './ties';

/** Presents from the New Realm travel over the map, where others may lie in wait for them. */

const SCHEMA = `
  CREATE TABLE IF NOT EXISTS caravans (
    /* That of the present. */
    id INTEGER PRIMARY KEY,
    sender INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
    receiver INTEGER NOT NULL,
    gold INTEGER NOT NULL,
    goods TEXT NOT NULL,
    depart INTEGER NOT NULL,
    arrive INTEGER NOT NULL,
    /* From where to where: [x, y, x, y]. */
    road TEXT NOT NULL,
    robbed INTEGER NOT NULL DEFAULT 0
  );
`;
const ROAD = { least: 10 * MINUTE_MS, most: 60 * MINUTE_MS } as const;
/** Of one lord on the road at once. */
const CARAVANS_MAX = 2;
const GUARDS = 3;
const TICK_MS = 1000;

export interface Caravan extends SentItems {
  readonly id: number;
  readonly sender: number;
  readonly receiver: number;
  readonly depart: number;
  readonly arrive: number;
  readonly road: readonly [fromX: number, fromY: number, toX: number, toY: number];
  readonly robbed: boolean;
}

interface Meeting {
  readonly x: number;
  readonly y: number;
  readonly at: number;
}

export interface Caravans {
  /** Why no caravan can go from one to the other. */
  refusal(sender: number, receiver: number): string;
  /** False when there is no road between them any more. */
  depart(id: number, sender: number, receiver: number, load: SentItems): boolean;
  find(id: number): Caravan | null;
  /** Where a party that leaves now meets it first; nothing when it is there before them. */
  meeting(id: number, now: number, roadMs: (to: { x: number; y: number }) => number): Meeting | null;
  /** Its own men, who ride with every caravan. */
  guards(caravan: Caravan): Fighter[];
  /** Takes the robbers' share out of it; nothing when others were there before. */
  rob(id: number): SentItems | null;
  /** Called for the sender and the receiver when a load has arrived. */
  readonly onArrival: ((account: number) => void)[];
  /** Says how many heroes ride along, and how many are on their way. */
  readonly riders: ((id: number) => { readonly here: number; readonly coming: number })[];
  close(): void;
}

interface CaravanRow {
  readonly id: number;
  readonly sender: number;
  readonly receiver: number;
  readonly gold: number;
  readonly goods: string;
  readonly depart: number;
  readonly arrive: number;
  readonly road: string;
  readonly robbed: number;
}

const readRow = ({ goods, road, robbed, ...row }: CaravanRow): Caravan => ({
  ...row,
  goods: JSON.parse(goods) as Record<string, number>,
  road: JSON.parse(road) as Caravan['road'],
  robbed: robbed === 1,
});

function placeAt({ road: [fx, fy, tx, ty], depart, arrive }: Caravan, at: number): { x: number; y: number } {
  const way = clamp((at - depart) / (arrive - depart), 0, 1);
  return { x: fx + (tx - fx) * way, y: fy + (ty - fy) * way };
}

/** What everybody sees of the gold. */
const rounded = (gold: number): number => Number(gold.toPrecision(2));

export function openCaravans(
  db: Database,
  play: Play,
  world: World,
  {
    gifts,
    ties,
    report,
  }: {
    readonly gifts: Gifts;
    readonly ties: Ties;
    /** Writes a battle report for a lord. */
    report(account: number, brief: object, more: object): number;
  },
): Caravans {
  db.exec(SCHEMA);
  const add = db.prepare(
    'INSERT INTO caravans (id, sender, receiver, gold, goods, depart, arrive, road) VALUES (?, ?, ?, ?, ?, ?, ?, ?)',
  );
  const all = db.prepare('SELECT * FROM caravans ORDER BY id');
  const one = db.prepare('SELECT * FROM caravans WHERE id = ?');
  const due = db.prepare('SELECT * FROM caravans WHERE arrive <= ? ORDER BY arrive');
  const onRoad = db.prepare('SELECT count(*) AS n FROM caravans WHERE sender = ?');
  const remove = db.prepare('DELETE FROM caravans WHERE id = ?');
  const lighten = db.prepare('UPDATE caravans SET gold = ?, goods = ?, robbed = 1 WHERE id = ? AND robbed = 0');
  const nameOf = (id: number): string => play.accounts.byId(id)?.name ?? '?';
  const realmOf = (id: number): 0 | 1 => (play.towns.card(id)?.realm ? 1 : 0);
  const find = (id: number): Caravan | null => {
    const row = one.get(id) as CaravanRow | undefined;
    return row ? readRow(row) : null;
  };

  const onArrival: Caravans['onArrival'] = [];

  function arrive(caravan: Caravan): void {
    const { id, sender, receiver, gold, goods, robbed } = caravan;
    const load = { coin: gold, goods };
    const [from, to] = [nameOf(sender), nameOf(receiver)];
    play.together(() => {
      remove.run(id);
      // Whoever has left the game, or wants nothing of the sender any more, gets nothing.
      if (!play.accounts.byId(receiver) || ties.blocks(receiver, sender)) {
        gifts.give(sender, `present:${id}`, load, { w: realmOf(sender) });
        return;
      }
      gifts.give(receiver, `present:${id}`, load, { from, w: realmOf(receiver) });
      const minutes = (caravan.arrive - caravan.depart) / MINUTE_MS;
      const fame = Math.round((1 + minutes / 10) * (robbed ? 0.5 : 1));
      const brief = { car: 2, won: true, gold };
      const cv = { from, to, esc: [], gold, goods, safe: !robbed };
      for (const [account, direction, name] of [
        [sender, 'from', to],
        [receiver, 'to', from],
      ] as const) {
        play.order(account, realmOf(account), '_caravan', { direction, name, fame, robbed });
        for (const hear of onArrival) hear(account);
        report(
          account,
          { ...brief, side: direction === 'from' ? 'att' : 'def', foe: name },
          {
            ...{ attName: from, defName: to, fame },
            cv: { ...cv, ...(direction === 'to' && { role: 'to' }) },
          },
        );
      }
    });
  }

  const clock = every(TICK_MS, 'The caravans', () => {
    for (const row of due.all(Date.now()) as CaravanRow[]) arrive(readRow(row));
  });

  const riders: Caravans['riders'] = [];

  function entryOf(caravan: Caravan): CaravanEntry {
    const { id, sender, receiver, road, gold, goods, robbed } = caravan;
    const [fx, fy, tx, ty] = road;
    const [fa, ta] = [ties.ally(sender), ties.ally(receiver)];
    const sum = (which: 'here' | 'coming'): number => riders.reduce((n, count) => n + count(id)[which], 0);
    return {
      ...{ id, from: sender, to: receiver, fromName: nameOf(sender), toName: nameOf(receiver), fx, fy, tx, ty },
      ...(fa && { fa }),
      ...(ta && { ta }),
      ...{ gold: rounded(gold), goods: Object.values(goods).reduce((sum, n) => sum + n, 0) },
      ...{ guard: GUARDS, esc: sum('here'), escOut: sum('coming'), depart: caravan.depart, arrive: caravan.arrive },
      ...(robbed && { robbed }),
    };
  }
  world.layers.push(() => ({ caravans: (all.all() as CaravanRow[]).map(readRow).map(entryOf) }));

  return {
    refusal(sender, receiver) {
      if ((onRoad.get(sender) as { n: number }).n >= CARAVANS_MAX) return 'carmax';
      return world.site(sender) && world.site(receiver) ? '' : 'bad';
    },
    depart(id, sender, receiver, { gold, goods }) {
      const [from, to] = [world.site(sender), world.site(receiver)];
      if (!from || !to) return false;
      const now = Date.now();
      const ms = clamp(marchSeconds(Math.hypot(to.x - from.x, to.y - from.y)) * 1000, ROAD.least, ROAD.most);
      const road = JSON.stringify([from.x, from.y, to.x, to.y]);
      add.run(id, sender, receiver, gold, JSON.stringify(goods), now, now + Math.round(ms), road);
      return true;
    },
    find,
    meeting(id, now, roadMs) {
      const caravan = find(id);
      if (!caravan) return null;
      for (let at = now; at < caravan.arrive; at += MINUTE_MS / 2) {
        const place = placeAt(caravan, at);
        if (now + roadMs(place) <= at) return { ...place, at };
      }
      return null;
    },
    guards({ sender }) {
      const card = play.towns.card(sender);
      if (!card) return [];
      const { body, dps, top } = card;
      // As strong as one of the sender's better heroes.
      const guard = { cls: 'warrior', level: Math.max(1, Math.round(top * 0.8)), hp: body, max: body, atk: dps / 10 };
      return Array.from({ length: GUARDS }, (_, i) => ({ ...guard, name: `🛡️ ${i + 1}`, cd: 1 }));
    },
    rob: (id) =>
      play.together(() => {
        const caravan = find(id);
        if (!caravan || caravan.robbed) return null;
        const share = (n: number): number => Math.floor(n * CARAVAN_ROB_SHARE);
        const loot = {
          gold: share(caravan.gold),
          goods: Object.fromEntries(
            Object.entries(caravan.goods)
              .map(([good, n]) => [good, share(n)] as const)
              .filter(([, n]) => n > 0),
          ),
        };
        const left = Object.entries(caravan.goods).map(([good, n]) => [good, n - (loot.goods[good] ?? 0)]);
        lighten.run(caravan.gold - loot.gold, JSON.stringify(Object.fromEntries(left)), id);
        return loot;
      }),
    riders,
    onArrival,
    close: () => clearInterval(clock),
  };
}
