/*
 * Turns a setup into the one mutable state that later steps work on. Buildings are made first,
 * then sections pool the health of their wall pieces and write it back into the same list, and
 * guards come last because they look up their host building and its section. A thing's id is its
 * place in its list, so the lists must keep their order. Attackers fill the front of the unit
 * list, heroes before engines, and guards follow. Orders are only queued here, to be carried out
 * as the steps reach them.
 */
import { itemsByCell, wallSections } from '../../../core/formulas/courtlayout';
import { courtRng, makeCourtTerrain } from '../../../core/formulas/courtterrain';
import { clamp } from '../../../core/math';
import {
  BOND_HP,
  COURT_ITEM_SIZE,
  COURT_SIDE,
  COURT_TOWER_STATS,
  COURT_TUNING,
  isTower,
  isTrap,
  levelByTowers,
  SIEGE_GROUPS,
  T_HILL,
} from '../../../core/tables/courtgrid';
import type { CourtItem, CourtLayout, CourtPost } from '../../../core/types/court';
import type { CourtEvent, CourtSetup } from '../../../core/types/siege';
import { engineSpec, strengthOf } from './specs';
import type { CourtBuilding, CourtKind, CourtSection, CourtSpec, CourtState, CourtUnit } from './types';

/** Begins a siege. */

/** The level whose towers stand there. */
const towerLevel = ({ items, lv }: CourtLayout): number =>
  levelByTowers(items.filter(({ k }) => isTower(k)).length, lv);

/**
 * Health is counted in blows of the reference attack: at atk 300, a factor of 10 and both
 * multipliers at 1, a building has 3000. A trap has 1 whatever its level, and a kind without a
 * factor gets 0. The bond raises the hq alone.
 */
function healthOf({ ref }: CourtSetup, { k, lv = 1 }: CourtItem, bond: number, towers: number): number {
  if (isTrap(k)) return 1;
  const { hp, levelMul, shp } = COURT_TUNING;
  const factors: Readonly<Record<string, number>> = hp;
  const factor = isTower(k) ? COURT_TOWER_STATS[k].hp : (factors[k] ?? 0);
  return ref.atk * factor * levelMul(lv) * shp(towers) * (k === 'hq' ? 1 + BOND_HP * bond : 1);
}

function buildingOf(
  setup: CourtSetup,
  terr: Uint8Array,
  item: CourtItem,
  id: number,
  bond: number,
  towers: number,
): CourtBuilding {
  const { x, z, lv = 1 } = item;
  const k = item.k as CourtKind;
  // The cast above checks nothing at run time; a kind without a size entry takes up one cell.
  const s = COURT_ITEM_SIZE[k] ?? 1;
  // A side of 3 at x 10 puts the centre at 11.5, inside cell 11. A side of 2 puts it at 11, on a
  // corner between cells, and rounding down for the hill test then picks cell 11.
  const cx = x + s / 2;
  const cz = z + s / 2;
  const mx = healthOf(setup, item, bond, towers);
  const usual = isTower(k) ? COURT_TOWER_STATS[k].pri : 'near';
  return {
    id,
    k,
    x,
    z,
    s,
    cx,
    cz,
    hp: mx,
    mx,
    lv,
    dead: false,
    cd: 0,
    pri: (item.pri as CourtBuilding['pri'] | undefined) ?? usual,
    hill: terr[Math.floor(cz) * COURT_SIDE + Math.floor(cx)] === T_HILL,
    flag: false,
    seen: false,
    guard: -1,
    sec: -1,
    arm: 0,
  };
}

/** Gates are built heavier than walls. */
const SECTION_HP = { wall: 4, gate: 8 } as const;

/**
 * Changes `all` in place, so it must run before anyone keeps hold of a wall piece from that list.
 */
function sectionsOf(setup: CourtSetup, occ: Int16Array, all: CourtBuilding[]): CourtSection[] {
  return wallSections(setup.layout.items, occ).map(({ bs, gate }, id) => {
    const pieces = bs.flatMap((b) => all[b] ?? []);
    // Three wall pieces of 100 each make a section of 300 * 4 = 1200; as a gate they would make
    // 2400.
    const mx = pieces.reduce((sum, { mx: own }) => sum + own, 0) * (gate ? SECTION_HP.gate : SECTION_HP.wall);
    // Each piece is replaced by a copy that carries the health of the whole section, so adding up
    // pieces afterwards would count it several times over.
    for (const piece of pieces) all[piece.id] = { ...piece, hp: mx, mx, sec: id };
    const xs = pieces.map(({ x }) => x);
    const zs = pieces.map(({ z }) => z);
    return {
      id,
      gate,
      bs,
      x0: Math.min(...xs),
      z0: Math.min(...zs),
      x1: Math.max(...xs),
      z1: Math.max(...zs),
      hp: mx,
      mx,
      st: 0,
      dead: false,
      dock: -1,
      bridge: -1,
    };
  });
}

