/*
 * Builds the water that falls where the river leaves the land: a curved sheet with a moving
 * texture, a flat patch of foam at its foot and points of mist that rise from it. All three are
 * placed along the rim's direction (nx, nz) and, sideways, along (-nz, nx), so one set of numbers
 * fits an edge that faces any way. They hang in the stage's deep group. After building, only the
 * texture's offset and the mist change.
 */
import {
  BufferAttribute,
  BufferGeometry,
  type CanvasTexture,
  DoubleSide,
  Float32BufferAttribute,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Points,
  PointsMaterial,
  Sphere,
  Vector3,
} from 'three';
import { canvasTexture, withFarFog } from '../../art/drawing/paint';
import { smoothstep } from '../../core/math';
import type { IsleRim } from '../../game/land/isleterrain';
import type { IslePiece, IsleStage } from './stage';

/** Where the river runs over the edge: water, foam and mist, down into the clouds. */

type Random = () => number;

/**
 * Steps of the fall itself; one more strip joins them to the river, which makes 20 rows of two
 * corners.
 */
const ROWS = 18;
const DROPS = 76;
/** The water lands this far out, on clouds this high. */
const REACH = 15;
const OVER_EDGE = 0.3;
/**
 * The sheet ends at 0.09 - 105 = -104.91, about 10.7 lower, so the water passes through the foam
 * instead of stopping at it.
 */
const FOAM_Y = -94.2;

function fallTexture(random: Random): CanvasTexture {
  return canvasTexture(64, 128, (pen) => {
    pen.fillStyle = 'rgba(214,236,252,0.8)';
    pen.fillRect(0, 0, 64, 128);
    for (let i = 0; i < 70; i++) {
      pen.strokeStyle = random() < 0.65 ? 'rgba(255,255,255,0.85)' : 'rgba(120,175,222,0.45)';
      pen.lineWidth = 1 + 2.4 * random();
      const [x, y, length] = [64 * random(), 128 * random(), 20 + 40 * random()];
      pen.beginPath();
      // Each streak is drawn again one texture height further up, so that it goes on across the
      // seam: one from 110 to 150 also runs from -18 to 22.
      for (const start of [y, y - 128]) {
        pen.moveTo(x, start);
        pen.lineTo(x, start + length);
      }
      pen.stroke();
    }
    const sides = pen.createLinearGradient(0, 0, 64, 0);
    for (const [at, alpha] of [[0, 0], [0.18, 1], [0.82, 1], [1, 0]] as const) // biome-ignore format: stops
      sides.addColorStop(at, `rgba(0,0,0,${alpha})`);
    // Keeps what is painted, but multiplies its alpha by the gradient's; the water fades out over
    // the outer 18% on both sides.
    pen.globalCompositeOperation = 'destination-in';
    pen.fillStyle = sides;
    pen.fillRect(0, 0, 64, 128);
  });
}

function sheetGeometry(x: number, z: number, { nx, nz }: IsleRim): BufferGeometry {
  const positions: number[] = [];
  const uvs: number[] = [];
  const colors: number[] = [];
  const faces: number[] = [];
  // The first row lies on the river: the water leaves the ground only beyond the edge.
  for (let row = 0; row <= ROWS + 1; row++) {
    const u = Math.max(0, row - 1) / ROWS;
    // The way out grows with the root of the drop, as in a thrown body's path: a quarter of the
    // way down (u = 0.25) the water is already 0.3 + 15 * 0.5 = 7.8 out.
    const out = row ? OVER_EDGE + REACH * Math.sqrt(u) : -1.3;
    const half = (4.8 + 7 * u) / 2;
    const grey = u < 0.12 ? 1 : 0.9 + 0.1 * smoothstep(0.7, 1, u);
    for (const side of [-half, half]) {
      positions.push(x + nx * out - nz * side, 0.09 - 105 * u, z + nz * out + nx * side);
      uvs.push(side < 0 ? 0 : 1, row ? 5 * u : -0.08);
      colors.push(grey, grey, grey);
    }
    if (row) faces.push(2 * row - 2, 2 * row - 1, 2 * row, 2 * row - 1, 2 * row + 1, 2 * row);
  }
  const sheet = new BufferGeometry();
  sheet.setAttribute('position', new Float32BufferAttribute(positions, 3));
  sheet.setAttribute('uv', new Float32BufferAttribute(uvs, 2));
  sheet.setAttribute('color', new Float32BufferAttribute(colors, 3));
  sheet.setIndex(faces);
  return sheet;
}

export function buildFall(
  stage: IsleStage,
  { x, z }: { readonly x: number; readonly z: number },
  rim: IsleRim,
  random: Random,
): IslePiece {
  const { nx, nz } = rim;
  const soft = { transparent: true, depthWrite: false } as const;
  const texture = fallTexture(random);
  const water = new MeshBasicMaterial({ ...soft, map: texture, vertexColors: true, opacity: 0.95, side: DoubleSide });
  stage.sink(new Mesh(sheetGeometry(x, z, rim), withFarFog(water, 240, 900)));

  const foamy = new MeshBasicMaterial({ ...soft, map: stage.dot, opacity: 0.9 });
  const foam = stage.sink(new Mesh(new PlaneGeometry(1, 1).rotateX(-Math.PI / 2), withFarFog(foamy, 240, 900)));
  foam.position.set(x + nx * REACH, FOAM_Y, z + nz * REACH);
  // Turns the plane's x axis to point outward, so the scale below gives 34 away from the rim and
  // 48 along it.
  foam.rotation.y = -Math.atan2(nz, nx);
  foam.scale.set(34, 1, 48);
  stage.basics.push(water, foamy);

  const base = new Float32Array(3 * DROPS);
  for (let i = 0; i < DROPS; i++) {
    const out = REACH + (random() - 0.5) * 14;
    const side = (random() - 0.5) * 28;
    base.set([x + nx * out - nz * side, -94 + 8 * random(), z + nz * out + nx * side], 3 * i);
  }
  // A copy, because each frame writes the height anew from the untouched base; adding to the same
  // array would let the drops climb away.
  const places = new BufferAttribute(base.slice(), 3);
  const misty = new PointsMaterial({ ...soft, map: stage.dot, size: 13, opacity: 0.72 });
  stage.basics.push(misty);
  const mist = stage.sink(new Points(new BufferGeometry().setAttribute('position', places), misty));
  mist.frustumCulled = false;
  // One sphere around sheet, foam and mist together; it has to grow if any of them reaches
  // further.
  stage.spots.push(new Sphere(new Vector3(x + 8 * nx, -47.5, z + 8 * nz), 71.5));
  return {
    setLow(low) {
      mist.visible = !low;
    },
    update({ dt, t }) {
      // A falling offset moves the pattern towards greater u, which is downward. This runs before
      // the check below, so the water flows on where the mist is hidden.
      texture.offset.y -= 1.5 * dt;
      if (!mist.visible || !stage.deep.visible) return;
      // A drop rises 7 in 1 / 0.9, about 1.1 seconds, then starts again; 0.37 * i spreads the
      // starts. The height comes from t alone, so skipped frames leave nothing to catch up on.
      for (let i = 0; i < DROPS; i++) places.array[3 * i + 1] = (base[3 * i + 1] ?? 0) + 7 * ((0.9 * t + 0.37 * i) % 1);
      places.needsUpdate = true;
    },
  };
}
