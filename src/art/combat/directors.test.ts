import { PerspectiveCamera, Scene, Vector3 } from 'three';
import { beforeEach, expect, it, vi } from 'vitest';
import { COMBO_BY_ID } from '../../core/tables/skills';
import { turn } from '../../settings/switches';
import { rain, slash, spikes } from './attacks';
import type { ComboRun } from './combo';
import { EffectsEngine } from './engine';
import { death, hit } from './gore';
import { HeroEffects } from './hero';
import { MonsterEffects } from './monster';
import { loadEffectModule } from './settings';
import { ZoneEffects } from './zones';

// Without a page there is no picture of broken ground.
vi.mock('./kit', async (kit) => ({ ...(await kit<typeof import('./kit')>()), shadowTexture: () => null }));

const camera = new PerspectiveCamera();
camera.position.set(0, 40, 0.1);
camera.lookAt(0, 0, 0);

beforeEach(async () => {
  turn('skfx', true);
  await loadEffectModule();
});

function heroes(): HeroEffects {
  const fx = new HeroEffects(new Scene(), camera, { shake: () => {}, follow: () => null });
  fx.update(0.1);
  return fx;
}

function boss(): MonsterEffects {
  const scene = new Scene();
  return new MonsterEffects(scene, camera, new EffectsEngine(scene, camera, {} as HTMLElement));
}

it('gives a crowd that falls at once one whole show and small ones for the others', () => {
  const fx = heroes();
  const particles = [0, 0.2, 0.2, 0.3].map((wait) => {
    fx.update(wait);
    const before = fx.vfx?.stats().particles ?? 0;
    fx.kill(1, 1, 0x9a5a4a, false, 1);
    return (fx.vfx?.stats().particles ?? 0) - before > 20;
  });
  expect(particles).toEqual([true, false, false, true]);
});

it('tells when a blow lands, and leaves it to others on a weak device', () => {
  const fx = heroes();
  const blow = { x: 0, z: 0, tx: 6, tz: 0, high: 1 };
  expect(fx.basic({ ...blow, cls: 'nobody' })).toBe(false);
  expect(fx.basic({ ...blow, cls: 'warrior' })).toBe(true);
  const near = fx.lastT;
  expect(fx.basic({ ...blow, cls: 'mage' })).toBe(true);
  expect(fx.lastT).toBeGreaterThan(near);
  fx.setQuality({ ultra: false }, true);
  expect(fx.basic({ ...blow, cls: 'warrior' })).toBe(false);
});

it('draws every combo, also when one of its heroes is gone', () => {
  for (const id of ['dome', 'bastion', 'maelstrom', 'mark']) {
    const fx = heroes();
    const c = COMBO_BY_ID[id];
    if (!c) throw new Error(id);
    const a = { p: new Vector3(-1, 1, 0), cls: 'mage' };
    const run: ComboRun = { c, ctr: new Vector3(), a, tgt: new Vector3(2, 0, 0), ang: 0 };
    expect(fx.comboStart(run, true)).toBe(true);
    const started = fx.vfx?.stats().particles ?? 0;
    fx.comboPulse(run, c.pulses - 1, [], true);
    expect([started > 0, (fx.vfx?.stats().particles ?? 0) > started]).toEqual([true, true]);
  }
});

it('a boss without pools still strikes with what the engine has, and spikes stand with or without them', () => {
  turn('skfx', false);
  const plain = boss();
  plain.update(0.1);
  rain(plain, 'fire', [{ x: 0, z: 0, t: 0.5 }], 2);
  spikes(plain, 'earth', [{ x: 0, z: 0, t: 0.2 }], 2);
  expect(plain.fx.pData).toEqual([]);
  for (let i = 0; i < 8; i++) plain.update(0.1);
  expect(plain.fx.pData.length).toBeGreaterThan(0);
  expect(plain.scene.children.filter((part) => part.castShadow && part.visible).length).toBe(3);
  const wound = { x: 0, y: 1, z: 0, dx: 1, dz: 0, strength: 1, crit: false };
  expect([
    hit(plain, wound, 'blood', 'fire'),
    slash(plain, 'fire', [0, 1, 0], { angle: 0, size: 2, heavy: true }),
  ]).toEqual([false, false]);
  expect(death(plain, 0, 0, 1, 'fire', 3)).toBe(0.95);
  plain.clear();
  expect(plain.scene.children.some((part) => part.castShadow && part.visible)).toBe(false);
});

it('splashes on the ground run out and come back', () => {
  const one = boss();
  one.update(0.1);
  const room = one.splats;
  const wound = { x: 0, y: 1, z: 0, dx: 1, dz: 0, strength: 1, crit: true };
  for (let i = 0; i < 20; i++) hit(one, wound, 'blood', 'fire');
  expect([one.splats, one.stage?.v.stats().decals]).toEqual([0, room]);
  one.update(1);
  expect(one.splats).toBeGreaterThan(5);
});

it('the ground of a combo goes when its time is over, a mark as soon as its monster is dead', () => {
  const scene = new Scene();
  let alive = true;
  const zones = new ZoneEffects(scene, () => (alive ? { x: 3, z: 0 } : undefined));
  zones.start('relic', 0, 0);
  expect(zones.live).toBe(false);
  zones.start('dome', 0, 0);
  zones.start('mark', 5, 5, { m: 1 });
  zones.update(5);
  expect([scene.children.length, scene.children[1]?.position.x]).toEqual([2, 3]);
  alive = false;
  zones.update(0.1);
  zones.update(0.5);
  expect([scene.children.length, zones.covers(0, 0)]).toEqual([1, true]);
  zones.update(3);
  expect([scene.children.length, zones.live]).toEqual([0, false]);
});
