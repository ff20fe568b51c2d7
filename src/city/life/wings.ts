/*
 * Builds low-poly meshes of small flying creatures and the material that makes their wings flap in
 * the vertex shader. Bird and butterfly go through one builder, which marks the vertices that
 * belong to a wing; the patched shader swings the marked ones about the body's long axis. Whoever
 * draws them moves the clock by writing `wingTime.value` and supplies `aFl`, which the geometries
 * here don't carry. The pigeon is joined from solid parts and gets no wing marks.
 */
import { BufferGeometry, DoubleSide, Float32BufferAttribute, MeshLambertMaterial } from 'three';
import { boxPrim, coloredMesh, conePrim, joinParts, linearColor, type Point3, spherePrim } from '../../art/models/kit';

/** Birds and butterflies: small shapes whose wings beat in the shader. Forward is +x. */

/** Seconds; all wings read them. */
export const wingTime = { value: 0 };

/** `aFl` tells of each creature its phase, its beats, how far the wings swing, and whether it glides between. */
const HEAD = /* glsl */ `
uniform float uT;
attribute float aWing;
attribute vec4 aFl;
`;
/**
 * A vertex's distance from the body's axis is its lever, and the turn keeps it: at span 0.2 an
 * angle of 0 changes nothing, and a quarter turn would lift the vertex by 0.2 and bring z to 0.
 * Putting the sign of z back makes both wings beat in mirror. In a full glide the swing fades out
 * and the wings hold 0.12 radians above rest.
 */
const BEAT = /* glsl */ `
#include <begin_vertex>
if (aWing > 0.5) {
  float glide = aFl.w > 0.5 ? smoothstep(-0.35, 0.45, sin(uT * 0.45 + aFl.x * 1.7)) : 1.0;
  float angle = sin(uT * aFl.y + aFl.x) * aFl.z * glide + REST + 0.12 * (1.0 - glide);
  float span = abs(transformed.z);
  transformed.y += span * sin(angle);
  transformed.z = sign(transformed.z) * span * cos(angle);
}`;

/** `rest` is the angle around which the wings swing. */
export function wingFlapMaterial(rest: number): MeshLambertMaterial {
  const material = new MeshLambertMaterial({ vertexColors: true, side: DoubleSide });
  material.onBeforeCompile = (shader) => {
    // The object is shared, not its number, so one write to `wingTime.value` reaches all these
    // materials.
    shader.uniforms.uT = wingTime;
    // `toFixed` also keeps the literal a GLSL float: a rest of 0 becomes 0.000, where a bare 0
    // would be an integer.
    shader.vertexShader =
      HEAD + shader.vertexShader.replace('#include <begin_vertex>', BEAT.replace('REST', rest.toFixed(3)));
  };
  // By default three compares the source text of `onBeforeCompile`, which is the same for all
  // angles, so materials would share a shader with the wrong rest.
  material.customProgramCacheKey = () => `flap${rest.toFixed(3)}`;
  return material;
}

class WingMeshBuilder {
  private readonly places: number[] = [];
  private readonly colors: number[] = [];
  private readonly wings: number[] = [];

  /** The third corner may have a colour of its own. */
  tri(a: Point3, b: Point3, c: Point3, color: number, wing = 0, tip = color): this {
    this.places.push(...a, ...b, ...c);
    this.colors.push(...linearColor(color), ...linearColor(color), ...linearColor(tip));
    this.wings.push(wing, wing, wing);
    return this;
  }

  done(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new Float32BufferAttribute(this.places, 3));
    geometry.setAttribute('color', new Float32BufferAttribute(this.colors, 3));
    geometry.setAttribute('aWing', new Float32BufferAttribute(this.wings, 1));
    // Triangles share no vertices, so the normals come out flat, one facet per triangle.
    geometry.computeVertexNormals();
    return geometry;
  }
}

const BODY = 0xf4f2ec;
const FEATHER = 0xc9ced6;
const WING_TIP = 0x3e424a;

