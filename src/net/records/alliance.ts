import type { RefusalIn } from '../refusals';
/** Alliances and what they do together. Times are server ms. */

export type AllianceRole = 'leader' | 'officer' | 'member';

export interface AllianceSummary {
  readonly id: number;
  readonly tag: string;
  readonly name: string;
  readonly level: number;
  /** Members. */
  readonly n: number;
  /** The most members that its level allows. */
  readonly max: number;
  /** Castle level that applicants need. */
  readonly req: number;
  /** Colour of its banner, which is that of its leader; 0 for none. */
  readonly bn: number;
  /** Who answers those who apply: of leader and officers whoever was there last. */
  readonly admits?: string;
  /** What its leader looks like. */
  readonly face?: string;
}

export interface AllianceProfile extends AllianceSummary {
  readonly leader?: { readonly id: number; readonly name: string };
  readonly created: number;
  /** What it tells strangers of itself. */
  readonly about: string;
  /** Of all members together. */
  readonly fame: number;
  /** Power of all members together. */
  readonly pw: number;
  readonly members: readonly Pick<AllianceMember, 'role' | 'name' | 'st' | 'hall' | 'top' | 'face'>[];
}

export interface AllianceMember {
  readonly id: number;
  readonly name: string;
  readonly role: AllianceRole;
  readonly online: boolean;
  /** When he was last there, of one who isn't now; 0 if that isn't known. */
  readonly seen?: number;
  readonly fame: number;
  /** Level of his castle. */
  readonly hall: number;
  /** He has a city in the New Realm. */
  readonly realm?: true;
  /** Level of the best hero. */
  readonly top: number;
  /** Points that he has earned for the alliance so far. */
  readonly donated: number;
  /** Tier of his stake of Parvelite, 0 without one. */
  readonly st: number;
  /** What he looks like. */
  readonly face?: string;
}

export interface AllianceApplicant {
  readonly id: number;
  readonly name: string;
  readonly online: boolean;
  /** When he applied. */
  readonly time: number;
  /** Level of his castle. */
  readonly hall: number;
  /** Level of his best hero. */
  readonly top: number;
  /** Power of his ten strongest heroes. */
  readonly pw: number;
  /** Level of his castle in the New Realm. */
  readonly realm?: number;
  readonly heroes: number;
  readonly fame: number;
  /** What he looks like. */
  readonly face?: string;
}

export interface HelpRequest {
  readonly id: number;
  /** The player has asked for it. */
  readonly mine: boolean;
  /** The player has helped already. */
  readonly helped: boolean;
  /** How many have helped. */
  readonly n: number;
  /** 1 a building in the New Realm. */
  readonly w: 0 | 1;
  /** Building site. */
  readonly plot: number;
  /** Kind of building. */
  readonly bld: string;
  /** The level that it will have. */
  readonly lv: number;
  /** When it will be finished. */
  readonly end: number;
  /** Whose building it is. */
  readonly name: string;
}

/** Damage of a lord or of his squads. */
export interface AllianceDamage {
  readonly id: number;
  readonly name: string;
  readonly dmg: number;
  /** Squads or parties that he sent. */
  readonly n?: number;
}

/** What each day asks of all: bosses, missions, taxes, in this order. */
export interface AllianceQuests {
  /** What all have done today. */
  readonly have: readonly number[];
  /** What is to be done. */
  readonly goal: readonly number[];
  readonly done: readonly boolean[];
  /** What the player has done. */
  readonly mine: readonly number[];
  /** Today's chest is open. */
  readonly chest: boolean;
  /** When the next day begins. */
  readonly ends: number;
  readonly rank: readonly {
    readonly id: number;
    readonly name: string;
    /** His parts of the three goals in percent, added up. */
    readonly score: number;
    /** What he has done for each goal. */
    readonly pts: readonly number[];
  }[];
}

export interface AllianceBoss {
  /** Says which boss it is, as `mapBoss` knows it. */
  readonly tier: number;
  readonly hp: number;
  readonly max: number;
  readonly state: 'live' | 'killed' | 'fled';
  /** When it leaves. */
  readonly until: number;
  /** The ten who have struck hardest. */
  readonly top: readonly AllianceDamage[];
  /** Damage by the player. */
  readonly mine: number;
  /** The player's place by damage. */
  readonly rank?: number;
  /** How many have struck it. */
  readonly players: number;
  /** How hard it is, 1 to 10. */
  readonly lv: number;
  /** Who dealt the last blow. */
  readonly last?: string;
  /** The player was paid for one of another alliance this week: this one brings him nothing. */
  readonly had?: true;
}

