/*
 * Builds the tab of the court's guards, the tab of the attacking squad and a short summary of that
 * squad. The lord's choice is kept apart from the squad that courtTeam makes of it: the rows
 * follow the choice, and a comparison with the squad tells who stays behind and why. Each entry
 * point reads the host's clock once and passes it on, so that all checks of one picture agree.
 */
import { esc } from '../../../core/esc';
import { heroPower } from '../../../core/formulas/heropower';
import { t } from '../../../core/i18n';
import { hallLevel } from '../../../core/state/city';
import { courtAllowance } from '../../../core/tables/courtgrid';
import { fmtLeft } from '../../../core/timefmt';
import type { City } from '../../../core/types/city';
import type { Court } from '../../../core/types/court';
import type { Hero } from '../../../core/types/hero';
import {
  engineUnderRepair,
  presentHeroes,
  squadEngines,
  teamEngines,
  workshopEngines,
  workshopSlots,
} from '../../../game/court/court';
import {
  type CourtSoldier,
  chosenTeam,
  courtTeam,
  heroFreeFilter,
  MECH_SLOTS,
  squadSlots,
  teamCapacity,
  WALK_SLOTS,
} from '../../../game/court/courtarmy';
import { hasMech } from '../../../game/heroes/mechstate';
import { cxChip, cxDesc, cxHead, cxLines } from '../../../windows/kit/kit';
import type { CourtDesigner } from './designer';
import { ENGINE_ICONS } from './icons';
import { classIcon, dimLine, engineName, heroFace, key, levelText, para, row, shortName, warning } from './pieces';

/** Who guards the court, and who besieges others. */

const GUARDS_MAX = 8;
const LIST_MAX = 30;

const isThere = ({ state }: Hero): boolean => state !== 'gone' && state !== 'dead';

/** Heroes who could be added, the strongest first. */
function others(city: City, taken: readonly number[]): Hero[] {
  // Power is worked out once per hero before sorting, not in each comparison. Equal power falls
  // back to the lower id, which keeps the list steady from one render to the next.
  return city.heroes
    .filter((hero) => isThere(hero) && !taken.includes(hero.id))
    .map((hero) => ({ hero, power: heroPower(city, hero) }))
    .sort((a, b) => b.power - a.power || a.hero.id - b.hero.id)
    .slice(0, LIST_MAX)
    .map(({ hero }) => hero);
}

/**
 * The value of hurt is the time at which the injury ends, on the same clock as now; a missing one
 * counts as healed.
 */
const isHurt = ({ hurt = 0 }: Hero, now: number): boolean => hurt > now;

export function guardsHtml({ host }: CourtDesigner, city: City, { lv, g, L }: Court): string {
  const now = host.now();
  const slots = Math.min(GUARDS_MAX, courtAllowance(lv).guard);
  // A guard is known by his place in g, not by his hero id: posts refer to it through u, and the
  // keys pass it on. With g = [42, 7], hero 7 has index 1, is shown as number 2 and stands on the
  // post with u = 1. An id without a hero keeps its row, shown as a question mark, so that it can
  // still be removed.
  const rows = g.map((id, i) => {
    const hero = city.heroes.find((one) => one.id === id);
    const name = hero ? `${esc(hero.name)}${isHurt(hero, now) ? ' 🩹' : ''}` : '?';
    const post = L.posts.find(({ u }) => u === i);
    const where = post ? t(`kk.hide.${post.hide}`) : `<span class="warn">${t('kk.ui.noPost')}</span>`;
    const keys = [
      key('gsel', i, '📍', { title: t('kk.ui.placeGuard') }),
      key('gup', i, '▲', { dis: i === 0 }),
      key('gdel', i, '✕', { cls: 'red' }),
    ];
    return dimLine(false, hero ? heroFace(hero) : '?', `${i + 1}. ${name}`, where, keys.join(''));
  });
  const n = presentHeroes(city, g).length;
  // Room is judged by the heroes presentHeroes finds, not by the length of g. Once it is used up,
  // the candidates aren't even ranked.
  const free = n < slots ? others(city, g) : [];
  const add = free.map((hero) =>
    dimLine(false, heroFace(hero), esc(hero.name), levelText(hero.level), key('gadd', hero.id, '+', { cls: 'green' })),
  );
  const more = free.length ? `${cxHead(t('kk.ui.guardsAdd'))}${cxLines(add)}` : '';
  return `${cxHead(t('kk.ui.guardsCur', { n, max: slots }))}${cxDesc(t('kk.ui.guardsHint', { n: slots }))}${rows.length ? cxLines(rows) : para('—')}${more}`;
}

