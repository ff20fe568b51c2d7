/*
 * Drives a fleet frame by frame against a stubbed host and checks what shows from outside: where
 * the machine stands, whether its rider is aboard, which cues sound and where blows land. The
 * stage helper builds a new fleet per test and hands out pass, which runs step and then update
 * until the given seconds are over. The mocked ring writes each struck point into hits, a list
 * shared by the whole module.
 */
import { Group, Mesh, MeshBasicMaterial, Scene } from 'three';
import { expect, test, vi } from 'vitest';
import { type HeroMech, MechFleet } from './fleet';
import type { MechHooks } from './hooks';

/** Where something has struck the ground. */
const hits = vi.hoisted((): number[][] => []);
// vi.mock is hoisted above the imports, so the list it writes to has to come from vi.hoisted.
vi.mock('../../combat/blows', () => ({
  crack: () => {},
  explosion: () => {},
  ring: (_fx: unknown, x: number, z: number) => hits.push([x, z]),
}));
vi.mock('../../combat/shots', () => ({ projectile: () => {} }));

const BRAWLER: HeroMech = { k: 'brawler', mk: 2, f: 1 };
const DT = 0.05;

function stage() {
  const heard: string[] = [];
  const fx = new Proxy({}, { get: () => () => {} });
  const host = {
    scene: new Scene(),
    fx,
    mat: new MeshBasicMaterial(),
    glow: new MeshBasicMaterial(),
    inView: () => true,
    near: () => true,
    sfx: (cue: string) => heard.push(cue),
    shake: () => {},
    low: () => false,
    shadow: () => false,
  } as unknown as MechHooks;
  const fleet = new MechFleet(host);
  const rider = { group: new Group(), body: new Mesh(), weapon: new Group(), x: 0, z: 0, face: 0 };
  let time = 0;
  // Time runs on from one pass to the next, and the record returned is the fleet's own, so it goes
  // on changing after the pass.
  const pass = (seconds: number, riding = true, mech: HeroMech = BRAWLER, dt = DT) => {
    let last = null;
    for (let s = 0; s < seconds; s += dt) {
      time += dt;
      last = fleet.step(1, mech, true, riding, rider, dt, 0, 1, 'human');
      fleet.update(dt, time, 0, 50);
    }
    return last;
  };
  return { fleet, rider, pass, heard };
}

test('a machine waits where its rider leaves it, walks to him when he calls, and takes him up', () => {
  const { fleet, rider, pass } = stage();
  pass(1);
  rider.x = 12;
  expect(pass(2, false)).toMatchObject({ x: 0, ride: 0, moving: false });
  expect(fleet.attack(1, 14, 0)).toBe(false);
  // Twelve away, it walks at 2.5 times the distance, 30 a second: the first frame alone covers
  // 1.5.
  expect(pass(0.3)?.x).toBeGreaterThan(1);
  expect(fleet.riding(1)).toBe(false);
  // Once aboard, the machine takes the rider's own point, hence exactly 12.
  expect(pass(6)).toMatchObject({ x: 12, ride: 1 });
});

test('a brawler strikes with blade and fist in turn, and each blow lands once, however few the frames', () => {
  const { fleet, pass, heard } = stage();
  pass(1);
  hits.length = 0;
  for (const cue of ['mechPunch', 'mechSlash', 'mechPunch']) {
    heard.length = 0;
    expect(fleet.attack(1, 2, 0)).toBe(true);
    pass(1.5, true, BRAWLER, 0.3);
    expect(heard.filter((one) => one.startsWith('mech'))).toEqual([cue]);
  }
  expect(hits).toEqual([[2, 0], [2, 0], [2, 0]]); // biome-ignore format: three blows
});

test("a wreck is no longer the hero's, burns for five seconds and is gone", () => {
  const { fleet, pass } = stage();
  pass(1);
  const wrecked = { ...BRAWLER, f: 0, w: 1 };
  expect(pass(0.1, true, wrecked)).toBeNull();
  expect(fleet.attack(1, 2, 0)).toBe(false);
  expect([fleet.map.size, fleet.wrecks.length]).toEqual([0, 1]);
  pass(5, true, wrecked);
  expect(fleet.wrecks).toEqual([]);
});

test('a machine drills where its rider digs, and the drill goes with the machine', () => {
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => null }) });
  const { fleet, pass } = stage();
  pass(1);
  fleet.dig(1, { x: 2, y: 0.45, z: 0 }, false);
  const drill = pass(1.5)?.drill;
  expect(drill?.tip.x).toBeCloseTo(2, 0);
  expect(drill?.tip.y).toBeCloseTo(0.45);
  expect(drill?.group.parent).toBeTruthy();
  fleet.dig(1, null, false);
  // Straightening up takes 0.45 seconds, so 0.6 is enough to put the drill away.
  pass(0.6);
  expect(drill?.group.visible).toBe(false);
  fleet.clear();
  expect(drill?.group.parent).toBeNull();
});
