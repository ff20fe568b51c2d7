/*
 * Turns one moment of a keep's war into flat lists of tokens, walks and ships. A Planner is made
 * for one layout and filled by one call: fromState when the squads are known, fromCounts when
 * there are only numbers. Both place defenders first, then the fights running elsewhere, and the
 * attackers' squads last. A walking token holds only an index into the walks and its offset from
 * the head, so the caller has to run onWalk on it for each moment shown. The zone in hide gets
 * neither defenders nor a fight, and in a scene with squads its line leaves a row free.
 */
import { isleRadius } from '../../core/map/isles';
import { clamp } from '../../core/math';
import type { KeepState } from '../../net/records/keep';
import { gapOf, garrisonLooks, type Look, onGround, plain, queueGap, rides, squadLooks, TOKEN_COLORS } from './looks';
import { type KeepScene, tagColor } from './records';
import type { KeepGate, KeepSpace } from './space';
import { front, type GateSlot, gateSlots, spot, stoneDoor } from './spots';
import { groundY, route } from './walk';

/** Where everybody of a keep's war stands, walks and sails whose fight isn't being shown. */

const ON_GATE = 28;
/**
 * Caps on how many tokens stand for a number, so a big count doesn't flood the list; with 300
 * defenders in a zone, 16 are drawn.
 */
const COUNTED = 16;
const OWN = 8;
const LIVE_SIDE = 12;
/**
 * Share of the way from the isle's middle to its shore beyond which nobody is made to stand; see
 * onIsle.
 */
const RIM = 0.96;
/** The longest way, from the farthest gate to the hall, has so many corners. */
const WAY_POINTS = 16;
/**
 * A ship starts its flight `time` before landing, `away` outward and `aside` sideways from its
 * berth at height `high`, and comes down to height `berth`. `time` is in the unit of the squads'
 * arr.
 */
const SHIP = { away: 170, high: 42, aside: 18, berth: 3.2, time: 60_000 } as const;

/** A fight that runs in another zone. */
export interface LiveFight {
  readonly zone: number;
  /**
   * Which way the attackers came: it indexes the inner gates and the spots around the zone.
   */
  readonly entry: number;
  /** Those who stand, their colours, and how many attackers there were at first. */
  readonly a: number;
  readonly b: number;
  readonly ca: number;
  readonly cb: number;
  readonly a0: number;
  /**
   * Moves the fight to the inner gate of its entry, if there is one, instead of the zone's own
   * spot.
   */
  readonly ig: boolean;
}

export interface LayoutOptions {
  /** The zone whose fight is shown, or -1. */
  readonly hide: number;
  readonly live: readonly LiveFight[];
  entry(zone: number): number;
  /**
   * On the same clock as the squads' t0 and arr, as it is compared with them directly.
   */
  readonly now: number;
}

export interface Token extends Look {
  x: number;
  y: number;
  z: number;
  /** Phase of its hopping, -1 for one that stands still. */
  readonly b: number;
  /** Its walk, how far behind the head it is, and how far aside. */
  readonly m: number;
  readonly back: number;
  readonly lat: number;
  /**
   * The direction it faces on the ground, which onWalk turns along the way.
   */
  fx: number;
  fz: number;
  /** Drawn as a figure; how far the camera is, squared; still aboard; on its way. */
  n: boolean;
  d: number;
  off: boolean;
  mv: boolean;
}

export interface Walk {
  /**
   * Flat pairs of x and z, so p is twice as long as cum: the points (0, 0), (3, 4), (3, 10) give a
   * cum of 0, 5, 11 and a len of 11.
   */
  readonly p: readonly number[];
  /** Length up to each point. */
  readonly cum: readonly number[];
  readonly len: number;
  readonly t0: number;
  readonly t1: number;
  readonly ship: boolean;
}

/**
 * A flight from a to b between t0 and t1. The planner sets cx, cy and cz to the start; whoever
 * draws the ship moves them on. q is the squad's id.
 */
export interface Ship {
  readonly a: readonly [x: number, y: number, z: number];
  readonly b: readonly [x: number, y: number, z: number];
  readonly t0: number;
  readonly t1: number;
  readonly c: number;
  readonly yaw: number;
  readonly ph: number;
  readonly q: number;
  cx: number;
  cy: number;
  cz: number;
}

