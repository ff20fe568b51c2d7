/*
 * Turns a tap on the screen into a change of the plan or an order for the fight. `tap` chooses a
 * branch by flag mode and phase, and the branch asks the scene's eye what lies under the finger.
 * While planning, the branches edit `flags`, `drops` and `aims` and then call `rebuildPlan`; in
 * the fight they push orders onto `battle.queue` instead of touching the siege state. `sel`,
 * `selG`, `flagMode` and `tapAt` on the battle carry the player's selection from one tap to the
 * next.
 */
import { inStrip } from '../../core/formulas/courtterrain';
import { t } from '../../core/i18n';
import { percent, segDist, segT } from '../../core/math';
import { COURT_TUNING, isScored, isTrap, SIEGE_FLAGS_MAX } from '../../core/tables/courtgrid';
import type { CourtBuilding } from '../../game/court/siege/types';
import type { CourtBattle } from './battle';
import type { GridPoint } from './camera';
import { freeCell, landingError, rebuildPlan, takeCard } from './plan';
import type { CourtStage } from './types';

/** What a tap on the court means. */

/** Cells around a unit's feet that still mean it, half its own width, and seconds between the taps of a double tap. */
const UNIT_REACH = 0.9;
const BODY = 0.45;
const DOUBLE_TAP = 0.45;
/** Cells beside the strip that still mean it: on a phone it is narrower than a finger. */
const STRIP_REACH = 2;

type Spot = readonly [px: number, py: number];

/**
 * Moats and traps are left out, so neither an engine nor a group can be sent against them.
 */
const canBeHit = ({ k }: CourtBuilding): boolean => k !== 'moat' && !isTrap(k);
/** A wall that a siege tower can dock at. */
const isWall = ({ k }: CourtBuilding): boolean => k === 'wall';

/**
 * Rounds up and shows at least 1: a wait of 0.2 reads 1, one of 3.1 reads 4.
 */
const seconds = (left: number): number => Math.max(1, Math.ceil(left));

function pick(
  { scene, st }: CourtBattle,
  spot: Spot,
  test: (building: CourtBuilding) => boolean,
  near = true,
): CourtBuilding | undefined {
  // Without a scene the id becomes -1, and index -1 of the list is undefined, so callers treat it
  // like any other miss.
  const id = scene?.eye.pickB(st, spot, (b) => scene.topOf(b), test, near) ?? -1;
  return st.b[id];
}

// Flags

export const flagHint = () => t('kk.v.flagHint', { n: percent(COURT_TUNING.flag) });

/** Why no further flag can be set. */
function flagError(battle: CourtBattle): string {
  // The limit is asked first, so its message wins when the gold is short as well. `canFlag` gets
  // the count with the new flag in it: with 2 in use it is asked about 3.
  const flags = battle.flagsInUse();
  if (flags >= SIEGE_FLAGS_MAX) return 'kk.v.flagMax';
  return battle.cfg.canFlag(flags + 1) ? '' : 'kk.v.flagGold';
}

/**
 * While planning, a tap toggles a flag in `battle.flags`; in the fight it can add one, but not
 * take one back. Hitting a scored building ends flag mode even if the flag is then refused, while
 * a miss leaves the mode on for another try.
 */
function flagTap(battle: CourtBattle, spot: Spot): void {
  const target = pick(battle, spot, ({ k }) => isScored(k));
  if (!target) {
    battle.say(flagHint());
    return;
  }
  battle.flagMode = false;
  battle.redraw();
  const { id } = target;
  const planning = battle.phase === 'plan';
  // `delete` answers true if the flag was there, so one call both tests and removes. It comes
  // before the limit check, so a flag can be taken back at the maximum too.
  if (planning && battle.flags.delete(id)) {
    rebuildPlan(battle);
    return;
  }
  if (target.flag) return;
  // A flag ordered but not yet set is still missing from `target.flag`; without this look two
  // quick taps would queue the same flag twice.
  for (const order of battle.waiting()) if (order.k === 'flag' && order.b === id) return;
  const error = flagError(battle);
  if (error) battle.say(t(error, { n: SIEGE_FLAGS_MAX }), true);
  else if (planning) {
    battle.flags.add(id);
    rebuildPlan(battle);
  } else {
    battle.queue.push({ k: 'flag', b: id });
    battle.sfx('horn', 0.3);
  }
}

