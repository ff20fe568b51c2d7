import { esc } from '../../core/esc';
import { warpCheck, warpFee } from '../../core/formulas/cityrules';
import { fmtNum, t } from '../../core/i18n';
import { buildingLevel, isRealm } from '../../core/state/city';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { WARP_LEVEL, WARP_LEY } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { realmHeroes } from '../../game/heroes/warp';
import { goodCount } from '../../game/town/goods';
import { crossers } from '../advice/goalplan';
import { heroStatusText } from '../kit/herostatus';
import { cxHead, firstName } from '../kit/kit';
import { HudButton, type SheetButton } from '../kit/panelbits';
import type { Ui } from '../ui';
import { roadLeft } from './dungeon';
import { button, heroLink, muted, present } from './parts';

/** The way of a great hero to the New Realm. */

interface WarpParts {
  readonly tiles: readonly SheetButton[];
  readonly info: string;
}

const wishText = ({ stay, warpNow }: Hero) => t(stay ? 'ui.warp.held' : warpNow ? 'ui.warp.sent' : 'ui.warp.wants');

/** Why he can't be sent. A machine that recharges is no reason: he waits beside it. */
const sendBlock = (home: City, hero: Hero): string | null => warpCheck({ ...home, warpReady: 0 }, hero);

export function warpParts(city: City, hero: Hero): WarpParts {
  if (isRealm(city) || hero.level < WARP_LEVEL || buildingLevel(city, 'warp') < 1) return { tiles: [], info: '' };
  if (!city.realm) return { tiles: [], info: `<div class="muted">${t('ui.warp.noRealm')}</div>` };
  const held = Boolean(hero.stay);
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
    `${t('ui.warp.send', { n: cost })} 🔮${WARP_LEY} · ${block ?? t('ui.warp.treasuryPays')}`,
    { cls: 'told', dis: Boolean(hero.warpNow) || sendBlock(city, hero) !== null, cost: `💰${cost}` },
  );
  const why = block ? `<br><small class="muted">${block}</small>` : '';
  return { tiles: [hold, send], info: `<div>${t('ui.warp.realm')}: <b>${wishText(hero)}</b>${why}</div>` };
}

// At the Warp Machine, and at its far end

/** How many could be sent now. */
export const readyToCross = (home: City): number =>
  realmHeroes(home).filter((hero) => !hero.stay && !hero.warpNow && sendBlock(home, hero) === null).length;

/** In the New Realm the treasury on top of the screen is another one. */
export const oldPays = (home: City) => t('ui.warp.oldPays', { n: fmtNum(home.treasury) });

const SHOWN = 6;

/** Whoever is out, or has fallen, can be sent once he is back: his lord reads when. */
function keptBy(ui: Ui, hero: Hero): string | null {
  const out = hero.raid !== undefined || hero.state === 'away' || hero.state === 'dead';
  return out ? heroStatusText(ui.home, hero, ui.serverNow(), true) + roadLeft(ui, hero) : sendBlock(ui.home, hero);
}

function travellerRow(ui: Ui, hero: Hero, block: string | null, told: boolean): string {
  const { home, s, watching } = ui;
  const name = s === home ? heroLink(hero) : `<b>${esc(firstName(hero))}</b>`;
  const wish = block && !told ? block : wishText(hero);
  const who = `${CLASS_BY_ID[hero.cls]?.icon ?? ''} ${name} ${muted(`${t('ui.common.lvShort')}\u00a0${hero.level}`)}<br>${muted(wish)}`;
  const send = button('warpSend', hero.id, t('ui.warp.send', { n: fmtNum(warpFee(home, hero)) }), {
    cls: 'sm',
    title: block ?? t('ui.warp.treasuryPays'),
    dis: Boolean(hero.warpNow) || block !== null,
  });
  return `<div class="ptmem"><span>${who}</span>${watching === null ? send : ''}</div>`;
}

function sendTogether(home: City, heroes: readonly Hero[]): string {
  const n = heroes.length;
  const gold = fmtNum(heroes.reduce((sum, hero) => sum + warpFee(home, hero), 0));
  const value = heroes.map(({ id }) => id).join();
  return `<div class="acts">${button('warpAll', value, t('ui.warp.sendAll', { n, gold }), { cls: 'sm' })}</div>`;
}

function nobodyYet(home: City): string {
  const best = present(home).reduce<Hero | null>((top, hero) => (hero.level > (top?.level ?? 0) ? hero : top), null);
  const who = best ? ` ${t('ui.warp.best', { name: esc(best.name), lv: best.level })}` : '';
  return `<p class="warn">${t('ui.warp.none', { n: WARP_LEVEL })}${who}</p>`;
}

/** How heroes come to the New Realm, and those who can be sent there; the same in both cities. `more` stands before the list. */
export function travellers(ui: Ui, more = ''): string {
  const { home } = ui;
  const all = realmHeroes(home);
  const purse = ui.s === home ? '' : ` ${oldPays(home)}`;
  const crystals = t('ui.warp.ley', { n: WARP_LEY, have: goodCount(home, 'ley') });
  const how = `${t('ui.warp.how', { n: WARP_LEVEL })}${purse} ${crystals}`;
  const head = `${cxHead(t('ui.warp.who'))}<p class="muted">${how}</p>`;
  if (!all.length) return head + nobodyYet(home) + more;
  // Whom the goal card names stands first.
  const [next, ...others] = crossers(home);
  const ranked = next ? [next, ...all.filter((hero) => hero !== next)] : all;
  const shown = ranked.slice(0, SHOWN).map((hero) => ({ hero, block: keptBy(ui, hero) }));
  // At the machine itself a clock says it.
  const wait = ui.s === home ? 0 : Math.ceil(((home.warpReady ?? 0) - home.time) / 60);
  const charge = wait > 0 ? `<p class="muted">${t('game.rules.warpRecharge', { n: wait })}</p>` : '';
  // What keeps all of them is said once.
  const common = shown.every(({ block }) => block === shown[0]?.block) ? (shown[0]?.block ?? null) : null;
  const rows = shown.map(({ hero, block }) => travellerRow(ui, hero, block, common !== null)).join('');
  const rest = all.length > SHOWN ? `<p class="muted">${t('ui.warp.more', { n: all.length - SHOWN })}</p>` : '';
  const together = next && others.length > 0 && ui.watching === null ? sendTogether(home, [next, ...others]) : '';
  return `${head}${together}${common ? `<p class="warn">${common}</p>` : ''}${charge}${more}${rows}${rest}`;
}