/** A unit as it enters the field; attackers have yet to land. */
export function newUnit(i: number, side: 0 | 1, spec: CourtSpec, own: Partial<CourtUnit> = {}): CourtUnit {
  // The -99 puts the last hit far enough back that nobody holds a grudge at time 0. A unit belongs
  // where it starts unless told otherwise.
  const unit: CourtUnit = {
    i,
    side,
    spec,
    npc: false,
    x: 0,
    z: 0,
    hp: spec.hp,
    mx: spec.hp,
    cd: 0,
    dep: false,
    depT: 0,
    out: 0,
    grp: 0,
    pri: 'near',
    tb: -1,
    tu: -1,
    wb: -1,
    stun: 0,
    slow: 0,
    slowF: 1,
    burn: 0,
    burnT: 0,
    hid: 0,
    amb: false,
    px: own.x ?? 0,
    pz: own.z ?? 0,
    ult: 0,
    shield: 0,
    shieldF: 1,
    rage: 0,
    rageF: 1,
    taunt: 0,
    back: false,
    byT: -99,
    byU: -1,
    retgt: 0,
    wantUlt: false,
    top: -1,
    aim: -1,
    aimCd: 0,
    dkT: -1,
    dkS: -1,
  };
  // The caller's values go on last and win over the defaults, even one that is explicitly
  // undefined.
  return Object.assign(unit, own);
}

function postGuard(state: CourtState, spec: CourtSpec, { x, z, hide, b = -1 }: CourtPost): void {
  const host = state.b[b];
  // Taken before the push, so the number equals the guard's place in the list.
  const i = state.u.length;
  const at = (px: number, pz: number, own: Partial<CourtUnit> = {}): void => {
    state.u.push(newUnit(i, 1, spec, { x: px, z: pz, dep: true, ...own }));
  };
  // Hiding in a tower is noted on both sides, host and guard. Without a host, or for a wall top
  // without a section, he simply stands in the open at the middle of his cell.
  if (hide === 1 && host) {
    host.guard = i;
    at(host.cx, host.cz, { hid: 1 });
  } else if (hide === 3 && host && host.sec >= 0) at(host.cx, host.cz, { top: host.id });
  else at(x + 0.5, z + 0.5, hide === 2 ? { hid: 2, amb: true } : {});
}

export function newKk(setup: CourtSetup, events: readonly CourtEvent[] = []): CourtState {
  const { layout, att, eng = [], ref } = setup;
  const attRef = setup.attRef ?? strengthOf(att);
  // Whole steps from 0 to 4: 2.7 counts as 2, and 6 as 4.
  const bond = clamp(Math.floor(setup.bond ?? 0), 0, 4);
  const terr = makeCourtTerrain(setup.terr);
  const occ = itemsByCell(layout.items);
  const towers = towerLevel(layout);
  const b = layout.items.map((item, id) => buildingOf(setup, terr, item, id, bond, towers));
  const sec = sectionsOf(setup, occ, b);
  const heroes = att.map((spec, i) => newUnit(i, 0, spec, { grp: setup.grp[i] ?? 0, pri: setup.pri[i] ?? 'near' }));
  const engines = eng.map(({ k, lv }, n) => {
    const i = att.length + n;
    // Group -1 matches no group's focus, and ult 1 marks the big skill as already used.
    return newUnit(i, 0, engineSpec(k, lv, attRef, i), { grp: -1, ult: 1 });
  });
  // Every group gets the same value, which is fine for numbers and strings; an object would be
  // shared between them.
  const each = <T>(value: T): T[] => Array.from({ length: SIEGE_GROUPS }, () => value);
  const state: CourtState = {
    tick: 0,
    t: 0,
    rng: courtRng(setup.seed),
    terr,
    occ,
    b,
    u: [...heroes, ...engines],
    nHero: att.length,
    nAtt: att.length + eng.length,
    ref,
    attRef,
    tdm: COURT_TUNING.tdm(towers),
    ver: 0,
    flags: 0,
    focus: each(-1),
    focusCd: each(0),
    gpri: each(''),
    shells: [],
    fires: [],
    evq: [],
    evi: 0,
    bad: 0,
    barrOn: b.map(() => false),
    sec,
    rub: new Uint8Array(COURT_SIDE * COURT_SIDE),
    breach: -1,
    end: '',
    fx: [],
    stone: b.findIndex(({ k }) => k === 'hq'),
    fill: setup.fill === undefined ? -1 : clamp(setup.fill, 0, 1),
    bond,
    look: setup.look ?? 0,
  };
  // Appended after all attackers, so places below nAtt stay theirs. A post whose guard is missing
  // stays empty.
  for (const post of layout.posts) {
    const guard = setup.guards[post.u];
    if (guard) postGuard(state, guard, post);
  }
  queueOrders(state, events);
  return state;
}

/** Queues orders; they are carried out once their step has come. */
export function queueOrders(state: CourtState, events: readonly CourtEvent[]): void {
  // One that never comes due would hold up all that follow.
  for (const event of events) if (Number.isInteger(event.t)) state.evq.push(event);
}

/** The share of the City Stone that has been drained. */
export function drainedShare({ b, stone }: CourtState): number {
  // Without an hq the place is -1 and the share 0. With 750 of 1000 health left it is 0.25.
  const hq = b[stone];
  return !hq ? 0 : hq.dead ? 1 : clamp(1 - hq.hp / hq.mx, 0, 1);
}
