/*
 * Builds a level's campfires and its portal once, then animates them frame by frame from the state
 * of the run. The builders add their groups to the scene and hand back records, after which only
 * visibility, scale, turn and lights change. tendFires works out which fires burn, queues those
 * that have just caught fire in level.ignited, and lets lightNearestFire move the one shared
 * light. openPortal keeps its progress in level.pk.
 */
import {
  AdditiveBlending,
  type BufferGeometry,
  CanvasTexture,
  CircleGeometry,
  ConeGeometry,
  DoubleSide,
  Group,
  type Material,
  Mesh,
  MeshBasicMaterial,
  RingGeometry,
  SRGBColorSpace,
  TorusGeometry,
} from 'three';
import { canvasPen } from '../../../art/drawing/paint';
import { boxAt, drumAt } from '../../../art/models/buildings/kit/forms';
import { DETAIL_MAT } from '../../../art/models/detail';
import { coloredMesh, joinParts, RIGHT_ANGLE } from '../../../art/models/kit';
import { arenaEncounter } from '../../../game/vale/state';
import type { TitanLayout, TitanState } from '../../../game/vale/types';
import type { TitanLevel } from './level';
import { rockAt } from './props/parts';
import { sharedSolidMaterial } from './util';

/** Campfires that light up when the party reaches them, and the portal home. */

export interface CheckpointRecord {
  readonly g: Group;
  readonly flame: Mesh;
  readonly ring: Mesh;
  readonly i: number;
  lit: boolean;
  readonly x: number;
  readonly z: number;
  /** The arena in which it stands, or -1. */
  readonly arena: number;
  /** Seconds into its flicker. */
  f: number;
}

const { STONE, CLOTH } = DETAIL_MAT;

/**
 * What the caller passes is spread last and so wins over these defaults. Without depth writing,
 * overlapping flames and glows add up instead of cutting holes into each other.
 */
const light = (more: ConstructorParameters<typeof MeshBasicMaterial>[0]): MeshBasicMaterial =>
  new MeshBasicMaterial({ transparent: true, blending: AdditiveBlending, depthWrite: false, ...more });

function brazierGeometry(): BufferGeometry {
  const stones = Array.from({ length: 9 }, (_, i) => {
    const angle = (2 * Math.PI * i) / 9;
    const color = i % 2 === 0 ? 0x6a6460 : 0x7a746a;
    return rockAt(0.32, color, 1.05 * Math.cos(angle), 0.12, 1.05 * Math.sin(angle), { sy: 0.6, ry: i });
  });
  return joinParts([
    ...stones,
    drumAt(0.12, 0.14, 1.6, 6, 0x5a3a20, 0, 0.18, 0, { rz: RIGHT_ANGLE, ry: 0.5 }),
    drumAt(0.12, 0.14, 1.6, 6, 0x4a2e18, 0, 0.26, 0, { rz: RIGHT_ANGLE, ry: -0.7 }),
    drumAt(0.11, 0.13, 1.4, 6, 0x5a3a20, 0, 0.34, 0, { rz: RIGHT_ANGLE, ry: 1.6 }),
    drumAt(0.05, 0.05, 3.2, 5, 0x4a3a2a, 1.6, 1.6, -0.6),
    boxAt(0.9, 0.6, 0.05, 0xb8202a, 2.05, 2.85, -0.6, { m: CLOTH }),
  ]);
}

/** Both cones stand on the ground; what they let through is in their colours, since light only adds. */
function flameGeometry(): BufferGeometry {
  // A cone is centred on its origin, so raising it by half its height, 0.8 of 1.6, puts its foot
  // at zero. The flicker in tendFires then stretches the flame upwards from its foot.
  const outer = new ConeGeometry(0.55, 1.6, 7, 1, true).translate(0, 0.8, 0);
  const inner = new ConeGeometry(0.3, 1, 6, 1, true).translate(0, 0.5, 0);
  return joinParts([coloredMesh(outer, 0xed711e), coloredMesh(inner, 0xf4d67a)]);
}

