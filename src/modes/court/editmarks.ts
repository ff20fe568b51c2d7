/*
 * Draws the flat marks and the see-through building that lie over the court while it is edited. A
 * call of show throws away the old rings and frame, sets new ones from the state and the overlay,
 * and places the ghost last; pulse then makes the frame breathe from frame to frame. Geometries
 * are kept by size and materials are shared, so a redraw makes little more than new meshes.
 * Positions come in grid cells and are moved by COURT_MIDDLE, which puts the middle of the court
 * at the origin.
 */
import {
  type BufferGeometry,
  DoubleSide,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  RingGeometry,
} from 'three';
import { inCourt } from '../../core/formulas/courtterrain';
import {
  COURT_ITEM_SIZE,
  COURT_MIDDLE,
  COURT_SIDE,
  COURT_TOWER_STATS,
  HILL_RANGE,
  isTower,
  T_HILL,
} from '../../core/tables/courtgrid';
import type { CourtKind, CourtState } from '../../game/court/siege/types';
import type { CourtGhost, EditOverlay } from './designer/host';
import type { CourtModel } from './types';

/** What the designer draws over the court: ranges, the chosen building, and the one about to be built. */

const HEIGHT = { ring: 0.6, frame: 0.61, ghost: 0.2, foot: 0.4 } as const;
/**
 * The flat marks ignore depth, so this order, not their height, decides which one covers another:
 * the frame lies over the ghost, the ghost over the rings.
 */
const ORDER = { ring: 6, ghost: 7, frame: 8 } as const;

const flat = (color: number, opacity: number): MeshBasicMaterial =>
  new MeshBasicMaterial({ color, opacity, transparent: true, depthWrite: false, depthTest: false, side: DoubleSide });
const glass = (emissive: number, emissiveIntensity: number): MeshLambertMaterial =>
  new MeshLambertMaterial({
    vertexColors: true,
    emissive,
    emissiveIntensity,
    opacity: 0.6,
    transparent: true,
    depthWrite: false,
  });

/** Ranges of towers: the chosen one's, the others', and how near they can still hit. */
const RINGS = { on: 0.12, off: 0.07, min: 0.05 } as const;
type Ring = keyof typeof RINGS;

export class EditMarks {
  readonly root = new Group();
  private readonly marks = new Group();
  private readonly ghost = new Group();
  private readonly ghostMesh: Mesh;
  private readonly foot: Mesh;
  private frame: Mesh | null = null;
  /**
   * Laid flat once, here in the geometry, so that the foot can be stretched along x and z without
   * a turn of its own.
   */
  private readonly square = new PlaneGeometry(1, 1).rotateX(-Math.PI / 2);
  /** Rings and frames by their size: they outlive every change of the court. */
  private readonly flats = new Map<string, BufferGeometry>();
  private readonly mats = {
    good: glass(0x7ed36a, 0.25),
    bad: glass(0xff5a4a, 0.45),
    footGood: flat(0x7ed36a, 0.45),
    footBad: flat(0xff5a4a, 0.45),
    frame: flat(0xffd36a, 0.95),
    on: flat(0xffc878, 0.8),
    off: flat(0xffc878, 0.35),
    min: flat(0xffc878, 0.22),
  } as const satisfies Record<string, Material>;

  constructor(private readonly court: CourtModel) {
    this.ghostMesh = new Mesh(this.square, this.mats.good);
    this.foot = new Mesh(this.square, this.mats.footGood);
    this.foot.position.y = HEIGHT.foot;
    this.ghostMesh.renderOrder = this.foot.renderOrder = ORDER.ghost;
    this.ghost.add(this.ghostMesh, this.foot);
    this.ghost.visible = false;
    this.root.add(this.marks, this.ghost);
  }

  /**
   * The kind belongs in the key because it sets the thickness: the same radius gives a different
   * ring when chosen. Radii that agree to two decimals share one geometry.
   */
  private ringOf(radius: number, kind: Ring): BufferGeometry {
    const key = `${radius.toFixed(2)} ${kind}`;
    const known = this.flats.get(key);
    if (known) return known;
    // The band grows inward, so its outer edge is the true range. The floor of 0.01 keeps the
    // inner radius above zero for tiny ranges.
    const made = new RingGeometry(Math.max(0.01, radius - RINGS[kind]), radius, 72).rotateX(-Math.PI / 2);
    this.flats.set(key, made);
    return made;
  }

