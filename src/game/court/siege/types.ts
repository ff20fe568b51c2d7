import type { WallSection } from '../../../core/formulas/courtlayout';
import type { CourtRng } from '../../../core/formulas/courtterrain';
import type { COURT_PRIORITIES, CourtEngineKind, CourtTowerKind, CourtTrapKind } from '../../../core/tables/courtgrid';
import type { CourtAim, CourtEvent, CourtFighter, CourtStrength } from '../../../core/types/siege';

/**
 * A siege as it runs. Positions are in cells of the court grid, times in seconds of the battle. Buildings, units and
 * sections are spoken of by their places in the state's lists, -1 for none.
 */

export type CourtKind = 'hq' | 'store' | 'barracks' | 'wall' | 'gate' | 'moat' | CourtTowerKind | CourtTrapKind;

export interface CourtBuilding {
  readonly id: number;
  readonly k: CourtKind;
  /** Top left cell, side, centre. */
  readonly x: number;
  readonly z: number;
  readonly s: number;
  readonly cx: number;
  readonly cz: number;
  /** A piece of wall or gate shows the health of its whole section. */
  hp: number;
  readonly mx: number;
  readonly lv: number;
  dead: boolean;
  /** When the tower can shoot again. */
  cd: number;
  readonly pri: (typeof COURT_PRIORITIES)[number];
  readonly hill: boolean;
  /** Wears a bounty flag. */
  flag: boolean;
  /** A trap that was spotted. */
  seen: boolean;
  /** The guard who hides in this tower. */
  guard: number;
  /** Its section of the wall. */
  sec: number;
  /** When a lit bomb goes off, 0 while it isn't lit. */
  arm: number;
}

export interface CourtSection extends Readonly<WallSection> {
  readonly id: number;
  readonly x0: number;
  readonly z0: number;
  readonly x1: number;
  readonly z1: number;
  hp: number;
  readonly mx: number;
  /** How broken it looks, 0 to 3. */
  st: number;
  dead: boolean;
  /** The siege tower that stands at it, and the cell of its bridge. */
  dock: number;
  bridge: number;
}

/** Heroes, engines and soldiers: engines have no name and no class, soldiers are nobody's heroes. */
export interface CourtSpec extends CourtFighter {
  readonly eng?: CourtEngineKind;
}

export interface CourtUnit {
  readonly i: number;
  /** 0 attacks, 1 defends. */
  readonly side: 0 | 1;
  readonly spec: CourtSpec;
  /** A soldier out of a barracks or a pit. */
  readonly npc: boolean;
  x: number;
  z: number;
  hp: number;
  readonly mx: number;
  /** When he can strike again. */
  cd: number;
  /** He has landed, and when. */
  dep: boolean;
  depT: number;
  /** 0 in the field, 1 gone home, 2 fallen. */
  out: 0 | 1 | 2;
  /** -1 for engines. */
  readonly grp: number;
  pri: CourtAim;
  /** Building and unit that he is after, and the piece of wall in his way. */
  tb: number;
  tu: number;
  wb: number;
  /** Stunned until; slowed until, and to which share of his speed. */
  stun: number;
  slow: number;
  slowF: number;
  /** Damage a second, until. */
  burn: number;
  burnT: number;
  /** Hides: 1 in a tower, 2 beside a wall. */
  hid: 0 | 1 | 2;
  /** His next blow comes out of hiding. */
  amb: boolean;
  /** Where he belongs. */
  px: number;
  pz: number;
  /** 1 once his big skill is used. */
  ult: 0 | 1;
  /** Shielded until, and the share of damage that gets through. */
  shield: number;
  shieldF: number;
  rage: number;
  rageF: number;
  /** Draws the towers' fire until. */
  taunt: number;
  /** On his way home. */
  back: boolean;
  /** The last hit he took: when, and from whom. */
  byT: number;
  byU: number;
  /** Steps until he looks around again. */
  retgt: number;
  wantUlt: boolean;
  /** The piece of wall that he stands on. */
  top: number;
  /** What the player wants this engine to hit, and when he can choose again. */
  aim: number;
  aimCd: number;
  /** A siege tower: when its bridge is down, and where. */
  dkT: number;
  dkS: number;
}

