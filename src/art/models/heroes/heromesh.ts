/*
 * Joins a hero's separate parts into one geometry that carries all its looks and movement in
 * vertex data. heroMesh writes limb, surface and sway values onto each part while the parts can
 * still be told apart, then joins and welds them. addLimbMorphs next replaces the limb values by
 * morph targets, using limbMove for the distances, so it has to run on the welded vertices. The
 * hand colours and the morph indices travel in `userData`. weaponMesh is the short path for held
 * things, with surface and sway but no limbs.
 */
import { BufferAttribute, type BufferGeometry, Color } from 'three';
import { clamp01 } from '../../../core/math';
import { type Anchor, coloredMesh, headPoint, joinParts, type Point3, spherePrim } from '../kit';
import { ensureSway } from '../vertexkit';
import { weld } from '../weld';
import {
  type BodyBuild,
  EGG_BODY,
  GHOST_BODY,
  type HandColors,
  HEAD_ANCHOR,
  hairBow,
  LIMB_BODY,
  LIMB_HANDS,
  LIMB_LEFT_LEG,
  LIMB_OFF_ARM,
  LIMB_OFF_ITEM,
  LIMB_RIGHT_LEG,
  LIMB_ROBE,
  LIMB_WEAPON_ARM,
  OFF_HAND,
  SURF_KIND,
  type SurfKind,
} from './parts';

/** Makes one mesh of a hero's parts: how each vertex shines, sways, and moves when the hero walks or sits. */

const DEFAULT_HANDS: HandColors = { c: 0xffd6a8 };

// Surfaces

/** Part colours that aren't matte. Builders pick metal and gems from here, or tag a part with `userData.surf`. */
const SURF_PALETTE: readonly (readonly [SurfKind, readonly number[]])[] = [
  [
    SURF_KIND.STEEL,
    [
      0xc4ccd6, 0xe2e8ee, 0xe2e8f0, 0xc9c6c0, 0xe8e4dc, 0xa4aab2, 0x9aa4b0, 0xeef2f6, 0xdce4ee, 0xa8b0bc, 0xc6ceda,
      0xf8fbff, 0xb8c4d0, 0xd2dae2, 0x8a929e, 0x9aa2ae, 0xbabfc6, 0xc8d0da, 0xd2dae4, 0xd8dde6, 0xb8c0c8, 0xc0c8d0,
      0x9aa4ae, 0xc4d2de, 0xc8d4dc, 0xe8eef4, 0xc8d4e0, 0xd2dae8, 0xe4e2dc,
    ],
  ],
  [
    SURF_KIND.IRON,
    [
      0x8a949f, 0x7a828e, 0x9aa2ac, 0x8e9aaa, 0x84827e, 0x4c4f56, 0x6e6c6a, 0x9a9690, 0x7c828c, 0x3a3f48, 0x5a6070,
      0x4a5058, 0x5a606a, 0x4a4a56, 0x34343e, 0x6a6a78, 0x464e58, 0x2a3038, 0x363d46, 0x3c3c42, 0x96a2bc,
    ],
  ],
  [
    SURF_KIND.GOLD,
    [
      0xe8b830, 0xf0c040, 0xf2c23e, 0xf2c23a, 0xe6b640, 0xe2b23a, 0xc8922a, 0xb8862a, 0xe0b030, 0xe8b440, 0xe2b448,
      0xe0b04a, 0xd8a640, 0xd8a840, 0xd0a040, 0xa8782a, 0xc87533, 0xc8903a, 0x4a3a2c, 0x7a5e3a, 0xf4c640, 0xc8962a,
      0xf2b23e, 0xffcc33, 0xf6c844, 0xffd84a, 0xffd23c,
    ],
  ],
  [SURF_KIND.GEM, [0xd070ff, 0x9a6cff, 0x9ad4e4, 0xe4f4ff]],
  [
    SURF_KIND.LEATHER,
    [0x6a4428, 0x7a5230, 0x4e321c, 0x5a3820, 0x5a3020, 0x4a4240, 0x2c2726, 0x7a4a2a, 0x52321c, 0x6e4628, 0x7a5232],
  ],
];

/**
 * The lookup needs the exact hex value, so a listed colour that was lightened or scaled no longer
 * counts as metal, gem or leather. If a colour stood in two lists, the later one would win.
 */
