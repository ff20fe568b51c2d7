/*
 * Poses a hero who digs: veinOf finds his vein, and digAtVein swaps weapon for pick, swings it by
 * the view's clock and sets off sparks and sound at each stroke. The figure's digF holds the last
 * phase and also tells that he was digging.
 */
import { type BufferGeometry, Mesh } from 'three';
import type { City } from '../core/types/city';
import type { Hero } from '../core/types/hero';
import { boxAt, drumAt } from '../models/buildings/kit/forms';
import { tuckPose } from '../models/heroes/poses';
import { joinParts, meshCache } from '../models/kit';
import { DEPTHS } from '../sim/veins';
import type { CityView } from './city';
import type { HeroFigure } from './types';

/** Heroes at a vein in the Depths: they lay their weapon aside and swing a pick. */

const CYCLE = 1.15;
/** Share of a stroke at which the pick strikes. */
const STRIKES = 0.72;
const SPARKS = [0xffd040, 0x8ac8ff, 0xff9a5a, 0xc08aff] as const;
const HEARD = 70;
const SPARKED = 90;

interface Vein {
  readonly id: number;
  readonly x: number;
  readonly z: number;
  readonly k: number;
}

export function veinOf(city: City, hero: Hero): Vein | undefined {
  // A vein that has gone from the list gives undefined too, and digAtVein then puts the pick away.
  if (hero.state !== 'hunting' || hero.zone !== DEPTHS || hero.mine?.v === undefined) return;
  return city.mine?.veins.find(({ id }) => id === hero.mine?.v);
}

const pick = (): BufferGeometry =>
  meshCache('pick', () =>
    joinParts([
      drumAt(0.03, 0.035, 0.95, 6, 0x8a5a33, 0.45, 0, 0, { rz: Math.PI / 2 }),
      boxAt(0.07, 0.62, 0.07, 0x9aa2ac, 0.9, 0, 0),
      boxAt(0.06, 0.16, 0.05, 0xd0d6dc, 0.86, 0.36, 0, { rz: 0.35 }),
      boxAt(0.06, 0.16, 0.05, 0xd0d6dc, 0.86, -0.36, 0, { rz: -0.35 }),
    ]),
  );

/** The pick hangs beside the weapon and takes its place. */
function pickOf(view: CityView, figure: HeroFigure): Mesh {
  // The order of children counts: 0 is the weapon, 1 the pick, which is made at the first dig and
  // afterwards only hidden.
  const held = figure.weapon.children[1];
  if (held instanceof Mesh) return held;
  const mesh = new Mesh(pick(), view.lambert);
  figure.weapon.add(mesh);
  return mesh;
}

function strike(view: CityView, figure: HeroFigure, vein: Vein): void {
  if (view.fxLow || view.dist > SPARKED) return;
  const [x, z] = [figure.x + Math.cos(figure.face), figure.z - Math.sin(figure.face)];
  view.fx.burst(x, z, SPARKS[vein.k] ?? SPARKS[0], 9, 3.4, 0.11, 0.7);
  view.fx.burst(x, z, 0x5e5048, 3, 2.4, 0.07, 0.65);
  if (Math.hypot(x - view.target.x, z - view.target.z) < view.dist && view.dist < HEARD) view.onSfx('pickHit', [x, z]);
}

export function digAtVein(
  view: CityView,
  figure: HeroFigure,
  vein: Vein | undefined,
  moving: boolean,
  id: number,
): void {
  const blade = figure.weapon.children[0];
  if (!vein || moving) {
    // The clean-up runs once, on the first frame after digging, so it doesn't disturb the poses of
    // other heroes.
    if (figure.digF === undefined) return;
    delete figure.digF;
    tuckPose(figure.body, 0);
    pickOf(view, figure).visible = false;
    if (blade) blade.visible = true;
    return;
  }
  // The id shifts the phase, so that heroes side by side don't swing in step.
  const phase = (view.time / CYCLE + 0.37 * id) % 1;
  const before = figure.digF ?? phase;
  figure.digF = phase;
  const tool = pickOf(view, figure);
  tool.visible = true;
  if (blade) blade.visible = false;
  // Slowly up, quickly down, and a moment's rest in the rock.
  const high = phase < STRIKES ? Math.sin((phase / STRIKES) * Math.PI * 0.5) : Math.max(0, 1 - (phase - STRIKES) * 12);
  tool.position.set(0.2, 0.75 + 0.25 * high, 0.3);
  tool.rotation.z = -0.7 + 1.9 * high;
  const lean = 0.12 - 0.28 * (1 - high);
  // Added to the angle already there, so the body must be posed afresh before each call, or the
  // lean would pile up.
  figure.body.rotation.z += lean;
  figure.weapon.rotation.z = figure.body.rotation.z;
  // Strikes once a cycle, when the phase passes 0.72, as from 0.70 to 0.74. A long frame from 0.70
  // to 0.05 counts as well, since the phase has wrapped.
  if (before < STRIKES && (phase >= STRIKES || phase < before)) strike(view, figure, vein);
  if (!view.fxLow) view.act.anim = true;
}
