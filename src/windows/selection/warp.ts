import { warpCheck, warpFee } from '../../core/formulas/cityrules';
import { fmtNum, t } from '../../core/i18n';
import { buildingLevel, isRealm } from '../../core/state/city';
import { WARP_LEVEL } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { HudButton, type SheetButton } from '../kit/panelbits';

/** The way of a great hero to the New Realm. */

interface WarpParts {
  readonly tiles: readonly SheetButton[];
  readonly info: string;
}

export function warpParts(city: City, hero: Hero): WarpParts {
  if (isRealm(city) || hero.level < WARP_LEVEL || buildingLevel(city, 'warp') < 1) return { tiles: [], info: '' };
  if (!city.realm) return { tiles: [], info: `<div class="muted">${t('ui.warp.noRealm')}</div>` };
  const held = Boolean(hero.stay);
  const sent = Boolean(hero.warpNow);
  const block = warpCheck(city, hero);
  const cost = fmtNum(warpFee(city, hero));
  const hold = HudButton(
    'warpHold',
    hero.id,
    held ? '🔓' : '🔒',
    t(held ? 'ui.sel.release' : 'ui.sel.hold'),
    `${t(held ? 'ui.warp.release' : 'ui.warp.hold')} · ${t('ui.warp.holdTitle')}`,
    { on: held },
  );
  const send = HudButton(
    'warpSend',
    hero.id,
    '🌀',
    t('ui.sel.warp'),
    `${t('ui.warp.send', { n: cost })} · ${block ?? t('ui.warp.treasuryPays')}`,
    // He can be sent while the machine recharges, and waits beside it.
    { dis: sent || warpCheck({ ...city, warpReady: 0 }, hero) !== null, cost: `💰${cost}` },
  );
  const wish = t(held ? 'ui.warp.held' : sent ? 'ui.warp.sent' : 'ui.warp.wants');
  const why = block ? `<br><small class="muted">${block}</small>` : '';
  return { tiles: [hold, send], info: `<div>${t('ui.warp.realm')}: <b>${wish}</b>${why}</div>` };
}
