/*
 * Turns the state of a run into one step's input for the hero under control, with a skill setting
 * how soon and how well he reacts. Drinking and the target of his attack are settled first and go
 * along with whatever follows. Then one concern takes the movement, in strict order: getting out
 * of danger, sharing a blow, helping the fallen, fighting, and travelling only when there is no
 * foe. The player remembers his verdict on each warning and when he may next use a skill, so one
 * instance belongs to one run.
 */
import { mulberry32 } from '../../src/core/rand';
import { escapeVector, inHazard, inShape } from '../../src/game/vale/areas';
import { clearInput, neutralInput, normaliseInput } from '../../src/game/vale/input';
import { levelOf } from '../../src/game/vale/layout';
import { chestReady } from '../../src/game/vale/loot';
import { LOOT_RULES, STEP } from '../../src/game/vale/numbers';
import { edgeDistance, gatesOf, heroAt, isActive, isTargetable } from '../../src/game/vale/state';
import type { AreaShape, HeroUnit, TitanState, TitanStepInput, Unit } from '../../src/game/vale/types';
import { nextWaypoint, spineParam } from '../../src/game/vale/walk';

/** A lord of a certain skill who plays the Vale with nothing but what hands can do. */

export interface Skill {
  /** Seconds until he sees a warning, and the share of warnings that he minds at all. */
  readonly see: number;
  readonly heed: number;
  /** Whether he rolls out of what he can't walk out of. */
  readonly rolls: boolean;
  /** Seconds between two skills that he thinks of. */
  readonly skills: number;
  /** Share of health at which he drinks, and up to which he rests before the next fight. */
  readonly drink: number;
  readonly rest: number;
  /** Whether he stands with others in a blow that must be shared, helps the fallen up, and looks for chests. */
  readonly shares: boolean;
  readonly helps: boolean;
  readonly loots: boolean;
}

export const SKILLS: Readonly<Record<string, Skill>> = {
  beginner: {
    see: 0.7,
    heed: 0.5,
    rolls: false,
    skills: 5,
    drink: 0.3,
    rest: 0.5,
    shares: false,
    helps: false,
    loots: false,
  },
  practised: {
    see: 0.45,
    heed: 0.85,
    rolls: true,
    skills: 1.5,
    drink: 0.45,
    rest: 0.75,
    shares: true,
    helps: true,
    loots: true,
  },
  master: {
    see: 0.22,
    heed: 1,
    rolls: true,
    skills: 0.3,
    drink: 0.5,
    rest: 0.95,
    shares: true,
    helps: true,
    loots: true,
  },
};

export class ValePlayer {
  readonly #rand: () => number;
  /** What he made of each warning: whether he minds it. */
  readonly #minds = new Map<number, boolean>();
  #nextSkill = 0;
  /**
   * One object serves all steps: play clears it before filling it, so nothing from the step before
   * lingers in it.
   */
  readonly #out = neutralInput();

  constructor(
    readonly skill: Skill,
    seed: number,
  ) {
    // A generator of his own, seeded from outside, makes the same seed and the same run give the
    // same choices.
    this.#rand = mulberry32(seed);
  }

