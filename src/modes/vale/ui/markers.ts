/*
 * Places the signs of the HUD over the world on each update: the arrow to the next goal, fallen
 * friends, target and aim, item labels and the chest prompt, and it announces nooks. World points
 * go through the view's projection to the window; goals and fallen friends that fall outside it
 * are moved to its edge instead. Nothing in the run is changed. What lasts between updates is the
 * chosen goal with its countdown and the set of nooks already announced.
 */
import { fmtNum, t } from '../../../core/i18n';
import { itemIcon, itemName, itemOf, POTION, rarityColor } from '../../../game/vale/items';
import { currentLevel } from '../../../game/vale/layout';
import { chestReady, wantsItem } from '../../../game/vale/loot';
import { heroAt, unitById } from '../../../game/vale/state';
import type { Drop, HeroUnit, TitanLayout, TitanState } from '../../../game/vale/types';
import { spineParam } from '../../../game/vale/walk';
import type { Banners } from './banners';
import { classIcon } from './hudhtml';
import type { HudView, TitanInput } from './input';
import { Sign, type Signs } from './sign';

/** Signs that hang in the world: where to go, who needs help, what lies on the ground. */

interface Goal {
  readonly x: number;
  readonly z: number;
  /** What must be beaten there, -1 for nothing. */
  readonly enc: number;
  readonly along: number;
  /** From so near one sees it, and needs no arrow. */
  readonly near: number;
}
interface Spot {
  readonly x: number;
  readonly y: number;
}

const ARRIVED = 10;
/**
 * Keyed by the layout object itself, so the sorting is done once for each layout, and an entry
 * goes when its layout is no longer used.
 */
const goals = new WeakMap<TitanLayout, readonly Goal[]>();

/** Every fight of a level in the order in which one comes to it. */
function goalsOf(level: TitanLayout): readonly Goal[] {
  const known = goals.get(level);
  if (known) return known;
  // A titan sleeps until somebody stands before him: the arrow leads all the way.
  const points = [...level.packs, ...level.arenas];
  // The index is taken before sorting, because run.encs is read with packs first and arenas after
  // them. With 5 packs, the first arena keeps enc 5 wherever it ends up in the sorted list.
  const made = points
    .map(({ x, z }, enc) => ({
      x,
      z,
      enc,
      along: spineParam(level, x, z),
      near: enc < level.packs.length ? ARRIVED : 0,
    }))
    .sort((a, b) => a.along - b.along);
  goals.set(level, made);
  return made;
}

function nextGoal(run: TitanState, hero: HeroUnit): Goal | null {
  if (run.done !== 0) return null;
  const level = currentLevel();
  const along = spineParam(level, hero.x, hero.z);
  // An encounter whose st is 3 no longer counts as a goal; one without an entry in run.encs still
  // does.
  const open = goalsOf(level).filter(({ enc }) => run.encs[enc]?.st !== 3);
  const { x, z } = level.portal;
  // The portal is the goal only when no fight is open. Otherwise the first open one ahead wins,
  // with 0.2 of slack so that a goal just passed isn't dropped: at 5.1 a goal at 5.0 still counts,
  // at 5.3 it doesn't. If all open ones lie behind, the earliest along the spine is taken.
  return (
    open.find((goal) => goal.along >= along - 0.2) ??
    open[0] ?? { x, z, enc: -1, along: level.spine.length - 1, near: ARRIVED }
  );
}

const CHOOSE_S = 0.25;
/**
 * Arrows stop at side and top; seen and seenTop bound what counts as visible. The visible area is
 * the larger one, so a point may show its true place a little beyond where arrows stop.
 */
const EDGE = { side: 64, top: 92, seen: 40, seenTop: 70 } as const;
const DROP_REACH = 22;
const CHEST_REACH = 7;
const POTION_TONE = '#ff9ab0';

const DOWN = Math.PI / 2;
const distance2 = (a: { x: number; z: number }, b: { x: number; z: number }): number =>
  (a.x - b.x) * (a.x - b.x) + (a.z - b.z) * (a.z - b.z);

const onScreen = (spot: Spot | null): spot is Spot =>
  spot !== null &&
  spot.x >= EDGE.seen &&
  spot.x <= innerWidth - EDGE.seen &&
  spot.y >= EDGE.seenTop &&
  spot.y <= innerHeight - EDGE.seen;

/** A sign at a point of the world, and what is written on it. */
interface Label {
  readonly at: Sign;
  readonly face: Sign;
}
/**
 * The outer element is moved and its first child carries text and colour. The cast relies on the
 * markup having that child.
 */
