import type { WarMarch } from './war';

/** What the server tells of the shared world. Times are server ms, places map units. */

export interface WorldCity {
  readonly id: number;
  readonly name: string;
  readonly x: number;
  readonly y: number;
  /** Of its alliance. */
  readonly tag?: string;
  readonly ally?: number;
  /** Level of the castle. */
  readonly hall: number;
  /** Level of the castle in the New Realm. */
  readonly realm?: number;
  readonly heroes: number;
  /** Level of the best hero. */
  readonly top: number;
  readonly fame: number;
  /** Likes that it has had from other lords. */
  readonly lk?: number;
  /** Power of its ten strongest heroes. */
  readonly pw?: number;
  /** Its lord is playing now. */
  readonly online?: boolean;
  /** Until when it can't be raided. */
  readonly shield?: number;
  /** Its lord's absence has raised that shield. */
  readonly sleep?: boolean;
  /** Its lord never came back after his first day: it holds no land but its own place. */
  readonly bare?: boolean;
  /** Banners on its wall, each of a city it has beaten. */
  readonly sp?: readonly Banner[];
  /** League of the arena. */
  readonly lg?: number;
  /** Its lord is the Race Champion of the week. */
  readonly rc?: boolean;
  /** Title that its lord has earned with Parvelite, by id. */
  readonly gt?: string;
  /** Kept free for one more sign beside its name. */
  readonly gs?: number;
  /** Colour of its alliance's banner. */
  readonly bn?: number;
  /** Title from its collection, by id. */
  readonly tt?: string;
  /** Improvements on its land: tile, kind and level. */
  readonly ds?: readonly CityImprovement[];
  /** It glows, since its alliance has bought an aura. */
  readonly aa?: boolean;
  /** Its place on the map of the Sky Isles. */
  readonly sky?: readonly [x: number, y: number];
  readonly face?: string;
}

interface Banner {
  /** The city that it was taken from. */
  readonly id: number;
  readonly name?: string;
  readonly until: number;
}
interface CityImprovement {
  /** Tile, by its place around the city. */
  readonly i: number;
  /** Which improvement. */
  readonly id: string;
  readonly lv: number;
}

export interface DamageRow {
  readonly id: number;
  readonly name: string;
  readonly dmg: number;
}

export interface FinalRanking {
  /** When it fell. */
  readonly at: number;
  /** Who dealt the last blow. */
  readonly last: string;
  /** How many had struck it. */
  readonly players: number;
  /** Damage by all. */
  readonly total: number;
  /** The player's place by damage. */
  readonly rank?: number;
  /** Damage by the player. */
  readonly mine?: number;
  readonly top: readonly DamageRow[];
}

export interface WorldBossEntry {
  /** Says which boss it is, as `mapBoss` knows it. */
  readonly tier: number;
  readonly hp: number;
  readonly max: number;
  /** What a blow of it deals, where heroes die by it. */
  readonly atk?: number;
  readonly x: number;
  readonly y: number;
  readonly state: 'idle' | 'march' | 'fight';
  /** The city that it marches on. */
  readonly toName?: string;
  readonly depart?: number;
  readonly arrive?: number;
  /** Where that city stands. */
  readonly tx?: number;
  readonly ty?: number;
  /** When an idle boss sets out for the nearest city without a shield. */
  readonly rage?: number;
  /** The boar of a hunt. */
  readonly hunt?: boolean;
  /** The boss of an alliance. */
  readonly ally?: boolean;
  /** How hard that one is, 1 to 10. */
  readonly lv?: number;
  /** When a boar or an alliance's boss leaves. */
  readonly until?: number;
  /** How many have struck it. */
  readonly players: number;
  /** Damage by all. */
  readonly total: number;
  /** Damage by the player. */
  readonly mine: number;
  /** What the hearth of the player's alliance adds to its gold. */
  readonly loot?: number;
  /** Own heroes who fell in the last fight against it. */
  readonly fell?: number | undefined;
  /** The player's place by damage. */
  readonly rank?: number;
  readonly top?: readonly DamageRow[];
  /** How it fell the last time. */
  readonly fin?: FinalRanking;
}

export interface FallenBossEntry {
  readonly tier: number;
  /** When it comes back. */
  readonly respawn: number;
  readonly fin?: FinalRanking;
}

export interface NestEntry {
  readonly id: number;
  readonly x: number;
  readonly y: number;
  /** How strong it is, 1 to 5. */
  readonly star: number;
  readonly hp: number;
  readonly max: number;
  /** What a blow of it deals. */
  readonly atk: number;
  /** When it vanishes. */
  readonly until: number;
  /** How many have struck it. */
  readonly players: number;
  /** Damage by the player. */
  readonly mine?: number;
}

export interface CaravanEntry {
  readonly id: number;
  /** City of the sender. */
  readonly from: number;
  /** City of the receiver. */
  readonly to: number;
  /** Alliance of the sender. */
  readonly fa?: number;
  /** Alliance of the receiver. */
  readonly ta?: number;
  readonly fromName: string;
  readonly toName: string;
  /** Where it set out. */
  readonly fx: number;
  readonly fy: number;
  /** Where it goes. */
  readonly tx: number;
  readonly ty: number;
  /** Roughly. */
  readonly gold: number;
  /** How many. */
  readonly goods: number;
  /** Guards of its own. */
  readonly guard: number;
  /** Power of all who guard it. */
  readonly pw: number;
  /** Heroes who ride along. */
  readonly esc: number;
  /** Heroes who are on their way to it. */
  readonly escOut: number;
  readonly depart: number;
  readonly arrive: number;
  readonly robbed?: boolean;
  /** A shield protects it. */
  readonly safe?: boolean;
}

