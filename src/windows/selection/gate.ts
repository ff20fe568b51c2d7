/*
 * Draws two panels as HTML strings, one for the place where heroes arrive and one for the Bazaar's
 * stalls. Both read the city's state and write nothing to it; a press reaches the game through the
 * action that a button names. The arrival panel takes its subtitle from realmPlace, and the Bazaar
 * panel builds its list from one stallRow per stall.
 */
import { esc } from '../../core/esc';
import { fmtNum, t } from '../../core/i18n';
import { placeName } from '../../core/map/isles';
import { REALM_SPOTS } from '../../core/map/sites';
import { skySiteTags } from '../../core/map/skysites';
import { percent } from '../../core/math';
import { CLASS_BY_ID } from '../../core/tables/classes';
import type { City } from '../../core/types/city';
import { bazaarState, stallMarkup, stallRent } from '../../game/town/bazaar';
import { BAZAAR_HALL, bazaarOpen } from '../../game/town/opened';
import { cxHead, levelLabel, statChip, statChips } from '../kit/kit';
import type { Ui } from '../ui';
import { crystalSource } from './crystals';
import { button, desc, pair, pairs, sideHead } from './parts';
import { skyTraitsHtml } from './skytraits';
import { travellers } from './warp';

/** The gate where heroes arrive in the New Realm, and the Bazaar. */

const spotOf = ({ site }: City) => REALM_SPOTS.find(({ id }) => id === site?.spot);

/** Where the New Realm's city lies. */
export function realmPlace(city: City): string {
  // An isle's name comes first. Without `sky`, or with an empty name, the spot decides, and a city
  // that has neither gets the general name of the realm.
  const isle = city.sky && placeName(city.sky.x, city.sky.y);
  if (isle) return `🏝️ ${isle}`;
  const spot = spotOf(city);
  return spot ? `${spot.icon} ${spot.name}` : t('ui.gate.realm');
}

/** What the Warp Machine's plot shows in the New Realm. */
export function gatePanel(ui: Ui): string {
  const { s } = ui;
  // A city with `sky` gets no spot and so no bonus chip; the traits of its sky site are added at
  // the end instead.
  const spot = s.sky ? undefined : spotOf(s);
  const figures = statChips(
    statChip('🌀', t('ui.gate.arrived'), fmtNum(s.totals.arrived)),
    spot ? statChip('✦', t('ui.gate.bonus'), spot.bonus) : '',
  );
  const map = s.sky ? button('skyMap', '', t('sky.btn'), { cls: 'sm' }) : '';
  const acts = `<div class="acts">${button('city', 0, t('ui.top.toOldCity'), { cls: 'sm' })}${map}</div>`;
  const head = sideHead('🌀', t('ui.gate.name'), realmPlace(s)) + desc(t('ui.gate.desc'));
  return (
    head +
    acts +
    travellers(ui, crystalSource(ui)) +
    figures +
    (s.sky ? skyTraitsHtml(skySiteTags(s.sky.x, s.sky.y)) : '')
  );
}

/**
 * An owner id that belongs to no hero in the city counts as a free stall. Stalls are counted from
 * 0 but shown from 1, so stall 0 reads "#1".
 */
function stallRow(city: City, owner: number, stall: number): string {
  const hero = city.heroes.find(({ id }) => id === owner);
  const number = `#${stall + 1}`;
  if (!hero) return pair(number, `<span class="muted">${t('bazaar.ui.free')}</span>`);
  // Holding a stall and standing at it are two things: the note appears only while the hero is
  // busy with that very goal.
  const here = hero.state === 'busy' && hero.goal.k === 'stall' ? ` · ${t('bazaar.ui.here')}` : '';
  const name = `${CLASS_BY_ID[hero.cls]?.icon ?? ''} ${esc(hero.name)} <small>${levelLabel(hero.level)}${here}</small>`;
  return pair(number, `<button class="lnk" data-act="selHero" data-v="${hero.id}">${name}</button>`);
}

export function bazaarPanel({ s }: Ui): string {
  const head = sideHead('🏪', t('bazaar.ui.name'), t('bazaar.ui.sub'));
  if (!bazaarOpen(s)) return `${head}<p>${t('bazaar.ui.locked', { n: BAZAAR_HALL })}</p>`;
  const { stalls, opened, sales, tax } = bazaarState(s);
  // The rent is quoted for the highest level among the heroes who aren't gone. Levels 10 and 40
  // with a gone hero of 60 give 40; a city without heroes falls back to 1.
  const lv = s.heroes.reduce((top, { state, level }) => (state === 'gone' ? top : Math.max(top, level)), 1);
  const figures = statChips(
    statChip('🏪', t('bazaar.ui.opened'), opened),
    statChip('💰', t('bazaar.ui.sales'), fmtNum(sales), 'goldc'),
    statChip('🏛️', t('bazaar.ui.tax'), `+${fmtNum(tax)}`, 'good'),
    statChip('🧾', `${t('bazaar.ui.fee', { lv })} · ${t('bazaar.ui.feeNote')}`, fmtNum(stallRent(s, lv))),
  );
  const rows = stalls.map((owner, stall) => stallRow(s, owner, stall)).join('');
  const about = desc(t('bazaar.ui.desc', { markup: percent(stallMarkup(s)) }));
  return head + about + figures + cxHead(t('bazaar.ui.stalls')) + pairs(rows);
}
