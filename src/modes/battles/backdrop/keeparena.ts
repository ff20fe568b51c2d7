/*
 * Turns a keep's colours into a theme record whose build step is a generator that stops between
 * groups of shapes. The helpers share one KeepBuild: they paint flat marks through its pens and
 * push meshes into its lists, and they return nothing. Places are given as a depth u and a
 * sideways v that axisPoint turns into ground points, and wallAt bends the wall along them. The
 * court and the later loops draw from one random source, so changing the order of steps or draws
 * changes the scenery a seed gives.
 */
import { parseRgb, rgbaText } from '../../../art/drawing/paint';
import { ballAt, boxAt, coneAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { prismPart } from '../../../art/models/buildings/kit/solids';
import { coloredMesh, hexLighten, hexScale, type Parts, placeParts, type Spot } from '../../../art/models/kit';
import { WAR_YAW } from '../../../city/battles/warground';
import { runeRing } from './keepcourt';
import { BRONZE, KEEP_COLORS, type KeepBuild, type KeepColors, paving, skyThings, TIMBER } from './keepkit';
import { crystalCrown } from './keepwalls';
import { GRASS, GREENS, keepBuild } from './keepzones';
import { anyTurn, axisPoint, type BackdropTheme, between, gemGeo, jitter, paintBlot, pickOne, ringSpot } from './kit';

/** The arena of a Sky Keep, for fights that name no zone: a paved court before the keep's own wall. */

const wallAt = (v: number): Spot => axisPoint(31 - 9 * (v / 46) ** 2, v);
/** Turns +x toward the camera. */
const TO_CAMERA = WAR_YAW - Math.PI / 2;
/**
 * Gives a hex colour an alpha share as CSS text, the form the pens take.
 */
const alpha = (color: number, share: number): string => rgbaText(parseRgb(color), share);

/** The turn that lays the z axis along the wall. */
const alongWall = (v: number): number => {
  // Takes the chord between two wall points one unit of v apart as the wall's direction at v. The
  // order of the two points matters: swapping them would turn the result by half a circle and put
  // the banners on the wall's other face.
  const [[x0, z0], [x1, z1]] = [wallAt(v + 0.5), wallAt(v - 0.5)];
  return Math.atan2(x1 - x0, z1 - z0);
};

/**
 * Paints from the bottom up: a dark disc that shows through the joints, then the stones, then moss
 * and dirt, then the rune ring. A later layer covers an earlier one, so the order has to stay.
 */
function court(keep: KeepBuild): void {
  const { pen, light, random, stone, colors } = keep;
  paintBlot(pen, 0, 0, 33, alpha(hexScale(stone, 0.55), 0.95));
  // Draws a new limit for each stone, between 31 and 35, so the rim comes out ragged. A stone
  // centred within 31 is kept, and one beyond 35 is left out.
  const mask = (x: number, z: number): boolean => Math.hypot(x, z) <= 31 + 4 * random();
  paving(keep, { x: [-36, 36], z: [-36, 36], size: [2.4, 1.6], mask, shade: [0.78, 1.08] });
  for (let i = 0; i < 160; i++) {
    const color = pickOne(random, ['rgba(80,110,60,0.35)', 'rgba(60,56,48,0.25)']);
    paintBlot(pen, ...ringSpot(random, 2, 32), between(random, 0.3, 0.9), color);
  }
  runeRing(pen, 12.5, 13.6, 0.12, alpha(hexScale(colors.crystal, 0.6), 0.8), 0.05);
  // The light pen may be null; the ring is then painted on the ground alone.
  if (light) runeRing(light, 12.5, 13.6, 0.12, alpha(colors.crystal, 0.55), 0.05);
}

function wall({ solid, stone, dark, colors }: KeepBuild): void {
  const shades = [stone, hexScale(stone, 0.92), hexLighten(stone, 0.05)];
  // Blocks 1.85 long stand on a step of 1.7, and this overlap keeps the joints closed where the
  // wall curves. The counter i picks one of three shades in turn and puts a merlon on the odd
  // blocks.
  for (let v = -46, i = 0; v < 46; v += 1.7, i++) {
    // Leaves the gateway open. The block centres at -2.65, -0.95, 0.75 and 2.45 fall inside 3.2
    // and are skipped, while -4.35 and 4.15 stay.
    if (Math.abs(v + 0.85) < 3.2) continue;
    const [x, z] = wallAt(v + 0.85);
    const ry = alongWall(v + 0.85);
    solid.push(boxAt(1.8, 6.5, 1.85, shades[i % 3] as number, x, 3.25, z, { ry }));
    if (i % 2) solid.push(boxAt(0.9, 0.9, 0.9, stone, x, 6.95, z, { ry }));
  }
  // Distance from the gate, height and radius; side mirrors each row, which makes six towers. The
  // pair at 4.6 covers the raw ends of the wall beside the gateway.
  for (const [v, h, r] of [[4.6, 9.5, 2.3], [24, 8.5, 2], [44, 8.5, 2]] as const) // biome-ignore format: towers
    for (const side of [-1, 1]) tower(solid, wallAt(side * v), h, r, { stone, dark, colors });
  for (let v = -40; v <= 40; v += 8) {
    // On a step of 8 this drops just the banner at 0, where the gate is.
    if (Math.abs(v) < 6) continue;
    const [x, z] = wallAt(v);
    const cloth = [boxAt(0.08, 2.6, 1.3, colors.ban, 0, 0, 0), boxAt(0.1, 0.2, 1.34, colors.trim, 0, -1.2, 0)];
    // The inner placing moves the cloth out to 0.96, just clear of the wall's half thickness of
    // 0.9; the outer one then turns and carries it to its place. In a single step the offset would
    // not follow the wall's turn.
    solid.push(...placeParts(placeParts(cloth, { x: 0.96, y: 4.6 }), { x, z, ry: alongWall(v) }));
  }
}

function tower(
  solid: Parts,
  [x, z]: Spot,
  h: number,
  r: number,
  { stone, dark, colors }: Pick<KeepBuild, 'stone' | 'dark' | 'colors'>,
): void {
  // The roof grows with the radius, and pole and pennant hang on its apex. With h 8.5 and r 2 the
  // cone is 4.4 high, starts at 9.6 and ends at 14.
  const high = 2.2 * r;
  const apex = h + 1.1 + high;
  solid.push(
    drumAt(r, 1.1 * r, h, 10, stone, x, h / 2, z),
    drumAt(1.14 * r, 1.14 * r, 0.5, 10, dark, x, h + 0.25, z),
    coneAt(1.25 * r, high, 10, colors.ban, x, h + 1.1 + high / 2, z),
    drumAt(0.8 * r, 0.8 * r, 0.8, 10, dark, x, h + 0.8, z),
    drumAt(0.05, 0.05, 1.6, 5, TIMBER, x, apex + 0.6, z),
    prismPart([[0, 0], [1, -0.25], [0, -0.5]], 0.04, colors.trim, { x, y: apex + 1.4, z, ry: WAR_YAW }), // biome-ignore format: a pennant
  );
  for (let k = 0; k < 8; k++) {
    // Eight merlons, an eighth of a circle apart; the negative turn points the +x side of each one
    // outward.
    const angle = (k * Math.PI) / 4;
    solid.push(
      boxAt(0.5, 0.7, 0.7, stone, x + 1.06 * r * Math.cos(angle), h + 0.85, z + 1.06 * r * Math.sin(angle), {
        ry: -angle,
      }),
    );
  }
}

function gate({ solid, stone, colors }: KeepBuild): void {
  const [x, z] = wallAt(0);
  const leaf = (side: 1 | -1, high: number, lean: number): Parts => {
    // Door and iron band are shifted by half the door's width, so the hinge edge lies at z 0 and
    // the later turn swings the leaf about its hinge instead of its middle.
    const door = [
      boxAt(0.3, high, 2.6, TIMBER, 0, high / 2, -1.3 * side),
      boxAt(0.36, 0.3, 2.5, 0x3a3c44, 0, 0.7 * high, -1.3 * side),
    ];
    // The signs of side make both leaves swing to -x, away from the camera. The call with height
    // 4.4 and lean 0.12 gives a shorter, tilted leaf.
    return placeParts(door, { x: 1.3, z: 3.3 * side, ry: 1.25 * side, rx: lean });
  };
  const parts = [
    boxAt(2.4, 2.2, 7.4, hexScale(stone, 0.96), 0, 7.9, 0),
    ...leaf(1, 6.2, 0),
    ...leaf(-1, 4.4, 0.12),
    boxAt(0.1, 2.2, 3.2, colors.ban, 1.3, 7.2, 0),
    coloredMesh(gemGeo(0.6), colors.trim, { x: 1.36, y: 7.3, sx: 0.12 }),
  ];
  solid.push(...placeParts(parts, { x, z, ry: TO_CAMERA }));
}

/**
 * Stands at depth 50, behind the wall's deepest point of 31. Parts are laid out about the origin
 * and turned together, with the corner turrets centred on the corners of the 14 by 18 block.
 */
function keepBehind(keep: KeepBuild): void {
  const { solid, stone, dark, colors } = keep;
  const [x, z] = axisPoint(50, 0);
  const parts = [
    boxAt(14, 15, 18, stone, 0, 7.5, 0),
    boxAt(15, 0.9, 19, dark, 0, 15.4, 0),
    drumAt(3.6, 4.2, 10, 10, stone, 0, 20, 0),
    coneAt(4.4, 5, 10, colors.ban, 0, 27.5, 0),
  ];
  for (const dx of [-7, 7])
    for (const dz of [-9, 9])
      parts.push(
        drumAt(2, 2.2, 21, 10, hexScale(stone, 0.94), dx, 10.5, dz),
        coneAt(2.5, 6, 10, colors.ban, dx, 24, dz),
      );
  solid.push(...placeParts(parts, { x, z, ry: TO_CAMERA }));
  // The crown gets ground coordinates because it is not among the turned parts. It sits on the
  // turning axis, so the keep's turn cannot shift it; 34 is above the roof's tip at 30.
  crystalCrown(keep, [x, 34, z], 3.4, 2);
}

/**
 * Built facing +x and then turned to the camera. The heights stack: the plinth ends at 0.9, where
 * the body begins, so a change to one part has to be carried upward. The quarter turn about z sets
 * the shield on edge.
 */
function sentinel({ solid }: KeepBuild, u: number, v: number): void {
  const [x, z] = axisPoint(u, v);
  const parts = [
    boxAt(2, 0.6, 2, 0x4a463e, 0, 0.3, 0),
    boxAt(1.6, 0.3, 1.6, 0x9a9484, 0, 0.75, 0),
    drumAt(0.5, 0.72, 2.4, 8, BRONZE, 0, 2.1, 0),
    ballAt(0.42, BRONZE, 0, 3.7, 0),
    coneAt(0.46, 0.5, 8, 0x6e4820, 0, 4.1, 0),
    drumAt(0.06, 0.06, 4.2, 6, 0x6e4820, 0.3, 3, 0.85),
    coneAt(0.14, 0.5, 5, 0xe8e0d0, 0.3, 5.3, 0.85),
    drumAt(0.7, 0.7, 0.14, 10, 0x8a5a28, 0.66, 2.3, -0.5, { rz: Math.PI / 2 }),
  ];
  solid.push(...placeParts(parts, { x, z, ry: TO_CAMERA }));
}

function* build(keep: KeepBuild): Generator<void> {
  const { solid, glow, vents, random, stone, dark } = keep;
  court(keep);
  yield;
  wall(keep);
  yield;
  gate(keep);
  yield;
  keepBehind(keep);
  for (const side of [-1, 1]) {
    yield;
    for (const u of [8, 19]) sentinel(keep, u, 23 * side);
    for (const u of [3, 14, 26]) {
      // Leg, bowl and flame overlap slightly in height: the leg ends at 1.4, the bowl runs from
      // 1.35 to 1.85 and the flame starts at 1.8.
      const [x, z] = axisPoint(u, 15.5 * side);
      solid.push(drumAt(0.12, 0.36, 1.4, 7, 0x3a3c44, x, 0.7, z), drumAt(0.65, 0.3, 0.5, 9, 0x4a4c54, x, 1.6, z));
      glow.push(coneAt(0.42, 1.1, 7, 0xffa040, x, 2.35, z));
      vents.push([x, z]);
    }
  }
  for (let i = 0; i < 10; i++) {
    const [x, z] = ringSpot(random, 20, 34, true);
    const edge = between(random, 0.5, 1.1);
    const lie = { ry: anyTurn(random), rz: jitter(random, 0.2) };
    // A centre at 0.45 of the edge sinks the block a little, so a tilted one shows less of a gap
    // beneath it.
    solid.push(boxAt(1.6, edge, edge, pickOne(random, [stone, dark]), x, 0.45 * edge, z, lie));
  }
  yield;
  // Fixes the two radii and returns a function that draws a new spot per call, since skyThings
  // asks once for each isle or cloud.
  const sky = (near: number, far: number) => () => ringSpot(random, near, far, true);
  skyThings(keep, [9, sky(46, 66), [6, 20]], [12, sky(40, 68)]);
}

export function keepArenaTheme(keep: 0 | 1): BackdropTheme {
  const colors = KEEP_COLORS[keep] as KeepColors;
  return {
    sky: keep ? 0xb8bce4 : 0xa8d2f2,
    fog: [60, 160],
    hemi: [0xf4f8ff, keep ? 0x6a6480 : 0x7a7058, 1.5],
    sun: [0xfff4e0, 2],
    ground: GRASS[keep],
    spots: GREENS,
    arena: alpha(colors.stone, 0.35),
    glow: true,
    // The inner build is the generator above, not this property. Calling it does no work yet; the
    // scene grows as the caller steps through it.
    build: (parts, random, pen, glow) => build(keepBuild(parts, random, pen, glow, colors, 1)),
    ambient(fx, x, z, random) {
      if (random() < 0.5) fx.burst(x + jitter(random, 0.15), z + jitter(random, 0.15), 0x8a8680, 2, 0.6, 0.3, 2.4);
      else fx.sparkle(x, z, random() < 0.5 ? 0xffb050 : 0xffd27a, 2, 0.4);
    },
  };
}
