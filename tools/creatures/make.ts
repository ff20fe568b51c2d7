import { mkdirSync, writeFileSync } from 'node:fs';
import { Document, Logger, NodeIO } from '@gltf-transform/core';
import { EXTMeshoptCompression, KHRMeshQuantization } from '@gltf-transform/extensions';
import { meshopt, weld } from '@gltf-transform/functions';
import { MeshoptDecoder, MeshoptEncoder } from 'meshoptimizer';
import type { Point3 } from '../../src/art/models/kit';
import { flatParts, mergeParts, type PartList } from '../../src/art/models/shapes/merge';
import { placeGroup } from '../../src/art/models/shapes/parts';
import { BODIES } from './bodies';

/** Builds the creatures' model files: `npm run creature` for all, `npm run creature -- atkopek` for one. */

/** A part that turns. Its shapes lie where they are on the whole body; `at` is where it hangs. */
export interface Joint {
  readonly name: string;
  readonly in?: string;
  readonly at: Point3;
  readonly parts: PartList;
}

/** All bosses are fitted to one height, just below where their health hangs. */
const BOSSES = new Set(['atkopek', 'fenyra', 'fenumedor', 'peinira']);
const BOSS_TOP = 1.86;

async function write(name: string, joints: readonly Joint[]): Promise<void> {
  const whole = mergeParts(
    placeGroup(
      joints.map(({ parts }) => parts),
      [0, 0, 0],
      [0, 0, 0],
    ),
  );
  whole.computeBoundingBox();
  const top = whole.boundingBox?.max.y ?? BOSS_TOP;
  const size = BOSSES.has(name) ? BOSS_TOP / top : 1;
  const document = new Document().setLogger(new Logger(Logger.Verbosity.WARN));
  const buffer = document.createBuffer();
  const scene = document.createScene(name);
  const skin = document.createMaterial('skin').setRoughnessFactor(0.8).setMetallicFactor(0);
  const nodes = new Map<string, { node: ReturnType<Document['createNode']>; at: Point3 }>();
  let triangles = 0;
  for (const { name: part, in: parent, at, parts } of joints) {
    const [x, y, z] = at;
    const node = document.createNode(part);
    const above = parent === undefined ? undefined : nodes.get(parent);
    const [px, py, pz] = above?.at ?? [0, 0, 0];
    if (above) above.node.addChild(node.setTranslation([x - px, y - py, z - pz]));
    else scene.addChild(node.setTranslation([size * x, size * y, size * z]).setScale([size, size, size]));
    nodes.set(part, { node, at });
    if (!flatParts(parts).length) continue;
    const shape = mergeParts(placeGroup(parts, [0, 0, 0], [-x, -y, -z]));
    triangles += shape.getAttribute('position').count / 3;
    const primitive = document.createPrimitive().setMaterial(skin);
    for (const [key, semantic] of [
      ['position', 'POSITION'],
      ['normal', 'NORMAL'],
      ['color', 'COLOR_0'],
    ] as const) {
      const values = Float32Array.from(shape.getAttribute(key).array);
      primitive.setAttribute(semantic, document.createAccessor().setType('VEC3').setArray(values).setBuffer(buffer));
    }
    // A node of its own: parts turn, meshes only hang in them.
    node.addChild(document.createNode().setMesh(document.createMesh().addPrimitive(primitive)));
  }
  await MeshoptEncoder.ready;
  await document.transform(weld(), meshopt({ encoder: MeshoptEncoder, level: 'high', quantizePosition: 12 }));
  const io = new NodeIO()
    .registerExtensions([EXTMeshoptCompression, KHRMeshQuantization])
    .registerDependencies({ 'meshopt.encoder': MeshoptEncoder, 'meshopt.decoder': MeshoptDecoder });
  const bytes = await io.writeBinary(document);
  const folder = new URL('../../src/art/models/files/', import.meta.url);
  mkdirSync(folder, { recursive: true });
  writeFileSync(new URL(`${name}.glb`, folder), bytes);
  console.log(
    `${name}: ${(size * top).toFixed(2)} high, ${triangles} triangles, ${(bytes.length / 1024).toFixed(1)} KB`,
  );
}

const wanted = process.argv.slice(2);
for (const [name, build] of Object.entries(BODIES))
  if (!wanted.length || wanted.includes(name)) await write(name, build());
