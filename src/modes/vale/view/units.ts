import { Group, Mesh, type Object3D } from 'three';
import { angleDiff } from '../../../core/math';
import type { HeroPalette } from '../../../core/tables/cosmetics';
import { isFoe } from '../../../game/vale/state';
import type { FoeUnit, TitanState, Unit } from '../../../game/vale/types';
import type { SkinOf } from '../worn';
import { SlashArcs } from './arcs';
import { type FoeFigure, resetFoeFigure, showBeast } from './foefigure';
import { type FoeStage, poseFoe } from './foepose';
import { HERO_SCALE, type HeroFigure } from './herofigure';
import { impactIn, type PoseFrame, type PoseStage, poseHero, startSwing } from './heropose';
import { UnitMarks } from './marks';
import { UnitLooks } from './unitlooks';

/** Everybody on the field as a figure, drawn smoothly between the steps of the run. */

/** Farther from the camera's target nobody is drawn. */
const VIEW_RANGE = 85;
/** Nearer foes may show a body from a model file; one that does keeps it a little longer. */
const BEAST_RANGE = 55;
const BEAST_SLACK = 6;
/** Whoever moves farther in one step was put there. */
const JUMP = 7;
const HERO_TOP = 2.05 * HERO_SCALE;

interface Track {
  readonly key: string;
  stamp: number;
  /** Place and heading a step ago, and now. */
  px: number;
  py: number;
  pz: number;
  pf: number;
  cx: number;
  cy: number;
  cz: number;
  cf: number;
  lastSwing: number;
}
type UnitView = Track & { readonly fig: HeroFigure | FoeFigure };

/** Where a figure is drawn. */
export interface FigurePlace {
  x: number;
  y: number;
  z: number;
  top: number;
  r: number;
  vis: boolean;
}

const isHeroFigure = (fig: HeroFigure | FoeFigure): fig is HeroFigure => 'cls' in fig;

/** A hero of the party, or one who guards a keep's passage. */
export const isHeroLike = (unit: Unit): boolean => unit.hero !== null || (unit.foe?.g ?? -1) >= 0;

export class TitanUnitViews implements PoseStage, FoeStage {
  readonly group = new Group();
  readonly slashes = new SlashArcs();
  private readonly looks: UnitLooks;
  private readonly marks: UnitMarks;
  private readonly views = new Map<number, UnitView>();
  private readonly pool = new Map<string, UnitView[]>();
  private stamp = 0;
  private tick = -1;
  /** Bodies from model files: how many may be drawn, and how many were so far. */
  beastCap = 12;
  private beasts = 0;
  /** Titans who can't be shown yet, by their looks, and when they will be there. */
  private readonly coming = new Map<string, Promise<void>>();

  constructor(
    palette: HeroPalette | undefined,
    private heroShadows: boolean,
    private shadows: boolean,
    private readonly skinOf: SkinOf,
  ) {
    this.looks = new UnitLooks(palette);
    this.marks = new UnitMarks(this.group);
    this.group.add(this.slashes.group);
  }

  // What the poses draw with

  get solid() {
    return this.looks.solid;
  }
  get down() {
    return this.looks.down;
  }
  get flash() {
    return this.looks.flash;
  }
  get rage() {
    return this.looks.rage;
  }
  bar(x: number, y: number, z: number, width: number, share: number, colour: number): void {
    this.marks.bar(x, y, z, width, share, colour);
  }
  blob(x: number, z: number, size: number): void {
    this.marks.blob(x, z, size);
  }

  /** Makes the figures of all who are there, one by one. */
  *welcome(run: TitanState): Generator<void> {
    for (const unit of run.units) {
      yield;
      if (this.views.has(unit.id) || this.coming.has(unit.look)) continue;
      if (isHeroLike(unit)) {
        // It takes as long to make as whoever holds it.
        this.looks.weapon(unit.look);
        yield;
      }
      this.enter(run, unit);
    }
  }

  /** Has titans made one after the other, and out of sight: none holds up the page when he comes. */
  expect(looks: readonly string[], prepare: (body: Object3D) => Promise<void>): void {
    const raise = async (look: string, before: Promise<void>): Promise<void> => {
      await before;
      await this.looks.raise(look);
      const view = this.stage(`boss:${look}`, this.looks.foe(true, look));
      view.fig.root.visible = false;
      await prepare(view.fig.body);
      this.pool.set(view.key, [view]);
      this.coming.delete(look);
    };
    let last = Promise.resolve();
    for (const look of looks) {
      last = raise(look, last);
      this.coming.set(look, last);
      // Whoever leaves the Vale meets no more of them.
      last.catch(() => {});
    }
  }

