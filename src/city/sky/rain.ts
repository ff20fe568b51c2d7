import {
  BufferGeometry,
  Float32BufferAttribute,
  LineBasicMaterial,
  LineSegments,
  type PerspectiveCamera,
  type Scene,
  Vector3,
} from 'three';
import { seededRandom } from '../../core/rand';
import { type RainBox, rainFootprint } from './footprint';

/** Falling streaks that the graphics card moves: each frame only tells it where the box of drops lies. */

/** The camera's usual distance: from there one unit of scale is one. */
const USUAL_DIST = 72;
/** Metres at scale 1. */
const HEIGHT = 30;
const STREAK = 1.3;
/** Metres a second at scale 1. */
const FALL = 34;
const DRIFT = 4;
/** How far the near layer reaches, in distances from camera to target. */
const REACH = 1.3;
/** Ground that the whole number of drops is spread over. */
const AREA = 3000;
const NEAR_MOST = 3;
const FAR = { streak: 1.6, height: 1.6, worth: 1.5 } as const;

const wrap = (v: number): number => v - Math.floor(v);

class RainLayer {
  private readonly mesh: LineSegments<BufferGeometry, LineBasicMaterial>;
  private readonly uO = { value: new Vector3() };
  private readonly uS = { value: new Vector3(1, 1, 1) };
  private readonly uL = { value: 1 };
  private cx = Number.NaN;
  private cz = Number.NaN;
  private n = -1;

  constructor(
    scene: Scene,
    private readonly alpha: number,
  ) {
    const look = new LineBasicMaterial({ color: 0xc8d8ec, transparent: true, opacity: 0, depthWrite: false });
    look.onBeforeCompile = (shader) => {
      Object.assign(shader.uniforms, { rainO: this.uO, rainS: this.uS, rainL: this.uL });
      shader.vertexShader = shader.vertexShader
        .replace(
          '#include <common>',
          '#include <common>\nattribute float tip;\nuniform vec3 rainO;\nuniform vec3 rainS;\nuniform float rainL;',
        )
        .replace(
          '#include <begin_vertex>',
          `vec3 drop = fract( position - rainO );
vec3 transformed = vec3( ( 2.0 * drop.x - 1.0 ) * rainS.x, drop.y * rainS.y, ( 2.0 * drop.z - 1.0 ) * rainS.z );
transformed += tip * rainL * vec3( ${(STREAK * DRIFT) / FALL}, ${STREAK}, 0.0 );`,
        );
    };
    look.customProgramCacheKey = () => 'rain-gpu2';
    this.mesh = new LineSegments(new BufferGeometry(), look);
    this.mesh.frustumCulled = false;
    this.mesh.visible = false;
    this.mesh.userData.noBatch = true;
    scene.add(this.mesh);
  }

  hide(): void {
    this.mesh.visible = false;
  }

  draw(box: RainBox, drops: number, scale: number, height: number, strength: number, dt: number): void {
    const [cx, cz] = [(box.x0 + box.x1) / 2, (box.z0 + box.z1) / 2];
    const [hx, hz] = [(box.x1 - box.x0) / 2, (box.z1 - box.z0) / 2];
    this.count(drops);
    this.mesh.visible = this.n > 0;
    const step = Math.min(0.1, dt);
    const [mx, mz] = Number.isNaN(this.cx) ? [0, 0] : [cx - this.cx, cz - this.cz];
    // What the box moves the drops move back in it, so they stay where they were over the land.
    const { value: offset } = this.uO;
    offset.x = wrap(offset.x + (mx + DRIFT * scale * step) / (2 * hx));
    offset.y = wrap(offset.y + (FALL * scale * step) / height);
    offset.z = wrap(offset.z + mz / (2 * hz));
    this.uS.value.set(hx, height, hz);
    // From afar drops grow less than the land that one sees, or they would be as long as houses.
    this.uL.value = Math.min(scale, Math.sqrt(scale));
    this.mesh.position.set(cx, 0, cz);
    this.mesh.material.opacity = this.alpha * strength;
    [this.cx, this.cz] = [cx, cz];
  }

  private count(drops: number): void {
    const n = Math.max(0, Math.round(drops));
    if (n === this.n) return;
    this.n = n;
    const room = this.mesh.geometry.getAttribute('tip')?.count ?? 0;
    if (room < 2 * n) {
      this.mesh.geometry.dispose();
      this.mesh.geometry = dropGeometry(Math.ceil(1.25 * n));
    }
    this.mesh.geometry.setDrawRange(0, 2 * n);
  }
}

/** Each drop has its fixed place in a unit box, once for its lower and once for its upper end. */
function dropGeometry(drops: number): BufferGeometry {
  const random = seededRandom(77);
  const places: number[] = [];
  const tips: number[] = [];
  for (let i = 0; i < drops; i++) {
    const at = [random(), random(), random()];
    places.push(...at, ...at);
    tips.push(0, 1);
  }
  return new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(places, 3))
    .setAttribute('tip', new Float32BufferAttribute(tips, 1));
}

export class RainFx {
  private readonly near: RainLayer;
  private readonly far: RainLayer;
  private base = 1400;
  private readonly bn: RainBox = { x0: 0, x1: 0, z0: 0, z1: 0 };
  private readonly bf: RainBox = { x0: 0, x1: 0, z0: 0, z1: 0 };

  constructor(scene: Scene) {
    this.near = new RainLayer(scene, 0.45);
    this.far = new RainLayer(scene, 0.35);
  }

  setDensity(drops: number): void {
    this.base = Math.max(0, drops);
  }

  update(strength: number, dt: number, camera: PerspectiveCamera, target: Vector3, fogFar: number): void {
    const { near, far, base, bn, bf } = this;
    if (strength <= 0 || !base) {
      near.hide();
      far.hide();
      return;
    }
    const dist = camera.position.distanceTo(target);
    const scale = Math.max(0.2, dist / USUAL_DIST);
    const height = HEIGHT * scale;
    const reach = Math.min(REACH * dist, fogFar);
    rainFootprint(camera, reach, height, scale, bn);
    const area = (bn.x1 - bn.x0) * (bn.z1 - bn.z0);
    near.draw(bn, Math.min(NEAR_MOST * base, (base * area) / (AREA * scale * scale)), scale, height, strength, dt);
    if (reach >= fogFar) {
      far.hide();
      return;
    }
    rainFootprint(camera, fogFar, height * FAR.height, scale, bf);
    if ((bf.x1 - bf.x0) * (bf.z1 - bf.z0) < FAR.worth * area) far.hide();
    else far.draw(bf, base, scale * FAR.streak, height * FAR.height, strength, dt);
  }
}
