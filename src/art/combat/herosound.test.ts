/*
 * Checks when the wind-up of a skill makes a sound, on a fake audio context with fake voice banks.
 * One test goes through the states in order, and its counts add up: two sounds start while sound
 * is allowed, and the count must stay there once the page is hidden or the context interrupted.
 */
import { PerspectiveCamera, Scene, Vector3 } from 'three';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { SKILL_BY_ID } from '../../core/tables/skills';
import { turn } from '../../settings/switches';
import { FakeContext } from '../sound/made/fakeaudio';
import { HeroEffects } from './hero';
import { loadEffectModule } from './settings';

/**
 * Hoisted because mock factories run before the module's own constants exist; a holder, so that
 * each test can put in a fresh context.
 */
const context = vi.hoisted(() => ({ now: null as unknown }));
/**
 * Its length tells it from the robot's take, which lasts 0.9.
 */
const shout = { duration: 0.7 };

vi.mock('../sound/output', () => ({ getSoundContext: () => context.now }));
vi.mock('../sound/samples', () => ({
  LOCAL_SOUNDS: '/ses/',
  recordedSounds: () => Promise.resolve([]),
  loadVoiceBanks: () =>
    Promise.resolve(
      new Map([
        ['robot.sarj', [{ duration: 0.9 }]],
        ['insan.sarj', [shout]],
      ]),
    ),
}));

const camera = new PerspectiveCamera();
camera.position.set(0, 40, 0.1);
camera.lookAt(0, 0, 0);
const target = new Vector3();

beforeEach(async () => {
  vi.stubGlobal('document', { hidden: false });
  // No second thread, and no time to make sounds ahead.
  vi.useFakeTimers();
  context.now = new FakeContext();
  turn('skfx', true);
  turn('sksfx', true);
  await loadEffectModule();
});
afterEach(() => {
  turn('skfx', true);
  turn('sksfx', true);
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it('a wind-up is heard in a recorded voice, seen or not, and not by a hidden page or while the sound is taken away', async () => {
  const skill = SKILL_BY_ID.ma_meteor;
  if (!skill) throw new Error('There is no such skill.');
  const fx = new HeroEffects(new Scene(), camera, { shake: () => {}, follow: () => 1 });
  const wind = () => fx.wind({ skill, id: 1, cls: 'mage', female: false, x: 0, z: 0, tx: 3, tz: 0 }, 1);
  const { started } = context.now as FakeContext;
  const passed = (): void => {
    (context.now as FakeContext).currentTime += 1;
    fx.update(0.1, target);
  };
  passed();
  // Voice banks arrive through a promise; without this turn the first shout would not be the
  // recorded one.
  await Promise.resolve();
  expect(wind()).toBe(true);
  expect(started.map(({ buffer }) => buffer)).toEqual([shout]);

  turn('skfx', false);
  passed();
  // Nothing is drawn, yet a second sound has started.
  expect(wind()).toBe(false);
  expect(started.length).toBe(2);

  vi.stubGlobal('document', { hidden: true });
  passed();
  wind();
  expect(started.length).toBe(2);

  // A call has taken the sound: what its stopped clock kept would be heard all at once after it.
  vi.stubGlobal('document', { hidden: false });
  // An update has to follow, since muting is decided there.
  (context.now as FakeContext).state = 'interrupted';
  passed();
  wind();
  expect(started.length).toBe(2);
});
