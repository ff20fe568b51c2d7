/*
 * Keeps a 3D court in step with a design or a battle that others change. setState, effects and
 * overlay only note what is wanted; frame does the work, rebuilding the court at most once per
 * REBUILD and redrawing marks and labels when their content differs. start has to finish before
 * anything is drawn, and until then the camera calls do nothing. Pointer positions go the other
 * way, through cell, from the screen back to the grid.
 */
import type { Room, RoomHost } from '../../art/drawing/room';
import { clamp } from '../../core/math';
import { COURT_MIDDLE, COURT_SIDE } from '../../core/tables/courtgrid';
import { heroSex } from '../../core/tables/names';
import type { CourtFx, CourtState } from '../../game/court/siege/types';
import type { CourtEditor, EditOverlay, EditorArea, GridSpot } from './designer/host';
import { EditMarks } from './editmarks';
import { openCourt } from './scene';
import type { CourtModel } from './types';

/** The court in 3D while it is being designed. It only shows: the designer's window keeps all fingers. */

/** Seconds between two rebuilds, however fast somebody drags. */
const REBUILD = 0.08;
const SURVEY_SECONDS = 4;
const NO_MARKS: EditOverlay = { ghost: null, sel: -1, hide: -1, rings: false, posts: [] };
/** Guard posts: above a building, and above open ground. */
const LABEL = { above: 0.35, ground: 1.75 } as const;

interface Label {
  readonly el: HTMLElement;
  readonly x: number;
  readonly y: number;
  readonly z: number;
}

/**
 * A unit without a name counts as not female, so heroSex is asked about named ones only.
 */
const sexes = ({ u }: CourtState): boolean[] => u.map(({ spec }) => spec.name !== '' && heroSex(spec) === 'f');

export class CourtEditView implements CourtEditor, Room {
  readonly within = true;
  readonly el = document.createElement('div');
  private next: CourtState | null = null;
  /** A battle is followed. */
  private fights = false;
  private fx: CourtFx[] = [];
  /**
   * Starts full, so the first new state need not wait out the interval.
   */
  private since = REBUILD;
  private ov = NO_MARKS;
  /** The marks as last drawn, and what they should be. */
  private drawn = '';
  /**
   * Differs from the empty drawn text, which makes the first frame draw the marks once.
   */
  private wanted = JSON.stringify(NO_MARKS);
  private fem: readonly boolean[];
  /**
   * Looks the list up at call time, so the scene can hold on to this one function while fem is
   * replaced at each rebuild.
   */
  private readonly isFemale = (unit: number): boolean => this.fem[unit] ?? false;
  private time = 0;
  private readonly layer = document.createElement('div');
  private scene: CourtModel | null = null;
  private marks: EditMarks | null = null;
  private labels: Label[] = [];
  /**
   * Must stand before ready: the promise runs its callback at once and puts its resolver here, and
   * a later initializer would overwrite it.
   */
  private raised: (stands: boolean) => void = () => {};
  readonly ready = new Promise<boolean>((done) => {
    this.raised = done;
  });

  constructor(
    private readonly host: RoomHost,
    private st: CourtState,
    private readonly closed: (broken: boolean) => void,
  ) {
    this.fem = sexes(st);
    this.el.id = 'kkved';
    this.layer.className = 'watch-fx';
    this.el.append(this.layer);
  }

  async start(): Promise<void> {
    const { host, layer, st } = this;
    const eyes = { showTraps: true, palette: host.pal(), sexOf: this.isFemale };
    const scene = await openCourt(host.renderer, layer, st, eyes, host.signal);
    this.scene = scene;
    this.marks = new EditMarks(scene);
    scene.scene.add(this.marks.root);
    scene.showStrip(true);
    host.quiet(true);
    this.fit(0.5);
    this.raised(true);
  }

  resize(): void {
    this.scene?.eye.resize();
  }

  /** Shows all that is built, from as near as that allows. */
  private fit(dur: number): void {
    // A state still waiting counts already, so a call right after setState frames the new layout
    // and not the old one.
    const { b } = this.next ?? this.st;
    const ends = (low: number[], high: number[]): readonly [number, number] =>
      b.length ? [Math.min(...low), Math.max(...high)] : [0, COURT_SIDE];
    const [x0, x1] = ends(
      b.map(({ x }) => x),
      b.map(({ x, s }) => x + s),
    );
    const [z0, z1] = ends(
      b.map(({ z }) => z),
      b.map(({ z, s }) => z + s),
    );
    // Eight cells of margin in all: buildings from 10 to 30 give a side of 28. With nothing built
    // the whole court is framed, where the minimum of an empty list would be Infinity.
    const side = Math.max(x1 - x0, z1 - z0) + 8;
    this.scene?.eye.lookAt((x0 + x1) / 2, (z0 + z1) / 2, clamp(side / (COURT_SIDE + 3), 0.3, 1), dur, true);
  }

