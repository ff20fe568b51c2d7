import { esc } from '../../core/esc';
import { heroPower, heroScore } from '../../core/formulas/heropower';
import { t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import { cityZones, type Zone } from '../../core/tables/zones';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { skyMechReady } from '../../game/heroes/mechstate';
import { PICKS_MAX } from '../../game/heroes/zonerules';
import { type Actions, flip } from '../action';
import { cxCard, cxChip, firstName } from '../kit/kit';
import { pickDialogHtml } from '../kit/pickdialog';
import { protoOn } from '../proto';
import { button, present } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { closeModal } from './frame';

/** The lord ticks the heroes who may hunt in a zone. */

interface Candidate {
  readonly hero: Hero;
  readonly score: number;
  /** Why he won't go there anyway; empty when he would. */
  readonly unfit: string;
}

function unfitFor(city: City, zone: Zone, hero: Hero) {
  if (zone.wild && heroPower(city, hero) < zone.wild.need) return t('zr.lowPow');
  if (!zone.wild && hero.level < zone.minL) return t('zr.low');
  return zone.front?.sky && !skyMechReady(city, hero) ? t('zr.noWings') : '';
}

function candidates(city: City, zone: Zone): Candidate[] {
  return present(city)
    .map((hero) => {
      return { hero, score: heroScore(city, hero), unfit: unfitFor(city, zone, hero) };
    })
    .sort((a, b) => Number(a.unfit !== '') - Number(b.unfit !== '') || b.score - a.score || a.hero.id - b.hero.id);
}

export function zonePickHtml(
  city: City,
  index: number,
  picked: readonly number[],
  level: string,
  card: boolean,
): string {
  const zone = cityZones(city)[index];
  if (!zone) return '';
  const name = esc(zone.name);
  const acts =
    button('closeModal', '', t('ui.sel.cancel')) +
    button('zrSave', '', t('zr.save', { n: picked.length }), { cls: 'gold' });
  const rows = candidates(city, zone);
  if (card) {
    const cards = rows.map(({ hero, unfit }) => {
      const on = picked.includes(hero.id);
      const why = unfit && `<span class="bad">${unfit}</span>`;
      return cxCard('zrToggle', hero.id, CLASS_BY_ID[hero.cls]?.icon ?? '', esc(firstName(hero)), why, {
        on,
        sub: `${level} ${hero.level}`,
        tag: on ? '✓' : '',
      });
    });
    return pickDialogHtml({
      title: `${zone.icon} ${name}`,
      desc: t('zr.pickHint'),
      cards: cards.join(''),
      sum: cxChip('☑', picked.length),
      acts,
    });
  }
  const lines = rows.map(({ hero, unfit }) => {
    const on = picked.includes(hero.id);
    const why = unfit && ` <small class="muted">${unfit}</small>`;
    return `<tr class="h${on ? ' sel' : ''}" role="button" tabindex="0" data-act="zrToggle" data-v="${hero.id}"><td>${on ? '☑' : '☐'}</td><td>${CLASS_BY_ID[hero.cls]?.icon ?? ''}</td><td><b>${esc(firstName(hero))}</b>${why}</td><td><b>${hero.level}</b></td></tr>`;
  });
  const head = `<tr><th></th><th></th><th>${t('ui.heroes.colHero')}</th><th>${level}</th></tr>`;
  return `<h2>${zone.icon} ${t('zr.pickTitle', { zone: name })}</h2><p class="muted"><small>${t('zr.pickHint')}</small></p><div class="picklist"><table class="hlist"><thead>${head}</thead><tbody>${lines.join('')}</tbody></table></div><div class="acts">${acts}</div>`;
}

const cityOf = ({ home }: Ui, world: number): City => (world === 1 && home.realm) || home;

export class ZonePickWindow implements UiWindow {
  /** Heroes ticked for a zone of one of the two cities, while their list is open. */
  zrSel: { w: number; zone: number; ids: number[] } | null = null;
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'pick',
      html: () => this.#html(),
      box: () => (protoOn('pick') ? 'cxpkbox' : ''),
    });
    this.actions = {
      zrPick: (value) => {
        const [w = 0, zone = 0] = value.split(':').map(Number);
        this.open(w, zone);
      },
      zrToggle: (value) => {
        const { ids = [] } = this.zrSel ?? {};
        if (ids.length < PICKS_MAX || ids.includes(Number(value))) flip(ids, Number(value));
        else ui.toast(t('zr.err.many', { n: PICKS_MAX }), 'err');
        this.win.re();
      },
      zrSave: () => this.#save(),
    };
  }

  /** Opens the list of a zone with those ticked who are on it now. */
  open(w: number, zone: number): void {
    const city = cityOf(this.ui, w);
    const here = new Set(present(city).map(({ id }) => id));
    this.zrSel = { w, zone, ids: (city.zr?.[zone]?.ids ?? []).filter((id) => here.has(id)) };
    this.win.open();
  }

  #html(): string {
    const { ui, zrSel } = this;
    if (!zrSel) return '';
    return zonePickHtml(cityOf(ui, zrSel.w), zrSel.zone, zrSel.ids, t('ui.common.lvShort'), protoOn('pick'));
  }

  #save(): void {
    const { ui, zrSel } = this;
    if (!zrSel) return;
    const refusal = ui.exec(zrSel.w === 1 ? 1 : 0, 'zPick', { zone: zrSel.zone, heroes: zrSel.ids });
    if (typeof refusal === 'string') {
      ui.toast(refusal, 'err');
      return;
    }
    ui.toast(t('zr.saved'), 'ok');
    closeModal(ui);
  }
}