  /** Settles once every titan who stands there can be shown. */
  async arrived({ units }: TitanState): Promise<void> {
    await Promise.all(units.map(({ look }) => this.coming.get(look)));
  }

  // The frame

  sync(run: TitanState, frame: PoseFrame, camX: number, camZ: number): void {
    const stepped = run.tick !== this.tick;
    const steps = this.tick < 0 ? 1 : Math.max(1, run.tick - this.tick);
    this.tick = run.tick;
    this.stamp++;
    this.marks.begin();
    this.beasts = 0;
    const { built } = this.looks;
    for (const unit of run.units) {
      // A titan comes with his whole court: one new shape a frame, the others follow at once.
      const fresh = this.looks.built === built && !this.coming.has(unit.look);
      const view = this.views.get(unit.id) ?? (fresh && this.enter(run, unit));
      if (!view) continue;
      view.stamp = this.stamp;
      if (stepped) follow(view, unit, (steps - 1) / steps);
      this.draw(view, unit, frame, Math.max(Math.abs(unit.x - camX), Math.abs(unit.z - camZ)), run.ctl);
    }
    for (const [id, view] of this.views) {
      if (view.stamp === this.stamp) continue;
      this.views.delete(id);
      view.fig.root.visible = false;
      if (isHeroFigure(view.fig)) view.fig.trail.clear();
      const waiting = this.pool.get(view.key);
      if (waiting) waiting.push(view);
      else this.pool.set(view.key, [view]);
    }
    this.marks.end();
    this.slashes.update(frame.dt);
  }

  private draw(view: UnitView, unit: Unit, frame: PoseFrame, away: number, led: number): void {
    const { fig } = view;
    const k = frame.alpha;
    const x = view.px + (view.cx - view.px) * k;
    const z = view.pz + (view.cz - view.pz) * k;
    const moved = Math.hypot(x - fig.x, z - fig.z);
    // The camera follows even those who are put down far from where it looks.
    fig.x = x;
    fig.z = z;
    fig.f = view.pf + angleDiff(view.pf, view.cf) * k;
    fig.root.visible = away <= VIEW_RANGE;
    if (!fig.root.visible) {
      if (isHeroFigure(fig)) fig.trail.clear();
      return;
    }
    if (isHeroFigure(fig)) poseHero(this, unit, fig, frame, moved, unit.hero?.slot === led);
    else if (isFoe(unit)) {
      fig.y = view.py + (view.cy - view.py) * k;
      poseFoe(this, unit, fig, frame, moved);
      const range = BEAST_RANGE + (fig.beast?.visible ? BEAST_SLACK : 0);
      if (showBeast(fig, away < range && this.beasts < this.beastCap, frame.dt, frame.time, moved > 1e-4))
        this.beasts++;
    }
  }

  private stage(key: string, fig: HeroFigure | FoeFigure): UnitView {
    this.group.add(fig.root);
    if (isHeroFigure(fig)) this.group.add(fig.trail.mesh);
    const view = { key, fig, stamp: 0, px: 0, py: 0, pz: 0, pf: 0, cx: 0, cy: 0, cz: 0, cf: 0, lastSwing: 0 };
    this.cast(view);
    return view;
  }

  private enter(run: TitanState, unit: Unit): UnitView {
    const guard = unit.foe && unit.foe.g >= 0 ? run.gs[unit.foe.g] : undefined;
    const spec = unit.hero?.spec ?? guard?.spec;
    const skin = unit.hero ? this.skinOf(unit.hero.spec) : undefined;
    const key = spec
      ? `${unit.hero ? 'h' : 'g'}:${unit.look}:${spec.sex}${skin ? `#${skin}` : ''}`
      : `${unit.kind}:${unit.look}`;
    const { x, y, z, face } = unit;
    const place = { px: x, py: y, pz: z, pf: face, cx: x, cy: y, cz: z, cf: face, lastSwing: 0 };
    const dress = (): HeroFigure | FoeFigure =>
      spec
        ? this.looks.hero(!unit.hero, unit.look, spec.sex === 'f', skin)
        : this.looks.foe(unit.kind === 'boss', unit.look);
    const view = this.pool.get(key)?.pop() ?? this.stage(key, dress());
    Object.assign(view, place);
    const { fig } = view;
    Object.assign(fig, { id: unit.id, x, z, f: face });
    fig.body.material = this.solid;
    if (isHeroFigure(fig)) resetHero(fig);
    else {
      fig.y = y;
      resetFoeFigure(fig, unit.id, unit.off);
    }
    this.views.set(unit.id, view);
    return view;
  }

