/*
 * Lays a glowing line over the land in layers that share one path: a flat band, crystals with
 * splinters above them, pulses that run along it and sparks that rise. The path turns a distance
 * along the line into a place on the ground and dims the light near the cliff. All but the
 * crystals hang in one group, which is hidden and left alone while out of view. Motion is worked
 * out from the time and not from the last frame, so skipped updates do no harm.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  type CanvasTexture,
  Group,
  IcosahedronGeometry,
  InstancedMesh,
  Mesh,
  MeshBasicMaterial,
  Object3D,
  Points,
  PointsMaterial,
} from 'three';
import { canvasTexture } from '../../art/drawing/paint';
import { crystalCluster } from '../../art/models/buildings/cityprops';
import { smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import { inPit } from '../../game/land/isleterrain';
import { LEY_HALF } from './bounds';
import type { LeyLine, RealmIsle } from './isle';
import { MASK_RIVER, MASK_ROAD } from './mask';
import { ribbonStrip } from './ribbon';
import type { IsleItem, IslePiece, IsleStage } from './stage';

/** A line of light through the land, with crystals on it and pulses that run along it. */

type Random = () => number;

const PULSES = 9;
const PULSE_SPEED = 24;
const SPARKS = 140;
const GLOW = { transparent: true, blending: AdditiveBlending, depthWrite: false } as const;

/** The line and how it fades before the cliff. */
interface LeyPath {
  readonly at: (along: number, across?: number) => Point;
  readonly fade: (along: number, metres: number) => number;
}

/**
 * Steps across go a quarter turn from the direction (fx, fz): with (1, 0), at(10, 2) is x + 10, z
 * + 2. The fade is 0 up to 2 metres from the cliff and full at 2 + metres.
 */
function leyPath(isle: RealmIsle, { x, z, fx, fz }: LeyLine): LeyPath {
  const at: LeyPath['at'] = (along, across = 0) => [x + fx * along - fz * across, z + fz * along + fx * across];
  return { at, fade: (along, metres) => smoothstep(2, 2 + metres, isle.edge(...at(along))) };
}

/** A thin bright core in a soft glow, across the band. */
function bandTexture(): CanvasTexture {
  return canvasTexture(4, 64, (pen) => {
    for (let row = 0; row < 64; row++) {
      const n = row / 63 - 0.5;
      // Near the middle the two bells add up to about 190 of 255, at the borders to 4; under
      // additive blending, dark means see-through.
      const grey = Math.round(255 * (0.15 * Math.exp(-((n / 0.04) ** 2)) + 0.6 * Math.exp(-((n / 0.26) ** 2))));
      pen.fillStyle = `rgb(${grey},${grey},${grey})`;
      pen.fillRect(0, row, 4, 1);
    }
  });
}

function buildBand(isle: RealmIsle, line: Group, { at, fade }: LeyPath): IslePiece {
  const places = Array.from({ length: 113 }, (_, i) => -LEY_HALF + 10 * i);
  const points = places.map((along) => at(along));
  const strip = ribbonStrip(points, 8, 0.13, 40, (i) => {
    const along = places[i] ?? 0;
    // A product, so any one factor can put the light out: the last 160 metres at each end, the
    // cliff, or leyDim.
    return smoothstep(0, 160, LEY_HALF - Math.abs(along)) * fade(along, 14) * isle.leyDim(...at(along));
  });
  const look = new MeshBasicMaterial({ ...GLOW, map: bandTexture(), color: 0xa47cff, vertexColors: true, fog: false });
  line.add(new Mesh(strip, look));
  return {
    update({ night }) {
      look.opacity = 0.1 + 0.45 * night;
    },
  };
}

function crystalSpots(isle: RealmIsle, { at }: LeyPath, random: Random): IsleItem[] {
  const crystals: IsleItem[] = [];
  for (let along = -540; along < 540; along += 30 + 10 * random()) {
    const [x, z] = at(along, (random() - 0.5) * 1.5);
    // MASK_LEY is not asked for, since the crystals stand on that very line.
    if (Math.hypot(x, z) < 62 || isle.bits(x, z) & (MASK_RIVER | MASK_ROAD)) continue;
    if (isle.edge(x, z) < 8 || inPit(x, z)) continue;
    const s = 2.4 + 1.2 * random();
    crystals.push({ x, z, s, r: 6 * random(), c: random() < 0.5 ? 0xb890ff : 0xd0a8ff });
  }
  return crystals;
}

/**
 * Scratch object for the matrices; setMatrixAt copies the numbers, so one is enough for all
 * splinters.
 */
const place = new Object3D();