interface Plan {
  readonly list: Token[];
  readonly walks: Walk[];
  readonly ships: Ship[];
}

interface Place {
  readonly x: number;
  readonly z: number;
  readonly nx: number;
  readonly nz: number;
  readonly y?: number;
}

/**
 * What a token has when it doesn't walk. With m at -1 the lookup in walks finds nothing, and that
 * is how callers know to leave its position alone.
 */
const STILL = { b: -1, m: -1, back: 0, lat: 0, n: false, d: 0, off: false, mv: false } as const;

/**
 * Slots are worked out once per gate object and kept as long as that object lives. A new gate
 * object gets its own, and the weak keys let old gates go.
 */
const known = new WeakMap<KeepGate, readonly GateSlot[]>();
function slotsOf(world: KeepSpace, gate: KeepGate): readonly GateSlot[] {
  let slots = known.get(gate);
  if (!slots) {
    slots = gateSlots(world, gate).slice(0, ON_GATE);
    known.set(gate, slots);
  }
  return slots;
}

/** Lays out one scene; everything below adds to the same plan. */
export class Planner implements Plan {
  readonly list: Token[] = [];
  readonly walks: Walk[] = [];
  readonly ships: Ship[] = [];

  constructor(
    readonly world: KeepSpace,
    private readonly scene: KeepScene,
    private readonly opts: LayoutOptions,
  ) {}

  private get ownerColor(): number {
    return this.scene.owner?.color ?? TOKEN_COLORS.guards;
  }

  /**
   * A missing or unknown index falls back to the first gate, so the world needs at least one.
   */
  private gate(index: number | undefined): KeepGate {
    const { gates } = this.world;
    return gates[index ?? 0] ?? (gates[0] as KeepGate);
  }

  private onIsle(x: number, z: number): [x: number, z: number] {
    const { f, a } = this.world.frac(x, z);
    // A point too far out keeps its angle and is pulled in to the rim.
    return f <= RIM ? [x, z] : this.world.ring(RIM, a);
  }

  // Standing

  /** Rows that grow outward (1) or inward (-1) from a place; by default everybody looks to where the rows begin. */
  put(at: Place, looks: readonly Look[], rowDir: 1 | -1, bob = false, face: 1 | -1 = rowDir === 1 ? -1 : 1): void {
    // Riders stand three in a row, others four.
    const columns = rides(looks) ? 3 : 4;
    const gap = gapOf(looks);
    const { x, z, nx, nz, y: y0 = 0 } = at;
    looks.forEach((look, i) => {
      const row = Math.floor(i / columns);
      // A short last row is centred by its own length: of six on foot the second row holds two,
      // half a gap to either side of the middle.
      const inRow = Math.min(columns, looks.length - row * columns);
      const aside = ((i % columns) - (inRow - 1) / 2) * gap;
      const out = row * gap * rowDir;
      // (-nz, nx) is the normal turned by a quarter, so `aside` runs along the row and `out`
      // across the rows.
      const [px, pz] = [x + nx * out - nz * aside, z + nz * out + nx * aside];
      const y = groundY(this.world, px, pz, y0);
      // Bobbing tokens get a phase by index so that they don't hop in step; -1 keeps the rest
      // still.
      this.list.push({ ...STILL, ...look, x: px, y, z: pz, b: bob ? 1.3 * i : -1, fx: nx * face, fz: nz * face });
    });
  }

  /**
   * One look per slot in order; looks beyond the gate's slots, at most 28, are dropped.
   */
  private onSlots(gate: KeepGate, looks: readonly Look[], bob = false): void {
    slotsOf(this.world, gate).forEach(({ x, y, z }, i) => {
      const look = looks[i];
      if (look) this.list.push({ ...STILL, ...look, x, y, z, b: bob ? 1.7 * i : -1, fx: gate.nx, fz: gate.nz });
    });
  }

  /**
   * Against the normal, so a negative distance means in front. The result has no y, even if the
   * place had one.
   */
  private behind({ x, z, nx, nz }: Place, away: number): Place {
    return { x: x - nx * away, z: z - nz * away, nx, nz };
  }

