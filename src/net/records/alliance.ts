/** Alliances and what they do together. Times are server ms. */

export type AllianceRole = 'leader' | 'officer' | 'member';

export interface AllianceSummary {
  readonly id: number;
  readonly tag: string;
  readonly name: string;
  readonly level: number;
  /** Members, and how many there may be. */
  readonly n: number;
  readonly max: number;
  /** Castle level that applicants need. */
  readonly req: number;
  /** Colour of its banner, 0 while none is chosen. */
  readonly bn: number;
  /** What its leader looks like. */
  readonly face?: string;
}

export interface AllianceProfile extends AllianceSummary {
  readonly leader?: { readonly id: number; readonly name: string };
  readonly created: number;
  readonly about: string;
  readonly fame: number;
  readonly pw: number;
  readonly members: readonly Pick<AllianceMember, 'role' | 'name' | 'st' | 'hall' | 'top' | 'face'>[];
}

export interface AllianceMember {
  readonly id: number;
  readonly name: string;
  readonly role: AllianceRole;
  readonly online: boolean;
  readonly fame: number;
  readonly hall: number;
  /** Level of the best hero. */
  readonly top: number;
  readonly donated: number;
  /** Tier of the stake. */
  readonly st: number;
  readonly face?: string;
}

export interface AllianceApplicant {
  readonly id: number;
  readonly name: string;
  readonly online: boolean;
  readonly time: number;
  readonly hall: number;
  readonly top: number;
  readonly pw: number;
  readonly realm?: number;
  readonly heroes: number;
  readonly fame: number;
  readonly face?: string;
}

export interface HelpRequest {
  readonly id: number;
  readonly mine: boolean;
  /** The player has helped already; `n`: how many have. */
  readonly helped: boolean;
  readonly n: number;
  readonly w: 0 | 1;
  readonly plot: number;
  readonly bld: string;
  readonly lv: number;
  readonly end: number;
  readonly name: string;
}

/** Damage of a lord or of his squads. */
export interface AllianceDamage {
  readonly id: number;
  readonly name: string;
  readonly dmg: number;
  readonly n?: number;
}

/** What each day asks of all: bosses, missions, taxes, in this order. */
export interface AllianceQuests {
  readonly have: readonly number[];
  readonly goal: readonly number[];
  readonly done: readonly boolean[];
  readonly mine: readonly number[];
  /** Today's chest is open. */
  readonly chest: boolean;
  readonly ends: number;
  readonly rank: readonly {
    readonly id: number;
    readonly name: string;
    readonly score: number;
    readonly pts: readonly number[];
  }[];
}

export interface AllianceBoss {
  readonly tier: number;
  readonly hp: number;
  readonly max: number;
  readonly state: 'live' | 'killed' | 'fled';
  readonly until: number;
  readonly top: readonly AllianceDamage[];
  readonly mine: number;
  readonly rank?: number;
  readonly players: number;
  readonly lv: number;
  /** Who dealt the last blow. */
  readonly last?: string;
}

export interface BoarHunt {
  readonly open?: {
    readonly tier: number;
    readonly total: number;
    /** Damage at which each tier begins. */
    readonly need: readonly number[];
    readonly end: number;
    readonly mine: number;
    /** Own squads. */
    readonly myN: number;
    readonly rows: readonly AllianceDamage[];
    readonly players: number;
  };
  /** Minutes of the day at which hunts begin; `set`: the alliance has chosen them. */
  readonly slots: readonly number[];
  readonly set: boolean;
  readonly next: number;
  readonly last?: {
    readonly at: number;
    readonly tier: number;
    readonly total: number;
    readonly players: number;
    readonly mine: number;
    readonly rank?: number;
    readonly top: readonly AllianceDamage[];
  };
}

/** War Chest or Alliance Banner of the week. */
export interface AllianceFund {
  readonly tier: number;
  readonly n: number;
  /** Minutes of income given by all, and by the player. */
  readonly mins: number;
  readonly mine: number;
  readonly open: boolean;
}

interface Both {
  readonly us: number;
  readonly them: number;
}

