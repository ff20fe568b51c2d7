import { Group, Object3D, PerspectiveCamera, Scene } from 'three';
import { expect, test, vi } from 'vitest';
import { EffectsEngine } from '../../art/combat/engine';
import { mulberry32, type Random } from '../../core/rand';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { KEEP_NAME_TAGS } from '../../core/tables/keep';
import type { FieldBattleInput, FieldFighter } from '../../core/types/battle';
import { resolveField } from '../../game/battles/resolve';
import { BattleShow } from '../battles/show';
import type { ShowFighter } from '../battles/types';
import { fightRecord } from './fight';
import { GATE, type ShownWave, STONE } from './records';
import { KeepSpace } from './space';
import { addPosts, clearSpots } from './spots';
import type { KeepLiveView } from './view';
import { blocked } from './walk';
import { fightSpot } from './wavespot';

// Without a page there is no picture of broken ground.
vi.mock('../../art/combat/kit', async (kit) => ({
  ...(await kit<typeof import('../../art/combat/kit')>()),
  shadowTexture: () => null,
}));
vi.mock('./gates', async (gates) => ({ ...(await gates<typeof import('./gates')>()), gateDown() {} }));

const CLASSES = Object.keys(CLASS_BY_ID);
/** A hero, a machine, a gate, the stone and a warden. */
const RADII: Readonly<Record<string, number>> = {
  mech: 1.15,
  'kp:gate0': 2.6,
  'kp:gate1': 2.6,
  'kp:stone0': 1.6,
  'kp:stone1': 1.6,
  'kp:warden': 0.9,
};

function keep(k: 0 | 1): KeepSpace {
  const space = new KeepSpace(k);
  space.clear = clearSpots(space);
  addPosts(space);
  for (const gate of space.inner) space.setGate(gate, 1, 1, true);
  return Object.assign(space, { setStone() {}, stone: { struck: false } });
}

function team(draw: Random, many: number, mechs: number, more: Partial<FieldFighter> = {}): FieldFighter[] {
  return Array.from({ length: many }, (_, i) => ({
    name: `Hero ${i}`,
    cls: CLASSES[Math.floor(draw() * CLASSES.length)] ?? 'warrior',
    level: 100,
    cd: 1,
    hp: 4000 + 4000 * draw(),
    atk: 900,
    ...(draw() < mechs && { mk: 3 }),
    ...more,
  }));
}

function show(): BattleShow {
  const fx = new EffectsEngine(new Scene(), new PerspectiveCamera(), {} as HTMLElement);
  fx.enabledText = false;
  const figure = (_: string | undefined, kind?: string, mark?: number) => {
    const body = new Object3D();
    if (kind || mark) body.userData.rad = RADII[kind ?? 'mech'];
    return { g: new Group().add(body), body };
  };
  return new BattleShow(new Scene(), fx, figure, () => false);
}

const away = (one: ShowFighter, x: number, z: number): number => Math.hypot(one.x - x, one.z - z);