/**
 * What the rows of one picture share, so that each row and its explanation rest on the same squad
 * and the same moment.
 */
interface Muster {
  readonly city: City;
  readonly court: Court;
  readonly squad: readonly CourtSoldier[];
  readonly now: number;
}

/** Why a chosen hero stays at home, or goes otherwise than he could. */
function hitch({ city, court, squad, now }: Muster, hero: Hero): string {
  // The search goes by object, not by id: the squad must hold the very heroes of city.heroes,
  // since a copy would be found nowhere and be reported as having no room.
  const soldier = squad.find(({ h }) => h === hero);
  // The order of the checks matters. An injured or busy hero is missing from the squad too, and
  // would otherwise be told that there is no room.
  if (!heroFreeFilter(now)(hero)) return `🩹 ${t(isHurt(hero, now) ? 'kk.tm.hurt' : 'kk.tm.busy')}`;
  if (!soldier) return t('kk.tm.noRoom');
  // Going on foot counts as forced just when the hero has a mech, didn't get it in the squad and
  // isn't on the lord's own list of walkers.
  const forced = hasMech(city, hero) && !soldier.mech && !court.tm?.w.includes(hero.id);
  return forced ? t('kk.tm.forced') : '';
}

function memberRow(muster: Muster, hero: Hero, place: number): string {
  const { city, court, squad } = muster;
  const soldier = squad.find(({ h }) => h === hero);
  const slots = soldier ? ` · ${t('kk.tm.slot', { n: soldier.mech ? MECH_SLOTS : WALK_SLOTS })}` : '';
  const trouble = hitch(muster, hero);
  const note = `${levelText(hero.level)}${slots}${trouble && ` <span class="warn">${trouble}</span>`}`;
  // This is the lord's wish, which the key shows; the robot before the name shows what the squad
  // really made of it. The two differ when a hero is forced to walk.
  const walks = court.tm?.w.includes(hero.id) ?? false;
  const label = walks ? `🚶 ${t('kk.tm.walk')}` : `🤖 ${t('kk.tm.mech')}`;
  const keys = [
    hasMech(city, hero) ? key('tmech', hero.id, label, { on: !walks, title: t('kk.tm.mechTip') }) : '',
    key('tmup', hero.id, '▲', { dis: place === 0 }),
    key('tdel', hero.id, '✕', { cls: 'red' }),
  ];
  const name = `${place + 1}. ${soldier?.mech ? '🤖 ' : ''}${esc(hero.name)}`;
  return dimLine(!soldier, heroFace(hero), name, note, keys.join(''));
}

function enginesHtml(court: Court, now: number): string {
  const { ws = 0, fix } = court;
  const slots = workshopSlots(ws);
  const offered = workshopEngines(ws);
  const chosen = squadEngines(court, now);
  const head = cxHead(t('kk.tm.engs', { n: chosen.length, max: slots }));
  // Without a workshop there is nothing to pick from, so a key to the towers tab, where it is
  // built, takes the place of the engines.
  if (!ws) return `${head}${para(t('kk.tm.noWs'))}${row(key('tab', 'towers', `🛠 ${t('kk.ws.title')}`))}`;
  const keys = offered.map((kind) => {
    const repair = engineUnderRepair(court, kind, now) ? ` 🛠 ${fmtLeft((fix?.[kind] ?? 0) - now)}` : '';
    return key('teng', kind, `${ENGINE_ICONS[kind]} ${engineName(kind)}${repair}`, { on: chosen.includes(kind) });
  });
  return `${head}${row(...keys)}`;
}

