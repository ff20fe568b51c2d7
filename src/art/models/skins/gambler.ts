/*
 * Builds two gambler skins and exports them as builders under their skin ids. Both start from
 * gamblerSuit, which turns a Suit of colours into torso, face, tie, monocle and card fan, and then
 * add their own lapels, buttons, ornaments and hat. The hats are modelled around the brim and
 * handed to placeTopHat. The result is a flat part list with two hand colours.
 */
import { type BufferGeometry, OctahedronGeometry, TorusGeometry } from 'three';
import { heroFace, heroTorso } from '../heroes/body';
import { BLACK, CARD, placeTopHat, RED } from '../heroes/composed';
import { at } from '../heroes/egg';
import {
  type BodyBuild,
  type BodyBuilder,
  HEAD_ANCHOR,
  hairBow,
  LIMB_LEFT_LEG,
  LIMB_OFF_ITEM,
  LIMB_RIGHT_LEG,
  lathePart,
  OFF_HAND,
  openCylinderPrim,
  ultraGlow,
} from '../heroes/parts';
import {
  boxPrim,
  coloredMesh,
  conePrim,
  cylinderPrim,
  headPoint,
  type Parts,
  type Placement,
  type Point3,
  placeParts,
  RIGHT_ANGLE,
  SIDES,
  spherePrim,
  surfacePointArray,
  tagLimb,
  tubeBetween,
} from '../kit';

/** The gambler in burgundy velvet, and as the jackpot himself: sequins, dice and chips. */

const GOLD = 0xf0c040;
const GLOVE = 0xf4f4f4;
const SKIN = 0x8d5a3c;

/**
 * The palette that sets the two skins apart inside the shared suit. The two `pip` colours
 * alternate across the card fan.
 */
interface Suit {
  readonly jacket: number;
  readonly belly: number;
  readonly pants: number;
  readonly spats: number;
  readonly tie: number;
  readonly tieKnot: number;
  readonly pip: readonly [number, number];
  /** Of the clip and bow in her hair. */
  readonly tail: number;
}

/**
 * Radii below 0.05 get a coarser sphere, as the difference is hard to see at that size; 0.05
 * itself still gets the finer one.
 */
const ball = (r: number, color: number, point: Point3, more?: Placement): BufferGeometry =>
  coloredMesh(r < 0.05 ? spherePrim(r, 4, 3) : spherePrim(r, 6, 4), color, at(point, more));

function cardFan([first, second]: Suit['pip']): Parts {
  // The cards turn around a point near their lower end: the tilt is centred by `j - 1.5`, from
  // -0.525 to 0.525, and the centre moves 0.12 along the tilted direction. Steps of 0.006 in x
  // layer them. A pip's front lies at 0.015 and the next card's at 0.0135, so the neighbour
  // doesn't cover it.
  const cards = [0, 1, 2, 3].flatMap((j) => {
    const rx = 0.35 * (j - 1.5);
    const [up, side] = [Math.cos(rx), Math.sin(rx)];
    const pip = j % 2 ? second : first;
    return [
      coloredMesh(boxPrim(0.015, 0.22, 0.15), CARD, { x: 0.006 * j, y: 0.12 * up, z: 0.12 * side, rx }),
      coloredMesh(boxPrim(0.01, 0.04, 0.04), pip, { x: 0.01 + 0.006 * j, y: 0.15 * up, z: 0.15 * side, rx }),
    ];
  });
  const [x, y, z] = OFF_HAND;
  return tagLimb(LIMB_OFF_ITEM, placeParts(cards, { x: x + 0.05, y, z, ry: -0.3 }));
}

/**
 * Lashes bring a bun with a clip and bow, otherwise there is a moustache. `tail` colours the clip
 * and normally the bow as well; a gold tail switches the bow to red, so that it stands out from
 * its gold knot and clip. JACKPOT takes that path, VELVET does not.
 */
