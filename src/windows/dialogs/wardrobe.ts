import { classPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { ownsSkin } from '../../core/formulas/cosmrules';
import { fmtNum, t } from '../../core/i18n';
import { percent } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import {
  SKIN_CLASSES,
  SKIN_INDEX,
  SKIN_TIERS,
  SKINS,
  type Skin,
  type SkinTier,
  skinDesc,
  skinName,
  skinsOfClass,
} from '../../core/tables/skins';
import type { City } from '../../core/types/city';
import { skinPrice } from '../../game/town/shopping';
import type { Actions } from '../action';
import { button, muted, present } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';

/** The looks of the hero classes: the lord unlocks them, the heroes pay for what they wear. */

function skinCard(city: City, root: City, skin: Skin, gems?: number): string {
  const { id, cls, tier, icon } = skin;
  const terms: SkinTier = SKIN_TIERS[tier - 1] ?? SKIN_TIERS[0];
  const owned = ownsSkin(root, id);
  const worn = present(city).filter((hero) => hero.skin === id).length;
  const state = `<span class="good">✓ ${t('skin.ui.open')}</span>${worn ? ` <small>${t('skin.ui.worn', { n: worn })}</small>` : ''}`;
  const price = button('gem', `skin:${SKIN_INDEX[id]}`, `💎 ${terms.gems}`, {
    cls: 'sm',
    dis: gems !== undefined && gems < terms.gems && t('gem.err.gems'),
  });
  const bonus = t('skin.ui.bonus', { atk: percent(terms.atk), hp: percent(terms.hp), def: percent(terms.def) });
  const cost = skinPrice(city, skin);
  const ofClass = present(city).filter((hero) => hero.cls === cls);
  const rich = ofClass.filter((hero) => hero.gold >= cost).length;
  const gold = `💰 ${fmtNum(cost)} ${muted(t('skin.ui.heroPays'))}`;
  const wait = muted(t('skin.ui.rich', { n: rich, max: ofClass.length }));
  return `<div class="wdrc t${tier}${owned ? ' on' : ''}" title="${esc(skinDesc(id))}"><span class="wdrp">${classPicture(icon, cls, id)}</span><b>${esc(skinName(id))}</b><small class="wdrt">${t(`skin.tier.${tier}`)}</small><span>${bonus}</span><span>${gold}</span>${ofClass.length ? `<span>${wait}</span>` : ''}<div class="wdrf">${owned ? state : price}</div></div>`;
}

function classRow(city: City, root: City, cls: string, gems?: number): string {
  const kind = CLASS_BY_ID[cls];
  if (!kind) return '';
  const heroes = present(city).filter((hero) => hero.cls === cls).length;
  const cards = skinsOfClass(cls).map((skin) => skinCard(city, root, skin, gems));
  return `<div class="wdrrow"><div class="wdrcls">${classPicture('', cls)}<b>${kind.icon} ${esc(kind.name)}</b><small>${t('skin.ui.heroes', { n: heroes })}</small></div>${cards.join('')}</div>`;
}

export function wardrobeHtml(city: City, root: City, gems?: number): string {
  const got = SKINS.filter(({ id }) => ownsSkin(root, id)).length;
  const [one, two] = SKIN_TIERS;
  const words = {
    a1: percent(one.atk),
    h1: percent(one.hp),
    d1: percent(one.def),
    a2: percent(two.atk),
    h2: percent(two.hp),
    d2: percent(two.def),
  };
  const rows = SKIN_CLASSES.map((cls) => classRow(city, root, cls, gems));
  const foot =
    button('cosm', '', `🎨 ${t('cos.title')}`) + button('closeModal', '', t('ui.common.close'), { cls: 'gold' });
  return `<h2>👘 ${t('skin.ui.title')} <small class="muted">${t('skin.ui.count', { got, max: SKINS.length })}</small></h2><div class="wdrlist"><p class="muted">${t('skin.ui.desc', words)}</p>${rows.join('')}</div><div class="acts">${foot}</div>`;
}

export class WardrobeWindow implements UiWindow {
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'wardrobe',
      html: () => wardrobeHtml(ui.s, ui.home, ui.windows.gems?.n() ?? undefined),
      box: () => 'wdrbox',
    });
    this.actions = { skins: () => this.open() };
  }

  open(): void {
    if (this.ui.watching === null) this.win.open();
    else this.ui.toast(t('cos.watching'), 'err');
  }
}
