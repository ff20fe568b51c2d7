import type { Role } from './party';

/** Whom the lord takes along when he leaves the choice to his captain. */

interface Applicant {
  readonly power: number;
  readonly role: Role;
  /** He keeps the others on their feet. */
  readonly heals?: boolean | undefined;
}

/** Heroes who go together. */
export const VALE_PARTY = 4;
/** Every party wants one of each; first come those whom it misses most. */
const WANTED: readonly Role[] = ['support', 'melee', 'ranged'];
/**
 * Nobody comes for his role alone who is weaker than this share of the one who stays at home for him. A healer has a quarter of
 * the power of an equal who fights.
 */
const LEAST: Readonly<Record<Role, number>> = { support: 0.15, tank: 0.4, melee: 0.4, ranged: 0.4 };

/** The strongest four, but for those whose place somebody with a missing role fills better. */
export function lineup<T extends Applicant>(applicants: readonly T[]): T[] {
  const sorted = [...applicants].sort((a, b) => b.power - a.power);
  const party = sorted.slice(0, VALE_PARTY);
  for (const wanted of WANTED) {
    if (party.some(({ role }) => role === wanted)) continue;
    const comer = sorted.find(({ role }) => role === wanted);
    const spare = party.reduce(
      (last, { role }, i) => (party.some((one, k) => k < i && one.role === role) ? i : last),
      -1,
    );
    if (comer && comer.power >= LEAST[wanted] * (party[spare]?.power ?? Number.POSITIVE_INFINITY)) party[spare] = comer;
  }
  return withHealer(party, sorted).sort((a, b) => b.power - a.power);
}

/** Of those who support others a healer goes, if there is one who can keep up. */
function withHealer<T extends Applicant>(party: T[], sorted: readonly T[]): T[] {
  const place = party.findIndex(({ role }) => role === 'support');
  const healer = sorted.find(({ heals }) => heals);
  const fits = healer && healer.power >= LEAST.support * (party[place]?.power ?? Number.POSITIVE_INFINITY);
  if (fits && !party.some(({ heals }) => heals)) party[place] = healer;
  return party;
}
