import { dayKey } from '../../../src/core/calendar';
import { clamp, rounded, sum } from '../../../src/core/math';
import { MINUTE_MS } from '../../../src/core/spans';
import type { Fighter } from '../../../src/core/types/battle';
import { fieldPower } from '../../../src/game/battles/resolve';
import { guardSign } from '../../../src/game/online/foes';
import { CARAVAN_MINUTES, CARAVANS_MAX, marchSeconds } from '../../../src/game/online/war';
import { CARAVAN_ROB_SHARE, type SentItems } from '../../../src/game/town/newage';
import type { WarCaravan } from '../../../src/net/records/war';
import type { CaravanEntry } from '../../../src/net/records/world';
import type { DoneOr } from '../../../src/net/refusals';
import type { Database } from '../../database';
import { attempt, every } from '../faults';
import type { Gifts } from '../gifts';
import { asOf, moment } from '../moment';
import type { Play } from '../play';
import { sharer } from '../war/shares';
import type { War } from '../war/war';
import type { World } from '../world';
import { type Caravan, type CaravanStore, openCaravanStore } from './caravanstore';
import type { Ties } from './ties';

/** Presents from the New Realm travel over the map, where others may lie in wait for them. */

const GUARDS = 3;
const TICK_MS = 1000;

interface Meeting {
  readonly x: number;
  readonly y: number;
  readonly at: number;
}

export interface Caravans {
  /** Why no caravan can go from one to the other. */
  refusal(sender: number, receiver: number): DoneOr<'friends'>;
  /** Milliseconds from one lord's city to another's; nothing without a road. */
  roadMs(sender: number, receiver: number): number;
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
  /** Says how many heroes ride along and how strong those are, and how many are on their way. */
  readonly riders: ((id: number) => { readonly here: number; readonly power: number; readonly coming: number })[];
  /** Called with each look at who has arrived: whoever meets a caravan on its road does so before that. */
  readonly onRoad: ((now: number) => void)[];
  close(): void;
}

interface CaravanDesk {
  readonly play: Play;
  readonly world: World;
  readonly war: Pick<War, 'report' | 'shielded' | 'caravans' | 'tellLord'>;
  readonly gifts: Gifts;
  readonly ties: Ties;
  readonly caravans: CaravanStore;
  readonly onArrival: Caravans['onArrival'];
  readonly riders: Caravans['riders'];
}

const nameOf = ({ play }: CaravanDesk, id: number): string => play.accounts.byId(id)?.name ?? '?';
const realmOf = ({ play }: CaravanDesk, id: number): 0 | 1 => (play.towns.card(id)?.realm ? 1 : 0);

// The way

/** A caravan takes so many times as long as riders: whoever sees one on the road has time to catch it, or to ride with it. */
const LADEN = 2;

function wayMinutes([fx, fy, tx, ty]: Caravan['road'], times: number): number {
  const { least, most } = CARAVAN_MINUTES;
  return clamp((times * marchSeconds(Math.hypot(tx - fx, ty - fy))) / 60, least, most);
}

function roadMs({ world }: CaravanDesk, sender: number, receiver: number): number {
  const [from, to] = [world.site(sender), world.site(receiver)];
  return from && to ? Math.round(wayMinutes([from.x, from.y, to.x, to.y], LADEN) * MINUTE_MS) : 0;
}

function depart(desk: CaravanDesk, id: number, sender: number, receiver: number, load: SentItems): boolean {
  const { world, war, caravans } = desk;
  const [from, to] = [world.site(sender), world.site(receiver)];
  if (!from || !to) return false;
  const now = Date.now();
  const road = [from.x, from.y, to.x, to.y] as const;
  caravans.add({ id, sender, receiver, ...load, depart: now, arrive: now + roadMs(desk, sender, receiver), road });
  war.tellLord(sender, receiver);
  return true;
}

