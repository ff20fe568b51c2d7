import { paintCrest } from '../../art/drawing/crest';
import { monthKey } from '../../core/calendar';
import { cssColor } from '../../core/color';
import { esc } from '../../core/esc';
import {
  bannerColorOf,
  type Crest,
  cosmeticGoldPrice,
  crestOf,
  GOLD_LOOK_HALL,
  inShopNow,
  isSlot,
  keepSkinOf,
  ownsCosmetic,
  selectedCosmetic,
  showcaseMonth,
  showcaseOf,
} from '../../core/formulas/cosmrules';
import { fmtNum, t } from '../../core/i18n';
import {
  COS_SLOT_ICONS,
  COS_SLOTS,
  COSMETIC_IDS,
  COSMETICS,
  type Cosmetic,
  type CosSlot,
  cosmeticName,
  slotCosmetics,
} from '../../core/tables/cosmetics';
import { MOON_COSMETICS } from '../../core/tables/moon';
import { RNIGHT_BANNER } from '../../core/tables/raidnight';
import { wondersOpen } from '../../core/tables/wonders';
import type { City } from '../../core/types/city';
import { CUBE_MEDAL_SHOP } from '../../game/cube/record';
import { ACHIEVEMENTS } from '../../game/goals/achievements';
import { FEUD } from '../../game/online/alliance';
import { type Actions, partsOf } from '../action';
import { achTierLabel } from '../kit/kit';
import { button } from '../selection/parts';
import { monthName } from '../token/format';
import type { Ui } from '../ui';
import type { ToastAction, UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { wearOffer } from './reward';

/** The looks of the city: castle, walls, banner, crest and the heroes' colours. */

// Crests

const crests = new Map<string, string>();

/** The crest as a picture. */
function crestUrl(crest: Crest, size: number): string {
  const key = `${Object.values(crest).join('|')}|${size}`;
  const known = crests.get(key);
  if (known !== undefined) return known;
  const canvas = globalThis.document?.createElement('canvas');
  const pen = canvas?.getContext('2d');
  if (!canvas || !pen) return '';
  canvas.width = canvas.height = size;
  paintCrest(pen, size, crest);
  const url = canvas.toDataURL('image/png');
  crests.set(key, url);
  return url;
}

/** The crest in use with this look's part put in. */
function crestWith(root: City, look: Cosmetic): Crest {
  const crest = crestOf(root.cosm);
  return {
    shape: look.shape ?? crest.shape,
    icon: look.glyph ?? crest.icon,
    field: look.pair?.[0] ?? crest.field,
    edge: look.pair?.[1] ?? crest.edge,
  };
}

// What a locked look asks for

function shopTerms({ id, gem = 0 }: Cosmetic, now: number | undefined) {
  const month = now === undefined ? '' : showcaseMonth(id, now);
  if (!month || now === undefined) return t('cos.req.shop', { n: gem });
  if (month === monthKey(now)) return t('cos.req.vitNow', { n: gem });
  return t('cos.req.vit', { n: gem, month: monthName(month) });
}

function cosmeticReqText(look: Cosmetic, root: City | null, now?: number) {
  const { id, src, ach, mile, days = 0 } = look;
  if (src === 'shop') return shopTerms(look, now);
  if (src === 'gold') {
    if (!root || !wondersOpen(root)) return t('cos.req.goldHall', { d: days, n: GOLD_LOOK_HALL });
    return t('cos.req.gold', { n: fmtNum(cosmeticGoldPrice(root, look)), d: days });
  }
  if (ach) {
    const [of, tier] = ach;
    const name = ACHIEVEMENTS.find((one) => one.id === of)?.name ?? of;
    return t('cos.req.ach', { name, tier: achTierLabel(tier) });
  }
  if (mile) return t(`cos.req.${mile[0]}`, { n: mile[1] });
  if (src === 'age' || src === 'season' || src === 'chain') return t(`cos.req.${src}`);
  if (src !== 'event') return '';
  if (id === 'banner.ally') return t('cos.req.ally');
  if (id === 'banner.feud') return t('cos.req.feud', { n: FEUD.streak });
  if (id === RNIGHT_BANNER) return t('cos.req.rnight');
  const lords = MOON_COSMETICS.find((one) => one.look === id)?.boss;
  if (lords !== undefined) return `${t('cos.req.event')} ×${lords}`;
  return t(CUBE_MEDAL_SHOP.some((one) => one.id === id) ? 'cos.req.kup' : 'cos.req.event');
}

// Cards

const STONE = [168, 162, 150] as const;

function tintedStone(tint: number): string {
  const channels = STONE.map((base, i) => Math.round((base * ((tint >> (16 - 8 * i)) & 0xff)) / 255));
  return `rgb(${channels.join(',')})`;
}

const swatch = (cls: string, background: string, sign = ''): string =>
  `<span class="${cls}" style="background:${background}">${sign}</span>`;

export function cosmeticSwatch(root: City, look: Cosmetic): string {
  const { slot, skin, tint, pat, pal, icon } = look;
  if (slot === 'crestShape' || slot === 'crestIcon' || slot === 'crestColor') {
    return `<img src="${crestUrl(crestWith(root, look), 64)}" width="44" height="44" alt="">`;
  }
  if (skin) {
    const [roof, stone, trim] = [skin.roof, skin.stone, skin.trim].map(cssColor);
    return swatch('cosk', `linear-gradient(${roof} 34%, ${stone} 34% 84%, ${trim} 84%)`);
  }
  if (slot === 'wall') return `<span class="cosw" style="background-color:${tintedStone(tint ?? 0xffffff)}"></span>`;
  if (slot === 'banner') return swatch('cosb', cssColor(look.color ?? keepSkinOf(root.cosm).roof));
  if (pat) {
    return `<span class="cosb pat-${pat}" style="--b:${cssColor(bannerColorOf(root.cosm))}"></span>`;
  }
  if (pal) return swatch('cosh', cssColor(pal.mix?.[0] ?? 0xc89850), pal.hue ? '🌈' : '');
  return `<span class="cosi">${icon}</span>`;
}

interface Offer {
  readonly act: string;
  readonly value: string;
  readonly open: boolean;
}

/** What a press on the card asks for. */
function offerOf(look: Cosmetic, root: City, shown: City, now: number | undefined): Offer {
  const { id, slot, src } = look;
  if (ownsCosmetic(root, id)) return { act: 'cosPick', value: `${slot}:${id}`, open: true };
  if (src === 'gold' && wondersOpen(root)) {
    return { act: 'cosGold', value: id, open: shown.treasury >= cosmeticGoldPrice(root, look) };
  }
  const onSale = src === 'shop' && now !== undefined && inShopNow(id, now);
  return { act: onSale ? 'gem' : '', value: onSale ? `cos:${COSMETIC_IDS.indexOf(id)}` : '', open: onSale };
}

export function cosmeticCard(
  root: City,
  look: Cosmetic,
  fresh: readonly string[],
  shown: City = root,
  now?: number,
): string {
  const { id, slot } = look;
  const owned = ownsCosmetic(root, id);
  const worn = selectedCosmetic(root.cosm, slot).id === id;
  const terms = owned ? '' : cosmeticReqText(look, root, now);
  const { act, value, open } = offerOf(look, root, shown, now);
  const marks = [
    owned ? '' : '<i class="cosl">🔒</i>',
    fresh.includes(id) ? `<i class="cosn">${t('cos.new')}</i>` : '',
    worn ? `<i class="cosok" title="${t('cos.sel')}">✓</i>` : '',
  ];
  const cls = `cosc${worn ? ' on' : ''}${owned ? '' : ' lock'}`;
  const name = esc(cosmeticName(id));
  const action = act && ` data-act="${act}" data-v="${value}"`;
  return `<button class="${cls}"${action} title="${esc(terms) || name}"${open ? '' : ' disabled'}><span class="cosv">${cosmeticSwatch(root, look)}${marks.join('')}</span><b>${name}</b>${terms && `<small>${esc(terms)}</small>`}</button>`;
}

// The window

const GROUPS: Readonly<Record<CosSlot, 'keep' | 'banner' | 'hero'>> = {
  keep: 'keep',
  keepOrn: 'keep',
  wall: 'keep',
  banner: 'banner',
  pattern: 'banner',
  crestShape: 'banner',
  crestIcon: 'banner',
  crestColor: 'banner',
  hero: 'hero',
};

function slotTab(root: City, slot: CosSlot, open: boolean, fresh: readonly string[]): string {
  const looks = slotCosmetics(slot);
  const got = looks.filter(({ id }) => ownsCosmetic(root, id)).length;
  const mark = looks.some(({ id }) => fresh.includes(id)) ? '<i class="cosn">•</i>' : '';
  const name = t(`cos.slot.${slot}`);
  const title = `${t(`cos.grp.${GROUPS[slot]}`)}: ${name}`;
  return `<button${open ? ' class="on"' : ''} data-act="cosTab" data-v="${slot}" title="${title}"><i>${COS_SLOT_ICONS[slot]}</i>${name} <small>${got}/${looks.length}</small>${mark}</button>`;
}

function showcaseLine(now: number): string {
  const { id, icon, items } = showcaseOf(monthKey(now));
  const names = items.map((item) => esc(cosmeticName(item))).join(', ');
  return `<p class="cosvit">${t('cos.vitLine', { icon, name: esc(cosmeticName(`keep.${id}`)), items: names })}</p>`;
}

export function cosmeticsHtml(root: City, slot: CosSlot, shown: City = root, now?: number): string {
  const fresh = root.cosm.new ?? [];
  const got = COSMETICS.filter(({ id }) => ownsCosmetic(root, id)).length;
  const count = t('cos.count', { got, max: COSMETICS.length });
  const crest = t('cos.crest');
  const worn = COS_SLOTS.map((one) => {
    const name = esc(cosmeticName(selectedCosmetic(root.cosm, one).id));
    return `<span class="cxdc" title="${t(`cos.slot.${one}`)}">${COS_SLOT_ICONS[one]} ${name}</span>`;
  });
  const looks = slotCosmetics(slot);
  const sale = now !== undefined && looks.some(({ src }) => src === 'shop') ? showcaseLine(now) : '';
  const cards = looks.map((look) => cosmeticCard(root, look, fresh, shown, now));
  const tabs = COS_SLOTS.map((one) => slotTab(root, one, one === slot, fresh));
  const foot =
    button('skins', '', `👘 ${t('skin.ui.title')}`) + button('closeModal', '', t('ui.common.close'), { cls: 'gold' });
  return `<h2>${t('cos.title')} <small class="muted">${count}</small></h2><div class="cosside"><div class="cosme"><img src="${crestUrl(crestOf(root.cosm), 96)}" width="64" height="64" alt="${crest}" title="${crest}"><div class="cxdcs">${worn.join('')}</div></div><div class="cxtabs">${tabs.join('')}</div></div><div class="cosgrid">${sale}${cards.join('')}<p class="muted">${t('cos.desc', { n: GOLD_LOOK_HALL })}</p></div><div class="acts">${foot}</div>`;
}

export class LooksWindow implements UiWindow {
  cosTab = '';
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'cos',
      html: () => this.#html(),
      box: () => 'cosbox',
      // What is new stays marked while he looks through the tabs.
      closed: () => {
        if (ui.home.cosm.new?.length) ui.exec(0, 'cosmSeen');
      },
    });
    this.actions = {
      cosm: {
        waits: true,
        run: (slot) => {
          if (isSlot(slot)) this.cosTab = slot;
          this.open();
        },
      },
      cosTab: (value) => {
        this.cosTab = value;
        this.win.re();
        // Which of the two scrolls depends on the screen.
        ui.modalBox.scrollTo(0, 0);
        ui.modalBox.querySelector('.cosgrid')?.scrollTo(0, 0);
      },
      cosPick: (value) => {
        const [slot, id] = partsOf(value);
        this.#wear('cos.toast.pick', String(id), ui.order('cosmSel', { slot: String(slot), id: String(id) }));
      },
      cosGold: (value) => this.#wear('cos.toast.gold', value, ui.order('cosGold', { id: value }), wearOffer(ui, value)),
    };
  }

  open(): void {
    const { ui } = this;
    if (ui.watching !== null) {
      ui.toast(t('cos.watching'), 'err');
      return;
    }
    this.win.open();
  }

  #html(): string {
    const { ui, cosTab } = this;
    const slot = isSlot(cosTab) ? cosTab : COS_SLOTS[0];
    const known = typeof ui.windows.gems?.n() === 'number';
    return cosmeticsHtml(ui.home, slot, ui.s, known ? ui.serverNow() : undefined);
  }

  #wear(news: string, id: string, worn: boolean, offer?: ToastAction): void {
    const { ui } = this;
    if (!worn) return;
    ui.toast(t(news, { name: cosmeticName(id) }), 'ok', offer);
    this.win.re();
  }
}
