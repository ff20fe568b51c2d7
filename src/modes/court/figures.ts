/*
 * Keeps one drawn figure for each unit of the siege and brings it up to date each frame. The frame
 * pass reads the state, moves a figure part of the way to its unit, then leans, drops, marks and
 * poses it. Figures are made the first time they are asked for and kept in a list by unit number,
 * which the event methods (attack, hurt, ult) look up too. Those events mostly set timers and
 * records on a figure, and the later frames play them out. Damage is not an event: it is found by
 * comparing hit points between frames.
 */
import { Group, type Material, Vector3 } from 'three';
import { explosion } from '../../art/combat/blows';
import type { EffectsEngine } from '../../art/combat/engine';
import { knock } from '../../art/figures/knock';
import { swingDuration, swingWindup } from '../../art/models/heroes/poses';
import { fmtNum } from '../../core/i18n';
import type { HeroPalette } from '../../core/tables/cosmetics';
import type { CourtState, CourtUnit } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { GROUND_Y } from './engines/sectionview';
import { worldOf } from './engines/wallplan';
import type { BarHook } from './engines/wallworks';
import { makeEngine, makeFighter, type UnitView } from './figure';
import { engage, engNear, turnBy } from './lean';
import { poseEngine, poseFighter, wear } from './poses';
import { keepApart } from './spread';
import { groupColor, type LandingPlan } from './types';
import { UnderMarks } from './undermarks';
import { UnitWorkshop } from './unitworkshop';

/** Everybody who fights in a court: the figures follow the siege, and never change it. */

export type HeightOf = (state: CourtState, x: number, z: number, unit?: CourtUnit) => number;

/**
 * What a single frame is given; sexOf answers true for a female body, and plan holds the attackers
 * that may be shown before they land.
 */
interface UnitFrame {
  readonly dt: number;
  readonly fighting: boolean;
  readonly plan: LandingPlan;
  readonly sel: number;
  readonly showTraps: boolean;
  readonly sexOf: (unit: number) => boolean;
  readonly bar: BarHook;
}

const { atan2, hypot, max, min, sin } = Math;
const DEFENDER_COLOR = 0xff4a3a;
const SELECTED = 0xffffff;
const LEAVING = 0xb0b0b0;
/** Who jumps farther than this in a frame is simply there. */
const JUMP = 3;
/**
 * Seconds before the same figure may show its next number; damage gathers meanwhile.
 */
const NUMBER_GAP = 0.35;
/**
 * A number is refused while another one rose less than this long ago and nearer than this, in
 * world units.
 */
const TOLD = { seconds: 0.55, apart: touch ? 2.6 : 1.8 } as const;
const FLASH_S = 0.09;
/** A swing is seen this far before the next one may begin. */
const SWING_SEEN = 0.75;
/**
 * Seconds that a fallen figure stays in sight; it must also be marked gone before it is hidden.
 */
const FALLEN_S = 3;

/**
 * In the weapon's own space, so the scale and swing of the weapon carry it along. Shared, so clone
 * it before changing it.
 */
const tipAt = new Vector3(0.55, 0.05, 0);

export class CourtUnits {
  readonly group = new Group();
  readonly shop: UnitWorkshop;
  time = 0;
  private readonly marks = new UnderMarks();
  /**
   * Indexed by unit number, not by order of making, so it may have holes; every reader must expect
   * undefined.
   */
  private readonly views: (UnitView | undefined)[] = [];

  constructor(
    mat: Material,
    readonly fx: EffectsEngine,
    palette: HeroPalette | undefined,
    readonly gy: HeightOf,
  ) {
    this.shop = new UnitWorkshop(mat, palette);
    this.group.add(this.marks.group);
  }

  /** World length of a hero's unit, for effects around them. */
  get unit(): number {
    return this.shop.unit;
  }

  /** The court lies around the middle of the world, the same along both axes. */
  readonly worldX = worldOf;

  setShadows(on: boolean): void {
    // Kept in the workshop as well, because figures made later take their shadow setting from
    // there.
    this.shop.shadows = on;
    for (const view of this.views) {
      if (view?.er) view.er.setShadow(on);
      else if (view) view.body.castShadow = on;
    }
  }

  get(i: number): UnitView | undefined {
    return this.views[i];
  }

  /**
   * Returns the figure already made, or makes one at the unit's present place. The sex counts only
   * when the figure is made; unitFrame corrects it afterwards.
   */
  view(state: CourtState, unit: CourtUnit, female = false): UnitView {
    const known = this.views[unit.i];
    if (known) return known;
    const start = { x: unit.x, z: unit.z, y: this.gy(state, unit.x, unit.z, unit) };
    const made = unit.spec.eng ? makeEngine(this.shop, unit, start) : makeFighter(this.shop, unit, female, start);
    this.views[unit.i] = made;
    this.group.add(made.root);
    return made;
  }

