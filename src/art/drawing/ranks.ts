import {
  BufferAttribute,
  BufferGeometry,
  DataTexture,
  FloatType,
  InstancedMesh,
  type Material,
  Mesh,
  MeshDepthMaterial,
  type Object3D,
  RGBAFormat,
  type Vector3,
  type WebGLProgramParametersWithUniforms,
} from 'three';
import { vertexCount } from './batch';
import type { askIndexForms } from './forms';
import { Grove, type Stand } from './grove';
import { HIDDEN_MASK, inTime } from './variants';

/**
 * All heroes with all that they carry in one call. Alone, a hero moves his limbs by morph targets, up to 17 of them; here
 * each figure has the weights of its pose in a texture, and each vertex knows how it follows them.
 */

const ROOM = { v: 80_000, i: 1_200_000 } as const;
/** Figures, and those of one shape. */
const [MOST, MOST_ALIKE] = [320, 48];
/** Larger shapes are those of machines: they would take the heroes' room. */
const MOST_VERTICES = 4000;
const TEXELS = 5;
const POSE = 4 * TEXELS;
const DEFAULT_MASK = 1;
const NOTHING: readonly number[] = [];

/** What a vertex has, and how many numbers each; a step, a lifted leg, or an arm that turns with its weapon or moves. */
const LAYOUT = {
  position: 3,
  normal: 3,
  color: 3,
  mat: 1,
  surf: 1,
  sway: 1,
  aStep: 4,
  aSit: 3,
  aTuck: 3,
  aArm: 4,
} as const;
const OWN = ['position', 'normal', 'color', 'mat', 'surf', 'sway'] as const;

const HEAD = /* glsl */ `
#include <batching_pars_vertex>
uniform highp sampler2D uPoses;
attribute vec4 aStep;
attribute vec3 aSit;
attribute vec3 aTuck;
attribute vec4 aArm;
vec4 poseOf( const in int part ) {
  return texelFetch( uPoses, ivec2( part, int( getIndirectIndex( gl_DrawID ) ) + gl_InstanceID ), 0 );
}
`;
/** Light on a turned arm falls on its turned faces. */
const NORMAL = /* glsl */ `
#include <morphnormal_vertex>
if ( aStep.w > 0.0 ) {
  mat3 arm = mat3( 1.0 ) + transpose( mat3( poseOf( 1 ).xyz, poseOf( 2 ).xyz, poseOf( 3 ).xyz ) );
  mat3 turned = mat3( cross( arm[ 1 ], arm[ 2 ] ), cross( arm[ 2 ], arm[ 0 ] ), cross( arm[ 0 ], arm[ 1 ] ) );
  objectNormal = mix( objectNormal, turned * objectNormal, aStep.w );
}
`;
const POSITION = /* glsl */ `
{
  vec4 legs = poseOf( 0 );
  vec4 row1 = poseOf( 1 );
  vec4 row2 = poseOf( 2 );
  vec4 row3 = poseOf( 3 );
  vec4 hand = poseOf( 4 );
  transformed += vec3( legs.x * aStep.x, legs.y * aStep.y + legs.z * aStep.z, 0.0 ) + legs.w * aSit + row1.w * aTuck;
  transformed += vec3( dot( row1.xyz, aArm.xyz ), dot( row2.xyz, aArm.xyz ), dot( row3.xyz, aArm.xyz ) );
  transformed += max( aArm.w, 0.0 ) * hand.xyz + max( - aArm.w, 0.0 ) * vec3( row2.w, row3.w, hand.w );
}
#include <morphtarget_vertex>
`;

function bend(material: Material, poses: DataTexture): void {
  const before = material.onBeforeCompile;
  const key = `ranks ${material.customProgramCacheKey()}`;
  material.onBeforeCompile = (shader: WebGLProgramParametersWithUniforms, renderer) => {
    before.call(material, shader, renderer);
    shader.uniforms.uPoses = { value: poses };
    shader.vertexShader = shader.vertexShader
      .replace('#include <batching_pars_vertex>', HEAD)
      .replace('#include <morphnormal_vertex>', NORMAL)
      .replace('#include <morphtarget_vertex>', POSITION);
  };
  material.customProgramCacheKey = () => key;
}

