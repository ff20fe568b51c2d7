/*
 * Builds the HTML of a shop that sells for honour, either as a plain list or as cards. Both
 * layouts walk the same goods and ask offerOf for the wording and the refusal of each, so a rule
 * changed there holds in both. Two goods need more than one button: one opens a row of heroes,
 * each with his own price, the other shows colours that are owned one by one. The code only reads
 * the window and the player's state.
 */
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { DRUM_BONUS } from '../../core/tables/goods';
import type { City } from '../../core/types/city';
import { BANNER_COLORS, GLAD_MAX, GLAD_STEP, gladCost, PVP_SHOP, TICKETS_BOUGHT } from '../../game/online/pvp';
import type { PvpState } from '../../net/records/pvp';
import { cxCard, cxDesc, cxHead, cxLine, type Grey, tipped } from '../kit/kit';
import type { PvpPanel } from './panel';
import { heroCard, heroGrid, inOrder, muted, pvpButton } from './pieces';

/** What honour buys: it comes from battles alone. */

type Item = (typeof PVP_SHOP)[number];

/**
 * `hurt` is the time until which a hero is wounded, so one whose time equals `now` counts as well
 * again. Without a city the result is 0.
 */
const woundedIn = (city: City | null, now: number): number =>
  city?.heroes.filter(({ state, hurt = 0 }) => state !== 'gone' && hurt > now).length ?? 0;

/**
 * `no` is false if the thing can be had, a text if there is a reason to show, and a bare true if
 * it is greyed without one.
 */
interface Offer {
  readonly about: string;
  /** Why it can't be had. */
  readonly no: Grey;
  readonly owned?: boolean;
}

/** What is missing if that is honour or a city in the New Realm. */
const poorText = ({ realm }: PvpPanel, { honor }: PvpState, cost: number) =>
  (!realm && t('pvp.err.realm')) || (honor < cost && t('pvp.err.honor'));

function offerOf(win: PvpPanel, info: PvpState, { id, cost }: Item): Offer {
  const { realm } = win;
  const { bought, drum } = info;
  const about = (words: object) => t(`pvp.shopDesc.${id}`, { ...words });
  const poor = poorText(win, info, cost);
  if (id === 'ticket') {
    // The limit goes before the price: whoever has used it up reads that, even if he lacks honour
    // too.
    const spent = bought >= TICKETS_BOUGHT && t('pvp.err.limit');
    return { about: about({ n: TICKETS_BOUGHT, b: bought }), no: spent || poor };
  }
  if (id === 'salve') {
    const n = woundedIn(realm, win.host.now());
    // Without a city `n` is 0 too, but `poor` comes first and names that reason. A bare true is
    // left for a lord who could pay but has nobody wounded.
    return { about: about({ n }), no: poor || n === 0 };
  }
  if (id === 'drum') return { about: about({ n: percent(DRUM_BONUS) }), no: drum || poor, owned: drum };
  // Honour isn't checked here, as the price depends on the hero: gladHtml compares it for each of
  // them.
  if (id === 'glad')
    return { about: about({ n: percent(GLAD_STEP), max: GLAD_MAX }), no: !realm && t('pvp.err.realm') };
  // The banner is never barred as a whole, since owned colours stay free to choose; colorsHtml
  // bars single ones.
  return { about: about({ n: cost }), no: false };
}

/**
 * Gives an empty string unless heroes are being picked in a city; cardsHtml relies on that to drop
 * the heading as well.
 */
function gladHtml(win: PvpPanel, { honor }: PvpState): string {
  const { realm, gladPick } = win;
  if (!realm || !gladPick) return '';
  const now = win.host.now();
  const cards = inOrder(win, realm).map((hero) => {
    const { glad = 0 } = hero;
    const cost = gladCost(glad);
    const top = glad >= GLAD_MAX;
    // A hero at the maximum reads that first, however little honour there is.
    const poor = (top && t('pvp.err.gladMax')) || (honor < cost && t('pvp.err.honor'));
    const price = top
      ? t('pvp.s.gladMax')
      : `<span class="${honor < cost ? 'bad' : 'goldc'}">${t('pvp.s.gladRow', { n: glad, max: GLAD_MAX, c: cost })}</span>`;
    return heroCard(realm, hero, 'glad', { now, extra: `<br>${price}`, dis: poor || win.busy });
  });
  return heroGrid(cards);
}

