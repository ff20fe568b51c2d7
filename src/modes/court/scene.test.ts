import { CircleGeometry, InstancedMesh, Mesh, RingGeometry, Texture, Vector3, type WebGLRenderer } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { COURT_SIDE, isTrap, SIEGE_DT, T_HILL } from '../../core/tables/courtgrid';
import { courtTerrain } from '../../game/court/court';
import { autoPlan } from '../../game/court/courtgen';
import { newKk, queueOrders } from '../../game/court/siege/state';
import { siegeStep } from '../../game/court/siege/step';
import { fighter, randomSetup, smallCourt } from '../../game/court/siege/testcourt';
import type { CourtState } from '../../game/court/siege/types';
import { atOnce } from '../../settings/slices';
import { type CourtScene, raiseCourt } from './scene';

// Without a page there is no picture of the land, nor of broken ground.
vi.mock('../../art/drawing/paint', async (paint) => ({
  ...(await paint<typeof import('../../art/drawing/paint')>()),
  canvasPen: () => ({ scale: () => {}, fillRect: () => {}, canvas: null }),
  canvasTexture: () => new Texture(),
  tileTexture: () => new Texture(),
  radialBlot: () => {},
}));
vi.mock('./land/groundpaint', () => ({ paintLand: () => [], paintBuilt: () => {} }));
vi.mock('../../art/combat/kit', async (kit) => ({
  ...(await kit<typeof import('../../art/combat/kit')>()),
  shadowTexture: () => null,
}));

interface Label {
  className: string;
  readonly style: Record<string, unknown>;
}
const layer = new Set<Label>();

function label(): Label & Record<string, unknown> {
  const made = {
    className: '',
    textContent: '',
    parentElement: null,
    getContext: () => null,
    style: { setProperty: () => {} },
    remove: () => void layer.delete(made),
  };
  return made;
}

beforeEach(() => void vi.stubGlobal('document', { createElement: label }));
afterEach(() => {
  vi.unstubAllGlobals();
  layer.clear();
});

function sceneOf(state: CourtState, showTraps: boolean): CourtScene {
  const renderer = {
    domElement: { getBoundingClientRect: () => ({ left: 0, top: 0, width: 800, height: 400 }) },
    shadowMap: { enabled: true },
    setRenderTarget: () => {},
    render: () => {},
    compileAsync: async () => {},
  };
  const page = { append: (el: Label) => void layer.add(el) };
  const stage = [renderer as unknown as WebGLRenderer, page as unknown as HTMLElement] as const;
  return atOnce(raiseCourt(...stage, state, { showTraps, palette: undefined, sexOf: female }));
}

const female = (unit: number): boolean => unit % 2 > 0;

test.each([3, 4, 8])('siege %i is drawn to its end, and shows no trap before it is found', (seed) => {
  const setup = randomSetup(seed);
  const { evs } = autoPlan(setup, courtTerrain(setup.terr), 'flat');
  const state = newKk(setup, evs);
  const scene = sceneOf(state, false);
  scene.setPlan(state, new Map(evs.flatMap((event) => (event.k === 'drop' ? [[event.u, event] as const] : []))));
  expect([...layer].filter(({ className }) => className === 'kkvlab')).toHaveLength(
    setup.att.length + (setup.eng?.length ?? 0),
  );
  while (!state.end) {
    queueOrders(state, state.tick === 300 ? setup.att.map((_, u) => ({ t: 300, k: 'ult', u })) : []);
    siegeStep(state);
    scene.frame(state, SIEGE_DT, state.fx, 0, true, female);
    for (const b of state.b) {
      if (isTrap(b.k) && !b.seen) expect(scene.bv[b.id]?.root.visible, `${b.k} of ${state.t}`).toBe(false);
    }
  }
  for (let i = 0; i < 300; i++) scene.frame(state, SIEGE_DT, [], -1, false, female);
  for (const unit of state.u) {
    const { x = 0, y = 0, z = 0 } = scene.units.get(unit.i)?.root.position ?? {};
    expect(Number.isFinite(x + y + z), `unit ${unit.i}`).toBe(true);
    // Nobody is left lying about, and whoever stands does so where the siege has him.
    if (unit.out) expect(scene.units.get(unit.i)?.root.visible).toBe(false);
    else if (unit.dep) expect(Math.hypot(x - unit.x + COURT_SIDE / 2, z - unit.z + COURT_SIDE / 2)).toBeLessThan(1.5);
  }
  scene.dispose();
  expect([...layer].filter(({ className }) => className === 'kkvlab')).toEqual([]);
});

