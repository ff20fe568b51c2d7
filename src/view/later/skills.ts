/*
 * Turns casts of skills and combos into calls on the effects engine. `SkillLights.cast` looks up
 * the skill, only announces it if the cast carries a wind-up time, and otherwise asks the pooled
 * effects first and draws the skill itself when they report no show. `ComboLights` keeps no state
 * between calls and picks between an opening call and a single pulse by the flag set at
 * construction. Ids that the catalogue lacks are ignored.
 */
import { COMBO_BY_ID, SKILL_BY_ID, type Skill } from '../../core/skills';
import type { EffectsEngine } from '../../fx/engine';
import type { HeroEffects as PooledEffects } from '../../fx/hero';
import type { QualityRecord } from '../pace/gfx';
import type { ComboEffects, HeroEffects, HeroFigure, SkillCast, SkillHooks } from '../types';

/** Hero skills drawn from what the catalogue says of them, where the effect pools have no show for them. */

const CHEST = 1;
/** From this strength on the ground breaks. */
const MIGHTY = 6;
const HEAL = 0x7affa8;

function strike(fx: EffectsEngine, { color, r = 1.2, mul = 1 }: Skill, { x, z, tx, tz }: SkillCast): void {
  const land = (): void => {
    fx.blast(tx, tz, 0.45 * r, color);
    if (mul < MIGHTY) return;
    fx.crack(tx, tz, Math.min(2.6, 0.6 * r));
    fx.ring(tx, tz, 0xffffff, r, 0.45);
  };
  // Closer than 2.5 there is no bolt and the blow lands at once; from further away `land` is left
  // to the projectile.
  if (Math.hypot(tx - x, tz - z) < 2.5) land();
  else fx.projectile(x, 1.3, z, tx, CHEST, tz, color, 0.2, 22, 0.4, { look: 'bolt', len: 7, land });
}

function nova(fx: EffectsEngine, { color, r = 3, stun }: Skill, { x, z }: SkillCast): void {
  fx.ring(x, z, color, r, 0.6);
  fx.ring(x, z, 0xffffff, 0.7 * r, 0.35);
  fx.sparkle(x, z, color, 16, 0.8 * r);
  fx.flash(x, CHEST, z, color, 0.7, 6);
  if (stun) fx.dust(x, z, 0.45 * r);
}

function volley(fx: EffectsEngine, { color, n = 3 }: Skill, { x, z, tx, tz }: SkillCast): void {
  for (let i = 0; i < n; i++) {
    const angle = (2 * Math.PI * i) / n;
    // The end points lie evenly on a circle of 0.9 around the target.
    const [ex, ez] = [tx + 0.9 * Math.cos(angle), tz + 0.9 * Math.sin(angle)];
    // Spreads the bolts to alternating sides: -0.4, 0.4, -0.65, 0.65 and so on.
    const side = (i % 2 ? 1 : -1) * (0.4 + 0.25 * Math.floor(i / 2));
    const land = () => fx.flash(ex, CHEST, ez, color, 0.35, 4);
    fx.projectile(x, 1.3, z, ex, CHEST, ez, color, 0.11, 20, 0.3, { look: 'bolt', side, land });
  }
}

export class SkillLights implements HeroEffects {
  constructor(
    private readonly fx: EffectsEngine,
    private readonly hooks: SkillHooks,
    private readonly pooled: PooledEffects,
  ) {}

  get live(): boolean {
    return this.pooled.live;
  }

  setQuality(quality: QualityRecord, low: boolean): void {
    this.pooled.setQuality(quality, low);
  }

  update(dt: number): void {
    this.pooled.update(dt);
  }

  cast(cast: SkillCast, caster?: HeroFigure): void {
    const skill = SKILL_BY_ID[cast.sk];
    if (!skill) return;
    const { fx, hooks } = this;
    const { x, z, id, w } = cast;
    // `w` is the wind-up in seconds. Such a cast only announces the skill; the blow itself needs
    // another call without `w`, and even 0 counts as a wind-up.
    if (w !== undefined) {
      fx.sparkle(x, z, skill.color, 10, 0.7);
      if (skill.k === 'strike') fx.warn(cast.tx, cast.tz, skill.r ?? 1.2, w, skill.color);
      else fx.ring(x, z, skill.color, skill.r ?? 2, w);
      return;
    }
    const { cls = '', fem: female = false } = caster ?? {};
    const shown = this.pooled.skill({ ...cast, skill, cls, female });
    if (!shown) this.draw(skill, cast);
    // Past this line only casts of the followed hero go on to the name and the shake.
    if (hooks.follow() !== id) return;
    fx.text(x, 2.6, z, `${skill.icon} ${skill.name}`, 'skill', 1.2, 0.9);
    if (!shown && (skill.mul ?? 0) >= MIGHTY) hooks.shake(0.15);
  }

  private draw(skill: Skill, cast: SkillCast): void {
    const { fx, hooks } = this;
    const { x, z } = cast;
    // Other kinds get no shape here and show just the sparkles below, if any.
    if (skill.k === 'strike') strike(fx, skill, cast);
    else if (skill.k === 'volley') volley(fx, skill, cast);
    else if (skill.k === 'nova') nova(fx, skill, cast);
    // Healing overrides the skill's colour, for the caster and for allies alike.
    const glow = skill.heal ? HEAL : skill.color;
    if (skill.heal || skill.guard || skill.rage) fx.sparkle(x, z, glow, 12, 0.6);
    if (skill.ally) for (const ally of hooks.allies(x, z, skill.ally)) fx.sparkle(ally.x, ally.z, glow, 8, 0.5);
  }
}

const COMBO_COLORS = { heal: HEAL, zap: 0x9ff4ff, wall: 0xffc050, pull: 0x2fd0b0, mark: 0xff4a3a } as const;

/** What two heroes do together: a call at its start, and a blow or a blessing with each pulse. */
export class ComboLights implements ComboEffects {
  readonly live = false;

  constructor(
    private readonly fx: EffectsEngine,
    private readonly pulses: boolean,
  ) {}

  setQuality(): void {}

  update(): void {}

  start(id: string, x: number, z: number, options: Readonly<Record<string, number>> = {}): void {
    const combo = COMBO_BY_ID[id];
    if (!combo) return;
    const { fx } = this;
    const { kind, r, icon, name, w } = combo;
    const color = COMBO_COLORS[kind];
    const [tx, tz] = [options.tx ?? x, options.tz ?? z];
    fx.ring(tx, tz, color, r, 0.8);
    // With `pulses` off this draws the call, with the name and, except for healing, a warning of
    // at least 0.3 s. With it on, each call draws one effect by kind, and `wall` and `pull` share
    // the shock.
    if (!this.pulses) {
      fx.sparkle(x, z, color, 20, 1.6);
      fx.text(x, 3, z, `${icon} ${name}`, 'skill', 1.6, 0.9);
      if (kind !== 'heal') fx.warn(tx, tz, r, Math.max(0.3, w), color);
    } else if (kind === 'zap') fx.thunder(tx, tz);
    else if (kind === 'heal') fx.sparkle(tx, tz, color, 26, r);
    else if (kind === 'mark') fx.blast(tx, tz, 0.5 * r, color);
    else fx.shock(tx, tz, 0.6 * r, color);
  }
}