/** The paints of the wall that come nearest to them lend them their names. */
const BANNER_PAINTS = [0, 8, 24, 17, 15, 28, 12] as const;

function colorsHtml(win: PvpPanel, info: PvpState, cost: number): string {
  const { banners, banner } = info;
  const buttons = BANNER_COLORS.map((color, i) => {
    // The index is the colour's identity: it is looked up in `banners`, compared with `banner` and
    // sent as the button's value, so reordering BANNER_COLORS would change what players own. Index
    // 0 means no banner and belongs to everyone.
    const owned = i === 0 || banners.includes(i);
    const flies = i === banner;
    const state = owned ? t('pvp.s.owned') : `🎖️ ${cost}`;
    const title = i === 0 ? t('pvp.s.noBanner') : `${t(`mural.paint.${BANNER_PAINTS[i]}`)} · ${state}`;
    // An owned colour skips the check of city and honour, while the one that flies can't be chosen
    // again.
    const off = win.busy || flies || (!owned && poorText(win, info, cost));
    const mark = flies ? '✓' : owned ? '' : '🔒';
    return `<button class="btn sm pvcolor${color ? '' : ' none'}" style="background:${color}" data-y="banner" data-v="${i}" aria-label="${t('pvp.shop.banner')} ${i}: ${title}"${tipped(title, off)}>${mark}</button>`;
  });
  return `<div class="cxdcs">${buttons.join('')}</div>`;
}

function classicHtml(win: PvpPanel, info: PvpState): string {
  const items = PVP_SHOP.map((item) => {
    const { id, icon, cost } = item;
    const { about, no, owned } = offerOf(win, info, item);
    const name = t(`pvp.shop.${id}`);
    if (id === 'banner') return cxLine(icon, name, about) + colorsHtml(win, info, cost);
    const label = id === 'glad' ? (win.gladPick ? '✕' : t('pvp.s.pick')) : `🎖️ ${cost}`;
    const right = owned
      ? `<span class="good">${t('pvp.s.owned')}</span>`
      : pvpButton(win, 'buy', id, label, {
          cls: id === 'glad' && win.gladPick ? '' : 'gold',
          dis: no,
        });
    return cxLine(icon, name, about, right) + (id === 'glad' ? gladHtml(win, info) : '');
  });
  const honor = t('pvp.s.honor', { n: fmtNum(info.honor) });
  return `${cxHead(`🎖️ ${honor}`)}${muted(t('pvp.s.hint'))}<div class="cxlns one">${items.join('')}</div>`;
}

function cardsHtml(win: PvpPanel, info: PvpState): string {
  const cards = PVP_SHOP.filter(({ id }) => id !== 'banner').map((item) => {
    const { id, icon, cost } = item;
    const { about, no, owned } = offerOf(win, info, item);
    const picking = id === 'glad' && win.gladPick;
    const tag = owned ? t('pvp.s.owned') : picking ? '✕' : `🎖️ ${cost}${id === 'glad' ? '+' : ''}`;
    const on = owned === true || picking;
    // The class `poor` below needs both a refusal and too little honour, so a card that `no`
    // leaves open never gets it.
    return cxCard('buy', id, icon, t(`pvp.shop.${id}`), about, {
      at: 'y',
      tag,
      on,
      cls: no && info.honor < cost ? 'poor' : '',
      dis: win.busy || no,
    });
  });
  const glad = gladHtml(win, info);
  const close = pvpButton(win, 'gladOff', '', '✕', { title: t('ui.common.close'), back: true });
  const [banner] = PVP_SHOP.filter(({ id }) => id === 'banner');
  const { icon = '', cost = 0 } = banner ?? {};
  return [
    `<p>🎖️ <b>${fmtNum(info.honor)}</b> ${t('proto.pv.honor')}</p>`,
    cxDesc(t('pvp.s.hint')),
    `<div class="cxcg">${cards.join('')}</div>`,
    glad && cxHead(`🛡️ ${t('pvp.shop.glad')}`, close) + glad,
    cxHead(`${icon} ${t('pvp.shop.banner')}`, `<small>🎖️ ${cost}</small>`),
    cxDesc(t('pvp.shopDesc.banner', { n: cost })),
    colorsHtml(win, info, cost),
  ].join('');
}

export const shopHtml = (win: PvpPanel, info: PvpState, cards: boolean): string =>
  cards ? cardsHtml(win, info) : classicHtml(win, info);
