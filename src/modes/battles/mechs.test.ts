import { Group, Mesh, MeshBasicMaterial, PerspectiveCamera, Scene } from 'three';
import { expect, test, vi } from 'vitest';
import { EffectsEngine } from '../../art/combat/engine';
import { mechFighter } from '../../art/figures/mech/statue';
import { mulberry32 } from '../../core/rand';
import type { FieldFighter } from '../../core/types/battle';
import { applyTimelineEvent } from '../../game/battles/replay';
import { twoTeamBattle } from '../../game/battles/twoteam';
import { MechClip } from './mechclip';
import { BattleShow } from './show';

// Without a page there is no picture of broken ground.
vi.mock('../../art/combat/kit', async (kit) => ({
  ...(await kit<typeof import('../../art/combat/kit')>()),
  shadowTexture: () => null,
}));

const plain = new MeshBasicMaterial();
const PILOTS = ['warrior', 'ranger', 'mage', 'medic', 'rocket'] as const;

const team = (mk: number): FieldFighter[] =>
  PILOTS.map((cls, i) => ({ name: `${cls} ${i}`, cls, level: 20, hp: 900, atk: 60, cd: 1.3, mk }));

function stage(): BattleShow {
  const scene = new Scene();
  const fx = new EffectsEngine(scene, new PerspectiveCamera(), {} as HTMLElement);
  fx.enabledText = false;
  const figure = (cls = 'warrior', _mon?: string, mk?: number) => {
    if (mk) return mechFighter(cls, mk, new Mesh(), plain, false);
    const body = new Mesh();
    return { g: new Group().add(body), body };
  };
  return new BattleShow(scene, fx, figure, () => true);
}

test('mechs strike with their arms, and every blow still lands', () => {
  const [ours, theirs] = [team(2), team(4)];
  const { timeline, won } = twoTeamBattle(mulberry32(11), ours, theirs);
  const hp: [number[], number[]] = [ours.map((one) => one.hp), theirs.map((one) => one.hp)];
  for (const entry of timeline) applyTimelineEvent(hp, entry);
  const show = stage();
  show.start({ title: 'Mechs', ours, theirs, timeline, won, speed: 1.5 }, 0, 8);
  const seen = new Set<string>();
  let most = 0;
  for (let t = 0; t < 200 && !show.ended; t += 1 / 30) {
    show.update(1 / 30);
    show.fx.update(1 / 30, 800, 400);
    for (const { armClip } of show.sides.flat()) if (armClip instanceof MechClip) seen.add(armClip.kind);
    most = Math.max(most, show.armsAtWork);
  }
  // What is still in the air when the last entry is due.
  for (let i = 0; i < 45 && show.active; i++) {
    show.update(1 / 30);
    show.fx.update(1 / 30, 800, 400);
  }
  expect([...seen]).toEqual(expect.arrayContaining(['gun', 'flame', 'steam', 'rocket']));
  expect(seen.has('punch') || seen.has('slash')).toBe(true);
  expect(most).toBeGreaterThan(1);
  show.sides.forEach((side, s) => {
    side.forEach((one, i) => {
      const left = hp[s === 0 ? 0 : 1][i] ?? 0;
      expect(one.share).toBeCloseTo(Math.max(0, left) / 900, 5);
      expect(one.fall > 0).toBe(left <= 0);
    });
  });
  show.stop();
  expect(show.armsAtWork).toBe(0);
});

test('a mech that strikes two foes at once knocks both of them, each where he stands', () => {
  const fighter = (name: string, mk?: number): FieldFighter => ({
    name,
    cls: 'warrior',
    level: 20,
    hp: 900,
    atk: 60,
    cd: 1,
    ...(mk && { mk }),
  });
  const [ours, theirs] = [[fighter('mech', 2)], [fighter('left'), fighter('right')]];
  const blow = (b: number) => ({ t: 1, side: 0, a: 0, b, dmg: 100, crit: false }) as const;
  const show = stage();
  show.start({ title: 'Two', ours, theirs, timeline: [blow(0), blow(1)], won: true, speed: 1 }, 0, 8);
  const knocked = new Set<string>();
  for (let t = 0; t < 2; t += 1 / 30) {
    show.update(1 / 30);
    for (const { thrown, of } of show.sides[1]) if (thrown) knocked.add(of.name);
  }
  expect([...knocked].sort()).toEqual(['left', 'right']);
});
