import type { AttackStyle } from '../tables/classes';
import type { GearKind } from '../tables/materials';
import type { TowerType } from '../tables/tuning';
import type { WorldBossMechanic } from '../tables/worldboss';

/** What the rules tell the views: flat records, closed by their kind `t`. What nobody lists here can't be sent or read. */

interface Spot {
  x: number;
  z: number;
}
interface Aimed extends Spot {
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
  | ('answer' | 'bet' | 'build' | 'defend' | 'dig' | 'digback' | 'flee' | 'fun' | 'gear' | 'getup')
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
  | 'end';

interface Skill extends HeroSpot, Aimed {
  sk: string;
}

/** `ax`, `az` is what a world boss aims at, `p` where his meteors land, in pairs of x and z. */
interface BossCastSpot extends Spot {
  /** The monster's. */
  id: number;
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
  abyss: { ok: boolean; k: number; d: number };
  arena: object;
  arrive: OfHero;
  atk: Aimed & { kind: AttackStyle | 'monster' | 'tower'; y: number; color?: number; hv?: boolean };
  bark: OfHero & { k: BarkKind };
  born: Spot & { grown: boolean };
  /** Zone -1: one who leads a raid; -2: a world boss. */
  boss: { zone: number };
  breach: Spot;
  /** The plot looks different now. */
  build: { plot: number };
  built: { plot: number };
  buy: OfHero & { item: Purchase };
  cityEvent: { id: string };
  coin: Spot & { amount: number; kind: CoinKind };
  combo: Spot & { k: string; a: number; b: number; m?: number; tx?: number; tz?: number };
  comboP: Spot & { k: string; n: number; tx?: number; tz?: number };
  death: HeroSpot;
  /** `r` is how far a blast reaches, `j` a missile's place in its volley. */
  def: Aimed & { k: TowerType; y: number; r?: number; j?: number };
  drop: HeroSpot & { good: string };
  epic: HeroSpot;
  gap: Spot & { sec: number; open: boolean };
  guard: Aimed;
  heal: Spot & { amount: number };
  help: HeroSpot & { zone: number };
  hit: Spot & { y: number; amount: number; crit: boolean; onHero: boolean };
  horde: Spot & { n: number; sec: number };
  jackpot: HeroSpot & { amount: number; big: boolean };
  kadim: OfHero & { sk: string };
  kill: Spot & { type: string; boss: boolean };
  kkAd: HeroSpot & { amount: number };
  kup: { k: CubeNews; i?: number; n?: number; team?: number; id?: number };
  lair: { zone: number };
  level: HeroSpot;
  mech: HeroSpot & { k: MechDeed; tx?: number; tz?: number; to?: number };
  /** A hero has hired a sword. */
  merc: OfHero;
  /** `lord`: he had sent the team himself. */
  mission: { ok: boolean; id: number; dead: number; lord?: true };
  moonbolt: Spot & { big: boolean };
  oil: Spot;
  orbit: Spot & { r: number };
  plus: HeroSpot & { ok: boolean; n: number };
  promote: HeroSpot;
  pvp: Spot & { win: boolean; gold: number };
  raid: { zone: number };
  rare: OfHero & { art: string };
  relic: { id: string };
  revive: HeroSpot;
  rnight: { wave: number; held: boolean };
  siege: Spot & { lord: number };
  skill: Skill;
  /** `w` seconds pass until the skill strikes. */
  skillW: Skill & { w: number };
  turtle: Spot;
  tz:
    | { k: 'open' | 'out' }
    | { k: 'closed'; d: number }
    | { k: 'end'; ok: boolean }
    | (Spot & { k: 'key'; key: string });
  vein: HeroSpot & { k: number; a?: string; m?: readonly string[] };
  visitor: Spot & { zone: number } & (
      | { k: 'come' }
      | { k: 'bye' }
      | (Aimed & { k: 'hit'; n: number })
      | (Aimed & { k: 'kill'; n: number; type: string })
    );
  warp: HeroSpot & { out: boolean; name: string };
  wbBlast: BossCastSpot;
  wbCast: BossCastSpot;
  wbSkill: Spot & { mech: WorldBossMechanic | 'enrage' };
  wed: Spot & { a: number; b: number };
}

export type EventKind = keyof EventFields;

/** An event of one kind, or of any of several. `realm` marks those from the city of the New Realm. */
export type EventOf<K extends EventKind> = { [P in K]: { readonly t: P; realm?: true } & EventFields[P] }[K];
export type ViewEvent = EventOf<EventKind>;
