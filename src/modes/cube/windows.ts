import { SLIT_COLOR } from './blueprint';
import { CUBE_SIZE, cubeHash } from './kit';
import type { Layer } from './layer';
import type { TowerView } from './types';

/** Somebody is at home: at night light falls through a tower's windows, and lanterns hang along a spiral's stair. */

/** More than any shape has. */
export const WINDOWS_MOST = 96;
const WARM = [0xffb84a, 0xffc868, 0xff9e3a] as const;
/** Share of the windows behind which all are asleep. */
const ASLEEP = 0.22;
const PANE = { wide: 0.42, high: 0.46, deep: CUBE_SIZE + 0.06 } as const;
const LANTERN = 0.3;
/** Steps between two lanterns. */
const APART = 3;

export function lightWindows({ id, cubes }: TowerView, layer: Layer): void {
  const { blueprint, shown, at } = cubes;
  for (let i = 0; i < shown; i++) {
    const step = blueprint.step[i] ?? -1;
    const color = WARM[i % WARM.length] ?? WARM[0];
    if (step >= 0 && step % APART === 0) {
      const [x, y, z] = at(i);
      layer.box(x, y - CUBE_SIZE / 2 - LANTERN / 2, z, [LANTERN, LANTERN, LANTERN], color);
    } else if (blueprint.colors[i] === SLIT_COLOR && cubeHash(i, id) > ASLEEP) {
      const faceX = Math.abs(blueprint.x[i] ?? 0) > Math.abs(blueprint.z[i] ?? 0);
      layer.box(...at(i), [faceX ? PANE.deep : PANE.wide, PANE.high, faceX ? PANE.wide : PANE.deep], color);
    }
  }
}
