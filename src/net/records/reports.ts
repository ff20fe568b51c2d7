import type { Fighter, TimelineEntry } from '../../core/types/battle';
import type { RaidWhy } from '../../game/defence/raiddefence';
import type { TurnedBy } from '../../game/online/war';
import type { Loot } from '../../game/orders/args';
import type { Helper, RallyRow } from '../../game/orders/war';

/** Reports of battles and scouts as the server sends them. Times are server ms. */

export interface ReportBrief {
  readonly id: number;
  readonly time: number;
  readonly seen: boolean;
  /** The player attacked, was attacked, or stood by `ally`. */
  readonly side: 'att' | 'def' | 'help';
  readonly ally?: string;
  /** The other side's name. */
  readonly foe: string;
  /** His account. */
  readonly foeId?: number;
  /** What he looks like now. */
  readonly face?: string;
  /** Number of the order with which our own city was told of the attack. */
  readonly hit?: number;
  /** The part of the city that was raided. */
  readonly part?: string;
  /** How many lords took part, in a rally. */
  readonly rally?: number;
  /** The attackers won. */
  readonly won?: boolean;
  /** No battle took place. */
  readonly bounced?: boolean;
  /** A Sleep Shield was why. */
  readonly sleep?: boolean;
  /** The key of a raid that our own shield has turned back. */
  readonly raid?: string;
  /** Why our own party turned back; an older report doesn't tell. */
  readonly turned?: TurnedBy;
  /** The attackers had less than half the defenders' power, and lost. */
  readonly hopeless?: true;
  /** Of a boss: it was that of an alliance to which the party's lord belonged no more. Of a nest: too few came. */
  readonly apart?: true;
  /** Percent of its health that a boss who still stands has left. */
  readonly left?: number;
  /** Taken or lost. */
  readonly gold?: number;
  /** None of ours is left to carry it home: all of the gold is their lord's. */
  readonly noneLeft?: boolean;
  /** What our lord's moves have cost. */
  readonly fee?: number;
  /** Fallen attackers. */
  readonly deadAtt?: number;
  /** Fallen defenders. */
  readonly deadDef?: number;
  /** Bits: 1 revenge raid, 2 showdown, 4 banner taken back. */
  readonly perk?: number;
  /** Until when the raided city may take revenge. */
  readonly rv?: number;
  /** 1 we scouted, else we were scouted. */
  readonly scout?: number;
  /** Defenders whom our scout has counted. */
  readonly heroes?: number;
  /** He found a shield. */
  readonly shielded?: boolean;
  /** About a caravan: 1 a robbery, 2 an arrival. */
  readonly car?: number;
  /** Says which boss was fought, as `mapBoss` knows it. */
  readonly boss?: number;
  /** Number of the Dark Nest that was fought. */
  readonly nest?: number;
  /** The nest's shield held. */
  readonly split?: boolean;
}

export interface ScoutIntel {
  /** Level of the Lookout Tower that the scout came from. */
  readonly lv: number;
  /** Ms that are left of a shield; nothing else was to be seen then. */
  readonly shieldLeft?: number;
  /** It is a Sleep Shield. */
  readonly sleep?: boolean;
  /** Of the city, at home. */
  readonly heroes?: number;
  /** Its level. */
  readonly wall?: number;
  /** Towers. */
  readonly tower?: readonly [count: number, highest: number];
  /** Its heroes are called to the walls. */
  readonly muster?: boolean;
  /** Tactic of the defence. */
  readonly tac?: string;
  readonly guards?: number;
  /** Heroes of allies. */
  readonly help?: number;
  /** Gold. */
  readonly treasury?: number;
  /** The strongest defenders. */
  readonly top?: readonly { readonly cls: string; readonly lv: number; readonly pow: number }[];
}

interface Load {
  readonly gold: number;
  readonly goods: Readonly<Record<string, number>>;
}

/** What a report tells of a caravan. */
export interface CaravanLoad extends Load {
  readonly from: string;
  readonly to: string;
  /** Lords whose heroes rode along. */
  readonly esc: readonly string[];
  /** `to` for whoever received it. */
  readonly role?: 'to';
  /** Nobody robbed it. */
  readonly safe?: boolean;
  /** Why there was nothing to rob. */
  readonly why?: 'gone' | 'robbed' | 'ally' | 'shield';
  /** What the robbers got. */
  readonly took?: Load;
}

export interface WarReport extends ReportBrief {
  readonly attName: string;
  readonly defName: string;
  /** What our scout has seen. */
  readonly intel?: ScoutIntel;
  /** The attackers. */
  readonly att?: readonly Fighter[];
  /** The defenders. */
  readonly def?: readonly Fighter[];
  readonly timeline?: readonly TimelineEntry[];
  /** Names of the fallen attackers. */
  readonly attDead?: readonly string[];
  /** Names of the fallen defenders. */
  readonly defDead?: readonly string[];
  readonly loot?: Pick<Loot, 'gold'> & Partial<Loot>;
  readonly fame?: number;
  /** So many of the lord's moves were never played, and cost nothing. */
  readonly unplayed?: number;
  /** Share of loot and fame that a weak target leaves. */
  readonly mul?: number;
  /** Border hexes that have gone to the attacker for a time. */
  readonly land?: number;
  /** Gold for the defenders who held. */
  readonly prize?: number;
  /** Gold that the moves of their lord's captains have saved them. */
  readonly saved?: number;
  /** Those moves have decided nothing, and have cost nothing; an older report doesn't tell. */
  readonly free?: true;
  /** What decided the battle. */
  readonly why?: RaidWhy;
  /** Damage to a boss or a nest. */
  readonly dealt?: number;
  /** Health that the nest has left. */
  readonly left?: number;
  /** Stars of the nest. */
  readonly star?: number;
  /** So many of ours were wounded there. */
  readonly hurt?: number;
  /** The caravan that it is about. */
  readonly cv?: CaravanLoad;
  /** Our fighters among those of a rally. */
  readonly own?: readonly number[];
  /** Names of those of them who fell; an older report doesn't tell. */
  readonly ownDead?: readonly string[];
  /** Lords of a rally, the damage that each has dealt, and the gold that he has won in a city; `noneLeft`: all of his fell there. */
  readonly who?: readonly {
    readonly name: string;
    readonly dmg: number;
    readonly gold?: number;
    readonly noneLeft?: true;
  }[];
  /** Its lords, as they joined. */
  readonly ral?: readonly RallyRow[];
  /** Who stood by the city. */
  readonly stood?: readonly Helper[];
}

export interface ReportList {
  readonly list: readonly ReportBrief[];
  /** The lord who has raided us most. */
  readonly nem?: { readonly name: string; readonly n: number };
  /** Showdowns won against such lords. */
  readonly sd?: number;
  /** Banners on our wall: whose, and until when. */
  readonly wall?: readonly { readonly id: number; readonly name?: string; readonly until: number }[];
  /** Our usual tactics. */
  readonly tac?: { readonly att: string; readonly def: string };
  /** The lord's moves: how many he may play, and those of his defence (null leaves them to the city). */
  readonly mv?: { readonly slots: number; readonly def: readonly string[] | null };
}