  play(run: TitanState): TitanStepInput {
    const out = clearInput(this.#out);
    const hero = heroAt(run, run.ctl);
    if (hero && isActive(hero)) this.#lead(run, hero, out);
    return normaliseInput(out);
  }

  #lead(run: TitanState, hero: HeroUnit, out: TitanStepInput): void {
    out.pot = hero.hp < hero.maxHp * this.skill.drink && run.pots > 0 && run.potCd === 0;
    const foe = this.#prey(run, hero);
    if (foe) {
      out.atk = true;
      out.tgt = foe.id;
    }
    // A true answer means that this concern has claimed the step, even if it set no movement.
    // Going on regardless would let a later walk overwrite the way out.
    if (this.#flee(run, hero, out)) return;
    if (this.skill.shares && this.#share(run, hero, out)) return;
    if (this.skill.helps && this.#helpUp(run, hero, out)) return;
    if (foe) this.#fight(run, hero, foe, out);
    else this.#travel(run, hero, out);
  }

  /** The nearest pulled foe; adds before their titan. */
  #prey(run: TitanState, hero: HeroUnit): Unit | undefined {
    let choice: Unit | undefined;
    // Starts as the limit of his sight: foes at 30 or more are never chosen.
    let best = 30;
    for (const foe of run.units) {
      if (foe.side !== 1 || !isTargetable(foe) || foe.foe?.aggro === 0) continue;
      // A boss counts as 6 farther off than he is, so with a titan at 3 (counted as 9) an add at 8
      // is still taken first.
      const d = edgeDistance(hero, foe) + (foe.kind === 'boss' ? 6 : 0);
      if (d >= best) continue;
      best = d;
      choice = foe;
    }
    return choice;
  }

  /**
   * The lot is drawn once for each id and kept. Drawn anew at each step, a heed of 0.5 would soon
   * come up true for nearly every warning. The age is checked apart from it, so a warning that he
   * minds is still ignored until he has had time to see it.
   */
  #minded(id: number, age: number): boolean {
    const known = this.#minds.get(id);
    const minds = known ?? this.#rand() < this.skill.heed;
    if (known === undefined) this.#minds.set(id, minds);
    return minds && age >= this.skill.see;
  }

  #flee(run: TitanState, hero: HeroUnit, out: TitanStepInput): boolean {
    let worst: AreaShape | undefined;
    let left = 99;
    for (const tele of run.tele) {
      // Blows to be shared are left out here; fleeing them would undo what #share does.
      if (tele.hits !== 0 || tele.soak > 0 || !inShape(tele, hero.x, hero.z, hero.r + 0.2)) continue;
      // Of several warnings over him, the one that lands soonest wins. The time is compared first,
      // so no lot is drawn for one that could not win anyway.
      if (tele.dur - tele.t >= left || !this.#minded(tele.id, tele.t)) continue;
      worst = tele;
      left = tele.dur - tele.t;
    }
    for (const hazard of run.haz) {
      // Hazards count only when no warning drives him off, and the first that he minds is taken.
      if (worst || hazard.hits !== 0 || !inHazard(hazard, hero.x, hero.z, hero.r + 0.2)) continue;
      if (!this.#minded(hazard.id, hazard.t)) continue;
      worst = hazard;
      // A hazard has no landing to wait for, so a fixed half second stands in: he rolls if walking
      // out takes more than 0.4 s.
      left = 0.5;
    }
    if (!worst) return false;
    const { need, dx, dz } = escapeVector(worst, hero.x, hero.z, hero.r + 0.3, 0, 1);
    out.mx = dx;
    out.mz = dz;
    // Rolls only if walking would come too late, with 0.1 s to spare. For a need of 3 at speed 5
    // the walk takes 0.6 s: with 0.65 s left he rolls, with 0.8 s left he walks.
    out.dodge = this.skill.rolls && hero.hero.dodgeCd === 0 && need / hero.speed > left - 0.1;
    return true;
  }

  #share(run: TitanState, hero: HeroUnit, out: TitanStepInput): boolean {
    for (const tele of run.tele) {
      if (tele.soak === 0 || tele.hits !== 0 || !this.#minded(tele.id, tele.t)) continue;
      // He leaves himself out of the count. Otherwise his own arrival could fill the number, and
      // he would turn away from the very blow that he came to share.
      const inside = run.units.filter(
        (unit) => unit.hero && unit !== hero && isActive(unit) && inShape(tele, unit.x, unit.z, 0),
      ).length;
      if (tele.follow !== hero.id && inside >= tele.soak) continue;
      // Whoever is marked himself waits for the others.
      if (tele.follow !== hero.id) walk(run, hero, tele.x, tele.z, tele.r * 0.4, out);
      // Claims the step even when he is near enough and walk sets nothing: that is how he stays in
      // place.
      return true;
    }
    return false;
  }

  #helpUp(run: TitanState, hero: HeroUnit, out: TitanStepInput): boolean {
    for (let slot = 0; slot < 4; slot++) {
      const friend = heroAt(run, slot);
      if (!friend?.hero.down || edgeDistance(hero, friend) > 14) continue;
      // A friend who lies in a pending blow is passed over for now; going there would only make
      // him flee again.
      if (run.tele.some((tele) => tele.hits === 0 && inShape(tele, friend.x, friend.z, 0.6))) continue;
      walk(run, hero, friend.x, friend.z, 1.2, out);
      return true;
    }
    return false;
  }

  #fight(run: TitanState, hero: HeroUnit, foe: Unit, out: TitanStepInput): void {
    const d = edgeDistance(hero, foe);
    // Walks only while out of range, so the goal can be the foe's own place: he stops as soon as
    // he is 0.2 inside his reach.
    if (d > hero.range - 0.2) walk(run, hero, foe.x, foe.z, 0, out);
    if (run.time < this.#nextSkill || d > 9) return;
    const slot = hero.hero.skT.indexOf(0);
    if (slot < 0) return;
    out.sk = slot;
    // The pause varies from half to one and a half times the skill's own: 0.75 to 2.25 s for 1.5.
    this.#nextSkill = run.time + this.skill.skills * (0.5 + this.#rand());
  }

  #travel(run: TitanState, hero: HeroUnit, out: TitanStepInput): void {
    const level = levelOf(run);
    if (this.skill.loots) {
      const chest = level.chests.findIndex(
        ({ x, z }, i) => chestReady(run, i) && (x - hero.x) * (x - hero.x) + (z - hero.z) * (z - hero.z) < 26 * 26,
      );
      // findIndex gives -1 when no chest is ready within 26, and that index yields undefined, so
      // he goes on to look for drops.
      const goal = level.chests[chest];
      if (goal) {
        walk(run, hero, goal.x, goal.z, LOOT_RULES.r - 0.6, out);
        return;
      }
      // Squared distance: 25 means within 5. Only the first such drop is looked at, and one of age
      // 4 or more doesn't hold him.
      const drop = run.drops.find(({ x, z }) => (x - hero.x) * (x - hero.x) + (z - hero.z) * (z - hero.z) < 25);
      if (drop && drop.t < 4) {
        walk(run, hero, drop.x, drop.z, 0.2, out);
        return;
      }
    }
    const party = run.units.slice(0, 4);
    // The weakest of the first four units decides, not the hero himself, so he stands still until
    // the whole party is fit.
    const weakest = Math.min(...party.map(({ hp, maxHp }) => hp / maxHp));
    // Nobody rests in a keep's passage: there is nothing to win by waiting.
    if (!run.kr && weakest < this.skill.rest) return;
    const place = spineParam(level, hero.x, hero.z);
    const ahead = [...level.packs, ...level.arenas]
      .filter((_, i) => run.encs[i]?.st !== 3)
      .map((goal) => ({ goal, at: spineParam(level, goal.x, goal.z) }))
      .filter(({ at }) => at > place - 1.2)
      .sort((a, b) => a.at - b.at)[0]?.goal;
    const { x, z } = ahead ?? level.portal;
    walk(run, hero, x, z, 0.5, out);
  }
}

/**
 * Sets the movement towards the next waypoint, not straight at the goal. Within `near` it leaves
 * the input as it is, which after a clear means standing still.
 */
function walk(run: TitanState, hero: HeroUnit, x: number, z: number, near: number, out: TitanStepInput): void {
  const dx = x - hero.x;
  const dz = z - hero.z;
  if (dx * dx + dz * dz <= near * near) return;
  const next = nextWaypoint(levelOf(run), gatesOf(run), hero.x, hero.z, x, z);
  const d = Math.sqrt((next.x - hero.x) ** 2 + (next.z - hero.z) ** 2);
  // Guards the divisions below against a waypoint that he already stands on.
  if (d < 1e-3) return;
  // The last steps are short ones, so that he comes to a stand.
  const pace = Math.min(1, d / (hero.speed * STEP));
  out.mx = ((next.x - hero.x) / d) * pace;
  out.mz = ((next.z - hero.z) / d) * pace;
}
