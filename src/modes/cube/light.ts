import {
  AdditiveBlending,
  AmbientLight,
  Color,
  DirectionalLight,
  type Group,
  HemisphereLight,
  type InstancedMesh,
  MeshBasicMaterial,
  PlaneGeometry,
  PointLight,
  type Scene,
  Sprite,
  SpriteMaterial,
} from 'three';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { clamp } from '../../core/math';
import { touch } from '../../settings/gfx';
import { moonTexture } from './emblems';
import { lampSpots } from './growth';
import { glowTexture } from './paintings';
import { buildSky, type SkyParts } from './sky';
import { ANVIL } from './smith';
import type { Ground } from './types';
import type { CubeRealmView } from './view';
import { instances, LIGHT } from './viewkit';

/** The light of day and night, and what shines in the sky. */

function makeSun(scene: Scene, casts: boolean): DirectionalLight {
  const sun = new DirectionalLight(0xfff1d6, 1.6);
  sun.position.set(40, 70, 25);
  if (casts) {
    sun.castShadow = true;
    sun.shadow.mapSize.set(2048, 2048);
    sun.shadow.bias = -0.0006;
    Object.assign(sun.shadow.camera, { left: -55, right: 55, top: 55, bottom: -55, near: 10, far: 220 });
  }
  scene.add(sun, sun.target);
  return sun;
}

function makeMoon(): Sprite {
  const moon = new Sprite(new SpriteMaterial({ ...LIGHT, map: moonTexture(), opacity: 0 }));
  moon.position.set(240, 150, 800);
  moon.scale.setScalar(170);
  moon.visible = false;
  return moon;
}

/** How brightly a blow lights up who fights there, and how fast that fades. */
const FLARE = { power: 26, reach: 9, fades: 7, up: 1.1 } as const;

function makeFlares({ scene, low }: Ground): PointLight[] {
  const flares = Array.from({ length: low ? 0 : touch ? 1 : 3 }, () => new PointLight(0xffffff, 0, FLARE.reach, 1.6));
  for (const flare of flares) scene.add(flare);
  return flares;
}

/** Lamps and the sky. */
export class Light {
  readonly hemi = new HemisphereLight(0xdff0ff, 0x8a7a5a, 1);
  readonly ambient = new AmbientLight(0xffffff, 0.22);
  readonly sun: DirectionalLight;
  /** Of lightning and great blows. */
  flash = 0;
  /** How far the night has fallen. */
  dark = 0;
  /** Glow of dusk and dawn, which lowers the sun. */
  dusk = 0;
  /** Where the last blows fell in the dark; the oldest moves on to the next one. */
  readonly flares: PointLight[];
  readonly moon = makeMoon();
  readonly stars: SkyParts['stars'];
  /** The upper sky from dusk to dawn. */
  readonly gloaming: SkyParts['gloaming'];
  /** Rings at the sky tiers' heights. */
  readonly rings: SkyParts['rings'];
  /** Clouds and isles, which turn slowly. */
  readonly clouds: Group;
  /** Pools of light under lamps, torches and fires. */
  halos: InstancedMesh;
  readonly haloMat = new MeshBasicMaterial({ ...LIGHT, opacity: 0, blending: AdditiveBlending, map: glowTexture() });
  readonly fixedHalos: readonly (readonly [x: number, z: number, size: number, color: number])[];

  constructor(ground: Ground) {
    const { scene, shadows } = ground;
    const { path, ring } = lampSpots();
    this.fixedHalos = [
      [0, 0, 10, 0xff9a3a],
      [ANVIL.x, ANVIL.z, 4, 0xff7a2a],
      ...path.map(([x, z]) => [x, z, 6, 0xffa040] as const),
      // The wide road is seen from afar, and the towers before it.
      ...ring.map(([x, z]) => [x, z, 11, 0xc07028] as const),
    ];
    this.sun = makeSun(scene, shadows);
    this.flares = makeFlares(ground);
    const { clouds, gloaming, rings, stars } = buildSky(ground);
    this.gloaming = gloaming;
    this.clouds = clouds;
    this.rings = rings;
    this.stars = stars;
    this.halos = instances(new PlaneGeometry(1, 1).rotateX(-RIGHT_ANGLE), this.haloMat, this.fixedHalos.length);
    this.halos.renderOrder = 2;
    this.halos.visible = false;
    scene.add(this.hemi, this.ambient, this.halos, this.moon);
  }
}

