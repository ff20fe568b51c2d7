import {
  Color,
  type ColorRepresentation,
  DataTexture,
  DynamicDrawUsage,
  InstancedMesh,
  LinearFilter,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  MeshPhongMaterial,
  PlaneGeometry,
  type Scene,
  Vector3,
} from 'three';
import { clamp01 } from '../../core/math';
import { withDetail } from './detail';
import { addHeroLook, type HeroLookUniforms } from './heroshader';
import { RIGHT_ANGLE } from './kit';

/**
 * The material of all heroes: metal and gems shine by the `surf` of a vertex, cloth streams and eyes blink by its
 * `sway`, and edges away from the sun light up, so that a small figure reads from high above.
 */

const SWAY = 0.03;
/** The clock starts over each hour, before the shader's sines get coarse. */
const SWAY_CLOCK = 3600;
const SOFT_LOOK = { rim: 0.55, env: 0.6, spec: 0.55 } as const;
const FULL_LOOK = { rim: 1, env: 1, spec: 1.5 } as const;

function lookUniforms(): HeroLookUniforms {
  return {
    uRimCol: { value: new Color(0) },
    uRimSun: { value: new Vector3(0.5, 0.8, 0.3) },
    uEnvSky: { value: new Color(0) },
    uEnvGround: { value: new Color(0) },
    uSwayT: { value: 0 },
    uSwayA: { value: SWAY },
    uSpecMax: { value: FULL_LOOK.spec },
  };
}

const shared = lookUniforms();

/** Adds the look to a Phong material, after what its shader was patched with before. */
function rimPatch<T extends Material>(material: T, uniforms: HeroLookUniforms, programKey: string): T {
  const before = material.onBeforeCompile;
  material.onBeforeCompile = (shader, renderer) => {
    before.call(material, shader, renderer);
    addHeroLook(shader, uniforms);
  };
  material.customProgramCacheKey = () => programKey;
  return material;
}

const phong = (): MeshPhongMaterial => new MeshPhongMaterial({ vertexColors: true, specular: 0, shininess: 30 });

export function heroMaterial(): MeshPhongMaterial {
  return rimPatch(withDetail(phong()), shared, 'detail-hero-surf-sway');
}

function applyHeroLook(
  uniforms: HeroLookUniforms,
  light: Color,
  ground: Color,
  strength: number,
  sunHeight: number,
  sun: Vector3,
  env: Color | null,
  soft: boolean,
): void {
  const look = soft ? SOFT_LOOK : FULL_LOOK;
  // A low sun draws stronger edges.
  const rim = (0.75 + 0.35 * clamp01((0.55 - sunHeight) / 0.4)) * Math.min(1.6, strength) * look.rim;
  uniforms.uRimCol.value.copy(light).multiplyScalar(rim);
  uniforms.uRimSun.value.copy(sun);
  const mirrored = strength * look.env;
  uniforms.uEnvSky.value.copy(env ?? light).multiplyScalar((env ? 0.22 : 0.36) * mirrored);
  uniforms.uEnvGround.value.copy(env ?? ground).multiplyScalar((env ? 0.06 : 0.36) * mirrored);
  uniforms.uSpecMax.value = look.spec;
}

/** The light of the hour for all heroes; `env` is what metal mirrors in place of light and ground. */
export function setHeroLook(
  light: Color,
  ground: Color,
  strength: number,
  sunHeight: number,
  sun: Vector3,
  env: Color | null = null,
  soft = false,
): void {
  applyHeroLook(shared, light, ground, strength, sunHeight, sun, env, soft);
}

export function setHeroSway(seconds: number, factor = 1): void {
  shared.uSwayT.value = seconds % SWAY_CLOCK;
  shared.uSwayA.value = SWAY * factor;
}

/** For figures in a light of their own, such as portraits: they neither sway nor blink. */
export function figureMaterial(
  light: ColorRepresentation,
  ground: ColorRepresentation,
  strength: number,
  sun: Vector3,
): MeshPhongMaterial {
  const uniforms = lookUniforms();
  applyHeroLook(uniforms, new Color(light), new Color(ground), strength, 1, sun, null, true);
  uniforms.uSwayA.value = 0;
  return rimPatch(phong(), uniforms, 'hero-surf-fig');
}

// Soft dark spots under figures and beside houses, where real shadows are off or faint

/** Spots are larger while they stand in for real shadows. */
export const BLOB_GROW = 1.35;
/** How far they then shift away from the sun, in their own radii. */
export const BLOB_SHIFT = 0.45;

