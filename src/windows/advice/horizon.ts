import { housePicture } from '../../art/pictures/lord';
import { capital, fmtNum, fmtPct, t } from '../../core/i18n';
import { improvementSlots } from '../../core/map/hexres';
import { COMMONS_PLOT, isBuildPlot, isRealmSlot, OUTER_RING, PLOT_SLOTS, PORTAL_PLOT } from '../../core/map/layout';
import { percent } from '../../core/math';
import { buildingLevel, hallLevel, isRealm } from '../../core/state/city';
import { newCity } from '../../core/state/newcity';
import { BUILDING_IDS, BUILDINGS, buildingCost, buildingName, REALM_ONLY_BUILDINGS } from '../../core/tables/buildings';
import { REALM_HALL_LEVEL, smithMastery } from '../../core/tables/tuning';
import type { City } from '../../core/types/city';
import { CUBE_KEEP_LEVEL } from '../../game/cube/record';
import { FULL_BOARD_HALL } from '../../game/missions/missions';
import { ALLY_FOUND } from '../../game/online/alliance';
import { ARENA_TEAM, FIELD_SIDE } from '../../game/online/pvp';
import { SLEEP_HALL } from '../../game/online/war';
import { hallBossNeed, hallUpgradeBlock, plotBuildBlock } from '../../game/town/build';
import { STEWARD_HALL } from '../../game/town/goods';
import { PROJECT_HALL, REALM_HALL } from '../../game/town/lord';
import { SPACE_CENTER_LEVEL } from '../../game/town/newage';
import { BAZAAR_HALL, BOARD_HALL, VALE_HALL } from '../../game/town/opened';
import { ageFlag } from '../../net/flags';
import { splitEmoji, textButton } from '../kit/kit';
import { bossThere, fallsLeft, toCastle, unexplored, unfit } from './goalplan';

/** What lies ahead of a small city: the road of castle levels to the New Realm, and what waits behind its gate. */

// What a castle level opens

const plainPlot = (i: number): boolean => isBuildPlot(i) && !isRealmSlot(i);
const TEST_PLOTS = [
  PLOT_SLOTS.findIndex((_, i) => plainPlot(i)),
  PLOT_SLOTS.findIndex(({ r }, i) => plainPlot(i) && r >= OUTER_RING),
] as const;

/** The kinds of building that a castle level is the last thing to ask for. */
export function hallOpens(city: City, level: number): string[] {
  if (isRealm(city) || level < 2) return [];
  const onlyHall = t('game.err.hallLevel', { n: level });
  const opensAt = (plot: number, kind: string): boolean => {
    const plots = city.plots.map((site, i) => {
      if (i === 0) return { ...site, level: level - 1 };
      return i === plot ? { type: null, level: 0, revenue: 0, builtAt: 0 } : site;
    });
    return plotBuildBlock({ ...city, plots }, plot, kind) === onlyHall;
  };
  const kinds = BUILDING_IDS.filter(
    (kind) => !REALM_ONLY_BUILDINGS.includes(kind) && TEST_PLOTS.some((plot) => opensAt(plot, kind)),
  );
  if (opensAt(COMMONS_PLOT, 'commons')) kinds.push('commons');
  if (opensAt(PORTAL_PLOT, 'warp')) kinds.push('warp');
  return kinds;
}

// The Realm Road

interface RoadStop {
  readonly level: number;
  /** What it opens, with its icons. */
  readonly what: string;
  readonly icons: string;
}

let hallRoad: readonly RoadStop[] | undefined;

/** Read off the building rules, with a city that has nothing yet. */
function roadStops(): readonly RoadStop[] {
  if (hallRoad) return hallRoad;
  const city = newCity(1);
  const stops: RoadStop[] = [];
  for (let level = 2; level < REALM_HALL; level++) {
    const kinds = hallOpens(city, level);
    const doors = kinds.length > 0 ? [] : hallDoors(level).map(splitEmoji);
    const what = [...kinds.map((kind) => buildingName(kind)), ...doors.map(([, name]) => name)].join(', ');
    const icons = [...kinds.map((kind) => BUILDINGS[kind]?.icon ?? ''), ...doors.map(([icon]) => icon)].join('');
    if (what) stops.push({ level, what, icons });
  }
  hallRoad = stops;
  return stops;
}

