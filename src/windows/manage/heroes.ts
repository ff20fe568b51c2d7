import { heroPicture } from '../../art/pictures/lord';
import { askPictures } from '../../art/pictures/pictures';
import { esc } from '../../core/esc';
import { housingCap } from '../../core/formulas/cityrules';
import { heroPower } from '../../core/formulas/heropower';
import { fmtNum, t } from '../../core/i18n';
import { heroMaxHp } from '../../core/state/hero';
import { CLASS_BY_ID, classTitle } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { isTouchScreen } from '../../settings/uiscale';
import type { Actions } from '../action';
import { heroStatusText, LOW_HEALTH } from '../kit/herostatus';
import { barHtml, firstName, moodIcon, nameBadges, nameTags } from '../kit/kit';
import { LEFT_TABS } from '../kit/labels';
import { paintFigures } from '../kit/portrait';
import { protoOn } from '../proto';
import { heroPanel } from '../selection/hero';
import type { Ui } from '../ui';
import type { HeroSort, LeftTab, LeftView } from '../uitypes';

/**
 * The list of heroes beside the sheet of the picked one. The list is built once and keeps its order while the player
 * reads it; its rows and the sheet are refreshed once a second, the sheet never under the pointer.
 */

const REFRESH_MS = 1000;
const SORTS: readonly HeroSort[] = ['level', 'power', 'gold', 'happy'];

// Order

const ORDER: Readonly<Record<HeroSort, (city: City, a: Hero, b: Hero) => number>> = {
  level: (_city, a, b) => b.level - a.level || b.xp - a.xp,
  power: (city, a, b) => heroPower(city, b) - heroPower(city, a),
  gold: (_city, a, b) => b.gold - a.gold,
  happy: (_city, a, b) => a.happiness - b.happiness,
};

/** The heroes in list order: the kept one, with those who came since at the end, or sorted anew. */
function heroList(ui: Ui, resort: boolean): Hero[] {
  const { s } = ui;
  const tab = ui.windows.heroes;
  if (resort) {
    const sorted = [...s.heroes].sort((a, b) => ORDER[tab.sortKey](s, a, b) || a.id - b.id);
    tab.heroOrder = sorted.map(({ id }) => id);
    return sorted;
  }
  const left = new Map(s.heroes.map((hero) => [hero.id, hero]));
  const kept: Hero[] = [];
  for (const id of tab.heroOrder) {
    const hero = left.get(id);
    if (hero) kept.push(hero);
    left.delete(id);
  }
  const list = [...kept, ...left.values()];
  tab.heroOrder = list.map(({ id }) => id);
  return list;
}

// Rows

/** Names are Turkish, and not every keyboard has its letters: "pinar" finds Pınar, and "Ipek" İpek. */
const plain = (text: string): string =>
  text.toLocaleLowerCase('tr').normalize('NFD').replace(/\p{M}/gu, '').replaceAll('ı', 'i');
const query = (ui: Ui): string => plain(ui.windows.heroes.heroQ.trim());

function rankBadge({ cls, rank = 0 }: Hero): string {
  return rank > 0 ? ` <span title="${esc(classTitle(cls, rank))}">${rank >= 2 ? '🌟' : '🎓'}</span>` : '';
}

const saleMark = ({ sale }: Hero): string => (sale ? `<span title="${t('xf.ui.title')}">🏷️</span>` : '');

