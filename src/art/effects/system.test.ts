/*
 * Drives the ring and whole effect systems on bare scenes and checks what can be read without a
 * renderer: buffer contents, update ranges, pool visibility, recorded callbacks and the camera
 * position. Effect time moves only through `update`, so delays can be worked out by hand. The
 * `system` helper builds a fresh system with three small pools and takes overrides.
 */
import { BoxGeometry, Group, Mesh, MeshBasicMaterial, PerspectiveCamera, Scene, Vector3 } from 'three';
import { describe, expect, it } from 'vitest';
import { InstanceRing, instancedGeometry } from './ring';
import { type SystemOptions, VFXSystem } from './system';
import type { SoundSink } from './types';
import { theme } from './vocab';

/**
 * Pools not named here keep their default size, as the constructor lays these over its own table.
 */
const capacity = { particles: 64, trails: 16, arrows: 16 };
const system = (options: Partial<SystemOptions> = {}) => new VFXSystem({ scene: new Scene(), capacity, ...options });
/**
 * Shared by several tests as the origin, so none may write to it.
 */
const spot = new Vector3();

describe('the ring', () => {
  it('keeps the newest records and sends each written piece', () => {
    const ring = new InstanceRing(2, 4);
    const geometry = instancedGeometry(new BoxGeometry(), ring, [['aPos', 2, 0]]);
    // Records 1 to 4 fill slots 0 to 3, then 5 and 6 wrap round onto slots 0 and 1.
    for (let i = 1; i <= 6; i++) ring.array[ring.alloc(i)] = i;
    expect([0, 2, 4, 6].map((at) => ring.array[at])).toEqual([5, 6, 3, 4]);
    ring.flush(geometry);
    expect(geometry.instanceCount).toBe(4);
    // Slots 0 to 3 grow one piece of 4 × 2 floats; the wrap breaks the run, so slots 0 and 1 form
    // a second of 2 × 2.
    expect(ring.buffer.updateRanges).toEqual([
      { start: 0, count: 8 },
      { start: 0, count: 4 },
    ]);
    // The ends are now 5, 6, 3 and 4. A record is over at its end exactly, so at 3 three are left.
    expect([3, 4, 6].map((now) => ring.countAlive(now))).toEqual([3, 2, 0]);
    const { version } = ring.buffer;
    ring.flush(geometry);
    expect(ring.buffer.version).toBe(version);
  });

  it('collects nothing while nobody draws it', () => {
    const ring = new InstanceRing(2, 8);
    const geometry = instancedGeometry(new BoxGeometry(), ring, [['aPos', 2, 0]]);
    // No renderer clears the ranges here, so each flush adds one until the ninth folds them into a
    // single range.
    for (let frame = 0; frame < 500; frame++) {
      ring.alloc(frame);
      ring.flush(geometry);
    }
    expect(ring.buffer.updateRanges.length).toBeLessThan(10);
  });
});

describe('pools', () => {
  it('are drawn only while something in them lives', () => {
    const vfx = system({ unit: 2 });
    const pool = vfx.root.getObjectByName('vfx.arrows');
    // Unit 2 makes speed 5 cover 10 a second: one second of flight after the delay of 0.5. `stick`
    // isn't in the answer but keeps the arrow alive at 1.6.
    expect(vfx.shoot('arrow', spot, new Vector3(10, 0, 0), { speed: 5, delay: 0.5, stick: 1 })).toBe(1.5);
    vfx.update(1.6);
    expect([pool?.visible, vfx.stats().projectiles]).toEqual([true, 1]);
    vfx.update(1);
    expect([pool?.visible, vfx.stats().projectiles]).toEqual([false, 0]);
  });

  it('scale with the unit, and read a preset once', () => {
    const vfx = system({ unit: 3 });
    const preset = { color: 0xff0000, size: 1, grow: 2, rotate: false, gravity: 1 };
    vfx.burst(preset, spot, 1);
    const { array } = vfx.particles.ring;
    // Unit 3 triples the lengths: gravity 1 is stored as 3, size 1 as 3 and grow 2 as 6.
    expect([...array.slice(7, 10)]).toEqual([0.5, 0, 3]);
    expect([...array.slice(10, 21)]).toEqual([1, 0, 0, 1, 1, 0, 0, 0, 3, 6, 0]);
  });

  it('bring particles in at the moment asked for', () => {
    const vfx = system();
    vfx.converge({}, new Vector3(1, 2, 3), 1, { radius: 5, time: 0.5 });
    const [x = 0, y = 0, z = 0, vx = 0, vy = 0, vz = 0] = vfx.particles.ring.array;
    // The start is random, but the velocity is its offset divided by -0.5, so the offset cancels
    // after 0.5 seconds.
    expect(x + 0.5 * vx).toBeCloseTo(1, 5);
    expect(y + 0.5 * vy).toBeCloseTo(2, 5);
    expect(z + 0.5 * vz).toBeCloseTo(3, 5);
  });
});

