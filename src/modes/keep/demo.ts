/*
 * Makes up a complete battle for a keep, in the same form as records from the server. `keepDemo`
 * picks the zones, builds both sides, searches for a gate strength that makes the fight worth
 * watching, and then returns a source. That source keeps its waves fixed, but builds the scene
 * afresh on each request from one shared `DemoWar`. Because fighters come from a hash and the seed
 * is fixed, equal options give the same fighters and the same search.
 */
import { clamp } from '../../core/math';
import { BASE_CLASSES } from '../../core/tables/classes';
import { KEEP_NAME_TAGS, KEEP_ZONES, type KeepId, type KeepZone, type KeepZoneKind } from '../../core/tables/keep';
import type { FieldBattleInput, FieldFighter } from '../../core/types/battle';
import { resolveField } from '../../game/battles/resolve';
import type { Health, KeepState } from '../../net/records/keep';
import { pageClock } from '../../net/serverclock';
import { GATE, type KeepScene, type KeepSceneZone, type KeepSource, type ShownWave, STONE } from './records';
import type { Squad } from './squadcard';

/** A war that nobody fights: shows what it looks like where there is no server to ask. */

interface DemoNames {
  readonly a: string;
  readonly aTag: string;
  readonly b: string;
  readonly bTag: string;
  readonly c: string;
  readonly cTag: string;
  readonly guard: string;
  readonly sq: readonly string[];
}

interface DemoOptions {
  readonly k: KeepId;
  readonly names?: Partial<DemoNames>;
  /** Direction of the gate, and the kind of zone that is fought for: `kapi` is that gate. */
  readonly gate?: number;
  readonly zone?: 'kapi' | Exclude<KeepZoneKind, 'gate'>;
  readonly n?: number;
  readonly guards?: number;
  /** False: the gate holds. */
  readonly brk?: boolean;
  /** Seconds that the battle has lasted, and milliseconds for each of them. */
  readonly t0?: number;
  readonly ms?: number;
  /** Heroes of an alliance defend it, not the Keep Guards. */
  readonly owned?: boolean;
  /** Nothing is being fought. */
  readonly empty?: boolean;
  /** Counts in every zone, and a second wave. */
  readonly tokens?: boolean;
  /** Squads and garrisons with their heroes; some ride mechs. */
  readonly cls?: boolean;
  readonly robot?: boolean;
  readonly innerGate?: boolean;
  readonly mine?: boolean;
  readonly inner?: boolean;
  /** The time that the view shows. */
  vt?(): number;
}

const NAMES: DemoNames = {
  a: 'Demir Kartallar',
  aTag: 'DK',
  b: 'Gök Muhafızları',
  bTag: 'GM',
  c: 'Tunç Ordusu',
  cTag: 'TNC',
  guard: 'Nöbetçi',
  sq: ['Ben', 'Dost', 'Ordu', 'Demir', 'Çelik', 'Yedek'],
};
const HEROES =
  'Arda Bora Ceren Deniz Ece Fırat Gizem Harun Irmak Kaan Lale Mert Nehir Oğuz Pelin Rüzgar Selin Toprak Umay Volkan Yağmur Zeynep'.split(
    ' ',
  );
const CLASSES =
  'warrior tank ranger mage rogue priest berserker pirate wisp cyborg gambler ghost engineer golem shaman bard medic'.split(
    ' ',
  );

/**
 * In seconds of the battle's own timeline, not of the viewer's clock.
 */
const FALLS_BEFORE = 18;
/**
 * `least` and `most` bound the search; `firm` lies above both, for a gate meant to hold. `other`
 * is the health of gates that the first wave does not attack.
 */
const GATE_HP = { least: 20_000, most: 4_000_000, firm: 5_000_000, other: 400_000 } as const;
/**
 * Eighteen halvings narrow the range of 3,980,000 to about 15 points of health.
 */
const SEARCH_STEPS = 18;
const STONE_HP = 900_000;
const OWNER_COLOR = 0xc8402e;