/** What the New Realm has in store, with its texts' keys. */
const ROAD_EXTRAS = [
  ['🤖', 'mech'],
  ['🏝️', 'isle'],
  ['🏰', 'war'],
] as const;

const WHEN = { lv: REALM_HALL, lab: REALM_HALL_LEVEL['research'], fab: REALM_HALL_LEVEL['mechworks'] };

export function hallRoadHtml(city: City): string {
  const hall = hallLevel(city);
  let next = true;
  const stop = (reached: boolean, title: string, body: string): string => {
    const state = reached ? ' done' : next ? ' next' : '';
    if (!reached) next = false;
    return `<span class="ufk-st${state}" title="${title}">${body}</span>`;
  };
  const stops = roadStops().map(({ level, what, icons }) =>
    stop(hall >= level, t('rira.road.hall', { lv: level, what }), `<b>${level}</b>${icons}<span>${what}</span>`),
  );
  stops.push(stop(city.realm !== undefined, t('rira.road.yd', { lv: REALM_HALL }), `<b>${REALM_HALL}</b>🌀`));
  for (const [icon, key] of ROAD_EXTRAS) {
    stops.push(`<span class="ufk-st" title="${t(`rira.${key}.n`)}: ${t(`rira.${key}.w`, WHEN)}">${icon}</span>`);
  }
  return `<div class="ufk-road">${stops.join('<i>›</i>')}</div>`;
}

/** Castle levels that the home city still lacks for the gate of the New Realm. */
export const missingCastleLevels = (home: City): number => Math.max(0, REALM_HALL - hallLevel(home));

function roadLeftText(city: City) {
  const n = missingCastleLevels(city);
  if (n > 0) return t('rira.road.left', { n });
  // Without anybody to settle there it would lie empty for days.
  const alone = buildingLevel(city, 'warp') > 0 && unfit(city);
  if (alone) return capital(alone);
  return t(buildingLevel(city, 'warp') > 0 ? 'rira.road.found' : 'rira.road.gate');
}

/** All that the next castle level opens, in words: on a phone nobody rests a finger on an icon. */
function nextOpens(city: City): string {
  const lv = hallLevel(city) + 1;
  const what = lv > REALM_HALL ? [] : hallNews(city, lv);
  return what.length > 0 ? `<p>${t('rira.road.hall', { lv, what: what.join(', ') })}</p>` : '';
}

// The window

interface HorizonOptions {
  sky?: boolean;
  tours?: boolean;
  pvp?: boolean;
  keepTour?: boolean;
  cityTour?: boolean;
  /** The keep war is being fought right now. */
  warLive?: boolean;
}

const smallButton = (act: string, label: string, v = ''): string => textButton('act', act, v, t(label), { cls: 'sm' });

function card(icon: string, key: string, buttons: readonly (string | false | undefined)[] = []): string {
  const text = `<b>${t(`rira.${key}.n`)}</b><span>${t(`rira.${key}.d`, { team: ARENA_TEAM, side: FIELD_SIDE })}</span><small>${t(`rira.${key}.w`, WHEN)}</small>`;
  const shown = buttons.filter(Boolean);
  const row = shown.length > 1 ? `<div class="ufk-btns">${shown.join('')}</div>` : shown.join('');
  return `<div class="ufk-card"><i class="ufk-ic">${icon}</i><div class="ufk-tx">${text}</div>${row}</div>`;
}

