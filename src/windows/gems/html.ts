import { classPicture, lookPicture } from '../../art/pictures/lord';
import { picturesDrawn } from '../../art/pictures/pictures';
import { esc } from '../../core/esc';
import { fmtNum, hasText, t } from '../../core/i18n';
import { HOUR_S } from '../../core/spans';
import { COSMETICS, type Cosmetic, cosmeticName } from '../../core/tables/cosmetics';
import { SKINS } from '../../core/tables/skins';
import { durationText, fmtWhen } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import {
  GEM_PRICES,
  GEM_SOURCES,
  GEM_SPEND_LIST,
  type GemItem,
  HOSTILE_HURRY_FLOOR_MS,
  isBagItem,
  LOGIN_CYCLE,
  LOGIN_GEMS,
  MILESTONE_GEMS,
  MOON_GEM_PLACES,
  MOON_GEMS,
  PRIZED_SIEGERS,
  SEASON_GEMS,
  topRewardGems,
  WB_GEMS,
} from '../../game/online/gems';
import { BUILDER_DAY_CAP } from '../../game/town/build';
import { cosmeticSwatch } from '../dialogs/looks';
import { type ButtonOptions, classes, cxCard, cxChip, cxDesc, cxLine, cxTabs, cxWinTop, textButton } from '../kit/kit';
import {
  blockOf,
  builderAllowance,
  gemItemName,
  type HurryOffer,
  hurryOffers,
  isGemItem,
  itemDesc,
  limitText,
  priceText,
  type ShownLook,
  type Spend,
  showcaseHead,
  showcaseLooks,
  spendName,
  spendPrice,
  usesLeft,
} from './items';
import type { GemWindow } from './window';

/** The markup of the gem window, in both layouts. */

const gemsOf = ({ host }: GemWindow): number => host.info()?.n ?? 0;

const button = (action: string, value: string | number, label: string, o: ButtonOptions = {}): string =>
  textButton('gs', action, value, label, o);

function skipLeft({ host }: GemWindow): { h: number; max: number } {
  const h = Math.floor(builderAllowance(host.info(), host.home()) / HOUR_S);
  return { h, max: BUILDER_DAY_CAP / HOUR_S };
}

// What is about to be bought

/** A look as it will be worn, before anybody pays for it. */
function shownHtml(home: City, { item, arg }: Spend): string {
  if (!picturesDrawn()) return '';
  const look = item === 'cos' ? COSMETICS[arg] : undefined;
  const skin = item === 'skin' ? SKINS[arg] : undefined;
  const worn = look ? lookPicture(home, look) : skin ? classPicture(skin.icon, skin.cls, skin.id) : '';
  return worn && `<div class="tryon">${worn}</div>`;
}

function askHtml(win: GemWindow): string {
  const { pend, host, busy } = win;
  if (!pend) return '';
  const n = spendPrice(pend);
  const poor = gemsOf(win) < n;
  const what = t('gem.ui.askQ', { what: spendName(pend), n: fmtNum(n) });
  const short = poor ? `<p class="bad">${t('gem.err.gems')}</p>` : '';
  const spend = t('gem.ui.spend', { n: fmtNum(n) });
  const acts =
    button('no', '', t('gem.ui.cancel')) +
    button('yes', '', spend, { cls: 'gold', dis: (poor && t('gem.err.gems')) || busy });
  const icon = GEM_PRICES[pend.item].icon;
  const shown = shownHtml(host.home(), pend);
  return `${shown}<p><b>${icon} ${what}</b></p><p class="muted">${itemDesc(pend.item, host.info(), host.home())}</p>${short}<div class="acts">${acts}</div>`;
}

/** A raid is cut to a few minutes at most, which may be less than a half. */
const gemCut = ({ left, saved }: HurryOffer): string =>
  saved < left ? t('gem.hurry.gemTo', { time: durationText(left) }) : t('gem.hurry.gem');

