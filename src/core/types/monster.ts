/** A living monster; it leaves the list at the end of the step in which its health runs out. */
export interface Monster {
  id: number;
  type: string;
  /** Zone index, or one of the places that are no zone: `WALLS`, `ALTAR` and the others in `tables/zones.ts`. */
  zone: number;
  level: number;
  hp: number;
  maxHp: number;
  x: number;
  z: number;
  /** Where it is at home. */
  hx: number;
  hz: number;
  /** Where it walks to. */
  tx: number;
  tz: number;
  /** Its way around what stands between, as a flat list of points. */
  path?: number[];
  /** Where it looks, in radians. */
  face: number;
  /** The hero whom it fights, -1 for none. */
  target: number;
  /** Seconds to its next blow. */
  atkCd: number;
  /** Seconds until it does something else. */
  timer: number;
  boss: boolean;
  /** Damage by hero id; -1 - lord index for rival lords' fighters. */
  dmgBy: Record<string, number> | null;
  /** How much the Crimson Moon strengthens it. */
  moon?: number;
  /** Seconds until it leaves by itself. */
  life?: number;
  /** Factor on its reward, in wild grounds and at the sky front. */
  wx?: number;
  /** Factor on its damage. */
  rx?: number;
  /** The tension that it was born under. */
  sk?: number;
  /** 1 when it is raging, 2 in a horde. */
  ag?: number;
  /** How much harder a raider of a horde strikes. */
  ax?: number;
  /** It is an elite. */
  el?: number;
  /** Seconds until it goes home: a rival's hero, or what woke in the Depths. */
  ttl?: number;
  /** Potions that a rival's hero has left. */
  pots?: number;
  /** He doesn't fight the city's heroes. */
  peace?: boolean;
  /** Place of his lord among the rivals. */
  lord?: number;
  /** Class of a rival's hero. */
  cls?: string;
  /** Name of a rival's hero. */
  nm?: string;
  /** Gold that a rival's hero carries. */
  purse?: number;
  /** The monster that he hunts. */
  prey?: number;
  /** Seconds for which it can do nothing. */
  stun?: number;
  /** Strikes since its last heavy one. */
  hv?: number;
  /** It burns: damage a second, and until when. */
  bn?: { d: number; e: number };
  /** Until when it is slowed. */
  sl?: number;
  /** Share of its speed that is left then. */
  slk?: number;
  /** Health of a boss before it grew with those who fight it. */
  zh?: number;
  /** When that fight began. */
  zf?: number;
  /** Until when a mark makes it weaker. */
  vU?: number;
  /** Factor on the damage that it takes then. */
  vF?: number;
  /** Wall section that a horde raider is after. */
  sec?: number;
}
