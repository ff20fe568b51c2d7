import {
  Color,
  DirectionalLight,
  Fog,
  Frustum,
  HemisphereLight,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  PerspectiveCamera,
  Raycaster,
  Sphere,
  Vector2,
  type WebGLRenderer,
} from 'three';
import type { EffectsEngine } from '../art/combat/engine';
import type { HeroEffects } from '../art/combat/hero';
import type { LootDrops } from '../art/combat/loot';
import type { ZoneEffects } from '../art/combat/zones';
import { InstanceBatcher } from '../art/drawing/batcher';
import { DecoCuller } from '../art/drawing/culler';
import { askForms, askIndexForms } from '../art/drawing/forms';
import { Groves } from '../art/drawing/grove';
import type { PostPipeline, ResolvePass } from '../art/drawing/post';
import { QuietScene } from '../art/drawing/quietscene';
import { makeRenderer } from '../art/drawing/renderer';
import { probeFloatBuffers } from '../art/drawing/ultra';
import { HIDDEN_LAYER, registerVariants } from '../art/drawing/variants';
import { MarchingColumn } from '../art/figures/column';
import type { MechFleet } from '../art/figures/mech/fleet';
import type { OrbitalBeam } from '../art/figures/orbitalbeam';
import { inLand, withDetail } from '../art/models/detail';
import { paintDetailAfter } from '../art/models/detailtex';
import { heroMaterial } from '../art/models/herolook';
import { LandLook } from '../art/models/landlook';
import type { CueName } from '../art/sound/cues';
import { CITY_RADII } from '../core/map/layout';
import type { World, Zone } from '../core/tables/zones';
import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import type { Point } from '../core/types/hero';
import type { News, Way } from '../core/types/news';
import type { Selection } from '../core/types/selection';
import { getLowGfx, onQualityChange, type QualityRecord, quality, SHADOW, setFloatBuffers } from '../settings/gfx';
import { setFrameSource } from '../settings/governor';
import { atOnce } from '../settings/slices';
import { readFlag } from '../settings/store';
import { Shows } from './battles/fights';
import { Depths, Town } from './buildings/plots';
import { CityWall } from './buildings/wall';
import { CityCam, focus, isAway, lookAtGuest, REALM_YAW, toggleDeep } from './camera';
import { updateFrame } from './frame';
import { layGround } from './ground/ground';
import { landAt, type Site } from './ground/land';
import { GroundPictures } from './ground/pictures';
import { Wilds } from './ground/wilds';
import { loadGrown } from './grown';
import { hangEffects, hangGates, hangGrown, hangLabels, Places } from './hang';
import type { ComboShown } from './heroes/combos';
import { loadDolls } from './heroes/herodoll';
import { People } from './heroes/heroes';
import { rankHeroes } from './heroes/heroranks';
import { bindInput, zoomBy } from './input';
import type { RealmIsle } from './isle/isle';
import { Speech } from './labels/barks';
import { Labels } from './labels/labels';
import { Marks } from './labels/rings';
import { buildCity, buildZones } from './layout';
import { AmbientLife } from './life/ambient';
import type { Festival } from './life/festival';
import type { ComboFxPool } from './life/relicpool';
import type { TownsFolk } from './life/townsfolk';
import { loadBossModels } from './monsters/bossmodels';
import { Beasts } from './monsters/monsters';
import { applyQuality, drawHeld, setUltra } from './quality';
import { Drawing } from './redraw';
import { Daylight, HEMI_DAY } from './sky/daylight';
import { Weather } from './sky/showers';
import { SkyDome } from './sky/sky';
import { orderCity } from './warmup';

const sphere = new Sphere();
/** Metres of the city that tell a lord where it lies. */
const CORNER = 10;
const size = new Vector2();

/**
 * The city as the player sees it: owns the page's one renderer, the scene, and everything that stands or moves in it.
 * What it does stands beside it, as functions that take it first.
 */
export class CityView {
  readonly canvas: HTMLCanvasElement;
  /** The layers of floating texts and of names. */
  readonly fxLayer: HTMLElement;
  readonly labelLayer: HTMLElement;

  readonly wd: World;
  readonly zones: readonly Zone[];
  /** The shown city is the one of the New Realm. */
  readonly realm: boolean;

  // Hooks of the owner
  onPick: (pick: Selection | null) => void = () => {};
  /** What a tap means that the player was asked for, whatever else lies there. */
  meant: ((x: number, y: number) => Selection | null) | null = null;
  onSfx: (cue: CueName, point?: Point) => void = () => {};
  onFrame: ((dt: number) => void) | null = null;
  onRendered: (() => void) | null = null;
  tellShown = (): void => {};
  /** Settles soon after the first picture: what that can do without is loaded then. */
  readonly shown = new Promise<void>((settle) => {
    this.tellShown = settle;
  });
  onLeaveLair: (notify: boolean) => void = () => {};
  /** The card at a battle's end tells its lord this news. */
  onTold: (k: string) => void = () => {};
  /** The same as it stands by then: a film takes its time. */
  newsNow: (news: News) => News = (news) => news;
  /** From there he goes on. */
  onWay: (way: Way) => void = () => {};

