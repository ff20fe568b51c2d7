import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import type { GameUi } from '../gameui';
import { renderEventCard } from './eventcard';
import { type CityNote, cityNotes } from './notes';
import { renderSiegeCard } from './siegecard';
import { alarm, triumphNow } from './voice';

/** A note stays in the strip for a while and then only in the list. */
const NOTE_SHOW_MS = 8000;
const NOTE_FADE_MS = 800;
const NOTE_FADE_FROM = NOTE_SHOW_MS - NOTE_FADE_MS;
/** After this long out of sight a situation is news again. */
const NOTE_FORGET_MS = 30_000;
/** It has not hung yet. */
const WAITING = Number.POSITIVE_INFINITY;

function watchBanner(ui: GameUi): string {
  if (ui.watching === null) return '';
  const like = `<button class="btn sm" data-act="like" title="${esc(t('fr.likeT'))}">❤️ ${t('fr.like')}</button>`;
  const map = `<button class="btn sm" data-act="world" title="${esc(t('world.btn'))}">🧭</button>`;
  const home = `<button class="btn sm" data-act="goHome">${t('world.card.home')}</button>`;
  return `<div class="banner watch"><span>${t('world.watch.banner', { name: esc(ui.watching) })}</span>${like}${map}${home}</div>`;
}

function moveBanner(ui: GameUi): string {
  if (ui.moveFrom < 0) return '';
  const type = ui.s.plots[ui.moveFrom]?.type;
  if (!type || ui.watching !== null) {
    ui.moveFrom = -1;
    return '';
  }
  const name = `${BUILDINGS[type]?.icon ?? ''} ${buildingName(type, isRealm(ui.s))}`;
  const cancel = `<button class="btn sm" data-act="moveCancel">${t('ui.move.cancel')}</button>`;
  return `<div class="banner move"><span>${t('ui.move.banner', { name })}</span>${cancel}</div>`;
}

/** Remembers when each situation was first and last seen. */
function rememberNotes(ui: GameUi, notes: readonly CityNote[], now: number, listOpen: boolean): void {
  for (const { k } of notes) {
    const seen = ui.noteSeen.get(k);
    if (seen) seen.last = now;
    else ui.noteSeen.set(k, { first: listOpen ? Number.NEGATIVE_INFINITY : WAITING, last: now });
  }
  for (const [k, { last }] of ui.noteSeen) if (now - last > NOTE_FORGET_MS) ui.noteSeen.delete(k);
}

/** One flag at a time: the most pressing situation that has not hung out its time; the others wait for theirs. */
function hangingNote(ui: GameUi, now: number): string {
  const hangs = ui.notes.filter(({ k, box }) => !box && now - (ui.noteSeen.get(k)?.first ?? now) < NOTE_SHOW_MS);
  const note = hangs.find(({ hot }) => hot) ?? hangs[0];
  const seen = note && ui.noteSeen.get(note.k);
  const joy = note?.hot ? '' : triumphNow(ui, now);
  if (joy) return `<div class="banner joy"><span>${esc(joy)}</span></div>`;
  if (!note || !seen || ui.overlaid) return '';
  if (seen.first === WAITING) seen.first = now;
  const age = now - seen.first;
  if (age < NOTE_FADE_FROM) return note.html;
  const delay = Math.round(NOTE_FADE_FROM - age);
  return `<div style="animation:nfade ${NOTE_FADE_MS}ms linear ${delay}ms forwards">${note.html}</div>`;
}

/** What is going on right now, under the top of the HUD, and the list behind the bell. */
export function renderBanners(ui: GameUi): void {
  const now = performance.now();
  const listOpen = ui.alerts.classList.contains('show');
  const note = ui.netNote && `<div class="banner raid"><span>${esc(ui.netNote)}</span></div>`;
  let strip = note + watchBanner(ui) + moveBanner(ui);
  ui.notes = [];
  if (ui.watching === null) cityNotes(ui, ui.notes);
  else ui.alerts.classList.remove('show');
  rememberNotes(ui, ui.notes, now, listOpen);
  // A move or a visit keeps the place for itself, but not from an alarm.
  if (!listOpen && (!strip || alarm(ui))) strip += hangingNote(ui, now);
  ui.set(ui.banners, strip);
  if (listOpen) {
    const list = ui.notes.map(({ html }) => html).join('') || `<p class="muted">${t('hud.noAlerts')}</p>`;
    ui.set(ui.alerts, `<h3>${t('hud.alerts')}</h3>${list}`);
  }
  renderEventCard(ui);
  renderSiegeCard(ui);
}
