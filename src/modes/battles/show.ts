import { type Group, type Object3D, type Scene, SkinnedMesh, type Vector3 } from 'three';
import type { EffectsEngine } from '../../art/combat/engine';
import type { HeroEffects } from '../../art/combat/hero';
import type { MonsterEffects } from '../../art/combat/monster';
import type { BattleFlags } from '../../art/figures/battleflags';
import type { CutawayMaterials, FinisherKind } from '../../art/figures/cutaway';
import { isFighter } from '../../art/figures/fighter';
import type { BattleTimeline } from '../../art/figures/morale';
import { SmokeGlowClouds } from '../../art/figures/puffs';
import type { RingWall } from '../../art/figures/ringwall';
import type { TroopCrowd } from '../../art/figures/troops';
import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import type { CameraWish, DuelCard, EpicStat, FighterFactory, ShownBattle, ShownEpic } from '../../city/types';
import type { BattleRecord, EpicRecord } from '../../core/types/battlerecord';
import { getFxScale, getLowGfx, touch } from '../../settings/gfx';
import { CAPS_NONE, type ShowCaps } from './caps';
import { FighterMarks } from './marks';
import { MECH_MOVES } from './mechs';
import { skipShow, stepShow } from './play';
import { startShow } from './start';
import type { CameraShot, Duel, MechMoves, ShowFighter, Side, SiegeFormation, Xyz } from './types';

/**
 * Plays a recorded battle in a scene of its host. Nothing here changes how it ended: health follows the record, entry
 * by entry. What the show does stands in the files beside this one, as functions that take it first.
 */

const AMBIENT_PUFFS = touch ? 5 : 12;

interface LateAction {
  t: number;
  readonly f: () => void;
}

export class BattleShow implements ShownBattle {
  // What the host adds where it has them
  bfx: MonsterEffects | null = null;
  sk: HeroEffects | null = null;
  mechs: MechMoves<BattleShow> | null = MECH_MOVES;
  /** A boss of the other side fell; tells how many seconds more the end lasts. */
  onBossDown: ((x: number, z: number, radius: number, heroes: readonly number[]) => number) | null = null;

  // The battle and its clocks
  res: BattleRecord | null = null;
  /** Counts the battles shown: what one of them planned must not happen in the next. */
  run = 0;
  /** Seconds of battle, below 0 before it begins; seconds of the show. */
  t = 0;
  time = 0;
  idx = 0;
  hp: [number[], number[]] = [[], []];
  f: [ShowFighter[], ShowFighter[]] = [[], []];
  /** Seconds of battle in one of the show. */
  speed = 3;
  ax = 0;
  az = 0;
  cap: ShowCaps = CAPS_NONE;
  ep: EpicRecord | null = null;
  att: Side = 0;
  /** When the first blow falls, when they begin to walk, and when it ended on the show's clock. */
  hit0 = 0;
  marchT = 0;
  endT = -1;
  /** Seconds that the end lasts longer. */
  hold = 0;
  later: LateAction[] = [];
  gap: number[] = [];
  pool: [number, number] = [1, 1];
  march = false;
  nums = false;
  ts = 1;
  slowT = 0;

  // Lords' moves and engines
  mvAt: [number, number][] = [
    [Number.NEGATIVE_INFINITY, 0],
    [Number.NEGATIVE_INFINITY, 0],
  ];
  engFire: SiegeFormation['eng'] | null = null;
  readonly engLv = new Map<string, number>();
  engQ: number[] = [];
  engN = 0;
  gateAt: readonly [x: number, z: number] | null = null;
  ringWall: RingWall | null = null;
  /** The wall of a siege: its axis, and how far it is on it. */
  wallLn: readonly [x: number, z: number, d: number] | null = null;
  /** Battle axis, across it, and the end at which each side stands. */
  axis: readonly [x: number, z: number] = [1, 0];
  sgn: readonly [number, number] = [-1, 1];