  // Flags of the owner
  /** Another view owns the screen. */
  inputLocked = false;
  selected: Selection | null = null;
  /** A recording of the city is being made: every frame counts. */
  filming = false;

  // Renderer, scene, light
  readonly renderer: WebGLRenderer;
  readonly scene = new QuietScene();
  readonly camera = new PerspectiveCamera(40, 1, 0.5, 1000);
  readonly hemi = new HemisphereLight(HEMI_DAY, 0x5a4a3a, 1.5);
  readonly sun = new DirectionalLight(0xfff0d8, 2);
  readonly fog: Fog;
  readonly dome: SkyDome;
  readonly raycaster = new Raycaster();
  post: PostPipeline | null = null;
  resolve: ResolvePass | null = null;
  postHold = false;

  // Materials that everything shares, and what the land does to them
  readonly land = new LandLook();
  readonly lambert = registerVariants(inLand(withDetail(new MeshLambertMaterial({ vertexColors: true })), this.land));
  readonly glowMat = registerVariants(new MeshBasicMaterial({ vertexColors: true, toneMapped: false }));
  heroLook: Material = registerVariants(heroMaterial());
  /** Tops of the wall's towers; takes the wall's colour. */
  readonly slotMat = registerVariants(inLand(withDetail(new MeshLambertMaterial({ vertexColors: true })), this.land));

  // One field for each area of the city; what it holds stands beside its code
  readonly beasts = new Beasts(this.land);
  readonly cam = new CityCam();
  readonly depths = new Depths();
  readonly drawing = new Drawing();
  readonly labels = new Labels();
  readonly light = new Daylight();
  readonly marks = new Marks(this.scene);
  readonly people = new People();
  readonly places = new Places();
  readonly shows = new Shows();
  readonly speech = new Speech(this);
  readonly town = new Town();
  readonly wall = new CityWall();
  readonly weather = new Weather();
  readonly wilds = new Wilds();

  readonly batch: InstanceBatcher | null;
  /** Draws the monsters, whatever their tint. */
  readonly herd: InstanceBatcher | null;
  readonly decoCull: DecoCuller | null;
  batchFrame = -1;
  culledAt = 0;
  readonly batchRoots: Object3D[] = [];
  /** Objects that a click tests besides figures and plots. */
  readonly pickables: Object3D[] = [];

  // What other areas hang into the city
  readonly isle: RealmIsle | null;
  readonly fx: EffectsEngine;
  readonly loot: LootDrops;
  readonly skfx: HeroEffects;
  /** Healing relics of hero pairs. */
  relics: ComboFxPool | null = null;
  comboprops: ZoneEffects | null = null;
  /** Combos under way. */
  readonly combos: ComboShown[] = [];
  readonly beam: OrbitalBeam;
  /** Nothing until a city has grown enough for them. */
  mechs: MechFleet | null = null;
  readonly folk: TownsFolk;
  festival: Festival | null = null;
  /** Birds, butterflies and smoke. */
  ambient!: AmbientLife;
  /** Comes last, when its pictures may have been found. */
  paintGround!: () => Generator<void>;
  follow: number | null = null;
  readonly cullFrustum = new Frustum();
  readonly cullMatrix = new Matrix4();
  /** The game has gone on, and the camera has moved, since the records were last followed. */
  stepped = true;
  swept = true;

  // Clocks and counters
  /** Seconds that the view has run. */
  time = 0;
  frameNo = 0;
  simT = -1;
  updAt = -1;
  /** Seconds of city time in a real second. */
  gRate = 1;
  readonly later: { at: number; run: () => void }[] = [];

  // Size and quality
  q: QualityRecord;
  heroShadow = true;
  fieldShadow = true;
  w = 0;
  h = 0;
  /** A size that replaces the window's. */
  fixed: readonly [width: number, height: number] | null = null;

