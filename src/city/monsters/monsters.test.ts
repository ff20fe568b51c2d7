import { BoxGeometry, type Mesh, MeshLambertMaterial, Object3D, Scene } from 'three';
import { beforeAll, expect, test, vi } from 'vitest';
import { LandLook } from '../../art/models/landlook';
import { CITY_RADII } from '../../core/map/layout';
import { newCity } from '../../core/state/newcity';
import type { ViewEvent } from '../../core/types/events';
import type { Monster } from '../../core/types/monster';
import type { CityView } from '../city';
import { People } from '../heroes/heroes';
import { Drawing } from '../redraw';
import { Beasts, syncMonsters } from './monsters';
import { goldUnderWay } from './thieves';

const nothing = (): void => {};

// Labels are the only thing here that touches a page.
beforeAll(() => {
  const element = { style: {}, append: nothing, remove: nothing, querySelector: () => null };
  vi.stubGlobal('document', { createElement: () => ({ ...element }) });
});

function stage(type: string, boss: boolean) {
  const lambert = new MeshLambertMaterial();
  const view = {
    scene: new Scene(),
    lambert,
    beasts: new Beasts(new LandLook()),
    people: new People(),
    labelLayer: { append: nothing },
    zones: [],
    shown: Promise.resolve(),
    selected: null,
    marks: { wbShield: { visible: false } },
    drawing: new Drawing(),
    camera: { position: { x: 0, y: 40, z: 0 } },
    cam: { dist: 20 },
    fx: { sparkle: nothing, text: nothing },
    onSfx: nothing,
    after: nothing,
    inView: () => true,
    time: 0,
    frameNo: 0,
    gRate: 1,
  } as unknown as CityView;
  const city = newCity(7);
  const monster = {
    id: 1,
    type,
    boss,
    zone: 0,
    level: 5,
    hp: 50,
    maxHp: 50,
    x: 10,
    z: 10,
    face: 0,
    target: -1,
    atkCd: 0,
  };
  city.monsters = [monster as Monster];
  /** The rules take it out of the record. */
  const fall = (): void => {
    monster.hp = 0;
    city.monsters = [];
  };
  const run = (seconds: number, events: readonly ViewEvent[] = []): void => {
    for (let left = Math.round(30 * seconds); left > 0; left--) {
      view.time += 1 / 30;
      city.time += 1 / 30;
      view.frameNo++;
      syncMonsters(view, city, 1 / 30, events);
    }
  };
  run(1 / 30);
  return { view, city, monster: city.monsters[0] as Monster, run, fall };
}

test('a monster grows up, walks after its record and jumps where that does', () => {
  const { view, monster, run } = stage('brute', false);
  const figure = view.beasts.mons.get(1);
  expect(figure?.mesh.scale.x).toBeLessThan(0.2);
  run(0.5);
  expect(figure?.mesh.scale.x).toBeCloseTo(1.02);
  monster.x = 12;
  run(1 / 30);
  expect(figure?.x).toBeGreaterThan(10);
  expect(figure?.x).toBeLessThan(12);
  monster.x = 40;
  run(1 / 30);
  expect(figure?.x).toBe(40);
});

test.each([
  ['where it stood', 10, true],
  ['elsewhere', 20, false],
])('a boss lies dead and sinks only when one was slain %s', (_name, x, dies) => {
  const { view, run, fall } = stage('golem', true);
  run(0.5);
  fall();
  run(1 / 30, [{ t: 'kill', x, z: 10, type: 'golem', boss: true }]);
  expect(view.beasts.mons.has(1)).toBe(dies);
  run(2);
  expect(view.beasts.mons.has(1)).toBe(dies);
  run(2.5);
  expect([view.beasts.mons.size, view.scene.children.length]).toEqual([0, 0]);
});

