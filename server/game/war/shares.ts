import { sum } from '../../../src/core/math';
import type { WarDesk } from './desk';
import type { Loot, StoredTrip } from './trips';

/** Who has which part in what squads do together. */

/** Damage of each squad in a common fight. */
export function dealtBy(squads: readonly StoredTrip[], dmg: readonly number[]): number[] {
  let from = 0;
  return squads.map(({ party }) => {
    const own = dmg.slice(from, from + party.length);
    from += party.length;
    return sum(own);
  });
}

/** Which places in the common list are a squad's. */
export function placesOf(squads: readonly StoredTrip[], squad: StoredTrip): number[] {
  const from = sum(squads.slice(0, squads.indexOf(squad)).map(({ party }) => party.length));
  return squad.party.map((_, i) => from + i);
}

/** Which of those in a common fight a lord reads of as his own, and which of these fell. */
export function ownPart(
  squads: readonly StoredTrip[],
  squad: StoredTrip,
  dead: readonly number[],
): { readonly own: number[]; readonly ownDead: string[] } {
  const own = placesOf(squads, squad);
  const [first = 0] = own;
  const fell = own.filter((place) => dead.includes(place));
  return { own, ownDead: fell.map((place) => squad.party[place - first]?.name ?? '') };
}

/**
 * Shares whole numbers by weight, one after the other: a piece that is left over goes to whom most is owed of all that was shared
 * before. Where nobody has any weight the first gets all.
 */
export function sharer(weights: readonly number[]): (n: number) => number[] {
  const all = sum(weights);
  const owed = weights.map(() => 0);
  return (n) => {
    const due = weights.map((weight, i) => (all > 0 ? (n * weight) / all : i === 0 ? n : 0));
    const parts = due.map(Math.floor);
    for (const [i, part] of parts.entries()) owed[i] = (owed[i] ?? 0) + (due[i] ?? 0) - part;
    for (let left = n - sum(parts); left > 0; left--) {
      const next = owed.indexOf(Math.max(...owed));
      parts[next] = (parts[next] ?? 0) + 1;
      owed[next] = (owed[next] ?? 0) - 1;
    }
    return parts;
  };
}

/** The loot of a rally by the damage that each squad has dealt. */
export function lootOf({ gold, goods, mats }: Loot, dealt: readonly number[]): Loot[] {
  const coins = sharer(dealt)(gold);
  const share = sharer(dealt);
  const piles = [goods, mats].map((all) => Object.entries(all).map(([id, n]) => [id, share(n)] as const));
  const [found = [], won = []] = piles;
  const own = (pile: typeof found, i: number): Record<string, number> =>
    Object.fromEntries(pile.flatMap(([id, parts]) => (parts[i] ? [[id, parts[i]]] : [])));
  return dealt.map((_, i) => ({ gold: coins[i] ?? 0, goods: own(found, i), mats: own(won, i) }));
}

/** Gold that a lord has won, with what the hearth of his alliance adds: his report names the sum that comes home. */
export const withHearth = ({ allied }: Pick<WarDesk, 'allied'>, account: number, gold: number): number =>
  Math.round(gold * (1 + allied.perks(account).loot));

/**
 * Which part of a rally's loot will probably be his, at least and at most, by the power of each hero; `lead` is the strength of all beside
 * that of the city. The narrower the victory, the sooner weak heroes fall, and the less they deal.
 */
export function foretoldPart(own: readonly number[], mates: readonly number[], lead: number) {
  if (!mates.length) return { part: 1, parts: [1, 1] } as const;
  const narrow = 1 / Math.max(1, lead) ** 2;
  const deals = (party: readonly number[]): number => sum(party.map((power) => power ** (1 + 2.4 * narrow)));
  const dealt = deals(own);
  const part = dealt / Math.max(1, dealt + deals(mates));
  const luck = 0.18 + 0.35 * narrow;
  return { part, parts: [part * (1 - luck), Math.min(1, part * (1 + luck))] } as const;
}
