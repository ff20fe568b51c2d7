/*
 * Picks the tower that the King watches and turns his throne, the floating eye and its beam
 * towards it. Each step looks up the team's id, finds its tower, turns the throne, and then either
 * hides the parts or places them and tells the news. The order matters: the beam by day starts at
 * the gem of the throne as just turned, and the beam at night ends at the eye as just placed. What
 * lasts between frames is kept in view.eye.
 */
import { Group, Mesh, MeshBasicMaterial, type Sprite, Vector3 } from 'three';
import { beam as beamFx } from '../../art/combat/beams';
import { ring } from '../../art/combat/blows';
import { GATE_TEAL } from '../../city/gates/cubegate';
import { t as text } from '../../core/i18n';
import { wrapAngle } from '../../core/math';
import type { CubeRoundResult } from '../../core/types/cube';
import { isEyeDay } from '../../game/cube/record';
import { banner, feed } from './hud';
import { crossed } from './marks';
import { eyeBeamMesh, eyePillar, eyeSprite } from './paintings';
import { throneGemGeometry, throneGeometry } from './props/plaza';
import type { Ground, PhaseMoment, TowerView } from './types';
import type { CubeRealmView } from './view';
import { isSeen, play, teamName } from './viewkit';

/** The King's Eye: by day it marks the tower that he will pound, at night the one that he is pounding. */

const THRONE_Z = -17;

/** It sits in the gem of his throne. */
export class KingsEye {
  /** Place of the tower that it watches, -1 for none. */
  tower = -1;
  readonly throne: Group;
  readonly gem = new MeshBasicMaterial({ color: GATE_TEAL });
  /** How far the throne has turned. */
  turned = 0;
  /** Made when it first opens. */
  sprite: Sprite | null = null;
  beam: Mesh | null = null;
  pillar: Mesh | null = null;

  constructor({ scene, look, shadows, island }: Ground) {
    const body = new Mesh(throneGeometry(), look.lit);
    body.castShadow = body.receiveShadow = shadows;
    // The gem has an unlit material of its own, so light and shadow on the island do not change
    // its colour.
    this.throne = new Group().add(body, new Mesh(throneGemGeometry(), this.gem));
    this.throne.position.set(0, island.heightAt(0, THRONE_Z), THRONE_Z);
    scene.add(this.throne);
  }
}

/**
 * Seconds into the day before the Eye opens; at night there is no such wait.
 */
const OPENS = 4;
/** At night the King looks up once he is on his feet. */
const GLANCE = 7.4;
/**
 * In the throne's own coordinates, so it has to go through localToWorld before use.
 */
const GEM = [0, 5.3, -1.1] as const;

interface EyeNight {
  readonly i: number;
  readonly open: boolean;
  readonly night: boolean;
  readonly boss: boolean;
  readonly round: CubeRoundResult | null;
}

/** Id of the tower under the Eye, undefined for none. */
function watched(view: CubeRealmView, { i, open, night, boss, round }: EyeNight): number | undefined {
  if (!open) return undefined;
  // At night it needs the boss, and it ends once his figure is gone. By day the round's own choice
  // comes before that of the run.
  if (night) return boss && !view.king.figure?.gone ? round?.kr?.t : undefined;
  return isEyeDay(i) ? (round?.kt ?? view.run?.kt) : undefined;
}

/**
 * Scratch vectors, overwritten each time the beam is placed; don't keep a reference to them.
 */
const from = new Vector3();
const to = new Vector3();

function turnThrone(view: CubeRealmView, dt: number, tower: TowerView | undefined): void {
  const { throne } = view.eye;
  // With x before z, atan2 gives the turn that points the throne's +z at the tower: one straight
  // along +x gives a quarter turn. With no tower it goes back to 0.
  const wanted = tower ? Math.atan2(tower.x - throne.position.x, tower.z - throne.position.z) : 0;
  // The inner wrap takes the shorter way round: from 3.0 to -3.0 it turns on by about 0.28 instead
  // of back by 6. A step of 0.05 seconds covers 6% of what is left, and the cap at 1 prevents
  // overshooting in a long frame.
  view.eye.turned = wrapAngle(view.eye.turned + wrapAngle(wanted - view.eye.turned) * Math.min(1, 1.2 * dt));
  throne.rotation.y = view.eye.turned;
}

