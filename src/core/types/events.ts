import type { AttackStyle } from '../tables/classes';
import type { GearKind } from '../tables/materials';
import type { TowerType } from '../tables/tuning';
import type { WorldBossMechanic } from '../tables/worldboss';
import type { ArenaMatch, MissionResult } from './city';
import type { DungeonRunRecord } from './dungeon';

/** What the rules tell the views: flat records, closed by their kind `t`. What nobody lists here can't be sent or read. */

interface Spot {
  x: number;
  z: number;
}
interface Aimed extends Spot {
  /** Where it is aimed. */
  tx: number;
  tz: number;
}
/** Of a hero, by his id. */
interface OfHero {
  id: number;
}
type HeroSpot = OfHero & Spot;

/** An occasion for a hero to speak. */
export type BarkKind =
  | ('answer' | 'bet' | 'build' | 'defend' | 'dig' | 'digback' | 'fend' | 'flee' | 'fun' | 'gear' | 'getup')
  | (
      | 'greet'
      | 'help'
      | 'jackpot'
      | 'loot'
      | 'mech'
      | 'mine'
      | 'porch'
      | 'revive'
      | 'sleepy'
      | 'tax'
      | 'tired'
      | 'vein'
      | 'victory'
    )
  | ('wake' | 'wb' | 'wreck');

export type Purchase =
  GearKind | ('potion' | 'rune' | 'skill' | 'skin' | 'training' | 'str' | 'end' | 'merc' | 'minekit' | 'minerig');

export type CoinKind = 'tax' | 'shop' | 'service' | 'bounty' | 'steal';

type MechDeed = 'stomp' | 'burst' | 'flame' | 'heal' | 'wreck' | 'buy' | 'up' | 'renew' | 'fix';

export type CubeNews =
  | ('start' | 'day' | 'night' | 'def' | 'fall' | 'bridge' | 'goal' | 'boss' | 'hold' | 'eye' | 'rare' | 'schema')
  /** A tower has lost floors. */
  | 'down'
  | 'end';

interface Skill extends HeroSpot, Aimed {
  /** Which skill, by id. */
  sk: string;
}

/** `ax`, `az` is what a world boss aims at, `p` where his meteors land, in pairs of x and z. */
interface BossCastSpot extends Spot {
  /** The monster's. */
  id: number;
  /** Kind of monster. */
  type: string;
  /** The cast's place among those of its boss. */
  i: number;
  ax: number;
  az: number;
  p?: readonly number[];
  /** Heroes struck, once it lands. */
  n?: number;
}