  // The last blow
  finI = -1;
  finB: ShowFighter | null = null;
  finA: ShowFighter | null = null;
  finK: FinisherKind = 'fling';
  cut: CutawayMaterials | null = null;
  warm: Group | null = null;
  finAt = 0;

  // Courage and crowds
  mo: BattleTimeline | null = null;
  routed = false;
  troops: TroopCrowd | null = null;
  banners: BattleFlags | null = null;
  wvGo: number[] = [];
  wvSay: number[] = [];
  wvCall = 0;
  puffs: SmokeGlowClouds | null = null;
  ambN = 0;
  /** Mechs whose arms move right now. */
  arts = 0;

  // Camera
  cam: CameraWish | null = null;
  directed = false;
  epCam = false;
  epAx: readonly [x: number, z: number] = [1, 0];
  gate: readonly [x: number, z: number] | null = null;
  shotQ: CameraShot | null = null;
  shotT = 0;
  koShot = false;
  finShot = false;

  // Talk
  sayT = 0;
  sayOn: number[] = [];
  readonly saidAt = new Map<ShowFighter, number>();
  said: string[] = [];
  hush = false;
  cry0 = false;
  rdt = 0;
  duel: Duel | null = null;
  duelOn: { readonly c: readonly DuelCard[]; left: number } | null = null;
  drumT = 0;
  beatN = 0;
  cried = false;
  dinT = 0;
  coinT = 0;
  coinK = 0;

  keepOpen = false;
  froze = false;

  readonly marks: FighterMarks;

  constructor(
    readonly scene: Scene,
    readonly fx: EffectsEngine,
    readonly makeFighter: FighterFactory,
    readonly audible: (x: number, z: number) => boolean,
    readonly shake: (amount: number) => void = () => {},
  ) {
    this.marks = new FighterMarks(scene);
  }

  // What the host reads

  get active(): boolean {
    return this.res !== null;
  }
  get frozen(): boolean {
    return this.froze;
  }
  get clock(): number {
    return this.t;
  }
  get ended(): boolean {
    return this.endT >= 0;
  }

  get phase(): 'intro' | 'march' | 'clash' | 'end' | null {
    const { pace, drum, din } = this.cap;
    if (!this.res || !(pace || drum || din)) return null;
    if (this.ended) return 'end';
    if (this.t < this.marchT) return 'intro';
    return this.t < this.hit0 ? 'march' : 'clash';
  }

  get epic(): ShownEpic | null {
    const { ep, res } = this;
    return ep && res && this.cap.bar ? { ...ep, att: this.att, won: res.won } : null;
  }

  get duelCards(): readonly DuelCard[] | null {
    return this.duelOn && this.duelOn.left > 0 ? this.duelOn.c : null;
  }

  /** Seconds since the end was reached and the last one lay still; -1 before. */
  get endAge(): number {
    if (!this.cap.bar || !this.ended) return -1;
    return this.finRuns ? 0 : this.time - Math.max(this.endT, this.finAt - 0.5);
  }

  private get finRuns(): boolean {
    const { finB, finI, idx, time, endT } = this;
    if (!finB) return false;
    if (finB.fin) return !finB.fin.done;
    return finB.fall === 0 && idx > finI && time - endT < 2.5;
  }

  epicStat(out: EpicStat): void {
    const { f, hp, pool, troops, mo, t, ep, res } = this;
    for (const side of [0, 1] as const) {
      let [standing, health] = [0, 0];
      hp[side].forEach((value, i) => {
        health += Math.max(0, value);
        if (value > 0 && !f[side][i]?.hide) standing++;
      });
      out.n[side] = standing + (troops?.standing(side) ?? 0);
      out.hp[side] = Math.min(1, health / pool[side]);
      out.mo[side] = mo ? mo.at(side, t) : -1;
    }
    const plunder = this.cap.loot && this.ended && Boolean(ep?.gold) && res?.won === (this.att === 0);
    out.loot = plunder ? Math.min(1, (this.time - this.endT) / 1.6) : -1;
  }

