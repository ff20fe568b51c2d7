import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { HOUR_MS } from '../../core/spans';
import { FOUNDERS } from '../../core/state/newcity';
import {
  AGE_NODES,
  AGE_POINTS,
  AGE_SHIELD_MS,
  type AgeNode,
  ageClasses,
  ageNodeLevel,
  ageNodeMax,
  ageTreeCost,
  ageTreePoints,
  cityAge,
} from '../../core/tables/ages';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import { REALM_HALL } from '../../game/town/lord';
import {
  type AgeRow,
  agePoints,
  heroesAfield,
  LEGENDS_PER_AGE,
  legendCandidates,
  newAgeBar,
  newAgeReq,
  SPACE_CENTER_LEVEL,
} from '../../game/town/newage';
import { ageFlag } from '../../net/flags';
import { cxCard, cxDesc, cxHead, cxIconButton, cxLine, cxStat, errHtml, levelLabel, tipped } from '../kit/kit';

/** The New Age: what it asks, what it brings, and the tree that its points grow. Both layouts read the home city. */

const pips = (level: number, max: number): string =>
  `<small class="goldc">${'●'.repeat(level)}${'○'.repeat(max - level)}</small>`;

/** The realm is needed, and either of the other two. */
function requirements(city: City): [met: boolean, text: string][] {
  const { realm, space, sky } = newAgeReq(city);
  const ways: [boolean, string][] = [
    [space >= SPACE_CENTER_LEVEL, t('age.req.space', { n: SPACE_CENTER_LEVEL, have: space })],
    [sky > 0, t('age.req.sky')],
  ];
  const done = ways.filter(([met]) => met);
  return [[realm, t('age.req.realm')], ...(done.length ? done : ways)];
}

const gainText = (id: AgeRow, n: number) => t(`age.gain.${id}`, { n, ...AGE_POINTS[id] });
const startText = (city: City) => t('age.btn.start', { n: cityAge(city) + 1 });

const treeSated = (home: City): boolean => ageTreePoints(home) >= ageTreeCost(home);
const sated = (home: City): string => (treeSated(home) ? `<p class="muted">${t('age.tree.full')}</p>` : '');

/** While heroes are out it begins later; once the lord has asked for it he can call it off. */
function waitHtml(home: City): string {
  const n = heroesAfield(home);
  if (home.dusk) return `<p>${n > 0 ? t('age.wait.on', { n }) : t('age.wait.home')}</p>`;
  const hint = n > 0 && newAgeBar(home, ageFlag()) === null;
  return hint ? `<p class="muted">${t('age.wait.hint', { n })}</p>` : '';
}

function pastAges(city: City): string {
  const ages = [...(city.ageHist ?? [])].reverse();
  if (ages.length === 0) return '';
  const rows = ages.map((age) => cxLine('🌅', t('age.hist.row', age), t('age.hist.detail', age)));
  return cxHead(t('age.hist.title')) + rows.join('');
}

// Classic layout

function nodeRow(city: City, node: AgeNode): string {
  const level = ageNodeLevel(city, node.id);
  const max = ageNodeMax(node.id);
  const cost = node.cost[level] ?? 0;
  const now = level > 0 ? `<span class="good">${node.effect(level)}</span>` : t('age.tree.none');
  const next = level < max ? `<br>${t('age.tree.next')} ${node.effect(level + 1)}` : '';
  const off = tipped('', ageTreePoints(city) < cost && t('age.err.points', { n: cost }));
  const buy =
    level < max
      ? `<button class="btn sm gold" data-act="ageNode" data-v="${node.id}"${off}>✨ ${cost}</button>`
      : `<span class="muted">${t('age.tree.max')}</span>`;
  return `<div class="edict"><i>${node.icon}</i><b>${node.name} ${pips(level, max)}</b>${buy}<small>${now}${next}<br>${node.desc}</small></div>`;
}

