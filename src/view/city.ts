import {
  type BufferGeometry,
  Color,
  DirectionalLight,
  Fog,
  Frustum,
  type Group,
  HemisphereLight,
  type InstancedMesh,
  type Material,
  Matrix4,
  type Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  type Object3D,
  PerspectiveCamera,
  type PointsMaterial,
  Raycaster,
  Scene,
  Sphere,
  Vector3,
  type WebGLRenderer,
} from 'three';
import type { CueName } from '../audio/cues';
import { skySite } from '../core/map/isles';
import type { City } from '../core/types/city';
import type { ViewEvent } from '../core/types/events';
import type { Point } from '../core/types/hero';
import type { Monster } from '../core/types/monster';
import { WORLDS, type World, type Zone } from '../core/zones';
import { type ChatterContext, ChatterScheduler, type ChatterStage } from '../figures/chatter';
import { MarchingColumn } from '../figures/column';
import type { MechFleet } from '../figures/mech/fleet';
import type { OrbitalBeam } from '../figures/orbitalbeam';
import type { EffectsEngine } from '../fx/engine';
import { withDetail } from '../models/detail';
import { heroMaterial } from '../models/herolook';
import type { Selection } from '../panels/uitypes';
import { AmbientLife } from '../scenery/ambient';
import type { TownsFolk } from '../scenery/townsfolk';
import { zoneRoads } from '../sim/isleterrain';
import { chatterStage } from './barks';
import { InstanceBatcher } from './batcher';
import { focus, toggleDeep } from './camera';
import { DecoCuller } from './culler';
import { updateFrame } from './frame';
import { buildGround } from './ground';
import { hangEffects, hangGates, hangLabels } from './hang';
import { bindInput } from './input';
import { loadBossModels, makeIsle } from './later/places';
import { buildCity, buildZones } from './layout';
import { type MonsterLook, makeMonsterLook } from './monsterlook';
import { getLowGfx, onQualityChange, type QualityRecord, quality, SHADOW, setFloatBuffers } from './pace/gfx';
import { setFrameSource } from './pace/governor';
import { chosen } from './pace/switches';
import type { PortalScene } from './portal/scene';
import { type PostPipeline, probeFloatBuffers } from './post';
import { applyQuality, setUltra } from './quality';
import { makeRenderer, switchOn } from './renderer';
import { makeRings } from './rings';
import { SkyDome } from './sky';
import type {
  ActivityRecord,
  Bark,
  BattleShow,
  BossEffects,
  BossModels,
  BossSeen,
  CityGate,
  CityStone,
  ComboEffects,
  CubeGate,
  DepthsCave,
  DungeonGates,
  GuardFigure,
  GuestFigure,
  HeroEffects,
  HeroFigure,
  HeroSprites,
  Label,
  LabelBox,
  LairScene,
  LiveMachinery,
  LootDrops,
  MonsterFigure,
  MuralWallView,
  PlotView,
  PortalWalker,
  RainDrops,
  RealmIsle,
  ScreenBox,
  ShadowBlobs,
  SiegeModel,
  SkyGate,
  Stall,
  ValeGate,
  WallSegment,
} from './types';
import { HIDDEN_LAYER, registerVariants } from './variants';

const sphere = new Sphere();

