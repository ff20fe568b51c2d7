/*
 * Turns a battle's summary into the texts and the HTML of its closing card. The exported helpers
 * give plain texts, icons and colours, which the shared picture draws on its canvas as well, so
 * that both tell the same story. The private ones wrap such texts in markup, and resultCard puts
 * the pieces together in one detached element. Side 0 is the reader's own side throughout, and
 * side 1 the other.
 */
import { heroPicture } from '../../art/pictures/lord';
import { esc } from '../../core/esc';
import { capital, fmtNum, t } from '../../core/i18n';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { BattleSummary, FighterLine, MoveLine } from '../../core/types/battlerecord';
import type { News } from '../../core/types/news';
import { SIEGE_ENGINES, WAR_MOVES } from '../../game/battles/moves';

/** The card at the end of a great battle: who won, who shone, who fell. Its picture says the same. */

export const SIDE_COLORS = ['#9ae0ff', '#ff9a8a'] as const;

/** The three who did most at something, as rows of the card. */
const BESTS = [
  ['hit', '⚔️', 'war.ep.hit'],
  ['tank', '🛡️', 'war.ep.tank'],
  ['heal', '💚', 'war.ep.heal'],
] as const;

/**
 * Compares by value, because the star and the best hitter may be two separate objects for one
 * fighter. A missing fighter matches nobody, not even another missing one.
 */
const sameFighter = (a: FighterLine | null, b: FighterLine | null): boolean =>
  a !== null && b !== null && a.side === b.side && a.name === b.name && a.cls === b.cls && a.lv === b.lv;

/**
 * A class that the table doesn't know still gets an icon, the crossed swords.
 */
export const classIcon = ({ cls }: FighterLine): string => CLASS_BY_ID[cls]?.icon ?? '⚔️';
export const levelText = ({ lv }: FighterLine) => t('ui.common.lv', { n: lv });

/** The star of the battle isn't named a second time for his blows. */
export const bestsOf = (sum: BattleSummary): { fighter: FighterLine; icon: string; label: string }[] =>
  BESTS.flatMap(([key, icon, text]) => {
    // The first entry of each row in BESTS doubles as the field's name in the summary. An empty
    // list makes flatMap drop the row, so a battle without healing simply has no healer's row.
    const fighter = sum[key];
    // Only the row for blows is checked against the star: one who also held out or healed the most
    // is still named there.
    return !fighter || (key === 'hit' && sameFighter(fighter, sum.mvp)) ? [] : { fighter, icon, label: t(text) };
  });

/**
 * Damage is told even when it is 0, kills and healing only above 0. With 3 kills and no healing
 * two pieces are left, and a single dot joins them.
 */
export function starDeeds({ dmg, kills, heal }: NonNullable<BattleSummary['mvp']>): string {
  const deeds = [
    t('war.ep.dmg', { v: fmtNum(dmg) }),
    kills > 0 ? t('war.ep.kills', { n: kills }) : '',
    heal > 0 ? t('war.ep.healed', { v: fmtNum(heal) }) : '',
  ];
  // The empty strings have to go before the join, or dots would stand side by side.
  return deeds.filter(Boolean).join(' · ');
}

/** A lord's move or an engine, and what it did. */
export function moveTexts({ id = '', en, lv, v, down }: MoveLine): { icon: string; name: string; effect: string } {
  // An engine is told by a number that may be 0, hence the test for undefined and not for a falsy
  // value. An unknown move or engine ends as an empty object: no icon, and the plain text without
  // a number below.
  const { icon = '', fx } = (en === undefined ? WAR_MOVES[id] : SIEGE_ENGINES[en]) ?? {};
  const engine = en === undefined ? '' : t(`kk.eng.${en}`);
  // Three cases: an engine with its level, an engine without one, or a lord's move by its id.
  // Level 0 still counts as a level.
  const name = engine && lv !== undefined ? t('war.eng.lvName', { name: engine, lv }) : engine || t(`war.mv.${id}`);
  const health = fmtNum(v);
  if (fx === 'heal') return { icon, name, effect: t('war.ep.mvHeal', { v: health }) };
  // Whatever neither heals nor hurts has no amount worth telling, so the value is left out.
  if (fx !== 'hurt') return { icon, name, effect: t('war.ep.mvOn') };
  const effect = down > 0 ? t('war.ep.mvHurtDown', { v: health, n: down }) : t('war.ep.mvHurt', { v: health });
  return { icon, name, effect };
}

/**
 * A title or subtitle that the summary brings itself wins over the general ones. Otherwise four
 * cases decide the subtitle: an attacker has raided or was repelled, a defender has held or was
 * plundered.
 */
export function resultTitle(won: boolean, attacked: boolean, { sub, head }: BattleSummary) {
  const raided = won ? 'war.ep.subRaided' : 'war.ep.subRepelled';
  const defended = won ? 'war.ep.subHeld' : 'war.ep.subPlundered';
  return { title: head || t(won ? 'war.ep.won' : 'war.ep.lost'), sub: sub || t(attacked ? raided : defended) };
}