interface EventFields {
  /** A party is back from floor `k` of the Abyss, where it did `d` damage. */
  abyss: { ok: boolean; k: number; d: number };
  /** A match has been fought. */
  arena: { match: ArenaMatch };
  /** A hero has come to live in the city. */
  arrive: OfHero;
  /** A strike, shot or heal; `hv` a heavy one. `by` is the city's hero who does it, or whose hired sword or drone. */
  atk: Aimed & {
    kind: AttackStyle | 'monster' | 'tower' | 'heal';
    y: number;
    color?: number;
    hv?: boolean;
    by?: number;
    hired?: boolean;
  };
  /** A hero says something. */
  bark: OfHero & { k: BarkKind };
  /** A couple has a child, or theirs has grown up. */
  born: Spot & { grown: boolean };
  /** Zone -1: one who leads a raid; -2: a world boss. */
  boss: { zone: number };
  /** Raiders have broken a gate. */
  breach: Spot;
  /** The plot looks different now. */
  build: { plot: number };
  built: { plot: number; type: string; level: number };
  buy: OfHero & { item: Purchase };
  cityEvent: { id: string };
  coin: Spot & { amount: number; kind: CoinKind };
  /** Heroes `a` and `b` join their skills, some of them against monster `m`. */
  combo: Spot & { k: string; a: number; b: number; m?: number; tx?: number; tz?: number };
  /** One pulse of a combo, by its number. */
  comboP: Spot & { k: string; n: number; tx?: number; tz?: number };
  death: HeroSpot;
  /** `r` is how far a blast reaches, `j` a missile's place in its volley. */
  def: Aimed & { k: TowerType; y: number; r?: number; j?: number };
  /** A hero has found something. */
  drop: HeroSpot & { good: string };
  /** A hero has bought gear of the highest tier. */
  epic: HeroSpot;
  /** A section of the wall has fallen, or stands again. */
  gap: Spot & { sec: number; open: boolean };
  /** One of the hired town guard shoots, by his number. */
  guard: Aimed & { i: number };
  heal: Spot & { amount: number };
  /** A hero calls others to a boss. */
  help: HeroSpot & { zone: number };
  hit: Spot & { y: number; amount: number; crit: boolean; onHero: boolean };
  /** A horde of `n` comes for section `sec` of the wall. */
  horde: Spot & { n: number; sec: number };
  jackpot: HeroSpot & { amount: number; big: boolean };
  /** A hero has learned an ancient skill. */
  kadim: OfHero & { sk: string };
  kill: Spot & { type: string; boss: boolean };
  /** A hero has given gold to the City Stone. */
  kkAd: HeroSpot & { amount: number };
  /** News of the Cube Realm. */
  kup: { k: CubeNews; i?: number; n?: number; team?: number; id?: number };
  lair: { zone: number };
  level: HeroSpot;
  /** A mech does something, or something is done to it. */
  mech: HeroSpot & { k: MechDeed; tx?: number; tz?: number; to?: number };
  /** A hero has hired a sword. */
  merc: OfHero;
  /** `lord`: he had sent the team himself. */
  mission: { done: MissionResult; lord?: true };
  /** The Crimson Moon strikes and brings creatures. */
  moonbolt: Spot & { big: boolean };
  /** Boiling oil is poured from the wall. */
  oil: Spot;
  /** A strike from the sky, and how far it reaches. */
  orbit: Spot & { r: number };
  /** A hero's weapon was worked on at the anvil, to level `n` if it went well. */
  plus: HeroSpot & { ok: boolean; n: number };
  promote: HeroSpot;
  /** A fight between a hero and a rival lord's is over. */
  pvp: Spot & { win: boolean; gold: number };
  raid: { zone: number };
  /** A hero has won an ancient or legendary item. */
  rare: OfHero & { art: string };
  /** The city has a new relic. */
  relic: { id: string };
  revive: HeroSpot;
  /** A wave of the Black Raid Night is over. */
  rnight: { wave: number; held: boolean };
  siege: Spot & { lord: number };
  skill: Skill;
  /** `w` seconds pass until the skill strikes. */
  skillW: Skill & { w: number };
  /** The Crystal Turtle has come. */
  turtle: Spot;
  /** News of the Talisman Dungeons. */
  tz:
    | { k: 'open' }
    | { k: 'out'; d: number }
    | { k: 'closed'; d: number }
    | { k: 'end'; run: DungeonRunRecord }
    | (Spot & { k: 'key'; key: string });
  /** A hero has dug out a vein: `a` an antique, `m` rare ores. */
  vein: HeroSpot & { k: number; a?: string; m?: readonly string[] };
  /** The wandering hero comes, strikes, kills or goes. */
  visitor: Spot & { zone: number } & (
      | { k: 'come' }
      | { k: 'bye' }
      | (Aimed & { k: 'hit'; n: number })
      | (Aimed & { k: 'kill'; n: number; type: string })
    );
  /** A hero leaves for the New Realm, or comes from there. */
  warp: HeroSpot & { out: boolean; name: string };
  /** A world boss's cast lands. */
  wbBlast: BossCastSpot;
  /** A world boss winds up a cast. */
  wbCast: BossCastSpot;
  /** A world boss does a trick. */
  wbSkill: Spot & { mech: WorldBossMechanic | 'enrage' };
  /** Heroes `a` and `b` have married. */
  wed: Spot & { a: number; b: number };
}

export type EventKind = keyof EventFields;

/**
 * An event of one kind, or of any of several. `realm` marks those from the city of the New Realm, `late` those of a time that
 * nobody watched.
 */
export type EventOf<K extends EventKind> = {
  [P in K]: { readonly t: P; realm?: true; late?: true } & EventFields[P];
}[K];
export type ViewEvent = EventOf<EventKind>;
