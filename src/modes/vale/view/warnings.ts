/*
 * Lays a flat decal on the ground for each warning and each hazard of the run, and a column of
 * light on armed beams. Meshes are taken in order from two lists that only grow; whatever a frame
 * doesn't use is hidden and waits for a later one. A mesh may therefore have shown something else
 * a frame ago, so each use must set all that can differ.
 */
import {
  AdditiveBlending,
  BoxGeometry,
  type BufferGeometry,
  Group,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  type ShaderMaterial,
} from 'three';
import { STEP } from '../../../game/vale/numbers';
import type { AreaShape, TitanState } from '../../../game/vale/types';
import { kindColor } from './kindcolor';
import type { FigurePlace, TitanUnitViews } from './units';
import { SHAPE_CODES, warningMaterial } from './warningshader';

/** What the player must read on the ground to survive: warnings before a blow lands, and ground that hurts. */

/** Blows that several must share. */
const SOAK_COLOR = 0x5affa0;

type Decal = Mesh<BufferGeometry, ShaderMaterial>;
type Beam = Mesh<BufferGeometry, MeshBasicMaterial>;

/**
 * Filled anew by `units.pos` and read at once; nothing may hold on to it.
 */
const place: FigurePlace = { x: 0, y: 0, z: 0, top: 0, r: 0, vis: false };

export class TitanTelegraphs {
  readonly group = new Group();
  private readonly plane = new PlaneGeometry(2, 2);
  /**
   * Its foot is at the origin and it reaches from 0 to 1 in z, so scaling by `r` stretches it
   * forward only.
   */
  private readonly column = new BoxGeometry(1, 1, 1).translate(0, 0.5, 0.5);
  private readonly decals: Decal[] = [];
  private readonly beams: Beam[] = [];

  sync(run: TitanState, alpha: number, time: number, units: TitanUnitViews): void {
    // Time since the last step: moving ground is drawn on by this much, so that it glides between
    // steps.
    const ahead = alpha * STEP;
    let used = 0;
    let beams = 0;
    for (const tele of run.tele) {
      // With `dur` 3 and `lock` 1 the shape goes with the figure until `t` reaches 2, then lies
      // where the run has it. It lies there too if `follow` is negative or there is no such
      // figure.
      const { t, dur, lock, follow, soak, kind } = tele;
      // A warning that follows somebody lies under his figure, not where he was a step ago.
      const at = follow >= 0 && t < dur - lock ? (units.pos(follow, place) ?? tele) : tele;
      const uniforms = this.lay(used++, tele, at.x, at.z, tele.face, 0.06, time, kind);
      // The floor of 0.01 prevents a division by zero. With `t` 0.9, `ahead` 0.1 and `dur` 2, `uP`
      // is 0.5.
      set(uniforms, { uP: Math.min(1, (t + ahead) / Math.max(0.01, dur)), uHaz: 0, uA: 1, uSoak: soak > 0 ? 1 : 0 });
      // Must come after `lay`, which sets the colour by kind.
      if (soak > 0) uniforms.uCol?.value.set(SOAK_COLOR);
    }
    for (const hazard of run.haz) {
      const { id, t, arm, dur, kind, shape, r, w } = hazard;
      const x = hazard.x + hazard.vx * ahead;
      const z = hazard.z + hazard.vz * ahead;
      const face = hazard.face + hazard.spin * ahead;
      // Starts at 0.3, is full by 0.21 and fades over the last 0.5: with `dur` 4 and `t` 3.8 it is
      // 0.4.
      const alive = Math.max(0, Math.min(1, (dur - t) / 0.5, t / 0.3 + 0.3));
      const uniforms = this.lay(used++, hazard, x, z, face, 0.05, time, kind);
      set(uniforms, { uP: 1, uHaz: t < arm ? 2 : 1, uA: alive, uSoak: 0 });
      if (shape !== 'line' || t < arm || !kind.includes('beam')) continue;
      const beam = this.beam(beams++);
      beam.position.set(x, 0.1, z);
      beam.rotation.y = face;
      // The width swings by 8 percent; `id` shifts the beat, so that beams don't pulse together.
      beam.scale.set(w * 0.9 * (1 + 0.08 * Math.sin(25 * time + id)), 2.4, r);
      beam.material.color.set(kindColor(kind));
      beam.material.opacity = 0.5 * alive;
    }
    for (let i = used; i < this.decals.length; i++) (this.decals[i] as Decal).visible = false;
    for (let i = beams; i < this.beams.length; i++) (this.beams[i] as Beam).visible = false;
  }

