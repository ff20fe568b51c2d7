import type {
  BufferGeometry,
  Camera,
  DirectionalLight,
  Group,
  Material,
  Mesh,
  Object3D,
  PerspectiveCamera,
  Scene,
  ShaderMaterial,
  WebGLRenderer,
} from 'three';
import type { EffectsEngine } from '../../art/combat/engine';
import type { Orbit } from '../../art/drawing/orbit';
import type { RoomHost } from '../../art/drawing/room';
import type { VFXSystem } from '../../art/effects/system';
import type { CueName } from '../../art/sound/cues';
import type { Dungeon, DungeonMob } from '../../core/tables/dungeons';
import type { DungeonRunRecord, RunSetup } from '../../core/types/dungeon';
import type { DungeonRunUnit, RunState } from '../../game/dungeon/dungeonsim';
import type { CreatureAttack } from './creatures/def';
import type { AtmosphereName } from './land/def';

/** What a dungeon's view is made of. */

export interface DungeonViewConfig {
  readonly set: RunSetup;
  readonly title: string;
  /**
   * Seconds since the run began, below 0 while the heroes walk to the gate and endless once it is over. Without it a
   * stored run is played again.
   */
  readonly clock?: () => number;
  /** The finished run, as soon as the city has written it down. */
  readonly loot?: () => DungeonRunRecord | undefined;
  /** A gate for which the city holds a talisman, once the run is over, and the way to it. */
  readonly next?: () => { readonly icon: string; readonly gate: string; go(): void } | undefined;
  /** Whether a hero has gone through the gate in the city. */
  readonly inside?: (hero: number) => boolean;
  /** The city's hero, whose full name and skin tell how he looks. */
  readonly known?: (hero: number, cls: string) => { readonly name: string; readonly skin?: string } | undefined;
  /** Nobody fights: the dungeon can be looked at. */
  readonly tour?: boolean;
  readonly atm?: AtmosphereName;
  /** The dungeon's power level, for a tour. */
  readonly pow?: number;
  /** Where its visitor came from. */
  readonly back?: () => void;
}

export interface Spot {
  readonly x: number;
  readonly z: number;
}

/** What the view asks of the land that it stands in. */
interface Land {
  readonly group: Object3D;
  readonly sun: DirectionalLight;
  heightAt(x: number, z: number): number;
  tierAt(x: number, z: number): number;
  blocked(x: number, z: number, r?: number): boolean;
  resolve(x: number, z: number, r?: number): readonly [x: number, z: number];
  setAtmosphere(name: AtmosphereName, scene?: Scene): unknown;
  keepInSight(camera: Camera, at: Spot, wide: number): void;
  update(dt: number, focus?: Spot, height?: number): void;
  dispose(): void;
}

/** What the view asks of a creature. */
interface Beast {
  readonly object: Object3D;
  readonly def: { readonly radius: number; readonly height: number; readonly attacks: readonly CreatureAttack[] };
  attack(kind?: number): unknown;
  hit(amount?: number): void;
  die(): unknown;
  revive(): void;
  update(dt: number, moves?: { readonly moving?: boolean; readonly speed?: number; readonly alert?: number }): void;
  dispose(): void;
}

export interface HealthBar {
  readonly group: Group;
  readonly fill: Mesh;
  readonly width: number;
}

interface UnitView {
  readonly u: DungeonRunUnit;
  readonly root: Group;
  readonly bar: HealthBar | null;
  /** Height, and how much room it takes. */
  readonly h: number;
  readonly r: number;
  readonly ranged: boolean;
  readonly col: number;
  /** Where it stood before the last step, and where it was drawn last. */
  px: number;
  pz: number;
  vx: number;
  vz: number;
  face: number;
}

export interface HeroView extends UnitView {
  readonly rig: Group;
  readonly body: Mesh;
  readonly wpn: Group;
  /** Brings every hero to the same height. */
  readonly s: number;
  readonly human: boolean;
  walk: number;
  /** Seconds left of a blow, and of the flash after one that he took. */
  swing: number;
  hitT: number;
  /** Seconds since he fell, and since he came out of the portal; -1 before that. */
  downT: number;
  em: number;
  /** Where he strolls at the entrance, off his place, and where to. */
  po: { x: number; z: number; tx: number; tz: number; wait: number } | null;
}