function hurryRow(win: GemWindow, offer: HurryOffer, shut: boolean): string {
  const { how, left, saved, cost, held } = offer;
  const note = t('gem.hurry.after', { time: durationText(left), cut: durationText(saved) });
  const poor = gemsOf(win) < cost && t('gem.err.gems');
  const price = `${fmtNum(cost)}\u00a0💎`;
  if (how === 'gem') {
    const press = button('hurry', how, price, { cls: 'sm gold', dis: shut || poor });
    return cxLine('💎', gemCut(offer), note, press);
  }
  const none = usesLeft(win.host.info(), how) <= 0 && t('gem.err.limit');
  const press =
    held > 0
      ? button('hurry', how, t('gem.hurry.use', { n: held }), { cls: 'sm gold', dis: shut })
      : button('pick', how, `🛒 ${price}`, { cls: 'sm', dis: none || poor, title: t('gem.hurry.buyT') });
  return cxLine(GEM_PRICES[how].icon, gemItemName(how), note, press);
}

function hurryHtml(win: GemWindow): string {
  const { pend, host, busy } = win;
  const march = pend?.key ? host.march(pend.key) : null;
  if (!march) {
    const close = button('close', '', t('ui.common.close'));
    return `<p>💨 ${t('gem.hurry.gone')}</p><div class="acts">${close}</div>`;
  }
  const info = host.info();
  const { end, back, hostile, name } = march;
  const left = end - host.now();
  const question = t(back ? 'gem.hurry.qBack' : 'gem.hurry.q', { foe: esc(name), time: durationText(left) });
  const rule = hostile ? ` · ${t('gem.hurry.pvp', { n: HOSTILE_HURRY_FLOOR_MS / 60_000 })}` : '';
  const spent = usesLeft(info, 'hurry') <= 0;
  const rows = hurryOffers(info, left, hostile).map((offer) => hurryRow(win, offer, spent || busy));
  const list = rows.length ? `<div class="cxlns one">${rows.join('')}</div>` : `<p>${t('gem.hurry.floor')}</p>`;
  const over = spent ? `<p class="bad">${t('gem.err.limit')}</p>` : '';
  return `<p><b>💨 ${question}</b><br><span class="muted">${limitText('hurry', info)}${rule}</span></p>${list}${over}<div class="acts">${button('no', '', t('gem.ui.cancel'))}</div>`;
}

const pendingHtml = (win: GemWindow): string => (win.pend?.item === 'hurry' ? hurryHtml(win) : askHtml(win));

// Free gems

/** Today in the calendar of 28 days; 0 without a streak. */
const cycleDay = (streak: number): number => (streak > 0 ? ((streak - 1) % LOGIN_CYCLE) + 1 : 0);

function daysToReward(day: number): number {
  const days = Object.keys(LOGIN_GEMS).map(Number);
  const next = days.find((one) => one > day) ?? LOGIN_CYCLE + (days[0] ?? 0);
  return next - day;
}

function freeHtml({ host }: GemWindow): string {
  const streak = host.info()?.streak ?? 0;
  const day = cycleDay(streak);
  const calendar = Object.entries(LOGIN_GEMS).map(
    ([n, gems]) =>
      `<div class="cxs${Number(n) <= day ? ' done' : ''}"><b>${gems} 💎</b><em>${t('gem.ui.dayN', { n })}</em></div>`,
  );
  const days = Object.values(LOGIN_GEMS);
  const { halls, realm } = MILESTONE_GEMS;
  const once = [...Object.values(halls), realm];
  const login = t('gem.ui.loginStreak', { n: streak, next: daysToReward(day) });
  const rows: readonly (readonly [icon: string, name: string, gems: string | number, note?: string])[] = [
    ['📅', t('gem.src.login'), `${Math.min(...days)}–${Math.max(...days)}`, login],
    ['📜', t('gem.src.qchest'), GEM_SOURCES.qchest],
    ['📦', t('gem.src.wchest'), GEM_SOURCES.wchest],
    ['🏟️', t('gem.src.arena', { max: GEM_SOURCES.arenaDay }), GEM_SOURCES.arena],
    ['⚔️', t('gem.src.field'), GEM_SOURCES.field],
    ['🐉', t('gem.src.wboss'), `${WB_GEMS.any}–${WB_GEMS.top3}`],
    ['🌕', t('gem.src.moon', { n: MOON_GEM_PLACES }), `${MOON_GEMS.top50}–${MOON_GEMS[1]}`],
    ['🏆', t('gem.src.season'), `${SEASON_GEMS.any}–${SEASON_GEMS[1]}`],
    ['🤝', t('gem.src.aquest'), GEM_SOURCES.aquest],
    ['👑', t('gem.src.keep'), GEM_SOURCES.keep],
    ['🔮', t('gem.src.kk', { siegers: PRIZED_SIEGERS }), `${topRewardGems(PRIZED_SIEGERS)}–${topRewardGems(1)}`],
    ['🏰', t('gem.src.mile', { halls: Object.keys(halls).join(' / '), list: once.join(' / ') }), `${once[0]}–${realm}`],
  ];
  const list = rows.map(([icon, name, gems, note]) => cxLine(icon, name, note, `<b class="good">+${gems} 💎</b>`));
  return `<div class="cxg gcal">${calendar.join('')}</div><div class="cxlns one">${list.join('')}</div>`;
}