function heroRows(ui: Ui, heroes: readonly Hero[], picked: string, card: boolean): string {
  const { s } = ui;
  const wanted = query(ui);
  const rows = heroes.map((hero) => {
    const share = hero.hp / heroMaxHp(s, hero);
    const health = barHtml(share * 100, share < LOW_HEALTH ? 'mini red' : 'mini');
    const icon = CLASS_BY_ID[hero.cls]?.icon ?? '';
    const name = `<b>${esc(firstName(hero))}</b>${nameBadges(hero)}${rankBadge(hero)}${nameTags(s, hero)}<small>${heroStatusText(s, hero, ui.serverNow(), true)}</small>`;
    const power = fmtNum(heroPower(s, hero));
    const gold = fmtNum(hero.gold);
    const mood = saleMark(hero) + moodIcon(hero.happiness);
    const sel = String(hero.id) === picked ? ' sel' : '';
    const action = `data-act="heroPick" data-v="${hero.id}"`;
    if (!card) {
      return `<tr class="h${sel}" ${action}><td>${icon}</td><td>${name}</td><td><b>${hero.level}</b></td><td>${power}</td><td>${health}</td><td class="goldc">${gold}</td><td>${mood}</td></tr>`;
    }
    const q = plain(hero.name);
    const hidden = wanted && !q.includes(wanted) ? ' hidden' : '';
    return `<button class="cxhr h${sel}" ${action} data-q="${esc(q)}"${hidden}><i>${heroPicture(icon, hero.cls, hero.name, hero.skin)}</i><span>${name}</span><span><b>${hero.level}</b><small>${t('ui.common.lvShort')}</small></span><span>⚡ <b>${power}</b>${health}</span><span><b class="goldc">${gold}</b><small>${mood}</small></span></button>`;
  });
  return rows.join('');
}

/** Shows the rows whose name holds what was typed. */
function heroFilter(ui: Ui): void {
  const wanted = query(ui);
  for (const row of ui.leftBody.querySelectorAll<HTMLElement>('.cxhr')) {
    row.hidden = wanted !== '' && !(row.dataset.q ?? '').includes(wanted);
  }
}

// The frame around them

function sortButtons(ui: Ui, card: boolean): string {
  const label: Record<HeroSort, string> = {
    level: t('ui.common.lvShort'),
    power: t('ui.heroes.power'),
    gold: card ? '💰' : t('ui.common.gold'),
    happy: '😐',
  };
  const title: Record<HeroSort, string> = { ...label, gold: t('ui.common.gold'), happy: t('proto.m.mood') };
  return SORTS.map(
    (key) =>
      `<button class="${card ? '' : 'btn sm'}${key === ui.windows.heroes.sortKey ? ' on' : ''}" data-act="sort" data-v="${key}" title="${title[key]}">${label[key]}</button>`,
  ).join('');
}

function innButton({ s }: Ui, card: boolean): string {
  const n = s.innRest?.length ?? 0;
  if (n === 0) return '';
  const label = t('inn.restBtn', { n });
  return card
    ? `<button class="cxib sm cxrf" data-act="innOpen" title="${label}">🛏️ ${n}</button>`
    : `<button class="btn sm" data-act="innOpen">${label}</button>`;
}

/** How many live here and who rests at the inn, which changes while the list is read. */
function countHtml(ui: Ui, card: boolean): string {
  const { s } = ui;
  const [n, h] = [s.heroes.length, housingCap(s)];
  const all = t('ui.heroes.count', { n, h });
  return (card ? `<span class="cxdc" title="${all}">👥 <b>${n}</b> / ${h}</span>` : `${all} `) + innButton(ui, card);
}

function refreshButton(card: boolean): string {
  const title = t('ui.heroes.refreshTitle');
  return `<button class="${card ? 'cxib sm cxrf' : 'btn sm'}" data-act="heroRefresh" title="${title}">${card ? '🔄' : t('ui.heroes.refresh')}</button>`;
}

const split = (picked: string, list: string): string =>
  `<div class="hsplit${picked ? ' pick' : ''}"><div class="hlst">${list}</div><div class="hdet"></div></div>`;

function heroesK(ui: Ui, rows: string, picked: string): string {
  const search = `<input class="cxhq" type="search" value="${esc(ui.windows.heroes.heroQ)}" placeholder="🔍 ${t('ui.heroes.search')}" autocomplete="off">`;
  const head = `${search}<span class="hcount">${countHtml(ui, true)}</span><span class="cxsort">${sortButtons(ui, true)}</span>${refreshButton(true)}`;
  return split(picked, `<div class="cxhh">${head}</div><div class="cxhl">${rows}</div>`);
}

