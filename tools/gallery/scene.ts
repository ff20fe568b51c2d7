import { newCity } from '../../src/core/state/newcity';
import type { City } from '../../src/core/types/city';
import { MODELS } from './exports';
import { fromFixture } from './fixture';
import { loadStyles } from './styles';

/** What the gallery needs of the city's view. */
interface SceneView {
  readonly light: {
    /** 0.25 is noon, 0.75 midnight. */
    dayPhase: number | null;
  };
  readonly weather: { rainForce: number | undefined };
  readonly cam: { yaw: number; pitch: number };
  readonly wilds: { readonly state: 'bare' | 'growing' | 'grown' };
  fixed: readonly [width: number, height: number] | null;
  resize(): void;
  update(city: City, dt: number, events: readonly unknown[]): void;
  focus(x: number, z: number, distance?: number): void;
}
type SceneViewClass = new (
  canvas: HTMLCanvasElement,
  fx: HTMLElement,
  labels: HTMLElement,
  world?: number,
  site?: City['sky'],
) => SceneView;

/** How the city is looked at: `cam` is x, z, distance, turn and tilt; `rain` 0 to 1. */
interface SceneLook {
  readonly cam: readonly number[];
  readonly rain: number;
}

const FRAME = 1 / 30;

function layer(tag: string, id: string): HTMLElement {
  const element = document.createElement(tag);
  element.id = id;
  document.body.append(element);
  return element;
}

/** Runs before each frame: moves the camera or the city, and answers what happens in it. */
export type SceneDirector = (view: SceneView, city: City, frame: number) => readonly unknown[] | undefined;

/** The city at an hour of the day, 0 to 24, with its land grown; `show` draws a frame of it. */
export interface Scene {
  readonly view: SceneView;
  readonly city: City;
  readonly canvas: HTMLCanvasElement;
  show(events?: readonly unknown[]): Promise<void>;
}

export function setHour(view: SceneView, hour: number): void {
  view.light.dayPhase = (hour / 24 + 0.75) % 1;
}

export function lookAt(view: SceneView, cam: readonly number[]): void {
  const [x = 0, z = 0, dist, yaw, pitch] = cam;
  if (cam.length > 1) view.focus(x, z, dist);
  if (yaw !== undefined) view.cam.yaw = yaw;
  if (pitch !== undefined) view.cam.pitch = pitch;
}

export async function raiseScene(hour: number, fixture: string, look: SceneLook): Promise<Scene> {
  await loadStyles();
  const module = await MODELS.modules['/src/city/city.ts']?.();
  const CityView = module?.CityView as SceneViewClass | undefined;
  if (!CityView) throw new Error('src/city/city.ts has no CityView yet.');
  const grown = await MODELS.modules['/src/city/grown.ts']?.();
  await (grown?.loadGrown as (() => Promise<void>) | undefined)?.();
  const own = fixture ? ((await fromFixture(fixture, 'city')) as City | undefined) : undefined;
  const city = own ?? newCity(7);
  const canvas = layer('canvas', 'game') as HTMLCanvasElement;
  const view = new CityView(canvas, layer('div', 'fx'), layer('div', 'labels'), city.world, city.sky);
  setHour(view, hour);
  if (look.rain) view.weather.rainForce = look.rain;
  lookAt(view, look.cam);
  const show = async (events: readonly unknown[] = []): Promise<void> => {
    view.update(city, FRAME, events);
    await new Promise(requestAnimationFrame);
  };
  // While the land around the walls grows nobody looks: small pictures are drawn sooner.
  view.fixed = [64, 36];
  view.resize();
  while (view.wilds.state !== 'grown') await show();
  view.fixed = null;
  view.resize();
  return { view, city, canvas, show };
}

/**
 * The city, standing still. A fixture may export another `city`, a `director()` that answers a `SceneDirector`, and the
 * number of `frames`.
 */
export async function showScene(hour: number, fixture: string, look: SceneLook): Promise<void> {
  const { view, city, show } = await raiseScene(hour, fixture, look);
  const director = fixture ? ((await fromFixture(fixture, 'director')) as SceneDirector | undefined) : undefined;
  const frames = fixture ? ((await fromFixture(fixture, 'frames')) as number | undefined) : undefined;
  // Some frames let figures find their places and shadows and detail settle.
  for (let frame = 0; frame < (frames ?? 20); frame++) await show(director?.(view, city, frame));
}
