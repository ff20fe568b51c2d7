import { CanvasTexture, Mesh, MeshLambertMaterial, PlaneGeometry } from 'three';
import { growLawn } from '../../art/drawing/lawn';
import { canvasPen, groundTexture } from '../../art/drawing/paint';
import { withGroundDetail } from '../../art/models/detail';
import { CITY_RADII, isDistrictSlot, isRealmSlot, isWallSlot } from '../../core/map/layout';
import { atOnce } from '../../settings/slices';
import type { CityView } from '../city';
import { paintCityGround, paintGroundMask } from './groundpaint';
import { LAND_HALF, landPen, paintLand } from './land';
import type { GroundPen } from './roads';

/** The painted ground: the land, and on it the city inside its wall. */

const FAR_LAND = 2400;
const CITY_PIXELS = 2048;
const MASK_PIXELS = 1024;
/** Half the side of a plot's paved square. */
const PLOT_PAD = 2.8;

function lay(view: CityView, size: number, height: number, material: MeshLambertMaterial): Mesh {
  const mesh = new Mesh(new PlaneGeometry(size, size).rotateX(-Math.PI / 2), material);
  mesh.position.y = height;
  mesh.receiveShadow = true;
  view.scene.add(mesh);
  return mesh;
}

export function* buildGround(view: CityView): Generator<void> {
  const land = landPen();
  const map = groundTexture(land.canvas, 8);
  if (!view.pictures.show('land', map, land.canvas)) yield* paintLand(view, land);
  const material = withGroundDetail(new MeshLambertMaterial({ map }), { wild: true });
  if (view.isle?.rim) {
    material.alphaTest = 0.5;
    material.customProgramCacheKey = () => 'detail-ground-cut';
  }
  lay(view, 2 * LAND_HALF, 0, material);
  yield* buildCityGround(view);
  if (view.isle) return;
  // Drawn first and without depth, so that from afar it never shows through the land.
  const plain = withGroundDetail(new MeshLambertMaterial({ color: view.wd.outer, depthWrite: false }), { wild: true });
  lay(view, FAR_LAND, -0.05, plain).renderOrder = -1000;
}

/** Keeps a layer right above another from flickering when seen from afar. */
const nearer = { polygonOffset: true, polygonOffsetFactor: -1, polygonOffsetUnits: -2 } as const;

/** A square canvas over the city, and how to draw onto it. */
function cityPen(pixels: number, half: number): GroundPen {
  const k = pixels / (2 * half);
  return { g: canvasPen(pixels), k, px: (metres) => (metres + half) * k };
}

function* buildCityGround(view: CityView): Generator<void> {
  const { town } = view;
  const { realm, wd } = view;
  const half = CITY_RADII.wallR + 4;
  let lawn: HTMLCanvasElement | null = null;
  const ground = cityPen(CITY_PIXELS, half);
  const mask = cityPen(MASK_PIXELS, half);
  const common = {
    out: CITY_RADII.wallR + 1,
    realm,
    plotPad: PLOT_PAD,
    paved: (slot: number): boolean =>
      slot !== 0 && !isWallSlot(slot) && !isDistrictSlot(slot) && (realm || !isRealmSlot(slot)),
  };
  const map = groundTexture(ground.g.canvas, 8);
  function* showGround(): Generator<void> {
    const { roadLook: road, districtShown: district } = town;
    if (view.pictures.show(district ? `${road}Wide` : road, map, ground.g.canvas)) return;
    lawn ??= yield* growLawn(wd.city, half, 512, realm ? 31 : 13);
    yield* paintCityGround({ ...ground, ...common, city: wd.city, lawn, half, district, road });
  }
  const paintMask = (): void => paintGroundMask({ ...mask, ...common, road: town.roadLook });
  yield* showGround();
  paintMask();

  const maskMap = new CanvasTexture(mask.g.canvas);
  const look = new MeshLambertMaterial({ map, transparent: true, depthWrite: false, ...nearer });
  // Before the shadows of clouds, which lie on it.
  lay(view, 2 * half, 0.02, withGroundDetail(look, { mask: maskMap })).renderOrder = -2;

  town.cityGroundDraw = () => {
    atOnce(showGround());
    view.invalidate();
  };
  town.roadRepaint = () => {
    town.cityGroundDraw();
    paintMask();
    maskMap.needsUpdate = true;
  };
}
