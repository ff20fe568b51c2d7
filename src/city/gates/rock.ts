/*
 * Makes the geometry of floating islands from a coast line and a list of rings. islandOutline
 * draws its random numbers once and returns a fixed function of the angle; floatingIslandGeometry
 * samples that function for each ring and joins neighbouring rings with triangles down to a point.
 * gateIsletGeometry uses both and then asks the same outline where trees and tufts may stand. The
 * random source is used up in order, so one more draw changes whatever is made after it.
 */
import { type BufferGeometry, Color } from 'three';
import { mixRgb, parseRgb, rgbColor } from '../../art/drawing/paint';
import { crystalCluster } from '../../art/models/buildings/cityprops';
import { boxAt, coneAt } from '../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../art/models/detail';
import { Facets } from '../../art/models/facets';
import { joinParts, type Placement, type Point3, placeParts } from '../../art/models/kit';
import { roundTreeGeometry, tuftGeometry } from '../../art/models/scenery';
import type { Rgb } from '../../core/color';
import { TAU } from '../../core/math';

/** Islands that float: a green top over a cliff that narrows downward. */

type Random = () => number;
/** Distance from the middle to the edge at an angle. */
export type Outline = (angle: number) => number;

const TOP: readonly [Rgb, Rgb] = [parseRgb(0xa6c994), parseRgb(0xc2dcae)];
const SOIL_RGB = parseRgb(0xb09a80);
const STONE_RGB = parseRgb(0xa8aaba);
const DEEP_RGB = parseRgb(0x6c7492);

/** A round coast with bays and capes; more `variation` makes them deeper. */
export function islandOutline(radius: number, random: Random, variation = 1): Outline {
  // Whole numbers of waves make the coast close at a full turn. With variation 1 the four sizes
  // add up to at most 0.146, so a radius of 100 stays between about 85 and 115.
  const waves = [2, 3, 5, 8].map((n) => ({
    n,
    phase: TAU * random(),
    size: (0.05 * variation * (0.6 + 0.8 * random())) / Math.sqrt(n),
  }));
  return (angle) => radius * waves.reduce((sum, { n, phase, size }) => sum + size * Math.sin(n * angle + phase), 1);
}

/** From the top down: the height, and the width as a share of the outline. */
export type IslandRing = readonly [height: number, width: number];

/** Without a top only the cliff is made. */
export function floatingIslandGeometry(
  outline: Outline,
  sides: number,
  rings: readonly IslandRing[],
  apex: number,
  random: Random,
  top: boolean,
): BufferGeometry {
  const { GRASS, SOIL, STONE } = DETAIL_MAT;
  // One list of corners for each ring, with corner k at the same angle in all of them, so that
  // rings can be joined by index. The second ring strays by 1 percent in radius, lower ones by 10
  // percent, and by 6 percent in height.
  const points = rings.map(([height, width], j) =>
    Array.from({ length: sides }, (_, k): Point3 => {
      const angle = (TAU * k) / sides;
      // The grass at the top ends in a soft line, the rock below it is rough.
      const rough = j ? (j === 1 ? 0.02 : 0.2) * (random() - 0.5) : 0;
      const radius = outline(angle) * width * (1 + rough);
      const y = height + (j > 1 ? (random() - 0.5) * 0.12 * Math.abs(height) : 0);
      return [radius * Math.cos(angle), y, radius * Math.sin(angle)];
    }),
  );
  const rock = new Facets();
  // Passes each edge of a ring once; the remainder joins the last corner to the first.
  const around = (ring: readonly Point3[] | undefined, act: (a: Point3, b: Point3, k: number) => void): void => {
    ring?.forEach((a, k) => {
      act(a, ring[(k + 1) % sides] ?? a, k);
    });
  };
  if (top) {
    // The order b, a makes the fan face upward; the walls below use a, b to face outward.
    around(points[0], (a, b) => rock.tri([0, 0.05, 0], b, a, rgbColor(mixRgb(...TOP, 0.5 * random())), GRASS));
  }
  // One band between ring j and the next: grass, then soil, then stone that darkens with depth.
  // With six rings the stone bands mix in 1/4, 2/4 and 3/4 of the deep colour. Two rings would
  // make the divisor zero, but then the stone case is never reached.
  for (let j = 0; j < rings.length - 1; j++) {
    const color =
      j === 0
        ? mixRgb(...TOP, 0.3)
        : j === 1
          ? mixRgb(SOIL_RGB, DEEP_RGB, 0.25)
          : mixRgb(STONE_RGB, DEEP_RGB, (j - 1) / (rings.length - 2));
    around(points[j], (a, b, k) => {
      const [c = a, d = b] = [points[j + 1]?.[k], points[j + 1]?.[(k + 1) % sides]];
      const tone = rgbColor(color, 0.92 + 0.16 * random());
      const material = [GRASS, SOIL][j] ?? STONE;
      rock.tri(a, b, c, tone, material);
      rock.tri(b, d, c, tone, material);
    });
  }
  const black = new Color(0);
  // The lowest ring closes in one point, so the apex has to lie below that ring even after its
  // height has strayed.
  around(points.at(-1), (a, b) =>
    rock.tri(a, b, [0, apex, 0], rgbColor(DEEP_RGB).lerp(black, 0.1 + 0.1 * random()), STONE),
  );
  return rock.geometry();
}