  /** Everybody looks as he does before he lands, until his next frame. */
  fade(): void {
    const { ghost } = this.shop;
    for (const view of this.views) {
      if (!view) continue;
      wear(view, ghost);
      if (!view.er) view.inner.material = ghost;
    }
  }

  // Planning

  /** Puts a figure where it is to land. */
  place(state: CourtState, unit: CourtUnit, x: number, z: number, ghost: boolean, visible: boolean): void {
    const view = this.view(state, unit);
    view.root.visible = visible;
    if (!visible) return;
    // The followed and the drawn point are set together and all offsets cleared, so the figure
    // stands exactly there instead of gliding over from its last place.
    view.x = view.rx = x;
    view.z = view.rz = z;
    view.ax = view.az = view.sx = view.sz = 0;
    view.y = this.gy(state, x, z, unit);
    view.ghost = ghost;
  }

  // The frame

  frame(state: CourtState, frame: UnitFrame): void {
    this.time += frame.dt;
    // The material is shared, so all bubbles pulse together, between 0.11 and 0.21.
    this.shop.bubbleMat.opacity = 0.16 + 0.05 * sin(5 * this.time);
    this.marks.begin();
    if (frame.fighting) keepApart(state, this.views, frame.dt);
    for (const unit of state.u) this.unitFrame(state, unit, frame);
    this.marks.end();
  }

  private unitFrame(state: CourtState, unit: CourtUnit, frame: UnitFrame): void {
    const { dt, fighting, plan, showTraps } = frame;
    const female = frame.sexOf(unit.i);
    const view = this.view(state, unit, female);
    // A figure first made by place() has the default body, so it is changed here once the sex
    // differs.
    if (!view.er && !unit.npc && view.fem !== female) {
      view.fem = female;
      view.body.geometry = this.shop.bodyGeo(unit, view.cls, female);
      // The mesh's morph influences belong to the old geometry and must be rebuilt for the new
      // one.
      view.body.updateMorphTargets();
    }
    const buried = view.gone && view.down > FALLEN_S;
    // Outside the fight, attackers stand where place() put them and keep the visibility it gave
    // them; they neither follow their unit nor lose hit points.
    if (!fighting && unit.side === 0) {
      // Whoever fell with the last blow is buried, too.
      if (buried) view.root.visible = false;
      if (!view.root.visible) return;
      this.pose(state, unit, view, dt, 0, false);
      this.under(unit, view, frame.sel);
      return;
    }
    const hidden = unit.side === 1 && unit.hid !== 0;
    const away = unit.side === 0 && !unit.dep && !plan.has(unit.i);
    view.root.visible = unit.out !== 1 && !away && !buried && (!hidden || showTraps);
    if (!view.root.visible) {
      // Whoever comes back into sight is already there.
      this.follow(state, unit, view, 1, 1);
      return;
    }
    view.ghost = hidden || !unit.dep;
    if (!unit.dep) {
      this.pose(state, unit, view, dt, 0, false);
      return;
    }
    // Closes 14 times dt of the gap: at 0.02 s that is 28 percent. The cap at 1 keeps a slow frame
    // from overshooting.
    const speed = this.follow(state, unit, view, min(1, 14 * dt), dt);
    if (view.er) engNear(this, state, unit, view, dt);
    else engage(this, state, unit, view, dt);
    // The height is taken under the drawn point, not the followed one, and approached gradually,
    // by engines more slowly than by fighters.
    const high = this.gy(state, view.rx, view.rz, unit);
    view.y += (high - view.y) * min(1, dt * (view.er ? 4 : 10));
    // fall() makes down positive, so it runs once per figure. It comes before suffer(), which
    // therefore shows no number in the frame of the fall.
    if (unit.out === 2 && view.down <= 0) this.fall(state, unit, view);
    this.suffer(state, unit, view, dt);
    this.pose(state, unit, view, dt, speed, true);
    this.under(unit, view, frame.sel);
    if (unit.out !== 0) return;
    const { x, z } = view.root.position;
    const color = unit.side ? 0xff5040 : unit.back ? LEAVING : 0x58e070;
    frame.bar(x, view.y + view.top + 0.22, z, view.er ? 1.2 : 0.75, unit.hp / unit.mx, color);
  }

