import { Vector3 } from 'three';
import { t as text } from '../../core/i18n';
import { wrapAngle } from '../../core/math';
import type { CubeRoundResult } from '../../core/types/cube';
import { isEyeDay } from '../../game/cube/record';
import { banner, feed } from './hud';
import { crossed } from './marks';
import { eyeBeamMesh, eyePillar, eyeSprite } from './paintings';
import type { CubeRealmView, TowerView } from './types';
import { fxOk, sfx, tn } from './viewkit';

/** The King's Eye: by day it marks the tower that he will pound, at night the one that he is pounding. */

const OPENS = 4;
/** At night the King looks up once he is on his feet. */
const GLANCE = 7.4;
const GEM = [0, 5.3, -1.1] as const;

interface EyeNight {
  readonly i: number;
  readonly open: boolean;
  readonly night: boolean;
  readonly boss: boolean;
  readonly round: CubeRoundResult | null;
}

/** Id of the tower under the Eye, undefined for none. */
function watched(view: CubeRealmView, { i, open, night, boss, round }: EyeNight): number | undefined {
  if (!open) return undefined;
  if (night) return boss && !view.boss?.gone ? round?.kr?.t : undefined;
  return isEyeDay(i) ? (round?.kt ?? view.run?.kt) : undefined;
}

const from = new Vector3();
const to = new Vector3();

function turnThrone(view: CubeRealmView, dt: number, tv: TowerView | undefined): void {
  const { throneG } = view;
  const wanted = tv ? Math.atan2(tv.x - throneG.position.x, tv.z - throneG.position.z) : 0;
  view.throneA = wrapAngle(view.throneA + wrapAngle(wanted - view.throneA) * Math.min(1, 1.2 * dt));
  throneG.rotation.y = view.throneA;
}

function showEye(view: CubeRealmView, tv: TowerView, night: boolean): void {
  if (!view.eyeSp) {
    view.eyeSp = eyeSprite();
    view.eyeMat = view.eyeSp.material;
    view.eyePil = eyePillar();
    view.eyeBeam = eyeBeamMesh();
    view.scene.add(view.eyeSp, view.eyePil, view.eyeBeam);
  }
  const { eyeSp, eyePil, eyeBeam, time } = view;
  const y = Math.floor(tv.top) * 0.5 + 4.8 + 0.25 * Math.sin(1.6 * time);
  eyeSp.visible = true;
  eyeSp.position.set(tv.x, y, tv.z);
  eyeSp.scale.setScalar(2.75 + 0.15 * Math.sin((night ? 6 : 3) * time));
  if (eyePil) {
    eyePil.visible = !view.lo;
    eyePil.position.set(tv.x, y + 20, tv.z);
  }
  if (!eyeBeam) return;
  eyeBeam.visible = !view.lo && !night;
  if (!eyeBeam.visible) return;
  view.throneG.updateWorldMatrix(true, false);
  view.throneG.localToWorld(from.set(...GEM));
  to.set(tv.x, y, tv.z);
  eyeBeam.position.copy(from);
  eyeBeam.lookAt(to);
  eyeBeam.scale.set(0.12, 0.12, from.distanceTo(to));
}

function tellDay(view: CubeRealmView, tv: TowerView): void {
  const team = tn(tv);
  banner(view, text('kupv.eyeBan', { team }), 'boss', 3.5);
  feed(view, text('kupv.f.eye', { team }), tv.k);
  sfx(view, 'kupGrowl');
  if (!fxOk(view, tv.x, tv.z)) return;
  view.fx.sparkle(tv.x, tv.z, 0xff3a2a, 16, tv.bd.half + 1.5, 0.5);
  view.fx.ring(tv.x, tv.z, 0xff3a2a, tv.bd.half + 4);
}

function tellNight(view: CubeRealmView, tv: TowerView): void {
  feed(view, text('kupv.f.eyeNight', { team: tn(tv) }), tv.k);
  const { x, y, z } = view.kCrown;
  const eye = view.eyeSp?.position;
  if (eye && !view.lo) view.fx.beam(x, y, z, eye.x, eye.y, eye.z);
}

export function stepEye(
  view: CubeRealmView,
  dt: number,
  t: number,
  i: number,
  open: boolean,
  night: boolean,
  boss: boolean,
  round: CubeRoundResult | null,
): void {
  const id = watched(view, { i, open, night, boss, round });
  const tv = id !== undefined && (night || t >= OPENS) ? view.towers.find((one) => one.id === id) : undefined;
  view.eyeK = tv ? tv.k : -1;
  turnThrone(view, dt, tv);
  if (!tv) {
    for (const part of [view.eyeSp, view.eyePil, view.eyeBeam]) if (part) part.visible = false;
    return;
  }
  showEye(view, tv, night);
  if (!night && crossed(view, OPENS)) tellDay(view, tv);
  if (night && view.boss?.g.visible && crossed(view, GLANCE)) tellNight(view, tv);
}
