/*
 * Builds a jointed figure from nested groups and hands it over as one record for other code to
 * pose. The limbs hang from pivot groups, so turning a pivot swings what hangs below it, and the
 * crown sits on the torso and leans with it. Each body part becomes three meshes on one pivot,
 * filed at the same index in parts, calm and raging. The record is kept on view.king.figure, and
 * later calls return that same object.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  Sprite,
  SpriteMaterial,
} from 'three';
import { glowTexture } from './paintings';
import { kingParts } from './props/king';
import type { SquareKing } from './types';
import type { CubeRealmView } from './view';

/** The Square King's body: parts that move, each with a calm glow and one of rage, and the crown that opens at the end. */

export const KING_SCALE = 1.25;
/** Where he lands, before the throne. */
export const KING_LANDING = [0, -9.5] as const;

type KingPart = readonly [solid: BufferGeometry, calm: BufferGeometry, rage: BufferGeometry];

const group = (parent: Object3D, x: number, y: number, z: number): Group => {
  const made = new Group();
  made.position.set(x, y, z);
  parent.add(made);
  return made;
};

function buildCrown(view: CubeRealmView, torso: Group): Pick<SquareKing, 'crown' | 'gems' | 'halo'> {
  const crown = group(torso, 0, 0, 0);
  // Four gems stand in a ring and the fifth on top. For i = 1 the angle is a quarter turn, so the
  // gem sits at (0, 3.7, 1.6), and turning it by minus the angle points its own x axis outward.
  // Each has its own material, so one can be coloured without the others.
  const gems = [0, 1, 2, 3, 4].map((i) => {
    const gem = new Mesh(view.look.box, new MeshBasicMaterial());
    const angle = (i * Math.PI) / 2;
    if (i < 4) {
      gem.position.set(1.6 * Math.cos(angle), 3.7, 1.6 * Math.sin(angle));
      gem.rotation.y = -angle;
      gem.scale.setScalar(0.44);
    } else {
      gem.position.y = 4.75;
      gem.rotation.y = 0.78;
      gem.scale.set(0.5, 0.92, 0.5);
    }
    crown.add(gem);
    return gem;
  });
  const look = {
    map: glowTexture(),
    color: 0xffd060,
    blending: AdditiveBlending,
    transparent: true,
    depthWrite: false,
  };
  const halo = new Sprite(new SpriteMaterial(look));
  halo.position.y = 4.25;
  halo.scale.setScalar(6);
  crown.add(halo);
  crown.visible = false;
  return { crown, gems, halo };
}

/** Made once; he hides until his night. */
export function kingFigure(view: CubeRealmView): SquareKing {
  if (view.king.figure) return view.king.figure;
  const g = new Group();
  g.scale.setScalar(KING_SCALE);
  g.visible = false;
  const torso = group(g, 0, 1.65, 0);
  const cape = group(torso, -1.8, 3.35, 0);
  const arms = [group(torso, 0.1, 3.05, -2.12), group(torso, 0.1, 3.05, 2.12)] as const;
  const legs = [group(g, 0, 1.65, -0.85), group(g, 0, 1.65, 0.85)] as const;
  const kit = kingParts(view.low);
  const parts: Mesh[] = [];
  const gN: Mesh[] = [];
  const raging: Mesh[] = [];
  // The three meshes share one offset and parent, so the glows stay on the solid however the limb
  // moves.
  const hang = ([solid, calm, rage]: KingPart, parent: Object3D, y = 0): void => {
    const add = (geometry: BufferGeometry, material: Material): Mesh => {
      const mesh = new Mesh(geometry, material);
      mesh.position.y = y;
      parent.add(mesh);
      return mesh;
    };
    const part = add(solid, view.king.material);
    part.castShadow = view.shadows;
    parts.push(part);
    gN.push(add(calm, view.look.shine));
    raging.push(add(rage, view.look.shine));
  };
  // The body goes first because kingShards takes parts[0] for it. Its -1.65 undoes the torso's
  // height, so this geometry starts from the figure's own origin.
  hang(kit.body, torso, -1.65);
  hang(kit.cape, cape);
  for (const arm of arms) hang(kit.arm, arm);
  hang(kit.scep, arms[1], -3.1);
  for (const leg of legs) hang(kit.leg, leg);
  const [x, z] = KING_LANDING;
  // Only the record holds the landing place; the group is still at the origin.
  const boss: SquareKing = {
    group: g,
    torso,
    arms,
    legs,
    cape,
    parts,
    calm: gN,
    raging,
    face: Math.PI / 2,
    shotIn: 0,
    rage: -1,
    foot: 0,
    shedIn: 0,
    gone: false,
    x,
    z,
    ...buildCrown(view, torso),
    broken: -1,
  };
  view.scene.add(g);
  view.king.figure = boss;
  return boss;
}
