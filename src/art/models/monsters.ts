import type { BufferGeometry } from 'three';
import { keptShape } from './keptshapes';
import { coloredMesh, hexScale, joinParts, placeParts, spherePrim } from './kit';
import { BEASTS } from './monsters/beasts';
import { HORDE } from './monsters/horde';
import { MOON } from './monsters/moon';
import { RIDERS } from './monsters/riders';
import type { MonsterBody } from './monsters/shapes';
import { SPIRITS } from './monsters/spirits';

/** The plain models of the horde, for every monster without a figure of its own. */

const BODIES = new Map<string, MonsterBody>(Object.entries({ ...HORDE, ...SPIRITS, ...RIDERS, ...BEASTS, ...MOON }));

/** Built large for their detail, then brought down to size. */
const SHRINK: Readonly<Record<string, number>> = { giant: 0.82, moonhorror: 0.85 };

function build(kind: string, color: number): BufferGeometry {
  const body = BODIES.get(kind);
  if (!body) return joinParts([coloredMesh(spherePrim(1), color, { y: 1 })]);
  const model = joinParts(body(color, hexScale(color, 0.6)));
  const s = SHRINK[kind];
  if (s !== undefined) placeParts([model], { s });
  return model;
}

/** A monster by the catalogue's model kind, facing +x; unknown kinds are a ball. */
export const monsterModel = (kind: string, color: number): BufferGeometry =>
  keptShape(`monster ${kind} ${color}`, () => build(kind, color));

export const MONSTER_KINDS: readonly string[] = [...BODIES.keys()];
