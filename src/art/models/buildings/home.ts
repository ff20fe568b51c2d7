import type { BufferGeometry } from 'three';
import { clamp } from '../../../core/math';
import { DETAIL_MAT } from '../detail';
import { cottageLook } from './homecottage';
import { manorLook } from './homemanor';
import { ARMCHAIR, BALCONY, BENCH, PORCH_SEAT_HEIGHT, porchBench, porchStool, STOOL } from './homeparts';
import { timberHouseLook } from './hometimber';
import { boxAt } from './kit/forms';

/** A hero's own house in the Outer District, and the seats on its porch. */

const HOME_ACCENTS = [0xb8402c, 0x2f6a9c, 0x4c8a48, 0xc8922c, 0x7a4a9a, 0x2e8a86, 0xc05a7a] as const;
const LOOKS = [cottageLook, timberHouseLook, manorLook] as const;

const homeLevel = (level: number): number => clamp(Math.round(level), 1, 3);

/** The same plot keeps its colour through all levels. */
export function homeGeometry(level: number, variant = 0): BufferGeometry[] {
  const grown = homeLevel(level);
  const count = HOME_ACCENTS.length;
  const accent = HOME_ACCENTS[((variant % count) + count) % count] ?? HOME_ACCENTS[0];
  return [
    boxAt(7.4, 0.08, 9.4, 0x6a9a4a, -1.35, 0.04, 0, { m: DETAIL_MAT.GRASS }),
    ...[1, -1].flatMap((side) => [
      ...porchBench(BENCH.x, BENCH.z * side, grown, accent),
      ...(grown < 3 ? porchStool(STOOL.x, STOOL.z * side, grown) : []),
    ]),
    ...(LOOKS[grown - 1] ?? cottageLook)(accent),
  ];
}

interface PorchSpot {
  readonly x: number;
  readonly z: number;
  /** Of the seat above the ground. */
  readonly y: number;
  /** Where the sitter looks; 0 is +x. */
  readonly ry: number;
  readonly back: boolean;
  /** On the balcony. */
  readonly up: boolean;
}

/** Seats 0 and 1 are the benches, 2 and 3 the stools or, in a manor, the armchairs on the balcony. */
export function homePorchSeat(level: number, seat: number): PorchSpot {
  const side = seat % 2 ? -1 : 1;
  const grown = homeLevel(level);
  if (seat < 2) return { x: BENCH.x, z: BENCH.z * side, y: PORCH_SEAT_HEIGHT, ry: 0, back: grown > 1, up: false };
  if (grown < 3) return { x: STOOL.x, z: STOOL.z * side, y: PORCH_SEAT_HEIGHT, ry: 0, back: false, up: false };
  const turn = ARMCHAIR.turn * side;
  return { x: ARMCHAIR.x, z: ARMCHAIR.z * side, y: BALCONY + PORCH_SEAT_HEIGHT, ry: turn, back: true, up: true };
}
