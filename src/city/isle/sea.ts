/*
 * Builds what lies beyond the cliff: a wide plane of cloud, a thin veil above it, puffs that
 * stream with the wind, and upright sheets of light. buildSea and buildShafts stand apart; the
 * first draws from its caller's generator, the second makes its own. Plane and puffs move at 0.3
 * of the wind and the veil at all of it, so the layers slide past each other. The low setting
 * takes away veil and puffs but not the plane.
 */
import {
  AdditiveBlending,
  BufferAttribute,
  BufferGeometry,
  type CanvasTexture,
  ClampToEdgeWrapping,
  DoubleSide,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Points,
  PointsMaterial,
} from 'three';
import { puffSprite, seaTexture, veilTexture } from '../../art/drawing/clouds';
import { canvasTexture, withFarFog } from '../../art/drawing/paint';
import { clamp } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { IsleRim } from '../../game/land/isleterrain';
import { atOnce } from '../../settings/slices';
import { SEA_LEVEL } from './bounds';
import type { RealmIsle } from './isle';
import { drifting, type IslePiece, type IsleStage } from './stage';

/** The clouds below the isle, and the light that falls past its edge. */

type Random = () => number;

const SIDE = 5000;
const PUFFS = 150;
/** Puffs come back upwind after this many metres. */
const PUFF_WAY = 1400;

/** Veils begin this far out from the cliff and are full after so many metres: no hard line runs over the rock. */
const [VEIL_FROM, VEIL_FULL] = [-8, 70];
const VEIL_Y = -52;
const VEIL_TILE = 620;

function veilShape(isle: RealmIsle): BufferGeometry {
  const positions: number[] = [];
  const uvs: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  for (let along = -SIDE / 2, column = 0; along <= SIDE / 2; along += 20, column++) {
    for (const [out, alpha] of [
      [VEIL_FROM, 0],
      [VEIL_FULL / 2, 0.5],
      [VEIL_FULL, 1],
      [SIDE / 2, 1],
    ] as const) {
      // biome-ignore format: rows
      const [x, z] = isle.linePt(along, out);
      positions.push(x, VEIL_Y, z);
      // Taken from the place on the ground and not along the rim, with z turned round as on the
      // flat plane of the sea, so both textures drift the right way under the same signs.
      uvs.push(x / VEIL_TILE, -z / VEIL_TILE);
      // The fourth number is alpha; it needs four numbers per point, and vertexColors and
      // transparent on the material, as buildSea sets them.
      colors.push(1, 1, 1, alpha);
    }
    if (!column) continue;
    for (let a = 4 * (column - 1); a < 4 * column - 1; a++) faces.push(a, a + 4, a + 1, a + 4, a + 5, a + 1);
  }
  return new BufferGeometry()
    .setAttribute('position', new Float32BufferAttribute(positions, 3))
    .setAttribute('uv', new Float32BufferAttribute(uvs, 2))
    .setAttribute('color', new Float32BufferAttribute(colors, 4))
    .setIndex(faces);
}

/** Clouds that stand out of the sea and stream with the wind. */
function buildPuffs(isle: RealmIsle, stage: IsleStage, rim: IsleRim, random: Random): IslePiece {
  const { nx, nz, d } = rim;
  const sprite = puffSprite(random);
  const base = new Float32Array(3 * PUFFS);
  const [x0, z0] = isle.linePt(0);
  for (let i = 0; i < PUFFS; i++) {
    const along = (random() - 0.5) * PUFF_WAY;
    const out = 20 + 600 * random();
    base.set([x0 + nx * out - nz * along, -90 + 12 * random(), z0 + nz * out + nx * along], 3 * i);
  }
  const look = new PointsMaterial({ map: sprite, size: 78, transparent: true, opacity: 0.85, depthWrite: false });
  stage.basics.push(look);
  // A copy, since base keeps the places at rest and each update starts from there; rounding errors
  // cannot add up.
  const places = new BufferAttribute(base.slice(), 3);
  const puffs = stage.sink(
    new Points(new BufferGeometry().setAttribute('position', places), withFarFog(look, 260, 950)),
  );
  puffs.frustumCulled = false;
  const speed = Math.hypot(isle.windX, isle.windZ);
  const [ux, uz] = [isle.windX / speed, isle.windZ / speed];
  return {
    setLow(low) {
      puffs.visible = !low;
    },
    update({ t }) {
      if (!puffs.visible) return;
      const way = 0.3 * speed * t;
      for (let i = 0; i < base.length; i += 3) {
        const [x, z] = [base[i] ?? 0, base[i + 2] ?? 0];
        const at = (x - nx * d) * ux + (z - nz * d) * uz;
        const turn = at + way + PUFF_WAY / 2;
        // Brings at + way back into -700 to 700 and takes at off again: at 600 and way 200 make
        // 800, which wraps to -600, so the puff moves by -1200. Math.floor also holds for negative
        // values, where % would not.
        const moved = turn - PUFF_WAY * Math.floor(turn / PUFF_WAY) - PUFF_WAY / 2 - at;
        places.array[i] = x + moved * ux;
        places.array[i + 2] = z + moved * uz;
      }
      places.needsUpdate = true;
    },
  };
}

