import { Group, Object3D, PerspectiveCamera, Scene } from 'three';
import { expect, it, vi } from 'vitest';
import { EffectsEngine } from '../../art/combat/engine';
import { MonsterEffects } from '../../art/combat/monster';
import { gateRing } from '../../art/figures/ringwall';
import type { EpicStat } from '../../city/types';
import { mulberry32 } from '../../core/rand';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { FieldFighter } from '../../core/types/battle';
import type { BattleRecord, EpicRecord } from '../../core/types/battlerecord';
import { addColossi, applyTimelineEvent } from '../../game/battles/replay';
import { fieldBattle } from '../../game/battles/resolve';
import { twoTeamBattle } from '../../game/battles/twoteam';
import { shot } from './camera';
import { BattleShow } from './show';
import type { ShowFighter, SiegeFormation } from './types';

// Without a page there is no picture of broken ground.
vi.mock('../../art/combat/kit', async (kit) => ({
  ...(await kit<typeof import('../../art/combat/kit')>()),
  shadowTexture: () => null,
}));
vi.mock('../../art/figures/banners', async (banners) => ({
  ...(await banners<typeof import('../../art/figures/banners')>()),
  bannerTexture: () => null,
}));

const CLASSES = Object.keys(CLASS_BY_ID);
const BOSSES = ['golem', 'demon', 'death', 'broodmother', 'lichking', 'kp:king', 'boar', 'glutton', 'leviathan'];

type Draw = () => number;
const pick = <T>(draw: Draw, list: readonly T[]): T => list[Math.floor(draw() * list.length)] as T;

const hero = (draw: Draw, i: number, more: Partial<FieldFighter> = {}): FieldFighter => ({
  name: `Hero ${i}`,
  cls: pick(draw, CLASSES),
  level: 10,
  hp: 300 + Math.floor(600 * draw()),
  atk: 30 + Math.floor(50 * draw()),
  cd: 1,
  ...more,
});
const team = (draw: Draw, most: number, more: Partial<FieldFighter> = {}): FieldFighter[] =>
  Array.from({ length: 1 + Math.floor(draw() * most) }, (_, i) => hero(draw, i, more));
const epic = (kind: EpicRecord['kind'], more: Partial<EpicRecord> = {}): EpicRecord => ({
  kind,
  names: ['We', 'They'],
  gold: 500,
  att: 0,
  ...more,
});

interface Staged {
  readonly record: BattleRecord;
  readonly siege: boolean | SiegeFormation;
}
type Make = (draw: Draw) => Staged;

const told = (
  ours: readonly FieldFighter[],
  theirs: readonly FieldFighter[],
  { timeline, won }: Pick<BattleRecord, 'timeline' | 'won'>,
  more: Partial<BattleRecord> = {},
): BattleRecord => ({ title: 'Battle', ours, theirs, timeline, won, ...more });

