/*
 * Turns skill events into pictures. castOf gathers the skill, the caster, the struck points and
 * the weapon's tip into one HeroCast, for the wind-up as well as for the blow. That cast goes to
 * view.skfx first; when skfx answers that it showed nothing, simpler shapes are drawn through
 * view.fx. The struck points are found when the event is handled, from where the monster figures
 * are at that moment.
 */
import { Mesh, Vector3 } from 'three';
import { crack, flash, ring } from '../../art/combat/blows';
import type { EffectsEngine } from '../../art/combat/engine';
import type { HeroCast } from '../../art/combat/hero';
import { blast, projectile } from '../../art/combat/shots';
import { warn } from '../../art/combat/warnings';
import type { Point } from '../../art/effects/points';
import { dist2 } from '../../core/math';
import { SKILL_BY_ID, type Skill } from '../../core/tables/skills';
import type { EventOf } from '../../core/types/events';
import { VOLLEY_REACH } from '../../game/heroes/heroskills';
import type { CityView } from '../city';
import { struckBy } from '../monsters/monstermove';
import type { HeroFigure, MonsterFigure } from '../types';

/** Skills of the city's heroes: who casts, who is struck, and what is drawn where the effect pools are off. */

const CHEST = 1;
/** From this strength on the ground breaks. */
const MIGHTY = 6;
const HEAL = 0x7affa8;
/** The slowest game rate to which wind-ups are stretched. */
const MIN_RATE = 0.25;

// Figures

const heightOf = ({ fy = 1.2, sc, by }: MonsterFigure): number => fy * sc + by;

const struckAt = (view: CityView, x: number, z: number, reach: number): Point[] =>
  struckBy(view, x, z, reach).map((figure) => ({ x: figure.x, y: heightOf(figure), z: figure.z }));

/** Who stands where the skill lands; of a volley the nearest ones, its target first. */
function hitsOf(view: CityView, { k, r = 1.5, n = 1 }: Skill, { x, z, tx, tz }: EventOf<'skill'>): Point[] {
  if (k === 'nova') return struckAt(view, x, z, r);
  // A nova strikes around the caster, a strike around the point aimed at. Kinds other than these
  // and the volley strike nobody.
  if (k !== 'volley') return k === 'strike' ? struckAt(view, tx, tz, r) : [];
  const far = (point: Point): number => dist2(point.x, point.z, x, z);
  // Sorted twice: first by distance to the aimed point, to find the target, then the rest by
  // distance to the caster. With n = 3 that gives the target and the two others nearest the
  // caster.
  const [target, ...others] = struckAt(view, x, z, VOLLEY_REACH).sort(
    (a, b) => dist2(a.x, a.z, tx, tz) - dist2(b.x, b.z, tx, tz),
  );
  // With nobody in reach the volley still flies, to the spot aimed at.
  if (!target) return [{ x: tx, y: CHEST, z: tz }];
  return [target, ...others.sort((a, b) => far(a) - far(b)).slice(0, n - 1)];
}

/** Writes where a hero's weapon ends. */
export function weaponTip({ weapon, group }: HeroFigure, tip: Vector3): Vector3 | undefined {
  const blade = weapon.children[0];
  if (!(blade instanceof Mesh) || !group.visible) return undefined;
  const { geometry } = blade;
  // The box is worked out once and stays with the geometry, so later calls for the same shape find
  // it there.
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  blade.updateWorldMatrix(true, false);
  // The weapon's length runs along its own +x, so the far end of the box is the tip. The result is
  // written into the caller's vector.
  return blade.localToWorld(tip.set(geometry.boundingBox?.max.x ?? 0, 0, 0));
}

// Without the pools

function strike(fx: EffectsEngine, { color, r = 1.2, mul = 1 }: Skill, { x, z, tx, tz }: HeroCast): void {
  const land = (): void => {
    blast(fx, tx, tz, 0.45 * r, color);
    if (mul < MIGHTY) return;
    // The crack stops growing at 2.6, which a radius of about 4.3 reaches.
    crack(fx, tx, tz, Math.min(2.6, 0.6 * r));
    ring(fx, tx, tz, 0xffffff, r, 0.45);
  };
  // A target closer than 2.5 is struck at once. Farther off, a bolt is sent and land is handed to
  // it.
  if (Math.hypot(tx - x, tz - z) < 2.5) land();
  else projectile(fx, [x, 1.3, z], [tx, CHEST, tz], color, 0.2, 22, 0.4, { look: 'bolt', len: 7, land });
}