describe('the clock', () => {
  it('runs what is due, and leaves what that adds for the next frame', () => {
    const vfx = system();
    const log: string[] = [];
    vfx.after(0, () => {
      log.push('first');
      vfx.after(0, () => log.push('second'));
    });
    vfx.tween(
      0,
      (p) => log.push(`tween ${p}`),
      0,
      () => log.push('done'),
    );
    vfx.update(0.1);
    // Sorted because the order among tasks due in the same frame isn't part of the promise.
    expect(log.sort()).toEqual(['done', 'first', 'tween 1']);
    vfx.update(0.1);
    expect(log).toContain('second');
    expect(vfx.stats().tasks).toBe(0);
  });

  it('calls an attached emitter once a frame at most, and only in view', () => {
    const camera = new PerspectiveCamera(50, 1, 0.1, 50);
    camera.position.set(0, 0, 10);
    const vfx = system({ camera });
    const node = new Group();
    const seen: number[] = [];
    vfx.attach(node, (_, index) => seen.push(index), 1, 0.05);
    vfx.update(0.2);
    node.position.x = 500;
    vfx.update(0.2);
    node.position.x = 0;
    vfx.update(0.2);
    // Four intervals fit into a frame of 0.2, yet one call comes. The frame out of view still uses
    // up index 1.
    expect(seen).toEqual([0, 2]);
  });

  it('slows sounds down with everything else', () => {
    const played: unknown[] = [];
    const audio: SoundSink = { play: (name, { rate, delay }) => played.push([name, rate, delay]) };
    const vfx = system({ audio });
    vfx.sound('now', spot, 0.3);
    vfx.timeScale = 0.25;
    vfx.sound('slow', spot, 0.3);
    vfx.update(1);
    expect(played).toEqual([['now', undefined, 0.3]]);
    // At a quarter of the speed one second moves the clock by 0.25, short of the delay of 0.3; the
    // next update brings it to 0.325.
    vfx.update(0.3);
    expect(played[1]).toEqual(['slow', 0.5, undefined]);
  });
});

it('counts elements by the quality, and never drops the last one', () => {
  const vfx = system({ quality: 0.45 });
  // 10 × 0.45 is 4.5 and rounds up to 5; 1 × 0.45 would round to 0 and is raised to 1.
  expect([-3, 0, 1, 10].map((count) => vfx.n(count))).toEqual([0, 0, 1, 5]);
});

it('keeps a stronger shake, and puts the camera back unless somebody else moved it', () => {
  const camera = new PerspectiveCamera();
  const vfx = system({ camera });
  vfx.shake(1, 0.5);
  // Were this weaker shake taken, it would run for 9 seconds and the camera wouldn't be back at
  // 0.6.
  vfx.shake(0.1, 9);
  vfx.update(0.1);
  vfx.applyShake();
  expect(camera.position.length()).toBeGreaterThan(0);
  vfx.update(0.5);
  vfx.applyShake();
  expect(camera.position.length()).toBeCloseTo(0, 9);
});

it('refuses unknown effects and forgets how loud the last cast was', () => {
  const gains: unknown[] = [];
  const vfx = system({ audio: { play: (_, { gain }) => gains.push(gain) } });
  // `constructor` is inherited by plain objects, so it shows that only the table's own names
  // count.
  for (const name of ['nothing', 'constructor']) expect(() => vfx.cast(name)).toThrow(`Bilinmeyen yetenek: ${name}`);
  vfx.cast('yaratikOlum', { position: spot, volume: 0.5 });
  vfx.sound('after');
  // The last gain is 1 because the cast's volume of 0.5 ends with the cast.
  expect(gains).toEqual([0.5, 0.3, 1]);
});

it('answers the same for what nobody sees', () => {
  const camera = new PerspectiveCamera();
  // The camera looks along -z from the origin, so this way lies behind it.
  const way = { from: new Vector3(0, 0, 900), target: new Vector3(5, 0, 900), duration: 1 };
  const hidden = system({ camera });
  for (const [name, skill] of Object.entries(hidden.skills)) {
    if (skill.role !== 'genel' || name === 'yaratikOlum') continue;
    const seen = system().cast(name, way);
    expect(hidden.cast(name, way).hits.map(({ time }) => time)).toEqual(seen.hits.map(({ time }) => time));
  }
  expect(hidden.stats()).toMatchObject({ particles: 0, slashes: 0, projectiles: 0 });
});

it('leaves nothing on the scene', () => {
  const scene = new Scene();
  const figure = new Mesh(new BoxGeometry(), new MeshBasicMaterial());
  const vfx = system({ scene });
  vfx.ghost(figure, { delay: 1 });
  vfx.update(30);
  // Only the root group is left once the ghost has run out.
  expect(scene.children).toHaveLength(1);
  vfx.ghost(figure, { duration: 5 });
  vfx.burst(theme(1, 2).glow, spot, 3);
  vfx.update(0.1);
  expect(scene.children).toHaveLength(2);
  vfx.dispose();
  expect(scene.children).toHaveLength(0);
});
