/*
 * Renders the family side of a city as HTML rows: bonds and weddings for the chapel, resident
 * couples for the hearth, owner and savings for a house, and the matching rows on a hero's sheet.
 * Wedding data is read from city.wed and house data from city.homes; both may be absent, and then
 * count as zero or empty. The order of the couples list matters, since its front part is shown as
 * living in the hearth. Bonds are ranked and written by the same small helpers on the chapel panel
 * and on the hero's sheet, so the two agree.
 */
import { esc } from '../../core/esc';
import { fmtNum, fmtPct, t, timesInWords } from '../../core/i18n';
import { buildingLevel, districtOpen } from '../../core/state/city';
import { BOND_MAX, CHILD_XP_BONUS, familyCap } from '../../core/tables/tuning';
import { agoText } from '../../core/timefmt';
import type { City } from '../../core/types/city';
import type { Hero } from '../../core/types/hero';
import { heroOf } from '../../game/heroes/roster';
import { homeIndexOf } from '../../game/town/homeinfo';
import {
  freeHomeLot,
  HOME_TOP,
  homeCapacity,
  homeNumber,
  homeOwner,
  homeResidents,
  homeUpgradePrice,
  housePrice,
} from '../../game/town/homes';
import { RUIN_TIME } from '../../game/town/households';
import { COURTING_HOME, type Couple, hearthResident, type Pair } from '../../game/town/weddings';
import { heroLink, link, muted, pair, wide } from './parts';

/** Couples, children and houses: all of it is the heroes' own affair, so the lord only reads here. */

const minutesLeft = (seconds: number): number => Math.max(0, Math.ceil(seconds / 60));
/**
 * Hints share one look; words fills the placeholders of the text and may be left out.
 */
const hint = (key: string, words = {}): string => wide(t(key, words), 'muted sdx');

// Wedding Chapel

const BONDS_SHOWN = 4;

/**
 * Rounded down, so an unfinished bond can't read as complete: 99.6 percent of BOND_MAX is shown as
 * 99.
 */
const bondShare = ({ p }: Pair): string => fmtPct(Math.floor((p / BOND_MAX) * 100));
const ring = ({ e }: Pair): string => (e ? '💍' : '💞');
/**
 * Pairs with a larger e come first, and a missing e counts as 0; p, highest first, decides only
 * between equals. A pair with e 1 and p 40 thus stands before one with no e and p 90.
 */
const byBond = (a: Pair, b: Pair): number => (b.e ?? 0) - (a.e ?? 0) || b.p - a.p;

function bondLines(city: City): string {
  // The list is copied first because sort works in place and would reorder the city's own pairs.
  // The cut to BONDS_SHOWN comes before the heroes are looked up, so a pair that can't be resolved
  // uses up one of the places.
  const closest = [...(city.wed?.pairs ?? [])].sort(byBond).slice(0, BONDS_SHOWN);
  const lines = closest.flatMap((bond) => {
    const [a, b] = [heroOf(city, bond.a), heroOf(city, bond.b)];
    if (!a || !b) return [];
    return `${heroLink(a)} ${ring(bond)} ${heroLink(b)} ${muted(bond.e ? t('wed.ui.ready') : bondShare(bond))}`;
  });
  return lines.join('<br>') || `<span class="muted">${t('wed.ui.noBonds')}</span>`;
}

export function chapelRows(city: City): string {
  // Defaults cover a city that has no wedding record yet: zero weddings, no couples and a festival
  // time of 0, which leaves the festival row out.
  const { n = 0, couples = [], fest = 0 } = city.wed ?? {};
  // Time left is given in whole minutes, rounded up and not below 0: 90 seconds read as 2. The
  // text is made in any case, but used only while fest lies ahead of the city's time.
  const festival = `<span class="good">🎉 ${t('wed.ui.festLeft', { n: minutesLeft(fest - city.time) })}</span>`;
  return [
    pair(t('wed.ui.weddings'), `💒 ${n}`),
    pair(t('wed.ui.couples'), `💍 ${couples.length}`),
    fest > city.time ? pair(t('wed.ui.fest'), festival) : '',
    pair(t('wed.ui.bonds'), bondLines(city)),
    hint('wed.ui.chapelHint', { times: timesInWords(COURTING_HOME) }),
  ].join('');
}

// Family Hearth

