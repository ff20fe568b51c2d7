/*
 * Paints the card of the chosen squad and handles taps on it. The choice is an id in
 * `view.beside.squad`; each paint looks that id up in the scene it is given, so the card follows
 * the squad's state and closes once the squad can't be shown. Taps clear the choice or hand the
 * squad's zone to `focusZone`, then repaint, while `toMine` picks a squad of the player's and
 * opens its card the same way.
 */
import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { durationText } from '../../core/timefmt';
import type { KeepState } from '../../net/records/keep';
import { keepZoneName } from '../../windows/keep/keeplabels';
import { mergeHtml } from '../../windows/kit/morph';
import { focusZone } from './fight';
import { TOKEN_COLORS } from './looks';
import { lookAtZone } from './panel';
import { type KeepScene, tagColor } from './records';
import { type KeepLiveView, sceneOf, sfx } from './view';

/** Who the chosen squad is, what it does, and how its heroes are. */

export type Squad = KeepState['squads'][number];

function status({ k, gw }: KeepState, squad: Squad, now: number) {
  const { st, arr, gate } = squad;
  const span = (ms: number) => durationText(Math.max(1000, ms));
  const [to, here] = [keepZoneName(k, gate), keepZoneName(k, squad.zone)];
  if (st === 'march') {
    // The last `gw` of a march counts as landed: with `arr` 200,000 and `gw` 20,000 the text
    // changes at 180,000, yet both texts count down to `arr`.
    const landed = now >= arr - gw;
    return t(landed ? 'klv.sq.walk' : 'klv.sq.fly', { zone: to, left: span(arr - now) });
  }
  if (st === 'camp') return t('klv.sq.camp', { zone: to, left: span(arr - now) });
  if (st === 'fight') return t('klv.sq.fight', { zone: here });
  return t(arr > now ? 'klv.sq.move' : 'klv.sq.q', { zone: here });
}

function heroRow([cls, hp, max]: NonNullable<Squad['h']>[number]): string {
  const { icon = '❔', name = cls } = CLASS_BY_ID[cls] ?? {};
  // 45 of 60 gives a bar of 75%; a `max` of 0 gives an empty bar instead of dividing by zero.
  const share = max > 0 ? clamp(hp / max, 0, 1) : 0;
  const bar = `<i><b style="width:${Math.round(100 * share)}%"></b></i>`;
  return `<li${hp > 0 ? '' : ' class="dead"'}>${icon} <span>${esc(name)}</span>${bar}</li>`;
}

function cardHtml(ks: KeepState, squad: Squad, now: number): string {
  const { id, al, p, h, n } = squad;
  const mine = ks.my.includes(id);
  const ally = ks.als[al];
  const color = mine ? TOKEN_COLORS.mine : ally ? tagColor(ally.tag) : TOKEN_COLORS.foe;
  const tag = ally?.tag ? ` <small>[${esc(ally.tag)}]</small>` : '';
  const own = mine ? `<em>${esc(t('klv.sq.mine'))}</em>` : '';
  const heroes = h
    ? `<ul>${h.map(heroRow).join('')}</ul>`
    : `<p>${esc(t('klv.sq.n', { n }))}</p><p class="fog">${esc(t('klv.sq.fog'))}</p>`;
  return `<header style="--c:#${color.toString(16).padStart(6, '0')}"><b>${esc(p || ally?.name || '?')}${tag}</b>${own}
    <button data-sqx title="${esc(t('klv.exit'))}">✕</button></header>
    <p class="st">${esc(status(ks, squad, now))}</p>${heroes}`;
}

const chosen = (view: KeepLiveView, scene: KeepScene | null): Squad | undefined =>
  scene?.ks?.squads.find(({ id, st }) => id === view.beside.squad && st !== 'home');

export function paintSquad(view: KeepLiveView, scene: KeepScene | null): void {
  const squad = chosen(view, scene);
  view.hud.squad.hidden = !squad;
  // Without a squad to show, the choice is dropped too, so the card doesn't reopen by itself when
  // a squad that went home sets out again.
  if (scene?.ks && squad) mergeHtml(view.hud.squad, cardHtml(scene.ks, squad, view.vt));
  else view.beside.squad = null;
}

export function tapSquadCard(view: KeepLiveView, target: Element): void {
  const scene = sceneOf(view);
  const squad = chosen(view, scene);
  // Clearing the id is enough to close the card: `paintSquad` below then finds no squad. Elsewhere
  // on the card of a marching squad a tap does nothing, not even a sound.
  if (target.closest('[data-sqx]')) view.beside.squad = null;
  else if (squad && squad.st !== 'march') focusZone(view, squad.zone);
  else return;
  sfx(view, 'click');
  paintSquad(view, scene);
}

/**
 * Sort rank for `toMine`, lowest first. A state left out gets -1 from `indexOf` and would come
 * before `fight`.
 */
const ORDER = ['fight', 'q', 'camp', 'march'];

/** To the player's own squad: first where it fights. Its card says so where it only waits, and isn't seen among those who fight. */
export function toMine(view: KeepLiveView): void {
  const mine = (sceneOf(view)?.mine ?? []).filter(({ st }) => st !== 'home');
  const [first] = [...mine].sort((a, b) => ORDER.indexOf(a.st) - ORDER.indexOf(b.st));
  if (!first) return;
  lookAtZone(view, first.zone);
  view.beside.squad = first.id;
  paintSquad(view, sceneOf(view));
}