function heroesHtml(ui: Ui, rows: string, picked: string): string {
  const count = `<p class="muted hcount">${countHtml(ui, false)}</p>`;
  const sort = `<div class="acts"><small>${t('ui.heroes.sort')}</small>${sortButtons(ui, false)}${refreshButton(false)}</div>`;
  const heads = ['', 'ui.heroes.colHero', 'ui.common.lvShort', 'ui.heroes.power', 'ui.common.hp', 'ui.common.gold', ''];
  const head = heads.map((key) => `<th>${key && t(key)}</th>`).join('');
  return split(
    picked,
    `${count}${sort}<table class="hlist"><thead><tr>${head}</tr></thead><tbody class="hrows">${rows}</tbody></table>`,
  );
}

// Drawing

/** The sheet of the picked hero, unless the pointer rests on one of its buttons. */
function renderHeroDet(ui: Ui): void {
  const tab = ui.windows.heroes;
  const pane = ui.leftBody.querySelector<HTMLElement>('.hdet');
  if (!pane) return;
  const now = performance.now();
  // To a phone's browser a finger rests on a button until it taps something else.
  const rests = !isTouchScreen() && pane.querySelector('button:hover') !== null;
  const busy = now - tab.heroDetAt < REFRESH_MS || rests;
  if (ui.cache.has(pane) && tab.heroDetAt > 0 && busy) return;
  tab.heroDetAt = now;
  const hero = ui.s.heroes.find(({ id }) => id === tab.heroPick);
  if (hero && hero.id !== tab.heroDetId) {
    pane.scrollTop = 0;
    tab.heroDetId = hero.id;
  }
  // Beside the list nothing leads back to that, but to the tab that has shown him the hero.
  const [cls, to] = tab.cameFrom ? ['', `← ${t(LEFT_TABS[tab.cameFrom])}`] : [' hback', t('ui.heroes.back')];
  const back = `<button class="btn sm${cls}" data-act="heroPick" data-v="-1" data-back>${to}</button>`;
  ui.set(pane, hero ? back + heroPanel(ui, hero, true) : `<p class="hnone muted">${t('ui.heroes.pickHint')}</p>`);
  paintFigures(pane);
}

function markPicked(ui: Ui, picked: string): void {
  const tab = ui.windows.heroes;
  if (picked === tab.heroesSel) return;
  tab.heroesSel = picked;
  tab.heroDetAt = 0;
  ui.leftBody.querySelector('.hsplit')?.classList.toggle('pick', picked !== '');
  for (const row of ui.leftBody.querySelectorAll<HTMLElement>('.h')) {
    row.classList.toggle('sel', row.dataset.v === picked);
  }
}

/** Where the sheet has its place beside the list, it shows the first hero until another one is picked. */
function pickFirst(ui: Ui): void {
  const tab = ui.windows.heroes;
  const pane = ui.leftBody.querySelector('.hdet');
  if (tab.heroPick < 0 && pane?.getClientRects().length) tab.heroPick = tab.heroOrder[0] ?? -1;
}

/** A narrow window has room for the list or for a sheet: whoever turns to the heroes sees the list. */
function listFirst(ui: Ui): void {
  if (!ui.leftBody.querySelector('.hlst')?.getClientRects().length) ui.windows.heroes.heroPick = -1;
}

const panes = (ui: Ui): HTMLElement[] => [...ui.leftBody.querySelectorAll<HTMLElement>('.hlst, .hdet')];

