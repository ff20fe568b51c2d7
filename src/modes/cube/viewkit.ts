import { Color, Group, InstancedMesh, Matrix4, Mesh, Quaternion, Vector3 } from 'three';
import type { CueName } from '../../art/sound/cues';
import { t } from '../../core/i18n';
import { cubeTeamCodeName } from '../../game/cube/record';
import { getFxScale } from '../../settings/gfx';
import type { Ground, SolidGlow, TowerView } from './types';
import type { CubeRealmView } from './view';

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
export function isSeen({ cam: { focus, dist } }: CubeRealmView, x: number, z: number): boolean {
  const reach = Math.min(0.9 * dist, FX_REACH);
  return (x - focus.x) ** 2 + (z - focus.z) ** 2 < reach * reach && getFxScale() > FX_LEAST;
}

export function play({ options }: Pick<CubeRealmView, 'options'>, cue: CueName): void {
  options.host.sfx(cue);
}

/** Plays a sound unless it played less than `gap` seconds ago. */
export function playSpaced(view: CubeRealmView, cue: CueName, gap: number): void {
  if (view.time - (view.heard.get(cue) ?? -9) < gap) return;
  view.heard.set(cue, view.time);
  play(view, cue);
}

export const isNews = (view: CubeRealmView, tower: TowerView): boolean =>
  view.towers.length <= FEW_TOWERS || view.cam.chosen === tower.place || isSeen(view, tower.x, tower.z);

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

/** Light that lies on the ground or hangs in the air. */
export const LIGHT = { transparent: true, depthWrite: false, fog: false } as const;

/** A thing in two parts: one takes the light, the other shines. */
export function model({ look, shadows }: Pick<Ground, 'look' | 'shadows'>, [solid, glow]: SolidGlow): Group {
  const body = new Mesh(solid, look.lit);
  body.castShadow = shadows;
  return new Group().add(body, new Mesh(glow, look.shine));
}

/** What a tower's team is called. */
export const teamName = ({ team, place }: Pick<TowerView, 'team' | 'place'>) =>
  team.nm === undefined ? t('kup.team', { n: place + 1 }) : cubeTeamCodeName(team.nm);

export const heroName = ({ city }: CubeRealmView, id: number): string =>
  city.heroes.find((hero) => hero.id === id)?.name ?? '';