export function teamHtml({ host }: CourtDesigner, city: City, court: Court): string {
  const now = host.now();
  const squad = courtTeam(city, now);
  const muster: Muster = { city, court, squad, now };
  const own = chosenTeam(city);
  // An empty choice means that the squad is picked automatically: its members then fill the rows
  // and the auto key is lit.
  const chosen = own.length ? own : squad.map(({ h }) => h.id);
  // Ids whose hero no longer exists drop out here. If 5 and 9 are chosen and 9 is gone, one row is
  // left, with place 0.
  const members = chosen.flatMap((id) => city.heroes.find((one) => one.id === id) ?? []);
  const size = { n: squadSlots(squad), max: teamCapacity(hallLevel(city)) };
  const auto = key('tauto', '', `✨ ${t('kk.tm.auto')}`, { on: own.length === 0, title: t('kk.tm.autoTip') });
  const ready = heroFreeFilter(now);
  const add = others(city, chosen).map((hero) => {
    const name = `${hasMech(city, hero) ? '🤖 ' : ''}${esc(hero.name)}`;
    const plus = key('tadd', hero.id, '+', { cls: 'green' });
    // A hero who can't go now may still be added; he is merely marked as not ready.
    return dimLine(!ready(hero), heroFace(hero), name, levelText(hero.level), plus);
  });
  const more = add.length ? `${cxHead(t('kk.tm.add'))}${cxLines(add)}` : '';
  const rows = members.map((hero, place) => memberRow(muster, hero, place));
  return `${cxHead(t('kk.ui.team', size), auto)}${cxDesc(t('kk.tm.hint', { slot: MECH_SLOTS, walk: WALK_SLOTS }))}${squad.length ? '' : warning(t('kk.ui.noTeam'))}${cxLines(rows)}${enginesHtml(court, now)}${more}`;
}

/** How many are still injured, and when the first of them can go again. */
function hurtLine({ heroes }: City, now: number): string {
  const ready = heroes.filter((hero) => isThere(hero) && isHurt(hero, now)).map(({ hurt = 0 }) => hurt);
  // Besides hiding the line, this keeps Math.min from running on an empty list, which would give
  // Infinity.
  if (ready.length === 0) return '';
  return para(`🩹 ${ready.length} ${t('kk.tm.hurt')} · ⏳ ${fmtLeft(Math.min(...ready) - now)}`);
}

/** The squad in one line, who of them could go, whether they fill the castle's room for it, and why nobody can go now. */
export interface TeamLine {
  readonly ids: readonly number[];
  /**
   * True once fewer than MECH_SLOTS slots are left. If a mech took 2 of 10 slots, 9 used would
   * count as full and 8 would not.
   */
  readonly full: boolean;
  /**
   * Empty when the squad can go. An unsaved draft is named before an empty squad.
   */
  readonly no: string;
  readonly html: string;
}

export function teamLine({ host, plan }: CourtDesigner, city: City, court: Court): TeamLine {
  const now = host.now();
  const squad = courtTeam(city, now);
  const engines = teamEngines(court, now);
  const size = { n: squadSlots(squad), max: teamCapacity(hallLevel(city)) };
  const chips = [
    ...squad.map(({ h, mech }) => cxChip(mech ? '🤖' : classIcon(h), shortName(h))),
    ...engines.map(({ k }) => cxChip(ENGINE_ICONS[k], engineName(k))),
  ];
  const none = warning(t('kk.ui.noTeam'));
  const edit = key('tab', 'team', `✏ ${t('kk.tm.edit')}`);
  const html = `${cxHead(t('kk.ui.team', size), edit)}${squad.length ? `<div class="cxdcs">${chips.join('')}</div>` : none}${hurtLine(city, now)}`;
  const no = plan.draft ? t('kk.ui.saveFirst') : squad.length ? '' : t('war.map.noHeroes');
  // The last one goes on foot where all have mechs.
  const full = size.n > size.max - MECH_SLOTS;
  return { ids: squad.map(({ h }) => h.id), full, no, html };
}
