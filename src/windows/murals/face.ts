import { decodeFace, emptyFace, type MuralFrame, type SavedFace } from '../../core/mural';
import { basisOf } from '../../net/drafts';

/** A face on the easel, with every step that led there. */
export interface MuralFace {
  px: Uint8Array;
  fr: MuralFrame;
  /** Changed since it was loaded or saved. */
  dirty: boolean;
  /** Stands for the saved picture over which it was begun. */
  was: number;
  undo: Uint8Array[];
  redo: Uint8Array[];
}

const UNDO_LIMIT = 50;

/** A number that stands for a saved picture: another picture, another number. */
export const pictureOf = (saved: SavedFace | undefined): number => basisOf(saved && [saved.d, saved.fr]);

export const takeUp = (saved: SavedFace | undefined): MuralFace => ({
  px: (saved && decodeFace(saved.d)) ?? emptyFace(),
  fr: saved?.fr ?? '',
  dirty: false,
  was: pictureOf(saved),
  undo: [],
  redo: [],
});

/** One that wasn't saved when its page went; the way back leads to what hangs on the wall. */
export const takeUpAgain = (draft: SavedFace, saved: SavedFace | undefined): MuralFace => ({
  ...takeUp(draft),
  dirty: true,
  was: pictureOf(saved),
  undo: [takeUp(saved).px],
});

/** Remembers what the face looked like before a stroke; false when the stroke has left everything as it was. */
export function remember(face: MuralFace, before: Uint8Array): boolean {
  if (before.every((paint, i) => paint === face.px[i])) return false;
  face.undo.push(before);
  if (face.undo.length > UNDO_LIMIT) face.undo.shift();
  face.redo = [];
  return true;
}

export function stepBack(face: MuralFace, way: 'undo' | 'redo'): boolean {
  const px = face[way].pop();
  if (!px) return false;
  face[way === 'undo' ? 'redo' : 'undo'].push(face.px);
  face.px = px;
  return true;
}