// The islets with the gates

const ISLET_RADIUS = 24;
const ISLET_RINGS: readonly IslandRing[] = [[0, 1], [-1.2, 1.03], [-5, 0.86], [-12, 0.62], [-20, 0.38], [-26, 0.18]]; // biome-ignore format: rings

/** The path to its gate comes from the side of -x. */
export function gateIsletGeometry(random: Random): BufferGeometry {
  const outline = islandOutline(ISLET_RADIUS, random, 0.8);
  const parts = [floatingIslandGeometry(outline, 30, ISLET_RINGS, -32, random, true)];
  const put = (geometry: BufferGeometry, at: Placement): void => {
    parts.push(...placeParts([geometry], at));
  };
  for (let k = 0; k < 9; k++) {
    const [long, turn] = [2.8 + 0.4 * random(), (random() - 0.5) * 0.15];
    parts.push(boxAt(1.6, 0.14, long, 0xd8d4c8, -22 + 2.1 * k, 0.07, 0, { ry: turn, m: DETAIL_MAT.STONE }));
  }
  // The angles leave out the quarter around +x, and those within 0.45 radians of -x are skipped to
  // keep the path free. A skipped one is not replaced, so there may be fewer than nine.
  for (let k = 0; k < 9; k++) {
    const angle = 0.25 * Math.PI + 1.5 * Math.PI * random();
    if (Math.abs(angle - Math.PI) < 0.45) continue;
    const away = outline(angle) * (0.62 + 0.28 * random());
    const at = { x: away * Math.cos(angle), z: away * Math.sin(angle), ry: TAU * random() };
    if (k % 3 === 2) put(crystalCluster(0x8fd0ff), { ...at, s: 1.1 + 0.8 * random() });
    else put(roundTreeGeometry(k % 2 ? 0xa8d0f0 : 0xf4ecf2), { ...at, s: 1.3 + 0.9 * random() });
  }
  for (let k = 0; k < 26; k++) {
    const angle = TAU * random();
    const away = outline(angle) * (0.35 + 0.6 * random());
    put(tuftGeometry(0xd4e6cc), { x: away * Math.cos(angle), z: away * Math.sin(angle), s: 0.9 + 0.6 * random() });
  }
  // Half a turn about x makes these crystals hang with the tip down from the underside.
  for (let k = 0; k < 7; k++) {
    const angle = TAU * random();
    const [away, deep] = [4 + 9 * random(), 13 + 8 * random()];
    const spot = [away * Math.cos(angle), -deep, away * Math.sin(angle)] as const;
    parts.push(coneAt(0.7 + 0.6 * random(), 4 + 5 * random(), 5, 0x8fd0ff, ...spot, { rx: Math.PI }));
  }
  return joinParts(parts);
}
