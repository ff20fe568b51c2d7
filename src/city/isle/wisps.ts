/*
 * Scatters flat clouds over the land and, where the isle has a rim, below it, and draws them all
 * as one instanced mesh. In each update every cloud drifts with the wind, gets an opacity from the
 * camera, the city, the daylight and the islets, and is packed into the next free instance if it
 * is still visible. The list of those packed is shared with the view test, which therefore answers
 * for the latest update.
 */
import {
  DynamicDrawUsage,
  InstancedBufferAttribute,
  InstancedMesh,
  MeshBasicMaterial,
  Object3D,
  PlaneGeometry,
  Sphere,
} from 'three';
import { canvasTexture, radialBlot } from '../../art/drawing/paint';
import { smoothstep } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { RealmIsle } from './isle';
import type { IslePiece, IsleStage, Islet } from './stage';

/** Thin clouds that drift over the land, and under its edge; the camera, the city and the islets stay clear of them. */

type Random = () => number;

/** Three clouds lie one above the other in the texture. */
const KINDS = 3;
/**
 * Length of the track along the wind: a cloud that passes 600 downwind of the centre comes back at
 * 600 upwind.
 */
const ROUND = 1200;

/**
 * Only x and z change after building; the rest is drawn once from the seeded random numbers, so
 * another order of draws gives other clouds.
 */
interface Wisp {
  x: number;
  z: number;
  readonly y: number;
  readonly ry: number;
  readonly width: number;
  readonly depth: number;
  readonly kind: number;
  readonly base: number;
  readonly speed: number;
  /** Below the rim; only strong devices show these. */
  readonly under: boolean;
  /**
   * Weak devices keep just these of the clouds over the land.
   */
  readonly even: boolean;
}

const cloudTexture = (random: Random) =>
  canvasTexture(256, 128 * KINDS, (pen) => {
    for (let kind = 0; kind < KINDS; kind++) {
      for (let i = 0; i < 16; i++) {
        const x = 2 * random() - 1;
        // The root keeps the blot centres inside a circle, flattened to 0.8; at x = 0.6 y stays
        // within 0.64.
        const y = (2 * random() - 1) * Math.sqrt(1 - x * x) * 0.8;
        const radius = 18 + 26 * random();
        const inner = `rgba(255,255,255,${0.35 + 0.3 * random()})`;
        radialBlot(pen, 128 + 88 * x, 128 * kind + 64 + 36 * y, radius, inner, 'rgba(255,255,255,0)');
      }
    }
  });

function overLand({ windy, windA }: RealmIsle, i: number, random: Random): Wisp {
  const [angle, away, size] = [2 * Math.PI * random(), 90 + 480 * random(), 50 + 70 * random()];
  // Every fifth cloud floats high, at 44 to 60, the others at 20 to 38.
  const y = i % 5 === 0 ? 44 + 16 * random() : 20 + 18 * random();
  // Lays the long side along the angle windA, give or take 0.2 radians; the minus is there because
  // a positive turn about y leads from x towards negative z.
  const ry = -windA + (random() - 0.5) * 0.4;
  const depth = size * (0.42 + 0.25 * random());
  const [base, speed] = [0.32 + 0.25 * random(), 0.7 + 0.6 * random()];
  const at = { x: away * Math.cos(angle), y, z: away * Math.sin(angle), ry };
  const width = size * (windy ? 1.8 : 1);
  return { ...at, width, depth, kind: i % KINDS, base, speed, under: false, even: i % 2 === 0 };
}

function underRim(isle: RealmIsle, i: number, random: Random): Wisp {
  const [x, z] = isle.linePt((random() - 0.5) * 900, 15 + 260 * random());
  const size = 60 + 70 * random();
  const [y, ry] = [-(14 + 50 * random()), -isle.windA + (random() - 0.5) * 0.5];
  const depth = size * (0.4 + 0.25 * random());
  const [base, speed] = [0.4 + 0.25 * random(), 0.5 + 0.4 * random()];
  const width = size * (isle.windy ? 1.8 : 1.3);
  return { x, y, z, ry, width, depth, kind: i % KINDS, base, speed, under: true, even: i % 2 === 0 };
}

/** Each instance brings its strength and its place in the texture. */
function wispMaterial(random: Random): MeshBasicMaterial {
  const look = new MeshBasicMaterial({ map: cloudTexture(random), transparent: true, depthWrite: false });
  // The additions must follow the named chunks, which set vMapUv and apply the texture's alpha.
  // Kind 1 with v = 0.5 reads at (0.5 + 1) / 3 = 0.5, the middle of the second third. If a chunk's
  // name isn't found, replace changes nothing and raises no error.
  look.onBeforeCompile = (shader) => {
    shader.vertexShader = `attribute vec2 wisp;\nvarying float vWisp;\n${shader.vertexShader}`.replace(
      '#include <uv_vertex>',
      `#include <uv_vertex>\nvWisp = wisp.x;\nvMapUv.y = ( vMapUv.y + wisp.y ) / ${KINDS}.0;`,
    );
    shader.fragmentShader = `varying float vWisp;\n${shader.fragmentShader}`.replace(
      '#include <map_fragment>',
      '#include <map_fragment>\ndiffuseColor.a *= vWisp;',
    );
  };
  // Materials with this key can share one compiled program, so the shader changes must not differ
  // between them.
  look.customProgramCacheKey = () => 'isle-wisps';
  return look;
}