const labelOf = (at: Sign): Label => ({ at, face: new Sign(at.el.firstElementChild as HTMLElement) });

export class Markers {
  private goal: Goal | null = null;
  /**
   * Starts at 0, so that the first update picks a goal at once.
   */
  private chooseIn = 0;
  private readonly arrow: Sign;
  /**
   * The index is the hero's slot, so the markup must hold these in the order of the slots.
   */
  private readonly fallen: readonly Label[];
  private readonly labels: readonly Label[];
  /** Nooks that were announced. */
  private readonly nooks = new Set<string>();

  constructor(
    private readonly signs: Signs,
    private readonly controls: TitanInput,
    private readonly banners: Banners,
  ) {
    this.arrow = signs.get('.axh-obj i');
    this.fallen = signs.all('.axh-dmk').map(labelOf);
    this.labels = signs.all('.axh-drop').map(labelOf);
  }

  update(run: TitanState, dt: number, view: HudView): void {
    const hero = heroAt(run, run.ctl);
    if (!hero) return;
    this.showGoal(run, hero, dt, view);
    this.showFallen(run, hero, view);
    this.showTarget(run, view);
    this.findNook(run, hero);
    this.showDrops(run, hero, view);
    this.showChest(run, hero, view);
  }

  private showGoal(run: TitanState, hero: HeroUnit, dt: number, view: HudView): void {
    // The goal is chosen anew only every quarter of a second, while its distance and place on the
    // window are worked out on each update.
    this.chooseIn -= dt;
    if (this.chooseIn <= 0) {
      this.chooseIn = CHOOSE_S;
      this.goal = nextGoal(run, hero);
    }
    const { goal } = this;
    const sign = this.signs.get('.axh-obj');
    const busy = run.fight || run.seal >= 0 || run.wipeT > 0;
    // An arena has near 0, so its arrow goes only when the hero stands exactly on the point or a
    // fight, a seal or a wipe hides it. A pack's arrow goes at 10.
    const far = goal ? Math.sqrt(distance2(goal, hero)) : 0;
    if (!goal || busy || far <= goal.near) {
      sign.at(null);
      return;
    }
    const spot = view.screen(goal.x, 2, goal.z);
    const seen = onScreen(spot);
    const edge = seen ? { ...spot, angle: DOWN } : this.edge(view, hero, goal);
    sign.at(edge);
    sign.is('axh-in', seen);
    // The arrow stays at the origin of its sign and only turns. Window y grows downwards, so a
    // quarter turn points down at a goal that is in view.
    this.arrow.at({ x: 0, y: 0 }, edge.angle);
    this.signs.get('.axh-obj span').text(t('axh.obj.m', { n: fmtNum(Math.round(far)) }));
  }

  /** Where the way from the hero to a point leaves the window. */
  private edge(view: HudView, from: HeroUnit, to: { x: number; z: number }): Spot & { angle: number } {
    const [dx, dz] = [to.x - from.x, to.z - from.z];
    const [sin, cos] = [Math.sin(view.yaw()), Math.cos(view.yaw())];
    const length = Math.hypot(dx, dz) || 1;
    // Turns the way on the ground by the camera's yaw into a direction on the window. At yaw 0, a
    // way of (3, 4) becomes (0.6, 0.8).
    const sx = (dx * cos - dz * sin) / length;
    const sy = (dx * sin + dz * cos) / length;
    const [w, h] = [innerWidth, innerHeight];
    let top: number = EDGE.top;
    const panel = this.signs.get('.axh-boss').el;
    // In an upright window an open boss panel pushes the upper border down to 24 pixels beneath
    // it, so that arrows don't lie on the panel.
    if (h >= w && panel.classList.contains('axh-on')) {
      top = Math.max(top, panel.getBoundingClientRect().bottom + 24);
    }
    const reach = (d: number, low: number, middle: number, high: number): number =>
      d === 0 ? Number.POSITIVE_INFINITY : ((d < 0 ? low : high) - middle) / d;
    // Whichever border is met first decides. In a window of 1000 by 800, direction (0.6, 0.8)
    // meets the right border after 727 and the lower one after 420, so the sign sits at (752,
    // 736).
    const k = Math.min(reach(sx, EDGE.side, w / 2, w - EDGE.side), reach(sy, top, h / 2, h - EDGE.side));
    return { x: w / 2 + sx * k, y: h / 2 + sy * k, angle: Math.atan2(sy, sx) };
  }

