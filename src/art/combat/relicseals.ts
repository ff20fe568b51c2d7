/*
 * Shows glowing seals on the ground and one dome, and animates them by elapsed time. telegraph and
 * cast only fill in a timing and mark a seal as on; update then moves its clock, shows it once its
 * delay is over, and switches it off at the end. Seals come from a pool that grows up to a cap and
 * is reused, while the single dome is built on first need. All meshes hang under one root, which
 * dispose removes along with the geometries and materials.
 */
import { Group, Mesh, type Object3D, PlaneGeometry, type ShaderMaterial } from 'three';
import { clamp01, lerp } from '../../core/math';
import type { Skill } from '../../core/tables/skills';
import {
  easeInQuad,
  easeOutBack,
  easeOutCubic,
  easeOutExpo,
  plateau,
  RELIC_DOME_FADE,
  RELIC_DOME_RISE,
  RELIC_SIGIL_CAP,
  RELIC_SIGIL_Y,
  RELIC_STYLES,
  tintToWhite,
} from './relic';
import { relicDomeGeometry, relicDomeMaterial, relicSigilMaterial } from './shaders';

/** The seals that glow under ancient skills, and the dome of the aegis. */

/** Seconds of its phases; intensity and size at its start and its end. */
interface Timing {
  readonly delay: number;
  readonly rise: number;
  readonly hold: number;
  readonly fade: number;
  /**
   * Intensity goes from i0 to i1 during the rise, stays there for the hold, and falls to zero in
   * the fade.
   */
  readonly i0: number;
  readonly i1: number;
  readonly r: number;
  /**
   * Size goes from s0 to 1 during the rise and from 1 to s1 during the fade, both as shares of r.
   */
  readonly s0: number;
  readonly s1: number;
}

interface Seal {
  readonly mesh: Mesh;
  readonly mat: ShaderMaterial;
  on: boolean;
  /**
   * Seconds since the seal was put down, with the delay included; its visible age is t - delay.
   */
  t: number;
  timing: Timing;
}

interface Dome {
  readonly mesh: Mesh;
  readonly mat: ShaderMaterial;
  on: boolean;
  t: number;
  delay: number;
  dur: number;
  r: number;
}

/**
 * Fills a new seal until put gives it a real timing; it is never played, because such a seal is
 * still off.
 */
const REST: Timing = { delay: 0, rise: 0, hold: 0, fade: 0, i0: 0, i1: 0, r: 1, s0: 1, s1: 1 };
/**
 * Counts from the landing to the end of the fade. The seal of the same cast ends a little later,
 * about 3.5 seconds after the landing.
 */
const DOME_STANDS = 3.4;

/**
 * Names that the material doesn't have are skipped, so a misspelt one fails silently.
 */
function set({ uniforms }: ShaderMaterial, values: Readonly<Record<string, number>>): void {
  for (const [name, value] of Object.entries(values)) {
    const uniform = uniforms[name];
    if (uniform) uniform.value = value;
  }
}

/**
 * Changes the uniform's Color in place, so no two materials may share one. dim darkens after the
 * blend with white.
 */
const paint = ({ uniforms }: ShaderMaterial, name: string, color: number, white: number, dim = 1): void => {
  const uniform = uniforms[name];
  if (uniform) tintToWhite(uniform.value, color, white).multiplyScalar(dim);
};

/**
 * Starts hidden, is never culled, and ignores raycasts so that picking goes through it. The order
 * makes the dome (4) draw after the seals (3).
 */
function flatMesh(parent: Object3D, mesh: Mesh, order: number): Mesh {
  mesh.frustumCulled = false;
  mesh.visible = false;
  mesh.renderOrder = order;
  mesh.raycast = () => {};
  parent.add(mesh);
  return mesh;
}

export class RelicEffect {
  private readonly root = new Group();
  /**
   * Reaches from -1 to 1 and lies flat, so the scale of a seal is its radius in the world. All
   * seals share it.
   */
  private readonly quad = new PlaneGeometry(2, 2).rotateX(-Math.PI / 2);
  private readonly base = relicSigilMaterial();
  private readonly seals: Seal[] = [];
  private dome: Dome | null = null;
  /**
   * Never reset: the patterns keep turning evenly whichever seals come and go.
   */
  private time = 0;

  constructor(parent: Object3D) {
    this.root.name = 'relic';
    parent.add(this.root);
  }

  /**
   * Already true during a delay, when nothing is visible yet, so updates that depend on it don't
   * stop too early.
   */
  get live(): boolean {
    return this.dome?.on === true || this.seals.some(({ on }) => on);
  }

  /** The seal grows while the hero gathers his strength. */
  telegraph(skill: Skill, x: number, z: number, tx: number, tz: number, r: number, windUp: number): void {
    const rising = { delay: 0, rise: windUp, hold: 0.04, fade: 0.28, i0: 0.18, i1: 0.95, r, s0: 0.45, s1: 1.06 };
    this.put(skill, x, z, tx, tz, rising);
  }

  /** It flares when the blow lands. */
  cast(skill: Skill, x: number, z: number, tx: number, tz: number, r: number, lands: number, low: boolean): void {
    // low leaves out only the dome; the seal keeps its long stay.
    const dome = RELIC_STYLES[skill.id]?.dome;
    const stay = dome ? { hold: 2.6, fade: 0.9 } : { hold: 0.35, fade: 1.1 };
    // Starts 0.08 before the blow and rises in 0.1, so it is almost at its brightest on landing.
    // The dome waits for the landing itself.
    const delay = Math.max(0, lands - 0.08);
    this.put(skill, x, z, tx, tz, { ...stay, delay, rise: 0.1, i0: 0.6, i1: 1.7, r, s0: 0.82, s1: 1.16 });
    if (dome && !low) this.raise(skill, x, z, r, lands, DOME_STANDS);
  }