  private atGate(gate: KeepGate, looks: readonly Look[], fog: boolean): void {
    // In fog everybody goes up on the gate's slots. Otherwise those who belong on the ground form
    // rows inside it, looking out.
    const ground = fog ? [] : looks.filter(onGround);
    this.onSlots(gate, fog ? looks : looks.filter((look) => !onGround(look)));
    this.put(this.behind(gate, gate.hd + 3.2), ground, -1, false, 1);
  }

  private defenders(zone: number, looks: readonly Look[], fog: boolean): void {
    const { world, opts } = this;
    const at = world.zones[zone];
    if (!at || looks.length === 0) return;
    if (at.kind === 'gate') {
      this.atGate(this.gate(at.gate), looks, fog);
      return;
    }
    if (at.kind === 'hall') {
      const { x, z, y, nx, nz } = stoneDoor(world);
      this.put({ x: x + 3 * nx, z: z + 3 * nz, y, nx, nz }, looks, 1, false, 1);
      return;
    }
    const count = world.gates.length;
    // Splits the defenders over the ways in, beginning at the entry. Ten looks and four gates give
    // a share of 3, hence 3, 3, 3 and 1; with only three looks the last way stays empty.
    const share = Math.ceil(looks.length / count);
    const entry = opts.entry(zone);
    for (let i = 0; i < count; i++) {
      const g = (entry + i) % count;
      const part = looks.slice(i * share, (i + 1) * share);
      const inner = at.kind === 'in' ? world.inner[g] : undefined;
      // An inner gate is manned only while it has strength left and is shut; otherwise its share
      // stands in rows behind the zone's spot.
      if (inner && world.gateHp(inner) > 0 && !world.isOpen(inner)) this.atGate(inner, part, fog);
      else this.put(this.behind(spot(world, zone, g), 3), part, -1, false, 1);
    }
  }

  // Fights elsewhere

  private lives(): void {
    const { world, opts } = this;
    for (const { zone, entry, a, b, ca, cb, ig } of opts.live) {
      // This zone's fight is shown in full elsewhere, so tokens here would double it.
      if (zone === opts.hide) continue;
      const inner = ig ? world.inner[entry] : undefined;
      const at: Place = inner ? front(inner) : spot(world, zone, entry);
      const { x, z, nx, nz } = at;
      // Attackers stand outside the place with their rows growing outward, and the defenders face
      // them from the gate or from behind the place.
      const ahead = { ...at, x: x + 3.5 * nx, z: z + 3.5 * nz };
      this.put(ahead, plain(Math.min(LIVE_SIDE, a), ca), 1, true);
      const zoneGate = world.zones[zone]?.gate;
      const gate = inner ?? (zoneGate === undefined ? undefined : this.gate(zoneGate));
      const guards = plain(Math.min(LIVE_SIDE, b), cb);
      // Once the gate has fallen the guards fight on the ground. `behind` drops the height, so it
      // is put back there for a place that has one.
      if (gate && world.gateHp(gate) > 0) this.onSlots(gate, guards, true);
      else this.put({ ...this.behind(at, 2.5), ...(at.y !== undefined && { y: at.y }) }, guards, -1, true, 1);
    }
  }

  // Lines before a zone

  /** The zone through which one comes to another. */
  private before(zone: number): number {
    const { zones } = this.world;
    // Gates are left out, though their `next` may name the same zone. With nothing leading there,
    // the first outer zone is taken, and failing that the zone itself.
    const leading = zones.find(({ kind, next }) => kind !== 'gate' && next === zone);
    return (leading ?? zones.find(({ kind }) => kind === 'out'))?.id ?? zone;
  }

  private queueAt(zone: number, entry: number): Place {
    const at = this.world.zones[zone];
    if (!at || at.kind === 'gate') {
      const gate = this.gate(at?.gate);
      return this.behind(gate, -(gate.hd + 16));
    }
    if (at.kind === 'out') return this.behind(spot(this.world, zone, entry), -12);
    // Whoever attacks a deeper zone waits inside the one before it, 7 inward from its spot.
    return this.behind(spot(this.world, this.before(zone), entry), 7);
  }