function hairOrMoustache({ tieKnot, tail }: Suit, lash: boolean): Parts {
  if (lash) {
    return [
      coloredMesh(spherePrim(0.13, 8, 6), BLACK, { x: -0.47, y: 1.18, sx: 1, sy: 1.7, sz: 1 }),
      ball(0.065, tail, [-0.45, 1.4, 0]),
      ...hairBow([-0.5, 1.42, 0], Math.PI, tieKnot, tail === GOLD ? RED : tail),
    ];
  }
  return [
    coloredMesh(boxPrim(0.03, 0.03, 0.2), BLACK, headPoint(HEAD_ANCHOR, -0.17, 0, 0.02)),
    ...SIDES.map((s) => {
      const curl = new TorusGeometry(0.035, 0.012, 3, 7).rotateY(RIGHT_ANGLE);
      return coloredMesh(curl, BLACK, headPoint(HEAD_ANCHOR, -0.12, 0.26 * s, 0.015));
    }),
  ];
}

function gamblerSuit(suit: Suit, lash: boolean): Parts {
  const { jacket, belly, pants, spats, tie, tieKnot } = suit;
  const monocle = new TorusGeometry(0.125, 0.018, 3, 12).rotateY(RIGHT_ANGLE);
  // A spat carries the tag of its own leg, so it goes with the boot it covers. The tie's cones
  // point inwards and end 0.01 from the middle, where the knot hides the tips. The monocle and the
  // start of its cord use the same lift of 0.04 above the face, so they lie in one layer.
  return [
    ...heroTorso({ shirt: jacket, belly, pants, boots: BLACK, skin: SKIN, glove: GLOVE, belt: null }),
    ...SIDES.flatMap((s) =>
      tagLimb(s < 0 ? LIMB_LEFT_LEG : LIMB_RIGHT_LEG, [
        coloredMesh(cylinderPrim(0.125, 0.13, 0.08, 8), spats, { x: 0.02, y: 0.2, z: 0.17 * s }),
      ]),
    ),
    ...SIDES.map((s) =>
      coloredMesh(conePrim(0.065, 0.13, 6), tie, { x: 0.33, y: 1.1, z: 0.075 * s, rx: -s * RIGHT_ANGLE }),
    ),
    ball(0.04, tieKnot, [0.35, 1.1, 0]),
    coloredMesh(monocle, GOLD, headPoint(HEAD_ANCHOR, 0.1, 0.34, 0.04)),
    tubeBetween(surfacePointArray(HEAD_ANCHOR, -0.12, 0.44, 0.04), [0.3, 0.98, 0.28], 0.008, 0.008, GOLD, 3),
    ...hairOrMoustache(suit, lash),
    ...heroFace(HEAD_ANCHOR, {
      skin: SKIN,
      lash,
      look: 'sly',
      brow: [-0.25, 0.2],
      browLift: [0.5, 0],
      browC: BLACK,
      mouth: 'grin',
      mouthUp: -0.36,
      mouthW: 0.09,
      goldTooth: true,
    }),
    ...cardFan(suit.pip),
  ];
}

/** Along both edges of the jacket, from the collar to the last button. */
const lapels = (color: number): Parts =>
  SIDES.map((s) => {
    // Pairs of radius and height, swept around the body by 0.22 radians. Subtracting 0.11, half
    // the sweep, centres a lapel 0.72 to its side of the front, which is at a right angle in this
    // turn. A wider sweep needs a new half.
    const edge = [
      [0.366, 0.6],
      [0.374, 0.74],
      [0.366, 0.9],
      [0.3, 1.05],
    ] as const;
    return lathePart(edge, 2, color, {}, RIGHT_ANGLE + s * 0.72 - 0.11, 0.22);
  });

// Velvet

const VELVET: Suit = {
  jacket: 0x6e1830,
  belly: 0x3a2430,
  pants: 0x1e1a22,
  spats: 0xe8e2d4,
  tie: BLACK,
  tieKnot: GOLD,
  pip: [RED, BLACK],
  tail: 0x8c2a44,
};

/**
 * Four cards stand around one side of the crown at radius 0.285, where the crown measures about
 * 0.271. Their lean is baked into the geometry before `ry` turns them outward, so it stays within
 * the plane of the card. The pips sit slightly further out.
 */
