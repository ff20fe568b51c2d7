import { DirectionalLight, Fog, HemisphereLight, type Scene, Vector3 } from 'three';
import { ABOVE_CLOUDS, CLOUD_HAZE, SkyDome } from '../../city/sky/sky';
import { clamp } from '../../core/math';
import { SHADOW } from '../../settings/gfx';
import type { CourtCamera } from './camera';

/** A late afternoon above the clouds: the sky, the sun with its shadows, and the haze before the far peaks. */

const SUN = new Vector3(-17, 27, 15);
/** Half the width that the sun's shadows cover. */
const SHADE = { least: 12, most: 33, step: 4 } as const;

/** Where the haze begins and hides all; beyond the court, however far the eye must stand to see it whole. */
const CLEAR = { least: 105, beyond: 40, deep: 165 } as const;

export class CourtLight {
  private readonly dome = new SkyDome(false);
  private readonly haze = new Fog(CLOUD_HAZE, CLEAR.least, CLEAR.least + CLEAR.deep);
  readonly sun = new DirectionalLight(0xffe6c0, 2.15);
  private covers = '';

  constructor(scene: Scene, cast: boolean) {
    const { sun, dome } = this;
    scene.background = CLOUD_HAZE;
    scene.fog = this.haze;
    sun.castShadow = cast;
    const { shadow } = sun;
    shadow.mapSize.set(SHADOW.size, SHADOW.size);
    shadow.bias = SHADOW.bias;
    shadow.normalBias = SHADOW.normalBias;
    shadow.camera.near = 5;
    shadow.camera.far = 95;
    this.cover(0, 0, SHADE.most);
    scene.add(dome.mesh, new HemisphereLight(0xd3e2ff, 0x6a6248, 1.12), sun, sun.target);
  }

  /** The sky stays as far away as it is; shadows cover what is looked at. */
  frame(eye: CourtCamera, shades: boolean): void {
    this.dome.update(eye.camera.position, ABOVE_CLOUDS);
    this.haze.near = Math.max(CLEAR.least, eye.dist(eye.cur) + CLEAR.beyond);
    this.haze.far = this.haze.near + CLEAR.deep;
    if (!shades) return;
    const { cur } = eye;
    const seen = eye.dist() * (0.45 + 0.35 * Math.cos(cur.pitch));
    const half = clamp(Math.ceil(seen / SHADE.step) * SHADE.step, SHADE.least, SHADE.most);
    this.cover(Math.round(cur.x), Math.round(cur.z), half);
  }

  /** They move in steps, so that their edges don't crawl. */
  private cover(x: number, z: number, half: number): void {
    const key = `${half}:${x}:${z}`;
    if (key === this.covers) return;
    this.covers = key;
    const { sun } = this;
    const { camera } = sun.shadow;
    camera.left = camera.bottom = -half;
    camera.right = camera.top = half;
    camera.updateProjectionMatrix();
    sun.position.set(x + SUN.x, SUN.y, z + SUN.z);
    sun.target.position.set(x, 0, z);
  }

  dispose(): void {
    this.sun.shadow.dispose();
  }
}