  /**
   * The n-th squad's place in a line three abreast, filled middle first and then the two sides.
   * Squad 4 stands in row 1, one gap to the side. Rows run outward, except in an outer zone, where
   * they run inward.
   */
  private slotAt(zone: number, entry: number, n: number, gap: number, push: number): Place {
    const { x, z, nx, nz } = this.queueAt(zone, entry);
    const aside = ([0, -1, 1][n % 3] ?? 0) * gap;
    // Before the shown zone the first row stays free, which makes room for the fight.
    const row = Math.floor(n / 3) + (zone === this.opts.hide ? 1 : 0);
    // With a gap of 5 and a push of 4, row 1 of an outer zone lies at -5 - 4 = -9, so 9 inward of
    // the line's start.
    const out = row * gap * (this.world.zones[zone]?.kind === 'out' ? -1 : 1) - push;
    const [px, pz] = this.onIsle(x + nx * out - nz * aside, z + nz * out + nx * aside);
    return { x: px, z: pz, nx, nz };
  }

  private campAt(gate: KeepGate): Place {
    const { x, z, nx, nz, hd } = gate;
    // To one side of the gate's axis, so a camp doesn't stand on the way of the lines.
    const [px, pz] = this.onIsle(x + nx * (hd + 26) - nz * 10, z + nz * (hd + 26) + nx * 10);
    return { x: px, z: pz, nx, nz };
  }

  // A scene with squads

  fromState(ks: KeepState): void {
    const { world, opts } = this;
    for (const { id } of world.zones) {
      const zone = ks.zones[id];
      if (!zone || id === opts.hide || zone.w) continue;
      this.defenders(id, garrisonLooks(zone, this.ownerColor), zone.fog === 1);
    }
    this.lives();
    this.squads(ks);
  }

  private squads(ks: KeepState): void {
    const { zones } = this.world;
    const colour = (al: number): number => (ks.als[al] ? tagColor(ks.als[al].tag) : TOKEN_COLORS.foe);
    // Fighting squads are drawn with their fight and those at home not at all. The order decides
    // who gets which slot and berth, and the id settles equal times so that places don't change
    // between layouts.
    const all = ks.squads
      .filter(({ st, n, zone }) => st !== 'fight' && st !== 'home' && n > 0 && zones[zone])
      .sort((a, b) => a.t0 - b.t0 || a.id - b.id)
      .map((squad) => {
        const looks = squadLooks(squad, ks.my.includes(squad.id) ? TOKEN_COLORS.mine : colour(squad.al));
        // A queued squad counts in the line of the zone it attacks, others in that of their gate.
        return { squad, looks, line: squad.st === 'q' ? squad.zone : squad.gate };
      });
    // Gaps and pushes have to be known for the whole line before the first slot is given out,
    // hence two passes. One line uses the widest gap of its squads, so a squad of riders doesn't
    // overlap its neighbours.
    const gaps = new Map<number, number>();
    const pushes = new Map<number, number>();
    for (const { looks, line } of all) {
      gaps.set(line, Math.max(gaps.get(line) ?? 0, queueGap(looks)));
      // A squad's own rows grow outward while an outer zone's line runs inward, so a deep squad of
      // riders would reach too far out. Eight riders make three rows, which moves the line in by
      // two of their gaps.
      if (zones[line]?.kind !== 'out' || !rides(looks)) continue;
      pushes.set(line, Math.max(pushes.get(line) ?? 0, (Math.ceil(looks.length / 3) - 1) * gapOf(looks)));
    }
    const taken = new Map<number, number>();
    const berths = new Map<number, number>();
    // Hands out 0, 1, 2 and so on for each key.
    const next = (counts: Map<number, number>, key: number): number => {
      const n = counts.get(key) ?? 0;
      counts.set(key, n + 1);
      return n;
    };
    for (const { squad, looks, line } of all) {
      const { gate: gateZone, st, arr } = squad;
      const g = zones[gateZone]?.gate ?? 0;
      const berth = st === 'march' ? next(berths, g) : 0;
      const landing = arr - ks.gw;
      if (st === 'march') this.ship(squad, looks, g, berth, landing);
      // Still at sea: the squad has its ship and berth but takes no slot, so the line ashore has
      // no hole for it.
      if (st === 'march' && this.opts.now < landing) continue;
      const slot = this.slotAt(line, g, next(taken, line), gaps.get(line) ?? 0, pushes.get(line) ?? 0);
      this.squad(squad, looks, g, slot, berth, landing);
    }
  }

