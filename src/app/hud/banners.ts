import { esc } from '../../core/esc';
import { capital, t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import type { News } from '../../core/types/news';
import { forgetLosses, slipText } from '../../game/news/desk';
import { flagLeft, nextFlag, READ_MS, type Scene } from '../../game/news/turns';
import type { GameUi } from '../gameui';
import { renderEventCard } from './eventcard';
import { cityNotes } from './notes';
import { orderFlag } from './ordered';
import { renderSiegeCard } from './siegecard';
import { atItsPlace } from './speak';

const FADE_MS = 800;

function watchBanner(ui: GameUi): string {
  if (ui.watching === null) return '';
  const like = `<button class="btn sm" data-act="like" title="${esc(t('fr.likeT'))}">❤️ ${t('fr.like')}</button>`;
  const map = `<button class="btn sm" data-act="world" title="${esc(t('world.btn'))}">🧭</button>`;
  const home = `<button class="btn sm" data-act="goHome">${t('world.card.home')}</button>`;
  return `<div class="banner abroad"><span>${t('world.watch.banner', { name: esc(ui.watching) })}</span>${like}${map}${home}</div>`;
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

function newsHtml(ui: GameUi, news: News): string {
  const { rank, watch, go = watch } = atItsPlace(ui, news);
  const button = go
    ? `<button class="btn sm" data-act="${esc(go.act)}" data-v="${esc(go.v ?? '')}">${esc(capital(go.label))}</button>`
    : '';
  const text = slipText(atItsPlace(ui, news));
  return `<div class="banner ${rank === 'alarm' ? 'raid' : 'joy'}"><span>${esc(text)}</span>${button}</div>`;
}

/** The flag whose turn it is; it fades at the end of its time, however often it is drawn anew. */
function flagHtml(ui: GameUi, scene: Scene, taken: boolean): string {
  const { desk, notes, turns } = ui;
  const flag = nextFlag(turns, desk, notes, scene, taken);
  if (!flag) return '';
  const html = 'html' in flag ? flag.html : newsHtml(ui, flag);
  const left = flagLeft(turns);
  return left > FADE_MS
    ? html
    : `<div style="animation:nfade ${FADE_MS}ms linear ${Math.round(left - FADE_MS)}ms forwards">${html}</div>`;
}

/** How it stands with the connection, as long as that isn't well, and what waits for it. */
export function lineFlag({ netNote }: GameUi): string {
  const order = orderFlag();
  // An order without an answer says by itself that the line is gone.
  const note = order && netNote === t('net.lost') ? '' : esc(netNote);
  const words = [note, order?.text].filter(Boolean).join('<br>');
  return words && `<div class="banner raid"><span>${words}</span>${order?.button ?? ''}</div>`;
}

/** What is going on right now, under the top of the HUD, and the list behind the bell. */
export function renderBanners(ui: GameUi, scene: Scene): void {
  let strip = lineFlag(ui) + watchBanner(ui) + moveBanner(ui);
  ui.notes = [];
  if (ui.watching === null) {
    cityNotes(ui, ui.notes);
    if (scene.listed) ui.listedAt ??= scene.now;
    else if (ui.listedAt !== null) {
      if (scene.now - ui.listedAt >= READ_MS) forgetLosses(ui.desk, ui.serverNow());
      ui.listedAt = null;
    }
  } else ui.alerts.classList.remove('show');
  // What stands keeps its place above those that take turns; over whatever hides the city it has another one.
  const danger = scene.place === 'city' ? ui.notes.map(({ stands, html }) => (stands ? html : '')).join('') : '';
  // Whoever reads an event has that place for himself.
  strip += flagHtml(ui, scene, strip !== '' || ui.eventCard.evOpen !== '');
  // The same flag over a window makes room for it at once.
  if (scene.place === 'city') ui.fightMark.over.hidden = true;
  ui.set(ui.banners, danger + strip);
  if (scene.listed) {
    const list = ui.notes.map(({ html }) => html).join('') || `<p class="muted">${t('hud.noAlerts')}</p>`;
    ui.set(ui.alerts, `<h3>${t('hud.alerts')}</h3>${list}`);
  }
  renderEventCard(ui);
  renderSiegeCard(ui);
}