test.each([
  ['a gate with little ground before it', 0, 0, true],
  ['a gate with more', 0, 3, true],
  ['a gate of the Lower Keep', 1, 1, true],
  ['an inner gate', 0, 5, true],
  ['the outer court', 0, 4, false],
  ['the inner court', 0, 5, false],
  ['the hall', 0, 6, false],
  ['the hall of the Lower Keep', 1, 4, false],
] as const)('before %s each has room of his own, on firm ground', (_, k, zone, gated) => {
  let [seen, crowded, walled, astray, leapt, lost] = [0, 0, 0, 0, 0, 0];
  let [frames, met] = [0, 0];
  /** In the outer court the first ranks leave their places and meet between the fronts. */
  const sallies = keep(k).zones[zone]?.kind === 'out';
  for (let seed = 0; seed < 6; seed++) {
    const draw = mulberry32(seed);
    const world = keep(k);
    const at = world.zones[zone];
    const many = [8, 25, 50][seed % 3] ?? 8;
    const built = (st: number): FieldFighter[] =>
      team(draw, 1, 0, { name: '#gate', cls: 'warrior', st, atk: 0, hp: 60_000 * (seed % 2 ? 1 : 4) });
    const guards = team(draw, many / 2, 0, gated ? { bh: 1 } : {});
    if (at?.kind === 'hall') guards.push(...team(draw, 3, 0, { name: KEEP_NAME_TAGS.warden, hp: 30_000 }));
    const input: FieldBattleInput = {
      v: 4,
      seed,
      maxT: 45,
      a: { f: team(draw, many, (seed % 4) / 4), tac: 'charge' },
      b: { f: [...(gated ? built(GATE) : at?.kind === 'hall' ? built(STONE) : []), ...guards], tac: 'wall' },
    };
    const wave: ShownWave = { id: 1, keep: k, zone, entry: at?.gate ?? 0, at: 0, ms: 1000, input };
    const view = { world, speed: 1, cfg: { k, src: { scene: () => null } } } as unknown as KeepLiveView;
    const out = resolveField(input);
    const battle = show();
    const { x, z } = fightSpot(view, wave);
    battle.start(fightRecord(view, wave, out, seed % 3 ? 0 : 10), x, z);
    while (!battle.ended) {
      battle.update(1 / 12);
      if (battle.time < 6) continue;
      const all = battle.sides.flat().filter((one) => one.fall === 0 && !one.fixed && one.pinnedUntil <= battle.clock);
      seen += all.length;
      const touches = (a: ShowFighter) => all.some((b) => a !== b && away(a, b.x, b.z) < 0.85 * (a.radius + b.radius));
      crowded += all.filter(touches).length;
      walled += all.filter((one) => blocked(world, one.x, one.z, 0.9 * one.radius, one.groundY)).length;
      const wardens = battle.sides.flat().filter(({ brain, fall }) => brain && fall === 0);
      leapt += wardens.filter((one) => away(one, one.homeX, one.homeZ) > 3).length;
      lost += wardens.filter(
        (one) => !one.brain?.move && blocked(world, one.x, one.z, 0.9 * one.radius, one.groundY),
      ).length;
      astray += all.filter(
        (one) => !battle.front.places.has(one) || away(one, one.homeX, one.homeZ) > (sallies ? 9 : 3),
      ).length;
      const [ours, theirs] = [0, 1].map((side) => all.filter((one) => one.side === side));
      frames++;
      if (ours?.some((one) => theirs?.some((foe) => away(one, foe.x, foe.z) < one.radius + foe.radius + 1.5))) met++;
    }
    const left = battle.hp.map((side) => side.map((hp) => Math.max(0, hp)));
    expect(left).toEqual(out.hp.map((side) => side.map((hp) => Math.max(0, hp))));
    battle.stop();
  }
  // On the hall's narrow stair some wait until others have gone up.
  expect(crowded / seen).toBeLessThan(0.05);
  expect(walled / seen).toBeLessThan(0.01);
  expect(astray / seen).toBeLessThan(0.12);
  if (sallies) expect(met / frames).toBeGreaterThan(0.6);
  expect([leapt > 0, lost]).toEqual([!gated && zone === (k ? 4 : 6), 0]);
});

test.each([1, 3, 10])('at %i times the speed a battle is fought to its end before the war has gone on', (speed) => {
  const draw = mulberry32(3);
  const input: FieldBattleInput = {
    v: 4,
    seed: 3,
    maxT: 45,
    a: { f: team(draw, 12, 0), tac: 'charge' },
    b: { f: team(draw, 12, 0), tac: 'wall' },
  };
  const wave: ShownWave = { id: 1, keep: 0, zone: 4, entry: 0, at: 0, ms: 1000, input };
  const view = { world: keep(0), speed, cfg: { k: 0, src: { scene: () => null } } } as unknown as KeepLiveView;
  const out = resolveField(input);
  const battle = show();
  const { x, z } = fightSpot(view, wave);
  battle.start(fightRecord(view, wave, out, 0), x, z);
  let second = 0;
  for (; !battle.ended; second += speed / 30) battle.update(1 / 30);
  expect(second).toBeLessThan(out.end + 3);
  battle.stop();
});
