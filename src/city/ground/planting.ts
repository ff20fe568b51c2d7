import { hashNoise2 } from '../../art/drawing/lawn';
import { twoOctaveNoise } from '../../art/drawing/paint';
import { clamp, TAU } from '../../core/math';
import { seededRandom } from '../../core/rand';
import type { Point } from '../../core/types/hero';
import type { DecoItem } from '../types';
import type { Growth, WildRecipe } from './wildplan';

/** Where each plant of the land stands: in groves with a rim and clearings between them. */

/** A square of land, and what grows at its points; nothing where something else has its place. */
export interface WildLand {
  readonly centre: Point;
  readonly half: number;
  readonly recipeAt: (x: number, z: number) => WildRecipe | undefined;
}

export interface Planting {
  /** By the id of the scenery. */
  readonly plants: Map<string, DecoItem[]>;
  /** Drifts of small flowers. */
  readonly drifts: DecoItem[];
}

/** A pond: its middle, its radii and how it is turned. */
export interface Water {
  readonly x: number;
  readonly z: number;
  readonly rx: number;
  readonly rz: number;
  readonly turn: number;
}

/** Each square of so many metres gets one chance. */
const CELL = 3.2;
/** How far from a grove its rim reaches, in the noise that says where groves are. */
const RIM = 0.045;
/** Shares of the free places: under the trees, and on the rim. */
const UNDERGROWTH = 0.08;
const RIM_THICK = 0.3;
/** Trees that stand among others of their kind. */
const KIN = 0.8;
/** Metres across a stretch of one kind of tree, and of one colour of flower. */
const [KIN_SPAN, HUE_SPAN] = [40, 23];

const groves = hashNoise2(61);
const kinds = hashNoise2(67);

/** What chance says about a place, each from 0 to 1. */
interface Dice {
  readonly grows: number;
  readonly kind: number;
  readonly size: number;
  readonly turn: number;
  readonly drift: number;
}

function pickGrowth(list: readonly Growth[], at: number): Growth | undefined {
  let sum = 0;
  return list.find(([, share]) => (sum += share) > at);
}

/** How deep in a grove a point lies: negative in the open. */
function groveDepth({ woods, span }: WildRecipe, x: number, z: number): number {
  return twoOctaveNoise(groves, x / span, z / span) - 0.5 - 0.62 * (0.5 - woods);
}

/** The noise keeps to the middle, so that is spread over all kinds. */
const evenNoise = (x: number, z: number, span: number): number =>
  clamp(2 * twoOctaveNoise(kinds, x / span, z / span) - 0.5, 0, 0.999);

function growthAt(recipe: WildRecipe, depth: number, x: number, z: number, dice: Dice): Growth | undefined {
  const { grows, kind, size } = dice;
  if (depth > 0) {
    if (grows < (CELL / recipe.gap) ** 2) {
      return pickGrowth(recipe.trees, kind < KIN ? evenNoise(x, z, KIN_SPAN) : size);
    }
    return grows > 1 - UNDERGROWTH ? pickGrowth(recipe.edge, kind) : undefined;
  }
  if (depth > -RIM) return grows < RIM_THICK ? pickGrowth(recipe.edge, kind) : undefined;
  return grows < (recipe.thick * CELL * CELL) / 100 ? pickGrowth(recipe.open, kind) : undefined;
}

function put({ plants }: Planting, id: string, item: DecoItem): void {
  const items = plants.get(id);
  if (items) items.push(item);
  else plants.set(id, [item]);
}

function sow(recipe: WildRecipe, x: number, z: number, dice: Dice, planting: Planting): void {
  const depth = groveDepth(recipe, x, z);
  const r = TAU * dice.turn;
  const [count = 0, ...hues] = recipe.drifts ?? [];
  if (depth < 0 && dice.drift < (count * CELL * CELL) / 1000) {
    const c = hues[Math.floor(hues.length * evenNoise(x + 200, z, HUE_SPAN))] ?? 0xffffff;
    planting.drifts.push({ x, z, s: 0.8 + 0.7 * dice.size, r, c });
  }
  const growth = growthAt(recipe, depth, x, z, dice);
  if (!growth) return;
  const [id, , least, most, c] = growth;
  put(planting, id, { x, z, s: least + (most - least) * dice.size, r, c });
}

/** Adds what grows on a land, row by row; the same land always grows the same. */
export function* plantLand({ centre, half, recipeAt }: WildLand, planting: Planting): Generator<void> {
  const rng = seededRandom(71);
  for (let across = -half; across < half; across += CELL) {
    for (let along = -half; along < half; along += CELL) {
      const x = centre[0] + across + CELL * rng();
      const z = centre[1] + along + CELL * rng();
      const dice = { grows: rng(), kind: rng(), size: rng(), turn: rng(), drift: rng() };
      const recipe = recipeAt(x, z);
      if (recipe) sow(recipe, x, z, dice, planting);
    }
    yield;
  }
}

/** Reeds along the shore, lilies farther in. */
export function plantPond({ x, z, rx, rz, turn }: Water, planting: Planting): void {
  const [cos, sin] = [Math.cos(turn), Math.sin(turn)];
  for (let i = 0; i < 26; i++) {
    const lily = i % 3 === 0;
    const r = 2.4 * i;
    const [u, w] = [rx * Math.cos(r), rz * Math.sin(r)].map((v) => v * (lily ? 0.55 : 0.93)) as [number, number];
    const spot = { x: x + u * cos + w * sin, z: z - u * sin + w * cos };
    put(planting, lily ? 'nilufer' : 'kamis', { ...spot, s: 1.1 + 0.2 * Math.sin(i), r });
  }
}