function placeAt({ road: [fx, fy, tx, ty], depart: from, arrive: to }: Caravan, at: number): { x: number; y: number } {
  const way = clamp((at - from) / (to - from), 0, 1);
  return { x: fx + (tx - fx) * way, y: fy + (ty - fy) * way };
}

function meeting(caravan: Caravan | null, now: number, roadMs: (to: { x: number; y: number }) => number) {
  if (!caravan) return null;
  for (let at = now; at < caravan.arrive; at += MINUTE_MS / 2) {
    const place = placeAt(caravan, at);
    if (now + roadMs(place) <= at) return { ...place, at };
  }
  return null;
}

/** Both lords hear of it. With the first of a day between them their fame grows, by the way that it has come. */
function tellArrival(desk: CaravanDesk, caravan: Caravan): void {
  const { play, war, onArrival, caravans } = desk;
  const { sender, receiver, gold, goods, robbed } = caravan;
  const [from, to] = [nameOf(desk, sender), nameOf(desk, receiver)];
  const first = caravans.isFirst(sender, receiver, dayKey(moment()));
  const fame = first ? Math.round((1 + wayMinutes(caravan.road, 1) / 10) * (robbed ? 0.5 : 1)) : 0;
  const brief = { car: 2, won: true, gold };
  const more = { attName: from, defName: to, fame };
  const cv = { from, to, esc: [], gold, goods, safe: !robbed };
  war.report(sender, { ...brief, side: 'att', foe: to }, { ...more, cv });
  war.report(receiver, { ...brief, side: 'def', foe: from }, { ...more, cv: { ...cv, role: 'to' } });
  for (const [account, direction, name] of [
    [sender, 'from', to],
    [receiver, 'to', from],
  ] as const) {
    const load = direction === 'to' && { load: { gold, goods, mats: {} } };
    play.order(account, realmOf(desk, account), '_caravan', { direction, name, fame, robbed, ...load });
    for (const hear of onArrival) hear(account);
  }
}

/** Whoever has left the game, or his New Realm with its age, or wants nothing of the sender any more, gets nothing. */
const isTaken = (desk: CaravanDesk, { sender, receiver }: Caravan): boolean =>
  realmOf(desk, receiver) === 1 && !desk.ties.blocks(receiver, sender);

/** What a lord knows of those that he has sent, and of those that come to him. */
function ownOf(desk: CaravanDesk, account: number): WarCaravan[] {
  return desk.caravans.ofLord(account).flatMap((caravan): WarCaravan[] => {
    const { id, sender, receiver, gold, goods, arrive } = caravan;
    const sent = account === sender;
    const other = desk.play.accounts.byId(sent ? receiver : sender);
    if (!other || !(sent || isTaken(desk, caravan))) return [];
    return [{ id, direction: sent ? 'from' : 'to', name: other.name, load: { gold, goods }, arrive }];
  });
}

function arrive(desk: CaravanDesk, caravan: Caravan): void {
  const { play, gifts, caravans } = desk;
  const { id, sender, receiver, gold, goods } = caravan;
  const load = { coin: gold, goods };
  // Robbers may have left nothing.
  const give: Gifts['give'] = (...gift) => gold + sum(Object.values(goods)) > 0 && gifts.give(...gift);
  play.together(() => {
    caravans.remove(id);
    if (!isTaken(desk, caravan)) {
      if (realmOf(desk, sender)) give(sender, `returned:${id}`, load, { w: 1 });
      return;
    }
    if (!play.accounts.byId(sender)) {
      // Nobody is left to thank for it.
      give(receiver, `lastcaravan:${id}`, load, { w: 1 });
      return;
    }
    give(receiver, `caravan:${id}`, load, { from: nameOf(desk, sender), w: 1 });
    tellArrival(desk, caravan);
  });
}

// Those at the road