/** 1 in the open, 0 inside an islet. */
function clearOf(islets: readonly Islet[], { x, y, z, width, depth }: Wisp): number {
  let clear = 1;
  const half = 0.45 * Math.max(width, depth);
  for (const islet of islets) {
    // Islets well above or below don't count. One at height 20 with radius 10 matters to clouds
    // from -6 to 28.
    if (y < islet.y - 2.2 * islet.r - 4 || y > islet.y + 0.4 * islet.r + 4) continue;
    const away = Math.hypot(x - islet.x, z - islet.z) - 1.2 * islet.r - half;
    // The nearest islet decides. With radius 10 and a cloud 100 wide, centres 72 apart leave 72 -
    // 12 - 45 = 15, half of the fading range, which gives 0.5.
    clear = Math.min(clear, smoothstep(0, 30, away));
  }
  return clear;
}

const place = new Object3D();
const ball = new Sphere();

export function buildWisps(isle: RealmIsle, stage: IsleStage): IslePiece {
  const random = seededRandom(isle.seed + 211);
  const look = wispMaterial(random);
  const over = Array.from({ length: isle.windy ? 34 : 20 }, (_, i) => overLand(isle, i, random));
  const under = isle.rim ? Array.from({ length: 14 }, (_, i) => underRim(isle, i, random)) : [];
  // The lower ones are drawn first.
  const wisps = [...under, ...over];
  const sheet = new PlaneGeometry(1, 1).rotateX(-Math.PI / 2);
  const looks = new InstancedBufferAttribute(new Float32Array(2 * wisps.length), 2).setUsage(DynamicDrawUsage);
  sheet.setAttribute('wisp', looks);
  const mesh = stage.add(new InstancedMesh(sheet, look, wisps.length));
  // The instances move all the time, so bounds worked out once would not fit them.
  mesh.frustumCulled = false;
  mesh.renderOrder = 2;
  const speed = Math.hypot(isle.windX, isle.windZ);
  const [ux, uz] = [isle.windX / speed, isle.windZ / speed];
  const shown: Wisp[] = [];
  let [weak, strong] = [false, false];

  return {
    setLow(low, ultra) {
      [weak, strong] = [low, ultra];
    },
    update({ dt, daylight, camera: { position: eye } }) {
      shown.length = 0;
      for (const wisp of wisps) {
        // Drift comes before the checks that skip a cloud, so hidden ones keep moving and reappear
        // where they belong.
        wisp.x += isle.windX * dt * wisp.speed;
        wisp.z += isle.windZ * dt * wisp.speed;
        // Measures the place along the wind only; the jump back keeps the distance to either side.
        if (wisp.x * ux + wisp.z * uz > ROUND / 2) {
          wisp.x -= ROUND * ux;
          wisp.z -= ROUND * uz;
        }
        if (wisp.under ? !strong : weak && !wisp.even) continue;
        const { x, y, z } = wisp;
        // Clouds fade out between 135 and 45 from the eye, so the camera doesn't fly through a
        // flat sheet.
        const away = Math.hypot(eye.x - x, eye.y - y, eye.z - z);
        // They are flat: from their own height they would be seen as lines.
        const open = smoothstep(0.04, 0.2, Math.abs(eye.y - y) / away);
        const fromCity = smoothstep(70, 130, Math.hypot(x, z));
        const opacity = wisp.base * smoothstep(45, 135, away) * open * fromCity * (0.55 + 0.45 * daylight);
        if (opacity <= 0.01) continue;
        // The islets are searched only for clouds that passed the cheaper tests.
        const clear = clearOf(stage.islets, wisp);
        if (opacity * clear <= 0.01) continue;
        place.position.set(x, y, z);
        place.rotation.y = wisp.ry;
        place.scale.set(wisp.width, 1, wisp.depth);
        place.updateMatrix();
        // The list's length is the next free slot, so matrix and strength must be written before
        // the push. Visible clouds fill the front without gaps, and the count below cuts off what
        // earlier frames left behind.
        mesh.setMatrixAt(shown.length, place.matrix);
        looks.setXY(shown.length, opacity * clear, wisp.kind);
        shown.push(wisp);
      }
      mesh.count = shown.length;
      mesh.instanceMatrix.needsUpdate = looks.needsUpdate = true;
    },
    seen: (frustum) =>
      shown.some(({ x, y, z, width, depth }) => {
        ball.center.set(x, y, z);
        // Half the diagonal covers the cloud however it is turned: 120 by 50 gives 65.
        ball.radius = Math.hypot(width, depth) / 2;
        return frustum.intersectsSphere(ball);
      }),
  };
}
