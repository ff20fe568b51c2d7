/*
 * Plays each registered recipe against a real effect system and checks what it left behind. A
 * helper builds the context, records sounds and trails, and counts what is alive at time 0. The
 * test then compares a full and a lite cast for no foe, one and twelve, with `Math.random` pinned
 * so that both casts draw the same luck.
 */
import { Scene, Vector3 } from 'three';
import { afterEach, expect, it, vi } from 'vitest';
import { SKILL_BY_ID } from '../../../core/tables/skills';
import { VFXSystem } from '../../effects/system';
import { SOUND_IDS } from '../../sound/made/catalogue';
import { EFFECT_MODULE } from '../module';
import { SKILL_RECIPES } from './registry';
import type { RecipeContext } from './types';

const U = 1.7;
const capacity = { particles: 2048, decals: 128, slashes: 64, trails: 512, arrows: 64, daggers: 64, crystals: 64 };
const look = EFFECT_MODULE.theme(0xffffff, 0xff0000);

/** Casts a skill at so many foes, and tells what came of it. */
function cast(id: string, foes: number, lite: boolean) {
  const recipe = SKILL_RECIPES[id];
  const k = SKILL_BY_ID[id];
  if (!recipe || !k) throw new Error(id);
  const sounds: [name: string, delay: number][] = [];
  // Stands in for the audio and only notes names and delays; a sound without a delay counts as 0.
  const play = (name: string, { delay = 0 }) => void sounds.push([name, delay]);
  const v = new VFXSystem({ scene: new Scene(), unit: U, audio: { play }, capacity });
  // The spy still calls the real method, so trails are drawn as well as recorded.
  const trails = vi.spyOn(v, 'trail');
  const target = new Vector3(6, 0, 0);
  const ctx: RecipeContext = {
    v,
    P: EFFECT_MODULE,
    U,
    k,
    lite,
    mine: true,
    th: look,
    cls: look,
    fam: 'orb',
    voice: 'Ince',
    src: null,
    from: new Vector3(),
    target,
    face: target,
    dir: new Vector3(1, 0, 0),
    right: new Vector3(0, 0, 1),
    R: Math.max(1, (k.r ?? 2) / U),
    hits: Array.from({ length: foes }, (_, i) => new Vector3(6 - i, 1, i % 3)),
    keep: () => {},
  };
  const lands = recipe(ctx);
  // A trail without a duration counts as 0.3. With no trails at all the minimum is Infinity, which
  // passes the check.
  const shortest = Math.min(...trails.mock.calls.map(([, , options]) => options?.duration ?? 0.3));
  const pools = [v.particles, v.decals, v.slashes, v.trails, ...Object.values(v.projectiles)];
  // One NaN, such as from a division by zero in a recipe, would sit in these arrays and fail here.
  const whole = pools.every(({ ring }) => ring.array.every(Number.isFinite));
  return { lands, sounds, shortest, whole, drawn: pools.reduce((sum, { ring }) => sum + ring.countAlive(0), 0) };
}

afterEach(() => void vi.restoreAllMocks());

it.each(Object.keys(SKILL_RECIPES))('%s plays for nobody, one or a dozen, in full and plainly', (id) => {
  for (const [foes, luck] of [
    [0, 0.5],
    [1, 0.05],
    [12, 0.95],
  ] as const) {
    // A jackpot may draw more, plainly, than a blank in full.
    vi.spyOn(Math, 'random').mockReturnValue(luck);
    const [full, plain] = [cast(id, foes, false), cast(id, foes, true)];
    for (const { lands, sounds, shortest, whole } of [full, plain]) {
      expect(lands).toBeGreaterThan(0);
      expect(lands).toBeLessThanOrEqual(1.2);
      expect(shortest).toBeGreaterThan(0);
      expect(whole).toBe(true);
      expect(sounds.length).toBeGreaterThan(0);
      // Collects the offenders, so a failure prints them. The negated comparison also catches a
      // delay of NaN.
      expect(sounds.filter(([name, delay]) => !SOUND_IDS.some((one) => one === name) || !(delay >= 0))).toEqual([]);
    }
    // Strictly less, so a recipe has to save something when lite, by its own checks or through the
    // helpers it uses.
    expect(plain.drawn).toBeLessThan(full.drawn);
  }
});
