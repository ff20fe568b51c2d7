import type { BufferGeometry } from 'three';
import { findSkinBuilder } from '../skins/registry';
import { classBody } from './classes';
import { heroMesh } from './heromesh';

/** Builds anew on every call: whoever draws heroes keeps the result for the life of its view. */
export function buildHeroGeometry(
  classId: string,
  color: number,
  _body?: string,
  lash = false,
  skinId?: string | null,
): BufferGeometry {
  const skin = findSkinBuilder(skinId);
  return skin ? heroMesh(skin(color, lash), lash) : heroMesh(classBody(classId, color, lash), lash, classId);
}