  /** Spreads the next decal under a shape; each lies a little higher, so that they don't flicker. */
  private lay(
    i: number,
    { shape, r, r0, w, ang }: AreaShape,
    x: number,
    z: number,
    face: number,
    height: number,
    time: number,
    kind: string,
  ): ShaderMaterial['uniforms'] {
    // `i` may be at most the length of the list, or the new decal would land at another index;
    // counting up from 0 ensures that.
    let decal = this.decals[i];
    if (!decal) {
      decal = new Mesh(this.plane, warningMaterial()) as Decal;
      // The size is in the uniforms, not in the mesh's scale, so the bounds of the small plane say
      // nothing about what is covered.
      decal.frustumCulled = false;
      decal.renderOrder = 2;
      this.decals.push(decal);
      this.group.add(decal);
    }
    decal.visible = true;
    // The lift runs from 0 to 0.028 and repeats after eight decals, so that many of them don't
    // climb off the ground.
    decal.position.set(x, height + 0.004 * ((i + 1) % 8), z);
    decal.rotation.y = face;
    const { uniforms } = decal.material;
    const beam = kind.includes('beam') ? 1 : 0;
    set(uniforms, { uShape: SHAPE_CODES[shape], uR: r, uR0: r0, uW: w, uAng: ang, uT: time, uBeam: beam });
    uniforms.uCol?.value.set(kindColor(kind));
    // A line with `r` 10 and `w` 1 gets 1.4 across, 5.4 along and a centre 5 ahead. A narrow cone
    // is as wide as its far corners; a wider one needs the full square, like round shapes.
    if (shape === 'line') spread(uniforms, w + 0.4, r / 2 + 0.4, r / 2);
    else if (shape === 'cone' && ang < Math.PI / 2) spread(uniforms, r * Math.sin(ang) + 0.5, r / 2 + 0.4, r / 2);
    else spread(uniforms, r + 0.4, r + 0.4, 0);
    return uniforms;
  }

  /**
   * The column is shared, but each beam has its own material, since colour and opacity differ.
   */
  private beam(i: number): Beam {
    let beam = this.beams[i];
    if (!beam) {
      const light = { transparent: true, blending: AdditiveBlending, depthWrite: false, fog: false } as const;
      beam = new Mesh(this.column, new MeshBasicMaterial(light)) as Beam;
      beam.frustumCulled = false;
      beam.renderOrder = 5;
      this.beams.push(beam);
      this.group.add(beam);
    }
    beam.visible = true;
    return beam;
  }

  dispose(): void {
    this.plane.dispose();
    this.column.dispose();
    for (const { material } of [...this.decals, ...this.beams]) material.dispose();
    this.group.clear();
  }
}

/**
 * Only for plain numbers, and names that the material lacks are passed over. Colours and vectors
 * are changed in place through their own `set`.
 */
function set(uniforms: ShaderMaterial['uniforms'], values: Readonly<Record<string, number>>): void {
  for (const name in values) {
    const uniform = uniforms[name];
    if (uniform) uniform.value = values[name];
  }
}

function spread(uniforms: ShaderMaterial['uniforms'], across: number, along: number, ahead: number): void {
  uniforms.uExt?.value.set(across, along);
  uniforms.uOff?.value.set(0, ahead);
}