  /** Where a hero's head is, for loot that flies to him; he is named by side × 256 + place. */
  heroAt(packed: number, out: Vector3): boolean {
    const hero = this.f[packed >> 8 ? 1 : 0][packed & 255];
    if (!hero || hero.fall > 0 || hero.hide || hero.st || hero.bb) return false;
    out.copy(hero.g.position);
    out.y += hero.ly + 0.85 * hero.hy;
    return true;
  }

  // Its life

  /** `siege` true: the army comes to the city's own gate. */
  start(result: BattleRecord, ax: number, az: number, siege: boolean | SiegeFormation = false, ring?: RingWall): void {
    this.stop();
    this.run++;
    startShow(this, result, ax, az, siege, ring);
  }

  update(dt: number): void {
    if (this.res && !this.froze) stepShow(this, dt);
  }

  /** To the end at once; only great battles offer it. */
  skip(): void {
    if (this.res && this.cap.bar && !this.ended) skipShow(this);
  }

  /** True leaves the end standing under a card, false lets it go. */
  keep(open: boolean): void {
    this.keepOpen = open;
    if (!open && this.froze) this.stop();
  }

  stop(): void {
    this.run++;
    for (const side of this.f) {
      for (const fighter of side) {
        if (fighter.ma) this.mechs?.end(this, fighter);
        fighter.bb?.stop?.();
        (fighter.w ?? fighter.g).removeFromParent();
        giveBack(fighter.body);
      }
    }
    this.marks.clear();
    this.f = [[], []];
    this.hp = [[], []];
    this.later = [];
    this.arts = 0;
    this.puffs?.clear();
    this.res = this.cam = this.ep = this.mo = this.duel = this.duelOn = this.ringWall = null;
    this.finB = this.finA = this.shotQ = null;
    this.directed = this.epCam = this.keepOpen = this.froze = false;
    this.slowT = 0;
    this.ts = 1;
    this.cap = CAPS_NONE;
    this.dropCut();
    this.finI = -1;
    this.finAt = 0;
    this.endT = -1;
    this.troops?.clear();
    this.banners?.clear();
    this.wvGo = [];
    this.wvSay = [];
    this.saidAt.clear();
    this.bfx?.clear();
  }

  /** Gives back what is kept from battle to battle. */
  dispose(): void {
    this.stop();
    this.puffs?.dispose();
    this.puffs = null;
    this.marks.dispose();
  }

  dropWarm(): void {
    this.warm?.removeFromParent();
    this.warm = null;
  }

  private dropCut(): void {
    this.cut?.dispose();
    this.cut = null;
    this.dropWarm();
  }

  // What its parts need all the time

  /** Does something only while this very battle is shown. */
  during(action: () => void): () => void {
    const { run } = this;
    return () => {
      if (run === this.run) action();
    };
  }

  /** After some seconds of the show, slow motion included. */
  after(seconds: number, action: () => void): void {
    this.later.push({ t: seconds, f: action });
  }

  sfx(cue: CueName, { x, z }: { readonly x: number; readonly z: number } = { x: this.ax, z: this.az }): void {
    if (this.audible(x, z)) playCue(cue, { x, z });
  }

  text([x, y, z]: Xyz, text: string, style: string, life?: number, rise?: number, tint?: string): void {
    this.fx.text(x, y, z, text, style, life, rise, tint);
  }

  /** The device is weak, or saves its strength. */
  get liteFx(): boolean {
    return getLowGfx() || getFxScale() < 0.6;
  }

  /** Spends one of this frame's small clouds. */
  amb(): boolean {
    if (this.ambN >= AMBIENT_PUFFS * (this.liteFx ? 0.5 : 1)) return false;
    this.ambN++;
    return true;
  }

  clouds(): SmokeGlowClouds {
    this.puffs ??= new SmokeGlowClouds(this.scene, true);
    return this.puffs;
  }
}

/** Skeletons hold a texture each, and some figures have materials of their own; all else is shared. */
function giveBack(body: Object3D): void {
  if (isFighter(body)) body.dispose();
  body.traverse((node) => {
    if (node instanceof SkinnedMesh) node.skeleton.dispose();
  });
}
