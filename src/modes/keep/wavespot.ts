import { GATE, type ShownWave } from './records';
import type { KeepGate } from './space';
import { front, type KeepSpot, spot } from './spots';
import type { KeepLiveView } from './view';

/** Where a wave is fought. */

/** The inner gate at which a wave is fought, if it is. */
export function innerGateOf({ world }: KeepLiveView, { zone, entry, input }: ShownWave): KeepGate | undefined {
  const held = world.zones[zone]?.kind === 'in' && input.b.f.some(({ st }) => st === GATE);
  return held ? world.inner[entry] : undefined;
}

export function fightSpot(view: KeepLiveView, wave: ShownWave): KeepSpot {
  const inner = innerGateOf(view, wave);
  return inner ? front(inner) : spot(view.world, wave.zone, wave.entry);
}
