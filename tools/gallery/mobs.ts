/*
 * Poses monster models at chosen moments and hands them to the stage as labelled variants.
 * showMobs splits its two strings into monster ids and `moment:value` pairs, and builds a fresh
 * model for each pair. A moment named in ACTS goes through inFight, the others through inValley.
 * Both wait for the model file before they pose anything, and the models are built one after
 * another.
 */
import { MeshLambertMaterial, type Object3D } from 'three';
import { makeCreature } from '../../src/art/figures/creature';
import { loadGlb } from '../../src/art/figures/glb';
import { makeMobBoss } from '../../src/art/figures/mobboss';
import { MONSTERS } from '../../src/core/tables/monsters';
import { showOnStage } from './stage';
import type { Variant } from './variants';

/** Monsters from model files: as they walk and bite in the valley, and what the bosses among them do in their fight. */

const VALLEY = 'stand,walk:0.8,walk:3.9,bite:0.5';
const FIGHT = 'attack:0.34,attack:0.5,combo:0.52,combo:0.66,skill:0.45,skill:0.62,die:0.3,die:1';
/** Seconds of each act. */
const ACTS = { attack: 1, combo: 1.5, skill: 2, die: 2.4 } as const;
/** As large as the city draws a monster of size 1. */
const NEAR = 1.2;

/**
 * Only the first id decides: in `a,b` the second is not looked at. An unknown id answers false.
 */
export const isMob = (ids: string): boolean => ids === 'mobs' || MONSTERS[ids.split(',')[0] ?? '']?.mob !== undefined;

const material = new MeshLambertMaterial({ vertexColors: true });

async function inValley(id: string, moment: string, value: number): Promise<Object3D> {
  const { mob = '', r = 1 } = MONSTERS[id] ?? {};
  const creature = makeCreature(mob, material);
  if (!creature) throw new Error(`${id} has no model file.`);
  creature.scale.setScalar(NEAR * r);
  await loadGlb(mob);
  // Sixty steps of 0.02 bring the creature into its gait, or to rest, before the wanted phase is
  // set.
  for (let i = 0; i < 60; i++) creature.animate(0.02, 0, moment === 'walk', false, 0);
  Object.assign(creature, { phase: value });
  const bites = moment === 'bite';
  // A walk gets a step of 0 here, so this call adds no time to the phase just set; `bite:0.5`
  // passes 0.5 / 3, about 0.17.
  creature.animate(bites ? value / 3 : 0, 0, moment === 'walk', bites, bites ? 1 : 0);
  return creature;
}

/** Bosses read the clock: it is set forward to the moment, and they stay in its pose. */
async function inFight(id: string, act: keyof typeof ACTS, value: number): Promise<Object3D> {
  const { mob = '' } = MONSTERS[id] ?? {};
  const boss = makeMobBoss(mob);
  if (!boss) throw new Error(`${id} has no fight of its own.`);
  await loadGlb(mob);
  const clock = performance.now;
  boss.play(act);
  const then = performance.now() + 1000 * ACTS[act] * value;
  // The clock stands at the wanted share of the act: `combo:0.52` is 1000 × 1.5 × 0.52 = 780 ms
  // after play. Nothing is awaited until the real clock is back, so no other code runs with the
  // frozen one.
  performance.now = () => then;
  boss.tick();
  performance.now = clock;
  boss.traverse((part) => {
    // The renderer calls this hook for what it draws; emptied, it cannot move the pose on.
    part.onBeforeRender = () => {};
  });
  return boss;
}

const isAct = (moment: string): moment is keyof typeof ACTS => Object.hasOwn(ACTS, moment);

export async function showMobs(wish: string, how: string): Promise<void> {
  const all = Object.keys(MONSTERS).filter((id) => makeCreature(MONSTERS[id]?.mob, material));
  const variants: Variant[] = [];
  for (const id of wish === 'mobs' ? all : wish.split(',')) {
    const poses = makeMobBoss(MONSTERS[id]?.mob) ? `${VALLEY},${FIGHT}` : VALLEY;
    for (const each of (how === 'poses' ? poses : how || 'stand').split(',')) {
      const [moment = '', value = '1'] = each.split(':');
      const model = await (isAct(moment) ? inFight(id, moment, Number(value)) : inValley(id, moment, Number(value)));
      variants.push({ label: `${id} ${each}`, model });
    }
  }
  showOnStage(variants, 'three', true);
}