test('who marches on one spot is seen side by side, and the siege knows nothing of it', () => {
  const state = newKk(
    smallCourt(
      [],
      ['tank', 'warrior', 'healer', 'mage'].map((cls) => fighter(cls)),
    ),
  );
  const scene = sceneOf(state, true);
  for (const unit of state.u) Object.assign(unit, { dep: true, x: 20.5, z: 20.5 });
  const before = structuredClone(state.u);
  for (let i = 0; i < 60; i++) scene.frame(state, SIEGE_DT, [], -1, true, female);
  const at = state.u.map(({ i }) => scene.units.get(i)?.root.position ?? new Vector3());
  const gaps = at.flatMap((a, i) => at.slice(i + 1).map((b) => a.distanceTo(b)));
  expect(Math.min(...gaps)).toBeGreaterThan(0.8);
  expect(state.u).toEqual(before);
});

test('one stands where the court is: on walls, through gates, over rubble, up a bridge', () => {
  const wall = [10, 11, 12].map((x) => ({ k: 'wall', x, z: 20 }));
  const state = newKk(smallCourt([...wall, { k: 'gate', x: 13, z: 20 }], [fighter('warrior')]));
  const scene = sceneOf(state, true);
  const hero = state.u[0];
  const gate = state.b.findIndex(({ k }) => k === 'gate');
  const section = state.sec.find((one) => !one.gate);
  if (!hero || !section) throw new Error('nobody is here');
  const guard = { ...hero, side: 1, top: gate } as const;
  const high = (x: number, z: number, unit?: typeof hero): number =>
    Math.round(100 * scene.gy(state, x, z, unit)) / 100;
  expect([high(-1, 5), high(13.5, 20.5, hero), high(13.5, 20.5, guard)]).toEqual([0.2, 0.2, 2.27]);
  expect(high(11.5, 20.5)).toBe(1.64);
  section.bridge = 20 * COURT_SIDE + 11;
  expect(high(11.5, 19.6, hero)).toBeGreaterThan(1);
  expect(high(11.5, 19.6, guard)).toBe(0.2);
  section.bridge = -1;
  for (const id of section.bs) Object.assign(state.b[id] ?? {}, { dead: true });
  state.rub[20 * COURT_SIDE + 11] = 1;
  expect([high(10.5, 20.5), high(11.5, 20.5)]).toEqual([0.2, 0.34]);
});

test('the stone of a catapult lands once; what explodes there later is a blast of its own', () => {
  const state = newKk(smallCourt([], [fighter('warrior')], { eng: [{ k: 'cat', lv: 1 }] }));
  const scene = sceneOf(state, true);
  const blasts = (): number => scene.fx.shapes.booms.filter(({ m }) => m.visible).length;
  const frame = (...fx: CourtState['fx']): void => scene.frame(state, SIEGE_DT, fx, -1, true, female);
  const at = { x: 20.25, z: 30.5 };
  frame({ k: 'fire', u: 1, b: -1, v: -1, land: 1, ...at });
  frame({ k: 'boom', r: 1.6, ...at });
  expect(blasts()).toBe(0);
  frame({ k: 'boom', r: 1.6, ...at }, { k: 'die', u: 99 }, { k: 'down', b: 99 });
  expect(blasts()).toBe(1);
});

test('what marks a place lies on its hill: where a group was sent, what an engine aims at, ground that burns', () => {
  const state = newKk(smallCourt([], [fighter('warrior')]));
  state.terr.fill(T_HILL);
  const scene = sceneOf(state, true);
  state.focus[0] = state.stone;
  state.fires.push({ b: state.stone, x: 10.5, z: 10.5, r: 1.5, dps: 0, end: 9 });
  scene.setAims(state, [{ x0: 2, z0: 2, b: state.stone }]);
  scene.frame(state, SIEGE_DT, [], -1, true, female);
  const marks: number[] = [];
  scene.scene.traverseVisible((part) => {
    if (!(part instanceof Mesh) || part instanceof InstancedMesh) return;
    const { geometry, position } = part;
    if (geometry instanceof RingGeometry || geometry instanceof CircleGeometry) marks.push(position.y);
  });
  expect(marks).toHaveLength(3);
  expect(Math.min(...marks)).toBeGreaterThan(scene.gy(state, 10.5, 10.5));
});

test('what lies on the ground when a hero unleashes himself lies above it', () => {
  const state = newKk(smallCourt([], [fighter('warrior')]));
  const scene = sceneOf(state, true);
  Object.assign(state.u[0] ?? {}, { dep: true, x: 20.5, z: 20.5 });
  scene.frame(state, SIEGE_DT, [{ k: 'ult', u: 0 }], -1, true, female);
  const { rings, cracks } = scene.fx.shapes;
  const heights = [...rings, ...cracks].flatMap(({ m }) => (m.visible ? m.getWorldPosition(new Vector3()).y : []));
  expect(heights.length).toBeGreaterThan(1);
  expect(Math.min(...heights)).toBeGreaterThan(scene.gy(state, 20.5, 20.5));
});
