/*
 * Lays one large sheet of land around the city and a second, see-through sheet of cloud shadows
 * just above it. Both meshes share one shape, cut along the cliff where there is one, and its
 * texture coordinates in metres let each texture set its own tile size. Each frame only the shadow
 * texture's offset and strength change, while the shapes stay still.
 */
import {
  type BufferGeometry,
  CanvasTexture,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  RepeatWrapping,
  Shape,
  ShapeGeometry,
  SRGBColorSpace,
} from 'three';
import { canvasTexture, radialBlot } from '../../art/drawing/paint';
import { inLand, withGroundDetail } from '../../art/models/detail';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import type { RealmIsle } from './isle';
import { LAND_TILE } from './landtile';
import type { IslePiece, IsleStage } from './stage';

/** The land that goes on around the city's own, and the shadows of clouds that wander over both. */

const FAR = 1800;
/** Half the side of an isle without a cliff in sight. */
const PLAIN_HALF = 1400;
const SHADOW_TILE = 560;
const SHADOW_PIXELS = 256;
const SHADOW_STRENGTH = 0.14;

/**
 * With a rim, the cliff is traced every 3 m within 560 m of its middle and every 12 m beyond, then
 * closed 3600 m inland. The outer runs stop at 572, one coarse step short, so no point is doubled.
 */
function outline(isle: RealmIsle): readonly Point[] {
  const h = PLAIN_HALF;
  if (!isle.rim) return [[-h, -h], [h, -h], [h, h], [-h, h]]; // biome-ignore format: a square
  const line = [...isle.line(-FAR, -572, 12), ...isle.line(-560, 560, 3), ...isle.line(572, FAR, 12)];
  return isle.beside(line, -2 * FAR);
}

/** Its texture coordinates are metres. */
function landShape(isle: RealmIsle): BufferGeometry {
  const shape = new Shape();
  outline(isle).forEach(([x, z], i) => {
    if (i) shape.lineTo(x, -z);
    else shape.moveTo(x, -z);
  });
  // A shape lies in x and y, and this turn makes its y into -z. The outline is therefore drawn
  // with -z, which brings each point back to its own z.
  return new ShapeGeometry(shape).rotateX(-Math.PI / 2);
}

function landTexture(tile: HTMLCanvasElement): CanvasTexture {
  const texture = new CanvasTexture(tile);
  texture.colorSpace = SRGBColorSpace;
  texture.wrapS = texture.wrapT = RepeatWrapping;
  // Coordinates are metres, so this makes one picture span LAND_TILE metres.
  texture.repeat.setScalar(1 / LAND_TILE);
  texture.anisotropy = 8;
  return texture;
}

function shadowTexture(seed: number): CanvasTexture {
  const random = seededRandom(seed);
  const size = SHADOW_PIXELS;
  const texture = canvasTexture(
    size,
    size,
    (pen) => {
      // In an alpha map black is clear and white is full shade, so the clouds are painted white on
      // black.
      pen.fillStyle = '#000';
      pen.fillRect(0, 0, size, size);
      for (let i = 0; i < 9; i++) {
        const [cx, cy, spread] = [size * random(), size * random(), 40 + 30 * random()];
        for (let j = 0; j < 9; j++) {
          const [x, y] = [cx + (random() - 0.5) * spread * 1.6, cy + (random() - 0.5) * spread * 0.8];
          const radius = 16 + 30 * random();
          radialBlot(pen, x, y, radius, 'rgba(255,255,255,0.26)', 'rgba(255,255,255,0)', size);
        }
      }
    },
    false,
  );
  texture.repeat.setScalar(1 / SHADOW_TILE);
  return texture;
}

export function buildLand(isle: RealmIsle, stage: IsleStage, tile: HTMLCanvasElement): IslePiece {
  const shape = landShape(isle);
  // Set back a little, so that from afar it never flickers through the city's own ground.
  const material = new MeshLambertMaterial({
    map: landTexture(tile),
    polygonOffset: true,
    polygonOffsetFactor: 1,
    polygonOffsetUnits: 2,
  });
  const land = stage.add(new Mesh(shape, inLand(withGroundDetail(material, { wild: true }), stage.land)));
  // Land lies 5 cm under the ground's zero height and the shadows 12 cm over it, so the shadows
  // fall on the city's ground too.
  land.position.y = -0.05;
  land.receiveShadow = true;

  const texture = shadowTexture(isle.seed + 8);
  const shade = new MeshBasicMaterial({
    color: 0x24385a,
    alphaMap: texture,
    transparent: true,
    opacity: SHADOW_STRENGTH,
    depthWrite: false,
  });
  const shadow = stage.add(new Mesh(shape, shade));
  shadow.position.y = 0.12;
  shadow.renderOrder = -1;
  return {
    // While this sheet drifts, RealmIsle.live asks for every frame; hiding it in low mode is what
    // lets still frames be skipped.
    setLow(low) {
      shadow.visible = !low;
    },
    update({ dt, daylight }) {
      // Shadows drift at half the speed of the wind.
      texture.offset.x -= (isle.windX * dt * 0.5) / SHADOW_TILE;
      // The sign differs from the line for x because the second coordinate is -z. A strong wind of
      // 7.5 m/s moves the shadows 3.75 m/s, one tile in about 150 seconds.
      texture.offset.y += (isle.windZ * dt * 0.5) / SHADOW_TILE;
      // Falls from 0.14 in full daylight to 0.042 when daylight is 0.
      shade.opacity = SHADOW_STRENGTH * (0.3 + 0.7 * daylight);
    },
  };
}
