/*
 * Turns one cast into pictures and sound. castSkill works out the places, gives up if neither
 * caster nor target is in sight, and lets play choose: a named effect if the skill has one, else
 * its recipe, else a motion. Each way answers when the skill lands, and that time drives the relic
 * seals, how long the pools are kept and the shake of the camera. Blessings for friends are drawn
 * on top of any of the three. Lengths in the skill table are world lengths and are divided by U
 * where an effect wants hero units.
 */
import { Vector3 } from 'three';
import { WHITE } from '../../core/color';
import type { Skill } from '../../core/tables/skills';
import { DECAL } from '../effects/ids';
import { flatDir, type Point } from '../effects/points';
import type { VFXSystem } from '../effects/system';
import type { EffectOptions } from '../effects/types';
import { mixColor } from '../models/buildings/kit/color';
import type { HeroCast, HeroEffects } from './hero';
import { auraColors, playMotion } from './heromotions';
import type { RecipeContext } from './recipes/types';
import { relicRadius } from './relic';
import { CLASS_FX_STYLE, RECIPE_OPTIONS, SPAM_COOLDOWN, SPAM_WINDOW, skillEffectName } from './tables';

/** One cast of a skill: by a named effect, by the skill's recipe, or by a motion that suits it. */

const BIG_COOLDOWN = 20;

/**
 * Places on the ground, except hits, which are raised to where a body is struck. The aim and the
 * facing can differ: face follows the first who is struck.
 */
interface Places {
  readonly from: Vector3;
  readonly target: Vector3;
  readonly face: Vector3;
  readonly hits: readonly Vector3[];
}

/** Everybody stands on flat ground; who stands on his target looks anywhere. */
function placesOf({ x, z, tx, tz, hits = [] }: HeroCast): Places {
  const from = new Vector3(x, 0, z);
  const target = new Vector3(tx, 0, tz);
  const face = new Vector3(hits[0]?.x ?? tx, 0, hits[0]?.z ?? tz);
  // Closer than 0.01 there is no usable direction, so a random point one unit away is faced
  // instead.
  if (face.distanceToSquared(from) < 0.0001) {
    const angle = Math.random() * 2 * Math.PI;
    face.set(x + Math.cos(angle), 0, z + Math.sin(angle));
  }
  return { from, target, face, hits: hits.map((hit) => new Vector3(hit.x, Math.max(0.9, 0.7 * hit.y), hit.z)) };
}

const voiceOf = ({ female }: HeroCast): 'Ince' | 'Kalin' => (female ? 'Ince' : 'Kalin');