  frame(dt: number): void {
    const { scene, marks } = this;
    if (!scene || !marks) return;
    this.time += dt;
    this.since += dt;
    if (this.next && this.since >= REBUILD) {
      this.st = this.next;
      this.next = null;
      this.since = 0;
      this.fem = sexes(this.st);
      scene.relayout(this.st);
      scene.showStrip(!this.fights);
      // Forces the marks and labels to be redrawn even if the overlay is the same, since buildings
      // and their heights may have changed.
      this.drawn = '';
    }
    if (this.drawn !== this.wanted) {
      this.drawn = this.wanted;
      marks.show(this.st, this.ov);
      this.label();
    }
    scene.hidden = this.ov.hide;
    marks.pulse(this.time);
    scene.frame(this.st, dt, this.fx, -1, this.fights, this.isFemale);
    // Emptied after the scene has had them, or the same effects would play again in the next
    // frame.
    this.fx.length = 0;
    for (const { el, x, y, z } of this.labels) scene.eye.place(el, x, y, z);
  }

  private label(): void {
    for (const { el } of this.labels) el.remove();
    this.labels = this.ov.posts.map(({ x, z, b, n, on }) => {
      const el = document.createElement('span');
      el.className = `kkvlab post${on ? ' on' : ''}`;
      el.textContent = n;
      this.layer.append(el);
      // A post with a building index floats above its roof; a negative index means open ground.
      const y = b >= 0 ? (this.scene?.topOf(b) ?? 0) + LABEL.above : LABEL.ground;
      return { el, x: x - COURT_MIDDLE, y, z: z - COURT_MIDDLE };
    });
  }

  /**
   * Replaces any state still waiting, so of three calls within 0.08 seconds only the last gets
   * built. Effects not yet shown belong to the old state and are dropped.
   */
  setState(state: CourtState, fights = false): void {
    this.next = state;
    this.fights = fights;
    this.fx.length = 0;
    this.host.quiet(!fights);
  }

  effects(fx: readonly CourtFx[]): void {
    // While a new state waits, the court still shows the old one, where unit and building indices
    // could mean something else; such effects are let go.
    if (!this.next) this.fx.push(...fx);
  }

  overlay(marks: EditOverlay): void {
    this.ov = marks;
    // Compared as text, so a new object with equal content costs no redraw.
    this.wanted = JSON.stringify(marks);
  }

  cell(clientX: number, clientY: number, pick: boolean): GridSpot | null {
    const { scene, st } = this;
    if (!scene) return null;
    const id = pick
      ? scene.eye.pickB(
          st,
          [clientX, clientY],
          (b) => scene.topOf(b),
          () => true,
          false,
        )
      : -1;
    // Without a pick the id is -1, which finds nothing and leads on to the ground. A hit gives the
    // building's corner as its cell and its middle as the exact point.
    const hit = st.b[id];
    if (hit) return { x: hit.x, z: hit.z, fx: hit.cx, fz: hit.cz };
    const ground = scene.eye.cellAt(clientX, clientY);
    return ground && { x: Math.floor(ground.x), z: Math.floor(ground.z), fx: ground.x, fz: ground.z };
  }

  rotate(dx: number, dy: number): void {
    this.scene?.eye.rotate(dx, dy);
  }

  pan(dx: number, dy: number): void {
    this.scene?.eye.pan(dx, dy);
  }

  zoomBy(factor: number): void {
    this.scene?.eye.zoomBy(factor);
  }

  yawBy(angle: number): void {
    this.scene?.eye.yawBy(angle);
  }

  home(): void {
    this.fit(0.6);
  }

  survey(): void {
    this.scene?.eye.scout(SURVEY_SECONDS);
    // Lasts until the next rebuild, which sets the strip again by whether a battle is followed.
    this.scene?.showStrip(false);
  }

  area(area: EditorArea): void {
    this.scene?.eye.setArea(area);
  }

  leave(): void {
    this.host.leave();
  }

  close(): void {
    this.marks?.dispose();
    this.scene?.dispose();
  }

  left(broken: boolean): void {
    // Has no effect once start has succeeded, for a promise settles only once; otherwise it frees
    // whoever waits for ready.
    this.raised(false);
    this.closed(broken);
  }
}
