import { esc } from '../../core/esc';
import { HOUSING_LIMIT, housingCap } from '../../core/formulas/cityrules';
import { fmtNum, t } from '../../core/i18n';
import { livingHeroes } from '../../core/state/city';
import { CLASS_BY_ID, TRAITS } from '../../core/tables/classes';
import { RETIRE_LEVEL } from '../../core/tables/tuning';
import type { Hero } from '../../core/types/hero';
import { housingFullText, innGiftPrice } from '../../game/town/inn';
import { type Actions, ordering } from '../action';
import { barHtml, cxHead, nameBadges } from '../kit/kit';
import { cityMark } from '../kit/labels';
import { button } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { closeModal } from './frame';

/** Who waits at the inn for the lord's leave, and who rests there until the city has room again. */

function guestRow(hero: Hero, buttons: string): string {
  const { name, cls, level, trait } = hero;
  const job = CLASS_BY_ID[cls];
  const { icon, name: nature } = TRAITS[trait];
  const about = `${t('inn.lv', { n: level })} · ${job?.name ?? ''} · ${icon} ${nature}`;
  return `<div class="guest"><i>${job?.icon ?? '🧙'}</i><div><b>${esc(name)} ${nameBadges(hero)}</b><small>${about}</small></div><span class="acts">${buttons}</span></div>`;
}

function innHtml(ui: Ui): string {
  const { home } = ui;
  const living = livingHeroes(home);
  const room = housingCap(home);
  const full = living >= room;
  const watching = ui.watching !== null;
  const waiting = home.innQ ?? [];
  const resting = [...(home.innRest ?? [])].sort((a, b) => b.level - a.level || a.id - b.id);

  const choices = (hero: Hero): string => {
    const price = innGiftPrice(home, hero);
    const closed = full || watching;
    return [
      button('innOk', hero.id, t('inn.ok'), { cls: 'sm', title: t('inn.okTitle'), dis: closed }),
      button('innGift', hero.id, t('inn.gift', { n: fmtNum(price) }), {
        cls: 'sm',
        title: t('inn.giftTitle'),
        dis: closed || home.treasury < price,
      }),
      button('innNo', hero.id, t('inn.no'), { cls: 'sm', title: t('inn.noTitle'), dis: watching }),
    ].join('');
  };
  const recall = (hero: Hero): string =>
    button('innBack', hero.id, t('inn.recall'), { cls: 'sm', title: t('inn.recallTitle'), dis: full || watching });

  const guests = waiting.map((hero) => guestRow(hero, choices(hero)));
  const sleepers = resting.map((hero) => guestRow(hero, recall(hero)));
  const why = full
    ? `<small class="bad">${living < HOUSING_LIMIT ? t('inn.full') : housingFullText(home)}</small>`
    : '';
  const housing = `<div class="innroom"><b class="${full ? 'bad' : ''}">${t('inn.room', { n: living, max: room })}</b>${barHtml((living / room) * 100, full ? 'red' : '')}${why}</div>`;
  const rest =
    sleepers.length > 0
      ? `${cxHead(t('inn.restTitle'))}<p class="muted">${t('inn.restIntro', { max: HOUSING_LIMIT, lv: RETIRE_LEVEL })}</p><div>${sleepers.join('')}</div>`
      : '';
  const all = waiting.length > 1 && !full && !watching ? button('innAll', '', t('inn.all'), { cls: 'gold' }) : '';
  const list =
    guests.length > 0
      ? `<div>${guests.join('')}</div>`
      : `<p class="muted">${t(home.wall?.shut ? 'wall.shut.0' : 'inn.empty')}</p>`;
  return `<h2>${cityMark(ui.s, 0)}${t('inn.title')}</h2><p class="muted">${t('inn.intro')}</p>${housing}${list}${rest}<div class="acts">${button('closeModal', '', t('ui.common.close'))}${all}</div>`;
}

export class InnWindow implements UiWindow {
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, { key: 'inn', html: () => innHtml(ui), box: () => 'innbox', live: () => true });
    // With the last answer there is nothing left to do here.
    const answered = ({ innQ = [], innRest = [] } = ui.home): void =>
      innQ.length + innRest.length > 0 ? this.win.re() : closeModal(ui);
    const letIn = (value: string, gift: boolean): void => {
      ui.orderHome('innOk', { guest: Number(value), gift });
      answered();
    };
    const order = (name: 'innNo' | 'innBack', value: string): void => {
      ui.orderHome(name, { guest: Number(value) });
      answered();
    };
    this.actions = {
      innOpen: { waits: true, run: () => this.win.open() },
      innOk: ordering((value) => letIn(value, false)),
      innGift: ordering((value) => letIn(value, true)),
      innNo: ordering((value) => order('innNo', value)),
      innBack: ordering((value) => order('innBack', value)),
      innAll: ordering(() => {
        // The greatest first: there may not be a bed for all.
        for (const guest of [...(ui.home.innQ ?? [])].sort((a, b) => b.level - a.level))
          if (!ui.orderHome('innOk', { guest: guest.id, gift: false })) break;
        answered();
      }),
    };
  }

  update(dt: number): void {
    this.win.update(dt);
  }
}