  private showFallen(run: TitanState, hero: HeroUnit, view: HudView): void {
    this.fallen.forEach(({ at, face }, slot) => {
      const friend = heroAt(run, slot);
      // Only a downed friend out of view gets a sign, and the led hero never gets one for himself.
      const hidden = !friend?.hero.down || friend === hero || onScreen(view.screen(friend.x, 1, friend.z));
      at.at(hidden ? null : this.edge(view, hero, friend));
      if (!hidden) face.text(classIcon(friend.look, '💀'));
    });
  }

  private showTarget(run: TitanState, view: HudView): void {
    const { tgt, aim } = this.controls;
    const foe = tgt >= 0 ? unitById(run, tgt) : undefined;
    // The mark floats above the foe, higher for a larger r: with y 0 and r 1 it hangs at 3. A foe
    // that is gone or dead hides it.
    this.signs.get('.axh-tgt').at(foe?.alive ? view.screen(foe.x, foe.y + 1.8 * foe.r + 1.2, foe.z) : null);
    this.signs.get('.axh-aim').at(aim.on ? view.screen(aim.x, 0, aim.z) : null);
  }

  private findNook(run: TitanState, hero: HeroUnit): void {
    // A nook entered while this holds isn't noted as announced, so its banner can still come later
    // if the hero is there then.
    if (run.done !== 0 || run.fight || run.seal >= 0 || this.banners.showing) return;
    const level = currentLevel();
    level.spurs.forEach(({ cx, cz, cr, bi }, i) => {
      // The level's id is part of the key because the index alone would repeat on another level.
      const key = `${level.id}:${i}`;
      if (this.nooks.has(key) || distance2(hero, { x: cx, z: cz }) > cr * cr) return;
      this.nooks.add(key);
      this.banners.show(`🧭 ${t(`axh.spur.${bi}`)}`, t('axh.spur.sub'), 2.8);
    });
  }

  private showDrops(run: TitanState, hero: HeroUnit, view: HudView): void {
    let used = 0;
    const near = run.drops.filter((drop) => drop.t >= 0.5 && distance2(drop, hero) < DROP_REACH * DROP_REACH);
    // filter has made a new array, so sorting it leaves the order of run.drops alone.
    if (near.length > 1) near.sort((a, b) => distance2(a, hero) - distance2(b, hero));
    for (const drop of near) {
      const label = this.labels[used];
      // Labels are given out from near to far. When they run out, the farther drops go without; a
      // drop out of view uses none up.
      if (!label) break;
      const spot = view.screen(drop.x, 1.5, drop.z);
      if (!onScreen(spot)) continue;
      used++;
      label.at.at(spot);
      nameDrop(label.face, run, hero, drop);
    }
    // Labels left from an earlier update would otherwise stay where they were.
    for (let i = used; i < this.labels.length; i++) this.labels[i]?.at.at(null);
  }

  private showChest(run: TitanState, hero: HeroUnit, view: HudView): void {
    let chosen = -1;
    // Holds the square of the distance and shrinks with each nearer chest that is ready. It starts
    // at 49, so a chest exactly 7 away is out of reach, and of two equally near the first stays.
    let nearest = CHEST_REACH * CHEST_REACH;
    const { chests } = currentLevel();
    if (!hero.hero.down) {
      chests.forEach((chest, i) => {
        const d = distance2(chest, hero);
        if (d >= nearest || !chestReady(run, i)) return;
        nearest = d;
        chosen = i;
      });
    }
    // With nothing chosen the index is -1, which gives undefined and hides the sign.
    const chest = chests[chosen];
    const spot = chest ? view.screen(chest.x, 2.2, chest.z) : null;
    const sign = this.signs.get('.axh-chp');
    sign.at(onScreen(spot) ? spot : null);
    if (!chest) return;
    this.signs.get('.axh-chp span').text(t(run.fight ? 'axi.chestFight' : 'axi.chest'));
    this.signs.get('.axh-chb i').fill(run.chests[chosen] ?? 0);
  }
}

function nameDrop(label: Sign, run: TitanState, hero: HeroUnit, { it }: Drop): void {
  // A wanted potion is marked as good like any other item, but goes without the arrow and has a
  // colour of its own.
  const better = wantsItem(run, hero, it);
  const mark = better && it !== POTION ? ' ▲' : '';
  label.text(`${itemIcon(it)} ${itemName(it)}${mark}`);
  label.colour(it === POTION ? POTION_TONE : rarityColor(itemOf(it)?.r ?? 0));
  label.is('axh-good', better);
}
