import { type BufferGeometry, Group, type Material, Mesh } from 'three';
import { ClipPlayer } from '../../../art/figures/clipplayer';
import { bossMesh, hasRigAttack, motionOf } from '../../../art/figures/motion';
import type { MotionRecord } from '../../../art/models/motion';
import { MONSTERS, type MonsterDef } from '../../../core/tables/monsters';
import { beastOf, TitanBeast } from './beast';

/** The figure of a monster or a titan: what it is made of and what its movements remember. */

export interface FoeFigure {
  id: number;
  readonly boss: boolean;
  readonly look: string;
  readonly def: MonsterDef | undefined;
  /** Where it is drawn in this frame, and where it looks. */
  x: number;
  y: number;
  z: number;
  f: number;
  /** Phase of its steps, and how much of a step it takes. */
  ph: number;
  st: number;
  /** Sets idle movements of neighbours apart. */
  t0: number;
  swing: number;
  hit: number;
  /** Progress of the cast in the last frame, and the blow that follows it. */
  castK: number;
  slam: number;
  /** 1 is far above the field. */
  offK: number;
  dead: number;
  born: number;
  /** A blow that pushed it for a moment, and where to. */
  kick: number;
  kx: number;
  kz: number;
  fireT: number;
  sc: number;
  top: number;
  r: number;
  readonly root: Group;
  readonly body: Mesh<BufferGeometry, Material | Material[]>;
  readonly motion: MotionRecord | undefined;
  readonly clip: ClipPlayer | null;
  /** Marks the strong ones of a pack. */
  readonly elite: Mesh | null;
  /** Its body from a model file, which is shown in place of the plain one near the camera. */
  readonly beast: TitanBeast | null;
}

interface FoeParts {
  readonly geometry: BufferGeometry;
  readonly solid: Material;
  readonly ring: BufferGeometry;
  readonly ringMaterial: Material;
}

export const monsterOf = (look: string): MonsterDef | undefined =>
  Object.hasOwn(MONSTERS, look) ? MONSTERS[look] : undefined;

export function makeFoeFigure(boss: boolean, look: string, parts: FoeParts): FoeFigure {
  const { geometry, solid, ring, ringMaterial } = parts;
  const body = (boss ? bossMesh(geometry, solid) : new Mesh(geometry, solid)) as FoeFigure['body'];
  body.rotation.order = 'YXZ';
  const root = new Group().add(body);
  const elite = boss ? null : new Mesh(ring, ringMaterial);
  if (elite) {
    elite.position.y = 0.05;
    elite.renderOrder = 3;
    root.add(elite);
  }
  const model = boss ? null : beastOf(look);
  const beast = model && new TitanBeast(model, solid);
  if (beast) root.add(beast);
  const motion = motionOf(body);
  return {
    id: -1,
    boss,
    look,
    def: monsterOf(look),
    x: 0,
    y: 0,
    z: 0,
    f: 0,
    ph: 0,
    st: 0,
    t0: 0,
    swing: 0,
    hit: 0,
    castK: 0,
    slam: 0,
    offK: 0,
    dead: 0,
    born: 0,
    kick: 0,
    kx: 0,
    kz: 0,
    fireT: -9,
    sc: 1,
    top: 2,
    r: 1,
    root,
    body,
    motion,
    elite,
    beast,
    clip: motion && boss && hasRigAttack(geometry) ? new ClipPlayer(body, motion) : null,
  };
}

/** For a figure that waited in the pool. */
export function resetFoeFigure(figure: FoeFigure, id: number, off: boolean): void {
  Object.assign(figure, { id, ph: 0, st: 0, t0: 10 * Math.random(), swing: 0, hit: 0, castK: 0, slam: 0 });
  Object.assign(figure, { offK: off ? 1 : 0, dead: 0, born: 0, kick: 0, kx: 0, kz: 0, fireT: -9 });
  figure.clip?.reset();
}

/** Near the camera its model file takes the place of the plain body; answers whether it does in this frame. */
export function showBeast(figure: FoeFigure, near: boolean, dt: number, time: number, moving: boolean): boolean {
  const { beast, body } = figure;
  if (!beast) return false;
  beast.visible = near && beast.ready && body.visible;
  if (!beast.visible) return false;
  beast.position.copy(body.position);
  beast.rotation.copy(body.rotation);
  beast.scale.copy(body.scale);
  beast.setMat(body.material as Material);
  beast.setShadow(body.castShadow);
  beast.animate(dt, time + figure.t0, moving, figure.swing, figure.hit, figure.dead === 0);
  body.visible = false;
  return true;
}
