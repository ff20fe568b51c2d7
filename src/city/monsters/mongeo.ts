import type { BufferGeometry } from 'three';
import { lairMound } from '../../art/models/buildings/cityprops';
import { monsterModel } from '../../art/models/monsters';
import { wholeBodyMotion } from '../../art/models/monsters/wholebody';
import { MONSTERS } from '../../core/tables/monsters';
import type { CityView } from '../city';

/** The geometry of a kind of monster, built once; types that look the same share it. */
export function monGeometry(view: CityView, type: string): BufferGeometry {
  const { beasts } = view;
  const def = MONSTERS[type];
  const { model = 'blob', color = 0x8a8a8a } = def ?? {};
  const motion = def && wholeBodyMotion(def);
  const plain = `${model}:${color}`;
  const own = beasts.bosses?.monsterKey(type, model, color) ?? plain;
  const key = own === plain && motion ? `${plain}:${motion.kind}` : own;
  let geometry = beasts.monGeo.get(key);
  if (geometry) return geometry;
  if (model === 'lair') geometry = lairMound();
  else geometry = beasts.bosses?.monsterGeometry(type, model, color) ?? monsterModel(model, color);
  if (motion) geometry.userData.motion ??= motion;
  beasts.monGeo.set(key, geometry);
  return geometry;
}