/** A splinter hovers over each crystal. */
function buildShards(line: Group, crystals: readonly IsleItem[], random: Random): IslePiece {
  const look = new MeshBasicMaterial({ color: 0xe4d2ff });
  const shards = new InstancedMesh(new IcosahedronGeometry(0.42), look, crystals.length);
  const at = crystals.map(({ x, z, s }) => ({ x, y: 2.2 * s + 1.6, z, ph: 6 * random() }));
  // The matrices change with each update and the culling bounds would not follow; buildLey tests
  // the whole group instead.
  shards.frustumCulled = false;
  line.add(shards);
  return {
    update({ t }) {
      at.forEach(({ x, y, z, ph }, i) => {
        place.position.set(x, y + 0.5 * Math.sin(1.3 * t + ph), z);
        place.rotation.y = 0.8 * t + ph;
        place.updateMatrix();
        shards.setMatrixAt(i, place.matrix);
      });
      shards.instanceMatrix.needsUpdate = true;
    },
  };
}

function buildPulse(isle: RealmIsle, { dot }: IsleStage, line: Group, { at, fade }: LeyPath): IslePiece {
  const places = new BufferAttribute(new Float32Array(3 * PULSES), 3);
  const colors = new BufferAttribute(new Float32Array(3 * PULSES), 3);
  const look = new PointsMaterial({
    ...GLOW,
    map: dot,
    color: 0xe8d4ff,
    size: 5,
    vertexColors: true,
    fog: false,
  });
  const shape = new BufferGeometry().setAttribute('position', places).setAttribute('color', colors);
  const points = new Points(shape, look);
  points.frustumCulled = false;
  line.add(points);
  return {
    update({ t, night }) {
      for (let i = 0; i < PULSES; i++) {
        // The pulses are spread evenly and start over when they reach the end: at t = 0, i = 3 of
        // 9 is a third of the way, at -LEY_HALF / 3. The time must not be negative, as % keeps the
        // sign.
        const along = ((PULSE_SPEED * t + (2 * LEY_HALF * i) / PULSES) % (2 * LEY_HALF)) - LEY_HALF;
        const [x, z] = at(along);
        places.setXYZ(i, x, 0.6, z);
        // Dark at both ends, so the jump from one to the other is not seen.
        const grey = smoothstep(0, 80, LEY_HALF - Math.abs(along)) * fade(along, 10) * isle.leyDim(x, z);
        colors.setXYZ(i, grey, grey, grey);
      }
      places.needsUpdate = colors.needsUpdate = true;
      look.opacity = 0.35 + 0.6 * night;
    },
  };
}

function buildSparks({ dot }: IsleStage, line: Group, { at, fade }: LeyPath, random: Random): IslePiece {
  const sparks = Array.from({ length: SPARKS }, () => {
    let along = random() < 0.6 ? (random() - 0.5) * 260 : (2 * random() - 1) * LEY_HALF;
    const across = (random() - 0.5) * 3.2;
    if (fade(along, 14) < 0.5) along = (random() - 0.5) * 200;
    const [x, z] = at(along, across);
    return { x, z, phase: random(), speed: 0.5 + 0.8 * random() };
  });
  const places = new BufferAttribute(new Float32Array(3 * SPARKS), 3);
  const look = new PointsMaterial({ ...GLOW, map: dot, color: 0xf2e4ff, size: 0.9 });
  const cloud = new Points(new BufferGeometry().setAttribute('position', places), look);
  cloud.frustumCulled = false;
  line.add(cloud);
  return {
    setLow(_low, ultra) {
      cloud.visible = ultra;
    },
    update({ t, night }) {
      if (!cloud.visible) return;
      sparks.forEach(({ x, z, phase, speed }, i) => {
        // The share of its rise that a spark has done: phase 0.5 and speed 1 at t = 5 give 1.6, so
        // 0.6, and a height of 2.46.
        const r = (0.22 * speed * t + phase) % 1;
        const sway = 0.25 * r;
        places.setXYZ(i, x + sway * Math.sin(0.7 * t + i), 0.3 + 3.6 * r, z + sway * Math.cos(0.6 * t + i));
      });
      places.needsUpdate = true;
      look.opacity = 0.55 + 0.4 * night;
    },
  };
}

export function buildLey(isle: RealmIsle, stage: IsleStage, ley: LeyLine): IslePiece {
  const random = seededRandom(isle.seed + 71);
  const path = leyPath(isle, ley);
  const line = stage.add(new Group());
  const pieces = [buildBand(isle, line, path)];
  // Crystals, splinters and sparks draw from one generator in this order; another order changes
  // the layout.
  const crystals = crystalSpots(isle, path, random);
  if (crystals.length) {
    stage.inst(crystalCluster(0xd0d0d0), crystals, true);
    pieces.push(buildShards(line, crystals, random));
  }
  pieces.push(buildPulse(isle, stage, line, path), buildSparks(stage, line, path, random));
  const spots = stage.watch([path.at(-LEY_HALF), path.at(LEY_HALF)], 30, 4, 22);
  return {
    setLow(low, ultra) {
      for (const piece of pieces) piece.setLow?.(low, ultra);
    },
    update(now) {
      // The crystals were handed to the stage and not to this group, so this does not hide them.
      line.visible = spots.some((spot) => now.frustum.intersectsSphere(spot));
      if (!line.visible) return;
      for (const piece of pieces) piece.update?.(now);
    },
  };
}
