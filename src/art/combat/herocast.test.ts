/*
 * Checks how a director passes casts on: when it loads and drops its pools, when a cast is drawn
 * lite, where the caster faces, and whether a named effect or a recipe plays. Most tests swap in
 * recipes that record their context, so they can look at what was handed over instead of at
 * pixels.
 */
import { PerspectiveCamera, Scene } from 'three';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { SKILL_BY_ID } from '../../core/tables/skills';
import { turn } from '../../settings/switches';
import { type HeroCast, HeroEffects } from './hero';
import type { RecipeContext } from './recipes/types';
import { effectModule, loadEffectModule } from './settings';

const camera = new PerspectiveCamera();
// The small z keeps the line of sight from running parallel to the camera's up axis.
camera.position.set(0, 30, 0.1);
camera.lookAt(0, 0, 0);

const cast = (id: string, more: Partial<HeroCast> = {}): HeroCast => {
  const skill = SKILL_BY_ID[id];
  if (!skill) throw new Error(id);
  return { skill, id: 1, cls: 'mage', female: true, x: 0, z: 0, tx: 3, tz: 0, ...more };
};

/** A director whose recipe for a cheap skill writes down what it is given. */
async function director(follow: number | null = null) {
  // Loading comes first: the update below builds the pools only if the module is there, and fx.P
  // stays null otherwise.
  await loadEffectModule();
  const fx = new HeroEffects(new Scene(), camera, { shake: () => {}, follow: () => follow });
  fx.update(0.1);
  const given: RecipeContext[] = [];
  if (fx.P) {
    // push answers the new length, which is never zero here, so the recipe yields 0.3 as its
    // landing time.
    const ma_fireball = (ctx: RecipeContext) => given.push(ctx) && 0.3;
    fx.P = { ...fx.P, SKILL_RECIPES: { ma_fireball } };
  }
  return { fx, given };
}

beforeEach(() => turn('skfx', true));
// The switches are shared by all tests, so each one has to leave them on for the next.
afterEach(() => {
  turn('skfx', true);
  turn('sksfx', true);
  turn('skfxNew', true);
});

it('loads nothing for who neither sees nor hears skills, and starts once he does', async () => {
  turn('skfx', false);
  turn('sksfx', false);
  expect(await loadEffectModule()).toBe(false);
  expect(effectModule()).toBeNull();
  turn('sksfx', true);
  expect(await loadEffectModule()).toBe(true);
});

it('draws frequent skills of others plainly when they come in series', async () => {
  const { fx, given } = await director();
  // The third cast comes 1.7 s after the first and is full again, though only 0.7 s after the
  // second: a lite cast does not restart the window.
  for (const wait of [0, 1, 0.7]) {
    fx.update(wait);
    expect(fx.skill(cast('ma_fireball'))).toBe(true);
  }
  expect(given.map(({ lite }) => lite)).toEqual([false, true, false]);
  // The followed id matches the caster's, so these casts are the player's own and stay full.
  const own = await director(1);
  for (let i = 0; i < 2; i++) own.fx.skill(cast('ma_fireball'));
  expect(own.given.map(({ lite, mine }) => [lite, mine])).toEqual([
    [false, true],
    [false, true],
  ]);
});

it('faces the first who is struck, and somewhere when he stands on his target', async () => {
  const { fx, given } = await director();
  fx.skill(cast('ma_fireball', { hits: [{ x: 0, y: 2, z: 4 }] }));
  fx.skill(cast('ma_fireball', { tx: 0 }));
  const [struck, alone] = given;
  // The struck creature at z = 4 decides the direction, not the aim at x = 3. Its height of 2
  // becomes 0.7 × 2 = 1.4.
  expect(struck?.dir.toArray()).toEqual([0, 0, 1]);
  expect(struck?.hits[0]?.y).toBeCloseTo(1.4);
  // The direction is random here, so only its length can be checked.
  expect(alone?.dir.length()).toBeCloseTo(1);
});

it('takes its pools away when both switches go off, and leaves the drawing to others', async () => {
  const { fx } = await director();
  expect(fx.skill(cast('ma_fireball'))).toBe(true);
  expect(fx.live).toBe(true);
  turn('skfx', false);
  // With sound still switched on the pools stay; only the answer changes, so that others draw.
  expect([fx.skill(cast('ma_fireball')), fx.live]).toEqual([false, false]);
  turn('sksfx', false);
  fx.update(0.1);
  expect([fx.vfx, fx.scene.children.length]).toEqual([null, 0]);
});

it('shows five skills by a named effect, and by their recipe to players who prefer the look of old', async () => {
  const { fx } = await director();
  const skills = ['ma_meteor', 'wa_whirl', 'charge', 'rockwave', 'dome'];
  const played: string[] = [];
  const { P, vfx } = fx;
  if (!P || !vfx) throw new Error('no effects');
  const note = (ctx: RecipeContext) => played.push(ctx.k.id) && 0.3;
  fx.P = { ...P, SKILL_RECIPES: Object.fromEntries(skills.map((id) => [id, note])) };
  for (const id of skills) fx.skill(cast(id));
  // Named effects bypass the recipes, so nothing has been noted yet.
  expect(played).toEqual([]);
  turn('skfxNew', false);
  for (const id of skills) fx.skill(cast(id));
  expect(played).toEqual(skills);
});
