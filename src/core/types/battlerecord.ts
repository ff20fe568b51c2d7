import type { FieldFighter, TimelineEntry } from './battle';
import type { News } from './news';

/** Battles that have been fought, whoever fought them: what dialogs, reports and 3D shows read. */

/** A battle as its viewer saw it: his side is side 0, here as in the timeline. */
export interface BattleRecord {
  readonly title: string;
  readonly ours: readonly FieldFighter[];
  readonly theirs: readonly FieldFighter[];
  /** Who did what to whom, and when; health and deaths follow from it. */
  readonly timeline: readonly TimelineEntry[];
  readonly won: boolean;
  /** Where allies fought beside him: the places of his own among `ours`. */
  readonly own?: readonly number[];

  /** How it ended, as markup. */
  readonly result?: string;
  /** It can also be watched in 3D. */
  readonly show?: boolean;
  /** The button's text for that, where it isn't the usual one. */
  readonly watch?: string;
  /** The same of its title. */
  readonly watchTitle?: string;

  /** The ground it is shown on; without one it is seen before the city's gate. */
  readonly lair?: number;
  /** The part of a Sky Keep where it took place; `arena` for a match between teams. */
  readonly place?: string;
  /** Name of that part. */
  readonly where?: string;
  /** The sides stand in rows. */
  readonly formation?: boolean;
  /** Side 1 stands where side 0 usually does. */
  readonly flip?: boolean;
  /** The defenders as they look from outside, towers and weapons as buildings. */
  readonly look?: readonly FieldFighter[];
  /** A city under siege: tactics of attack and defence, and the attackers' engines with their levels. */
  readonly siege?: { readonly tac: string; readonly dtac: string; readonly eng?: readonly EngineOfSiege[] };
  /** What makes it a great battle. */
  readonly epic?: EpicRecord;
  /** What is written over the end, by the side that won. */
  readonly ends?: readonly [string, string];

  /** Seconds of battle in one of the show. */
  readonly speed?: number;
  /** The second at which the show begins. */
  readonly t0?: number;
  /** The ground, where it is shown on the spot. */
  readonly stage?: BattleStage;
}

export type EngineOfSiege = readonly [kind: string, level: number];

export interface EpicRecord {
  readonly kind: 'raid' | 'boss' | 'field' | 'keep';
  /** Of both sides, ours first. */
  readonly names: readonly [string, string];
  /** The side that attacked. */
  readonly att?: 0 | 1;
  /** Gold won or lost. */
  readonly gold: number;
  /** It is still being fought. */
  readonly live?: boolean;
  readonly waves?: readonly BattleWave[];
  /** The attackers' siege engines. */
  readonly eng?: readonly EngineOfSiege[];
  /** What the card at the end tells. */
  readonly sum?: BattleSummary;
  /** What its lord is told of it: that card says the same, and leads on as the news would. */
  readonly news?: News;
}

/** An allied lord's troops, who attack one after another; their banner and his number give them a colour. */
export interface BattleWave {
  readonly name: string;
  /** Colour of his banner. */
  readonly bn?: string | number;
  /** His account. */
  readonly u?: number;
}

/** A fighter who did best at something. */
export interface FighterLine {
  readonly name: string;
  readonly cls: string;
  /** Level. */
  readonly lv: number;
  readonly side: 0 | 1;
  /** How much of it he did. */
  readonly v: number;
}

/** A lord's move or a siege engine, the health it changed, and how many fell by it. */
export interface MoveLine {
  readonly side: 0 | 1;
  /** The move, unless it was an engine. */
  readonly id?: string;
  /** The engine, unless it was a move. */
  readonly en?: string;
  /** Level of the engine. */
  readonly lv?: number;
  /** Health that it took or gave. */
  readonly v: number;
  /** How many fell by it. */
  readonly down: number;
}

/** What the card at the end tells. */
export interface BattleSummary {
  /** Who did most in all; his whole name tells how he looks. */
  readonly mvp:
    | (FighterLine & { readonly whole: string; readonly dmg: number; readonly kills: number; readonly heal: number })
    | null;
  /** Who has struck hardest in all. */
  readonly hit: FighterLine | null;
  /** Who has withstood most. */
  readonly tank: FighterLine | null;
  /** Who has healed most. */
  readonly heal: FighterLine | null;
  /** How many fell on each side. */
  readonly fell: readonly [number, number];
  /** How many fought on each side. */
  readonly heroes: readonly [number, number];
  /** Where allies fought beside him: how many of the lord's own fell, and how many fought. */
  readonly own?: readonly [fell: number, heroes: number];
  readonly moves: readonly MoveLine[];
  /** What was won or lost. */
  readonly gain: string;
  /** That is good news. */
  readonly good: boolean;
  /** Headline, where it isn't the usual one. */
  readonly head?: string;
  readonly sub?: string;
  /** How long our fallen stay wounded, and who they are. */
  readonly hurt?: readonly [time: string, names: string];
}

/** The ground of a battle that is shown where it takes place. */
export interface BattleStage {
  /** Direction of the line along which the sides face each other. */
  readonly axis: readonly [x: number, z: number];
  readonly rows?: BattleRows;
  /** Where he stands who has no place in a row. */
  place?(side: 0 | 1, index: number, fighter: FieldFighter): StagePlace | undefined;
  ground?(x: number, z: number, y: number): number;
  /** The next way point towards a target. */
  route?(x: number, z: number, tx: number, tz: number, y: number): readonly [x: number, z: number];
  /** A move, as far as walls allow it. */
  keep?(x: number, z: number, tx: number, tz: number, radius: number, y: number): readonly [x: number, z: number];
  hit?(side: 0 | 1, index: number, hp: number): void;
  shudder?(side: 0 | 1, index: number, amount: number): void;
  /** Words that begin there would lie over what is fought for. */
  hushed?(x: number, y: number, z: number): boolean;
}

/** Where the sides of a battle find places among walls, towers and edges. */
export interface BattleRows {
  /** The defenders have at their backs what they fight for, and the attackers come up to it; else they meet in the middle. */
  readonly held: boolean;
  /** Half the length of a row, where nobody would be left without a place. */
  readonly half: number;
  /** So much farther than usual the two fronts stand apart: there they fight in pairs. */
  readonly strip?: number;
  /** A place so far out from there, and so far aside. */
  at(out: number, aside: number): readonly [x: number, z: number];
  free(x: number, z: number, radius: number): boolean;
}

export interface StagePlace {
  readonly x: number;
  readonly z: number;
  /** Stays there, at that height, until a time of the battle. */
  readonly pin?: number;
  /** The height there. */
  readonly py?: number;
}