const surfByColor = new Map(SURF_PALETTE.flatMap(([kind, colors]) => colors.map((color) => [color, kind] as const)));

/**
 * Scratch object reused by surfOf, to avoid a new Color for each lookup.
 */
const tint = new Color();

function surfOf(r: number, g: number, b: number): SurfKind {
  // getHex clamps channels to 255, so a glowing colour above 1 could land on a listed one such as
  // 0xffcc33 and be taken for gold. It is sent to matte before that can happen.
  if (r > 1 || g > 1 || b > 1) return SURF_KIND.MATTE;
  return surfByColor.get(tint.setRGB(r, g, b).getHex()) ?? SURF_KIND.MATTE;
}

/**
 * One surface kind per vertex. A `userData.surf` tag covers the whole part and wins over its
 * colours; a part with neither tag nor colours keeps zeros.
 */
export function surfAttribute(part: BufferGeometry): BufferAttribute {
  const kinds = new Float32Array(part.getAttribute('position').count);
  const color = part.getAttribute('color');
  const tagged = part.userData.surf as SurfKind | undefined;
  if (tagged !== undefined) kinds.fill(tagged);
  else if (color) {
    // NaN differs from every number, so the first vertex is sure to trigger a lookup. After that
    // surfOf runs only where the colour changes from one vertex to the next.
    let [r, g, b] = [Number.NaN, 0, 0];
    let kind: SurfKind = SURF_KIND.MATTE;
    for (let i = 0; i < kinds.length; i++) {
      const [nr, ng, nb] = [color.getX(i), color.getY(i), color.getZ(i)];
      if (nr !== r || ng !== g || nb !== b) {
        [r, g, b] = [nr, ng, nb];
        kind = surfOf(r, g, b);
      }
      kinds[i] = kind;
    }
  }
  return new BufferAttribute(kinds, 1);
}

function ensureSurf(geometry: BufferGeometry): BufferGeometry {
  // Keeps an attribute that is already there, so surfaces set earlier on a weapon survive.
  return geometry.hasAttribute('surf') ? geometry : geometry.setAttribute('surf', surfAttribute(geometry));
}

// Limbs

/** Where tucked limbs end, inside of every body. */
const TUCK_POINT: Point3 = [0, 0.8, 0];
const HIP_HEIGHT = 0.46;
const SHOULDER_HEIGHT = 1;

/**
 * Weights are 0 where a limb joins the body and grow to 1 at its far end, so it bends without
 * tearing off. A leg vertex at 0.46 or higher stays put, one at 0.33 moves by half, and from 0.2
 * down it moves fully. The robe does the same between 0.5 and 0.05.
 */
const legWeight = (y: number): number => clamp01((HIP_HEIGHT - y) / 0.26);
/**
 * Reaches 1 at the height of the off hand; if OFF_HAND moves, the slope follows.
 */
const armWeight = (y: number): number => clamp01((SHOULDER_HEIGHT - y) / (SHOULDER_HEIGHT - OFF_HAND[1]));
const robeWeight = (y: number): number => clamp01((0.5 - y) / 0.45);

/** How far a limb's vertex swings forward in a step, and how far it moves when the hero sits down. */
function limbMove(limb: number, y: number): { walk: number; sit: Point3 } {
  switch (limb) {
    case LIMB_LEFT_LEG:
    case LIMB_RIGHT_LEG: {
      const w = legWeight(y);
      // The legs get opposite signs, so a single walk target drives both: a positive influence
      // puts the left foot forward and the right one back, and a negative influence swaps them.
      return { walk: limb === LIMB_LEFT_LEG ? 0.26 * w : -0.26 * w, sit: [0.3 * w, 0.14 * w, 0] };
    }
    case LIMB_OFF_ARM:
    case LIMB_OFF_ITEM: {
      // A held item moves as a rigid piece with full weight, while the arm bends from the
      // shoulder. The minus sign in `walk` swings both against the left leg.
      const w = limb === LIMB_OFF_ITEM ? 1 : armWeight(y);
      return { walk: -0.15 * w, sit: [0.12 * w, -0.2 * w, 0.12 * w] };
    }
    case LIMB_ROBE: {
      const w = robeWeight(y);
      return { walk: 0, sit: [0.22 * w, 0.1 * w, 0] };
    }
    case LIMB_BODY:
    case LIMB_WEAPON_ARM:
    case LIMB_HANDS:
      return { walk: 0, sit: [0, 0, 0] };
    default:
      // Any other limb value moves as a whole when sitting, with no falloff by height, and ignores
      // the walk.
      return { walk: 0, sit: [0.16, -0.12, 0] };
  }
}

