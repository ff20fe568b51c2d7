/*
 * Moves each loose cube by its speed and gravity, lets it bounce on the terrain, and lays the
 * living ones as instances. The list is packed in the same pass, so slot and list index agree.
 */
import { Color, Euler, Matrix4, Quaternion, Vector3 } from 'three';
import { CUBE_SIZE } from './kit';
import type { CubeRealmView } from './view';
import { commit } from './viewkit';

/** Fallen cubes tumble, bounce, and shrink away. */

const GRAVITY = 18;
const FADE = 0.6;

const matrix = new Matrix4();
const place = new Vector3();
const turned = new Quaternion();
const euler = new Euler();
const size = new Vector3();
const tone = new Color();

export function stepDebris(view: CubeRealmView, dt: number): void {
  const { cubes, mesh } = view.rubble;
  let kept = 0;
  for (const cube of cubes) {
    cube.life -= dt;
    if (cube.life <= 0) continue;
    cube.vy -= GRAVITY * dt;
    cube.x += cube.vx * dt;
    cube.y += cube.vy * dt;
    cube.z += cube.vz * dt;
    cube.turn += 5 * dt;
    const ground = view.heightAt(cube.x, cube.z) + CUBE_SIZE / 2;
    if (cube.y < ground) {
      cube.y = ground;
      // A quarter of the speed returns upwards: a fall at 8 rebounds at 2.
      cube.vy = Math.abs(cube.vy) * 0.25;
      cube.vx *= 0.6;
      cube.vz *= 0.6;
    }
    turned.setFromEuler(euler.set(cube.turn, 0.7 * cube.turn, 0));
    size.setScalar(CUBE_SIZE * Math.min(1, cube.life / FADE));
    mesh.setMatrixAt(kept, matrix.compose(place.set(cube.x, cube.y, cube.z), turned, size));
    mesh.setColorAt(kept, tone.setHex(cube.color));
    // Writing during the loop is harmless, as kept never runs ahead of the cube being read.
    cubes[kept++] = cube;
  }
  cubes.length = kept;
  commit(mesh, kept);
}
