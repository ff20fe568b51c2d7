import { type Object3D, type Scene, SkinnedMesh, type Vector3 } from 'three';
import type { EffectsEngine } from '../../art/combat/engine';
import type { HeroEffects } from '../../art/combat/hero';
import type { MonsterEffects } from '../../art/combat/monster';
import { readyStreaks } from '../../art/combat/shots';
import { SmokeGlowClouds } from '../../art/figures/puffs';
import type { RingWall } from '../../art/figures/ringwall';
import type { Point3 } from '../../art/models/kit';
import type { CueName } from '../../art/sound/cues';
import { playCue } from '../../art/sound/mixer';
import type { CameraWish, DuelCard, EpicStat, FighterFactory, ShownBattle, ShownEpic } from '../../city/types';
import type { Side } from '../../core/types/battle';
import type { BattleRecord, EpicRecord } from '../../core/types/battlerecord';
import { getFxScale, getLowGfx, touch } from '../../settings/gfx';
import { eachSeen, ShowEye } from './camera';
import { CAPS_NONE, type ShowCaps } from './caps';
import { Crowds } from './crowds';
import { Din } from './din';
import { noFront } from './front';
import { LastBlow } from './lastblow';
import { FighterMarks } from './marks';
import { MECH_MOVES } from './mechs';
import { Orders } from './moves';
import { skipShow, stepShow } from './play';
import { startShow } from './start';
import { Talk } from './talk';
import type { Duel, MechMoves, ShowFighter, SiegeFormation } from './types';

/**
 * Plays a recorded battle in a scene of its host. Nothing here changes how it ended: health follows the record, entry
 * by entry. What the show does stands in the files beside this one, as functions that take it first.
 */

const AMBIENT_PUFFS = touch ? 5 : 12;

interface LateAction {
  left: number;
  readonly run: () => void;
}

export class BattleShow implements ShownBattle {
  // What the host adds where it has them
  monsterFx: MonsterEffects | null = null;
  heroFx: HeroEffects | null = null;
  mechs: MechMoves<BattleShow> | null = MECH_MOVES;
  /** Few fighters have their names over their heads. */
  named = false;
  /** A boss of the other side fell; tells how many seconds more the end lasts. */
  onBossDown: ((x: number, z: number, radius: number, heroes: readonly number[]) => number) | null = null;

  // The battle and its clocks
  record: BattleRecord | null = null;
  /** Counts the battles shown: what one of them planned must not happen in the next. */
  run = 0;
  /** Seconds of battle, below 0 before it begins; seconds of the show. */
  clock = 0;
  time = 0;
  /** The next entry of the record. */
  next = 0;
  hp: [number[], number[]] = [[], []];
  sides: [ShowFighter[], ShowFighter[]] = [[], []];
  /** Seconds of battle in one of the show. */
  speed = 3;
  /** Its middle. */
  ax = 0;
  az = 0;
  caps: ShowCaps = CAPS_NONE;
  /** What makes it a great battle. */
  story: EpicRecord | null = null;
  attacker: Side = 0;
  /** When the first blow falls, when they begin to walk, and when it ended on the show's clock. */
  firstBlow = 0;
  marchAt = 0;
  endedAt = -1;
  /** Seconds that the end lasts longer. */
  endHold = 0;
  later: LateAction[] = [];
  /** By entry: seconds of battle until the same fighter strikes again. */
  gaps: number[] = [];
  fullHealth: [number, number] = [1, 1];
  /** They walk to each other, and all damage is told in numbers. */
  marches = false;
  numbered = false;
  /** Slow motion: its rate now, and seconds that it still lasts. */
  rate = 1;
  slowFor = 0;

  // Its field
  /** Along the battle, and the end at which each side stands. */
  axis: readonly [x: number, z: number] = [1, 0];
  endOf: readonly [number, number] = [-1, 1];
  ringWall: RingWall | null = null;
  /** The wall of a siege: its axis, and how far it is on it. */
  wallLine: readonly [x: number, z: number, d: number] | null = null;
  front = noFront();

  // What belongs together has a record of its own beside its code
  readonly crowds = new Crowds();
  din = new Din();
  eye = new ShowEye();
  last = new LastBlow();
  orders = new Orders({ timeline: [] });
  talk = new Talk();
  duel: Duel | null = null;
  duelShown: { readonly cards: readonly DuelCard[]; left: number } | null = null;