test.each([
  ['brute', false, 1.5],
  ['glutton', true, 1],
])('from high up a small monster is drawn larger, a boss is not (%s)', (type, boss, growth) => {
  const { view, run } = stage(type, boss);
  run(0.5);
  const { scale } = view.beasts.mons.get(1)?.mesh ?? new Object3D();
  const near = scale.x;
  view.cam.dist = 200;
  run(1 / 30);
  expect(scale.x / near).toBeCloseTo(growth);
});

test('afar a monster that stands is left as it is until it walks on', () => {
  const { view, monster, run } = stage('blob', false);
  run(0.5);
  const { matrixWorld } = view.beasts.mons.get(1)?.mesh ?? new Object3D();
  const place = (): string => matrixWorld.elements.join();
  const near = place();
  run(0.2);
  expect(place()).not.toBe(near);
  view.camera.position.y = 300;
  run(0.2);
  const far = place();
  run(1);
  expect(place()).toBe(far);
  monster.x = 12;
  run(1);
  expect(matrixWorld.elements[12]).toBeCloseTo(12, 1);
});

test.each(['brute', 'rival'])('a %s whom frost slows down looks frozen until it is over', async (type) => {
  const { view, city, monster, run } = stage(type, false);
  // A rival's body is built bit by bit.
  await vi.waitFor(() => {
    run(1 / 30);
    expect(view.beasts.mons.has(1)).toBe(true);
  }, 30_000);
  const look = () => (view.beasts.mons.get(1)?.mesh as Mesh | undefined)?.material;
  const before = look();
  monster.sl = city.time + 1;
  run(0.5);
  expect(look()).toBe(view.beasts.monLook.tints[2]);
  run(1);
  expect(look()).toBe(before);
});

test('a common monster is gone at once, and leaves word where it stood', () => {
  const { view, run, fall } = stage('blob', false);
  fall();
  run(1 / 30, [{ t: 'kill', x: 10, z: 10, type: 'blob', boss: false }]);
  expect([view.beasts.mons.size, view.beasts.gone.map(({ who }) => [who.x, who.z])]).toEqual([0, [[10, 10]]]);
});

test('who robs the square runs off with his sack after the game has lost him', () => {
  const { view, run, fall } = stage('blob', false);
  run(0.5);
  fall();
  run(1 / 30, [{ t: 'coin', x: 10, z: 10, amount: 50, kind: 'steal' }]);
  expect(goldUnderWay(view)).toBe(0);
  run(2);
  const thief = view.beasts.mons.get(1);
  expect(Math.hypot(thief?.x ?? 0, thief?.z ?? 0)).toBeGreaterThan(25);
  expect(thief?.mesh.children).toHaveLength(1);
  run(3);
  expect(view.beasts.mons.size).toBe(0);
});

test.each([true, false])('who has a thief in view hears his coins, and nobody else (%s)', (inView) => {
  const { view, run, fall } = stage('blob', false);
  const onSfx = vi.fn();
  Object.assign(view, { onSfx, inView: () => inView });
  fall();
  run(1 / 30, [{ t: 'coin', x: 10, z: 10, amount: 50, kind: 'steal' }]);
  expect(onSfx.mock.calls).toEqual(inView ? [['coin', [expect.any(Number), expect.any(Number)]]] : []);
});

test('a page that stalled still sees the thief, and whoever was away for long has missed him', () => {
  const { view, city, run } = stage('blob', false);
  Object.assign(city.monsters[0] ?? {}, { zone: -1, x: 0, z: 77 });
  Object.assign(city.raid, { active: true, sk: 0 });
  run(0.5);
  city.raid.sk = 50;
  city.time += 4;
  run(1 / 30);
  expect([view.beasts.thieves.length, goldUnderWay(view)]).toEqual([1, 50]);
  city.time += 30;
  run(1 / 30);
  expect(view.beasts.thieves).toEqual([]);
});