/** A blow gives light for a moment. */
export function flare(
  { light: { flares, dark } }: Pick<CubeRealmView, 'light'>,
  x: number,
  y: number,
  z: number,
  color: number,
): void {
  const oldest = flares.shift();
  if (!oldest) return;
  flares.push(oldest);
  oldest.color.setHex(color);
  oldest.position.set(x, y + FLARE.up, z);
  oldest.intensity = FLARE.power * dark;
}

export function fadeFlares({ light: { flares } }: CubeRealmView, dt: number): void {
  for (const one of flares) one.intensity *= 1 - Math.min(1, FLARE.fades * dt);
}

export const SKY_COLOR = 0x9fd0ee;
/** By day the sky is golden at the horizon and blue above and below it. */
const GOLDEN = 0xfff0d2;
const BLUE = 0x48aaf4;

export interface Daylight {
  /** How far the night has fallen, and the glow of dusk and dawn, 0 to 1. */
  readonly dark: number;
  readonly dusk: number;
  readonly night: boolean;
  /** The Square King or a crimson moon is up. */
  readonly grim: boolean;
  readonly crimson: boolean;
  /** Of a day on which it rains gold. */
  readonly gold: number;
}

const tone = new Color();
const blend = (color: Color, hex: number, share: number): Color => color.lerp(tone.setHex(hex), share);

function lightSky(view: CubeRealmView, { dark, dusk, grim, crimson }: Daylight): void {
  const { gloaming, stars, haloMat, halos, moon, rings } = view.light;
  const { dist } = view.cam;
  const up = dark > 0.02;
  const noon = (1 - dark) * (1 - dusk);
  gloaming.opacity = Math.max(dusk, dark, noon);
  blend(blend(gloaming.color.setHex(0x3a2a6a), BLUE, noon), 0x141a3c, dark);
  stars.visible = up;
  stars.material.opacity = 0.9 * dark;
  halos.visible = up;
  haloMat.opacity = 0.5 * dark;
  haloMat.color.setHex(crimson ? 0xff8a70 : 0xffffff);
  moon.visible = up;
  moon.material.opacity = dark;
  moon.material.color.setHex(crimson ? 0xff5a3a : grim ? 0xffa090 : 0xffffff);
  rings.opacity = 0.16 * clamp((dist - 40) / 80, 0, 1) * (1 - 0.65 * dark);
  rings.visible = rings.opacity > 0.005;
}

export function light(view: CubeRealmView, day: Daylight): void {
  const { dark, dusk, night, grim, gold } = day;
  const { scene } = view;
  const { hemi, sun, ambient, flash } = view.light;
  const { glow, walls, windows, torchlight, moonlight, sunlight } = view.look;
  const { background: sky, fog } = scene;
  if (sky instanceof Color) {
    blend(blend(sky.setHex(SKY_COLOR), GOLDEN, 0.9 * (1 - dark)), grim ? 0x6a2a34 : 0x22325a, dark);
    blend(sky, night ? 0xf5964a : 0xf8b080, 0.9 * dusk);
    blend(sky, 0xffe2a0, 0.3 * gold);
    fog?.color.copy(sky);
    view.R.setClearColor(sky, 1);
  }
  if (fog && 'near' in fog) Object.assign(fog, { near: 260 - 80 * dark, far: 760 - 200 * dark });
  // The higher the sun, the less of the light comes from all sides: trees and terraces have a bright and a dark one.
  const noon = (1 - dark) * (1 - dusk);
  hemi.intensity = 1 - 0.1 * noon + 1.3 * dusk + 0.9 * flash;
  blend(hemi.color.setHex(0xdff0ff), 0x4088c4, dark);
  // Lawns lie open to the glow of the whole sky.
  blend(hemi.color, 0xffc890, dusk);
  // A red moon dyes the sky alone: pink light on grass would be brown.
  blend(sun.color.setHex(0xfff1d6), 0xffe6b4, noon);
  blend(sun.color, 0x9ab4ff, dark);
  blend(sun.color, 0xffc070, dusk);
  blend(sun.color, 0xffd890, 0.35 * gold);
  // Low as it is, it reaches the lawns; what is left at night is the moon.
  sun.intensity = 1.6 + 1.6 * noon - 0.5 * dark + 2.9 * dusk;
  ambient.intensity = 0.22 + 0.05 * dark + 0.4 * flash;
  glow.color.setScalar(0.8 + 0.2 * dark);
  walls.color.setScalar(1 + 0.7 * noon);
  windows.color.setScalar(dark);
  view.site.windows.visible = dark > 0.02;
  torchlight.value = 0.6 * dark;
  moonlight.value = 0.8 * dark;
  sunlight.value = noon;
  Object.assign(view.light, { dark, dusk });
  lightSky(view, day);
}
