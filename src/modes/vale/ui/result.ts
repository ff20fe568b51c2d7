/*
 * Builds the screen shown after a run and the pieces it is made of, such as hero cards, titan rows
 * and buttons. showRunResult first hands the run to recordRun, then turns its statistics, the
 * record given back and a hash of the state into one piece of HTML. Slots tie it together: a
 * hero's index in run.units is also his index in the statistics, as an arena's index is in bossT.
 * A single listener then passes the first button pressed to the matching hook.
 */
import { heroPicture } from '../../../art/pictures/lord';
import { askPictures } from '../../../art/pictures/pictures';
import type { CueName } from '../../../art/sound/cues';
import { esc } from '../../../core/esc';
import { fmtNum, fmtPct, t } from '../../../core/i18n';
import { isBossId } from '../../../game/vale/foes';
import { hashText, stateHash } from '../../../game/vale/hash';
import { itemIcon, itemName, itemOf, rarityColor } from '../../../game/vale/items';
import { currentLevel } from '../../../game/vale/layout';
import { isHero } from '../../../game/vale/state';
import type { HeroUnit, RunStats, TitanState } from '../../../game/vale/types';
import { textButton } from '../../../windows/kit/kit';
import { recordRun, runTimeText } from '../records';
import type { SkinOf } from '../worn';
import { classIcon } from './hudhtml';
import { bossName, titanPicture } from './names';

/** How a run went. */

const HARDEST = 3;

/**
 * At most one of again, change and exit is called for each screen, and the screen doesn't remove
 * itself.
 */
export interface ResultHooks {
  /** The same four once more, at this difficulty. */
  again(diff: number): void;
  /** Others, or another difficulty. */
  change(): void;
  exit(): void;
  sfx(cue: CueName): void;
  readonly skin: SkinOf;
}

/** A screen over the last picture of the run. */
export function resultScreen(root: HTMLElement, html: string): HTMLElement {
  const screen = document.createElement('div');
  screen.className = 'axf-res';
  // The HTML goes in as it stands, so names must be escaped by whoever builds it.
  screen.innerHTML = `<div class="axf-rbox panel">${html}</div>`;
  // Appended before the pictures are asked for, so their places are already in the page by then.
  root.append(screen);
  askPictures(screen);
  return screen;
}

/**
 * The name is what the click handlers look for in data-axp.
 */
export const resultButton = (name: string, text: string, cls = '', more = ''): string =>
  textButton('axp', name, '', text, { cls, attrs: more });

export function bossRow(icon: string, name: string, value: string, beaten: boolean): string {
  return `<div class="axf-boss${beaten ? ' ok' : ''}"><i>${icon}</i><span>${name}</span><b>${value}</b></div>`;
}

const row = (icon: string, label: string, value: number): string =>
  `<div><span>${icon} ${t(label)}</span><b>${fmtNum(Math.round(value))}</b></div>`;

/** What a hero dealt, healed and took. */
export const deedRows = ({ dmg, heal, taken }: RunStats, slot: number): string =>
  row('⚔️', 'ax.res.dmg', dmg[slot] ?? 0) +
  row('💚', 'ax.res.heal', heal[slot] ?? 0) +
  row('🛡️', 'ax.res.taken', taken[slot] ?? 0);

export function healthRow({ hero, hp, maxHp, alive }: HeroUnit): string {
  // Rounded up, so that a hero still on his feet never shows 0: 1 of 900 gives 1, not 0. One who
  // is down counts as fallen even while alive is set.
  const health =
    hero.down || !alive
      ? `<span>💀</span><b>${t('axk.res.fell')}</b>`
      : `<span>❤️ ${t('axk.res.hp')}</span><b>${fmtPct(Math.ceil((100 * hp) / maxHp))}</b>`;
  return `<div>${health}</div>`;
}

export function heroCard({ hero, look }: HeroUnit, skin: SkinOf, rows: string, badge = '', cls = ''): string {
  const { name, level } = hero.spec;
  // The name is escaped here, while rows and badge are taken as finished HTML.
  const title = `<i>${heroPicture(classIcon(look), look, name, skin(hero.spec))}</i><b>${esc(name)}</b><small>${t('ui.common.lvShort')} ${level}</small>${badge}`;
  return `<div class="axf-hero ${cls}"><div class="axf-hn">${title}</div>${rows}</div>`;
}

/**
 * Damage taken counts half: 1000 dealt, 200 healed and 600 taken make 1500. A slot without numbers
 * counts as 0.
 */
const runScore = ({ dmg, heal, taken }: RunStats, slot: number): number =>
  (dmg[slot] ?? 0) + (heal[slot] ?? 0) + 0.5 * (taken[slot] ?? 0);

/** The slot of whoever did most, -1 when nobody did anything. */
function bestHero({ stats }: TitanState): number {
  const scores = [0, 1, 2, 3].map((slot) => runScore(stats, slot));
  const most = Math.max(...scores);
  // Of two equal scores the lower slot wins, since indexOf finds the first.
  return most > 0 ? scores.indexOf(most) : -1;
}