/** To a lord who has never had a New Realm its sums say nothing: what it is, and when it comes. */
const farOff = ({ realm, ageHist = [] }: City): string =>
  realm || ageHist.length > 0 ? '' : `<p>${t('age.far', { hall: REALM_HALL })}</p>`;

export function agePanelHtml({ home }: { home: City }): string {
  const block = newAgeBar(home, ageFlag());
  const { rows, total } = agePoints(home, true);
  const points = [
    ['age.pts', `<b class="goldc">✨ ${fmtNum(ageTreePoints(home))}</b>`],
    ['age.ptsTotal', fmtNum(home.ageTot ?? 0)],
  ].map(([label = '', value]) => `<span>${t(label)}</span><span>${value}</span>`);
  const needs = requirements(home).map(
    ([met, text]) => `<div class="${met ? 'good' : 'bad'}">${met ? '✓' : '✗'} ${text}</div>`,
  );
  const gains = rows.map(
    ({ id, n, pts }) => `<span>${gainText(id, n)}</span><span class="${pts > 0 ? 'goldc' : 'muted'}">+${pts}</span>`,
  );
  const sum = `<b>${t('age.gain.total')}</b><b class="goldc">✨ +${total}</b>`;
  const title = block ? ` title="${esc(block)}" disabled` : '';
  const ask = home.dusk
    ? `<button class="btn" data-act="ageStop">✕ ${t('age.wait.stop')}</button>`
    : `<button class="btn gold" data-act="ageAsk"${title}>🌅 ${startText(home)}</button>`;
  const start = `${ask}${block ? errHtml(block) : ''}${sated(home)}${waitHtml(home)}`;
  const tree = AGE_NODES.map((node) => nodeRow(home, node)).join('');
  return `<h3>🌅 ${t('age.title', { n: cityAge(home) })}</h3>${farOff(home)}<p class="muted">${t('age.intro', { n: SPACE_CENTER_LEVEL })}</p><div class="kv">${points.join('')}</div>${needs.join('')}<h3>${t('age.gain.title')}</h3><div class="kv">${gains.join('')}${sum}</div>${start}<h3>${t('age.tree.title')}</h3>${tree}${pastAges(home)}`;
}

// Card layout

function nodeCard(city: City, { id, icon, name, desc, cost, effect }: AgeNode): string {
  const level = ageNodeLevel(city, id);
  const max = ageNodeMax(id);
  const done = level >= max;
  const price = cost[level] ?? 0;
  const now = level > 0 ? `<span class="good">${effect(level)}</span>` : t('age.tree.none');
  return cxCard('ageNode', id, icon, name, done ? now : `${now} → ${effect(level + 1)}`, {
    sub: pips(level, max),
    tag: done ? t('age.tree.max') : `✨ ${price}`,
    dis: done || (ageTreePoints(city) < price && t('age.err.points', { n: price })),
    title: desc,
    cls: done ? 'done' : '',
  });
}

