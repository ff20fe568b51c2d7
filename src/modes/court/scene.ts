/*
 * Keeps a three.js scene in step with a siege's state, from its building to its disposal.
 * raiseCourt is a generator that grows land and models, makes a CourtScene and has stand fill in
 * walls, structures and tops; only then is frame ready to run. A frame moves the camera, turns
 * siege events into effects, updates structures, walls and units, and draws last. Many helpers get
 * the scene itself and share its materials, heights and effects. relayout runs stand again for a
 * changed court. openCourt spreads the building out and readies the shader programs, and dispose
 * frees what the scene owns.
 */
import {
  Group,
  InstancedMesh,
  type Material,
  Mesh,
  MeshLambertMaterial,
  type Object3D,
  Scene,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { EffectsEngine } from '../../art/combat/engine';
import { HeroEffects } from '../../art/combat/hero';
import { readyPrograms } from '../../art/drawing/programs';
import { handOver, renewShadows } from '../../art/drawing/room';
import { withDetail } from '../../art/models/detail';
import type { HeroPalette } from '../../core/tables/cosmetics';
import { COURT_ITEM_SIZE } from '../../core/tables/courtgrid';
import type { CourtFx, CourtKind, CourtState } from '../../game/court/siege/types';
import { getLowGfx, quality, touch } from '../../settings/gfx';
import { atOnce, inSlices } from '../../settings/slices';
import { CourtAims } from './aims';
import { BarBatch } from './bars';
import { CourtCamera } from './camera';
import { onFx } from './effects';
import { GROUND_Y } from './engines/sectionview';
import { worldOf } from './engines/wallplan';
import { type BarHook, WallWorks } from './engines/wallworks';
import { CourtUnits, type HeightOf } from './figures';
import { CourtGround, groundHeight, growLand, type LandParts } from './ground';
import { CourtLight } from './light';
import { StoneBeam } from './stonebeam';
import { StructureModels } from './structuremodels';
import { bountyFlag, buildMoats, buildPlinths, buildStructure, type StructureView, structureFrame } from './structures';
import { burstTreasure, LiveTraps } from './traps';
import { type CourtModel, type EngineAim, groupColor, type LandingPlan, type SeenUnit } from './types';

/** The picture of one court, besieged or being built: it reads the siege once a frame and never changes it. */

const LABEL_UP = 1.25;

/**
 * The place is fixed in the world when the label is made; frame hands it to the camera anew each
 * time.
 */
interface CardLabel {
  readonly el: HTMLElement;
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

export class CourtScene implements CourtModel {
  readonly scene = new Scene();
  readonly eye: CourtCamera;
  readonly mat = withDetail(new MeshLambertMaterial({ vertexColors: true }), 3);
  readonly flashMat = withDetail(
    new MeshLambertMaterial({ vertexColors: true, emissive: 0xffffff, emissiveIntensity: 0.5 }),
    3,
  );
  readonly fx: EffectsEngine;
  readonly skfx: HeroEffects;
  readonly units: CourtUnits;
  readonly traps = new LiveTraps();
  readonly bars: BarBatch;
  readonly flagGeo = bountyFlag();
  readonly cast: boolean;
  walls: WallWorks;
  /** By structure; pieces of walls and moats have none. */
  bv: (StructureView | undefined)[] = [];
  /** Heights of the structures' tops. */
  tops: number[] = [];
  time = 0;
  /** The structure that the designer drags along. */
  hidden = -1;
  /** Landing points of engines' stones in flight. */
  readonly stones: { readonly x: number; readonly z: number }[] = [];
  /** Seconds for which the stone flares, and when it last lost coins. */
  pulseT = 0;
  coinT = Number.NEGATIVE_INFINITY;
  sexOf: (unit: number) => boolean = () => false;
  private sel = -1;
  private frameNo = 0;
  readonly ground: CourtGround;
  private readonly aims = new CourtAims();
  private readonly light: CourtLight;
  private readonly beam: StoneBeam;
  /**
   * Handed to each WallWorks that is built, so geometry kept here outlives a relayout; only
   * dispose frees it.
   */
  private readonly wgeo: WallWorks['geo'] = new Map();
  private readonly ears = new Vector3();
  /** Moats and plinths, and the structure that was hidden when they were laid. */
  private readonly floor = new Group();
  private floorWithout = -1;
  private later: { t: number; readonly f: () => void }[] = [];
  private plan: LandingPlan = new Map();
  private labels: CardLabel[] = [];
  /** Ends with the court. */
  private readonly open = new AbortController();

  constructor(
    private readonly R: WebGLRenderer,
    private readonly layer: HTMLElement,
    state: CourtState,
    /** The owner may see the traps and the guards in hiding. */
    readonly showTraps: boolean,
    palette: HeroPalette | undefined,
    land: LandParts,
    readonly models: StructureModels,
  ) {
    const { scene } = this;
    const q = quality();
    this.cast = q.shadows && R.shadowMap.enabled;
    this.eye = new CourtCamera(R.domElement);
    const { camera } = this.eye;
    this.light = new CourtLight(scene, this.cast);

    // Effects take the ground to lie at 0: what they lay on it would be hidden.
    const air = new Group();
    air.position.y = GROUND_Y;
    scene.add(air);
    this.fx = new EffectsEngine(air, camera, layer);
    // `gy` is a field and so exists before the constructor's body runs. It looks up this.walls on
    // each call and thus follows rebuilt walls, but it must not be called before `walls` is set
    // below.
    this.units = new CourtUnits(this.mat, this.fx, palette, this.gy);
    this.units.setShadows(this.cast && q.fieldShadows);
    const hooks = {
      shake: (strength: number) => {
        // The stronger shake wins; blows that fall together do not add up.
        this.eye.shake = Math.max(this.eye.shake, 0.6 * strength);
      },
      follow: () => (this.sel < 0 ? null : this.sel),
      warm: (root: Object3D) => readyPrograms({ R, scene, camera }, this.open.signal, root),
    };
    this.skfx = new HeroEffects(air, camera, hooks, this.units.unit);
    this.skfx.setQuality(q, getLowGfx() || q.fxScale < 1);

    this.ground = new CourtGround(state, land, this.mat, this.cast);
    // Walls without sections stand in until stand builds the real ones, so `walls` is never
    // undefined afterwards.
    this.walls = this.buildWalls({ ...state, sec: [] });
    this.bars = new BarBatch(scene);
    this.beam = new StoneBeam(models.look.ley);
    scene.add(this.ground.group, this.units.group, this.traps.group, this.aims.group, this.beam.group, this.floor);
  }

  private buildWalls(state: CourtState): WallWorks {
    const walls = new WallWorks(state, this.mat, this.flashMat, this.fx, this.models.look.cloth, this.cast, this.wgeo);
    this.scene.add(walls.group);
    return walls;
  }

  private build(state: CourtState): void {
    // Needs the raised walls: the top of a wall's piece is asked of its section, while a moat's is
    // plain ground.
    for (const b of state.b) {
      const own = b.sec < 0 && b.k !== 'moat';
      const view = own ? buildStructure(this, state, b) : undefined;
      this.bv[b.id] = view;
      // Pieces of a wall have no view of their own.
      this.tops[b.id] = view?.top ?? GROUND_Y + (b.sec >= 0 ? this.walls.topOf(b.sec) : 0);
    }
    this.layFloor(state);
  }

  private layFloor(state: CourtState): void {
    this.clearFloor();
    this.floorWithout = this.hidden;
    for (const mesh of [buildMoats(this, state), buildPlinths(this, state)]) if (mesh) this.floor.add(mesh);
  }

  private clearFloor(): void {
    for (const mesh of this.floor.children) {
      // Asked first because an InstancedMesh is a Mesh, too. Its instance buffers are freed but
      // its geometry is left alone; of a plain mesh only the geometry goes.
      if (mesh instanceof InstancedMesh) mesh.dispose();
      else if (mesh instanceof Mesh) mesh.geometry.dispose();
    }
    this.floor.clear();
  }

  /** What is built, step by step. */
  *stand(state: CourtState): Generator<void, void> {
    for (const view of this.bv) {
      view?.root.removeFromParent();
      view?.glow?.material.dispose();
    }
    this.bv = [];
    this.tops = [];
    this.walls.group.removeFromParent();
    this.walls.dispose();
    this.walls = this.buildWalls(state);
    // Must be finished before build, which reads the tops of the sections. Until then `bv` and
    // `tops` are empty, and the court is only half there.
    yield* this.walls.raise(state);
    this.build(state);
  }

  /** The court was changed in the designer. */
  relayout(state: CourtState): void {
    // Run to its end in one go, so that no frame falls into a half-built court.
    atOnce(this.stand(state));
    this.units.reset();
    this.ground.dress(state);
  }

  // What its owner asks

  readonly gy: HeightOf = (state, x, z, unit) => groundHeight(state, this.walls, x, z, unit);

  topOf(id: number): number {
    return this.tops[id] ?? GROUND_Y;
  }

  seen(unit: number): SeenUnit | undefined {
    return this.units.get(unit);
  }

  ghostGeo(kind: CourtKind): { readonly geo: ReturnType<StructureModels['geoOf']>; readonly size: number } {
    const size = COURT_ITEM_SIZE[kind] ?? 1;
    return { geo: this.models.geoOf(kind, 1, size), size };
  }

  showStrip(on: boolean): void {
    this.ground.showStrip(on);
  }

  setPlan(state: CourtState, plan: LandingPlan): void {
    this.plan = plan;
    // Only the first nAtt units can be planned. Each goes to the middle of its cell, so 7.8
    // becomes 7.5; one without a cell is put at 0, 0 and passed on as not planned.
    for (const unit of state.u.slice(0, state.nAtt)) {
      const cell = plan.get(unit.i);
      const at = cell ? { x: Math.floor(cell.x) + 0.5, z: Math.floor(cell.z) + 0.5 } : { x: 0, z: 0 };
      this.units.place(state, unit, at.x, at.z, false, cell !== undefined);
    }
    this.label(plan, state);
  }

  /** The number of each card stands over the place where it lands. */
  private label(plan: LandingPlan, state: CourtState): void {
    this.clearLabels();
    for (const [i, cell] of plan) {
      const x = Math.floor(cell.x) + 0.5;
      const z = Math.floor(cell.z) + 0.5;
      const el = document.createElement('div');
      el.className = 'kkvlab';
      el.textContent = String(i + 1);
      // Leading zeros are lost in toString: 0x00ff00 gives ff00, and the padding makes it 00ff00
      // again.
      el.style.borderColor = `#${groupColor(state.u[i]?.grp ?? -1)
        .toString(16)
        .padStart(6, '0')}`;
      this.layer.append(el);
      // The height is taken once; if the ground there changes, the labels must be made again.
      this.labels.push({ el, x: worldOf(x), y: this.gy(state, x, z) + LABEL_UP, z: worldOf(z) });
    }
  }

  clearLabels(): void {
    for (const { el } of this.labels) el.remove();
    this.labels = [];
  }

  setAims(state: CourtState, aims: readonly EngineAim[]): void {
    this.aims.set(state, aims, (id) => this.tops[id]);
  }

  treasure(state: CourtState, crystal: boolean): void {
    burstTreasure(this, state, crystal);
  }

  /** In seconds of the picture, however fast the siege runs. */
  after(t: number, f: () => void): void {
    this.later.push({ t, f });
  }

  // The frame

  private readonly bar: BarHook = (x, y, z, width, share, color) => this.bars.add(x, y, z, width, share, color);

  frame(
    state: CourtState,
    dt: number,
    fx: readonly CourtFx[],
    sel: number,
    fighting: boolean,
    sexOf: (unit: number) => boolean,
  ): void {
    const { eye, units, showTraps, plan, bar } = this;
    this.time += dt;
    // Kept before the events are handled: effects get the whole scene and may read both, and the
    // `follow` hook reads `sel`.
    this.sel = sel;
    this.sexOf = sexOf;
    eye.camStep(state, dt, sel);
    for (const event of fx) onFx(this, state, event);
    for (const b of state.b) structureFrame(this, state, b, dt);
    this.beam.frame(this.bv[state.stone], eye.camera.position, dt);
    // Moats and plinths are laid anew only when another structure is hidden, not in every frame.
    if (this.floorWithout !== this.hidden) this.layFloor(state);
    this.traps.frame(this, state, dt);
    this.ground.frame(dt);
    this.pulseT = Math.max(0, this.pulseT - dt);
    this.aims.markFocus(state, fighting, this.time);
    eye.shake = Math.max(eye.shake, this.walls.frame(state, dt, bar));
    this.runLater(dt);
    units.frame(state, { dt, fighting, plan, sel, showTraps, sexOf, bar });
    const shown: [number, number][] = [];
    for (const { el, x, y, z } of this.labels) eye.place(el, x, y, z, shown);
    // Only after walls and units have added their bars through `bar`; flushed earlier, the bars of
    // this frame would be missing from the picture.
    this.bars.flush(eye.camera);
    this.fx.update(dt, eye.rect.w, eye.rect.h);
    this.skfx.update(dt, this.ears.set(eye.cam.x, 0, eye.cam.z));
    this.draw();
  }

  private runLater(dt: number): void {
    if (!this.later.length) return;
    // The filter also counts down: every wait loses dt here, due or not, so this may run only once
    // a frame.
    const due = this.later.filter((one) => (one.t -= dt) <= 0);
    if (!due.length) return;
    // The due ones leave the list before they run. A callback may thus call after again, and what
    // it adds, even with no delay, waits for the next frame.
    this.later = this.later.filter(({ t }) => t > 0);
    for (const { f } of due) f();
  }

  private draw(): void {
    const { R, eye } = this;
    // On touch devices shadows are renewed in every second frame only. The count starts at 0,
    // which is even, so the first picture has them.
    const shades = this.cast && (!touch || this.frameNo % 2 === 0);
    this.light.frame(eye, shades);
    renewShadows(R, this.light.sun, shades);
    this.frameNo++;
    R.render(this.scene, eye.camera);
  }

  // The end

  dispose(): void {
    const { R, scene } = this;
    // Comes first, so that programs still being readied through the `warm` hook are given up
    // before their scene is taken apart.
    this.open.abort();
    this.clearLabels();
    this.aims.clear();
    this.skfx.dispose();
    // Effects, land and marks are owned by nobody else.
    scene.traverse((part) => {
      if (!(part instanceof Mesh)) return;
      part.geometry.dispose();
      // A part has one material or a list of them; flat makes both a list. What several parts
      // share comes by more than once, which three.js allows: a second dispose finds nothing left
      // to free.
      for (const material of [part.material].flat() as Material[]) material.dispose();
      if (part instanceof InstancedMesh) part.dispose();
    });
    this.ground.dispose();
    this.beam.dispose();
    this.units.dispose();
    this.walls.dispose();
    this.bars.dispose();
    this.traps.dispose();
    this.models.dispose();
    for (const geometry of this.wgeo.values()) geometry.dispose();
    for (const own of [this.flagGeo, this.mat, this.flashMat]) own.dispose();
    this.light.dispose();
    scene.clear();
    // The renderer was lent and lives on, so its shadow map is marked to be drawn again for
    // whatever it shows next.
    R.shadowMap.needsUpdate = true;
  }
}

/** Who looks at a court. */
interface CourtEyes {
  /** He may see the traps and the guards in hiding. */
  readonly showTraps: boolean;
  /** The colours that he has chosen for his heroes. */
  readonly palette: HeroPalette | undefined;
  readonly sexOf: (unit: number) => boolean;
}

/** Builds a court's picture step by step; what takes longest comes one piece at a time. */
export function* raiseCourt(
  R: WebGLRenderer,
  layer: HTMLElement,
  state: CourtState,
  { showTraps, palette, sexOf }: CourtEyes,
): Generator<void, CourtScene> {
  const models = new StructureModels(state.look);
  const land = yield* growLand(state);
  for (const { k, lv, s, sec } of state.b) {
    // Pieces of walls need no model here, as WallWorks raises them by section. The other models
    // must be ready before the scene is made, which builds its structures from them.
    if (sec >= 0) continue;
    yield* models.raise(k, lv, s);
    yield;
  }
  const scene = new CourtScene(R, layer, state, showTraps, palette, land, models);
  yield;
  yield* scene.ground.open(state, land);
  yield;
  yield* scene.stand(state);
  for (const unit of state.u) {
    yield;
    // Views are made here, one per step, so that the first frame does not have to make them all at
    // once.
    scene.units.view(state, unit, sexOf(unit.i));
  }
  yield;
  scene.skfx.update(0);
  return scene;
}

/** Raises it between the frames of whatever is shown meanwhile. */
export async function openCourt(
  R: WebGLRenderer,
  layer: HTMLElement,
  state: CourtState,
  eyes: CourtEyes,
  signal: AbortSignal,
): Promise<CourtScene> {
  const court = await inSlices(raiseCourt(R, layer, state, eyes), signal);
  try {
    const drawing = { R, scene: court.scene, camera: court.eye.camera };
    await handOver(drawing, signal);
    court.units.fade();
    await readyPrograms(drawing, signal, court.units.group);
  } catch (error) {
    // The caller never gets this court, so nobody else could free it; the error, an abort
    // included, still reaches him.
    court.dispose();
    throw error;
  }
  return court;
}
