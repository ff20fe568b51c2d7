/*
 * Shows a running siege as a plan, on the same ground and items as the designer. Two entry points
 * share a TrialFx owned by the caller: collectTrialFx turns battle events into coloured lines and
 * blasts stamped with the battle time, and drawSiege paints the current state with the surviving
 * traces on top. Drawing also prunes the traces, so the lists stay short as long as frames are
 * drawn. Traces hold cells rather than pixels and therefore survive a change of zoom.
 */
import type { Pen } from '../../../art/drawing/paint';
import { isTower, isTrap } from '../../../core/tables/courtgrid';
import type { CourtBuilding, CourtFx, CourtState, CourtUnit } from '../../../game/court/siege/types';
import type { Place } from '../fxkit';
import { disc, drawCourtGround, drawCourtItem, ring, write } from './draw';
import { ENGINE_ICONS, ROLE_COLORS } from './icons';

/** A siege seen from above, with the short traces of its blows. */

interface Trace {
  /** Battle time of the blow. */
  readonly t: number;
  /**
   * A CSS colour, chosen when the blow is recorded.
   */
  readonly c: string;
}

/**
 * Both lists are replaced at each drawing, so hold on to this object and not to its arrays.
 */
export interface TrialFx {
  lines: (Trace & { readonly x0: number; readonly z0: number; readonly x1: number; readonly z1: number })[];
  booms: (Trace & { readonly x: number; readonly z: number; readonly r: number })[];
}

export const newTrialFx = (): TrialFx => ({ lines: [], booms: [] });

/** Seconds that they last. */
const LINE_T = 0.25;
const BOOM_T = 0.5;

const SHOT_COLORS: Readonly<Record<string, string>> = { frost: '#8fd8ff', flame: '#ff8a3a', missile: '#ff5aa8' };
const TRAP_COLORS: Readonly<Record<string, string>> = { net: '#e8d8a0', lurk: '#d070ff' };

/**
 * A missing building passes through as undefined, and the recorders below then leave no trace.
 */
const centreOf = (building: CourtBuilding | undefined): Place | undefined =>
  building && { x: building.cx, z: building.cz };

export function collectTrialFx(state: CourtState, fx: CourtFx, traces: TrialFx): void {
  const { t, b, u } = state;
  const line = (from: Place | undefined, to: Place | undefined, c: string): void => {
    // Coordinates are copied as numbers, so the trace stays where the blow fell while the units
    // move on.
    if (from && to) traces.lines.push({ x0: from.x, z0: from.z, x1: to.x, z1: to.z, t, c });
  };
  const boom = (at: Place | undefined, r: number, c: string): void => {
    if (at) traces.booms.push({ x: at.x, z: at.z, r, t, c });
  };
  switch (fx.k) {
    case 'shot':
      line(centreOf(b[fx.b]), u[fx.u], SHOT_COLORS[fx.tw] ?? '#ffe680');
      break;
    case 'hit':
      // `on` tells whether the target number counts among units or buildings. The colour follows
      // the side of the striker.
      line(u[fx.u], fx.on === 'u' ? u[fx.v] : centreOf(b[fx.v]), u[fx.u]?.side === 1 ? '#ff7070' : '#9cff9c');
      break;
    case 'heal':
      line(u[fx.u], u[fx.v], '#7dffd4');
      break;
    case 'boom':
      // This event carries its own place and radius, so nothing is looked up.
      boom(fx, fx.r, '#ffb050');
      break;
    case 'down':
      // Scales with the footprint: a building of size 3 leaves a blast of 2.1 cells.
      boom(centreOf(b[fx.b]), 0.7 * (b[fx.b]?.s ?? 1), '#c8a070');
      break;
    case 'ambush':
      boom(u[fx.u], 1.5, '#d070ff');
      break;
    case 'ult':
      boom(u[fx.u], 2.2, '#ffd36a');
      break;
    case 'trap':
      boom(centreOf(b[fx.b]), 1.2, TRAP_COLORS[b[fx.b]?.k ?? ''] ?? '#ff6040');
      break;
    case 'fuse':
      boom(centreOf(b[fx.b]), 0.6, '#ff3020');
      break;
  }
}

/**
 * The dark backing reaches one pixel past the bar on every side. The share is clamped, so values
 * below 0 or above 1 cannot leave it.
 */
function drawBar(pen: Pen, x: number, y: number, width: number, share: number, color: string): void {
  pen.fillStyle = 'rgb(0 0 0 / 0.65)';
  pen.fillRect(x - 1, y - 1, width + 2, 5);
  pen.fillStyle = color;
  pen.fillRect(x, y, width * Math.min(1, Math.max(0, share)), 3);
}

function drawBuilding(pen: Pen, building: CourtBuilding, focus: readonly number[], px: number, all: boolean): void {
  const { id, k, x, z, s, hp, mx, lv, dead, seen, flag } = building;
  const trap = isTrap(k);
  if (dead) {
    // A spent trap leaves nothing behind, while other fallen buildings leave a dark patch.
    if (trap) return;
    pen.fillStyle = 'rgb(0 0 0 / 0.35)';
    pen.fillRect(x * px + 2, z * px + 2, s * px - 4, s * px - 4);
    return;
  }
  // An undiscovered trap must stay off the plan unless everything is to be shown.
  if (trap && !seen && !all) return;
  drawCourtItem(pen, k, x, z, isTower(k) ? lv : 0, px);
  if (flag) {
    pen.lineWidth = 3;
    pen.strokeStyle = '#ffd36a';
    pen.strokeRect(x * px + 1, z * px + 1, s * px - 2, s * px - 2);
  }
  // Position in `focus` is the group and the value is the id of its target; groups are written
  // from 1 on.
  for (const [group, target] of focus.entries()) {
    if (target !== id) continue;
    pen.textAlign = 'left';
    pen.textBaseline = 'middle';
    write(pen, `◎${group + 1}`, x * px, (z + 0.5) * px, 0.5 * px, '#ff4040');
  }
  // A bar appears once there is damage, so an intact court stays uncluttered.
  if (mx > 1 && hp < mx) drawBar(pen, x * px + 2, (z + s) * px - 4, s * px - 4, hp / mx, '#e0c040');
}

