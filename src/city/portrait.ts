import { borrow } from '../core/borrow';
import type { City } from '../core/types/city';
import { enterLand, standAgain, whereItStands } from './camera';
import type { CityView } from './city';
import { type CameraPose, setCamera } from './flight';

/** A picture of the whole city that outlives it. */

/** From the south, over the gate, with all the walls in sight. */
const POSE: CameraPose = { x: 0, z: 2, dist: 104, yaw: 0.3, pitch: 0.6 };
/** The light of a late morning; 0.25 is noon. */
const MORNING = 0.2;
const [WIDTH, HEIGHT] = [640, 300];
/** Shadows and colours have followed the camera by then. */
const FRAMES = 2;

/** Empty when nothing can be drawn. */
export function portrait(view: CityView, city: City): string {
  const { canvas, drawing, light, weather } = view;
  const pen = Object.assign(document.createElement('canvas'), { width: WIDTH, height: HEIGHT }).getContext('2d');
  if (!pen || view.inBattle) return '';
  const lent = [borrow(light, 'dayPhase'), borrow(weather, 'rainForce'), borrow(view, 'onFrame')];
  const stand = whereItStands(view);
  enterLand(view, POSE.x, POSE.z);
  light.dayPhase = MORNING;
  weather.rainForce = 0;
  view.onFrame = () => setCamera(view, POSE);
  const before = drawing.drawn;
  drawing.whole = before + FRAMES;
  for (let frame = 0; frame < FRAMES; frame++) {
    view.invalidate();
    view.update(city, 0, []);
  }
  for (const giveBack of lent) giveBack();
  standAgain(view, stand);
  if (drawing.drawn === before) return '';
  // The middle of the screen, whatever its shape.
  const scale = Math.min(canvas.width / WIDTH, canvas.height / HEIGHT);
  const [w, h] = [WIDTH * scale, HEIGHT * scale];
  pen.drawImage(canvas, (canvas.width - w) / 2, (canvas.height - h) / 2, w, h, 0, 0, WIDTH, HEIGHT);
  return pen.canvas.toDataURL('image/jpeg', 0.8);
}