function buildList(ui: Ui, picked: string, card: boolean): void {
  const tab = ui.windows.heroes;
  const heroes = heroList(ui, tab.heroResort || tab.heroOrder.length === 0);
  tab.heroResort = false;
  tab.heroRowsAt = performance.now();
  tab.heroesSel = picked;
  tab.heroDetAt = 0;
  const scrolled = panes(ui).map(({ scrollTop }) => scrollTop);
  tab.heroesHtml = (card ? heroesK : heroesHtml)(ui, heroRows(ui, heroes, picked, card), picked);
  ui.cache.delete(ui.leftBody);
  ui.set(ui.leftBody, tab.heroesHtml);
  // They may live on from another tab, or from the list before: what was written there then is gone.
  for (const element of ui.leftBody.querySelectorAll('.hlst, .hdet, .cxhl, .hrows, .hcount')) ui.cache.delete(element);
  // What a press has done is shown, although the pointer still rests there.
  ui.leftBody.querySelector('.hdet')?.addEventListener('click', () => {
    tab.heroDetAt = 0;
  });
  renderHeroDet(ui);
  askPictures(ui.leftBody);
  for (const [i, pane] of panes(ui).entries()) pane.scrollTop = scrolled[i] ?? 0;
}

const bound = new WeakSet<Element>();

function bindSearch(ui: Ui): void {
  const tab = ui.windows.heroes;
  const field = ui.leftBody.querySelector<HTMLInputElement>('.cxhq');
  if (!field || bound.has(field)) return;
  bound.add(field);
  field.addEventListener('input', () => {
    tab.heroQ = field.value;
    heroFilter(ui);
  });
}

function renderHeroes(ui: Ui): void {
  const tab = ui.windows.heroes;
  ui.windows.manage.manageStatic = false;
  if (!ui.s.heroes.some(({ id }) => id === tab.heroPick)) tab.heroPick = -1;
  const pickedNow = (): string => (tab.heroPick < 0 ? '' : String(tab.heroPick));
  const card = protoOn('heroes');
  const anew = !tab.heroesHtml || ui.cache.get(ui.leftBody) !== tab.heroesHtml;
  const turnedTo = tab.heroResort;
  if (anew) buildList(ui, pickedNow(), card);
  if (anew && card) bindSearch(ui);
  if (turnedTo) listFirst(ui);
  // Only then does a narrow window show the list again in place of the sheet.
  markPicked(ui, pickedNow());
  pickFirst(ui);
  const picked = pickedNow();
  markPicked(ui, picked);
  const now = performance.now();
  if (now - tab.heroRowsAt >= REFRESH_MS) {
    tab.heroRowsAt = now;
    const rows = ui.leftBody.querySelector('.cxhl, .hrows');
    if (rows) ui.set(rows, heroRows(ui, heroList(ui, false), picked, card));
    const count = ui.leftBody.querySelector('.hcount');
    if (count) ui.set(count, countHtml(ui, card));
  }
  renderHeroDet(ui);
  askPictures(ui.leftBody);
}

export class HeroesTab implements LeftView {
  /** The hero whose sheet is open; -1 for none. */
  heroPick = -1;
  /** The tab of the window from which it was opened, if that isn't this one: it leads back there. */
  cameFrom: LeftTab | null = null;
  sortKey: HeroSort = 'level';
  heroOrder: number[] = [];
  heroResort = true;
  /** What was typed into the search field. */
  heroQ = '';
  heroesHtml = '';
  heroesSel = '';
  heroRowsAt = 0;
  heroDetAt = 0;
  heroDetId = -1;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.actions = {
      heroPick: (value) => {
        const { cameFrom } = this;
        this.#pick(value, null);
        if (this.heroPick < 0 && cameFrom) ui.tab = cameFrom;
      },
      heroSheet: (value) => {
        this.#pick(value, ui.tab);
        this.heroResort = false;
        ui.tab = 'heroes';
      },
      heroRefresh: () => this.sortAnew(),
      sort: (value) => {
        const key = SORTS.find((one) => one === value);
        if (!key) return;
        this.sortKey = key;
        this.sortAnew();
      },
    };
  }

  #pick(hero: string, cameFrom: LeftTab | null): void {
    this.heroPick = Number(hero);
    this.heroDetAt = 0;
    this.cameFrom = cameFrom;
  }

  render(): void {
    renderHeroes(this.ui);
  }

  /** The next drawing begins the list anew. */
  sortAnew(): void {
    this.heroResort = true;
    this.heroesHtml = '';
    this.cameFrom = null;
  }
}