  /** Goes a share of the way to where the unit is, and looks there or at its target; answers its speed. */
  private follow(state: CourtState, unit: CourtUnit, view: UnitView, share: number, dt: number): number {
    const dx = unit.x - view.x;
    const dz = unit.z - view.z;
    const far = hypot(dx, dz);
    const jump = far > JUMP;
    // A jump covers the whole gap at once and reports speed 0, so that nobody seems to run.
    // Otherwise a gap of 0.5 with a share of 0.28 in 0.02 s moves 0.14 and gives speed 7.
    const k = jump ? 1 : share;
    view.x += dx * k;
    view.z += dz * k;
    const speed = jump ? 0 : (far * k) / max(dt, 0.001);
    if (unit.out === 2) return speed;
    const engine = view.er !== null;
    // Both the step and the speed must be large enough; otherwise tiny remainders of the way would
    // keep turning a figure that should face its target.
    if (far * k > 0.004 && speed > 0.15) {
      view.face = turnBy(view.face, atan2(dx, dz), dt * (engine ? 2.5 : 10));
      return speed;
    }
    const foe = state.u[unit.tu];
    const aim = state.b[unit.tb];
    // The targeted unit comes first, then the targeted building. With neither, the difference is
    // zero and the figure keeps its facing.
    const tx = (foe?.x ?? aim?.cx ?? view.x) - view.x;
    const tz = (foe?.z ?? aim?.cz ?? view.z) - view.z;
    if (hypot(tx, tz) > 0.1) view.face = turnBy(view.face, atan2(tx, tz), dt * (engine ? 2 : 8));
    return speed;
  }

  private pose(state: CourtState, unit: CourtUnit, view: UnitView, dt: number, speed: number, live: boolean): void {
    // A fighter's speed becomes a share of full walking, reached at 1.2, so 0.6 gives 0.5; engines
    // get the speed itself.
    if (view.er) poseEngine(this, state, unit, view, dt, speed, live);
    else poseFighter(this, state, unit, view, dt, min(1, speed / 1.2), live);
  }

  /** Shadow and ring. */
  private under(unit: CourtUnit, view: UnitView, sel: number): void {
    if (view.gone) return;
    const { x, z } = view.root.position;
    const thin = !view.er && view.kb === 'ghost' ? 0.7 : 1;
    // The size s contains the workshop's unit, so dividing by it leaves the growth alone: a
    // standing soldier gets 0.6 × 0.85 = 0.51.
    this.marks.blob(x, view.y, z, ((view.down > 0 ? 0.85 : 0.6) * view.s * thin) / this.unit);
    if (view.down > 0) return;
    const chosen = unit.i === sel;
    const own = unit.side ? DEFENDER_COLOR : unit.back ? LEAVING : groupColor(unit.grp);
    const size = view.rs * (chosen ? 1.12 + 0.06 * sin(6 * this.time) : 1);
    this.marks.ring(x, view.y, z, size, chosen ? SELECTED : own);
  }

  // Harm

  /** Where numbers have just risen, and when: the next one near by waits, and grows. */
  private readonly told = Array.from({ length: 10 }, () => ({ x: 0, z: 0, t: -1 }));

  /** Whether a number can be read at a point of the world now. */
  mayTell(x: number, z: number): boolean {
    // A yes also claims the place, overwriting the oldest of the ten entries, so ask only when the
    // number will surely be shown.
    let oldest = this.told[0];
    for (const one of this.told) {
      if (this.time - one.t < TOLD.seconds && hypot(one.x - x, one.z - z) < TOLD.apart) return false;
      if (one.t < (oldest?.t ?? 0)) oldest = one;
    }
    if (oldest) Object.assign(oldest, { x, z, t: this.time });
    return true;
  }

  /**
   * Starts the fall: engines burst, fighters drop their running swing and leap and are thrown.
   */
  private fall(state: CourtState, unit: CourtUnit, view: UnitView): void {
    const x = worldOf(view.rx);
    const z = worldOf(view.rz);
    view.down = 0.001;
    if (view.er) {
      explosion(this.fx, x, z, 0.9, 0xff8a30);
      this.fx.rocks(x, z, 0x6a4628, touch ? 4 : 8, 0.8);
      this.fx.smoke(x, z, 0.7, 0x4a4440, touch ? 6 : 12);
      return;
    }
    view.mu = -1;
    view.ult = 0;
    const by = state.u[unit.byU];
    // Away from whoever struck the blow, or backwards from the facing if nobody is known. The 0.01
    // keeps the direction from being zero when both stand on one spot.
    const dx = by ? view.x - by.x : -sin(view.face);
    const dz = by ? view.z - by.z : -Math.cos(view.face);
    view.kn = knock(view.kn, dx || 0.01, dz, 1, unit.i % 2 ? 1 : -1, true);
    this.fx.dust(x, z, 0.45);
  }

