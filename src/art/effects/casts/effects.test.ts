/*
 * Casts the effect system's skills without drawing a frame and checks what a cast promises. The
 * skill names are read from the system itself, so a new skill joins the general tests unasked.
 * Those tests compare a cast out of the camera's sight with one that has no camera, then let a
 * cast run out and look into its sounds, pools and tasks. A table pins the times of the hits and
 * the total length for chosen options. `Math.random` stays fixed throughout, as those numbers
 * depend on it.
 */
import { Group, PerspectiveCamera, Scene, Vector3 } from 'three';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { SOUND_IDS } from '../../sound/made/catalogue';
import { VFXSystem } from '../system';
import type { EffectOptions } from '../types';

const cues = new Set<string>(SOUND_IDS);
/**
 * A camera left at the origin looks along negative z, so places near z = 900 lie behind it and far
 * past its range of 100.
 */
const FAR = 900;
const at = (x: number, z = 0) => new Vector3(x, 0, FAR + z);
const allies = [{ position: at(1, 1) }, { position: at(90) }];
/** All that any of them needs; they differ in what they read. */
const wish = (): EffectOptions => ({
  from: at(0),
  target: at(6),
  to: at(30),
  position: at(3),
  path: [at(0), at(30)],
  voice: 'Kalin',
  allies,
  targets: [at(6), at(8, 2), at(8, 2), at(9, -3)],
});

/**
 * Gives a fresh scene and fresh pools at every call, so no test sees the particles of another.
 */
const system = (options: Partial<ConstructorParameters<typeof VFXSystem>[0]> = {}) =>
  new VFXSystem({ scene: new Scene(), ...options });
/**
 * `describe.each` needs the names while tests are being collected, before any hook runs. This
 * system is never cast from, so one particle is enough.
 */
const names = Object.keys(system({ capacity: { particles: 1 } }).skills);

beforeEach(() => {
  vi.spyOn(Math, 'random').mockReturnValue(0.4);
});
afterEach(() => {
  vi.restoreAllMocks();
});

/**
 * Goes in steps of 0.05 s, as frames would, and may overshoot `seconds` by part of a step.
 */
function run(vfx: VFXSystem, seconds: number): void {
  for (let t = 0; t < seconds; t += 0.05) vfx.update(0.05);
}

describe.each(names)('%s', (name) => {
  it('strikes the same whether or not anybody looks, and shows nothing to nobody', () => {
    const camera = new PerspectiveCamera(50, 1, 0.1, 100);
    const hidden = system({ camera });
    const told = wish();
    // Both casts get the same object, so this snapshot also shows whether either of them wrote to
    // its options.
    const before = JSON.stringify(told);
    const seen = system().cast(name, told);
    expect(JSON.stringify(hidden.cast(name, told))).toBe(JSON.stringify(seen));
    run(hidden, 1);
    // A shell from far away flies all the same, with its trails.
    const { particles, decals, slashes, domes } = hidden.stats();
    expect(particles + decals + slashes + domes).toBe(0);
    expect(JSON.stringify(told)).toBe(before);
    expect(seen.hits.every(({ time }) => time >= 0 && time <= seen.duration)).toBe(true);
  });

  it('writes sound numbers, plays sounds that exist, and leaves its caster where it says', () => {
    const played: string[] = [];
    const vfx = system({ audio: { play: (cue) => played.push(cue) } });
    const caster = new Group();
    caster.position.copy(at(0));
    const { endPosition, duration } = vfx.cast(name, { ...wish(), caster, shake: true });
    // The extra second lets late tasks finish, since none may be left below.
    run(vfx, duration + 1);
    expect(played.filter((cue) => !cues.has(cue))).toEqual([]);
    const pools = [vfx.particles, vfx.decals, vfx.slashes, vfx.trails, vfx.domes, ...Object.values(vfx.projectiles)];
    expect(pools.every(({ ring }) => ring.array.every(Number.isFinite))).toBe(true);
    // Without this, a skill that drew nothing would pass the check for finite numbers.
    expect(pools.some(({ ring }) => ring.used > 0)).toBe(true);
    expect(vfx.stats().tasks).toBe(0);
    expect(caster.visible).toBe(true);
    // A skill that names no end position must leave the caster where it began.
    expect(caster.position.distanceTo(endPosition ?? at(0))).toBeLessThan(1e-6);
  });
});