  constructor(
    canvas: HTMLCanvasElement,
    fxLayer: HTMLElement,
    labelLayer: HTMLElement,
    world = 0,
    readonly site: Site = null,
    readonly pictures = new GroundPictures(),
    /** Whoever asks for it raises it and has it listen. */
    inPieces = false,
  ) {
    this.canvas = canvas;
    this.fxLayer = fxLayer;
    this.labelLayer = labelLayer;
    paintDetailAfter(this.shown);
    void this.shown.then(loadGrown).then(() => hangGrown(this));
    void this.shown.then(loadBossModels).then((models) => {
      this.beasts.bosses = models;
      this.beasts.bossSwap = true;
    });

    const { wd, zones, isle, realm } = landAt(world, site);
    this.wd = wd;
    this.zones = zones;
    this.isle = isle;
    this.realm = realm;
    if (isle) this.land.wear(isle.tones);
    this.light.skyDay.set(this.wd.sky);
    if (this.realm) this.cam.yaw = REALM_YAW;

    this.renderer = makeRenderer(canvas);
    // Switches for hunting faults.
    this.batch = readFlag('vd_batch', true)
      ? new InstanceBatcher(this.scene, [this.lambert, this.slotMat, this.glowMat], askIndexForms)
      : null;
    const { tints } = this.beasts.monLook;
    this.herd = this.batch && new InstanceBatcher(this.scene, [this.lambert, ...tints], askIndexForms, true);
    const groves = this.renderer.extensions.has('WEBGL_multi_draw')
      ? new Groves(this.scene, this.lambert, askIndexForms)
      : null;
    this.decoCull = readFlag('vd_cull', true) ? new DecoCuller(this.scene, askForms, groves) : null;
    if (this.batch || this.decoCull) {
      this.raycaster.layers.enable(HIDDEN_LAYER);
      this.scene.prepare = () => this.syncBatch();
    }
    setFloatBuffers(probeFloatBuffers(this.renderer));
    this.q = quality();

    this.scene.background = new Color(this.wd.sky);
    this.fog = new Fog(this.wd.sky, 200, 480);
    this.scene.fog = this.fog;
    this.dome = new SkyDome(!this.isle);
    this.sun.castShadow = this.q.shadows;
    this.sun.shadow.mapSize.set(SHADOW.size, SHADOW.size);
    this.sun.shadow.bias = SHADOW.bias;
    this.sun.shadow.normalBias = SHADOW.normalBias;
    this.scene.add(this.dome.mesh, this.hemi, this.sun, this.sun.target);
    void loadDolls(this);

    const hung = hangEffects(this);
    this.fx = hung.fx;
    this.loot = hung.loot;
    this.skfx = hung.skfx;
    this.beam = hung.beam;
    this.folk = hung.folk;

    if (inPieces) return;
    hangGrown(this);
    atOnce(this.raise());
    atOnce(this.paintGround());
    this.listen();
  }

  /** Builds what always stands there, piece by piece. */
  *raise(): Generator<void> {
    this.resize();
    this.paintGround = layGround(this);
    yield;
    yield* buildCity(this);
    yield* buildZones(this);
    if (!this.q.ultra) {
      // The graphics card makes most programs while the rest is built; the ultra look has others.
      yield* orderCity(this);
    }
    this.folk.trees = this.town.cityTrees;
    this.folk.murals = () => this.wall.mural?.lookSpots ?? [];
    yield* this.folk.dress((mesh) => this.decoCull?.add(mesh));
    this.folk.setEnabled(this.q.folk);
    yield;
    this.ambient = new AmbientLife(
      this.scene,
      () => this.town.cityTrees,
      (x, z, r) => this.folk.near(x, z, r),
    );
    hangGates(this);
    hangLabels(this);
  }

  /** It follows the player and his settings from now on. */
  listen(): void {
    bindInput(this);
    applyQuality(this, this.q);
    onQualityChange((record) => applyQuality(this, record));
    setFrameSource(() => this.renderer.info.render.frame);
    this.resize();
    addEventListener('resize', () => this.resize());
    // Whoever draws at that moment, the city or a view that has borrowed the renderer, shows everything again.
    this.canvas.addEventListener('webglcontextrestored', () => {
      // Shadows are only cast anew when something moves, and all programs are gone.
      this.renderer.shadowMap.needsUpdate = true;
      this.drawing.ordered.clear();
      this.drawing.scene = null;
      if (!this.inLair) this.drawing.warm = 'no';
      this.invalidate(1000);
    });
    // Textures still come in over the first seconds.
    this.invalidate(3000);
  }

  /** Fewer and shorter effects. */
  get fxLow(): boolean {
    return getLowGfx() || this.q.fxScale < 1;
  }

  /** Heroes shine, sway and cast soft spots of shadow. */
  get heroFx(): boolean {
    return !getLowGfx();
  }

  get heroMat(): Material {
    return this.heroFx ? this.heroLook : this.lambert;
  }

  get away(): boolean {
    return isAway(this.cam);
  }

  /** The canvas doesn't show where the player is. */
  get stale(): boolean {
    return this.drawing.scene !== (this.shows.lair?.scene ?? this.scene);
  }

  /** Nothing of the city is in the picture. */
  get leftCity(): boolean {
    const { x, z } = this.cam.target;
    // Its nearest corner is the last one to be seen.
    const near = CITY_RADII.coreR / Math.max(CITY_RADII.coreR, Math.hypot(x, z));
    return this.away || !this.inView(near * x, 1, near * z, CORNER);
  }

