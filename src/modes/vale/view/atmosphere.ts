/*
 * Blends the sky, fog and lights between the two biomes that biomeMix gives for a position, and
 * keeps the shadow area where it is needed. The constructor starts from the first look and hands
 * its colour, fog and lights to the scene. Update then changes those same objects in place, so the
 * scene needs no new assignment. FollowSun sets the place of the sun and its shadow camera, while
 * update sets the colour and strength of the light, so neither overwrites the other.
 */
import { Color, DirectionalLight, Fog, HemisphereLight, type Scene } from 'three';
import { currentLevel } from '../../../game/vale/layout';
import type { TitanState } from '../../../game/vale/types';
import { SHADOW } from '../../../settings/gfx';
import { biomeMix } from './fields';
import { BIOME_LOOK, type BiomeLook } from './looks';

/** Sky, fog and light of the land that the hero walks through. */

const NEAR = 20;
/**
 * Offset of the sun from its target. Both move together, so the direction of the light stays the
 * same.
 */
const SUN = { x: 30, y: 60, z: 25 } as const;
/** Half the width of the ground on which shadows fall. */
const SHADED = 32;

/**
 * Scratch colours: mixedColor returns this very object, so a result must be used up before the
 * next call.
 */
const one = new Color();
const two = new Color();

const mixed = (a: number, b: number, t: number): number => a + (b - a) * t;
const mixedColor = (a: number, b: number, t: number): Color => one.set(a).lerp(two.set(b), t);

export class Atmosphere {
  readonly sun: DirectionalLight;
  private readonly sky: Color;
  private readonly fog: Fog;
  private readonly hemi: HemisphereLight;
  /**
   * Half-width last given to the shadow camera; 0 makes the first followSun set it.
   */
  private shaded = 0;

  constructor(scene: Scene, shadows: boolean) {
    const { sky, fog, hemi, sun } = BIOME_LOOK[0];
    this.sky = new Color(sky);
    this.fog = new Fog(sky, ...fog);
    this.hemi = new HemisphereLight(...hemi);
    this.sun = new DirectionalLight(...sun);
    this.sun.castShadow = shadows;
    const { shadow } = this.sun;
    shadow.mapSize.set(SHADOW.size, SHADOW.size);
    shadow.bias = SHADOW.bias;
    shadow.normalBias = SHADOW.normalBias;
    shadow.camera.near = 1;
    shadow.camera.far = 200;
    scene.background = this.sky;
    scene.fog = this.fog;
    scene.add(this.hemi, this.sun, this.sun.target);
  }

  /** Shadows stay sharp around what is looked at; whole steps keep their edges from crawling. */
  followSun(run: TitanState, x: number, z: number): void {
    const arena = currentLevel().arenas[run.seal];
    // In an arena the shadows cover all of it with a margin of 6: a radius of 20 gives 26.
    const half = arena ? arena.r + 6 : SHADED;
    const { sun } = this;
    if (half !== this.shaded) {
      this.shaded = half;
      const { camera } = sun.shadow;
      Object.assign(camera, { left: -half, right: half, bottom: -half, top: half });
      camera.updateProjectionMatrix();
    }
    const tx = arena ? arena.x : Math.round(x);
    const tz = arena ? arena.z : Math.round(z);
    sun.target.position.set(tx, 0, tz);
    sun.position.set(tx + SUN.x, SUN.y, tz + SUN.z);
  }

  update(x: number, z: number, camDist: number, ease: number): void {
    const { a, b, t } = biomeMix(x, z);
    const from: BiomeLook = BIOME_LOOK[a];
    const to: BiomeLook = BIOME_LOOK[b];
    const { sky, fog, hemi, sun } = this;
    sky.lerp(mixedColor(from.sky, to.sky, t), ease);
    fog.color.copy(sky);
    // A camera farther off than NEAR pushes both ends of the fog back by the difference: at 26
    // they move out by 6.
    const back = camDist - NEAR;
    fog.near += (mixed(from.fog[0], to.fog[0], t) + back - fog.near) * ease;
    fog.far += (mixed(from.fog[1], to.fog[1], t) + back - fog.far) * ease;
    hemi.color.lerp(mixedColor(from.hemi[0], to.hemi[0], t), ease);
    hemi.groundColor.lerp(mixedColor(from.hemi[1], to.hemi[1], t), ease);
    hemi.intensity += (mixed(from.hemi[2], to.hemi[2], t) - hemi.intensity) * ease;
    sun.color.lerp(mixedColor(from.sun[0], to.sun[0], t), ease);
    sun.intensity += (mixed(from.sun[1], to.sun[1], t) - sun.intensity) * ease;
  }
}