const OPACITY = 0.6;
const TEXELS = 64;
/** Yards and beds lie no higher. */
const YARD = 0.12;

/** How dark a shadow is at a place, both from -1 to 1. */
type Shape = (x: number, y: number) => number;

/** Darkest in the middle. */
const round: Shape = (x, y) => {
  const d = Math.min(1, Math.hypot(x, y));
  return (1 - d * d) ** 1.8 * (1 - 0.25 * d);
};

function shadowTexture(dark: Shape): DataTexture {
  const texels = new Uint8Array(TEXELS * TEXELS * 4).fill(255);
  const place = (texel: number): number => (2 * texel + 1) / TEXELS - 1;
  for (let i = 0; i < TEXELS * TEXELS; i++) {
    texels[i * 4 + 3] = Math.round(255 * dark(place(i % TEXELS), place(Math.floor(i / TEXELS))));
  }
  const texture = new DataTexture(texels, TEXELS, TEXELS);
  texture.magFilter = texture.minFilter = LinearFilter;
  texture.needsUpdate = true;
  return texture;
}

const matrix = new Matrix4();

/** Each frame: `begin`, one `put` for each figure, `end`. */
export class ShadowDecals {
  private readonly square = new PlaneGeometry(1, 1).rotateX(-RIGHT_ANGLE);
  private readonly material = new MeshBasicMaterial({
    transparent: true,
    opacity: OPACITY,
    depthWrite: false,
    // Never fights with the ground it lies on.
    polygonOffset: true,
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  });
  private mesh: InstancedMesh;
  private count = 0;
  private grow = 1;
  private shiftX = 0;
  private shiftZ = 0;

  constructor(
    private readonly scene: Scene,
    private capacity = 256,
    color = 0x1a140c,
    shape = round,
  ) {
    this.material.color.set(color);
    this.material.map = shadowTexture(shape);
    this.mesh = this.layer();
  }

  private layer(): InstancedMesh {
    const mesh = new InstancedMesh(this.square, this.material, this.capacity);
    mesh.instanceMatrix.setUsage(DynamicDrawUsage);
    mesh.count = 0;
    mesh.frustumCulled = false;
    mesh.visible = false;
    this.scene.add(mesh);
    return mesh;
  }

  private widen(): void {
    const old = this.mesh;
    this.capacity *= 2;
    this.mesh = this.layer();
    this.mesh.instanceMatrix.array.set(old.instanceMatrix.array);
    this.scene.remove(old);
    old.dispose();
  }

  begin(grow = 1, shiftX = 0, shiftZ = 0): void {
    this.count = 0;
    this.grow = grow;
    this.shiftX = shiftX;
    this.shiftZ = shiftZ;
  }

  /** `k` is 1 for a figure on the ground and smaller the higher it is. */
  put(x: number, y: number, z: number, radius: number, k: number): void {
    if (this.count === this.capacity) this.widen();
    const r = radius * this.grow;
    const size = 2 * r * (0.75 + 0.25 * k);
    matrix.makeScale(size, 1, size).setPosition(x + this.shiftX * r, y + 0.03, z + this.shiftZ * r);
    this.mesh.setMatrixAt(this.count++, matrix);
  }

  /** A long one from what stands there, along the shape's `x`: its top's shadow falls `dx` and `dz` away. */
  cast(x: number, z: number, radius: number, dx: number, dz: number): void {
    if (this.count === this.capacity) this.widen();
    const far = Math.hypot(dx, dz) || 1;
    const [wide, long] = [2 * radius, radius + far];
    const [ux, uz] = [dx / far, dz / far];
    const [cx, cz] = [x + 0.5 * long * ux, z + 0.5 * long * uz];
    matrix.set(ux * long, 0, -uz * wide, cx, 0, 1, 0, YARD, uz * long, 0, ux * wide, cz, 0, 0, 0, 1);
    this.mesh.setMatrixAt(this.count++, matrix);
  }

  end(strength: number): void {
    const { mesh, count } = this;
    mesh.visible = strength > 0.01 && count > 0;
    this.material.opacity = OPACITY * Math.min(1, strength);
    if (count === 0 && mesh.count === 0) return;
    mesh.count = count;
    mesh.instanceMatrix.needsUpdate = true;
  }

  dispose(): void {
    this.scene.remove(this.mesh);
    this.mesh.dispose();
    this.square.dispose();
    this.material.map?.dispose();
    this.material.dispose();
  }
}