/** What each named effect is told of the skill that it shows. */
function effectOptions(
  { hooks, U }: HeroEffects,
  name: string,
  { n, r = 2, stun, gt, rt, ally }: Skill,
  { from, target, face, hits }: Places,
): EffectOptions {
  const radius = Math.max(1, r / U);
  const ground = hits.map((hit) => new Vector3(hit.x, 0, hit.z));
  // Effects that jump between targets get at least one, even when nobody is struck.
  const targets = ground.length ? ground : [face];
  // Reach is a world length. Without the hook the list is empty, and it is cut to eight, the
  // nearest if the hook keeps its order.
  const allies = (reach: number): Point[] =>
    (hooks.allies?.(from.x, from.z, reach) ?? []).slice(0, 8).map(({ x, z }) => new Vector3(x, 0, z));
  const friends = (reach: number) => ({ allies: allies(reach).map((position) => ({ position })) });
  switch (name) {
    case 'seriAtis':
      return { target: face, count: 5, interval: 0.07 };
    case 'taklaAtis':
      return { distance: 0 };
    case 'okYagmuru':
      // Grows with the area: a radius of 3 gives 28.
      return { radius, count: Math.round(16 + 4 * radius) };
    case 'olumAtisi':
      return { charge: 0.45, pierce: 4 };
    case 'hancerYelpazesi':
      return { target: face, count: 7 };
    case 'dumanBombasi': {
      const place = from.clone().addScaledVector(flatDir(from, face), 0.6 * U);
      // Zero counts as not given, here and in the cases below: a gt of 0 becomes 3, and a gt of 6
      // is cut to 4.5.
      return { target: place, radius, duration: Math.min(4.5, gt || 3) };
    }
    case 'binKesik':
      return { count: 16, span: 0.9 };
    case 'buzMizragi':
      return { freeze: stun || 1 };
    case 'zincirSimsek':
      return { target: face, targets, maxJumps: n || 6 };
    case 'sekenOk':
      return { target: face, targets, maxTargets: n || 5 };
    case 'dikenTuzagi':
      return { radius, hold: Math.min(3, stun || 1.5) };
    case 'zehirOku':
      return { poison: 3 };
    case 'meteor':
    case 'celikGirdap':
    case 'yerSarsintisi':
      return { radius };
    case 'kalkanDarbesi':
      return { stun: stun || 1 };
    case 'sifaBagi':
      // Looks a little short of the full reach: an ally of 10 searches within 9. With nobody there
      // the caster himself is the target.
      return { target: allies(0.9 * (ally || 8))[0] ?? from };
    case 'yasamCemberi':
      return { target: from, radius: Math.max(2, (ally || 6) / U), life: Math.min(5, gt || 4), ticks: 4 };
    case 'cesaretMarsi':
      // The radius is converted to hero units, while the search for friends takes the world
      // length.
      return { radius: Math.max(3, (ally || 9) / U), buff: Math.min(6, rt || 5), ...friends(ally || 9) };
    case 'korumaKubbesi':
      return {
        target: face,
        radius: Math.min(4.5, Math.max(2.5, radius)),
        hold: Math.min(5, gt || 4),
        ...friends(ally || 5),
      };
    default:
      return { target };
  }
}

/** Frequent skills of other heroes are drawn in full once in a while only. */
function isLite({ lastFull, vfx }: HeroEffects, { id, cd }: Skill, mine: boolean): boolean {
  // The order matters: own casts and skills with a long cooldown leave before the window is looked
  // at, so they never use it up.
  if (RECIPE_OPTIONS.lite) return true;
  if (cd >= SPAM_COOLDOWN || mine) return false;
  const now = vfx?.time ?? 0;
  if (now - (lastFull.get(id) ?? Number.NEGATIVE_INFINITY) < SPAM_WINDOW) return true;
  // Noted for full shows only; if lite ones counted too, a steady series might never be drawn in
  // full again.
  lastFull.set(id, now);
  return false;
}

function recipeContext(fx: HeroEffects, cast: HeroCast, places: Places, mine: boolean): RecipeContext | null {
  const { vfx: v, P, U } = fx;
  const { skill, cls, tip } = cast;
  const { color } = skill;
  // A class without a style still gets a look: an orb in the skill's own colour.
  const style = CLASS_FX_STYLE[cls] ?? { family: 'orb', light: WHITE, dark: color };
  const th = fx.theme(mixColor(color, WHITE, 0.55), color);
  const own = fx.theme(style.light, style.dark);
  // Without pools, module or either theme there is no context, and play then answers 0.
  if (!v || !P || !th || !own) return null;
  const dir = flatDir(places.from, places.face);
  return {
    ...places,
    v,
    P,
    U,
    mine,
    dir,
    th,
    cls: own,
    k: skill,
    fam: style.family,
    R: Math.max(1, (skill.r ?? 2) / U),
    right: new Vector3(-dir.z, 0, dir.x),
    src: tip ?? null,
    voice: voiceOf(cast),
    lite: isLite(fx, skill, mine),
    keep: (seconds) => fx.keep(seconds),
  };
}

