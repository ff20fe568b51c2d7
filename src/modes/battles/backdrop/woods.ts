import { coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { hexScale, type Parts } from '../../../art/models/kit';
import { rock } from './kit';

const NEEDLES = 0x3a6a42;

/** Three skirts of needles on a short trunk, about four metres high at scale 1. */
export function pineParts(scale = 1): Parts {
  const parts = [drumAt(0.16 * scale, 0.24 * scale, 1.1 * scale, 6, 0x5a3e26, 0, 0.5 * scale, 0)];
  for (let tier = 0; tier < 3; tier++) {
    const radius = (1.5 - 0.35 * tier) * scale;
    const color = hexScale(NEEDLES, 0.85 + 0.15 * tier);
    parts.push(coneAt(radius, 1.9 * scale, 7, color, 0, (1.7 + 0.95 * tier) * scale, 0, { ry: tier }));
  }
  return parts;
}

/** A ball of leaves on a trunk, about three metres high at scale 1. */
export function roundTree(scale = 1, leaf = 0x4f8a3a): Parts {
  return [
    drumAt(0.14 * scale, 0.22 * scale, 1.6 * scale, 6, 0x6a4a2c, 0, 0.8 * scale, 0),
    rock(scale, leaf, { y: 2.1 * scale }),
    rock(0.65 * scale, hexScale(leaf, 1.15), { x: 0.4 * scale, y: 2.7 * scale, z: 0.2 * scale }),
  ];
}