/** The party stands in a row where its fire is lit, and rises there again: the fire burns beside the row. */
const FIRE_ASIDE = 5.2;

export function buildCheckpoints({ cps }: TitanLayout, group: Group, shadows: boolean): CheckpointRecord[] {
  const brazier = brazierGeometry();
  const flameShape = flameGeometry();
  const ringShape = new RingGeometry(1.6, 2.4, 32).rotateX(-RIGHT_ANGLE);
  // All the fires share this material and the shapes above, so a change to one fire's colour would
  // show on every fire. The cones have no base, hence both sides are drawn.
  const fire = light({ vertexColors: true, side: DoubleSide });
  const glow = light({ color: 0xffb040, opacity: 0.32 });
  return cps.map(({ x: middle, z, arena }, i) => {
    const x = middle + FIRE_ASIDE;
    const stones = new Mesh(brazier, sharedSolidMaterial());
    stones.castShadow = shadows;
    stones.receiveShadow = true;
    const flame = new Mesh(flameShape, fire);
    flame.position.y = 0.3;
    const ring = new Mesh(ringShape, glow);
    ring.position.y = 0.05;
    ring.renderOrder = 1;
    flame.visible = ring.visible = false;
    const g = new Group().add(stones, flame, ring);
    g.position.set(x, 0, z);
    g.visible = arena < 0;
    group.add(g);
    return { g, flame, ring, i, lit: false, x, z, arena, f: 6 * Math.random() };
  });
}

function swirlTexture(): CanvasTexture {
  const pen = canvasPen(256);
  const fade = pen.createRadialGradient(128, 128, 4, 128, 128, 128);
  fade.addColorStop(0, 'rgba(255,240,255,1)');
  fade.addColorStop(0.35, 'rgba(190,120,255,0.85)');
  fade.addColorStop(0.8, 'rgba(80,30,160,0.6)');
  fade.addColorStop(1, 'rgba(40,10,80,0)');
  pen.fillStyle = fade;
  pen.fillRect(0, 0, 256, 256);
  pen.strokeStyle = 'rgba(255,255,255,0.35)';
  pen.lineWidth = 5;
  for (let arm = 0; arm < 5; arm++) {
    pen.beginPath();
    for (let step = 0; step < 120; step++) {
      // t goes from 0 to 11.9, so an arm ends 9.5 × 11.9 = 113 pixels from the middle, within the
      // 128 that the picture has on each side.
      const t = step / 10;
      const angle = t + (2 * Math.PI * arm) / 5;
      pen.lineTo(128 + 9.5 * t * Math.cos(angle), 128 + 9.5 * t * Math.sin(angle));
    }
    pen.stroke();
  }
  const texture = new CanvasTexture(pen.canvas);
  texture.colorSpace = SRGBColorSpace;
  return texture;
}

const PORTAL_HEIGHT = 4.8;

interface Portal {
  readonly portal: Group;
  readonly swirl: Mesh;
}

export function buildPortal(level: TitanLayout, group: Group, shadows: boolean): Portal {
  const upright = (shape: BufferGeometry, material: Material): Mesh => {
    const mesh = new Mesh(shape, material);
    mesh.position.y = PORTAL_HEIGHT;
    return mesh;
  };
  const frame = new Mesh(
    joinParts([
      coloredMesh(new TorusGeometry(4.2, 0.55, 8, 40), 0x3a2e4a, { y: PORTAL_HEIGHT, m: STONE }),
      boxAt(2.2, 1, 2.2, 0x2a2238, 3.6, 0.5, 0, { m: STONE }),
      boxAt(2.2, 1, 2.2, 0x2a2238, -3.6, 0.5, 0, { m: STONE }),
      boxAt(9.5, 0.4, 3, 0x241c30, 0, 0.2, 0, { m: STONE }),
    ]),
    sharedSolidMaterial(),
  );
  frame.castShadow = shadows;
  const rim = upright(new TorusGeometry(3.75, 0.16, 6, 48), light({ color: 0xd8a0ff, opacity: 0.9 }));
  const swirl = upright(new CircleGeometry(3.7, 40), light({ map: swirlTexture(), side: DoubleSide }));
  const portal = new Group().add(frame, rim, swirl);
  // Set back by 0.3 of the last arena's radius but at most 10: a radius of 20 gives 6, one of 40
  // gives 10. A level without arenas gives 0.
  const back = Math.min(10, 0.3 * (level.arenas.at(-1)?.r ?? 0));
  portal.position.set(level.portal.x, 0, level.portal.z - back);
  // A scale of zero would leave a matrix that cannot be inverted, so the smallest is 0.01, here
  // and in openPortal.
  portal.scale.setScalar(0.01);
  portal.visible = false;
  group.add(portal);
  return { portal, swirl };
}