export function horizonHtml(city: City, o: HorizonOptions): string {
  const war = o.warLive ? smallButton('riraPvp', 'rira.war.live', 'live') : smallButton('riraPvp', 'rira.war.go');
  const cards = [
    card('🌀', 'yd', [o.cityTour && smallButton('cityTour', 'rira.ct.go')]),
    card('🤖', 'mech'),
    card('🏝️', 'isle', [o.sky && smallButton('riraSky', 'rira.isle.go')]),
    card('🏰', 'war', [o.keepTour && smallButton('keepTour', 'rira.kt.go'), o.pvp && war]),
  ];
  const road = `<div class="ufk-foot"><b>${t('rira.road.name')}</b>${hallRoadHtml(city)}<span class="muted">${roadLeftText(city)}</span></div>${nextOpens(city)}`;
  const tours = o.tours ? `<button class="btn" data-act="riraTours">🏔️ ${t('rira.tours')}</button>` : '';
  const close = `<button class="btn gold" data-act="closeModal">${t('ui.common.close')}</button>`;
  return `<h2>🔭 ${t('rira.title')}</h2><p class="ufk-lead">${t('rira.lead')}</p>${road}<div class="ufk-grid">${cards.join('')}</div><div class="acts">${tours}${close}</div>`;
}

/** Buildings that only the New Realm knows, shown in the build menu of the old city. */
const REALM_SILHOUETTES = ['workshop', 'school', 'warhall', 'research', 'mechworks', 'spacetech'] as const;

export function horizonSilhouettes(city: City): string {
  if (isRealm(city) || city.realm) return '';
  const shapes = REALM_SILHOUETTES.map((kind) => {
    const when = t('rira.sil.w', { lv: REALM_HALL_LEVEL[kind] ?? 1 });
    return `<button class="ufk-sil" data-act="rira" data-v="build"><i class="ic">${BUILDINGS[kind]?.icon ?? ''}</i><b>${buildingName(kind, true)}</b><small>${when}</small></button>`;
  });
  const head = `<small>${BUILDINGS['warp']?.icon ?? ''} ${t('rira.sil.head')}</small>`;
  return `<div class="ufk-sils" title="${t('rira.sil.tip')}">${head}${shapes.join('')}</div>`;
}

// Tours

const TOURS = [
  { flag: 'keep', texts: 'rira.kt', act: 'keepTour', icon: '🏰', accent: '#d9a441' },
  { flag: 'city', texts: 'rira.ct', act: 'cityTour', icon: '🌀', accent: '#7fb7d9' },
  { flag: 'pictures', texts: 'rsb', act: 'resimTour', icon: '🎨', accent: '#8fc39a' },
] as const;

export function tourCardsHtml(tours: { keep?: boolean; city?: boolean; pictures?: boolean }): string {
  return TOURS.filter(({ flag }) => tours[flag])
    .map(({ texts, act, icon, accent }) => {
      const body = `<div class="tztbody"><b>${t(`${texts}.name`)}</b><small>${t(`${texts}.card`)}</small></div>`;
      return `<div class="tztcard" style="--tzh:${accent}"><i class="tztic">${icon}</i>${body}<button class="btn gold" data-act="${act}">${t(`${texts}.btn`)}</button></div>`;
    })
    .join('');
}

// A greater castle

/** What a castle level opens besides buildings. */
function hallDoors(level: number): string[] {
  const doors: string[] = [];
  if (level === BOARD_HALL) doors.push(`📋 ${t('hud.missions')}`);
  if (level === BAZAAR_HALL) doors.push(`🏪 ${t('bazaar.ui.name')}`);
  if (level === ALLY_FOUND.hall) doors.push(`🤝 ${t('rira.hall.ally')}`);
  if (level === PROJECT_HALL) doors.push(t('ui.msub.projects'));
  if (level === STEWARD_HALL) doors.push(t('ui.msub.kahya'));
  if (level === CUBE_KEEP_LEVEL) doors.push(`🧊 ${t('kup.name')}`);
  if (level === VALE_HALL) doors.push(`🗿 ${t('axc.card')}`);
  if (level === FULL_BOARD_HALL) doors.push(`📋 ${t('rira.hall.mission')}`);
  // The castle lets its smiths grow as far as itself.
  const mastery = percent(smithMastery(level));
  if (mastery > 0) doors.push(`⚒️ ${t('rira.hall.mastery', { n: fmtPct(mastery) })}`);
  if (improvementSlots(level) > improvementSlots(level - 1)) doors.push(`🧭 ${t('rira.hall.land')}`);
  return doors;
}

