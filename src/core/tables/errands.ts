/** What heroes are up to, how firmly each errand holds them, and who may call them away from it. */

/** 0: a pastime; 1: he hunts, digs or sets out for it; 2: others count on him; 3: he has left, or is about to; 4: for good. */
export const ERRANDS = {
  idle: 0,
  buy: 0,
  sell: 0,
  trade: 0,
  stall: 0,
  rest: 0,
  sleep: 0,
  home: 0,
  porch: 0,
  fun: 0,
  gamble: 0,
  zone: 1,
  mine: 1,
  rally: 1,
  wed: 2,
  defend: 2,
  mission: 2,
  tz: 2,
  raid: 3,
  dig: 3,
  kup: 3,
  leave: 4,
  warp: 4,
} as const;

export type Errand = keyof typeof ERRANDS;

interface Summons {
  /** The firmest errands that he leaves for it. */
  readonly most: 0 | 1 | 2;
  /** Exceptions: whether he leaves these. */
  readonly but?: Readonly<Partial<Record<Errand, boolean>>>;
}

const SUMMONS = {
  /** His lord wants a word with him. His party would set out without him meanwhile. */
  lord: { most: 1, but: { rally: false } },
  /** His party gathers for a dungeon. */
  dungeon: { most: 0 },
  /** A keep's mine pays wages. Whoever is tired goes to bed; whoever goes digging anyway digs where he is paid. */
  mine: { most: 0, but: { sleep: false, mine: true } },
  /** Others look for companions. */
  party: { most: 1 },
  /** The Cube Realm looks for volunteers. */
  cube: { most: 1 },
  /** His own wedding: he may be at the chapel already, or comes there from the wall. */
  wedding: { most: 1, but: { wed: true, defend: true } },
  /** Beasts storm the wall. */
  horde: { most: 1, but: { defend: true } },
  /** Enemies are in the city, or he is struck there. The Warp Machine can wait until they are gone. */
  alarm: { most: 2, but: { warp: true } },
  /** A mission, a march, a dungeon run, or a lord who has bought him. */
  journey: { most: 2 },
} as const satisfies Readonly<Record<string, Summons>>;

/** Whether a hero leaves his errand when he is called. Whoever has set out with his team doesn't. */
export function leavesFor(
  summons: keyof typeof SUMMONS,
  { k, go }: { readonly k: Errand; readonly go?: boolean | undefined },
): boolean {
  const { most, but }: Summons = SUMMONS[summons];
  return !go && (but?.[k] ?? ERRANDS[k] <= most);
}

/** He leaves the city for good, and has no more business here. */
export const departs = ({ k }: { readonly k: Errand }): boolean => ERRANDS[k] === 4;
