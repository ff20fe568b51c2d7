/*
 * Checks the pool against a shader compile that the test itself finishes by hand: time lost to
 * waiting is made up for, and a finished relic is taken up again.
 */
import { Scene } from 'three';
import { expect, test } from 'vitest';
import { ComboFxPool } from './relicpool';

function pool() {
  const scene = new Scene();
  let compiled = (): void => {};
  const prepare = () =>
    new Promise<void>((done) => {
      compiled = done;
    });
  const relics = new ComboFxPool(scene, prepare);
  const ready = async (): Promise<void> => {
    // Resolving only queues the pool's callback; the timeout lets it run before the test goes on.
    compiled();
    await new Promise((done) => setTimeout(done));
  };
  return { scene, relics, ready };
}

test('a relic whose shaders took their time falls in step with the healing', async () => {
  const { scene, relics, ready } = pool();
  relics.start(5, 6, 16);
  for (let i = 0; i < 30; i++) relics.update(0.1);
  expect(scene.children).toHaveLength(0);
  expect([relics.covers(5.005, 6), relics.covers(5.02, 6)]).toEqual([true, false]);
  await ready();
  relics.update(0.4);
  const [shown] = scene.children;
  expect(shown?.scale.x).toBeCloseTo(16 / 9);
  // 3.4 seconds in: the first wave has just begun.
  expect(shown?.getObjectByName('relic-healing-wave')?.visible).toBe(true);
  expect(shown?.getObjectByName('relic-impact')?.visible).toBe(false);
  // Another 9.7 seconds bring the clock to 13.1, just past the end.
  for (let i = 0; i < 97; i++) relics.update(0.1);
  expect([relics.live, scene.children.length]).toEqual([false, 0]);
});

test('what is over is used again', async () => {
  const { scene, relics, ready } = pool();
  relics.start(0, 0, 9);
  await ready();
  relics.update(0.1);
  const [first] = scene.children;
  relics.update(13);
  relics.start(20, 0, 9);
  // No call to ready is needed here, since a relic from the idle list starts without waiting.
  relics.update(0.1);
  expect(scene.children).toEqual([first]);
  expect(first?.position.x).toBe(20);
  expect(first?.getObjectByName('relic-sigil')?.visible).toBe(true);
});
