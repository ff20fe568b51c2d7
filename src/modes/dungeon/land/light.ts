/*
 * Turns placed items into discs for lamps and contact shadows, and runs the Three.js lights of a
 * dungeon. Lamps found on the items go to the rig, which makes real point lights of the big ones,
 * up to a limit, and leaves them dark until an atmosphere is set. An atmosphere gives the base
 * colours and strengths. A gloom level set separately is then eased in by the per-frame update,
 * which also moves the sun.
 */
import { DirectionalLight, Group, HemisphereLight, PointLight, Vector3 } from 'three';
import { objectType } from '../../../art/models/objects/registry';
import { clamp } from '../../../core/math';
import type { Atmosphere } from './def';
import { onMap, type Site } from './place';
import type { Disc } from './sprites';

/** Sky, sun and lamps of a dungeon, and the gloom that storms lay over them. */

const SUN_DISTANCE = 60;
/** From this radius on a light is a lamp that lights its surroundings; the viewer can afford few. */
const BIG = 4;

interface LightOptions {
  readonly lights: boolean;
  readonly shadows: boolean;
  readonly shadowMapSize: number;
  readonly shadowRange: number;
  readonly maxLamps: number;
}

interface Lamp extends Disc {
  readonly color: number;
  readonly y: number;
  readonly big: boolean;
}

export function lampsOf({ items, field }: Site): Lamp[] {
  return items.flatMap((item) => {
    const { light } = objectType(item.type);
    if (!light) return [];
    const { at = [0, 0], r, color, y = 1.1 } = light;
    const [x, z] = onMap(item, at[0], at[1]);
    const gy = field.tiers.length ? Math.max(item.y, field.tierAt(x, z)) : 0;
    // The size test uses the unscaled radius: a light of r 4 at scale 0.5 is still big, though its
    // disc shrinks to 2.
    return [{ x, z, r: r * item.s, color, y, big: r >= BIG, gy }];
  });
}

/** Contact shadows. They end at the water, and follow what stands higher than its terrace. */
export function blobsOf({ items, field }: Site): Disc[] {
  return items.flatMap(({ type, x, y, z, s }) => {
    const { blob, water } = objectType(type);
    const lift = field.tierAt(x, z);
    if (blob <= 0 || water || y < lift - 0.04) return [];
    // With blob 1, scale 1.2 and water 0.5 away the radius is cut to 0.65; at 0.3 or less the disc
    // is dropped.
    const r = Math.min(blob * s, field.waterDist(x, z) + 0.15);
    return r > 0.3 ? [{ x, z, r, gy: field.tiers.length && y > lift + 0.5 ? y : lift }] : [];
  });
}

export class LightRig {
  readonly group = new Group();
  readonly hemi = new HemisphereLight(0xffffff, 0x444444, 1);
  readonly sun = new DirectionalLight(0xffffff, 1);
  readonly lamps: PointLight[] = [];
  private readonly sunDir = new Vector3(0.5, 1, 0.4).normalize();
  private gloom = 0;
  private gloomTarget = 0;
  private gloomRate = 1;

  constructor(lamps: readonly Lamp[], { lights, shadows, shadowMapSize, shadowRange, maxLamps }: LightOptions) {
    this.group.name = 'isiklar';
    if (!lights) return;
    const { sun } = this;
    this.group.add(this.hemi, sun, sun.target);
    if (shadows) {
      sun.castShadow = true;
      sun.shadow.mapSize.set(shadowMapSize, shadowMapSize);
      sun.shadow.bias = -0.0006;
      sun.shadow.normalBias = 0.03;
      sun.shadow.camera.near = 1;
      sun.shadow.camera.far = 130;
      this.setShadowRange(shadowRange);
    }
    // Filtering comes before the cut, so small lights use up no places; the earliest big ones in
    // the list win.
    for (const { x, y, z, gy, r, color } of lamps.filter(({ big }) => big).slice(0, maxLamps)) {
      const lamp = new PointLight(color, 0, r * 2.2, 1.5);
      lamp.position.set(x, y + gy, z);
      lamp.userData.power = r * 1.05;
      lamp.visible = false;
      this.lamps.push(lamp);
      this.group.add(lamp);
    }
  }

  setShadowRange(r: number): void {
    const { camera } = this.sun.shadow;
    // The range is a half-width: 30 covers 60 metres. The early return saves rebuilding the
    // projection, which the camera needs after its bounds change.
    if (camera.right === r && camera.left === -r) return;
    camera.left = camera.bottom = -r;
    camera.right = camera.top = r;
    camera.updateProjectionMatrix();
  }

  setAtmosphere({ sky, earth, ambient, sun, sunPower, sunDir, lamps }: Atmosphere): void {
    this.hemi.color.set(sky);
    this.hemi.groundColor.set(earth);
    this.hemi.intensity = ambient;
    this.sun.color.set(sun);
    this.sun.intensity = sunPower;
    this.sunDir.set(...sunDir).normalize();
    for (const lamp of this.lamps) {
      lamp.intensity = lamp.userData.power * lamps;
      lamp.visible = lamps > 0;
    }
  }

  setGloom(level: number, seconds: number): void {
    this.gloomTarget = level;
    // The rate suits a full swing from 0 to 1: with 4 seconds, going from 0 to 0.5 takes 2. The
    // floor of 0.05 prevents division by zero.
    this.gloomRate = 1 / Math.max(0.05, seconds);
  }

  /** Moves the gloom, and the sun along with the focus, by whole metres so that its shadows stand still. */
  update(dt: number, { ambient, sunPower }: Atmosphere, focus?: { x: number; z: number }, lift = 0): void {
    if (this.gloom !== this.gloomTarget) {
      const step = dt * this.gloomRate;
      // Clamping the remaining difference lands exactly on the target, so the comparison above can
      // end the fade.
      this.gloom += clamp(this.gloomTarget - this.gloom, -step, step);
      this.sun.intensity = sunPower * (1 - 0.6 * this.gloom);
      this.hemi.intensity = ambient * (1 - 0.35 * this.gloom);
    }
    const { sun, sunDir } = this;
    if (focus) sun.target.position.set(Math.round(focus.x), lift, Math.round(focus.z));
    // The sun stays 60 from its target, inside the shadow camera's depth of 1 to 130.
    sun.position.copy(sun.target.position).addScaledVector(sunDir, SUN_DISTANCE);
    sun.target.updateMatrixWorld();
  }
}
