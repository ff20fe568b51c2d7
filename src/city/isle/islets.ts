/*
 * Shapes floating rocks out of rings of facets, scatters them over the land and beyond the cliff,
 * and moves them all as one batch. Both scattering functions only add records to the stage's list
 * of islets; floatIslets then sizes its batch from that list, so it has to run after them. Shapes
 * and places come from seeded generators, so one more or one fewer random draw changes everything
 * drawn after it.
 */
import { BatchedMesh, type BufferGeometry, Object3D, Sphere } from 'three';
import { mixRgb, rgbColor } from '../../art/drawing/paint';
import { crystalCluster } from '../../art/models/buildings/cityprops';
import { DETAIL_MAT } from '../../art/models/detail';
import { Facets } from '../../art/models/facets';
import { keptShape } from '../../art/models/keptshapes';
import { joinParts, type Point3, placeParts } from '../../art/models/kit';
import { deadTreeGeometry, pineGeometry, roundTreeGeometry } from '../../art/models/scenery';
import type { Rgb } from '../../core/color';
import { BIOME_GROUND } from '../../core/map/isles';
import { DEGREE } from '../../core/math';
import { seededRandom } from '../../core/rand';
import { PORTAL_SPOTS } from '../../core/tables/worldboss';
import type { IsleBiome } from './biomes';
import { isleRock } from './cliff';
import type { RealmIsle } from './isle';
import type { IslePiece, IsleStage, Islet } from './stage';

/** Small rocks with grass on them that float over the isle and beyond its edge. */

type Random = () => number;

/** From the grass down: height and width, in radii. */
const RINGS = [
  [0, 1.04],
  [-0.12, 1.06],
  [-0.3, 0.98],
  [-0.62, 0.76],
  [-1.05, 0.46],
  [-1.5, 0.2],
] as const;

/**
 * One direction around the rock with its own radius. Dome, rings and underside share it, so their
 * corners line up from top to bottom.
 */
interface Side {
  readonly cos: number;
  readonly sin: number;
  readonly radius: number;
}

/**
 * Ring 0 stays flat at height 0 and ring 1 sags a little; from ring 2 down, width and height are
 * roughened. Heights shift by at most 0.075 r, less than half of any gap there, so rings never
 * cross: with r = 10, ring 1 ends at -1.8 and ring 2 starts at -2.25 or lower.
 */
function ringPoints(sides: readonly Side[], r: number, random: Random): Point3[][] {
  return RINGS.map(([height, width], j) =>
    sides.map(({ cos, sin, radius }): Point3 => {
      const rough = j >= 2 ? 0.85 + 0.3 * random() : 1;
      const dy = j >= 2 ? (random() - 0.5) * 0.15 * r : j === 1 ? -0.06 * r * random() : 0;
      const out = radius * width * rough;
      return [cos * out, height * r + dy, sin * out];
    }),
  );
}

/** From light to dark. Where crystals grow the sun makes their ground as pale as that of the isle below. */
const isletGround = (biome: IsleBiome): { readonly lo: Rgb; readonly hi: Rgb } =>
  biome === 'crystal' ? { lo: [146, 136, 202], hi: [130, 118, 188] } : BIOME_GROUND[biome === 'none' ? 'cloud' : biome];

function isletRock(r: number, biome: IsleBiome, random: Random): BufferGeometry {
  const { GRASS, SOIL, STONE } = DETAIL_MAT;
  const { lo, hi } = isletGround(biome);
  const { top, mid, deep } = isleRock(biome);
  // Gives 9 to 13 sides.
  const count = 9 + Math.floor(5 * random());
  const sides = Array.from({ length: count }, (_, k): Side => {
    // Each angle strays by at most a quarter of a step, so neighbours keep their order and no
    // facet folds over.
    const angle = ((k + (random() - 0.5) * 0.5) / count) * 2 * Math.PI;
    return { cos: Math.cos(angle), sin: Math.sin(angle), radius: r * (0.8 + 0.35 * random()) };
  });
  const rings = ringPoints(sides, r, random);
  // The tip hangs 1.9 to 2.7 radii down, below the last ring at about 1.5.
  const tip: Point3 = [(random() - 0.5) * 0.3 * r, -(1.9 + 0.8 * random()) * r, (random() - 0.5) * 0.3 * r];
  const summit: Point3 = [0, 0.2 * r, 0];
  const inner = sides.map(({ cos, sin, radius }): Point3 => [cos * 0.55 * radius, 0.13 * r, sin * 0.55 * radius]);
  const rock = new Facets();
  /** Calls for each side with a point of a ring and the next one. */
  const around = (ring: readonly Point3[] | undefined, act: (a: Point3, b: Point3, k: number) => void): void => {
    // The remainder joins the last side to the first and closes the ring.
    ring?.forEach((a, k) => {
      act(a, ring[(k + 1) % count] ?? a, k);
    });
  };
  around(inner, (a, b, k) => {
    const middle = rgbColor(mixRgb(lo, hi, 0.25 * random()), 1.08);
    const edge = rgbColor(mixRgb(lo, hi, 0.2 + 0.3 * random()));
    const [c = a, d = b] = [rings[0]?.[k], rings[0]?.[(k + 1) % count]];
    // This order of corners turns the grass upward; swapped, the dome would face into the rock.
    rock.tri(summit, b, a, middle, GRASS);
    rock.tri(a, b, c, edge, GRASS);
    rock.tri(b, d, c, edge, GRASS);
  });
  const stone = [mid, mixRgb(mid, top, 0.45), mixRgb(mid, deep, 0.3)];
  for (let j = 0; j < RINGS.length - 1; j++) {
    // Stone bands run from j = 2 to 4 and go darker with depth, by 0, 0.175 and 0.35 toward the
    // deep colour. The first two bands take grass and soil colours instead.
    const rough: Rgb = mixRgb(stone[j % 3] ?? mid, deep, ((j - 2) / 4) * 0.7);
    const base = j === 0 ? mixRgb(lo, hi, 0.5) : j === 1 ? top : rough;
    const material = [GRASS, SOIL][j] ?? STONE;
    around(rings[j], (a, b, k) => {
      const [c = a, d = b] = [rings[j + 1]?.[k], rings[j + 1]?.[(k + 1) % count]];
      const color = rgbColor(base, 0.92 + 0.16 * random());
      rock.tri(a, b, c, color, material);
      rock.tri(b, d, c, color, material);
    });
  }
  // All deep rock would hang there as a black thorn.
  const root = mixRgb(deep, mid, 0.4);
  // Index 5 is the last row of RINGS, so it has to follow when a row is added or removed.
  around(rings[5], (a, b) => rock.tri(a, b, tip, rgbColor(root, 0.9 + 0.2 * random()), STONE));
  return rock.geometry();
}