function showEye(view: CubeRealmView, tower: TowerView, night: boolean): void {
  // The three parts are made together, so the sprite alone tells whether they exist.
  if (!view.eye.sprite) {
    view.eye.sprite = eyeSprite();
    view.eye.pillar = eyePillar();
    view.eye.beam = eyeBeamMesh();
    view.scene.add(view.eye.sprite, view.eye.pillar, view.eye.beam);
  }
  const { sprite, pillar, beam } = view.eye;
  const { time } = view;
  // Only whole floors count, half a unit each: a top of 10.7 gives 5 + 4.8 = 9.8, give or take
  // 0.25 for the bobbing.
  const y = Math.floor(tower.top) * 0.5 + 4.8 + 0.25 * Math.sin(1.6 * time);
  sprite.visible = true;
  sprite.position.set(tower.x, y, tower.z);
  sprite.scale.setScalar(2.75 + 0.15 * Math.sin((night ? 6 : 3) * time));
  if (pillar) {
    pillar.visible = !view.low;
    pillar.position.set(tower.x, y + 20, tower.z);
  }
  if (!beam) return;
  beam.visible = !view.low && !night;
  if (!beam.visible) return;
  // The throne has just been turned, and three would refresh its matrix only when rendering;
  // without this the beam would start where the gem was before.
  view.eye.throne.updateWorldMatrix(true, false);
  view.eye.throne.localToWorld(from.set(...GEM));
  to.set(tower.x, y, tower.z);
  beam.position.copy(from);
  // lookAt points the mesh's +z at the eye, which is why the distance goes into the z scale.
  beam.lookAt(to);
  beam.scale.set(0.12, 0.12, from.distanceTo(to));
}

function tellDay(view: CubeRealmView, tower: TowerView): void {
  const team = teamName(tower);
  banner(view, text('kupv.eyeBan', { team }), 'boss', 3.5);
  feed(view, text('kupv.f.eye', { team }), tower.place, true);
  play(view, 'kupGrowl');
  if (!isSeen(view, tower.x, tower.z)) return;
  view.fx.sparkle(tower.x, tower.z, 0xff3a2a, 16, tower.cubes.half + 1.5, 0.5);
  ring(view.fx, tower.x, tower.z, 0xff3a2a, tower.cubes.half + 4);
}

function tellNight(view: CubeRealmView, tower: TowerView): void {
  feed(view, text('kupv.f.eyeNight', { team: teamName(tower) }), tower.place, true);
  const { x, y, z } = view.king.crownAt;
  const eye = view.eye.sprite?.position;
  if (eye && !view.low) beamFx(view.fx, [x, y, z], [eye.x, eye.y, eye.z]);
}

export function stepEye(
  view: CubeRealmView,
  dt: number,
  { seconds: t, index: i, running: open, night, king: boss, round }: PhaseMoment,
): void {
  const id = watched(view, { i, open, night, boss, round });
  // Compared with undefined, because an id of 0 would count as false.
  const tower = id !== undefined && (night || t >= OPENS) ? view.towers.find((one) => one.id === id) : undefined;
  view.eye.tower = tower ? tower.place : -1;
  turnThrone(view, dt, tower);
  if (!tower) {
    for (const part of [view.eye.sprite, view.eye.pillar, view.eye.beam]) if (part) part.visible = false;
    return;
  }
  showEye(view, tower, night);
  // The tower is set from the frame in which t reaches OPENS, so it is already there when that
  // moment is crossed.
  if (!night && crossed(view, OPENS)) tellDay(view, tower);
  if (night && view.king.figure?.group.visible && crossed(view, GLANCE)) tellNight(view, tower);
}
