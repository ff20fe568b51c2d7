import { heroPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { fmtNum, t, unbroken } from '../../core/i18n';
import { DAY_MS, HOUR_MS } from '../../core/spans';
import { CLASS_BY_ID, TRAITS } from '../../core/tables/classes';
import { durationText } from '../../core/timefmt';
import {
  OFFERS_SHOWN_MS,
  stayChance,
  TRANSFER_ANSWER_MS,
  TRANSFER_BID_STEPS,
  TRANSFER_COUNTER_STEPS,
  TRANSFER_HERO_SHARE,
  TRANSFER_LEVEL_GAP,
  TRANSFER_SELLER_SHARE,
} from '../../game/heroes/transfer';
import type { MarketDeal, MarketInfo, MarketListing } from '../../net/records/market';
import {
  askingButton,
  type ButtonOptions,
  cxChip,
  cxDesc,
  cxHead,
  cxLine,
  cxLines,
  cxTabs,
  cxWinTop,
  fmtDecimal,
  muted,
  shareText,
} from '../kit/kit';
import type { TransferMarketWindow } from './market';

/** The markup of the Hero Market. */

const goldText = (n: number): string => `💰${fmtNum(Math.round(n))}`;
const level = (n: number): string => `<small>${t('xf.ui.lv', { n })}</small>`;

/** What it costs or brings is read again before the second press. */
const button = (
  win: TransferMarketWindow,
  action: string,
  value: string | number,
  label: string,
  gold: string,
  o: ButtonOptions,
): string => askingButton(win, 'x', action, value, label, o, `${t('xf.ui.sure')} ${gold}`);

const classIcon = (cls: string): string => CLASS_BY_ID[cls]?.icon ?? '🧙';

function heroSub({ cls, trait }: { readonly cls: string; readonly trait: string }): string {
  const kind = CLASS_BY_ID[cls]?.name ?? '';
  const nature = Object.hasOwn(TRAITS, trait) ? TRAITS[trait as keyof typeof TRAITS] : undefined;
  return [esc(kind), nature ? `<span title="${esc(nature.desc)}">${nature.icon} ${esc(nature.name)}</span>` : '']
    .filter(Boolean)
    .join(' · ');
}

// The market

function bids(win: TransferMarketWindow, { u, w, hid, ask, lock }: MarketListing): string {
  if (lock) return `🔒 ${t('xf.ui.locked')}`;
  const cash = win.host.gold()[w] ?? 0;
  const full = win.host.full(w);
  return TRANSFER_BID_STEPS.map((step, x) => {
    const n = Math.round(ask * step);
    const share = fmtNum(Math.round(n * TRANSFER_HERO_SHARE));
    return button(win, 'bid', `${u}:${w}:${hid}:${x}`, `×${fmtDecimal(step)} ${goldText(n)}`, goldText(n), {
      cls: x === 0 ? 'gold' : '',
      dis: full || (cash < n && t('xf.ui.err.gold')),
      title: t('xf.ui.bidT', { n: fmtNum(n), share }),
      cost: n,
    });
  }).join('');
}

function listingRow(win: TransferMarketWindow, listing: MarketListing): string {
  const { name, cls, happy, weapon, armor, seller, until } = listing;
  const note = [
    heroSub(listing),
    `😟 ${Math.round(happy)}`,
    `⚔️ ${weapon}`,
    `🛡️ ${armor}`,
    esc(seller),
    unbroken(`⏳ ${durationText(until - win.host.now())}`),
  ];
  const title = `${esc(name)} ${level(listing.level)}`;
  return cxLine(heroPicture(classIcon(cls), cls, name, listing.skin), title, note.join(' · '), bids(win, listing));
}

function marketTab(win: TransferMarketWindow, { list }: MarketInfo): string {
  const cash = win.host.gold();
  const w = win.realm === 1 && cash[1] !== null ? 1 : 0;
  const ofRealm = (realm: 0 | 1): MarketListing[] => list.filter((listing) => listing.w === realm);
  const realmButton = (realm: 0 | 1): string =>
    `<button class="btn sm${realm === w ? ' on' : ''}" data-x="realm" data-v="${realm}">${t(`xf.ui.realm${realm}`)} (${ofRealm(realm).length})</button>`;
  const shares = { seller: Math.round(TRANSFER_SELLER_SHARE * 100), hero: Math.round(TRANSFER_HERO_SHARE * 100) };
  const shown = ofRealm(w);
  // Fingers see no tooltips.
  const full = win.host.full(w);
  return [
    cxDesc(t('xf.ui.how', { ...shares, gap: TRANSFER_LEVEL_GAP })),
    cash[1] === null ? '' : `<div class="seg">${realmButton(0)}${realmButton(1)}</div>`,
    cxHead(t('xf.ui.market', { n: shown.length }), `<small>${t('xf.ui.cash')} ${goldText(cash[w] ?? 0)}</small>`),
    shown.length
      ? (full ? `<p class="bad">${full}</p>` : muted(t('xf.ui.more'))) +
        cxLines(shown.map((listing) => listingRow(win, listing)))
      : muted(`${t('xf.ui.empty', { gap: TRANSFER_LEVEL_GAP })} ${t('xf.ui.emptyWhen', { tab: t('xf.ui.tab.mine') })}`),
  ].join('');
}

// Offers

const STATES: Readonly<Record<string, readonly [icon: string, text: string]>> = {
  lock: ['⏳', 'pay'],
  pay: ['⏳', 'pay'],
  open: ['🤔', 'open'],
  cpay: ['🤔', 'cpay'],
  go: ['🧳', 'go'],
  in: ['🧳', 'in'],
  done: ['✅', 'done'],
  keep: ['🏠', 'keep'],
  kept: ['🏠', 'kept'],
  back: ['↩️', 'back'],
};

function stateText({ state, mine, price, counter, until }: MarketDeal, now: number) {
  const [, text = 'void'] = STATES[state] ?? [];
  const side = mine ? 'S' : 'B';
  if (text === 'open') return t('xf.ui.st.open', { time: durationText(until - now) });
  if (text === 'go') return t(`xf.ui.st.go${side}`);
  if (text === 'done') {
    const n = Math.round(price * (mine ? TRANSFER_SELLER_SHARE : TRANSFER_HERO_SHARE));
    return t(`xf.ui.st.done${side}`, { n: fmtNum(n) });
  }
  if (text === 'kept') return t(`xf.ui.st.kept${mine && counter > 0 ? 'C' : side}`, { n: fmtNum(counter) });
  return t(`xf.ui.st.${text}`);
}

/** An own hero asks what to do about an offer. */
function askRow(win: TransferMarketWindow, deal: MarketDeal): string {
  const { id, w, hid, price, buyer, until, trait, name, cls } = deal;
  const hero = win.host.hero(w, hid) ?? {
    trait: (Object.hasOwn(TRAITS, trait) ? trait : 'normal') as keyof typeof TRAITS,
    happiness: 10,
  };
  const cash = win.host.gold()[w] ?? 0;
  const share = Math.round(price * TRANSFER_HERO_SHARE);
  const gain = fmtNum(Math.round(price * TRANSFER_SELLER_SHARE));
  const time = durationText(until - win.host.now());
  const words = { buyer: esc(buyer), n: fmtNum(price), gain, share: fmtNum(share), time };
  const note = `${t('xf.ui.askSub', words)}<br>${t('xf.ui.askStay', { p: shareText(stayChance(hero, price, 0)) })}`;
  const go = button(win, 'let', id, `🧳 ${t('xf.ui.let')}`, `💰${gain}`, { title: t('xf.ui.letT', { gain }) });
  const counters = TRANSFER_COUNTER_STEPS.map((step, k) => {
    const n = Math.round(share * step);
    const p = shareText(stayChance(hero, price, n));
    const title = t('xf.ui.ctrT', { n: fmtNum(n), p });
    return button(win, 'ctr', `${id}:${k}`, `${goldText(n)} · ${p}`, goldText(n), {
      cls: 'gold',
      dis: cash < n && t('xf.ui.err.gold'),
      title,
    });
  });
  return cxLine(
    heroPicture(classIcon(cls), cls, name, deal.skin),
    `${esc(name)} ${level(deal.level)}`,
    note,
    `${go}<small>${t('xf.ui.counter')}</small>${counters.join('')}`,
    'on',
  );
}

function dealRow(deal: MarketDeal, now: number): string {
  const { state, name, cls, w, mine, buyer, seller, price } = deal;
  const who = mine ? t('xf.ui.toBuyer', { name: esc(buyer) }) : t('xf.ui.fromSeller', { name: esc(seller) });
  const note = `${who} · ${goldText(price)} · ${stateText(deal, now)}`;
  const title = `${esc(name)} ${level(deal.level)} <small>${t(`xf.ui.realm${w}`)}</small>`;
  const sign = `<b>${STATES[state]?.[0] ?? '✖'}</b>`;
  const hero = heroPicture(classIcon(cls), cls, name, deal.skin);
  return cxLine(hero + sign, title, note, '', state === 'done' ? 'won' : '');
}

function offersTab(win: TransferMarketWindow, { offers }: MarketInfo): string {
  const incoming = win.incoming();
  const others = offers.filter((deal) => !incoming.includes(deal));
  const asks = incoming.length
    ? cxHead(t('xf.ui.asks', { n: incoming.length })) + cxLines(incoming.map((deal) => askRow(win, deal)))
    : '';
  const list = others.length
    ? cxLines(others.map((deal) => dealRow(deal, win.host.now())))
    : muted(t('xf.ui.noOffers'));
  const about = cxDesc(t('xf.ui.offersHow', { ms: Math.round(TRANSFER_ANSWER_MS / HOUR_MS) }));
  if (asks && !others.length) return about + asks;
  return about + asks + cxHead(t('xf.ui.offers', { n: OFFERS_SHOWN_MS / DAY_MS })) + list;
}

// Own notices

function mineTab(win: TransferMarketWindow, { mine }: MarketInfo): string {
  const list = mine.map((hero) => {
    const { cls, name, w, ask, lock, until } = hero;
    const left = lock ? `🤝 ${t('xf.ui.locked')}` : `⏳ ${durationText(until - win.host.now())}`;
    const note = `${heroSub(hero)} · ${t('xf.ui.askN', { n: fmtNum(ask) })} · ${left}`;
    return cxLine(
      heroPicture(classIcon(cls), cls, name, hero.skin),
      `${esc(name)} ${level(hero.level)} <small>${t(`xf.ui.realm${w}`)}</small>`,
      note,
    );
  });
  const head = cxDesc(t('xf.ui.mineHow')) + cxHead(t('xf.ui.mine', { n: mine.length }));
  return head + (list.length ? cxLines(list) : muted(t('xf.ui.noMine')));
}

export function marketHtml(win: TransferMarketWindow): string {
  const { info, tab, failed } = win;
  const waiting = win.dot();
  const chips = [
    cxChip('🏷️', info?.mine.length ?? 0, t('xf.ui.chip.mine')),
    waiting ? cxChip('🤝', waiting, t('xf.ui.chip.wait'), 'alert') : '',
  ].join('');
  const tabs = cxTabs('x', 'tab', tab, [
    ['market', `🛒 ${t('xf.ui.tab.market')}`],
    ['offers', `🤝 ${t('xf.ui.tab.offers')}`, waiting],
    ['mine', `🏷️ ${t('xf.ui.tab.mine')}`],
  ]);
  const head = cxWinTop(`🏷️ ${t('xf.ui.title')}`, chips, 'x', { tabs });
  if (!info) return head + (failed ? `<p class="bad">${t('xf.ui.listErr')}</p>` : muted(t('xf.ui.loading')));
  if (tab === 'offers') return head + offersTab(win, info);
  return head + (tab === 'mine' ? mineTab(win, info) : marketTab(win, info));
}
