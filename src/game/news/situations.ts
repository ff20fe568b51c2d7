/**
 * What goes on for a while, and where it stands: a row for each kind of thing. Whoever makes a situation says only what it is, and
 * how near.
 */

/**
 * A `line` stays on the screen until it is over, and a `card` of its own says still more over the city; a `flag` takes turns with
 * others; the rest only the list behind the `bell` names.
 */
export type Spot = 'line' | 'card' | 'flag' | 'bell';

/** Why something gives up its place, the strongest reason first. Over his city, where there is room, only the first one counts. */
const REASONS = [
  /** A lord strikes within minutes, or he watches his own gate defended. */
  'blow',
  /** Somebody who means him harm is near. */
  'near',
  /** A raid on him has its last minutes. */
  'raid',
  /** Only dangers that are far stand there, and he has read of this before. */
  'far',
] as const;
export type Reason = (typeof REASONS)[number];

interface Manner extends Partial<Record<Reason, Spot>> {
  /** It harms him or his allies, or calls him; all else can wait. */
  readonly means?: 'harm' | 'call';
  /** The outcome of an alarm: the first word after it. */
  readonly outcome?: true;
}

const MANNERS = {
  /** Lords, bosses and robbers on their way to him; `dangers.ts` knows how long they stand. */
  danger: { means: 'harm' },
  ally: { means: 'harm', near: 'line', raid: 'bell' },
  /** At his walls, or about to come. */
  raiders: { means: 'harm', blow: 'bell', near: 'line' },
  gate: { means: 'harm', blow: 'bell', near: 'bell' },
  monsters: { means: 'harm', blow: 'bell' },
  lost: { means: 'harm', outcome: true, blow: 'bell' },
  won: { outcome: true, blow: 'bell' },
  lair: { blow: 'bell' },
  /** His heroes fight in it, or he can still name some. A raid on him keeps its place, and this is only named there. */
  battle: { means: 'call', raid: 'flag', far: 'line' },
  /** The same without him, for his alliance. */
  others: { means: 'call', far: 'line', raid: 'bell' },
  /** It is fought just now, and soon over; or allies can still be asked for heroes. */
  fight: { means: 'call', raid: 'flag' },
  /** His own raid, a rally, or what goes on for long, such as the Boar Hunt. */
  event: { means: 'call', raid: 'bell' },
  /** Whoever of his, or of his allies, is on the road. */
  march: { raid: 'bell' },
  calm: {},
} as const satisfies Record<string, Manner>;

export interface Situation {
  /** Changes with its stage. */
  readonly k: string;
  readonly kind: keyof typeof MANNERS;
  /** Where it stands if nothing else has its place: mostly it is a flag. */
  readonly spot?: Spot;
  /**
   * It strikes within a minute, or is fought and soon over; it strikes before long, or is closed to him by then; it stands, but holds
   * up nothing yet.
   */
  readonly when?: 'now' | 'soon' | 'far';
  /** He has unfolded it. */
  readonly open?: boolean;
  /** An earlier raid is on its way, and he has read of that: this one needs no turn of its own. */
  readonly follows?: boolean;
  /** He can choose something there: no card opens over it before he has read it. */
  readonly asks?: true;
  /** Who or what it is, in few words. */
  readonly name?: string;
  /** When a danger strikes, by the server's clock. */
  readonly at?: number;
  /** Milliseconds for which its flag hangs over the city, when it is another time than usual. */
  readonly hang?: number;
  /** When it is too late for what it calls him to. */
  readonly ends?: number;
}

const mannerOf = ({ kind }: Situation): Manner => MANNERS[kind];

/** Where it stands, whatever else goes on; `gives`: whether this is a reason just now. */
export function spotOf(one: Situation, gives: (reason: Reason) => boolean): Spot {
  const manner = mannerOf(one);
  const reason = REASONS.find((why) => manner[why] && gives(why));
  return (reason && manner[reason]) ?? one.spot ?? 'flag';
}

export const harms = (one: Situation): boolean => mannerOf(one).means === 'harm';
export const calls = (one: Situation): boolean => mannerOf(one).means === 'call';
/** It wants him now, wherever he is. */
export const isHot = (one: Situation): boolean => mannerOf(one).means !== undefined;
export const isOutcome = (one: Situation): boolean => mannerOf(one).outcome === true;

export const stands = ({ spot }: Situation): boolean => spot === 'line' || spot === 'card';
/** It is a flag, and waits for its turn. */
export const takesTurns = ({ spot = 'flag' }: Situation): boolean => spot === 'flag';