  private frameOf(size: number): BufferGeometry {
    const key = `frame ${size}`;
    const known = this.flats.get(key);
    if (known) return known;
    // A ring of four segments is a square whose radius reaches its corners, hence the root of two.
    // For size 3 the half sides are 1.48 and 1.6, the radii about 2.09 and 2.26; the turn by 45
    // degrees then brings the sides in line with the grid.
    const inner = (size / 2 - 0.02) * Math.SQRT2;
    const outer = (size / 2 + 0.1) * Math.SQRT2;
    const made = new RingGeometry(inner, outer, 4).rotateZ(Math.PI / 4).rotateX(-Math.PI / 2);
    this.flats.set(key, made);
    return made;
  }

  private put(geometry: BufferGeometry, material: Material, x: number, y: number, z: number, order: number): Mesh {
    const mesh = new Mesh(geometry, material);
    mesh.position.set(x - COURT_MIDDLE, y, z - COURT_MIDDLE);
    mesh.renderOrder = order;
    this.marks.add(mesh);
    return mesh;
  }

  private range(kind: CourtKind, x: number, z: number, hill: boolean, chosen: boolean): void {
    if (!isTower(kind)) return;
    const { r, min } = COURT_TOWER_STATS[kind];
    const ring = chosen ? 'on' : 'off';
    const far = this.ringOf(r * (hill ? HILL_RANGE : 1), ring);
    this.put(far, this.mats[ring], x, HEIGHT.ring, z, ORDER.ring);
    // A zero minimum means the tower has no dead zone, so no inner ring is drawn.
    if (min) this.put(this.ringOf(min, 'min'), this.mats.min, x, HEIGHT.ring, z, ORDER.ring);
  }

  private showGhost({ terr }: CourtState, ghost: CourtGhost | null): void {
    this.ghost.visible = ghost !== null;
    if (!ghost) return;
    const { k, ok } = ghost;
    const size = COURT_ITEM_SIZE[k] ?? 1;
    const x = ghost.x + size / 2;
    const z = ghost.z + size / 2;
    // Borrowed from the court model, which is why dispose leaves it alone.
    this.ghostMesh.geometry = this.court.ghostGeo(k).geo;
    this.ghostMesh.material = ok ? this.mats.good : this.mats.bad;
    this.foot.material = ok ? this.mats.footGood : this.mats.footBad;
    this.foot.scale.set(size, 1, size);
    this.ghost.position.set(x - COURT_MIDDLE, HEIGHT.ghost, z - COURT_MIDDLE);
    // A ghost has no stored hill flag, so the cell under its middle decides: at x 4 with size 3
    // the middle is 5.5, thus column 5. The bounds are tested first, since a column outside would
    // read a cell of another row.
    const hill = inCourt(x, z) && terr[Math.floor(z) * COURT_SIDE + Math.floor(x)] === T_HILL;
    this.range(k, x, z, hill, true);
  }

  show(state: CourtState, { ghost, sel, hide, rings }: EditOverlay): void {
    // This only detaches the meshes; their geometries and materials live on for the next call. It
    // must come before showGhost, which adds the ghost's own rings to the same group.
    this.marks.clear();
    this.frame = null;
    for (const { id, k, cx, cz, hill, dead } of state.b) {
      if (!dead && id !== hide && (rings || id === sel)) this.range(k, cx, cz, hill, id === sel);
    }
    // A chosen building that is hidden, as when its ghost stands in for it, gets no frame at its
    // old place.
    const chosen = sel === hide ? undefined : state.b[sel];
    if (chosen) {
      const { s, cx, cz } = chosen;
      this.frame = this.put(this.frameOf(s), this.mats.frame, cx, HEIGHT.frame, cz, ORDER.frame);
    }
    this.showGhost(state, ghost);
  }

  pulse(time: number): void {
    this.frame?.scale.setScalar(1 + 0.05 * Math.sin(5 * time));
  }

  dispose(): void {
    this.root.removeFromParent();
    this.square.dispose();
    for (const geometry of this.flats.values()) geometry.dispose();
    for (const material of Object.values(this.mats)) material.dispose();
  }
}
