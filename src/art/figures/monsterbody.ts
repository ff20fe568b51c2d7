import { MONSTERS } from '../../core/tables/monsters';
import { hasGlb } from './glb';

/**
 * What a monster's body is made of: code that moves it (`proc`), a great boss's model, an artist's file, or the plain
 * model of its kind, which also stands in until another has loaded.
 */
export type BodyKind = 'proc' | 'great' | 'file' | 'plain';

/** The same in the city, in battle and on pictures; `hasBossModel` says which kinds have a great boss's model. */
export function bodyKind(type: string, hasBossModel: ((type: string) => boolean) | undefined): BodyKind {
  const { proc, glb, mob } = MONSTERS[type] ?? {};
  if (proc) return 'proc';
  if (hasBossModel?.(type)) return 'great';
  return [glb, mob].some((file) => file !== undefined && hasGlb(file)) ? 'file' : 'plain';
}