export function agePanelK({ home }: { home: City }): string {
  const block = newAgeBar(home, ageFlag());
  const { rows, total } = agePoints(home, true);
  const figures = [
    cxStat('✨', t('proto.ag.pts'), fmtNum(ageTreePoints(home)), { cls: 'goldc', title: t('age.pts') }),
    cxStat('🏅', t('proto.ag.tot'), fmtNum(home.ageTot ?? 0), { title: t('age.ptsTotal') }),
    cxStat('🌅', t('proto.ag.gain'), `+${total}`, { cls: 'goldc', title: t('age.gain.title') }),
  ];
  const needs = requirements(home).map(
    ([met, text]) => `<span class="cxdc ${met ? 'good' : 'bad'}">${met ? '✓' : '✗'} ${text}</span>`,
  );
  const gains = rows.map(({ id, n, pts }) =>
    cxLine('✨', gainText(id, n), '', `<b class="${pts > 0 ? 'goldc' : 'muted'}">+${pts}</b>`),
  );
  const stop = t('age.wait.stop');
  const start = home.dusk
    ? cxIconButton('ageStop', undefined, '✕', stop, stop, {})
    : cxIconButton('ageAsk', undefined, '🌅', startText(home), block ?? startText(home), {
        cls: 'up',
        dis: block !== null,
      });
  const title = cxHead(`🌅 ${t('age.title', { n: cityAge(home) })}`);
  const about = t('age.intro', { n: SPACE_CENTER_LEVEL });
  const sums = `<div class="cxdcs">${needs.join('')}</div>${start}${block ? errHtml(block) : ''}${sated(home)}${waitHtml(home)}${cxHead(t('age.gain.title'))}${gains.join('')}`;
  const far = farOff(home);
  const left = far
    ? title + far + cxDesc(about + sums)
    : `${title}${cxDesc(about)}<div class="cxg">${figures.join('')}</div>${sums}${pastAges(home)}`;
  const tree = AGE_NODES.map((node) => nodeCard(home, node)).join('');
  // On the smallest phones, which show one below the other, points to spend come before the way to more of them.
  const first = ageTreePoints(home) > 0 ? ' class="agegifts"' : '';
  return `<div class="cx2"><div>${left}</div><div${first}>${cxHead(t('age.tree.title'))}<div class="cxcg">${tree}</div></div></div>`;
}

// Points of the tree are spent for good

export function ageNodeAskHtml(city: City, id: string): string {
  const node = AGE_NODES.find((one) => one.id === id);
  if (!node) return '';
  const level = ageNodeLevel(city, node.id);
  const cost = node.cost[level] ?? 0;
  const text = t('age.tree.ask', { cost, have: ageTreePoints(city) });
  const acts = `<div class="acts"><button class="btn" data-act="closeModal">${t('ui.move.cancel')}</button><button class="btn gold" data-act="ageBuy" data-v="${node.id}" data-sure>✨ ${t('age.tree.buy', { cost })}</button></div>`;
  return `<h2>${node.icon} ${node.name}</h2><p><b class="good">${node.effect(level + 1)}</b></p><p class="muted">${node.desc}</p><p>${text}</p>${acts}`;
}

// The last question before it begins

const KEEPS = ['legends', 'ach', 'relics', 'daily', 'account', 'tree'] as const;
const RESETS = ['city', 'heroes', 'realm', 'misc'] as const;

/** `n` heroes found the next city. */
const list = (title: string, keys: readonly string[], area: string, tone: string, n: number): string =>
  `<section><h3 class="${tone}">${t(title)}</h3>${keys.map((key) => `<p>${t(`age.${area}.${key}`, { n })}</p>`).join('')}</section>`;

export function ageAskHtml(city: City): string {
  const legends = legendCandidates(city).map(
    ({ cls, name, level }) => `${CLASS_BY_ID[cls]?.icon ?? ''} ${esc(name)} (${levelLabel(level)})`,
  );
  const honoured =
    legends.length > 0
      ? `<p class="goldc">🎖️ ${t('age.ask.vets', { max: LEGENDS_PER_AGE })} ${legends.join(' · ')}</p>`
      : '';
  const acts = `<div class="acts"><button class="btn" data-act="${city.dusk ? 'ageStop' : 'closeModal'}">${t('ui.retire.cancel')}</button><button class="btn gold" data-act="ageGo" data-sure>🌅 ${t('age.ask.go')}</button></div>`;
  // Both lists first, and side by side: whoever can press the button has what is lost before his eyes.
  const n = FOUNDERS.length + ageClasses(city).length;
  const lists = list('age.ask.keep', KEEPS, 'keep', 'good', n) + list('age.ask.reset', RESETS, 'reset', 'bad', n);
  const points = treeSated(city) ? t('age.ask.none') : t('age.ask.intro', { pts: agePoints(city, true).total });
  return `<h2>🌅 ${t('age.ask.title', { n: cityAge(city) + 1 })}</h2><div class="agefate">${lists}</div><p>✨ ${points} ${t('age.ask.shield', { h: AGE_SHIELD_MS / HOUR_MS })}</p>${honoured}${acts}`;
}
