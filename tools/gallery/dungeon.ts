import { Group, Mesh, type Object3D } from 'three';
import { CATALOGUES, objectGeometry, objectType } from '../../src/art/models/objects/registry';
import { lowPolyMaterial } from '../../src/art/models/shapes/material';
import { esc } from '../../src/core/esc';
import { creatureList } from '../../src/modes/dungeon/creatures/catalog';
import { createCreature } from '../../src/modes/dungeon/creatures/creature';
import { DUNGEON_MAPS } from '../../src/modes/dungeon/land/atlas';
import { showOnStage } from './stage';
import type { Variant } from './variants';

/** Scenery and creatures of the Talisman Dungeons on the stage. */

const MOST_SHOWN = 48;
/** The whole catalogue in one picture, or few things from all around. */
const SIDES = 3;

/** What the poses of a creature are looked at by. */
const POSES =
  'walk:0.8,walk:3.9,atk0:0.25,atk0:0.5,atk0:0.75,atk1:0.25,atk1:0.5,atk1:0.75,alert:1,hit:0.9,dead:0.5,dead:1';

/** Dungeon things look along +z, the stage's models along +x. */
function turned(model: Object3D, side: number, sides: number): Group {
  const group = new Group().add(model);
  group.rotation.y = Math.PI / 2 + (side * Math.PI * 2) / sides;
  return group;
}

function around(label: string, sides: number, make: () => Object3D): Variant[] {
  return Array.from({ length: sides }, (_, side) => ({ label, model: turned(make(), side, sides) }));
}

function objects(wish: string, how: string): Variant[] {
  const material = lowPolyMaterial({ wind: true });
  const table = CATALOGUES[wish];
  const sides = Number(how) || (table ? 1 : SIDES);
  const ids = table ? Object.keys(table) : wish.split(',');
  return ids.flatMap((each) => {
    const [id = '', only] = each.split(':');
    const { variants } = objectType(id);
    const shown = only ? [Number(only)] : table ? [0] : Array.from({ length: variants }, (_, v) => v);
    return shown.flatMap((v) => around(`${id} ${v}`, sides, () => new Mesh(objectGeometry(id, v), material)));
  });
}

/** A creature held in one moment, such as `atk1:0.5`. */
function posed(id: string, moment: string): Object3D {
  const creature = createCreature(id, { phase: 2 });
  const [name = '', amount = '1'] = moment.split(':');
  const value = Number(amount);
  const { state } = creature;
  state.phase = 0;
  if (name === 'walk') Object.assign(state, { walk: 1, phase: value });
  else if (name === 'atk0' || name === 'atk1') Object.assign(state, { atk: value, atkKind: Number(name[3]), alert: 1 });
  else if (name === 'hit' || name === 'dead' || name === 'alert') state[name] = value;
  else if (name !== '') throw new Error(`A creature has no moment "${name}".`);
  creature.update(0);
  creature.object.updateMatrixWorld(true);
  return creature.object;
}

function creatures(wish: string, how: string): Variant[] {
  const habitat = creatureList(wish);
  const ids = habitat.length ? habitat.map(({ id }) => id) : wish.split(',');
  if (!how) return ids.flatMap((id) => around(id, SIDES, () => posed(id, '')));
  const moments = (how === 'poses' ? POSES : how).split(',');
  return ids.flatMap((id) =>
    moments.map((moment) => ({ label: `${id} ${moment}`, model: turned(posed(id, moment), 0, 1) })),
  );
}

export function showDungeonThings(object: string, creature: string, how: string): void {
  const variants = object ? objects(object, how) : creatures(creature, how);
  if (!variants.length) throw new Error(`Nothing stands in "${object || creature}" yet.`);
  showOnStage(variants.slice(0, MOST_SHOWN), 'three', true);
}

export function dungeonShelf(): string {
  const row = (title: string, kind: string, ids: Iterable<string>, about: (id: string) => string = String): string => {
    const links = [...ids].map((id) => `<div><a href="?${kind}=${encodeURIComponent(id)}">${esc(about(id))}</a></div>`);
    return `<section><b>${title}</b>${links.join('')}</section>`;
  };
  const scenery = Object.entries(CATALOGUES).map(([name, table]) => row(name, 'object', [name, ...Object.keys(table)]));
  const known = new Map(creatureList().map((creature) => [creature.id, creature]));
  const habitats = new Set([...known.values()].map(({ habitat }) => habitat));
  const creatures = row('creatures', 'creature', [...habitats, ...known.keys()], (id) => {
    const { name, tier } = known.get(id) ?? {};
    return name ? `${id}: ${name}, ${tier}` : id;
  });
  const lands = row('lands', 'land', [...Object.keys(DUNGEON_MAPS), ...Object.keys(CATALOGUES)]);
  return `<h2>Dungeons</h2>${lands}${scenery.join('')}${creatures}`;
}
