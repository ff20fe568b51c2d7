/*
 * Builds and keeps the land of a court. growLand makes the slow parts in steps, handing control
 * back between them, and CourtGround takes the result: its constructor hangs up the clouds, peaks
 * and mountain, and open then adds the terrain and its picture. After that, dress is called with a
 * new state whenever buildings change, and it repaints and replants but remakes the terrain only
 * for another terr array. One earth material is shared by all courts, so its map belongs to
 * whichever court was shown last. groundHeight stands apart and answers from the state and the
 * walls alone.
 */
import {
  type BufferGeometry,
  Color,
  Group,
  InstancedMesh,
  type Material,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  Quaternion,
  type Texture,
  Vector3,
} from 'three';
import { canvasPen, canvasTexture } from '../../art/drawing/paint';
import { withGroundDetail } from '../../art/models/detail';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { rockClusterGeometry, tuftGeometry } from '../../art/models/scenery';
import { heightRange } from '../../art/models/vertexkit';
import { stoneLook } from '../../city/buildings/citystone';
import { inCourt, inStrip } from '../../core/formulas/courtterrain';
import { seededRandom } from '../../core/rand';
import { COURT_SIDE, T_BOG, T_ROCK } from '../../core/tables/courtgrid';
import type { CourtState, CourtUnit } from '../../game/court/siege/types';
import { touch } from '../../settings/gfx';
import { atOnce } from '../../settings/slices';
import { cellRandom } from './engines/chance';
import { GROUND_Y } from './engines/sectionview';
import { worldOf } from './engines/wallplan';
import type { WallWorks } from './engines/wallworks';
import { gateLights } from './land/bridges';
import { CloudSea, paintClouds } from './land/cloudsea';
import { Dressing } from './land/dressing';
import { paintBuilt, paintLand } from './land/groundpaint';
import { courtBrink, farPeaks, growMountain } from './land/mountain';
import { landGeometry, landHeight } from './land/relief';
import { type CourtWays, courtWays } from './land/ways';

/** The court's land: its painted ground and what grows there, the mountain below it, and how high one stands where. */

const PICTURE = touch ? 768 : 1024;
/**
 * Scales how many tufts a cell may get; tuftSpots multiplies it into its draw.
 */
const TUFTS = touch ? 0.3 : 0.6;
const TUFT_HEIGHT = 0.32;
const RUBBLE_H = 0.14;
/** A siege tower's bridge lifts heroes from this far on. */
const RAMP = { from: 1.6, over: 1.1 } as const;

/**
 * Scratch objects shared by all the loops below. setMatrixAt and setColorAt copy the numbers out,
 * so each can be refilled for the next instance; up is the one that must keep its value.
 */
const matrix = new Matrix4();
const quaternion = new Quaternion();
const place = new Vector3();
const size = new Vector3();
const up = new Vector3(0, 1, 0);
const tint = new Color();

/** Ground materials register for good, so there is one for all courts; each brings its own picture. */
const earth = withGroundDetail(new MeshLambertMaterial(), { scale: 3 });

/**
 * Paints in units of cells, since the pen is scaled from picture pixels to the court's side. It is
 * a generator so that growLand can spread the work, while dress runs the same code through in one
 * go.
 */
function* bareLand(terr: Uint8Array): Generator<void, HTMLCanvasElement> {
  const pen = canvasPen(PICTURE);
  pen.scale(PICTURE / COURT_SIDE, PICTURE / COURT_SIDE);
  yield;
  yield* paintLand(pen, terr);
  return pen.canvas;
}

/** What takes longest of the land, made before it is shown. */
export interface LandParts {
  readonly clouds: CloudSea;
  readonly mountain: BufferGeometry;
  readonly peaks: BufferGeometry;
  /** The land without buildings, and the picture of it with them. */
  readonly bare: HTMLCanvasElement;
  readonly picture: Texture;
  /**
   * Worked out from the same state as the picture; open needs both together, or grass and dressing
   * would not match the painted roads.
   */
  readonly ways: CourtWays;
}

function builtLand(bare: HTMLCanvasElement, state: CourtState, ways: CourtWays): Texture {
  const picture = canvasTexture(PICTURE, PICTURE, (pen) => {
    // The bare picture is already at full size, so it is copied before the pen is scaled; after
    // the scaling it would be blown up far beyond the canvas. What is built is then painted in
    // cells.
    pen.drawImage(bare, 0, 0);
    pen.scale(PICTURE / COURT_SIDE, PICTURE / COURT_SIDE);
    paintBuilt(pen, state, ways);
  });
  picture.anisotropy = 4;
  return picture;
}