export interface BloodFeud {
  readonly cups: number;
  readonly streak: number;
  readonly best: number;
  /** The banner that stays was won. */
  readonly banner: boolean;
  readonly hist: readonly (Both & { readonly tag: string; readonly res: FeudResult })[];
  readonly foe?: { readonly tag: string; readonly name: string; readonly bot: boolean };
  /** Day of the week, 0 for Monday. */
  readonly wd: number;
  readonly next: number;
  readonly end: number;
  readonly res?: FeudResult;
  readonly total: Both;
  /** What the Realm Race pays for now. */
  readonly theme: string;
  readonly themeEnd: number;
  readonly days: readonly (Both & { readonly wd: number })[];
  readonly bonus: Both;
  readonly raids: Both;
  readonly me: number;
  readonly final: number;
}
export type FeudResult = 'w' | 'l' | 'd' | 'v';

export interface BlackRaidRow {
  readonly id: number;
  readonly name: string;
  /** The wave at which the city fell. */
  readonly fell?: number;
  readonly wave: number;
  readonly pts: number;
  readonly help: number;
  readonly held: number;
}

export interface BlackRaidNight {
  readonly on?: {
    readonly wave: number;
    /** None at the last wave. */
    readonly nextAt?: number;
    readonly held: number;
    readonly pts: number;
    readonly rows: readonly BlackRaidRow[];
  };
  /** The alliance may take part. */
  readonly ok: boolean;
  readonly next: number;
  readonly last?: {
    readonly at: number;
    readonly held: number;
    readonly pts: number;
    readonly rank?: number;
    readonly allies: number;
    readonly rows: readonly BlackRaidRow[];
    readonly top: readonly string[];
  };
}

export interface AbyssState {
  /** The open floor, 0 when all have fallen. */
  readonly cur: number;
  readonly floors: readonly {
    readonly k: number;
    readonly st: 'down' | 'open' | 'shut';
    readonly hp: number;
    readonly max: number;
  }[];
  readonly myDay: number;
  readonly myWeek: number;
  readonly trips: readonly { readonly k: number; readonly end: number }[];
  readonly rows: readonly AllianceDamage[];
  readonly log: readonly {
    readonly t: 'go' | 'down' | 'hit';
    readonly u: string;
    readonly k: number;
    readonly ok?: boolean;
    readonly d?: number;
    readonly at: number;
  }[];
  readonly top: readonly { readonly tag: string; readonly name: string; readonly down: number; readonly ms: number }[];
  readonly ends: number;
  readonly need: number;
}

export interface AllianceRecord extends AllianceSummary {
  readonly role: AllianceRole;
  readonly apps: readonly AllianceApplicant[];
  readonly invited: readonly { readonly id: number; readonly name: string; readonly time: number }[];
  readonly members: readonly AllianceMember[];
  readonly assist: { readonly given: number; readonly list: readonly HelpRequest[] };
  readonly rules: string;
  readonly rulesBy?: string;
  readonly rulesAt?: number;
  readonly about: string;
  readonly pin?: { readonly name: string; readonly text: string };
  /** Points of the level, those of the next one (0 at the top), and the player's own of today. */
  readonly xp: number;
  readonly next: number;
  readonly today: number;
  readonly quest: AllianceQuests;
  readonly aboss?: AllianceBoss;
  readonly hunt: BoarHunt;
  /** Alliance Coins, and what they bought in each item's period. */
  readonly akce: { readonly n: number; readonly used: Readonly<Record<string, number>> };
  /** `kind` is the boost that burns, empty for none. */
  readonly hearth: { readonly pts: number; readonly need: number; readonly kind: string; readonly by?: string };
  readonly chest: AllianceFund;
  readonly banner: AllianceFund;
  readonly feud: BloodFeud;
  readonly rnight: BlackRaidNight;
  readonly abyss: AbyssState;
}

export interface AllianceState {
  /** None for a lord without an alliance. */
  readonly ally?: AllianceRecord | null;
  readonly invites: readonly AllianceSummary[];
  readonly applied: readonly number[];
  /** When he may join again. */
  readonly cd: number;
  readonly blocked: readonly { readonly id: number; readonly name: string }[];
  readonly muted?: number;
  readonly err?: string;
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