/** The same pair of numbers gives the same share, 0 to 1. */
function share(a: number, b: number): number {
  // `Math.imul` keeps the mixing in 32 bits, and the unsigned shift makes the result positive. The
  // share stays below 1, so multiplied by a list's length and floored it is a valid index.
  let x = Math.imul(a, 668265261) ^ Math.imul(b, 374761393);
  x = Math.imul(x ^ (x >>> 15), 2246822507);
  return ((x ^ (x >>> 13)) >>> 0) / 2 ** 32;
}

// Who fights

function hero(i: number, side: 0 | 1, robot: boolean): FieldFighter {
  // Each trait adds its own number to the side, so that health, class, level and attack vary
  // independently. Health lands between 7000 and 12,000. With `robot`, two of three attackers
  // ride: places 0, 1, 3 and 4 get marks 1, 2, 4 and 5, and place 2 walks.
  const hp = Math.round(7000 + share(i, side + 11) * 5000);
  return {
    name: `${HEROES[(i + 5 * side) % HEROES.length]} ${i + 1}`,
    cls: CLASSES[Math.floor(share(i + 1, side + 7) * CLASSES.length)] ?? 'warrior',
    level: 110 + Math.floor(share(i, side + 3) * 40),
    hp,
    max: hp,
    atk: Math.round((260 + share(i, side + 13) * 220) / 0.6),
    cd: 1,
    ...(robot && side === 0 && i % 3 !== 2 && { mk: 1 + (i % 5) }),
  };
}

/**
 * `st` is left out entirely when it is not given, instead of being present as undefined.
 */
const guard = (name: string, cls: string, level: number, hp: number, atk: number, st?: number): FieldFighter => ({
  name,
  cls,
  level,
  hp,
  max: hp,
  atk,
  cd: 1,
  ...(st !== undefined && { st }),
});
const soldier = (i: number): FieldFighter =>
  guard(KEEP_NAME_TAGS.npc, i % 3 === 2 ? 'ranger' : 'warrior', 95, 26_000, 550);

/** The second at which a gate of that health falls. */
function gateFall(input: FieldBattleInput, health: number): number {
  // Adds up the blows of side 0 against target 0, so the gate must be the first fighter of the
  // defending side. Heals and knockouts are passed over. A gate that survives gives infinity,
  // which fails any comparison with a time limit.
  let left = health;
  for (const { side, b, dmg, heal, ko, t } of resolveField(input).timeline) {
    if (side !== 0 || b !== 0 || heal || ko) continue;
    left -= dmg;
    if (left <= 0) return t;
  }
  return Number.POSITIVE_INFINITY;
}

/** As strong as a gate can be that still falls while somebody watches. */
function* findGateHp(inputFor: (hp: number) => FieldBattleInput): Generator<void, number> {
  // Halves the range, on the understanding that more health means a later fall. The first try is
  // 2,010,000; if that gate falls in time the next is 3,005,000, otherwise 1,015,000. If no try
  // falls in time, the least health is returned.
  let [low, high]: [number, number] = [GATE_HP.least, GATE_HP.most];
  let found: number = GATE_HP.least;
  for (let i = 0; i < SEARCH_STEPS; i++) {
    // Each try resolves a whole battle, so the caller gets a chance to pause before it.
    yield;
    const middle = Math.round((low + high) / 2);
    if (gateFall(inputFor(middle), middle) < FALLS_BEFORE) found = low = middle;
    else high = middle;
  }
  return found;
}

// The war

interface DemoWar {
  /**
   * Settled once per demo. Zones are compared by identity later on, so these must stay the very
   * objects of the table, not copies.
   */
  readonly o: DemoOptions;
  readonly names: DemoNames;
  readonly zones: readonly KeepZone[];
  readonly gates: readonly KeepZone[];
  /** What the first wave fights for, and the gate that has fallen before. */
  readonly at: KeepZone;
  readonly broken: KeepZone | undefined;
  /** The second wave's gate. */
  readonly other: KeepZone | undefined;
  readonly dir: number;
  readonly inner: boolean;
  readonly gateHp: number;
  readonly born: number;
}

