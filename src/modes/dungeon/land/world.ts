import {
  type Camera,
  Color,
  type DirectionalLight,
  Fog,
  Group,
  type InstancedMesh,
  type Material,
  Mesh,
  type PointLight,
  Points,
  type Scene,
} from 'three';
import { lookThrough } from '../../../art/drawing/sight';
import type { Rng } from '../../../art/models/shapes/noise';
import { clamp } from '../../../core/math';
import { atmosphereOf } from './atmosphere';
import { type Collider, REACH } from './colliders';
import type { Atmosphere, AtmosphereName, CampDef, MapDefinition, MapPoint, WeatherKind } from './def';
import type { MapEventMessage } from './events';
import type { TerrainField } from './field';
import type { GroundMesh } from './ground';
import type { LightRig } from './light';
import type { Anchor, Item, Site } from './place';
import type { Discs, MoteInputs } from './sprites';
import {
  covers,
  drySurge,
  runSurge,
  type SurgeOptions,
  type SurgeRun,
  type SurgeState,
  showSurge,
  startSurge,
} from './surge';
import type { WorldUniforms } from './uniforms';
import type { Liquid, WaterMesh } from './water';
import type { WeatherParticles } from './weather';

export interface GroundPoint {
  readonly x: number;
  readonly z: number;
}

/** Runs the events of a map. */
export interface WorldEvents {
  update(dt: number, focus?: GroundPoint): void;
  on(listener: (message: MapEventMessage) => void): () => void;
  trigger(name: string): boolean;
}

/** What the builder made of a map, for the world to keep. */
interface WorldParts {
  readonly site: Site;
  readonly anchors: readonly Anchor[];
  readonly uniforms: WorldUniforms;
  readonly ground: GroundMesh;
  readonly water: WaterMesh | null;
  readonly cascades: Group | null;
  readonly weather: WeatherParticles;
  readonly batches: readonly InstancedMesh[];
  readonly materials: readonly Material[];
  readonly blobs: Discs;
  readonly pools: Discs;
  readonly motes: Points | null;
  readonly moteInputs: MoteInputs;
  readonly light: LightRig;
}

const trianglesOf = (mesh: InstancedMesh): number => (mesh.geometry.getAttribute('position').count / 3) * mesh.count;

/** A dungeon that stands: answers where one can walk, and lets time pass in it. Add its `group` to a scene. */
export class DungeonWorld {
  readonly group = new Group();
  readonly field: TerrainField;
  readonly liquid: Liquid;
  readonly channels: readonly SurgeState[];
  readonly items: readonly Item[];
  readonly anchors: readonly Anchor[];
  readonly colliders: readonly Collider[];
  readonly weather: WeatherParticles;
  readonly sun: DirectionalLight;
  readonly lamps: readonly PointLight[];
  /** Its scenery, a mesh for each shape. */
  readonly batches: readonly InstancedMesh[];
  readonly stats: { objects: number; triangles: number; meshes: number; groundTriangles: number };
  /** Ready for whoever lets heroes live here. */
  readonly spawns: readonly MapPoint[];
  readonly camps: readonly CampDef[];
  /** Goes on where the building ended. */
  readonly random: Rng;
  atmosphere: Atmosphere;
  events: WorldEvents | null = null;
  /** Points that map events aim at. */
  eventTargets: (() => readonly GroundPoint[]) | null = null;

  constructor(
    readonly def: MapDefinition,
    private readonly parts: WorldParts,
  ) {
    const { site, ground, water, cascades, weather, batches, blobs, pools, motes, light } = parts;
    this.field = site.field;
    this.liquid = def.liquid ?? 'su';
    this.channels = site.field.channels.map(drySurge);
    this.items = site.items;
    this.anchors = parts.anchors;
    this.colliders = site.colliders.all;
    this.weather = weather;
    this.sun = light.sun;
    this.lamps = light.lamps;
    this.batches = batches;
    this.spawns = def.spawns ?? [];
    this.camps = def.camps ?? [];
    this.random = site.rng;
    this.stats = {
      objects: site.items.length,
      triangles: Math.round(batches.reduce((sum, mesh) => sum + trianglesOf(mesh), 0)),
      meshes: batches.length,
      groundTriangles: (ground.geometry.index?.count ?? 0) / 3,
    };
    this.group.name = def.name ?? 'harita';
    for (const part of [ground, water, cascades, weather.points, ...batches, blobs, pools, light.group, motes]) {
      if (part) this.group.add(part);
    }
    this.atmosphere = this.setAtmosphere(def.atmosphere ?? 'gunduz');
    if (def.weather) weather.set(def.weather.kind, def.weather.amount ?? 0.5, 0.01);
  }

  /** Where feet stand, on the ground or on a bridge. */
  heightAt(x: number, z: number): number {
    return this.field.heightAt(x, z);
  }

  tierAt(x: number, z: number): number {
    return this.field.tierAt(x, z);
  }

  isWater(x: number, z: number): boolean {
    return this.field.isWater(x, z);
  }

  inBounds(x: number, z: number, inset = 0): boolean {
    return this.field.inBounds(x, z, inset);
  }

  anchor(name: string, type?: string): Anchor | null {
    return this.anchors.find((anchor) => anchor.name === name && (!type || anchor.type === type)) ?? null;
  }