  /** Numbers over whom it hurts, and flames on whoever burns. */
  private suffer({ t }: CourtState, unit: CourtUnit, view: UnitView, dt: number): void {
    const x = worldOf(view.rx);
    const z = worldOf(view.rz);
    const standing = view.down <= 0;
    // Healing adds nothing here; the next line only moves the mark from which the next loss is
    // measured.
    if (view.hp - unit.hp > 0.5) view.dmg += view.hp - unit.hp;
    view.hp = unit.hp;
    view.dmgT -= dt;
    // Whatever cannot be shown yet stays in dmg, so hits of 12 and 9 may rise as one 21. On touch
    // devices it must reach 4 percent of full health: 20 of 500.
    const worth = standing && view.dmg >= 1 && view.dmgT <= 0 && (!touch || view.dmg >= 0.04 * unit.mx);
    if (worth && this.mayTell(x, z)) {
      const style = unit.side ? 'dmg' : 'hurt';
      this.fx.text(x, view.y + view.top + 0.15, z, `−${fmtNum(Math.round(view.dmg))}`, style, 0.7, 1.2);
      view.dmg = 0;
      view.dmgT = NUMBER_GAP;
    }
    // The unit's burnT is compared with the siege's clock; the view's own burnT counts the seconds
    // to the next embers.
    if (!standing || unit.burnT <= t) return;
    view.burnT -= dt;
    if (view.burnT > 0) return;
    view.burnT = touch ? 0.45 : 0.25;
    this.fx.burst(x, z, 0xff7a1a, 2, 1.6, 0.09, view.y + 0.55 * view.top);
  }

  // What the siege tells them to do

  attack(unit: CourtUnit): void {
    const view = this.views[unit.i];
    if (!view || view.er || view.down > 0) return;
    if (!view.isMelee) {
      view.rec = 1;
      return;
    }
    // A new blow is ignored until the running swing is 75 percent through: with a length of 0.4 s,
    // for the first 0.3 s.
    if (view.mu >= 0 && view.mu < SWING_SEEN * view.md) return;
    view.hitT = this.time;
    view.md = swingDuration(unit.spec.cd, 1);
    view.mw = swingWindup(view.md);
    view.mu = 0;
  }

  /** From a point of the grid; power 0 only flashes, 1 throws. */
  hurt(i: number, fromX: number, fromZ: number, power: number): void {
    const view = this.views[i];
    if (!view || view.down > 0) return;
    view.flash = FLASH_S;
    if (power <= 0 || view.er) return;
    // Anything between 0 and 1 still gives a knock, but of strength 0; engines only flash.
    const strength = power >= 1 ? 1 : 0;
    view.kn = knock(view.kn, view.x - fromX || 0.01, view.z - fromZ, strength, i % 2 ? 1 : -1, true);
  }

  /**
   * Measured on the grid from the units' true places. With r = 3, those within 1.5 are thrown and
   * those from there to 3 get the weaker knock.
   */
  blast({ u }: CourtState, x: number, z: number, r: number): void {
    for (const unit of u) {
      if (!unit.dep || unit.out) continue;
      const far = hypot(unit.x - x, unit.z - z);
      if (far <= r) this.hurt(unit.i, x, z, far <= r / 2 ? 1 : 0.5);
    }
  }

  ult(i: number): void {
    const view = this.views[i];
    if (!view || view.er || view.down > 0) return;
    view.ult = 1;
    view.ultSpin = view.isMelee;
  }

  /** Where an engine's shot starts, in the world. */
  engFire(i: number): Vector3 | undefined {
    // Undefined for fighters, fallen engines and unknown units, so the caller needs another
    // starting point or none.
    const view = this.views[i];
    if (!view?.er || view.down > 0) return undefined;
    view.er.fire();
    return view.er.muzzle(new Vector3());
  }

  engRam(i: number): void {
    const view = this.views[i];
    if (view?.er?.k !== 'ram' || view.down > 0) return;
    view.er.fire();
    view.hitT = this.time;
  }

  /** Tip of a hero's weapon, as effects count heights: from the ground. */
  tip(i: number): Vector3 | undefined {
    const view = this.views[i];
    if (!view || view.er || view.down > 0 || !view.root.visible) return undefined;
    // Brings the weapon and its parents up to date first, since their matrices may still be those
    // of the last drawn frame.
    view.inner.updateWorldMatrix(true, false);
    const tip = tipAt.clone().applyMatrix4(view.inner.matrixWorld);
    return tip.setY(tip.y - GROUND_Y);
  }

  // The end

  reset(): void {
    for (const view of this.views) view?.root.removeFromParent();
    // The figures are made anew when next asked for; shared shapes and materials stay in the
    // workshop until dispose().
    this.views.length = 0;
  }

  dispose(): void {
    this.reset();
    this.marks.dispose();
    this.shop.dispose();
  }
}
