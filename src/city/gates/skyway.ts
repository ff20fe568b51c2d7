import { beyondRing } from '../../core/map/zonegeo';
import { smoothstep } from '../../core/math';
import { PORTAL_SPOTS, SKY_DECK } from '../../core/tables/worldboss';
import type { Hero, Point } from '../../core/types/hero';
import type { CityView } from '../city';
import type { HeroFigure } from '../types';

/** The way to the great isle in the sky: up to an islet, through its gate, and back. */

/** From the first distance of an islet's middle they rise, at the second they are over its grass. */
const RISE = { from: 64, to: 24 };
/** Around the gate on the great isle. */
const ARRIVAL = 16;
const FLASH = 0xbfe8ff;

/** How far up a traveller is, 0 on the land to 1 on an islet. */
function onSkyDeck(x: number, z: number): number {
  let least = RISE.from;
  for (const [px, pz] of PORTAL_SPOTS) least = Math.min(least, Math.hypot(x - px, z - pz));
  return 1 - smoothstep(RISE.to, RISE.from, least);
}

function flash(view: CityView, [x, z]: Point): void {
  const [ax, az] = view.places.great?.arrive ?? [0, 0];
  const deck = onSkyDeck(x, z) > 0.5;
  const height = deck ? SKY_DECK : 0;
  if (!deck && Math.hypot(x - ax, z - az) > ARRIVAL) return;
  if (!view.inView(x, height + 4, z, 8)) return;
  view.fx.burst(x, z, FLASH, view.fxLow ? 10 : 26, 5, 0.22, height + 4.4);
  view.fx.sparkle(x, z, 0xffffff, view.fxLow ? 6 : 16, 3, height + 1);
  view.drawing.act.anim = true;
}

/** Lifts a hero who is on his way up or down, and shows him pass the gate. */
export function skyWay(view: CityView, { x, z, path }: Hero, figure: HeroFigure): void {
  const far = beyondRing(x, z);
  if (figure.far !== undefined && figure.far !== far) {
    figure.skyT = !far && onSkyDeck(x, z) > 0.5;
    flash(view, [figure.x, figure.z]);
    flash(view, [x, z]);
  }
  figure.far = far;
  const deck = far ? 0 : onSkyDeck(x, z);
  if (deck === 0) figure.skyT = false;
  const [toX = x, toZ = z] = path.slice(-2);
  figure.lift = figure.skyT || beyondRing(toX, toZ) ? SKY_DECK * deck : 0;
}
