import { CanvasTexture, Mesh, MeshLambertMaterial, PlaneGeometry, RedFormat } from 'three';
import { groundTexture, pixelTexture } from '../../art/drawing/paint';
import { inLand, withGroundDetail } from '../../art/models/detail';
import { atOnce } from '../../settings/slices';
import type { CityView } from '../city';
import { wetPaving } from '../sky/showers';
import { CITY_HALF, CityPainter } from './citypainter';
import { LAND_HALF, landPen, paintLand, waysMap } from './landpaint';
import { cityPart } from './pictureforms';

/** The painted ground: the land, and on it the city inside its wall. */

const FAR_LAND = 2400;

function lay(view: CityView, size: number, height: number, material: MeshLambertMaterial): Mesh {
  const mesh = new Mesh(new PlaneGeometry(size, size).rotateX(-Math.PI / 2), material);
  mesh.position.y = height;
  mesh.receiveShadow = true;
  // Without it the houses would stand on nothing.
  mesh.userData.neverWaits = true;
  view.scene.add(mesh);
  return mesh;
}

type Painting = () => Generator<void>;

/** Lays the ground; the answer paints it, where no picture of it was kept. */
export function layGround(view: CityView): Painting {
  const land = landPen();
  const map = groundTexture(land.canvas, 8);
  const material = inLand(withGroundDetail(new MeshLambertMaterial({ map }), { wild: true }), view.land);
  if (view.isle?.rim) {
    material.alphaTest = 0.5;
    material.customProgramCacheKey = () => 'detail-ground-cut';
  }
  lay(view, 2 * LAND_HALF, 0, material);
  const paintCity = layCityGround(view);
  if (!view.isle) {
    // Drawn first and without depth, so that from afar it never shows through the land.
    const plain = withGroundDetail(new MeshLambertMaterial({ color: view.wd.outer, depthWrite: false }), {
      wild: true,
    });
    lay(view, FAR_LAND, -0.05, inLand(plain, view.land)).renderOrder = -1000;
  }
  return function* paint() {
    // Nothing covers the home land, and its roads are known by their colour.
    if (view.isle) view.land.layWays(pixelTexture(yield* waysMap(view), RedFormat), LAND_HALF);
    if (!view.pictures.show('land', map, land.canvas)) yield* paintLand(view, land);
    yield* paintCity();
  };
}

/**
 * Keeps a layer right above another from flickering when seen from afar. It doesn't grow with the slope: the ground would
 * come through the yards that lie on it, which are as high as a hand.
 */
const nearer = { polygonOffset: true, polygonOffsetUnits: -2 } as const;

function layCityGround(view: CityView): Painting {
  const { town, wd, realm } = view;
  const painter = new CityPainter(wd.city, realm);
  const { canvas } = painter.ground.g;
  const map = groundTexture(canvas, 8);
  const mask = painter.mask(town.roadLook);
  const maskMap = new CanvasTexture(mask.g.canvas);
  const look = new MeshLambertMaterial({ map, transparent: true, depthWrite: false, ...nearer });
  // Before the shadows of clouds, which lie on it.
  const detail = { mask: maskMap, rain: wetPaving };
  lay(view, 2 * CITY_HALF, 0.02, inLand(withGroundDetail(look, detail), view.land)).renderOrder = -2;

  function* paint(): Generator<void> {
    const { roadLook: road, districtShown: district } = town;
    if (!view.pictures.show(cityPart(road, district), map, canvas)) yield* painter.paint(road, district);
  }
  town.cityGroundDraw = () => {
    atOnce(paint());
    view.invalidate();
  };
  town.roadRepaint = () => {
    town.cityGroundDraw();
    painter.mask(town.roadLook, mask);
    maskMap.needsUpdate = true;
  };
  return paint;
}