export function birdGeometry(): BufferGeometry {
  const mesh = new WingMeshBuilder();
  const head: Point3 = [0.24, 0.01, 0];
  const tail: Point3 = [-0.2, 0.025, 0];
  const ring: Point3[] = [
    [0.03, 0.055, 0],
    [0.03, 0, 0.05],
    [0.03, -0.04, 0],
    [0.03, 0, -0.05],
  ];
  ring.forEach((from, i) => {
    const to = ring[(i + 1) % ring.length] ?? from;
    // The tail half swaps `from` and `to`, so that both halves of the spindle face outward.
    mesh.tri(head, from, to, BODY).tri(tail, to, from, BODY);
  });
  mesh.tri(tail, [-0.31, 0.025, 0.07], [-0.31, 0.025, -0.07], FEATHER);
  // Mirroring by `s` also flips the winding: one wing faces up and the other down, which is why
  // the material draws both sides.
  for (const s of [-1, 1]) {
    const [front, back]: Point3[] = [
      [0.08, 0.02, 0.04 * s],
      [-0.07, 0.02, 0.04 * s],
    ];
    const [outFront, outBack]: Point3[] = [
      [0.07, 0.03, 0.22 * s],
      [-0.08, 0.03, 0.2 * s],
    ];
    if (!front || !back || !outFront || !outBack) continue;
    mesh.tri(front, back, outFront, FEATHER, 1).tri(back, outBack, outFront, FEATHER, 1);
    mesh.tri(outFront, outBack, [-0.07, 0.03, 0.41 * s], FEATHER, 1, WING_TIP);
  }
  return mesh.tri([0.22, 0.01, 0.012], [0.22, 0.01, -0.012], [0.3, 0, 0], 0xe8b040).done();
}

/** Bees share it; each creature has its own colour. */
export function butterflyGeometry(): BufferGeometry {
  const mesh = new WingMeshBuilder();
  const white = 0xffffff;
  for (const s of [-1, 1]) {
    const root: Point3 = [0.035, 0, 0.008 * s];
    const out: Point3 = [0, 0.004, 0.12 * s];
    const back: Point3 = [-0.045, 0, 0.008 * s];
    mesh.tri(root, out, [0.085, 0.005, 0.13 * s], white, 1, 0x8a8a8a);
    mesh.tri(root, back, out, white, 1).tri(back, [-0.075, 0.005, 0.095 * s], out, white, 1);
    mesh.tri([0.055, 0, 0], [-0.06, 0, 0], [0, 0.016 * s, 0], 0x2a2420);
  }
  return mesh.done();
}

export function pigeonGeometry(): BufferGeometry {
  const ball = () => spherePrim(1, 8, 6);
  return joinParts([
    coloredMesh(ball(), 0x9aa0ae, { y: 0.12, sx: 0.13, sy: 0.085, s: 0.085 }),
    coloredMesh(ball(), 0x5f8a80, { x: 0.085, y: 0.165, sx: 0.05, sy: 0.055, s: 0.05 }),
    coloredMesh(spherePrim(0.048, 8, 6), 0x626a7c, { x: 0.12, y: 0.215 }),
    coloredMesh(conePrim(0.014, 0.05, 4), 0xd8b090, { x: 0.172, y: 0.207, rz: -Math.PI / 2 }),
    coloredMesh(boxPrim(0.11, 0.022, 0.075), 0x6a7080, { x: -0.15, y: 0.13, rz: 0.18 }),
    ...[-1, 1].flatMap((s) => [
      coloredMesh(boxPrim(0.1, 0.012, 0.02), 0x4e5462, { x: -0.03, y: 0.15, z: 0.074 * s, ry: 0.12 * s }),
      coloredMesh(boxPrim(0.016, 0.06, 0.016), 0xc8604e, { x: 0.01, y: 0.03, z: 0.03 * s }),
    ]),
  ]);
}
