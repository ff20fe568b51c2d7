/*
 * Turns the fighters listed for a battle into figures in the scene and gives them their first
 * places. Figures and radii are made for a whole side first, since the formation is worked out
 * from them together. Each fighter is then built, placed, given a bar and, if a boss, connected to
 * its blows. Places are reckoned along and across the battle's axis, and a fighter's start may
 * differ from his home so that he walks in. Shooters on a defended wall are moved last, over the
 * place they had from the formation.
 */
import { Group } from 'three';
import { isFighter, isRigBody } from '../../art/figures/fighter';
import type { Fighter3D } from '../../city/types';
import { clamp } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { FieldFighter, Side } from '../../core/types/battle';
import type { StagePlace } from '../../core/types/battlerecord';
import { isColossus, maxOf } from '../../game/battles/battlefns';
import { bossBlow } from './bossblow';
import { bossRoar, makeBrain } from './bossbody';
import { hide, ORDINARY, setBar } from './fighters';
import { lineFormation, type Standing, waveFormation } from './formation';
import type { BattleShow } from './show';
import type { ShooterLook, ShowFighter, SiegeFormation } from './types';

/** Both sides take their places. */

const HEIGHT = 0.12;
/** How far apart they start when they walk towards each other, by the kind of battle. */
const START_BACK = { formation: 9, plain: 7, defender: 1.5, paced: 9 } as const;

/** Where the sides and the waves of a battle belong. */
export interface Muster {
  /**
   * Null when the battle is no siege; then neither waves nor a wall play a part.
   */
  readonly siege: SiegeFormation | null;
  readonly waves: number;
  readonly spacing: number;
  /**
   * When set, fighters start at home instead of further back; a sally still starts by the wall.
   */
  readonly late: boolean;
}

function radiusOf(fighter: FieldFighter, { body }: Fighter3D): number {
  if (isColossus(fighter)) return 1.4;
  // The figure's own radius goes before the general ones, except for a Colossus.
  const own: unknown = body.userData.rad;
  if (typeof own === 'number') return own;
  if (fighter.mon) return 1.5;
  return fighter.mk ? 0.7 : ORDINARY;
}

function ringSize(fighter: FieldFighter): number {
  if (isColossus(fighter)) return 2.6;
  if (fighter.mon) return 2.4;
  return fighter.mk ? 1.5 : 1;
}

function barHeight(fighter: FieldFighter, { body }: Fighter3D): number {
  // A rigged fighter's bar height counts unless it is zero or absent; then the value stored with
  // the body is tried, and last a default by kind.
  const own: unknown = isFighter(body) && body.barY ? body.barY : body.userData.barY;
  if (typeof own === 'number') return own;
  return fighter.mon ? 4.6 : 2.05;
}

/** Names of guards and guardians are labels. */
const isLabel = (name: string): boolean => name === '#ba' || name.startsWith('#b:');

/**
 * Empty for those who never speak, such as monsters, buildings and labelled guards.
 */
function speechName(show: BattleShow, { name, mon, st }: FieldFighter, shooter: boolean): string {
  const { talk, duel } = show.caps;
  return (talk || duel) && !mon && !st && !shooter && !isLabel(name) ? name : '';
}

/**
 * Compared as text, so a number and the same number written as a string match. Without a match the
 * result is -1.
 */
const waveOf = (show: BattleShow, { u }: FieldFighter): number =>
  show.story?.waves?.findIndex((wave) => wave.u !== undefined && String(wave.u) === String(u)) ?? -1;

/** Among many, nobody can tell whose shadow has a nose: it need not be drawn from the whole figure. */
function takeShadow({ numbered }: BattleShow, { mon, mk, st }: FieldFighter, { body }: Fighter3D): boolean {
  // True means that the figure's own shadow has been switched off on all its parts, so the caller
  // has to note that it needs a simple one. Otherwise nothing is changed.
  if (numbered || mon || mk || st || !body.castShadow) return false;
  body.traverse((part) => {
    part.castShadow = false;
  });
  return true;
}