function nova(fx: EffectsEngine, { color, r = 3, stun }: Skill, { x, z }: HeroCast): void {
  ring(fx, x, z, color, r, 0.6);
  ring(fx, x, z, 0xffffff, 0.7 * r, 0.35);
  fx.sparkle(x, z, color, 16, 0.8 * r);
  flash(fx, x, CHEST, z, color, 0.7, 6);
  if (stun) fx.dust(x, z, 0.45 * r);
}

function volley(fx: EffectsEngine, { color }: Skill, { x, z, hits = [] }: HeroCast): void {
  hits.forEach((hit, i) => {
    // Fans the bolts out in pairs: -0.4, 0.4, -0.65, 0.65 and so on.
    const side = (i % 2 ? 1 : -1) * (0.4 + 0.25 * Math.floor(i / 2));
    const land = () => flash(fx, hit.x, CHEST, hit.z, color, 0.35, 4);
    projectile(fx, [x, 1.3, z], [hit.x, CHEST, hit.z], color, 0.11, 20, 0.3, { look: 'bolt', side, land });
  });
}

function drawPlainly({ fx, skfx }: CityView, cast: HeroCast): void {
  const { skill, x, z } = cast;
  if (skill.k === 'strike') strike(fx, skill, cast);
  else if (skill.k === 'volley') volley(fx, skill, cast);
  else if (skill.k === 'nova') nova(fx, skill, cast);
  const glow = skill.heal ? HEAL : skill.color;
  // Apart from the chain above, so a strike that also heals gets both its blow and its glow, and a
  // skill of another kind still shows something.
  if (skill.heal || skill.guard || skill.rage) fx.sparkle(x, z, glow, 12, 0.6);
  if (!skill.ally) return;
  for (const ally of skfx.hooks.allies?.(x, z, skill.ally) ?? []) fx.sparkle(ally.x, ally.z, glow, 8, 0.5);
}

// What the rules tell

function castOf(view: CityView, event: EventOf<'skill' | 'skillW'>, hero: HeroFigure | undefined): HeroCast | null {
  const skill = SKILL_BY_ID[event.sk];
  if (!skill) return null;
  const { id, x, z, tx, tz } = event;
  const { cls = '', fem: female = false } = hero ?? {};
  const tip = hero && weaponTip(hero, new Vector3());
  // A wind-up names no victims, since who is struck depends on where they stand when the skill
  // lands.
  const hits = event.t === 'skill' ? hitsOf(view, skill, event) : [];
  return { skill, id, cls, female, x, z, tx, tz, hits, tip };
}

/** A hero gathers his strength. */
export function showWindUp(view: CityView, event: EventOf<'skillW'>, hero: HeroFigure | undefined): void {
  const cast = castOf(view, event, hero);
  if (!cast) return;
  // Stretches the wind-up when the game runs slowly: one second at a rate of 0.5 takes 2, and at
  // 0.1 it takes 4, because the rate counts as at least 0.25.
  const seconds = event.w / Math.max(MIN_RATE, view.gRate);
  if (view.skfx.wind(cast, seconds)) return;
  const { skill, x, z, tx, tz } = cast;
  view.fx.sparkle(x, z, skill.color, 10, 0.7);
  // A strike warns at the place it will hit, the other kinds around the caster.
  if (skill.k === 'strike') warn(view.fx, tx, tz, skill.r ?? 1.2, seconds, skill.color);
  else ring(view.fx, x, z, skill.color, skill.r ?? 2, seconds);
}

export function showSkill(view: CityView, event: EventOf<'skill'>, hero: HeroFigure | undefined): void {
  const cast = castOf(view, event, hero);
  if (!cast) return;
  const { skill, x, z } = cast;
  const shown = view.skfx.skill(cast);
  if (!shown) drawPlainly(view, cast);
  // The skill's name and the shaking are kept for the hero whom the camera follows.
  if (view.follow !== event.id) return;
  view.fx.text(x, 2.6, z, `${skill.icon} ${skill.name}`, 'skill', 1.2, 0.9);
  // Shakes only after the plain drawing; when skfx has shown the skill, no shake is added here.
  if (!shown && (skill.mul ?? 0) >= MIGHTY) view.rock(0.15);
}