/**
 * Each yield is a point where the caller may pause. The order follows the needs: clouds and
 * mountain share one brink, and the picture is painted last because it takes both the bare land
 * and the ways.
 */
export function* growLand(state: CourtState): Generator<void, LandParts> {
  const brink = courtBrink();
  const clouds = new CloudSea(brink, yield* paintClouds());
  yield;
  // The fixed seed gives the same sequence of random numbers for every court.
  const mountain = yield* growMountain(brink, seededRandom(17));
  yield;
  const peaks = farPeaks();
  yield;
  const bare = yield* bareLand(state.terr);
  yield;
  const ways = courtWays(state);
  yield;
  const picture = builtLand(bare, state, ways);
  yield;
  return { clouds, mountain, peaks, bare, ways, picture };
}

export class CourtGround {
  readonly group = new Group();
  private readonly clouds: CloudSea;
  private readonly lights = gateLights();
  /**
   * One geometry for every generation of grass, which is why tufts throws away only the instanced
   * mesh and not this.
   */
  private readonly tuftGeo = tuftGeometry(0x7fae4e);
  private land: Mesh | null = null;
  private strip: InstancedMesh | null = null;
  private rocks: InstancedMesh | null = null;
  private tuft: InstancedMesh | null = null;
  private readonly dressing: Dressing;
  private bare: HTMLCanvasElement;
  private picture: Texture | null = null;
  /**
   * The array the present land was made from. dress compares by identity, so a change written into
   * the same array goes unnoticed.
   */
  private terr: Uint8Array | null = null;
  private time = 0;

  constructor(
    state: CourtState,
    { clouds, mountain, peaks, bare }: LandParts,
    private readonly mat: Material,
    private readonly cast: boolean,
  ) {
    this.clouds = clouds;
    this.bare = bare;
    this.dressing = new Dressing(mat, cast, stoneLook(state.look).cloth);
    // Unlit, so the far peaks show their vertex colours whatever the lights do.
    const far = new Mesh(peaks, new MeshBasicMaterial({ vertexColors: true }));
    this.group.add(clouds.group, far, new Mesh(mountain, mat), this.lights, this.dressing.group);
  }

  /** Puts the land there for the first time. */
  *open(state: CourtState, { ways, picture }: LandParts): Generator<void> {
    this.lay(state.terr);
    yield;
    this.show(state, ways, picture);
  }

  /** What the land owes to what is built on it. */
  dress(state: CourtState): void {
    // New terrain needs a new bare picture and new meshes. With the same array both are kept, and
    // only what depends on buildings is made again.
    if (state.terr !== this.terr) {
      this.bare = atOnce(bareLand(state.terr));
      this.lay(state.terr);
    }
    const ways = courtWays(state);
    this.show(state, ways, builtLand(this.bare, state, ways));
  }

  private show(state: CourtState, ways: CourtWays, picture: Texture): void {
    // The ground owns the picture it shows, so the former one is released before its place is
    // taken.
    this.picture?.dispose();
    this.picture = picture;
    // Going from no map to a map changes the shader, so the material must be compiled anew;
    // swapping one map for another does not. The test has to come before the assignment.
    if (!earth.map) earth.needsUpdate = true;
    earth.map = picture;
    const taken = takenCells(state, ways);
    this.dressing.lay(state, taken, ways.yard);
    // Grass keeps off the yard as well as off taken cells. Mapping a Uint8Array gives a Uint8Array
    // again, so the marks stay bytes.
    this.tufts(
      state.terr,
      taken.map((one, cell) => one || (ways.yard[cell] ?? 0)),
    );
  }

  private lay(terr: Uint8Array): void {
    // Land, strip and rocks each have a geometry of their own, so it goes with the mesh. Instanced
    // meshes also hold buffers for their instances, which need a dispose of their own.
    for (const old of [this.land, this.strip, this.rocks]) {
      old?.removeFromParent();
      old?.geometry.dispose();
      if (old instanceof InstancedMesh) old.dispose();
    }
    // Read from the old strip before it is replaced, so a strip that was switched on stays on over
    // new terrain. The first one starts hidden.
    const shown = this.strip?.visible ?? false;
    this.terr = terr;
    this.land = new Mesh(landGeometry(terr), earth);
    this.land.receiveShadow = true;
    this.strip = landingStrip(terr);
    this.strip.visible = shown;
    this.rocks = rocksOf(terr, this.mat);
    this.rocks.castShadow = this.rocks.receiveShadow = this.cast;
    this.group.add(this.land, this.strip, this.rocks);
  }