export function buildSea(isle: RealmIsle, stage: IsleStage, rim: IsleRim, random: Random): IslePiece {
  const sea = atOnce(seaTexture(random));
  // One repeat covers 380 metres, the number by which update divides to turn metres into repeats.
  sea.repeat.setScalar(SIDE / 380);
  const deep = withFarFog(new MeshBasicMaterial({ map: sea }), 260, 950);
  const low = stage.sink(new Mesh(new PlaneGeometry(SIDE, SIDE).rotateX(-Math.PI / 2), deep));
  low.position.y = SEA_LEVEL;
  const veil = veilTexture(random);
  const thin = { transparent: true, opacity: 0.6, depthWrite: false, vertexColors: true } as const;
  const light = withFarFog(new MeshBasicMaterial({ ...thin, map: veil }), 240, 900);
  const high = stage.sink(new Mesh(veilShape(isle), light));
  stage.basics.push(deep, light);
  const puffs = drifting(buildPuffs(isle, stage, rim, random));
  return {
    setLow(weak, ultra) {
      high.visible = !weak;
      puffs.setLow?.(weak, ultra);
    },
    update(now) {
      const { windX, windZ } = isle;
      // Minus for x and plus for z, since an offset moves the picture the other way and v runs
      // against z.
      sea.offset.x -= (windX * now.dt * 0.3) / 380;
      sea.offset.y += (windZ * now.dt * 0.3) / 380;
      veil.offset.x -= (windX * now.dt) / VEIL_TILE;
      veil.offset.y += (windZ * now.dt) / VEIL_TILE;
      puffs.update?.(now);
    },
  };
}

/** Brightest along its middle, gone at both ends. */
function shaftTexture(): CanvasTexture {
  const texture = canvasTexture(64, 256, (pen) => {
    const image = pen.createImageData(64, 256);
    for (let row = 0, o = 0; row < 256; row++) {
      const v = row / 255;
      for (let column = 0; column < 64; column++, o += 4) {
        const u = column / 63 - 0.5;
        image.data.fill(255, o, o + 3);
        // Along the middle this gives about 112 a quarter of the way down, 191 halfway and 80 at
        // three quarters, so the light thins toward the foot.
        image.data[o + 3] = Math.round(255 * Math.exp(-((u / 0.22) ** 2)) * Math.sin(Math.PI * v) ** 2 * (1 - 0.5 * v));
      }
    }
    pen.putImageData(image, 0, 0);
  });
  texture.wrapS = texture.wrapT = ClampToEdgeWrapping;
  return texture;
}

export function buildShafts(isle: RealmIsle, stage: IsleStage, { nx, nz }: IsleRim): IslePiece {
  const random = seededRandom(isle.seed + 233);
  const look = new MeshBasicMaterial({
    map: shaftTexture(),
    color: 0xfff0d4,
    transparent: true,
    opacity: 0,
    blending: AdditiveBlending,
    depthWrite: false,
    fog: false,
    side: DoubleSide,
  });
  // The foot lies at 0, so scaling stretches the sheet upward and the tilt turns it about its
  // foot.
  const sheet = new PlaneGeometry(1, 1).translate(0, 0.5, 0);
  const shafts = Array.from({ length: 6 }, () => {
    const shaft = stage.add(new Mesh(sheet, look));
    const angle = Math.atan2(nz, nx) + (random() - 0.5) * 1.8;
    const away = 470 + 120 * random();
    shaft.position.set(Math.cos(angle) * away, -60, Math.sin(angle) * away);
    shaft.scale.set(30 + 40 * random(), 260 + 80 * random(), 1);
    // With this order the turn toward the camera is applied after the tilt, so the sheet leans by
    // the same angle within its own plane from wherever it is seen.
    shaft.rotation.order = 'YXZ';
    shaft.rotation.z = 0.32 + (random() - 0.5) * 0.12;
    shaft.renderOrder = 3;
    return shaft;
  });
  // Stays false until setLow is called, so no shaft shows after an update before that.
  let shown = false;
  return {
    setLow(_low, ultra) {
      shown = ultra;
    },
    update({ daylight, camera: { position: eye } }) {
      // Nothing up to daylight 0.25, 0.08 at 0.45 and the full 0.16 from 0.65 on.
      look.opacity = 0.16 * clamp((daylight - 0.25) / 0.4, 0, 1);
      for (const shaft of shafts) {
        shaft.visible = shown && look.opacity > 0;
        // Turns about the upright axis alone; the sheet faces +z at rest, hence x before z in
        // atan2.
        shaft.rotation.y = Math.atan2(eye.x - shaft.position.x, eye.z - shaft.position.z);
      }
    },
  };
}