  private squad(
    { st, zone, t0, arr, gate }: KeepState['squads'][number],
    looks: readonly Look[],
    g: number,
    slot: Place,
    berth: number,
    landing: number,
  ): void {
    const { now } = this.opts;
    // A queued squad stands once its time has come, or if arr isn't after t0; until then it walks
    // up from the zone before, or from its gate for an outer zone.
    if (st === 'q') {
      if (arr <= t0 || now >= arr) this.put(slot, looks, 1);
      else {
        const from = spot(this.world, this.world.zones[zone]?.kind === 'out' ? gate : this.before(zone), g);
        this.walkers(from, slot, t0, arr, looks);
      }
    } else if (st === 'march') {
      const { x, z, nx, nz } = this.berthAt(g, berth);
      // The walk begins at landing, not at t0, and starts 4 inward from the berth. The last flag
      // keeps those whose turn hasn't come aboard.
      this.walkers({ x: x - 4 * nx, z: z - 4 * nz }, slot, landing, arr, looks, true);
    } else {
      // Any other state camps for the first half of its time and walks for the second: from 0 to
      // 10_000 it sets off at 5_000.
      const middle = (t0 + arr) / 2;
      const camp = this.campAt(this.gate(g));
      if (now < middle) this.put(camp, looks, 1);
      else this.walkers(camp, slot, middle, arr, looks);
    }
  }

  // Ships

  private berthAt(g: number, i: number): Place {
    const { a } = this.gate(g);
    // Three berths side by side, then another three 9 farther out. Berth 4 lies 30 off the shore
    // line and 7 to one side.
    const out = 0.985 * isleRadius(this.world.K, a) + 21 + 9 * Math.floor(i / 3);
    const aside = [0, -7, 7][i % 3] ?? 0;
    const [nx, nz] = [Math.cos(a), Math.sin(a)];
    return { x: nx * out - nz * aside, z: nz * out + nx * aside, nx, nz };
  }

  private ship({ id }: { id: number }, looks: readonly Look[], g: number, i: number, landing: number): void {
    const { x, z, nx, nz } = this.berthAt(g, i);
    const moored = this.opts.now >= landing;
    // Neighbouring ships come in from opposite sides.
    const aside = i % 2 ? -SHIP.aside : SHIP.aside;
    const b = [x, SHIP.berth, z] as const;
    // After landing both ends are the berth, so the flight's sum leaves the ship in place.
    const a = moored ? b : ([x + nx * SHIP.away - nz * aside, SHIP.high, z + nz * SHIP.away + nx * aside] as const);
    // A flying ship looks along its course, a moored one to the isle's middle. Sine and cosine are
    // swapped against the figures' yaw because the hull is long in z.
    const [dx, dz] = moored ? [-x, -z] : [b[0] - a[0], b[2] - a[2]];
    this.ships.push({
      a,
      b,
      t0: landing - SHIP.time,
      t1: landing,
      c: looks[0]?.c ?? TOKEN_COLORS.foe,
      q: id,
      yaw: Math.atan2(dx, dz),
      ph: (2.39 * id) % 6.28,
      cx: a[0],
      cy: a[1],
      cz: a[2],
    });
  }

  // Walking

  private walkers(
    from: { readonly x: number; readonly z: number },
    to: Place,
    t0: number,
    t1: number,
    looks: readonly Look[],
    ship = false,
  ): void {
    const p = wayTo(this.world, from, to);
    const cum = [0];
    for (let i = 2; i < p.length; i += 2) {
      const step = Math.hypot((p[i] ?? 0) - (p[i - 2] ?? 0), (p[i + 1] ?? 0) - (p[i - 1] ?? 0));
      cum.push((cum.at(-1) ?? 0) + step);
    }
    // `push` returns the new length, so one less is the index of this walk.
    const m = this.walks.push({ p, cum, len: cum.at(-1) ?? 0, t0, t1, ship }) - 1;
    const gap = gapOf(looks);
    const paired = rides(looks);
    looks.forEach((look, i) => {
      // Riders go two abreast, others three. On foot, number 7 walks two gaps behind the head and
      // 0.9 of a gap to the side.
      const back = Math.floor(i / (paired ? 2 : 3)) * gap;
      const lat = paired ? (i % 2 ? 0.5 : -0.5) * gap : ([0, -1, 1][i % 3] ?? 0) * 0.9 * gap;
      // Position and facing are placeholders until onWalk has run.
      this.list.push({ ...STILL, ...look, x: from.x, y: 0, z: from.z, m, back, lat, fx: 1, fz: 0 });
    });
  }

