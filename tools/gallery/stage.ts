/*
 * Draws any number of models into one canvas, each in its own tile with a caption. All of them
 * stand at the origin of one scene, and only the turntable being drawn is visible. draw turns the
 * models, measures them, chooses the tiles and renders tile after tile, while frame sets camera,
 * fog and sun for the boxes it is given. Pointer and wheel change `turn`, `lift` and `closer`, and
 * each change draws everything anew; there is no running loop.
 */
import {
  Box3,
  CapsuleGeometry,
  Color,
  DirectionalLight,
  Fog,
  GridHelper,
  Group,
  HemisphereLight,
  Mesh,
  MeshStandardMaterial,
  type Object3D,
  PerspectiveCamera,
  PlaneGeometry,
  Scene,
  SphereGeometry,
  Vector3,
  WebGLRenderer,
} from 'three';
import type { Variant } from './variants';

export type ViewSide = 'three' | 'front' | 'side' | 'back' | 'top';

/** How far a model is turned and the camera raised, in radians. Models face +x, the camera stands at +z. */
const ANGLES: Readonly<Record<ViewSide, readonly [turn: number, lift: number]>> = {
  three: [-0.95, 0.4],
  front: [-Math.PI / 2, 0.06],
  side: [0, 0.06],
  back: [2.2, 0.4],
  top: [-Math.PI / 2, Math.PI / 2 - 0.001],
};

/**
 * Background and fog share this colour, so the far floor melts into the sky.
 */
const SKY = 0xbfd3de;
const GROUND = 0xb4b59d;
/** Smaller things than this would vanish beside a person. */
const SMALL = 1;

/** A person of 1.7 m. */
function scaleFigure(): Group {
  // The capsule is 1 + 2 × 0.2 = 1.4 high and stands on the ground; the head reaches from 1.44 to
  // 1.70.
  const grey = new MeshStandardMaterial({ color: 0x5d6b78, roughness: 1 });
  const body = new Mesh(new CapsuleGeometry(0.2, 1, 6, 16), grey);
  body.position.y = 0.7;
  const head = new Mesh(new SphereGeometry(0.13, 20, 14), grey);
  head.position.y = 1.57;
  return new Group().add(body, head);
}

interface Place {
  readonly label: string;
  readonly measures: string;
  /** Turns the model; stands at the origin. */
  readonly turntable: Group;
}

/** Tiles that fill the page best, all of them wide enough for the shape shown. */
function tiling(count: number, width: number, height: number, shape: number): [columns: number, rows: number] {
  // Tries every number of columns and keeps the largest tile; on a tie the fewer columns stay. Six
  // tiles of shape 1 on 1200 × 800 give 267 with 2 columns, 400 with 3 and 300 with 4, so 3
  // columns and 2 rows.
  let best: [number, number] = [1, count];
  let bestSize = 0;
  for (let columns = 1; columns <= count; columns++) {
    const rows = Math.ceil(count / columns);
    const size = Math.min(width / columns / shape, height / rows);
    if (size > bestSize) {
      bestSize = size;
      best = [columns, rows];
    }
  }
  return best;
}

/**
 * Shows models side by side, each on its own ground, at one scale or each as large as its tile.
 * Drag turns them, the wheel moves closer.
 */
