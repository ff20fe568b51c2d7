/*
 * Creates the fixed furnishings of the plaza once and reserves instanced meshes and point clouds
 * for moving things. Everything drawn is added to the scene here, and the same objects are
 * returned, so later changes to them show without adding anything again. Several lights start
 * hidden or at zero opacity and wait for other code to raise them. The light materials are made
 * before the meshes that use them and are handed out too, so one opacity governs a whole group of
 * instances.
 */
import {
  AdditiveBlending,
  BufferGeometry,
  Float32BufferAttribute,
  Group,
  type InstancedMesh,
  type Material,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  Points,
  PointsMaterial,
  RingGeometry,
  Sprite,
  SpriteMaterial,
} from 'three';
import { RIGHT_ANGLE } from '../../art/models/kit';
import { GATE_TEAL } from '../../city/gates/cubegate';
import { favourMaterials, moonTexture, riftTexture } from './emblems';
import { lampSpots } from './growth';
import { cubeRng } from './kit';
import { glowTex } from './paintings';
import { anvilGeometry, starCrownGeometry, throneGemGeometry, throneGeometry } from './props/plaza';
import type { KupStage, PlazaParts, SolidGlow } from './types';
import { instances } from './viewkit';

/** What is built once around the towers: throne and anvil, the lights of the night, and room for what others fill. */

const THRONE_Z = -17;
/**
 * Shared by the model and its fixed halo, so that both stay together when it is moved.
 */
export const ANVIL = { x: -6.5, z: -5.5 } as const;
const FLIES = 60;
/**
 * Multiplied by the stage's `cap` to size the cloud of eyes.
 */
const CREATURE_KINDS = 4;

/**
 * Tilts the vertices themselves and returns the same geometry, so instance matrices need no tilt
 * of their own.
 */
const flat = (geometry: BufferGeometry): BufferGeometry => geometry.rotateX(-RIGHT_ANGLE);

/** Light that lies on the ground or hangs in the air. */
const LIGHT = { transparent: true, depthWrite: false, fog: false } as const;

// Things

function pair([solid, glow]: SolidGlow, { mat, glowVC, cast }: KupStage): Group {
  // Only the solid part may cast a shadow; the glowing part is a mesh of its own with another
  // material.
  const body = new Mesh(solid, mat);
  body.castShadow = cast;
  return new Group().add(body, new Mesh(glow, glowVC));
}

function makeAnvil(stage: KupStage): Group {
  const group = pair(anvilGeometry(), stage);
  group.position.set(ANVIL.x, stage.heightAt(ANVIL.x, ANVIL.z), ANVIL.z);
  // The arctangent is the direction from the centre to the anvil; the added right angle turns the
  // model's +x side back towards the centre.
  group.rotation.y = Math.atan2(ANVIL.x, ANVIL.z) + RIGHT_ANGLE;
  group.scale.setScalar(1.5);
  return group;
}

function makeThrone({ mat, cast, heightAt }: KupStage): Pick<PlazaParts, 'throneG' | 'throneGem'> {
  // The gem gets a material of its own, which is returned so that its colour can change without
  // touching the throne.
  const throneGem = new MeshBasicMaterial({ color: GATE_TEAL });
  const body = new Mesh(throneGeometry(), mat);
  body.castShadow = body.receiveShadow = cast;
  const throneG = new Group().add(body, new Mesh(throneGemGeometry(), throneGem));
  throneG.position.set(0, heightAt(0, THRONE_Z), THRONE_Z);
  return { throneG, throneGem };
}

function makeMoon(): Sprite {
  // Both the opacity and `visible` have to be raised before the moon shows. Without fog it is not
  // swallowed at its distance of more than 800.
  const moon = new Sprite(new SpriteMaterial({ ...LIGHT, map: moonTexture(), opacity: 0 }));
  moon.position.set(240, 150, 800);
  moon.scale.setScalar(170);
  moon.visible = false;
  return moon;
}

function points(at: readonly number[], look: ConstructorParameters<typeof PointsMaterial>[0]): PlazaParts['eyes'] {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new Float32BufferAttribute(at, 3));
  // Three zeros for each point: all start black until colours are written into this attribute.
  geometry.setAttribute('color', new Float32BufferAttribute(new Float32Array(at.length), 3));
  const cloud = new Points(geometry, new PointsMaterial({ ...LIGHT, ...look, vertexColors: true }));
  // Three.js keeps the bounds it once computed, so points moved later could vanish at the edge of
  // the view if culling stayed on.
  cloud.frustumCulled = false;
  cloud.visible = false;
  return cloud;
}

