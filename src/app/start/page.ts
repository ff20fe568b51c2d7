import { t, UI_LANG } from '../../core/i18n';
import { watchUiScale } from '../../settings/gfx';
import { lockOrientation, turnPicture } from './orientation';

/** Dresses the page before anything is shown on it. */
export function preparePage(): void {
  document.documentElement.lang = UI_LANG;
  document.title = t('view.main.title');
  const rotate = document.createElement('div');
  rotate.id = 'rotate';
  rotate.innerHTML = `<span>📱</span><b>${t('hud.rotate.title')}</b><p>${t('hud.rotate.text')}</p><button class="btn gold">${t('hud.fullscreen')}</button>`;
  rotate.querySelector('button')?.addEventListener('click', () => void turnPicture());
  document.body.append(rotate);
  lockOrientation();
  watchUiScale();
}
