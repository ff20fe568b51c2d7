import { type Material, MeshBasicMaterial, type SkinnedMesh } from 'three';
import { expect, test } from 'vitest';
import { GUARDIAN_LOOK, keepModel } from '../models/bosses/keepmodels';
import { colossusFigure, keepFigure } from './giants';
import type { RigBossFigure } from './rigboss';

const material: Material = new MeshBasicMaterial();
const FRAME = 1 / 30;
const live = (figure: RigBossFigure, seconds: number): void => {
  for (let t = 0; t < seconds; t += FRAME) figure.advance(FRAME);
};

test.each(Object.keys(GUARDIAN_LOOK))(
  'the guardian %s has every bone that moves, strikes once a blow, and falls for good',
  (key) => {
    const figure = keepFigure(key, material) as RigBossFigure;
    const { skeleton } = figure.mesh as SkinnedMesh;
    const names = new Set(skeleton.bones.map(({ name }) => name));
    const { atk } = figure.m;
    const clips = [atk?.light, atk?.heavy, atk?.die, atk?.roar];
    const wanted = [
      ...clips.flatMap((clip) => Object.keys(clip?.bones ?? {})),
      ...(GUARDIAN_LOOK[key]?.idle ?? []).map(([bone]) => bone),
    ];
    expect(wanted.filter((bone) => !names.has(bone))).toEqual([]);

    const heard: string[] = [];
    figure.onRoar = () => heard.push('roar');
    figure.onImpact = ({ heavy, at }, x, z) =>
      heard.push(`${heavy ? 'heavy' : 'light'} at ${x},${z} ${at.y > 0 ? 'up' : 'down'}`);
    live(figure, 3);
    figure.aim(4, 5);
    expect(figure.strike()).toBe(false);
    expect(figure.busy && figure.strike()).toBe(false);
    expect(figure.blow?.at).toBeGreaterThan(0.2);
    live(figure, 3);
    expect(heard).toEqual(['roar', 'light at 4,5 up']);
    expect(figure.strike(true)).toBe(true);
    figure.play('die');
    live(figure, 4);
    expect([figure.strike(), figure.roar(), figure.clip.still]).toEqual([false, -1, 1]);
    expect(heard).toHaveLength(2);
  },
);

test('gates, stones and the Colossus stand on the ground, and a keep knows nothing else', () => {
  for (const key of ['gate0', 'gate1', 'stone0', 'stone1']) {
    const model = keepModel(key);
    expect(model?.boundingBox?.min.y).toBeCloseTo(0, 1);
    expect(keepModel(key)).toBe(model);
  }
  expect(['gate2', 'tower', 'constructor'].map((key) => keepFigure(key, material))).toEqual([null, null, null]);
  expect([1, 5].map((mark) => Number(colossusFigure(mark, material, true).userData.barY))).toEqual([
    expect.closeTo(6.9, 0),
    expect.closeTo(8.5, 0),
  ]);
});
