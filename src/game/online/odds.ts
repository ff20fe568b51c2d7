import { percent } from '../../core/math';

/** How a party will probably fare, by its power and that of whoever awaits it. */

/** Chance to win: low, even, high. */
export type Odds = 0 | 1 | 2;
/** The power that awaits a party: at least, and at most. */
type Awaits = readonly [few: number, many: number];

/** High when a party beats as many as may ever be there, low when hardly anybody is enough. */
export const oddsOf = (ours: number, [few, many]: Awaits): Odds =>
  ours >= 1.15 * many ? 2 : ours >= 0.9 * few ? 1 : 0;

/** Heroes are hurt, fall and come home: a city's power changes by so much of itself without a word from its lord. */
export const WOBBLE = 1.1;

/** The chance of those who are on their way: the word that they have read stays as long as it may be that again a minute later. */
export function steadyOdds(read: Odds | undefined, ours: number, awaits: Awaits): Odds {
  const [least, now, most] = [1 / WOBBLE, 1, WOBBLE].map((share) => oddsOf(share * ours, awaits)) as [Odds, Odds, Odds];
  return read !== undefined && read >= least && read <= most ? read : now;
}

/**
 * Raids on a city: how strong its raiders may be beside all who defend it and still hardly ever win, and from when on they hardly ever
 * lose. Between them decides which tactics meet, and who happens to be at home.
 */
const RAID = { held: 0.65, lost: 1.3, even: [0.85, 1.05] } as const;

/** The raiders' chance, by how many times as strong they are, as the city's lord reads it. */
export const raidersOdds = (times: number): Odds => (times >= RAID.lost ? 2 : times > RAID.held ? 1 : 0);

/** The same where a few may meet them, or many: only what holds for both is sure. What he has read stands until it is clearly not so. */
export function openOdds(few: number, many: number, read?: Odds): Odds {
  const odds = (wobble: number): Odds => (wobble * few < RAID.even[0] ? 0 : wobble * many > RAID.even[1] ? 2 : 1);
  return read !== undefined && read >= odds(1 / WOBBLE) && read <= odds(WOBBLE) ? read : odds(1);
}

/** For whom an open raid looks better: his city, nobody, the raiders. */
export const raidLeans = (times: number): Odds => (times < RAID.even[0] ? 0 : times <= RAID.even[1] ? 1 : 2);

/** How it will probably end for those who are attacked. */
export const heldOdds = (ours: number, theirs: number): Odds => (2 - oddsOf(theirs, [ours, ours])) as Odds;

/** The share of a party that a victory costs: most of those who hardly made it, the fewer the greater their lead. */
const VICTORY = { most: 0.7, equals: 0.6 } as const;

const shareFallen = (ours: number, [few, many]: Awaits): number => {
  const lead = (2 * ours) / Math.max(1, few + many);
  return Math.min(VICTORY.most, VICTORY.equals / lead ** 2);
};

/** How many of a party of `n` a victory probably costs. Lords fight to the death: a defeat costs them all. */
export const fallenInVictory = (n: number, ours: number, awaits: Awaits): number =>
  Math.round(n * shareFallen(ours, awaits));

/** Of what a rally suffers so much falls on its weakest heroes, whoever's they are, and the rest on all alike. */
const ON_WEAKEST = 0.8;
/** Nine of ten victories cost no more and no less than so many times the usual deviation from the mean. */
const SPREAD = 1.5;

/** How many of his own heroes a victory costs a lord: usually, at least and at most; by the health of his and of his allies'. */
export function ownFallen(own: readonly number[], mates: readonly number[], ours: number, awaits: Awaits) {
  const share = shareFallen(ours, awaits);
  const all = [...own.map((hp) => ({ hp, mine: 1 })), ...mates.map((hp) => ({ hp, mine: 0 }))];
  let left = share * all.reduce((sum, { hp }) => sum + hp, 0);
  let weakest = 0;
  for (const { hp, mine } of all.sort((a, b) => a.hp - b.hp)) {
    weakest += mine * Math.min(1, left / Math.max(1, hp));
    left = Math.max(0, left - hp);
  }
  const n = own.length;
  const mean = mates.length ? ON_WEAKEST * weakest + (1 - ON_WEAKEST) * share * n : share * n;
  const spread = SPREAD * Math.sqrt(mean * (1 - mean / Math.max(1, n)));
  const falls = [Math.max(0, Math.round(mean - spread)), Math.min(n, Math.round(mean + spread))] as const;
  return { fall: Math.round(mean), falls };
}

/**
 * Between alliances luck and tactics decide among equals. Whoever meets no more than this percentage of his own power hardly ever
 * loses, in however large a battle, and whoever meets as much hardly ever wins.
 */
const FIELD = { sure: 85, even: 115 } as const;

/** How a battle between alliances will probably end; `share`: the enemy's power beside ours, as its lord reads it. */
export function fieldOdds(share: number): Odds {
  const n = percent(share);
  return n <= FIELD.sure ? 2 : n < FIELD.even ? 1 : 0;
}

/** Where a Sky Keep is open, time runs out on who isn't stronger. */
const OPEN = { even: 1.2, sure: 1.6, hurt: 0.77 } as const;
/**
 * At a gate the time of a battle is shared: first it takes `blow` seconds for each second of the squad's blows that it
 * withstands, then equals need `clear` for those behind it. Until it falls nobody can strike these, and they strike all the
 * harder: no worse than before a gate of `long` seconds.
 */
const GATE = { time: 45, blow: 2.75, clear: 41, sure: 1.35, long: 12 } as const;

/** A gate that withstands so many seconds of a squad's blows outlasts the battle. */
export const GATE_HOLDS = GATE.time / GATE.blow;

/** How the first fight of a squad at a gate will probably end; `gate` in seconds of its blows, 0 where it is broken. */
export function breachOdds(n: number, ours: number, theirs: number, gate: number): { odds: Odds; fall: number } {
  const lead = ours / Math.max(1, theirs);
  const even = gate > 0 ? GATE.clear / Math.max(0, GATE.time - GATE.blow * gate) : OPEN.even;
  const sure = gate > 0 ? GATE.sure * even : OPEN.sure;
  const shut = Math.min(1, gate / GATE.long);
  const hurt = gate > 0 ? ((1 + 0.2 * shut) / lead) ** (2.5 - shut) : (OPEN.hurt / lead) ** 3;
  return { odds: lead >= sure ? 2 : lead >= even ? 1 : 0, fall: Math.round(n * Math.min(1, hurt)) };
}

/**
 * In a keep's hall the stone stands among its guards, and whoever is beaten back comes again as long as the war lasts: it falls to
 * equals, and weaker ones fall before it to the last.
 */
const HALL = { even: 0.9, sure: 1.3, hurt: 0.85 } as const;

/** How it will probably end for a squad that fights for the hall together with its friends. */
export function hallOdds(n: number, ours: number, theirs: number): { odds: Odds; fall: number } {
  const lead = ours / Math.max(1, theirs);
  const odds = lead >= HALL.sure ? 2 : lead >= HALL.even ? 1 : 0;
  return { odds, fall: Math.round(n * Math.min(1, (HALL.hurt / lead) ** 2.5)) };
}