interface HillEntry {
  readonly id: number;
  /** Who holds it; guards do while it is absent. */
  readonly ally?: { readonly id: number; readonly tag: string; readonly name: string };
  /** For how long they hold it. */
  readonly until?: number;
  /** Until when nobody can declare war on it. */
  readonly safe?: number;
  /** A battle for it is to come. */
  readonly fight?: boolean;
}

export interface WorldSnapshot {
  /** The player's city. */
  readonly me?: number;
  readonly now: number;
  /** It has a place on the map. */
  readonly placed: boolean;
  readonly cities: readonly WorldCity[];
  readonly bosses?: readonly WorldBossEntry[];
  /** Bosses that will come back. */
  readonly bossDead?: readonly FallenBossEntry[];
  readonly nests?: readonly NestEntry[];
  readonly caravans?: readonly CaravanEntry[];
  readonly hills?: readonly HillEntry[];
  /** Those of his allies. */
  readonly marches?: readonly WarMarch[];
}

export interface RivalRow {
  readonly id: number;
  readonly name: string;
  readonly tag?: string;
  readonly online?: boolean;
  /** Distance in km. */
  readonly d: number;
  readonly hall: number;
  /** His power, the player's own being 1. */
  readonly k: number;
  /** Chance to beat him: 0 low, 1 even, 2 high. */
  readonly win: 0 | 1 | 2;
  /** Share of loot and fame that he is worth to the player's best squad. */
  readonly mul?: number;
  readonly shield?: number;
  readonly sleep?: boolean;
  /** Why the player may not raid him for a while, though he has no shield, as a code. */
  readonly no?: 'pair' | 'hopeless';
  /** The player may take revenge on him. */
  readonly rev?: boolean;
  /** He hoards more gold than raiders can carry off. */
  readonly rich?: boolean;
  /** When the player raided him last. */
  readonly last?: number;
}

export interface RivalList {
  readonly me?: number;
  readonly rows: readonly RivalRow[];
  /** Few equals live near: the list reaches farther. */
  readonly wide?: boolean;
  /** The player's power. */
  readonly pw: number;
}

export interface RaidEstimate {
  /** Chance to win: 0 low, 1 even, 2 high. */
  readonly win: 0 | 1 | 2;
  /** Since when those who have set out or joined a rally read that word: all of them read the same. */
  readonly since?: number;
  /** What is left of it should the lord, who is there, call his heroes to the wall. */
  readonly called?: 0 | 1;
  /** So many heroes of allies stand by him, where they count. */
  readonly helped?: number | undefined;
  /** A scout has seen the city's tactic: whose prevails, that of the raiders or that of the city. */
  readonly tac?: 'us' | 'them';
  /** How many of the party a victory will probably cost; a defeat costs them all. */
  readonly fall: number;
  /** At least and at most so many, where that isn't the same. */
  readonly falls?: readonly [few: number, many: number];
  /** Heroes of others, who have joined the same rally: they are reckoned with; and how many lords share its loot. */
  readonly mates?: number;
  readonly lords?: number;
  /** Why that city can't be raided now, or that rally not joined, as a code. */
  readonly no?: string;
  /** His part of the loot that is to be expected. */
  readonly gold: number;
  /** From where to where, if it depends much on how many defend the city. */
  readonly span?: readonly [few: number, many: number];
  /** They strike in the Raid Hour, whose loot is reckoned with. */
  readonly hour?: true;
  /** The same if one of the allies joins who can be there in time; nothing where nobody can. */
  readonly pairGold?: readonly [few: number, many: number];
  /** And if two of them join, or up to `more`, for whoever calls a rally that as many can reach. */
  readonly more?: number;
  readonly moreGold?: readonly [few: number, many: number];
  /** And the chance to win with the one, for him. */
  readonly pairWin?: 0 | 1 | 2;
  /** And should the lord there call his heroes, where that makes it worse. */
  readonly pairCalled?: 0 | 1;
  /** So many of his strongest heroes would win as surely, and bring him more; `ids` are theirs. */
  readonly fewer?: readonly [heroes: number, gold: number, ids: readonly number[]];
  /** Defenders in all. */
  readonly def: number;
  /** Heroes among them. */
  readonly heroes: number;
  /** Share of loot and fame that a weak target leaves. */
  readonly mul: number;
  /** The same where few defend it, if that is less. */
  readonly least?: number;
  /** And where many do, or its lord calls them to the wall, if that is more. */
  readonly most?: number;
  /** The city hoards gold, which raises the loot: for whoever still chooses. */
  readonly rich?: true;
  /** The attacker's moves that were reckoned with. */
  readonly am: number;
  /** His siege engines that were reckoned with. */
  readonly ae: number;
  /** Moves that the defender may play. */
  readonly ds: number;
}