/**
 * The text goes in as markup, which lets movesHtml nest a bold name in it. Names of players must
 * therefore be escaped before they come here, as fighterLabel and resultCard do.
 */
const tinted = (side: 0 | 1, text: string | number, tag = 'b'): string =>
  `<${tag} style="color:${SIDE_COLORS[side]}">${text}</${tag}>`;
const fighterLabel = (line: FighterLine): string =>
  `${tinted(line.side, `${classIcon(line)} ${esc(line.name)}`)} <small>${levelText(line)}</small>`;
/**
 * Key and value go in as markup too: the caller escapes what isn't meant to be any.
 */
const row = (key: string, value: string): string =>
  `<div class="eprow"><span class="epk">${key}</span><span class="epv">${value}</span></div>`;

function starHtml({ mvp }: BattleSummary): string {
  if (!mvp) return '';
  const star = heroPicture(classIcon(mvp), mvp.cls, mvp.whole);
  return `<div class="epmvp"><i class="epmi">${star}<em>🎖️</em></i><small>${t('war.ep.mvp')}</small><div>${fighterLabel(mvp)}</div><small>${starDeeds(mvp)}</small></div>`;
}

function movesHtml({ moves }: BattleSummary): string {
  const spans = moves.map((move) => {
    const { icon, name, effect } = moveTexts(move);
    return tinted(move.side, `${icon} <b>${name}</b> ${effect}`, 'span');
  });
  // Without moves there is no wrapper either, so no empty box is left on the card.
  return spans.length ? `<div class="epmv">${spans.join('')}</div>` : '';
}

/** In a rally he reads which of them were his. */
function ourLosses({ fell: [fell], heroes: [heroes], own }: BattleSummary): string {
  // Without a share of his own the whole side is one pair, fallen out of all heroes.
  if (!own) return `${fell}/${heroes}`;
  const [ownFell, ownHeroes] = own;
  // The side's totals include his own, so the allies are what remains: with 5 of 12 fallen and 2
  // of 4 his own, the allies read 3/8.
  const allies = `${fell - ownFell}/${heroes - ownHeroes}`;
  return t('war.ep.fellOwn', { own: `${ownFell}/${ownHeroes}`, allies });
}

/**
 * Both names come in the order of the sides, the reader's first. Without news the card has no
 * extra rows and no button that leads onward. The buttons carry only class names: no handlers are
 * attached here, nor is the card put into the page.
 */
export function resultCard(
  sum: BattleSummary,
  names: readonly [string, string],
  won: boolean,
  attacked: boolean,
  { rows = [], go }: Partial<News> = {},
): HTMLElement {
  const { title, sub } = resultTitle(won, attacked, sum);
  const bests = bestsOf(sum).map(({ fighter, icon, label }) =>
    row(`${icon} ${label}`, `${fighterLabel(fighter)} · ${fmtNum(fighter.v)}`),
  );
  const { fell, heroes, gain, good, hurt } = sum;
  const lost = [tinted(0, ourLosses(sum)), tinted(1, `${fell[1]}/${heroes[1]}`)];
  const told = rows.map(([label, value]) => row(esc(label), esc(value)));
  // Just one of the two is golden: the way onward if there is one, else the close button.
  const close = `<button class="btn sm${go ? '' : ' gold'} epclose">${t('ui.common.close')}</button>`;
  const onward = go ? `<button class="btn sm gold epgo">${esc(capital(go.label))}</button>` : '';
  const card = document.createElement('div');
  card.className = `epres ${won ? 'won' : 'lost'}`;
  // Pieces that don't apply are empty strings, which vanish in the join. What comes from the
  // battle or the news as a name, title or told value passes through esc first, since all of this
  // is parsed as HTML.
  card.innerHTML = [
    `<div class="ephd"><b>${esc(title)}</b><small>${esc(sub)}</small></div>`,
    `<div class="epvsn">${tinted(0, esc(names[0]), 'span')} ⚔ ${tinted(1, esc(names[1]), 'span')}</div>`,
    gain && `<div class="epgain ${good ? 'good' : 'bad'}">${esc(gain)}</div>`,
    `<div class="eprows">${starHtml(sum)}${told.join('')}${bests.join('')}${row(`💀 ${t('war.ep.fell')}`, lost.join(' ⚔ '))}${hurt ? row(`🩹 ${t('war.ep.hurt', { time: hurt[0] })}`, esc(hurt[1])) : ''}${movesHtml(sum)}</div>`,
    `<div class="epbtn"><button class="btn sm epshare" title="${esc(t('war.ep.shareT'))}">${t('war.ep.share')}</button>${close}${onward}</div>`,
  ].join('');
  return card;
}