/** The shape of a hero, or of a thing that he carries, as it is drawn here. */
function rankShape(geometry: BufferGeometry): BufferGeometry {
  const { count } = geometry.getAttribute('position');
  const lists = Object.fromEntries(
    Object.entries(LAYOUT).map(([name, size]) => [name, new Float32Array(count * size)]),
  ) as Record<keyof typeof LAYOUT, Float32Array>;
  for (const name of OWN) {
    const from = geometry.getAttribute(name);
    const size = LAYOUT[name];
    if (from)
      for (let i = 0; i < count; i++)
        for (let k = 0; k < size; k++) lists[name][i * size + k] = from.getComponent(i, k);
  }
  writeLimbs(geometry, lists);
  const shape = new BufferGeometry();
  for (const name in LAYOUT) {
    const key = name as keyof typeof LAYOUT;
    shape.setAttribute(name, new BufferAttribute(lists[key], LAYOUT[key]));
  }
  // Behind its own corners a shape may have those of lighter forms.
  const { start, count: length } = geometry.drawRange;
  const corners = geometry.index?.array ?? Uint32Array.from({ length: count }, (_, i) => i);
  return shape.setIndex(
    new BufferAttribute(Uint32Array.from(corners.slice(start, start + Math.min(length, corners.length))), 1),
  );
}

/** Where each kind of move stands among a hero's morph targets; those that he hasn't are missing. */
interface Moves {
  readonly steps: boolean;
  readonly sit?: number;
  readonly tuck?: number;
  /** The first of his weapon arm; it turns with the weapon, or his hand moves. */
  readonly arm?: number;
  readonly turns: boolean;
  /** The first of the hand that follows. */
  readonly follow?: number;
}

function movesOf({ morphAttributes, userData }: BufferGeometry): Moves {
  const { sit, tuck, arm, armN = 0, rig } = userData.mc ?? {};
  const steps = (morphAttributes.position?.length ?? 0) > 0 && sit >= 3;
  return { steps, sit, tuck, arm, turns: Boolean(rig?.rot), ...(rig?.lk && { follow: arm + armN - 3 }) };
}

function writeLimbs(geometry: BufferGeometry, to: Record<'aStep' | 'aSit' | 'aTuck' | 'aArm', Float32Array>): void {
  const targets = geometry.morphAttributes.position;
  if (!targets) return;
  const { steps, sit = -1, tuck = -1, arm = -1, turns, follow = -1 } = movesOf(geometry);
  const at = (target: number, i: number, axis: number): number => targets[target]?.getComponent(i, axis) ?? 0;
  const turned = geometry.getAttribute('armRot');
  const { count } = geometry.getAttribute('position');
  for (let i = 0; i < count; i++) {
    if (steps) to.aStep.set([at(0, i, 0), at(1, i, 1), at(2, i, 1)], 4 * i);
    for (let axis = 0; axis < 3; axis++) {
      to.aSit[3 * i + axis] = at(sit, i, axis);
      to.aTuck[3 * i + axis] = at(tuck, i, axis);
      if (turns) to.aArm[4 * i + axis] = at(arm + axis, i, 0);
    }
    if (turned) to.aStep[4 * i + 3] = turned.getX(i);
    to.aArm[4 * i + 3] = (turns ? 0 : at(arm, i, 0)) - at(follow, i, 0);
  }
}

/** Beasts have limbs or bones of their own, of which the pose here knows nothing. */
const movesAsHeroes = ({ attributes, morphAttributes, userData }: BufferGeometry): boolean =>
  attributes.skinIndex === undefined && (morphAttributes.position === undefined || userData.mc !== undefined);

/** Writes the weights of a figure's morph targets as the shader reads them. */
function writePose(weights: readonly number[], moves: Moves, to: Float32Array, at: number): void {
  const { steps, sit = -1, tuck = -1, arm = -1, turns, follow = -1 } = moves;
  to.fill(0, at, at + POSE);
  if (steps) for (let i = 0; i < 3; i++) to[at + i] = weights[i] ?? 0;
  to[at + 3] = weights[sit] ?? 0;
  to[at + 7] = weights[tuck] ?? 0;
  for (let row = 0; row < 3; row++) {
    if (turns) for (let k = 0; k < 3; k++) to[at + 4 * (row + 1) + k] = weights[arm + 3 * row + k] ?? 0;
    else to[at + 16 + row] = weights[arm + row] ?? 0;
    to[at + 11 + 4 * row] = follow < 0 ? 0 : (weights[follow + row] ?? 0);
  }
}

/** Those of one shape. */
interface Rank extends Stand {
  readonly dst: InstancedMesh;
  nearest: number;
  readonly moves: Moves;
  readonly poses: Float32Array;
}

export class Ranks extends Grove {
  private readonly poses: DataTexture;
  /** Nothing for shapes that are drawn on their own. */
  private readonly ranks = new Map<BufferGeometry, Rank | null>();
  /** Whom it draws, and since which picture. */
  private readonly taken = new Map<Mesh, number>();
  private picture = 0;
  private figures = 0;
  private readonly eye = { x: 0, y: 0, z: 0 };
  /** Until the card has its program everybody is drawn on his own. */
  ready = false;