export interface CourtShell {
  readonly x: number;
  readonly z: number;
  readonly t: number;
  readonly dmg: number;
  readonly r: number;
  /** The engine that threw it, and what it does to buildings. */
  readonly a?: number;
  readonly bd?: number;
}

export interface CourtFire {
  readonly x: number;
  readonly z: number;
  readonly r: number;
  readonly dps: number;
  readonly end: number;
  readonly b: number;
}

/** Why a siege is over; empty while it runs. */
export type CourtEnd = '' | 'quit' | 'all' | 'out' | 'time';

export interface CourtState {
  tick: number;
  t: number;
  readonly rng: CourtRng;
  readonly terr: Uint8Array;
  /** The building on each cell. */
  readonly occ: Int16Array;
  readonly b: CourtBuilding[];
  readonly u: CourtUnit[];
  readonly nHero: number;
  /** Heroes and engines. */
  readonly nAtt: number;
  readonly ref: CourtStrength;
  readonly attRef: CourtStrength;
  /** What the court's level does to the damage of its towers. */
  readonly tdm: number;
  /** Rises whenever the ways through the court change. */
  ver: number;
  flags: number;
  /** By group: the building it was sent to, when it can be sent elsewhere, and its priority once one was given. */
  readonly focus: number[];
  readonly focusCd: number[];
  readonly gpri: (CourtAim | '')[];
  shells: CourtShell[];
  fires: CourtFire[];
  readonly evq: CourtEvent[];
  evi: number;
  /** Orders that were refused. */
  bad: number;
  /** Barracks whose soldiers have come out. */
  readonly barrOn: boolean[];
  readonly sec: CourtSection[];
  /** 1 where a fallen wall lies. */
  readonly rub: Uint8Array;
  /** When the first section fell, -1 before. */
  breach: number;
  end: CourtEnd;
  /** What the last step has shown. */
  fx: CourtFx[];
  readonly stone: number;
  readonly fill: number;
  readonly bond: number;
  readonly look: number;
}

export type CourtFx =
  | { readonly k: 'down'; readonly b: number }
  /** `st` 1 to 3 as it breaks, 4 when it falls. */
  | { readonly k: 'sec'; readonly s: number; readonly st: number }
  | { readonly k: 'trap'; readonly b: number }
  | { readonly k: 'boom'; readonly x: number; readonly z: number; readonly r: number }
  | { readonly k: 'net'; readonly b: number; readonly us: readonly number[] }
  | { readonly k: 'spawn'; readonly u: number; readonly b: number }
  | { readonly k: 'shot'; readonly b: number; readonly u: number; readonly tw: CourtTowerKind }
  | { readonly k: 'shell'; readonly b: number; readonly x: number; readonly z: number; readonly land: number }
  | {
      readonly k: 'fire';
      readonly u: number;
      readonly b: number;
      readonly v: number;
      readonly x: number;
      readonly z: number;
      readonly land: number;
    }
  | { readonly k: 'ram'; readonly u: number; readonly b: number }
  | { readonly k: 'dock'; readonly u: number; readonly s: number; readonly on: boolean }
  /** `v` is a unit or a building. */
  | { readonly k: 'hit'; readonly u: number; readonly v: number; readonly on: 'u' | 'b' }
  | { readonly k: 'heal'; readonly u: number; readonly v: number }
  | { readonly k: 'die' | 'ult' | 'ambush' | 'out' | 'fall'; readonly u: number }
  | { readonly k: 'fuse'; readonly b: number }
  | { readonly k: 'pulse'; readonly b: number; readonly r: number; readonly us: readonly number[] };

export interface CourtOutcome {
  readonly end: CourtEnd;
  readonly t: number;
  readonly stars: number;
  /** Destroyed share of what counts. */
  readonly pct: number;
  readonly hq: boolean;
  /** Attacking heroes by number: fallen on foot, the mechs that landed with what is left of them, gone home. */
  readonly fallen: readonly number[];
  readonly mech: readonly { readonly u: number; readonly f: number }[];
  readonly back: readonly number[];
  /** Fallen guards by their place in the setup. */
  readonly guardsDown: readonly number[];
  readonly share: { readonly st: number; readonly core: boolean };
  readonly bad: number;
  readonly breach: number;
  /** Fallen sections, and all. */
  readonly secs: readonly [fallen: number, all: number];
  readonly engDown: readonly CourtEngineKind[];
}
