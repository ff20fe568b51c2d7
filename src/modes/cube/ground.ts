/*
 * Sets up the scene in slices and returns all its parts as one object. Land and look come first,
 * since the island is made from them; the `Ground` record then carries scene, look, island and
 * quality flags into each constructor that follows. Whoever runs the generator decides how long to
 * wait at each pause.
 */
import { Scene } from 'three';
import { CUBE_SHAPES } from '../../game/cube/record';
import { getLowGfx, quality, touch } from '../../settings/gfx';
import { blueprintFor } from './blueprint';
import { Chests } from './chests';
import { Defence } from './defence';
import { KingsEye } from './eye';
import { Gate } from './gate';
import { People } from './heroes';
import { raiseLand, VoxelIsland } from './island';
import { Light } from './light';
import { Look } from './look';
import { Night } from './night';
import { Rubble } from './rubble';
import { Smith } from './smith';
import { PhaseStar } from './star';
import { Site } from './towers';
import type { Ground } from './types';

/** Builds the island and all that stands there before the first tower does; in one piece that would hold up the page. */
export function* buildIsland() {
  const low = getLowGfx() || quality().saver;
  // Real shadows need the setting, a device without touch and full detail; a single miss turns
  // them off for everything built below.
  const shadows = quality().shadows && !touch && !low;
  const land = yield* raiseLand(low, !shadows);
  const look = new Look();
  const scene = new Scene();
  const island = new VoxelIsland(land, look.ground, look.glow, shadows);
  scene.add(island.group);
  const ground: Ground = { scene, look, island, low, shadows };
  yield;
  const light = new Light(ground);
  yield;
  const gate = new Gate(ground);
  const eye = new KingsEye(ground);
  yield;
  const [smith, star] = [new Smith(ground), new PhaseStar(ground)];
  yield;
  const night = new Night(ground);
  yield;
  const [site, defence, chests] = [new Site(ground), new Defence(ground), new Chests(ground)];
  const [rubble, people] = [new Rubble(ground), new People(ground)];
  for (const shape of CUBE_SHAPES.keys()) {
    yield;
    // The result isn't used here; calling it now, one shape per slice, puts the work before the
    // first tower.
    blueprintFor(shape);
  }
  return { ...ground, light, gate, eye, smith, star, night, site, defence, chests, rubble, people };
}

/**
 * Follows the return value above, so a new part needs no second declaration.
 */
export type BuiltIsland = ReturnType<typeof buildIsland> extends Generator<unknown, infer Built> ? Built : never;
