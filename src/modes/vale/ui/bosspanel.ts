/*
 * Draws the bar of the fight from the state of the run, frame by frame. `update` looks for guards
 * first, then for a titan, and hides the bar if there is neither. `shown` remembers whose bar
 * hangs, so that name and phase marks are written when it changes, while health, stagger and cast
 * follow the run. An interrupt is the one thing learned from events: `tell` starts a flash, and
 * `showBoss` lets it run out.
 */
import { fmtPct, t } from '../../../core/i18n';
import { isBossId, TITAN_BOSSES } from '../../../game/vale/foes';
import { currentLevel } from '../../../game/vale/layout';
import { arenaEncounter, isFoe, unitById } from '../../../game/vale/state';
import type { FoeUnit, RunEvent, TitanState } from '../../../game/vale/types';
import { bossName, guardsName } from './names';
import type { Signs } from './sign';

/** The titan of the fight: its health, what it is about to do, and how near it is to staggering. */

const FLASH_S = 0.9;
/**
 * Negative like `GUARDS`, so that neither is mistaken for a unit, whose id `showGuards` expects
 * above 0.
 */
const NONE = -1;
/** Stands for all guards of a passage. */
const GUARDS = -2;

/** The titan who is being fought. */
function currentBoss(run: TitanState): FoeUnit | undefined {
  const fighting = (arena: number): boolean => run.encs[arenaEncounter(run, arena)]?.st === 2;
  // A sealed arena goes first, whatever its encounter's state; otherwise the first one being
  // fought counts.
  const arena = run.seal >= 0 ? run.seal : currentLevel().arenas.findIndex((_, i) => fighting(i));
  if (arena < 0) return undefined;
  for (const id of run.encs[arenaEncounter(run, arena)]?.ids ?? []) {
    const unit = unitById(run, id);
    if (unit?.alive && unit.kind === 'boss' && isFoe(unit)) return unit;
  }
  return undefined;
}

/**
 * The check for an empty list also protects `showGuards`, which divides by its length.
 */
const guardsFight = (run: TitanState): boolean =>
  run.gs.length > 0 &&
  currentLevel().arenas.some(({ boss }, i) => boss === 'guards' && run.encs[arenaEncounter(run, i)]?.st === 2);

export class BossPanel {
  private shown = NONE;
  /** Pale health that follows the real one. */
  private trail = 1;
  private flash = 0;

  constructor(private readonly signs: Signs) {}

  /** The bar of a titan or of guards is on the screen. */
  get hangs(): boolean {
    return this.shown !== NONE;
  }

  tell(event: RunEvent): void {
    // Compared with the bar of the last frame, since events are told before `update`. An interrupt
    // of somebody else makes no flash.
    if (event.k === 'interrupt' && event.id === this.shown) this.flash = FLASH_S;
  }

  update(run: TitanState, dt: number): void {
    const guards = guardsFight(run);
    const boss = guards ? undefined : currentBoss(run);
    this.signs.get('.axh-boss').is('axh-on', guards || boss !== undefined);
    if (guards) this.showGuards(run, dt);
    else if (boss) this.showBoss(run, boss, dt);
    else this.shown = NONE;
  }

  private enter(id: number, name: string, ticks: readonly number[]): void {
    this.shown = id;
    // The pale bar starts full, so whoever enters wounded is seen losing that health.
    this.trail = 1;
    this.flash = 0;
    this.signs.get('.axh-bn b').text(name);
    this.signs.get('.axh-enr').text(`🔥 ${t('axh.enrage')}`);
    const marks = ticks.map((share) => {
      const mark = document.createElement('i');
      mark.style.left = `${100 * share}%`;
      return mark;
    });
    this.signs.get('.axh-bticks').el.replaceChildren(...marks);
  }

  private showGuards(run: TitanState, dt: number): void {
    if (this.shown !== GUARDS) this.enter(GUARDS, guardsName(run), []);
    let health = 0;
    let standing = 0;
    // The fallen add nothing but still count in the division below. Of four guards, two unhurt,
    // one at half and one dead give 2.5 / 4 = 0.625, shown as 63 percent with 3 of 4 standing.
    for (const { id, dead } of run.gs) {
      const unit = dead || id <= 0 ? undefined : unitById(run, id);
      if (!unit?.alive || unit.maxHp <= 0) continue;
      health += Math.max(0, unit.hp / unit.maxHp);
      standing++;
    }
    const { signs } = this;
    signs.get('.axh-bn small').text(t('axk.standing', { n: standing, m: run.gs.length }));
    signs.get('.axh-boss').is('axh-rage', false);
    signs.get('.axh-bstg').is('axh-on', false);
    signs.get('.axh-cast').is('axh-on', false);
    this.showHealth(health / run.gs.length, dt);
  }

  private showHealth(share: number, dt: number): void {
    // Healing lifts the pale bar at once; damage lets it sink by a part of the gap. From 1 towards
    // 0.5 with `dt` 0.1 it loses 0.5 * 0.25 and stands at 0.875. The least step of 0.002 makes it
    // arrive at last.
    if (share >= this.trail) this.trail = share;
    else this.trail -= Math.max(0.002, (this.trail - share) * Math.min(1, 2.5 * dt));
    this.signs.get('.axh-bfl').fill(share);
    this.signs.get('.axh-btr').fill(this.trail);
    // Rounded up, so a titan with a sliver of health left doesn't read as 0.
    this.signs.get('.axh-bpct').text(fmtPct(Math.ceil(100 * share)));
  }

  private showBoss(run: TitanState, boss: FoeUnit, dt: number): void {
    const { signs } = this;
    const { foe, hp, maxHp, st } = boss;
    if (this.shown !== boss.id) {
      this.enter(boss.id, bossName(run, foe.def), isBossId(foe.def) ? TITAN_BOSSES[foe.def].phases : []);
      signs.get('.axh-bn small').text(t(`axb.title.${foe.def}`));
    }
    this.showHealth(maxHp > 0 ? Math.max(0, hp / maxHp) : 0, dt);
    signs.get('.axh-boss').is('axh-rage', foe.enraged);
    const stunned = st.stun > 0;
    signs.get('.axh-bstg').is('axh-on', foe.stgMax > 0);
    signs.get('.axh-bstg').is('axh-full', stunned);
    signs.get('.axh-bstg i').fill(stunned ? 1 : foe.stg / Math.max(1, foe.stgMax));
    this.flash = Math.max(0, this.flash - dt);
    const { cast } = foe;
    // After an interrupt the cast bar stays for the flash, filled, and tells what happened. A new
    // cast takes it over at once.
    signs.get('.axh-cast').is('axh-on', cast !== null || this.flash > 0);
    signs.get('.axh-cast').is('axh-int', cast === null && this.flash > 0);
    signs.get('.axh-cast i').fill(cast && cast.dur > 0 ? cast.t / cast.dur : 1);
    if (cast) signs.get('.axh-cast span').text(t(`axb.ab.${cast.ab}`));
    else if (this.flash > 0) signs.get('.axh-cast span').text(t(stunned ? 'axh.stagger' : 'axh.interrupt'));
  }
}