  showStrip(on: boolean): void {
    if (this.strip) this.strip.visible = on;
  }

  frame(dt: number): void {
    this.time += dt;
    this.clouds.drift(dt);
    // The lights breathe between 0.6 and 0.8 opacity.
    this.lights.material.opacity = 0.7 + 0.1 * Math.sin(1.7 * this.time);
  }

  /** Grass grows where nobody builds or walks; an unchanged cell keeps its own. */
  private tufts(terr: Uint8Array, bare: Uint8Array): void {
    if (this.tuft) {
      this.tuft.removeFromParent();
      this.tuft.dispose();
    }
    const spots = tuftSpots(terr, bare);
    const mesh = new InstancedMesh(this.tuftGeo, this.mat, spots.length);
    const [low, high] = heightRange(this.tuftGeo);
    // Brings the model to TUFT_HEIGHT whatever its own size; the floor of 0.05 keeps a flat model
    // from causing a division by zero.
    const k = TUFT_HEIGHT / Math.max(0.05, high - low);
    spots.forEach(([x, z, r, wet], i) => {
      const wide = k * (0.7 + 0.6 * r);
      quaternion.setFromAxisAngle(up, 6.28 * r);
      // A variant of 0.5 gives wide = k and tall = 1.05 k, about 0.34 high; in a bog the same tuft
      // is twice as tall.
      const tall = wide * (0.8 + 0.5 * r) * (wet ? 2 : 1);
      place.set(worldOf(x), landHeight(terr, x, z), worldOf(z));
      mesh.setMatrixAt(i, matrix.compose(place, quaternion, size.set(wide, tall, wide)));
      mesh.setColorAt(i, wet ? tint.setHSL(0.2, 0.3, 0.5) : tint.setHSL(0.2 + 0.06 * r, 0.5, 0.78 + 0.15 * r));
    });
    mesh.receiveShadow = this.cast;
    this.tuft = mesh;
    this.group.add(mesh);
  }

  dispose(): void {
    this.clouds.dispose();
    this.dressing.dispose();
    this.picture?.dispose();
    // Without a map the next court's show sees that the material must be compiled again. The
    // material object itself outlives this ground.
    earth.map = null;
    earth.dispose();
  }
}

/** 1 for each cell on which something stands or somebody walks. */
function takenCells({ b }: CourtState, { ways, roads }: CourtWays): Uint8Array {
  // One byte per cell, row after row: cell = z * COURT_SIDE + x. The first ways, as many as roads
  // says, are roads and also mark their four neighbours; the rest mark only their own cells.
  // Buildings fill a square of s by s from their corner.
  const taken = new Uint8Array(COURT_SIDE * COURT_SIDE);
  ways.forEach((way, i) => {
    // Roads are broader than a cell.
    const sides = i < roads ? [0, 1, -1, COURT_SIDE, -COURT_SIDE] : [0];
    for (const cell of way) for (const aside of sides) taken[cell + aside] = 1;
  });
  for (const { x, z, s } of b) {
    for (let i = 0; i < s * s; i++) taken[(z + Math.floor(i / s)) * COURT_SIDE + x + (i % s)] = 1;
  }
  return taken;
}

/** Every rock cell carries a boulder, those in the middle of a field the largest. */
function rocksOf(terr: Uint8Array, mat: Material): InstancedMesh {
  const cells = [...terr.keys()].filter((cell) => terr[cell] === T_ROCK);
  const mesh = new InstancedMesh(rockClusterGeometry(0x8f8a7e), mat, cells.length);
  cells.forEach((cell, i) => {
    const [x, z] = [cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)];
    const draw = cellRandom(x, z);
    const beside = [cell - 1, cell + 1, cell - COURT_SIDE, cell + COURT_SIDE].filter(
      (one) => terr[one] === T_ROCK,
    ).length;
    // A lone rock gets 0.34 to 0.56, one with rock on all four sides 0.70 to 0.92. The draws come
    // from one sequence per cell, so changing their order changes every boulder.
    const s = 0.34 + 0.09 * beside + 0.22 * draw();
    place.set(worldOf(x + 0.3 + 0.4 * draw()), GROUND_Y - 0.06, worldOf(z + 0.3 + 0.4 * draw()));
    quaternion.setFromAxisAngle(up, 6.28 * draw());
    mesh.setMatrixAt(i, matrix.compose(place, quaternion, size.set(s, s * (0.9 + 0.7 * draw()), s)));
  });
  return mesh;
}

