import {
  type DirectionalLight,
  type HemisphereLight,
  type Object3D,
  type PerspectiveCamera,
  type Scene,
  Vector3,
  type WebGLRenderer,
} from 'three';
import type { EffectsEngine } from '../../art/combat/engine';
import type { Orbit } from '../../art/drawing/orbit';
import type { RoomHost } from '../../art/drawing/room';
import type { CueName } from '../../art/sound/cues';
import type { SkyDome } from '../../city/sky/sky';
import type { FighterFactory } from '../../city/types';
import type { KeepId } from '../../core/tables/keep';
import type { FieldBattleResult } from '../../core/types/battle';
import { readFlag } from '../../settings/store';
import type { BattleShow } from '../battles/show';
import type { KeepAir } from './air';
import type { CourtView } from './camera';
import type { SmoothEdges } from './edges';
import type { FigureMaker } from './figures';
import type { HudParts } from './hudparts';
import type { KeepReplayInfo, KeepScene, KeepSource, ReplaySource, ShownWave } from './records';
import type { KeepRoute, KeepRouteMarks } from './routemarks';
import type { KeepSides } from './sides';
import type { SiegeYard } from './siegeyard';
import type { KeepSigns } from './signs';
import type { KeepGate } from './space';
import type { KeepTokens } from './tokens';
import type { WaveCursor } from './wavecursor';
import type { KeepWorld } from './world';

/** All that the view of a keep's war knows; its parts are functions that take it first. */

/** The keep panel, when it is shown beside the view. Its buttons carry `data-y` and `data-v`. */
interface KeepPanelAdapter {
  /** Asks for news of the war when it is time. */
  tick(): void;
  panelHtml(keep: KeepId, zone: number | null): string;
  sheetHtml(): string;
  press(action: string, value: string): boolean;
  mayGuard(keep: KeepId): boolean;
  mayAttack(keep: KeepId): boolean;
  drafting(): boolean;
  cancel(): void;
  /** What the open order is about. */
  target(): { readonly mode: string; readonly keep: KeepId; readonly gate: number; readonly zone: number } | null;
  routesOf(keep: KeepId, zone: number | null): readonly KeepRoute[];
  attach(live: { op(): void; render(): void } | null): void;
}

export interface KeepViewOptions {
  readonly k: KeepId;
  readonly src: KeepSource;
  /** The player's account, and his alliance's tag. */
  readonly me?: number;
  readonly ally?: string;
  /** Time of the war. */
  now(): number;
  readonly host: RoomHost;
  readonly makeFighter?: FighterFactory;
  readonly panel?: KeepPanelAdapter;
  onKeep?(keep: KeepId): void;
  onClose?(broken: boolean): void;
  /** Is looked at first. */
  readonly zone?: number;
  /** He has come to give orders there. */
  readonly card?: boolean;
  /** Stands beside the title. */
  readonly tag?: string;
  readonly demo?: boolean;
  readonly replay?: { readonly info: KeepReplayInfo; readonly src: ReplaySource };
}

export interface CameraGoal {
  readonly x: number;
  readonly y: number;
  readonly z: number;
  readonly dist: number;
  readonly pitch?: number;
  readonly yaw?: number;
}

/** What stands before the first frame. */
interface KeepStage {
  readonly cfg: KeepViewOptions;
  readonly el: HTMLElement;
  readonly hud: HudParts;
  readonly R: WebGLRenderer;
  readonly scene: Scene;
  readonly camera: PerspectiveCamera;
  readonly sun: DirectionalLight;
  readonly sky: HemisphereLight;
  readonly dome: SkyDome;
  readonly air: KeepAir;
  readonly world: KeepWorld;
  readonly tokens: KeepTokens;
  readonly sides: KeepSides;
  readonly yard: SiegeYard;
  readonly edges: SmoothEdges;
  readonly marks: KeepRouteMarks | null;
  readonly fx: EffectsEngine;
  /** A weak device; whether there are shadows. */
  readonly lo: boolean;
  readonly cast: boolean;
  readonly figures: FigureMaker;
  readonly signs: KeepSigns;
}

/** The battle that is watched, if any, and those that were. */
interface Fight {
  /** Its zone and its wave, -1 for none. */
  zone: number;
  id: number;
  wave: ShownWave | null;
  out: FieldBattleResult | null;
  /** Kinds of fighters whose figures have been made once. */
  readonly met: Set<string>;
  // By wave: what it comes to, and how far it has been counted
  readonly known: Map<number, FieldBattleResult>;
  readonly cursors: Map<number, WaveCursor>;
}

interface Gates {
  // By zone, inner ones by 100 and their direction: when its fall was told, and at the last look its health and when its
  // oil would be ready again
  readonly told: Map<number, number>;
  readonly was: Map<number, number>;
  readonly oil: Map<number, number>;
  /** Waves that have been shot at from theirs. */
  readonly volleys: Set<number>;
  shudder: { readonly gate: KeepGate; readonly leaf: Object3D; t: number; s: number } | null;
}

