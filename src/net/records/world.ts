import type { WarMarch } from './war';

/** What the server tells of the shared world. Times are server ms, places map units. */

export interface WorldCity {
  readonly id: number;
  readonly name: string;
  readonly x: number;
  readonly y: number;
  readonly tag?: string;
  readonly ally?: number;
  /** Level of the castle, and of the one in the New Realm. */
  readonly hall: number;
  readonly realm?: number;
  readonly heroes: number;
  /** Level of the best hero. */
  readonly top: number;
  readonly fame: number;
  readonly lk?: number;
  readonly pw?: number;
  readonly online?: boolean;
  /** End of its shield; `sleep` marks the one that its lord's absence raised. */
  readonly shield?: number;
  readonly sleep?: boolean;
  /** Banners on its wall, each of a city it has beaten. */
  readonly sp?: readonly Banner[];
  /** League of the arena. */
  readonly lg?: number;
  readonly rc?: boolean;
  readonly gt?: string;
  readonly gs?: number;
  /** Colour of its alliance's banner. */
  readonly bn?: number;
  readonly tt?: string;
  /** Improvements on its land: tile, kind and level. */
  readonly ds?: readonly CityImprovement[];
  readonly aa?: boolean;
  readonly sky?: readonly [x: number, y: number];
  readonly face?: string;
}

interface Banner {
  readonly id: number;
  readonly name?: string;
  readonly until: number;
}
interface CityImprovement {
  readonly i: number;
  readonly id: string;
  readonly lv: number;
}

export interface DamageRow {
  readonly id: number;
  readonly name: string;
  readonly dmg: number;
}

export interface FinalRanking {
  readonly at: number;
  /** Who dealt the last blow. */
  readonly last: string;
  readonly players: number;
  readonly total: number;
  readonly rank?: number;
  readonly mine?: number;
  readonly top: readonly DamageRow[];
}

export interface WorldBossEntry {
  readonly tier: number;
  readonly hp: number;
  readonly max: number;
  /** What a blow of it deals, where heroes die by it. */
  readonly atk?: number;
  readonly x: number;
  readonly y: number;
  readonly state: 'idle' | 'march' | 'fight';
  readonly toName?: string;
  readonly depart?: number;
  readonly arrive?: number;
  readonly tx?: number;
  readonly ty?: number;
  /** When an idle boss sets out for the nearest city without a shield. */
  readonly rage?: number;
  readonly hunt?: boolean;
  readonly ally?: boolean;
  readonly lv?: number;
  readonly until?: number;
  readonly players: number;
  readonly total: number;
  readonly mine: number;
  readonly rank?: number;
  readonly top?: readonly DamageRow[];
  readonly fin?: FinalRanking;
}

export interface FallenBossEntry {
  readonly tier: number;
  readonly respawn: number;
  readonly fin?: FinalRanking;
}

export interface NestEntry {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  readonly star: number;
  readonly hp: number;
  readonly max: number;
  readonly until: number;
  readonly players: number;
  readonly mine?: number;
}

export interface CaravanEntry {
  readonly id: number;
  readonly from: number;
  readonly to: number;
  readonly fa?: number;
  readonly ta?: number;
  readonly fromName: string;
  readonly toName: string;
  readonly fx: number;
  readonly fy: number;
  readonly tx: number;
  readonly ty: number;
  readonly gold: number;
  readonly goods: number;
  readonly guard: number;
  readonly esc: number;
  readonly escOut: number;
  readonly depart: number;
  readonly arrive: number;
  readonly robbed?: boolean;
  readonly safe?: boolean;
}

interface HillEntry {
  readonly id: number;
  readonly ally?: { readonly id: number; readonly tag: string; readonly name: string };
  readonly until?: number;
  readonly safe?: number;
  readonly fight?: boolean;
}

export interface WorldSnapshot {
  readonly me?: number;
  readonly now: number;
  readonly placed: boolean;
  readonly cities: readonly WorldCity[];
  readonly bosses?: readonly WorldBossEntry[];
  readonly bossDead?: readonly FallenBossEntry[];
  readonly nests?: readonly NestEntry[];
  readonly caravans?: readonly CaravanEntry[];
  readonly hills?: readonly HillEntry[];
  readonly marches?: readonly WarMarch[];
}

export interface RivalRow {
  readonly id: number;
  readonly name: string;
  readonly tag?: string;
  readonly online?: boolean;
  readonly d: number;
  readonly hall: number;
  /** His power, the player's own being 1. */
  readonly k: number;
  readonly win: 0 | 1 | 2;
  readonly shield?: number;
  readonly sleep?: boolean;
  readonly rev?: boolean;
  readonly rich?: boolean;
  readonly last?: number;
}

export interface RivalList {
  readonly me?: number;
  readonly rows: readonly RivalRow[];
  /** Few equals live near: the list reaches farther. */
  readonly wide?: boolean;
  readonly pw: number;
}

export interface RaidEstimate {
  readonly win: 0 | 1 | 2;
  readonly gold: number;
  readonly def: number;
  readonly heroes: number;
  /** Share of loot and fame that a weak target leaves. */
  readonly mul: number;
  readonly am: number;
  readonly ae: number;
  readonly ds: number;
}
