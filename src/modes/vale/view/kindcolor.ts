/*
 * Finds one colour for an attack's kind and remembers it, so that the tables are searched only
 * once for each kind.
 */
import { SKILL_BY_ID } from '../../../core/tables/skills';
import { abilityColor } from '../../../game/vale/state';

/** The colour of what an attack paints and throws, by its kind. */

const WEAPONS: Readonly<Record<string, number>> = { ranged: 0xf0e0b0, magic: 0x9fd8ff, rocket: 0xffa040 };
const SKILL = 'skill:';
const PALE_BLUE = 0xbfe4ff;

const known = new Map<string, number>();

export const skillOfKind = (kind: string): string | undefined =>
  kind.startsWith(SKILL) ? kind.slice(SKILL.length) : undefined;

export function skillColor(id: string, other = PALE_BLUE): number {
  return (Object.hasOwn(SKILL_BY_ID, id) ? SKILL_BY_ID[id]?.color : undefined) ?? other;
}

export function kindColor(kind: string): number {
  let colour = known.get(kind);
  if (colour === undefined) {
    const skill = skillOfKind(kind);
    // A bare 'skill:' leaves an empty id, which is falsy, so it goes on to the weapon table and
    // abilityColor like a kind without the prefix.
    colour = skill ? skillColor(skill) : (WEAPONS[kind] ?? abilityColor(kind));
    known.set(kind, colour);
  }
  return colour;
}
