import type { Fighter } from '../../../src/core/types/battle';
import type { Known } from '../../../src/game/orders/known';
import type { ServerOrder } from '../../../src/game/orders/serverorders';
import type { Size } from '../../bounds';
import type { Answers, Question } from '../war/questions';

/** What the server asks of the game's rules, which run beside it in threads for each language. */

/** An order of the lord that came since the last save, with the time at which it did. */
export interface LooseCommand {
  readonly k: number;
  readonly w: number;
  readonly c: string;
  readonly a: readonly unknown[];
  readonly time: number;
  /** The page that has numbered it. */
  readonly pg: string;
  /** The last order of the server's that it had got by then: his own may live by what that has brought. */
  readonly ev: number;
  /** How large its arguments are. */
  readonly size: Size;
}

/** Wakes a city: time away is credited and a frame made for whoever enters. */
export interface WakeJob {
  readonly job: 'wake';
  /** Packed as it is stored; null founds a new city. */
  readonly state: Uint8Array | null;
  readonly at: number;
  /** What time it is. */
  readonly now: number;
  readonly ep: number;
  /** A report that nobody has seen yet. */
  readonly off: string | null;
  readonly commands: readonly LooseCommand[];
  /** Orders of the server that it carries out without its lord. */
  readonly events: readonly ServerOrder[];
  /** What the frame says besides the state. */
  readonly frame: {
    readonly k: number;
    readonly who?: string;
    readonly fresh?: true;
    readonly whole?: true;
    /** What the city has done without its lord, with its answers. */
    readonly done?: readonly (readonly [order: ServerOrder, answer: unknown])[];
  };
}

export interface Woken {
  readonly state: Uint8Array;
  readonly frame: Uint8Array;
  readonly at: number;
  readonly ev: number;
  readonly off: string | null;
  /** Answers to the orders: number and result. */
  readonly res: readonly (readonly [number, unknown])[];
  readonly card: CityCard;
}

/** A city as its page has it and as it is stored, packed: the next save may hold only the difference from it. */
export interface KnownCity {
  readonly no: number;
  readonly state: Uint8Array;
}

/** Reads and checks a save. */
export interface ReadJob {
  readonly job: 'read';
  /** Packed or as text. */
  readonly save: Uint8Array;
  /** The last save of the same connection that was stored. */
  readonly last: KnownCity | null;
  /** Added to the save's command number for the watchers; null when nobody watches. */
  readonly relay: number | null;
  /** The city as the watchers last got it. */
  readonly shown: Uint8Array | null;
  readonly sold: readonly SoldHero[];
}

/** What everybody may know of a lord's cities. */
export interface CityCard {
  /** Level of the castle, and of the one in the New Realm: 0 without one. */
  readonly hall: number;
  readonly realm: number;
  /** Where that one lies among the Sky Isles. */
  readonly sky: readonly [x: number, y: number] | null;
  readonly heroes: number;
  /** Level of the best hero. */
  readonly top: number;
  /** Power of the ten strongest heroes together. */
  readonly power: number;
  /** The same of those in the home city: nobody else goes into the Abyss. */
  readonly home: number;
  /** Of those in the New Realm as many as he can give to a battle of his alliance; an older card doesn't say. */
  readonly field?: number;
  readonly fame: number;
  /** Rating in the Arena, 0 before the first fight. */
  readonly arena: number;
  /** Gold that comes in each minute. */
  readonly income: number;
  /** It hoards more gold than raiders can carry off. */
  readonly rich: boolean;
  /** Title beside the city's name, empty for none. */
  readonly title: string;
  /** Chosen looks by slot. */
  readonly looks: Readonly<Record<string, string>>;
  /** Class, skin and sex of the strongest hero. */
  readonly champ?: readonly string[];
  /** What stands on the land around the city. */
  readonly land: readonly { readonly i: number; readonly id: string; readonly lv: number }[];
  /** Damage that its ten strongest heroes deal in a second, and the health of one of them. */
  readonly dps: number;
  readonly body: number;
  /** Power of the best party that it could send now. */
  readonly squad: number;
  /** The best party when everybody is well. */
  readonly party: readonly Fighter[];
  /** How many times as much as that party all its heroes can do to a boss, in as many parties as it takes. */
  readonly host: number;
  /** Level of its Lookout Tower: without one it has no scouts. */
  readonly lookout: number;
  /** Mark of its best robot, 0 without one. */
  readonly mech: number;
  /** Level of its City Stone, 0 without a court. */
  readonly court: number;
  /** Days of work in its wonders. */
  readonly wonders: number;
  /** Creatures slain under a Crimson Moon, and which moon that was. */
  readonly moon: { readonly n: number; readonly kills: number };
  /** What was done in it since it was founded. */
  readonly deeds: CityDeeds;
  /** Numbers of the requests for help that its buildings bear; an older card has none. */
  readonly helps?: readonly number[];
  /** Heroes who look for another lord. */
  readonly sales: readonly HeroOnSale[];
  /** What its lord has claimed. */
  readonly daily: DailyClaims;
  /** Its city in the New Realm, null without one. */
  readonly lands: RealmCard | null;
  /** How its towers stand in the latest Cube Realm event that it took part in. */
  readonly cube: CubeScore | null;
  /** Its lord's age, which begins anew with each New Age. */
  readonly age: number;
  readonly known: Known;
}