// History

function logHtml({ host }: GemWindow): string {
  const log = host.info()?.log ?? [];
  if (!log.length) return `<p class="muted">${t('gem.ui.logNone')}</p>`;
  const rows = log.map(({ k, t: time, d, info }) => {
    const key = [`gem.log.${k}`, `gem.src.${k}`].find(hasText) ?? 'gem.src.spend';
    const label = isGemItem(k)
      ? gemItemName(k)
      : t(key, { max: GEM_SOURCES.arenaDay, n: MOON_GEM_PLACES, siegers: PRIZED_SIEGERS });
    const note = fmtWhen(time) + (k === 'admin' && info ? ` · ${esc(info)}` : '');
    const icon = isGemItem(k) ? GEM_PRICES[k].icon : '💎';
    const change = `<b class="${d > 0 ? 'good' : 'bad'}">${d > 0 ? '+' : ''}${fmtNum(d)}</b>`;
    return cxLine(icon, label, note, change);
  });
  return `<div class="cxlns one">${rows.join('')}</div>`;
}

// Classic layout

function lookRow(win: GemWindow, { index, look, own, price }: ShownLook): string {
  const right = own
    ? t('gem.vit.own')
    : button('cos', index, `${price}\u00a0💎`, { cls: 'sm gold', dis: gemsOf(win) < price && t('gem.err.gems') });
  return cxLine(look.icon, cosmeticName(look.id), t(`cos.slot.${look.slot}`), right);
}

function itemRow(win: GemWindow, item: GemItem): string {
  const { host } = win;
  const info = host.info();
  const block = blockOf(item, info, host.home(), host.now());
  const limit = limitText(item, info);
  const note = itemDesc(item, info, host.home()) + (limit && ` · ${limit}`);
  const price = priceText(item);
  const showPrice = item !== 'finish' && item !== 'hurry';
  const right = block
    ? `<small>${block}${showPrice ? `<br>${price}` : ''}</small>`
    : button('pick', item, price, { cls: 'sm gold', dis: gemsOf(win) < GEM_PRICES[item].cost && t('gem.err.gems') });
  return cxLine(GEM_PRICES[item].icon, gemItemName(item), note, right, block ? 'off' : '');
}

function spendHtml(win: GemWindow): string {
  const now = win.host.now();
  const looks = showcaseLooks(win.host.home(), now).map((shown) => lookRow(win, shown));
  const items = GEM_SPEND_LIST.map((item) => itemRow(win, item));
  const note = `<p class="muted">${t('gem.ui.skipLeft', skipLeft(win))}</p>`;
  return `${note}<p>${showcaseHead(now)}</p><div class="cxlns one">${looks.join('')}</div><div class="cxlns one">${items.join('')}</div><p class="muted">${t('gem.ui.fair')}</p>`;
}

