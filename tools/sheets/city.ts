import { canvas } from '../../src/modes/mapkit/canvas';
import { lookAt, raiseScene, type Scene, setHour } from '../gallery/scene';

/** The game's own city as the start screen shows it. */

type Size = readonly [width: number, height: number];

interface Sight {
  readonly hour: number;
  /** x, z, distance, turn and tilt. */
  readonly cam: readonly number[];
}

/** The castle stands left of the middle, beside the form, and no higher than where a phone held sideways cuts the picture. */
export const START: Readonly<Record<string, Sight>> = {
  morning: { hour: 7, cam: [11, -7, 48, 0.55, 0.58] },
  evening: { hour: 18, cam: [13.8, -2.9, 44, -0.4, 0.36] },
  night: { hour: 21, cam: [11, -7, 44, 0.55, 0.5] },
};
const SIZE: Size = [1440, 900];

/** Until figures, shadows and detail have settled nobody looks: small pictures are drawn sooner. */
const SMALL: Size = [64, 36];
const FRAMES = 20;

let scene: Promise<Scene> | undefined;

export async function cityPicture({ hour, cam }: Sight): Promise<HTMLCanvasElement> {
  scene ??= raiseScene(hour, 'tools/gallery/grown', { cam, rain: 0 });
  const { view, city, canvas: drawn, show } = await scene;
  setHour(view, hour);
  lookAt(view, cam);
  for (const fixed of [SMALL, SIZE]) {
    view.fixed = fixed;
    view.resize();
    for (let frame = fixed === SMALL ? 0 : FRAMES - 3; frame < FRAMES; frame++) await show();
  }
  // What is drawn can be read only until the page comes to rest.
  view.resize();
  view.update(city, 0, []);
  const picture = canvas(...SIZE);
  picture.getContext('2d')?.drawImage(drawn, 0, 0, ...SIZE);
  return picture;
}
