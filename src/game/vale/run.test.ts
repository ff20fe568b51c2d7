/*
 * Plays whole runs without a screen, one fixed step at a time, and checks the state and events
 * that come out. The helpers write straight into the run: they set heroes down, fell units, then
 * let a few steps pass so that the run can react. The first group walks an ordinary run from pack
 * to titan to win. The second plays passages, whose recorded inputs a judge must be able to replay
 * to the same end. Step counts are chosen around thirty steps to a second.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { fallUnit } from './damage';
import { stateHash } from './hash';
import { neutralInput, normaliseInput, TitanRecorder } from './input';
import { levelOf } from './layout';
import { newRun } from './newrun';
import { judgePassage, passageRun } from './passage';
import { arenaEncounter, heroAt, isFoe } from './state';
import { quitRun, runStep } from './step';
import { PARTY } from './testparty';
import type { RunEvent, TitanState, TitanStepInput } from './types';

/**
 * Gathers what happened across many steps, but only for steps made through `steps`; `record` calls
 * `runStep` itself and leaves no trace here.
 */
const told: RunEvent[] = [];

/**
 * Holds the same input for every step, laid over the neutral one. The count is an upper bound:
 * stepping ends as soon as `done` leaves 0, so a generous number does no harm after a win or a
 * loss.
 */
function steps(run: TitanState, count: number, input: Partial<TitanStepInput> = {}): void {
  for (let i = 0; i < count && run.done === 0; i++) {
    runStep(run, normaliseInput({ ...neutralInput(), ...input }));
    told.push(...run.ev);
  }
}
const kinds = (kind: RunEvent['k']) => told.filter((event) => event.k === kind);

/** Sets the whole party down somewhere, in full health. */
function bring(run: TitanState, x: number, z: number): void {
  // The four stand in a row, 1.2 apart: at x, x + 1.2, x + 2.4 and x + 3.6. Health is filled, but
  // `down` is not touched, so this does not raise the fallen.
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (hero) Object.assign(hero, { x: x + slot * 1.2, z, hp: hero.maxHp });
  }
}

function slay(run: TitanState, enc: number): void {
  // Walks a copy of the list, so that units added or removed while one falls cannot make the loop
  // skip another.
  for (const unit of [...run.units])
    if (isFoe(unit) && unit.alive && unit.foe.enc === enc) fallUnit(run, unit, undefined);
}

function fellParty(run: TitanState): void {
  for (let slot = 0; slot < 4; slot++) {
    const hero = heroAt(run, slot);
    if (hero && !hero.hero.down) fallUnit(run, hero, undefined);
  }
}

beforeEach(() => {
  told.length = 0;
});

