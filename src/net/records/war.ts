/** Marches, rallies and all that concerns a lord's wars. Times are server ms. */

/** A party on the road. */
export interface WarMarch {
  readonly id: number;
  /** `help`: reinforcements; `car`, `esc`: against or with a caravan; `rally`: part of a common attack; else a raid. */
  readonly kind: string;
  readonly state: 'out' | 'back' | 'station' | 'gather';
  readonly from: number;
  readonly fromName: string;
  readonly to: number;
  readonly toName: string;
  /** Its heroes; a party that comes back with none brings nobody home. */
  readonly n: number;
  readonly depart: number;
  readonly arrive: number;
  /** When it is home again, and when it turned. */
  readonly back?: number;
  readonly ret?: number;
  /** A place that is no city: a boss, a nest, a caravan, or where it turned. */
  readonly bx?: number;
  readonly by?: number;
  /** The city where its rally gathers. */
  readonly via?: number;
  readonly rally?: number;
  readonly won?: boolean;
  readonly part?: string;
  readonly boss?: number;
  readonly nest?: number;
  /** Tactics of the defence and of the attack. */
  readonly dtac?: string;
  readonly atac?: string;
  /** What a scout saw: the defence's tactic, and when. */
  readonly sc?: readonly [tactic: string, at: number];
  readonly eng?: readonly (readonly [kind: string, level: number])[];
}

export interface WarRally {
  readonly id: number;
  readonly state: string;
  /** The city of the lord who called it. */
  readonly by: number;
  readonly byName: string;
  readonly to: number;
  readonly toName: string;
  readonly part?: string;
  readonly boss?: number;
  readonly nest?: number;
  /** When it sets out. */
  readonly end: number;
  readonly players: number;
  readonly heroes?: number;
  readonly arrive?: number;
  readonly mine?: boolean;
}

export interface WarState {
  /** The player's own city on the world map. */
  readonly me: number;
  readonly now: number;
  readonly marches: readonly WarMarch[];
  readonly rallies?: readonly WarRally[];
  readonly scouts?: readonly {
    readonly id: number;
    readonly to?: number;
    readonly toName: string;
    readonly depart?: number;
    readonly arrive?: number;
  }[];
  /** A boss of the map that marches on the city. */
  readonly bossIn?: { readonly tier: number; readonly arrive: number } | undefined;
  readonly hour?: { readonly on: boolean; readonly to: number };
  /** Raids that have been declared and not yet left. */
  readonly threats?: readonly {
    readonly id: number;
    readonly at: number;
    readonly byName: string;
    readonly part: string;
  }[];
  readonly allyIn?: readonly {
    readonly id: number;
    readonly rally?: number;
    readonly fromName?: string;
    readonly to: number;
    readonly toName: string;
    /** How many heroes come. */
    readonly n?: number;
    readonly arrive: number;
  }[];
  /** Heroes of allies who stand in the city. */
  readonly help?: number;
  readonly tac?: { readonly att: string; readonly def: string };
  /** Until when the city can't be raided, and which shield it is. */
  readonly shield?: number;
  readonly sleep?: boolean;
  readonly newbie?: boolean;
  /** Until when no new shield can be bought. */
  readonly shieldCd?: number;
  readonly sleepFree?: boolean;
  /** Reports that nobody has opened yet. */
  readonly unread?: number;
  /** The last scout seen at the city, by his report; without a name when nobody could tell whose he was. */
  readonly spy?: { readonly id: number; readonly name: string };
  /** The lord's moves: how many he may play, those of his attacks, and of his defence (null leaves them to the city). */
  readonly mv?: { readonly slots: number; readonly att: readonly string[]; readonly def?: readonly string[] | null };
  /** Rights of revenge. */
  readonly rev?: readonly { readonly foe: number; readonly until: number }[];
}