/**
 * Missing gives the usual value, not a number gives 0, and both are then held within 0 and `most`:
 * 2.9 becomes 2, and 7 with a most of 3 becomes 3.
 */
function wholeNumber(value: number | undefined, usual: number, most: number): number {
  return clamp(value === undefined ? usual : Math.trunc(value) || 0, 0, most);
}

interface Demo {
  readonly src: KeepSource;
  readonly gateHp: number;
  readonly ms: number;
}

/** Its battle is fought out many times until the gate is right, so it is made in steps. */
export function* keepDemo(o: DemoOptions): Generator<void, Demo> {
  const names = { ...NAMES, ...o.names };
  const zones = KEEP_ZONES[o.k] ?? [];
  const gates = zones.filter(({ kind }) => kind === 'gate');
  const dir = wholeNumber(o.gate, 3, gates.length - 1);
  const own = gates[dir] as KeepZone;
  // A gate has the kind `gate`, never `kapi`, so `kapi` finds nothing and falls through to the
  // chosen gate, as does a kind that this keep lacks.
  const at = zones.find(({ kind }) => kind === o.zone) ?? own;
  // An inner gate needs all three: the option, keep 0, and a fight for the `in` zone.
  const inner = Boolean(o.innerGate) && o.k === 0 && at.kind === 'in';
  const next = gates[(at.id + 1) % gates.length];
  // When the fight is at the inner gate, the gate in the chosen direction has already fallen.
  // Otherwise it is the one after the fought zone, wrapping round: with four gates, id 3 leads to
  // gate 0.
  const broken = inner ? own : next;
  // Skips the fought gate and its neighbour, so the second wave gets a gate of its own.
  const other = o.tokens ? gates.find((gate) => gate !== at && gate !== next) : undefined;
  const gated = at.kind === 'gate' || inner;
  const { owned = false, robot = false, ms: pace = 1500 } = o;
  // Here 0 or a value that is no number means the usual 32, since an attack needs somebody; the
  // guards below may well be 0.
  const attackers = Array.from({ length: clamp(Math.trunc(o.n ?? 32) || 32, 1, 50) }, (_, i) => hero(i, 0, robot));
  const guards = Array.from({ length: wholeNumber(o.guards, 10, 50) }, (_, i) => ({
    ...(owned ? hero(i, 1, false) : soldier(i)),
    ...(gated && { bh: 1 }),
  }));
  // Between tries nothing but the gate's health changes, so the strength found holds for the
  // battle that is shown. The gate comes first among the defenders because `gateFall` looks at
  // target 0.
  const inputFor = (hp: number): FieldBattleInput => ({
    v: 4,
    seed: 12_345 + 7 * o.k + at.id,
    maxT: 45,
    a: { f: attackers, tac: 'charge', focus: gated ? 'stone' : 'weak', name: names.a, tag: names.aTag },
    b: {
      f: [
        ...(gated ? [guard(KEEP_NAME_TAGS.gate, 'tank', 1, hp, 0, GATE)] : []),
        ...(at.kind === 'hall' ? [guard(KEEP_NAME_TAGS.stone, 'tank', 1, 600_000, 0, STONE)] : []),
        ...guards,
        ...(at.kind === 'hall'
          ? Array.from({ length: 6 }, () => guard(KEEP_NAME_TAGS.warden, 'tank', 100, 30_000, 700))
          : []),
      ],
      tac: 'wall',
      focus: 'weak',
      ...(owned ? { name: names.b, tag: names.bTag } : { name: KEEP_NAME_TAGS.side }),
    },
  });
  // Three cases: no gate, where the number is a mere filler; a gate that must hold; and one whose
  // strength is searched for, with the yields passed on to the caller.
  const gateHp = !gated ? 1 : o.brk === false ? GATE_HP.firm : yield* findGateHp(inputFor);
  // Read after the search, which may have been spread over a long time; otherwise the battle would
  // be partly over when first seen.
  const born = pageClock();
  const ms = Math.max(100, pace);
  // With `t0` 12 and 1500 milliseconds a second, the battle began 18 seconds ago.
  const start = born - Math.max(0, o.t0 ?? 0) * ms;
  const first: ShownWave = {
    id: 1,
    keep: o.k,
    zone: at.id,
    entry: at.gate ?? dir,
    at: start,
    ms,
    input: inputFor(gateHp),
  };
  // The same battle at another gate, four of its seconds ahead, so the two do not move in step.
  const second = other && { ...first, id: 2, zone: other.id, entry: other.gate ?? 0, at: start - 4 * ms };
  const war: DemoWar = { o, names, zones, gates, at, broken, other, dir, inner, gateHp, born };
  return {
    src: { scene: () => demoScene(war), wave: (id) => (id === 1 ? first : id === 2 ? (second ?? null) : null) },
    gateHp,
    ms,
  };
}

