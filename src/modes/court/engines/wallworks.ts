/*
 * Shows the walls and gates of a siege and plays their blows, damage and fall. After construction
 * `raise` has to be run to fill the group, section by section. From then on `frame` compares each
 * section of the siege with its view and starts what has changed, while `hit`, `area` and `ram`
 * just set values that later frames let run down. Body shapes are shared through a cache that
 * outlives this object; merged towers belong to it and go with `dispose`. The heights for figures
 * come from the views, so they change with the frame that shows the damage.
 */
import { type BufferGeometry, Group, type Material } from 'three';
import type { EffectsEngine } from '../../../art/combat/engine';
import { fmtNum } from '../../../core/i18n';
import { clamp } from '../../../core/math';
import { touch } from '../../../settings/gfx';
import { DUST, few, NUMBER_GAP } from '../fxkit';
import { sineHash, tintJitter } from './chance';
import { STONE } from './masonry';
import { wallRank } from './rank';
import {
  bodyGeometry,
  buildSection,
  GROUND_Y,
  leafAngle,
  leafTilt,
  type SectionLook,
  type SectionTower,
  type SectionView,
  towerSetGeometry,
  type WallStyle,
} from './sectionview';
import { courtLevel, planTowers, type WallSectionState, type WallState, worldOf } from './wallplan';

/** A court's walls and gates in the 3D scene. They follow the siege and never change it. */

const WALL_H = 1.8;
/** Also how high one walks on a gate. */
const GATE_H = 2.3;
/**
 * These heights hold for a rank whose `high` is 1; the methods below multiply them by it.
 */
const WALK_H = 1.6;
const WALK_BROKEN = 1.3;
const TURRET_H = 3.09;
const TURRET_BROKEN = 2.3;

/**
 * Counted in the same unit as the `dt` of `frame`.
 */
const FALL_TIME = 1.2;
/** The share of the fall after which the wall sinks. */
const SINK_AT = 0.28;

const CHIPS = 0x9a8e78;
const LIGHT_CHIPS = 0xcfc4ac;
const SMOKE = 0x8a8070;
const COLLAPSE_SMOKE = 0x9a8e7c;
const GATE_BAR = 0xffb040;
const WALL_BAR = 0xe0905a;

type WallFx = Pick<EffectsEngine, 'burst' | 'rocks' | 'dust' | 'smoke' | 'plume' | 'text'>;
export type BarHook = (x: number, y: number, z: number, width: number, share: number, color: number) => void;

export class WallWorks {
  readonly group = new Group();
  /**
   * Order matters: a view's place here, its `s` and the section's place in `state.sec` must be the
   * same number.
   */
  readonly sv: SectionView[] = [];
  /**
   * Towers of one section merged for one stage. No other section can use them, so they are kept
   * apart from `geo`.
   */
  private readonly tset = new Map<string, BufferGeometry>();
  /**
   * Finds a tower by its cell, together with the view that knows whether it still stands.
   */
  private readonly twAt = new Map<number, { readonly view: SectionView; readonly tower: SectionTower }>();
  private readonly style: WallStyle;
  private time = 0;

  constructor(
    state: WallState,
    private readonly mat: Material,
    private readonly flashMat: Material,
    private readonly fx: WallFx,
    /** Colour of the banners. */
    cloth: number,
    private readonly cast: boolean,
    /** Outlives the walls: the scene keeps it when a court is laid out anew. */
    readonly geo: Map<string, BufferGeometry> = new Map(),
  ) {
    // `cached` is a field and thus set before this body runs. The rank is read once, so a new
    // level shows only in newly made walls.
    this.style = { cached: this.cached, cloth, rank: wallRank(courtLevel(state)) };
  }

  /** Builds one section after the other. */
  *raise(state: WallState): Generator<void> {
    // `towerSet` can be taken off `this` because it is an arrow function; a plain method would
    // lose its object here.
    const { style, mat, cast, towerSet } = this;
    // One plan for all sections, since the spacing of towers reaches across their borders.
    const plan = planTowers(state);
    const look: SectionLook = { ...style, mat, cast, towerSet };
    for (const section of state.sec) {
      const view = buildSection(state, section, plan, look);
      this.sv.push(view);
      this.group.add(view.root);
      for (const tower of view.tw) this.twAt.set(tower.cell, { view, tower });
      // Lets the caller spread the work. Until the end some views are missing, which the lookups
      // below allow for.
      yield;
    }
  }

