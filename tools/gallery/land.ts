/*
 * Builds one dungeon land or scenery catalogue and draws it from each camera at each chosen hour,
 * as tiles of one canvas. The world, scene and camera are made once and changed from tile to tile,
 * so atmosphere, shadow range and position must be set before each render. Captions and the land's
 * own labels are page elements laid over the canvas afterwards.
 */
import { PerspectiveCamera, Scene, Vector3, WebGLRenderer } from 'three';
import { CATALOGUES } from '../../src/art/models/objects/registry';
import { DUNGEON_MAPS } from '../../src/modes/dungeon/land/atlas';
import type { AtmosphereName } from '../../src/modes/dungeon/land/def';
import { createWorld } from '../../src/modes/dungeon/land/scene';
import { vitrinOf } from '../../src/modes/dungeon/land/showcase';

/** A dungeon's land as its viewer sees it, or a whole catalogue of scenery in rows, at each hour. */

const HOURS: readonly AtmosphereName[] = ['gunduz', 'gunBatimi', 'gece'];

interface LandShot {
  readonly map: string;
  /** Views as x,z,distance,yaw,pitch with a semicolon between them; if empty the start, or the whole of a catalogue. */
  readonly views: string;
  /** Every hour if empty. */
  readonly hour: string;
}

function caption(left: number, top: number, text: string): void {
  const label = document.createElement('div');
  label.className = 'shelf-label';
  label.style.cssText = `left:${left}px;top:${top}px;color:#fff;text-shadow:0 0 3px #000`;
  label.textContent = text;
  document.body.append(label);
}

export async function showLand({ map, views, hour }: LandShot): Promise<void> {
  // Catalogues are asked first, so a name in both tables shows the catalogue.
  const table = CATALOGUES[map];
  const def = table ? vitrinOf(table, map) : DUNGEON_MAPS[map];
  const lands = [...Object.keys(DUNGEON_MAPS), ...Object.keys(CATALOGUES)];
  if (!def) throw new Error(`There is no land "${map}": ${lands.join(', ')}`);
  // The tiles follow the order of `HOURS`, whatever order `hour` names them in.
  const hours = HOURS.filter((name) => !hour || hour.split(',').includes(name));
  const [spawn = [0, 0]] = def.spawns ?? [];
  // A catalogue is seen from as far off as its longest side: size 60 by 90 gives `0,0,90,0,1`. A
  // land starts at its first spawn, and the numbers a spawn lacks get their defaults in the loop
  // below.
  const usual = table ? `0,0,${Math.max(...(def.size ?? [40]))},0,1` : spawn.join(',');
  const cameras = (views || usual).split(';').map((view) => view.split(',').map(Number));

  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.shadowMap.enabled = true;
  renderer.setSize(innerWidth, innerHeight);
  renderer.setScissorTest(true);
  document.body.className = 'shelf-stage';
  document.body.append(renderer.domElement);
  // Times `createWorld` alone, so the same figure stands in each caption.
  const began = performance.now();
  const world = await createWorld(def, { maxLamps: 2 });
  const took = Math.round(performance.now() - began);
  const scene = new Scene();
  scene.add(world.group);

  // A view's hours stand side by side, as many views in a row as keep the tiles wide.
  const across = Math.max(1, Math.round(Math.sqrt((cameras.length * innerWidth) / innerHeight / hours.length / 1.7)));
  // A multiple of the hours, so the hours of a view never break over two rows. With 12 views at 3
  // hours in 1600 by 900, `across` is 2, which gives 6 columns and 6 rows.
  const columns = hours.length * Math.min(across, cameras.length);
  const rows = Math.ceil((cameras.length * hours.length) / columns);
  const width = Math.floor(innerWidth / columns);
  const height = Math.floor(innerHeight / rows);
  const camera = new PerspectiveCamera(46, width / height, 0.3, 400);
  let tile = 0;
  for (const [x = 0, z = 0, distance = 16, yaw = 0.55, pitch = 0.84] of cameras) {
    for (const name of hours) {
      world.setAtmosphere(name, scene);
      world.setShadowRange(Math.max(30, distance));
      // Moves the world on by 4 in eight steps, around this view's point, before it is drawn.
      for (let i = 0; i < 8; i++) world.update(0.5, { x, z }, height);
      const lift = world.tierAt(x, z);
      const flat = distance * Math.cos(pitch);
      // `lift` raises the camera with the ground under the view, so high tiers are seen from the
      // same distance. At yaw 0 the camera stands on the side of smaller z.
      camera.position.set(x + Math.sin(yaw) * flat, lift + 1 + distance * Math.sin(pitch), z - Math.cos(yaw) * flat);
      camera.lookAt(x, lift + 0.8, z);
      const left = (tile % columns) * width;
      const top = Math.floor(tile / columns) * height;
      // The viewport counts from the bottom of the window, `top` from its upper edge, hence the
      // turned value.
      renderer.setViewport(left, innerHeight - top - height, width, height);
      renderer.setScissor(left, innerHeight - top - height, width, height);
      renderer.render(scene, camera);
      const { calls, triangles } = renderer.info.render;
      const cost = `${calls} calls · ${Math.round(triangles / 1000)}k △ · built in ${took} ms`;
      caption(left + 6, top + 4, `${name} ${x},${z} · ${cost}`);
      for (const { text, at } of def.labels ?? []) {
        // Must come after the render, which brings the camera's matrices up to date; `project`
        // would otherwise use those of the previous tile. The result runs from -1 to 1 on each
        // axis within the view.
        const spot = new Vector3(at[0], 0, at[1]).project(camera);
        // Labels beyond the tile's edges or the camera's depth range are left out, or they would
        // lie over neighbouring tiles.
        if (Math.max(Math.abs(spot.x), Math.abs(spot.y), Math.abs(spot.z)) > 1) continue;
        caption(left + ((spot.x + 1) / 2) * width, top + ((1 - spot.y) / 2) * height, text);
      }
      tile++;
    }
  }
}