  // What effects, camera and warnings ask

  private figure(id: number): HeroFigure | FoeFigure | undefined {
    return this.views.get(id)?.fig;
  }

  pos<T extends FigurePlace>(id: number, out: T): T | null {
    const fig = this.figure(id);
    if (!fig) return null;
    const hero = isHeroFigure(fig);
    out.x = fig.x;
    out.y = hero ? 0 : fig.y;
    out.z = fig.z;
    out.top = hero ? HERO_TOP : fig.top;
    out.r = hero ? 0.55 : fig.r;
    out.vis = fig.root.visible;
    return out;
  }

  attack(unit: Unit, kind: 'basic' | 'nova' | 'strike', pace: number, colour: number, time: number): void {
    const fig = this.figure(unit.id);
    if (fig && isHeroFigure(fig)) startSwing(fig, kind, pace, colour, time);
  }

  swingOf(id: number): void {
    const fig = this.figure(id);
    if (fig) fig.swing = 1;
  }

  /** Seconds until the running blow of a hero lands. */
  impactIn(id: number): number {
    const fig = this.figure(id);
    return fig && isHeroFigure(fig) ? impactIn(fig) : 0;
  }

  styleOf(id: number): string {
    const fig = this.figure(id);
    return fig && isHeroFigure(fig) ? fig.aS : '';
  }

  /** Pushes a monster away from where the blow came from. */
  kickOf(id: number, fromX: number, fromZ: number, strength: number): void {
    const fig = this.figure(id);
    if (!fig || isHeroFigure(fig) || fig.boss) return;
    const d = Math.hypot(fig.x - fromX, fig.z - fromZ) || 1;
    fig.kx = (fig.x - fromX) / d;
    fig.kz = (fig.z - fromZ) / d;
    fig.kick = Math.max(fig.kick, strength);
  }

  hitOf(id: number): void {
    const fig = this.figure(id);
    if (fig && !isHeroFigure(fig) && !(fig.boss && fig.hit > 0)) fig.hit = 1;
  }

  // The look

  setRage(time: number): void {
    this.looks.rage.emissiveIntensity = 0.3 + 0.25 * (0.5 + 0.5 * Math.sin(6 * time));
  }

  setPitch(pitch: number): void {
    this.marks.lean(pitch);
  }

  setShadows(heroShadows: boolean, shadows: boolean): void {
    this.heroShadows = heroShadows;
    this.shadows = shadows;
    for (const view of this.views.values()) this.cast(view);
    for (const waiting of this.pool.values()) for (const view of waiting) this.cast(view);
  }

  private cast({ fig }: UnitView): void {
    const on = this.shadows && (!isHeroFigure(fig) || this.heroShadows);
    const parts: Object3D[] = isHeroFigure(fig) ? [fig.body, fig.wm] : [fig.body];
    for (const part of parts) if (part instanceof Mesh) part.castShadow = on;
  }

  dispose(): void {
    this.looks.dispose();
    this.slashes.dispose();
    this.marks.dispose();
    this.views.clear();
    this.pool.clear();
    this.group.clear();
  }
}

function resetHero(fig: HeroFigure): void {
  Object.assign(fig, { walk: 0, stride: 0, swing: 0, t0: 10 * Math.random(), dead: 0, aT: -1, aD: 0.3, aS: '' });
  Object.assign(fig, { combo: 0, aLast: -9, arced: false, aCol: 0xffffff, guard: 0, kn: null, kk: 0 });
  fig.trail.clear();
}

/** Of several steps in one frame only the last is drawn on its way. */
function follow(view: UnitView, unit: Unit | FoeUnit, behind: number): void {
  const { x, y, z, face, swing } = unit;
  const jump = Math.abs(x - view.cx) + Math.abs(z - view.cz) > JUMP;
  view.px = jump ? x : view.cx + (x - view.cx) * behind;
  view.pz = jump ? z : view.cz + (z - view.cz) * behind;
  view.py = view.cy + (y - view.cy) * behind;
  view.pf = view.cf + angleDiff(view.cf, face) * behind;
  view.cx = x;
  view.cy = y;
  view.cz = z;
  view.cf = face;
  if (swing !== 0 && swing !== view.lastSwing) view.fig.swing = 1;
  view.lastSwing = swing;
}
