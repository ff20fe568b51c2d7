import { fmtNum, fmtPct, t } from '../../core/i18n';
import { clamp } from '../../core/math';
import { buildingLevel, plotOfKind } from '../../core/state/city';
import { hasMaterials } from '../../core/tables/materials';
import {
  BRAWLER_MECH,
  FLAMER_MECH,
  GUNNER_MECH,
  hangarCap,
  MECH_ICONS,
  MECH_KINDS,
  MECH_MARK_MUL,
  MECH_MARK_PRICE,
  MECH_RENEW_SHARE,
  MECH_SUBSIDY_STEPS,
  type MechKind,
  mechRenewFactor,
  REALM_HALL_LEVEL,
} from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { mechCount, mechMaterials, mechMaxMark, mechOffer, mechPrice, mechSaveReady } from '../../game/heroes/mech';
import { markName, mechShell, mechShellMax, mechShieldRegen, TOP_MARK } from '../../game/heroes/mechstate';
import { barHtml, fmtDecimal, matsText, statChip } from '../kit/kit';
import type { Ui } from '../ui';
import { materialChips, mechMatCard } from './mechmats';
import { button, choiceRow, heroLink, muted, pair, wide } from './parts';

/** The Research Center and the Mech Works: what they offer, who drives a mech, and what the lord decides about it. */

const MARKS = Array.from({ length: TOP_MARK }, (_, i) => i + 1);

const power = (mark: number): string => fmtDecimal(MECH_MARK_MUL[mark] ?? 1);
const markText = (mark: number): string => `${markName(mark)} ×${power(mark)}`;
const toned = (cls: string, text: string): string => `<span class="${cls}">${text}</span>`;

/** Creatures that a strike of its kind also reaches. */
const ALSO_HIT: Readonly<Partial<Record<MechKind, number>>> = {
  brawler: BRAWLER_MECH.n,
  gunner: GUNNER_MECH.n,
  flamer: FLAMER_MECH.n,
};
const kindEffect = (kind: MechKind) => t(`mech.kindFx.${kind}`, { n: ALSO_HIT[kind] ?? 0 });

// Research Center

export function researchRows(city: City, level: number): { c: string; r: string } {
  const top = Math.min(TOP_MARK, level);
  const works = buildingLevel(city, 'mechworks');
  const marks = MARKS.map((mark) => toned(mark <= top ? 'good' : 'muted', markText(mark))).join(' · ');
  const next = t('mech.ui.labNext', { mk: markName(top + 1), mul: power(top + 1) });
  const need = works > 0 ? '' : ` ${t('mech.ui.fabNeed', { n: REALM_HALL_LEVEL['mechworks'] ?? 0 })}`;
  return {
    c:
      statChip('🔬', t('mech.ui.top'), top > 0 ? markText(top) : t('mech.ui.topNone'), top > 0 ? 'good' : '') +
      statChip('🏭', t('mech.bld.fab.name'), works > 0 ? t('ui.common.lv', { n: works }) : '—'),
    r:
      wide(`<b>${t('mech.ui.marks')}</b><br>${marks}`) +
      wide((top < TOP_MARK ? next : t('mech.ui.labMax')) + need, 'muted'),
  };
}

// Mech Works

function ownerLine(hero: Hero): string {
  const { mech } = hero;
  if (!mech) return '';
  const state = mech.w ? t('mech.ui.wreck') : t('mech.ui.shell', { n: Math.round(mech.f * 100) });
  const note = `<small class="${mech.w ? 'bad' : 'muted'}">${markName(mech.mk)} · ${state}</small>`;
  return `${MECH_ICONS[mech.k]} ${heroLink(hero)} ${note}`;
}

function ownerRows({ heroes }: City, limit = 8): string {
  const owners = heroes
    .filter(({ mech, state }) => mech && state !== 'gone')
    .sort((a, b) => (b.mech?.mk ?? 0) - (a.mech?.mk ?? 0) || b.level - a.level);
  if (owners.length === 0) return wide(t('mech.ui.ownersNone'), 'muted');
  const lines = owners.slice(0, limit).map(ownerLine);
  if (owners.length > limit) lines.push(muted(t('mech.ui.more', { n: owners.length - limit })));
  return pair(t('mech.ui.owners'), lines.join('<br>'));
}

function counterRows({ fab }: City): string {
  const { n = 0, up = 0, wreck = 0, renew = 0, gold = 0, paid = 0 } = fab ?? {};
  const money = { gold: `<b class="goldc">${fmtNum(gold)}</b>`, paid: toned('bad', fmtNum(paid)) };
  return (
    wide(`${t('mech.ui.counts')}: ${t('mech.ui.countsVal', { n, up, wreck, renew })}`) +
    wide(`${t('mech.ui.gold')}: ${t('mech.ui.goldVal', money)}`)
  );
}

/** The two things that the lord decides. */
function saleRows({ s, watching }: Ui): string {
  if (watching !== null) return '';
  const { sub = 0, off } = s.fab ?? {};
  const steps = MECH_SUBSIDY_STEPS.map((step) => [step, fmtPct(step)] as const);
  const sales = [
    [1, t('mech.ui.on')],
    [0, t('mech.ui.off')],
  ] as const;
  return (
    choiceRow('mechSub', t('mech.ui.sub'), sub, steps, t('mech.ui.subTitle')) +
    choiceRow('mechSale', t('mech.ui.sale'), off ? 0 : 1, sales, t('mech.ui.saleTitle'))
  );
}