const TUCKED: ReadonlySet<number> = new Set([LIMB_OFF_ARM, LIMB_OFF_ITEM, LIMB_WEAPON_ARM, LIMB_HANDS]);

/** Turns the `limb` attribute into morph targets: step, left lift, right lift, sit, tuck; without legs only the last two. */
export function addLimbMorphs(geometry: BufferGeometry): void {
  // Needs the `limb` attribute that heroMesh sets, and removes it again. It must run after
  // welding, since the arrays below are sized and indexed by the final vertices.
  const limbs = geometry.getAttribute('limb');
  const position = geometry.getAttribute('position');
  const [walk, liftLeft, liftRight, sit, tuck] = [0, 1, 2, 3, 4].map(() => new Float32Array(position.count * 3)) as [
    Float32Array,
    Float32Array,
    Float32Array,
    Float32Array,
    Float32Array,
  ];
  let steps = false;
  let moves = false;
  for (let i = 0; i < position.count; i++) {
    const limb = limbs.getX(i);
    if (limb === LIMB_BODY) continue;
    moves = true;
    // Relies on the numeric order of the limb constants: values up to LIMB_OFF_ITEM are those that
    // need the walk and lift targets. A new limb constant has to be numbered with this in mind.
    if (limb <= LIMB_OFF_ITEM) steps = true;
    const y = position.getY(i);
    const move = limbMove(limb, y);
    walk[i * 3] = move.walk;
    sit.set(move.sit, i * 3);
    if (limb === LIMB_LEFT_LEG) liftLeft[i * 3 + 1] = 0.1 * legWeight(y);
    if (limb === LIMB_RIGHT_LEG) liftRight[i * 3 + 1] = 0.1 * legWeight(y);
    if (!TUCKED.has(limb)) continue;
    // The offset from the vertex to the tuck point, so full influence collapses the limb into one
    // spot within the body. A vertex at (0.3, 0.5, -0.6) gets (-0.3, 0.3, 0.6) and ends at (0,
    // 0.8, 0).
    tuck[i * 3] = TUCK_POINT[0] - position.getX(i);
    tuck[i * 3 + 1] = TUCK_POINT[1] - y;
    tuck[i * 3 + 2] = TUCK_POINT[2] - position.getZ(i);
  }
  geometry.deleteAttribute('limb');
  // A mesh made of body parts alone gets no morph targets and no `userData.mc`, so readers of `mc`
  // must allow for its absence.
  if (!moves) return;
  // Sit and tuck come last in both lists, which lets their indices be counted from the end: 3 and
  // 4 with steps, 0 and 1 without.
  const targets = steps ? [walk, liftLeft, liftRight, sit, tuck] : [sit, tuck];
  geometry.morphAttributes.position = targets.map((target) => new BufferAttribute(target, 3));
  // The arrays hold offsets; without this flag three.js would read them as absolute positions and
  // drag still vertices towards the origin.
  geometry.morphTargetsRelative = true;
  geometry.userData.mc = { sit: targets.length - 2, tuck: targets.length - 1 };
}

// What the feminine look adds to a class body

const HUMAN_CLASSES: ReadonlySet<string> = new Set([
  'warrior',
  'ranger',
  'mage',
  'tank',
  'rogue',
  'engineer',
  'medic',
  'gambler',
  'rocket',
]);

/**
 * The order matches the parameters of headPoint, so a spot can be spread straight into the call.
 */
type Spot = readonly [anchor: Anchor, elevation: number, azimuth: number, offset: number];

