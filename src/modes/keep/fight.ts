import { Group, PointLight } from 'three';
import { t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { KEEP_NAME_TAGS, type KeepId } from '../../core/tables/keep';
import type { FieldBattleResult, FieldFighter, FieldSide } from '../../core/types/battle';
import type { BattleRecord, BattleStage, StagePlace } from '../../core/types/battlerecord';
import { fightKeepWave } from '../../game/keep/wave';
import type { KeepEvent } from '../../net/records/keep';
import { armyLabel, keepZoneName } from '../../windows/keep/keeplabels';
import { aim, focusHome } from './camera';
import { gateDown, INNER, pourOil, shakeGate, volley } from './gates';
import { announce } from './news';
import { GATE, type ShownWave, STONE } from './records';
import { friendsIn, markSides } from './sides';
import { openYard } from './siegeyard';
import { hidesStone, pinOwn } from './signs';
import type { KeepGate } from './space';
import { type GateSlot, gateSlots, stoneDoor } from './spots';
import { type KeepLiveView, loud, sceneOf, sfx } from './view';
import { groundY, route, walkClamp } from './walk';
import { advance, makeCursor } from './wavecursor';
import { fightSpot, innerGateOf, rowsOf } from './wavespot';
import { eventText } from './words';

/** The fight that is shown: the same battle that the server has judged, fought on the keep's own ground. */

const KEPT = 48;
const OVER = 3;
/** Seconds that this device's clock may be behind. */
const LAG = 1;
const MEET_MS = 3;
const VOLLEY = 10_000;
/** So many fighters at most throw shadows. */
const SHADOWS = 24;

/** What a wave's battle comes to; it is worked out once. */
export function outOf(view: KeepLiveView, wave: ShownWave): FieldBattleResult {
  const { known, id: watched } = view.fight;
  let out = known.get(wave.id);
  if (out) return out;
  out = fightKeepWave(wave);
  known.set(wave.id, out);
  if (known.size > KEPT) {
    const old = [...known.keys()].find((id) => id !== wave.id && id !== watched);
    if (old !== undefined) known.delete(old);
  }
  return out;
}

export const secondOf = ({ vt }: KeepLiveView, { at, ms }: ShownWave): number => (vt - at) / Math.max(1, ms);

const outerGateOf = ({ world }: KeepLiveView, zone: number): KeepGate | undefined =>
  world.gates[world.zones[zone]?.gate ?? -1];

// Following the war

const runningWave = (view: KeepLiveView): number =>
  sceneOf(view)?.zones.find(({ id }) => id === view.fight.zone)?.wave ?? -1;

/**
 * Makes the first figure of each kind, dressed as it will be, a few in a frame, since they take long. True when everybody
 * is known.
 */
export function meet(view: KeepLiveView, wave: ShownWave): boolean {
  const { cfg, figures, sides, world } = view;
  const { met } = view.fight;
  const { a, b } = wave.input;
  const end = performance.now() + MEET_MS;
  const court = world.zones[wave.zone]?.kind === 'out';
  const friends = friendsIn(view, wave);
  for (const [side, { f }] of [a, b].entries()) {
    for (const fighter of f) {
      const { cls, mon, mk } = shown(fighter, cfg.k);
      const colours = side === friends ? 'friend' : 'foe';
      const kind = `${cls} ${mon} ${mk} ${court && !mon && colours}`;
      if (met.has(kind)) continue;
      if (performance.now() >= end) return false;
      met.add(kind);
      const { g, body } = figures.make(cls, mon, mk);
      if (court && !mon) sides.livery.dress(g, colours, body.userData.mech ?? null);
    }
  }
  return true;
}

/** Who fights at a gate now, in the look of the court behind it: the card is to know it before they get there. */
export function dressAhead({ cfg, figures, sides, fight: { wave } }: KeepLiveView): Group {
  const fighters = wave ? [...wave.input.a.f, ...wave.input.b.f].map((one) => shown(one, cfg.k)) : [];
  const classes = new Set(fighters.filter(({ mon }) => !mon).map(({ cls }) => cls));
  const models = new Group();
  for (const cls of classes) models.add(figures.make(cls).g);
  sides.livery.dress(models, 'friend', null);
  return models;
}

/** The server forgets a battle with its last blow; here the winners still cheer. */
function isEnding(view: KeepLiveView): boolean {
  const { show } = view;
  const { wave, out } = view.fight;
  if (!wave || !out || !show.active) return false;
  const after = secondOf(view, wave) - out.end;
  return after > -LAG && after < OVER;
}

/** Shows the wave that is fought in the chosen zone, as soon as it is there. */
export function syncWave(view: KeepLiveView, force = false): void {
  const id = runningWave(view);
  const changed = id !== view.fight.id;
  if (!force && !changed && (id < 0 || view.fight.wave)) return;
  if (!force && id < 0 && isEnding(view)) return;
  const found = id < 0 ? null : view.cfg.src.wave(id);
  const wave = found && meet(view, found) ? found : null;
  if (!force && !changed && !wave) return;
  const late = !changed && !view.fight.wave && wave !== null;
  view.show.stop();
  view.fight.id = id;
  view.fight.wave = wave;
  view.fight.out = wave && outOf(view, wave);
  if (late && !view.free && innerGateOf(view, wave)) aim(view, view.fight.zone, wave);
  restart(view);
}

export function focusZone(view: KeepLiveView, zone: number): void {
  view.free = false;
  view.fight.zone = zone;
  const id = runningWave(view);
  aim(view, zone, id < 0 ? null : view.cfg.src.wave(id));
  syncWave(view, true);
  view.hudT = 0;
}

export function leaveZone(view: KeepLiveView): void {
  view.auto = false;
  view.fight.zone = -1;
  view.beside.picked = null;
  focusHome(view);
  syncWave(view, true);
  view.hudT = 0;
}

/** Shows the fight from the present second on. */
export function restart(view: KeepLiveView): void {
  const { world, show } = view;
  const { wave, out } = view.fight;
  view.hudT = 0;
  if (!wave || !out) return;
  const second = secondOf(view, wave);
  if (second > out.end + OVER) {
    show.stop();
    return;
  }
  const kind = world.zones[wave.zone]?.kind;
  const scene = sceneOf(view);
  if ((kind === 'in' || kind === 'hall') && !scene?.zones.some(({ ig }) => ig)) {
    for (const gate of world.inner) world.setGate(gate, 1, 1, true);
  }
  const at = fightSpot(view, wave);
  show.start(fightRecord(view, wave, out, Math.max(0, second)), at.x, at.z);
  dimWardens(view);
  if (show.sides[0].length + show.sides[1].length > SHADOWS) dropShadows(view);
  pinOwn(view, wave);
  markSides(view, wave, show);
  if (kind === 'out') {
    void openYard(view, wave.zone, wave.entry);
    void view.edges.load(view.cfg.host.signal);
  }
  const gate = outerGateOf(view, wave.zone);
  if (!gate || view.vt - wave.at >= VOLLEY || view.gates.volleys.has(wave.id)) return;
  view.gates.volleys.add(wave.id);
  volley(view, gate, at, second < 1);
}

/** A crowd's shadows cost as much as the crowd, and nobody can tell them apart. */
function dropShadows({ show }: KeepLiveView): void {
  for (const { root } of show.sides.flat()) {
    root.traverse((part) => {
      part.castShadow = false;
    });
  }
}

/** Each warden brings a light; those of several burn out the ground on which they stand. */
function dimWardens({ show }: KeepLiveView): void {
  for (const { root } of show.sides.flat()) {
    root.traverse((part) => {
      if (part instanceof PointLight) part.visible = false;
    });
  }
}

// The record for the show

export function sideLabel({ tag, name = '' }: Pick<FieldSide, 'tag' | 'name'>): string {
  return `${tag ? `[${tag}] ` : ''}${armyLabel(name)}`;
}

function shown(fighter: FieldFighter, keep: KeepId): FieldFighter {
  const { st, name } = fighter;
  let mon = fighter.mon;
  if (st === GATE) mon = `kp:gate${keep}`;
  else if (st === STONE) mon = `kp:stone${keep}`;
  else if (name === KEEP_NAME_TAGS.warden) mon = 'kp:warden';
  else if (name.startsWith('#b:')) mon = `kp:${name.slice(3)}`;
  return { ...fighter, name: armyLabel(name), ...(mon && { mon }) };
}

/** The second at which the gate falls, and health at the second from which the fight is shown. */
function gateHistory(wave: ShownWave, out: FieldBattleResult, t0: number, gate: number) {
  const cursor = makeCursor(wave, out);
  advance(cursor, out, t0);
  const hp = cursor.hp[1].slice();
  let falls = Number.POSITIVE_INFINITY;
  if (gate < 0) return { hp, falls };
  if ((hp[gate] ?? 0) <= 0) falls = Number.NEGATIVE_INFINITY;
  for (const { t: at } of falls > 0 ? out.timeline.slice(cursor.next) : []) {
    advance(cursor, out, at);
    if ((cursor.hp[1][gate] ?? 0) > 0) continue;
    falls = at;
    break;
  }
  return { hp, falls };
}

/** Gives everybody on the wall a place: archers the roof first, the others the walk beside it. */
function wallPlaces(view: KeepLiveView, gate: KeepGate, falls: number) {
  const free = gateSlots(view.world, gate);
  return (fighter: FieldFighter): StagePlace | null => {
    const far = (CLASS_BY_ID[fighter.cls]?.attack ?? 'melee') !== 'melee';
    const wanted = free.findIndex(({ roof }) => roof === far);
    const [slot]: (GateSlot | undefined)[] = free.splice(Math.max(0, wanted), 1);
    if (!slot) return null;
    return { x: slot.x, z: slot.z, py: slot.y, pin: far ? Number.POSITIVE_INFINITY : falls };
  };
}

function stageOf(view: KeepLiveView, wave: ShownWave, out: FieldBattleResult, t0: number): BattleStage {
  const { world } = view;
  const { f } = wave.input.b;
  const at = fightSpot(view, wave);
  const inner = innerGateOf(view, wave);
  const gate = outerGateOf(view, wave.zone) ?? inner;
  const gateId = inner ? INNER + wave.entry : wave.zone;
  const [gateI, stoneI] = [GATE, STONE].map((st) => f.findIndex((one) => one.st === st)) as [number, number];
  const { hp, falls } = gateHistory(wave, out, t0, gateI);
  const share = (i: number, left: number): number => Math.max(0, left) / (f[i]?.max ?? (f[i]?.hp || 1));
  const showGate = (left: number): void => {
    if (gate) world.setGate(gate, gateI < 0 ? 0 : share(gateI, left), 0, true);
  };
  showGate(hp[gateI] ?? 0);
  if (stoneI >= 0) world.setStone(share(stoneI, hp[stoneI] ?? 0));
  const onWall = gate && wallPlaces(view, gate, falls);
  return {
    axis: [at.nx, at.nz],
    rows: rowsOf(view, wave),
    place(side, i, fighter) {
      if (side === 1 && i === gateI && gate) {
        const out = gate.hd + 0.4;
        return { x: gate.x + out * gate.nx, z: gate.z + out * gate.nz };
      }
      if (side === 1 && i === stoneI) return stoneDoor(world);
      return (side === 1 && fighter.bh && onWall?.(fighter)) || undefined;
    },
    ground: (x, z, y) => groundY(world, x, z, y),
    route: (x, z, tx, tz, y) => route(world, x, z, tx, tz, y),
    keep: (x, z, tx, tz, radius, y) => walkClamp(world, x, z, tx, tz, radius, y),
    hushed: (x, y, z) => hidesStone(view, x, y, z),
    hit(side, i, left) {
      if (side !== 1) return;
      if (i === stoneI) world.setStone(share(stoneI, left));
      if (i !== gateI || !gate) return;
      const stood = world.gateHp(gate) > 0;
      showGate(left);
      if (stood && left <= 0) gateDown(view, gateId);
    },
    shudder(side, i, strength) {
      if (side === 1 && i === gateI && gate) shakeGate(view, gate, strength);
    },
  };
}

export function fightRecord(view: KeepLiveView, wave: ShownWave, out: FieldBattleResult, second: number): BattleRecord {
  const { k } = view.cfg;
  // Before the first second both sides walk up, for which a war in haste doesn't wait.
  const t0 = view.speed > 1 ? Math.max(0.01, second) : second;
  const { a, b } = wave.input;
  const names = [sideLabel(a), sideLabel(b)] as const;
  return {
    ours: a.f.map((one) => shown(one, k)),
    theirs: b.f.map((one) => shown(one, k)),
    timeline: out.timeline,
    won: out.won,
    formation: true,
    flip: true,
    title: names.join(' ⚔️ '),
    where: keepZoneName(k, wave.zone),
    t0,
    speed: (1000 / Math.max(1, wave.ms)) * view.speed,
    stage: stageOf(view, wave, out, t0),
    ends: wave.clash ? [`🏆 ${names[0]}`, `🏆 ${names[1]}`] : [t('klv.endWin'), t('klv.endLose')],
    epic: { kind: 'keep', gold: 0, names, att: 0, live: true },
  };
}

// News of the war

const keyOf = ({ t: at, k, a }: KeepEvent): string => `${at}:${k}:${JSON.stringify(a ?? {})}`;

export function tellEvent(view: KeepLiveView, event: KeepEvent): void {
  const { k, a = {} } = event;
  const text = eventText(event);
  const inner = typeof a.g === 'number' ? a.g : null;
  if (k === 'gate' && typeof a.z === 'number') {
    gateDown(view, inner === null ? a.z : INNER + inner, text);
    return;
  }
  // The end of the fight that is watched is told by itself, unless a replay rushes past it.
  const ends =
    (k === 'held' || k === 'zone' || k === 'clash') && a.z === (view.fight.wave ?? view.after.watched?.wave)?.zone;
  if (ends && loud(view)) return;
  const poured = k === 'oil' && inner !== null ? view.world.inner[inner] : undefined;
  if (poured) pourOil(view, poured);
  const great = k === 'take' || k === 'muster' || k === 'end';
  announce(view, keyOf(event), text, great);
  if (great) sfx(view, k === 'take' ? 'keepStone' : 'keepHorn');
}