export interface MobView extends UnitView {
  readonly mob: DungeonMob | undefined;
  readonly c: Beast;
  died: boolean;
  /** When its next attack starts, 0 for never, and which one. */
  atkAt: number;
  atkKind: number;
  /** Takes back what marks the ground under its next slam. */
  unwarn: (() => void) | null;
  roam: Roam | null;
}

export interface Roam {
  readonly hx: number;
  readonly hz: number;
  readonly reach: number;
  readonly speed: number;
  tx: number;
  tz: number;
  wait: number;
}

interface Chest {
  readonly group: Group;
  readonly lid: Group;
  readonly glow: { opacity: number };
  readonly x: number;
  readonly z: number;
  /** Seconds since it was placed. */
  t: number;
  open: boolean;
}

export interface HudParts {
  readonly fx: HTMLElement;
  readonly room: HTMLElement;
  readonly ban: HTMLElement;
  readonly cards: HTMLElement;
  readonly boss: HTMLElement;
  readonly bossFill: HTMLElement;
  readonly time: HTMLElement;
  readonly loot: HTMLElement | null;
}

export interface BarKit {
  readonly back: BufferGeometry;
  readonly fill: BufferGeometry;
  readonly dark: Material;
  readonly hero: Material;
  readonly mob: Material;
}

export interface DungeonView extends Orbit {
  readonly host: RoomHost;
  readonly cfg: DungeonViewConfig;
  readonly dungeon: Dungeon;
  readonly boss: DungeonMob | undefined;
  readonly R: WebGLRenderer;
  readonly tour: boolean;
  readonly live: boolean;
  readonly cast: boolean;
  /** Where the heroes come out. */
  readonly gate: Spot;

  // The run
  readonly run: RunState;
  /** Seconds into the run, by the view's clock; and since the view was opened. */
  T: number;
  time: number;
  speed: number;
  /** Seconds until a live run begins. */
  wait: number;
  ended: boolean;
  /** What the run has brought is on the screen; until then its record is asked for again in so many seconds. */
  told: boolean;
  askIn: number;
  /** Share of the picture's width by which its middle moves aside for that. */
  aside: number;
  /** Metres around the heroes that crowns and roofs leave open. */
  open: number;

  // The scene
  readonly scene: Scene;
  readonly camera: PerspectiveCamera;
  /** Lies as high as the terrace that is looked at. */
  readonly fxRoot: Group;
  readonly fx: EffectsEngine;
  readonly mat: Material;
  readonly bars: BarKit;
  /** Their `uT` follows the clock. */
  readonly shaders: ShaderMaterial[];
  land: Land | null;
  makeBeast: ((id: string) => Beast) | null;
  vfx: VFXSystem | null;
  gem: Object3D | null;

  // Who is in it
  readonly heroes: HeroView[];
  readonly mobs: MobView[];
  /** Places in the team of those who are inside, and of those who were when they were first looked for. */
  inSet: Set<number>;
  inPre: Set<number> | null;

  // The chest
  chest: Chest | null;
  readonly lootQ: { readonly at: number; readonly text: string; readonly style: string }[];

  // Sound
  readonly sfxAt: Map<CueName, number>;
  readonly sndQ: { readonly at: number; readonly cue: CueName; readonly x: number; readonly z: number }[];
  mood: 'boss' | 'tense' | null;
  atm: AtmosphereName;

  // The page
  readonly hud: HudParts;
  width: number;
  height: number;
  /** Pixels that the board above and the cards below take from the picture. */
  board: number;
  foot: number;
  hudT: number;
  banT: number;
  cardSub: readonly string[] | null;

  // The camera
  /** Its distance before anybody brings it nearer. */
  usual: number;
  lift: number;
  zoom: number;
  /** How far it has come round by itself. */
  turned: number;
  shake: number;
  snapCam: boolean;
  goal: Spot | null;
  half: readonly [x: number, z: number];
}
