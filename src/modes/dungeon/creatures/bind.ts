import { flatParts, type PartList, type ShapePart } from '../../../art/models/shapes/merge';
import type { BoneRow } from './def';

/** Parts follow one bone each: by name while a creature is built, by its row in the skeleton afterwards. */

export function boneGroup(bone: string, parts: PartList): ShapePart[] {
  return flatParts(parts).map((part) => ({ ...part, bone }));
}

export function bindParts(parts: PartList, bones: readonly BoneRow[]): ShapePart[] {
  const rows = new Map(bones.map(([name], row) => [name, row]));
  return flatParts(parts).map((part) => {
    const row = typeof part.bone === 'string' ? rows.get(part.bone) : undefined;
    if (row === undefined) throw new Error(`a part hangs on the bone "${part.bone}", which the skeleton lacks`);
    return { ...part, bone: row };
  });
}
