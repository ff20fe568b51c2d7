/*
 * Turns a map definition into a finished dungeon world, as a chain of generators that pause
 * between pieces of work. Things are placed on a site first; then the land is sampled once, and
 * ground and water are both made from that sample. The placed items become batches, while lamps,
 * dark blobs, light pools and anchors are read from the same site. A single random source and a
 * single set of uniforms run through the whole build, so the order of the steps is part of the
 * result.
 */
import type { Points } from 'three';
import { lowPolyMaterial, windDepthMaterial } from '../../../art/models/shapes/material';
import { makeRng } from '../../../art/models/shapes/noise';
import { inSlices } from '../../../settings/slices';
import { batchItems } from './batches';
import type { MapDefinition } from './def';
import { MapEventScheduler } from './events';
import { createCascades } from './falls';
import { createGround } from './ground';
import { blobsOf, LightRig, lampsOf } from './light';
import { anchorsOf, openSite, placeLine, placeObject, type Site } from './place';
import { scatter } from './scatter';
import { openSight } from './sight';
import { createDiscs, createMotes, moteInputs } from './sprites';
import { sampleSurface } from './surface';
import { worldUniforms } from './uniforms';
import { createWater } from './water';
import { WeatherParticles } from './weather';
import { DungeonWorld } from './world';

interface WorldOptions {
  /** Metres of ground around the map; its own, or 18. */
  readonly margin?: number;
  /** Between two points of ground and water. */
  readonly step?: number;
  /**
   * Handed on to the weather particles as it is, undefined included; no default is set here.
   */
  readonly weatherCount?: number;
  readonly shadows?: boolean;
  /** Metres by which large groups of things are split; 0 never splits. */
  readonly chunk?: number;
  readonly lights?: boolean;
  readonly shadowMapSize?: number;
  readonly shadowRange?: number;
  /**
   * Limits only the light rig, to 6 by default. The bright pools on the ground are made for the
   * full list of lamps.
   */
  readonly maxLamps?: number;
  readonly motes?: number;
  /** False for a world in which nothing happens by itself. */
  readonly events?: boolean;
  /** Ends the building; `createWorld` then rejects. */
  readonly signal?: AbortSignal;
}

/**
 * Pauses before each object and each line, so that a long list can be spread over several slices.
 * Scatter rules come last and pass their own pauses through; each gets its index in the list as
 * well.
 */
function* furnish(site: Site): Generator<void> {
  const { objects = [], lines = [], scatter: rules = [] } = site.def;
  for (const { type, at, ...options } of objects) {
    yield;
    placeObject(site, type, at[0], at[1], options);
  }
  for (const line of lines) {
    yield;
    placeLine(site, line);
  }
  for (const [index, rule] of rules.entries()) yield* scatter(site, rule, index);
}

function* buildWorld(def: MapDefinition, options: WorldOptions): Generator<void, DungeonWorld> {
  const { margin = def.margin ?? 18, step = 0.5, shadows = true, chunk = 28, motes = 110 } = options;
  // The same source goes to the site, the cascades and the motes, in that order. An extra draw in
  // an earlier step shifts the numbers that later steps get, and so changes how existing maps
  // look.
  const rng = makeRng(def.seed ?? 1);
  const site = openSite(def, rng, margin);
  const { field } = site;
  // Must be finished before batches, lamps, blobs and anchors are made, since these read what
  // stands on the site.
  yield* furnish(site);

  const uniforms = worldUniforms();
  const liquid = def.liquid ?? 'su';
  const surface = yield* sampleSurface(field, margin, step);
  const ground = yield* createGround(field, surface, uniforms, { ground: def.ground, margin, lava: liquid === 'lav' });
  const look = { liquid, colors: def.waterColors, terraced: field.tiers.length > 0 };
  // Can be null even if the field has water: createWater gives up when no cell of the grid comes
  // near any.
  const water = field.hasWater ? yield* createWater(surface, uniforms, look) : null;
  const cascades = def.falls?.length ? createCascades(def.falls, rng, uniforms) : null;
  const weather = new WeatherParticles(uniforms, options.weatherCount);
  yield;

  const { uTime, uGlow, uSight } = uniforms;
  const material = lowPolyMaterial({ wind: true, uniforms: { uTime, uGlow, uSight }, key: '-sight', patch: openSight });
  const windDepth = windDepthMaterial(material);
  const batches = yield* batchItems(site.items, { chunk, shadows, material, windDepth });

  const lamps = lampsOf(site);
  const blobs = createDiscs(blobsOf(site), uniforms, false);
  const pools = createDiscs(lamps, uniforms, true);
  yield;
  const { lights = true, shadowMapSize = 2048, shadowRange = 30, maxLamps = 6 } = options;
  const light = new LightRig(lamps, { lights, shadows, shadowMapSize, shadowRange, maxLamps });
  const inputs = moteInputs();
  // A count of 0 makes no points at all, but the world still gets the inputs.
  const floating: Points | null = motes ? createMotes(motes, field, rng, uniforms, inputs) : null;
  yield;
  const world = new DungeonWorld(def, {
    site,
    anchors: anchorsOf(site.items),
    uniforms,
    ground,
    water,
    cascades,
    weather,
    batches,
    materials: [material, windDepth],
    blobs,
    pools,
    motes: floating,
    moteInputs: inputs,
    light,
  });
  // Set after construction because the scheduler needs the finished world. With events switched
  // off it gets an empty list, so it exists either way.
  world.events = new MapEventScheduler(world, options.events === false ? [] : def.events);
  return world;
}

/** Builds a dungeon in slices, so that the page keeps drawing meanwhile. The same map always looks the same. */
export function createWorld(def: MapDefinition, options: WorldOptions = {}): Promise<DungeonWorld> {
  return inSlices(buildWorld(def, options), options.signal);
}