function tabHtml(win: GemWindow, spend: (win: GemWindow) => string): string {
  if (win.pend) return pendingHtml(win);
  if (win.tab === 'free') return freeHtml(win);
  return win.tab === 'log' ? logHtml(win) : spend(win);
}

export function gemsHtml(win: GemWindow): string {
  const tabs = (['spend', 'free', 'log'] as const)
    .map((tab) => button('tab', tab, t(`gem.tab.${tab}`), { cls: tab === win.tab ? 'sm on' : 'sm' }))
    .join('');
  const head = `<h2>💎 ${t('gem.ui.title')} <small>${fmtNum(gemsOf(win))} 💎</small></h2><p class="muted">${t('gem.ui.desc')}</p>`;
  const close = `<div class="acts">${button('close', '', t('ui.common.close'))}</div>`;
  return `${head}<div class="seg">${tabs}</div>${tabHtml(win, spendHtml)}${win.pend ? '' : close}`;
}

// Card layout

/** A castle or a wall that wears it; beside the castle a banner would hardly be seen. */
const lookFace = (home: City, look: Cosmetic): string =>
  look.slot === 'banner' && picturesDrawn()
    ? `<span class="pic meadow">${cosmeticSwatch(home, look)}</span>`
    : lookPicture(home, look);

function lookCard(win: GemWindow, { index, look, own, price }: ShownLook): string {
  const line = own ? t('gem.vit.own') : t('gem.vit.line', { slot: t(`cos.slot.${look.slot}`) });
  const poor = !own && gemsOf(win) < price;
  return cxCard('cos', index, lookFace(win.host.home(), look), cosmeticName(look.id), line, {
    cls: classes(picturesDrawn() && 'shown', own && 'done', poor && 'poor'),
    at: 'gs',
    tag: own ? '✓' : `${price}\u00a0💎`,
    dis: own || (poor && t('gem.err.gems')),
  });
}

function itemCard(win: GemWindow, item: GemItem): string {
  const { host } = win;
  const info = host.info();
  const block = blockOf(item, info, host.home(), host.now());
  const desc = itemDesc(item, info, host.home());
  const timed = item === 'finish' || item === 'hurry';
  const line = block || limitText(item, info) || (isBagItem(item) ? '' : desc);
  const poor = !block && gemsOf(win) < GEM_PRICES[item].cost;
  return cxCard('pick', item, GEM_PRICES[item].icon, gemItemName(item), line, {
    cls: poor ? 'poor' : '',
    at: 'gs',
    tag: timed ? '⏱' : priceText(item),
    dis: block !== '' || (poor && t('gem.err.gems')),
    title: block ? `${desc} ${block}` : desc,
  });
}

function spendCards(win: GemWindow): string {
  const now = win.host.now();
  const about = cxDesc(`${t('gem.ui.skipLeft', skipLeft(win))} ${t('gem.ui.fair')}`);
  const looks = showcaseLooks(win.host.home(), now).map((shown) => lookCard(win, shown));
  const open = GEM_SPEND_LIST.map((item) => itemCard(win, item));
  return `${about}<p>${showcaseHead(now)}</p><div class="cxcg">${looks.join('')}</div><div class="cxcg">${open.join('')}</div>`;
}

export function gemCardsHtml(win: GemWindow): string {
  const { h, max } = skipLeft(win);
  const chips =
    cxChip('💎', fmtNum(gemsOf(win))) +
    cxChip('👷', t('gem.ui.hours', { n: `${h}/${max}` }), t('gem.ui.skipLeft', { h, max }));
  const tabs = cxTabs('gs', 'tab', win.tab, [
    ['spend', `🛒 ${t('gem.tab.spend')}`],
    ['free', `🎁 ${t('gem.tab.free').replace(/\s*💎$/u, '')}`],
    ['log', `📜 ${t('gem.tab.log')}`],
  ]);
  const top = cxWinTop(t('gem.ui.title'), chips, 'gs', { tabs });
  return `${top}${cxDesc(t('gem.ui.desc'))}${tabHtml(win, spendCards)}`;
}
