import { selectedCosmetic } from '../../core/formulas/cosmrules';
import { hallLevel } from '../../core/state/city';
import type { Cosmetic } from '../../core/tables/cosmetics';
import { heroSex } from '../../core/tables/names';
import type { City } from '../../core/types/city';
import { layer, picture, picturesDrawn } from './pictures';

/** A lord as others see him: his strongest hero before his castle, in the looks that he has chosen. */

/** Castle level, four looks, and class, skin and sex of the hero, parted by strokes. */
type Face = string;

const castleOf = (face: Face): string => `castle|${face.split('|').slice(0, 5).join('|')}`;
const heroOf = (face: Face): string => `hero|${face.split('|').slice(5, 8).join('|')}`;

/** `sign` is what stood there before there were pictures: a medal, a place, an office. */
export function lordPicture(face: Face | undefined, sign: string, cls = ''): string {
  if (!face || !picturesDrawn()) return sign;
  const champion = face.split('|')[5] ? layer(heroOf(face)) : '';
  return `<b>${sign}</b><span class="lord ${cls}">${cls === 'runs' ? '' : layer(castleOf(face))}${champion}</span>`;
}

/** The own castle, as it would look with something else on. */
function castleWith(root: City, slot = '', id = ''): string {
  const worn = (of: 'keep' | 'banner' | 'pattern' | 'keepOrn'): string =>
    (of === slot ? id : selectedCosmetic(root.cosm, of).id).replace(/^\w+\./, '');
  return `castle|${hallLevel(root)}|${worn('keep')}|${worn('banner')}|${worn('pattern')}|${worn('keepOrn')}`;
}

/** A look that is for sale: on the own castle, wall or flag. */
export function lookPicture(root: City, { id, slot, icon }: Cosmetic): string {
  if (slot === 'wall') return picture(`wall|${id.replace('wall.', '')}`, icon, 'meadow');
  return picture(castleWith(root, slot, id), icon, 'meadow');
}

export const heroPicture = (sign: string, cls: string, name: string, skin = ''): string =>
  picture(`hero|${cls}|${skin}|${heroSex({ name })}`, sign, 'bust');