function drawUnit(pen: Pen, unit: CourtUnit, time: number, px: number): void {
  const { spec, side, npc, top, shield, hp, mx } = unit;
  // At 20 pixels to a cell the radius is 5.6 for an npc and 7.2 for the rest.
  const [x, y, r] = [unit.x * px, unit.z * px, (npc ? 0.28 : 0.36) * px];
  const square = (half: number, color: string): void => {
    pen.strokeStyle = color;
    pen.strokeRect(x - half, y - half, 2 * half, 2 * half);
  };
  pen.lineWidth = 2;
  disc(pen, x, y, r);
  pen.fillStyle = ROLE_COLORS[spec.role] ?? '#cccccc';
  pen.fill();
  pen.strokeStyle = side === 1 ? '#ff3030' : '#30a0ff';
  pen.stroke();
  if (spec.mech) square(r, '#fff');
  // Two pixels wider than the square above, so a unit that has both shows both.
  if (top >= 0) square(r + 2, '#ffe9a0');
  if (spec.eng) {
    pen.textAlign = 'center';
    pen.textBaseline = 'middle';
    write(pen, ENGINE_ICONS[spec.eng], x, y, Math.max(8, 0.6 * px), '#fff', false);
  }
  // `shield` is compared with the battle time: it is the moment at which the shield ends, not its
  // strength.
  if (shield > time) {
    pen.strokeStyle = '#99ccff';
    ring(pen, x, y, r + 3);
  }
  drawBar(pen, x - r, y + r + 1, 2 * r, hp / mx, side === 1 ? '#ff6060' : '#60ff60');
}

/** Draws what is left of the traces, and forgets the others. */
function drawTraces(pen: Pen, traces: TrialFx, time: number, px: number): void {
  // A trace later than the present goes too, so when the clock is set back nothing lingers. A line
  // of time 10 is still there at 10.2 and gone at 10.25.
  const alive = (span: number) => (trace: Trace) => trace.t <= time && time - trace.t < span;
  traces.lines = traces.lines.filter(alive(LINE_T));
  traces.booms = traces.booms.filter(alive(BOOM_T));
  pen.lineWidth = 2;
  for (const { x0, z0, x1, z1, t, c } of traces.lines) {
    // The filter keeps the age below the span, so opacity stays above 0 and is at most 1. At age
    // 0.2 a line has 0.2 left.
    pen.globalAlpha = 1 - (time - t) / LINE_T;
    pen.strokeStyle = c;
    pen.beginPath();
    pen.moveTo(x0 * px, z0 * px);
    pen.lineTo(x1 * px, z1 * px);
    pen.stroke();
  }
  for (const { x, z, r, t, c } of traces.booms) {
    const fade = 1 - (time - t) / BOOM_T;
    pen.globalAlpha = 0.6 * fade;
    pen.fillStyle = c;
    // The blast widens as it fades, from r to nearly 1.2 r: halfway through it is 1.1 r at an
    // opacity of 0.3.
    disc(pen, x * px, z * px, r * (1.2 - 0.2 * fade) * px);
    pen.fill();
  }
  pen.globalAlpha = 1;
}

/** With `all`, hidden traps and guards are seen too. */
export function drawSiege(pen: Pen, state: CourtState, px: number, traces: TrialFx, all: boolean): void {
  const { t, tick, terr, focus } = state;
  drawCourtGround(pen, terr, px);
  for (const building of state.b) drawBuilding(pen, building, focus, px, all);
  for (const unit of state.u) {
    // Side 1 needs no `dep`, the other side is drawn only with it, and a unit whose `out` is not 0
    // is left off for either.
    const there = unit.out === 0 && (unit.side === 1 || unit.dep);
    if (there && (all || !unit.hid)) drawUnit(pen, unit, t, px);
  }
  pen.fillStyle = '#ff6a1a';
  for (const { x, z, r, b } of state.fires) {
    // Flickers between 0.2 and 0.5. Adding `b` shifts the phase, so fires with different values do
    // not pulse together.
    pen.globalAlpha = 0.35 + 0.15 * Math.sin(9 * t + b);
    disc(pen, x * px, z * px, r * px);
    pen.fill();
  }
  pen.globalAlpha = 1;
  pen.lineWidth = 2;
  // The bit flips every four ticks: ticks 0 to 3 are yellow, 4 to 7 red.
  pen.strokeStyle = tick & 4 ? '#ff3020' : '#ffd040';
  for (const { arm, dead, cx, cz } of state.b) if (arm > 0 && !dead) ring(pen, cx * px, cz * px, 0.6 * px);
  pen.strokeStyle = 'rgb(255 255 255 / 0.6)';
  for (const { x, z, r } of state.shells) ring(pen, x * px, z * px, r * px, [2, 3]);
  // Comes last so that blows lie over units and buildings.
  drawTraces(pen, traces, t, px);
}
