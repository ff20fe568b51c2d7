/*
 * Assembles the theme of a siege battle: light and ground colours for day or night, the scenery,
 * and the missiles that fly during the fight. Building goes ground first, then town, then field,
 * passed on as one generator, so the caller sets the pace. The shots pick their points by depth
 * and side through axisPoint and add the middle of the battle, while their start points repeat
 * places where the scenery stands.
 */
import { explosion, pour, ring } from '../../../art/combat/blows';
import type { EffectsEngine } from '../../../art/combat/engine';
import { projectile } from '../../../art/combat/shots';
import { machicolationLayout } from '../../../art/models/buildings/gate';
import type { Random } from '../../../core/rand';
import { axisPoint, type BackdropTheme, between, countOf, jitter, pickOne, type SiegeLook } from './kit';
import { dressSiege } from './siegedress';
import { siegeField, siegeGround } from './siegefield';
import { WALL_STYLE, wallTopPoint } from './siegekit';
import { besiegedTown } from './siegetown';

/** A city under siege, seen from the attackers' field. */

const EMBERS = [0xffa040, 0xffd27a, 0xff6020] as const;

/** What flies over the field; the middle of the battle comes first. */
type Shot = (fx: EffectsEngine, random: Random, x: number, z: number) => void;

/**
 * Arrows start 35 to either side at depth 14.4, just before the wall at 15, but aim for a strip of
 * only 13, so they close in on the fight.
 */
function volley(fx: EffectsEngine, random: Random, x: number, z: number, burning: boolean): void {
  for (let n = countOf(random, 4, 8); n > 0; n--) {
    const [x0, z0] = axisPoint(14.4, jitter(random, 35));
    const [x1, z1] = axisPoint(between(random, -11, 4), jitter(random, 13));
    const color = burning && random() < 0.5 ? 0xff8a30 : 0x3a2c1c;
    const [speed, arc] = [between(random, 22, 28), between(random, 3, 5)];
    projectile(fx, [x + x0, 6.3, z + z0], [x + x1, 0.1, z + z1], color, 0.05, speed, arc, { len: 4 });
  }
}

/**
 * It leaves from depth -3 and 23 to one side, where the camps have their engines, and lands at
 * depth 18 to 38, beyond the wall. The end height of 1.2 is the raised ground of the town; move an
 * engine and this start has to follow.
 */
const trebuchetStone: Shot = (fx, random, x, z) => {
  const [x0, z0] = axisPoint(-3, random() < 0.5 ? -23 : 23);
  const [x1, z1] = axisPoint(between(random, 18, 38), jitter(random, 30));
  const land = (): void => {
    explosion(fx, x + x1, z + z1, 2.4, 0xffa040);
    fx.dust(x + x1, z + z1, 1.6, 0x8a8070, 16);
  };
  projectile(fx, [x + x0, 7.5, z + z0], [x + x1, 1.2, z + z1], 0x5a5248, 0.45, 15, 16, { land });
};

/**
 * The answer from behind the wall: it comes down 18 to 32 to the side, among the tents, and so
 * keeps off the middle.
 */
const defendersStone: Shot = (fx, random, x, z) => {
  const [x0, z0] = axisPoint(21, jitter(random, 20));
  const side = random() < 0.5 ? -1 : 1;
  const [x1, z1] = axisPoint(between(random, -16, -7), side * between(random, 18, 32));
  const land = (): void => {
    explosion(fx, x + x1, z + z1, 2);
    fx.dust(x + x1, z + z1, 1.4);
  };
  projectile(fx, [x + x0, 8, z + z0], [x + x1, 0.2, z + z1], 0x6a6258, 0.4, 14, 14, { land });
};

/** Out of every hole over the gate, one after another. */
const burningOil: Shot = (fx, random, x, z) => {
  const { xs, y, s, z: across } = machicolationLayout(WALL_STYLE);
  xs.forEach((along, i) => {
    const [x0, z0] = wallTopPoint(along, across);
    const [x1, z1] = wallTopPoint(along + jitter(random, 0.3), across - between(random, 0.6, 1.1));
    const land = (): void => {
      fx.burst(x + x1, z + z1, 0xffa030, 22);
      ring(fx, x + x1, z + z1, 0xff8020, 5, 0.9);
    };
    // The random part stays below the step of 0.12, which keeps the holes in order: the first
    // pours at 0 to 0.08, the second at 0.12 to 0.2.
    const wait = 0.12 * i + 0.08 * random();
    const radius = between(random, 0.2, 0.26);
    // Only the first hole gets the landing effect, so one burst and one ring serve the whole row.
    pour(fx, [x + x0, y - 0.1 * s, z + z0], x + x1, z + z1, wait, radius, i ? undefined : land);
  });
};

export function siegeBackdrop(night: boolean): BackdropTheme {
  const smoke = night ? 0x2a2622 : 0x4a4440;
  const light = night
    ? ({ sky: 0x0f1730, fog: [30, 120], hemi: [0x5a6aa8, 0x16141a, 0.85], sun: [0xa0b4ff, 0.8] } as const)
    : ({ sky: 0x9cc0dc, fog: [60, 160], hemi: [0xf2f6ff, 0x6a6048, 1.45], sun: [0xfff0d8, 1.9] } as const);
  return {
    ...light,
    ground: '#6a7844',
    spots: ['rgba(80,100,50,0.35)', 'rgba(110,120,60,0.3)', 'rgba(90,78,52,0.3)', 'rgba(130,130,80,0.2)'],
    arena: 'rgba(104,82,54,0.55)',
    glow: false,
    detail: true,
    siege: true,
    *build(parts, random, pen) {
      siegeGround(random, pen);
      yield* besiegedTown(parts, random);
      yield* siegeField(parts, random, night);
    },
    dress: dressSiege,
    ambient(fx, x, z, random, height = 0) {
      if (random() < 0.6) fx.sparkle(x, z, pickOne(random, EMBERS), 2, 0.5, height);
      else fx.burst(x, z, smoke, 2, 0.5, 0.35, height + 0.6);
    },
    event(fx, random, x, z, { dtac }: SiegeLook) {
      // One roll decides: below 0.45 arrows, below 0.75 an attackers' stone, and the last quarter
      // belongs to the defenders. A roll of 0.8 pours oil if that is their tactic and throws a
      // stone otherwise.
      const shot = random();
      const oil = dtac === 'oil';
      if (shot < 0.45) volley(fx, random, x, z, night || oil);
      else if (shot < 0.75) trebuchetStone(fx, random, x, z);
      else (oil ? burningOil : defendersStone)(fx, random, x, z);
    },
  };
}