// Engines

/** True when the engine can be aimed there; a siege tower only docks at walls. */
function mayAim(battle: CourtBattle, card: number, target: CourtBuilding): boolean {
  // Whatever isn't a tower passes. A refused tower is explained to the player here, so callers
  // just return.
  if (battle.st.u[card]?.spec.eng !== 'tower' || isWall(target)) return true;
  battle.say(t('kk.v.aimTower'), true);
  return false;
}

function aimed(battle: CourtBattle): void {
  battle.sfx('click', 0.05);
  battle.say(t('kk.v.aimSet'));
  battle.redraw();
}

// Planning

function landCard(battle: CourtBattle, cell: GridPoint): void {
  // `drops` is the battle's own map, so the second call of `free` below already counts the card
  // that was just set.
  const { drops, cards, sel } = battle;
  const free = (): number => {
    for (let card = 0; card < cards; card++) if (!drops.has(card)) return card;
    return -1;
  };
  // A selected card is moved even if it has its place already. With none selected the lowest
  // unplaced card goes: with 0 and 2 in `drops`, that is 1.
  const card = sel >= 0 ? sel : free();
  if (card < 0) {
    battle.say(t('kk.v.allPlaced'));
    return;
  }
  const landing = freeCell(battle, cell, card, STRIP_REACH);
  if (!landing) {
    battle.say(t(landingError(battle, cell, card)), true);
    return;
  }
  drops.set(card, landing);
  // Takes up the next unplaced card, so that tap after tap sets down one card each; -1 is passed
  // once none is left.
  takeCard(battle, free());
  rebuildPlan(battle);
  battle.sfx('click', 0.05);
}

/**
 * The order of the questions decides what a tap means: a cell with a card picks up that card, then
 * a building aims a selected engine that has its place, and what remains lands a card.
 */
function planTap(battle: CourtBattle, spot: Spot): void {
  const ground = battle.scene?.eye.cellAt(...spot);
  if (!ground) return;
  // Landings are compared by whole cells, so a tap at x 7.8 belongs to cell 7.
  const cell = { x: Math.floor(ground.x), z: Math.floor(ground.z) };
  const { drops, sel, st, aims } = battle;
  for (const [card, { x, z }] of drops) {
    if (x !== cell.x || z !== cell.z) continue;
    takeCard(battle, card);
    battle.sfx('click', 0.05);
    battle.redraw();
    return;
  }
  // An engine must have its place before it can aim; until then the tap falls through to
  // `landCard`.
  if (st.u[sel]?.spec.eng && drops.has(sel)) {
    // On the strip only a wall itself is meant: the engine may be about to move.
    const target = pick(battle, spot, canBeHit, !inStrip(cell.x, cell.z));
    if (target) {
      if (!mayAim(battle, sel, target)) return;
      aims.set(sel, target.id);
      rebuildPlan(battle);
      aimed(battle);
      return;
    }
  }
  landCard(battle, cell);
}

// The fight

/** Whom the finger covers, of several the one in front; else who stands close by. */
function unitAt(battle: CourtBattle, scene: CourtStage, spot: Spot): number {
  // The smaller score wins, and `least` starts at the greatest distance that still counts. A unit
  // standing 0.6 from the point under the finger scores 0.6; one at 1.0 is dropped.
  let best = -1;
  let least = UNIT_REACH;
  for (let card = 0; card < battle.cards; card++) {
    const unit = battle.afield(card) && scene.seen(card);
    const feet = unit && scene.eye.cellAt(...spot, unit.y);
    const head = unit && scene.eye.cellAt(...spot, unit.y + unit.top);
    // Both are falsy too when the card isn't afield or has no drawn figure, so this one test
    // covers those cases.
    if (!feet || !head) continue;
    const { rx, rz } = unit;
    const sight = [rx, rz, feet.x, feet.z, head.x, head.z] as const;
    // The line runs on the grid between the points under the finger at the height of the feet and
    // of the head. A unit within `BODY` of it is covered by the finger and scores by `segT`,
    // negated; otherwise its distance from the feet point counts.
    const away = segDist(...sight) < BODY ? -segT(...sight) : Math.hypot(rx - feet.x, rz - feet.z);
    if (away > least) continue;
    best = card;
    least = away;
  }
  return best;
}

