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
import { inSlices } from '../../settings/slices';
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

const castsShadows = ({ R, scene }: Drawing): boolean => {
  let casts = false;
  scene.traverseVisible((object) => {
    if ('isLight' in object && object.castShadow) casts = true;
  });
  return casts && R.shadowMap.enabled;
};

/** Orders what `meshes` need beyond the programs that are `known`. */
function* orderPrograms(drawing: Drawing, meshes: readonly Drawn[], known: Set<string>): Generator<void> {
  const { R, scene, camera } = drawing;
  const isNew = (...parts: readonly unknown[]): boolean => known.size < known.add(parts.join()).size;
  const shadows = castsShadows(drawing);
  const shadowMap = new WebGLRenderTarget(1, 1);
  for (const object of meshes) {
    for (const material of [object.material].flat()) {
      const kind = kindOf(object, object.geometry, material);
      if (isNew(material.uuid, kind)) {
        yield;
        R.compile(wearing(object, drawnMaterial(object, object.geometry, material)), camera, scene);
      }
      if (!shadows || !object.castShadow) continue;
      const shade = shadeOf(object, material);
      const { side, map, alphaMap, alphaTest } = shade as Shade;
      if (!isNew(shade.uuid, kind, side, Boolean(map), Boolean(alphaMap), alphaTest > 0)) continue;
      yield;
      const { fog } = scene;
      scene.fog = null;
      R.setRenderTarget(shadowMap);
      R.compile(wearing(object, shade), camera, scene);
      R.setRenderTarget(null);
      scene.fog = fog;
    }
  }
  shadowMap.dispose();
}

type Program = WebGLProgram & { isReady(): boolean };
const programsOf = ({ info }: WebGLRenderer): readonly Program[] => (info.programs ?? []) as Program[];

/** The card is asked for the names in a program before it has anything to draw, which it would do first. */
function* readNames(programs: readonly Program[]): Generator<void> {
  for (const program of programs) {
    yield;
    program.getUniforms();
  }
}

/** For whoever has awaited his programs in another way. */
export const learnNames = (renderer: WebGLRenderer): Promise<void> =>
  inSlices(readNames(programsOf(renderer).filter((program) => program.isReady())));

const isMesh = (object: Object3D): object is Drawn => 'geometry' in object && 'material' in object;

/** Settles once all that is seen of the scene, or of `part`, can be drawn without waiting; the rest is ordered by then. */
export async function readyPrograms(
  drawing: Drawing,
  signal?: AbortSignal,
  part: Object3D = drawing.scene,
): Promise<void> {
  const { R } = drawing;
  const [seen, all]: [Drawn[], Drawn[]] = [[], []];
  part.traverseVisible((object) => void (isMesh(object) && seen.push(object)));
  part.traverse((object) => void (isMesh(object) && all.push(object)));
  const before = new Set(programsOf(R));
  const known = new Set<string>();
  await inSlices(orderPrograms(drawing, seen, known), signal);
  const ordered = programsOf(R).filter((program) => !before.has(program));
  while (!ordered.every((program) => program.isReady())) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS));
    signal?.throwIfAborted();
  }
  await inSlices(readNames(ordered), signal);
  await inSlices(orderPrograms(drawing, all, known), signal);
}
