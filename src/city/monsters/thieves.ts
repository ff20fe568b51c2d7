import { type BufferGeometry, Mesh } from 'three';
import { moneySack } from '../../art/models/buildings/bankprops';
import { joinParts } from '../../art/models/kit';
import type { ViewEvent } from '../../core/types/events';
import type { Monster } from '../../core/types/monster';
import { facePoint } from '../../game/step/facing';
import type { CityView } from '../city';
import type { MonsterFigure } from '../types';

/** A raider who has robbed the city is out of the game at once; the player still sees him run for it, a sack on his back. */

const RUN_SECONDS = 3;
const SPEED = 8;
const SACK_SIZE = 3.6;
/** The sack hangs behind him, at this share of his height. */
const BACK = { out: -0.4, up: 0.6 } as const;
const COIN_EVERY = 0.25;
const GOLD = 0xffd050;

export interface Thief {
  /** His record as it was, led on by the view. */
  readonly monster: Monster;
  readonly dx: number;
  readonly dz: number;
  left: number;
  coin: number;
}

const NOBODY: readonly Monster[] = [];
let sack: BufferGeometry | undefined;

function shoulder(view: CityView, { mesh, sc }: MonsterFigure): void {
  const load = new Mesh((sack ??= joinParts(moneySack(SACK_SIZE))), view.lambert);
  load.castShadow = true;
  load.position.set(BACK.out, BACK.up, 0);
  load.scale.setScalar(1 / Math.max(0.4, sc));
  mesh.add(load);
}

function robber(view: CityView, x: number, z: number): MonsterFigure | undefined {
  for (const figure of view.beasts.mons.values()) {
    const { who } = figure;
    if (who.hp <= 0 && who.x === x && who.z === z && !who.boss) return figure;
  }
  return undefined;
}

/** Takes up who has just stolen, and leads all of them away from the treasury. */
export function runThieves(view: CityView, dt: number, events: readonly ViewEvent[]): readonly Monster[] {
  const { beasts, fx } = view;
  for (const event of events) {
    if (event.t !== 'coin' || event.kind !== 'steal') continue;
    const figure = robber(view, event.x, event.z);
    if (!figure?.mesh.visible) continue;
    const far = Math.hypot(event.x, event.z) || 1;
    const monster = { ...figure.who, hp: 1, target: -1 };
    beasts.thieves.push({ monster, dx: event.x / far, dz: event.z / far, left: RUN_SECONDS, coin: 0 });
    shoulder(view, figure);
  }
  if (!beasts.thieves.length) return NOBODY;
  for (const thief of beasts.thieves) {
    const { monster, dx, dz } = thief;
    thief.left -= dt;
    thief.coin -= dt;
    facePoint(monster, monster.x + dx, monster.z + dz);
    monster.x += dx * SPEED * dt;
    monster.z += dz * SPEED * dt;
    if (thief.coin > 0) continue;
    thief.coin = COIN_EVERY;
    fx.sparkle(monster.x - dx, monster.z - dz, GOLD, 2, 0.3, 0.5);
  }
  beasts.thieves = beasts.thieves.filter(({ left }) => left > 0);
  view.drawing.act.anim = true;
  return beasts.thieves.map(({ monster }) => monster);
}