  // A scene of counts

  fromCounts(): void {
    const { world, scene, opts } = this;
    for (const { id, n = 0, q = 0, qa, wave } of scene.zones) {
      if (id === opts.hide) continue;
      if (!wave) this.defenders(id, plain(Math.min(COUNTED, n), this.ownerColor), true);
      // The attackers a running fight began with are taken off the line so that they don't appear
      // twice: 20 queued with 8 in the fight leaves 12.
      const fighting = opts.live.find(({ zone }) => zone === id)?.a0 ?? 0;
      const colour = qa ? tagColor(qa) : TOKEN_COLORS.foe;
      this.put(this.queueAt(id, opts.entry(id)), plain(Math.min(COUNTED, q - fighting), colour), 1);
    }
    this.lives();
    for (const { id, zone, st, n } of scene.mine) {
      if (st === 'fight' || st === 'home') continue;
      const looks = plain(Math.min(OWN, n), TOKEN_COLORS.mine, id);
      const gate = this.gate(world.zones[zone]?.gate ?? opts.entry(zone));
      if (st === 'q') {
        const { x, z, nx, nz } = this.queueAt(zone, opts.entry(zone));
        // The player's own squad stands 8 beside the line, where it can be told from the rest.
        this.put({ x: x - 8 * nz, z: z + 8 * nx, nx, nz }, looks, 1);
      } else if (st === 'camp') this.put(this.campAt(gate), looks, 1);
      else {
        const [x, z] = world.ring(0.95, gate.a);
        this.put({ x, z, nx: gate.nx, nz: gate.nz }, looks, -1);
      }
    }
  }
}

/**
 * Asks for one corner after another until the goal is reached. The way always has at least two
 * points, which onWalk counts on.
 */
function wayTo(
  world: KeepSpace,
  from: { readonly x: number; readonly z: number },
  to: { readonly x: number; readonly z: number },
): number[] {
  const way = [from.x, from.z];
  let { x, z } = from;
  for (let i = 0; i < WAY_POINTS; i++) {
    const [nx, nz] = route(world, x, z, to.x, to.z, groundY(world, x, z, 0));
    // No progress means arrived or stuck; the way then ends with a straight line to the goal, as
    // it does when the corners run out.
    if (Math.hypot(nx - x, nz - z) < 0.05) break;
    way.push(nx, nz);
    [x, z] = [nx, nz];
    if (Math.hypot(to.x - x, to.z - z) < 0.05) return way;
  }
  way.push(to.x, to.z);
  return way;
}

/** Moves a token to where its walk has brought it. */
export function onWalk(world: KeepSpace, token: Token, { p, cum, len, t0, t1, ship }: Walk, now: number): void {
  // A walk without a duration counts as finished, which also avoids dividing by zero.
  const share = t1 > t0 ? clamp((now - t0) / (t1 - t0), 0, 1) : 1;
  // The head covers the way at an even pace and the rest trail by `back`, even at the end: with a
  // len of 40, a token 6 behind stops at 34.
  const at = share * len - token.back;
  token.off = ship && at < 0;
  token.mv = share > 0 && share < 1;
  // On foot a negative distance stretches the first leg backwards, so the column forms up behind
  // the start. From a ship it is held at 0, as there is only water behind.
  const d = ship ? Math.max(0, at) : at;
  let i = 0;
  // Stops at the last leg at the latest. With a cum of 0, 10, 25 and d at 12 it picks leg 1, 2
  // along it.
  while (i < cum.length - 2 && d > (cum[i + 1] ?? 0)) i++;
  const [x0 = 0, z0 = 0, x1 = x0, z1 = z0] = p.slice(2 * i, 2 * i + 4);
  const length = Math.hypot(x1 - x0, z1 - z0) || 1;
  const [fx, fz] = [(x1 - x0) / length, (z1 - z0) / length];
  const along = d - (cum[i] ?? 0);
  token.x = x0 + fx * along + fz * token.lat;
  token.z = z0 + fz * along - fx * token.lat;
  // The previous height goes in as the starting one, so the result can depend on the calls before.
  token.y = groundY(world, token.x, token.z, token.y);
  // A leg without length has no direction; the old facing stays.
  if (fx || fz) [token.fx, token.fz] = [fx, fz];
}
