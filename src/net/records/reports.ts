import type { Fighter, TimelineEntry } from '../../core/types/battle';
import type { RaidWhy } from '../../game/defence/raiddefence';
import type { Loot } from '../../game/orders/args';
import type { RallyRow } from '../../game/orders/war';

/** Reports of battles and scouts as the server sends them. Times are server ms. */

export interface ReportBrief {
  readonly id: number;
  readonly time: number;
  readonly seen: boolean;
  readonly side: 'att' | 'def';
  readonly foe: string;
  readonly foeId?: number;
  /** What he looks like now. */
  readonly face?: string;
  readonly part?: string;
  /** Players of a rally. */
  readonly rally?: number;
  /** The attackers won. */
  readonly won?: boolean;
  /** No battle took place; `sleep`: a Sleep Shield was why. */
  readonly bounced?: boolean;
  readonly sleep?: boolean;
  readonly gold?: number;
  readonly deadAtt?: number;
  readonly deadDef?: number;
  /** 1 revenge raid, 2 showdown, 4 banner taken back. */
  readonly perk?: number;
  /** Until when the raided city may take revenge. */
  readonly rv?: number;
  /** 1 we scouted, else we were scouted. */
  readonly scout?: number;
  /** What our scout has found: so many defenders, or a shield. */
  readonly heroes?: number;
  readonly shielded?: boolean;
  /** 1 a robbery, 2 an arrival. */
  readonly car?: number;
  readonly boss?: number;
  readonly nest?: number;
  /** The nest's shield held. */
  readonly split?: boolean;
}

export interface ScoutIntel {
  /** Level of the Lookout Tower that the scout came from. */
  readonly lv: number;
  readonly shieldLeft?: number;
  readonly sleep?: boolean;
  readonly heroes?: number;
  readonly wall?: number;
  readonly tower?: readonly [count: number, highest: number];
  readonly muster?: boolean;
  readonly tac?: string;
  readonly guards?: number;
  readonly help?: number;
  readonly treasury?: number;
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
  readonly took?: Load;
}

export interface WarReport extends ReportBrief {
  readonly attName: string;
  readonly defName: string;
  readonly intel?: ScoutIntel;
  readonly att?: readonly Fighter[];
  readonly def?: readonly Fighter[];
  readonly timeline?: readonly TimelineEntry[];
  readonly attDead?: readonly string[];
  readonly defDead?: readonly string[];
  readonly loot?: Pick<Loot, 'gold'> & Partial<Loot>;
  readonly fame?: number;
  readonly mul?: number;
  readonly prize?: number;
  readonly why?: RaidWhy;
  /** Damage dealt to a boss or a nest, and the health and the stars that a nest has. */
  readonly dealt?: number;
  readonly left?: number;
  readonly star?: number;
  /** So many of ours were wounded there. */
  readonly hurt?: number;
  readonly cv?: CaravanLoad;
  /** Our fighters among those of a rally. */
  readonly own?: readonly number[];
  readonly who?: readonly { readonly name: string; readonly dmg: number }[];
  /** Its lords, as they joined. */
  readonly ral?: readonly RallyRow[];
}

export interface ReportList {
  readonly list: readonly ReportBrief[];
  /** The lord who has raided us most. */
  readonly nem?: { readonly name: string; readonly n: number };
  readonly sd?: number;
  readonly wall?: readonly { readonly id: number; readonly name?: string; readonly until: number }[];
  readonly tac?: { readonly att: string; readonly def: string };
  readonly mv?: { readonly slots: number; readonly def: readonly string[] | null };
}
