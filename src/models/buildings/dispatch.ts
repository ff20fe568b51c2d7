import { type BufferAttribute, type BufferGeometry, Color } from 'three';
import { BUILDING_VARIANTS } from '../../core/tuning';
import { joinParts } from '../kit';
import { townhallGeometry } from './castle';
import { type CastleLook, DEFAULT_CASTLE_LOOK, gateOrnaments } from './castlelook';
import { houseGeometry } from './house';
import { coneAt, drumAt } from './kit/forms';
import { plainHouse } from './plainhouse';

/** Every building's model, by kind and level. */

type Point3 = readonly [x: number, y: number, z: number];

interface Builder {
  build(level: number, variant: string | undefined, crystal: boolean, look: CastleLook): BufferGeometry[];
  /** Where the crystal spire stands; on top of everything unless told. */
  roof?(level: number): Point3;
}

const BUILDERS: Readonly<Record<string, Builder>> = {
  townhall: {
    build: (level, _variant, _crystal, look) => [...townhallGeometry(level, look), ...gateOrnaments(1.7, 4.3, look)],
  },
  house: { build: houseGeometry },
};

const TINT = new Color(0x6a7cff);

/** Colours the upper part toward blue, crowns the roof with a crystal and sets two pylons before the house. */
export function crystalOverlay(geometry: BufferGeometry, point?: Point3): BufferGeometry {
  geometry.computeBoundingBox();
  const box = geometry.boundingBox;
  if (!box || box.isEmpty()) return geometry;
  const { min, max } = box;
  const top = max.y;
  const places = geometry.getAttribute('position');
  const colors = geometry.getAttribute('color');
  const color = new Color();
  for (let i = 0; i < places.count; i++) {
    const y = places.getY(i);
    if (y <= 0.55 * top) continue;
    const share = Math.min(0.6, 0.3 + (0.3 * (y - 0.55 * top)) / (0.45 * top));
    color.fromBufferAttribute(colors as BufferAttribute, i).lerp(TINT, share);
    colors.setXYZ(i, color.r, color.g, color.b);
  }
  const [cx, cz] = [(min.x + max.x) / 2, (min.z + max.z) / 2];
  const spire = point
    ? [
        coneAt(0.32, 1.1, 5, 0x9fe8ff, point[0], point[1] + 0.55, point[2]),
        coneAt(0.18, 0.6, 5, 0xd0b0ff, point[0], point[1] + 0.3, point[2] + 0.28, { rx: 0.4 }),
      ]
    : [
        coneAt(0.32, 1.1, 5, 0x9fe8ff, cx, top + 0.5, cz),
        coneAt(0.18, 0.6, 5, 0xd0b0ff, cx + 0.3, top + 0.25, cz + 0.2, { rz: -0.4 }),
      ];
  const x = Math.min(2.6, max.x + 0.35);
  const pylons = [Math.max(-2.4, min.z + 0.1), Math.min(2.4, max.z - 0.1)].flatMap((z) => [
    drumAt(0.18, 0.24, 0.3, 6, 0x4a4a6a, x, 0.15, z),
    coneAt(0.16, 1, 5, 0x7ad8ff, x, 0.8, z),
  ]);
  return joinParts([geometry, ...spire, ...pylons]);
}

/** The caller owns the geometry. A kind without a builder of its own stands as a plain house with its sign. */
export function buildBuildingMesh(
  kind: string,
  level: number,
  variant?: string,
  crystal = false,
  look: CastleLook = DEFAULT_CASTLE_LOOK,
): BufferGeometry {
  const grown = Math.max(1, level);
  const builder = BUILDERS[kind];
  const parts = builder ? builder.build(grown, variant, crystal, look) : plainHouse(kind, grown);
  const joined = joinParts(parts);
  if (!crystal || !Object.hasOwn(BUILDING_VARIANTS, kind)) return joined;
  return crystalOverlay(joined, builder?.roof?.(grown));
}