function childrenText({ time }: City, { kids, grow }: Couple): string {
  // An undefined grow means that no child is on the way, and then only the number of kids is
  // shown.
  const growing = grow === undefined ? '' : ` · 🍼 ${t('wed.ui.growing', { n: minutesLeft(grow - time) })}`;
  return `👶 ${kids}${growing}`;
}

/** Those who married first have moved in. */
export function hearthRows(city: City, level: number): string {
  const { couples = [], cradles = [], kids = 0 } = city.wed ?? {};
  const cap = familyCap(level);
  // Negative while there is room, which is why it is tested against zero below. With 5 couples and
  // a cap of 3 the row reads 3 / 3 with 2 waiting, and the first three couples are listed.
  const queued = couples.length - cap;
  const home = `🏡 ${Math.min(couples.length, cap)} / ${cap}`;
  const lines = couples.slice(0, cap).flatMap((couple) => {
    const [a, b] = [heroOf(city, couple.a), heroOf(city, couple.b)];
    return a && b ? `${heroLink(a)} & ${heroLink(b)} ${muted(childrenText(city, couple))}` : [];
  });
  // Cradles are listed after the couples and outside the cap. They carry the parents' names
  // themselves, so no hero is looked up and no link is made; the names must be escaped here
  // because they go straight into HTML.
  for (const { a, b, grow } of cradles) {
    const growing = t('wed.ui.growing', { n: minutesLeft(grow - city.time) });
    lines.push(`${esc(a.name)} & ${esc(b.name)} ${muted(`🍼 ${growing}`)}`);
  }
  return [
    pair(t('wed.ui.residents'), queued > 0 ? `${home} ${muted(t('wed.ui.waiting', { n: queued }))}` : home),
    lines.length > 0 ? wide(lines.join('<br>')) : '',
    pair(t('wed.ui.born'), `👶 ${kids}`),
    hint('wed.ui.hearthHint', { low: CHILD_XP_BONUS[0], high: CHILD_XP_BONUS[1] }),
  ].join('');
}

// Houses

function fundRow(city: City, plot: number, level: number): string {
  if (level < 1) return '';
  const label = t('ui.home.fund');
  if (level >= HOME_TOP) return pair(label, `<span class="good">⭐ ${t('ui.home.top')}</span>`);
  const price = homeUpgradePrice(city, plot);
  // Savings are rounded down, so 149.9 towards a price of 150 reads as 149 and the goal doesn't
  // seem reached too soon.
  const saved = fmtNum(Math.floor(city.homes?.[plot]?.f ?? 0));
  // A price of zero or less is no real goal, and a dash takes its place.
  const goal = price > 0 ? fmtNum(price) : '—';
  return pair(label, `💰 ${saved} / ${goal} ${muted(t('ui.home.fundNext', { l: level + 1 }))}`);
}

export function homeRows(city: City, plot: number): string {
  const site = city.plots[plot];
  if (!site) return '';
  const { level } = site;
  const home = city.homes?.[plot];
  const owner = homeOwner(city, plot);
  const people = homeResidents(city, plot);
  const names = people.length > 0 ? ` · ${people.map(heroLink).join(', ')}` : '';
  // home.e is a city time, from which RUIN_TIME runs. If it is 1000 and the time is 1600,
  // RUIN_TIME less 600 seconds remain. The tests look for undefined and not for a falsy value, so
  // the warning stays when the minutes left have come down to 0.
  const ruin = home?.e === undefined ? undefined : minutesLeft(RUIN_TIME - (city.time - home.e));
  return [
    pair(t('ui.home.ownerRow'), owner ? `👤 ${heroLink(owner)}` : `<span class="muted">${t('ui.home.noOwner')}</span>`),
    pair(t('ui.home.residents'), `🛖 ${people.length} / ${homeCapacity(level)}${names}`),
    home ? pair(t('ui.home.founded'), agoText(1000 * (city.time - home.t))) : '',
    fundRow(city, plot, level),
    ruin === undefined ? '' : wide(t('ui.home.empty', { n: ruin }), 'bad'),
    wide(t('ui.home.lordNote'), 'muted'),
  ].join('');
}

// On the hero's sheet

function homelessText(city: City, { gold }: Hero, price: number) {
  // Gold is checked before space, so a hero who can't pay is told the price even when no lot is
  // free. Only one who can pay hears about the lots, where a negative answer means none.
  if (gold < price) return t('ui.home.saving', { cost: fmtNum(price) });
  return t(freeHomeLot(city) < 0 ? 'ui.home.noLot' : 'ui.home.ready');
}