  /** It looks at the Depths. */
  get inDeepCam(): boolean {
    return this.cam.inDeepCam;
  }

  get inLair(): boolean {
    return this.shows.lair !== null;
  }

  get inBattle(): boolean {
    return this.inLair || this.shows.epicEl !== null;
  }

  /** The name of the news that the end of the battle before him will tell. */
  get battleNews(): string {
    const { lair, gate } = this.shows;
    return (lair?.show ?? gate)?.epic?.news?.k ?? '';
  }

  /** A battle is being watched. */
  get showing(): boolean {
    return this.shows.lair ? !this.shows.lair.show.frozen : this.shows.arenaSeen;
  }

  update(city: City, dt: number, events: readonly ViewEvent[]): void {
    updateFrame(this, city, dt, events);
  }

  /** Has the next frame drawn, or all of them for some milliseconds. */
  invalidate(ms = 0): void {
    this.drawing.dirty = true;
    if (ms > 0) this.drawing.drawUntil = Math.max(this.drawing.drawUntil, performance.now() + ms);
  }

  /** Keeps the finishing passes off while another view has the renderer. */
  holdPost(on: boolean): void {
    this.postHold = on;
    if (!on) {
      this.resolve?.dispose();
      this.resolve = null;
    }
    setUltra(this, this.q.ultra);
  }

  /** Lets another view draw in place of the city. */
  heldDraw(draw: () => void): void {
    this.drawing.scene = null;
    drawHeld(this, draw);
  }

  focus(x: number, z: number, distance?: number, yaw?: number): void {
    focus(this, x, z, distance, yaw);
  }

  lookAtGuest(): void {
    lookAtGuest(this);
  }

  zoomBy(steps: number): void {
    zoomBy(this, steps);
  }

  toggleDeep(): void {
    toggleDeep(this);
  }

  /** Runs something after some seconds of the view's own time. */
  after(delay: number, run: () => void): void {
    this.later.push({ at: this.time + delay, run });
  }

  /** Nothing of the city is, while a battle elsewhere is watched. */
  inView(x: number, y: number, z: number, radius: number): boolean {
    if (this.shows.lair) return false;
    sphere.center.set(x, y, z);
    sphere.radius = radius;
    return this.cullFrustum.intersectsSphere(sphere);
  }

  /** How far an army has come towards the city, 0 to 1; null while none comes. */
  setDust(progress: number | null): void {
    if (progress !== null) this.places.dust ??= new MarchingColumn(this.scene, this.fxLow);
    this.places.dust?.set(progress);
  }

  /** Something in the city shakes the camera at least this much; a battle elsewhere stands on its own ground. */
  rock(amount: number): void {
    if (!this.shows.lair) this.cam.rock(amount);
  }

  resize(): void {
    const [width, height] = this.fixed ?? [innerWidth, innerHeight];
    // The window may have come to a finer screen, or been zoomed.
    const ratio = quality().pixelRatio;
    this.q = { ...this.q, pixelRatio: ratio };
    this.w = width;
    this.h = height;
    if (this.renderer.getPixelRatio() !== ratio) this.renderer.setPixelRatio(ratio);
    // Even the same size again would wait for the graphics card.
    const { x, y } = this.renderer.getSize(size);
    if (x !== width || y !== height) this.renderer.setSize(width, height, !this.fixed);
    this.post?.setSize(width, height, ratio);
    this.camera.aspect = width / Math.max(1, height);
    if (this.cam.viewShift) this.camera.setViewOffset(width, height, 0, this.cam.viewShift, width, height);
    else this.camera.clearViewOffset();
    this.camera.updateProjectionMatrix();
    // Another size empties the canvas.
    this.drawing.scene = null;
    this.invalidate();
  }

  /** Before each pass of the scene; only the first of a frame has work to do. */
  syncBatch(): void {
    if (this.batchFrame === this.frameNo) return;
    this.batchFrame = this.frameNo;
    if (this.batch) {
      this.batchRoots.length = 0;
      for (const plot of this.town.plots) if (plot.group.parent) this.batchRoots.push(plot.group);
      for (const object of this.pickables) this.batchRoots.push(object);
      this.batch.update(this.batchRoots);
      this.batchRoots.length = 0;
      for (const { mesh } of this.beasts.mons.values()) this.batchRoots.push(mesh);
      this.herd?.update(this.batchRoots);
    }
    rankHeroes(this);
    if (!this.decoCull) return;
    const { shadowMap } = this.renderer;
    const sun = this.sun.castShadow && shadowMap.enabled ? this.sun : null;
    this.decoCull.update(this.camera, sun, this.time - this.culledAt, shadowMap.needsUpdate);
    this.culledAt = this.time;
    if (this.decoCull.rising) this.drawing.dirty = true;
  }
}