/** Every kind of battle that the game resolves. */
const KINDS = {
  arena(draw) {
    const [a, b] = [team(draw, 8), team(draw, 8)];
    return { record: told(a, b, twoTeamBattle(draw, a, b)), siege: true };
  },
  raid(draw) {
    const [a, b] = [team(draw, 14, { u: 1 }), team(draw, 10)];
    const moves = [
      { s: 0, id: 'catapult' },
      { s: 0, id: 'banner' },
      { s: 1, id: 'wallbows' },
      { s: 1, id: 'laststand' },
    ] as const;
    const engines = [
      { k: 'cat', fx: 'hurt', at: [0], v: 0.3 },
      { k: 'ram', fx: 'breach', v: 0.2, dur: 15 },
    ] as const;
    const result = twoTeamBattle(
      draw,
      a,
      b,
      90,
      [...moves],
      [...engines].map((one) => ({ ...one, at: [0] })),
    );
    const siege = { px: -0.64, pz: -0.76, att: 0, walk: 13, wall: 15, sally: draw() < 0.5 } as const;
    const waves = [
      { u: 1, name: 'Ada' },
      { u: 2, name: 'Bora' },
    ];
    const more = { epic: epic('raid', { waves }), siege: { tac: 'gate', dtac: 'sortie', eng: [['cat', 2]] as const } };
    return { record: told(a, b, result, more), siege };
  },
  boss(draw) {
    const mon = pick(draw, BOSSES);
    const boss = hero(draw, 0, { name: mon, cls: 'warrior', mon, hp: 3000 + 6000 * draw(), atk: 250, cleave: 3 });
    const a = team(draw, 12);
    return {
      record: told(a, [boss], twoTeamBattle(draw, a, [boss]), { epic: epic('boss', { gold: 0 }) }),
      siege: false,
    };
  },
  field(draw) {
    const riders = Array.from({ length: 5 }, (_, i) => hero(draw, i, { ko: 1, mk: 2, hp: 900 }));
    const a = [...riders, ...team(draw, 20)];
    const b = team(draw, 25);
    const result = fieldBattle(draw, { f: a, tac: 'charge' }, { f: b, tac: 'wall' }, 150, 4);
    return { record: told(a, b, result, { formation: true, epic: epic('field') }), siege: false };
  },
  keep(draw) {
    const gate = hero(draw, 0, { st: 1, atk: 0, hp: 1500, mon: 'kp:gate' });
    const a = team(draw, 20);
    const b = [gate, ...team(draw, 10, { bh: 1 })];
    const result = fieldBattle(draw, { f: a, tac: 'charge' }, { f: b, tac: 'wall' }, 150, 4);
    return {
      record: told(a, b, result, { formation: true, flip: true, place: 'hall', epic: epic('keep') }),
      siege: false,
    };
  },
  // Between two fronts they fight in pairs.
  court(draw) {
    const [a, b] = [team(draw, 30), team(draw, 30)];
    const result = fieldBattle(draw, { f: a, tac: 'charge' }, { f: b, tac: 'wall' }, 150, 4);
    const at = (out: number, aside: number) => [out, aside] as const;
    const stage = { axis: [1, 0] as const, rows: { held: false, half: 14, strip: 10, at, free: () => true } };
    return { record: told(a, b, result, { formation: true, epic: epic('keep'), stage }), siege: false };
  },
} satisfies Readonly<Record<string, Make>>;

function stage(rich: boolean): BattleShow {
  const scene = new Scene();
  const fx = new EffectsEngine(scene, new PerspectiveCamera(), {} as HTMLElement);
  fx.enabledText = false;
  const figure = () => {
    const body = new Object3D();
    return { g: new Group().add(body), body };
  };
  const show = new BattleShow(scene, fx, figure, () => false);
  if (rich) show.monsterFx = new MonsterEffects(scene, new PerspectiveCamera(), fx);
  return show;
}

/** Health at the end, as the record has it. */
function ending({ ours, theirs, timeline }: BattleRecord): [number[], number[]] {
  const sides = addColossi([[...ours], [...theirs]], timeline);
  const hp: [number[], number[]] = [sides[0].map((one) => one.hp), sides[1].map((one) => one.hp)];
  for (const entry of timeline) applyTimelineEvent(hp, entry);
  return hp;
}

function frame(show: BattleShow, dt: number): void {
  show.update(dt);
  show.fx.update(dt, 800, 400);
  show.monsterFx?.update(dt);
}

const standing = (hp: readonly (readonly number[])[]): number[] => hp.map((side) => side.filter((v) => v > 0).length);

/** Watches to the end; tells who still stands in the picture. */
function watch(show: BattleShow, draw: Draw, skips: boolean): number[] {
  const skipAt = skips ? draw() * 20 : Number.POSITIVE_INFINITY;
  for (let time = 0; time < 400 && show.active && !show.frozen; ) {
    // Frames are uneven: some devices stutter, and some players watch at double speed.
    const dt = draw() < 0.05 ? 0.3 : 1 / 20;
    time += dt;
    if (time > skipAt) show.skip();
    frame(show, dt);
  }
  expect(show.frozen).toBe(true);
  return show.sides.map((side) => side.filter(({ fall, hidden }) => fall === 0 && !hidden).length);
}

