import {
  BatchedMesh,
  DataTexture,
  Euler,
  FloatType,
  Matrix4,
  MeshDepthMaterial,
  MeshLambertMaterial,
  Quaternion,
  RGBAFormat,
  type Scene,
  Vector3,
  type WebGLProgramParametersWithUniforms,
} from 'three';
import { withDetail } from '../../art/models/detail';

/** All people and what they hold and sit on, in one draw call; each has a place and a pose of its own. */

/** Of the moves that bodies know, how much of each: legs and arms from 0 to 1, the step from -1 to 1. */
export interface Pose {
  step: number;
  leftLeg: number;
  rightLeg: number;
  sit: number;
  leftArm: number;
  rightArm: number;
}

const FLOATS = 8;

const HEAD = /* glsl */ `
uniform highp sampler2D uPoses;
attribute vec4 aBend;
attribute float aLimb;
`;
// Arms turn about the shoulder, 0.8 up; they swing against the legs.
const BODY = /* glsl */ `
#include <begin_vertex>
{
  int who = int( getIndirectIndex( gl_DrawID ) );
  vec4 legs = texelFetch( uPoses, ivec2( 0, who ), 0 );
  vec2 arms = texelFetch( uPoses, ivec2( 1, who ), 0 ).xy;
  bool left = aLimb == 1.0 || aLimb == 3.0;
  transformed.xy += legs.x * vec2( aBend.x, 0.0 ) + legs.w * aBend.zw;
  transformed.y += ( left ? legs.y : legs.z ) * aBend.y;
  if ( aLimb == 3.0 || aLimb == 4.0 ) {
    float angle = left ? 1.3 * arms.x - 0.25 * legs.x : 1.3 * arms.y + 0.25 * legs.x;
    float c = cos( angle );
    float s = sin( angle );
    transformed.xy = vec2( 0.0, 0.8 ) + mat2( c, s, - s, c ) * ( transformed.xy - vec2( 0.0, 0.8 ) );
  }
}`;

const spot = new Vector3();
const size = new Vector3();
const turn = new Euler(0, 0, 0, 'YXZ');
const facing = new Quaternion();
const matrix = new Matrix4();
const held = new Matrix4();

export class Crowd extends BatchedMesh {
  private readonly poses: Float32Array;
  private readonly poseTexture: DataTexture;

  constructor(scene: Scene, count: number, vertices: number, corners: number) {
    super(count, vertices, corners, withDetail(new MeshLambertMaterial({ vertexColors: true })));
    this.poses = new Float32Array(count * FLOATS);
    this.poseTexture = new DataTexture(this.poses, 2, count, RGBAFormat, FloatType);
    this.customDepthMaterial = new MeshDepthMaterial();
    for (const material of [this.material, this.customDepthMaterial]) this.bend(material);
    this.sortObjects = false;
    this.frustumCulled = false;
    this.castShadow = this.receiveShadow = true;
    this.userData.noBatch = true;
    scene.add(this);
  }

  private bend(material: Crowd['customDepthMaterial'] & object): void {
    const before = material.onBeforeCompile;
    const key = `folk ${material.customProgramCacheKey()}`;
    material.onBeforeCompile = (shader: WebGLProgramParametersWithUniforms, renderer) => {
      before.call(material, shader, renderer);
      shader.uniforms.uPoses = { value: this.poseTexture };
      shader.vertexShader = HEAD + shader.vertexShader.replace('#include <begin_vertex>', BODY);
    };
    material.customProgramCacheKey = () => key;
  }

  /** Brings on one more of an added geometry, hidden; the answer is its number in the crowd. */
  join(geometry: number): number {
    const id = this.addInstance(geometry);
    this.setVisibleAt(id, false);
    return id;
  }

  pose(id: number, pose: Pose): void {
    const at = id * FLOATS;
    this.poses[at] = pose.step;
    this.poses[at + 1] = pose.leftLeg;
    this.poses[at + 2] = pose.rightLeg;
    this.poses[at + 3] = pose.sit;
    this.poses[at + 4] = pose.leftArm;
    this.poses[at + 5] = pose.rightArm;
    this.poseTexture.needsUpdate = true;
  }

  /** A positive pitch leans back, a positive roll to the right. */
  place(id: number, x: number, y: number, z: number, yaw: number, scale = 1, roll = 0, pitch = 0): void {
    facing.setFromEuler(turn.set(roll, yaw, pitch));
    this.setMatrixAt(id, matrix.compose(spot.set(x, y, z), facing, size.setScalar(scale)));
  }

  /** Puts a tool into its holder's hands: a point of his body, and the tool's own turns. */
  hold(id: number, holder: number, x: number, y: number, z: number, roll: number, pitch: number): void {
    facing.setFromEuler(turn.set(roll, 0, pitch));
    held.compose(spot.set(x, y, z), facing, size.setScalar(1));
    this.setMatrixAt(id, this.getMatrixAt(holder, matrix).multiply(held));
  }

  /** Where a point of somebody or something is in the city. */
  pointOf(id: number, point: readonly [number, number, number], out: Vector3): Vector3 {
    return out.set(...point).applyMatrix4(this.getMatrixAt(id, matrix));
  }
}