test('who robs from outside climbs the wall, and has the gold when he is back on it', () => {
  const { view, monster, run, fall } = stage('blob', false);
  Object.assign(monster, { x: 0, z: 77 });
  run(0.5);
  fall();
  const far = (): number => {
    const { x = 0, z = 0 } = view.beasts.mons.get(1) ?? {};
    return Math.hypot(x, z);
  };
  run(1 / 30, [{ t: 'coin', x: 0, z: 77, amount: 50, kind: 'steal' }]);
  const told: unknown[] = [];
  for (const seconds of [3, 2.4, 1.9, 3]) {
    run(seconds);
    const sack = view.beasts.mons.get(1)?.mesh.children.length;
    told.push([far() > CITY_RADII.wallR, goldUnderWay(view), sack]);
  }
  expect(told).toEqual([
    [true, 50, 0],
    [false, 50, 0],
    [true, 0, 1],
    [true, 0, 1],
  ]);
  run(2);
  expect(view.beasts.mons.size).toBe(0);
});

test('great bosses take their own bodies once these are built, and newcomers wait for theirs', async () => {
  const { view, city, monster, run } = stage('golem', true);
  city.monsters.push({ ...monster, id: 2 });
  run(1 / 30);
  const asked: string[] = [];
  const build: (() => void)[] = [];
  view.beasts.bosses = {
    hasBossModel: () => true,
    monsterKey: (type) => type,
    monsterGeometry: () => {
      throw new Error('That would hold up the page.');
    },
    raiseBody: (type) => {
      asked.push(type);
      return new Promise((take) => build.push(() => take(new BoxGeometry())));
    },
    topAt: () => 3,
    makeGlbBoss: () => null,
    makeMobBoss: () => null,
    keepFigure: () => null,
    colossusFigure: () => new Object3D(),
    rigFigure: () => new Object3D(),
    makeProcBoss: () => {
      throw new Error('None of these moves by itself.');
    },
  };
  view.beasts.bossSwap = true;
  city.monsters.push({ ...monster, id: 3, type: 'lich' });
  run(2 / 30);
  const bodies = (): unknown[] => [1, 2, 3].map((id) => (view.beasts.mons.get(id)?.mesh as Mesh | undefined)?.geometry);
  const [plain, , none] = bodies();
  expect([asked, none]).toEqual([['golem', 'lich'], undefined]);
  for (const finish of build) finish();
  await Promise.all(view.beasts.raising.values());
  // A frame may have time for one of them only.
  run(3 / 30);
  const { monGeo } = view.beasts;
  expect(bodies()).toEqual([monGeo.get('golem'), monGeo.get('golem'), monGeo.get('lich')]);
  expect(bodies()).not.toContain(plain);
  expect(view.beasts.bossSwap).toBe(false);
  expect(view.beasts.mons.get(1)?.mesh.userData.barY).toBe(3);
});

test('whoever comes into view is seen at once when the camera moves, and otherwise within a tenth of a second', () => {
  const { view, run } = stage('brute', false);
  const seen = (): boolean | undefined => view.beasts.mons.get(1)?.mesh.visible;
  const look = (inView: boolean, swept: boolean, seconds: number): void => {
    view.inView = () => inView;
    view.swept = swept;
    run(seconds);
  };
  look(false, true, 1 / 30);
  expect(seen()).toBe(false);
  look(true, true, 1 / 30);
  expect(seen()).toBe(true);
  look(false, true, 1 / 30);
  look(true, false, 4 / 30);
  expect(seen()).toBe(true);
});

test('out of view one figure is made now and then, and of those in view as many as a frame has time for', () => {
  const { view, city, monster, run } = stage('brute', false);
  city.monsters.push(...[2, 3, 4, 5, 6].map((id) => ({ ...monster, id })));
  const clock = vi.spyOn(performance, 'now').mockReturnValue(0);
  view.swept = true;
  view.inView = () => false;
  run(4 / 30);
  expect(view.beasts.mons.size).toBe(2);
  view.inView = () => true;
  let now = 0;
  clock.mockImplementation(() => (now += 1000));
  run(1 / 30);
  expect(view.beasts.mons.size).toBe(3);
  clock.mockReturnValue(0);
  run(1 / 30);
  expect(view.beasts.mons.size).toBe(6);
  clock.mockRestore();
});
