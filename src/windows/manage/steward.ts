import { fmtNum, t } from '../../core/i18n';
import { hallLevel, isRealm } from '../../core/state/city';
import { buffActive, GOODS, type Good } from '../../core/tables/goods';
import { MONSTERS } from '../../core/tables/monsters';
import { REALM_ZONES } from '../../core/tables/zones';
import { fmtClock } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { TURTLE_HALL } from '../../game/hunt/turtle';
import {
  AD_TIME,
  adLeft,
  adPrice,
  goodAdvertised,
  goodBasePrice,
  goodCount,
  goodOffer,
  goodPrice,
  OFFER_STEPS,
  stewardOpen,
} from '../../game/town/goods';
import { noSand } from '../dialogs/bag';
import { eventClock, remindBtn } from '../dialogs/events';
import { cxDesc, cxIconButton, cxLine, cxLines, fmtDecimal } from '../kit/kit';
import { cityMark } from '../kit/labels';
import { materialChips, mechMatCard } from '../selection/mechmats';
import { button } from '../selection/parts';
import type { Ui } from '../ui';

/** The Steward buys what heroes find: his prices, the crier, and what lies in the storehouse. */

const TOP_OFFER = OFFER_STEPS.at(-1) ?? 0;

/** Finds that the city has never seen would only confuse a new lord; the turtle's crystals are needed before the first. */
const goodListed = (home: City, id: string, heroes: readonly Hero[]): boolean =>
  (id === 'ley' && hallLevel(home) >= TURTLE_HALL) ||
  goodCount(home, id) > 0 ||
  id in home.offers ||
  id in home.ads ||
  heroes.some(({ goods }) => goods?.[id]);

interface GoodView {
  good: Good;
  stock: number;
  held: number;
  offer: number;
  price: string;
  market: string;
  fee: string;
  /** Time left of the crier's notice, empty when there is none. */
  adLeft: string;
  adDis: boolean;
}

function goodView({ s }: Ui, good: Good, heroes: readonly Hero[]): GoodView {
  const { id } = good;
  const offer = goodOffer(s, id);
  const advertised = goodAdvertised(s, id);
  const fee = adPrice(s, id);
  const tone = offer > 1 ? 'good' : 'muted';
  const gold = `💰${fmtNum(goodPrice(s, id))} <small>×${fmtDecimal(offer)}</small>`;
  return {
    good,
    stock: goodCount(s, id),
    held: heroes.reduce((sum, { goods }) => sum + (goods?.[id] ?? 0), 0),
    offer,
    price:
      offer === 0
        ? `<span class="bad">${t('ui.kahya.notBuying')}</span>`
        : `<span class="${tone}" title="${t('ui.kahya.offerTitle')}">${gold}</span>`,
    market: `<small title="${t('ui.kahya.marketTitle')}">${t('ui.kahya.market', { n: fmtNum(goodBasePrice(s, id)) })}</small>`,
    fee: fmtNum(fee),
    adLeft: advertised ? fmtClock(adLeft(s, id)) : '',
    adDis: advertised || offer < 1 || s.treasury < fee,
  };
}

function listed(ui: Ui): GoodView[] {
  const heroes = [...ui.home.heroes, ...(ui.home.realm?.heroes ?? [])];
  return GOODS.filter(({ id }) => goodListed(ui.home, id, heroes)).map((good) => goodView(ui, good, heroes));
}

function activeLine({ s }: Ui): string {
  const active = GOODS.filter(({ id }) => (id === 'drum' || id === 'charm') && buffActive(s, id)).map(
    ({ id, icon }) => `${icon} ${fmtClock((s.buffs?.[id] ?? 0) - s.time)}`,
  );
  return active.length > 0 ? `<p class="kbuff good">${t('ui.kahya.active', { list: active.join(' · ') })}</p>` : '';
}

const howTo = (): string[] => [
  t('ui.kahya.howPrice'),
  t('ui.kahya.howAd', { min: AD_TIME / 60 }),
  t('ui.kahya.howUse'),
];

function stepButton({ good, offer }: GoodView, step: 1 | -1): string {
  const dis = step > 0 ? offer >= TOP_OFFER : offer <= 0;
  const title = t(step > 0 ? 'ui.kahya.priceUp' : 'ui.kahya.priceDown');
  return `<button class="btn sm" data-act="offer" data-v="${good.id}:${step}" title="${title}"${dis ? ' disabled' : ''}>${step > 0 ? '+' : '−'}</button>`;
}

const announceTitle = ({ fee }: GoodView) => t('ui.kahya.announceTitle', { min: AD_TIME / 60, fee });
const useTitle = ({ desc, id }: Good): string => desc + (id === 'tome' ? t('ui.kahya.selectHeroFirst') : '');
/** A tome is for the selected hero. */
const useValue = ({ view: { selected } }: Ui, { id }: Good): string =>
  id === 'tome' && selected?.kind === 'hero' ? `tome:${selected.id}` : id;

/** Grey without one, and sand with nothing to build. */
const useless = ({ s }: Ui, { id }: Good, stock: number): string | boolean =>
  stock === 0 || (id === 'sand' && noSand(s));

/** Where heroes find it; the New Realm has grounds of its own. */
function findPlace(city: City, { src, home, raw }: Good): string {
  if (raw || !isRealm(city)) return src;
  return t('ui.kahya.srcRealm', { zones: home[1].map((zone) => REALM_ZONES[zone]?.name).join(', ') });
}