  private readonly cached: WallStyle['cached'] = (key, build) => {
    // The key must name everything that shapes the geometry, as each caller with that key gets the
    // same object.
    const known = this.geo.get(key);
    if (known) return known;
    const made = build();
    this.geo.set(key, made);
    return made;
  };

  private readonly towerSet = (section: number, towers: readonly SectionTower[], st: number): BufferGeometry => {
    const key = `t${section}:${st}`;
    const known = this.tset.get(key);
    if (known) return known;
    const made = towerSetGeometry(this.style, towers, st);
    this.tset.set(key, made);
    return made;
  };

  // Where somebody stands

  /** Height of the way along a section's top. */
  walkOf(section: number): number {
    const view = this.sv[section];
    // A gate keeps its height at each stage, a wall drops from 1.6 to 1.3 at stage 2. An unknown
    // section counts as a whole wall.
    return this.style.rank.high * (view?.gate ? GATE_H : view && view.st >= 2 ? WALK_BROKEN : WALK_H);
  }

  /** Height of the open turret on a cell, -1 when there is none to stand on. */
  towerY(cell: number): number {
    const at = this.twAt.get(cell);
    // Roofed towers and those of a fallen section have no place to stand.
    if (!at?.tower.open || at.view.dead) return -1;
    return this.style.rank.high * (at.view.st >= 3 ? TURRET_BROKEN : TURRET_H);
  }

  /** Height of a section itself. */
  topOf(section: number): number {
    return this.style.rank.high * (this.sv[section]?.gate ? GATE_H : WALL_H);
  }

  // Blows

  /** `heavy` is 1 for boulders, rams and bolts, 0 for the blows of figures. */
  hit(section: number, x: number, z: number, heavy: 0 | 1): void {
    const view = this.sv[section];
    if (!view || view.dead) return;
    view.hit = heavy ? 0.1 : 0.06;
    // The larger value wins, so a light blow does not calm the swaying after a heavy one.
    view.wob = Math.max(view.wob, heavy ? 1 : 0.35);
    const [px, pz] = nearest(view, x, z);
    const y = GROUND_Y + this.topOf(section) * (heavy ? 0.45 : 0.35);
    // On touch devices light blows throw chips only in odd tenths of the clock: at 1.37 yes, at
    // 1.23 no.
    if (heavy) {
      this.fx.burst(px, pz, tintJitter(STONE, section), few(5, 9), 3, 0.13, y);
      this.fx.rocks(px, pz, CHIPS, few(3, 5), 0.6);
      this.fx.dust(px, pz, 0.5, DUST, few(6, 10));
    } else if (!touch || Math.floor(10 * this.time) % 2) this.fx.burst(px, pz, LIGHT_CHIPS, 3, 1.6, 0.07, y);
  }

  /** A blast reaches every section within it. */
  area(x: number, z: number, radius: number, heavy: 0 | 1): void {
    for (const view of this.sv) {
      if (view.dead) continue;
      const [px, pz] = nearest(view, x, z);
      // The distance is 0 for a blast inside a cell; the extra 0.5 lets it reach a little beyond
      // its radius.
      if (Math.hypot(px - x, pz - z) <= radius + 0.5) this.hit(view.s, x, z, heavy);
    }
  }

  ram(section: number): void {
    const view = this.sv[section];
    if (view) view.ram = 1;
  }

  // The frame

  /** Answers how strongly the screen shall shake. */
  frame(state: WallState, dt: number, bar: BarHook): number {
    this.time += dt;
    let shake = 0;
    for (const view of this.sv) {
      const section = state.sec[view.s];
      if (!section) continue;
      // Death goes first, so a section that also changed its stage just falls. Stages are followed
      // upward only. Of several shakes the strongest counts, not their sum.
      if (section.dead && !view.dead) shake = Math.max(shake, this.collapse(view));
      else if (!section.dead && section.st > view.st) shake = Math.max(shake, this.stage(view, section.st));
      // Comes after the collapse, so the fall begins in the same frame.
      if (view.fall >= 0) this.falling(view, dt);
      if (!view.dead) this.stand(view, section, dt, bar);
    }
    return shake;
  }

