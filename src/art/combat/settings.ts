import { Box3, type BufferAttribute } from 'three';
import { insist } from '../../settings/patience';
import { isOn, turn } from '../../settings/switches';
import { founderGeometry } from '../models/heroes/founders';
import type { EffectModule } from './module';

/** Whether skills are seen and heard, and the module that does it: it loads when the first of both is on. */

let loaded: EffectModule | null = null;
let loading: Promise<boolean> | null = null;

/** Null until it is there. */
export const effectModule = (): EffectModule | null => loaded;

/** True once the module is there; false when nobody needs it. */
export function loadEffectModule(): Promise<boolean> {
  if (!isOn('skfx') && !isOn('sksfx')) return Promise.resolve(false);
  loading ??= insist(async () => {
    loaded = (await import('./module')).EFFECT_MODULE;
    return true;
  });
  return loading;
}

export function setSkillFx(on: boolean): void {
  turn('skfx', on);
  if (on) void loadEffectModule();
}

export function setSkillSfx(on: boolean): void {
  turn('sksfx', on);
  if (on) void loadEffectModule();
}

let unit = 0;

/** What effects are measured in: a hero is 1.3 of it tall. */
export function heroUnit(): number {
  if (unit) return unit;
  const hero = founderGeometry('warrior', 0xe04848);
  // The geometry's own box also holds every pose that he can take.
  const { min, max } = new Box3().setFromBufferAttribute(hero.getAttribute('position') as BufferAttribute);
  unit = (max.y - min.y) / 1.3;
  hero.dispose();
  return unit;
}