it.each(Object.entries(KINDS))(
  'forty battles of the kind %s end in the show as they do in the record',
  (kind, make) => {
    for (let seed = 0; seed < 40; seed++) {
      const draw = mulberry32(1000 * kind.length + seed);
      const { record, siege } = make(draw);
      const end = ending(record);
      const show = stage(seed % 2 === 0);
      show.start(record, 0, 8, siege);
      show.keep(true);
      const left = watch(show, draw, seed % 4 === 3);
      const about = `${kind} ${seed}`;
      expect(show.hp, about).toEqual(end);
      expect(left, about).toEqual(standing(end));

      const stat: EpicStat = { n: [0, 0], hp: [0, 0], mo: [0, 0], loot: 0 };
      show.epicStat(stat);
      const troops = ([0, 1] as const).map((side) => show.crowds.troops?.standing(side) ?? 0);
      expect(stat.n, about).toEqual(standing(end).map((n, side) => n + (troops[side] ?? 0)));
      expect(stat.loot, about).toBe(kind === 'raid' && record.won ? 1 : -1);
      show.keep(false);
      expect(show.active).toBe(false);
    }
  },
);

it('closed in the middle it leaves nothing behind, and its blows do not reach the next battle', () => {
  const draw = mulberry32(7);
  const show = stage(true);
  const first = KINDS.boss(draw);
  for (let round = 0; round < 3; round++) {
    show.start(first.record, 0, 8, first.siege);
    for (let i = 0; i < 150; i++) frame(show, 0.05);
    show.stop();
    expect(show.scene.children.some((child) => child instanceof Group)).toBe(false);
  }
  show.start(first.record, 0, 8, first.siege);
  for (let i = 0; i < 100; i++) frame(show, 0.05);
  const { record, siege } = KINDS.field(draw);
  show.start({ ...record, timeline: [] }, 0, 8, siege);
  for (let i = 0; i < 20; i++) frame(show, 0.1);
  expect(show.sides.flat().every(({ fall, hidden }) => fall === 0 && !hidden)).toBe(true);
});

const BY_HAND = CLASSES.filter((cls) => (CLASS_BY_ID[cls]?.attack ?? 'melee') === 'melee');
const FROM_FAR = CLASSES.filter((cls) => !BY_HAND.includes(cls));

it.each([
  ['five against five', 5, CLASSES, undefined],
  ['ten against ten, all hand to hand', 10, BY_HAND, undefined],
  ['ten archers against ten', 10, FROM_FAR, undefined],
  ['fifty against fifty', 50, CLASSES, undefined],
  ['ten raiders before the gate of a city', 10, CLASSES, gateRing(53, 100)],
] as const)('%s: each has room of his own, also while he strikes', (_, many, classes, ring) => {
  let [seen, crowded] = [0, 0];
  for (let seed = 0; seed < 20; seed++) {
    const draw = mulberry32(seed);
    const side = (): FieldFighter[] =>
      Array.from({ length: many }, (__, i) => hero(draw, i, { cls: pick(draw, classes) }));
    const [a, b] = [side(), side()];
    const show = stage(false);
    const kind = ring ? { epic: epic('raid', { att: 1 }) } : { formation: true, epic: epic('field') };
    const [x, z] = ring ? [50 * ring.gateX, 50 * ring.gateZ] : [0, 8];
    show.start(told(a, b, twoTeamBattle(draw, a, b), kind), x, z, ring !== undefined, ring);
    while (!show.ended) {
      frame(show, 1 / 15);
      if (show.clock < show.firstBlow) continue;
      const places = show.sides.flat().flatMap(({ fall, root }) => (fall === 0 ? [root.position] : []));
      seen += places.length;
      crowded += places.filter((one) => places.some((two) => one !== two && one.distanceToSquared(two) < 1)).length;
    }
  }
  // In a great battle some brush past each other when a row closes up.
  expect(crowded / seen).toBeLessThan(many > 10 ? 0.03 : 0.005);
});

it('a fall does not take the camera from a duel', () => {
  const draw = mulberry32(1);
  const [ours, theirs] = [[hero(draw, 0)], [hero(draw, 1)]];
  const show = stage(false);
  show.start(told(ours, theirs, twoTeamBattle(draw, ours, theirs), { formation: true, epic: epic('field') }), 0, 8);
  show.eye.directed = true;
  const [a, b] = show.sides.flat() as [ShowFighter, ShowFighter];
  shot(show, a, 0.5, 2.6, { beside: b, lock: true });
  shot(show, b, 0.6, 1.4);
  expect(show.eye.shot).toMatchObject({ of: a, beside: b });
  show.eye.age = 2.7;
  shot(show, b, 0.6, 1.4);
  expect(show.eye.shot?.of).toBe(b);
});
