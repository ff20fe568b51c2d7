import { type BufferGeometry, Color } from 'three';
import { ARM_RIG_CLASSES, addArmMorphs } from '../../art/figures/armrig';
import { founderGeometry, founderWeapon, isFounder, isFounderWeapon } from '../../art/models/heroes/founders';
import { keptShape } from '../../art/models/keptshapes';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { HeroPalette } from '../../core/tables/cosmetics';
import { quality } from '../../settings/gfx';
import type { CityView } from '../city';
import { grownParts, hasGrownParts } from '../grown';

/** Bodies and weapons of heroes, built once for the whole view. */

export const NATURAL = 'hero.natural';

const tone = new Color();
const mixed = new Color();

/** A class's colour in the colours that the player has chosen for his heroes. */
export function paletteColor(color: number, { mix, hue }: HeroPalette): number {
  tone.set(color);
  if (mix) tone.lerp(mixed.set(mix[0]), mix[1]);
  if (hue) tone.offsetHSL(hue, 0, 0);
  return tone.getHex();
}

/** Whether this hero can be built now; asks for what is missing. */
export const hasHeroModel = (cls: string, skin?: string): boolean => (isFounder(cls) && !skin) || hasGrownParts();

/** What a body or a weapon depends on: what glows is brighter in the ultra look. */
const bodyName = (cls: string, worn = ''): string => `${cls}${worn}${quality().ultra ? '*' : ''}`;

/** Whether such a body is there. Otherwise it is built between two frames, one at a time. */
export function isBodyBuilt(view: CityView, cls: string): boolean {
  const { people } = view;
  const own = hasHeroModel(cls) ? cls : 'warrior';
  if (people.heroGeo.has(bodyName(own))) return true;
  people.building ??= setTimeout(() => {
    people.building = null;
    heroGeometry(view, own);
  });
  return false;
}

/** Whoever can't be built yet comes as a warrior. */
export function heroGeometry(
  view: CityView,
  cls: string,
  female = false,
  palette: { readonly id: string; readonly pal?: HeroPalette } = { id: NATURAL },
  skin?: string,
): BufferGeometry {
  if (!hasHeroModel(cls, skin)) return heroGeometry(view, 'warrior', female, palette);
  const dress = `${female ? ':f' : ''}${palette.id === NATURAL ? '' : `@${palette.id}`}${skin ? `#${skin}` : ''}`;
  const key = bodyName(cls, dress);
  let geometry = view.people.heroGeo.get(key);
  if (geometry) return geometry;
  const { color = 0x8a8a8a, body } = CLASS_BY_ID[cls] ?? {};
  const worn = palette.pal ? paletteColor(color, palette.pal) : color;
  const build = (): BufferGeometry =>
    grownParts()?.buildHeroGeometry(cls, worn, body, female, skin) ?? founderGeometry(cls, worn, female);
  geometry = keptShape(`hero ${key} ${worn}`, build);
  // Skins keep a human's arms; other bodies may lose theirs under one.
  if (ARM_RIG_CLASSES.has(cls) && (!skin || !body)) addArmMorphs(geometry, cls);
  view.people.heroGeo.set(key, geometry);
  return geometry;
}

export function heroWeapon(view: CityView, weapon: string): BufferGeometry {
  if (!isFounderWeapon(weapon) && !hasGrownParts()) return heroWeapon(view, 'sword');
  const key = bodyName(weapon);
  let geometry = view.people.weaponGeo.get(key);
  if (!geometry) {
    geometry = grownParts()?.weaponGeometry(weapon) ?? founderWeapon(weapon);
    view.people.weaponGeo.set(key, geometry);
  }
  return geometry;
}
