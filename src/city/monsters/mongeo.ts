import type { BufferGeometry } from 'three';
import { bossMesh } from '../../art/figures/motion';
import { lairMound } from '../../art/models/buildings/cityprops';
import { monsterModel } from '../../art/models/monsters';
import { wholeBodyMotion } from '../../art/models/monsters/wholebody';
import { MONSTERS } from '../../core/tables/monsters';
import type { CityView } from '../city';
import { prepare } from '../hang';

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

/** Has the body of a great boss built beside the page, where others wait for nothing. */
export async function raiseMonster(view: CityView, type: string): Promise<void> {
  const { monGeo, raising, bosses } = view.beasts;
  if (!bosses?.hasBossModel(type) || monGeo.has(type)) return;
  const { model = 'blob', color = 0 } = MONSTERS[type] ?? {};
  const raise = async (): Promise<void> => {
    const body = await bosses.raiseBody(type, model, color);
    await prepare(view, bossMesh(body, view.beasts.monLook.tints[0]));
    monGeo.set(type, body);
  };
  const raised = raising.get(type) ?? raise();
  raising.set(type, raised);
  await raised;
}

/** Whether its body can be shown without holding up the page; asks for it. */
export function isRaised(view: CityView, type: string): boolean {
  const { monGeo, bosses } = view.beasts;
  if (!bosses?.hasBossModel(type) || monGeo.has(type)) return true;
  void raiseMonster(view, type);
  return false;
}