function makeFlies({ heightAt }: KupStage): Pick<PlazaParts, 'flies' | 'flyBase'> {
  // A fixed seed with a fixed order of draws puts the flies in the same places each time; one more
  // draw in between would move them all.
  const draw = cubeRng(61_937);
  const flyBase = Array.from({ length: FLIES }, () => {
    const angle = 2 * Math.PI * draw();
    const far = 7 + 40 * draw();
    const [x, z] = [Math.cos(angle) * far, Math.sin(angle) * far];
    return [x, heightAt(x, z) + 0.6 + 2.2 * draw(), z, 6.28 * draw()] as const;
  });
  // The fourth number, up to 6.28, is no coordinate. It stays in `flyBase` and must be cut off
  // here, or the positions would slip out of step.
  const at = flyBase.flatMap((fly) => fly.slice(0, 3));
  return { flyBase, flies: points(at, { size: 0.4, blending: AdditiveBlending }) };
}

function makeEyes({ cap }: KupStage): PlazaParts['eyes'] {
  // Three coordinates for each eye point: a cap of 10 makes 120 numbers, or 40 points.
  const at = Array.from({ length: 3 * CREATURE_KINDS * cap }, () => 0);
  const eyes = points(at, { size: 4, sizeAttenuation: false, opacity: 0 });
  // Nothing is drawn until whoever fills the positions widens this range.
  eyes.geometry.setDrawRange(0, 0);
  eyes.renderOrder = 3;
  return eyes;
}

// Room for what others fill

type Filled = { [K in keyof PlazaParts as PlazaParts[K] extends InstancedMesh ? K : never]: InstancedMesh };
type Lights = Pick<PlazaParts, 'pillarMat' | 'haloMat' | 'riftMat'>;

/**
 * Sets the place in the drawing order: three.js draws lower numbers first, so rings and halos at 2
 * come before the columns at 3.
 */
function late(mesh: InstancedMesh, order: number, shown = true): InstancedMesh {
  mesh.renderOrder = order;
  mesh.visible = shown;
  return mesh;
}

function makeRoom({ unit, boxMat, glowMat, cast }: KupStage, { pillarMat, haloMat, riftMat }: Lights): Filled {
  // The slot number is a fixed upper limit, as an instanced mesh cannot grow. Shadows need both
  // the caller's wish and the stage's `cast`.
  const boxes = (slots: number, material: Material = boxMat, casts = false): InstancedMesh =>
    instances(unit, material, slots, casts && cast);
  const footMat = new MeshBasicMaterial({ color: 0xffe08a, transparent: true, opacity: 0.55, depthWrite: false });
  const square = (): BufferGeometry => flat(new PlaneGeometry(1, 1));
  return {
    chestMesh: boxes(72, boxMat, true),
    chestGlow: boxes(24, glowMat),
    isleMesh: boxes(112, boxMat, true),
    cloudMesh: boxes(176),
    pillarMesh: late(boxes(16, pillarMat), 3),
    footMesh: late(instances(flat(new RingGeometry(0.26, 0.5, 20)), footMat, 80), 2),
    dflyMesh: boxes(48),
    oblMesh: boxes(240, boxMat, true),
    haloMesh: late(instances(square(), haloMat, 80), 2, false),
    riftMesh: late(instances(square(), riftMat, 16), 2, false),
  };
}

export function buildExtras(stage: KupStage): PlazaParts {
  const { scene } = stage;
  // Additive light at zero opacity adds nothing to the picture, so these materials are unseen
  // until their opacity is raised.
  const shine = { ...LIGHT, opacity: 0, blending: AdditiveBlending };
  const lights: Lights = {
    pillarMat: new MeshBasicMaterial(LIGHT),
    haloMat: new MeshBasicMaterial({ ...shine, map: glowTex() }),
    riftMat: new MeshBasicMaterial({ ...shine, map: riftTexture(), color: 0xd04aff }),
  };
  const filled = makeRoom(stage, lights);
  const { throneG, throneGem } = makeThrone(stage);
  const { flies, flyBase } = makeFlies(stage);
  const things = { throneG, flies, eyes: makeEyes(stage), moon: makeMoon(), anvilG: makeAnvil(stage) };
  // Hidden at first, yet already in the scene, so showing it takes no more than its `visible`
  // flag.
  const starCrown = pair(starCrownGeometry(), stage);
  starCrown.visible = false;
  scene.add(...Object.values(filled), ...Object.values(things), starCrown);
  return {
    ...{ ...filled, ...lights, ...things, starCrown, throneGem, flyBase },
    focMats: favourMaterials(),
    haloFix: [
      [0, 0, 10, 0xff9a3a],
      [ANVIL.x, ANVIL.z, 4, 0xff7a2a],
      ...lampSpots().map(([x, z]) => [x, z, 4.5, 0xffd88a] as const),
    ],
  };
}
