/*
 * Draws the shots of a run as instances of five shapes. On each call `sync` empties the instance
 * counts and fills them again, finding for each shot its flight by id. A flight remembers two
 * positions, the start and end of the running step, and `place` draws the shot between them.
 * Flights not stamped in this call belong to shots that are gone and are dropped.
 */
import {
  BoxGeometry,
  type BufferGeometry,
  Color,
  CylinderGeometry,
  DodecahedronGeometry,
  DynamicDrawUsage,
  Group,
  InstancedMesh,
  type Material,
  Matrix4,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Quaternion,
  SphereGeometry,
  Vector3,
} from 'three';
import type { Shot, TitanState } from '../../../game/vale/types';
import { kindColor } from './kindcolor';

/** What flies: arrows, orbs, rocks and rockets, each kind drawn at once. */

const ROOM = 96;
/**
 * These numbers are indices into `flocks`, so both must keep the same order.
 */
const ARROW = 0;
const ORB = 1;
const BIG_ORB = 2;
const ROCK = 3;
const ROCKET = 4;

/** Words in the names of what foes throw, in this order. */
const THROWN: readonly (readonly [words: RegExp, category: number])[] = [
  [/hurler|rock|boulder|ogre|troll|stone/, ROCK],
  [/fire|ash|cinder|lava|wyrm|ember|flame/, BIG_ORB],
  [/gob|kobold|lancer|spear/, ARROW],
];

/** Which shape a shot has; -1 for those that nobody sees fly. */
function shotCategory(kind: string): number {
  // No flock has the index -1, so such a shot is tracked but never drawn.
  if (kind === 'bolt') return -1;
  if (kind === 'ranged') return ARROW;
  if (kind === 'rocket') return ROCKET;
  if (kind === 'magic' || kind.startsWith('skill:')) return /fireball|meteor|orbital|rocket/.test(kind) ? BIG_ORB : ORB;
  // The first match wins, so a kind with both "troll" and "fire" throws a rock. Unknown kinds
  // become orbs.
  return THROWN.find(([words]) => words.test(kind))?.[1] ?? ORB;
}

interface Flight {
  readonly category: number;
  readonly colour: number;
  stamp: number;
  /**
   * Where the shot is drawn at alpha 0; `cx`, `cy` and `cz` are where it is at alpha 1.
   */
  px: number;
  py: number;
  pz: number;
  cx: number;
  cy: number;
  cz: number;
}

/**
 * Long shapes are built along +z, and `place` turns them from there into their flight.
 */
const AHEAD = new Vector3(0, 0, 1);
const from = new Vector3();
const to = new Vector3();
const heading = new Vector3();
const size = new Vector3();
const turn = new Quaternion();
const matrix = new Matrix4();
const tone = new Color();

function flock(geometry: BufferGeometry, material: Material): InstancedMesh {
  const mesh = new InstancedMesh(geometry, material, ROOM);
  mesh.instanceMatrix.setUsage(DynamicDrawUsage);
  // Creates the colour buffer at once, so that it is there before the first drawing.
  mesh.setColorAt(0, tone.set(0xffffff));
  // The instances are spread far from the mesh's own origin and move constantly, so culling the
  // flock as a whole could hide shots in view.
  mesh.frustumCulled = false;
  mesh.count = 0;
  return mesh;
}

const bright = (): Material => new MeshBasicMaterial({ fog: false });

export class TitanShots {
  readonly group = new Group();
  private readonly flocks = [
    flock(new BoxGeometry(0.07, 0.07, 0.9), bright()),
    flock(new SphereGeometry(0.22, 10, 8), bright()),
    flock(new SphereGeometry(0.4, 12, 9), bright()),
    flock(new DodecahedronGeometry(0.45), new MeshLambertMaterial()),
    flock(new CylinderGeometry(0.1, 0.14, 0.7, 6).rotateX(Math.PI / 2), bright()),
  ];
  private readonly flights = new Map<number, Flight>();
  private stamp = 0;
  private tick = -1;

  constructor() {
    this.group.add(...this.flocks);
  }

  sync(run: TitanState, alpha: number): void {
    // Several frames can fall into one step. Positions move on only when the tick has changed.
    const stepped = run.tick !== this.tick;
    const steps = this.tick < 0 ? 1 : Math.max(1, run.tick - this.tick);
    // When steps were skipped, only the last one is shown: from tick 10 to 13 the start moves two
    // thirds of the way, and the frames cover the final third. After a single step it is 0.
    const behind = (steps - 1) / steps;
    this.tick = run.tick;
    this.stamp++;
    for (const mesh of this.flocks) mesh.count = 0;
    for (const shot of run.shots) {
      const flight = this.flights.get(shot.id) ?? this.loose(shot);
      flight.stamp = this.stamp;
      if (stepped) {
        // Must come before `cx` and its fellows are overwritten, as it starts from their old
        // values.
        flight.px = flight.cx + (shot.x - flight.cx) * behind;
        flight.py = flight.cy + (shot.y - flight.cy) * behind;
        flight.pz = flight.cz + (shot.z - flight.cz) * behind;
        flight.cx = shot.x;
        flight.cy = shot.y;
        flight.cz = shot.z;
      }
      const mesh = this.flocks[flight.category];
      // Shots beyond the 96th of a shape are left out, because the buffers hold no more.
      if (mesh && mesh.count < ROOM) place(mesh, shot, flight, alpha);
    }
    // A Map allows entries to be deleted while it is being walked.
    for (const [id, { stamp }] of this.flights) if (stamp !== this.stamp) this.flights.delete(id);
    for (const { instanceMatrix, instanceColor } of this.flocks) {
      instanceMatrix.needsUpdate = true;
      if (instanceColor) instanceColor.needsUpdate = true;
    }
  }

  /**
   * Both positions start at the shot itself, so a new one doesn't streak in from elsewhere.
   */
  private loose({ id, kind, x, y, z }: Shot): Flight {
    const place = { px: x, py: y, pz: z, cx: x, cy: y, cz: z };
    const flight = { category: shotCategory(kind), colour: kindColor(kind), stamp: 0, ...place };
    this.flights.set(id, flight);
    return flight;
  }

  dispose(): void {
    for (const mesh of this.flocks) {
      mesh.geometry.dispose();
      (mesh.material as Material).dispose();
      mesh.dispose();
    }
    this.flights.clear();
    this.group.clear();
  }
}

function place(mesh: InstancedMesh, shot: Shot, flight: Flight, alpha: number): void {
  from.set(flight.px, flight.py, flight.pz);
  to.set(flight.cx, flight.cy, flight.cz);
  heading.subVectors(to, from);
  // A shot that hasn't moved yet points level towards its target.
  if (heading.length() < 0.001) heading.set(shot.tx - shot.x, 0, shot.tz - shot.z);
  // If it is on its target too, there is no direction to normalize, and it keeps facing +z.
  turn.setFromUnitVectors(AHEAD, heading.length() < 0.001 ? AHEAD : heading.normalize());
  from.lerp(to, alpha);
  from.y = Math.max(0.3, from.y);
  // Shots that hit an area are larger: an `aoe` of 5 gives 1.6, and from 10 upwards it stays at
  // 2.2.
  size.setScalar(shot.aoe > 0 ? 1 + Math.min(1.2, 0.12 * shot.aoe) : 1);
  mesh.setMatrixAt(mesh.count, matrix.compose(from, turn, size));
  // The count goes up only here, after matrix and colour have been written to the same index.
  mesh.setColorAt(mesh.count++, tone.set(flight.colour));
}
