import {
  AdditiveBlending,
  BufferGeometry,
  Color,
  Float32BufferAttribute,
  Group,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  PlaneGeometry,
  type Texture,
} from 'three';
import { readyPrograms } from '../../art/drawing/programs';
import { giveBack, sceneParts, sendPainting } from '../../art/drawing/room';
import { type Point3, RIGHT_ANGLE } from '../../art/models/kit';
import { TAU } from '../../core/math';
import { inSlices } from '../../settings/slices';
import { KeepMeshBuilder } from './meshbuilder';
import { keepPainting } from './painting';
import { EARTH, EARTH_MIDDLE } from './siegeearth';
import { layFloor } from './siegefloor';
import { type Fire, makeSmoke, type Smoke } from './siegesmoke';
import { softlyShaded } from './softshade';
import { roomAt, spot } from './spots';
import type { KeepLiveView } from './view';
import { wreck, type Yard } from './wreckage';

/** The stage of the outer court's fight: what the siege has left behind the gate through which the attackers came. */

export interface SiegeYard {
  readonly root: Group;
  /** The gate behind which it lies, or -1. */
  gate: number;
  /** Counts the stages that were begun: only the last one is shown. */
  turn: number;
  /** Painted with the first stage, and for all that follow. */
  earth: Promise<Texture> | null;
  stage: Stage | null;
}

interface Stage {
  readonly part: Group;
  readonly ground: MeshLambertMaterial;
  readonly solid: Mesh;
  readonly glow: MeshBasicMaterial;
  readonly smoke: Smoke;
  /** How far it has come out of the lawn: whoever looks on has seen the place without it. */
  seen: number;
}

export const makeYard = (): SiegeYard => ({ root: new Group(), gate: -1, turn: 0, earth: null, stage: null });

/** From this share of the evening on solid things stand there; they are hidden from high above. */
const STANDS = 0.3;
/** Over the ground, so that neither hides the other from afar. */
const OVER = { earth: 0.035, glow: 0.06 } as const;
/** Seconds in which it comes. */
const COMES = 0.8;
const RAYS = 18;

/** Light that a fire throws on the ground. */
function pools(fires: readonly Fire[]): BufferGeometry {
  const [at, tone]: [number[], number[]] = [[], []];
  const warm = new Color(0xff8a30);
  for (const {
    at: [x, , z],
    size,
    cold,
  } of fires) {
    const r = (cold ? 1.6 : 5.2) * Math.sqrt(size);
    const rings = [0, 0.35, 1];
    const light = [0.34, 0.15, 0];
    const put = (ring: number, i: number): void => {
      const [a, k] = [(i / RAYS) * TAU, light[ring] as number];
      const far = r * (rings[ring] as number);
      at.push(x + far * Math.cos(a), OVER.glow, z + far * Math.sin(a));
      tone.push(k * warm.r, k * warm.g, k * warm.b);
    };
    for (let i = 0; i < RAYS; i++) {
      for (const [ring, n] of [
        [0, 0],
        [1, 1],
        [1, 0],
        [1, 0],
        [1, 1],
        [2, 1],
        [1, 0],
        [2, 1],
        [2, 0],
      ] as const)
        put(ring, i + n);
    }
  }
  const shape = new BufferGeometry();
  shape.setAttribute('position', new Float32BufferAttribute(at, 3));
  shape.setAttribute('color', new Float32BufferAttribute(tone, 3));
  return shape;
}