/** Where the flower sits; null for classes that wear none. */
const FLOWER_SPOTS: Readonly<Record<string, Spot | null>> = {
  warrior: [HEAD_ANCHOR, -0.2, Math.PI, 0.15],
  ranger: [{ y: 0.89, r: 0.5 }, 0, -0.67, 0],
  rocket: [{ y: 0.86, r: 0.51 }, 0, -0.81, 0],
  tank: [{ y: 1.45, r: 0.48 }, 1, Math.PI, 0.02],
  medic: [HEAD_ANCHOR, 0.08, 0.82 * Math.PI, 0.13],
  rogue: null,
  berserker: null,
  farmer: null,
  streamer: [EGG_BODY, -0.28, -0.62, 0.05],
  golem: [EGG_BODY, 0.88, 1.3, 0.04],
  cyborg: [EGG_BODY, 0.8, -1.15, 0.02],
  pirate: [{ y: 1.43, r: 0.42 }, 0, -1.2, 0.02],
  priest: [EGG_BODY, 0.62, 0.95, 0.07],
  bard: [EGG_BODY, 0.42, 1, 0.03],
  shaman: [EGG_BODY, 0.5, 1.05, 0.05],
  ghost: [GHOST_BODY, 0.42, 0.9, 0.02],
  wisp: [GHOST_BODY, 0.5, 0.95, 0.02],
};

interface Ponytail {
  readonly at: Point3;
  readonly hair: number;
}

/** Only for humans whose class body leaves the back of the head bare. */
const PONYTAILS: Readonly<Record<string, Ponytail>> = {
  engineer: { at: [-0.42, 1.3, 0.24], hair: 0xc0602a },
  gambler: { at: [-0.47, 1.3, 0], hair: 0x1a1a1e },
};

const PETAL = 0xff5a9a;

function hairAccents(classId: string): BufferGeometry[] {
  const usual: Spot = HUMAN_CLASSES.has(classId) ? [HEAD_ANCHOR, 0.3, 1.15, 0.04] : [EGG_BODY, 0.6, 0.9, 0.02];
  // The `in` test keeps two cases apart: null, as for rogue, means no flower, while a missing
  // class such as mage gets the usual spot. Using `??` here would give the rogue a flower as well.
  const spot = classId in FLOWER_SPOTS ? FLOWER_SPOTS[classId] : usual;
  const parts: BufferGeometry[] = [];
  if (spot) {
    const { x, y, z } = headPoint(...spot);
    parts.push(...hairBow([x, y, z], spot[2], 0xd23a78, PETAL, [0.06, 0.1, 0.17, 0.09]));
  }
  const tail = PONYTAILS[classId];
  if (tail) {
    const [x, y, z] = tail.at;
    // The stretched ball reaches from about 0.34 below `at` to 0.1 above it, and the small tie
    // sits at that upper end.
    parts.push(
      coloredMesh(spherePrim(0.13, 8, 6), tail.hair, { x, y: y - 0.12, z, sy: 1.7 }),
      coloredMesh(spherePrim(0.065, 6, 5), PETAL, { x: x + 0.02, y: y + 0.1, z }),
    );
  }
  return parts;
}

// The figure

/** `lash` gives a class body its feminine look; a body of another kind brings its own, and comes without a class. */
export function heroMesh({ p, hands = DEFAULT_HANDS }: BodyBuild, lash = false, classId?: string): BufferGeometry {
  // Accents go into a new array, so the caller's list doesn't grow. The part geometries themselves
  // are changed by the loop below.
  const parts = lash && classId !== undefined ? [...p, ...hairAccents(classId)] : p;
  for (const part of parts) {
    // A part without a limb tag belongs to the body and stays still in every morph.
    const limb = new Float32Array(part.getAttribute('position').count).fill(part.userData.limb ?? LIMB_BODY);
    part.setAttribute('limb', new BufferAttribute(limb, 1));
    part.setAttribute('surf', surfAttribute(part));
    ensureSway(part);
  }
  const geometry = weld(joinParts(parts));
  addLimbMorphs(geometry);
  geometry.userData.hand = hands;
  // Comes after the morphs because three.js includes morph targets in the sphere; computed
  // earlier, it would miss the reach of a stride or a sit.
  geometry.computeBoundingSphere();
  return geometry;
}

/** What a hero holds. */
export function weaponMesh(parts: BufferGeometry): BufferGeometry {
  // The attributes are added to the geometry that was passed in. With no `limb` attribute there
  // are no morphs, so a weapon doesn't step or tuck by itself.
  const geometry = weld(ensureSway(ensureSurf(parts)));
  geometry.computeBoundingSphere();
  return geometry;
}