function cardHat(color: number): Parts {
  const cards = [0.15, 0.5, 0.85, 1.2].flatMap((w, j) => [
    coloredMesh(
      boxPrim(0.012, 0.2, 0.14).rotateX((j - 1.5) * 0.18),
      CARD,
      at([0.285 * Math.cos(w), 0.17, 0.285 * Math.sin(w)], { ry: -w }),
    ),
    ball(0.022, j % 2 ? BLACK : RED, [0.293 * Math.cos(w), 0.21, 0.293 * Math.sin(w)]),
  ]);
  return [
    coloredMesh(cylinderPrim(0.46, 0.42, 0.045, 16), BLACK),
    coloredMesh(cylinderPrim(0.3, 0.26, 0.6, 12), BLACK, { y: 0.3 }),
    coloredMesh(cylinderPrim(0.273, 0.267, 0.1, 12), color, { y: 0.075 }),
    ...cards,
  ];
}

/**
 * Both halves hang from one point at the lower edge of the middle button. Each goes down to y =
 * 0.6 and up again, so two straight pieces read as a sagging chain. The ball closes the end at
 * negative z.
 */
function watchChain(): Parts {
  const button: Point3 = [0.398, 0.66, 0];
  const ends: [Point3, Point3][] = [
    [
      [0.4, 0.6, 0.09],
      [0.37, 0.64, 0.19],
    ],
    [
      [0.4, 0.6, -0.09],
      [0.37, 0.63, -0.19],
    ],
  ];
  return [
    ...ends.flatMap(([low, end]) => [
      tubeBetween(button, low, 0.011, 0.011, GOLD, 3),
      tubeBetween(low, end, 0.011, 0.011, GOLD, 3),
    ]),
    ball(0.03, GOLD, [0.37, 0.62, -0.2]),
  ];
}

function velvetGambler(color: number, lash = false): BodyBuild {
  // The middle button stands further forward because the belly bulges there; at 0.38 it would sink
  // in.
  const buttons: Point3[] = [
    [0.38, 0.55, 0],
    [0.395, 0.68, 0],
    [0.38, 0.81, 0],
  ];
  // Four-sided cylinders, squashed to 0.22 in depth, serve as flat coat tails. `ry` changes sign
  // with the side and the backward tilt does not, so the pair is symmetric.
  const tails = SIDES.map((s) =>
    coloredMesh(cylinderPrim(0.11, 0.05, 0.38, 4), VELVET.jacket, {
      x: -0.37,
      y: 0.39,
      z: 0.12 * s,
      sx: 0.22,
      sy: 1,
      sz: 1,
      rz: -0.18,
      ry: 0.32 * s,
    }),
  );
  const p = [
    ...gamblerSuit(VELVET, lash),
    ...lapels(VELVET.tail),
    ball(0.1, 0xf4f0e6, [0.32, 0.97, 0], { sx: 0.45, sy: 0.8, sz: 1 }),
    ...buttons.map((point) => ball(0.025, GOLD, point)),
    ...watchChain(),
    ...tails,
    ...placeTopHat(cardHat(color)),
  ];
  return { p, hands: { c: GLOVE, s: VELVET.jacket } };
}

// Jackpot

const BRIGHT = 0xe8b830;
/**
 * The gold `tail` is more than a colour: hairOrMoustache compares it with GOLD to choose the bow.
 */
const JACKPOT: Suit = {
  jacket: BRIGHT,
  belly: 0x121216,
  pants: 0x1c1a24,
  spats: GOLD,
  tie: RED,
  tieKnot: GOLD,
  pip: [RED, GOLD],
  tail: GOLD,
};

/** A white die that shows its pips to the front. */
function dieButton(pips: 1 | 2 | 3): Parts {
  // The values are steps along the diagonal of the front face, used for both y and z. At x =
  // 0.027, half the die's width, the pips are sunk halfway into that face.
  const places = pips === 1 ? [0] : pips === 2 ? [-1, 1] : [-1, 0, 1];
  return [
    coloredMesh(boxPrim(0.054, 0.054, 0.054), CARD),
    ...places.map((k) => coloredMesh(spherePrim(0.009, 4, 3), BLACK, { x: 0.027, y: 0.015 * k, z: 0.015 * k })),
  ];
}

/**
 * The tray's top is at 0.015 and the lowest chip, 0.03 thick, is centred at 0.03, so it rests
 * right on it. Steps of 0.032 leave a thin gap between chips. The small shifts by 2 and by 3 and
 * the growing turn make the stack look hand-piled.
 */