export function showOnStage(variants: readonly Variant[], side: ViewSide, fitEach = false): void {
  // The kept drawing buffer lets the canvas still be read after it was shown.
  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.shadowMap.enabled = true;
  renderer.setPixelRatio(window.devicePixelRatio);
  document.body.append(renderer.domElement);
  const labels = document.createElement('div');
  document.body.append(labels);

  const scene = new Scene();
  scene.background = new Color(SKY);
  const sun = new DirectionalLight(0xfff1dc, 2.6);
  sun.castShadow = true;
  sun.shadow.mapSize.set(2048, 2048);
  sun.shadow.radius = 5;
  sun.shadow.normalBias = 0.02;
  scene.add(new HemisphereLight(0xdfeaf2, 0x8f866f, 1.5), sun, sun.target);

  const bounds = new Box3();
  const places: Place[] = variants.map((variant) => {
    variant.model.traverse((part: Object3D) => {
      part.castShadow = part.receiveShadow = true;
    });
    const turntable = new Group().add(variant.model);
    // Hidden until its turn, or all models would stand inside each other in every tile.
    turntable.visible = false;
    scene.add(turntable);
    bounds.union(new Box3().setFromObject(variant.model));
    return { label: variant.label, measures: measures(variant.model), turntable };
  });
  const size = bounds.getSize(new Vector3());
  // Half the diagonal on the ground, so that it holds for any turn, or half the height if that is
  // more. A box of 3 × 2 × 4 gives 2.5; tiny things count as 0.2.
  const reachOf = (box: Vector3): number => Math.max(Math.hypot(box.x, box.z) / 2, box.y / 2, 0.2);
  // Fog, sun and shadow are measured in this length. With `fitEach` it changes from tile to tile,
  // so it must be set before frame is called.
  let reach = reachOf(size);

  const floor = new Mesh(
    new PlaneGeometry(reach * 60, reach * 60),
    new MeshStandardMaterial({ color: GROUND, roughness: 1 }),
  );
  floor.rotation.x = -Math.PI / 2;
  // A little below the grid, so that the two surfaces do not flicker through each other.
  floor.position.y = -0.004;
  floor.receiveShadow = true;
  // Cells of one metre and an even number of them, so that lines cross at the origin: a reach of
  // 2.5 gives 16 metres.
  const metres = Math.min(200, Math.ceil(reach * 3) * 2);
  const grid = new GridHelper(metres, metres, 0x7d7d6b, 0x9a9a86);
  grid.material.transparent = true;
  grid.material.opacity = 0.45;
  grid.position.y = 0.002;
  scene.add(floor, grid);

  const person = scaleFigure();
  person.traverse((part) => {
    part.castShadow = true;
  });
  // Whether the person has a parent later tells if it belongs in the picture at all.
  if (Math.max(size.x, size.y, size.z) > SMALL) scene.add(person);

  const camera = new PerspectiveCamera(24, 1, 0.05, 5000);
  const look = new Vector3();
  const corner = new Vector3();
  let [turn, lift] = ANGLES[side];
  let closer = 1;

  /** The distance at which every model and the person fit into a tile. */
  function frame(boxes: readonly Box3[], aspect: number): void {
    const all = boxes.reduce((sum, box) => sum.union(box), new Box3());
    all.getCenter(look);
    // Tangent of half the field of view, about 0.213 for 24 degrees: dividing by 360 halves the
    // angle as well.
    const half = Math.tan((camera.fov * Math.PI) / 360);
    const right = new Vector3(1, 0, 0);
    const back = new Vector3(0, Math.sin(lift), Math.cos(lift));
    // Worked out from the view, because seen from above the world's own up would lie along the
    // line of sight.
    const up = new Vector3().crossVectors(back, right);
    let distance = 0.1;
    for (let i = 0; i < 8; i++) {
      // The three bits of `i` choose the corner: 5 is the largest x, smallest y and largest z.
      corner.set(i & 1 ? all.max.x : all.min.x, i & 2 ? all.max.y : all.min.y, i & 4 ? all.max.z : all.min.z).sub(look);
      const wide = Math.abs(corner.dot(right)) / (half * aspect);
      const high = Math.abs(corner.dot(up)) / half;
      // A corner nearer to the camera needs that much more distance. One that is 1 to the side and
      // 1 towards the camera, at aspect 1, needs 1 + 1 / 0.213 × 1.05, about 5.9.
      distance = Math.max(distance, corner.dot(back) + Math.max(wide, high) * 1.05);
    }
    distance *= closer;
    camera.aspect = aspect;
    camera.up.copy(up);
    camera.position.copy(look).addScaledVector(back, distance);
    camera.lookAt(look);
    // Near and far follow the distance, so that depth stays fine for small models and large ones
    // are not cut off.
    camera.near = distance / 50;
    camera.far = distance + reach * 60;
    camera.updateProjectionMatrix();
    scene.fog = new Fog(SKY, distance + reach * 4, distance + reach * 22);
    // The sun goes along with the size shown, 4.2 reaches from its target, so that the shadow map
    // covers just the surroundings of the model.
    sun.position.set(look.x - reach * 1.6, reach * 3.2, look.z + reach * 2.2);
    sun.target.position.set(look.x, 0, look.z);
    const shade = sun.shadow.camera;
    shade.left = shade.bottom = -reach * 2.2;
    shade.right = shade.top = reach * 2.2;
    shade.far = reach * 10;
    shade.updateProjectionMatrix();
  }

  function draw(): void {
    const { innerWidth: width, innerHeight: height } = window;
    renderer.setSize(width, height);
    const boxes = places.map(({ turntable }) => {
      turntable.rotation.y = turn;
      turntable.updateMatrixWorld(true);
      // The exact measure goes through the turned vertices; a turned box around the old box would
      // be too large.
      return new Box3().setFromObject(turntable, true);
    });
    const all = boxes.reduce((sum, box) => sum.union(box), new Box3());
    person.position.set(all.max.x + 0.45, 0, Math.min(all.max.z, 0.3));
    const shown = person.parent ? [...boxes, new Box3().setFromObject(person)] : boxes;
    const frameBox = shown.reduce((sum, box) => sum.union(box), new Box3()).getSize(new Vector3());
    // Height as the camera sees it: from the side only y counts, from straight above almost only
    // z.
    const tall = frameBox.y * Math.cos(lift) + frameBox.z * Math.sin(lift);
    const [columns, rows] = tiling(places.length, width, height, Math.max(0.4, Math.min(3, frameBox.x / tall)));
    const tileWidth = Math.floor(width / columns);
    const tileHeight = Math.floor(height / rows);
    frame(shown, tileWidth / tileHeight);
    renderer.setScissorTest(true);
    labels.replaceChildren();
    places.forEach(({ label, measures, turntable }, i) => {
      const box = boxes[i];
      // Without `fitEach` all tiles keep the camera set above, and so one scale.
      if (fitEach && box) {
        const own = box.getSize(new Vector3());
        reach = reachOf(own);
        person.visible = Math.max(own.x, own.y, own.z) > SMALL;
        person.position.set(box.max.x + 0.45, 0, Math.min(box.max.z, 0.3));
        frame(
          person.visible && person.parent ? [box, new Box3().setFromObject(person)] : [box],
          tileWidth / tileHeight,
        );
      }
      const x = (i % columns) * tileWidth;
      const y = Math.floor(i / columns) * tileHeight;
      turntable.visible = true;
      // The renderer counts y from the bottom, the captions from the top: with a height of 800 and
      // tiles of 400 the first row starts at 400.
      renderer.setViewport(x, height - y - tileHeight, tileWidth, tileHeight);
      // Each render clears first; the scissor keeps that from wiping the tiles already drawn.
      renderer.setScissor(x, height - y - tileHeight, tileWidth, tileHeight);
      renderer.render(scene, camera);
      turntable.visible = false;
      const caption = document.createElement('div');
      caption.className = 'shelf-label';
      caption.style.left = `${x + 8}px`;
      caption.style.top = `${y + 6}px`;
      caption.style.width = `${tileWidth - 16}px`;
      const name = document.createElement('b');
      name.textContent = label;
      caption.append(name, ` ${measures}`);
      labels.append(caption);
    });
  }

  renderer.domElement.addEventListener('pointermove', (event) => {
    if (!event.buttons) return;
    turn += event.movementX * 0.01;
    // Stays above the ground and just short of straight down.
    lift = Math.max(0.02, Math.min(Math.PI / 2 - 0.001, lift + event.movementY * 0.01));
    draw();
  });
  renderer.domElement.addEventListener('wheel', (event) => {
    // The exponent makes equal turns of the wheel back and forth cancel out; 100 moves the camera
    // about 10 % away.
    closer = Math.max(0.2, Math.min(4, closer * Math.exp(event.deltaY * 0.001)));
    draw();
  });
  window.addEventListener('resize', draw);
  draw();
}

/** Length along x and z, height, and what it costs to draw. */
function measures(model: Object3D): string {
  let triangles = 0;
  model.traverse((part) => {
    if (!(part instanceof Mesh)) return;
    // Three corners to a triangle, counted from the index or, without one, from the positions.
    triangles += (part.geometry.index ?? part.geometry.getAttribute('position')).count / 3;
  });
  const size = new Box3().setFromObject(model, true).getSize(new Vector3());
  // One decimal is enough once the diagonal is over 10 m.
  const [x, y, z] = size.toArray().map((length) => length.toFixed(size.length() > 10 ? 1 : 2));
  return `${x} × ${z} × ${y} m, ${triangles} △`;
}
