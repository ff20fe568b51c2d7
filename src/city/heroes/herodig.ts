import type { DigSite } from '../../art/figures/mech/record';
import type { LampTarget } from '../../art/figures/minelamp';
import type { MinerFigure, Stroke } from '../../art/figures/miner';
import { tuckPose } from '../../art/models/heroes/poses';
import { clamp } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { inDepths } from '../../core/tables/depths';
import { DEPTHS } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import type { Vein } from '../../game/hunt/veins';
import type { CityView } from '../city';
import { grownParts } from '../grown';
import type { GrownParts } from '../grownparts';
import type { HeroFigure } from '../types';

/** Heroes in the Depths: a lamp on the brow, and a pick in place of the weapon. */

/** Seconds of a stroke. */
const DIG_CYCLE = 1.15;
/** Colour of the pick's head, by the digger's kit. */
const KIT_LOOKS = [0x9aa2ac, 0xc87533, 0xd8dde6, 0xf2c23e, 0x9ad4e4] as const;
/** By the kind of vein. */
const VEIN_SPARK_COLORS = [0xffd040, 0x8ac8ff, 0xff9a5a, 0xc08aff] as const;
const HEARD = 70;
const SPARKED = 90;
/** Where the rock begins, from a vein's middle, and how high it is struck. */
const ROCK = { r: 0.8, y: 0.45 } as const;
const LEAST_REACH = 0.62;
const MOST_REACH = 1.25;

const stroke: Stroke = { lean: 0, shock: 0 };

export function digVein(city: City, hero: Hero): Vein | undefined {
  if (hero.state !== 'hunting' || hero.zone !== DEPTHS || hero.mine?.v === undefined) return;
  return city.mine?.veins.find(({ id }) => id === hero.mine?.v);
}

/** A machine needs more room before the rock than its pilot does. */
export function besideVein({ x, z }: Vein, hero: Hero): { readonly x: number; readonly z: number } {
  const scale = grownParts()?.mechScale(hero.mech?.mk ?? 1) ?? 1;
  const room = ROCK.r + 1.75 * scale * (1 + Math.min(0.3, 0.008 * (hero.level - 1)));
  const far = Math.hypot(hero.x - x, hero.z - z);
  if (far >= room || far === 0) return hero;
  return { x: x + ((hero.x - x) * room) / far, z: z + ((hero.z - z) * room) / far };
}

/** How far ahead and how high the pick strikes. */
function digSpot({ x, z }: Vein, fromX: number, fromZ: number): LampTarget {
  return [clamp(Math.hypot(x - fromX, z - fromZ) - ROCK.r, LEAST_REACH, MOST_REACH), ROCK.y];
}

/** The point of the rock that is nearest to whoever works there. */
export function digSite({ x, z, k }: Vein, fromX: number, fromZ: number): DigSite {
  const far = Math.hypot(fromX - x, fromZ - z) || 1;
  const color = VEIN_SPARK_COLORS[k] ?? VEIN_SPARK_COLORS[0];
  return { x: x + (ROCK.r * (fromX - x)) / far, y: ROCK.y, z: z + (ROCK.r * (fromZ - z)) / far, color };
}

function strike(view: CityView, figure: HeroFigure, { k }: Vein, [reach, height]: LampTarget): void {
  const { cam } = view;
  if (view.fxLow || cam.dist >= SPARKED) return;
  const [x, z] = [figure.x + Math.cos(figure.face) * reach, figure.z - Math.sin(figure.face) * reach];
  view.fx.burst(x, z, VEIN_SPARK_COLORS[k] ?? VEIN_SPARK_COLORS[0], 9, 3.4, 0.11, height + 0.05);
  view.fx.burst(x, z, 0xffe2a0, 5, 2.4, 0.11, height + 0.05);
  view.fx.burst(x, z, 0x5e5048, 3, 2.4, 0.07, height);
  if ((Math.floor(view.time / DIG_CYCLE) + figure.id) % 2 === 0) view.fx.dust(x, z, 0.4, 0x5a4c3e, 5);
  if (cam.dist < HEARD && Math.hypot(x - cam.target.x, z - cam.target.z) < cam.dist) {
    view.onSfx('pickHit', [x, z]);
  }
}

