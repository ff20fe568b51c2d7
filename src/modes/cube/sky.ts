/*
 * Builds the fixed parts of the sky: flat rings and clusters of puffs for the tiers, a field of
 * stars and a dome that lets the horizon shine through. buildSky makes them in turn, adds them to
 * the scene and returns the handles through which they can be changed later. Clouds and stars draw
 * from one seeded generator, so the order of those two steps and the number of draws in them shape
 * the result.
 */
import {
  BackSide,
  BufferGeometry,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  type InstancedMesh,
  LatheGeometry,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
  Points,
  PointsMaterial,
  RingGeometry,
  Vector2,
} from 'three';
import { coloredMesh, joinParts, RIGHT_ANGLE } from '../../art/models/kit';
import { CUBE_TIER_FLOORS } from '../../game/cube/record';
import { CUBE_SIZE, cubeRng } from './kit';
import type { Ground } from './types';
import { commit, instances, putBox } from './viewkit';

/** The sky around the island: a ring and drifting clouds at the height of each sky tier, and the stars. */

const RING_COLORS = [0xe8e2d0, 0xffffff, 0xb8f0e8, 0xffe8a8] as const;
const ISLE_EARTH = 0x8a7a62;
/** Puffs in a cluster and their colour, by sky tier from the first above the ground. */
const CLOUDS = [
  { puffs: 4, color: 0xd8d0bc },
  { puffs: 6, color: 0xf4f6fa },
  { puffs: 4, color: 0x7e9a58 },
  { puffs: 3, color: 0xffe8a8 },
] as const;
const CLUSTERS = { low: 8, full: 16 } as const;
const STARS = { low: 250, full: 600 } as const;

const tierHeight = (tier: number): number => (CUBE_TIER_FLOORS[tier] ?? 0) * CUBE_SIZE;

function ringMesh(): Mesh<BufferGeometry, MeshBasicMaterial> {
  // A RingGeometry stands upright in the xy plane, so it is turned by a right angle to lie flat.
  // Ring k belongs to tier k + 1, as tier 0 is the ground.
  const rings = RING_COLORS.map((color, k) =>
    coloredMesh(new RingGeometry(73, 73.7, 128), color, { y: tierHeight(k + 1), rx: -RIGHT_ANGLE }),
  );
  const look = {
    vertexColors: true,
    transparent: true,
    opacity: 0.16,
    depthWrite: false,
    side: DoubleSide,
    fog: false,
  };
  const mesh = new Mesh(joinParts(rings), new MeshBasicMaterial(look));
  mesh.renderOrder = 1;
  return mesh;
}

/** Draws one after the other, so that every device has the same sky. */
function drift(draw: () => number, unit: BufferGeometry, clusters: number): InstancedMesh {
  const look = { transparent: true, opacity: 0.72, depthWrite: false };
  // Must match the loops below, which fill one slot per puff: 17 puffs over the four tiers make
  // 272 slots with 16 clusters and 136 with 8.
  const count = clusters * CLOUDS.reduce((sum, { puffs }) => sum + puffs, 0);
  const mesh = instances(unit, new MeshLambertMaterial(look), count);
  let slot = 0;
  for (const [k, { puffs, color }] of CLOUDS.entries()) {
    const tier = k + 1;
    for (let j = 0; j < clusters; j++) {
      // Equal slices with a little scatter. With 16 clusters a slice is about 0.39, more than the
      // scatter of 0.3, so clusters keep their order around the circle.
      const angle = (j / clusters) * 2 * Math.PI + 0.3 * draw();
      const far = 124 + 40 * draw();
      for (let p = 0; p < puffs; p++) {
        const width = (tier === 2 ? 2 + 2.5 * draw() : 1 + 1.5 * draw()) * 2.2;
        const height = (tier === 2 ? 0.8 + 0.6 * draw() : 0.7 + 0.8 * draw()) * 1.6;
        // The first puff of a floating isle is the earth below it.
        const earth = tier === 3 && p === 0;
        const x = Math.cos(angle) * far + 9 * (draw() - 0.5);
        // The puffs stand about twice as far out as the ring at 73, so twice the height makes them
        // line up with it when seen from the middle of the ground.
        const y = 2 * tierHeight(tier) + 3 * (draw() - 0.5) - (earth ? 1.6 : 0);
        const z = Math.sin(angle) * far + 9 * (draw() - 0.5);
        const turn = 3 * draw();
        // Tier 4 takes one draw fewer per puff here. Adding or dropping a draw shifts what
        // follows, down to the stars.
        const [sy, sz] = tier === 4 ? [width / 2, width / 2] : [height, width * (0.7 + 0.5 * draw())];
        putBox(mesh, slot++, x, y, z, width, sy, sz, earth ? ISLE_EARTH : color, turn);
      }
    }
  }
  commit(mesh, slot);
  return mesh;
}

