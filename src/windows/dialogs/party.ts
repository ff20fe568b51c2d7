/*
 * Lets the lord pick heroes and orders a party made of them. The choice lives in ptSel: actions
 * change it and then redraw the dialog, and building the markup first drops ids that no longer
 * qualify, then renders the list as cards or as a table. The order of the picked ids matters,
 * since the first one is marked as leader and the list is sent in that order. The update method
 * redraws only when a picked hero has stopped qualifying.
 */
import { heroPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { CLASS_BY_ID, CLASSES } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { canJoinParty, PARTY_LEAST } from '../../game/heroes/parties';
import { partyMaxSize, partyName } from '../../game/heroes/partyinfo';
import { type Actions, flip, ordering } from '../action';
import { heroStatusText } from '../kit/herostatus';
import { cxCard, cxChip, firstName } from '../kit/kit';
import { pickDialogHtml } from '../kit/pickdialog';
import { protoOn } from '../proto';
import { button } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';
import { closeModal } from './frame';

/** The lord forms a party: the first hero he picks leads it. */

/** A button for each class among the candidates; nothing when there is nothing to choose between. */
function classFilterBar(heroes: readonly Hero[], chosen: readonly string[]): string {
  const count = (cls: string): number => heroes.filter((hero) => hero.cls === cls).length;
  // A class that is switched on keeps its button even at a count of 0, otherwise the lord could
  // not switch it off again.
  const classes = CLASSES.filter(({ id }) => chosen.includes(id) || count(id) > 0);
  // One class alone needs no bar, unless a filter is set: then the bar must stay so that it can be
  // cleared.
  if (classes.length < 2 && chosen.length === 0) return '';
  // The empty value is what tells ptCls to clear the filter.
  const all = `<button class="ptcf-b all${chosen.length === 0 ? ' on' : ''}" data-act="ptCls" data-v="">${t('party.ui.clsAll')}</button>`;
  const buttons = classes.map(
    ({ id, icon, name }) =>
      `<button class="ptcf-b${chosen.includes(id) ? ' on' : ''}" data-act="ptCls" data-v="${id}" title="${esc(name)}">${icon} <small>${count(id)}</small></button>`,
  );
  // An id without a class in the table is shown as itself, escaped.
  const names = chosen.map((id) => CLASS_BY_ID[id]?.name ?? esc(id)).join(' · ');
  return `<div class="ptcf">${all}${buttons.join('')}${names && `<span class="ptcf-n">🔎 ${names}</span>`}</div>`;
}

function infoOf(ui: Ui, hero: Hero): string {
  // A hero whose party is not found simply gets no flag before his status.
  const party = ui.s.parties?.find(({ id }) => id === hero.party);
  const member = party ? `<small>🚩 ${esc(partyName(party))}</small> ` : '';
  return member + heroStatusText(ui.s, hero, ui.serverNow(), true);
}

function powerChip(city: City, heroes: readonly Hero[]): string {
  const power = heroes.reduce((sum, hero) => sum + heroPower(city, hero), 0);
  // With nobody chosen the sum is 0 and the chip is left out.
  return power > 0 ? cxChip('⚡', fmtNum(power), t('ui.heroes.power')) : '';
}

function partyPickHtml(ui: Ui, heroes: readonly Hero[], { ids, cls }: PartyWindow['ptSel'], card: boolean): string {
  const most = partyMaxSize(ui.s);
  const valid = ids.length >= PARTY_LEAST && ids.length <= most;
  // Picked heroes stay listed even when the filter hides their class, so that they can still be
  // seen and taken out of the choice.
  const listed = heroes.filter((hero) => cls.length === 0 || cls.includes(hero.cls) || ids.includes(hero.id));
  const acts =
    button('closeModal', '', t('ui.sel.cancel')) +
    button('ptMake', '', t('party.ui.make', { n: ids.length }), { cls: 'gold', dis: !valid });
  const bar = classFilterBar(heroes, cls);
  const chosen = heroes.filter(({ id }) => ids.includes(id));
  const hint = t('party.ui.pickHint', { n: most });
  const level = t('ui.common.lvShort');
  // The place in ids decides the mark: with ids 7, 3, 9 hero 7 wears the crown, 3 and 9 get the
  // picked sign, and everyone else gets the none sign. The two looks pass their own signs.
  const mark = (hero: Hero, none: string, picked: string): string => {
    const place = ids.indexOf(hero.id);
    return place < 0 ? none : place === 0 ? '👑' : picked;
  };
  if (card) {
    const cards = listed.map((hero) =>
      cxCard(
        'ptToggle',
        hero.id,
        heroPicture(CLASS_BY_ID[hero.cls]?.icon ?? '', hero.cls, hero.name, hero.skin),
        esc(firstName(hero)),
        infoOf(ui, hero),
        {
          on: ids.includes(hero.id),
          sub: `${level} ${hero.level}`,
          tag: mark(hero, '', '✓'),
        },
      ),
    );
    return pickDialogHtml({
      title: t('party.ui.pickTitle'),
      desc: hint,
      bar,
      cards: cards.join(''),
      empty: t('party.ui.clsNone'),
      sum: cxChip('👥', `${ids.length}/${most}`, '', valid ? 'good' : 'bad') + powerChip(ui.s, chosen),
      acts,
    });
  }
  const rows = listed.map(
    (hero) =>
      `<tr class="h${ids.includes(hero.id) ? ' sel' : ''}" role="button" tabindex="0" data-act="ptToggle" data-v="${hero.id}"><td>${mark(hero, '☐', '☑')}</td><td>${CLASS_BY_ID[hero.cls]?.icon ?? ''}</td><td><b>${esc(firstName(hero))}</b><br><small>${infoOf(ui, hero)}</small></td><td><b>${hero.level}</b></td></tr>`,
  );
  const head = `<tr><th></th><th></th><th>${t('ui.heroes.colHero')}</th><th>${level}</th></tr>`;
  const table =
    rows.length > 0
      ? `<table class="hlist"><thead>${head}</thead><tbody>${rows.join('')}</tbody></table>`
      : `<p class="muted">${t('party.ui.clsNone')}</p>`;
  return `<h2>${t('party.ui.pickTitle')}</h2><p class="muted"><small>${hint}</small></p>${bar}<div class="picklist">${table}</div><div class="acts">${acts}</div>`;
}

/** Heroes who could join, the strongest first; those who no longer can fall out of the choice. */
function candidates({ s }: Ui, ptSel: { ids: number[] }): Hero[] {
  // Power is worked out once for each hero before sorting, not again at every comparison.
  const heroes = s.heroes
    .filter(canJoinParty)
    .map((hero) => ({ hero, power: heroPower(s, hero) }))
    .sort((a, b) => b.power - a.power)
    .map(({ hero }) => hero);
  // This changes the caller's ptSel while the markup is being built. The remaining ids keep their
  // order, so if the leader drops out, the next one picked takes his place.
  ptSel.ids = ptSel.ids.filter((id) => heroes.some((hero) => hero.id === id));
  return heroes;
}

export class PartyWindow implements UiWindow {
  /** Heroes picked for a new party, its leader first, and the classes that the list shows. */
  ptSel: { ids: number[]; cls: string[] } = { ids: [], cls: [] };
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'pick',
      // The arguments are evaluated from left to right, and ptSel is passed as an object, so
      // partyPickHtml reads the ids after candidates has pruned them. Passing ids taken out
      // beforehand would show the old choice.
      html: () => partyPickHtml(ui, candidates(ui, this.ptSel), this.ptSel, protoOn('pick')),
      box: () => (protoOn('pick') ? 'cxpkbox' : ''),
    });
    this.actions = {
      ptNew: () => {
        // Each new party starts with no heroes picked and no class filter.
        this.ptSel = { ids: [], cls: [] };
        this.win.open();
      },
      ptToggle: (value) => {
        // Hero ids are numbers and are compared strictly, so the button's value must be converted
        // or it would match none of them. The result of flip is not used: it has to change the
        // array itself.
        flip(this.ptSel.ids, Number(value));
        this.win.re();
      },
      ptCls: (value) => {
        if (value) flip(this.ptSel.cls, value);
        else this.ptSel.cls = [];
        this.win.re();
      },
      ptMake: ordering(() => this.#make()),
    };
  }

  /** Whoever is about to leave can no longer be chosen. */
  update(): void {
    // A hero who is gone from the city fails this as well as one who may not join. An empty choice
    // passes, so nothing is redrawn; after a redraw the ids left all pass, so the next update
    // stays quiet.
    const joins = (id: number): boolean => this.ui.s.heroes.some((hero) => hero.id === id && canJoinParty(hero));
    if (this.win.isOpen && !this.ptSel.ids.every(joins)) this.win.re();
  }

  /**
   * If the order is not accepted, the dialog stays open with its choice intact; the toast and the
   * closing follow only on success.
   */
  #make(): void {
    const { ui } = this;
    if (!ui.order('ptMake', { heroes: this.ptSel.ids })) return;
    ui.toast(t('party.ui.made'), 'ok');
    closeModal(ui);
  }
}
