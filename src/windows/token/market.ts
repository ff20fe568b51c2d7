import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { DAY_MS } from '../../core/spans';
import {
  COSMETIC_BY_ID,
  cosmeticName,
  MARKET_FEE,
  MARKET_MIN_SHARE,
  marketPriceRange,
  SHOP_PRICES,
} from '../../core/tables/cosmetics';
import { fmtWhen } from '../../core/timefmt';
import { EARLY_HOURS, RESALE_MS, type TokenMarket, type TokenShowcase } from '../../net/records/token';
import { cxColumns, cxHead, cxLine } from '../kit/kit';
import { fmtTokDay, monthName, showcaseSetName } from './format';
import { buyButton, field, note, section, tokenButton, type WalletView } from './pieces';

/** Looks for tokens: the shop, the showcase of the month, and what lords sell each other. */

const MARKET_MOST = 5;

const nameOf = (id: string): string => (COSMETIC_BY_ID[id] ? esc(cosmeticName(id)) : esc(id));
const iconOf = (id: string): string => COSMETIC_BY_ID[id]?.icon ?? '🌠';
const price = (pvn: number): string => `🌠 ${fmtNum(pvn)}`;
const affords = ({ k }: WalletView, pvn: number): boolean => k.on && k.n >= pvn * 1000;

interface LookOptions {
  readonly extra?: string;
  readonly closed?: boolean;
  /** He has one that he doesn't wear: it is for sale. */
  readonly held?: boolean;
}

function tokenItemRow(
  view: WalletView,
  id: string,
  pvn: number,
  { extra = '', closed = false, held = false }: LookOptions = {},
): string {
  const owned = held || view.own.includes(id);
  const slot = t(`cos.slot.${COSMETIC_BY_ID[id]?.slot ?? 'keep'}`);
  let right = `<small class="muted">${price(pvn)}</small>`;
  if (owned) right = `<span class="good">✓ ${t('tok.shop.owned')}</span>`;
  else if (view.web) {
    const sure = t('tok.shop.sure', { n: fmtNum(pvn) });
    right = buyButton(view, id, 'tokBuy', id, { ask: price(pvn), sure, can: !closed && affords(view, pvn) });
  }
  return cxLine(iconOf(id), nameOf(id), `${slot}${extra}`, right, owned ? 'own' : '');
}

export function shopHtml(view: WalletView): string {
  const items = Object.entries(SHOP_PRICES).map(([id, pvn]) => tokenItemRow(view, id, pvn));
  return section(
    cxHead(`🛍️ ${t('tok.shop.title')}`),
    note(t(view.web ? 'tok.shop.desc' : 'tok.shop.app')),
    cxColumns(items),
  );
}

export function showcaseHtml(view: WalletView, { early, set, month, items }: TokenShowcase): string {
  const shut = early !== undefined && view.k.st <= 0;
  const wait =
    early === undefined ? '' : t(shut ? 'tok.vit.early' : 'tok.vit.earlyOk', { h: EARLY_HOURS, when: fmtWhen(early) });
  const looks = items.map(({ id, pvn, cap, sold, serial }) => {
    let extra = '';
    if (cap && serial) extra = ` · <span class="good">${t('tok.vit.mine', { n: serial, cap })}</span>`;
    else if (cap) extra = ` · ${t('tok.vit.left', { n: cap - sold, cap })}`;
    return tokenItemRow(view, id, pvn, { extra, closed: shut || (cap > 0 && sold >= cap), held: Boolean(serial) });
  });
  return section(
    cxHead(`🌌 ${t('tok.vit.title')} · ${showcaseSetName(set)}`, `<small>${monthName(month)}</small>`),
    note(t('tok.vit.desc')),
    wait && note(`⏳ ${wait}`, shut ? 'bad' : 'good'),
    cxColumns(looks),
  );
}

// Between lords

const numbered = (item: string, serial: number): string => `${nameOf(item)} <small class="muted">№ ${serial}</small>`;

function ownItem(view: WalletView, { id, item, serial, lock = 0 }: TokenMarket['own'][number]): string {
  let right = '';
  if (lock > view.now) right = `<small class="muted">⏳ ${t('tok.mk.lock', { when: fmtTokDay(lock) })}</small>`;
  else if (view.web) {
    const [low, high] = marketPriceRange(item);
    const range = `${fmtNum(low)}–${fmtNum(high)}`;
    const input = field('tkmk', `type="number" step="1" min="${low}" max="${high}" title="${range} PVN"`, range);
    right = `<span class="tk-form tk-mkf">${input}${tokenButton('tokList', id, t('tok.mk.list'), 'gold', !view.k.on)}</span>`;
  }
  // By its own id the line keeps the price that is typed in it.
  return cxLine(iconOf(item), numbered(item, serial), '', right, '', `id="tkmk${id}"`);
}

function listing(
  view: WalletView,
  market: TokenMarket,
  { id, item, serial, pvn, mine, by }: TokenMarket['list'][number],
): string {
  const his = [...market.own, ...market.list.filter((one) => one.mine)];
  const held = view.own.includes(item) || his.some((one) => one.item === item);
  let right = `<small class="muted">${price(pvn)}</small>`;
  if (view.web && mine)
    right = `<small class="goldc">${price(pvn)}</small>${tokenButton('tokUnlist', id, t('tok.mk.unlist'))}`;
  else if (view.web) {
    const sure = t('tok.shop.sure', { n: fmtNum(pvn) });
    right = buyButton(view, `mk:${id}`, 'tokMBuy', id, { ask: price(pvn), sure, can: !held && affords(view, pvn) });
  }
  return cxLine(iconOf(item), numbered(item, serial), mine ? t('tok.mk.yours') : esc(by), right);
}

export function marketHtml(view: WalletView, market: TokenMarket): string {
  const about = { lo: Math.round(MARKET_MIN_SHARE * 100), hi: MARKET_MOST, d: RESALE_MS / DAY_MS };
  const own = market.own.map((item) => ownItem(view, item));
  const list = market.list.map((one) => listing(view, market, one));
  return section(
    cxHead(`🏪 ${t('tok.mk.title')}`, `<small>${t('tok.mk.fee', { p: Math.round(MARKET_FEE * 100) })}</small>`),
    note(t(view.web ? 'tok.mk.desc' : 'tok.mk.app', about)),
    own.length ? cxHead(t('tok.mk.own')) + cxColumns(own) : '',
    cxHead(t('tok.mk.open')),
    list.length ? cxColumns(list) : note(t('tok.mk.none')),
  );
}
