/*
 * Checks the ground shapes first, then what a hero makes of them. The shape tests hold the way out
 * against the inside test on points scattered from a fixed seed. The hero tests lay warnings and
 * hazards by hand in a fresh run and scan them. No game step runs here, so timers such as t move
 * only where a test sets them.
 */
import { beforeEach, describe, expect, test } from 'vitest';
import { mulberry32 } from '../../core/rand';
import { addHazard, addTelegraph, escapeVector, inShape } from './areas';
import { chooseEscape, dangerAt, scanThreats } from './danger';
import { newRun } from './newrun';
import { heroAt } from './state';
import { PARTY } from './testparty';
import type { AreaShape, HeroUnit, TitanState } from './types';

const AREA: AreaShape = { shape: 'circle', x: 2, z: -1, r: 6, r0: 3, w: 1.2, ang: 0.7, face: 0.4 };
const BLOW = { x: 0, z: 0, r: 4, dur: 1, dmg: 10, src: -1, hits: 0, kind: 'slam' } as const;

describe('areas', () => {
  test.each(['circle', 'donut', 'cone', 'line'] as const)('the way out of a %s leads out of it', (shape) => {
    const area = { ...AREA, shape };
    const draw = mulberry32(7);
    let inside = 0;
    for (let i = 0; i < 3000; i++) {
      const x = area.x + (draw() - 0.5) * 18;
      const z = area.z + (draw() - 0.5) * 18;
      const { need, dx, dz } = escapeVector(area, x, z, 0.6, 0, 1);
      expect(inShape(area, x, z, 0.6)).toBe(need > 0);
      if (need <= 0) continue;
      inside++;
      // Goes 0.02 past need, since rounding could leave a point exactly on the edge still struck.
      expect(inShape(area, x + dx * (need + 0.02), z + dz * (need + 0.02), 0.6)).toBe(false);
    }
    // Without this count the loop would pass even if no point had ever fallen inside.
    expect(inside).toBeGreaterThan(100);
  });

  test.each([
    ['cone', 'behind its tip', -1.5],
    ['line', 'behind its start', -1.5],
    ['donut', 'in its eye', 1],
  ] as const)('nobody is struck by a %s %s', (shape, _where, ahead) => {
    // Facing 0 looks along +z, so ahead is simply z: -1.5 lies farther back than the pad of 0.6,
    // and 1 + 0.6 stays within the donut's inner radius of 3.
    const area = { ...AREA, shape, x: 0, z: 0, face: 0, ang: 0.3 };
    expect(inShape(area, 0, ahead, 0.6)).toBe(false);
  });
});

describe('a hero in danger', () => {
  let run: TitanState;
  let hero: HeroUnit;
  beforeEach(() => {
    run = newRun({ seed: 1, diff: 1, party: PARTY });
    const first = heroAt(run, 0);
    if (!first) throw new Error('no hero');
    hero = Object.assign(first, { x: 1, z: 0 });
  });

  test('runs out of a blow to a place that no other blow strikes', () => {
    addTelegraph(run, { ...BLOW, shape: 'circle' });
    // The shortest way out of the circle from (1, 0) is along +x, straight towards this lane at x
    // = 4, so he has to turn aside.
    addTelegraph(run, { ...BLOW, shape: 'line', x: 4, z: -9, r: 18, w: 2, face: 0 });
    const out = { mx: 0, mz: 0 };
    expect(scanThreats(run, hero, 0.7, 6).on).toBe(true);
    // Reads the record that the scan above has just filled, so the two calls must keep this order.
    expect(chooseEscape(run, hero, undefined, undefined, 0, out)).toBe(true);
    let steps = 0;
    while (dangerAt(run, hero.id, hero.x, hero.z, hero.r, 3) > 0 && steps++ < 30) {
      hero.x += out.mx * 0.2;
      hero.z += out.mz * 0.2;
    }
    expect(steps).toBeLessThan(30);
  });

  test('leaves a shared blow alone, and carries his own mark until it stays', () => {
    addTelegraph(run, { ...BLOW, shape: 'circle', soak: 2 });
    const mark = addTelegraph(run, { ...BLOW, shape: 'circle', follow: hero.id, lock: 0.4 });
    const free = { ...scanThreats(run, hero, 0.9, 6) };
    expect([free.on, free.spread]).toEqual([false, mark]);
    // Leaves 0.3 seconds, less than the lock of 0.4, so the mark no longer follows him and becomes
    // a blow to flee.
    mark.t = 0.7;
    const locked = scanThreats(run, hero, 0.9, 6);
    expect([locked.on, locked.spread]).toEqual([true, null]);
  });

  test('rolls against a beam that sweeps over him, and minds its next turn when it passes unlit', () => {
    const beam = {
      x: 0,
      z: -8,
      r: 20,
      w: 1,
      dur: 20,
      dps: 10,
      src: -1,
      hits: 0,
      kind: 'void_beam',
      shape: 'line',
    } as const;
    hero.x = 0;
    const lit = addHazard(run, { ...beam, face: -0.3, spin: 0.5, arm: 0 });
    const threat = { ...scanThreats(run, hero, 0.7, 6) };
    expect([threat.on, threat.beam]).toEqual([true, true]);
    expect(threat.rx).toBeLessThan(0);
    // Now it sweeps past before it burns, and a full turn at spin 0.5 takes about 12.6 seconds,
    // far beyond his reaction time.
    lit.arm = 5;
    expect(scanThreats(run, hero, 0.7, 6).on).toBe(false);
  });
});
