import { beastPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import {
  BADGE_LEVEL,
  BESTIARY,
  type Beast,
  bestiaryGrade,
  COL_CLASS_BONUS,
  COL_CLASS_FULL_BONUS,
  classBadges,
  classBonusFactor,
  collectionProgress,
  MEDAL_ICONS,
  MEDAL_STEPS,
  setBonus,
  setState,
  shownTitle,
  speciesFound,
  TITLE_BY_ID,
  TITLES,
  type Title,
  titleProgress,
} from '../../core/formulas/collection';
import { fmtNum, hasText, t } from '../../core/i18n';
import { BASE_CLASSES, ROCKET_CHANCE } from '../../core/tables/classes';
import { MAP_BOSSES } from '../../core/tables/mapboss';
import { MONSTERS } from '../../core/tables/monsters';
import { COLLECTION_SETS, RELIC_BY_ID, type RelicId, type RelicSet, relicLevel } from '../../core/tables/relics';
import type { City } from '../../core/types/city';
import type { Actions } from '../action';
import { barHtml, cxDesc, cxInfoButton, cxRestyle, fmtDecimal, howBox } from '../kit/kit';
import { protoOn } from '../proto';
import { button } from '../selection/parts';
import type { Ui } from '../ui';
import type { UiWindow } from '../uitypes';
import { Dialog } from './dialog';

/** The city's album: what it has hunted, whom it has trained, what it has found, and the titles for all that. */

const TABS = [
  { id: 'beasts', icon: '🐾' },
  { id: 'classes', icon: '🎖️' },
  { id: 'relics', icon: '🏺' },
  { id: 'titles', icon: '👑' },
] as const;
const GROUPS = [0, 1, 2] as const;
const GOLD = 3;

export interface CollectionState {
  readonly tab: string;
  /** Group of the bestiary. */
  readonly world: number;
  /** The species whose details are open. */
  readonly beast: string;
  /** Somebody else's album. */
  readonly ro: boolean;
  /** Card layout. */
  readonly cx: boolean;
}

/** A share as a percent number: 0.003 gives 0.3. */
const pctNum = (share: number): string => fmtDecimal(Math.round(share * 1000) / 10);
const titleName = (id: string) => t(`col.title.${id}`);

// Bestiary

function killBar(kills: number, grade: number, at: readonly number[]): string {
  if (grade === GOLD) return barHtml(100, 'cbb');
  const from = at[grade - 1] ?? 0;
  return barHtml(((kills - from) / ((at[grade] ?? 1) - from)) * 100, 'cbb');
}

function beastDetails({ id, cat, zones }: Beast, seen: boolean): string {
  const kind = MONSTERS[id];
  // What is told of its kind, or of all who have such a body.
  const about = [`col.species.${id}`, `col.mdesc.${kind?.model}`].find(hasText) ?? 'col.mdesc.other';
  const story = t(seen ? about : 'col.beast.noDesc');
  const traits = [
    t(`col.beast.cat.${cat}`),
    kind?.fly === undefined ? '' : t('col.beast.fly'),
    kind?.range === undefined ? '' : t('col.beast.range'),
  ];
  const { at, dmg } = MEDAL_STEPS[cat];
  const steps = at.map(
    (kills, i) => `${MEDAL_ICONS[i + 1]} ${fmtNum(kills)}: ${t('col.beast.bonus', { pct: pctNum(dmg[i] ?? 0) })}`,
  );
  const facts = [
    traits.filter(Boolean).join(' · '),
    t('col.beast.where', { zones: esc(zones.join(', ')) }),
    seen && kind ? t('col.beast.stats', { hp: fmtDecimal(kind.hp), dmg: fmtDecimal(kind.dmg) }) : '',
    t('col.beast.tiers', { list: steps.join(' · ') }),
  ];
  const lines = facts.filter(Boolean).map((fact) => `<span>${fact}</span>`);
  return `<div class="cbd"><p>${story}</p><div class="cbk">${lines.join('')}</div></div>`;
}

function beastRow(city: City, beast: Beast, open: boolean): string {
  const { id, cat, icon } = beast;
  const kills = city.col.kills[id] ?? 0;
  const seen = kills > 0;
  const grade = bestiaryGrade(kills, cat);
  const { at } = MEDAL_STEPS[cat];
  const next = grade === GOLD ? t('col.beast.maxed') : `/ ${fmtNum(at[grade] ?? 0)}`;
  const goal = grade === GOLD ? '' : ` title="${t('col.beast.next', { n: at[grade] ?? 0 })}"`;
  const cls = ['cbeast', !seen && 'unk', grade === GOLD && 'gold', open && 'open'].filter(Boolean).join(' ');
  const name = seen ? esc(MONSTERS[id]?.name ?? id) : t('col.beast.unknown');
  const head = `<i class="cbi">${seen ? beastPicture(icon, id) : '❔'}</i><b>${name}<small>${t(`col.beast.cat.${cat}`)}</small></b>`;
  const count = seen
    ? `<span title="${t('col.beast.kills', { n: kills })}">${fmtNum(kills)}</span> <small${goal}>${next}</small>`
    : '—';
  const medal = `<u class="cbt">${MEDAL_ICONS[grade]}</u>`;
  return `<div class="${cls}"><button class="cbh" data-act="colBeast" data-v="${id}">${head}${medal}<span class="cbc">${count}</span>${killBar(kills, grade, at)}</button>${open ? beastDetails(beast, seen) : ''}</div>`;
}

export function colBeastsHtml(city: City, { world, beast }: CollectionState): string {
  const chips = GROUPS.map((group) => {
    const all = BESTIARY.filter((one) => one.group === group);
    const found = all.filter(({ id }) => (city.col.kills[id] ?? 0) > 0).length;
    const on = group === world ? ' class="on"' : '';
    return `<button${on} data-act="colWorld" data-v="${group}">${t(`col.world.${group}`)} <small>${found}/${all.length}</small></button>`;
  });
  const rows = BESTIARY.filter(({ group }) => group === world).map((one) => beastRow(city, one, one.id === beast));
  const found = t('col.beast.found', { found: speciesFound(city), total: BESTIARY.length });
  return `${howBox(t('col.beast.hint'))}<div class="cbar"><div class="cchips seg">${chips.join('')}</div><p class="csub">${found}</p></div><div class="colrows">${rows.join('')}</div>`;
}

// Classes

export function colClassesHtml(city: City): string {
  const hint = t('col.cls.hint', {
    lv: BADGE_LEVEL,
    pct: pctNum(COL_CLASS_BONUS),
    full: pctNum(COL_CLASS_FULL_BONUS),
    all: BASE_CLASSES.length,
  });
  const sum = t('col.cls.sub', {
    n: classBadges(city),
    max: BASE_CLASSES.length,
    cur: pctNum(classBonusFactor(city) - 1),
  });
  const rows = BASE_CLASSES.map(({ id, icon, name }) => {
    const best = city.col.cls[id] ?? 0;
    const got = best >= BADGE_LEVEL;
    const mark = got
      ? `<span class="ccb" title="${t('col.cls.done')}">🎖️</span>`
      : `<span class="ccp">${best}/${BADGE_LEVEL}</span>`;
    const note = best > 0 ? t('col.cls.best', { lv: best }) : t('col.cls.none');
    return `<div class="ccls${got ? ' got' : ''}"><i>${icon}</i><b>${esc(name)}<small>${note}</small></b>${mark}${barHtml((best / BADGE_LEVEL) * 100)}</div>`;
  });
  return `${howBox(hint)}<p class="csub">${sum}</p><div class="colrows">${rows.join('')}</div>`;
}

// Relic sets

function relicChip(city: City, id: RelicId): string {
  const relic = RELIC_BY_ID[id];
  if (!relic) return '';
  const held = relicLevel(city, id);
  const cls = held >= relic.max ? ' max' : held > 0 ? ' has' : '';
  return `<span class="crp${cls}" title="${esc(relic.desc(Math.max(1, held)))}">${relic.icon} ${esc(relic.name)} <b>${held}/${relic.max}</b></span>`;
}

/** A complete trophy needs the one boss who leaves its last piece. */
function lastPiece(city: City, id: RelicId): string {
  const relic = RELIC_BY_ID[id];
  const boss = MAP_BOSSES.find((one) => one.relic === id);
  if (!relic || !boss || relicLevel(city, id) !== relic.max - 1) return '';
  return `<small>${t('col.rel.last', { relic: esc(relic.name), boss: esc(boss.name), lair: esc(boss.lair) })}</small>`;
}

function setBlock(city: City, set: RelicSet): string {
  const state = setState(city, set);
  const line = t('col.rel.line', {
    kind: t(`col.rel.kind.${set.kind}`),
    have: pctNum(set.have),
    all: pctNum(set.have + set.full),
  });
  const now = state > 0 ? ` · <b>${t('col.rel.now', { pct: pctNum(setBonus(set, state)) })}</b>` : '';
  const chips = set.relics.map((id) => relicChip(city, id));
  return `<div class="cset st${state}"><div class="csh"><i>${set.icon}</i><b>${esc(set.name)}</b><span>${t(`col.rel.state.${state}`)}</span></div><div class="cxdcs">${chips.join('')}</div><small>${line}${now}</small>${set.relics.map((id) => lastPiece(city, id)).join('')}</div>`;
}

export function colRelicsHtml(city: City): string {
  const [n, max] = collectionProgress(city).sets;
  const sets = COLLECTION_SETS.map((set) => setBlock(city, set));
  return `${howBox(`${t('col.rel.hint')} ${t('game.quests.relic.hint')}`)}<p class="csub">${t('col.rel.sub', { n, max })}</p><div class="colrows">${sets.join('')}</div>`;
}

// Titles

function titleRow(city: City, { id, icon, src, n }: Title, shown: string | null, ro: boolean): string {
  const got = city.col.tt.includes(id);
  const current = id === shown;
  let right = '';
  if (!got)
    right = `<span class="ctl" title="${t('col.ttl.locked')}">${Math.min(n, titleProgress(city, src))}/${n}</span>`;
  else if (!ro && current) right = button('colTitle', '', `${t('col.ttl.on')} ✓`, { cls: 'sm on' });
  else if (!ro) right = button('colTitle', id, t('col.ttl.use'), { cls: 'sm' });
  const cls = ['ctitle', got && 'got', current && 'cur'].filter(Boolean).join(' ');
  return `<div class="${cls}"><i>${got ? icon : '🔒'}</i><b>${esc(titleName(id))}<small>${t(`col.src.${src}`, { n })}</small></b>${right}</div>`;
}

export function colTitlesHtml(city: City, { ro }: CollectionState): string {
  const shown = shownTitle(city);
  const worn = shown
    ? t('col.ttl.shown', { name: `${TITLE_BY_ID[shown]?.icon ?? ''} ${esc(titleName(shown))}` })
    : t('col.ttl.noneShown');
  const count = t('col.ttl.sub', { n: city.col.tt.length, max: TITLES.length });
  const rows = TITLES.map((title) => titleRow(city, title, shown, ro));
  return `${howBox(t('col.ttl.hint'))}<p class="csub">${count} · ${worn}</p><div class="colrows">${rows.join('')}</div>`;
}

// The whole album

function rocketTexts(city: City): { done: boolean; progress: string; reward: string } {
  const { beasts, classes, sets } = collectionProgress(city);
  const done = city.col.rocket === true;
  const [a, b] = beasts;
  const [c, d] = classes;
  const [e, f] = sets;
  return {
    done,
    progress: `${done ? '✓ ' : ''}${t('col.rocket.prog', { a, b, c, d, e, f })}`,
    reward: t(done ? 'col.rocket.on' : 'col.rocket.desc', { pct: String(Math.round(ROCKET_CHANCE * 100)) }),
  };
}

function colRocketBar(city: City): string {
  const { done, progress, reward } = rocketTexts(city);
  return `<div class="crkbar${done ? ' on' : ''}"><i>🚀</i><div><b>${t('col.rocket.title')}</b><p>${reward}</p><small>${progress}</small></div></div>`;
}

function pageHtml(city: City, state: CollectionState): string {
  if (state.tab === 'beasts') return colBeastsHtml(city, state);
  if (state.tab === 'classes') return colClassesHtml(city);
  return state.tab === 'relics' ? colRelicsHtml(city) : colTitlesHtml(city, state);
}

export function collectionHtml(city: City, state: CollectionState): string {
  const buttons = TABS.map(
    ({ id, icon }) =>
      `<button${id === state.tab ? ' class="on"' : ''} data-act="colTab" data-v="${id}"><i>${icon}</i>${t(`col.tab.${id}`)}</button>`,
  );
  const tabs = `<div class="cnav">${buttons.join('')}</div>`;
  const page = pageHtml(city, state);
  if (!state.cx) return `${tabs}${colRocketBar(city)}<div class="cpane">${page}</div>`;
  const { done, progress, reward } = rocketTexts(city);
  const title = t('col.rocket.title');
  const chip = `<span class="crkc${done ? ' on' : ''}" title="${esc(`${title}: ${reward}`)}">🚀 ${progress}</span>`;
  return `<div class="cxcolh">${tabs}${chip}</div>${cxDesc(`<b>🚀 ${title}</b> ${reward}`)}<div class="cpane">${cxRestyle(page)}</div>`;
}

export class CollectionWindow implements UiWindow {
  colTab = 'beasts';
  colWorld = 0;
  colBeast = '';
  readonly win: Dialog;
  readonly actions: Actions;

  constructor(readonly ui: Ui) {
    this.win = new Dialog(ui, {
      key: 'coll',
      html: () => this.#html(),
      box: () => (protoOn('coll') ? 'collbox cxcoll' : 'collbox'),
    });
    this.actions = {
      collection: { waits: true, run: () => this.win.open() },
      colTab: (value) => {
        this.colTab = value;
        this.win.re();
        ui.modalBox.scrollTo(0, 0);
      },
      colWorld: (value) => {
        this.colWorld = Number(value);
        this.win.re();
      },
      colBeast: (value) => {
        this.colBeast = this.colBeast === value ? '' : value;
        this.win.re();
      },
      colTitle: (value) => {
        ui.order('title', { id: value });
        this.win.re();
      },
    };
  }

  #html(): string {
    const { ui, colTab: tab, colWorld: world, colBeast: beast } = this;
    const cx = protoOn('coll');
    const album = collectionHtml(ui.s, { tab, world, beast, ro: ui.watching !== null, cx });
    const title = `📖 ${t('col.title')}`;
    if (cx) {
      return `<div class="cxmh"><b>${title}</b><span class="cxdcs"></span>${cxInfoButton(ui.cxOn)}</div>${album}`;
    }
    return `<h2>${title}</h2>${album}<div class="acts">${button('closeModal', '', t('ui.common.ok'), { cls: 'gold' })}</div>`;
  }
}