const chipStack = (colors: readonly number[]): Parts => [
  coloredMesh(boxPrim(0.2, 0.03, 0.22), 0xf4c640),
  ...colors.map((color, k) =>
    coloredMesh(cylinderPrim(0.1, 0.1, 0.03, 10), color, {
      x: k % 2 ? 0.008 : -0.006,
      y: 0.03 + 0.032 * k,
      z: k % 3 ? -0.006 : 0.007,
      ry: 0.4 * k,
    }),
  ),
];

function jackpotHat(color: number): Parts {
  // Dividing by 9 rather than 8 spaces the bulbs 40 degrees apart without a double at the full
  // turn. They sit on the coloured band, which is centred at the same height.
  const bulbs = Array.from({ length: 9 }, (_, k) => {
    const w = (k / 9) * 2 * Math.PI;
    const place = { x: 0.305 * Math.cos(w), y: 0.08, z: 0.305 * Math.sin(w) };
    return coloredMesh(spherePrim(0.024, 4, 2), ultraGlow(0xfff2b0, 1.8), place);
  });
  // A cylinder stands on its end along y, and this lays it down so that its flat side faces the
  // front. The red disc reaches x = 0.3255 and the coin 0.323, so the disc shows.
  const coin = (r: number, depth: number): BufferGeometry => cylinderPrim(r, r, depth, 8).rotateZ(RIGHT_ANGLE);
  return [
    coloredMesh(cylinderPrim(0.52, 0.5, 0.04, 16), BLACK),
    coloredMesh(openCylinderPrim(0.532, 0.532, 0.05, 16), BRIGHT),
    coloredMesh(cylinderPrim(0.31, 0.29, 0.7, 12), BLACK, { y: 0.35 }),
    coloredMesh(openCylinderPrim(0.303, 0.297, 0.12, 12), color, { y: 0.08 }),
    ...bulbs,
    coloredMesh(coin(0.095, 0.022), BRIGHT, { x: 0.312, y: 0.32, rz: -0.03 }),
    coloredMesh(coin(0.05, 0.004), RED, { x: 0.3235, y: 0.32 }),
  ];
}

/**
 * Angle around the body and height. The angles go round the back from 1.1 to -1.3 and keep the
 * front free for lapels and dice.
 */
const SEQUINS = [
  [1.1, 0.7],
  [1.6, 0.84],
  [2.2, 0.64],
  [2.8, 0.84],
  [3.3, 0.66],
  [-2.5, 0.86],
  [-1.9, 0.66],
  [-1.3, 0.8],
] as const;

function jackpotGambler(color: number, lash = false): BodyBuild {
  // The negative turn points the local x axis outward, and halving `sx` flattens the sequin
  // against the jacket.
  const sequins = SEQUINS.map(([w, y]) => {
    const place = at([0.37 * Math.cos(w), y, 0.37 * Math.sin(w)], { ry: -w, sx: 0.5 });
    return coloredMesh(new OctahedronGeometry(0.022), ultraGlow(0xfff0a0, 1.7), place);
  });
  // The dice show 3, 1 and 2 from the bottom up, each tilted differently. The chip trays mirror z
  // and `rx` together, so both shoulders lean outward.
  const p = [
    ...gamblerSuit(JACKPOT, lash),
    ...lapels(JACKPOT.belly),
    ...placeParts(dieButton(3), { x: 0.392, y: 0.55, rx: 0.3, rz: -0.18 }),
    ...placeParts(dieButton(1), { x: 0.407, y: 0.68, rx: -0.25, rz: 0.15 }),
    ...placeParts(dieButton(2), { x: 0.392, y: 0.81, rx: 0.2, rz: -0.12 }),
    ...sequins,
    ...placeParts(chipStack([RED, color, BLACK, CARD, RED]), { x: -0.05, y: 1.035, z: 0.41, rx: 0.3 }),
    ...placeParts(chipStack([BLACK, RED, color, CARD]), { x: -0.05, y: 1.035, z: -0.41, rx: -0.3 }),
    ...placeTopHat(jackpotHat(color)),
  ];
  return { p, hands: { c: GLOVE, s: BRIGHT } };
}

/**
 * The ids carry the hero's name before the dot. Both builders leave `lash` optional.
 */
export const GAMBLER_SKINS: Readonly<Record<string, BodyBuilder>> = {
  'gambler.velvet': velvetGambler,
  'gambler.jackpot': jackpotGambler,
};
