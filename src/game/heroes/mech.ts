import { payAid } from '../../core/formulas/income';
import { t } from '../../core/i18n';
import { said } from '../../core/said';
import { buildingLevel } from '../../core/state/city';
import { heroNote, line, pushLog } from '../../core/state/log';
import { hasMaterials, payMaterials } from '../../core/tables/materials';
import {
  type Counts,
  hangarCap,
  MECH_ACTION_TIME,
  MECH_BUY_READY,
  MECH_MARK_MATS,
  MECH_MARK_PRICE,
  MECH_RENEW_SHARE,
  MECH_REPAIR_SHARE,
  MECH_SUBSIDY_STEPS,
  MECH_TRAIT_RESERVE,
  MECH_UP_CREDIT,
  MECH_UP_READY,
  mechRenewFactor,
} from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import type { Hero, HeroMech } from '../../core/types/hero';
import type { Refusal } from '../orders/order';
import { pushEvent } from '../step/events';
import { heroPays } from '../town/purse';
import { markName, mechKindOf, TOP_MARK, worksOf } from './mechstate';

/** The Mech Works of the New Realm: what it sells to heroes, and the shell that stands between them and harm. */

type MechMode = 'buy' | 'up' | 'renew' | 'fix';

interface MechDeal {
  readonly mode: MechMode;
  readonly mk: number;
  /** What the hero is asked for; the city's subsidy is off already. */
  readonly price: number;
}

/** A shell below this share sends its hero to the Mech Works. */
const WORN_SHELL = 0.5;

// A hero's mech

// What the works offer

/** Boss materials that a mech of the mark is made of. */
export const mechMaterials = (mark: number): Counts => MECH_MARK_MATS[mark] ?? {};
export const mechMaxMark = (city: City): number => Math.min(TOP_MARK, buildingLevel(city, 'research'));

export function mechCount(city: City): number {
  let n = 0;
  for (const hero of city.heroes) if (hero.mech && hero.state !== 'gone') n++;
  return n;
}

const subsidyShare = (city: City, mode: MechMode): number => (mode === 'fix' ? 0 : (city.fab?.sub ?? 0) / 100);

function fullPrice(city: City, hero: Hero, mode: MechMode, mark: number): number {
  const price = (MECH_MARK_PRICE[mark] ?? 0) * city.priceMul;
  if (mode === 'buy') return price;
  if (mode === 'up') return price - MECH_UP_CREDIT * (MECH_MARK_PRICE[hero.mech?.mk ?? 0] ?? 0) * city.priceMul;
  if (mode === 'fix') return price * MECH_REPAIR_SHARE * (1 - (hero.mech?.f ?? 1));
  return price * MECH_RENEW_SHARE * mechRenewFactor(buildingLevel(city, 'mechworks'));
}

/** What the hero pays himself, as long as the treasury can pay the rest. */
export const mechPrice = (city: City, hero: Hero, mode: MechMode, mark: number): number =>
  fullPrice(city, hero, mode, mark) * (1 - subsidyShare(city, mode));

/** The city's part of a full price. */
const cityAid = (city: City, mode: MechMode, full: number): number =>
  Math.round(Math.min(full * subsidyShare(city, mode), Math.max(0, city.treasury)));

function deal(city: City, hero: Hero, mode: MechMode, mk: number): MechDeal {
  const full = Math.round(fullPrice(city, hero, mode, mk));
  return { mode, mk, price: full - cityAid(city, mode, full) };
}

/** The best mark that the hero can pay; the first one is something to save for. */
function firstMech(city: City, hero: Hero, top: number): MechDeal | null {
  if (mechCount(city) >= hangarCap(buildingLevel(city, 'mechworks'))) return null;
  for (let mark = top; mark >= 1; mark--) {
    if (!hasMaterials(city, mechMaterials(mark))) continue;
    const offer = deal(city, hero, 'buy', mark);
    if (hero.gold >= offer.price * MECH_TRAIT_RESERVE[hero.trait]) return offer;
  }
  return hasMaterials(city, mechMaterials(1)) ? deal(city, hero, 'buy', 1) : null;
}