function newFighter(
  show: BattleShow,
  of: FieldFighter,
  figure: Fighter3D,
  side: Side,
  index: number,
  radius: number,
  wave: number,
): ShowFighter {
  const { g: root, body } = figure;
  // An unknown class fights as melee and counts as human in shape.
  const { attack = 'melee', body: shape } = CLASS_BY_ID[of.cls] ?? {};
  const rig = isRigBody(body);
  const size = ringSize(of);
  const barY = barHeight(of, figure);
  const shooter: ShooterLook | null = body.userData.shot ?? null;
  const giant = isColossus(of);
  // Place and home are still zero until he is stood up. Pace depends on the index and not on
  // chance: 0.9 for the first, 0.98 for the second, at most 1.1. The ring grows with wide bodies:
  // a radius of 1.5 gives 2.74 instead of a monster's usual 2.4. Times of minus infinity mean that
  // he isn't pinned and may start at once.
  return {
    of,
    index,
    side,
    root,
    body,
    stand: show.record?.stage ? new Group() : null,
    x: 0,
    z: 0,
    homeX: 0,
    homeZ: 0,
    face: 0,
    guard: 0,
    row: 0,
    kind: attack,
    radius,
    cls: of.cls,
    fixed: (Boolean(of.mon) && !giant) || isFighter(body),
    max: maxOf(of) || 1,
    ring: body.userData.ghost ? 0 : Math.max(size, (radius + 0.2) / 0.62),
    bar: true,
    share: 1,
    barWide: rig ? 3.2 : 0.9 * size,
    barHigh: rig ? 0.13 : 0.08,
    barY,
    structure: of.st ?? (shooter ? 3 : 0),
    shooter,
    toldHp: of.hp,
    shade: takeShadow(show, of, figure),
    bodyKind: shape === 'egg' || shape === 'ghost' ? shape : 'human',
    hitY: clamp(0.5 * barY, 1, 2.6),
    mech: giant || Boolean(of.mk),
    pace: 0.9 + ((37 * index) % 11) / 50,
    walk: index,
    stride: 0,
    plan: [],
    next: 0,
    lunge: 0,
    lungeX: 0,
    lungeZ: 0,
    recoil: 0,
    recoilX: 0,
    recoilZ: 0,
    kick: 0,
    frozenFor: 0,
    fall: 0,
    down: false,
    groundY: 0,
    pinnedUntil: Number.NEGATIVE_INFINITY,
    pinnedY: 0,
    bodyY: body.position.y,
    footfall: 0,
    deeds: index,
    speaker: speechName(show, of, shooter !== null),
    wave,
    startsAt: Number.NEGATIVE_INFINITY,
    hidden: false,
    grow: 1,
    brain: null,
    thrown: null,
    nextThrow: null,
    dodging: null,
    dragged: null,
    armClip: null,
    ending: null,
    died: false,
  };
}

/** A point along the battle's axis and across it. */
function spotOf({ ax, az, axis: [v, y] }: BattleShow, along: number, across: number): [x: number, z: number] {
  // Across is the axis turned by a right angle. On the axis [1, 0], 3 along and 2 across is the
  // centre plus (3, -2).
  return [ax + v * along + y * across, az + y * along - v * across];
}

/** How far outside his place a fighter starts, to walk in. */
function startBack(show: BattleShow, { siege }: Muster, side: Side, back: number): number {
  if (!siege) return show.record?.formation ? START_BACK.formation : START_BACK.plain;
  if (side !== siege.att) return START_BACK.defender;
  // Attackers in a siege add up their walk, the extra for paced battles, and how far back the
  // formation has them.
  return siege.walk + (show.caps.pace ? START_BACK.paced : 0) + back;
}

function walkIn(show: BattleShow, muster: Muster, fighter: ShowFighter, { off, back }: Standing): void {
  const { siege, late } = muster;
  const { side } = fighter;
  const end = show.endOf[side];
  if (siege?.wall !== undefined && siege.sally && side !== siege.att) {
    // Those who sally start 1.5 nearer the centre than the wall and closer together, at 0.3 of
    // their sideways distance. Their home is left alone, so they spread out as they walk to it.
    [fighter.x, fighter.z] = spotOf(show, end * (siege.wall - 1.5), 0.3 * off);
  } else if (!late) {
    const outward = end * startBack(show, muster, side, back);
    // Only the start moves outward. Home keeps its value, which is what makes him walk in.
    fighter.x += show.axis[0] * outward;
    fighter.z += show.axis[1] * outward;
  }
}

function takePlace(fighter: ShowFighter, { x, z, pin, py: pinnedY = 0 }: StagePlace): void {
  // Home is set too, so nobody leaves the stage's place for one in the formation. Without a pin
  // the time is minus infinity, which is always past.
  Object.assign(fighter, { x, z, homeX: x, homeZ: z, pinnedY, pinnedUntil: pin ?? Number.NEGATIVE_INFINITY });
}

