/*
 * Draws the marks of a court's orders: a pulsing ring around the building that a group was sent
 * to, and an arc with a ring from an engine to its target. `markFocus` moves a fixed set of rings,
 * one for each group colour. `set` builds the arcs anew, but only when the rounded aims differ
 * from those last drawn. Both lay their rings just above the land with `ringHeight`.
 */
import {
  CatmullRomCurve3,
  Group,
  Mesh,
  MeshBasicMaterial,
  type MeshBasicMaterialParameters,
  RingGeometry,
  TubeGeometry,
  Vector3,
} from 'three';
import { RIGHT_ANGLE } from '../../art/models/kit';
import type { CourtBuilding, CourtState } from '../../game/court/siege/types';
import { GROUND_Y } from './engines/sectionview';
import { worldOf } from './engines/wallplan';
import { landHeight } from './land/relief';
import { ENGINE_COLOR, type EngineAim, GROUP_COLORS } from './types';

/** Where the groups were sent, and what the engines aim at. */

const POINTS = 24;
const FROM_Y = 0.5;
/**
 * To the nearest half: 3.3 becomes 6.6, then 7, then 3.5.
 */
const half = (v: number): number => Math.round(2 * v) / 2;

/** Just above the highest ground that a ring around a structure crosses: a hill would hide it. */
function ringHeight(terr: Uint8Array, { cx, cz, s }: CourtBuilding): number {
  let high: number = GROUND_Y;
  for (let i = 0; i < 8; i++) {
    // Eight points, an eighth of a turn apart. For a structure of size 4 they lie 3 cells from its
    // middle.
    const a = (i / 4) * Math.PI;
    high = Math.max(high, landHeight(terr, cx + 0.75 * s * Math.cos(a), cz + 0.75 * s * Math.sin(a)));
  }
  return high + 0.05;
}

export class CourtAims {
  readonly group = new Group();
  private readonly arcs = new Group();
  /**
   * One flat ring for all marks, scaled by each mesh; it must stand above `focus`, whose
   * initializer uses it.
   */
  private readonly markGeo = new RingGeometry(0.9, 1.05, 40).rotateX(-RIGHT_ANGLE);
  private readonly aimMat = new MeshBasicMaterial({
    color: ENGINE_COLOR,
    transparent: true,
    opacity: 0.85,
    depthTest: false,
  });
  private readonly ringMat = this.flat(ENGINE_COLOR);
  private readonly focus = GROUP_COLORS.map((color) => new Mesh(this.markGeo, this.flat(color)));
  private aimKey = '';

  constructor() {
    this.group.add(this.arcs, ...this.focus);
    for (const mark of this.focus) mark.visible = false;
  }

  private flat(color: number): MeshBasicMaterial {
    const look: MeshBasicMaterialParameters = { color, transparent: true, opacity: 0.85, depthWrite: false };
    return new MeshBasicMaterial(look);
  }

  /** A ring around the building that each group was sent to. */
  markFocus({ b, focus, terr }: CourtState, fighting: boolean, time: number): void {
    this.focus.forEach((mark, g) => {
      // A group without a target looks up -1, finds no building, and its ring is hidden. So is
      // every ring outside a fight.
      const aim = fighting ? b[focus[g] ?? -1] : undefined;
      mark.visible = aim !== undefined;
      if (!aim) return;
      // Each group's a little above the one before.
      mark.position.set(worldOf(aim.cx), ringHeight(terr, aim) + 0.01 * g, worldOf(aim.cz));
      // The size swings by 0.2 either way, about once in 1.26 seconds of `time`.
      mark.scale.setScalar(0.75 * aim.s + 0.2 * Math.sin(5 * time));
    });
  }

  /** Engines creep: a line is only drawn anew once one has moved half a cell. */
  set({ b, terr }: CourtState, aims: readonly EngineAim[], topOf: (id: number) => number | undefined): void {
    // Holds the rounded starts and the targets' ids, nothing else: an engine creeping from 3.3 to
    // 3.6 stays at 3.5 and costs no new geometry.
    const key = aims.map((aim) => `${half(aim.x0)},${half(aim.z0)},${aim.b}`).join(' ');
    if (key === this.aimKey) return;
    // Has to come before the new key is stored, because `clear` wipes the key too.
    this.clear();
    this.aimKey = key;
    for (const aim of aims) {
      const to = b[aim.b];
      if (!to) continue;
      const from = new Vector3(worldOf(half(aim.x0)), FROM_Y, worldOf(half(aim.z0)));
      const top = topOf(aim.b);
      // Ends at the target's top, but no higher than 1.8; with no known top, at the height where
      // the arc starts.
      const end = new Vector3(worldOf(to.cx), top === undefined ? FROM_Y : Math.min(top, 1.8), worldOf(to.cz));
      const arc = new Mesh(new TubeGeometry(arcBetween(from, end), 32, 0.045, 5), this.aimMat);
      arc.renderOrder = 6;
      const ring = new Mesh(this.markGeo, this.ringMat);
      ring.position.set(end.x, ringHeight(terr, to) + 0.02, end.z);
      ring.scale.setScalar(0.7 * to.s + 0.15);
      this.arcs.add(arc, ring);
    }
  }

  clear(): void {
    for (const part of this.arcs.children) {
      // Each tube belongs to its own arc and is freed here. The ring's geometry is shared with the
      // focus marks, so it stays, as do the materials.
      if (part instanceof Mesh && part.geometry !== this.markGeo) part.geometry.dispose();
    }
    this.arcs.clear();
    this.aimKey = '';
  }
}

function arcBetween(from: Vector3, to: Vector3): CatmullRomCurve3 {
  // Longer shots climb higher: over a distance of 10 the middle is lifted by 1 + 2.2 = 3.2.
  const rise = 1 + 0.22 * Math.hypot(to.x - from.x, to.z - from.z);
  const points = Array.from({ length: POINTS + 1 }, (_, i) => {
    const t = i / POINTS;
    const point = new Vector3().lerpVectors(from, to, t);
    // The sine is 0 at both ends, so the arc still meets the engine and the target.
    point.y += Math.sin(Math.PI * t) * rise;
    return point;
  });
  return new CatmullRomCurve3(points);
}
