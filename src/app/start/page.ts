import { t, UI_LANG } from '../../core/i18n';
import { can } from '../../settings/browser';
import { watchUiScale } from '../../settings/gfx';
import { isOn } from '../../settings/switches';
import { showLargePrint } from '../../settings/uiscale';
import { lockOrientation, playUpright, turnPicture } from './orientation';

/** Dresses the page before anything is shown on it. */
export function preparePage(): void {
  document.documentElement.lang = UI_LANG;
  document.title = t('view.main.title');
  const rotate = document.createElement('div');
  rotate.id = 'rotate';
  const full = can.fillScreen() ? `<button class="btn gold">${t('hud.fullscreen')}</button>` : '';
  rotate.innerHTML = `<span>📱</span><b>${t('hud.rotate.title')}</b><p>${t('hud.rotate.text')}</p>${full}<button class="btn">${t('hud.rotate.upright')}</button>`;
  rotate.querySelector('.gold')?.addEventListener('click', () => void turnPicture());
  rotate.querySelector('.btn:not(.gold)')?.addEventListener('click', playUpright);
  document.body.append(rotate);
  lockOrientation();
  watchUiScale();
  showLargePrint(isOn('print'));
}
