import type { BattleRows } from '../../core/types/battlerecord';
import { GATE, type ShownWave } from './records';
import { FRONT_STAIR, type KeepGate, type KeepSpace, LOWER_TERRACE, UPPER_TERRACE } from './space';
import { front, type KeepSpot, roomAt, spot } from './spots';
import type { KeepLiveView } from './view';
import { blocked, groundY } from './walk';

/** Where a wave is fought, and where everybody stands in it. */

/** The inner gate at which a wave is fought, if it is. */
export function innerGateOf({ world }: KeepLiveView, { zone, entry, input }: ShownWave): KeepGate | undefined {
  const held = world.zones[zone]?.kind === 'in' && input.b.f.some(({ st }) => st === GATE);
  return held ? world.inner[entry] : undefined;
}

export function fightSpot(view: KeepLiveView, wave: ShownWave): KeepSpot {
  const inner = innerGateOf(view, wave);
  return inner ? front(inner) : spot(view.world, wave.zone, wave.entry);
}

/** Half the length of a row. The inner court is seen from aside: there many short ones are seen best. */
const HALF = { usual: 14, in: 9, hall: 18 } as const;
/**
 * In the outer court there is room: rows are so many times wider and deeper, and between them lies a strip in which they
 * fight in pairs; all of it so far inward that the gate stays free.
 */
const LOOSE = { aside: 1.46, out: 1.2, strip: 9.5, back: 0.7 } as const;

/** Before the hall rows go around it, first on its own terrace, then on the one below. */
function hallRows(space: KeepSpace): BattleRows {
  const { hallR } = space;
  return {
    held: true,
    half: HALF.hall,
    at(out, aside) {
      const r = hallR + out;
      const a = FRONT_STAIR.a - aside / r;
      return [r * Math.cos(a), r * Math.sin(a)];
    },
    free(x, z, radius) {
      const { f, s } = space.frac(x, z);
      const inside = (edge: number): boolean => (f - edge) * s + radius < 0;
      const below = inside(LOWER_TERRACE.f) && (f - UPPER_TERRACE.f) * s > radius;
      const onStair = space.lane(x, z, FRONT_STAIR.a) < FRONT_STAIR.hw - radius;
      const y = groundY(space, x, z, 0);
      return (onStair || inside(UPPER_TERRACE.f) || below) && y >= 0 && !blocked(space, x, z, radius, y);
    },
  };
}

/** Where both sides stand: with a gate or the stone at the defenders' backs, or meeting in a court. Rows follow the walls. */
export function rowsOf(view: KeepLiveView, wave: ShownWave): BattleRows {
  const { world } = view;
  const { kind, gate: g = -1 } = world.zones[wave.zone] ?? {};
  if (kind === 'hall') return hallRows(world);
  const gate = innerGateOf(view, wave) ?? world.gates[g];
  const middle = gate ?? fightSpot(view, wave);
  const { f, s, a } = world.frac(middle.x, middle.z);
  const before = gate?.hd ?? 0;
  const loose = kind === 'out';
  return {
    held: gate !== undefined,
    half: kind === 'in' && !gate ? HALF.in : HALF.usual,
    ...(loose && { strip: LOOSE.strip }),
    at(out, aside) {
      const [x, z] = world.ring(f, a - (loose ? LOOSE.aside * aside : aside) / (f * s));
      const far = 1 + (before + (loose ? LOOSE.out * out - LOOSE.back : out)) / Math.hypot(x, z);
      return [x * far, z * far];
    },
    free: roomAt(world, middle.x, middle.z),
  };
}