  constructor(
    /** What those wear whom it draws. */
    readonly look: Material,
    /** The same look, for itself alone. */
    private readonly own: Material,
    ask: typeof askIndexForms,
  ) {
    const layout = rankShape(
      new BufferGeometry().setAttribute('position', new BufferAttribute(new Float32Array(9), 3)),
    );
    super(own, layout, ask, ROOM);
    // It draws those who were seen before: they would vanish.
    this.userData.neverWaits = true;
    this.poses = new DataTexture(new Float32Array(MOST * POSE), TEXELS, MOST, RGBAFormat, FloatType);
    this.customDepthMaterial = new MeshDepthMaterial();
    for (const one of [own, this.customDepthMaterial]) bend(one, this.poses);
  }

  // Each picture: `begin`, one `put` for each mesh that is seen, `end`

  begin({ x, y, z }: Vector3): void {
    Object.assign(this.eye, { x, y, z });
    this.picture++;
    this.figures = 0;
    for (const rank of this.ranks.values()) {
      if (!rank) continue;
      rank.dst.count = 0;
      rank.nearest = Number.POSITIVE_INFINITY;
    }
  }

  /** Draws it in its place, if it wears this look, and throws and takes shadows as all others here do. */
  put(mesh: Mesh): void {
    if (!this.ready || this.figures === MOST || mesh.material !== this.look) return;
    if (mesh.castShadow !== this.castShadow || mesh.receiveShadow !== this.receiveShadow) return;
    const rank = this.rankOf(mesh.geometry);
    if (!rank || rank.dst.count === MOST_ALIKE) return;
    const { dst, moves, poses } = rank;
    const { elements } = mesh.matrixWorld;
    dst.instanceMatrix.array.set(elements, 16 * dst.count);
    writePose(mesh.morphTargetInfluences ?? NOTHING, moves, poses, POSE * dst.count);
    const { x, y, z } = this.eye;
    rank.nearest = Math.min(rank.nearest, Math.hypot(elements[12] - x, elements[13] - y, elements[14] - z));
    dst.count++;
    this.figures++;
    mesh.layers.mask = HIDDEN_MASK;
    this.taken.set(mesh, this.picture);
  }

  /** All that is seen of a thing. */
  putAll(thing: Object3D): void {
    if (!thing.visible) return;
    if (thing instanceof Mesh) this.put(thing);
    for (const part of thing.children) this.putAll(part);
  }

  end(): void {
    for (const [mesh, picture] of this.taken) if (picture !== this.picture) this.giveBack(mesh);
    for (const rank of this.ranks.values()) if (rank?.dst.count) rank.dst.instanceMatrix.needsUpdate = true;
    this.lay();
  }

  override dispose(): void {
    for (const mesh of this.taken.keys()) this.giveBack(mesh);
    // Heroes' shapes outlive a battle.
    for (const geometry of this.ranks.keys()) geometry.removeEventListener('dispose', this.forget);
    this.poses.dispose();
    this.own.dispose();
    this.customDepthMaterial?.dispose();
    super.dispose();
  }

  private giveBack(mesh: Mesh): void {
    if (mesh.layers.mask === HIDDEN_MASK) mesh.layers.mask = DEFAULT_MASK;
    this.taken.delete(mesh);
  }

  private rankOf(geometry: BufferGeometry): Rank | null {
    // Whoever finds no room waits until others have left.
    if (!this.ranks.has(geometry) && this.fits(geometry)) inTime(() => this.meet(geometry));
    return this.ranks.get(geometry) ?? null;
  }

  private meet(geometry: BufferGeometry): void {
    const joins = movesAsHeroes(geometry) && vertexCount(geometry) <= MOST_VERTICES;
    this.ranks.set(geometry, joins ? this.enlist(geometry) : null);
    geometry.addEventListener('dispose', this.forget);
  }

  private enlist(geometry: BufferGeometry): Rank {
    const dst = new InstancedMesh(rankShape(geometry), this.look, MOST_ALIKE);
    const poses = new Float32Array(MOST_ALIKE * POSE);
    dst.userData.poses = poses;
    // Whether they do is up to the ranks as a whole.
    dst.castShadow = true;
    dst.count = 0;
    const rank = { dst, moves: movesOf(geometry), poses, nearest: Number.POSITIVE_INFINITY, form: 0 };
    this.take(rank, dst);
    return rank;
  }

  private readonly forget = ({ target }: { readonly target: BufferGeometry }): void => {
    const rank = this.ranks.get(target);
    if (rank) this.drop(rank.dst);
    this.ranks.delete(target);
    target.removeEventListener('dispose', this.forget);
  };

  protected override layMore(places: InstancedMesh, from: number): void {
    const poses = places.userData.poses as Float32Array;
    (this.poses.image.data as Float32Array).set(poses.subarray(0, POSE * places.count), POSE * from);
    this.poses.needsUpdate = true;
  }
}
