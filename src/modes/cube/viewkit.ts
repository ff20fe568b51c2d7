import { Color, InstancedMesh, Matrix4, Quaternion, Vector3 } from 'three';
import type { CueName } from '../../art/sound/cues';
import { t } from '../../core/i18n';
import { cubeTeamCodeName } from '../../game/cube/record';
import { getFxScale } from '../../settings/gfx';
import type { CubeRealmView, TowerView } from './types';

/** What every part of the view asks of it: sounds, boxes, names, and whether anybody would see an effect. */

const FX_REACH = 140;
const FX_LEAST = 0.3;
/** With more towers than these, only those nearby or chosen report small news. */
const FEW_TOWERS = 4;

const matrix = new Matrix4();
const place = new Vector3();
const size = new Vector3();
const turned = new Quaternion();
const tone = new Color();
const UP = new Vector3(0, 1, 0);

/** Whether an effect at that place is worth drawing. */
export function fxOk({ focus, dist }: CubeRealmView, x: number, z: number): boolean {
  const reach = Math.min(0.9 * dist, FX_REACH);
  return (x - focus.x) ** 2 + (z - focus.z) ** 2 < reach * reach && getFxScale() > FX_LEAST;
}

export function sfx({ cfg }: Pick<CubeRealmView, 'cfg'>, cue: CueName): void {
  cfg.host.sfx(cue);
}

/** Plays a sound unless it played less than `gap` seconds ago. */
export function sfxR(view: CubeRealmView, cue: CueName, gap: number): void {
  if (view.time - (view.sfxAt.get(cue) ?? -9) < gap) return;
  view.sfxAt.set(cue, view.time);
  sfx(view, cue);
}

export const feedOk = (view: CubeRealmView, tv: TowerView): boolean =>
  view.towers.length <= FEW_TOWERS || view.sel === tv.k || fxOk(view, tv.x, tv.z);

/** Writes one box of a mesh with instances. */
export function putBox(
  mesh: InstancedMesh,
  slot: number,
  x: number,
  y: number,
  z: number,
  sx: number,
  sy: number,
  sz: number,
  color: number,
  turn = 0,
): void {
  matrix.compose(place.set(x, y, z), turned.setFromAxisAngle(UP, turn), size.set(sx, sy, sz));
  mesh.setMatrixAt(slot, matrix);
  mesh.setColorAt(slot, tone.setHex(color));
}

/** Has a mesh draw its first so many instances, as written last. */
export function commit(mesh: InstancedMesh, count: number): void {
  mesh.count = count;
  if (count === 0) return;
  mesh.instanceMatrix.needsUpdate = true;
  if (mesh.instanceColor) mesh.instanceColor.needsUpdate = true;
}

/** A mesh with room for so many instances, none of them drawn yet. */
export function instances(
  geometry: InstancedMesh['geometry'],
  material: InstancedMesh['material'],
  slots: number,
  cast = false,
): InstancedMesh {
  const mesh = new InstancedMesh(geometry, material, slots);
  mesh.count = 0;
  mesh.frustumCulled = false;
  mesh.castShadow = cast;
  return mesh;
}

/** The same mesh, or a larger one in its place when it has fewer slots; then all of them are to be written again. */
export function grow({ scene }: Pick<CubeRealmView, 'scene'>, mesh: InstancedMesh, slots: number): InstancedMesh {
  if (mesh.instanceMatrix.count >= slots) return mesh;
  const larger = instances(mesh.geometry, mesh.material, slots, mesh.castShadow);
  larger.renderOrder = mesh.renderOrder;
  larger.receiveShadow = mesh.receiveShadow;
  larger.visible = mesh.visible;
  mesh.removeFromParent();
  mesh.dispose();
  scene.add(larger);
  return larger;
}

/** What a tower's team is called. */
export const tn = ({ team, k }: Pick<TowerView, 'team' | 'k'>): string =>
  team.nm === undefined ? t('kup.team', { n: k + 1 }) : cubeTeamCodeName(team.nm);

export const heroName = ({ s }: CubeRealmView, id: number): string =>
  s.heroes.find((hero) => hero.id === id)?.name ?? '';
