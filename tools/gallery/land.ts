import { PerspectiveCamera, Scene, WebGLRenderer } from 'three';
import { DUNGEON_MAPS } from '../../src/tzview/world/atlas';
import type { AtmosphereName } from '../../src/tzview/world/def';
import { createWorld } from '../../src/tzview/world/scene';

/** A dungeon's land as its viewer sees it, at each of its hours. */

const HOURS: readonly AtmosphereName[] = ['gunduz', 'gunBatimi', 'gece'];

export interface LandShot {
  readonly map: string;
  /** Views as x,z,distance,yaw,pitch with a semicolon between them; the start if empty. */
  readonly views: string;
  /** Every hour if empty. */
  readonly hour: string;
}

export async function showLand({ map, views, hour }: LandShot): Promise<void> {
  const def = DUNGEON_MAPS[map];
  if (!def) throw new Error(`There is no land "${map}": ${Object.keys(DUNGEON_MAPS).join(', ')}`);
  const hours = HOURS.filter((name) => !hour || hour.split(',').includes(name));
  const [spawn = [0, 0]] = def.spawns ?? [];
  const cameras = (views || spawn.join(',')).split(';').map((view) => view.split(',').map(Number));

  const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
  renderer.shadowMap.enabled = true;
  renderer.setSize(innerWidth, innerHeight);
  renderer.setScissorTest(true);
  document.body.className = 'shelf-stage';
  document.body.append(renderer.domElement);
  const began = performance.now();
  const world = await createWorld(def, { maxLamps: 2 });
  const took = Math.round(performance.now() - began);
  const scene = new Scene();
  scene.add(world.group);

  // A view's hours stand side by side, as many views in a row as keep the tiles wide.
  const across = Math.max(1, Math.round(Math.sqrt((cameras.length * innerWidth) / innerHeight / hours.length / 1.7)));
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
      for (let i = 0; i < 8; i++) world.update(0.5, { x, z }, height);
      const lift = world.tierAt(x, z);
      const flat = distance * Math.cos(pitch);
      camera.position.set(x + Math.sin(yaw) * flat, lift + 1 + distance * Math.sin(pitch), z - Math.cos(yaw) * flat);
      camera.lookAt(x, lift + 0.8, z);
      const left = (tile % columns) * width;
      const top = Math.floor(tile / columns) * height;
      renderer.setViewport(left, innerHeight - top - height, width, height);
      renderer.setScissor(left, innerHeight - top - height, width, height);
      renderer.render(scene, camera);
      const { calls, triangles } = renderer.info.render;
      const label = document.createElement('div');
      label.className = 'shelf-label';
      label.style.cssText = `left:${left + 6}px;top:${top + 4}px;color:#fff;text-shadow:0 0 3px #000`;
      label.textContent = `${name} ${x},${z} · ${calls} calls · ${Math.round(triangles / 1000)}k △ · built in ${took} ms`;
      document.body.append(label);
      tile++;
    }
  }
}