const FIRELIGHT_REACH = 40;

function lightNearestFire(
  { cps, cpLight }: Pick<TitanLevel, 'cps' | 'cpLight'>,
  time: number,
  heroX: number,
  heroZ: number,
): void {
  let nearest: CheckpointRecord | undefined;
  let best = FIRELIGHT_REACH;
  for (const fire of cps) {
    // An unlit fire is given the best distance so far and so fails the next test. Lit fires at 25
    // and 12 bring best from 40 to 25 to 12; one at exactly 40 is out of reach.
    const distance = fire.lit ? Math.hypot(fire.x - heroX, fire.z - heroZ) : best;
    if (distance >= best) continue;
    best = distance;
    nearest = fire;
  }
  cpLight.intensity = nearest ? 18 * (1 + 0.08 * Math.sin(13 * time) + 0.06 * Math.sin(7.3 * time)) : 0;
  if (nearest) cpLight.position.set(nearest.x, 1.6, nearest.z);
}

export function tendFires(
  level: Pick<TitanLevel, 'cps' | 'cpLight' | 'ignited'>,
  run: TitanState,
  dt: number,
  time: number,
  heroX: number,
  heroZ: number,
): void {
  for (const fire of level.cps) {
    const { g, flame, ring, arena } = fire;
    g.visible = arena < 0 || run.encs[arenaEncounter(run, arena)]?.st === 3;
    const lit = g.visible && run.cp >= fire.i;
    // This must come before fire.lit is overwritten, or the change from dark to burning is lost
    // and the fire never gets queued.
    if (lit && !fire.lit) level.ignited.push(fire);
    fire.lit = flame.visible = ring.visible = lit;
    if (!lit) continue;
    const f = (fire.f += dt);
    flame.scale.set(
      1 + 0.06 * Math.sin(7 * f),
      1 + 0.08 * Math.sin(11 * f) + 0.05 * Math.sin(23 * f + 1),
      1 + 0.06 * Math.cos(9 * f),
    );
    flame.rotation.y = 0.8 * f;
  }
  lightNearestFire(level, time, heroX, heroZ);
}

export function openPortal(level: TitanLevel, run: TitanState, dt: number, time: number): void {
  const { portal, swirl, portLight } = level;
  portal.visible = run.endT > 0 || run.done === 1;
  // Opening takes about 1.4 seconds at 0.7 a second. Hiding the portal sets progress back to 0, so
  // it opens from the start the next time.
  level.pk = portal.visible ? Math.min(1, level.pk + 0.7 * dt) : 0;
  // Fast at first and slow at the end: halfway through, pk 0.5 already gives 0.75.
  const open = 1 - (1 - level.pk) ** 2;
  // Set before the early return, so that a hidden portal, with open at 0, also puts its light out.
  portLight.intensity = 60 * open * (1 + 0.1 * Math.sin(4 * time));
  if (!portal.visible) return;
  portal.scale.setScalar(Math.max(0.01, open));
  swirl.rotation.z = -1.6 * time;
  swirl.scale.setScalar(1 + 0.04 * Math.sin(3 * time));
}
