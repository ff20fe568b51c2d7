/*
 * Boss and creature figures are driven here through a made-up model file and a clock that moves
 * only by hand. Each test builds a figure, lets the file arrive, then steps time and ticks
 * together and looks at joints, heights and answers. One loader that fails shows what is left
 * without a model.
 */
import {
  AnimationClip,
  Box3,
  BoxGeometry,
  Group,
  Mesh,
  MeshStandardMaterial,
  NumberKeyframeTrack,
  type Object3D,
} from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CreatureModel } from './creature';
import type { ModelLoader } from './glb';
import { GlbBoss } from './glbboss';
import { MobBoss } from './mobboss';

beforeEach(() => {
  // Only `performance` is faked; timers and promises run as usual, and each test starts at time 0.
  vi.useFakeTimers({ toFake: ['performance'], now: 0 });
});
afterEach(() => {
  vi.useRealTimers();
});

const CLIPS = ['Idle', 'Hit1', 'Hit2', 'Skill', 'Dead'];

/** A body with two joints, and clips of a second. */
const file: ModelLoader = async () => {
  // The joints start at 0.5, not 0, so that a pose which overwrote the artist's angle would show.
  const body = new Group();
  for (const name of ['arm_r', 'jaw']) {
    const joint = new Group();
    joint.name = name;
    joint.rotation.x = 0.5;
    joint.add(new Mesh(new BoxGeometry(), new MeshStandardMaterial()));
    body.add(joint);
  }
  const clips = CLIPS.map(
    (name) => new AnimationClip(name, 1, [new NumberKeyframeTrack('.position[y]', [0, 1], [0, 1])]),
  );
  return { top: 1, clips, copy: () => body.clone(true) };
};
/**
 * The callback passes at once; awaiting it gives the loader's promise time to reach the figure.
 */
const arrived = (): Promise<void> => vi.waitFor(async () => {});

/**
 * Twenty ticks a second, 50 ms each: `seconds` 1.5 makes 30 ticks.
 */
function pass(boss: { tick(): void }, seconds: number): void {
  for (let i = 0; i < seconds * 20; i++) {
    vi.advanceTimersByTime(50);
    boss.tick();
  }
}

const LOOK = { bar: 4, scale: 1, idle: 'Idle', die: 'Dead', speed: 1 } as const;

test('a boss with clips strikes in turn, saves its skill for the fourth blow, and stays down once it has fallen', async () => {
  const boss = new GlbBoss('x', { ...LOOK, hits: ['Hit1', 'Hit2'], skill: 'Skill' }, file);
  await arrived();
  const great: boolean[] = [];
  for (let i = 0; i < 8; i++) {
    great.push(boss.strike());
    // While a blow is under way there is no other.
    expect([boss.busy, boss.strike()]).toEqual([true, false]);
    // Longer than the clip of one second, so the blow is over before the next.
    pass(boss, 1.5);
    expect(boss.busy).toBe(false);
  }
  expect(great).toEqual([false, false, false, true, false, false, false, true]);
  boss.play('die');
  pass(boss, 3);
  expect([boss.dead, boss.strike(), boss.busy]).toEqual([true, false, false]);
});

test('a boss that falls before its file is there lies dead when it comes', async () => {
  const boss = new GlbBoss('x', { ...LOOK, hits: ['Hit1'] }, file);
  boss.play('die');
  // Comes after death and must not wake it.
  boss.play('Hit1');
  expect(boss.dead).toBe(true);
  await arrived();
  pass(boss, 2);
  // The clip climbs from 0 to 1 in a second, so 1 is its last frame, held.
  expect(boss.children[0]?.children[0]?.position.y).toBeCloseTo(1);
});

const jointOf = (figure: Object3D, name: string): Object3D => figure.getObjectByName(name) as Object3D;

test('a boss of named parts raises its arm from where the artist left it, and falls to the ground for good', async () => {
  const look = { bar: 4, scale: 2, ember: 0, light: 0 };
  const boss = new MobBoss('x', look, file);
  await arrived();
  expect([boss.strike(), boss.busy]).toEqual([false, true]);
  pass(boss, 0.35);
  expect(jointOf(boss, 'arm_r').rotation.x).toBeLessThan(-1.2);
  pass(boss, 1);
  // Precision 0 allows half a radian either way, room for the idle sway.
  expect(jointOf(boss, 'arm_r').rotation.x).toBeCloseTo(0.5, 0);
  boss.play('die');
  pass(boss, 3);
  expect(boss.children[0]?.rotation.z).toBeLessThan(-1.2);
  // The exact box goes by the turned vertices; its foot at 0 shows that settle() has lifted the
  // fallen body onto the ground.
  expect(new Box3().setFromObject(jointOf(boss, 'arm_r'), true).min.y).toBeCloseTo(0);
  expect([boss.dead, boss.busy, boss.strike()]).toEqual([true, false, false]);
});

test('a creature bites when its cooldown jumps up, not when it creeps', async () => {
  const creature = new CreatureModel('x', new MeshStandardMaterial(), { scale: 1, gait: 8 }, file);
  await arrived();
  const jaw = (cooldown: number, dt = 1 / 6): number => {
    // Takes off the artist's 0.5, which leaves only the bite.
    creature.animate(dt, 0, false, true, cooldown);
    return jointOf(creature, 'jaw').rotation.x - 0.5;
  };
  // From 0.1 to 0.35 is a creep of 0.25; the 1.2 that follows is a jump of 0.85, and the jaw
  // opens.
  expect([jaw(0.1), jaw(0.35)].map((x) => x > 0.5)).toEqual([false, false]);
  expect(jaw(1.2)).toBeGreaterThan(0.7);
  expect(jaw(1)).toBeLessThan(0.2);
});

test('without its file a figure still answers', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const gone: ModelLoader = () => Promise.reject(new Error('gone'));
  const bosses = [
    new GlbBoss('x', { ...LOOK, hits: ['Hit1'] }, gone),
    new MobBoss('x', { bar: 4, scale: 1, ember: 0, light: 0 }, gone),
  ];
  await arrived();
  // One warning for each boss, as both loads fail.
  expect(warn).toHaveBeenCalledTimes(2);
  expect(bosses.map((boss) => [boss.barY, boss.strike()])).toEqual([
    [4, false],
    [4, false],
  ]);
});