  /** What one would wade through here: still water, or a surge that runs by. */
  liquidAt(x: number, z: number): Liquid | null {
    const { field, liquid, channels } = this;
    if (field.bridgeAt(x, z) !== null) return null;
    if (field.isWater(x, z)) return liquid;
    const { index, d, along } = field.channelAt(x, z);
    const surge = channels[index];
    return surge && d < -0.15 && covers(surge, along) ? liquid : null;
  }

  /** Lets a channel run full; null when there is no such channel. */
  surge(channel: string | number, options: SurgeOptions = {}): SurgeRun | null {
    const { field, liquid } = this;
    const at = this.channels.findIndex(({ id }, index) => id === channel || index === channel);
    const state = this.channels[at];
    const bed = field.channels[at];
    if (!state || !bed) return null;
    const run = startSurge(state, bed, field, liquid, options);
    const { water } = this.parts;
    if (water) water.userData.uFlow.value = Math.min(run.speed, liquid === 'lav' ? 2.2 : 6);
    return run;
  }

  setWeather(kind: WeatherKind | null, amount?: number, fade?: number): void {
    this.weather.set(kind, amount, fade);
  }

  setGloom(level: number, seconds = 2): void {
    this.parts.light.setGloom(level, seconds);
  }

  setShadowRange(r: number): void {
    this.parts.light.setShadowRange(r);
  }

  /** Tells what the map's events do, until the answer is called. */
  on(listener: (message: MapEventMessage) => void): () => void {
    return this.events?.on(listener) ?? (() => {});
  }

  /** Starts an event now, by its id or its type; false when the map has none. */
  triggerEvent(name: string): boolean {
    return this.events?.trigger(name) ?? false;
  }

  /** Nothing hides who stands around this point. */
  keepInSight(camera: Camera, { x, z }: GroundPoint, wide: number): void {
    lookThrough(this.parts.uniforms.uSight.value, camera, { x, y: this.heightAt(x, z), z }, wide);
  }

  blocked(x: number, z: number, r = 0.4): boolean {
    const hit = (other: Collider): boolean => Math.hypot(x - other.x, z - other.z) < other.r + r;
    return this.parts.site.colliders.some(x, z, REACH + r, hit);
  }

  /** The point, pushed out of what is solid and kept on the map. */
  resolve(x: number, z: number, r = 0.4): [x: number, z: number] {
    const { colliders, field } = this.parts.site;
    let [px, pz] = [x, z];
    const push = (other: Collider): boolean => {
      const dx = px - other.x;
      const dz = pz - other.z;
      const d = Math.hypot(dx, dz);
      const apart = other.r + r;
      if (d < apart && d > 0.00001) {
        px = other.x + (dx / d) * apart;
        pz = other.z + (dz / d) * apart;
      }
      return false;
    };
    for (let pass = 0; pass < 3; pass++) colliders.some(px, pz, REACH + r, push);
    const [hx, hz] = field.half;
    return [clamp(px, r - hx, hx - r), clamp(pz, r - hz, hz - r)];
  }

  /** An hour by its name, as this map has it, or a whole record. The scene takes its fog and sky. */
  setAtmosphere(wish: AtmosphereName | Atmosphere, scene?: Scene): Atmosphere {
    const look = typeof wish === 'string' ? atmosphereOf(wish, this.def) : wish;
    const { uniforms, light, ground, blobs, pools, moteInputs } = this.parts;
    this.atmosphere = look;
    light.setAtmosphere(look);
    uniforms.uGlow.value = look.glow;
    const sunlight = new Color(look.sun).multiplyScalar(look.sunPower * 0.22);
    uniforms.uLight.value
      .set(look.sky)
      .multiplyScalar(look.ambient * 0.42)
      .add(sunlight);
    ground.userData.uCloud.value = look.cloud;
    blobs.userData.uStrength.value = look.blob;
    pools.userData.uStrength.value = look.pools * 0.48;
    pools.visible = look.pools > 0;
    moteInputs.uColor.value.set(look.motes.color);
    moteInputs.uPower.value = look.motes.power;
    moteInputs.uSize.value = look.motes.size;
    moteInputs.uBlink.value = look.motes.blink;
    if (scene) {
      scene.background = new Color(look.fog);
      scene.fog = new Fog(look.fog, look.fogNear, look.fogFar);
    }
    this.update(0);
    return look;
  }

  /** `viewHeight` in CSS pixels keeps drops and lights at their size. */
  update(dt: number, focus?: GroundPoint, viewHeight?: number): void {
    const { uniforms, water, light } = this.parts;
    uniforms.uTime.value += dt;
    if (viewHeight) uniforms.uScale.value = viewHeight * 1.2;
    const lift = focus ? this.field.tierAt(focus.x, focus.z) : 0;
    this.weather.update(dt, focus, lift);
    for (let i = 0; i < this.channels.length; i++) {
      const state = this.channels[i] as SurgeState;
      runSurge(state, dt);
      if (water) showSurge(water, i, state);
    }
    light.update(dt, this.atmosphere, focus, lift);
    if (dt > 0) this.events?.update(dt, focus);
  }

  /** Gives back all but the shapes, which the next world uses: see `disposeWorldAssets`. */
  dispose(): void {
    const { batches, materials, light } = this.parts;
    const shared = new Set<unknown>(batches);
    this.group.traverse((part) => {
      if (shared.has(part) || !(part instanceof Mesh || part instanceof Points)) return;
      part.geometry.dispose();
      part.material.dispose();
    });
    for (const mesh of [...batches, this.parts.blobs, this.parts.pools]) mesh.dispose();
    for (const material of materials) material.dispose();
    light.sun.shadow.dispose();
    this.group.removeFromParent();
  }
}