  private put(skill: Skill, x: number, z: number, tx: number, tz: number, timing: Timing): void {
    const style = RELIC_STYLES[skill.id];
    // Leaves before a seal is taken, so a skill without a style can't push out one that is
    // showing.
    if (!style) return;
    const seal = this.free();
    Object.assign(seal, { on: true, t: 0, timing });
    set(seal.mat, { uStyle: style.style, uSpinDir: style.spin, uIntensity: 0 });
    paint(seal.mat, 'uPrimaryColor', skill.color, 0.15);
    paint(seal.mat, 'uSecondaryColor', skill.color, 0.55);
    paint(seal.mat, 'uCoreColor', skill.color, 0.85);
    seal.mesh.position.x = style.onTarget ? tx : x;
    seal.mesh.position.z = style.onTarget ? tz : z;
    // A reused seal still has its old scale; it stays hidden until stepSeal has set the new one.
    seal.mesh.visible = false;
  }

  private free(): Seal {
    const idle = this.seals.find(({ on }) => !on);
    if (idle) return idle;
    if (this.seals.length >= RELIC_SIGIL_CAP) {
      // With the pool full, the seal that has been showing longest gives way. One still waiting
      // has a negative age (0.3 - 0.5 = -0.2), so it goes last.
      const shown = ({ t, timing }: Seal): number => t - timing.delay;
      return this.seals.reduce((oldest, seal) => (shown(seal) >= shown(oldest) ? seal : oldest));
    }
    // The clone brings uniforms of its own, without which every seal would show the same colours
    // and brightness.
    const mat = this.base.clone();
    const mesh = flatMesh(this.root, new Mesh(this.quad, mat), 3);
    // Each a little higher, or two of them would flicker where they cross.
    mesh.position.y = RELIC_SIGIL_Y + 0.004 * this.seals.length;
    const seal: Seal = { mesh, mat, on: false, t: 0, timing: REST };
    this.seals.push(seal);
    return seal;
  }

  private raise({ color }: Skill, x: number, z: number, r: number, delay: number, dur: number): void {
    // Built once and then reused, so a second cast moves the dome and starts it over.
    if (!this.dome) {
      const mat = relicDomeMaterial();
      const mesh = flatMesh(this.root, new Mesh(relicDomeGeometry(1, 48, 20), mat), 4);
      this.dome = { mesh, mat, on: false, t: 0, delay, dur, r };
    }
    const { dome } = this;
    Object.assign(dome, { on: true, t: 0, delay, dur, r });
    paint(dome.mat, 'uColorBase', color, 0, 0.3);
    paint(dome.mat, 'uColorRim', color, 0.1);
    paint(dome.mat, 'uColorHot', color, 0.8);
    dome.mesh.position.set(x, 0, z);
    dome.mesh.visible = false;
  }

  update(dt: number): void {
    this.time += dt;
    for (const seal of this.seals) if (seal.on) this.stepSeal(seal, dt);
    if (this.dome?.on) this.stepDome(this.dome, dt);
  }

  private stepSeal(seal: Seal, dt: number): void {
    seal.t += dt;
    const { mesh, mat, t, timing } = seal;
    const { delay, rise, hold, fade, i0, i1, r, s0, s1 } = timing;
    const age = t - delay;
    // Decided before drawing, so the step that passes the end also hides the mesh.
    seal.on = age < rise + hold + fade;
    mesh.visible = seal.on && age >= 0;
    if (!mesh.visible) return;
    // The lower limit avoids dividing by zero when a phase has no length, such as a wind-up of 0.
    const up = clamp01(age / Math.max(0.001, rise));
    const out = clamp01((age - rise - hold) / Math.max(0.001, fade));
    // Halfway through the telegraph's rise this is 0.18 + 0.77 * 0.25, about 0.37.
    set(mat, { uTime: this.time, uIntensity: lerp(i0, i1, easeInQuad(up)) * (1 - easeOutCubic(out)) });
    mesh.scale.setScalar(r * lerp(lerp(s0, 1, easeOutBack(up)), s1, easeOutExpo(out)));
  }

  private stepDome(dome: Dome, dt: number): void {
    dome.t += dt;
    const { mesh, mat, t, delay, dur, r } = dome;
    const age = t - delay;
    dome.on = age < dur;
    mesh.visible = dome.on && age >= 0;
    if (!mesh.visible) return;
    // With 3.4 seconds it rises until 0.45, holds 0.85 until 2.7 and is gone at 3.4.
    set(mat, { uTime: this.time, uOpacity: 0.85 * plateau(age, 0, RELIC_DOME_RISE, dur - RELIC_DOME_FADE, dur) });
    mesh.scale.setScalar(r * lerp(0.25, 1, easeOutBack(age / RELIC_DOME_RISE)));
  }

  dispose(): void {
    this.root.removeFromParent();
    this.quad.dispose();
    this.base.dispose();
    // Each clone has to be released by itself; disposing of the base doesn't reach them.
    for (const { mat } of this.seals) mat.dispose();
    this.dome?.mesh.geometry.dispose();
    this.dome?.mat.dispose();
  }
}
