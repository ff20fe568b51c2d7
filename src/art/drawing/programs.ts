import {
  BackSide,
  DoubleSide,
  FrontSide,
  type Material,
  type Mesh,
  MeshDepthMaterial,
  Object3D,
  type PerspectiveCamera,
  type Scene,
  type WebGLProgram,
  type WebGLRenderer,
  WebGLRenderTarget,
} from 'three';
import { atOnce, inSlices } from '../../settings/slices';
import { drawnMaterial, kindOf } from './variants';

/**
 * Whoever draws with a program that isn't ready waits for the graphics card, and so does the whole page. So all that a
 * scene needs are ordered at once and awaited without a stop: also those of the shadows and of each kind of mesh, which
 * the renderer's own `compileAsync` doesn't know.
 */

export interface Drawing {
  readonly R: WebGLRenderer;
  readonly scene: Scene;
  readonly camera: PerspectiveCamera;
  /** What it is drawn into, when that isn't the page. */
  readonly target?: WebGLRenderTarget | undefined;
}

type Drawn = Mesh<Mesh['geometry'], Material | Material[]>;
type Shade = MeshDepthMaterial & { map: unknown };

const POLL_MS = 10;
/** The far side of a solid casts its shadow. */
const SHADOW_SIDE = { [FrontSide]: BackSide, [BackSide]: FrontSide, [DoubleSide]: DoubleSide } as const;

/** Keeps its programs for good, as the renderer's own material for shadows does. */
const plainShade = new MeshDepthMaterial();

/** One mesh as it will be drawn. It has no children: the renderer would count their lights twice. */
class Sample extends Object3D {
  constructor(private readonly drawn: Object3D) {
    super();
  }
  override traverse(visit: (object: Object3D) => void): void {
    visit(this.drawn);
  }
  override traverseVisible(): void {}
}

const wearing = (object: Drawn, material: Material): Sample =>
  new Sample(Object.create(object, { material: { value: material } }) as Object3D);

/** Sets what the renderer will set when it draws a shadow. */
function shadeOf(object: Drawn, material: Material): Material {
  const shade = (object.customDepthMaterial ?? plainShade) as Shade;
  const { map = null, alphaMap = null } = material as Partial<Shade>;
  const side = material.shadowSide ?? SHADOW_SIDE[material.side];
  return Object.assign(shade, { map, alphaMap, side, alphaTest: material.alphaTest });
}

type Program = WebGLProgram & { isReady(): boolean | null };

/** Orders what `meshes` need beyond the looks that are `known`, and answers it. */
function* orderPrograms(
  drawing: Drawing,
  meshes: readonly Drawn[],
  known: Set<string>,
): Generator<void, readonly Program[]> {
  const { R, scene, camera, target = null } = drawing;
  const ordered = new Set<Program>();
  const isNew = (...parts: readonly unknown[]): boolean => known.size < known.add(parts.join()).size;
  const lights: Object3D[] = [];
  scene.traverseVisible((object) => void ('isLight' in object && lights.push(object)));
  const order = (object: Drawn, material: Material, into: WebGLRenderTarget | null): void => {
    // The renderer looks for the lights each time, among all that stands in the scene.
    const { traverseVisible } = scene;
    scene.traverseVisible = (visit) => lights.forEach(visit);
    R.setRenderTarget(into);
    R.compile(wearing(object, material), camera, scene);
    R.setRenderTarget(null);
    scene.traverseVisible = traverseVisible;
    const { programs } = R.properties.get(material) as { programs?: Map<string, Program> };
    for (const program of programs?.values() ?? []) ordered.add(program);
  };
  const shadows = R.shadowMap.enabled && lights.some(({ castShadow }) => castShadow);
  const shadowMap = new WebGLRenderTarget(1, 1);
  for (const object of meshes) {
    for (const material of [object.material].flat()) {
      const kind = kindOf(object, object.geometry, material);
      if (isNew(material.uuid, kind)) {
        yield;
        order(object, drawnMaterial(object, object.geometry, material), target);
      }
      if (!shadows || !object.castShadow) continue;
      const shade = shadeOf(object, material);
      const { side, map, alphaMap, alphaTest } = shade as Shade;
      if (!isNew(shade.uuid, kind, side, Boolean(map), Boolean(alphaMap), alphaTest > 0)) continue;
      yield;
      const { fog } = scene;
      scene.fog = null;
      order(object, shade, shadowMap);
      scene.fog = fog;
    }
  }
  shadowMap.dispose();
  return [...ordered];
}

/** The card is asked for the names in a program before it has anything to draw, which it would do first. */
function* readNames(programs: readonly Program[]): Generator<void> {
  for (const program of programs) {
    yield;
    program.getUniforms();
  }
}

async function compiled(ordered: readonly Program[], signal?: AbortSignal): Promise<void> {
  // Of those that are gone, with their owner or with all that the card had, it says neither yes nor no.
  while (ordered.some((program) => program.isReady() === false)) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    signal?.throwIfAborted();
  }
}

const namesOf = (ordered: readonly Program[]): Generator<void> => readNames(ordered.filter(({ program }) => program));

async function awaitPrograms(ordered: readonly Program[], signal?: AbortSignal): Promise<void> {
  await compiled(ordered, signal);
  await inSlices(namesOf(ordered), signal);
}

/** Settles once whatever was ordered so far can be drawn with. `soon`: nobody needs the page until then. */
export async function ordersReady({ R }: Drawing, soon: boolean): Promise<void> {
  const ordered = (R.info.programs ?? []) as Program[];
  await compiled(ordered);
  if (soon) atOnce(namesOf(ordered));
  else await inSlices(namesOf(ordered));
}

const isMesh = (object: Object3D): object is Drawn => 'geometry' in object && 'material' in object;

function meshesOf(part: Object3D): readonly Drawn[] {
  const meshes: Drawn[] = [];
  part.traverse((object) => void (isMesh(object) && meshes.push(object)));
  return meshes;
}

/** Orders what the camera sees beyond the looks that are `known`. */
export function* orderSeen(drawing: Drawing, known: Set<string>): Generator<void, readonly Program[]> {
  const { scene, camera } = drawing;
  const seen: Drawn[] = [];
  scene.traverseVisible((object) => void (isMesh(object) && object.layers.test(camera.layers) && seen.push(object)));
  return yield* orderPrograms(drawing, seen, known);
}

/** Settles once all that is seen of the scene, or all of `part`, can be drawn without waiting; the rest is ordered by then. */
export async function readyPrograms(
  drawing: Drawing,
  signal?: AbortSignal,
  part?: Object3D,
  known = new Set<string>(),
): Promise<void> {
  const first = part ? orderPrograms(drawing, meshesOf(part), known) : orderSeen(drawing, known);
  await awaitPrograms(await inSlices(first, signal), signal);
  if (!part) await inSlices(orderPrograms(drawing, meshesOf(drawing.scene), known), signal);
}