export function mechOffer(city: City, hero: Hero): MechDeal | null {
  if (city.world !== 1 || buildingLevel(city, 'mechworks') < 1) return null;
  const { mech } = hero;
  if (mech?.w) return deal(city, hero, 'renew', mech.mk);
  if (mech && mech.f < WORN_SHELL) return deal(city, hero, 'fix', mech.mk);
  const top = mechMaxMark(city);
  if (city.fab?.off || top < 1) return null;
  if (!mech) return firstMech(city, hero, top);
  const next = mech.mk + 1;
  return next <= top && hasMaterials(city, mechMaterials(next)) ? deal(city, hero, 'up', next) : null;
}

/** He has put enough aside to go without smaller things. */
export function mechSaveReady(hero: Hero, { mode, price }: MechDeal): boolean {
  if (mode === 'buy') return hero.gold >= MECH_BUY_READY * price;
  return mode === 'up' && hero.gold >= MECH_UP_READY * price;
}

// At the works

const newMech = ({ cls }: Hero, mk: number): HeroMech => ({ k: mechKindOf(cls), mk, f: 1 });

/** The mech as it leaves the hall. */
function workOn(city: City, hero: Hero, { mode, mk }: MechDeal, gold: number): void {
  const works = worksOf(city);
  const words = { name: hero.name, mk: markName(mk), gold };
  if (mode === 'buy' || !hero.mech) hero.mech = newMech(hero, mk);
  hero.mech.f = 1;
  if (mode === 'fix') return;
  hero.mech.mk = mk;
  delete hero.mech.w;
  works[mode === 'buy' ? 'n' : mode]++;
  pushLog(city, line(`mech.log.${mode}`, words), mode === 'renew' ? 'info' : 'hero');
  if (mode !== 'renew') heroNote(city, hero, said(`mech.note.${mode}`, words));
}

/** The hero takes up the offer of the works at that plot; gives the seconds that it keeps him busy, 0 for no deal. */
export function visitMechworks(city: City, hero: Hero, plot: number): number {
  const site = city.plots[plot];
  const offer = site?.type === 'mechworks' && site.level > 0 ? mechOffer(city, hero) : null;
  if (!offer) return 0;
  const { mode, mk } = offer;
  const needs = mode === 'buy' || mode === 'up' ? mechMaterials(mk) : {};
  const full = Math.round(fullPrice(city, hero, mode, mk));
  const aid = cityAid(city, mode, full);
  if (hero.gold < full - aid || !hasMaterials(city, needs)) return 0;
  const works = worksOf(city);
  const gold = heroPays(city, hero, full - aid, plot, 'service');
  works.gold += gold;
  if (aid > 0) {
    payAid(city, aid);
    works.paid += aid;
  }
  payMaterials(city, needs);
  workOn(city, hero, offer, gold);
  pushEvent({ t: 'mech', id: hero.id, k: mode, x: hero.x, z: hero.z });
  if (mode !== 'fix') pushEvent({ t: 'bark', id: hero.id, k: 'mech' });
  return MECH_ACTION_TIME[mode];
}

// The lord's say

export function setMechSubsidy(city: City, percent: number): Refusal {
  if (buildingLevel(city, 'mechworks') < 1) return t('mech.err.none');
  if (!MECH_SUBSIDY_STEPS.some((step) => step === percent)) return t('net.cmd.bad');
  const works = worksOf(city);
  if (percent) works.sub = percent;
  else delete works.sub;
}

export function setMechSales(city: City, open: boolean): Refusal {
  if (buildingLevel(city, 'mechworks') < 1) return t('mech.err.none');
  const works = worksOf(city);
  if (open) delete works.off;
  else works.off = 1;
}