describe('when blows land', () => {
  // Options override those of `wish`. With `burn: 2.3`, `atesTopu` strikes at 1.4, then ticks
  // twice, 1.15 s apart, and ends 0.4 s after the last tick, at 4.1.
  const cases: readonly [name: string, options: EffectOptions, times: readonly number[], duration: number][] = [
    ['binKesik', { count: 1, span: 0.9 }, [0.2296, 1.23], 1.78],
    ['dikenTuzagi', { hold: 1.5 }, [1.3, 1.3], 3.1],
    ['meteor', {}, [1.3, 2.3, 3.3, 4.3], 4.7],
    ['zincirSimsek', { targets: [] }, [0.34], 0.84],
    ['celikGirdap', {}, [0.24, 0.54, 0.84, 1.14, 1.44], 1.93],
    ['celikGirdap', { ticks: 1 }, [0.24], 0.73],
    ['sifaBagi', { target: at(0) }, [0.37, 0.67, 0.97], 1.47],
    ['sifaBagi', {}, [0.56, 0.86, 1.16], 1.66],
    ['yasamCemberi', { life: 4, ticks: 4 }, [1.42, 2.42, 3.42, 4.42], 5.12],
    ['korumaKubbesi', { hold: 4 }, [0.42], 4.82],
    ['volkanPatlamasi', { bombs: [at(21), at(63)] }, [2.17, 3.382], 6.45],
    ['atesTopu', { burn: 2.3 }, [1.4, 2.55, 3.7], 4.1],
    ['lavPuskurmesi', { duration: 0.2 }, [1], 2],
    ['akinti', { path: [at(0)] }, [], 0],
    ['gayzer', { duration: 1.6 }, [1.1, 1.6, 2.1, 2.6], 3.7],
    ['dalga', {}, [0.981, 1.227, 1.681], 2.881],
    ['buzSarkiti', { count: -1 }, [1.2, 1.2], 2.68],
    ['cig', { to: at(0) }, [1.5, 1.501], 3.101],
    ['karFirtinasi', { duration: 2.5 }, [1, 2], 3.3],
    ['ayazGullesi', { linger: 0.4 }, [1.9, 2.3], 2.9],
  ];
  it.each(cases)('%s %o', (name, options, times, duration) => {
    const result = system().cast(name, { ...wish(), ...options });
    // The loop below walks the expected times and would miss surplus hits.
    expect(result.hits).toHaveLength(times.length);
    times.forEach((time, i) => {
      expect(result.hits[i]?.time).toBeCloseTo(time, 3);
    });
    expect(result.duration).toBeCloseTo(duration, 3);
  });
});

it('never shakes the camera of those who refuse', () => {
  for (const name of names) {
    const vfx = system();
    const shake = vi.spyOn(vfx, 'shake');
    run(vfx, vfx.cast(name, { ...wish(), shake: false, rumble: true }).duration);
    expect(shake, name).not.toHaveBeenCalled();
  }
});

it('keeps poison on somebody who walks away', () => {
  const vfx = system();
  const prey = new Group();
  prey.position.copy(at(6));
  vfx.cast('zehirOku', { ...wish(), targetObject: prey });
  run(vfx, 1);
  prey.position.x = 50;
  const { ring } = vfx.particles;
  // Index of the next free slot, where the first particle born after the move will be written.
  const first = ring.used * ring.stride;
  run(vfx, 0.5);
  expect(ring.used * ring.stride).toBeGreaterThan(first);
  // Near the new x of 50; poison left behind would be near 6.
  expect(ring.array[first]).toBeGreaterThan(48);
});