/** What a titan has left whom the party was fighting at the end; nothing when he was whole. */
function healthLeft({ units }: TitanState, boss: string): string {
  // Gives a dash when no living unit is this titan, and also when he has lost no health.
  const titan = units.find(({ alive, foe }) => alive && foe?.def === boss);
  return titan && titan.hp < titan.maxHp ? `❤️ ${fmtPct(Math.ceil((100 * titan.hp) / titan.maxHp))}` : '—';
}

const gear = (id: string): string => {
  // An id without an item, such as that of an empty place, becomes a dot, so the row keeps its
  // length.
  const item = itemOf(id);
  return item
    ? `<i style="border-color:${rarityColor(item.r)}" title="${esc(itemName(id))}">${itemIcon(id)}</i>`
    : '<i>·</i>';
};

export function showRunResult(root: HTMLElement, run: TitanState, hooks: ResultHooks): HTMLElement {
  const { stats, diff, time, wipes, tick } = run;
  const won = run.done === 1;
  const { arenas } = currentLevel();
  const felled = stats.bossT.filter((at) => at >= 0).length;
  // Called once for each screen. The line about records further down is written from what comes
  // back here, not from the run.
  const { record, best } = recordRun(diff, won, time, felled);
  const star = bestHero(run);

  // Rows follow the arenas of the current level, so that level must still be the one the run was
  // played on. An arena without an entry counts as not beaten.
  const bosses = arenas.map(({ boss }, i) => {
    const at = stats.bossT[i] ?? -1;
    const name = bossName(run, boss);
    const sign = isBossId(boss) ? titanPicture(boss) : '💀';
    return bossRow(sign, name, at >= 0 ? runTimeText(at) : healthLeft(run, boss), at >= 0);
  });
  // A unit that isn't a hero gives an empty string instead of being filtered out, which would
  // shift the slots of those after him.
  const heroes = run.units.slice(0, 4).map((unit, slot) => {
    if (!isHero(unit)) return '';
    const badge = slot === star ? `<em class="axf-mvp">${t('ax.res.mvp')}</em>` : '';
    const rows = deedRows(stats, slot) + row('💫', 'ax.res.downs', stats.downs[slot] ?? 0);
    const found = `<div class="axf-eq">${unit.hero.eq.map(gear).join('')}</div>`;
    return heroCard(unit, hooks.skin, rows + found, badge, badge && 'mvp');
  });
  const { wins, runs } = record;
  const records =
    wins > 0
      ? t('ax.res.rec', { best: runTimeText(record.best), wins, runs })
      : t('ax.res.recNone', { runs, b: record.bosses });
  const title = won ? `🏆 ${t('ax.res.win')}` : `🏳️ ${t('ax.res.quit')}`;
  const news = best ? ` <em class="axf-new">${t('ax.res.newRec')}</em>` : '';
  // For those who compare two runs step by step.
  const hash = t('ax.res.hash', { h: hashText(stateHash(run)), n: String(tick) });
  const sum = `<span>${t('ax.title')} · ${t(`ax.diff.${diff}`)}</span><span>⏱ ${runTimeText(time)}</span><span>💀 ${felled}/${arenas.length}</span><span>☠ ${t('ax.res.wipes')} ${wipes}</span>`;
  const loot = t('axi.res', { c: stats.chests, i: stats.items, p: stats.pots });
  // Offered only after a win and below the hardest level: a win at 2 offers 3, a win at 3 offers
  // nothing.
  const harder =
    won && diff < HARDEST ? resultButton('harder', `⚔️ ${t('ax.res.harder', { diff: t(`ax.diff.${diff + 1}`) })}`) : '';
  const screen = resultScreen(
    root,
    `<h2>${title}${news}</h2><p class="axf-rsum">${sum}<span>${loot}</span></p><div class="axf-bosses">${bosses.join('')}</div><div class="axf-heroes">${heroes.join('')}</div><p class="axf-rec">${records}<span class="muted">${t('ax.res.note')}</span><small class="muted">${hash}</small></p><div class="acts">${resultButton('again', `🔁 ${t('ax.res.again')}`)}${resultButton('change', `👥 ${t('ax.res.change')}`)}${harder}${resultButton('exit', `🏰 ${t('ax.res.exit')}`, 'gold')}</div>`,
  );
  // Set by the first press that counts, so a double click can't start two runs or leave twice.
  let left = false;
  screen.addEventListener('click', ({ target }) => {
    // A click may land on something inside the button, so the nearest element around it with an
    // action is taken. Clicks elsewhere do nothing.
    const pressed = target instanceof Element ? target.closest<HTMLElement>('[data-axp]') : null;
    if (!pressed || left) return;
    left = true;
    hooks.sfx('click');
    const { axp } = pressed.dataset;
    // Whatever is neither exit nor change starts a run again, one level up only for harder.
    if (axp === 'exit') hooks.exit();
    else if (axp === 'change') hooks.change();
    else hooks.again(axp === 'harder' ? diff + 1 : diff);
  });
  return screen;
}
