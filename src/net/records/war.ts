import type { SentItems } from '../../game/town/newage';

/** Marches, rallies and all that concerns a lord's wars. Times are server ms. */

/** A party on the road. */
export interface WarMarch {
  readonly id: number;
  /** `help`: reinforcements; `car`, `esc`: against or with a caravan; `rally`: part of a common attack; else a raid. */
  readonly kind: string;
  readonly state: 'out' | 'back' | 'station' | 'gather';
  /** Account of its lord, below 0 for one that the server leads. */
  readonly from: number;
  readonly fromName: string;
  /** The city that it goes to. */
  readonly to: number;
  readonly toName: string;
  /** Its heroes; a party that comes back with none brings nobody home. */
  readonly n: number;
  /** Their power; only the lord to whose city they go knows it. */
  readonly pw?: number;
  /** If they win: how many border hexes are theirs then, and for how many ms a shield stands over the city; only its lord knows. */
  readonly land?: number;
  readonly peace?: number;
  readonly depart: number;
  readonly arrive: number;
  /** When it is home again. */
  readonly back?: number;
  /** The same of his own party before it strikes: from a rally each has a way of his own. */
  readonly home?: number;
  /** When it turned round. */
  readonly ret?: number;
  /** East-west place where it goes, if that is no city, or where it turned. */
  readonly bx?: number;
  /** North-south place of the same. */
  readonly by?: number;
  /** The city where its rally gathers. */
  readonly via?: number;
  /** Number of its rally. */
  readonly rally?: number;
  /** Until when the city that it goes to is shielded, if that is longer than its way. */
  readonly shield?: number;
  /** It has won. */
  readonly won?: boolean;
  /** Gold that it carries home; only its lord knows it. */
  readonly gold?: number;
  /** The part of the city that it goes for. */
  readonly part?: string;
  /** Says which boss it goes for, as `mapBoss` knows it. */
  readonly boss?: number;
  /** Number of the Dark Nest that it goes for. */
  readonly nest?: number;
  /** Number of the caravan that it robs or guards. */
  readonly car?: number;
  /** Tactic of the defence; only the defender knows it. */
  readonly dtac?: string;
  /** Tactic of the attack; only its lord knows it. */
  readonly atac?: string;
  /** What a scout saw: the defence's tactic, and when. */
  readonly sc?: readonly [tactic: string, at: number];
  /** Siege engines. */
  readonly eng?: readonly (readonly [kind: string, level: number])[];
}

export interface WarRally {
  readonly id: number;
  /** `gather` until it sets out. */
  readonly state: string;
  /** The city of the lord who called it. */
  readonly by: number;
  readonly byName: string;
  readonly to: number;
  readonly toName: string;
  /** The part of the city that it goes for. */
  readonly part?: string;
  /** Says which boss it goes for, as `mapBoss` knows it. */
  readonly boss?: number;
  /** Number of the Dark Nest that it goes for. */
  readonly nest?: number;
  /** When it sets out. */
  readonly end: number;
  /** Lords who have joined. */
  readonly players: number;
  /** Heroes of them all. */
  readonly heroes?: number;
  /** Who they are, and how many heroes each has brought: its leader first. */
  readonly squads?: readonly (readonly [lord: string, heroes: number])[];
  /** When it is there, once it has set out. */
  readonly arrive?: number;
  /** Until when the city that it goes to is shielded, if that is longer than its way. */
  readonly shield?: number;
  /** The player has joined. */
  readonly mine?: boolean;
  /** The lord's moves that will be played; only who leads it knows and pays them. */
  readonly moves?: readonly string[];
  /** Why he could do nothing at its goal, as a code. */
  readonly no?: string;
  /** Ms that his party would need to where it gathers, from there to the goal, and home. */
  readonly ways?: readonly [join: number, strike: number, home: number];
  /** Until when the nearest ally who may still join can set out for it; only its leader is told. */
  readonly joins?: number;
}

/** A caravan that a lord has sent, or that comes to him. */
export interface WarCaravan {
  readonly id: number;
  /** As its arrival says it: `to` his city, or `from` it. */
  readonly direction: 'from' | 'to';
  /** The other lord. */
  readonly name: string;
  readonly load: SentItems;
  readonly arrive: number;
}