/** Before the first find: what there is to be found, and where. */
function noFinds(city: City): string {
  const finds = GOODS.filter(({ raw }) => !raw).map((good) =>
    cxLine(good.icon, good.name, `${good.desc}<br>📍 ${findPlace(city, good)}`),
  );
  return `<p class="muted">${t('ui.kahya.none')}</p>${cxLines(finds)}`;
}

export function kahyaHtml(ui: Ui): string {
  if (!stewardOpen(ui.s)) return '';
  const cards = listed(ui).map((view) => {
    const { good, stock, held, price, market, fee, adLeft, adDis } = view;
    const use = good.raw
      ? ''
      : button('useGood', useValue(ui, good), t('ui.kahya.use'), {
          cls: 'sm green',
          title: useTitle(good),
          dis: useless(ui, good, stock),
        });
    const ad = `<button class="btn sm ad ${adLeft ? 'on' : 'gold'}" data-act="announce" data-v="${good.id}" title="${announceTitle(view)}"${adDis ? ' disabled' : ''}>${adLeft ? t('ui.kahya.adOn', { time: adLeft }) : t('ui.kahya.ad', { n: fee })}</button>`;
    const owned = `${t('ui.kahya.stock', { n: stock })}${held > 0 ? ` · ${t('ui.kahya.held', { n: held })}` : ''}`;
    const top = `<div class="acts"><i>${good.icon}</i><span><b>${good.name}</b><small>${good.desc}</small><small>📍 ${findPlace(ui.s, good)}</small></span><span>${owned}</span>${use}</div>`;
    const trade = `<div class="acts"><small>${t('ui.kahya.yourPrice')}</small>${stepButton(view, -1)}${price}${stepButton(view, 1)}${market}${ad}</div>`;
    return `<div class="kcard">${top}${trade}${good.id === 'ley' ? turtleLine(ui) : ''}</div>`;
  });
  if (cards.length === 0) return `<h3>${t('ui.kahya.title')}</h3>${activeLine(ui)}${noFinds(ui.s)}`;
  return `<h3>${t('ui.kahya.title')}</h3><div class="howbox">${howTo().join('<br>')}</div>${activeLine(ui)}${cards.join('')}`;
}

export function kahyaK(ui: Ui): string {
  if (!stewardOpen(ui.s)) return '';
  const cards = listed(ui).map((view) => {
    const { good, stock, held, price, market, fee, adLeft, adDis } = view;
    const owned = `<span class="cxdc">${t('ui.kahya.stock', { n: stock })}${held > 0 ? ` · ${t('ui.kahya.held', { n: held })}` : ''}</span>`;
    const use = good.raw
      ? ''
      : cxIconButton('useGood', useValue(ui, good), '✨', t('ui.kahya.use'), useTitle(good), {
          cls: 'sm u',
          dis: useless(ui, good, stock),
        });
    const ad = cxIconButton('announce', good.id, '📣', t('ui.kahya.adWord'), announceTitle(view), {
      tag: adLeft || `💰${fee}`,
      cls: 'sm a',
      on: adLeft !== '',
      dis: adDis,
    });
    const trade = `<div class="cxkp">${stepButton(view, -1)}<div><small>${t('ui.kahya.yourPrice')}</small>${price}</div>${stepButton(view, 1)}${market}</div>`;
    const turtle = good.id === 'ley' ? turtleLine(ui) : '';
    return `<div class="cxk"><i>${good.icon}</i><div><b title="${good.desc}">${good.name}</b>${owned}</div>${use}${ad}${trade}${cxDesc(`${good.desc} 📍 ${findPlace(ui.s, good)}`)}${turtle}</div>`;
  });
  if (cards.length === 0) return activeLine(ui) + noFinds(ui.s);
  return `${activeLine(ui)}${cxDesc(howTo().join('<br>'))}<div class="cxkg">${cards.join('')}</div>`;
}

/** Where the Crystal Turtle is, or when it comes. */
function turtleLine(ui: Ui): string {
  const { home } = ui;
  const { turtle } = home;
  const shell = turtle && turtle.id >= 0 ? home.monsters.find(({ id }) => id === turtle.id) : undefined;
  if (shell) {
    const n = Math.round((shell.hp / shell.maxHp) * 100);
    const go = `<button class="btn sm" data-act="focusTurtle">${cityMark(ui.s, 0)}${t('ui.common.go')}</button>`;
    return `<p class="turtle">🐢 ${t('ui.turtle.onMap')} <small>${t('ui.common.hpPct', { n })}</small> ${go}</p>`;
  }
  if (hallLevel(home) < TURTLE_HALL) return `<p class="muted">🐢 ${t('ui.turtle.locked', { n: TURTLE_HALL })}</p>`;
  const clock = eventClock(home, 'turtle');
  const bell = ui.watching === null ? `<small class="rmdclk">${remindBtn(ui, 'turtle', true)}</small>` : '';
  const { timer = 0, kills = 0, gone = 0 } = turtle ?? {};
  const tally = kills + gone > 0 ? t('ui.turtle.tally', { kills, gone }) : '';
  return `<p class="muted">🐢 ${t('ui.turtle.next', { time: fmtClock(timer) })}${clock && ` (${clock})${bell}`}${tally}</p>`;
}

/** What the bosses of the New Realm have left behind. */
export function matsHtml(ui: Ui): string {
  const chips = materialChips(ui, ({ name, boss }) =>
    t('ui.mats.dropBy', { mat: name, boss: MONSTERS[boss]?.name ?? '' }),
  );
  return `<div class="mats" title="${t('ui.mats.title')}">📦 ${chips}</div>${mechMatCard(ui)}`;
}