function stopDigging(figure: HeroFigure): void {
  if (figure.digF === undefined) return;
  figure.digF = undefined;
  const { body, weapon, body3, dig } = figure;
  if (dig) dig.group.visible = false;
  tuckPose(body, 0);
  const blade = weapon.children[0];
  if (blade) blade.visible = true;
  if (body3 === 'human') return;
  body.rotation.z = weapon.rotation.z = 0;
  body.scale.x = 1;
}

/** The rig fits one body: another skin or other colours need another. */
function rigOf(view: CityView, figure: HeroFigure, parts: GrownParts): MinerFigure {
  const { geometry } = figure.body;
  if (figure.dig && figure.digG === geometry) return figure.dig;
  figure.dig?.group.removeFromParent();
  const rig = new parts.MinerFigure(view.lambert, figure.body3, geometry.userData.hand, view.heroShadow);
  figure.weapon.add(rig.group);
  figure.dig = rig;
  figure.digG = geometry;
  return rig;
}

/** Swings the pick at a vein; without one, or on the way, he has his own arms and weapon. */
export function digPose(view: CityView, hero: Hero, figure: HeroFigure, vein: Vein | undefined): void {
  const parts = grownParts();
  if (!vein || !parts) {
    stopDigging(figure);
    return;
  }
  const phase = (view.time / DIG_CYCLE + 0.37 * hero.id) % 1;
  const before = figure.digF ?? phase;
  figure.digF = phase;
  const { body, weapon, body3 } = figure;
  const rig = rigOf(view, figure, parts);
  rig.kit(KIT_LOOKS[clamp(hero.mine?.kit ?? 1, 1, KIT_LOOKS.length) - 1] ?? KIT_LOOKS[0]);
  rig.group.visible = true;
  tuckPose(body, 1);
  const blade = weapon.children[0];
  if (blade) blade.visible = false;

  const size = figure.group.scale.y;
  const at = digSpot(vein, figure.x, figure.z);
  rig.pose(phase, at[0] / size, at[1] / size - weapon.position.y, stroke);
  body.rotation.z = body3 === 'human' ? body.rotation.z + stroke.lean : 0.7 * stroke.lean;
  if (body3 === 'egg') {
    body.scale.x = 1 + 0.05 * stroke.shock;
    body.scale.y *= 1 - 0.08 * stroke.shock;
    body.scale.z = 1 + 0.05 * stroke.shock;
  }
  weapon.rotation.z = body.rotation.z;
  const { DIG_STRIKE: blow } = parts;
  if (before < blow && (phase >= blow || phase < before)) strike(view, figure, vein, at);
  if (!view.fxLow) view.drawing.act.anim = true;
}

/** Lit wherever there is no sky: ahead on the way, and on the rock while he digs. High on a machine its lamps do. */
export function headLamp(view: CityView, hero: Hero, figure: HeroFigure, vein: Vein | undefined, rides: boolean): void {
  const parts = grownParts();
  const lit = !figure.dead && inDepths(figure.x, figure.z);
  if (!lit || !parts) {
    if (figure.headLamp) figure.headLamp.visible = false;
    return;
  }
  if (!figure.headLamp) {
    const kind = CLASS_BY_ID[hero.cls]?.body ?? 'human';
    figure.headLamp = new parts.MinerHeadLamp(view.lambert, view.glowMat, kind, view.heroShadow);
    figure.body.add(figure.headLamp.head);
    figure.group.add(figure.headLamp.light.pool);
  }
  const { headLamp: lamp, body, group, face } = figure;
  lamp.visible = true;
  if (rides) {
    lamp.light.visible = false;
    return;
  }
  const target = vein ? digSpot(vein, figure.x, figure.z) : null;
  lamp.aim(face, group.scale.y, body.position.y, target, view.time, hero.id);
}