function* lay({ world }: KeepLiveView, zone: number, entry: number, map: Texture): Generator<void, Stage> {
  const { x, z, nx, nz } = spot(world, zone, entry);
  const gate = world.gates[entry];
  const [dx, dz] = gate ? [gate.x - x, gate.z - z] : [0, 0];
  const room = roomAt(world, x, z);
  const at = (aside: number, out: number, y = 0): Point3 => [x + out * nx - aside * nz, y, z + out * nz + aside * nx];
  const free = (aside: number, out: number, r: number): boolean => {
    const [px, , pz] = at(aside, out);
    return room(px, pz, r);
  };
  const roads = world.P.ground.flatMap((piece) => {
    if (piece.g !== 'road') return [];
    const way: [number, number][] = [];
    for (let i = 0; i < piece.pts.length; i += 2) {
      const [px, pz] = world.w(piece.pts[i] as number, piece.pts[i + 1] as number);
      way.push([(pz - z) * nx - (px - x) * nz, (px - x) * nx + (pz - z) * nz]);
    }
    return [{ way, wide: piece.w }];
  });
  const built = new KeepMeshBuilder();
  const face = dx * nx + dz * nz - (gate?.hd ?? 0);
  const place: Yard = { k: world.k, gate: [dz * nx - dx * nz, face], roads, at, free };
  const fires = yield* wreck(place, built);
  yield* layFloor(place, built);
  const solid = new Mesh(yield* built.raise(), new MeshLambertMaterial({ vertexColors: true }));
  solid.castShadow = solid.receiveShadow = true;
  yield;
  const ground = softlyShaded(new MeshLambertMaterial({ map, transparent: true, depthWrite: false }));
  const earth = new Mesh(new PlaneGeometry(EARTH.wide, EARTH.deep).rotateX(-RIGHT_ANGLE), ground);
  earth.position.set(...at(0, EARTH_MIDDLE - EARTH.deep / 2, OVER.earth));
  earth.rotation.y = Math.atan2(-nx, -nz);
  earth.receiveShadow = true;
  earth.renderOrder = -3;
  const glow = new MeshBasicMaterial({
    vertexColors: true,
    transparent: true,
    depthWrite: false,
    fog: false,
    blending: AdditiveBlending,
  });
  const light = new Mesh(pools(fires), glow);
  light.renderOrder = -2;
  const smoke = makeSmoke(fires);
  const part = new Group().add(solid, earth, light, smoke.mesh);
  return { part, ground, solid, glow, smoke, seen: 0 };
}

async function earthOf({ world, cfg }: KeepLiveView): Promise<Texture> {
  const earth = await keepPainting('earth', cfg.host.signal);
  world.disp.push(earth);
  return earth;
}

/** A fight for the outer court begins: its stage is built beside the frames. */
export async function openYard(view: KeepLiveView, zone: number, entry: number): Promise<void> {
  const { yard, cfg } = view;
  if (yard.gate === entry) return;
  yard.gate = entry;
  const turn = ++yard.turn;
  yard.stage = null;
  giveBack(sceneParts(yard.root));
  yard.root.clear();
  const { signal } = cfg.host;
  let stage: Stage | null = null;
  try {
    yard.earth ??= earthOf(view);
    const earth = await yard.earth;
    stage = await inSlices(lay(view, zone, entry, earth), signal);
    await readyPrograms(view, signal, stage.part);
    await inSlices(sendPainting(view.R, earth), signal);
    if (yard.turn === turn) {
      yard.root.add(stage.part);
      yard.stage = stage;
    }
  } catch (error) {
    if (yard.turn === turn) yard.gate = -1;
    // Whoever tries it again has it painted anew.
    if (!stage) yard.earth = null;
    if (!signal.aborted) throw error;
  } finally {
    if (stage && yard.stage !== stage) giveBack(sceneParts(stage.part));
  }
}

/** Each frame: it is seen as far as the evening has come. */
export function stepYard({ yard: { root, stage }, dusk, time }: KeepLiveView, dt: number): void {
  root.visible = dusk > 0.01;
  if (!root.visible || !stage) return;
  const { ground, solid, glow, smoke } = stage;
  stage.seen = Math.min(1, stage.seen + dt / COMES);
  const seen = dusk * stage.seen;
  ground.opacity = seen;
  solid.visible = seen > STANDS;
  glow.color.setScalar(seen * (0.88 + 0.07 * Math.sin(9.3 * time) + 0.05 * Math.sin(15.7 * time)));
  smoke.time.value = time;
  smoke.seen.value = seen;
}