/** What comes after a battle, and after the war. */
interface After {
  /** The battle that was watched last. */
  watched: { readonly wave: ShownWave; readonly out: FieldBattleResult; readonly owner: string | undefined } | null;
  /** The war itself has ended. */
  over: boolean;
  /** The battle whose slip the player has closed, or the war's. */
  shut: number | 'war' | null;
  /** The keep has become the player's own or was lost to him, and he hasn't been told what to do about it. */
  crown: 'won' | 'lost' | null;
}

interface Triumph {
  /** The tag of the keep's owner as it was last seen. */
  lord: string | null;
  /** Those that are still to rise, and seconds until the next one does. */
  rockets: number;
  nextIn: number;
}

interface News {
  readonly told: Set<string>;
  readonly lines: { readonly key: string; readonly line: HTMLElement; readonly at: number }[];
  /** Seconds for which the banner still hangs. */
  bannerFor: number;
  /** How the war stood at the last look. */
  state: string;
  quiet: boolean | null;
}

/** The panel beside the picture, and the card of a squad. */
interface Beside {
  on: boolean;
  /** Width at the right edge and height at the lower one that lie below it. */
  cover: readonly [number, number];
  picked: number | null;
  pressed: Element | null;
  paints: number;
  squad: number | null;
}

interface Replay {
  paused: boolean;
  held: boolean;
  /** The moment to which a finger has drawn the bar, and where it was put down. */
  drag: number | null;
  dragX: number;
}

export interface KeepLiveView extends KeepStage, Orbit {
  readonly show: BattleShow;
  readonly fight: Fight;
  readonly gates: Gates;
  readonly after: After;
  readonly triumph: Triumph;
  readonly news: News;
  readonly beside: Beside;
  readonly replay: Replay;
  width: number;
  height: number;
  // Clocks: the war's, and seconds since it was opened
  vt: number;
  time: number;
  speed: number;
  /** Seconds until the HUD is looked through again. */
  hudT: number;
  /** Looks for a fight by itself; the player has taken the camera. */
  auto: boolean;
  free: boolean;
  resync: boolean;
  resyncT: number;
  // Camera
  goal: CameraGoal | null;
  shake: number;
  /** It is lifted so far over what stands in its way. */
  rise: number;
  /** Where the sun stands, and where it goes. */
  readonly sunAt: { yaw: number; high: number };
  sunGoal: typeof SUN;
  /** From where an outer court is looked at. */
  court: CourtView;
  /** How far the evening has come in which a court is fought for, 0 to 1. */
  dusk: number;
}

/** On a phone the picture needs all the room: there the panel is a card that the player opens himself. */
const PHONE = '(max-height: 560px), (max-width: 600px)';
export const onPhone = (): boolean => matchMedia(PHONE).matches;
/** Whether the player wants the panel beside the keep. */
export const PANEL_SETTING = 'vd_klvpn';

const REACH = { near: 26, far: 520, flat: 0.22, steep: 1.42, pan: 0.0022 } as const;

/** Where the sun stands, seen from the point that is looked at. */
export const SUN: { readonly yaw: number; readonly high: number } = { yaw: -0.91, high: 160 };

export function viewState(now: number) {
  return {
    width: 1,
    height: 1,
    vt: now,
    time: 0,
    speed: 1,
    hudT: 0,
    auto: false,
    free: false,
    resync: false,
    resyncT: 0,
    fight: { zone: -1, id: -1, wave: null, out: null, met: new Set(), known: new Map(), cursors: new Map() },
    gates: { told: new Map(), was: new Map(), oil: new Map(), volleys: new Set(), shudder: null },
    after: { watched: null, over: false, shut: null, crown: null },
    triumph: { lord: null, rockets: 0, nextIn: 0 },
    news: { told: new Set(), lines: [], bannerFor: 0, state: '', quiet: null },
    beside: {
      on: !onPhone() && readFlag(PANEL_SETTING, true),
      cover: [0, 0],
      picked: null,
      pressed: null,
      paints: 0,
      squad: null,
    },
    replay: { paused: false, held: false, drag: null, dragX: 0 },
    focus: new Vector3(),
    yaw: Math.PI,
    pitch: 0.92,
    dist: 300,
    goal: null,
    shake: 0,
    rise: 0,
    sunAt: { ...SUN },
    sunGoal: SUN,
    court: 'low',
    dusk: 0,
    keys: new Set<string>(),
    reach: REACH,
  } satisfies Omit<KeepLiveView, keyof KeepStage | 'show'>;
}

/** The keep is his alliance's. */
export const isOurs = ({ cfg: { ally } }: Pick<KeepLiveView, 'cfg'>, { owner }: Pick<KeepScene, 'owner'>): boolean =>
  Boolean(ally) && owner?.tag === ally;

export const sceneOf = ({ cfg }: KeepLiveView): KeepScene | null => cfg.src.scene();

/** A replay that runs faster than this is silent. */
const LOUD_SPEED = 10;
export const loud = ({ cfg, speed }: KeepLiveView): boolean => !cfg.replay || speed <= LOUD_SPEED;

export function sfx(view: KeepLiveView, cue: CueName): void {
  if (cue === 'click' || loud(view)) view.cfg.host.sfx(cue);
}
