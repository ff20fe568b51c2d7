import { beforeEach, expect, test, vi } from 'vitest';
import { PORTAL_PLOT } from '../../core/map/layout';
import { newHero } from '../../core/state/hero';
import { newCity } from '../../core/state/newcity';
import { STEP_DT } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { News } from '../../core/types/news';
import { warpOut } from '../../game/heroes/warp';
import { spokenNews } from '../../game/news/spokennews';
import { dispatchCommand } from '../../game/orders/commands';
import { viewEvents } from '../../game/step/events';
import { stepWorld } from '../../game/step/step';
import { buttonOf } from '../../windows/action';
import { cityActions } from '../actions/city';
import type { Shell } from '../context';
import type { GameUi } from '../gameui';
import { atItsPlace } from '../hud/speak';
import { simEventFx } from './simfx';

const heard = vi.hoisted(() => [] as string[]);
vi.mock('../../art/sound/mixer', () => ({ playCue: (cue: string) => heard.push(cue) }));
vi.mock('../../windows/dialogs/promise', () => ({ armPromise: () => {} }));

let root: City;
let realm: City;

beforeEach(() => {
  root = newCity(1);
  realm = newCity(2, 1);
  root.realm = realm;
  viewEvents.length = heard.length = 0;
});

function build(city: City, type: string): void {
  Object.assign(city.plots[5] ?? {}, { type, level: 0, build: { to: 1, start: 0, end: city.time } });
}

function playAll(shownCity: City, skfx = { heard: false }, inLair = false, finished: readonly number[] = []): string[] {
  const toasts: string[] = [];
  const w = shownCity === root ? 0 : 1;
  const side = { finished: new Set(finished) };
  const ui = { w, home: root, s: shownCity, watching: null, windows: { side } } as unknown as GameUi;
  ui.tell = (news) => toasts.push(atItsPlace(ui, spokenNews(news)).text) > 0;
  const view = { cam: { target: { x: 0, z: 0 }, dist: 60 }, skfx, inLair };
  const shell = { root, shownCity, ui, watchId: null, view };
  for (const event of viewEvents) simEventFx(shell as unknown as Shell, event);
  return toasts;
}

test('each city names its own buildings; the one that is not on screen is named itself and stays silent', () => {
  build(root, 'inn');
  build(realm, 'workshop');
  stepWorld(root, STEP_DT);
  expect(viewEvents.filter(({ t }) => t === 'built').map(({ realm: mark }) => mark)).toEqual([undefined, true]);
  const atHome = playAll(root);
  expect(atHome).toEqual([expect.stringMatching(/^[^:]*Inn/), expect.stringMatching(/New Realm: .*Workshop/)]);
  expect(heard).toEqual(['build']);
  expect(playAll(realm)).toEqual([expect.stringMatching(/Old Realm: .*Inn/), expect.stringMatching(/^[^:]*Workshop/)]);
});

test('whoever has finished a house himself isn’t told of it, unless he looks elsewhere', () => {
  build(root, 'inn');
  stepWorld(root, STEP_DT);
  const own = (shown: City): number => playAll(shown, undefined, false, [5]).length;
  expect([own(root), own(realm)]).toEqual([0, 1]);
});

test('of a hero who goes to the New Realm the lord hears once, in whichever city he is', () => {
  Object.assign(root.plots[PORTAL_PLOT] ?? {}, { type: 'warp', level: 1 });
  root.goods.ley = 1;
  root.treasury = 1e9;
  const hero = newHero(root, 90, 'warrior', 'brave');
  root.heroes.push(hero);
  warpOut(root, hero);
  stepWorld(root, STEP_DT);
  expect(realm.heroes).toHaveLength(1);
  expect(playAll(root)).toEqual([expect.stringContaining(`${hero.name} warped to`)]);
  expect(playAll(realm)).toEqual([expect.stringContaining(`${hero.name} arrived in`)]);
});

test('what an order changes belongs to the city that was ordered', () => {
  build(realm, 'workshop');
  dispatchCommand(root, 1, 'cancelBuild', [5]);
  expect(viewEvents).toEqual([{ t: 'build', plot: 5, realm: true }]);
  viewEvents.length = 0;
  build(root, 'inn');
  dispatchCommand(root, 0, 'cancelBuild', [5]);
  expect(viewEvents).toEqual([{ t: 'build', plot: 5 }]);
});

test('the cue of a cast stands in only where skills have no sound of their own', () => {
  viewEvents.push(
    { t: 'skill', id: 1, sk: 'ma_meteor', x: 0, z: 0, tx: 3, tz: 0 },
    { t: 'skill', id: 1, sk: 'ma_meteor', x: 90, z: 0, tx: 93, tz: 0 },
  );
  playAll(root, { heard: true });
  expect(heard).toEqual([]);
  playAll(root);
  expect(heard).toEqual(['skill']);
});

test('whoever watches a battle on its own ground hears nothing of his square', () => {
  viewEvents.push({ t: 'coin', x: 0, z: 2, amount: 5, kind: 'shop' });
  playAll(root, undefined, true);
  expect(heard).toEqual([]);
  playAll(root);
  expect(heard).toEqual(['coin']);
});

test('a tournament in the old city is watched from the New Realm, too', () => {
  const match = { won: true, rival: 'Kara', reward: 40, fame: 1, grand: true, ours: [], theirs: [], timeline: [] };
  root.arena.last = { ...match, season: 5, ratingDelta: 9 };
  const told: News[] = [];
  const onWatchFight = vi.fn();
  const ui = { w: 1, home: root, s: realm, onWatchFight, tell: (news: News) => told.push(news) } as unknown as GameUi;
  const shell = { root, shownCity: realm, ui, watchId: null } as unknown as Shell;
  simEventFx(shell, { t: 'arena', match: root.arena.last });
  const [card] = told.map((news) => atItsPlace(ui, news));
  buttonOf(cityActions[card?.watch?.act ?? ''] ?? (() => {})).run(ui, '', {} as Element);
  expect(onWatchFight).toHaveBeenCalledWith(expect.objectContaining({ title: expect.stringContaining('Kara') }));
});