function markRow(city: City, mark: number, top: number): string {
  const gold = fmtNum((MECH_MARK_PRICE[mark] ?? 0) * city.priceMul);
  const facts = t('mech.ui.mark', { mul: power(mark), gold, mats: matsText(mechMaterials(mark)) });
  const locked = mark > top ? `<br>${muted(t('mech.ui.markLocked', { n: mark }))}` : '';
  return pair(markName(mark), `${toned(mark > top ? 'muted' : '', facts)}${locked}`);
}

function materialRow(ui: Ui): string {
  const chips = materialChips(ui, ({ name }) => t('mech.mat.tip', { mat: name }));
  const head = `<b>${t('mech.ui.matsRow')}</b> ${muted(t('mech.ui.matsTap'))}`;
  return `<div title="${t('mech.ui.matsHint')}">${head}<div class="mats">${chips}</div></div>`;
}

export function mechworksRows(ui: Ui, level: number): { c: string; r: string } {
  const { s } = ui;
  const top = mechMaxMark(s);
  const { sub = 0, off } = s.fab ?? {};
  const renew = Math.round(MECH_RENEW_SHARE * mechRenewFactor(level) * 100);
  const figures = [
    statChip('🤖', t('mech.ui.hangar'), `${mechCount(s)} / ${hangarCap(level)}`),
    statChip('🔬', t('mech.ui.top'), top > 0 ? markText(top) : t('mech.ui.topNone'), top > 0 ? 'good' : 'bad'),
    statChip('🏷️', t('mech.ui.sub'), fmtPct(sub), sub > 0 ? 'good' : ''),
    statChip(off ? '⛔' : '✅', t('mech.ui.sale'), t(off ? 'mech.ui.off' : 'mech.ui.on'), off ? 'bad' : 'good'),
    statChip('🔧', t('mech.ui.renew'), fmtPct(renew)),
  ];
  const kinds = MECH_KINDS.map((kind) =>
    wide(`${MECH_ICONS[kind]} <b>${t(`mech.kind.${kind}`)}</b> ${muted(kindEffect(kind))}`, 'sdx'),
  );
  const rows = [
    saleRows(ui),
    ownerRows(s),
    materialRow(ui),
    mechMatCard(ui),
    ...MARKS.map((mark) => markRow(s, mark, top)),
    pair(t('mech.ui.renew'), t('mech.ui.renewVal', { pct: renew })),
    ...kinds,
    counterRows(s),
    wide(t('mech.ui.hint'), 'muted sdx'),
  ];
  return { c: figures.join(''), r: rows.join('') };
}

/** The works' place in the management window. */
export function mechworksSection(ui: Ui) {
  const { s } = ui;
  const level = buildingLevel(s, 'mechworks');
  if (level === 0) return undefined;
  const top = mechMaxMark(s);
  return {
    id: 'mechworks',
    tab: `🏭 ${t('mech.bld.fab.name')}`,
    sub: `🤖 ${mechCount(s)} / ${hangarCap(level)}${top > 0 ? ` · ${markText(top)}` : ''}`,
    go: button('focusPlot', plotOfKind(s, 'mechworks'), t('mech.ui.goto'), { cls: 'sm' }),
    body: `<div class="kv">${ownerRows(s, 5)}${counterRows(s)}${saleRows(ui)}</div>`,
  };
}

// On the hero's sheet

/** The shell that stands between him and harm. */
export function heroMechBar(city: City, hero: Hero): string {
  const max = mechShellMax(city, hero);
  if (!hero.mech || hero.mech.w || max <= 0) return '';
  const shell = mechShell(city, hero);
  const mends = mechShieldRegen(city, hero);
  const title = kindEffect(hero.mech.k) + (mends ? ` · ${t('uzay.ui.shieldOn')}` : '');
  const left = `${mends ? '🔷 ' : ''}${fmtNum(shell)} / ${fmtNum(max)}`;
  return `<div class="hkbar" title="${title}"><i>${MECH_ICONS[hero.mech.k]}</i><em>${t('mech.hero.row')}</em>${barHtml(clamp((shell / max) * 100, 0, 100), 'mech')}<span>${left}</span></div>`;
}

/** His mech, or how far he has come with saving for one. */
export function heroMechRow(city: City, hero: Hero): string {
  const { mech, goal, gold } = hero;
  const label = t('mech.hero.row');
  if (mech) {
    const facts = {
      icon: MECH_ICONS[mech.k],
      kind: t(`mech.kind.${mech.k}`),
      mk: markName(mech.mk),
      mul: power(mech.mk),
    };
    const renewal = mechOffer(city, hero)?.price ?? mechPrice(city, hero, 'renew', mech.mk);
    const scrap = t('mech.hero.wreck', { gold: fmtNum(renewal) });
    const note = mech.w ? toned('bad', scrap) : muted(kindEffect(mech.k));
    return pair(label, t('mech.hero.val', facts)) + wide(note);
  }
  if (buildingLevel(city, 'mechworks') === 0) return '';
  if (goal.k === 'buy' && goal.item === 'mech') return pair(label, toned('good', t('mech.hero.going')));
  const offer = mechOffer(city, hero);
  if (!offer || !mechSaveReady(hero, offer) || !hasMaterials(city, mechMaterials(offer.mk))) return '';
  return pair(label, toned('muted', t('mech.hero.saving', { gold: fmtNum(gold), price: fmtNum(offer.price) })));
}
