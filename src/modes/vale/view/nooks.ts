/*
 * Furnishes the side nooks of the level, one for each spur. A nook gets torches and a sign at its
 * mouth, then a centrepiece at the back, then a ring of props. The order matters: the first two
 * steps record their ground with `occupy`, and the later ones test against it. Positions and picks
 * draw from `random`, the look of the props from `shape`.
 */
import { crystalCluster } from '../../../art/models/buildings/cityprops';
import { angleDiff, facing } from '../../../core/math';
import type { LevelSpur } from '../../../game/vale/types';
import { clearanceAt } from './fields';
import { type BiomeIndex, biomeIndex } from './looks';
import { allowedHeight, besideRoad, isFree, occupy, pickFrom, place, type Site } from './place';
import { nookSign, nookTorch } from './props/camp';
import { canyonTallProp, lowProp, oasisPond, palmTree, stoneColumn } from './props/canyon';
import { basaltColumns, fireTallProp, lavaPool } from './props/fire';
import { frozenPond, iceCrystals, iceLowProp, snowFir } from './props/ice';
import { type PropRecord, propRecord, type Random } from './props/parts';
import { runeGate, voidGlowProp, voidObelisk } from './props/void';
import { glowingCrystal } from './propsets';

/** The nooks beside the road, where the good chests lie: lit at their mouth, each with something to look at. */

function ringProps(biome: BiomeIndex, rng: Random): PropRecord[] {
  // The canyon list must keep its two columns first, since dressNook takes them by index. An empty
  // list leaves the nook without a ring.
  switch (biome) {
    case 0:
      return [];
    case 1:
      return [
        propRecord(stoneColumn(rng), 0.9, 6),
        propRecord(stoneColumn(rng), 0.9, 6),
        propRecord(palmTree(rng), 1.6, 4.8),
        propRecord(palmTree(rng), 1.6, 4.8),
        propRecord(canyonTallProp(rng), 0.8, 3),
      ];
    case 2:
      return [
        propRecord(iceCrystals(rng), 0.9, 3),
        propRecord(crystalCluster(0x7fd8ff), 0.6, 1.9),
        propRecord(iceLowProp(rng), 1.6, 0.6),
        propRecord(snowFir(), 1.1, 3.7),
      ];
    case 3:
      return [
        propRecord(fireTallProp(), 0.6, 1.9),
        propRecord(basaltColumns(rng), 1.2, 3.6),
        propRecord(lowProp(rng, 0x8a7a68), 1.4, 0.6),
      ];
    case 4:
      return [voidObelisk(), voidGlowProp(rng), glowingCrystal(0xc070ff)];
  }
}

function centrepiece(biome: BiomeIndex, rng: Random): PropRecord {
  if (biome === 1) return oasisPond(rng, 2.6);
  if (biome === 2) return frozenPond(rng, 3.2);
  return biome === 3 ? lavaPool(3) : propRecord(runeGate(rng, false), 3.5, 10.5);
}

interface Lights {
  readonly torch: PropRecord;
  readonly sign: PropRecord;
}

/** Torches on both sides of the way in, as near to the road as there is room, and a sign. */
function lightMouth(site: Site, { mx, mz, r, R }: LevelSpur, dx: number, dz: number, { torch, sign }: Lights): void {
  // Goes s metres from the mouth towards the nook's centre, then sideways; a negative `aside` is
  // the other side.
  const at = (s: number, aside: number) => [mx + dx * s - dz * aside, mz + dz * s + dx * aside] as const;
  // Walks inwards in steps of 0.6 and takes the first distance where both torches stand clear of
  // the road. If none of the eight tries fits, the nook gets neither torches nor sign.
  for (let s = R + 0.4; s < R + 5; s += 0.6) {
    const spots = [at(s, r + 0.9), at(s, -r - 0.9)];
    if (spots.some(([x, z]) => clearanceAt(x, z) >= -0.7)) continue;
    for (const [x, z] of spots) {
      site.batches.add(torch, x, z, 1, 1, 6 * site.random());
      occupy(site, x, z, 0.9);
    }
    // The sign stands one step back towards the mouth and 1.3 further out than its torch, and is
    // left out if the road is too near.
    const [x, z] = at(s - 0.6, r + 2.2);
    if (clearanceAt(x, z) < -0.4) {
      site.batches.add(sign, x, z, 1, 1, facing(dx, dz));
      occupy(site, x, z, 0.6);
    }
    return;
  }
}

/**
 * Turns in radians from the point opposite the mouth, tried in this order, so the piece stays as
 * near to the back as it can.
 */
const TURNS = [0, 0.45, -0.45, 0.9, -0.9] as const;

function dressNook(site: Site, spur: LevelSpur, lights: Lights): void {
  const { random, shape, batches } = site;
  const { mx, mz, cx, cz, cr } = spur;
  const biome = biomeIndex(spur.bi);
  const length = Math.hypot(cx - mx, cz - mz);
  lightMouth(site, spur, (cx - mx) / length, (cz - mz) / length, lights);
  const toMouth = Math.atan2(mz - cz, mx - cx);

  const piece = centrepiece(biome, shape);
  for (const turn of TURNS) {
    const angle = toMouth + Math.PI + turn;
    const [c, s] = [Math.cos(angle), Math.sin(angle)];
    // The piece stands wholly outside the clearing: with cr 5 and piece.r 3.2 its middle is 8.6
    // from the centre.
    const away = cr + piece.r + 0.4;
    const [x, z] = [cx + away * c, cz + away * s];
    // Rejects a spot that is too near the road, would hide the road or is taken. If all five turns
    // fail, the nook has no centrepiece.
    if (clearanceAt(x, z) > -0.85 * piece.r || allowedHeight(x, z) < piece.h || !isFree(site, x, z, piece.r)) continue;
    batches.add(piece, x, z, 1, 1, facing(-c, -s));
    occupy(site, x, z, piece.r);
    break;
  }

  const props = ringProps(biome, shape);
  if (props.length === 0) return;
  // About one slot for every 3.2 metres of a circle 2 metres outside the clearing: cr 5 gives
  // 43.98 / 3.2, so 14 slots.
  const slots = Math.round((2 * Math.PI * (cr + 2)) / 3.2);
  for (let k = 0; k < slots; k++) {
    const angle = toMouth + ((k + 0.5) / slots) * 2 * Math.PI;
    // Keeps the mouth open for 0.75 radians to either side and leaves some 15 percent of the other
    // slots bare.
    if (Math.abs(angleDiff(angle, toMouth)) < 0.75 || random() > 0.85) continue;
    // In the canyon every second place has one of the two columns.
    const column = biome === 1 && k % 2 === 1 ? props[k % 4 === 1 ? 0 : 1] : undefined;
    const prop = column ?? pickFrom(props, random);
    const scale = 0.85 + 0.35 * random();
    // Uses the scaled radius, as `place` does, or large props would be refused for standing too
    // near the road.
    const away = cr + besideRoad(prop.r * scale);
    place(site, prop, cx + away * Math.cos(angle), cz + away * Math.sin(angle), scale, biome);
  }
}

export function sideNooks(site: Site): void {
  const lights = { torch: nookTorch(), sign: propRecord(nookSign(), 0.6, 2) };
  for (const spur of site.level.spurs) dressNook(site, spur, lights);
}
