/*
 * Builds what stands beside a castle and plays the fall of a star. dressCastle adds the pole with
 * the crest, the stone for a stake and the banners of held keeps to the group it is given.
 * castleKey puts the looks of castle, crest and banners into one string for comparing. The crest's
 * canvas, material and cloth are made at first use and then shared by all castles, whereas poles
 * and stones get geometry of their own.
 */
import {
  type BufferGeometry,
  CanvasTexture,
  type Group,
  IcosahedronGeometry,
  Mesh,
  MeshLambertMaterial,
  PlaneGeometry,
  SRGBColorSpace,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { ring as ringFx } from '../../art/combat/blows';
import { fireball } from '../../art/combat/shots';
import { paintCrest } from '../../art/drawing/crest';
import { canvasPen } from '../../art/drawing/paint';
import { keepBannerPole } from '../../art/models/bosses/keeps';
import { keepBannerSpots } from '../../art/models/buildings/castle';
import { bannerPole, type CastleLook, castleLook, clothY } from '../../art/models/buildings/castlelook';
import { drumAt } from '../../art/models/buildings/kit/forms';
import { cylinderAt } from '../../art/models/buildings/kit/solids';
import { DETAIL_MAT } from '../../art/models/detail';
import { coloredMesh, joinParts, type Placement } from '../../art/models/kit';
import { crestOf, townSkinKey } from '../../core/formulas/cosmrules';
import { rootOf } from '../../core/formulas/formulas';
import { isRealm } from '../../core/state/city';
import { ageNodeLevel } from '../../core/tables/ages';
import { KEEP_OWN_BONUS } from '../../core/tables/keep';
import type { City } from '../../core/types/city';
import type { CityView } from '../city';

/** The lord's taste in castles, and what his fortunes set up beside the gate. */

const { STONE } = DETAIL_MAT;
const STAR = 0x9fe8ff;

/**
 * Pushes each corner in or out by a factor of 0.82 to 1.12 that depends only on its place and the
 * seed. Thus the same rock comes out each time, and corners that several faces share move together
 * without opening cracks.
 */
function lumpy(radius: number, color: number, seed: number, at: Placement) {
  const rock = new IcosahedronGeometry(radius, 1);
  const places = rock.getAttribute('position');
  for (let i = 0; i < places.count; i++) {
    const [x, y, z] = [places.getX(i), places.getY(i), places.getZ(i)];
    const s = 0.82 + 0.3 * Math.abs(Math.sin(12.9 * x + 78.2 * y + 37.7 * z + seed));
    places.setXYZ(i, x * s, y * s, z * s);
  }
  // The old normals belong to the smooth shape and would light the lumps wrongly.
  rock.computeVertexNormals();
  return coloredMesh(rock, color, at);
}

/** A star falls beside the castle, or wherever the lord looks, and leaves what it brought him. */
export function parveliteFall(view: CityView, text: string): void {
  // While a lair is shown there is no city to fall into.
  if (view.shows.lair) return;
  // Beside the castle if that spot is in view, else where the camera looks, so that he doesn't
  // miss it.
  const [x, z] = view.inView(0, 2, 8, 3) ? [0, 8] : [view.cam.target.x, view.cam.target.z];
  // The burst, text and golden sound wait in the callback; only the whoosh below starts at once.
  fireball(view.fx, [x + 16, 34, z - 20], [x, 0.4, z], STAR, 0.5, 26, 0, () => {
    view.fx.burst(x, z, STAR, view.fxLow ? 10 : 30, 6, 0.24, 0.6);
    view.fx.sparkle(x, z, 0xffffff, view.fxLow ? 6 : 18, 1.6, 0.4);
    ringFx(view.fx, x, z, STAR, 4, 0.9);
    view.fx.text(x, 4, z, text, 'lvl', 2.6, 1.6);
    view.rock(0.15);
    view.onSfx('gold', [x, z]);
  });
  view.onSfx('whoosh', [x, z]);
}

/** A stone for the lord's stake, larger and more richly set with each tier. */
function parveliteStone(view: CityView, group: Group, tier: number): void {
  // The scale of everything below: 0.66 at tier 1, 0.98 at tier 3.
  const n = 0.5 + 0.16 * tier;
  // The geometry is made for this one mesh, and the mark says so; the materials belong to the
  // view. What glows casts no shadow.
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
  // One shard at tier 1, all three from tier 2. Each has its own seed, so they differ in shape.
  const glowing = shards
    .slice(0, tier >= 2 ? 3 : 1)
    .map(([x, z], i) => lumpy(0.11 * n, 0x7aa8ff, i + 2, { x: x * n, y: 0.26 * n, z: z * n }));
  if (tier >= 3) {
    // The ring comes with tier 3 and changes its colour from tier 4. It is turned while still at
    // the origin and lifted last: the other way round it would swing away from the stone.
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

/** Both cities fly it. */
const ageBanner = (city: City): number => ageNodeLevel(rootOf(city), 'banner');

const CREST_PIXELS = 128;
let crest: { pen: CanvasRenderingContext2D; look: MeshLambertMaterial; cloth: BufferGeometry } | undefined;

/** The lord's crest as it is now, on the one material that all castles share. */
function crestNow(city: City) {
  // Only the first castle pays for canvas, texture and cloth; later calls just repaint.
  if (!crest) {
    const pen = canvasPen(CREST_PIXELS);
    const map = new CanvasTexture(pen.canvas);
    map.colorSpace = SRGBColorSpace;
    const look = new MeshLambertMaterial({
      map,
      emissiveMap: map,
      emissive: 0x303030,
      transparent: true,
      alphaTest: 0.35,
    });
    // A plane shows only its front, so each side gets its own, a little off the middle. That also
    // keeps the crest from appearing mirrored on the back.
    const sides = [-1, 1].map((side) =>
      new PlaneGeometry(0.72, 0.72).rotateY((side * Math.PI) / 2).translate(0.04 * side, 0, 0),
    );
    crest = { pen, look, cloth: mergeGeometries(sides) };
  }
  paintCrest(crest.pen, CREST_PIXELS, crestOf(city.cosm));
  // The canvas alone changes nothing on screen: the texture must be uploaded again.
  if (crest.look.map) crest.look.map.needsUpdate = true;
  return crest;
}

/** The pole beside the castle, with the crest on both sides of its cloth. */
function crestStand(view: CityView, city: City, group: Group, look: CastleLook): void {
  const pole = new Mesh(bannerPole(look, ageBanner(city)), view.lambert);
  pole.castShadow = true;
  pole.userData.ownGeo = true;
  pole.position.set(4.1, 0, -3.3);
  const { look: paint, cloth } = crestNow(city);
  // It hangs on the pole and moves with it. Its geometry is shared, so unlike the pole it doesn't
  // carry the mark.
  const crestCloth = new Mesh(cloth, paint);
  crestCloth.position.y = clothY + 0.1;
  pole.add(crestCloth);
  group.add(pole);
}

/** The keeps whose banners fly over a castle, told by what their owners earn more. */
export function keepBannerKinds(bonus: number): number[] {
  // Compared in whole percent, because sums such as 0.15000000000000002 aren't exact. With bonuses
  // of 10 and 5 percent, 15 holds the first, and the 5 left over hold the second; 5 alone holds
  // only the second.
  const [first, second] = KEEP_OWN_BONUS;
  const share = Math.round(100 * bonus);
  const held = share >= 100 * first ? [0] : [];
  return share - held.length * 100 * first >= 100 * second ? [...held, 1] : held;
}

/**
 * Only realms have them, and a city without a keep counts as a bonus of 0.
 */
const bannersOf = (city: City): number[] => (isRealm(city) ? keepBannerKinds(city.pvp?.keep?.b ?? 0) : []);

/** Changes whenever the castle or what stands beside it looks different. */
export function castleKey(city: City): string {
  const { shape, icon, field, edge } = crestOf(city.cosm);
  return `${townSkinKey(city.cosm)}${bannersOf(city).join('')}:${ageBanner(city)}:${shape}${icon}${field}.${edge}`;
}

/**
 * Adds to the group without clearing it, so the caller must pass one that doesn't hold these
 * things yet.
 */
export function dressCastle(view: CityView, city: City, group: Group): void {
  crestStand(view, city, group, castleLook(city.cosm));
  if (view.town.stakeTier > 0) parveliteStone(view, group, view.town.stakeTier);
  const spots = keepBannerSpots(city.plots[0]?.level ?? 1);
  // Spots go by order and not by keep: a lone banner takes the first one, whichever keep it stands
  // for.
  bannersOf(city).forEach((keep, i) => {
    const pole = new Mesh(keepBannerPole(keep, 3.6).scale(0.72, 0.72, 0.72), view.lambert);
    pole.castShadow = true;
    pole.userData.ownGeo = true;
    pole.position.set(...(spots[i] ?? [0, 0, 0]));
    pole.rotation.y = -0.6;
    group.add(pole);
  });
}