export interface BoarHunt {
  /** The hunt that runs. */
  readonly open?: {
    /** Says which boar it is, as `mapBoss` knows it. */
    readonly tier: number;
    /** Damage by all. */
    readonly total: number;
    /** Damage at which each tier of the prize begins. */
    readonly need: readonly number[];
    readonly end: number;
    /** Damage by the player. */
    readonly mine: number;
    /** Squads that he sent. */
    readonly myN: number;
    /** The ten who have struck hardest. */
    readonly rows: readonly AllianceDamage[];
    /** How many have struck it. */
    readonly players: number;
  };
  /** Minutes of the day at which hunts begin. */
  readonly slots: readonly number[];
  /** The alliance has chosen them itself. */
  readonly set: boolean;
  /** When the next one begins, 0 while the alliance is too small. */
  readonly next: number;
  /** The one before. */
  readonly last?: {
    /** When it began. */
    readonly at: number;
    /** Tier of the prize that was reached, 0 for none. */
    readonly tier: number;
    /** Damage by all. */
    readonly total: number;
    readonly players: number;
    /** Damage by the player. */
    readonly mine: number;
    /** The player's place by damage. */
    readonly rank?: number;
    readonly top: readonly AllianceDamage[];
  };
}

/** War Chest or Alliance Banner of the week. */
export interface AllianceFund {
  /** Reached this week. */
  readonly tier: number;
  /** Members by whose number its tiers are measured. */
  readonly n: number;
  /** Minutes of their income that all have given this week. */
  readonly mins: number;
  /** Minutes that the player has given. */
  readonly mine: number;
  /** It takes gifts now. */
  readonly open: boolean;
  /** The alliance's cities in the New Realm, where those are too few for what it is given for. */
  readonly few?: number;
}

interface Both {
  readonly us: number;
  readonly them: number;
}

export interface BloodFeud {
  /** Feuds won so far. */
  readonly cups: number;
  /** Feuds won in a row. */
  readonly streak: number;
  /** The most in a row so far. */
  readonly best: number;
  /** Earlier feuds, the newest first. */
  readonly hist: readonly (Both & { readonly tag: string; readonly res: FeudResult })[];
  /** This week's rival; `bot` is led by the server. */
  readonly foe?: { readonly tag: string; readonly name: string; readonly bot: boolean };
  /** Day of the week, 0 for Monday. */
  readonly wd: number;
  /** When the next pairs are made. */
  readonly next: number;
  /** When this feud is decided. */
  readonly end: number;
  /** Absent until it is decided. */
  readonly res?: FeudResult;
  /** Points of the week. */
  readonly total: Both;
  /** What the Realm Race pays for now. */
  readonly theme: string;
  readonly themeEnd: number;
  /** Points in the Realm Race, day by day. */
  readonly days: readonly (Both & { readonly wd: number })[];
  /** Points for raids and field battles. */
  readonly bonus: Both;
  /** Raids won against each other. */
  readonly raids: Both;
  /** Points that the player has brought. */
  readonly me: number;
  /** Points for Saturday's field battle. */
  readonly final: number;
}
export type FeudResult = 'w' | 'l' | 'd' | 'v';

export interface BlackRaidRow {
  /** Account. */
  readonly id: number;
  readonly name: string;
  /** The wave at which the city fell. */
  readonly fell?: number;
  /** The last wave that reached his city. */
  readonly wave: number;
  /** Points for waves that he held. */
  readonly pts: number;
  /** Points for his heroes in allies' cities. */
  readonly help: number;
  /** Waves that he held. */
  readonly held: number;
}

export interface BlackRaidNight {
  /** The night that runs. */
  readonly on?: {
    readonly wave: number;
    /** When the next wave comes; none after the last one. */
    readonly nextAt?: number;
    /** Waves held by all members together. */
    readonly held: number;
    /** Points of all members together. */
    readonly pts: number;
    readonly rows: readonly BlackRaidRow[];
  };
  /** The alliance may take part. */
  readonly ok: boolean;
  /** When the next night begins. */
  readonly next: number;
  /** The night before. */
  readonly last?: {
    /** When it began. */
    readonly at: number;
    /** Waves held by all members together. */
    readonly held: number;
    /** Points of all members together. */
    readonly pts: number;
    /** The alliance's place by points. */
    readonly rank?: number;
    /** Alliances that took part. */
    readonly allies: number;
    readonly rows: readonly BlackRaidRow[];
    /** Names of those who helped their allies most. */
    readonly top: readonly string[];
  };
}