/** An islet of that radius, with things standing on its grass. */
function isletGeometry(
  r: number,
  random: Random,
  biome: IsleBiome,
  extras: readonly BufferGeometry[] = [],
): BufferGeometry {
  const rock = isletRock(r, biome, random);
  // A lone prop stays within 0.2 r of the middle on each axis, several spread to 0.45 r.
  const spread = r * (extras.length > 1 ? 0.9 : 0.4);
  const standing = extras.flatMap((extra) => {
    // The cap keeps props on big rocks from growing with them: r = 5 gives 1.2 to 1.6, r = 15
    // always gives 3.4.
    const s = Math.min(3.4, r * (0.24 + 0.08 * random()));
    const [x, z] = [(random() - 0.5) * spread, (random() - 0.5) * spread];
    // Follows the dome of isletRock closely enough to stand on. With r = 10 and 5.5 m from the
    // middle it gives 1.46, and sinking by 0.3 leaves the foot at 1.16, under the grass at 1.3.
    const dome = 0.2 * r * (1 - 0.9 * ((x * x + z * z) / (r * r)));
    return placeParts([extra.clone()], { x, y: Math.max(0, dome) - 0.03 * r, z, ry: 6 * random(), s });
  });
  return joinParts([rock, ...standing]);
}

/**
 * The colour is part of the key, so two leaf colours never share one.
 */
const pine = (leaves?: number): BufferGeometry => keptShape(`islet pine ${leaves}`, () => pineGeometry(leaves));
const tree = (leaves?: number): BufferGeometry => keptShape(`islet tree ${leaves}`, () => roundTreeGeometry(leaves));

/**
 * Crystal draws 55% trees, 25% pines and 20% crystals. Frost and ember draw no random number here,
 * the others at least one.
 */
function propFor(biome: IsleBiome, random: Random): BufferGeometry {
  if (biome === 'bloom') return tree(random() < 0.5 ? 0xf0a8c8 : 0xf6eef2);
  if (biome === 'crystal') {
    const kind = random();
    return kind < 0.55 ? tree(0xb898e0) : kind < 0.8 ? pine(0x56708e) : crystalCluster(0xb890ff);
  }
  if (biome === 'frost') return pine(0xe6eef6);
  if (biome === 'ember') return deadTreeGeometry();
  if (biome === 'cloud') return random() < 0.6 ? pine(0x3c7458) : tree(0x5a9a5e);
  return random() < 0.5 ? pine() : tree();
}

/**
 * Tries up to 800 spots for 22 to 24 islets and settles for fewer when they don't fit. Its own
 * seed keeps it independent of the draws made for the cliff.
 */