function landingStrip(terr: Uint8Array): InstancedMesh {
  const cells = [...terr.keys()].filter((cell) => {
    // Rock cells are left out of the strip that is shown.
    return inStrip(cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)) && terr[cell] !== T_ROCK;
  });
  const look = { color: 0x7dff8a, transparent: true, opacity: 0.24, depthWrite: false } as const;
  const square = new PlaneGeometry(1, 1).rotateX(-RIGHT_ANGLE);
  const mesh = new InstancedMesh(square, new MeshBasicMaterial(look), cells.length);
  cells.forEach((cell, i) => {
    const [x, z] = [(cell % COURT_SIDE) + 0.5, Math.floor(cell / COURT_SIDE) + 0.5];
    // Raised by 0.04 so that the squares do not flicker against the ground they lie on.
    mesh.setMatrixAt(i, matrix.makeTranslation(worldOf(x), landHeight(terr, x, z) + 0.04, worldOf(z)));
  });
  return mesh;
}

/**
 * Position in cells with fractions, a variant from 0 to 1 that sets size, turn and colour, and
 * whether it stands in a bog.
 */
type Tuft = readonly [x: number, z: number, variant: number, wet: boolean];

function tuftSpots(terr: Uint8Array, bare: Uint8Array): Tuft[] {
  const spots: Tuft[] = [];
  for (let cell = 0; cell < terr.length; cell++) {
    if (bare[cell] || terr[cell] === T_ROCK) continue;
    const [x, z] = [cell % COURT_SIDE, Math.floor(cell / COURT_SIDE)];
    const draw = cellRandom(x, z);
    // With TUFTS at 0.6 a draw of 0.6 gives floor(1.092) = 1 tuft and a draw of 0.5 gives none.
    // The factor of 0.2 thins the landing strip.
    const many = Math.floor(draw() * 2.2 * TUFTS * (inStrip(x, z) ? 0.2 : 1) + 0.3);
    for (let i = 0; i < many; i++) {
      spots.push([x + 0.15 + 0.7 * draw(), z + 0.15 + 0.7 * draw(), draw(), terr[cell] === T_BOG]);
    }
  }
  return spots;
}

type Standing = Pick<CourtUnit, 'top' | 'side' | 'spec'>;

/** How high a unit stands at a point of the grid; without one, how high the ground is there. */
export function groundHeight(state: CourtState, walls: WallWorks, x: number, z: number, unit?: Standing): number {
  const cx = Math.floor(x);
  const cz = Math.floor(z);
  if (!inCourt(cx, cz)) return GROUND_Y;
  const cell = cz * COURT_SIDE + cx;
  let height = landHeight(state.terr, x, z);
  // An empty cell leads to index -1, which finds no building.
  const over = state.b[state.occ[cell] ?? -1];
  const posted = (unit?.top ?? -1) >= 0;
  // A standing wall section carries whoever is on its cell. Once it is dead, the unit is back on
  // the ground, with rubble if there is any.
  if (over && over.sec >= 0 && !over.dead) {
    // Units without a post pass through a gate at ground level; posted ones stand above it.
    if (over.k === 'gate' && !posted) return height;
    // Only a posted unit asks for a tower's height; a negative answer falls back to the section's
    // walk.
    const turret = posted ? walls.towerY(cell) : -1;
    return GROUND_Y + (turret >= 0 ? turret : walls.walkOf(over.sec));
  }
  if (state.rub[cell]) height += RUBBLE_H;
  // Bridges lift only heroes of side 0. Engines, the other side and a question without a unit stop
  // here.
  if (unit?.side !== 0 || unit.spec.eng) return height;
  for (const { id, bridge } of state.sec) {
    if (bridge < 0) continue;
    // Measured from the middle of the bridge's cell. At 1.6 the lift is nothing, at 1.05 it is
    // half the walk's height, and from 0.5 inwards it is all of it. The larger height wins, so a
    // ramp never lowers anyone.
    const away = Math.hypot(x - (bridge % COURT_SIDE) - 0.5, z - Math.floor(bridge / COURT_SIDE) - 0.5);
    if (away >= RAMP.from) continue;
    height = Math.max(height, GROUND_Y + walls.walkOf(id) * Math.min(1, (RAMP.from - away) / RAMP.over));
  }
  return height;
}
