/*
 * Drives rigs by hand, without a renderer, and reads their public state and world matrices to
 * check the muzzle, reload gap, wheels, bridge and return to rest. Time passes only through
 * `wait`, in steps of 0.05 seconds. Geometries are kept by key, so rigs built later reuse them.
 */
import { type BufferGeometry, MeshBasicMaterial, Vector3 } from 'three';
import { describe, expect, test } from 'vitest';
import { EngRig } from './rig';

const shapes = new Map<string, BufferGeometry>();
const material = new MeshBasicMaterial();
const rig = (kind: string): EngRig =>
  new EngRig(
    kind,
    material,
    (key, build) => {
      const known = shapes.get(key) ?? build();
      shapes.set(key, known);
      return known;
    },
    5,
  );
const wait = (one: EngRig, seconds: number, speed = 0, bridge = 0): void => {
  // The slack absorbs rounding: ten additions of 0.05 fall just short of 0.5 and would otherwise
  // cost an eleventh step.
  for (let t = 0; t < seconds - 1e-9; t += 0.05) one.step(0.05, speed, bridge);
};

test('a shot leaves from where the engine stands and looks', () => {
  const one = rig('cat');
  expect(one.muzzle(new Vector3()).toArray()).toEqual([0.3, 2.9, 0]);
  one.root.position.set(10, 1, 0);
  // A quarter turn takes local +x to world -z, so the forward 0.3 shows up as z = -0.3.
  one.root.rotation.y = Math.PI / 2;
  const { x, y, z } = one.muzzle(new Vector3());
  expect([x, y, z].map((v) => Math.round(v * 100) / 100)).toEqual([10, 3.9, -0.3]);
});

test.each([
  [0.5, 0.9],
  [3, 3],
  [20, 5],
])('shots %d seconds apart let it reload in %d', (pause, gap) => {
  const one = rig('bal');
  one.fire();
  // No shot came before, so the gap is still `cd`; the next one is clamped between 0.9 and 5.
  expect(one.gap).toBe(5);
  wait(one, pause);
  one.fire();
  expect(one.gap).toBeCloseTo(gap);
});

describe('what moves', () => {
  test('wheels roll as far as the ground goes', () => {
    const one = rig('cat');
    wait(one, 2 * Math.PI * one.wr, 1);
    expect(one.roll).toBeCloseTo(2 * Math.PI, 0);
  });

  test('the bridge comes down within two seconds and rises faster', () => {
    const one = rig('tower');
    wait(one, 1.5, 0, 1);
    expect(one.br).toBeGreaterThan(0.95);
    wait(one, 0.8);
    expect(one.br).toBeLessThan(0.05);
  });

  test.each(['cat', 'ram', 'bal', 'tower'])('%s is at rest again after its cycle', (kind) => {
    const pose = (one: EngRig): string => {
      one.root.updateMatrixWorld(true);
      return one.meshes
        .filter((mesh) => mesh.visible)
        .map((mesh) => mesh.matrixWorld.elements.map((v) => v.toFixed(3)).join())
        .join('|');
    };
    const one = rig(kind);
    const before = pose(one);
    one.fire();
    wait(one, 0.2);
    // A tower has no firing motion, so its pose need not change.
    if (kind !== 'tower') expect(pose(one)).not.toBe(before);
    wait(one, 6);
    // Tiny negative remainders print as -0.000, which would fail a comparison of strings.
    expect(pose(one).replaceAll('-0.000', '0.000')).toBe(before.replaceAll('-0.000', '0.000'));
  });
});