function demoZone({ o, names, at, broken, other, dir, inner, gateHp }: DemoWar, zone: KeepZone): KeepSceneZone {
  const { id, kind } = zone;
  const whole: Health = [GATE_HP.other, GATE_HP.other];
  const fought: Health = [gateHp, gateHp];
  // 1 is the main wave, 2 the second, and 0 leaves the field out. `empty` removes the first alone.
  const wave = zone === at && !o.empty ? 1 : zone === other ? 2 : 0;
  // Gates have 6 waiting plus 2 per id, so gate 2 has 10; the second wave's gate has none.
  const waiting = kind === 'gate' && zone !== other ? 6 + 2 * id : kind === 'out' ? 5 : 0;
  return {
    id,
    ...(kind === 'gate' && { gate: zone === at ? fought : zone === broken ? [0, GATE_HP.other] : whole }),
    ...(inner && kind === 'in' && { ig: [0, 1, 2, 3].map((g) => (g === dir ? fought : whole)) }),
    ...(wave && { wave }),
    ...(o.tokens && { n: 4 + ((5 * id) % 11), q: waiting, qa: names.cTag }),
  };
}

/**
 * Reads the shared war and changes nothing, so it can be called as often as the view likes.
 */
function demoScene(war: DemoWar): KeepScene {
  const { o, names, zones, gates, at, other, born } = war;
  const hall = at.kind === 'hall';
  const squads = o.tokens && o.mine !== false;
  // The waiting squad stands at a gate that the second wave is not attacking.
  const queued = gates.find((gate) => gate !== other) ?? at;
  return {
    k: o.k,
    owner: o.owned ? { name: names.b, tag: names.bTag, color: OWNER_COLOR } : null,
    stone: [hall ? 600_000 : STONE_HP, STONE_HP],
    zones: zones.map((zone) => demoZone(war, zone)),
    war: { state: 'war', from: born - 600_000, to: born + 3_000_000 },
    mine: squads
      ? [
          { id: 1, zone: queued.id, st: 'q', n: 5, at: 0 },
          { id: 2, zone: at.id, st: 'camp', n: 4, at: 0 },
        ]
      : [],
    ...(o.inner !== undefined && { inner: o.inner }),
    ...(o.cls && { ks: demoState(war) }),
  };
}

// Squads and garrisons

const baseClass = (n: number): string => BASE_CLASSES[n % BASE_CLASSES.length]?.id ?? 'warrior';

/**
 * The richer record behind the scene, with garrisons and squads. Its zones name a wave where there
 * is fighting, and list a garrison elsewhere.
 */
function demoState(war: DemoWar): KeepState {
  const { o, names, zones, at, other, born } = war;
  const now = pageClock();
  return {
    v: 1,
    now,
    k: o.k,
    gw: 20_000,
    owner: 0,
    stone: [STONE_HP, STONE_HP, 0],
    waves: [],
    log: [],
    war: { state: 'war', from: born - 600_000, to: born + 3_000_000 },
    als: [
      { id: 1, tag: names.bTag, name: names.b },
      { id: 2, tag: names.cTag, name: names.c },
    ],
    pn: [names.guard],
    zones: zones.map((zone) => {
      if (zone === at) return o.empty ? {} : { w: 1 };
      return zone === other ? { w: 2 } : { d: garrison(zone) };
    }),
    squads: demoSquads(war, o.vt?.() ?? now),
    my: o.mine === false ? [] : [1],
  };
}

