/*
 * Turns a city's chosen cosmetics into a castle look and adds the matching ornaments to the
 * castle's group. The banner pole takes its look from the city's record, while the stake stone
 * takes its tier from the view. Both stand at x 4.1, on opposite sides of the z axis.
 */
import { type Group, IcosahedronGeometry, Mesh } from 'three';
import { bannerColorOf, keepSkinOf, selectedCosmetic } from '../core/cosmrules';
import type { City, CosmeticsRecord } from '../core/types/city';
import { bannerPole, type CastleLook } from '../models/buildings/castlelook';
import { drumAt } from '../models/buildings/kit/forms';
import { cylinderAt } from '../models/buildings/kit/solids';
import { DETAIL_MAT } from '../models/detail';
import { coloredMesh, joinParts, type Placement } from '../models/kit';
import type { CityView } from './city';

/** The lord's taste in castles, and what his fortunes set up beside the gate. */

const { STONE } = DETAIL_MAT;

export const castleLook = (cosm: CosmeticsRecord): CastleLook => ({
  skin: keepSkinOf(cosm),
  banner: bannerColorOf(cosm),
  pat: selectedCosmetic(cosm, 'pattern').pat ?? 'plain',
  orn: selectedCosmetic(cosm, 'keepOrn').orn ?? 'none',
});

/**
 * Scales each corner by 0.82 to 1.12, worked out from its position and the seed alone. The
 * geometry repeats corners for neighbouring faces, and equal positions move alike, so the surface
 * stays closed.
 */
function lumpy(radius: number, color: number, seed: number, at: Placement) {
  const rock = new IcosahedronGeometry(radius, 1);
  const places = rock.getAttribute('position');
  for (let i = 0; i < places.count; i++) {
    const [x, y, z] = [places.getX(i), places.getY(i), places.getZ(i)];
    const s = 0.82 + 0.3 * Math.abs(Math.sin(12.9 * x + 78.2 * y + 37.7 * z + seed));
    places.setXYZ(i, x * s, y * s, z * s);
  }
  // The old normals belong to the round shape and would light the dents wrongly.
  rock.computeVertexNormals();
  return coloredMesh(rock, color, at);
}

/** A stone for the lord's stake, larger and more richly set with each tier. */
export function parveliteStone(view: CityView, group: Group, tier: number): void {
  // Every size and offset below is a multiple of this, so the stone grows evenly: tier 1 gives
  // 0.66, tier 4 gives 1.14.
  const n = 0.5 + 0.16 * tier;
  // One mesh takes one material here, so the lit stone and the glowing parts are joined and added
  // separately.
  const own = (geometry: Mesh['geometry'], glow: boolean): void => {
    const mesh = new Mesh(geometry, glow ? view.glowMat : view.lambert);
    mesh.castShadow = !glow;
    mesh.userData.ownGeo = true;
    mesh.position.set(4.1, 0, 3.3);
    group.add(mesh);
  };
  own(
    joinParts([
      drumAt(0.62 * n, 0.72 * n, 0.22 * n, 8, 0x9a9284, 0, 0.11 * n, 0, { m: STONE }),
      drumAt(0.45 * n, 0.52 * n, 0.22 * n, 8, 0x8a8274, 0, 0.33 * n, 0, { m: STONE }),
      lumpy(0.42 * n, 0x4a4252, 1, { y: 0.84 * n, rx: 0.4, ry: 0.7, rz: 0.2, sy: 1.3, sz: 0.9 }),
    ]),
    false,
  );
  const shards = [
    [0.5, 0.3],
    [-0.42, 0.42],
    [0.1, -0.56],
  ] as const;
  // Tier 1 shows one shard, higher tiers all three. The seeds start at 2 because the rock uses 1.
  const glowing = shards
    .slice(0, tier >= 2 ? 3 : 1)
    .map(([x, z], i) => lumpy(0.11 * n, 0x7aa8ff, i + 2, { x: x * n, y: 0.26 * n, z: z * n }));
  // From tier 3 a tilted ring joins the shards; tier 4 only changes its colour.
  if (tier >= 3) {
    const ring = cylinderAt(0.535 * n, 0.59 * n, 0.05 * n, tier >= 4 ? 0xffc870 : 0xe0b060, { seg: 28 });
    glowing.push(
      ring
        .rotateX(1.25 - Math.PI / 2)
        .rotateY(0.3)
        .translate(0, 0.89 * n, 0),
    );
  }
  own(joinParts(glowing), true);
}

/** Only a castle that has been dressed up flies its own banner. */
function crestStand(view: CityView, group: Group, look: CastleLook): void {
  const pole = new Mesh(bannerPole(look), view.lambert);
  pole.castShadow = true;
  pole.userData.ownGeo = true;
  pole.position.set(4.1, 0, -3.3);
  group.add(pole);
}

/**
 * Adds new meshes without looking for earlier ones, so a second call on the same group doubles
 * them.
 */
export function dressCastle(view: CityView, city: City, group: Group): void {
  crestStand(view, group, castleLook(city.cosm));
  if (view.stakeTier > 0) parveliteStone(view, group, view.stakeTier);
}