  private smoke: SmokeGlowClouds | null = null;
  /** Small clouds of this frame. */
  puffsSpent = 0;
  /** Mechs whose arms move right now. */
  armsAtWork = 0;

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
    readyStreaks(fx);
  }

  // What the host reads

  get active(): boolean {
    return this.record !== null;
  }
  get frozen(): boolean {
    return this.froze;
  }
  get cam(): CameraWish | null {
    return this.eye.wish;
  }
  get ended(): boolean {
    return this.endedAt >= 0;
  }

  get phase(): 'intro' | 'march' | 'clash' | 'end' | null {
    const { pace, drum, din } = this.caps;
    if (!this.record || !(pace || drum || din)) return null;
    if (this.ended) return 'end';
    if (this.clock < this.marchAt) return 'intro';
    return this.clock < this.firstBlow ? 'march' : 'clash';
  }

  get epic(): ShownEpic | null {
    const { story, record } = this;
    return story && record && this.caps.bar ? { ...story, att: this.attacker, won: record.won } : null;
  }

  get duelCards(): readonly DuelCard[] | null {
    return this.duelShown && this.duelShown.left > 0 ? this.duelShown.cards : null;
  }

  /** Seconds since the end was reached and the last one lay still; -1 before. */
  get endAge(): number {
    if (!this.caps.bar || !this.ended) return -1;
    return this.finRuns ? 0 : this.time - Math.max(this.endedAt, this.last.overAt - 0.5);
  }

  private get finRuns(): boolean {
    const { next, time, endedAt } = this;
    const { victim, index } = this.last;
    if (!victim) return false;
    if (victim.ending) return !victim.ending.done;
    return victim.fall === 0 && next > index && time - endedAt < 2.5;
  }

  epicStat(out: EpicStat): void {
    const { sides, hp, fullHealth, clock, story, record } = this;
    const { troops, morale } = this.crowds;
    for (const side of [0, 1] as const) {
      let [standing, health] = [0, 0];
      hp[side].forEach((value, i) => {
        health += Math.max(0, value);
        if (value > 0 && !sides[side][i]?.hidden) standing++;
      });
      out.n[side] = standing + (troops?.standing(side) ?? 0);
      out.hp[side] = Math.min(1, health / fullHealth[side]);
      out.mo[side] = morale ? morale.at(side, clock) : -1;
    }
    const plunder = this.caps.loot && this.ended && Boolean(story?.gold) && record?.won === (this.attacker === 0);
    out.loot = plunder ? Math.min(1, (this.time - this.endedAt) / 1.6) : -1;
  }

  /** Where a hero's head is, for loot that flies to him; he is named by side × 256 + place. */
  heroAt(packed: number, out: Vector3): boolean {
    const hero = this.sides[packed >> 8 ? 1 : 0][packed & 255];
    if (!hero || hero.fall > 0 || hero.hidden || hero.structure || hero.brain) return false;
    out.copy(hero.root.position);
    out.y += hero.groundY + 0.85 * hero.hitY;
    return true;
  }

  eachSeen(visit: (x: number, y: number, z: number) => void): void {
    eachSeen(this, visit);
  }

  // Its life

  /** `siege` true: the army comes to the city's own gate. */
  start(result: BattleRecord, ax: number, az: number, siege: boolean | SiegeFormation = false, ring?: RingWall): void {
    this.stop();
    this.run++;
    startShow(this, result, ax, az, siege, ring);
  }

  update(dt: number): void {
    if (this.record && !this.froze) stepShow(this, dt);
  }

  /** To the end at once; only great battles offer it. */
  skip(): void {
    if (this.record && this.caps.bar && !this.ended) skipShow(this);
  }

  /** True leaves the end standing under a card, false lets it go. */
  keep(open: boolean): void {
    this.keepOpen = open;
    if (!open && this.froze) this.stop();
  }

  stop(): void {
    this.run++;
    for (const side of this.sides) {
      for (const fighter of side) {
        if (fighter.armClip) this.mechs?.end(this, fighter);
        fighter.brain?.stop?.();
        (fighter.stand ?? fighter.root).removeFromParent();
        giveBack(fighter.body);
      }
    }
    this.marks.clear();
    this.sides = [[], []];
    this.hp = [[], []];
    this.later = [];
    this.armsAtWork = 0;
    this.smoke?.clear();
    this.record = this.story = this.duel = this.duelShown = this.ringWall = null;
    this.keepOpen = this.froze = false;
    this.slowFor = 0;
    this.rate = 1;
    this.caps = CAPS_NONE;
    this.endedAt = -1;
    this.last.dispose();
    this.last = new LastBlow();
    this.eye = new ShowEye();
    this.crowds.clear();
    this.monsterFx?.clear();
  }

  /** Gives back what is kept from battle to battle. */
  dispose(): void {
    this.stop();
    this.smoke?.dispose();
    this.smoke = null;
    this.marks.dispose();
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
    this.later.push({ left: seconds, run: action });
  }

  sfx(cue: CueName, { x, z }: { readonly x: number; readonly z: number } = { x: this.ax, z: this.az }): void {
    if (this.audible(x, z)) playCue(cue, { x, z });
  }

  text([x, y, z]: Point3, text: string, style: string, life?: number, rise?: number, tint?: string): void {
    this.fx.text(x, y, z, text, style, life, rise, tint);
  }

  /** They fight in pairs between two fronts: one great blow at a time is seen, and all others stay small. */
  get inPairs(): boolean {
    return Boolean(this.front.rows?.strip);
  }

  /** The device is weak, or saves its strength. */
  get liteFx(): boolean {
    return getLowGfx() || getFxScale() < 0.6;
  }

  /** Spends one of this frame's small clouds. */
  amb(): boolean {
    if (this.puffsSpent >= AMBIENT_PUFFS * (this.liteFx ? 0.5 : 1)) return false;
    this.puffsSpent++;
    return true;
  }

  drift(dt: number): void {
    this.smoke?.update(dt, 0, 0);
  }

  clouds(): SmokeGlowClouds {
    this.smoke ??= new SmokeGlowClouds(this.scene, true);
    return this.smoke;
  }
}

/** Skeletons hold a texture each; all else is shared, or small. */
function giveBack(body: Object3D): void {
  body.traverse((node) => {
    if (node instanceof SkinnedMesh) node.skeleton.dispose();
  });
}