const hallNews = (city: City, level: number): string[] => [
  ...hallOpens(city, level).map((kind) => `${BUILDINGS[kind]?.icon ?? ''} ${buildingName(kind)}`),
  ...hallDoors(level),
];

/** What a lord loses by that level of his first castle. */
export const hallEnds = (level: number): string =>
  level === SLEEP_HALL + 1 ? t('rira.hall.sleep', { lv: level }) : '';

/** No castle grows after that of the New Realm: what its lord may turn to instead. */
function lastHallHtml(city: City): string {
  const age =
    ageFlag() &&
    `🌅 ${t('proto.k.age')}: ${t('age.req.space', { n: SPACE_CENTER_LEVEL, have: buildingLevel(city, 'spacetech') })}`;
  return age
    ? `<button class="ufk-hc-road" data-act="mtab" data-v="age"><span class="muted">${age} ›</span></button>`
    : '';
}

/** Celebrates a castle level, with all that it opens. */
export function hallCardHtml(city: City, level: number): string {
  const castle = housePicture(city, '🏰', 'townhall', level);
  const close = `<button class="close ufk-hc-x" data-act="hallCardX" title="${t('ui.common.close')}">✕</button>`;
  const opens = (isRealm(city) ? [] : hallNews(city, level)).map((what) => `<span>${what}</span>`);
  const open = opens.length > 0 ? `<div class="ufk-hc-open">${t('rira.hall.opens')} ${opens.join('')}</div>` : '';
  const ends = isRealm(city) ? t('rira.hall.last') : hallEnds(level);
  const words = open + (ends && `<div class="ufk-hc-open">${ends}</div>`);
  const top = `<div class="ufk-hc-top">${castle}<div><b>${t('rira.hall.title', { lv: level })}</b>${words}</div>${close}</div>`;
  if (isRealm(city)) return top + lastHallHtml(city);
  return `${top}<button class="ufk-hc-road" data-act="hallCardGo" title="${t('rira.title')}">${hallRoadHtml(city)}<span class="muted">${roadLeftText(city)} ›</span></button>`;
}

/** One line about the next castle level, for a lord who comes home. */
export function nextHallText(city: City): string {
  if (isRealm(city) || city.realm) return '';
  const lv = hallLevel(city) + 1;
  if (lv > REALM_HALL) return `🔭 ${roadLeftText(city)}`;
  const build = city.plots[0]?.build;
  const need = hallUpgradeBlock(city, lv) ? hallBossNeed(city, lv) : null;
  const missing = buildingCost('townhall', lv) - city.treasury;
  let text = t('rira.next.ready', { lv });
  if (build) text = t('rira.next.building', { lv: build.to });
  else if (need) {
    const [z, falls] = need;
    const wait = toCastle(city)?.wait;
    const near = wait?.foe || !city.zones[z]?.unlocked ? wait?.line : '';
    const boss = t('rira.next.boss', { lv, boss: bossThere(city, z) });
    // He may have been beaten already, for the level before. What is still needed against him counts that itself.
    const left = !near && falls > 1 && `· ${fallsLeft(city.zones[z]?.bossKills ?? 0, falls)}`;
    text = [boss, unexplored(city, z, wait), near, wait?.nearer && `· ${wait.nearer}`, left].filter(Boolean).join(' ');
  } else if (missing > 0) text = t('rira.next.gold', { lv, gold: fmtNum(Math.ceil(missing)) });
  return `🔭 ${text} · ${roadLeftText(city)}`;
}