/**
 * Choosing the selected card again clears the selection. `selG` changes only if the unit has a
 * group, so the last group stays ready for orders after a unit is let go.
 */
export function selectUnit(battle: CourtBattle, card: number): void {
  battle.sel = battle.sel === card ? -1 : card;
  const group = battle.st.u[battle.sel]?.grp ?? -1;
  if (group >= 0) battle.selG = group;
  battle.sfx('click', 0.05);
  battle.redraw();
}

function followUnit(battle: CourtBattle, card: number): void {
  // Set outright and not through `selectUnit`: the first tap of the pair has already toggled the
  // selection, and a second toggle would undo it.
  battle.sel = card;
  battle.scene?.eye.followU(card);
  battle.say(t('kk.v.follow', { name: unitName(battle, card) }));
  battle.redraw();
}

export function unitName({ st }: CourtBattle, card: number): string {
  const spec = st.u[card]?.spec;
  return spec?.eng ? t(`kk.eng.${spec.eng}`) : (spec?.name ?? '?');
}

function aimEngine(battle: CourtBattle, spot: Spot): void {
  const { st, sel } = battle;
  const engine = battle.afield(sel);
  const target = engine && pick(battle, spot, canBeHit);
  if (!target || !mayAim(battle, sel, target)) return;
  // `aimCd` is a moment, not a remaining time: 12.4 against a `st.t` of 10 leaves 2.4, shown as 3.
  if (engine.aimCd > st.t) {
    battle.say(t('kk.v.aimCd', { n: seconds(engine.aimCd - st.t) }), true);
    return;
  }
  battle.queue.push({ k: 'aim', u: sel, b: target.id });
  aimed(battle);
}

function sendGroup(battle: CourtBattle, spot: Spot): void {
  const { st, selG: g } = battle;
  const target = pick(battle, spot, canBeHit);
  if (!target) return;
  // A group without an entry counts as ready from time 0.
  const wait = (st.focusCd[g] ?? 0) - st.t;
  // Units numbered `nHero` or above don't count, so a group with none but those afield is reported
  // as empty.
  const fights = st.u.some(({ i, grp }) => i < st.nHero && grp === g && battle.afield(i));
  if (wait > 0) battle.say(t('kk.v.cd', { g: g + 1, n: seconds(wait) }), true);
  else if (!fights) battle.say(t('kk.v.grpEmpty', { g: g + 1 }), true);
  else {
    battle.queue.push({ k: 'focus', g, b: target.id });
    battle.sfx('click', 0.05);
  }
}

function fightTap(battle: CourtBattle, spot: Spot): void {
  const { scene } = battle;
  if (!scene?.eye.cellAt(...spot)) return;
  // Units are asked before buildings, so a figure in front of a wall takes the tap. Selecting
  // works even while the battle isn't `live`; aiming and sending don't.
  const unit = unitAt(battle, scene, spot);
  if (unit >= 0) {
    // The earlier tap is read out before the next line overwrites it. A third quick tap pairs with
    // the second and follows the unit again.
    const { tapAt, now } = battle;
    battle.tapAt = { unit, time: now };
    if (tapAt.unit === unit && now - tapAt.time < DOUBLE_TAP) followUnit(battle, unit);
    else selectUnit(battle, unit);
  } else if (!battle.live) return;
  else if (battle.st.u[battle.sel]?.spec.eng) aimEngine(battle, spot);
  else sendGroup(battle, spot);
}

export function tap(battle: CourtBattle, px: number, py: number): void {
  const spot = [px, py] as const;
  const { phase, flagMode } = battle;
  // Taps in other phases are dropped. Flag mode is asked before the phase and so takes the tap in
  // both.
  if (phase !== 'plan' && phase !== 'fight') return;
  if (flagMode) flagTap(battle, spot);
  else if (phase === 'plan') planTap(battle, spot);
  else fightTap(battle, spot);
}