  private stand(view: SectionView, { hp, mx }: WallSectionState, dt: number, bar: BarHook): void {
    const { x, z, root } = view;
    this.countDamage(view, hp, dt);
    if (view.hit > 0) {
      view.hit -= dt;
      // The frame in which the time runs out also puts the plain material back.
      this.wear(view, view.hit > 0 ? this.flashMat : this.mat);
    }
    if (view.wob > 0) {
      view.wob = Math.max(0, view.wob - 4 * dt);
      // Fades with `wob` and is 0 at its end, so the section comes to rest exactly in its place. A
      // full blow sways for 0.25.
      const w = Math.sin(4 * Math.PI * view.wob) * view.wob;
      root.position.set(x + 0.025 * w, GROUND_Y - 0.02 * Math.abs(w), z - 0.02 * w);
    }
    if (view.ram > 0) {
      view.ram = Math.max(0, view.ram - 3 * dt);
      const e = Math.sin(3 * Math.PI * view.ram) * view.ram * 0.18;
      view.leaves.forEach((leaf, i) => {
        // The leaves swing in opposite senses, starting from the angle of their stage.
        leaf.rotation.y = leafAngle(i, view.st) + (i ? e : -e);
      });
    }
    if (view.st >= 2) this.smoulder(view, dt);
    if (hp < mx) {
      // Five cells would give 2.45 and are held at 2.4.
      const width = Math.min(2.4, 0.7 + 0.35 * view.len);
      bar(x, GROUND_Y + view.top, z, width, clamp(hp / mx, 0, 1), view.gate ? GATE_BAR : WALL_BAR);
    }
  }

  /** Small losses gather into one number. */
  private countDamage(view: SectionView, hp: number, dt: number): void {
    // Gains are not shown, they merely move the remembered value.
    if (view.hp - hp > 0.5) view.dmg += view.hp - hp;
    view.hp = hp;
    view.dmgT -= dt;
    // While the pause runs, the loss stays in `dmg` and joins the next number.
    if (view.dmg < 1 || view.dmgT > 0) return;
    const text = `−${fmtNum(Math.round(view.dmg))}`;
    this.fx.text(view.x, GROUND_Y + view.top - 0.1, view.z, text, 'dmg', 0.7, 1.1);
    view.dmg = 0;
    view.dmgT = NUMBER_GAP;
  }

  /** Chips and smoke rise from a battered section. */
  private smoulder(view: SectionView, dt: number): void {
    view.puff -= dt;
    if (view.puff > 0) return;
    const ruined = view.st >= 3;
    // A ruined section puffs twice as often as a battered one, after 0.49 to 0.91 instead of 0.98
    // to 1.82; touch devices wait 1.8 times longer.
    view.puff = (ruined ? 0.7 : 1.4) * (touch ? 1.8 : 1) * (0.7 + 0.6 * sineHash(view.s, this.time));
    // The swapped arguments give another hash than the one for the pause.
    const [x, z] = this.cellOf(view, sineHash(this.time, view.s));
    this.fx.burst(x, z, CHIPS, ruined ? 3 : 2, 0.5, 0.06, 1.5);
    if (ruined) this.fx.plume(view.x, 0.5 * view.top, view.z, 0.35, SMOKE);
  }

  /** Middle of one of its cells, by a share of 0 up to 1. */
  private cellOf({ cells, len }: SectionView, share: number): [x: number, z: number] {
    // The remainder brings a share of exactly 1 back to the first cell.
    const [x, z] = cells[Math.floor(share * len) % len] ?? [0, 0];
    return [worldOf(x + 0.5), worldOf(z + 0.5)];
  }

  private wear(view: SectionView, material: Material): void {
    view.body.material = material;
    if (view.towers) view.towers.material = material;
  }