export interface RealmCard {
  /** Gold that comes in each minute. */
  readonly income: number;
  /** The part of it that is tax, and the minute by which battles pay; older cities were stored without them. */
  readonly tax?: number;
  readonly prize?: number;
  /** Health and damage in a second of a good hero: the mean of the sixteen best. */
  readonly best: { readonly hp: number; readonly dps: number };
  /** It puts something aside for the keeps, or still has to hand it over. */
  readonly taxed: boolean;
  /** The wage on the notice for diggers, 0 without one, and who digs below a keep: number and level. */
  readonly wage: number;
  readonly diggers: readonly (readonly [hero: number, level: number])[];
}

/** Counters that only rise, over both cities. */
export interface CityDeeds {
  readonly kills: number;
  readonly bosses: number;
  readonly missions: number;
  readonly lairs: number;
  /** Gold that taxes, shops and services have brought, and of it the bazaar's part. */
  readonly earned: number;
  readonly bazaar: number;
  /** A building of level 3 counts 1 + 2 + 3. */
  readonly built: number;
  readonly levels: number;
  readonly runes: number;
  readonly gear: number;
}

export interface HeroOnSale {
  readonly w: 0 | 1;
  readonly hid: number;
  readonly name: string;
  readonly cls: string;
  readonly level: number;
  readonly trait: string;
  readonly skin?: string | undefined;
  readonly happy: number;
  readonly weapon: number;
  readonly armor: number;
  /** What he is worth, whatever his notice says. */
  readonly ask: number;
  /** Seconds of play until he stops waiting. */
  readonly left: number;
}

/** A hero who has changed his lord: his old city may not keep him once it has carried out the order `n`. */
export type SoldHero = readonly [w: number, hid: number, n: number];

export interface DailyClaims {
  readonly day: string;
  /** Days of login in a row, with today's once it is claimed. */
  readonly streak: number;
  readonly login: boolean;
  /** The chest of the day's quests. */
  readonly chest: boolean;
  /** The week whose chest was taken last; empty for none. */
  readonly week: string;
}

export interface CubeScore {
  readonly e: number;
  /** Floors that its tallest tower has ever reached in it, points of all teams, and how deep the Square King was wounded. */
  readonly best: number;
  readonly pts: number;
  readonly boss: number;
}

export interface ReadSave {
  readonly no: number;
  readonly k: number;
  readonly at: number;
  readonly ep: unknown;
  readonly ev: number;
  /** Answers to the server's orders: number and result. */
  readonly res: readonly (readonly [number, unknown])[];
  readonly state: Uint8Array;
  /** Nothing had to be mended in it: its page has the very same city. */
  readonly same: boolean;
  readonly card: CityCard;
  /** For the watchers: the whole save, and only the difference from their last one. */
  readonly forward: Uint8Array | null;
  readonly added: Uint8Array | null;
}

/** Looks at a stored city with all that its lord has ordered since, and changes nothing in it. */
export interface LookJob<Q extends Question = Question> extends Pick<WakeJob, 'at' | 'off' | 'commands' | 'events'> {
  readonly job: 'look';
  readonly state: Uint8Array;
  readonly question: Q;
  /** For a city without its lord that is to answer as it would be by then. */
  readonly alone?: number;
}

export type Job = WakeJob | ReadJob | LookJob;
export type JobAnswer<J extends Job> =
  J extends LookJob<infer Q> ? Answers[Q['about']] : J extends WakeJob ? Woken : ReadSave;
