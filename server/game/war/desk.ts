import type { WarMarch, WarState } from '../../../src/net/records/war';
import type { Database } from '../../database';
import type { Dues } from '../dues';
import type { Gifts } from '../gifts';
import type { Play } from '../play';
import type { Race } from '../ranks/race';
import type { World } from '../world';
import type { WarLords } from './lords';
import type { OwnBosses, Perks } from './ownbosses';
import type { WarReports } from './reports';
import type { Revenge } from './revenge';
import type { StoredTrip, Trips } from './trips';
import type { Turns } from './turns';

/** What lords get from their alliances in war. */
interface Allied {
  /** The alliance of a lord, 0 for none, and its members. */
  of(account: number): number;
  members(ally: number): readonly number[];
  /** The short name of his alliance. */
  tag(account: number): string;
  perks(account: number): Perks;
  /** Bosses that only the members of one alliance see. */
  bosses(): readonly OwnBosses[];
  /** Tells an alliance something, or the whole world for 0; `key` is that of a text. */
  say(ally: number, key: string, args?: Readonly<Record<string, string | number>>): void;
  /** Its record has changed: the members are told. */
  changed(ally: number): void;
  /** Alliance Coins; false when those were paid before. */
  earn(account: number, coins: number, key: string): boolean;
}

/** What all parts of the war work with. */
export interface WarDesk {
  readonly db: Database;
  readonly play: Play;
  readonly world: World;
  readonly gifts: Gifts;
  readonly race: Race;
  readonly dues: Dues;
  readonly allied: Allied;
  readonly lords: WarLords;
  readonly trips: Trips;
  readonly reports: WarReports;
  readonly revenge: Revenge;
  /** Each city fights one battle at a time: whoever comes behind finds the shield that has gone up. */
  readonly battles: Turns;
  /** Called when a raid has plundered a city, in the transaction that settles it; `mul`: 1 against an equal, less against a weaker. */
  readonly onRaidWon: ((raider: number, raided: number, mul: number) => void)[];
  /** Called when a boss of the map has fallen, in the transaction that pays for it: who took part, the best first. */
  readonly onBossFall: ((tier: number, at: number, places: readonly number[]) => void)[];
  /** Adds parties of other kinds to what a lord sees on the road. */
  readonly marches: ((account: number) => WarMarch[])[];
  /** Each gives caravans of a lord that are on the road. */
  readonly caravans: ((account: number) => NonNullable<WarState['caravans']>)[];
  /** Each gives squads that are after a lord's caravans. */
  readonly robbers: ((account: number) => NonNullable<WarState['robbers']>)[];
  nameOf(account: number): string;
  /** Colour of a lord's banner, 0 for none. */
  banner(account: number): number;
  /** How many moves a lord may play in a battle. */
  slots(account: number): number;
  /** How a lord's war stands has changed: he is told. */
  told(...accounts: number[]): void;
}

/** Until when the shield of a city keeps out whoever comes there at that time; 0 when it doesn't, or nobody is there. */
export function shutAt({ lords, world }: Pick<WarDesk, 'lords' | 'world'>, city: number, time: number): number {
  const { shield } = world.site(city) ? lords.get(city) : { shield: 0 };
  return shield > Math.max(time, Date.now()) ? shield : 0;
}

/** A raid on its way that would find its goal shielded: until when that will be so. */
export const shutBefore = (desk: Pick<WarDesk, 'lords' | 'world'>, { state, part, to, arrive }: StoredTrip): number =>
  state === 'out' && part ? shutAt(desk, to, arrive) : 0;

/** Two lords of one alliance. */
export const allies = ({ allied }: Pick<WarDesk, 'allied'>, one: number, other: number): boolean =>
  allied.of(one) !== 0 && allied.of(one) === allied.of(other);

/** Its goal's lord is an ally by now of whoever leads the raid, or of him who has sent this squad: it will turn back there. */
export const amongAllies = (desk: Pick<WarDesk, 'allied'>, { account, via = account, to }: StoredTrip): boolean =>
  allies(desk, via, to) || allies(desk, account, to);

/** Only the lord of this squad is an ally by now: the others of his rally strike without him. */
export const turnsAlone = (desk: Pick<WarDesk, 'allied'>, { account, via = account, to }: StoredTrip): boolean =>
  allies(desk, account, to) && !allies(desk, via, to);