/** As strong as one of the sender's better heroes. */
function guardsOf({ play }: CaravanDesk, { sender }: Caravan): Fighter[] {
  const card = play.towns.card(sender);
  if (!card) return [];
  const { body, dps, top } = card;
  const guard = { cls: 'warrior', level: Math.max(1, Math.round(top * 0.8)), hp: body, max: body, atk: dps / 10 };
  return Array.from({ length: GUARDS }, (_, i) => ({ ...guard, name: guardSign(i + 1), cd: 1 }));
}

function rob({ play, caravans }: CaravanDesk, id: number): SentItems | null {
  return play.together(() => {
    const caravan = caravans.find(id);
    if (!caravan || caravan.robbed) return null;
    const goods = Object.entries(caravan.goods);
    const counts = goods.map(([, n]) => n);
    // Whoever has won takes at least one find along.
    const taken = sharer(counts)(Math.ceil(CARAVAN_ROB_SHARE * sum(counts)));
    const gold = Math.floor(CARAVAN_ROB_SHARE * caravan.gold);
    const left = goods.map(([good, n], i) => [good, n - (taken[i] ?? 0)]);
    caravans.lighten(id, { gold: caravan.gold - gold, goods: Object.fromEntries(left) });
    return { gold, goods: Object.fromEntries(goods.flatMap(([good], i) => (taken[i] ? [[good, taken[i]]] : []))) };
  });
}

function entryOf(desk: CaravanDesk, caravan: Caravan): CaravanEntry {
  const { ties, riders, war } = desk;
  const { id, sender, receiver, road, gold, goods, robbed } = caravan;
  const [fx, fy, tx, ty] = road;
  const [fa, ta] = [ties.ally(sender), ties.ally(receiver)];
  const [fromName, toName] = [nameOf(desk, sender), nameOf(desk, receiver)];
  const sum = (which: 'here' | 'power' | 'coming'): number => riders.reduce((n, count) => n + count(id)[which], 0);
  return {
    id,
    from: sender,
    to: receiver,
    fromName,
    toName,
    fx,
    fy,
    tx,
    ty,
    ...(fa && { fa }),
    ...(ta && { ta }),
    // Its sum isn't everybody's business.
    gold: rounded(gold),
    goods: Object.values(goods).reduce((all, n) => all + n, 0),
    pw: fieldPower(guardsOf(desk, caravan)) + sum('power'),
    guard: GUARDS,
    esc: sum('here'),
    escOut: sum('coming'),
    depart: caravan.depart,
    arrive: caravan.arrive,
    ...(robbed && { robbed }),
    ...((war.shielded(sender) || war.shielded(receiver)) && { safe: true }),
  };
}

export function openCaravans(db: Database, needs: Omit<CaravanDesk, 'caravans' | 'onArrival' | 'riders'>): Caravans {
  const caravans = openCaravanStore(db);
  const desk: CaravanDesk = { ...needs, caravans, onArrival: [], riders: [] };
  const { world, war, onArrival, riders } = desk;
  const onRoad: Caravans['onRoad'] = [];
  const clock = every(TICK_MS, 'The caravans', () => {
    const now = Date.now();
    for (const meet of onRoad) attempt('Those at the road', () => meet(now));
    for (const caravan of caravans.due(now))
      attempt(`The caravan ${caravan.id}`, () => asOf(caravan.arrive, () => arrive(desk, caravan)));
  });
  war.caravans.push((account) => ownOf(desk, account));
  world.layers.push(() => ({ caravans: caravans.all().map((caravan) => entryOf(desk, caravan)) }));

  return {
    refusal(sender, receiver) {
      if (caravans.onRoad(sender) >= CARAVANS_MAX) return 'carmax';
      return world.site(sender) && world.site(receiver) ? '' : 'bad';
    },
    roadMs: (...lords) => roadMs(desk, ...lords),
    depart: (...load) => depart(desk, ...load),
    find: caravans.find,
    meeting: (id, ...party) => meeting(caravans.find(id), ...party),
    guards: (caravan) => guardsOf(desk, caravan),
    rob: (id) => rob(desk, id),
    riders,
    onRoad,
    onArrival,
    close: () => clearInterval(clock),
  };
}