function namedEffect(
  fx: HeroEffects,
  v: VFXSystem,
  name: string,
  cast: HeroCast,
  places: Places,
  mine: boolean,
): number {
  // Other heroes' casts are quieter and yield to the player's own in priority.
  const loudness = mine ? { volume: 1, priority: 2 } : { volume: 0.55, priority: 0 };
  // The effect's own options are spread last, so a target among them replaces the plain aim.
  const { duration, hits } = v.cast(name, {
    from: places.from,
    target: places.target,
    voice: voiceOf(cast),
    ...loudness,
    ...effectOptions(fx, name, cast.skill, places),
  });
  fx.keep(duration + 1);
  // The first hit counts as the landing; an effect that reports none is taken to land after 0.2 s.
  return hits[0]?.time ?? 0.2;
}

/** Answers when the skill lands. */
function play(fx: HeroEffects, v: VFXSystem, cast: HeroCast, places: Places, mine: boolean): number {
  const { skill, x, z, tx, tz } = cast;
  const name = skillEffectName(skill.id);
  // The name must be an entry of the pool's own table, otherwise the skill falls through to its
  // recipe.
  if (name && Object.hasOwn(v.skills, name)) return namedEffect(fx, v, name, cast, places, mine);
  const ctx = recipeContext(fx, cast, places, mine);
  if (!ctx) return 0;
  const recipe = RECIPE_OPTIONS.generic ? undefined : ctx.P.SKILL_RECIPES[skill.id];
  const lands = recipe ? recipe(ctx) : playMotion(ctx);
  // Comes after the recipe because the seals need its landing time.
  if (skill.anc) fx.relic()?.cast(skill, x, z, tx, tz, relicRadius(skill, fx.U), lands, fx.low);
  return lands;
}

/** What a skill does for the caster and his friends shows whatever else it does. */
function blessing(fx: HeroEffects, v: VFXSystem, { k, heal, guard, rage, ally }: Skill, from: Vector3): void {
  if (k === 'none' || !(heal || guard || rage)) return;
  const th = fx.theme(...auraColors({ heal, guard }));
  if (!th) return;
  const motes = { radius: 0.5, up: 1.4, speed: [0.2, 0.6], jitter: 0.4, delay: 0.15 } as const;
  v.burst(th.mote, from.clone().setY(0.6 * fx.U), v.n(8), motes);
  // The ring shows how far the blessing reaches, so a skill without ally has only the motes. An
  // ally of 9 with U = 1.5 spreads it to 6.
  if (!ally) return;
  const wave = { r0: 0.5, r1: ally / fx.U, duration: 0.8, color: th.edge, alpha: 0.35, delay: 0.1 };
  v.decal(DECAL.SHOCKWAVE, from, wave);
}

/** Draws and sounds one cast; out of sight it does neither. */
export function castSkill(fx: HeroEffects, cast: HeroCast): void {
  const { vfx: v, U, hooks } = fx;
  if (!v) return;
  const { skill } = cast;
  const places = placesOf(cast);
  const reach = Math.max(1, (skill.r ?? 2) / U);
  const { from, target } = places;
  // One visible end is enough. A reach of 3 allows 8 units around the caster and 5 around the
  // target.
  if (!v.isVisible(from, (Math.max(reach, 4) + 4) * U) && !v.isVisible(target, (reach + 2) * U)) return;
  const mine = hooks.follow() === cast.id;
  const lands = play(fx, v, cast, places, mine);
  fx.keep(lands + 1.6);
  blessing(fx, v, skill, from);
  const big = skill.cd >= BIG_COOLDOWN;
  // Casts also run for their sound alone, hence the check for drawing. Only the followed hero
  // shakes the camera, with a strike or a long cooldown.
  if (fx.drawing && mine && skill.k !== 'none' && (big || skill.k === 'strike')) {
    // Waits for the landing, so that the jolt falls together with the impact.
    v.after(lands, () => hooks.shake(big ? 0.5 : 0.22));
  }
}
