/*
 * Shows combos from two events: startCombo stores a run in view.combos and begins its ground,
 * sound and name, and pulseCombo finds that run again, shows who is struck and removes it with the
 * last pulse. The run keeps centre and angle from its start, so heroes who walk on don't drag the
 * combo along. Healing goes another way: a relic that covers the place shows it, and rings and
 * sparkles stand in where none does.
 */
import { Vector3 } from 'three';
import { flash, ring } from '../../art/combat/blows';
import type { ComboHero, ComboRun } from '../../art/combat/combo';
import { dist2 } from '../../core/math';
import { COMBO_BY_ID, type Combo } from '../../core/tables/skills';
import type { EventOf } from '../../core/types/events';
import type { CityView } from '../city';
import { struckBy } from '../monsters/monstermove';
import type { MonsterFigure } from '../types';

/** What two heroes do together: its ground, its show, and who is struck by each pulse. */

const CHEST = 1.1;
/** One whose last pulse never came makes room at last. */
const MOST = 12;
const HEAL = 0x7affa8;
const COLORS = { heal: HEAL, zap: 0x9ff4ff, wall: 0xffc050, pull: 0x2fd0b0, mark: 0xff4a3a } as const;

/** A combo under way, as it was when it started. */
export interface ComboShown extends ComboRun {
  /**
   * True when the hero whom the view follows is one of the two.
   */
  readonly mine: boolean;
}

function heroOf({ people: { heroes } }: CityView, id: number): ComboHero | undefined {
  // The place is copied into a new vector, so the run keeps where the hero stood; an unknown id
  // gives undefined and the run goes without him.
  const hero = heroes.get(id);
  return hero && { p: new Vector3(hero.x, CHEST, hero.z), cls: hero.cls };
}

/** Monsters within the combo's reach, at chest height, the nearest first. */
function struckIn(view: CityView, { r }: Combo, { x, z }: Vector3): Vector3[] {
  // Small ones are struck no lower than 0.9: height 1.2 at size 1 gives 0.84 and is raised, at
  // size 2 it gives 1.68.
  const chest = ({ x, z, sc, fy = 1.2 }: MonsterFigure) => new Vector3(x, Math.max(0.9, 0.7 * fy * sc), z);
  return struckBy(view, x, z, r)
    .map(chest)
    .sort((a, b) => dist2(a.x, a.z, x, z) - dist2(b.x, b.z, x, z));
}

function runOf(view: CityView, c: Combo, event: EventOf<'combo'>): ComboShown {
  const { a: first, b: second, m = -1, x, z, tx, tz } = event;
  const ctr = new Vector3(x, 0, z);
  const [a, b] = [heroOf(view, first), heroOf(view, second)];
  const [foe] = struckIn(view, c, ctr);
  return {
    c,
    ctr,
    ...(a && { a }),
    ...(b && { b }),
    tgt: tx === undefined || tz === undefined ? null : new Vector3(tx, 0, tz),
    // A wall rises first toward those whom it shall keep out.
    ang: foe ? Math.atan2(foe.z - z, foe.x - x) : 0,
    size: view.beasts.mons.get(m)?.sc ?? 0.8,
    mine: view.follow === first || view.follow === second,
  };
}

export function startCombo(view: CityView, event: EventOf<'combo'>): void {
  const c = COMBO_BY_ID[event.k];
  if (!c) return;
  const { x, z, m = -1, tx = x, tz = z } = event;
  const run = runOf(view, c, event);
  view.combos.push(run);
  // Runs are added at the end, so the one dropped is the oldest.
  if (view.combos.length > MOST) view.combos.shift();
  view.comboprops?.start(c.id, x, z, { ang: run.ang, m, size: run.size ?? 0.8, tx, tz });
  view.skfx.comboStart(run, run.mine);
  if (c.kind === 'heal') {
    view.skfx.comboSound(x, z);
    if (!view.relics?.covers(x, z)) view.relics?.start(x, z, c.r);
  }
  view.fx.text(x, 3, z, `${c.icon} ${c.name}`, 'skill', 1.6, 0.9);
}

export function pulseCombo(view: CityView, event: EventOf<'comboP'>): void {
  const c = COMBO_BY_ID[event.k];
  if (!c) return;
  const { x, z, n, tx, tz } = event;
  // Pulses carry no id of their run, so it is known by its combo and its centre, to within 0.1, as
  // the distance is squared.
  const place = view.combos.findIndex((one) => one.c === c && dist2(one.ctr.x, one.ctr.z, x, z) < 0.01);
  // With no match the place is -1 and the lookup gives undefined; a bare run then lets the pulse
  // be shown all the same.
  const run: ComboShown = view.combos[place] ?? { c, ctr: new Vector3(x, 0, z), tgt: null, ang: 0, mine: false };
  // Pulses count from 0: of three, number 2 is the last and frees the place. `run` is already in
  // hand, so it can still be drawn.
  if (place >= 0 && n >= c.pulses - 1) view.combos.splice(place, 1);
  const tgt = tx === undefined || tz === undefined ? null : new Vector3(tx, 0, tz);
  const struck = c.kind === 'mark' ? [] : struckIn(view, c, run.ctr);
  const shown = view.skfx.comboPulse({ ...run, tgt }, n, struck, run.mine);
  // A relic sends out its own waves.
  if (c.kind === 'heal') {
    if (view.relics?.covers(x, z)) return;
    ring(view.fx, x, z, HEAL, c.r, 1.2);
    view.fx.sparkle(x, z, HEAL, 26, c.r);
  } else if (!shown)
    for (const point of struck.slice(0, 4)) flash(view.fx, point.x, point.y, point.z, COLORS[c.kind], 0.5, 4);
}
