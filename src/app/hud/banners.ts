import { esc } from '../../core/esc';
import { t } from '../../core/i18n';
import { isRealm } from '../../core/state/city';
import { BUILDINGS, buildingName } from '../../core/tables/buildings';
import { forgetLosses } from '../../game/news/desk';
import { READ_MS, type Scene } from '../../game/news/turns';
import { flagHtml } from '../../windows/kit/flag';
import type { GameUi } from '../gameui';
import { renderEventCard } from './eventcard';
import { hangFlags, inList } from './flags';
import { renderSiegeCard } from './siegecard';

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

/** What is going on right now, under the top of the HUD, and the list behind the bell. */
export function renderBanners(ui: GameUi, scene: Scene): void {
  hangFlags(ui, scene, watchBanner(ui) + moveBanner(ui));
  if (scene.listed) {
    ui.listedAt ??= scene.now;
    const list =
      inList(ui.notes)
        .map((note) => flagHtml(note))
        .join('') || `<p class="muted">${t('hud.noAlerts')}</p>`;
    ui.set(ui.alerts, `<h3>${t('hud.alerts')}</h3>${list}`);
  } else if (ui.listedAt !== null) {
    if (scene.now - ui.listedAt >= READ_MS) forgetLosses(ui.desk, ui.serverNow());
    ui.listedAt = null;
  }
  renderEventCard(ui);
  renderSiegeCard(ui, scene.place);
}