/** Where he lives, or what he still lacks for a house of his own. */
export function heroHomeRow(city: City, hero: Hero): string {
  const plot = homeIndexOf(city, hero);
  const label = t('ui.home.row');
  if (plot < 0) {
    // Nothing is said while the district is closed, since no house could be had, nor for a hero
    // who already lives at the hearth.
    if (!districtOpen(city) || hearthResident(city, hero)) return '';
    const wish = homelessText(city, hero, housePrice(city, hero));
    return pair(label, `<span class="muted">${t('ui.home.homeless')} · ${wish}</span>`);
  }
  const where = t('ui.home.where', { n: homeNumber(plot), l: city.plots[plot]?.level ?? 0 });
  // Owner and housemates are told apart by object identity, so hero must be the very object held
  // by the city, not a copy of it.
  const own = homeOwner(city, plot) === hero ? muted(t('ui.home.owner')) : '';
  const mates = homeResidents(city, plot).filter((other) => other !== hero);
  const names = mates.map(heroLink).join(', ') || `<span class="muted">${t('ui.home.alone')}</span>`;
  return pair(label, `🛖 ${link('focusPlot', plot, where)}${own}`) + pair(t('ui.home.mates'), names);
}

function marriedRows(city: City, hero: Hero, name: string): string {
  // The couple is found by the id stored on the hero, and the spouse is then its other half.
  // Without a couple here, the spouse is sought by name among heroes not gone. If that fails too,
  // the bare name is shown, escaped and marked as far away.
  const couple = city.wed?.couples.find(({ id }) => id === hero.wed);
  const spouse = couple
    ? heroOf(city, couple.a === hero.id ? couple.b : couple.a)
    : city.heroes.find((other) => other.name === name && other.state !== 'gone');
  const who = spouse ? heroLink(spouse) : `${esc(name)} ${muted(t('wed.ui.far'))}`;
  const row = pair(t('wed.ui.spouse'), `💍 ${who}`);
  if (!couple) return row;
  // Used only when the two don't live at the hearth: with a hearth standing the cause given is
  // lack of room, without one the hearth itself.
  const lacks = buildingLevel(city, 'hearth') > 0 ? 'wed.ui.noRoom' : 'wed.ui.noHearth';
  const home = hearthResident(city, hero) ? t('wed.ui.atHome') : `<span class="muted">${t(lacks)}</span>`;
  return row + pair(t('wed.ui.home'), `🏡 ${home}`) + pair(t('wed.ui.kids'), childrenText(city, couple));
}

function bondRow(city: City, hero: Hero): string {
  // Pairs whose other half can't be found are dropped before the closest is chosen, so the next
  // best bond takes their place. flatMap makes a new array, so the sort below leaves the city's
  // list alone.
  const bonds = (city.wed?.pairs ?? []).flatMap((bond) => {
    if (bond.a !== hero.id && bond.b !== hero.id) return [];
    const other = heroOf(city, bond.a === hero.id ? bond.b : bond.a);
    return other ? { bond, other } : [];
  });
  const [closest] = bonds.sort((a, b) => byBond(a.bond, b.bond));
  if (!closest) return '';
  const { bond, other } = closest;
  const engaged = t(buildingLevel(city, 'chapel') > 0 ? 'wed.ui.ready' : 'wed.ui.needChapel');
  return pair(t('wed.ui.bond'), `${ring(bond)} ${heroLink(other)} ${muted(bond.e ? engaged : bondShare(bond))}`);
}

/** His spouse, or whoever he is closest to; and what being raised at the hearth has given him. */
export function heroWeddingRows(city: City, hero: Hero): string {
  const { sp, kx = 0, kg = 0 } = hero;
  const legacy = { title: t('wed.ui.legacyTitle') };
  const raised = kx > 0 || kg > 0 ? pair(t('wed.ui.legacy'), t('wed.ui.legacyVal', { xp: kx, gold: kg }), legacy) : '';
  // A married hero shows his spouse and no bonds. The row about his upbringing doesn't depend on
  // that and follows in either case, if at least one of its two values is above zero.
  return (sp ? marriedRows(city, hero, sp) : bondRow(city, hero)) + raised;
}