describe('the way through the Vale', () => {
  let run: TitanState;
  beforeEach(() => {
    run = newRun({ seed: 11, diff: 0, party: PARTY });
  });

  test('every pack and titan in turn, up to the win', () => {
    const level = levelOf(run);
    level.packs.forEach((pack, i) => {
      // A titan stands after every third pack: before pack 3 comes arena 0, before pack 6 arena 1.
      // The last arena has no pack behind it and is played after the loop, by way of the portal.
      if (i % 3 === 0 && i > 0) {
        const arena = level.arenas[i / 3 - 1];
        if (!arena) throw new Error('no arena');
        bring(run, arena.x, arena.z);
        steps(run, 3);
        // `seal` holds the index of the closed arena, and -1 while none is closed.
        expect(run.seal).toBe(i / 3 - 1);
        slay(run, arenaEncounter(run, i / 3 - 1));
        steps(run, 2);
        expect(run.seal).toBe(-1);
      }
      bring(run, pack.x, pack.z + 8);
      steps(run, 3);
      expect(run.encs[i]?.st).toBe(2);
      expect(run.fight).toBe(true);
      slay(run, i);
      steps(run, 2);
      expect(run.encs[i]?.st).toBe(3);
    });
    bring(run, level.portal.x, level.portal.z);
    steps(run, 3);
    slay(run, arenaEncounter(run, 3));
    steps(run, 200);
    expect(run.done).toBe(1);
    expect(run.stats.bossT.every((time) => time > 0)).toBe(true);
    expect(kinds('bossdead')).toHaveLength(4);
    expect(run.cp).toBeGreaterThan(4);
  });

  test('a party that falls starts over at its fire, and the fight with it', () => {
    const { cps, arenas, packs } = levelOf(run);
    const fire = cps[1];
    const arena = arenas[0];
    if (!fire || !arena) throw new Error('no arena');
    bring(run, fire.x, fire.z);
    steps(run, 2);
    bring(run, arena.x, arena.z);
    steps(run, 2);
    fellParty(run);
    steps(run, 1);
    expect(run.wipes).toBe(1);
    // With the step before, 119 steps pass without a respawn; the next three must bring it. The
    // wait is thus about 120 steps, or four seconds.
    steps(run, 118);
    expect(kinds('respawn')).toHaveLength(0);
    steps(run, 3);
    expect(kinds('respawn')).toHaveLength(1);
    expect(kinds('reset')).toEqual([{ k: 'reset', arena: 0 }]);
    // The encounters of the arenas follow those of the packs, so index `packs.length` is the first
    // arena. It must hold exactly one unit again, which shows that the titan was set up anew.
    expect([run.seal, run.cp, run.encs[packs.length]?.ids.length]).toEqual([-1, 1, 1]);
    for (let slot = 0; slot < 4; slot++) {
      const hero = heroAt(run, slot);
      expect(hero && !hero.hero.down && hero.hp === hero.maxHp && Math.abs(hero.z - fire.z) < 1).toBe(true);
    }
  });

  test('the last titan dies of a burn while everybody lies: they stand up and walk, and nothing was lost', () => {
    const { portal, arenas } = levelOf(run);
    bring(run, portal.x, portal.z);
    steps(run, 3);
    fellParty(run);
    // Ten steps are enough for the wipe to be counted and far too few for the respawn, so the
    // titan falls while the countdown is still running.
    steps(run, 10);
    expect(run.wipes).toBe(1);
    slay(run, arenaEncounter(run, arenas.length - 1));
    steps(run, 2);
    expect([run.wipes, run.wipeT]).toEqual([0, 0]);
    const from = heroAt(run, run.ctl)?.x ?? 0;
    steps(run, 15, { mx: 1 });
    expect(heroAt(run, run.ctl)?.x).toBeGreaterThan(from + 1);
    steps(run, 140);
    expect([run.done, run.wipes]).toEqual([1, 0]);
  });

  test('a friend who stands over the fallen brings him back; control passes on meanwhile', () => {
    const fallen = heroAt(run, 0);
    const friend = heroAt(run, 1);
    if (!fallen || !friend) throw new Error('no heroes');
    fallUnit(run, fallen, undefined);
    steps(run, 1);
    expect(run.ctl).toBe(1);
    // The friend is put back beside the fallen before each step, so that nothing he does in a step
    // can carry him out of reach. The bound of 95 steps makes a failed revival end in a failed
    // test, not an endless loop.
    for (let i = 0; i < 95 && fallen.hero.down; i++) {
      Object.assign(friend, { x: fallen.x + 1, z: fallen.z });
      steps(run, 1);
    }
    expect(fallen.hero.down).toBe(false);
    expect(fallen.hp).toBeGreaterThan(0);
  });

  test('a roll carries twelve steps, past everything that strikes meanwhile', () => {
    const hero = heroAt(run, 0);
    if (!hero) throw new Error('no hero');
    const from = hero.x;
    steps(run, 1, { mx: -1, dodge: true });
    expect(hero.st.iframe).toBeGreaterThan(0.3);
    steps(run, 20);
    // Twelve steps at a speed of 11 per second make 12 * 11 / 30 = 4.4. The other nine of the 21
    // steps must add nothing.
    expect(from - hero.x).toBeCloseTo((12 * 11) / 30, 1);
    // 21 steps after the first roll a second one is still refused, so only one event may be there.
    steps(run, 1, { mx: 1, dodge: true });
    expect(kinds('roll')).toHaveLength(1);
  });

  test('a chest opens for whoever stands still, and the finder wears what he found', () => {
    const chest = levelOf(run).chests[0];
    const hero = heroAt(run, 0);
    if (!chest || !hero) throw new Error('no chest');
    steps(run, 1, { cmd: 1 });
    Object.assign(hero, { x: chest.x, z: chest.z + 1.5 });
    // Progress counts in seconds: 15 steps give 0.5. Moving, even at half speed, throws it back to
    // 0.
    steps(run, 15);
    expect(run.chests[0]).toBeCloseTo(0.5, 1);
    steps(run, 2, { mx: 0.5 });
    expect(run.chests[0]).toBe(0);
    // 32 steps would count to only about 1.07, so the value 2 is a mark for an opened chest and
    // not a time.
    steps(run, 32);
    expect(run.chests[0]).toBe(2);
    const drop = run.drops[0];
    if (drop) Object.assign(hero, { x: drop.x, z: drop.z });
    steps(run, 20);
    expect(run.stats.items).toBe(1);
  });
});

