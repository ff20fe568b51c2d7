import { Group, Mesh } from 'three';
import { CLASS_BY_ID } from '../core/classes';
import { MONSTERS } from '../core/monsters';
import { monsterModel } from '../models/monsters';
import type { CityView } from './city';
import type { Fighter3D } from './types';

/** Makes the figure of anybody who takes part in a battle: a hero's class, or a kind of monster. */
export function makeFighter(view: CityView, id: string | undefined, kind?: string, _extra?: number): Fighter3D {
  const def = MONSTERS[kind ?? ''];
  const color = def?.color ?? CLASS_BY_ID[id ?? '']?.color ?? 0x8a8a8a;
  const body = new Mesh(monsterModel(def?.model ?? 'lancer', color), view.lambert);
  body.castShadow = true;
  return { g: new Group().add(body), body };
}
