/*
 * Plays seeded runs without a page and checks what is drawn of them. viewOf builds just enough of
 * a view around a real run and real land. The first test steps the run as playback does, draws
 * several pictures per step and keeps the largest stride and the largest lag behind the rules'
 * position. The other two drive cameraStep alone and look at the picture's offset and at its
 * focus.
 */
import { Group, MeshBasicMaterial, PerspectiveCamera, Scene, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { DUNGEON_STEP, DUNGEONS } from '../../core/tables/dungeons';
import type { RunMember } from '../../core/types/dungeon';
import { dungeonRun, dungeonStep } from '../../game/dungeon/dungeonsim';
import { cameraStep } from './camera';
import { DUNGEON_MAPS } from './land/atlas';
import { createWorld } from './land/scene';
import { animate, FASTEST } from './motion';
import type { DungeonView } from './types';
import { barKit, heroView, keepPlaces, syncMobs } from './units';

/**
 * The eighth picture lands exactly on the end of the step, where between() reaches k = 1 and the
 * figure aims at the unit's own place.
 */
const FRAMES = 8;
const DT = DUNGEON_STEP / FRAMES;

const member = (i: number, role: RunMember['role'], rg: number): RunMember => {
  const hp = role === 'tank' ? 6400 : 4000;
  return { id: i + 1, n: 'Ada', c: 'warrior', L: 120, hp, cd: 1, dps: 400, rg, sp: 4.2, pot: 2, role, rgn: 0 };
};
const TEAM = [member(0, 'tank', 1.9), member(1, 'melee', 1.9), member(2, 'range', 9), member(3, 'heal', 8)];

/** A view without a page: figures, and the land that they walk on. */
async function viewOf(map: string, d: number): Promise<DungeonView> {
  const def = DUNGEON_MAPS[map];
  if (!def) throw new Error(`no land ${map}`);
  const run = dungeonRun({ d, seed: 2, ref: { dps: 100, hp: 1000 }, team: TEAM, lv: 3 });
  const beast = { object: new Group(), def: { radius: 1, height: 2, attacks: [] }, update() {}, die() {} };
  // The cast hides absent fields from the type checker, so whatever else animate or cameraStep
  // comes to read must be added here by hand.
  const view = {
    run,
    cfg: { set: run.set },
    scene: new Scene(),
    camera: new PerspectiveCamera(),
    mat: new MeshBasicMaterial(),
    bars: barKit(),
    land: await createWorld(def, { step: 2 }),
    makeBeast: () => beast,
    mobs: [],
    heroes: [],
    T: 0,
    wait: 0,
    speed: 1,
    time: 0,
    inSet: new Set(),
    gate: { x: 0, z: 0 },
  } as unknown as DungeonView;
  // With em at 1, past EMERGE_TIME, emerge returns before it touches the portal's effects and
  // sounds, which this view doesn't have.
  view.heroes.push(...run.heroes.map((unit) => Object.assign(heroView(view, unit), { em: 1 })));
  syncMobs(view, true);
  return view;
}

test.each(DUNGEONS.map(({ name, map }, d) => ({ name, map, d })))(
  '$name: nobody leaps over a hut or a rock, and nobody is left behind',
  async ({ map, d }) => {
    const view = await viewOf(map, d);
    const { run } = view;
    let [longest, farthest] = [0, 0];
    while (!run.done) {
      keepPlaces(view);
      dungeonStep(run);
      syncMobs(view, true);
      for (let frame = 1; frame <= FRAMES; frame++) {
        view.T = run.t + frame * DT;
        const all = [...view.heroes, ...view.mobs];
        // Copies the numbers first, because animate overwrites vx and vz in place.
        const before = all.map(({ vx, vz }) => [vx, vz] as const);
        animate(view, DT);
        all.forEach(({ vx, vz, u }, i) => {
          const [x, z] = before[i] ?? [vx, vz];
          longest = Math.max(longest, Math.hypot(vx - x, vz - z));
          farthest = Math.max(farthest, Math.hypot(vx - u.x, vz - u.z));
        });
      }
    }
    expect(longest).toBeLessThanOrEqual(FASTEST * DT + 1e-6);
    expect(farthest).toBeLessThan(8);
  },
  60_000,
);

test('the picture keeps its shape while it makes room for what the chest held', async () => {
  const [dungeon] = DUNGEONS;
  const view = await viewOf(dungeon?.map ?? '', 0);
  const [width, height] = [844, 390];
  Object.assign(view, { dungeon, width, height, aside: 0.2, focus: new Vector3(), fxRoot: new Group() });
  Object.assign(view, { lift: 0, yaw: 0, pitch: 0.8, dist: 20, zoom: 1, shake: 0 });
  for (let i = 0; i < 100; i++) cameraStep(view, 0.1);
  expect(view.camera.aspect).toBeCloseTo(width / height);
  // An aside of 0.2 on a width of 844 is an offset of about 169 pixels, while the aspect stays 844
  // / 390.
  expect((view.camera.view?.offsetX ?? 0) / width).toBeCloseTo(0.2);
});

test('once nobody stands the picture stays with the one who fell last', async () => {
  const [dungeon] = DUNGEONS;
  const view = await viewOf(dungeon?.map ?? '', 0);
  Object.assign(view, { dungeon, aside: 0, focus: new Vector3(), fxRoot: new Group(), open: 0, snapCam: true });
  Object.assign(view, { lift: 0, yaw: 0, pitch: 0.8, dist: 20, zoom: 1, shake: 0 });
  for (const [i, hero] of view.heroes.entries()) {
    hero.u.down = true;
    // The heroes lie at x = 0, 30, 60 and 90. The third has the smallest downT, so he fell last
    // and the focus belongs at 60, not at the average of 45.
    Object.assign(hero, { vx: 30 * i, vz: 0, downT: i === 2 ? 1 : 20 });
  }
  cameraStep(view, 0.1);
  expect(view.focus.x).toBeCloseTo(60);
});