const HEMI_DAY = 0xdbe8ff;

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
  onSfx: (cue: CueName, point?: Point) => void = () => {};
  onFrame: ((dt: number) => void) | null = null;
  onRendered: (() => void) | null = null;
  onLeaveLair: (notify: boolean) => void = () => {};

  // Flags of the owner
  /** Another view owns the screen. */
  inputLocked = false;
  showLabels = true;
  showHeroLabels = true;
  hideLocks = false;
  twist: 'off' | 'normal' | 'invert' = 'normal';
  selected: Selection | null = null;
  /** A recording of the city is being made: every frame counts. */
  filming = false;

  // Renderer, scene, light
  readonly renderer: WebGLRenderer;
  readonly scene = new Scene();
  readonly camera = new PerspectiveCamera(40, 1, 0.5, 1000);
  readonly hemi = new HemisphereLight(HEMI_DAY, 0x5a4a3a, 1.5);
  readonly sun = new DirectionalLight(0xfff0d8, 2);
  readonly fog: Fog;
  readonly dome: SkyDome;
  readonly raycaster = new Raycaster();
  post: PostPipeline | null = null;
  postHold = false;

  // Materials that everything shares
  readonly lambert = registerVariants(withDetail(new MeshLambertMaterial({ vertexColors: true })));
  readonly glowMat = registerVariants(new MeshBasicMaterial({ vertexColors: true, toneMapped: false }));
  heroLook: Material = registerVariants(heroMaterial());
  /** Tops of the wall's towers; takes the wall's colour. */
  readonly slotMat = registerVariants(withDetail(new MeshLambertMaterial({ vertexColors: true })));

  readonly batch: InstanceBatcher | null;
  readonly decoCull: DecoCuller | null;
  batchFrame = -1;
  readonly batchRoots: Object3D[] = [];
  /** Objects that a click tests besides figures and plots. */
  readonly pickables: Object3D[] = [];

  // What other areas hang into the city
  readonly isle: RealmIsle | null;
  readonly fx: EffectsEngine;
  readonly loot: LootDrops;
  readonly skfx: HeroEffects;
  readonly combofx: ComboEffects;
  readonly comboprops: ComboEffects;
  readonly beam: OrbitalBeam;
  readonly mechs: MechFleet;
  readonly folk: TownsFolk;
  readonly arenaShow: BattleShow;
  /** Birds, butterflies and smoke. */
  readonly ambient: AmbientLife;
  great: SkyGate | null = null;
  greatZone = -1;
  tzg: DungeonGates | null = null;
  kupg: CubeGate | null = null;
  vale: ValeGate | null = null;
  valeZone = -1;
  /** The army of a siege on its way. */
  dust: MarchingColumn | null = null;
  /** Effects of a boss's cast, and the seconds that they still run. */
  bfx: BossEffects | null = null;
  bfxT = 0;
  hsprite: HeroSprites | null = null;
  /** The models of the great bosses, which load after the city. */
  bosses: BossModels | null = null;
  bossSwap = false;

  // Buildings, wall and street
  readonly plots: PlotView[] = [];
  readonly bldLive = new Map<number, LiveMachinery>();
  /** Trees inside the outer ring road. */
  cityTrees: Point[] = [];
  stalls: Stall[] = [];
  bazaarLabel: Label | null = null;
  cstone: CityStone | null = null;
  districtDeco: Group | null = null;
  cityGroundDraw: (district: boolean) => void = () => {};
  roadRepaint: () => void = () => {};
  roadLook: 'stone' | 'light' = chosen('road');
  lampGlow: PointsMaterial | null = null;
  lampPool: MeshBasicMaterial | null = null;
  lampGlass: MeshBasicMaterial | null = null;
  wallSegs: WallSegment[] = [];
  wallTowerPts: { x: number; z: number; r: number }[] = [];
  wallLooks: InstancedMesh[] = [];
  wallTowers: InstancedMesh | null = null;
  wallMach: InstancedMesh | null = null;
  machAt: number[] = [];
  gates: CityGate[] = [];
  gapRubble: (Mesh | undefined)[] = [];
  addonG: Group | null = null;
  wallH = 1;
  wallKey = '';
  addonKey = '';
  mural: MuralWallView | null = null;
  /** A battle at the gate holds the gates open. */
  gateShow = false;
  /** The warp portal of the warp machine. */
  gate: PortalScene | null = null;
  stakeTier = 0;

  // The Depths and the weather
  tunnels: Group[] = [];
  mouthKey = '';
  mouthAt: readonly Point[] = [];
  cave: DepthsCave | null = null;
  rain = 0;
  rainForce: number | undefined;
  rainN: number | undefined;
  rainFx: RainDrops | null = null;

  // Figures
  readonly heroes = new Map<number, HeroFigure>();
  readonly mons = new Map<number, MonsterFigure>();
  readonly walkers: PortalWalker[] = [];
  readonly guards: GuardFigure[] = [];
  guardN = 0;
  guardD = false;
  guest: GuestFigure | null = null;
  readonly heroGeo = new Map<string, BufferGeometry>();
  readonly weaponGeo = new Map<string, BufferGeometry>();
  readonly monGeo = new Map<string, BufferGeometry>();
  readonly siegeGeo = new Map<string, SiegeModel>();
  /** Colours of the hero figures, by id. */
  palette = 'hero.natural';
  /** Soft dark spots under the heroes. */
  blobs: ShadowBlobs | null = null;
  readonly bossAt = new Map<number, BossSeen>();
  /** Figures removed this frame: x, z, and 1 for an elite. */
  readonly gone: number[] = [];
  extraMons: Monster[] = [];
  readonly monLook: MonsterLook = makeMonsterLook(this.lambert);
  readonly clipMons = new Set<MonsterFigure>();
  readonly procMons = new Set<MonsterFigure>();
  readonly wbShield: Mesh;
  readonly barks = new Map<number, Bark>();
  barkCd = 0;
  readonly barkHeroCd = new Map<number, number>();
  /** Who of the heroes speaks when, where they speak, and what they speak of. */
  readonly chat = new ChatterScheduler();
  readonly stage: ChatterStage = chatterStage(this);
  chatCtx: ChatterContext | null = null;
  /** Plots by the time of their next sleep mark. */
  readonly zzAt = new Map<number, number>();

  // Camera and input
  readonly target = new Vector3();
  dist = 72;
  yaw = 0.55;
  pitch = 0.78;
  follow: number | null = null;
  camLift = 0;
  /** View time of the player's last touch of the camera. */
  camUser = 0;
  readonly keys = new Set<string>();
  shake = 0;
  inFront: Zone | null = null;
  inDeepCam = false;
  /** The Depths are drawn, not the land above. */
  deepOn = false;
  deepSave: { x: number; z: number; yaw: number; pitch: number; dist: number } | null = null;
  camSave: { x: number; z: number; yaw: number; pitch: number; dist: number } | null = null;
  hoverPick: Selection | null = null;
  readonly selRing: Mesh;
  readonly hoverRing: Mesh;
  selSeen = '';
  readonly cullFrustum = new Frustum();

  // Names over things
  labelHz = 20;
  labelAcc = 0;
  lblSelK = '';
  lblSelI = -1;
  lblShow = 0;
  lblHeroes = 0;
  labelGen = 0;
  /** Where chips and buttons lie over the picture, in its pixels. */
  hudBoxes: readonly ScreenBox[] = [];
  labelShown: Label[] = [];
  labelNext: Label[] = [];
  readonly heroOrder: City['heroes'] = [];
  readonly lblOut: LabelBox = { wx: 0, wz: 0, vis: false, x: 0, y: 0, w: 0, h: 0 };
  readonly labelCam = new Matrix4();
  zoneLabels: Label[] = [];
  zoneLocks: Mesh[] = [];
  zoneRings: Mesh[] = [];
  passLabel: Label | null = null;
  tzLabels: Label[] = [];
  tzStoneLabel: Label | null = null;
  kupLabel: Label | null = null;
  wbLabel: Label | null = null;
  kahyaLabel: Label | null = null;
  boardLabel: Label | null = null;

  // Battles that are shown
  lair: LairScene | null = null;
  readonly lairs = new Map<string, LairScene>();
  lairCam: { target: Vector3; dist: number; yaw: number; pitch: number; follow: number | null } | null = null;
  lairDist = 0;
  lairBar: HTMLElement | null = null;
  epicEl: HTMLElement | null = null;
  epicKey = '';
  epicCardEl: HTMLElement | null = null;
  showRate: 1 | 2 = 1;
  arenaSeen = false;
  veilAt: Point | null = null;
  frontBar: HTMLElement | null = null;
  frontKey = '';

  // Clocks and counters
  /** Seconds that the view has run. */
  time = 0;
  frameNo = 0;
  simT = -1;
  updAt = -1;
  /** Seconds of city time in a real second. */
  gRate = 1;
  drawn = 0;
  skipped = 0;
  skipRun = 0;
  readonly later: { at: number; run: () => void }[] = [];

  // Day and light
  dayNight = true;
  /** Holds the day at this phase: 0.25 noon, 0.75 midnight. */
  dayPhase: number | null = null;
  daylight = 1;
  readonly skyDay = new Color();
  readonly hemiDay = new Color(HEMI_DAY);
  readonly sky = new Color();
  readonly sunDir = new Vector3(0, 1, 0);

  // What the last drawn frame showed
  readonly act: ActivityRecord = { anim: false, movers: 0, fight: 0, big: 0, still: false };
  dirty = true;
  drawUntil = 0;
  drewAt = 0;
  wasBusy = false;
  rainSeen = 0;
  daySeen = 0;
  readonly bufSeen: [width: number, height: number] = [0, 0];
  readonly camSeen = new Matrix4();
  readonly projSeen = new Matrix4();
  shadowLag = false;
  shadowNight = false;
  shadowT = -1e9;
  readonly shadowAt = { x: 0, z: 0, d: 0 };

  // Size and quality
  q: QualityRecord;
  heroShadow = true;
  fieldShadow = true;
  w = 0;
  h = 0;
  /** A size that replaces the window's. */
  fixed: readonly [width: number, height: number] | null = null;
  /** Pixels by which the picture moves up. */
  viewShift = 0;

  constructor(
    canvas: HTMLCanvasElement,
    fxLayer: HTMLElement,
    labelLayer: HTMLElement,
    world = 0,
    site?: { readonly x: number; readonly y: number } | null,
  ) {
    this.canvas = canvas;
    this.fxLayer = fxLayer;
    this.labelLayer = labelLayer;
    void loadBossModels().then((models) => {
      this.bosses = models;
      this.bossSwap = models !== null;
    });

    const home = WORLDS[world] ?? WORLDS[0];
    this.realm = home.id === 1;
    this.isle = this.realm ? makeIsle(site ? skySite(site.x, site.y) : null, zoneRoads(home.zones)) : null;
    this.wd = { ...home, ...this.isle?.palette };
    this.zones = this.wd.zones;
    this.skyDay.set(this.wd.sky);

    this.renderer = makeRenderer(canvas);
    this.batch = switchOn('vd_batch') ? new InstanceBatcher(this.scene, this.lambert) : null;
    this.decoCull = switchOn('vd_cull') ? new DecoCuller(this.scene) : null;
    if (this.batch || this.decoCull) {
      this.raycaster.layers.enable(HIDDEN_LAYER);
      this.scene.onBeforeRender = () => this.syncBatch();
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

    const hung = hangEffects(this);
    this.fx = hung.fx;
    this.loot = hung.loot;
    this.skfx = hung.skfx;
    this.combofx = hung.combofx;
    this.comboprops = hung.comboprops;
    this.beam = hung.beam;
    this.mechs = hung.mechs;
    this.folk = hung.folk;
    this.arenaShow = hung.arenaShow;

    buildGround(this);
    buildCity(this);
    this.folk.trees = this.cityTrees;
    this.folk.murals = () => this.mural?.lookSpots ?? [];
    this.folk.setEnabled(this.q.folk);
    this.ambient = new AmbientLife(
      this.scene,
      () => this.cityTrees,
      (x, z, r) => this.folk.near(x, z, r),
    );
    buildZones(this);
    hangGates(this);
    const rings = makeRings(this.scene);
    this.selRing = rings.selection;
    this.hoverRing = rings.hover;
    this.wbShield = rings.shield;
    hangLabels(this);

    bindInput(this);
    applyQuality(this, this.q);
    onQualityChange((record) => applyQuality(this, record));
    setFrameSource(() => this.renderer.info.render.frame);
    this.resize();
    addEventListener('resize', () => this.resize());
    canvas.addEventListener('webglcontextrestored', () => this.invalidate());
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

  get inLair(): boolean {
    return this.lair !== null;
  }

  /** A battle is being watched. */
  get showing(): boolean {
    return this.lair ? !this.lair.show.frozen : this.arenaSeen;
  }

  update(city: City, dt: number, events: readonly ViewEvent[]): void {
    updateFrame(this, city, dt, events);
  }

  /** Has the next frame drawn, or all of them for some milliseconds. */
  invalidate(ms = 0): void {
    this.dirty = true;
    if (ms > 0) this.drawUntil = Math.max(this.drawUntil, performance.now() + ms);
  }

  /** Keeps the finishing passes off while another view has the renderer. */
  holdPost(on: boolean): void {
    this.postHold = on;
    setUltra(this, this.q.ultra);
  }

  /** Lets another view draw in place of the city. */
  heldDraw(draw: () => void): void {
    draw();
  }

  focus(x: number, z: number, distance?: number): void {
    focus(this, x, z, distance);
  }

  toggleDeep(): void {
    toggleDeep(this);
  }

  /** Runs something after some seconds of the view's own time. */
  after(delay: number, run: () => void): void {
    this.later.push({ at: this.time + delay, run });
  }

  inView(x: number, y: number, z: number, radius: number): boolean {
    sphere.center.set(x, y, z);
    sphere.radius = radius;
    return this.cullFrustum.intersectsSphere(sphere);
  }

  /** How far an army has come towards the city, 0 to 1; null while none comes. */
  setDust(progress: number | null): void {
    if (progress !== null) this.dust ??= new MarchingColumn(this.scene, this.fxLow);
    this.dust?.set(progress);
  }

  /** The camera shakes at least this much. */
  rock(amount: number): void {
    this.shake = Math.max(this.shake, amount);
  }

  resize(): void {
    const [width, height] = this.fixed ?? [innerWidth, innerHeight];
    const ratio = this.q.pixelRatio;
    this.w = width;
    this.h = height;
    if (this.renderer.getPixelRatio() !== ratio) this.renderer.setPixelRatio(ratio);
    this.renderer.setSize(width, height, !this.fixed);
    this.post?.setSize(width, height, ratio);
    this.camera.aspect = width / Math.max(1, height);
    if (this.viewShift) this.camera.setViewOffset(width, height, 0, this.viewShift, width, height);
    else this.camera.clearViewOffset();
    this.camera.updateProjectionMatrix();
    this.invalidate();
  }

  /** Before each pass of the scene; only the first of a frame has work to do. */
  syncBatch(): void {
    if (this.batchFrame === this.frameNo) return;
    this.batchFrame = this.frameNo;
    if (this.batch) {
      this.batchRoots.length = 0;
      for (const plot of this.plots) if (plot.group.parent) this.batchRoots.push(plot.group);
      for (const object of this.pickables) this.batchRoots.push(object);
      this.batch.update(this.batchRoots);
    }
    const shadows = this.sun.castShadow && this.renderer.shadowMap.enabled;
    this.decoCull?.update(this.camera, shadows ? this.sun : null);
  }
}
