/*
 * Builds the complete starting state of the cube view. `makeView` first calls `makeStage` for the
 * page element, scene, camera, lights and shared materials, then hands that stage to the builders
 * of sky, gate, extras and instanced meshes, and spreads all results into one flat object. Because
 * it is flat, a key spread later replaces an equal one spread earlier. The graphics settings are
 * read once here and decide on shadows, creature slots and the size of the throw mesh, so a later
 * change of settings does not reach what is already built.
 */
import {
  AmbientLight,
  BoxGeometry,
  type BufferGeometry,
  Color,
  DirectionalLight,
  Fog,
  HemisphereLight,
  type InstancedMesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PerspectiveCamera,
  Scene,
  Vector3,
} from 'three';
import { EffectsEngine } from '../../art/combat/engine';
import type { City } from '../../core/types/city';
import { getLowGfx, quality, touch } from '../../settings/gfx';
import { REACH } from './camera';
import { buildGate } from './gate';
import { hudMarkup, hudParts, TOUR_SPEED } from './hud';
import { VoxelIsland } from './island';
import { CREATURE_COLORS, MATERIAL_COLORS } from './kit';
import { SKY_COLOR } from './light';
import { buildExtras } from './plaza';
import { mobGeometry } from './props/mobs';
import { pickGeo } from './props/picks';
import { buildSky } from './sky';
import type { CubeRealmView, KupOptions, KupStage } from './types';
import { instances } from './viewkit';
import { voxelMaterial } from './voxels';

/** Everything that stands before the first tower does: the page's layers, materials, lights, the island and its sky. */

/** Creatures of one kind at once. */
const CREATURES = { low: 14, touch: 26, full: 48 } as const;
const DEBRIS_CUBES = 340;
const FLYING_CUBES = 24;
const LADDER_BOXES = 64;

/**
 * The sun stands about 84 units from its target, well within the shadow camera's near 10 and far
 * 220.
 */
function makeSun(scene: Scene, cast: boolean): DirectionalLight {
  const sun = new DirectionalLight(0xfff1d6, 1.6);
  sun.position.set(40, 70, 25);
  if (cast) {
    sun.castShadow = true;
    sun.shadow.mapSize.set(2048, 2048);
    // A small negative bias keeps lit faces from shadowing themselves in stripes; a much larger
    // one would detach shadows from their objects.
    sun.shadow.bias = -0.0006;
    // The shadow box is 110 units wide, so 2048 texels give about 18 per unit. Widening it
    // coarsens the shadows unless the map grows too.
    Object.assign(sun.shadow.camera, { left: -55, right: 55, top: 55, bottom: -55, near: 10, far: 220 });
  }
  // The target is added as well, since three.js updates its world matrix with the scene; otherwise
  // moving it would not turn the light.
  scene.add(sun, sun.target);
  return sun;
}

function makeStage(cfg: KupOptions): KupStage {
  const { saver, shadows } = quality();
  const lo = getLowGfx() || saver;
  // Touch devices and low graphics cast no shadows, whatever the quality setting says.
  const cast = shadows && !touch && !lo;
  const el = document.createElement('div');
  el.id = 'kupv';
  el.className = 'watch';
  // The markup must be in place before the `.kupv-fx` layer is looked up and `hudParts` collects
  // its elements below.
  el.innerHTML = hudMarkup(cfg.demo === true);
  const scene = new Scene();
  scene.background = new Color(SKY_COLOR);
  // Fog and background share one colour, so distant things melt into the sky: untouched up to 260
  // units, wholly hidden from 760.
  scene.fog = new Fog(SKY_COLOR, 260, 760);
  // The aspect of 1 goes with the width and height of 1 in `before`. Once the real size is set,
  // the projection matrix has to be updated too.
  const camera = new PerspectiveCamera(48, 1, 0.4, 1600);
  const texts = el.querySelector<HTMLElement>('.kupv-fx') ?? el;
  const hemi = new HemisphereLight(0xdff0ff, 0x8a7a5a, 1);
  const amb = new AmbientLight(0xffffff, 0.22);
  const sun = makeSun(scene, cast);
  const voxGround = voxelMaterial({ vertexColors: true });
  const glowMat = new MeshBasicMaterial();
  const isle = new VoxelIsland(lo, voxGround, glowMat, cast);
  scene.add(hemi, amb, isle.group);
  // For `cap`, low graphics are asked before touch: a touch device on low gets 14 creatures of a
  // kind, not 26.
  return {
    ...{ cfg, scene, camera, el, lo, cast, hemi, sun, amb, isle, voxGround, glowMat },
    R: cfg.host.renderer,
    fx: new EffectsEngine(scene, camera, texts),
    hud: hudParts(el),
    cap: lo ? CREATURES.low : touch ? CREATURES.touch : CREATURES.full,
    geoCache: new Map<string, BufferGeometry>(),
    unit: new BoxGeometry(1, 1, 1),
    mat: new MeshLambertMaterial({ vertexColors: true }),
    boxMat: voxelMaterial({}),
    glowVC: new MeshBasicMaterial({ vertexColors: true }),
    kingMat: new MeshLambertMaterial({ vertexColors: true }),
    carryMat: MATERIAL_COLORS.map((color) => voxelMaterial({ color })),
    // Wrapped in an arrow function so that the method keeps its island as `this`.
    heightAt: (x, z) => isle.heightAt(x, z),
  };
}

