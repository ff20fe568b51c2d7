import { PerspectiveCamera } from 'three';
import { afterAll, expect, test, vi } from 'vitest';
import { CityCam, focus, goDeep, leaveDeep, leaveFront, panBy, updateCamera } from '../../city/camera';
import type { CityView } from '../../city/city';
import { zoneCentre } from '../../core/map/zonegeo';
import { depthsPos } from '../../core/tables/depths';
import { cityZones } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Point } from '../../core/types/hero';
import type { Selection } from '../../core/types/selection';
import type { GameUi } from '../gameui';

// Where the camera goes doesn't hang on what the panels say.
vi.stubGlobal('matchMedia', () => ({ matches: false }));
vi.stubGlobal('innerWidth', 1440);
vi.stubGlobal('innerHeight', 900);
vi.doMock('../../windows/selection/frame', () => ({ renderSide() {}, compactSel: () => true }));
const { selectThing } = await import('./selection');
const { cityActions } = await import('../actions/city');
const { frameActions } = await import('../actions/frame');
afterAll(() => vi.unstubAllGlobals());

/** A page without its panels, over a city with one hero and one monster. */
function page(world: 0 | 1) {
  const [hero, monster] = [
    { id: 1, x: 0, z: 0 },
    { id: 2, x: 0, z: 0 },
  ];
  const zones = cityZones({ world });
  const view = {
    cam: new CityCam(),
    zones,
    shows: {},
    depths: { mouthAt: [] },
    time: 1,
    follow: null,
    selected: null,
    camera: new PerspectiveCamera(),
    people: { heroes: new Map([[1, hero]]) },
    beasts: { mons: new Map() },
    invalidate() {},
  } as unknown as CityView;
  view.focus = (...where) => focus(view, ...where);
  const element = { classList: { add() {}, remove() {} }, querySelector: () => null };
  const ui = {
    view,
    s: { world, heroes: [hero], monsters: [monster] },
    moveFrom: -1,
    cache: new WeakMap(),
    side: element,
    selbar: element,
    root: element,
    eventCard: {},
    windows: { cube: {}, side: { fold() {} }, heroes: {} },
    select: (sel: Selection | null, led = false) => selectThing(ui, sel, led),
  } as unknown as GameUi;
  const press = (act: string, value: number): void => {
    const button = { ...cityActions, ...frameActions }[act];
    const run = typeof button === 'function' ? button : button?.run;
    run?.(ui, String(value), element as unknown as HTMLElement);
    updateCamera(view, ui.s as City, 0.1);
  };
  return { view, press, hero, monster, zones };
}

const LANDS = ['home', 'front', 'Depths'] as const;

const seenLand = ({ inDeepCam, inFront }: CityCam) => (inDeepCam ? 'Depths' : inFront ? 'front' : 'home');

/** The camera is in that land, at that point, and a small drag leaves it there. */
function expectAt(view: CityView, land: (typeof LANDS)[number], [x, z]: Point): void {
  const { cam } = view;
  panBy(view, 1, 0);
  expect([seenLand(cam), view.depths.deepOn ?? false, cam.deepSave !== null]).toEqual([
    land,
    ...Array(2).fill(land === 'Depths'),
  ]);
  expect(Math.hypot(cam.target.x - x, cam.target.z - z)).toBeLessThan(2);
}

test.each([
  ['the home city', 0],
  ['the New Realm', 1],
] as const)('"Show", "Go to zone" and "Follow" lead into each land and out of it: %s', (_, world) => {
  const { view, press, hero, monster, zones } = page(world);
  const far = zones.findIndex(({ front }) => front);
  const near = zones.findIndex(({ front, belt }) => !front && belt === undefined);
  const zoneAt = (zone: number): Point => zoneCentre(zones[zone] as (typeof zones)[number]);
  const spots = { home: zoneAt(near), front: zoneAt(far), Depths: depthsPos(60, -40) };
  for (const from of LANDS) {
    for (const to of LANDS) {
      const at = spots[to];
      for (const act of ['selHero', 'heroVisit', 'focusMon', 'focusZone', 'follow']) {
        if (act === 'focusZone' && to === 'Depths') continue;
        view.focus(...spots[from]);
        for (const one of [hero, monster]) [one.x, one.z] = at;
        press(act, act === 'focusZone' ? (to === 'front' ? far : near) : act === 'focusMon' ? monster.id : hero.id);
        expectAt(view, to, at);
      }
    }
    view.focus(...spots[from]);
    // Who is followed changes lands by himself.
    press('follow', hero.id);
    for (const to of [...LANDS, 'home'] as const) {
      [hero.x, hero.z] = spots[to];
      updateCamera(view, {} as City, 0.1);
      expect([view.follow, seenLand(view.cam)]).toEqual([hero.id, to]);
    }
    expectAt(view, 'home', spots.home);
  }
  // The bars lead back: from below to where he stood before.
  view.focus(...spots.front);
  goDeep(view);
  leaveDeep(view);
  expectAt(view, 'front', spots.front);
  leaveFront(view);
  expectAt(view, 'home', [0, 0]);
});