describe('recordings', () => {
  /** Plays a passage with hands that do a bit of everything. */
  function record(seed: number) {
    const setup = passageRun(seed, PARTY);
    const run = newRun(setup);
    const recorder = new TitanRecorder(setup.seed, setup.diff, PARTY, setup);
    const hashes: number[] = [];
    while (run.done === 0 && run.tick < 9150) {
      // Choices hold for a beat of 20 ticks. Control changes on every fiftieth beat: beat 50, from
      // tick 1000, asks for slot 1, beat 100 for slot 2, beat 200 for slot 0 again; otherwise -1
      // asks for no change.
      const beat = Math.floor(run.tick / 20);
      const input = normaliseInput({
        ...neutralInput(),
        auto: beat % 5 !== 0,
        mz: -1,
        atk: true,
        dodge: beat % 7 === 0,
        pot: beat % 9 === 0,
        ctl: beat % 50 === 0 ? (beat / 50) % 4 : -1,
      });
      // Recorder and run get the very same normalised input; a difference between the two would
      // make the replay drift.
      recorder.push(input);
      runStep(run, input);
      if (run.tick % 30 === 0) hashes.push(stateHash(run));
    }
    return { setup, run, recorder, hashes };
  }

  test('the same hands bring the same run, and a judge sees it as the lord did', () => {
    const first = record(77);
    expect(record(77).hashes).toEqual(first.hashes);
    expect(record(78).hashes).not.toEqual(first.hashes);
    // As the server stores it and the wire carries it.
    const setup = JSON.parse(JSON.stringify(first.setup));
    const verdict = judgePassage(setup, first.recorder.rle());
    expect(verdict.win).toBe(first.run.done === 1);
    // The heroes are the first four units, in the order of the party.
    expect(verdict.hp).toEqual(first.run.units.slice(0, 4).map(({ hp }) => hp));
    expect(verdict.down).toBe(first.run.gs.filter(({ dead }) => dead).length);
  });

  test('a recording that stops early has left, and one that does nothing runs out of time', () => {
    const setup = passageRun(5, PARTY);
    // One run-length entry: how many steps the input lasts, then the nine values of an input that
    // does nothing.
    const idle = (count: number) => [count, 0, 0, -1, -1, -1, -1, 0, 0, 0];
    expect(judgePassage(setup, idle(100))).toMatchObject({ win: false, why: 'left', down: 0 });
    expect(judgePassage(setup, idle(9150))).toMatchObject({ win: false, why: 'time', down: 0 });
    expect(judgePassage(setup, [])).toMatchObject({ win: false, why: 'left', guards: [1, 1, 1, 1] });
  });

  test('a passage has no second try, and its clock stops when the last guard falls', () => {
    const setup = passageRun(5, PARTY);
    const lost = newRun(setup);
    fellParty(lost);
    // An ordinary run would have respawned by now; a passage ends with `done` 3 instead.
    steps(lost, 125);
    expect([lost.done, kinds('lose')]).toEqual([3, [{ k: 'lose', why: 'wipe' }]]);

    const won = newRun(setup);
    const { portal, packs } = levelOf(won);
    bring(won, portal.x, portal.z);
    steps(won, 2);
    // Ten ticks before the limit of 9000. The 200 steps further down run well past it, with the
    // whole party felled, and the win must stand.
    won.tick = 300 * 30 - 10;
    slay(won, packs.length);
    steps(won, 2);
    fellParty(won);
    steps(won, 200);
    expect(won.done).toBe(1);
  });

  test('whoever quits has withdrawn, and nothing moves any more', () => {
    const run = newRun({ seed: 1, diff: 1, party: PARTY });
    quitRun(run);
    runStep(run, neutralInput());
    // `done` is 2 after quitting, and the step that follows neither counts a tick nor reports an
    // event.
    expect([run.done, run.tick, run.ev]).toEqual([2, 0, []]);
  });

  test('whoever gives up on the way out has won all the same', () => {
    const run = newRun(passageRun(5, PARTY));
    const { portal, packs } = levelOf(run);
    bring(run, portal.x, portal.z);
    steps(run, 2);
    slay(run, packs.length);
    steps(run, 2);
    // Quitting after the last guard has fallen must not turn the win into a withdrawal: `done`
    // ends at 1, not 2.
    quitRun(run);
    steps(run, 160);
    expect(run.done).toBe(1);
  });
});