/** A boss of the map on its way, and as it will strike. */
export interface MarchingBoss {
  readonly tier: number;
  readonly arrive: number;
  readonly hp?: number;
  readonly atk?: number;
}

export interface WarState {
  /** The player's own city on the world map. */
  readonly me: number;
  readonly now: number;
  readonly marches: readonly WarMarch[];
  readonly rallies?: readonly WarRally[];
  /** On their way. */
  readonly scouts?: readonly {
    readonly id: number;
    readonly to?: number;
    readonly toName: string;
    readonly depart?: number;
    readonly arrive?: number;
  }[];
  /** The next boss of the map that marches on the city. */
  readonly bossIn?: MarchingBoss | undefined;
  /** Those that come after it. */
  readonly bossesIn?: readonly MarchingBoss[];
  /** On the road from his city to another lord's, or from there to his. */
  readonly caravans?: readonly WarCaravan[];
  /** Squads on their way to a caravan that he has sent, or that comes to him; or to an ally's whom he can help. */
  readonly robbers?: readonly {
    readonly id: number;
    readonly car: number;
    readonly byName: string;
    readonly arrive: number;
    /** Its heroes, their power, and that of all who will be with the caravan by then. */
    readonly n?: number;
    readonly pw?: number;
    readonly guards?: number;
    /** Until when an escort of his can leave and be there before them. */
    readonly escort?: number;
    /** Allies who still could where he can't. */
    readonly mates?: readonly string[];
    /** What is in it; missing where it isn't the lord's own, nor for him. */
    readonly load?: SentItems;
    /** The ally whose caravan it is. */
    readonly of?: string;
  }[];
  /** Raid Hour: whether it runs, and until when. */
  readonly hour?: { readonly on: boolean; readonly to: number };
  /** Raids that have been declared and not yet left. */
  readonly threats?: readonly {
    readonly id: number;
    /** When they leave. */
    readonly at: number;
    readonly byName: string;
    /** The part of the city that they go for. */
    readonly part: string;
  }[];
  /** While somebody marches on him: how long the nearest ally's way takes. */
  readonly aid?: number;
  /** Raids on their way to allies. */
  readonly allyIn?: readonly {
    readonly id: number;
    /** Number of the rally. */
    readonly rally?: number;
    readonly fromName?: string;
    readonly to: number;
    readonly toName: string;
    /** How many heroes come. */
    readonly n?: number;
    readonly arrive: number;
    /** How long his own heroes would need to be there. */
    readonly way?: number;
  }[];
  /** Heroes of allies who stand in the city. */
  readonly help?: number;
  /** What his alliance adds to the defence of his city, as a share. */
  readonly bonus?: number;
  /** The usual tactics. */
  readonly tac?: { readonly att: string; readonly def: string };
  /** Until when the city can't be raided. */
  readonly shield?: number;
  /** It is a Sleep Shield. */
  readonly sleep?: boolean;
  /** It is that of a newcomer. */
  readonly newbie?: boolean;
  /** Until when no new shield can be bought. */
  readonly shieldCd?: number;
  /** The free Sleep Shield hasn't been used yet. */
  readonly sleepFree?: boolean;
  /** Reports that nobody has opened yet. */
  readonly unread?: number;
  /** Number of the newest report. */
  readonly lastReport?: number;
  /** The last scout seen at the city, by his report; without a name when nobody could tell whose he was. */
  readonly spy?: { readonly id: number; readonly name: string };
  /** Raids that have turned back at his shield, until he opens their reports; `lords` came together. */
  readonly turned?: readonly {
    readonly id: number;
    readonly foe: string;
    readonly raid: string;
    readonly lords: number;
  }[];
  /** The lord's moves: how many he may play, those of his attacks, and of his defence (null leaves them to the city). */
  readonly mv?: {
    readonly slots: number;
    readonly att: readonly string[];
    readonly def?: readonly string[] | null;
    /** The same for single raids. */
    readonly once?: readonly { readonly raid: string; readonly moves: readonly string[] | null }[];
  };
  /** Lords on whom he may take revenge, and until when. */
  readonly rev?: readonly { readonly foe: number; readonly until: number }[];
}