export function buildIslets(isle: RealmIsle, stage: IsleStage): void {
  const random = seededRandom(isle.seed + 97);
  const wanted = 22 + Math.floor(3 * random());
  const placed: { x: number; z: number; r: number }[] = [];
  for (let tries = 0; tries < 800 && placed.length < wanted; tries++) {
    // The power favours small rocks: a draw of 0.5 gives a radius of 8.3, not 10.
    const [angle, away, r] = [2 * Math.PI * random(), 110 + 360 * random(), 5 + 10 * random() ** 1.6];
    const [x, z] = [away * Math.cos(angle), away * Math.sin(angle)];
    // Two rocks of radius 5 need 50 m between their middles.
    if (placed.some((other) => Math.hypot(other.x - x, other.z - z) < 30 + 2 * (r + other.r))) continue;
    if (PORTAL_SPOTS.some(([px, pz]) => Math.hypot(px - x, pz - z) < 75 + r)) continue;
    placed.push({ x, z, r });
    const props = r > 9 ? 3 + Math.floor(2 * random()) : 1;
    const extras = Array.from({ length: props }, () => propFor(isle.biome, random));
    const geometry = isletGeometry(r, random, isle.biome, extras);
    const [y, ry, ph] = [30 + 65 * random(), 6 * random(), 6 * random()];
    // Big rocks turn more slowly, and a camera closer than near hides them: 110 m for a radius of
    // 10.
    stage.islets.push({ geometry, x, y, z, r, ry, ph, spin: ((random() - 0.5) * 0.4) / r, near: 5 * r + 60 });
  }
}

/**
 * Eight rocks near the cliff and four large ones far out. They are placed along the cliff line, so
 * the isle needs a rim.
 */
export function buildRimIslets(isle: RealmIsle, stage: IsleStage, random: Random): void {
  for (let i = 0; i < 12; i++) {
    const far = i >= 8;
    const along = (random() - 0.5) * (far ? 900 : 760);
    const r = far ? 14 + 16 * random() : 4 + 8 * random();
    const out = far ? 200 + 260 * random() : 18 + 150 * random();
    const geometry = isletGeometry(r, random, isle.biome);
    // The floor rises with the radius, so bigger near rocks hang less deep: at r = 4 no lower than
    // -43.6, at r = 12 no lower than -30.8. All stay at least 12 m below the land.
    const y = far ? -(25 + 60 * random()) : Math.max(-(12 + 50 * random()), -50 + 1.6 * r);
    const [x, z] = isle.linePt(along, out + r);
    const [ry, ph] = [6 * random(), 6 * random()];
    stage.islets.push({ geometry, x, y, z, r, ry, ph, spin: (random() - 0.5) * 0.03, near: 0 });
  }
}

/**
 * Scratch objects, overwritten for each rock; nothing may hold on to them between calls.
 */
const place = new Object3D();
const ball = new Sphere();

/** All of them in one draw: they bob, turn, and make way for a camera that comes near. */
export function floatIslets(stage: IsleStage): IslePiece {
  const { islets } = stage;
  // The batch gets exactly this many vertices and no indices, so every geometry has to be
  // non-indexed.
  const corners = islets.reduce((sum, { geometry }) => sum + geometry.getAttribute('position').count, 0);
  const batch = stage.add(new BatchedMesh(islets.length, corners, 0, stage.lambert));
  const ids = islets.map(({ geometry }) => batch.addInstance(batch.addGeometry(geometry)));
  const shown = islets.map(() => true);
  // Their own grass would keep the sun from the rock below it.
  batch.castShadow = true;
  // The rocks keep moving, while three holds on to a bounding sphere once it is computed, so the
  // batch isn't culled as a whole.
  batch.frustumCulled = batch.sortObjects = false;
  batch.userData.noBatch = true;
  const each = (act: (islet: Islet, id: number, i: number) => void): void => {
    islets.forEach((islet, i) => {
      act(islet, ids[i] ?? 0, i);
    });
  };
  return {
    update({ t, camera }) {
      const eye = camera.position;
      const { elements } = camera.matrixWorld;
      const up = Math.tan(0.5 * camera.fov * DEGREE);
      // How steeply the picture's upper corners look down. What hangs higher is above the picture, and its shade would fall from nowhere.
      const down = (elements[9] - up * elements[5]) / Math.hypot(1, up, up * camera.aspect);
      each(({ x, y, z, r, ph, ry, spin, near }, id, i) => {
        const height = y + 1.2 * Math.sin(0.35 * t + ph);
        const far = Math.hypot(eye.x - x, eye.y - height, eye.z - z) > near;
        // Rim islets have near 0 and always show. Others must be out of reach and, if the whole
        // picture looks down, have their foot further below the eye than the upper corner's ray
        // sinks over that distance.
        const visible = near === 0 || (far && (down <= 0 || eye.y - (y - 2 * r) > near * down));
        if (visible !== shown[i]) batch.setVisibleAt(id, visible);
        shown[i] = visible;
        // A hidden rock keeps an old matrix. Its pose depends on t alone, so it comes back in the
        // right place.
        if (!visible) return;
        place.position.set(x, height, z);
        place.rotation.y = ry + spin * t;
        place.updateMatrix();
        batch.setMatrixAt(id, place.matrix);
      });
    },
    seen: (frustum) =>
      islets.some(({ x, y, z, r }, i) => {
        // Reaches from 1.2 r + 2 above the grass to 2.8 r + 2 below it, which holds the longest
        // tip of 2.7 r and the bobbing of 1.2 m.
        ball.center.set(x, y - 0.8 * r, z);
        ball.radius = 2 * r + 2;
        return shown[i] === true && frustum.intersectsSphere(ball);
      }),
  };
}
