import { pour } from '../../art/combat/blows';
import { projectile } from '../../art/combat/shots';
import { t } from '../../core/i18n';
import { innerGateLabel, keepZoneName } from '../../windows/keep/keeplabels';
import { announce } from './news';
import type { KeepGate } from './space';
import { gateSlots, type KeepSpot } from './spots';
import { type KeepLiveView, sfx } from './view';

/** What happens at the gates: blows shake them, guards shoot and pour from them, and at last they fall. */

/** Inner gates count from here on, by their direction. */
export const INNER = 100;
/** Longer than any battle: the war tells of a fallen gate only when the fight behind it is over. */
const TELL_AGAIN = 80_000;
const SHUDDER = 0.4;
const DUST = [0x9a8a70, 0x7a5a3a] as const;
const OIL = [-1.6, -0.5, 0.6, 1.7] as const;
const SHOOTERS = 12;

const few = ({ lo }: KeepLiveView, some: number, many: number): number => (lo ? some : many);

// Blows

export function shakeGate(view: KeepLiveView, gate: KeepGate, strength: number): void {
  const leaf = view.world.door(gate)?.leaf;
  if (!leaf) return;
  const { shudder } = view.gates;
  if (shudder && shudder.gate !== gate) rest(view);
  const left = view.gates.shudder ? (1 - view.gates.shudder.t / SHUDDER) ** 2 * view.gates.shudder.s : 0;
  view.gates.shudder = { gate, leaf, t: 0, s: Math.max(strength, left) };
  if (!leaf.visible) return;
  const { x, z } = doorPlace(gate, 0.8);
  for (const tone of DUST) view.fx.burst(x, z, tone, few(view, 4, 9), 2, 0.2, 1);
}

function doorPlace({ x, z, nx, nz, hd }: KeepGate, out = 0): { x: number; z: number } {
  return { x: x + (hd - 1.2 + out) * nx, z: z + (hd - 1.2 + out) * nz };
}

function moveLeaf({ gates: { shudder } }: KeepLiveView, w: number): void {
  if (!shudder) return;
  const { x, z } = doorPlace(shudder.gate, 0.22 * w);
  shudder.leaf.position.x = x;
  shudder.leaf.position.z = z;
  shudder.leaf.rotation.x = 0.045 * w;
}

function rest(view: KeepLiveView): void {
  moveLeaf(view, 0);
  view.gates.shudder = null;
}

export function stepShudder(view: KeepLiveView, dt: number): void {
  const { shudder } = view.gates;
  if (!shudder) return;
  shudder.t += dt;
  if (shudder.t >= SHUDDER) rest(view);
  else moveLeaf(view, -Math.sin(46 * shudder.t) * (1 - shudder.t / SHUDDER) ** 2 * shudder.s);
}

// Arrows and oil

/** The guards greet a new wave from the roof; early on it is still far away. */
export function volley(view: KeepLiveView, gate: KeepGate, { x, z, nx, nz }: KeepSpot, early: boolean): void {
  const roof = gateSlots(view.world, gate).filter((slot) => slot.roof);
  roof.slice(0, few(view, SHOOTERS / 2, SHOOTERS)).forEach((slot, i) => {
    for (let shot = 0; shot < 2; shot++) {
      const out = (early ? 10 : 1.5) + 6 * Math.random();
      const aside = 9 * (Math.random() - 0.5);
      const [tx, tz] = [x + nx * out - nz * aside, z + nz * out + nx * aside];
      const speed = 20 + 0.6 * i + 5 * shot;
      projectile(view.fx, [slot.x, slot.y + 1.3, slot.z], [tx, 0.4, tz], 0xe8dcb8, 0.07, speed, 0.45, { len: 1.8 });
    }
  });
  sfx(view, 'shoot');
}

export function pourOil(view: KeepLiveView, { x, z, nx, nz, tx, tz, hd, top }: KeepGate): void {
  const at = (out: number, aside: number): [number, number] => [x + nx * out + tx * aside, z + nz * out + tz * aside];
  OIL.forEach((aside, i) => {
    const [fromX, fromZ] = at(hd - 0.3, aside);
    const [toX, toZ] = at(hd + 2.6, aside);
    const land = (): void => view.fx.smoke(toX, toZ, 2.4, 0x5a5048, few(view, 6, 12));
    pour(view.fx, [fromX, top - 0.2, fromZ], toX, toZ, 0.15 * i, 0.18, i === 0 ? land : undefined);
  });
  sfx(view, 'breath');
}

// Falling

export function gateDown(view: KeepLiveView, id: number, text?: string): void {
  const last = view.gates.told.get(id);
  if (last !== undefined && view.vt - last < TELL_AGAIN) return;
  view.gates.told.set(id, view.vt);
  const gate = id >= INNER ? innerGateLabel(id - INNER) : keepZoneName(view.cfg.k, id);
  announce(view, `gate:${id}:${view.vt}`, text ?? t('klv.gateDown', { gate }), true);
  sfx(view, 'keepGate');
}

/** Shows a gate as the war has it; one that breaks is news. */
export function setGateShare(view: KeepLiveView, id: number, gate: KeepGate, share: number): void {
  const was = view.gates.was.get(id);
  view.gates.was.set(id, share);
  view.world.setGate(gate, share, 0, true);
  if (was !== undefined && was > 0 && share <= 0) gateDown(view, id);
}