  private stage(view: SectionView, st: number): number {
    const { s, gate, len, x, z, tw, towers } = view;
    view.st = st;
    view.wob = 1;
    view.body.geometry = bodyGeometry(this.style, gate, len, st);
    if (towers) towers.geometry = this.towerSet(s, tw, st);
    view.leaves.forEach((leaf, i) => {
      leaf.rotation.set(0, leafAngle(i, st), leafTilt(i, st));
      // From stage 3 on the first leaf is gone and the other hangs alone.
      leaf.visible = i > 0 || st < 3;
    });
    this.fx.rocks(x, z, tintJitter(STONE, st), few(4, 4 + 2 * len), Math.min(2, 0.6 + 0.3 * len));
    this.fx.dust(x, z, Math.min(2, 0.5 + 0.3 * len), DUST, few(8, 16));
    return 0.08 + 0.03 * st;
  }

  private collapse(view: SectionView): number {
    const { gate, len, x, z, cells, tw } = view;
    view.dead = true;
    view.fall = 0;
    // A dead section no longer passes through `stand`, so the flash has to end here, or the wall
    // would fall in the flash material.
    view.hit = 0;
    this.wear(view, this.mat);
    // Shown at once, so that the wall sinks into its rubble.
    view.rubble.visible = true;
    for (const [cx, cz] of cells) {
      this.fx.dust(worldOf(cx + 0.5), worldOf(cz + 0.5), 1, DUST, few(8, 16));
      this.fx.rocks(worldOf(cx + 0.5), worldOf(cz + 0.5), tintJitter(STONE, cx + cz), few(3, 6), 1);
    }
    for (const tower of tw) this.fx.dust(x + tower.x, z + tower.z, 1.3, DUST, few(8, 18));
    this.fx.smoke(x, z, Math.min(3, 0.8 + 0.4 * len), COLLAPSE_SMOKE, few(8, 16));
    return gate ? 0.45 : 0.3 + 0.03 * len + 0.08 * tw.length;
  }

  private falling(view: SectionView, dt: number): void {
    const { gate, len, x, z, root, body, towers } = view;
    view.fall += dt;
    const p = view.fall / FALL_TIME;
    if (p >= 1) {
      // A negative value means no fall is running, and `frame` leaves the view alone.
      view.fall = -1;
      body.visible = false;
      if (towers) towers.visible = false;
      root.position.set(x, GROUND_Y, z);
      this.fx.smoke(x, z, Math.min(3, 0.6 + 0.4 * len), SMOKE, few(4, 8));
      return;
    }
    const a = Math.max(0, 1 - 0.6 * p) * 0.06;
    root.position.set(x + (Math.random() - 0.5) * a, GROUND_Y, z + (Math.random() - 0.5) * a);
    if (p <= SINK_AT) return;
    // Squared, so the wall sinks slowly at first: at p = 0.64 half the time has passed but `q` is
    // 0.25.
    const q = ((p - SINK_AT) / (1 - SINK_AT)) ** 2;
    body.position.y = -q * 1.02 * (gate ? 3.8 : WALL_H);
    body.scale.y = 1 - 0.35 * q;
    body.rotation.x = -0.3 * q;
    if (towers) {
      towers.position.y = -4.35 * q;
      towers.scale.y = 1 - 0.4 * q;
    }
    // The chance grows with `dt`, so the dust is about as dense at any frame rate.
    if (Math.random() < dt * few(6, 12)) this.fx.dust(...this.cellOf(view, Math.random()), 0.7, DUST, few(4, 8));
  }

  /** Shared geometries stay with the scene. */
  dispose(): void {
    this.group.clear();
    // Bodies from `geo` are left alone, since other walls may still use them.
    for (const geometry of this.tset.values()) geometry.dispose();
    this.tset.clear();
  }
}

/** The point of a section's cells that lies nearest. */
function nearest({ cells }: SectionView, x: number, z: number): [x: number, z: number] {
  let best: [number, number] = [x, z];
  let least = Number.POSITIVE_INFINITY;
  for (const [cx, cz] of cells) {
    // A point inside the cell stays as it is, with distance 0. Between equal distances the earlier
    // cell wins, and without cells the point itself comes back.
    const px = clamp(x, worldOf(cx), worldOf(cx + 1));
    const pz = clamp(z, worldOf(cz), worldOf(cz + 1));
    const d = Math.hypot(px - x, pz - z);
    if (d < least) [best, least] = [[px, pz], d];
  }
  return best;
}
