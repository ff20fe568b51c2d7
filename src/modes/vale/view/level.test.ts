/*
 * Holds a dressed level to the rules of play: nothing solid at body height on open ground, things
 * around nooks and arenas, gates and campfires that follow the run. Each test starts from a fresh
 * run with its level set, because newSite is not told which level it is for. The gate and fire
 * tests change the run by hand and then step the view by 0.1 seconds at a time.
 */
import { Group, PointLight } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';
import { levelOf, setLevel } from '../../../game/vale/layout';
import { newRun } from '../../../game/vale/newrun';
import { PARTY } from '../../../game/vale/testparty';
import type { TitanState } from '../../../game/vale/types';
import { atOnce } from '../../../settings/slices';
import { BANDS } from './batches';
import { dressLand } from './dress';
import { clearanceAt } from './fields';
import { buildCheckpoints, type CheckpointRecord, tendFires } from './fixtures';
import { buildGates, hangGates, moveGates } from './gates';
import { sideNooks } from './nooks';
import { newSite } from './place';
import { arenaRims } from './scatter';

let run: TitanState;

beforeEach(() => {
  run = newRun({ seed: 3, diff: 1, party: PARTY });
  setLevel(levelOf(run));
});

test.each(['titan', 'passage'])('nothing that one could walk into stands on the ground of %s', (map) => {
  setLevel(levelOf({ map }));
  const site = newSite(false);
  atOnce(dressLand(site, false));
  const inTheWay: string[] = [];
  for (let band = 0; band < BANDS; band++) {
    const points = atOnce(site.batches.bake('solid', band))?.getAttribute('position');
    for (let i = 0; i < (points?.count ?? 0); i++) {
      const [x, y, z] = [points?.getX(i) ?? 0, points?.getY(i) ?? 0, points?.getZ(i) ?? 0];
      // Only corners between 0.8 and 2.5 high count, so low things and those overhead may reach
      // over the ground; the 0.3 forgives a slight overlap at the edge.
      if (y > 0.8 && y < 2.5 && clearanceAt(x, z) > 0.3) inTheWay.push([x, y, z].map(Math.round).join(' '));
    }
  }
  // Rounding and the Set fold neighbouring corners into one entry, which keeps a failure short
  // enough to read.
  expect([...new Set(inTheWay)]).toEqual([]);
});

test('things stand around every nook and every arena', () => {
  const site = newSite(false);
  const add = vi.spyOn(site.batches, 'add');
  const around = (x: number, z: number, r: number): number =>
    add.mock.calls.filter(([, px, pz]) => Math.hypot(px - x, pz - z) < r + 5).length;
  sideNooks(site);
  // Two torches, a sign and what there is to look at stand there anyway.
  for (const { cx, cz, cr } of site.level.spurs) expect(around(cx, cz, cr)).toBeGreaterThan(4);
  // The site stays the same and keeps what the nooks took; only the count starts again for the
  // arenas.
  add.mockClear();
  arenaRims(site);
  for (const { x, z, r } of site.level.arenas) expect(around(x, z, r)).toBeGreaterThan(3);
});

test('gates shut behind the party and open when the arena is won', () => {
  const level = { gates: hangGates(buildGates(newSite(true)), new Group()), shake: 0 };
  const [entry, exit] = level.gates;
  const [arena] = levelOf(run).arenas;
  // Clears the jolt before it starts and returns the strongest one felt in that time.
  const pass = (seconds: number): number => {
    level.shake = 0;
    let felt = 0;
    for (let t = 0; t < seconds; t += 0.1) {
      moveGates(level, run, 0.1, arena?.x ?? 0, arena?.z ?? 0);
      felt = Math.max(felt, level.shake);
    }
    return felt;
  };
  pass(2);
  expect([entry?.m.visible, exit?.y]).toEqual([false, 0]);
  // Seals the first arena, whose entry gate must come down to 0 with a jolt of 0.6.
  run.seal = 0;
  expect(pass(2)).toBe(0.6);
  expect(entry?.y).toBe(0);
  run.seal = -1;
  // Taken as the fight of the first arena, so the test leans on the order of the last entries in
  // run.encs.
  const won = run.encs.at(-4);
  if (won) won.st = 3;
  expect(pass(4)).toBe(0.25);
  expect([entry?.m.visible, exit?.m.visible]).toEqual([false, false]);
});

test('campfires that the party has reached are lit once, those of an arena only after its fight', () => {
  const cps = buildCheckpoints(levelOf(run), new Group(), false);
  const level = { cps, cpLight: new PointLight(), ignited: [] as CheckpointRecord[] };
  // Nobody sets out from the middle of the flames.
  expect(
    Math.min(...run.units.map(({ x, z }) => Math.hypot(x - (cps[0]?.x ?? 0), z - (cps[0]?.z ?? 0)))),
  ).toBeGreaterThan(2);
  const lit = (): number[] => level.ignited.map(({ i }) => i);
  const frame = (): void => tendFires(level, run, 0.1, 1, 0, 0);
  run.cp = 2;
  frame();
  // Nothing empties ignited here, so a fire lit a second time would show up twice in the list.
  frame();
  expect(lit()).toEqual([0, 1]);
  const won = run.encs.at(-4);
  if (won) won.st = 3;
  frame();
  expect(lit()).toEqual([0, 1, 2]);
  expect(level.cpLight.intensity).toBeGreaterThan(10);
});