function stand(show: BattleShow, muster: Muster, fighter: ShowFighter, standing: Standing): void {
  const { side, root, stand, of } = fighter;
  const end = show.endOf[side];
  const [v, y] = show.axis;
  [fighter.x, fighter.z] = [fighter.homeX, fighter.homeZ] = spotOf(show, end * standing.sep, standing.off);
  // Faces the centre of the battle; z is negated because turning about y runs from x towards minus
  // z.
  fighter.face = Math.atan2(y * end, -v * end);
  // A place given by the stage replaces the formation's and rules out walking in.
  const place = show.record?.stage?.place?.(side, fighter.index, of);
  if (place) takePlace(fighter, place);
  else if (show.marches && !fighter.fixed) walkIn(show, muster, fighter, standing);
  root.position.set(fighter.x, HEIGHT, fighter.z);
  // Heading is applied outermost in this order, so a lean stays relative to where the body faces.
  if (!isFighter(fighter.body)) fighter.body.rotation.order = 'YXZ';
  fighter.body.rotation.y = fighter.face;
  // On a stage the root sits inside a group of its own, which carries the height of the ground
  // while the root keeps its small offset.
  stand?.add(root);
  show.scene.add(stand ?? root);
}

function wakeBoss(show: BattleShow, fighter: ShowFighter): void {
  const { of, body, structure } = fighter;
  if (isRigBody(body)) {
    body.onImpact = (blow, tx, tz) => bossBlow(show, fighter, blow, tx, tz);
    body.onRoar = () => bossRoar(show, fighter);
  }
  // Neither a Colossus nor a building gets a brain, even if it is listed as a monster.
  if (of.mon && !isColossus(of) && !structure) fighter.brain = makeBrain(show, fighter);
}

/** Makes the figures of one side and puts them where they belong. */
export function musterSide(show: BattleShow, muster: Muster, list: readonly FieldFighter[], side: Side): void {
  const figures = list.map(({ cls, mon, mk }) => show.makeFighter(cls, mon, mk));
  const radii = list.map((fighter, i) => radiusOf(fighter, figures[i] as Fighter3D));
  // Only attackers come in waves, and only when there is more than one; everybody else has wave
  // -1.
  const inWaves = muster.waves > 1 && side === muster.siege?.att;
  const waves = list.map((fighter) => (inWaves ? waveOf(show, fighter) : -1));
  const standing = inWaves
    ? waveFormation(list, radii, waves, muster.waves, muster.spacing)
    : lineFormation(list, Boolean(show.record?.formation), radii);
  // The order of the list is kept, because plans and timeline entries name fighters by their
  // index.
  show.sides[side] = list.map((of, i) => {
    const figure = figures[i] as Fighter3D;
    const fighter = newFighter(show, of, figure, side, i, radii[i] ?? ORDINARY, waves[i] ?? -1);
    stand(show, muster, fighter, standing[i] ?? { sep: 1.6, off: 0, back: 0 });
    wakeBoss(show, fighter);
    setBar(fighter, of.hp);
    // A Colossus is on the field from the start but stays hidden until its parts merge.
    if (isColossus(of)) hide(fighter, true);
    return fighter;
  });
  if (muster.siege?.wall !== undefined && side !== muster.siege.att) manWall(show, side, muster.siege.wall);
}

/** Buildings of the defence stand on the wall, in pairs beside the gate. */
function manWall(show: BattleShow, side: Side, wall: number): void {
  const shooters = show.sides[side].filter(({ shooter }) => shooter);
  // Pairs stand 5 apart until they would reach too far out. Fourteen shooters make seven pairs
  // with a gap of 4, the last at 33. The inner 1 covers a single pair or none.
  const gap = Math.min(5, 24 / Math.max(1, Math.ceil(shooters.length / 2) - 1));
  shooters.forEach((fighter, k) => {
    // Sides alternate outward from the gate: -9, 9, then -14 and 14 at the full gap.
    const across = (k % 2 ? 1 : -1) * (9 + Math.floor(k / 2) * gap);
    [fighter.x, fighter.z] = [fighter.homeX, fighter.homeZ] = spotOf(show, show.endOf[side] * wall, across);
    fighter.root.position.set(fighter.x, HEIGHT, fighter.z);
  });
}