/** Meshes that each frame fills anew. */
function makeMeshes(stage: KupStage) {
  const { scene, unit, mat, boxMat, glowMat, glowVC, lo, cast, cap } = stage;
  const add = (mesh: InstancedMesh): InstancedMesh => {
    scene.add(mesh);
    return mesh;
  };
  // A caller asks for shadows with `casts`, but the stage's `cast` has the last word.
  const boxes = (slots: number, casts = false): InstancedMesh => add(instances(unit, boxMat, slots, casts && cast));
  const white = new Color(0xffffff);
  // Part 0 is the lit body, part 1 the glowing part in an unlit material, which casts no shadow.
  // The arrays are indexed by kind, in the order of `CREATURE_COLORS`.
  const creatures = (part: 0 | 1): InstancedMesh[] =>
    CREATURE_COLORS.map((_, kind) => {
      const mesh = add(instances(mobGeometry(kind, lo)[part], part === 0 ? mat : glowVC, cap, part === 0 && cast));
      // Instance colours multiply the vertex colours, so white leaves a creature as it was
      // modelled. Setting them now also means the colour buffer exists before the first render.
      for (let slot = 0; slot < cap; slot++) mesh.setColorAt(slot, white);
      return mesh;
    });
  return {
    mobMesh: creatures(0),
    mobGlow: creatures(1),
    throwMesh: add(instances(pickGeo({ geoCache: stage.geoCache, pickLook: '' }, 1)[0], mat, lo ? 12 : 32)),
    ladMesh: boxes(LADDER_BOXES, true),
    flyMesh: boxes(FLYING_CUBES, true),
    debrisMesh: boxes(DEBRIS_CUBES),
    // The towers make room in these.
    pileMesh: boxes(1),
    baseMesh: boxes(1),
    flagMesh: boxes(1),
    lampMesh: add(instances(unit, glowMat, 1)),
    spikeMesh: add(instances(unit, mat, 1)),
  };
}

const before = { width: 1, height: 1, time: 0, T: 0, prevT: 0, jump: false, frameNo: 0, phKey: '', flash: 0 } as const;

/** The whole view, before its first frame. */
export function makeView(cfg: KupOptions): CubeRealmView {
  const stage = makeStage(cfg);
  // The clock and the city state are taken at the same moment, so `vt` and `s` agree at the start.
  const now = cfg.now();
  const s: City = cfg.s(now);
  return {
    ...stage,
    ...buildSky(stage),
    ...buildGate(stage),
    ...buildExtras(stage),
    ...makeMeshes(stage),
    ...before,
    speed: cfg.demo ? TOUR_SPEED : 1,
    ...{ vt: now, s, run: s.kup?.run, relic: null, sfxAt: new Map() },
    ...{ focus: new Vector3(), fy: 2, goal: null, yaw: 0.35, pitch: 0.5, pitchGoal: null, dist: 200, distGoal: 0 },
    ...{ sel: -1, shake: 0, dusk: 0, keys: new Set(), reach: REACH },
    ...{ hudT: 0, banT: 0, feedT: [], cerE: -1, cerT0: 0, cerDone: false, cerHide: new Set() },
    ...{ towers: [], towerKey: '', leadK: -1, pickLook: '', decoDirty: true, pileDirty: true, ladDirty: true },
    ...{ debris: [], focSp: [], foc: -1, heroes: [], throws: [], rp: new Vector3() },
    ...{ mobs: [], mobKey: '', mobGen: 0, mobLife: 30, growlT: 0, dShards: [], turKits: new Map(), occ: new Map() },
    ...{ boss: null, kph: -1, kphBan: '', kCrown: new Vector3(), bossStomp: -1, crackSp: null, crackMat: null },
    ...{ goldRain: null, eyeK: -1, eyeSp: null, eyeMat: null, eyeBeam: null, eyePil: null, throneA: 0 },
    ...{ guardMesh: null, guardGlow: null, glowTx: null },
    ...{ brShow: new Map(), brKey: '', brMesh: null, brGlow: null, cleanAt: new Map() },
    ...{ starId: 0, starK: -1, starName: '', cere: [], anvilPick: null, anvilWt: -1, anvilT: 0, wardLv: -1 },
    ...{ pitMesh: null, pitGlow: null, pitKey: '', starG: null, kvG: null, kvTag: null, kvA: 0 },
  };
}
