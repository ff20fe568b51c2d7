/*
 * Runs bosses' acts and the fall of a broken-off piece on a faked clock, which moves only in
 * `pass`, just before its single `step`. All acts share one curve and last a second but land at
 * different moments, so a blow's time tells which act was chosen.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type Act, ActPlayer, type ActTable, type Falling, fallStep } from './acts';

beforeEach(() => {
  // Must come before a player is made, as its field `last` reads the clock at once.
  vi.useFakeTimers({ toFake: ['performance'] });
});
afterEach(() => {
  vi.useRealTimers();
});

/** Each act lands at a moment of its own, by which it is known. */
const HITS: Readonly<Record<Act, number>> = { attack: 0.1, combo: 0.2, skill: 0.3, die: 1 };
const ACTS = Object.fromEntries(
  Object.entries(HITS).map(([act, hit]) => [act, { dur: 1, hit, pose: { lift: [[0, 0], [0.5, 2], [1, 0]] } }]), // biome-ignore format: one curve
) as unknown as ActTable<'lift'>;

const player = (light: 'attack' | 'combo') => new ActPlayer(ACTS, { lift: 1 }, light);

function pass(acts: ActPlayer<'lift'>, seconds: number) {
  vi.advanceTimersByTime(1000 * seconds);
  return acts.step();
}

// With a light combo and heavy = true, strike 0 compares `true === false` and gives attack; strike
// 1 is odd, so skill.
test.each([
  ['attack', undefined, ['attack', 'combo', 'attack', 'skill', 'attack']],
  ['attack', true, ['combo', 'skill', 'combo', 'skill']],
  ['attack', false, ['attack', 'attack']],
  ['combo', undefined, ['attack', 'combo', 'attack', 'skill', 'attack']],
  ['combo', true, ['attack', 'skill', 'attack', 'skill']],
  ['combo', false, ['combo', 'combo']],
] as const)('a boss with a light %s, told heavy = %s, strikes in turn', (light, heavy, turns) => {
  const acts = player(light);
  for (const act of turns) {
    expect(acts.strike(heavy)).toBe(act === 'skill');
    expect(acts.blow?.at).toBeCloseTo(HITS[act]);
    expect(acts.blow?.heavy).toBe(act !== light);
    expect(acts.strike(heavy)).toBe(false);
    // Only a `step` at or past the act's end frees the player; time alone would leave it busy.
    pass(acts, 1.1);
    expect(acts.busy).toBe(false);
  }
});

test('an act plays over the rest pose, and death is the last', () => {
  const acts = player('attack');
  acts.strike();
  // Rest 1 plus the curve's 2 at half time.
  expect(pass(acts, 0.5)?.pose.lift).toBeCloseTo(3);
  acts.play('die');
  expect(pass(acts, 0.25)?.life).toBeCloseTo(0.5);
  expect([acts.busy, acts.blow, acts.strike(), acts.play('skill')]).toEqual([false, null, false, false]);
  acts.hurt();
  expect(pass(acts, 0.15)?.flash).toBeCloseTo(0.5);
  expect(pass(acts, 5)?.at).toBe(1);
  expect(acts.dead).toBe(true);
});

test('what breaks off bounces until it lies still', () => {
  const skull: Falling = { x: 0, y: 3, z: 0, vy: 0 };
  let bounced = 0;
  for (let i = 0; i < 200; i++) {
    fallStep(skull, 18, 0.28, 0.02);
    // On landing y is exactly the floor, so only a later step that still rises lifts `bounced`
    // above 0.28.
    if (skull.vy > 0) bounced = Math.max(bounced, skull.y);
  }
  expect(bounced).toBeGreaterThan(0.28);
  expect(skull.y).toBeCloseTo(0.28);
  expect(skull.vy).toBe(0);
});
