/*
 * Adds swaying bones, glowing corners, a point light and rising motes to a rigged body. In each
 * `advance` the base class goes first, then the sway is laid over its bones, and flash, glow,
 * light and motes are worked out from the state it left. All of them are scaled by how much life
 * is left in the clip, so they sink together when he falls still. The glow reaches the shader
 * through uniform objects that figure and material share.
 */
import {
  AdditiveBlending,
  type Bone,
  type BufferGeometry,
  Color,
  InstancedMesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Object3D,
  OctahedronGeometry,
  PointLight,
  SkinnedMesh,
} from 'three';
import { smoothstep } from '../../core/math';
import type { GuardianLook } from '../models/bosses/keepmodels';
import { RigBody, type RigManner } from './rigfigure';

/** A guardian of the Stone Hall: his light swells with every blow, and motes rise around him. */

const GUARDIAN: RigManner = { turn: 4.5, breath: 0.014, twitch: 0.07 };
const FLASH = new Color(0xff3020);
const MOTE_COUNT = 26;
const LIGHT_STRENGTH = 26;
/** The glow of a blow is gone so long after it, in seconds of its clip. */
const AFTERGLOW = 0.4;

/**
 * Shared by all guardians, so one figure must not dispose of it. `place` is a scratch object that
 * only serves to build matrices.
 */
const moteShape = new OctahedronGeometry(0.09);
const place = new Object3D();

interface GlowUniforms {
  readonly uGlow: { value: number };
  readonly uFlash: { value: Color };
}

/** Bright, strongly coloured corners shine by themselves; all guardians share the program. */
function glowMaterial(uniforms: GlowUniforms): MeshLambertMaterial {
  const material = new MeshLambertMaterial({ vertexColors: true });
  // With one key for all, the patched shader text must not differ between figures; what differs
  // has to go through the uniforms.
  material.customProgramCacheKey = () => 'rigboss';
  // A corner shines when its strongest channel is above 0.86 and stands more than 0.28 above the
  // weakest, so white stays dull however bright it is.
  material.onBeforeCompile = (shader) => {
    Object.assign(shader.uniforms, uniforms);
    shader.fragmentShader = shader.fragmentShader
      .replace('#include <common>', '#include <common>\nuniform float uGlow;\nuniform vec3 uFlash;')
      .replace(
        '#include <emissivemap_fragment>',
        /* glsl */ `#include <emissivemap_fragment>
        float most = max(vColor.r, max(vColor.g, vColor.b));
        float least = min(vColor.r, min(vColor.g, vColor.b));
        float shine = smoothstep(0.86, 0.98, most) * smoothstep(0.28, 0.5, most - least);
        totalEmissiveRadiance += vColor.rgb * (shine * uGlow * 1.3 + 0.06) + uFlash;`,
      );
  };
  return material;
}

export class RigBossFigure extends RigBody {
  private readonly bones = new Map<string, Bone>();
  private readonly light: PointLight;
  private readonly motes: InstancedMesh;
  private readonly moteMat: MeshBasicMaterial;
  private spin = 0;

  constructor(
    geometry: BufferGeometry,
    private readonly own: GuardianLook,
    private readonly shine: GlowUniforms = { uGlow: { value: 1 }, uFlash: { value: new Color(0) } },
  ) {
    super(geometry, { scale: own.scale, lift: 0, material: glowMaterial(shine), manner: GUARDIAN });
    // Without a skeleton the map stays empty, and `wobble` passes over the bones it cannot find.
    if (this.mesh instanceof SkinnedMesh) for (const bone of this.mesh.skeleton.bones) this.bones.set(bone.name, bone);
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    const top = (geometry.boundingBox?.max.y ?? 0) * own.scale;
    this.barY = top + 0.5;
    this.userData.rad = own.rad;
    this.skillFx = [own.light, own.mote];
    this.light = new PointLight(own.light, LIGHT_STRENGTH, 18, 1.5);
    this.light.position.set(2.6, 0.75 * top, 0);
    this.turn.add(this.light);
    const glow = { transparent: true, opacity: 0.8, blending: AdditiveBlending, depthWrite: false };
    this.moteMat = new MeshBasicMaterial({ color: own.mote, ...glow });
    this.motes = new InstancedMesh(moteShape, this.moteMat, MOTE_COUNT);
    this.motes.frustumCulled = false;
    this.add(this.motes);
  }

  override advance(dt: number): void {
    super.advance(dt);
    // 1 in full motion, 0 when still. At 0 the glow keeps 15 percent of its strength.
    const live = 1 - this.clip.still;
    this.wobble(dt, live);
    const { uGlow, uFlash } = this.shine;
    const rage = this.rageK * live * (0.08 + 0.05 * Math.sin(6 * this.t));
    uFlash.value.copy(FLASH).multiplyScalar(0.22 * this.pain + rage);
    const glow = 0.85 + 0.15 * Math.sin(3 * this.t) + this.swell();
    uGlow.value = glow * (0.15 + 0.85 * live);
    this.light.intensity = LIGHT_STRENGTH * (0.2 + 0.8 * live) * (0.75 + 0.25 * glow);
    this.moteMat.opacity = 0.8 * (0.15 + 0.85 * live);
    this.drift(live);
  }

  private wobble(dt: number, live: number): void {
    const { idle, spin } = this.own;
    for (const [name, axis, amount, hz, phase = 0] of idle) {
      const bone = this.bones.get(name);
      // Added to the rotation, not set, so the bones must have been posed afresh in this step or
      // the sway would pile up.
      if (bone) bone.rotation[axis] += amount * Math.sin(this.t * 2 * Math.PI * hz + 1.7 * phase) * live;
    }
    if (!spin) return;
    // Turns on at a quarter of the speed when he is still.
    this.spin += dt * spin[1] * (0.25 + 0.75 * live);
    const bone = this.bones.get(spin[0]);
    if (bone) bone.rotation.y += this.spin;
  }

  /** More light while he winds up, less and less after the blow. */
  private swell(): number {
    const { swung } = this;
    if (!swung) return 0;
    const hit = swung.hit * swung.dur;
    // Full until the blow, then down to 0 within `AFTERGLOW`: 0.2 seconds after a heavy blow the
    // swell is 0.65, half of its 1.3.
    const after = this.clip.u < hit ? 1 : Math.max(0, 1 - (this.clip.u - hit) / AFTERGLOW);
    return (this.clip.heavy ? 1.3 : 0.55) * smoothstep(0.25, 1, this.clip.u / hit) * after;
  }

  private drift(live: number): void {
    const { t, motes, own } = this;
    for (let i = 0; i < MOTE_COUNT; i++) {
      // Runs from 0 to 1 and starts over; the index sets a pace from 0.15 to 0.27 per second and
      // staggers the starts.
      const height = (t * (0.15 + (i % 5) * 0.03) + 0.137 * i) % 1;
      const angle = 2.39 * i + 0.25 * t;
      const away = own.rad * (0.5 + (i % 7) * 0.09);
      place.position.set(Math.cos(angle) * away, 0.9 * height * this.barY, Math.sin(angle) * away);
      place.rotation.set(t + i, 1.3 * t, 0);
      // A mote shrinks to nothing at the top, which hides its jump back to the ground.
      place.scale.setScalar((1 - height) * (0.8 + (i % 3) * 0.5) * (0.3 + 0.7 * live));
      place.updateMatrix();
      motes.setMatrixAt(i, place.matrix);
    }
    motes.instanceMatrix.needsUpdate = true;
  }
}