/**
 * Twelve at a gate, without wardens; nine elsewhere, of whom the first two in the hall, or the
 * first one in other zones, carry the final 1 that marks a warden.
 */
function garrison({ id, kind }: KeepZone): NonNullable<KeepState['zones'][number]['d']> {
  const wardens = kind === 'gate' ? 0 : kind === 'hall' ? 2 : 1;
  return Array.from({ length: kind === 'gate' ? 12 : 9 }, (_, i) => [
    ...([baseClass(5 * id + i), 100, 100, 0] as const),
    i < wardens ? 1 : 0,
  ]);
}

function demoSquads({ o, names, zones, gates, at, broken, dir, inner, born }: DemoWar, vt: number): Squad[] {
  // Two gates away from the fighting where the keep has them; the fallbacks reuse a gate, so a
  // keep with few gates still gets its squads.
  const p = gates.find((gate) => gate !== at) ?? at;
  const q = gates.find((gate) => gate !== at && gate !== p) ?? p;
  const r = (inner ? gates[dir] : broken) ?? p;
  const out = zones.find(({ kind }) => kind === 'out') ?? p;
  // Times are given in seconds from the demo's birth, negative for the past, and turned into
  // milliseconds here. Without `heroes`, a squad shows its number alone.
  const squad = (
    id: number,
    gate: KeepZone,
    st: Squad['st'],
    from: number,
    to: number,
    n: number,
    heroes?: readonly [name: number, first: number, step: number, hp: number, marks: readonly number[]],
    zone = gate,
  ): Squad => ({
    id,
    al: 1,
    gate: gate.id,
    zone: zone.id,
    st,
    t0: born + 1000 * from,
    arr: born + 1000 * to,
    n,
    ...(heroes && {
      p: names.sq[heroes[0]] ?? '',
      h: Array.from({ length: n }, (_, i) => {
        // A list of marks may be shorter than the squad: with seven heroes and four marks, the
        // last three go on foot.
        const [, first, step, hp, marks] = heroes;
        const hero = [baseClass(first + step * i), hp, 100] as const;
        const mark = o.robot ? marks[i] : 0;
        return mark ? ([...hero, mark] as const) : hero;
      }),
    }),
  });
  const squads = [
    squad(1, p, 'q', -60, -1, 5, [0, 1, 3, 90, [1, 0, 3, 0, 5]]),
    squad(2, p, 'q', -50, -1, 6),
    squad(3, p, 'march', -10, 75, 6),
    squad(4, q, 'march', -30, 40, 7, [1, 5, 1, 80, [2, 3, 4, 5]]),
    squad(5, q, 'camp', -5, 600, 8, o.robot ? [2, 12, 1, 70, [0, 3, 3, 0, 3, 3, 0, 3]] : undefined),
  ];
  // Added when a gate itself is fought for, since the other squads keep away from it where they
  // can.
  if (at.kind === 'gate') {
    squads.push(squad(6, at, 'q', -40, -1, 6, o.robot ? [5, 2, 3, 100, [1, 2, 3, 4, 5, 1]] : undefined));
  }
  if (!o.robot) return squads;
  // One squad walks into the ward again and again.
  const s = Math.floor(Math.max(0, vt - born) / 16_000) * 16;
  // `s` is the start of the current round of 16 seconds: 40 seconds after birth it is 32, so squad
  // 7 walks from 32 to 42 and stands until the next round at 48.
  return [
    ...squads,
    squad(7, r, 'q', s, s + 10, 7, [3, 20, 1, 85, [1, 2, 3, 4, 5, 1]], out),
    squad(8, r, 'q', -70, -20, 8, [4, 30, 1, 95, [4, 5, 4, 5, 4, 5, 4, 5]], out),
  ];
}