export interface AbyssState {
  /** The open floor, 0 when all have fallen. */
  readonly cur: number;
  readonly floors: readonly {
    /** Its number, 1 to 5. */
    readonly k: number;
    readonly st: 'down' | 'open' | 'shut';
    readonly hp: number;
    readonly max: number;
  }[];
  /** The player's trips to the open floor today. */
  readonly myDay: number;
  /** The player's trips this week. */
  readonly myWeek: number;
  /** His parties below: on which floor, and when they come home. */
  readonly trips: readonly { readonly k: number; readonly end: number }[];
  /** Who has done most on the open floor. */
  readonly rows: readonly AllianceDamage[];
  /** What happened this week, the newest first. */
  readonly log: readonly {
    /** A party has set out, has struck, or a floor has fallen. */
    readonly t: 'go' | 'down' | 'hit';
    /** Whose party it was. */
    readonly u: string;
    /** The floor. */
    readonly k: number;
    /** The party has won. */
    readonly ok?: boolean;
    /** Damage. */
    readonly d?: number;
    readonly at: number;
  }[];
  /** The alliances that have come deepest: floors, and how long after Monday the last one fell. */
  readonly top: readonly { readonly tag: string; readonly name: string; readonly down: number; readonly ms: number }[];
  /** When the floors stand anew. */
  readonly ends: number;
  /** Strength that the open floor asks of a party. */
  readonly need: number;
}

export interface AllianceRecord extends AllianceSummary {
  readonly role: AllianceRole;
  /** Applications; only officers and the leader see them. */
  readonly apps: readonly AllianceApplicant[];
  readonly invited: readonly { readonly id: number; readonly name: string; readonly time: number }[];
  readonly members: readonly AllianceMember[];
  /** Help with buildings: what the player has given today, and who asks for it. */
  readonly assist: { readonly given: number; readonly list: readonly HelpRequest[] };
  /** For members only. */
  readonly rules: string;
  /** Who wrote them. */
  readonly rulesBy?: string;
  readonly rulesAt?: number;
  /** What it tells strangers of itself. */
  readonly about: string;
  /** The line of the chat that stands above all others. */
  readonly pin?: { readonly name: string; readonly text: string };
  /** Points towards the next level. */
  readonly xp: number;
  /** Points that the next level asks for, 0 at the top. */
  readonly next: number;
  /** Points that the player has earned for it today. */
  readonly today: number;
  readonly quest: AllianceQuests;
  readonly aboss?: AllianceBoss;
  readonly hunt: BoarHunt;
  /** The player's Alliance Coins, and how often he has bought each item in its day or week. */
  readonly akce: { readonly n: number; readonly used: Readonly<Record<string, number>> };
  /** The week's donation points, those that the fire asks for, its boost (empty while unlit), who lit it. */
  readonly hearth: { readonly pts: number; readonly need: number; readonly kind: string; readonly by?: string };
  /** The War Chest. */
  readonly chest: AllianceFund;
  readonly banner: AllianceFund;
  readonly feud: BloodFeud;
  /** The Black Raid Night. */
  readonly rnight: BlackRaidNight;
  readonly abyss: AbyssState;
}

export interface AllianceState {
  /** None for a lord without an alliance. */
  readonly ally?: AllianceRecord | null;
  /** Alliances that want him. */
  readonly invites: readonly AllianceSummary[];
  /** Alliances that he would join. */
  readonly applied: readonly number[];
  /** When he may join again. */
  readonly cd: number;
  /** The alliance that has thrown him out lately, who did it, and when. */
  readonly out?: { readonly ally: number; readonly by: string; readonly at: number };
  /** Whom he doesn't want to hear. */
  readonly blocked: readonly { readonly id: number; readonly name: string }[];
  /** Until when he may not write. */
  readonly muted?: number;
  readonly err?: RefusalIn<'ally'>;
}

/** `allyOp` by its `op`. What it changes comes with the next `ally` news. */
export interface AllianceOps {
  found: { readonly name: string; readonly tag: string };
  apply: { readonly ally: number };
  unapply: { readonly ally: number };
  join: { readonly ally: number };
  decline: { readonly ally: number };
  invite: { readonly name: string } | { readonly user: number };
  accept: { readonly user: number };
  reject: { readonly user: number };
  uninvite: { readonly user: number };
  kick: { readonly user: number };
  promote: { readonly user: number };
  demote: { readonly user: number };
  lead: { readonly user: number };
  leave: object;
  disband: object;
  /** Only asks for the alliance's record anew. */
  feud: object;
  pin: { readonly msg: number };
  unpin: object;
  rules: { readonly rules: string };
  profile: { readonly about: string; readonly req: number };
  assist: { readonly w: 0 | 1; readonly plot: number };
  assistHelp: { readonly id: number };
  assistAll: object;
  donate: { readonly mins: number } | { readonly mat: string };
  chest: { readonly mins: number };
  banner: { readonly mins: number };
}

/** `akceOp` by its `op`. */
export interface AllianceCoinOps {
  buy: { readonly item: string };
  hearth: { readonly kind: string };
}

/** `abyssOp` by its `op`; `pid` is a party of the home city. */
export interface AbyssOps {
  go: { readonly pid: number };
}
