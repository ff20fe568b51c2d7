/*
 * Runs the gates in a bare scene without a renderer and checks that a gate opens and shuts with
 * the dungeon state, that a tap on the stone or on a gate picks the right dungeon, and that
 * disposal empties the scene.
 */
import { MeshLambertMaterial, Raycaster, Scene, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { newCity } from '../../core/state/newcity';
import { dungeonState } from '../../game/dungeon/talismans';
import { DungeonGates } from './dungeongates';

it('the gate of the busy dungeon opens, and the stone leads to it', () => {
  const city = newCity(7);
  city.zin = undefined;
  const scene = new Scene();
  const gates = new DungeonGates(new MeshLambertMaterial(), true);
  gates.build(scene, city);
  const pass = (): number[] => {
    // Each update closes a tenth of the gap (2 * 0.05), so after 100 of them about 0.9 ** 100 =
    // 0.00003 of it is left and rounding gives a plain 0 or 1.
    for (let i = 0; i < 100; i++) gates.update(city, i / 20, 0.05);
    return gates.gates.map(({ open }) => Math.round(open));
  };
  // What a tap from above hits.
  const tap = (x: number, z: number): unknown => {
    scene.updateMatrixWorld();
    const ray = new Raycaster(new Vector3(x, 90, z), new Vector3(0, -1, 0));
    let hit = ray.intersectObjects(gates.group.children.filter(({ userData }) => userData.pick))[0]?.object ?? null;
    while (hit && !hit.userData.pick) hit = hit.parent;
    return hit?.userData.pick;
  };
  expect(pass()).toEqual([0, 0, 0, 0, 0, 0]);
  const state = dungeonState(city);
  state.gate = { d: 3, end: 9, prize: 0, heroes: [] };
  expect(pass()).toEqual([0, 0, 0, 1, 0, 0]);
  state.gate = undefined;
  expect(pass()).toEqual([0, 0, 0, 0, 0, 0]);
  // The gate is shut again, yet the stone goes on leading to dungeon 3.
  expect(tap(...gates.stone)).toEqual({ kind: 'tz', id: 3 });
  for (const { d, x, z } of gates.gates) expect(tap(x, z)).toEqual({ kind: 'tz', id: d });
  gates.dispose();
  expect(scene.children).toEqual([]);
});
