/** How a party will probably fare, by its power and that of whoever awaits it. */

/** Chance to win: low, even, high. */
export type Odds = 0 | 1 | 2;
/** The power that awaits a party: at least, and at most. */
type Awaits = readonly [few: number, many: number];

/** High when a party beats as many as may ever be there, low when hardly anybody is enough. */
export const oddsOf = (ours: number, [few, many]: Awaits): Odds =>
  ours >= 1.15 * many ? 2 : ours >= 0.9 * few ? 1 : 0;

/** Of equals all fall; the stronger side loses the fewer the greater its lead. */
const losses = (ours: number, theirs: number): number => Math.min(1, (theirs / Math.max(1, ours)) ** 4);

/** How many of a party of `n` will probably fall. */
export const likelyFallen = (n: number, ours: number, [few, many]: Awaits): number =>
  Math.round((n * (losses(ours, few) + losses(ours, many))) / 2);

/** At a Sky Keep time runs out on who isn't far stronger, most of all before a gate; yet fewer fall to those behind it. */
const BREACH = { gate: { even: 2, sure: 2.7, hurt: 0.7 }, open: { even: 1.2, sure: 1.6, hurt: 0.55 } } as const;

/** How the first fight of a squad at a gate will probably end. */
export function breachOdds(n: number, ours: number, theirs: number, gate: boolean): { odds: Odds; fall: number } {
  const { even, sure, hurt } = BREACH[gate ? 'gate' : 'open'];
  const lead = ours / Math.max(1, theirs);
  return { odds: lead >= sure ? 2 : lead >= even ? 1 : 0, fall: Math.round(n * Math.min(1, (hurt / lead) ** 3)) };
}