function starField(draw: () => number, count: number): Points<BufferGeometry, PointsMaterial> {
  const at: number[] = [];
  for (let k = 0; k < count; k++) {
    const azimuth = 2 * Math.PI * draw();
    // Between 0.08 and 1.38, which stops short of straight up, at about 1.57, where stars would
    // crowd together.
    const up = 0.08 + 1.3 * draw();
    const flat = Math.cos(up) * 900;
    at.push(Math.cos(azimuth) * flat, Math.sin(up) * 900 - 80, Math.sin(azimuth) * flat);
  }
  const geometry = new BufferGeometry().setAttribute('position', new Float32BufferAttribute(at, 3));
  const look = { color: 0xfff6e0, size: 1.6, sizeAttenuation: false, transparent: true, opacity: 0 };
  const stars = new Points(geometry, new PointsMaterial({ ...look, depthWrite: false, fog: false }));
  // Starts hidden and with opacity 0, so showing the stars takes both a visible flag and an
  // opacity.
  stars.visible = false;
  return stars;
}

/** From dusk to dawn a glow stays at the horizon: how much of the colour above covers it, by how high one looks. */
const GLOAMING = [
  { up: -1.3, share: 0.8 },
  { up: -0.6, share: 0.65 },
  { up: -0.3, share: 0.3 },
  { up: -0.1, share: 0 },
  { up: 0.02, share: 0 },
  { up: 0.1, share: 0.6 },
  { up: 0.2, share: 0.9 },
  { up: 0.35, share: 1 },
  { up: RIGHT_ANGLE, share: 1 },
] as const;
const DOME = 880;

function gloamingDome(): Mesh<BufferGeometry, MeshBasicMaterial> {
  const arc = GLOAMING.map(({ up }) => new Vector2(DOME * Math.cos(up), DOME * Math.sin(up)));
  const dome = new LatheGeometry(arc, 24);
  // A lathe of 24 segments has 25 columns, since the seam is doubled. It stores its points column
  // by column, so repeating the list of shares 25 times gives every vertex its own.
  const around = dome.getAttribute('position').count / arc.length;
  // White leaves the tint to the material, and the fourth number is the opacity: 0 around the
  // horizon, 1 from 0.35 upwards, with smooth blending between the rows.
  const colors = Array.from({ length: around }, () => GLOAMING.flatMap(({ share }) => [1, 1, 1, share])).flat();
  dome.setAttribute('color', new Float32BufferAttribute(colors, 4));
  const look = { vertexColors: true, transparent: true, depthWrite: false, side: BackSide, fog: false };
  const mesh = new Mesh(dome, new MeshBasicMaterial(look));
  // Behind stars and clouds.
  mesh.renderOrder = -1;
  return mesh;
}

/** Rings of light, clouds and isles, and the stars. */
export function buildSky({ scene, look: { box }, low }: Ground) {
  // A fixed seed, so the same level of detail gives the same sky at every start.
  const draw = cubeRng(1_554_098_974);
  const rings = ringMesh();
  const clouds = new Group().add(drift(draw, box, low ? CLUSTERS.low : CLUSTERS.full));
  const stars = starField(draw, low ? STARS.low : STARS.full);
  const gloaming = gloamingDome();
  scene.add(gloaming, rings, clouds, stars);
  return { clouds, gloaming: gloaming.material, rings: rings.material, stars };
}

/**
 * Taken from buildSky itself, so a change to what it returns reaches the users of this type.
 */
export type SkyParts = ReturnType<typeof buildSky>;
