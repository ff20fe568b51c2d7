import { CLASS_BY_ID } from '../../core/classes';
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { placeName, SKY_SITE_TRAITS, skySiteTags, skyTraitName } from '../../core/map/isles';
import { type FxChange, fxText, REALM_SPOTS } from '../../core/map/sites';
import type { City } from '../../core/types/city';
import { BAZAAR_HALL, BAZAAR_MARKUP, bazaarOpen, bazaarState, stallRent } from '../../rules/bazaar';
import { cxHead, levelLabel, statChip, statChips } from '../kit';
import { notYet } from '../notyet';
import type { Ui } from '../ui';
import { button, desc, pair, pairs, sideHead } from './parts';

/** The gate where heroes arrive in the New Realm, the Bazaar, and the doors to the map of the Sky Isles. */

const spotOf = ({ site }: City) => REALM_SPOTS.find(({ id }) => id === site?.spot);

/** Where the New Realm's city lies. */
export function realmPlace(city: City): string {
  const isle = city.sky && placeName(city.sky.x, city.sky.y);
  if (isle) return `🏝️ ${isle}`;
  const spot = spotOf(city);
  return spot ? `${spot.icon} ${spot.name}` : t('ui.gate.realm');
}

function effect(sign: string, [key, value]: FxChange): string {
  const { text, good } = fxText(key, value);
  return `<span class="${good ? 'good' : 'bad'}">${sign} ${text}</span>`;
}

/** What a place on the Sky Isles gives its city, and what it takes. */
export function skyTraitsHtml({ x, y }: { x: number; y: number }): string {
  const rows = skySiteTags(x, y).flatMap((id) => {
    const trait = SKY_SITE_TRAITS[id];
    if (!trait) return [];
    const name = `<b>${trait.icon} ${skyTraitName(id)}</b>`;
    return `<li title="${esc(t(`sky.trait.${id}.d`))}">${name}${effect('▲', trait.plus)}${effect('▼', trait.minus)}</li>`;
  });
  return rows.length > 0 ? `<ul class="sktraits">${rows.join('')}</ul>` : '';
}

/** What the Warp Machine's plot shows in the New Realm. */
export function gatePanel({ s }: Ui): string {
  const spot = s.sky ? undefined : spotOf(s);
  const figures = statChips(
    statChip('🌀', t('ui.gate.arrived'), fmtNum(s.totals.arrived)),
    spot ? statChip('✦', t('ui.gate.bonus'), spot.bonus) : '',
  );
  const map = s.sky ? button('skyMap', '', t('sky.btn'), { cls: 'sm' }) : '';
  const acts = `<div class="acts">${button('city', 0, t('ui.top.toOldCity'), { cls: 'sm' })}${map}</div>`;
  const head = sideHead('🌀', t('ui.gate.name'), realmPlace(s)) + desc(t('ui.gate.desc'));
  return head + figures + (s.sky ? skyTraitsHtml(s.sky) : '') + acts;
}

function stallRow(city: City, owner: number, stall: number): string {
  const hero = city.heroes.find(({ id }) => id === owner);
  const number = `#${stall + 1}`;
  if (!hero) return pair(number, `<span class="muted">${t('bazaar.ui.free')}</span>`);
  const here = hero.state === 'busy' && hero.goal.k === 'stall' ? ` · ${t('bazaar.ui.here')}` : '';
  const name = `${CLASS_BY_ID[hero.cls]?.icon ?? ''} ${esc(hero.name)} <small>${levelLabel(hero.level)}${here}</small>`;
  return pair(number, `<button class="lnk" data-act="selHero" data-v="${hero.id}">${name}</button>`);
}

export function bazaarPanel({ s }: Ui): string {
  const head = sideHead('🏪', t('bazaar.ui.name'), t('bazaar.ui.sub'));
  if (!bazaarOpen(s)) return `${head}<p>${t('bazaar.ui.locked', { n: BAZAAR_HALL })}</p>`;
  const { stalls, opened, sales, tax } = bazaarState(s);
  const lv = s.heroes.reduce((top, { state, level }) => (state === 'gone' ? top : Math.max(top, level)), 1);
  const figures = statChips(
    statChip('🏪', t('bazaar.ui.opened'), opened),
    statChip('💰', t('bazaar.ui.sales'), fmtNum(sales), 'goldc'),
    statChip('🏛️', t('bazaar.ui.tax'), `+${fmtNum(tax)}`, 'good'),
    statChip('🧾', `${t('bazaar.ui.fee', { lv })} · ${t('bazaar.ui.feeNote')}`, fmtNum(stallRent(lv))),
  );
  const rows = stalls.map((owner, stall) => stallRow(s, owner, stall)).join('');
  const about = desc(t('bazaar.ui.desc', { markup: Math.round(BAZAAR_MARKUP * 100) }));
  return head + about + figures + cxHead(t('bazaar.ui.stalls')) + pairs(rows);
}

export const openSkyMap = (ui: Ui): void => notYet(ui, t('sky.btn'));
export const openRealmMap = (ui: Ui): void => notYet(ui, t('sky.btn'));
